/*
 * Turns the one-line blocks of each chart into text blocks, either by handing its lines and
 * barriers to a CTextBlockBuilder or by copying blocks that a larger chart around it has already
 * received. AddChart only queues the charts; Build sorts the queue by size and works through it.
 * The charts themselves carry the state: their blocks are read as single lines first and then
 * replaced by joined ones. So the line rectangles of a chart with others inside are saved before
 * its blocks are joined, and the inner charts look up their lines there.
 */
#include "Finders/Charts/ChartTextBuilder.h"

#include "Finders/Paragraphs/TextBlockBuilder.h"
#include "Objects/Charts/BarChart.h"
#include "Objects/Charts/GraphicChart.h"
#include "Objects/Text/AdditionalTextBlock.h"
#include <algorithm>
#include <Errors.h>
#include <RectTools.h>
#include <Region.h>

namespace Folian {

namespace {

// Answers the only line of a block. Before the text is built each block is one line.
CLineFragment* getSingleLine(const CAdditionalTextBlock& block) {
    Kst::Check(block.GetLines().Size() == 1);
    return block.GetLines().First().Ptr();
}

Kst::CArray<CSRect> collectLineRects(const CChart& chart) {
    Kst::CArray<CSRect> rects;
    for (const CAdditionalTextBlock* block : chart.GetTextBlocks())
        rects.Add(getSingleLine(*block)->GetRect());
    // The searches in hasRect are binary, so the blocks of a chart have to arrive in the order of
    // their rectangles. This is checked here, not established.
    Kst::Check(std::is_sorted(rects.begin(), rects.end()));
    return rects;
}

bool hasRect(const Kst::CArray<CSRect>& sortedRects, const CSRect& rect) {
    return std::binary_search(sortedRects.begin(), sortedRects.end(), rect);
}

// Whether there are lines of the block on both sides of the barrier.
bool doesBarrierSeparateLines(const CSRect& barrier, const CAdditionalTextBlock& block) {
    // A barrier may cross the rectangle of the block and still miss its region; then it divides
    // nothing.
    if (block.HasOwnRegion() && !block.GetRegion()->IntersectsRect(barrier))
        return false;
    const bool isVertical = barrier.Width() < barrier.Height();
    bool isAnyBefore = false;
    bool isAnyAfter = false;
    for (const Kst::CPtr<CLineFragment>& line : block.GetLines()) {
        const CSRect& rect = line->GetRect();
        if (isVertical) {
            // Only lines that lie within the length of the barrier count. A barrier from 100 to
            // 200 says nothing about a line from 190 to 210.
            const bool isBeside = barrier.Top <= rect.Top && rect.Bottom <= barrier.Bottom;
            isAnyBefore |= isBeside && rect.Right <= barrier.Left;
            isAnyAfter |= isBeside && rect.Left >= barrier.Right;
        } else {
            const bool isBeside = barrier.Left <= rect.Left && rect.Right <= barrier.Right;
            isAnyBefore |= isBeside && rect.Bottom <= barrier.Top;
            isAnyAfter |= isBeside && rect.Top >= barrier.Bottom;
        }
    }
    return isAnyBefore && isAnyAfter;
}

// Whether labels stand below each other at a vertical axis, or beside lying bars; they are no paragraph.
bool areLabelsStacked(const CChart& chart) {
    switch (chart.GetType()) {
    case CT_Bar:
        return Kst::ClassCast<const CBarChart>(&chart).IsHorizontal();
    case CT_Graphic:
        return Kst::ClassCast<const CGraphicChart>(&chart).GetAxes().HasFirstPairAxis();
    default:
        return false;
    }
}

}

CChartTextBuilder::CChartTextBuilder(Scrivo::IPageObjects* pageObjects) : pageObjects(pageObjects) {
}

CChartTextBuilder::~CChartTextBuilder() = default;

void CChartTextBuilder::AddChart(CChart* chart, Kst::CArray<CSRect>&& barriers) {
    texts.Add({chart, std::move(barriers), false, {}});
}

// Builds the texts from the largest chart to the smallest, as charts inside of others take theirs from these.
void CChartTextBuilder::Build() {
    // At equal area the chart with more blocks goes first, since a chart can only take its text
    // from one that has all of its lines.
    texts.QuickSort([](const CChartText& a, const CChartText& b) {
        const long long areaA = a.Chart->GetRect().Area();
        const long long areaB = b.Chart->GetRect().Area();
        return areaA != areaB ? areaA > areaB : a.Chart->GetTextBlocks().Size() > b.Chart->GetTextBlocks().Size();
    });
    for (CChartText& text : texts) {
        if (takeTextFromContainingChart(text))
            continue;
        // This must come before buildText, which replaces the one-line blocks that
        // collectLineRects reads.
        const bool hasBlocksForOthers = hasChartInside(text);
        if (hasBlocksForOthers)
            text.LineRects = collectLineRects(*text.Chart);
        buildText(text);
        // Set last, because takeTextFromContainingChart takes the flag as the sign that the blocks
        // are joined and ready to be copied. A chart that took its own text from another never
        // becomes a source.
        text.HasBlocksForOthers = hasBlocksForOthers;
    }
}

bool CChartTextBuilder::hasChartInside(const CChartText& text) const {
    return std::ranges::any_of(texts, [&text](const CChartText& other) {
        return &other != &text && text.Chart->GetRect().IncludesRect(other.Chart->GetRect());
    });
}

bool CChartTextBuilder::takeTextFromContainingChart(const CChartText& text) const {
    for (const CChartText& source : texts) {
        if (!source.HasBlocksForOthers || !source.Chart->GetRect().IncludesRect(text.Chart->GetRect()))
            continue;
        // The list is new for each source, as selectContainedBlocks may fail after it has already
        // added some blocks.
        CBlocks blocks;
        if (selectContainedBlocks(source, text, blocks)) {
            text.Chart->SetTextBlocks(std::move(blocks));
            return true;
        }
    }
    return false;
}

// A block of the source is copied if all its lines belong to the chart and skipped if none does. A
// mixed one spoils the match: if the chart has two of the three lines of a block, it has to build
// its own text.
bool CChartTextBuilder::selectContainedBlocks(const CChartText& source, const CChartText& text, CBlocks& blocks) {
    const Kst::CArray<CSRect> lineRects = collectLineRects(*text.Chart);
    // A chart without lines passes here, matches no block and ends up with an empty list.
    if (!std::ranges::all_of(lineRects, [&source](const CSRect& rect) { return hasRect(source.LineRects, rect); }))
        return false;
    const bool haveSameBarriers =
        std::equal(source.Barriers.begin(), source.Barriers.end(), text.Barriers.begin(), text.Barriers.end());
    for (const CAdditionalTextBlock* block : source.Chart->GetTextBlocks()) {
        const int count = static_cast<int>(std::ranges::count_if(block->GetLines(),
            [&lineRects](const Kst::CPtr<CLineFragment>& line) { return hasRect(lineRects, line->GetRect()); }));
        if (count == 0)
            continue;
        if (count != block->GetLines().Size() || !text.Chart->GetRect().IncludesRect(block->GetRect()))
            return false;
        // With equal barriers the blocks of the source already respect those of the chart, so the
        // test is needed only when they differ.
        const bool isDivided = !haveSameBarriers && std::ranges::any_of(text.Barriers, [block](const CSRect& barrier) {
            return DoRectsOverlap(barrier, block->GetRect()) && doesBarrierSeparateLines(barrier, *block);
        });
        if (isDivided)
            return false;
        blocks.Add(new CAdditionalTextBlock(*block));
    }
    return true;
}

void CChartTextBuilder::buildText(const CChartText& text) const {
    CTextBlockBuilder::CLines lines;
    for (const CAdditionalTextBlock* block : text.Chart->GetTextBlocks())
        lines.Add(getSingleLine(*block));
    CBlocks blocks;
    if (isOneBlockPerLine) {
        for (CLineFragment* line : lines) {
            blocks.Add(new CAdditionalTextBlock(line->GetRect(), line->IsInverted(), line->IsVertical(), false));
            blocks.Last()->AddLine(line);
        }
        text.Chart->SetTextBlocks(std::move(blocks));
        return;
    }
    // The builder gets pointers into this array, so it is filled completely before the first
    // address is taken; growing could move the elements.
    Kst::CArray<CRectangularArea> barrierAreas;
    for (const CSRect& barrier : text.Barriers)
        barrierAreas.Add(barrier);
    CTextBlockBuilder::CBarriers barriers;
    for (const CRectangularArea& barrier : barrierAreas)
        barriers.Add(&barrier);
    const CTextBlockBuilder::CRegions noRegions;
    CTextBlockBuilder builder(pageObjects, lines, barriers, noRegions);
    if (!areLabelsStacked(*text.Chart))
        builder.VertNeighbourhood = Kst::rational(3, 2);
    builder.Build(blocks);
    text.Chart->SetTextBlocks(std::move(blocks));
}

}
