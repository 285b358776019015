/*
 * Cuts the leaves of a block tree that hold both horizontal and vertical text, until a leaf has
 * one direction or no way of cutting it helps. The ways to cut are tried in a fixed order, and
 * each only proposes new blocks in a result. One shared step then attaches these to the block,
 * trims them to their content and keeps or undoes the cut. Children that are kept get new evidence
 * of their direction before they are cut in turn. What has been found out is stored in the blocks,
 * as the splitter itself does not change.
 */
#include "Finders/PageCuts/CjkRxycSplitter.h"

#include "Finders/PageCuts/CjkRxycSplitterByLines.h"
#include "Finders/PageCuts/CjkTextDirectionDetector.h"
#include "Finders/PageCuts/RxycBlockDivision.h"
#include "Finders/PageCuts/RxycPage.h"
#include "Finders/PageCuts/RxycSplitterByComplexObjects.h"
#include "Finders/PageCuts/RxycSplitterByExplicitSeparators.h"
#include "Finders/PageCuts/RxycSplitterByInversion.h"
#include "Finders/PageCuts/RxycSplitterByObjects.h"
#include "Finders/PageCuts/RxycSplitterByRegionParts.h"
#include "Finders/PageCuts/RxycSplitterBySeparatorsBoxes.h"
#include "Finders/PageCuts/RxycSplitterBySeparatorsFrames.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <LineFragment.h>
#include <PageKind.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <Separators.h>

namespace Folian {

namespace {

const Kst::rational TextMarginCoefficient(1, 3);

// The text direction of a block by the evidence: as long as it may still be cut, and in the end.
constexpr TBlockDirection FirstDirections[] = {
    BD_Unknown, BD_Horizontal, BD_Vertical, BD_Unknown, BD_Unknown, BD_Unknown};
// Both tables are indexed by the evidence, so their entries must keep the order of its
// enumerators. The last three are for blocks with both directions: unknown while a cut may still
// separate them, a definite direction once it is given up. A block without evidence ends as
// horizontal.
constexpr TBlockDirection FinalDirections[] = {
    BD_Horizontal, BD_Horizontal, BD_Vertical, BD_Horizontal, BD_Vertical, BD_Horizontal};

// Relies on the order of the enumerators: those behind TDE_Vertical stand for a mixture.
bool hasBothDirections(const CRxycBlock& block) {
    return block.DirectionEvidence > TDE_Vertical;
}

// With a line for each word, the splitters that work on line fragments can cut between single
// words.
Kst::CPtr<const CLineFragments> makeLinesOfWords(const CWordFragments& words) {
    const Kst::CPtr<CLineFragments> lines = new CLineFragments(words.Size());
    for (CWordFragment* word : words)
        lines->AddObject(new CLineFragment(word));
    return lines.Ptr();
}

// Whether the rectangle is nearer to the edge of the block than its text is high.
bool isNearBlockBorder(const CSRect& rect, const CRxycBlock& block) {
    const Kst::CPtr<Image::IRegion> innerRegion = block.GetRegion()->Copy();
    // The height can be negative, and a negative margin would grow the region instead of shrinking
    // it. With a height of 30, the rectangle has to lie 30 pixels or more inside the block.
    const int margin = std::max(block.GetTextHeight(), 0);
    innerRegion->Inflate(-margin, -margin);
    return !innerRegion->ContainsRect(rect);
}

template <class TSeparators>
void uniteInnerSeparators(const TSeparators& separators, const CRxycBlock& block, CSRect& rect) {
    auto found = separators.FindInRect(block.GetRect());
    for (const CPageSeparator* separator : found) {
        // Both tests are needed: a separator in a part that was cut out of the block still lies in
        // its bounding rectangle, but not in its region.
        if (block.GetRect().IncludesRect(separator->GetRect()) && IsObjectInsideRegion(*separator, *block.GetRegion()))
            rect.UnionRect(separator->GetRect());
    }
}

void uniteInnerRects(const Kst::CArray<CSRect>& rects, const CSRect& outerRect, CSRect& rect) {
    for (const CSRect& innerRect : rects) {
        if (outerRect.IncludesRect(innerRect))
            rect.UnionRect(innerRect);
    }
}

}

// The words must not be null, as the lines are made from them at once. The page is held by
// reference and has to outlive the splitter too.
CCjkRxycSplitter::CCjkRxycSplitter(CRxycPage& page, const CWordFragments* words,
    const Kst::CArray<CSRect>& protectedRects, const Kst::CArray<CSRect>& boxRects,
    const Kst::CArray<Kst::CPtr<Image::IRegion>>& pictureRegions)
    : page(page),
      words(words),
      lines(makeLinesOfWords(*words)),
      protectedRects(protectedRects),
      boxRects(boxRects),
      pictureRegions(pictureRegions),
      hasNarrowGaps(IsDigitalPage(page.GetPageInfo())) {
}

CCjkRxycSplitter::~CCjkRxycSplitter() = default;

void CCjkRxycSplitter::Split() const {
    CRxycBlock& root = page.GetRootBlock();
    if (root.GetRect().IsEmpty())
        return;
    // Not final yet, so that a mixed root keeps an unknown direction. When the root is a leaf,
    // splitLeaf reads the evidence that is stored here.
    detectDirection(root, false);
    splitSubtree(root);
}

// Blocks that already have children keep their cuts, and only the leaves below them are cut
// further.
void CCjkRxycSplitter::splitSubtree(CRxycBlock& block) const {
    if (block.GetFirstChild() == nullptr) {
        splitLeaf(block);
        return;
    }
    for (CRxycBlock* child = block.GetFirstChild(); child != nullptr; child = child->GetNextSibling())
        splitSubtree(*child);
}

// Only a block that stays whole gets its final direction here. One that is cut passes the work on
// to its children, whose evidence applyCut has already set.
void CCjkRxycSplitter::splitLeaf(CRxycBlock& block) const {
    if (!hasBothDirections(block) || !trySplit(block)) {
        detectDirection(block, true);
        return;
    }
    for (CRxycBlock* child = block.GetFirstChild(); child != nullptr; child = child->GetNextSibling())
        splitLeaf(*child);
}

void CCjkRxycSplitter::detectDirection(CRxycBlock& block, bool isFinal) const {
    // The region is given rather than the rectangle, so words in parts that were cut out have no
    // vote.
    block.DirectionEvidence = CCjkTextDirectionDetector(block.GetRegion().Ptr(), words.Ptr(), protectedRects).Detect();
    block.TextDirection = (isFinal ? FinalDirections : FirstDirections)[block.DirectionEvidence];
}

// The first way whose cut is accepted wins, so the order of the table decides the result: tight
// boxes go before explicit separators, loose ones after them, and object gaps with relaxed rules
// come last. After a rejected cut the block has no children again, and the next way starts from
// the same state.
bool CCjkRxycSplitter::trySplit(CRxycBlock& block) const {
    struct CWayToCut {
        bool (*Find)(const CCjkRxycSplitter& splitter, CRxycBlock& block, CRxycSplitResult& result);
        bool MayCutProtectedRects = false; // as these may be the object that is looked for, or a part of it
    };
    static constexpr CWayToCut WaysToCut[] = {
        {[](auto&, auto& block, auto& result) { return CRxycSplitterByRegionParts(block).Split(result); }},
        {[](auto& splitter, auto& block, auto& result) {
            return splitter.findSeparatorsBoxes(block, SBK_Tight, result);
        }},
        {[](auto& splitter, auto& block, auto& result) { return splitter.findExplicitSeparators(block, result); }},
        {[](auto& splitter, auto& block, auto& result) {
            return splitter.findSeparatorsBoxes(block, SBK_Loose, result);
        }},
        {[](auto& splitter, auto& block, auto& result) { return splitter.findProtectedRects(block, result); }, true},
        {[](auto& splitter, auto& block, auto& result) { return splitter.byLines(block).SplitByLineGaps(result); }},
        {[](auto& splitter, auto& block, auto& result) { return splitter.byLines(block).SplitByMargins(result); }},
        {[](auto& splitter, auto& block, auto& result) { return splitter.findFrames(block, false, result); }},
        {[](auto& splitter, auto& block, auto& result) { return splitter.findFrames(block, true, result); }},
        {[](auto& splitter, auto& block, auto& result) { return splitter.findObjects(block, false, result); }},
        {[](auto& splitter, auto& block, auto& result) { return splitter.findInnerPictures(block, result); }, true},
        {[](auto& splitter, auto& block, auto& result) { return splitter.findInversion(block, result); }},
        {[](auto& splitter, auto& block, auto& result) { return splitter.findObjects(block, true, result); }},
    };
    if (block.HasFlag(RBF_Final))
        return false;
    for (const CWayToCut& way : WaysToCut) {
        // A new result for each way keeps blocks and split points of a rejected cut out of the
        // next one.
        CRxycSplitResult result;
        if (way.Find(*this, block, result) && applyCut(block, result, way.MayCutProtectedRects))
            return true;
    }
    // Spares a block for which all the ways have failed from going through them again.
    block.SetFlag(RBF_Final);
    return false;
}

CCjkRxycSplitterByLines CCjkRxycSplitter::byLines(CRxycBlock& block) const {
    return {block, words.Ptr(), protectedRects};
}

bool CCjkRxycSplitter::findProtectedRects(CRxycBlock& block, CRxycSplitResult& result) const {
    return CRxycSplitterByComplexObjects(block, protectedRects, true, lines.Ptr()).Split(result);
}

bool CCjkRxycSplitter::findExplicitSeparators(CRxycBlock& block, CRxycSplitResult& result) const {
    CRxycSplitterByExplicitSeparators splitter(block);
    splitter.SetTextMarginCoefficient(TextMarginCoefficient);
    // Depends on the first direction of the block, which is unknown for a mixture. It must
    // therefore be set before the block is cut.
    splitter.IsMarksColumnAllowed = block.TextDirection == BD_Unknown;
    Kst::CArray<Kst::CPtr<CSplitPoint>> splitPoints;
    return splitter.FindSplitPoints(splitPoints) && splitter.MakeCut(protectedRects, splitPoints, result);
}

bool CCjkRxycSplitter::findSeparatorsBoxes(CRxycBlock& block, int boxKind, CRxycSplitResult& result) const {
    CRxycSplitterBySeparatorsBoxes splitter(block);
    splitter.SetBoxKind(boxKind);
    splitter.SetExpandCutOuts(true);
    // The flag is tested first, so that a block carrying it costs no search. It blocks tight and
    // loose boxes alike.
    if (block.HasFlag(RBF_NoSeparatorsBoxCut) || !splitter.Split(result))
        return false;
    PrepareSeparatorsBoxBlocks(result.NewBlocks);
    return true;
}

// Finds frames in the block. They consist either of rules and rows of dots, or of the edges between two shades.
bool CCjkRxycSplitter::findFrames(CRxycBlock& block, bool areGradientsTaken, CRxycSplitResult& result) const {
    CRxycSplitterBySeparatorsFrames splitter(block);
    splitter.SetSkipBlackSeparators(areGradientsTaken);
    splitter.SetSkipDottedSeparators(areGradientsTaken);
    splitter.SetSkipGradientSeparators(!areGradientsTaken);
    splitter.SetSkipWhiteSeparators(true);
    // One flag serves both kinds of frames: a block that got it after a cut by rules is not
    // searched for gradient frames either.
    if (block.HasFlag(RBF_NoSeparatorsFrameCut) || !splitter.Split(result))
        return false;
    MarkUnchangedBlocks(block, result.NewBlocks, RBF_NoSeparatorsFrameCut);
    return true;
}

bool CCjkRxycSplitter::findObjects(CRxycBlock& block, bool areGapRulesRelaxed, CRxycSplitResult& result) const {
    const bool isMixed = block.TextDirection == BD_Unknown;
    // The relaxed rules are kept for mixed blocks. Text of one direction is cut by the normal gap
    // rules or not at all.
    if (!isMixed && areGapRulesRelaxed)
        return false;
    // A mixed block is cut only if vertical or horizontal cuts alone would give some quality. The
    // second rating is made only when the first is the worst.
    if (isMixed && rateObjectsSplit(block, true, areGapRulesRelaxed) == CQuality::WorstQuality &&
        rateObjectsSplit(block, false, areGapRulesRelaxed) == CQuality::WorstQuality)
        return false;
    // For a mixed block both arguments are true and cuts of both directions may be combined, while
    // the ratings above looked at one direction at a time.
    CRxycSplitterByObjects splitter(
        block, block.TextDirection != BD_Vertical, block.TextDirection != BD_Horizontal, hasNarrowGaps, lines.Ptr());
    splitter.SetCjkGapRules(areGapRulesRelaxed);
    splitter.SetSingleGapMode(areGapRulesRelaxed);
    splitter.SetSplitWideVerticalWords(true);
    return splitter.Split(result);
}

// A trial that leaves the block as it is: it only looks for split points, with the other direction
// of cuts prohibited. The gap settings have to match those of findObjects, or the rating would be
// for another cut than the one made.
CQuality CCjkRxycSplitter::rateObjectsSplit(CRxycBlock& block, bool isVertical, bool areGapRulesRelaxed) const {
    CRxycSplitterByObjects splitter(block, true, true, hasNarrowGaps, lines.Ptr());
    splitter.SetCjkGapRules(areGapRulesRelaxed);
    splitter.SetSingleGapMode(areGapRulesRelaxed);
    splitter.SetSplitWideVerticalWords(true);
    splitter.SetProhibitHorizontalCuts(isVertical);
    splitter.SetProhibitVerticalCuts(!isVertical);
    Kst::CArray<Kst::CPtr<CSplitPoint>> splitPoints;
    if (!splitter.FindSplitPoints(splitPoints))
        return CQuality::WorstQuality;
    auto blockLines = lines->FindInRect<CLineFragment>(block.GetRect());
    return CalculateSplitQuality(block, isVertical, splitPoints, blockLines);
}

bool CCjkRxycSplitter::findInnerPictures(CRxycBlock& block, CRxycSplitResult& result) const {
    Kst::CArray<CSRect> rects;
    for (const Kst::CPtr<Image::IRegion>& pictureRegion : pictureRegions) {
        const CSRect rect(pictureRegion->GetBoundingRect());
        // A picture counts when it is a plain rectangle, lies wholly in the region and keeps a
        // text height of distance from the border. One at the border is left to the other ways.
        if (pictureRegion->IsRectangular() && block.GetRegion()->ContainsRect(rect) && !isNearBlockBorder(rect, block))
            rects.Add(rect);
    }
    CRxycSplitterByComplexObjects splitter(block, rects, true, lines.Ptr());
    splitter.ExtendObjects = true;
    return splitter.Split(result);
}

bool CCjkRxycSplitter::findInversion(CRxycBlock& block, CRxycSplitResult& result) const {
    // SplitWithWords gets the words of the whole page, not just those of the block.
    if (block.HasFlag(RBF_NoInversionCut) || !CRxycSplitterByInversion(block).SplitWithWords(*words, result))
        return false;
    MarkUnchangedBlocks(block, result.NewBlocks, RBF_NoInversionCut);
    return true;
}

bool CCjkRxycSplitter::applyCut(CRxycBlock& block, CRxycSplitResult& result, bool mayCutProtectedRects) const {
    // Each new block is trimmed while it is attached, so the tests below see its final rectangle
    // and region.
    MoveToParent(block, result.NewBlocks, [&](CRxycBlock& child) { fitChild(block, child); });
    const CRxycBlock* firstChild = block.GetFirstChild();
    if (firstChild == nullptr)
        return false;
    // A single child is worth keeping only if its rectangle differs from that of the block, as
    // when margins were trimmed. Without this test the same block would be cut again and again.
    // For example, one child of 500 by 800 in a block of 500 by 800 is rejected, while one of 500
    // by 700 is kept.
    bool isUseful = firstChild != block.GetLastChild() || firstChild->GetRect() != block.GetRect();
    // For ways that may cut protected rectangles the loop does not run at all. For the others one
    // damaged rectangle in one child rejects the whole cut.
    for (const CRxycBlock* child = firstChild; child != nullptr && !mayCutProtectedRects;
         child = child->GetNextSibling())
        isUseful &= !isProtectedRectCut(*child);
    if (!isUseful) {
        block.DeleteChildren();
        return false;
    }
    // The page learns of the cuts only after they are accepted, since the undoing above does not
    // take split points back.
    page.AddCuts(result.SplitPoints);
    for (CRxycBlock* child = block.GetFirstChild(); child != nullptr; child = child->GetNextSibling()) {
        Kst::Check(block.GetRect().IncludesRect(child->GetRect()));
        // The text properties belong to the trimmed child. The ways tried on it later use its text
        // height for margins and gaps.
        child->CalculateTextProperties();
        InheritFlags(block, *child);
        detectDirection(*child, false);
    }
    return true;
}

// Leaves out what was cut out of the block before, and the margins without content.
void CCjkRxycSplitter::fitChild(const CRxycBlock& block, CRxycBlock& child) const {
    // A new block knows only its own cut-outs. Without those of its parent, areas taken out by
    // earlier cuts would come back into its region.
    Kst::CArray<CSRect> cutOutRects = child.GetCutOutRects();
    cutOutRects.Append(block.GetCutOutRects());
    child.SetRegionRects(cutOutRects);
    // Comes after the region is set, because separators count only if they lie inside it.
    CSRect contentRect = getSeparatorsRect(child);
    for (const CWordFragment* word : child.GetWordFragments())
        contentRect.UnionRect(word->GetRect());
    uniteInnerRects(protectedRects, child.GetRect(), contentRect);
    uniteInnerRects(boxRects, child.GetRect(), contentRect);
    // Words found in the child may stick out of it, so the union is clipped to its old rectangle.
    // A child without content ends up with an empty one.
    child.SetRect(IntersectRects(contentRect, child.GetRect()));
}

// White separators are not asked for, as they are blank space and would keep the margins that are
// to be trimmed.
CSRect CCjkRxycSplitter::getSeparatorsRect(const CRxycBlock& block) const {
    const IExtractedObjects& objects = page.GetExtractedObjects();
    CSRect rect;
    uniteInnerSeparators(objects.GetHorzBlackSeparators(), block, rect);
    uniteInnerSeparators(objects.GetVertBlackSeparators(), block, rect);
    uniteInnerSeparators(objects.GetHorzDottedSeparators(), block, rect);
    uniteInnerSeparators(objects.GetVertDottedSeparators(), block, rect);
    uniteInnerSeparators(objects.GetHorzGradientSeparators(), block, rect);
    uniteInnerSeparators(objects.GetVertGradientSeparators(), block, rect);
    return rect;
}

// Rectangles wholly inside or wholly outside are fine. For one from 100 to 200, a child that
// starts at 150 has only half of it and counts as cutting it.
bool CCjkRxycSplitter::isProtectedRectCut(const CRxycBlock& block) const {
    const Kst::CPtr<const Image::IRegion> region = block.GetRegion();
    return std::ranges::any_of(protectedRects,
        [&region](const CSRect& rect) { return region->IntersectsRect(rect) && !region->ContainsRect(rect); });
}

}
