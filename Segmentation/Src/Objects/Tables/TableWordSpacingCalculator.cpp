/*
 * Averages the widths of the white rectangles between the words of a table, each weighted by how
 * much it looks like a word space. The constructor finds the rectangles once. Each public
 * Calculate turns its kind of split into positions and hands them to one shared calculation, which
 * leaves out the gaps that a split cuts, so one object can be asked about several sets of splits.
 */
#include "Objects/Tables/TableWordSpacingCalculator.h"

#include "Objects/Tables/TableSplitPoint.h"
#include <algorithm>
#include <FuzzyInterval.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr int DefaultTextHeight = 10; // points
constexpr int MaxWeight = 10;

const CQualityRange<long long> SecondQualityRange = {512, 1024};

}

CTableWordSpacingCalculator::CTableWordSpacingCalculator(
    const CSRect& tableRect, int textHeight, int resolution, const Kst::CArray<CSeparatedObject>& words)
    : tableRect(tableRect),
      textHeight(textHeight != -1 ? textHeight : ConvertPointsToPixels(DefaultTextHeight, resolution)),
      words(words) {
    Kst::Check(this->textHeight >= 1);
    // The member has to be passed here, not the parameter of the same name: the white rectangles
    // lead back to their words in calculateQuality, long after the constructor has ended.
    CWhiteRectsFinder<CSeparatedObject>::FindWhiteRects(MakeSeparatedObjectPointers(this->words), whiteRects);
}

int CTableWordSpacingCalculator::Calculate(const Kst::CArray<Kst::CPtr<CSplitPoint>>& vertSplitPoints) const {
    Kst::CFastArray<int, 32> positions;
    for (const Kst::CPtr<CSplitPoint>& splitPoint : vertSplitPoints)
        positions.Add(splitPoint->GetPosition());
    return calculate(positions);
}

int CTableWordSpacingCalculator::Calculate(const Kst::CPointerArray<CTableSplitPoint>& vertSplits) const {
    Kst::CFastArray<int, 32> positions;
    for (const CTableSplitPoint* split : vertSplits)
        positions.Add(split->GetPosition());
    return calculate(positions);
}

int CTableWordSpacingCalculator::calculate(const Kst::CArray<int>& positions) const {
    long long widthsSum = 0;
    long long weightsSum = 0;
    for (const CWhiteRect& whiteRect : whiteRects) {
        if (isCut(whiteRect, positions))
            continue;
        // Weights are whole numbers, so a gap of very low quality gets 0 and drops out. Widths 10
        // and 20 with weights 10 and 5 give 200 / 15 = 13.
        const long long weight = calculateQuality(whiteRect).Scale(MaxWeight);
        widthsSum += weight * whiteRect.GetRect().Width();
        weightsSum += weight;
    }
    // With no gap left to count, two thirds of the text height stand in, 20 for a height of 30.
    return weightsSum > 0 ? static_cast<int>(widthsSum / weightsSum) : std::max(1, 2 * textHeight / 3);
}

bool CTableWordSpacingCalculator::isCut(const CWhiteRect& whiteRect, const Kst::CArray<int>& positions) const {
    const CSRect& rect = whiteRect.GetRect();
    // The left side belongs to the gap and the right one does not: a gap 10-20 is cut at 10 to 19.
    // A gap that ends above the table is not cut by any position.
    return rect.Bottom > tableRect.Top && std::ranges::any_of(positions, [&rect](int position) {
        return rect.Left <= position && position < rect.Right;
    });
}

// How much the gap looks like a space between two words: neither too narrow nor too wide, and beside words.
CQuality CTableWordSpacingCalculator::calculateQuality(const CWhiteRect& whiteRect) const {
    const CSeparatedObject& left = *whiteRect.GetLeftObject();
    const CSeparatedObject& right = *whiteRect.GetRightObject();
    // For a text height of 40, widths from 10 to 40 are the usual ones, and the quality fades
    // towards 0 and 80.
    const CFuzzyIntervalBase<int> usualWidths(0, textHeight / 4, textHeight, 2 * textHeight);
    const int secondQuality =
        std::max(left.GetWord()->GetSecondQuality(), right.GetWord()->GetSecondQuality()).GetValue();
    // The worse neighbour decides, here the narrower word and above the higher second quality. As
    // the factors are multiplied, one bad factor is enough to make the gap count little.
    const int wordWidth = std::min(left.GetRect().Width(), right.GetRect().Width());
    return usualWidths.CalculateQuality(whiteRect.GetRect().Width()) *
        FallingQuality(secondQuality, SecondQualityRange) * RisingQuality(wordWidth, {textHeight / 2, textHeight});
}

}
