/*
 * Finds the running titles on the four sides of the analysed area once, at construction, and then
 * builds variants from any set of those sides. Each variant starts from the stored titles: sides
 * that collide are resolved first, the top and bottom titles are cut off, and the vertical ones
 * are judged in the strip that remains. What is left becomes the body, with its empty margins
 * trimmed. The quality is a product of the titles' own qualities and of ratings of the words lost
 * or crowded by the cuts. The set of sides is passed by reference, so the caller learns which of
 * them survived.
 */
#include "Models/Wrappers/RunningTitles/TitlesVariantsBuilder.h"
#include "Finders/Separators/SeparatorsBoxesBuilder.h"
#include "Models/Framework/DocumentModelContext.h"
#include "Models/Wrappers/RunningTitles/RunningTitlesRater.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <ArrayTools.h>
#include <Histogram.h>
#include <ObjectFactory.h>
#include <ObjectsExtraction.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

namespace {

const Kst::rational MaxWordGap = 2; // text heights
constexpr CQuality MinSideQuality = 512;
constexpr int MaxWideTitleElongation = 4; // of vertical titles that give way to horizontal ones

// Words that the border of the body cuts, by the sides of squares, in points.
constexpr int SmallCutPoints = 5;
constexpr int LargeCutPoints = 24;
constexpr CQualityRange<long long> ReadingRange = {512, 1024};
constexpr CQuality MinCutQuality = 512;

constexpr CQuality MinWordQuality = 512;
constexpr CQuality MaxWordNoise = 511;
constexpr int SmallObjectPoints = 4;
constexpr int LargeObjectPoints = 12;

constexpr int MarginPoints = 24;
constexpr int MarginShare = 8; // at most this part of the width
constexpr int MinMargin = 3; // pixels

template <class T> CQuality getTitlesQuality(const Kst::CArray<Kst::CPtr<T>>& titles) {
    CQuality quality = CQuality::BestQuality;
    // Without titles the result stays at the best quality, so a side that was not chosen does not
    // lower the product in CreateVariant.
    for (const Kst::CPtr<T>& title : titles)
        quality = quality * title->GetQuality();
    return quality;
}

// How deep the intervals reach into each other, from 0 to a full text width.
CQuality getOverlapQuality(int beginA, int endA, int beginB, int endB, int textWidth) {
    // The distance is negative when the intervals overlap: 10 to 30 and 20 to 50 give 20 - 30 =
    // -10, which is half way down the range for a text width of 20. An unknown width of -1 is
    // replaced by a range of one pixel, because negating it would put the ends of the range in the
    // wrong order.
    const int distance = std::max(beginA, beginB) - std::min(endA, endB);
    return FallingQuality(distance, {textWidth == -1 ? -1 : -textWidth, 0});
}

}

// Members are initialised in the order of their declaration, so the flag for CJK text must stay
// declared before vertFinder, which takes it. The search runs in the body, when all members exist.
CTitlesVariantsBuilder::CTitlesVariantsBuilder(const CDocumentModelContext& context)
    : context(context),
      extractedObjects(*context.GetPageObjects()->GetExtractedObjects()),
      resolution(extractedObjects.GetResolution()),
      hasOnlyHorizontalCjkText(context.HasAnalysisFlag(AF_OnlyHorzCJK)),
      vertFinder(context.GetAnalysedArea(), hasOnlyHorizontalCjkText, context.GetPageObjects()) {
    findTitles();
}

CTitlesVariantsBuilder::~CTitlesVariantsBuilder() = default;

// The search

Kst::CPtr<CLineFragments> CTitlesVariantsBuilder::extractLines() const {
    Scrivo::IPageObjects* const page = context.GetPageObjects();
    const CSRect& areaRect = context.GetAnalysedAreaRect();
    auto words = extractedObjects.GetWordFragments().FindInRect<CWordFragment>(areaRect);
    // A word must lie wholly in the rectangle and also in the region, which need not fill its
    // rectangle. Words that cross the border would otherwise make lines that reach out of the
    // area.
    RemoveIf(words, [&](const auto& word) {
        return !areaRect.IncludesRect(word->GetRect()) || !IsObjectInsideRegion(*word, *context.GetAnalysedArea());
    });
    Kst::CArray<const CRectangularArea*> obstacles;
    Kst::CArray<CSeparatorVariant> separators;
    for (const bool isVertical : {false, true})
        CollectSeparatorVariants(
            extractedObjects, areaRect, isVertical, {SK_Black, SK_Dotted, SK_Gradient, SK_White}, separators);
    for (const CSeparatorVariant& separator : separators)
        obstacles.Add(separator.GetRectangularArea());

    const auto extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    const Kst::CPtr<ILinesExtractionParams> params =
        extraction->CreateParameters(page->GetPageInfo()->GetLanguageKind());
    params->SetRatioA(MaxWordGap);
    params->SetRatioC(1);
    params->SetFlagB(context.IsDigitalPage());
    params->SetFlagC(true);
    if (context.IsDigitalPage())
        params->SetFlagA(true);
    const Kst::CPtr<CLineFragments> lines =
        extraction->CreateSession(page->GetPageInfo())
            ->BuildLines(words, obstacles, page->GetExtractedObjects(), params.Ptr(), nullptr);
    if (context.IsDigitalPage()) {
        // On digital pages the kernel lines are computed anew from the letters and replace those
        // that the extraction set.
        for (CLineFragment* line : *lines) {
            int upper = -1;
            int base = -1;
            line->CalculateKernelByLetters(context.IsCjkLanguagePage(), true, upper, base);
            line->SetKernelLines(upper, base);
        }
    }
    return lines;
}

void CTitlesVariantsBuilder::findTitles() {
    const Kst::CPtr<CLineFragments> lines = extractLines();
    CSeparatorsBoxesBuilder boxesBuilder(context.GetAnalysedArea(), resolution, {}, {});
    boxesBuilder.AddBlackSeparators(true, extractedObjects);
    boxesBuilder.AddDottedSeparators(true, extractedObjects);
    boxesBuilder.AddGradientSeparators(true, extractedObjects);
    Kst::CArray<CSeparatorsBox> separatorsBoxes;
    boxesBuilder.BuildBoxes(separatorsBoxes, nullptr);
    const CRunningTitlesRater rater(context, separatorsBoxes);

    // This finder is made even when no title will be found, since CreateVariant relies on it to
    // cut the body. It gets the same separator boxes as the rater.
    horzFinder.Reset(new CRunningTitleHypothesesFinder(
        context.GetAnalysedArea(), lines.Ptr(), separatorsBoxes, context.GetPageObjects()));
    horzFinder->Find(titles.Top, titles.Bottom);
    rater.RateTopTitles(titles.Top);
    rater.RateBottomTitles(titles.Bottom);

    const bool canReadText = context.GetRecognizer() != nullptr && context.GetRecognizer()->IsAvailable();
    // Without a working recognizer, or on a rotated image, the left and right titles stay empty,
    // and GetFoundSides then never reports these sides.
    if (canReadText && !context.HasAnalysisFlag(AF_RotatedImage)) {
        vertFinder.Find(*lines, titles.Left, titles.Right);
        rater.RateLeftTitles(titles.Left);
        rater.RateRightTitles(titles.Right);
    }
}

unsigned CTitlesVariantsBuilder::GetFoundSides() const {
    unsigned sides = 0;
    const auto add = [&sides](TTitlesSide side, const auto& sideTitles) {
        if (!sideTitles.IsEmpty())
            sides |= side;
    };
    add(TS_Top, titles.Top);
    add(TS_Bottom, titles.Bottom);
    add(TS_Left, titles.Left);
    add(TS_Right, titles.Right);
    return sides;
}

// Variants

Kst::CPtr<CTitlesVariant> CTitlesVariantsBuilder::CreateVariant(unsigned& sides) {
    // Conflicts are settled before anything is cut, because the body and all the ratings below
    // depend on which sides remain.
    resolveSidesConflicts(sides);
    CTitleHypotheses chosenTitles;
    if ((sides & TS_Top) != 0)
        chosenTitles.Top = titles.Top;
    if ((sides & TS_Bottom) != 0)
        chosenTitles.Bottom = titles.Bottom;
    // At this point only the top and bottom titles are cut off, so calculateCutQuality judges the
    // horizontal cuts alone. Vertical titles are rated by their own strips below.
    const Kst::CPtr<Image::IRegion> body = horzFinder->CreateRegionWithoutTitles(chosenTitles.Top, chosenTitles.Bottom);
    CQuality quality =
        calculateCutQuality(*body) * getTitlesQuality(chosenTitles.Top) * getTitlesQuality(chosenTitles.Bottom);

    // The loop may clear vertical bits in sides. The strips depend only on the top and bottom
    // bits, which are final by now.
    const unsigned horzSides = sides;
    for (const bool isLeft : {true, false}) {
        const TTitlesSide side = isLeft ? TS_Left : TS_Right;
        if ((sides & side) == 0)
            continue;
        const CVertRunningTitleHypotheses& sideTitles = isLeft ? titles.Left : titles.Right;
        const CQuality sideQuality = getTitlesQuality(sideTitles) * calculateSideStripQuality(horzSides, isLeft);
        // A poor vertical side is dropped instead of spoiling the variant: its quality does not
        // enter the product, its titles stay in the body, and the caller sees the bit cleared.
        if (sideQuality < MinSideQuality) {
            sides &= ~side;
            continue;
        }
        quality = quality * sideQuality;
        (isLeft ? chosenTitles.Left : chosenTitles.Right) = sideTitles;
    }
    // The vertical cut covers only the sides that passed, so it has to follow the loop.
    body->Intersect(*vertFinder.CreateRegionWithoutTitles(chosenTitles.Left, chosenTitles.Right));
    trimMargins(*body);
    // Tested last, since either the choice of sides or the cutting can leave nothing.
    if (body->IsEmpty() || sides == 0)
        return nullptr;
    return new CTitlesVariant(body.Ptr(), chosenTitles, quality);
}

// Leaves one of two sides whose titles meet: the vertical ones only when they are clearly long.
void CTitlesVariantsBuilder::resolveSidesConflicts(unsigned& sides) const {
    const auto resolve = [&](TTitlesSide vertSide, const CVertRunningTitleHypotheses& vertTitles, TTitlesSide horzSide,
                             const CHorzRunningTitleHypotheses& horzTitles) {
        const CSRect vertRect = UniteRects(vertTitles);
        // The bits are read again on each call, so a side removed by an earlier call cannot push
        // out another one. If the left titles lose to the top ones, they no longer compete with
        // the bottom ones.
        if ((sides & vertSide) == 0 || (sides & horzSide) == 0 || !vertRect.Intersects(UniteRects(horzTitles)))
            return;
        // Vertical titles 40 wide and 150 high give way, as 150 <= 4 * 40; at 200 high they stay
        // and the horizontal side goes.
        sides &= ~(vertRect.Height() <= MaxWideTitleElongation * vertRect.Width() ? vertSide : horzSide);
    };
    resolve(TS_Left, titles.Left, TS_Top, titles.Top);
    resolve(TS_Left, titles.Left, TS_Bottom, titles.Bottom);
    resolve(TS_Right, titles.Right, TS_Top, titles.Top);
    resolve(TS_Right, titles.Right, TS_Bottom, titles.Bottom);
}

// Rates whether what is cut off with the titles holds no other words.
CQuality CTitlesVariantsBuilder::calculateCutQuality(const Image::IRegion& body) const {
    // Strips is the area that the cut removes, less the titles themselves, so any word still found
    // in it is lost to both the titles and the body.
    const Kst::CPtr<Image::IRegion> strips = context.GetAnalysedArea()->Copy();
    strips->SubtractRegion(body);
    const auto subtractTitles = [&strips](const CHorzRunningTitleHypotheses& sideTitles) {
        for (const Kst::CPtr<CHorzRunningTitleHypothesis>& title : sideTitles)
            strips->SubtractRect(title->GetRect());
    };
    subtractTitles(titles.Top);
    subtractTitles(titles.Bottom);

    const int smallSide = ConvertPointsToPixels(SmallCutPoints, resolution);
    const int largeSide = ConvertPointsToPixels(LargeCutPoints, resolution);
    const int smallArea = smallSide * smallSide;
    const int largeArea = largeSide * largeSide + 1;
    auto words = extractedObjects.GetWordFragments().FindInRect(CSRect(strips->GetBoundingRect()));
    CQuality quality = CQuality::BestQuality;
    for (const CWordFragment* word : words) {
        const int area = static_cast<int>(GetObjectAreaInRegion(*word, *strips));
        if (area == 0)
            continue;
        // The loss grows both with the area cut off and with how well the word reads. If the sides
        // were 5 and 24 pixels, the areas would be 25 and 577, and the first factor would rise
        // between 24 and 577.
        const CQuality lostWord = RisingQuality(area, {smallArea - 1, largeArea}) *
            RisingQuality(word->GetQuality().GetValue(), ReadingRange);
        quality = quality * (CQuality::BestQuality.GetValue() - lostWord.GetValue());
        // This factor ignores how well the word reads, so a large object costs quality even when
        // it is hardly a word. With the same sides it falls between 48 and 1731, starting later
        // than the loss above.
        quality = quality * FallingQuality(area, {2 * smallArea - 2, 3 * largeArea});
    }
    return quality | MinCutQuality;
}

// Rates whether the strip of a vertical title holds nothing else between the horizontal titles.
CQuality CTitlesVariantsBuilder::calculateSideStripQuality(unsigned sides, bool isLeft) const {
    // The strip reaches from the edge of the area to the inner edge of the vertical titles, and
    // only over the rows between the chosen horizontal titles. With top titles ending at 80 and
    // bottom ones starting at 940, it covers 80 to 940, so words of those titles do not count
    // against the vertical side.
    CSRect strip = context.GetAnalysedAreaRect();
    if ((sides & TS_Top) != 0)
        strip.Top = UniteRects(titles.Top).Bottom;
    if ((sides & TS_Bottom) != 0)
        strip.Bottom = UniteRects(titles.Bottom).Top;
    const CSRect title = UniteRects(isLeft ? titles.Left : titles.Right);
    if (isLeft)
        strip.Right = title.Right;
    else
        strip.Left = title.Left;
    const int textWidth = measureVerticalText(title);
    const CQuality quality = calculateStripObjectsQuality(strip, title, textWidth, isLeft);
    // Only the left side is checked for a column of numbers.
    return isLeft ? quality * calculateNumberingColumnQuality(title, textWidth) : quality;
}

// The typical width of vertical text there, or -1.
int CTitlesVariantsBuilder::measureVerticalText(const CSRect& rect) const {
    // A separate finder limited to this rectangle collects the words, so text elsewhere on the
    // page does not affect the width.
    const CVerticalRunningTitleHypothesesFinder finder(
        CreateRegion(rect).Ptr(), hasOnlyHorizontalCjkText, context.GetPageObjects());
    Kst::CArray<CWordFragment*> words;
    finder.CollectPossibleVerticalTextObjects(words);
    const auto extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    return extraction->CreateSession(context.GetPageObjects()->GetPageInfo())
        ->MeasureVerticalTextHeight(words, false, resolution);
}

CQuality CTitlesVariantsBuilder::calculateStripObjectsQuality(
    const CSRect& strip, const CSRect& title, int textWidth, bool isLeft) const {
    auto words = extractedObjects.GetWordFragments().FindInRect<CWordFragment>(strip);
    if (context.IsCjkLanguagePage() && !hasOnlyHorizontalCjkText)
        extractedObjects.GetVertWordFragments().GetObjectsIntersectingRect(strip, words);

    // The side towards the body counts less.
    CSRect innerStrip = strip;
    // The inner edge moves back by one text width, but not past the middle of the title. For a
    // left title from 100 to 140 with a text width of 15 it moves from 140 to 125; with a width of
    // 30 it stops at 121.
    const int middle = (title.Left + title.Right) / 2;
    if (isLeft && strip.Right > middle)
        innerStrip.Right = static_cast<short>(std::max(middle + 1, strip.Right - textWidth));
    else if (!isLeft && strip.Left < middle)
        innerStrip.Left = static_cast<short>(std::min(strip.Left + textWidth, middle - 1));

    const int smallSize = ConvertPointsToPixels(SmallObjectPoints, resolution);
    const int largeSize = ConvertPointsToPixels(LargeObjectPoints, resolution);
    CQuality quality = CQuality::BestQuality;
    for (const CWordFragment* word : words) {
        const CSRect& rect = word->GetRect();
        // Words within the title are its own text. Those of low quality, or with a high second
        // quality, are taken for noise and cost nothing.
        if (title.IncludesRect(rect) || word->GetQuality() < MinWordQuality || word->GetSecondQuality() > MaxWordNoise)
            continue;
        const auto getDepth = [&](const CSRect& columns, const CSRect& rows) {
            return getOverlapQuality(rect.Left, rect.Right, columns.Left, columns.Right, textWidth) *
                getOverlapQuality(rect.Top, rect.Bottom, rows.Top, rows.Bottom, textWidth);
        };
        // Depth is high only when a word reaches in both across and down, as the two overlaps are
        // multiplied. It is measured against the title and against the narrowed strip, so a word
        // that cuts into the title still counts near the body.
        const CQuality depth = getDepth(title, title) | getDepth(innerStrip, strip);
        const CQuality freedom = CQuality::BestQuality.GetValue() - depth.GetValue();
        // The size of a word matters as far as it reaches in: one that hardly touches has nearly
        // full freedom, which makes up for a poor size quality.
        quality = quality * (CalculateTitleSizeQuality(rect, smallSize, largeSize) | freedom);
    }
    return quality;
}

// Lowers the quality when short items that follow each other evenly stand between the title and a vertical rule: these
// are numbers of lines.
CQuality CTitlesVariantsBuilder::calculateNumberingColumnQuality(const CSRect& title, int textWidth) const {
    // This catches the unknown width of -1 as well as zero, which would give an empty search range
    // and a zero maxVariance.
    if (textWidth < 1)
        return CQuality::BestQuality;
    const CSRect searchRect(title.Right + textWidth, title.Top, title.Right + 4 * textWidth, title.Bottom);
    auto rules = extractedObjects.GetVertBlackSeparators().FindInRect(searchRect);
    const CBlackSeparator* nearestRule = nullptr;
    for (const CBlackSeparator* rule : rules) {
        // A rule counts only if it runs along the full height of the title. Of several, the
        // leftmost is taken, so that the box below holds only what stands between the title and
        // its nearest rule.
        const bool isBesideTitle = context.GetAnalysedAreaRect().IncludesRect(rule->GetRect()) &&
            IsObjectInsideRegion(*rule, *context.GetAnalysedArea()) && rule->GetTop() <= title.Top &&
            title.Bottom <= rule->GetBottom();
        if (isBesideTitle && (nearestRule == nullptr || rule->GetLeft() < nearestRule->GetLeft()))
            nearestRule = rule;
    }
    if (nearestRule == nullptr)
        return CQuality::BestQuality;

    const CSRect box(title.Right, nearestRule->GetTop(), nearestRule->GetLeft(), nearestRule->GetBottom());
    auto items = extractedObjects.GetWordFragments().FindInRect(box);
    // The loop runs backwards because DeleteAt shifts the items behind the deleted one. Items must
    // fit between title and rule and have a height near the text width: from 10 to 40 for a width
    // of 20.
    for (int i = items.Size() - 1; i >= 0; i--) {
        const CSRect& rect = items[i]->GetRect();
        if (rect.Left < box.Left || rect.Right > box.Right || rect.Top < box.Top - textWidth ||
            rect.Bottom > box.Bottom + textWidth || rect.Height() < textWidth / 2 || rect.Height() > 2 * textWidth)
            items.DeleteAt(i);
    }
    // A single item has no gap, and the divisions below need at least one.
    if (items.Size() < 2)
        return CQuality::BestQuality;
    // The gaps are taken between neighbours in the array, so the items have to be in order from
    // top to bottom.
    items.QuickSort([](const auto* a, const auto* b) { return a->GetTop() < b->GetTop(); });
    long long sum = 0;
    long long squaresSum = 0;
    for (int i = 1; i < items.Size(); i++) {
        const long long gap = CalculateVertGap(items[i - 1]->GetRect(), items[i]->GetRect());
        sum += gap;
        squaresSum += gap * gap;
    }
    const long long mean = sum / (items.Size() - 1);
    // Gaps of 10, 10 and 10 have a variance of 0 and give the lowest quality, which makes
    // CreateVariant drop the left side. Gaps of 10 and 50 have a mean of 30 and a variance of 1300
    // - 900 = 400, which is full quality for a text width of 20.
    const long long variance = squaresSum / (items.Size() - 1) - mean * mean;
    const long long maxVariance = static_cast<long long>(textWidth) * textWidth;
    return CQuality(std::clamp(variance, 0LL, maxVariance), maxVariance);
}

// Cuts empty margins off the body, to which they do not belong.
void CTitlesVariantsBuilder::trimMargins(Image::IRegion& body) const {
    const CSRect rect(body.GetBoundingRect());
    // The limit by share keeps a narrow body from losing much: at a width of 160 at most 20 pixels
    // are searched on each side. Below a width of 24 the margin is under MinMargin and nothing is
    // trimmed, which also covers an empty body.
    const int margin = std::min(rect.Width() / MarginShare, ConvertPointsToPixels(MarginPoints, resolution) + 4);
    if (margin < MinMargin)
        return;
    const Kst::CArray<int> leftCounts = countObjectsInColumns({rect.Left, rect.Top, rect.Left + margin, rect.Bottom});
    const int first = FindFirstNotEqual(leftCounts.GetPtr(), 0, margin, 0);
    // The cut stops one pixel short of the first object: with Left at 100 and first at 10, it
    // covers 100 to 109, and the object begins at 110.
    if (first >= MinMargin)
        body.SubtractRect({rect.Left, rect.Top, rect.Left + first - 1, rect.Bottom});
    const Kst::CArray<int> rightCounts =
        countObjectsInColumns({rect.Right - margin, rect.Top, rect.Right, rect.Bottom});
    const int last = FindLastNotEqual(rightCounts.GetPtr(), 0, margin, 0);
    // The mirror of the left side, measured from the same rectangle as before that cut. With Right
    // at 900, a margin of 24 and last at 10, the last occupied column is 886 and the cut starts at
    // 888.
    if (last < margin - MinMargin)
        body.SubtractRect({rect.Right - margin + last + 2, rect.Top, rect.Right, rect.Bottom});
}

Kst::CArray<int> CTitlesVariantsBuilder::countObjectsInColumns(const CSRect& strip) const {
    Kst::CArray<int> counts;
    counts.SetSize(strip.Width());
    const auto add = [&](const auto& container) {
        auto objects = container.FindInRect(strip);
        for (const CRectangularArea* object : objects) {
            if (!context.GetAnalysedAreaRect().IncludesRect(object->GetRect()))
                continue;
            // Only the ends of each object are marked, and the running sum below turns the marks
            // into counts. In a strip starting at 100, an object from 103 to 107 adds one at 3 and
            // takes one away at 7, so columns 3 to 6 count it. Both ends are clamped, as objects
            // may reach out of the strip.
            counts[std::max(object->GetLeft() - strip.Left, 0)]++;
            counts[std::min(object->GetRight() - strip.Left, counts.Size() - 1)]--;
        }
    };
    add(extractedObjects.GetWordFragments());
    add(extractedObjects.GetHorzBlackSeparators());
    add(extractedObjects.GetVertBlackSeparators());
    add(extractedObjects.GetHorzDottedSeparators());
    add(extractedObjects.GetVertDottedSeparators());
    add(extractedObjects.GetHorzGradientSeparators());
    add(extractedObjects.GetVertGradientSeparators());
    add(extractedObjects.GetTextLayerWords());
    add(extractedObjects.GetExtraRasterComponents());
    if (context.IsCjkLanguagePage())
        add(extractedObjects.GetVertWordFragments());
    // The sums must wait until every container has been added, since until then the array holds
    // changes and not counts.
    AccumulateInPlace(counts.GetPtr(), 0, counts.Size());
    return counts;
}

}
