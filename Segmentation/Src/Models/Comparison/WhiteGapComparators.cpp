#include "Models/Comparison/WhiteGapComparators.h"

#include "FoundLayout/FoundPictureBlock.h"
#include "FoundLayout/FoundTableBlock.h"
#include "Models/Comparison/ComparisonTools.h"
#include "Models/Framework/ModelInstances.h"
#include "Models/KeyValue/KeyValuePageInstance.h"
#include <QualityRamps.h>

namespace Folian {

namespace {

constexpr int MaxVotesOfPictures = 25;
constexpr int MaxVotesOfHeaderCells = 50;

// Points
constexpr int NarrowGap = 20;
constexpr int WideGap = 100;

constexpr int MinAreaPart = 10; // a block counts from one such part of its area on

int findWidestGap(const CSRect& rect, const CLeafBlocks& blocks) {
    Kst::CArray<CShortInterval> intervals;
    for (const Kst::CPtr<const CFoundBlock>& block : blocks) {
        const Image::IRegion& region = *block->GetRegion();
        if (region.GetPixelCountInRect(rect) > region.GetArea() / MinAreaPart)
            intervals.Add({block->GetRect().Left, block->GetRect().Right});
    }
    MergeIntervals(intervals, 0);
    int widestGap = 0;
    for (int i = 1; i < intervals.Size(); i++)
        widestGap = std::max(widestGap, intervals[i].Begin - intervals[i - 1].End);
    return widestGap;
}

CQuality rateGaps(const CInstancesComparisonContext& context, const CSRect& rect, const CLeafBlocks& blocks) {
    return FallingQuality(findWidestGap(rect, blocks), {ToPixels(context, NarrowGap), ToPixels(context, WideGap)});
}

bool isPlainPicture(const CFoundPictureBlock& picture) {
    return picture.GetKind() != Scrivo::PIK_Screenshot && !picture.HasSecondFlag() &&
        picture.GetDocumentImages().IsEmpty() && picture.GetRegion()->IsRectangular();
}

int ratePictures(const CInstancesComparisonContext& context, const CInstance& instance, const CInstance& other) {
    const CLeafBlocks pictures = GetLeafBlocks(instance, FBT_Picture);
    if (pictures.IsEmpty())
        return 0;
    const CLeafBlocks otherBlocks = GetLeafBlocks(other);
    CQuality quality = CQuality::BestQuality;
    for (const Kst::CPtr<const CFoundBlock>& picture : pictures) {
        if (isPlainPicture(Kst::ClassCast<const CFoundPictureBlock>(picture)))
            quality = quality * rateGaps(context, picture->GetRect(), otherBlocks);
    }
    return -ToVotes(GetOppositeQuality(quality), MaxVotesOfPictures);
}

int rateHeaderCells(const CInstancesComparisonContext& context, const CInstance& instance, const CInstance& other) {
    if (context.Context.IsCjkLanguagePage() || FindModelInstance<CKeyValuePageInstance>(&instance) != nullptr)
        return 0;
    const CLeafBlocks tables = GetLeafBlocks(instance, FBT_Table);
    if (tables.IsEmpty())
        return 0;
    const CLeafBlocks otherBlocks = GetLeafBlocks(other);
    CQuality quality = CQuality::BestQuality;
    for (const Kst::CPtr<const CFoundBlock>& block : tables) {
        const CFoundTableBlock& table = Kst::ClassCast<const CFoundTableBlock>(block);
        if (IsDrawn(table.GetTopBorder()))
            continue;
        for (const Kst::CPtr<CFoundTableCell>& cell : table.GetCells()) {
            if (cell->GetTopSplitIndex() == -1)
                quality = quality * rateGaps(context, table.GetCellRect(*cell), otherBlocks);
        }
    }
    return -ToVotes(GetOppositeQuality(quality), MaxVotesOfHeaderCells);
}

}

int CompareByLargeWhiteGapInsidePicture(const CInstancesComparison& comparison) {
    return CompareRates<ratePictures>(comparison);
}

int CompareByLargeWhiteGapInsideHeaderCell(const CInstancesComparison& comparison) {
    return CompareRates<rateHeaderCells>(comparison);
}

}
