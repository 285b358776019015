#include "Finders/PageCuts/RxycSplitter.h"

#include "Finders/PageCuts/RxycPage.h"
#include "Finders/PageCuts/RxycSplitterByExplicitSeparators.h"
#include "Finders/PageCuts/RxycSplitterByInversion.h"
#include "Finders/PageCuts/RxycSplitterByObjects.h"
#include "Finders/PageCuts/RxycSplitterByRegionParts.h"
#include "Finders/PageCuts/RxycSplitterBySeparatorsBoxes.h"
#include "Finders/PageCuts/RxycSplitterBySeparatorsFrames.h"
#include "Finders/PageCuts/RxycSplitterByWhiteSeparators.h"
#include "Finders/PageCuts/RxycTools.h"
#include "Finders/Separators/SeparatorsFrame.h"
#include <LanguageKind.h>
#include <PageKind.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr TRxycBlockSide Sides[] = {RBS_Left, RBS_Top, RBS_Right, RBS_Bottom};

bool isInsideBoundary(const CRxycBlock& block) {
    for (const TRxycBlockSide side : Sides) {
        const CSplitPoint* boundary = block.GetBoundary(side);
        if (boundary != nullptr && boundary->GetCommonBand().IncludesRect(block.GetRect()))
            return true;
    }
    return false;
}

// A single child that is the block itself is good for nothing but a new box of separators.
bool isUselessChild(const CRxycBlock& block, const CRxycBlock& child) {
    if (child.GetRect() != block.GetRect())
        return false;
    const CSRect& boxRect = child.SeparatorsBox.Rect;
    return boxRect.IsEmpty() ||
        (!block.SeparatorsBox.Rect.IsEmpty() && !block.SeparatorsBox.GetInnerRect().IncludesRect(boxRect));
}

void inheritFlags(const CRxycBlock& block, CRxycBlock& child) {
    if (block.HasFlag(RBF_Inverted))
        child.SetFlag(RBF_Inverted);
    if (child.GetRect() != block.GetRect())
        return;
    for (const TRxycBlockFlag flag : {RBF_NoInversionCut, RBF_NoSeparatorsBoxCut, RBF_NoSeparatorsFrameCut}) {
        if (block.HasFlag(flag))
            child.SetFlag(flag);
    }
}

// Who cut this very rectangle would cut it again.
void markUnchangedBlocks(const CRxycBlock& block, const CRxycSplitResult& result, TRxycBlockFlag flag) {
    for (CRxycBlock* newBlock : result.NewBlocks) {
        if (newBlock->GetRect() == block.GetRect())
            newBlock->SetFlag(flag);
    }
}

}

CRxycSplitter::CRxycSplitter(CRxycPage& page) : page(page), hasNarrowGaps(IsDigitalPage(page.GetPageInfo())) {
}

void CRxycSplitter::SplitPage() {
    if (!page.GetRootBlock().GetRect().IsEmpty())
        splitSubtree(page.GetRootBlock());
}

void CRxycSplitter::splitSubtree(CRxycBlock& block) {
    if (block.GetFirstChild() == nullptr) {
        splitRecursively(block);
        return;
    }
    for (CRxycBlock* child = block.GetFirstChild(); child != nullptr; child = child->GetNextSibling())
        splitSubtree(*child);
}

void CRxycSplitter::splitRecursively(CRxycBlock& block) {
    if (!trySplit(block))
        return;
    for (CRxycBlock* child = block.GetFirstChild(); child != nullptr; child = child->GetNextSibling())
        splitRecursively(*child);
}

bool CRxycSplitter::trySplit(CRxycBlock& block) {
    if (block.HasFlag(RBF_Final))
        return false;
    CRxycSplitterByObjects objectsSplitter(block, true, false, hasNarrowGaps, nullptr);
    objectsSplitter.SetCjkGapRules(IsCjkLanguageKind(page.GetPageInfo().GetLanguageKind()));
    if (splitByInversion(block) || splitBy(CRxycSplitterByRegionParts(block), block) ||
        splitBySeparatorsBoxes(block, 0) || splitBy(CRxycSplitterByExplicitSeparators(block), block) ||
        splitBy(CRxycSplitterByWhiteSeparators(block, hasNarrowGaps), block) || splitBy(objectsSplitter, block) ||
        splitBySeparatorsBoxes(block, 1) || splitBySeparatorsFrames(block))
        return true;
    block.SetFlag(RBF_Final);
    return false;
}

template <class TFinder> bool CRxycSplitter::splitBy(TFinder&& finder, CRxycBlock& block) {
    CRxycSplitResult result;
    return finder.Split(result) && applyCut(block, result);
}

bool CRxycSplitter::splitByInversion(CRxycBlock& block) {
    CRxycSplitResult result;
    if (block.HasFlag(RBF_NoInversionCut) || !CRxycSplitterByInversion(block).Split(result))
        return false;
    markUnchangedBlocks(block, result, RBF_NoInversionCut);
    return applyCut(block, result);
}

bool CRxycSplitter::splitBySeparatorsBoxes(CRxycBlock& block, int boxKind) {
    CRxycSplitterBySeparatorsBoxes splitter(block);
    splitter.SetBoxKind(boxKind);
    CRxycSplitResult result;
    if (block.HasFlag(RBF_NoSeparatorsBoxCut) || !splitter.Split(result))
        return false;
    for (CRxycBlock* newBlock : result.NewBlocks) {
        const CSRect innerRect = newBlock->GetInnerRect();
        if (newBlock->SeparatorsBox.Rect.IsEmpty())
            newBlock->SetFlag(RBF_NoSeparatorsBoxCut);
        else if (!innerRect.IsEmpty())
            page.AddPendingArea(CreateRegion(innerRect).Ptr()); // boxes in the box
    }
    return applyCut(block, result);
}

bool CRxycSplitter::splitBySeparatorsFrames(CRxycBlock& block) {
    CRxycSplitterBySeparatorsFrames splitter(block);
    splitter.AllowedFrameTypes &= ~(1U << SFT_Corner);
    CRxycSplitResult result;
    if (block.HasFlag(RBF_NoSeparatorsFrameCut) || !splitter.Split(result))
        return false;
    markUnchangedBlocks(block, result, RBF_NoSeparatorsFrameCut);
    return applyCut(block, result);
}

bool CRxycSplitter::applyCut(CRxycBlock& block, CRxycSplitResult& result) {
    const Kst::CPtr<Image::IRegion> unitedRegion = CreateRegion();
    long long area = 0;
    while (!result.NewBlocks.IsEmpty()) {
        CRxycBlock* const child = result.NewBlocks.DetachAt(0);
        block.AppendChild(child);
        fitChild(block, *child);
        const Kst::CPtr<const Image::IRegion> region = child->GetRegion();
        if (region->IsEmpty() || isInsideBoundary(*child)) {
            delete child;
            continue;
        }
        area += region->GetArea();
        unitedRegion->Unite(*region);
    }
    Kst::Check(area == unitedRegion->GetArea());

    const CRxycBlock* firstChild = block.GetFirstChild();
    if (firstChild == nullptr)
        return false;
    if (firstChild == block.GetLastChild() && isUselessChild(block, *firstChild)) {
        block.DeleteChildren();
        return false;
    }
    page.AddCuts(result.SplitPoints);
    for (CRxycBlock* child = block.GetFirstChild(); child != nullptr; child = child->GetNextSibling()) {
        Kst::Check(block.GetRect().IncludesRect(child->GetRect()));
        child->CalculateTextProperties();
        inheritFlags(block, *child);
    }
    return true;
}

// Leaves out what was cut out of the block before, and the margins without content.
void CRxycSplitter::fitChild(const CRxycBlock& block, CRxycBlock& child) const {
    Kst::CArray<CSRect> cutOutRects = child.GetCutOutRects();
    cutOutRects.Append(block.GetCutOutRects());
    child.SetRegionRects(cutOutRects);
    const CSRect fullRect(child.GetRegion()->GetBoundingRect());
    CSRect rect = IntersectRects(fullRect, child.CalculateObjectsRect(false));
    // A rule may run through the descenders of the line above it. These words stick out too far to count as content, but
    // there is no other block for them.
    const TLanguageKind languageKind = page.GetPageInfo().GetLanguageKind();
    for (const CWordFragment* word : child.GetWordFragments()) {
        const CSRect& wordRect = word->GetRect();
        if (2 * IntersectRects(wordRect, rect).Area() < wordRect.Area() &&
            2 * child.GetRegion()->GetPixelCountInRect(wordRect) > wordRect.Area() &&
            IsReliableTextFragment(languageKind, *word))
            rect.UnionRect(IntersectRects(wordRect, fullRect));
    }
    child.SetRect(rect);
}

}
