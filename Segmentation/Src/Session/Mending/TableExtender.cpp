/*
 * Enlarges tables by rows, a title and columns that were left outside. For each table Extend goes
 * through these steps in a fixed order; each step proposes a rectangle, the old one if there is
 * nothing to add, and grow takes it over when the blocks in the way can yield. A proposal is tried
 * by having the larger place analysed and comparing its splits with those of the table as it is.
 * Since grow changes the table at once, a later step builds on the earlier ones. Blocks left
 * without text are gathered in a shared list and removed at the end.
 */
#include "Session/Mending/TableExtender.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutTranslator.h"
#include "FoundLayout/FoundTableBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Session/Mending/FoundTableTools.h"
#include "Session/Mending/NewBlocks.h"
#include "Session/Mending/RowsOutsideTable.h"
#include "Session/Mending/TextMeasures.h"
#include <algorithm>
#include <ArrayTools.h>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <LineFragment.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <Separators.h>

namespace Folian {

namespace {

// In heights of the letters in the table.
constexpr int MaxRuleDistance = 3;
const Kst::rational MaxTitleDistance(3, 2); // from the rule
const Kst::rational MinTitleHeight(9, 8);

// Text of a column beside the table that is nearer to its upper or lower end than this goes on there.
const Kst::rational MaxColumnGap(3, 2);

constexpr int Margin = 2;

using CLines = Kst::CArray<const CLineFragment*>;

// The lowest rule above the table that is at least as wide, or null.
const CBlackSeparator* findRuleAbove(const CBlackSeparators& pageRules, const CSRect& table, int letterHeight) {
    // Reaches one letter height below the top of the table too, as a rule may lie just inside its
    // rectangle. The ends of the rule may fall short of the table by one letter height at either
    // side.
    auto rules = pageRules.FindInRect(
        CSRect(table.Left, table.Top - MaxRuleDistance * letterHeight, table.Right, table.Top + letterHeight));
    const CBlackSeparator* lowest = nullptr;
    for (const CBlackSeparator* rule : rules) {
        const CSRect& rect = rule->GetRect();
        if (rect.Left <= table.Left + letterHeight && rect.Right >= table.Right - letterHeight &&
            (lowest == nullptr || rect.Top > lowest->GetRect().Top))
            lowest = rule;
    }
    return lowest;
}

// The pieces with text that are left of a block without the rectangle.
Kst::CArray<Kst::CPtr<Image::IRegion>> findOtherText(
    const CFoundBlock& block, const CSRect& rect, const CLineFragments& pageLines) {
    // Works on a copy: the block keeps its region until grow decides.
    const Kst::CPtr<Image::IRegion> rest = block.GetRegion()->Copy();
    rest->SubtractRect(rect);
    Kst::CArray<Kst::CPtr<Image::IRegion>> pieces;
    rest->GetComponents(pieces, false);
    // A piece counts only if a line that lies wholly outside the rectangle touches it. Strips of
    // white, and the remains of lines that the rectangle cuts, are dropped. The bounding rectangle
    // of a piece may cover lines outside its shape, hence the second test against the region.
    RemoveIf(pieces, [&](const Kst::CPtr<Image::IRegion>& piece) {
        const CLines lines = FindLines(pageLines, CSRect(piece->GetBoundingRect()));
        return std::ranges::none_of(lines, [&](const CLineFragment* line) {
            return !DoRectsOverlap(line->GetRect(), rect) && piece->IntersectsRect(line->GetRect());
        });
    });
    return pieces;
}

bool isDrawn(const CSplitPoint* border) {
    return border != nullptr && (border->GetPartKinds() & ExplicitKinds) != 0;
}

// Such a table is complete: a rule above it is its own. One at the upper side alone underlines the title.
bool isRuled(const CFoundTableBlock& table) {
    return HasRules(table) || (isDrawn(table.GetTopBorder()) && isDrawn(table.GetBottomBorder()));
}

// Each line is compared with the first one only. A place without lines passes, too.
bool isSingleRow(const CSRect& rect, const CLineFragments& pageLines) {
    const CLines lines = FindLines(pageLines, rect);
    return std::ranges::all_of(
        lines, [&](const CLineFragment* line) { return OverlapVertically(line->GetRect(), lines.First()->GetRect()); });
}

// All that stands beside the table, when each of its texts begins on a line of the table. Empty where a text goes on above
// or below: that one is a column of the page.
CSRect findTextBeside(const CSRect& table, const CSRect& page, bool isAfter, const CLineFragments& pageLines) {
    const CLines tableLines = FindLines(pageLines, table);
    const int letterHeight = GetKernelHeight(tableLines);
    const int maxShift = letterHeight / 2;
    // The search goes beyond both ends of the table so that a column of the page that continues
    // there is seen and can be refused: 15 for letters 10 high.
    const int margin = (MaxColumnGap * letterHeight).Round();
    CLines lines = FindLines(pageLines,
        isAfter ? CSRect(table.Right, table.Top - margin, page.Right, table.Bottom + margin)
                : CSRect(page.Left, table.Top - margin, table.Left, table.Bottom + margin));
    // What lies above or below the table itself, as a heading, is not beside it and must not lead
    // to a refusal.
    RemoveIf(lines, [&](const CLineFragment* line) {
        return line->GetRect().Left < table.Right && line->GetRect().Right > table.Left;
    });
    // The test for a next line compares with the text gathered so far, which works only from top
    // to bottom.
    lines.QuickSort([](const CLineFragment* a, const CLineFragment* b) { return a->GetRect().Top < b->GetRect().Top; });
    CSRect text;
    for (const CLineFragment* line : lines) {
        const CSRect& rect = line->GetRect();
        // A text must share a base line with the table, give or take half a letter height, or
        // follow closely on the text already gathered, as the second line of a cell does.
        const bool isAligned = std::ranges::any_of(tableLines, [&](const CLineFragment* other) {
            return std::abs(other->GetBaseLine() - line->GetBaseLine()) <= maxShift;
        });
        const bool isNextLine = !text.IsEmpty() && rect.Top - text.Bottom <= letterHeight;
        // One unfit line refuses all the text at this side. With letters 10 high and a table from
        // 100 to 300, a line that begins at 90 is such a one, since it starts above 95.
        if (line->IsInverted() || (!isAligned && !isNextLine) || rect.Top < table.Top - letterHeight / 2 ||
            rect.Bottom > table.Bottom + letterHeight / 2)
            return {};
        text.UnionRect(rect);
    }
    return text;
}

// A row may have been taken for a table of its own. Handwriting keeps its lines.
bool canGiveWay(const CFoundBlock& block, const CSRect& rect, const CLineFragments& pageLines) {
    // A table gives way only as a whole: it must be one row and have no text outside the
    // rectangle. A text block may keep one piece, because grow can give it back just one region.
    if (block.GetType() == FBT_Table)
        return isSingleRow(block.GetRect(), pageLines) && findOtherText(block, rect, pageLines).IsEmpty();
    return block.GetType() == FBT_Text && Kst::ClassCast<const CFoundTextBlock>(&block).GetLineRegions().IsEmpty() &&
        findOtherText(block, rect, pageLines).Size() <= 1;
}

}

CTableExtender::CTableExtender(Scrivo::IPageObjects* pageObjects, IFoundLayoutTranslatorSession* session)
    : pageObjects(pageObjects), session(session) {
}

const CLineFragment* CTableExtender::findTitle(const CFoundTableBlock& table) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    const CLineFragments& pageLines = objects.GetLineFragments();
    const CSRect& rect = table.GetRect();
    const CLines tableLines = FindLines(pageLines, rect);
    const int letterHeight = GetKernelHeight(tableLines);
    // All distances below are multiples of this height and would mean nothing at zero.
    if (letterHeight == 0)
        return nullptr;
    CSRect text;
    for (const CLineFragment* line : tableLines)
        text.UnionRect(line->GetRect());
    // The width comes from the lines, as the rectangle of the table may be wider than its text and
    // a fitting rule would then seem too short.
    const CBlackSeparator* const rule = findRuleAbove(
        objects.GetHorzBlackSeparators(), CSRect(text.Left, rect.Top, text.Right, rect.Bottom), letterHeight);
    if (rule == nullptr)
        return nullptr;
    const CSRect& ruleRect = rule->GetRect();
    // Text between the rule and the table would be lost or taken for part of the title, so there
    // must be none.
    if (!FindLines(pageLines, CSRect(ruleRect.Left, ruleRect.Bottom, ruleRect.Right, rect.Top)).IsEmpty())
        return nullptr;
    const int top = ruleRect.Top - (MaxTitleDistance * letterHeight).Round();
    const CLines lines = FindLines(pageLines, CSRect(ruleRect.Left, top, ruleRect.Right, ruleRect.Top));
    // Two lines or more this close above the rule are rather the end of a text.
    if (lines.Size() != 1)
        return nullptr;
    // The title begins where the rule does and has larger letters: for 10 in the table at least
    // 11.25, so 12 in whole numbers.
    const CSRect& titleRect = lines.First()->GetRect();
    const bool isTitle = std::abs(titleRect.Left - ruleRect.Left) <= letterHeight && titleRect.Top < rect.Top &&
        lines.First()->GetKernelHeight() >= MinTitleHeight * letterHeight;
    return isTitle ? lines.First() : nullptr;
}

// The place of the table with its title, or without when it has none. Nor may columns get lost below a title across
// them.
CSRect CTableExtender::addTitle(const CFoundTableBlock& table) const {
    const CLineFragment* const title = findTitle(table);
    if (title == nullptr)
        return table.GetRect();
    // Finding the cells comes after the search for a title, which is enough to settle the matter
    // for a table without one.
    const Kst::CPtr<const CFoundTableBlock> oldTable = FindTableCells(table, *session);
    if (isRuled(*oldTable))
        return table.GetRect();
    const CSRect rect = UniteRects(table.GetRect(), title->GetRect());
    // A title that runs across the white between columns can hide it. The larger place is accepted
    // only with as many column splits as before.
    const Kst::CPtr<CFoundTableBlock> newTable = session->AnalyzeTableForTranslator(CreateRegion(rect).Ptr());
    return newTable != nullptr && newTable->GetVertSplitsCount() == oldTable->GetVertSplitsCount() ? rect
                                                                                                   : table.GetRect();
}

// Its own rows must stay as they are.
CSRect CTableExtender::addRows(const CFoundTableBlock& table, bool areBelow) const {
    CRowsOutsideTable outerRows(table.GetRect(), areBelow, pageObjects->GetExtractedObjects()->GetLineFragments());
    // Asked first because it needs no columns; the cells are analysed only when some text is near.
    if (!outerRows.IsAnyTextNear())
        return table.GetRect();
    const Kst::CPtr<const CFoundTableBlock> oldTable = FindTableCells(table, *session);
    const CSRect rows = isRuled(*oldTable) ? CSRect() : outerRows.Find(GetColumns(*oldTable));
    if (rows.IsEmpty())
        return table.GetRect();
    const CSRect rect = UniteRects(table.GetRect(), rows);
    const Kst::CPtr<CFoundTableBlock> newTable = session->AnalyzeTableForTranslator(CreateRegion(rect).Ptr());
    if (newTable == nullptr || newTable->GetVertSplitsCount() != oldTable->GetVertSplitsCount())
        return table.GetRect();
    // The border between the old rows and the new ones, seen from the side of the new ones. A
    // split that parts the two lies up to here.
    const int end = areBelow ? std::max(rows.Top, table.GetRect().Bottom) : std::min(rows.Bottom, table.GetRect().Top);
    int oldRowsCount = 0;
    for (int i = 0; i < newTable->GetHorzSplitsCount(); i++) {
        const int position = newTable->GetHorzSplitPosition(i);
        oldRowsCount += (areBelow ? position <= end + Margin : position >= end - Margin) ? 1 : 0;
    }
    // The split between old and new rows is counted with the old ones, hence one more. A table of
    // 4 rows has 3 splits; with 2 rows added below there are 5, and 4 of them must lie up to the
    // border. If the first new row had melted into the last old one, there would be only 3, and
    // the table stays as it was.
    return oldRowsCount == oldTable->GetHorzSplitsCount() + 1 ? rect : table.GetRect();
}

// The rows and the columns that were known must stay.
CSRect CTableExtender::addColumns(const CFoundTableBlock& table, const CSRect& page, bool areAfter) const {
    const CSRect& tableRect = table.GetRect();
    const CSRect text =
        findTextBeside(tableRect, page, areAfter, pageObjects->GetExtractedObjects()->GetLineFragments());
    if (text.IsEmpty())
        return tableRect;
    const Kst::CPtr<const CFoundTableBlock> oldTable = FindTableCells(table, *session);
    // A table of one row has no splits between rows that could confirm the new columns.
    if (isRuled(*oldTable) || oldTable->GetHorzSplitsCount() == 0)
        return tableRect;
    const CSRect rect = UniteRects(tableRect, text);
    const Kst::CPtr<CFoundTableBlock> newTable = session->AnalyzeTableForTranslator(CreateRegion(rect).Ptr());
    // Text beside the table that brings no further column, or changes the number of rows, does not
    // belong to it.
    return newTable != nullptr && newTable->GetHorzSplitsCount() == oldTable->GetHorzSplitsCount() &&
            newTable->GetVertSplitsCount() > oldTable->GetVertSplitsCount()
        ? rect
        : tableRect;
}

// Unless other things than text stand there.
void CTableExtender::grow(
    CFoundTableBlock& table, const CSRect& rect, const CFoundBlocks& blocks, CBlocks& emptyBlocks) const {
    if (rect == table.GetRect())
        return;
    const CLineFragments& pageLines = pageObjects->GetExtractedObjects()->GetLineFragments();
    CFoundBlocks others;
    for (const Kst::CPtr<CFoundBlock>& other : blocks) {
        // Blocks that have already given up all their text are still in the list, but are no
        // longer in the way.
        if (other.Ptr() != &table && DoRectsOverlap(other->GetRect(), rect) &&
            std::ranges::find(emptyBlocks, other.Ptr()) == emptyBlocks.end())
            others.Add(other);
    }
    // All blocks are asked before the first is changed, so a refusal leaves the layout as it was.
    // Free ground passes, as there is nobody to ask.
    const bool isFree = std::ranges::all_of(
        others, [&](const Kst::CPtr<CFoundBlock>& other) { return canGiveWay(*other, rect, pageLines); });
    if (!isFree)
        return;
    for (const Kst::CPtr<CFoundBlock>& other : others) {
        // Only a text block can have a piece left here, since canGiveWay lets a table yield only
        // when nothing remains of it.
        const auto pieces = findOtherText(*other, rect, pageLines);
        if (pieces.IsEmpty())
            emptyBlocks.Add(other.Ptr());
        else
            other->SetRegion(pieces.First().Ptr());
    }
    table.SetRect(rect);
    // The cells no longer fit the larger rectangle and must be found again.
    table.IsAnalysisDeferred = true;
}

void CTableExtender::Extend(CFoundLayout& foundLayout) const {
    CFoundBlocks blocks;
    foundLayout.GetLeafBlocksForChange(blocks);
    CBlocks emptyBlocks;
    CSRect text;
    // The extent of all blocks stands for the page when columns are looked for beside a table.
    for (const Kst::CPtr<CFoundBlock>& block : blocks)
        text.UnionRect(block->GetRect());
    bool isAnyJoined = false;
    for (const Kst::CPtr<CFoundBlock>& block : blocks) {
        // A table that an earlier one has taken in is still in the list and must not grow itself.
        if (block->GetType() != FBT_Table || std::ranges::find(emptyBlocks, block.Ptr()) != emptyBlocks.end())
            continue;
        auto& table = Kst::ClassCast<CFoundTableBlock>(block);
        const CSRect oldRect = table.GetRect();
        // Rows above come before the title, because the title is looked for above the topmost row.
        grow(table, addRows(table, false), blocks, emptyBlocks);
        grow(table, addTitle(table), blocks, emptyBlocks);
        grow(table, addRows(table, true), blocks, emptyBlocks);
        for (const bool areAfter : {true, false})
            grow(table, addColumns(table, text, areAfter), blocks, emptyBlocks);
        isAnyJoined |= table.GetRect() != oldRect;
    }
    if (!isAnyJoined)
        return;
    // Removal waits until here, as the loop and grow still go through the list of blocks; the
    // containers are fitted afterwards to what remains.
    if (!emptyBlocks.IsEmpty())
        RemoveBlocks(emptyBlocks, foundLayout);
    FitContainers(foundLayout);
}

}
