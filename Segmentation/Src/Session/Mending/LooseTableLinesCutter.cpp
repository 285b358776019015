#include "Session/Mending/LooseTableLinesCutter.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutTranslator.h"
#include "FoundLayout/FoundTableBlock.h"
#include "Session/Mending/NewBlocks.h"
#include "Session/Mending/TextMeasures.h"
#include <algorithm>
#include <climits>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <ItemRows.h>
#include <LineFragment.h>
#include <Rational.h>
#include <RegionTools.h>
#include <Separators.h>

namespace Folian {

namespace {

constexpr int MaxLooseRows = 3;
constexpr int MinRestRows = 3;
constexpr int MinRowsBeyond = 2;
constexpr int Margin = 2;
const Kst::rational MinGapShare(5, 4); // of the widest gap between the other rows
// In letter heights of the table.
const Kst::rational MinGapAbove(2);
const Kst::rational MinGapBelow(5, 2);
const Kst::rational MaxWordSpace(3, 2);
const Kst::rational MaxIndent(3, 4);
// A larger title above a rule is part of a table, as is one in the first row close above indented ones.
const Kst::rational MaxSentenceHeight(9, 8);
const Kst::rational MinRowsIndent(1, 2);
constexpr int MaxTitleGap = 4;

using CLines = Kst::CArray<const CLineFragment*>;

using CTextRow = CItemRow<const CLineFragment*>;

bool isOneText(const CTextRow& row, int maxSpace) {
    Kst::CFastArray<CSRect, 64> words;
    for (const CLineFragment* line : row.Items) {
        for (const Kst::CPtr<CWordFragment>& word : line->GetWordFragments())
            words.Add(word->GetRect());
    }
    words.QuickSort([](const CSRect& a, const CSRect& b) { return a.Left < b.Left; });
    for (int i = 1; i < words.Size(); i++) {
        if (words[i].Left - words[i - 1].Right > maxSpace)
            return false;
    }
    return !words.IsEmpty();
}

// Whether the first row alone is light text on dark ground, but for a link that stands out. The titles of columns may be,
// but no last row.
bool isBar(const Kst::CArray<CTextRow>& rows) {
    const auto isDark = [](const CLineFragment* line) { return line->IsInverted(); };
    const CLines& bar = rows.First().Items;
    return rows.Size() > MinRestRows && 3 * std::ranges::count_if(bar, isDark) >= 2 * bar.Size() &&
        std::none_of(
            rows.begin() + 1, rows.end(), [&](const CTextRow& row) { return std::ranges::any_of(row.Items, isDark); });
}

bool hasRule(const CBlackSeparators& pageRules, const CSRect& rect) {
    auto rules = pageRules.FindInRect(rect);
    return !rules.IsEmpty();
}

// Whether the only rule of the table stands in the gap and begins before all rows: it ends the page's text, and its foot
// follows.
bool isFootRule(const CBlackSeparators& pageRules, const CSRect& table, const CShortInterval& gap, int left) {
    auto rules = pageRules.FindInRect(table);
    return rules.Size() == 1 && rules.First()->GetRect().Left < left &&
        4 * rules.First()->GetRect().Width() >= 3 * table.Width() && gap.Begin <= rules.First()->GetRect().Top &&
        rules.First()->GetRect().Bottom <= gap.End;
}

// The white between a text that stands alone in its row and the rows of the table.
struct CLooseText {
    CShortInterval Gap; // empty when there is no such text
    CSRect RowsBeyond; // of the next table, when the text is its title
};

CLooseText findLooseText(const IExtractedObjects& objects, const CSRect& table, bool isBelow) {
    const CLines lines = FindLines(objects.GetLineFragments(), table);
    const int letterHeight = GetKernelHeight(lines);
    Kst::CArray<CTextRow> rows =
        FindItemRows(lines, [](const CLineFragment* line) -> const CSRect& { return line->GetRect(); });
    if (isBelow)
        std::reverse(rows.begin(), rows.end());
    Kst::CArray<CShortInterval> gaps; // before each row but the first
    for (int i = 1; i < rows.Size(); i++)
        gaps.Add(isBelow ? CShortInterval(rows[i].Rect.Bottom, rows[i - 1].Rect.Top)
                         : CShortInterval(rows[i - 1].Rect.Bottom, rows[i].Rect.Top));
    if (isBelow && isBar(rows))
        return {gaps.First(), {}};
    const auto findMaxGap = [&gaps](int from, int to) {
        int maxGap = 0;
        for (int i = from; i < to; i++)
            maxGap = std::max(maxGap, gaps[i].Length());
        return maxGap;
    };
    const int maxSpace = (MaxWordSpace * letterHeight).Round();
    const auto isText = [maxSpace](const CTextRow& row) { return isOneText(row, maxSpace); };
    const int minGap = ((isBelow ? MinGapBelow : MinGapAbove) * letterHeight).Round();
    const int minIndent = (MinRowsIndent * letterHeight).Round();
    const int maxIndent = (MaxIndent * letterHeight).Round();

    int left = INT_MAX;
    for (int i = rows.Size() - 2; i >= 0; i--) {
        left = std::min<int>(left, rows[i + 1].Rect.Left);
        const CTextRow& row = rows[i];
        const int gap = gaps[i].Length();
        const bool isTitleOfTable = !isBelow && GetKernelHeight(row.Items) > MaxSentenceHeight * letterHeight &&
            ((i == 0 && left - row.Rect.Left >= minIndent && gap < MaxTitleGap * letterHeight) ||
                hasRule(objects.GetHorzBlackSeparators(), {table.Left, gaps[i].Begin, table.Right, gaps[i].End}));
        if (rows.Size() - i <= MinRestRows || gap < minGap || gap < MinGapShare * findMaxGap(i + 1, gaps.Size()))
            continue;
        if (isBelow && i < MaxLooseRows && isFootRule(objects.GetHorzBlackSeparators(), table, gaps[i], left))
            return {gaps[i], {}};
        if (row.Rect.Left - left > maxIndent || isTitleOfTable || !isText(row))
            continue;
        if (i < MaxLooseRows && (!isBelow || std::all_of(rows.begin(), rows.begin() + i, isText)))
            return {gaps[i], {}};
        const bool isLetter = row.Rect.Width() < 2 * row.Rect.Height(); // of an index, which goes on
        if (!isBelow || isLetter || i < MinRowsBeyond || gap < MinGapShare * findMaxGap(0, i))
            continue;
        CSRect beyond;
        for (int j = 0; j < i; j++)
            beyond.UnionRect(rows[j].Rect);
        return {gaps[i], {table.Left, beyond.Top - Margin, table.Right, table.Bottom}};
    }
    return {};
}

// The cells that are left; null when the gap is not between rows.
Kst::CPtr<CFoundTableBlock> removeLooseRows(const CFoundTableBlock& table, const CShortInterval& gap, bool isBelow) {
    const Kst::CPtr<CFoundTableBlock> rest = new CFoundTableBlock(table.GetRect());
    table.CopyContentTo(*rest);
    for (int i = 0; i < rest->GetHorzSplitsCount(); i++) {
        const int position = rest->GetHorzSplitPosition(i);
        if (gap.Begin <= position && position <= gap.End)
            return rest->KeepRowsBetween(isBelow ? -1 : i, isBelow ? i : -1) ? rest : nullptr;
    }
    return nullptr;
}

}

CLooseTableLinesCutter::CLooseTableLinesCutter(
    Scrivo::IPageObjects* pageObjects, IFoundLayoutTranslatorSession* session)
    : pageObjects(pageObjects), session(session) {
}

bool CLooseTableLinesCutter::Cut(CFoundLayout& foundLayout) const {
    CFoundBlocks blocks;
    foundLayout.GetLeafBlocksForChange(blocks);
    bool isAnyCut = false;
    CFoundBlocks newTables;
    for (const Kst::CPtr<CFoundBlock>& block : blocks) {
        if (block->GetType() != FBT_Table)
            continue;
        auto& table = Kst::ClassCast<CFoundTableBlock>(block);
        if (!table.GetHandwritingRegions().IsEmpty())
            continue;
        for (const bool isBelow : {false, true})
            isAnyCut |= cutLooseText(table, isBelow, newTables);
    }
    if (isAnyCut)
        FitContainers(foundLayout);
    PlaceNewBlocks(newTables, foundLayout);
    return isAnyCut;
}

bool CLooseTableLinesCutter::cutLooseText(CFoundTableBlock& table, bool isBelow, CFoundBlocks& newTables) const {
    const CSRect& rect = table.GetRect();
    const CLooseText text = findLooseText(*pageObjects->GetExtractedObjects(), rect, isBelow);
    const CShortInterval& gap = text.Gap;
    if (gap.IsEmpty())
        return false;
    if (!text.RowsBeyond.IsEmpty()) {
        const Kst::CPtr<CFoundTableBlock> next =
            session->AnalyzeTableForTranslator(CreateRegion(text.RowsBeyond).Ptr());
        if (next == nullptr || next->GetVertSplitsCount() == 0)
            return false;
    }
    const CSRect rowsRect = isBelow ? CSRect(rect.Left, rect.Top, rect.Right, gap.Begin + gap.Length() / 4)
                                    : CSRect(rect.Left, gap.End - gap.Length() / 4, rect.Right, rect.Bottom);
    const Kst::CPtr<CFoundTableBlock> rest = removeLooseRows(*FindTableCells(table, *session), gap, isBelow);
    // The text may have hidden how the columns go on.
    const Kst::CPtr<CFoundTableBlock> newTable = session->AnalyzeTableForTranslator(CreateRegion(rowsRect).Ptr());
    const bool isNewBetter = newTable != nullptr && newTable->GetVertSplitsCount() > 0 &&
        (rest == nullptr || newTable->GetVertSplitsCount() == rest->GetVertSplitsCount());
    if (!isNewBetter && (rest == nullptr || rest->GetVertSplitsCount() == 0))
        return false;
    if (!text.RowsBeyond.IsEmpty()) {
        const Kst::CPtr<CFoundTableBlock> next = new CFoundTableBlock(text.RowsBeyond);
        next->IsAnalysisDeferred = true;
        newTables.Add(next.Ptr());
    }
    table.SetRect(rowsRect);
    table.IsAnalysisDeferred = true;
    if (!isNewBetter) {
        rest->IsAnalysisDeferred = false;
        rest->CopyContentTo(table);
    }
    return true;
}

}
