#include "Finders/Tables/Quality/TableComparisonTools.h"

#include <algorithm>
#include <RectTools.h>

namespace Folian {

namespace {

constexpr int MaxHeaderCellPenalty = 10;

void sortOut(const CTableSplits& splits, const CTableSplits& others, Kst::CArray<const CTableSplitPoint*>& shared,
    Kst::CArray<const CTableSplitPoint*>& own) {
    const auto isBefore = [](const CTableSplitPoint* split, int position) { return split->GetPosition() < position; };
    for (const CTableSplitPoint* split : splits) {
        const CSplitPoint& splitPoint = split->GetSplitPoint();
        const CShortInterval reach = CSplitPoint::GetExtentAcross(splitPoint.IsVertical(), splitPoint.GetRect());
        const auto first = std::lower_bound(others.begin(), others.end(), static_cast<int>(reach.Begin), isBefore);
        const auto last = std::lower_bound(first, others.end(), static_cast<int>(reach.End), isBefore);
        const bool isShared = std::any_of(first, last, [&splitPoint](const CTableSplitPoint* other) {
            return DoSplitPointsCoincide(splitPoint, other->GetSplitPoint());
        });
        (isShared ? shared : own).Add(split);
    }
}

// How deep the deepest cut runs into an interval.
int getDepth(const Kst::CArray<const CTableSplitPoint*>& splits, int begin, int end) {
    int depth = 0;
    for (const CTableSplitPoint* split : splits) {
        const int position = split->GetPosition();
        if (begin <= position && position < end)
            depth = std::max(depth, std::min(position - begin, end - position));
    }
    return depth;
}

}

CSharedHorzSplits::CSharedHorzSplits(const CTableStructuresPair& pair) {
    const CTableSplits& first = pair.GetFirst().GetGrid().GetHorzSplits();
    const CTableSplits& second = pair.GetSecond().GetGrid().GetHorzSplits();
    sortOut(first, second, FirstShared, FirstOwn);
    sortOut(second, first, SecondShared, SecondOwn);
}

bool CSharedHorzSplits::ArePaired() const {
    return !FirstShared.IsEmpty() &&
        std::equal(FirstShared.begin(), FirstShared.end(), SecondShared.begin(), SecondShared.end(),
            [](const CTableSplitPoint* a, const CTableSplitPoint* b) {
                return DoSplitPointsCoincide(a->GetSplitPoint(), b->GetSplitPoint());
            });
}

// Calculates the penalty for what cuts take off above and below the text. A rule over half of the cell may do that.
int CalculateEmptyPartsPenalty(const CTableStructuresPair::CCutCell& cutCell) {
    const CSRect& rect = cutCell.Cell->GetRect();
    const CSRect& text = cutCell.Cell->GetLinesRect();
    if (text.IsEmpty())
        return 0;
    int top = rect.Top;
    int bottom = rect.Bottom;
    for (const CTableSplitPoint* split : cutCell.HorzSplits) {
        const CShortInterval extent = {rect.Left, rect.Right};
        if (2 * GetSplitPointLengthByKindsInInterval(split->GetSplitPoint(), ExplicitKinds, extent) > rect.Width())
            continue;
        const int position = split->GetPosition();
        if (position <= text.Top)
            top = position;
        else if (position > text.Bottom)
            bottom = std::min(bottom, position);
    }
    const int height = rect.Height();
    return ConvertToPoints(RisingQuality(height - (bottom - top), {height / 4, height}), MaxHeaderCellPenalty);
}

int CalculateSplittedPicturesPenalty(
    const CTableStructuresComparisonContext& context, const CTableStructuresPair::CCutCell& cutCell) {
    int depth = 0;
    for (const CSRect& picture : context.GetPicturesExtractor().GetCellPictures(cutCell.Cell->GetRect()))
        depth = std::max(depth, getDepth(cutCell.HorzSplits, picture.Top, picture.Bottom));
    const int lineHeight = context.GetParams().LineHeight;
    return ConvertToPoints(RisingQuality(depth, {lineHeight / 2, 3 * lineHeight}), MaxHeaderCellPenalty);
}

int CalculateSplittedVerticalTextPenalty(
    const CTableStructuresComparisonContext& context, const CTableStructuresPair::CCutCell& cutCell) {
    const CSRect& rect = cutCell.Cell->GetRect();
    const CSRect content = IntersectRects(cutCell.Cell->GetContentRect(), rect);
    int depth = 0;
    for (const CLineFragment* line : context.GetLinesExtractor().GetCellLines(rect)) {
        if (!line->IsVertical())
            continue;
        const CSRect extent = UniteRects(content, line->GetRect());
        depth = std::max(depth, getDepth(cutCell.HorzSplits, extent.Top, extent.Bottom));
    }
    return ConvertToPoints(RisingQuality(depth, {0, context.GetParams().LineHeight}), MaxHeaderCellPenalty);
}

}
