/*
 * Builds text lines from the words of an area, sifts them down to body text and grows a rectangle
 * around that text, the kernel. The constructor gathers words and separators once, and the
 * extraction methods then read them. Extract runs the whole path: it builds the lines, measures
 * the usual text height on them, drops the poor ones and passes the rest to ExtractWithLines,
 * which also takes ready lines directly. There a band finder proposes the rectangle, which widens
 * over the objects it largely covers until it stands still. SetFacingPageMode must come before
 * either call, since it changes which words count.
 */
#include "Finders/Shadows/ShadowTextKernelExtractor.h"

#include "Finders/Separators/SeparatorTools.h"
#include "Finders/Shadows/ShadowTools.h"
#include "Finders/Shadows/TextKernelBandFinder.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <FuzzyInterval.h>
#include <Histogram.h>
#include <LanguageKind.h>
#include <RasterInfo.h>
#include <RecognizerTools.h>
#include <RectTools.h>

namespace Folian {

namespace {

constexpr int PageMargin = 5; // points
constexpr int MinFrameSide = 10; // points
const CQuality MinReliableQuality = 245;
const CQuality MinBodyWordQuality = 257;

int getLength(const CLineFragment& line) {
    return line.IsVertical() ? line.GetRect().Height() : line.GetRect().Width();
}
int getThickness(const CLineFragment& line) {
    return line.IsVertical() ? line.GetRect().Width() : line.GetRect().Height();
}

// Finds the usual thickness of the lines; long lines count more. -1 without lines.
int calculateTextHeight(const CLineFragments& lines) {
    // A line of thickness 12 and length 600 outweighs three headings of thickness 40 and length
    // 100, so the answer is 12, where a plain median would give 40.
    Kst::CArray<CWeightedValue> heights;
    for (const CLineFragment* const line : lines)
        heights.Add({getThickness(*line), getLength(*line)});
    // The callers have to allow for -1: the length and thickness tests check for it, and in
    // isBodyText it makes words of any real thickness fail.
    return heights.IsEmpty() ? -1 : CalculateWeightedMedian(heights);
}

template <class TPredicate> void removeLines(Kst::CArray<CLineFragment*>& lines, TPredicate isRemoved) {
    // The kept lines move to the front in their old order, and the cut takes off just the leftover
    // tail.
    lines.SetSize(static_cast<int>(std::remove_if(lines.begin(), lines.end(), isRemoved) - lines.begin()));
}

bool isCrossingFrame(const CLineFragment& line, const CWordFragment& frame) {
    const CSRect& lineRect = line.GetRect();
    // The rectangle of a frame also covers the text inside the frame, so overlap is merely a first
    // test; the black shape itself must reach the line.
    if (!frame.GetRect().Intersects(lineRect))
        return false;
    if (frame.HasFreeShape())
        return frame.GetOwnRegion()->IntersectsRect(lineRect);
    const CRasterObjectInfo* const info = frame.GetRasterInfo();
    // Without raster data the ink cannot be located, and the line gets the benefit of the doubt.
    if (info == nullptr)
        return false;
    const auto& components = info->GetComponents();
    return std::ranges::any_of(components,
        [&](const Kst::CPtr<CRasterComponent>& component) { return component->GetRect().Intersects(lineRect); });
}

// How well a word fits into its line, across the text.
CQuality calculatePlacementQuality(const CWordFragment& word, const CLineFragment& line) {
    const CSRect& wordRect = word.GetRect();
    const CSRect& lineRect = line.GetRect();
    const bool isVertical = line.IsVertical();
    const int begin = isVertical ? lineRect.Left : lineRect.Top;
    const int end = isVertical ? lineRect.Right : lineRect.Bottom;
    const int height = end - begin;
    // In a line from 0 to 60 a word fits best if it begins between 0 and 30 and ends between 30
    // and 60. The fit fades out for beginnings towards -20 or 40 and for ends towards 20 or 80.
    // Both edges must fit, since the two qualities are multiplied.
    const CFuzzyIntervalBase<int> top(begin - height / 3, begin, begin + height / 2, begin + 2 * height / 3);
    const CFuzzyIntervalBase<int> bottom(end - 2 * height / 3, end - height / 2, end, end + height / 3);
    return top.CalculateQuality(isVertical ? wordRect.Left : wordRect.Top) *
        bottom.CalculateQuality(isVertical ? wordRect.Right : wordRect.Bottom);
}

}

CShadowTextKernelExtractor::CShadowTextKernelExtractor(const Image::IRegion& area, const Kst::rational& skewAngle,
    bool isTextQualityEnough, IExtractedObjects& extractedObjects, Scrivo::IPageInfo& pageInfo)
    : area(area),
      areaRect(area.GetBoundingRect()),
      skewAngle(skewAngle),
      isTextQualityEnough(isTextQualityEnough),
      extractedObjects(extractedObjects),
      pageInfo(pageInfo),
      languageKind(pageInfo.GetLanguageKind()),
      resolution(extractedObjects.GetResolution()) {
    // Vertical words are gathered for CJK languages alone; elsewhere the kernel rests on the
    // horizontal ones.
    CollectWordFragmentsInRegion(extractedObjects, area, IsCjkLanguageKind(languageKind), words);
    CollectBlackSeparatorsInRegion(extractedObjects, area, blackSeparators);
    CollectDottedSeparatorsInRegion(extractedObjects, area, dottedSeparators);
    CollectWhiteSeparatorsInRegion(extractedObjects, area, whiteSeparators);
}

Kst::CPtrOwner<CShadowTextKernel> CShadowTextKernelExtractor::Extract(
    Kst::CPtr<CLineFragments>& horizontalLines, Kst::CPtr<CLineFragments>& verticalLines) const {
    const Kst::CPtr<CLineFragments> allLines = buildLines();
    // The height comes from the unsifted lines because the sifting itself depends on it.
    const int textHeight = calculateTextHeight(*allLines);
    CLines lines;
    // These are plain pointers: `allLines` has to stay alive until the chosen lines are in the new
    // collections.
    for (CLineFragment* const line : *allLines)
        lines.Add(line);
    selectKernelLines(textHeight, lines);

    // Whatever the caller's pointers held is replaced, even if no line survives.
    horizontalLines = new CLineFragments;
    verticalLines = new CLineFragments;
    for (CLineFragment* const line : lines)
        (line->IsVertical() ? verticalLines : horizontalLines)->AddObject(line);
    return ExtractWithLines(textHeight, *horizontalLines, *verticalLines);
}

Kst::CPtr<CLineFragments> CShadowTextKernelExtractor::buildLines() const {
    CAreas separators;
    for (const CBlackSeparator* const separator : blackSeparators)
        separators.Add(separator);
    for (const CDottedSeparator* const separator : dottedSeparators)
        separators.Add(separator);
    for (const CWhiteSeparator* const separator : whiteSeparators)
        separators.Add(separator);
    return BuildShadowLines(words, separators, extractedObjects, pageInfo,
        {.B = !IsRichDiacriticsLanguageKind(languageKind), .C = true, .OptionC = false});
}

// Answers the page without the margins that its lean sweeps.
CSRect CShadowTextKernelExtractor::getInnerPageRect() const {
    const CSRect pageRect = extractedObjects.GetPageRect();
    const int margin = ConvertPointsToPixels(PageMargin, resolution);
    // At 300 dpi, a page 3508 pixels high that leans by one degree gives 61 pixels of lean and
    // about 21 of margin. The caps keep a strong skew from eating up the page: at least half of
    // its width and three quarters of its height remain.
    const int dx = std::min(CalculateLean(skewAngle, pageRect.Height()) + margin, pageRect.Width() / 4);
    const int dy = std::min(CalculateLean(skewAngle, pageRect.Width()) + margin, pageRect.Height() / 8);
    return CSRect(pageRect.Left + dx, pageRect.Top + dy, pageRect.Right - dx, pageRect.Bottom - dy);
}

// Keeps the lines that look like body text.
void CShadowTextKernelExtractor::selectKernelLines(int textHeight, CLines& lines) const {
    const CSRect innerPageRect = getInnerPageRect();
    Kst::CArray<const CWordFragment*> frameWords;
    collectFrameWords(frameWords);
    // A line goes as soon as one test fails. The cheap measurements come first, the searches
    // through frames and separators last.
    removeLines(lines, [&](const CLineFragment* line) {
        if (!isReadable(*line) || !isOnPage(*line, innerPageRect) || !isLongEnough(*line, textHeight) ||
            isThickAndPoor(*line, textHeight))
            return true;
        const bool isAcrossItsWords = line->GetWordFragments().Size() > 2 && getLength(*line) < getThickness(*line);
        return isAcrossItsWords || !isReliable(*line) ||
            std::ranges::any_of(
                frameWords, [&](const CWordFragment* frame) { return isCrossingFrame(*line, *frame); }) ||
            isJoinedToSeparator(*line);
    });
}

bool CShadowTextKernelExtractor::isReadable(const CLineFragment& line) const {
    return line.GetTextQuality() >= CQuality(HasIntricateLetters(languageKind) ? 409 : 585);
}

// Whether the line is on the page. One that sticks out above or below must have a quarter of its area there.
bool CShadowTextKernelExtractor::isOnPage(const CLineFragment& line, const CSRect& innerPageRect) const {
    const CSRect& rect = line.GetRect();
    // The first test looks at top and bottom alone, so a line in the left or right margin passes
    // it. A line that fails it still stays if, say, 300 of its 1200 pixels of area lie inside.
    return (rect.Top >= innerPageRect.Top && rect.Bottom <= innerPageRect.Bottom) ||
        IntersectRects(rect, innerPageRect).Area() >= rect.Area() / 4;
}

bool CShadowTextKernelExtractor::isLongEnough(const CLineFragment& line, int textHeight) const {
    if (!IsCjkLanguageKind(languageKind))
        return getLength(line) >= ConvertPointsToPixels(2, resolution);
    // With an unknown text height the fixed minimum stands alone. At 300 dpi that is 25 pixels,
    // and a text height of 60 raises it to 30.
    return getLength(line) >= std::max(ConvertPointsToPixels(6, resolution), textHeight == -1 ? 0 : textHeight / 2);
}

bool CShadowTextKernelExtractor::isThickAndPoor(const CLineFragment& line, int textHeight) const {
    // The floor of a quarter inch protects small print: at 300 dpi a text height of 20 gives a
    // limit of 75 instead of 60, while a height of 30 gives 90.
    if (textHeight == -1 || getThickness(line) <= std::max(3 * textHeight, resolution / 4))
        return false;
    if (IsCjkLanguageKind(languageKind)) {
        const CQuality quality = isTextQualityEnough ? line.GetTextQuality()
                                                     : line.GetTextQuality() * line.GetWordFragmentsPositionQuality();
        return quality <= 682;
    }
    return isTextQualityEnough ? line.GetTextQuality() <= 512
                               : line.GetTextQuality() * line.GetWordFragmentsPositionQuality() <= 409;
}

// Collects large marks without any text, as the frames of boxes and pictures.
void CShadowTextKernelExtractor::collectFrameWords(Kst::CArray<const CWordFragment*>& frameWords) const {
    const int minSide = ConvertPointsToPixels(MinFrameSide, resolution);
    // The search covers the page rather than the gathered words, so a frame counts even if it does
    // not belong to the area.
    for (const CWordFragment* const word : extractedObjects.GetWordFragments()) {
        const CSRect& rect = word->GetRect();
        if (!word->IsVertical() && !word->IsInverted() && std::min(rect.Width(), rect.Height()) >= minSide &&
            word->GetQuality() <= CQuality::WorstQuality && word->GetSecondQuality() <= CQuality::WorstQuality &&
            !word->IsXPicture())
            frameWords.Add(word);
    }
}

// Whether the words of the line are text and stand in it as words do.
bool CShadowTextKernelExtractor::isReliable(const CLineFragment& line) const {
    Kst::CFastArray<CQualityPerPiece, 16> textPieces;
    Kst::CFastArray<CQualityPerPiece, 16> placementPieces;
    for (const Kst::CPtr<CWordFragment>& word : line.GetWordFragments()) {
        // Such words are left out of both averages and weigh neither for nor against the line.
        if (word->GetSecondQuality() > 512)
            continue;
        // The area is the weight of the word. The rectangle of a free shape would overstate it, so
        // its own region is measured.
        const long long area = word->HasFreeShape() ? word->GetOwnRegion()->GetArea() : word->GetRect().Area();
        textPieces.Add({word->GetQuality(), area});
        placementPieces.Add({calculatePlacementQuality(*word, line), area});
    }
    return CQuality::CombineQualities(textPieces) >= MinReliableQuality &&
        CQuality::CombineQualities(placementPieces) >= MinReliableQuality;
}

// Whether the line is a part of a drawing: one word that a stroke with a shape of its own runs into.
bool CShadowTextKernelExtractor::isJoinedToSeparator(const CLineFragment& line) const {
    if (line.GetWordFragments().Size() != 1)
        return false;
    const CWordFragment& word = *line.GetWordFragments()[0];
    const bool mayHoldStrokes = IsCjkLanguageKind(languageKind) && !word.HasFreeShape();
    return std::ranges::any_of(blackSeparators, [&](const CBlackSeparator* separator) {
        // A stroke of a CJK character can be taken for a separator. One that lies wholly within
        // the word's rectangle is therefore no sign of a drawing.
        const bool isStroke = mayHoldStrokes && word.GetRect().IncludesRect(separator->GetRect());
        return separator->HasFreeShape() && !isStroke && IsSeparatorEndTouchingWord(*separator, word);
    });
}

Kst::CPtrOwner<CShadowTextKernel> CShadowTextKernelExtractor::ExtractWithLines(
    int textHeight, const CLineFragments& horizontalLines, const CLineFragments& verticalLines) const {
    Kst::CPtrOwner<CShadowTextKernel> kernel(new CShadowTextKernel);
    const CTextKernelBandFinder bandFinder({area, getInnerPageRect(), resolution, languageKind, words, isFacingPage});
    CSRect rect = bandFinder.Find(horizontalLines, verticalLines, textHeight);
    // The caller gets an empty kernel, not null, if no band is found or if it sticks out of the
    // area.
    if (rect.IsEmpty() || !areaRect.IncludesRect(rect))
        return kernel;

    Kst::CArray<const CRectangularArea*> objects;
    CSRect oldRect;
    // The rectangle starts inside the area, can only grow and is clipped to the area, so the loop
    // ends. If it reaches to 500, a word from 440 to 540 has 60 percent inside and moves the edge
    // to 540, where further objects may qualify.
    do { // it grows over the objects that it covers
        oldRect = rect;
        collectObjects(rect, textHeight, horizontalLines, verticalLines, objects);
        for (const CRectangularArea* const object : objects)
            rect.UnionRect(object->GetRect());
        rect.IntersectRect(areaRect);
    } while (rect != oldRect);
    if (objects.IsEmpty())
        return kernel;
    // The kernel holds plain pointers, so the lines and the extracted objects must outlive it.
    kernel->Rect = rect;
    kernel->Objects = std::move(objects);
    kernel->TextHeight = textHeight;
    return kernel;
}

void CShadowTextKernelExtractor::collectObjects(const CSRect& rect, int textHeight,
    const CLineFragments& horizontalLines, const CLineFragments& verticalLines,
    Kst::CArray<const CRectangularArea*>& objects) const {
    objects.DeleteAll();
    // A word can arrive both through its line and through the gathered words, but it may be listed
    // once.
    Kst::CHashTable<const CRectangularArea*> seen;
    const auto add = [&](const CRectangularArea* object) {
        if (seen.Add(object))
            objects.Add(object);
    };
    // Whole numbers avoid rounding: of an object with an area of 1200, 600 must be inside for five
    // tenths and 1080 for nine.
    const auto hasShare = [&](const CRectangularArea& object, int tenths) {
        const CSRect& objectRect = object.GetRect();
        return objectRect.Intersects(rect) &&
            IntersectRects(objectRect, rect).Area() * 10 >= objectRect.Area() * tenths;
    };
    for (const CLineFragments* const lines : {&horizontalLines, &verticalLines}) {
        for (const CLineFragment* const line : *lines) {
            // Half of the line brings in its words, even those outside the rectangle; this is how
            // the kernel reaches the ends of its lines.
            if (!hasShare(*line, 5))
                continue;
            for (const Kst::CPtr<CWordFragment>& word : line->GetWordFragments())
                add(word.Ptr());
        }
    }
    for (const CWordFragment* const word : words) {
        if (!word->HasFreeShape() && (isFacingPage || isBodyText(*word, textHeight)) && hasShare(*word, 5))
            add(word);
    }
    // Separators need nine tenths, or a long rule that merely passes through would drag the
    // rectangle along with it.
    for (const CBlackSeparator* const separator : blackSeparators) {
        if (hasShare(*separator, 9))
            add(separator);
    }
    for (const CDottedSeparator* const separator : dottedSeparators) {
        if (hasShare(*separator, 9))
            add(separator);
    }
}

bool CShadowTextKernelExtractor::isBodyText(const CWordFragment& word, int textHeight) const {
    const CSRect& rect = word.GetRect();
    const int length = word.IsVertical() ? rect.Height() : rect.Width();
    const int thickness = word.IsVertical() ? rect.Width() : rect.Height();
    // For a text height of 30 the thickness may run from 20 to 45, and a word 30 thick must be at
    // least 90 long.
    return length >= 3 * thickness && 2 * thickness <= 3 * textHeight && 3 * thickness >= 2 * textHeight &&
        word.GetQuality() >= MinBodyWordQuality;
}

}
