#include "Session/Mending/TablesInText.h"

#include "FoundLayout/FoundLayout.h"
#include "Session/Mending/WordRows.h"
#include <algorithm>
#include <climits>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <Rational.h>
#include <RectTools.h>

namespace Folian {

namespace {

constexpr int MaxKindWords = 3;
// In heights of the first row
const Kst::rational MaxRowsGap(5, 4);
const Kst::rational MaxNamesGap(4, 5); // behind a kind
const Kst::rational MinKindWidth(3, 2); // bullets and numbers are narrower
const Kst::rational MinKindsDifference(1, 2); // between the beginnings of the kinds
constexpr int MinIndent = 1; // behind the title
const Kst::rational MinTitleHeight(6, 5);
constexpr int MinColumnsGap = 2; // behind the names

// Rows with white above and below, seen as kinds with names.
struct CKindsWithNames {
    Kst::CArray<CWordRow> Rows;
    int NamesLeft;
    CShortInterval KindsLeft; // of the longest and the shortest kind
    int KindsRight;
};

int getTolerance(const CWordRow& row) {
    return std::max(row.Rect.Height() / 6, 2);
}

// Titles are larger than the rows below them.
bool areRowsClose(const CSRect& a, const CSRect& b) {
    return b.Top - a.Bottom <= MaxRowsGap * std::min(a.Height(), b.Height());
}

// False if a row has no name there.
bool findKinds(CKindsWithNames& found) {
    const int height = found.Rows.First().Rect.Height();
    found.KindsLeft = {SHRT_MAX, SHRT_MIN};
    found.KindsRight = SHRT_MIN;
    for (const CWordRow& row : found.Rows) {
        int name = 0;
        while (name < row.Words.Size() && row.Words[name].Left < found.NamesLeft - getTolerance(row))
            name++;
        if (name > MaxKindWords || name == row.Words.Size() ||
            row.Words[name].Left > found.NamesLeft + getTolerance(row))
            return false;
        if (name == 0)
            continue;
        if (name > 1 && 2 * row.Words.First().Width() < row.Rect.Height()) // the bullet before a number
            return false;
        const int right = row.Words[name - 1].Right;
        if (right >= found.NamesLeft || found.NamesLeft - right > MaxNamesGap * height)
            return false;
        found.KindsLeft.Begin = std::min(found.KindsLeft.Begin, row.Rect.Left);
        found.KindsLeft.End = std::max(found.KindsLeft.End, row.Rect.Left);
        found.KindsRight = std::max(found.KindsRight, right);
    }
    return found.KindsRight != SHRT_MIN && found.NamesLeft - found.KindsLeft.End >= MinKindWidth * height;
}

// Also small signs stand in the line whose height they share.
Kst::CArray<CWordRow> findLines(const CWordFragments& words) {
    Kst::CArray<CWordRow> lines;
    for (const CWordRow& line : FindWordLines(words)) {
        if (!lines.IsEmpty() &&
            2 * GetCommonHeight(lines.Last().Rect, line.Rect) >=
                std::min(lines.Last().Rect.Height(), line.Rect.Height()))
            lines.Last().Add(line);
        else
            lines.Add(line);
    }
    for (CWordRow& line : lines)
        line.Words.QuickSort([](const CSRect& a, const CSRect& b) { return a.Left < b.Left; });
    return lines;
}

// All ways to see the rows below titles so.
Kst::CArray<CKindsWithNames> findCandidates(const Kst::CArray<CWordRow>& lines) {
    Kst::CArray<CKindsWithNames> candidates;
    for (int first = 1, end; first < lines.Size(); first = end) {
        const int height = lines[first].Rect.Height();
        Kst::CArray<CWordRow> rows;
        int left = SHRT_MIN; // of the row that stands in most
        for (end = first; end < lines.Size() && (end == first || areRowsClose(lines[end - 1].Rect, lines[end].Rect));
             end++) {
            rows.Add(lines[end]);
            left = std::max<int>(left, lines[end].Rect.Left);
        }
        const CSRect& title = lines[first - 1].Rect;
        if (left - title.Left < MinIndent * height || title.Height() < MinTitleHeight * height)
            continue;
        Kst::CArray<int> positions;
        for (const CWordRow& row : rows) {
            for (int i = 1; i <= std::min(MaxKindWords, row.Words.Size() - 1); i++) {
                const int position = row.Words[i].Left;
                if (std::ranges::any_of(
                        positions, [&](int other) { return std::abs(other - position) <= getTolerance(row); }))
                    continue;
                positions.Add(position);
                CKindsWithNames candidate = {rows, position, {}, 0};
                if (findKinds(candidate))
                    candidates.Add(candidate);
            }
        }
    }
    return candidates;
}

// Whether the names of both begin at one place, but not all kinds.
bool areAlike(const CKindsWithNames& a, const CKindsWithNames& b) {
    const int begin = std::min(a.KindsLeft.Begin, b.KindsLeft.Begin);
    const int end = std::max(a.KindsLeft.End, b.KindsLeft.End);
    return a.Rows.First().Rect.Top != b.Rows.First().Rect.Top &&
        std::abs(a.NamesLeft - b.NamesLeft) <= getTolerance(a.Rows.First()) &&
        end - begin >= MinKindsDifference * a.Rows.First().Rect.Height();
}

// Behind the kinds, and where all rows have much white behind the names.
Kst::CArray<CShortInterval> findColumnGaps(const CKindsWithNames& table) {
    Kst::CArray<CSRect> words;
    for (const CWordRow& row : table.Rows)
        words.Append(row.Words);
    words.QuickSort([](const CSRect& a, const CSRect& b) { return a.Left < b.Left; });
    Kst::CArray<CShortInterval> gaps;
    gaps.Add({table.KindsRight, table.NamesLeft});
    int right = SHRT_MAX;
    for (const CSRect& word : words) {
        if (word.Right <= table.KindsRight)
            continue;
        if (word.Left - right >= MinColumnsGap * table.Rows.First().Rect.Height())
            gaps.Add({right, word.Left});
        right = right == SHRT_MAX ? word.Right : std::max<int>(right, word.Right);
    }
    return gaps;
}

}

void AddKindsWithNames(const Scrivo::IPageObjects& page, CFoundLayout& foundLayout) {
    const Kst::CArray<CKindsWithNames> candidates =
        findCandidates(findLines(page.GetExtractedObjects()->GetWordFragments()));
    CFoundBlocks tables;
    int bottom = SHRT_MIN; // of the last table
    for (const CKindsWithNames& candidate : candidates) {
        if (candidate.Rows.Size() < 2 || candidate.Rows.First().Rect.Top < bottom ||
            std::ranges::none_of(candidates, [&](const CKindsWithNames& other) { return areAlike(candidate, other); }))
            continue;
        tables.Add(MakeTableOfWords(candidate.Rows, findColumnGaps(candidate)));
        bottom = candidate.Rows.Last().Rect.Bottom;
    }
    TakeTablesFromTexts(tables, page, foundLayout);
}

}
