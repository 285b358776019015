/*
 * Cuts the words of an area into blocks and merges the blocks into one region per column, keeping
 * the rest apart. Build removes from a copy of the adjacency graph the links that the boundaries
 * and closing paths cross, and takes each connected component as a block. Words beside the
 * boundaries then tell the column of a block. Fragments, separators and rules join a block as
 * extra rectangles, which has to happen before formRegions reads them. These steps share blocks
 * and wordBlocks, so createBlocks comes first.
 */
#include "ColumnRegionsBuilder.h"

#include "DividedArea.h"
#include <algorithm>
#include <GraphConnectedComponentsFinder.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <WordFragment.h>

#include "Objects/RegionFormer.h"

namespace Folian {

namespace {

// The upper or the lower one of the two words that an edge parts; they stand one above the other.
const CDivisionWord* getUpperWord(const CDivisionGraphEdge& edge, bool isUpper) {
    // With equal tops the second word counts as the upper one, so asking for the upper and for the
    // lower word still gives two different words. With tops 10 and 50 and isUpper false the second
    // word is returned.
    const bool isFirstUpper = edge.GetFirstWord()->GetRect().Top < edge.GetSecondWord()->GetRect().Top;
    return isFirstUpper == isUpper ? edge.GetFirstWord() : edge.GetSecondWord();
}
// The left or the right one of the two words that an edge parts; they stand side by side.
const CDivisionWord* getSideWord(const CDivisionGraphEdge& edge, bool isLeft) {
    const bool isFirstLeft = edge.GetFirstWord()->GetRect().Left < edge.GetSecondWord()->GetRect().Left;
    return isFirstLeft == isLeft ? edge.GetFirstWord() : edge.GetSecondWord();
}

}

// The area must be prepared before, because wordsMap is built here from the words that Prepare
// collects.
CColumnRegionsBuilder::CColumnRegionsBuilder(const CDividedArea& area, const CColumns& columns)
    : area(area), columns(columns), wordsMap(area.GetWords().Words) {
}

CColumnRegionsBuilder::~CColumnRegionsBuilder() = default;

// Meant for one call, as blocks and wordBlocks are only added to. When the last check fails both
// outputs are already filled, so the caller must go by the result and not by their contents.
bool CColumnRegionsBuilder::Build(CRegions& columnRegions, CRegions& otherRegions) {
    Kst::Check(columnRegions.IsEmpty() && otherRegions.IsEmpty());
    createBlocks();
    if (blocks.Size() < columns.Size() || !assignBlocks())
        return false;
    attachSmallFragments();
    attachVerticalSeparators();
    attachEdgeRules();
    formRegions();
    for (int i = 0; i < columns.Size(); i++)
        columnRegions.Add(CreateRegion());
    for (const CBlock* const block : blocks) {
        if (block->Column == NoColumn)
            otherRegions.Add(block->Region);
        else
            columnRegions[block->Column]->Unite(*block->Region);
    }
    return isBandCovered(columnRegions, otherRegions);
}

void CColumnRegionsBuilder::createBlocks() {
    CWordAdjacencyGraph graph;
    CWordAdjacencyGraph::CNodesMap nodes(Kst::UpperPrimeNumber(area.GetWords().Words.Size()));
    area.GetAdjacencyGraph().CopyTo(graph, nodes);
    for (const CDivisionColumn* const column : columns) {
        for (const CColumnBoundary* const boundary : {column->LeftBoundary.Ptr(), column->RightBoundary.Ptr()}) {
            // Parts that are no segments are cut as well, so that a boundary has no opening
            // through which words on both sides stay linked.
            for (int i = 0; boundary != nullptr && i < boundary->GetPartsCount(); i++)
                graph.RemoveAdjacencies(nodes, boundary->GetPart(i).Path);
        }
        graph.RemoveAdjacencies(nodes, column->UpperPathes);
        graph.RemoveAdjacencies(nodes, column->LowerPathes);
    }

    Kst::CArray<Kst::CArray<CAdjacencyGraphNode*>> components;
    CGraphConnectedComponentsFinder::Find(graph, GD_Out, components);
    for (const Kst::CArray<CAdjacencyGraphNode*>& component : components) {
        CBlock* const block = new CBlock;
        blocks.Add(block);
        for (const CAdjacencyGraphNode* const node : component) {
            block->Words.Add(node->GetWord());
            block->Rect.UnionRect(node->GetWord()->GetRect());
            wordBlocks.Add(node->GetWord(), block);
        }
    }
}

// Gives each block to a column by the words beside the boundaries. What a column ends at belongs to none. False: a
// block lies in two columns, or a column has none.
bool CColumnRegionsBuilder::assignBlocks() {
    // These blocks interrupt a column. A boundary may run along them, and without this list the
    // column would claim them.
    Kst::CHashTable<const CBlock*> incutBlocks;
    collectIncutBlocks(incutBlocks);
    for (int i = 0; i < columns.Size(); i++) {
        bool hasBlock = false;
        for (const bool isLeft : {true, false}) {
            const CColumnBoundary* const boundary =
                isLeft ? columns[i]->LeftBoundary.Ptr() : columns[i]->RightBoundary.Ptr();
            for (int j = 0; boundary != nullptr && j < boundary->GetPartsCount(); j++) {
                if (boundary->GetPart(j).Kind != CColumnBoundary::K_Segment)
                    continue;
                for (const CDivisionGraphEdge* const edge : boundary->GetPart(j).Path) {
                    if (!AreSideBySide(*edge->GetFirstWord(), *edge->GetSecondWord()))
                        continue;
                    // The word inside the column lies to the right of its left boundary and to the
                    // left of its right one, hence the negation.
                    CBlock* const block = wordBlocks.Get(getSideWord(*edge, !isLeft));
                    if (incutBlocks.Has(block))
                        continue;
                    if (block->Column != NoColumn && block->Column != i)
                        return false;
                    block->Column = i;
                    hasBlock = true;
                }
            }
        }
        if (!hasBlock)
            return false;
    }
    return true;
}

void CColumnRegionsBuilder::collectIncutBlocks(Kst::CHashTable<const CBlock*>& incutBlocks) const {
    const auto collect = [&](const Kst::CArray<CDivisionPath>& pathes, bool isAbovePath) {
        for (const CDivisionPath& path : pathes) {
            for (const CDivisionGraphEdge* const edge : path) {
                if (AreStacked(*edge->GetFirstWord(), *edge->GetSecondWord()))
                    incutBlocks.Add(wordBlocks.Get(getUpperWord(*edge, isAbovePath)));
            }
        }
    };
    // The interruption lies below an upper path and above a lower one.
    for (const CDivisionColumn* const column : columns) {
        collect(column->UpperPathes, false);
        collect(column->LowerPathes, true);
    }
}

// The blocks of the words that overlap the rectangle, each once.
template <class TIsCounted>
void CColumnRegionsBuilder::collectBlocksAt(
    const CSRect& rect, const TIsCounted& isCounted, Kst::CArray<CBlock*>& found) const {
    // A word without a block is skipped. The list is searched but not cleared, so two calls can
    // gather blocks into it without repeats.
    for (const CDivisionWord* const word : wordsMap.FindWords(rect)) {
        CBlock* const* const block = wordBlocks.Find(word);
        if (block != nullptr && isCounted(*word, **block) && found.Find(*block) == -1)
            found.Add(*block);
    }
}

void CColumnRegionsBuilder::attachSmallFragments() {
    const int textHeight = area.GetTextHeight();
    for (const CWordFragment* const fragment : area.GetWords().SmallFragments) {
        Kst::CArray<CBlock*> found;
        // A fragment joins a block only when no other block has a word near it. With a text height
        // of 20 the search reaches 30 to the sides and 15 up and down.
        collectBlocksAt(
            InflatedRect(fragment->GetRect(), 3 * textHeight / 2, 3 * textHeight / 4),
            [](const CDivisionWord&, const CBlock&) { return true; }, found);
        if (found.Size() == 1)
            found.First()->ExtraRects.Add(fragment->GetRect());
    }
}

void CColumnRegionsBuilder::attachVerticalSeparators() {
    const int textHeight = area.GetTextHeight();
    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariantsOfSecondSet(
        area.GetExtractedObjects(), area.GetRect(), {SK_Black, SK_Dotted, SK_Gradient}, separators);
    for (const CSeparatorVariant& separator : separators) {
        const CSRect& rect = separator.GetRect();
        if (separator.GetQuality() <= 512 || !area.GetRegion().ContainsRect(rect))
            continue;
        const CSRect nearRect = InflatedRect(rect, 3 * textHeight / 2, 0);
        Kst::CArray<CBlock*> found;
        collectBlocksAt(
            nearRect, [](const CDivisionWord&, const CBlock&) { return true; }, found);
        // The second, wider look counts only separators that lie flat. If one of them is in
        // another block, the list gets a second entry and the separator is attached to neither.
        collectBlocksAt(
            InflatedRect(nearRect, textHeight / 2),
            [](const CDivisionWord& word, const CBlock&) {
                return word.GetKind() == DWK_Separator && word.GetRect().Width() > word.GetRect().Height();
            },
            found);
        if (found.Size() != 1)
            continue;
        const CSRect& block = found.First()->Rect;
        // With a text height of 20 and a block from 100 to 400, the separator must begin after 140
        // and end before 360.
        const bool isInside = block.Width() > 4 * textHeight && rect.Left > block.Left + 2 * textHeight &&
            rect.Right < block.Right - 2 * textHeight;
        // The separator may stick out of the block by less than one text height at either end.
        // Where it ends short of the block the difference is negative and does no harm.
        const bool isBeside = std::max(block.Top - rect.Top, rect.Bottom - block.Bottom) < textHeight;
        if (isInside || isBeside || rect.Left >= rect.Right)
            found.First()->ExtraRects.Add(rect);
    }
}

void CColumnRegionsBuilder::attachEdgeRules() {
    const int textHeight = area.GetTextHeight();
    for (const CSeparatorVariant& rule : area.GetWords().EdgeRules) {
        const CSRect& rect = rule.GetRect();
        if (!area.GetRegion().ContainsRect(rect))
            continue;
        Kst::CArray<CBlock*> found;
        collectBlocksAt(
            InflatedRect(rect, 0, 3 * textHeight),
            [&](const CDivisionWord&, const CBlock& block) {
                // The rule may be longer than the block but must cover nearly all of its width.
                // With a text height of 20 and a block from 100 to 500, a rule from 130 to 470
                // passes and one from 150 to 500 does not.
                return rect.Left - block.Rect.Left <= 2 * textHeight && block.Rect.Right - rect.Right <= 2 * textHeight;
            },
            found);
        if (found.Size() == 1)
            found.First()->ExtraRects.Add(rect);
    }
}

// Forms the regions of the blocks, each of which keeps out of the others.
void CColumnRegionsBuilder::formRegions() {
    CRegions regions;
    for (const CBlock* const block : blocks) {
        Kst::CArray<CSRect> rects = block->ExtraRects;
        for (const CDivisionWord* const word : block->Words) {
            Kst::CArray<CSRect> wordRects;
            if (word->GetOwnRegion() != nullptr)
                GetRegionRects(*word->GetOwnRegion(), wordRects);
            else
                wordRects.Add(word->GetFullRect());
            rects.Append(wordRects);
        }
        regions.Add(CreateRegionFromRects(rects));
    }
    const int resolution = area.GetMeasures().Resolution;
    const int margin = ConvertPointsToPixels(Kst::rational(3, 2), resolution);
    for (int i = 0; i < blocks.Size(); i++) {
        const CRegions parts = {regions[i]};
        CRegions obstacles = regions;
        obstacles.DeleteAt(i);
        // The obstacles need the rough regions of all blocks, which is why the loop above runs to
        // its end first. The result replaces the rough region at once, so later blocks keep out of
        // the formed shape of earlier ones.
        regions[i] = CRegionFormer(&area.GetRegion(), resolution, -1, parts, obstacles).FormRegion(margin, true);
        blocks[i]->Region = regions[i];
    }
}

// Whether the regions cover the band, or leave out only rows that are empty.
bool CColumnRegionsBuilder::isBandCovered(const CRegions& columnRegions, const CRegions& otherRegions) const {
    const CShortInterval& band = area.GetColumnsBand();
    if (band.IsEmpty())
        return true;
    // Only the rows of the band above and below all columns matter. With a band from 100 to 900
    // and columns from 150 to 900, another block at 110 to 140 makes the result false, while one
    // that ends at 100 does not touch the band.
    Kst::CRect rect;
    for (const Kst::CPtr<Image::IRegion>& region : columnRegions)
        rect.UnionRect(region->GetBoundingRect());
    return std::ranges::none_of(otherRegions, [&](const Kst::CPtr<Image::IRegion>& region) {
        const Kst::CRect other = region->GetBoundingRect();
        const auto isInRows = [&other](int top, int bottom) {
            return top < bottom && other.Top < bottom && top < other.Bottom;
        };
        return isInRows(band.Begin, rect.Top) || isInRows(rect.Bottom, band.End);
    });
}

}
