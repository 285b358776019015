/*
 * Collects what a column gap must go around within an area. Objects come first, then pictures,
 * inverted zones and text, and at last horizontal rules. The first three take their place out of
 * the free area, and later words get only what is left of it, so the order decides who owns a
 * disputed spot. Text is built into lines, split, trimmed and given a body. The rules come last
 * because they are judged by the text height and by the words already found. Without enough good
 * text to measure, the collection fails.
 */
#include "DivisionWordsCollector.h"

#include "DivisionWordsMap.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <ImageServices.h>
#include <LanguageKind.h>
#include <LineFragment.h>
#include <ObjectFactory.h>
#include <ObjectsExtraction.h>
#include <PageAreas.h>
#include <PageKind.h>
#include <PageObjectsSource.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <RleImages.h>

#include "Finders/Lines/LineFragmentsSplitter.h"

namespace Folian {

namespace {

constexpr int MinTextHeight = 4; // pixels
// The search for nested words compares every word with every shaped one, so it is given up when
// there are more than this.
constexpr int MaxShapedWords = 100;

// The -1 for no heights is below MinTextHeight, so callers need just one comparison for both
// cases.
int getMedianHeight(Kst::CArray<int>& heights) {
    return heights.IsEmpty() ? -1 : CalculateMedian(heights);
}

// Null for a line of several words, whose shape or mark quality could not stand for the whole
// line.
const CWordFragment* getOnlyWord(const CLineFragment& line) {
    return line.GetWordFragments().Size() == 1 ? line.GetWordFragments().First().Ptr() : nullptr;
}

Kst::CPtr<Image::IRegion> getShapeOfOnlyWord(const CLineFragment& line) {
    const CWordFragment* const word = getOnlyWord(line);
    return word != nullptr && word->HasFreeShape() ? word->GetRegion() : nullptr;
}

}

// The free area starts as a copy, since it shrinks while words are collected and the caller's area
// must stay whole.
CDivisionWordsCollector::CDivisionWordsCollector(const Scrivo::IPageObjects& pageObjects, const Image::IRegion& area)
    : pageObjects(pageObjects),
      extractedObjects(*pageObjects.GetExtractedObjects()),
      languageKind(pageObjects.GetPageInfo()->GetLanguageKind()),
      isDigitalPage(IsDigitalPage(*pageObjects.GetPageInfo())),
      areaRect(area.GetBoundingRect()),
      freeArea(area.Copy()) {
}

CDivisionWordsCollector::~CDivisionWordsCollector() = default;

bool CDivisionWordsCollector::Collect(const CRegions& objectRegions, CDivisionWords& words) {
    // The result is only added to, and the median height below is taken over all words in it, so
    // it must start empty.
    Kst::Check(words.Words.IsEmpty() && words.SmallFragments.IsEmpty());
    // The order is the order of precedence: each of these three steps removes its words from the
    // free area before the next one looks at it.
    addObjects(objectRegions, words);
    addPictures(words);
    addInvertedZones(words);
    // On failure the objects, pictures and zones found so far remain in `words`.
    if (!addText(words))
        return false;

    Kst::CArray<int> heights;
    for (const CDivisionWord* const word : words.Words) {
        // Only well-read text that is no mark and is long enough tells the text height; a body 20
        // high needs a word at least 81 wide. Objects and zones still have the worst quality and
        // drop out by the first test.
        if (word->GetTextQuality() >= 512 && word->GetMarkQuality() <= 204 &&
            word->GetRect().Width() > 4 * word->GetBodyHeight())
            heights.Add(word->GetBodyHeight());
    }
    words.TextHeight = getMedianHeight(heights);
    // This is the median of the bodies; addText has already made the same demand of whole lines.
    if (words.TextHeight < MinTextHeight)
        return false;
    addRules(words);
    return true;
}

void CDivisionWordsCollector::addObjects(const CRegions& objectRegions, CDivisionWords& words) {
    const int firstWord = words.Words.Size();
    for (const Kst::CPtr<Image::IRegion>& region : objectRegions) {
        if (CWordPtr word = createWord(*region, DWK_Object))
            words.Words.Add(word.Detach());
    }
    // The area is taken only after the whole group is added, so objects of one group do not cut
    // into each other.
    takeArea(words, firstWord);
}

void CDivisionWordsCollector::addPictures(CDivisionWords& words) {
    const int firstWord = words.Words.Size();
    auto fragments = extractedObjects.GetWordFragments().FindInRect<CWordFragment>(areaRect);
    for (const CWordFragment* const fragment : fragments) {
        if (!fragment->IsXPicture() || !meetsFreeArea(*fragment))
            continue;
        // A plain rectangle that touches an enclosing object is passed over; a picture with a
        // shape of its own is kept even there.
        if (!fragment->HasFreeShape() &&
            HasObjectIntersectingRect(extractedObjects.GetEnclosingObjects().GetMap(), fragment->GetRect()))
            continue;
        if (CWordPtr word = createWord(*fragment->GetRegion(), DWK_Object))
            words.Words.Add(word.Detach());
    }
    takeArea(words, firstWord);
}

void CDivisionWordsCollector::addInvertedZones(CDivisionWords& words) {
    const int firstWord = words.Words.Size();
    auto zones = extractedObjects.GetInvertedZones().FindInRect<CInvertedZone>(areaRect);
    for (const CInvertedZone* const zone : zones) {
        if (!meetsFreeArea(*zone))
            continue;
        // Objects and pictures may already have taken a part of the zone, so the word is just the
        // rest of it.
        if (CWordPtr word = createWord(*zone->GetRegion(), DWK_InvertedZone))
            words.Words.Add(word.Detach());
    }
    takeArea(words, firstWord);
}

void CDivisionWordsCollector::takeArea(const CDivisionWords& words, int firstWord) {
    // Words before `firstWord` were removed from the free area by earlier calls.
    for (int i = firstWord; i < words.Words.Size(); i++)
        freeArea->SubtractRegion(*words.Words[i]->GetRegion());
}

bool CDivisionWordsCollector::meetsFreeArea(const CRegionObject& object) const {
    return DoesObjectIntersectRegion(object, *freeArea);
}

// The part of a region that is free; null when there is none.
CDivisionWordsCollector::CWordPtr CDivisionWordsCollector::createWord(
    const Image::IRegion& region, TDivisionWordKind kind) const {
    const Kst::CPtr<Image::IRegion> freePart = IntersectRegions(region, *freeArea);
    // If the free part turns out to be a rectangle, the word keeps no region and counts as a plain
    // one from then on.
    return freePart->IsEmpty() ? CWordPtr() : CWordPtr(new CDivisionWord(*freePart, kind));
}

CDivisionWordsCollector::CWordPtr CDivisionWordsCollector::createWord(
    const CSRect& rect, TDivisionWordKind kind) const {
    // The usual case: a rectangle that is free as a whole needs no cutting. Otherwise the free
    // part may become a shape of its own.
    if (!rect.IsEmpty() && freeArea->ContainsRect(rect))
        return CWordPtr(new CDivisionWord(rect, kind));
    return createWord(*CreateRegion(rect), kind);
}

bool CDivisionWordsCollector::addText(CDivisionWords& words) {
    const Kst::CPtr<CLineFragments> allLines = buildLines();
    // Only the lines of digital pages are measured; 0 means that no word is trimmed.
    const int linesOverlap = isDigitalPage ? measureLinesOverlap(*allLines) : 0;
    CFragments wholeLines, lines;
    for (CLineFragment* const line : *allLines)
        wholeLines.Add(line);
    // The words are made from the split lines, while the whole ones still serve to look up
    // neighbours.
    CLineFragmentsSplitter(wholeLines, extractedObjects.GetResolution()).Split(lines);

    Kst::CArray<int> heights;
    for (const Kst::CPtr<CLineFragment>& line : lines) {
        // Measured on well-read lines that are more than four times as wide as high, so that marks
        // and scraps do not pull the median down.
        if (line->GetTextQuality() >= 512 && line->GetRect().Width() > 4 * line->GetRect().Height())
            heights.Add(line->GetRect().Height());
    }
    const int lineHeight = getMedianHeight(heights);
    if (lineHeight < MinTextHeight)
        return false;

    Kst::CPointerArray<CDivisionWord> newWords;
    Kst::CArray<const CDivisionWord*> shapedWords;
    for (const Kst::CPtr<CLineFragment>& line : lines) {
        const CSRect& rect = line->GetRect();
        if (2 * rect.Height() < lineHeight && 2 * rect.Width() < lineHeight) {
            const CWordFragment* const mark = getOnlyWord(*line);
            if (mark != nullptr && mark->GetSecondQuality() > 512 && freeArea->ContainsRect(rect))
                words.SmallFragments.Add(mark);
            continue;
        }
        const Kst::CPtr<Image::IRegion> ownRegion = findOwnRegion(*line, *allLines);
        CWordPtr word = createTextWord(*line, ownRegion.Ptr(), linesOverlap);
        if (!word)
            continue;
        // The pointer stays good after the word is detached below, as only its owner changes.
        if (ownRegion)
            shapedWords.Add(word.Ptr());
        newWords.Add(word.Detach());
    }

    // What lies inside a word with a shape of its own belongs to it.
    const bool areShapesKnown = shapedWords.Size() <= MaxShapedWords;
    for (int i = 0; i < newWords.Size(); i++) {
        const CDivisionWord* const word = newWords[i];
        const bool isNested =
            areShapesKnown && std::ranges::any_of(shapedWords, [word](const CDivisionWord* shapedWord) {
                // The rectangle alone is not enough, because a word may stand in a hollow of the
                // shape. It is nested only if the two share pixels.
                return shapedWord != word && shapedWord->GetRect().IncludesRect(word->GetRect()) &&
                    DoWordsMeet(*word, *shapedWord);
            });
        // A word that is taken over lives on in `words`, and a nested one stays here until the
        // end, so the pointers in shapedWords hold through the whole loop. Nested words then go
        // with newWords.
        if (!isNested)
            words.Words.Add(newWords.DetachSlot(i));
    }
    return true;
}

Kst::CPtr<CLineFragments> CDivisionWordsCollector::buildLines() const {
    auto fragments = extractedObjects.GetWordFragments().FindInRect<CWordFragment>(areaRect);
    CWords candidates;
    for (CWordFragment* const fragment : fragments) {
        // A doubtful word that lies wholly inside an enclosing object is probably a part of it; a
        // better one is kept even there.
        const bool isCovered = fragment->GetQuality() <= 256 &&
            HasObjectContainingRect(extractedObjects.GetEnclosingObjects().GetMap(), fragment->GetRect());
        // Pictures and inverted zones have already become words of another kind.
        if (!fragment->IsInverted() && !fragment->IsXPicture() && !isCovered && meetsFreeArea(*fragment))
            candidates.Add(fragment);
    }

    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariantsOfSecondSet(extractedObjects, areaRect, {SK_Black, SK_Gradient, SK_White}, separators);
    // White separators up to this quality do not stop a line. One of quality 600 is an obstacle in
    // CJK text, where the limit is 512, but not in other text. Black and gradient ones always are.
    const CQuality maxBadQuality = IsCjkLanguageKind(languageKind) ? 512 : 614;
    CAreas obstacles;
    for (const CSeparatorVariant& separator : separators) {
        if (!separator.IsWhite() || separator.GetQuality() > maxBadQuality)
            obstacles.Add(separator.GetRectangularArea());
    }

    const Kst::CPtr<IObjectsExtraction> extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    const Kst::CPtr<ILinesExtractionParams> params = extraction->CreateParameters(languageKind);
    params->SetTextHeight(-1);
    // The digital page is asked first, so an Arabic one gets 2/5 and not 1.
    params->SetRatioA(isDigitalPage      ? Kst::rational(2, 5)
            : languageKind == LGK_Arabic ? Kst::rational(1)
                                         : Kst::rational(3, 2));
    params->SetRatioB(1);
    if (isDigitalPage)
        params->SetFlagA(true);
    params->SetRatioC(2);
    return extraction->CreateSession(pageObjects.GetPageInfo())
        ->BuildLines(candidates, obstacles, pageObjects.GetExtractedObjects(), params.Ptr(), nullptr);
}

// How many rows neighbouring lines usually have in common.
int CDivisionWordsCollector::measureLinesOverlap(const CLineFragments& lines) const {
    Kst::CArray<int> overlaps;
    for (const CLineFragment* const line : lines) {
        const CSRect& rect = line->GetRect();
        auto neighbours = lines.FindInRect(rect);
        bool isAlone = true;
        for (const CLineFragment* const neighbour : neighbours) {
            const CSRect common = IntersectRects(rect, neighbour->GetRect());
            // Only lines that share more than half of the wider one's width are neighbours: widths
            // of 400 and 300 need more than 200 columns in common. The line also finds itself,
            // which must not count.
            if (neighbour == line || 2 * common.Width() <= std::max(rect.Width(), neighbour->GetRect().Width()))
                continue;
            overlaps.Add(common.Height());
            isAlone = false;
        }
        // Lines without a neighbour count as 0, so a few overlapping lines do not make a rule: 0,
        // 0, 0, 6, 6 has the median 0.
        if (isAlone)
            overlaps.Add(0);
    }
    return overlaps.IsEmpty() ? 0 : CalculateMedian(overlaps);
}

CDivisionWordsCollector::CWordPtr CDivisionWordsCollector::createTextWord(
    const CLineFragment& line, const Image::IRegion* ownRegion, int linesOverlap) const {
    const CSRect fullRect = IntersectRects(line.GetRect(), areaRect);
    CSRect rect = fullRect;
    const int shrinkage = std::min(line.GetRect().Height() / 4, 3 * linesOverlap / 10);
    rect.Top = static_cast<short>(rect.Top + shrinkage);
    // The area may have cut the line to fewer rows than the trimming takes. The bottom then stops
    // at the top instead of passing it.
    rect.Bottom = std::max<short>(rect.Top, static_cast<short>(rect.Bottom - shrinkage));
    // When nothing of the trimmed rectangle is free, the untrimmed one gets its chance.
    if (!freeArea->IntersectsRect(rect))
        rect = fullRect;

    CWordPtr word;
    if (ownRegion != nullptr) {
        // Simplifying changes the region, so it works on a copy. If a plain rectangle comes out,
        // the word is made from the trimmed rectangle below like any other.
        const Kst::CPtr<Image::IRegion> filledRegion = ownRegion->Copy();
        SimplifyRegion(*filledRegion);
        if (!filledRegion->IsRectangular())
            word = createWord(*filledRegion, DWK_Text);
    }
    // Also reached when no part of the shape is free.
    if (!word) {
        word = createWord(rect, DWK_Text);
        // Made only to learn which part of the untrimmed rectangle is free. A word with a shape
        // skips this and keeps its own bounds as its full rectangle.
        const CWordPtr fullWord = createWord(fullRect, DWK_Text);
        if (!word || !fullWord)
            return {};
        word->SetFullRect(fullWord->GetRect());
    }

    const CWordFragment* const onlyWord = getOnlyWord(line);
    word->SetTextQuality(line.GetTextQuality());
    // SetMarkQuality does not accept an undefined quality; the word then keeps the worst one.
    if (onlyWord != nullptr && onlyWord->GetSecondQuality().IsDefined())
        word->SetMarkQuality(onlyWord->GetSecondQuality());
    // In CJK text the body stays the whole height of the word.
    if (!IsCjkLanguageKind(languageKind))
        setBodyBounds(line, *word);
    const bool isOnlyRest = 2 * word->GetRect().Height() < line.GetRect().Height();
    return word->GetTextQuality() > 204 && isOnlyRest ? CWordPtr() : std::move(word);
}

// The shape of a word that has one, or the letters of something badly read that lies over good text; else null.
Kst::CPtr<Image::IRegion> CDivisionWordsCollector::findOwnRegion(
    const CLineFragment& line, const CLineFragments& allLines) const {
    // Only badly read lines on pages that are not digital go on to the letters, which are costlier
    // to get.
    if (line.GetTextQuality() > 102 || isDigitalPage)
        return getShapeOfOnlyWord(line);
    auto neighbours = allLines.FindInRect(line.GetRect());
    // The neighbour must be read well, as only then is there a text whose ways the rectangle of
    // the bad line would block.
    const bool isOverText = std::ranges::any_of(neighbours,
        [&line](const CLineFragment* neighbour) { return neighbour != &line && neighbour->GetTextQuality() >= 716; });
    Kst::CArray<Kst::CPtr<CRasterComponent>> components;
    if (isOverText) {
        for (const Kst::CPtr<CWordFragment>& word : line.GetWordFragments()) {
            if (word->GetRasterInfo() != nullptr)
                components.Append(word->GetRasterInfo()->GetComponents());
        }
    }
    // Empty both when no good text lies below and when the words have no raster data.
    if (components.IsEmpty())
        return getShapeOfOnlyWord(line);
    const Kst::CPtr<Image::IImage> image = extractedObjects.GetImage()->CreateImage(line.GetRect(), components);
    if (image) {
        const Kst::CPtr<Image::IRegion> region =
            Kst::CreateObject<Image::IImageServices>(u"Image.ImageServices")->CreateRegionFromImage(*image);
        // The image starts at the corner of the line, so its region must be moved to the place on
        // the page.
        region->Offset(line.GetLeft(), line.GetTop());
        // A shape without any free pixel could not become a word, so the shape of the only word is
        // tried instead.
        if (!region->IsEmpty() && region->Intersects(*freeArea))
            return region;
    }
    return getShapeOfOnlyWord(line);
}

// Gives the word the body that most letters of the line show.
void CDivisionWordsCollector::setBodyBounds(const CLineFragment& line, CDivisionWord& word) const {
    Kst::CArray<int> tops, bottoms;
    const auto add = [&](const CSRect& rect) {
        tops.Add(rect.Top);
        bottoms.Add(rect.Bottom);
    };
    for (const Kst::CPtr<CWordFragment>& fragment : line.GetWordFragments()) {
        const CRasterObjectInfo* const raster = fragment->GetRasterInfo();
        // Without components the rectangle of the whole fragment stands for its letters.
        if (raster == nullptr || raster->GetComponents().IsEmpty()) {
            add(fragment->GetRect());
            continue;
        }
        for (const Kst::CPtr<CRasterComponent>& component : raster->GetComponents()) {
            // Leaves out dots and commas: in a fragment 40 high, parts of 10 rows or less do not
            // count.
            if (4 * component->GetRect().Height() > fragment->GetRect().Height())
                add(component->GetRect());
        }
    }
    int top = line.GetTop();
    int bottom = line.GetBottom();
    if (!tops.IsEmpty()) {
        // Tall letters have smaller tops and hanging ones larger bottoms, so the quantiles are set
        // off from the middle to pass over them. Tops of 10, 10, 20, 20, 20, 20 give 20, and
        // bottoms of 40 five times and 48 once give 40, so the body is 20 to 40.
        const int letterTop = SelectQuantile(tops, Kst::rational(2, 3));
        const int letterBottom = SelectQuantile(bottoms, Kst::rational(1, 3));
        // On an uneven line the two bounds may come close together or change places. A band below
        // a quarter of the line's height is not believed, and the whole line is used.
        if (4 * (letterBottom - letterTop) >= line.GetRect().Height()) {
            top = letterTop;
            bottom = letterBottom;
        }
    }
    // The word may be trimmed or cut and no longer hold this band, which SetBodyBounds would
    // refuse. Its body then stays its whole height.
    if (word.GetRect().Top <= top && top < bottom && bottom <= word.GetRect().Bottom)
        word.SetBodyBounds(top, bottom);
}

void CDivisionWordsCollector::addRules(CDivisionWords& words) const {
    const CDivisionWordsMap map(words.Words);
    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariantsOfFirstSet(extractedObjects, areaRect, {SK_Black, SK_Dotted, SK_Gradient}, separators);
    for (const CSeparatorVariant& separator : separators) {
        const CSRect& rect = separator.GetRect();
        // The simple tests come first; isCrossed, which gathers separators anew for each rule, is
        // asked only about those that are left.
        if (separator.GetQuality() < 204 || !freeArea->IntersectsRect(rect) ||
            isUnderline(rect, map, words.TextHeight) || isCrossed(rect))
            continue;
        // A rule at the edge is handed over whole and apart from the words, so no way has to go
        // around it. Any other becomes a word, cut to the free area.
        if (isEdgeRule(rect, words.TextHeight))
            words.EdgeRules.Add(separator);
        else if (CWordPtr word = createWord(rect, DWK_Separator))
            words.Words.Add(word.Detach());
    }
}

bool CDivisionWordsCollector::isUnderline(const CSRect& rule, const CDivisionWordsMap& map, int textHeight) const {
    const Kst::CArray<const CDivisionWord*> words = map.FindWords(rule);
    return std::ranges::any_of(words, [&](const CDivisionWord* word) {
        const CSRect& rect = word->GetRect();
        // An underline may stick out by less than two text heights on either side. With text 20
        // high, a rule from 100 to 300 belongs to a word from 130 to 270, as it exceeds it by 30.
        // A rule shorter than the word passes as well. A word with a shape must touch the rule
        // with the shape itself.
        return (word->GetOwnRegion() == nullptr || word->GetOwnRegion()->IntersectsRect(rule)) &&
            std::max(rect.Left - rule.Left, rule.Right - rect.Right) < 2 * textHeight;
    });
}

// Whether a vertical rule goes through this one, which then belongs to a frame or table.
bool CDivisionWordsCollector::isCrossed(const CSRect& rule) const {
    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariantsOfSecondSet(
        extractedObjects, rule, {SK_Black, SK_Dotted, SK_Gradient, SK_White}, separators);
    return std::ranges::any_of(separators, [&rule](const CSeparatorVariant& separator) {
        // The crossing one must run through the full thickness of the rule and stand within its
        // length; one that only ends at the rule does not count.
        return rule.Left <= separator.GetLeft() && separator.GetRight() <= rule.Right &&
            separator.GetTop() <= rule.Top && rule.Bottom <= separator.GetBottom();
    });
}

bool CDivisionWordsCollector::isEdgeRule(const CSRect& rule, int textHeight) const {
    // With text 20 high, the rule must be less than 120 pixels from the edge.
    const bool isAtTop = rule.Top - areaRect.Top < 6 * textHeight;
    const bool isAtBottom = areaRect.Bottom - rule.Bottom < 6 * textHeight;
    // The strip is as wide as the rule and reaches from it to the edge. One side without text is
    // enough for a rule that is near both edges.
    return (isAtTop && !hasText({rule.Left, areaRect.Top, rule.Right, rule.Top}, textHeight)) ||
        (isAtBottom && !hasText({rule.Left, rule.Bottom, rule.Right, areaRect.Bottom}, textHeight));
}

bool CDivisionWordsCollector::hasText(const CSRect& strip, int textHeight) const {
    const bool isIntricate = HasIntricateLetters(languageKind);
    // Intricate letters have to be read with more certainty before they count as text.
    const CQuality minQuality = isIntricate ? 819 : 700;
    const CQuality minQualityOfHighWord = isIntricate ? 512 : 234;
    auto fragments = extractedObjects.GetWordFragments().FindInRect<CWordFragment>(strip);
    return std::ranges::any_of(fragments, [&](const CWordFragment* word) {
        const CSRect& rect = word->GetRect();
        // Tall, narrow words need less quality. One that is 10 wide and 35 high is over three
        // times as high as wide, and counts as high if its kernel has at least 15 rows at text
        // height 20; above 50 rows the kernel does not matter.
        const bool isHigh = rect.Height() > 5 * rect.Width() ||
            (rect.Height() > 3 * rect.Width() && 4 * word->GetKernelHeight() >= 3 * textHeight);
        // A word that reaches out of the strip, across the rule or past its ends, is not text
        // beyond the rule.
        return strip.IncludesRect(rect) &&
            (word->GetQuality() >= minQuality || (word->GetQuality() >= minQualityOfHighWord && isHigh));
    });
}

}
