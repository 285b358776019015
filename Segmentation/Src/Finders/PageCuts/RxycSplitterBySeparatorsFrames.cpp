#include "Finders/PageCuts/RxycSplitterBySeparatorsFrames.h"
#include "Finders/PageCuts/RxycBlockDivision.h"
#include "Finders/PageCuts/RxycPage.h"
#include "Finders/PageCuts/RxycTools.h"
#include "Finders/Separators/SeparatorsFramesBuilder.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <RectTools.h>
#include <Region.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr CQuality MinWhiteSeparatorQuality = 768; // weaker ones may stand between the words of running lines

CSplitPoint* addSplitPoint(const CSeparatorVariant& separator, CRxycSplitResult& result) {
    result.SplitPoints.Add(new CSplitPoint(separator.IsVertical(), MakeSplitPointPart(separator)));
    return result.SplitPoints.Last().Ptr();
}

CSRect getEnclosedRect(const CSeparatorsFrame& frame) {
    switch (frame.GetType()) {
    case SFT_Extended:
        return static_cast<const CExtendedSeparatorsFrame&>(frame).GetInnerRect();
    case SFT_Shifted:
        return static_cast<const CShiftedSeparatorsFrame&>(frame).GetInnerRect();
    default:
        return frame.GetRect();
    }
}

}

bool CRxycSplitterBySeparatorsFrames::Split(CRxycSplitResult& result) const {
    CFrames frames;
    const int type = findFrames(frames);
    if (type == -1)
        return false;

    const bool isCutIntoStrips = type == SFT_Extended || type == SFT_Shifted || type == SFT_Zigzag;
    if (isCutIntoStrips) {
        frames.QuickSort(
            [](const CSeparatorsFrame* a, const CSeparatorsFrame* b) { return a->GetLeft() < b->GetLeft(); });
    }
    Kst::CArray<CSRect> cutOutRects;
    for (const CSeparatorsFrame* frame : frames) {
        if (type == SFT_Corner) {
            addCornerBlock(*frame, result);
            cutOutRects.Add(frame->GetRect());
        } else if (type != SFT_Zigzag) {
            addFrameBlock(*frame, result, cutOutRects);
        }
    }
    if (isCutIntoStrips) {
        addStrips(frames, result);
        DistributeWordFragments(block, result.NewBlocks);
    } else {
        addRestBlock(cutOutRects, result);
    }
    return true;
}

int CRxycSplitterBySeparatorsFrames::findFrames(CFrames& frames) const {
    CSeparatorsFramesBuilder builder(
        block.GetRegion().Ptr(), block.GetWordFragments(), block.GetTextHeight(), AllowedFrameTypes);
    for (const bool isVertical : {true, false}) {
        Kst::CArray<CSeparatorVariant> separators;
        CollectSeparatorVariants(block.GetPage().GetExtractedObjects(), block.GetRect(), isVertical, !areBlackSkipped,
            !areDottedSkipped, !areGradientSkipped, !areWhiteSkipped, separators);
        for (const CSeparatorVariant& separator : separators) {
            if (!separator.IsWhite() || separator.GetQuality() >= MinWhiteSeparatorQuality)
                builder.AddSeparator(separator);
        }
    }
    return builder.BuildFrames(frames);
}

void CRxycSplitterBySeparatorsFrames::addFrameBlock(
    const CSeparatorsFrame& frame, CRxycSplitResult& result, Kst::CArray<CSRect>& cutOutRects) const {
    const CSRect rect = IntersectRects(getEnclosedRect(frame), block.GetRect());
    if (rect.IsEmpty())
        return;
    CRxycBlock* const newBlock = new CRxycBlock(block.GetPage(), rect);
    result.NewBlocks.Add(newBlock);
    newBlock->SetBoundary(RBS_Left, addSplitPoint(frame.GetSeparators()[0], result));
    newBlock->SetBoundary(RBS_Right, addSplitPoint(frame.GetSeparators()[1], result));
    cutOutRects.Add(frame.GetRect());
}

void CRxycSplitterBySeparatorsFrames::addCornerBlock(const CSeparatorsFrame& frame, CRxycSplitResult& result) const {
    const auto& corner = static_cast<const CCornerSeparatorsFrame&>(frame);
    const TCornerPosition position = corner.GetPosition();
    const bool isLeft = position == CP_TopLeft || position == CP_BottomLeft;
    const bool isTop = position == CP_TopLeft || position == CP_TopRight;
    CRxycBlock* const newBlock = new CRxycBlock(block.GetPage(), frame.GetRect());
    result.NewBlocks.Add(newBlock);
    newBlock->CopyBoundaries(block);
    newBlock->SetBoundary(isLeft ? RBS_Right : RBS_Left, addSplitPoint(corner.GetVertSeparator(), result));
    newBlock->SetBoundary(isTop ? RBS_Bottom : RBS_Top, addSplitPoint(corner.GetHorzSeparator(), result));
}

void CRxycSplitterBySeparatorsFrames::addRestBlock(
    const Kst::CArray<CSRect>& cutOutRects, CRxycSplitResult& result) const {
    Kst::CPtrOwner<CRxycBlock> restBlock(new CRxycBlock(block.GetPage(), block.GetRect()));
    restBlock->CopyBoundaries(block);
    restBlock->SetRegionRects(cutOutRects);
    DistributeWordFragmentsWithRest(block, result.NewBlocks, *restBlock);
    result.NewBlocks.Add(restBlock.Detach());
}

void CRxycSplitterBySeparatorsFrames::addStrips(const CFrames& frames, CRxycSplitResult& result) const {
    CCutLine previousLine;
    for (int i = 0; i < frames.Size(); i++) {
        const CCutLine line = getCutLine(*frames[i], true);
        addStrip(i == 0 ? nullptr : &previousLine, &line, result);
        previousLine = getCutLine(*frames[i], false);
    }
    addStrip(&previousLine, nullptr, result);
}

// Adds the strip between two lines as a child. Where a line is null the strip reaches to the side of the block.
void CRxycSplitterBySeparatorsFrames::addStrip(
    const CCutLine* leftLine, const CCutLine* rightLine, CRxycSplitResult& result) const {
    CSRect rect = block.GetRect();
    Kst::CPtr<CSplitPoint> boundaries[2]; // left, right
    for (const CCutLine* line : {leftLine, rightLine}) {
        if (line == nullptr)
            continue;
        Kst::CFastArray<CSplitPointPart, 3> parts;
        int minX = line->Separators.First().GetCenterX();
        int maxX = minX;
        for (const CSeparatorVariant& separator : line->Separators) {
            parts.Add(MakeSplitPointPart(separator));
            minX = std::min(minX, separator.GetCenterX());
            maxX = std::max(maxX, separator.GetCenterX());
        }
        if (line == leftLine)
            rect.Left = static_cast<short>(std::max<int>(rect.Left, minX));
        else
            rect.Right = static_cast<short>(std::min<int>(rect.Right, maxX));
        result.SplitPoints.Add(new CSplitPoint(true, parts));
        boundaries[line != leftLine] = result.SplitPoints.Last();
    }
    if (rect.IsEmpty())
        return;

    // What lies beyond the lines.
    Kst::CArray<CSRect> cutOutRects;
    for (const CCutLine* line : {leftLine, rightLine}) {
        for (int i = 0; line != nullptr && i < line->Separators.Size(); i++) {
            const int x = line->Separators[i].GetCenterX();
            const CSRect cutOutRect(
                line == leftLine ? rect.Left : x, line->Rows[i], line == leftLine ? x : rect.Right, line->Rows[i + 1]);
            if (!cutOutRect.IsEmpty())
                cutOutRects.Add(cutOutRect);
        }
    }
    CRxycBlock* const strip = new CRxycBlock(block.GetPage(), rect);
    result.NewBlocks.Add(strip);
    strip->CopyBoundaries(block);
    if (leftLine != nullptr)
        strip->SetBoundary(RBS_Left, boundaries[0].Ptr());
    if (rightLine != nullptr)
        strip->SetBoundary(RBS_Right, boundaries[1].Ptr());
    strip->SetRegionRects(cutOutRects);
}

// Answers where the left, or the right, side of the frame divides the block.
CRxycSplitterBySeparatorsFrames::CCutLine CRxycSplitterBySeparatorsFrames::getCutLine(
    const CSeparatorsFrame& frame, bool isLeft) const {
    const CShortInterval& innerRows = frame.GetInnerRows();
    if (frame.GetType() == SFT_Extended) {
        const auto& extended = static_cast<const CExtendedSeparatorsFrame&>(frame);
        return makeCutLine(
            {extended.GetUpperSeparator(), isLeft ? extended.GetLeftSeparator() : extended.GetRightSeparator(),
                extended.GetLowerSeparator()},
            {innerRows.Begin, innerRows.End});
    }
    if (frame.GetType() == SFT_Shifted) {
        const auto& shifted = static_cast<const CShiftedSeparatorsFrame&>(frame);
        const bool isUpperSide = isLeft == (shifted.GetUpperSeparator() == shifted.GetLeftSeparator());
        return makeCutLine({shifted.GetUpperSeparator(), shifted.GetLowerSeparator()},
            {isUpperSide ? innerRows.End : innerRows.Begin});
    }
    const auto& zigzag = static_cast<const CZigzagSeparatorsFrame&>(frame);
    return makeCutLine({zigzag.GetUpperSeparator(), zigzag.GetMiddleSeparator(), zigzag.GetLowerSeparator()},
        {innerRows.Begin, innerRows.End});
}

CRxycSplitterBySeparatorsFrames::CCutLine CRxycSplitterBySeparatorsFrames::makeCutLine(
    std::initializer_list<CSeparatorVariant> separators, std::initializer_list<int> bends) const {
    CCutLine line;
    line.Separators = separators;
    line.Rows.Add(block.GetRect().Top);
    for (const int row : bends) {
        Kst::Check(row > line.Rows.Last() && row < block.GetRect().Bottom);
        line.Rows.Add(row);
    }
    line.Rows.Add(block.GetRect().Bottom);
    return line;
}

}
