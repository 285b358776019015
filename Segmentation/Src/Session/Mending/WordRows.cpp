/*
 * Read words are gathered into lines, rows are made into a table, and such tables are put in the
 * layout in place of text. The functions are steps for a caller, who picks the rows and the column
 * gaps between the first step and the second. Rows carry plain rectangles and not the words
 * themselves, so a table is built by geometry alone.
 */
#include "Session/Mending/WordRows.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundTableBlock.h"
#include "Session/Mending/TextMeasures.h"
#include <algorithm>
#include <ItemRows.h>
#include <PageObjectsSource.h>
#include <Region.h>
#include <WordFragment.h>

namespace Folian {

// The words are appended without sorting, so their order from left to right may be lost.
// MakeTableOfWords does not need it.
void CWordRow::Add(const CWordRow& row) {
    Rect.UnionRect(row.Rect);
    Words.Append(row.Words);
}

Kst::CArray<CWordRow> FindWordLines(const CWordFragments& pageWords) {
    Kst::CArray<CSRect> words;
    for (const CWordFragment* word : pageWords) {
        if (IsReadText(*word) && !word->IsVertical() && !word->IsInverted())
            words.Add(word->GetRect());
    }
    Kst::CArray<CWordRow> lines;
    for (CItemRow<CSRect>& line : FindItemRows(words, [](const CSRect& word) { return word; })) {
        line.Items.QuickSort([](const CSRect& a, const CSRect& b) { return a.Left < b.Left; });
        lines.Add({line.Rect, line.Items});
    }
    return lines;
}

Kst::CPtr<CFoundBlock> MakeTableOfWords(
    const Kst::CArray<CWordRow>& rows, const Kst::CArray<CShortInterval>& columnGaps) {
    CSRect rect;
    for (const CWordRow& row : rows)
        rect.UnionRect(row.Rect);
    const Kst::CPtr<CFoundTableBlock> table = new CFoundTableBlock(rect);
    CFoundTableBlock::CSplits rowSplits;
    for (int i = 1; i < rows.Size(); i++) {
        // Rows may overlap: with a bottom of 105 and a next top of 100 the split goes from 100 to
        // 105. Where both are 100 it is made one pixel high, to 101, so that it is never empty.
        const auto [top, bottom] = std::minmax({+rows[i - 1].Rect.Bottom, +rows[i].Rect.Top});
        rowSplits.Add(
            new CSplitPoint(false, {rect.Left, top, rect.Right, std::max<int>(top + 1, bottom)}, SPK_WhiteGap));
    }
    table->SetHorzSplits(rowSplits);
    CFoundTableBlock::CSplits columnSplits;
    for (const CShortInterval& gap : columnGaps)
        columnSplits.Add(new CSplitPoint(true, {gap.Begin, rect.Top, gap.End, rect.Bottom}, SPK_WhiteGap));
    table->SetVertSplits(columnSplits);

    for (int row = 0; row < rows.Size(); row++) {
        for (int column = 0; column <= columnSplits.Size(); column++) {
            CSRect content;
            for (const CSRect& word : rows[row].Words) {
                // The middle decides, so a word that reaches over a gap is not cut: between splits
                // at 100 and 200 stands a word from 80 to 130, as its middle is 105. A middle
                // right on a split belongs to the column after it, so no word is taken twice.
                const int middle = (word.Left + word.Right) / 2;
                if ((column == 0 || middle >= columnSplits[column - 1]->GetPosition()) &&
                    (column == columnSplits.Size() || middle < columnSplits[column]->GetPosition()))
                    content.UnionRect(word);
            }
            // An index of -1 stands for the edge of the table. Cells without words are added too,
            // with an empty rectangle, so the grid has no holes.
            table->AddCell(new CFoundTableCell(content, column - 1, row - 1,
                column == columnSplits.Size() ? -1 : column, row == rowSplits.Size() ? -1 : row));
        }
    }
    table->BuildCellIndex();
    return table.Ptr();
}

void TakeTablesFromTexts(const CFoundBlocks& tables, const Scrivo::IPageObjects& page, CFoundLayout& layout) {
    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    layout.GetLeafBlocks(blocks);
    const CBlocksMap blocksMap(blocks);
    CFoundBlocks free;
    for (const Kst::CPtr<CFoundBlock>& table : tables) {
        const CSRect& rect = table->GetRect();
        if (!blocksMap.HasBlock(rect, [&rect](const CFoundBlock& block) {
                return block.GetType() != FBT_Text && block.GetRegion()->IntersectsRect(rect);
            }))
            free.Add(table);
    }
    // The texts must give up their words first, as PlaceNewBlocks looks for neighbours among the
    // blocks the layout has at that moment.
    TakeFromTexts(free, page.GetExtractedObjects()->GetWordFragments(), layout);
    PlaceNewBlocks(free, layout);
}

}
