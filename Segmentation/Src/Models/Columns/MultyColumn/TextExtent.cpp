/*
 * Finds the rectangle of the text in an area and the numbers of columns that do not fit it. Find
 * takes one rectangle from words and another from dense words, boxes and rules. If they nearly
 * agree at the sides, it joins them; otherwise chooseExtent compares how well separators cover the
 * boundaries of even columns in each. The scores of that comparison also tell which counts to
 * exclude. These gather in excludedCounts, which is complete only after Find.
 */
#include "Models/Columns/MultyColumn/TextExtent.h"

#include "Finders/PageCuts/RxycPage.h"
#include <algorithm>
#include <climits>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <IntervalTools.h>
#include <LanguageKind.h>
#include <PageInfo.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr CQuality MinWordQuality = 446;
constexpr CQuality MinIntricateWordQuality = 384;
constexpr CQuality SureWordQuality = 768; // worse words suffer from rules that they touch
constexpr CQuality WordAtRuleFactor = 768;
constexpr CQuality MaxWordCutByEdge = 819;

constexpr int GoodScore = 800;
constexpr int MaxScore = 1000;
constexpr int MaxCoverageStrength = 32;
constexpr int NearPositionFactor = 4;

// Has the bits from 0 up to the largest count, as 2u << 4 less 1 is 31, the bits 0 to 4. Bit n
// stands for n columns.
constexpr unsigned AllCounts = (2u << MaxColumnsCount) - 1;

unsigned getCountMask(int columnsCount) {
    return 1u << columnsCount;
}

// Answers how large a word must be to count: one point and a pixel, as what is smaller is dirt.
int getMinWordSide(int resolution) {
    return ConvertPointsToPixels(1, resolution) + 1;
}

template <class TSeparators> bool hasSeparatorIn(const TSeparators& separators, const CSRect& rect) {
    CFoundAreas found;
    separators.GetMap().FindAreasInRect(rect, found);
    return !found.IsEmpty();
}

}

int CTextExtent::CScores::GetMax() const {
    return *std::max_element(std::begin(Values), std::end(Values));
}

// Sets the excluded counts on the way. When the words stick out by more than a text height and a
// word gap, the choice is left to chooseExtent; otherwise the sides are the outer ones of both
// rectangles, while top and bottom come from the boxes' rectangle, which holds the trimmed words
// too.
CSRect CTextExtent::Find() {
    Kst::CArray<int> profile;
    const CSRect wordsRect = findWordsRect(profile);
    const CSRect boxesRect = addBoxesAndRules(trimToDenseWords(wordsRect, profile), wordsRect);

    const int gap = measures.TextHeight + measures.WordGap;
    if (wordsRect.Left < boxesRect.Left - gap || wordsRect.Right > boxesRect.Right + gap)
        return chooseExtent(wordsRect, boxesRect);
    if (boxesRect.IsEmpty())
        return boxesRect;

    const CSRect rect(std::min(boxesRect.Left, wordsRect.Left), boxesRect.Top,
        std::max(boxesRect.Right, wordsRect.Right), boxesRect.Bottom);
    for (int count = MinColumnsCount; count <= MaxColumnsCount; count++) {
        if (rect.Width() < count * GetMinColumnWidth(measures))
            excludedCounts |= getCountMask(count);
    }
    // Separators speak against a count only if some count has good ones. Without this, an area
    // with few separators would lose all its counts.
    const CScores scores = calculateScores(rect);
    if (scores.GetMax() >= GoodScore)
        excludeUnsupportedCounts(rect, scores);
    return rect;
}

// Words

bool CTextExtent::isSureWord(const CWordFragment& word) const {
    const CSRect& rect = word.GetRect();
    const CQuality quality = word.GetQuality();
    const CQuality minQuality = HasIntricateLetters(area.PageObjects.GetPageInfo()->GetLanguageKind())
        ? MinIntricateWordQuality
        : MinWordQuality;
    if (quality < minQuality || std::min(rect.Width(), rect.Height()) < getMinWordSide(area.Resolution))
        return false;
    // Middling words must pass a second test: a rule that touches them lowers their quality, once
    // for horizontal and once for vertical rules. Words from SureWordQuality on skip it.
    if (quality < SureWordQuality) {
        const CSRect surroundings = InflatedRect(rect, 1);
        CQuality factor = CQuality::BestQuality;
        if (hasSeparatorIn(area.ExtractedObjects.GetHorzBlackSeparators(), surroundings))
            factor = factor * WordAtRuleFactor;
        if (hasSeparatorIn(area.ExtractedObjects.GetVertBlackSeparators(), surroundings))
            factor = factor * WordAtRuleFactor;
        if (quality * factor < minQuality)
            return false;
    }
    // The region need not be a rectangle, so both tests are needed. The first also keeps the
    // indices into the profile in range.
    return area.Context.GetAnalysedAreaRect().IncludesRect(rect) &&
        IsObjectInsideRegion(word, *area.Context.GetAnalysedArea());
}

// Finds the rectangle around the sure words. The profile tells for each column of pixels how much text stands over it.
CSRect CTextExtent::findWordsRect(Kst::CArray<int>& profile) const {
    const CSRect& areaRect = area.Context.GetAnalysedAreaRect();
    // One more than the width, as a word that ends at the right side of the area subtracts its
    // weight there.
    profile.SetSize(areaRect.Width() + 1);
    auto words = area.ExtractedObjects.GetWordFragments().FindInRect(areaRect);
    CSRect wordsRect;
    for (const CWordFragment* word : words) {
        if (!isSureWord(*word))
            continue;
        const CSRect& rect = word->GetRect();
        wordsRect.UnionRect(rect);
        // Only the changes are noted here, and the sum below turns them into heights. In an area
        // that starts at 100, a word from 110 to 130 of weight 20 adds 20 at index 10 and takes it
        // away at 30, so 10 to 29 get 20.
        const int weight = static_cast<int>(word->GetQuality().Scale(rect.Height()));
        profile[rect.Left - areaRect.Left] += weight;
        profile[rect.Right - areaRect.Left] -= weight;
    }
    AccumulateInPlace(profile.GetPtr(), 0, profile.Size());
    return wordsRect;
}

// Cuts the sides of the rectangle where only a few words stand beside the text.
CSRect CTextExtent::trimToDenseWords(const CSRect& wordsRect, const Kst::CArray<int>& profile) const {
    if (wordsRect.IsEmpty())
        return wordsRect;
    // Low rectangles need less weight. With a text height of 30, a height of 1600 gives min(90,
    // 200) = 90 and a rise of 61; a height of 400 gives 50 and 34.
    const int minWeight = std::min(3 * measures.TextHeight, wordsRect.Height() / 8);
    const int minRise = 2 * minWeight / 3 + 1;
    const int gap = measures.TextHeight + measures.WordGap;
    const int areaLeft = area.Context.GetAnalysedAreaRect().Left;
    const int* const values = profile.GetPtr();
    const int size = profile.Size();

    const int first =
        std::min(FindFirstNotLess(values, 0, size, minWeight), FindFirstRiseNotBelow(values, 0, size, minRise));
    // Indices of the profile count from the left side of the area, not from that of the words. If
    // the dense text would start only at the right end, nothing is trimmed.
    const int left = areaLeft + first;
    if (left > wordsRect.Right - gap)
        return wordsRect;
    const int last =
        std::max(FindLastNotLess(values, first, size, minWeight), FindLastRiseNotBelow(values, first, size, minRise));
    const int right = areaLeft + last;
    // A side that would move by less than the gap stays where the words end, so that small indents
    // and ragged lines cut nothing off. Top and bottom are never trimmed.
    return {std::abs(left - wordsRect.Left) < gap ? std::min<int>(left, wordsRect.Left) : left, wordsRect.Top,
        std::abs(right - wordsRect.Right) < gap ? std::max<int>(right, wordsRect.Right) : right, wordsRect.Bottom};
}

CSRect CTextExtent::addBoxesAndRules(const CSRect& rect, const CSRect& wordsRect) const {
    const Image::IRegion& region = *area.Context.GetAnalysedArea();
    const CSRect& areaRect = area.Context.GetAnalysedAreaRect();
    Kst::CArray<CSeparatorsBox> boxes;
    area.Context.GetRxycPage()->GetSeparatorsBoxes(region, SBK_Tight, false, boxes);
    CSRect result = rect;
    for (const CSeparatorsBox& box : boxes)
        result.UnionRect(box.Rect);

    CSRect rulesRect = UniteRects(result, wordsRect);
    if (rulesRect.IsEmpty())
        return result;
    // Rules may stand at any height of the area, but sideways they may pass the text only by the
    // size of the smallest word. Wider rules are left out, or they would stretch the extent. The
    // untrimmed words count for this width too.
    rulesRect.InflateRect(getMinWordSide(area.Resolution), 0);
    rulesRect.Top = areaRect.Top;
    rulesRect.Bottom = areaRect.Bottom;
    auto rules = area.ExtractedObjects.GetHorzBlackSeparators().FindInRect(rulesRect);
    for (const CBlackSeparator* rule : rules) {
        if (rulesRect.IncludesRect(rule->GetRect()) && areaRect.IncludesRect(rule->GetRect()) &&
            IsObjectInsideRegion(*rule, region))
            result.UnionRect(rule->GetRect());
    }
    return result;
}

// Which of two extents

CSRect CTextExtent::chooseExtent(const CSRect& wordsRect, const CSRect& boxesRect) {
    if (wordsRect.IsEmpty() || boxesRect.IsEmpty())
        return wordsRect.IsEmpty() ? boxesRect : wordsRect;
    const CScores wordsScores = calculateScores(wordsRect);
    const CScores boxesScores = calculateScores(boxesRect);
    // Better means above GoodScore and not below the other for at least one count. Both extents
    // can be so, at different counts or by equal scores, and then this decides nothing.
    const auto isEverBetter = [](const CScores& scores, const CScores& others) {
        for (int count = MinColumnsCount; count <= MaxColumnsCount; count++) {
            if (scores.Values[count] > GoodScore && scores.Values[count] >= others.Values[count])
                return true;
        }
        return false;
    };
    const bool areWordsBetter = isEverBetter(wordsScores, boxesScores);
    const bool areBoxesBetter = isEverBetter(boxesScores, wordsScores);
    if (areWordsBetter != areBoxesBetter) {
        const CSRect& rect = areWordsBetter ? wordsRect : boxesRect;
        excludeUnsupportedCounts(rect, areWordsBetter ? wordsScores : boxesScores);
        return rect;
    }
    // The ties are broken in order: the higher best score, then the extent whose sides cut no good
    // word, then the wider one. No counts are excluded on these ways, as the separators did not
    // settle the matter.
    if (wordsScores.GetMax() != boxesScores.GetMax())
        return wordsScores.GetMax() > boxesScores.GetMax() ? wordsRect : boxesRect;
    const bool areWordsCrossed = isEdgeCrossedByWord(wordsRect);
    if (areWordsCrossed != isEdgeCrossedByWord(boxesRect))
        return areWordsCrossed ? boxesRect : wordsRect;
    return wordsRect.Width() > boxesRect.Width() ? wordsRect : boxesRect;
}

bool CTextExtent::isEdgeCrossedByWord(const CSRect& rect) const {
    // Looks at a strip one pixel wide just inside the edge for good words that go on outside. The
    // right side is exclusive, hence the strip at Right - 1.
    const auto hasWord = [&](int left, auto isOutside) {
        auto words = area.ExtractedObjects.GetWordFragments().FindInRect(CSRect(left, rect.Top, left + 1, rect.Bottom));
        return std::ranges::any_of(words, [&](const CWordFragment* word) {
            return word->GetQuality() > MaxWordCutByEdge && isOutside(word->GetRect());
        });
    };
    return hasWord(rect.Left, [&rect](const CSRect& word) { return word.Left < rect.Left; }) ||
        hasWord(rect.Right - 1, [&rect](const CSRect& word) { return word.Right > rect.Right; });
}

// Separators at the boundaries of even columns

int CTextExtent::getBoundaryTolerance(const CSRect& rect, int columnsCount) const {
    // A quarter of a column at most, so that the ranges around neighbouring boundaries stay apart.
    // A width of 1200 and 3 columns give 100, but with a text height of 30 and a word gap of 10
    // the limit is 50.
    return std::min(rect.Width() / (4 * columnsCount), measures.TextHeight + 2 * measures.WordGap);
}

CTextExtent::CScores CTextExtent::calculateScores(const CSRect& rect) const {
    CScores scores;
    for (int count = MinColumnsCount; count <= MaxColumnsCount; count++)
        scores.Values[count] = calculateScore(rect, count);
    return scores;
}

// Measures the share of all inner boundaries that separators cover, in thousandths. For 3 columns
// in a height of 1000, boundaries covered over 900 and 700 give 1600 of 2000, so 800, which is
// just GoodScore.
int CTextExtent::calculateScore(const CSRect& rect, int columnsCount) const {
    const int tolerance = getBoundaryTolerance(rect, columnsCount);
    int coveredLength = 0;
    for (int k = 1; k < columnsCount; k++) {
        const int x = rect.Left + Kst::MulDiv(rect.Width(), k, columnsCount);
        Kst::CArray<CShortInterval> intervals;
        for (const CSeparatorVariant& separator : area.Separators) {
            // Clipped to the rectangle, or a separator that runs on above or below would count for
            // more than the boundary's length.
            const CShortInterval interval(
                std::max(separator.GetTop(), +rect.Top), std::min(separator.GetBottom(), +rect.Bottom));
            if (separator.GetLeft() < x + tolerance && x - tolerance < separator.GetRight() && !interval.IsEmpty())
                intervals.Add(interval);
        }
        // Separators side by side at one boundary would count twice without this.
        MergeIntervals(intervals, 0);
        coveredLength += CalculateIntervalsLength(intervals);
    }
    return Kst::MulDiv(coveredLength, MaxScore, rect.Height() * (columnsCount - 1));
}

void CTextExtent::excludeUnsupportedCounts(const CSRect& rect, const CScores& scores) {
    excludedCounts |= AllCounts & ~getSupportedCounts(rect, scores);
}

// The boundaries of two columns are also some of those of four. The better the others are, the more they speak for four.
unsigned CTextExtent::getSupportedCounts(const CSRect& rect, const CScores& scores) const {
    unsigned counts = 0;
    for (int count = MinColumnsCount; count <= MaxColumnsCount; count++) {
        if (rect.Width() >= count * GetMinColumnWidth(measures) && scores.Values[count] >= GoodScore)
            counts |= getCountMask(count);
    }
    for (int count = MaxColumnsCount; count > MinColumnsCount; count--) {
        if ((counts & getCountMask(count)) == 0)
            continue;
        Kst::CArray<int> strengths;
        getBoundaryStrengths(rect, count, strengths);
        for (int divisor = MinColumnsCount; divisor < count; divisor++) {
            if (count % divisor != 0 || (counts & getCountMask(divisor)) == 0)
                continue;
            int weakestCommon = INT_MAX;
            int weakestOther = INT_MAX;
            int strongestOther = 0;
            for (int i = 0; i < strengths.Size(); i++) {
                // Boundary i + 1 is common to both counts if it is a multiple of their ratio. For
                // 4 and 2 the ratio is 2: the middle boundary is common, the first and third are
                // the others.
                if ((i + 1) % (count / divisor) == 0) {
                    weakestCommon = std::min(weakestCommon, strengths[i]);
                } else {
                    weakestOther = std::min(weakestOther, strengths[i]);
                    strongestOther = std::max(strongestOther, strengths[i]);
                }
            }
            // With a common strength of 120, others of 50 and 40 drop the four columns, as 50 is
            // below 60. Others of 118 and 115 drop the two, as 115 is above 112. With 118 and 100
            // both counts stay.
            if (strongestOther < weakestCommon / 2) {
                counts &= ~getCountMask(count);
                break;
            }
            if (weakestOther > weakestCommon * 15 / 16)
                counts &= ~getCountMask(divisor);
        }
    }
    return counts;
}

void CTextExtent::getBoundaryStrengths(const CSRect& rect, int columnsCount, Kst::CArray<int>& strengths) const {
    strengths.SetSize(columnsCount - 1);
    const int columnWidth = Kst::MulDiv(rect.Width(), 1, columnsCount);
    const int tolerance = getBoundaryTolerance(rect, columnsCount);
    for (const CSeparatorVariant& separator : area.Separators) {
        // Assigns a separator to a boundary by its centre, and the strongest one there counts.
        // With 4 columns in 1200, a centre at 620 belongs to boundary 2 at 600 and goes to index
        // 1, as 20 is within the tolerance.
        const int offset = separator.GetCenterX() - rect.Left;
        const int boundary = Kst::MulDiv(offset, 1, columnWidth);
        if (boundary < 1 || boundary >= columnsCount || std::abs(boundary * columnWidth - offset) >= tolerance)
            continue;
        int& strength = strengths[boundary - 1];
        strength = std::max(strength, getSeparatorStrength(rect, rect.Left + boundary * columnWidth, separator));
    }
}

// Multiplies the weight of the kind, the coverage of the height and the nearness to the boundary.
// A black separator over the full height and right at the boundary gets 3 * 32 * 4 = 384.
int CTextExtent::getSeparatorStrength(const CSRect& rect, int x, const CSeparatorVariant& separator) const {
    Kst::rational kindWeight = 1;
    if (separator.IsBlack()) {
        kindWeight = 3;
    } else if (separator.IsDotted()) {
        kindWeight = 2;
    } else if (separator.IsWhite()) {
        // White weighs from 1 to 5 by its width. At a text height of 30 the full width is 45: a
        // gap of 9 weighs 1.8, one of 45 weighs 5, more than a black line. The lower limit of 1
        // avoids a division by zero.
        const int fullWidth = std::max(3 * measures.TextHeight / 2, 1);
        kindWeight += Kst::rational(4 * std::min(separator.GetWidth(), fullWidth), fullWidth);
    }

    const int length = GetCommonLength({separator.GetTop(), separator.GetBottom()}, {rect.Top, rect.Bottom});
    const CQuality coverage = RisingQuality(length, {rect.Height() / 2, 7 * rect.Height() / 8});

    int positionFactor = NearPositionFactor;
    if (x < separator.GetLeft() || x >= separator.GetRight()) {
        // Beside the boundary the factor falls with the distance. At a text height of 32, a
        // separator 8 pixels away has the distance 8 + 8 = 16 and the factor 40 / 16 = 2; at 50
        // pixels it is 1. The limit of 1 keeps the divisor above zero for tiny text.
        const int distance = std::max(1,
            std::min(std::abs(separator.GetLeft() - x), std::abs(separator.GetRight() - x)) + measures.TextHeight / 4);
        positionFactor = std::max(1, (measures.TextHeight + distance / 2) / distance);
    }
    const auto coverageStrength = static_cast<int>(coverage.Scale(MaxCoverageStrength));
    return (kindWeight * coverageStrength * positionFactor).RoundAwayFromZero();
}

}
