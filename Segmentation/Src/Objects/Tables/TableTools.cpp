#include "Objects/Tables/TableTools.h"

#include "Objects/Tables/TableStructure.h"
#include <algorithm>
#include <climits>
#include <IntervalTools.h>
#include <LineFragment.h>

namespace Folian {

namespace {

const CQuality MinRecognizedWordQuality = 945;
const CQuality MaxRecognizedWordSecondQuality = 512;

}

bool PassesWordFragmentRecognitionCheck(const CWordFragment& word) {
    return word.GetQuality() >= MinRecognizedWordQuality && word.GetSecondQuality() <= MaxRecognizedWordSecondQuality;
}

bool PassesLineFragmentRecognitionCheck(const CLineFragment& line) {
    const Kst::CArray<Kst::CPtr<CWordFragment>>& words = line.GetWordFragments();
    return words.Size() != 1 || PassesWordFragmentRecognitionCheck(*words.First());
}

bool IsLineFragmentOfCompatibleHeight(const CLineFragment& line, int lineHeight) {
    const int kernelHeight = line.GetKernelHeight();
    const int height = line.GetRect().Height();
    const bool isCompatible = kernelHeight != -1 ? 3 * kernelHeight >= lineHeight && kernelHeight <= 10 * lineHeight
                                                 : 2 * height >= lineHeight && height <= 16 * lineHeight;
    return isCompatible && PassesLineFragmentRecognitionCheck(line);
}

Kst::CPtr<CLineFragments> SelectTableLinesInRect(CLineFragments& lines, const CSRect& rect) {
    const Kst::CPtr<CLineFragments> selected = new CLineFragments;
    for (CLineFragment* line : lines) {
        if (line->GetRect().Intersects(rect))
            selected->AddObject(line);
    }
    return selected->Size() == lines.Size() ? &lines : selected;
}

int GetSplitPointLengthByKindsInInterval(
    const CSplitPoint& splitPoint, unsigned kinds, const CShortInterval& interval) {
    Kst::CFastArray<CShortInterval, 16> covered;
    splitPoint.GetCoveredIntervals(kinds, covered);
    int length = 0;
    for (const CShortInterval& part : covered)
        length += GetCommonLength(part, interval);
    return length;
}

int GetSplitPointLengthByKinds(const CSplitPoint& splitPoint, unsigned kinds) {
    return GetSplitPointLengthByKindsInInterval(splitPoint, kinds, {SHRT_MIN, SHRT_MAX});
}

void SumSplitPointLengths(
    const Kst::CPointerArray<CTableSplitPoint>& splitPoints, unsigned kinds, int& kindsLength, int& length) {
    kindsLength = 0;
    length = 0;
    for (const CTableSplitPoint* split : splitPoints) {
        const CSplitPoint& splitPoint = split->GetSplitPoint();
        kindsLength += GetSplitPointLengthByKinds(splitPoint, kinds);
        length += CSplitPoint::GetExtentAlong(splitPoint.IsVertical(), splitPoint.GetRect()).Length();
    }
}

void GetSplitPointsLengthsInRect(const CTableStructure& structure, unsigned kinds, const CSRect& rect,
    bool isHorizontal, int threshold, bool withBorders, int& kindsLength, int& length, int& longCount, int& count) {
    kindsLength = 0;
    length = 0;
    longCount = 0;
    count = 0;
    if (rect.IsEmpty())
        return;
    const CShortInterval along = CSplitPoint::GetExtentAlong(!isHorizontal, rect);
    const CShortInterval across = CSplitPoint::GetExtentAcross(!isHorizontal, rect);
    const auto addSplit = [&](const CTableSplitPoint* split) {
        if (split == nullptr || split->GetPosition() < across.Begin || split->GetPosition() >= across.End)
            return;
        const CSplitPoint& splitPoint = split->GetSplitPoint();
        const int splitKindsLength = GetSplitPointLengthByKindsInInterval(splitPoint, kinds, along);
        kindsLength += splitKindsLength;
        length += GetCommonLength(CSplitPoint::GetExtentAlong(!isHorizontal, splitPoint.GetRect()), along);
        if (splitKindsLength > threshold)
            longCount++;
        count++;
    };
    const CTableGridStructure& grid = structure.GetGrid();
    for (const CTableSplitPoint* split : isHorizontal ? grid.GetHorzSplits() : grid.GetVertSplits())
        addSplit(split);
    if (withBorders) {
        addSplit(grid.GetBorder(isHorizontal ? TCS_Top : TCS_Left));
        addSplit(grid.GetBorder(isHorizontal ? TCS_Bottom : TCS_Right));
    }
}

}
