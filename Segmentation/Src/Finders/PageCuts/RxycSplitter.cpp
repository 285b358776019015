/*
 * Grows the tree of blocks downwards, depth first. SplitPage goes to the blocks without children,
 * and trySplit offers each of them to one finder after another. A finder only proposes new blocks
 * and split points; applyCut hangs the blocks under their parent, shrinks them to their content
 * and either accepts the cut or undoes it, so that the next finder gets its turn. Flags on the
 * blocks carry what need not be tried again.
 */
#include "Finders/PageCuts/RxycSplitter.h"

#include "Finders/PageCuts/RxycBlockDivision.h"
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
#include <Region.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// Whether the only child is the block itself, without a new box of separators.
bool isUselessChild(const CRxycBlock& block, const CRxycBlock& child) {
    // A child of the same size is worth keeping only for its box of separators: either the block
    // had none, or the new box lies inside the frame of the old one. Otherwise the same cut could
    // be found again in the child, and the recursion would not end.
    if (child.GetRect() != block.GetRect())
        return false;
    const CSRect& boxRect = child.SeparatorsBox.Rect;
    return boxRect.IsEmpty() ||
        (!block.SeparatorsBox.Rect.IsEmpty() && !block.SeparatorsBox.GetInnerRect().IncludesRect(boxRect));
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
    // The order of the finders matters: each is asked only when those before it gave no cut that
    // applyCut accepted. Tight boxes come early, loose ones only after lines, white space and
    // objects have failed.
    CRxycSplitterByObjects objectsSplitter(block, true, false, hasNarrowGaps, nullptr);
    objectsSplitter.SetCjkGapRules(IsCjkLanguageKind(page.GetPageInfo().GetLanguageKind()));
    if (splitByInversion(block) || splitBy(CRxycSplitterByRegionParts(block), block) ||
        splitBySeparatorsBoxes(block, SBK_Tight) || splitBy(CRxycSplitterByExplicitSeparators(block), block) ||
        splitBy(CRxycSplitterByWhiteSeparators(block, hasNarrowGaps), block) || splitBy(objectsSplitter, block) ||
        splitBySeparatorsBoxes(block, SBK_Loose) || splitBySeparatorsFrames(block))
        return true;
    // Set only when every finder has failed, so that a later SplitPage does not try this block
    // again.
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
    // Blocks are marked before applyCut, which takes them out of the result.
    MarkUnchangedBlocks(block, result.NewBlocks, RBF_NoInversionCut);
    return applyCut(block, result);
}

bool CRxycSplitter::splitBySeparatorsBoxes(CRxycBlock& block, int boxKind) {
    CRxycSplitterBySeparatorsBoxes splitter(block);
    splitter.SetBoxKind(boxKind);
    CRxycSplitResult result;
    // One flag bars both kinds of boxes, tight and loose.
    if (block.HasFlag(RBF_NoSeparatorsBoxCut) || !splitter.Split(result))
        return false;
    PrepareSeparatorsBoxBlocks(result.NewBlocks);
    return applyCut(block, result);
}

bool CRxycSplitter::splitBySeparatorsFrames(CRxycBlock& block) {
    CRxycSplitterBySeparatorsFrames splitter(block);
    splitter.AllowedFrameTypes &= ~(1U << SFT_Corner);
    CRxycSplitResult result;
    if (block.HasFlag(RBF_NoSeparatorsFrameCut) || !splitter.Split(result))
        return false;
    MarkUnchangedBlocks(block, result.NewBlocks, RBF_NoSeparatorsFrameCut);
    return applyCut(block, result);
}

bool CRxycSplitter::applyCut(CRxycBlock& block, CRxycSplitResult& result) {
    MoveToParent(block, result.NewBlocks, [&](CRxycBlock& child) { fitChild(block, child); });
    const CRxycBlock* firstChild = block.GetFirstChild();
    if (firstChild == nullptr)
        return false;
    // Without its children the block is a leaf again, as the next finder expects it.
    if (firstChild == block.GetLastChild() && isUselessChild(block, *firstChild)) {
        block.DeleteChildren();
        return false;
    }
    // The page learns of the cuts only now, so that those of a rejected cut never reach its list.
    page.AddCuts(result.SplitPoints);
    for (CRxycBlock* child = block.GetFirstChild(); child != nullptr; child = child->GetNextSibling()) {
        Kst::Check(block.GetRect().IncludesRect(child->GetRect()));
        child->CalculateTextProperties();
        InheritFlags(block, *child);
    }
    return true;
}

// Leaves out what was cut out of the block before, and the margins without content.
void CRxycSplitter::fitChild(const CRxycBlock& block, CRxycBlock& child) const {
    // What was cut out of the parent has to be cut out of the child as well, or the child would
    // claim places that belong to other blocks.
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
        // Less than half of the word lies in the content so far, but more than half in the child's
        // region. For a word of 100 by 20 pixels, 900 pixels in the content and 1100 in the region
        // are enough. The content grows with each such word, and later words are measured against
        // the grown rectangle.
        if (2 * IntersectRects(wordRect, rect).Area() < wordRect.Area() &&
            2 * child.GetRegion()->GetPixelCountInRect(wordRect) > wordRect.Area() &&
            IsReliableTextFragment(languageKind, *word))
            rect.UnionRect(IntersectRects(wordRect, fullRect));
    }
    child.SetRect(rect);
}

}
