/*
 * Finds tables without rules by titles that stand centred above their columns. Each line of words
 * is tried as the row of titles, the close lines below it are added, and CTitledRows checks
 * whether their words divide among the titles without a rest. It keeps references to the lines, so
 * their array must not change meanwhile, and MakeTable is called once all lines are added. A table
 * found this way replaces table blocks that show fewer columns in the same place, and is otherwise
 * taken out of the texts.
 */
#include "Session/Mending/TablesInText.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundTableBlock.h"
#include "Session/Mending/WordRows.h"
#include <algorithm>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <PageObjectsSource.h>
#include <Rational.h>
#include <RectTools.h>
#include <Region.h>

namespace Folian {

namespace {

constexpr int MinRowsCount = 2;
constexpr int MinCentredTitles = 2; // others may be as wide as their columns
// In heights of the titles
const Kst::rational MinTitlesGap(3, 5);
const Kst::rational MinTitleIndent(1, 3);
const Kst::rational MaxRowsGap(5, 4);

struct CColumn {
    CShortInterval Title;
    CShortInterval Texts;
};

// The rows below titles that stand in the middle of their columns. These tell where a column ends, however little white
// follows it.
class CTitledRows {
public:
    // The lines must outlive it.
    explicit CTitledRows(const CWordRow& titles)
        : titles(titles), height(titles.Rect.Height()), tolerance(std::max(height / 10, 2)) {
        for (const CSRect& word : titles.Words) {
            // For titles 20 high, white of 12 or more begins a new title; words closer together
            // form one title of several words.
            if (columns.IsEmpty() || word.Left - columns.Last().Title.End >= MinTitlesGap * height)
                columns.Add({{word.Left, word.Right}, {}});
            else
                columns.Last().Title.End = std::max(columns.Last().Title.End, word.Right);
        }
    }

    int GetColumnsCount() const { return columns.Size(); }

    void AddLine(const CWordRow& line) { lines.Add(&line); }

    // Null if there is no table.
    Kst::CPtr<CFoundBlock> MakeTable() {
        // Must come first: it fills in the texts of the columns, on which the rows and gaps below
        // depend.
        if (!findColumns())
            return nullptr;
        Kst::CArray<CWordRow> rows;
        rows.Add(titles);
        for (const CWordRow* line : lines) {
            // A line with a word in the first column begins a row, any other continues the row
            // above. It must not continue the titles, so without a row yet there is no table.
            if (line->Rect.Left < columns[0].Texts.End)
                rows.Add(*line);
            else if (rows.Size() > 1)
                rows.Last().Add(*line);
            else
                return nullptr;
        }
        Kst::CArray<CShortInterval> gaps;
        for (int i = 1; i < columns.Size(); i++) {
            // The white between two columns is what both their titles and their texts leave free.
            gaps.Add({UniteIntervals(columns[i - 1].Title, columns[i - 1].Texts).End,
                UniteIntervals(columns[i].Title, columns[i].Texts).Begin});
            if (gaps.Last().IsEmpty()) // a title reaches over the texts of the next column
                return nullptr;
        }
        // The titles are one of the rows, so at least two more must stand below them.
        return rows.Size() > MinRowsCount ? MakeTableOfWords(rows, gaps) : nullptr;
    }

private:
    const CWordRow& titles;
    const int height;
    const int tolerance;
    Kst::CArray<CColumn> columns;
    Kst::CArray<const CWordRow*> lines;

    bool findColumns() {
        Kst::CArray<CShortInterval> texts;
        for (const CWordRow* line : lines) {
            for (const CSRect& word : line->Words)
                texts.Add({word.Left, word.Right});
        }
        // Words of all lines that overlap across the page become one interval; what stays apart is
        // parted by white through all the lines.
        MergeIntervals(texts, 0);
        int next = 0;
        int centredCount = 0;
        for (CColumn& column : columns) {
            if (next == texts.Size())
                return false;
            const CShortInterval& title = column.Title;
            column.Texts = texts[next++];
            // The end mirrors the beginning about the middle of the title. For a title from 100 to
            // 140 and texts from 80 on, it is 240 - 80 = 160, and all intervals up to there belong
            // to the column, even with white between them. Texts that begin inside the title give
            // the end of the title itself.
            const int end = title.Begin + title.End - std::min(column.Texts.Begin, title.Begin);
            while (next < texts.Size() && texts[next].End <= end + tolerance)
                column.Texts.End = texts[next++].End;
            const CShortInterval whole = UniteIntervals(title, column.Texts);
            // The sums of both ends are twice the middle, hence twice the tolerance.
            if (std::abs(whole.Begin + whole.End - title.Begin - title.End) > 2 * tolerance || !isAligned(column.Texts))
                return false;
            centredCount += title.Begin - column.Texts.Begin >= MinTitleIndent * height;
        }
        // Text that fits under no title refuses the table. Titles as wide as their columns prove
        // little, so two must be clearly indented.
        return next == texts.Size() && centredCount >= MinCentredTitles;
    }

    // At either side.
    bool isAligned(const CShortInterval& column) const {
        // One side must be even in all the lines; a line without text in this column speaks
        // against neither.
        bool isLeft = true;
        bool isRight = true;
        for (const CWordRow* line : lines) {
            CShortInterval text;
            for (const CSRect& word : line->Words) {
                if (column.Begin <= word.Left && word.Right <= column.End)
                    text = UniteIntervals(text, {word.Left, word.Right});
            }
            isLeft = isLeft && (text.IsEmpty() || text.Begin - column.Begin <= tolerance);
            isRight = isRight && (text.IsEmpty() || column.End - text.End <= tolerance);
        }
        return isLeft || isRight;
    }
};

// The table that lacks some of its columns.
bool isPoorReading(const CFoundBlock& block, const CFoundTableBlock& table) {
    // More than half of the old table must lie within the new one, so that a neighbour that is
    // merely touched stays.
    return block.GetType() == FBT_Table &&
        2 * IntersectRects(block.GetRect(), table.GetRect()).Area() > block.GetRect().Area() &&
        Kst::ClassCast<const CFoundTableBlock>(&block).GetVertSplitsCount() < table.GetVertSplitsCount();
}

}

bool AddTablesBelowCentredTitles(const Scrivo::IPageObjects& page, CFoundLayout& foundLayout) {
    const Kst::CArray<CWordRow> lines = FindWordLines(page.GetExtractedObjects()->GetWordFragments());
    CFoundBlocks tables;
    for (int i = 0; i < lines.Size(); i++) {
        CTitledRows rows(lines[i]);
        if (rows.GetColumnsCount() < 2)
            continue;
        const int maxGap = (MaxRowsGap * lines[i].Rect.Height()).Floor();
        int end = i + 1;
        // The white is measured from the line just above, so a table may be of any length, but
        // ends at the first wide gap: more than 25 below titles 20 high.
        for (; end < lines.Size() && lines[end].Rect.Top - lines[end - 1].Rect.Bottom <= maxGap; end++)
            rows.AddLine(lines[end]);
        const Kst::CPtr<CFoundBlock> table = rows.MakeTable();
        if (table == nullptr)
            continue;
        tables.Add(table);
        // Goes on behind the lines used; when no table was made, the next line gets its turn as
        // the titles.
        i = end - 1;
    }
    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    foundLayout.GetLeafBlocks(blocks);
    Kst::CArray<const CFoundBlock*> replaced;
    for (const Kst::CPtr<const CFoundBlock>& block : blocks) {
        if (std::ranges::any_of(tables, [&block](const Kst::CPtr<CFoundBlock>& table) {
                return isPoorReading(*block, Kst::ClassCast<const CFoundTableBlock>(table));
            }))
            replaced.Add(block.Ptr());
    }
    RemoveBlocks(replaced, foundLayout);
    TakeTablesFromTexts(tables, page, foundLayout);
    // Tells only whether table blocks were replaced, not whether tables were found in the texts.
    return !replaced.IsEmpty();
}

}
