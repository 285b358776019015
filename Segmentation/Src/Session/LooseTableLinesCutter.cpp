#include "Session/LooseTableLinesCutter.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutTranslator.h"
#include "FoundLayout/FoundTableBlock.h"
#include "Session/NewBlocks.h"
#include "Session/TextMeasures.h"
#include <algorithm>
#include <climits>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <LineFragment.h>
#include <Rational.h>
#include <RegionTools.h>

namespace Folian {

namespace {

constexpr int MaxLooseRows = 3;
constexpr int MinRestRows = 3;
const Kst::rational MinGapShare(5, 4); // of the widest gap between the other rows
// In letter heights of the table.
const Kst::rational MinGapAbove(2);
const Kst::rational MinGapBelow(5, 2);
const Kst::rational MaxWordSpace(3, 2);
const Kst::rational MaxIndent(3, 4);
const Kst::rational MaxSentenceHeight(9, 8); // a larger title above its rows is part of a table

using CLines = Kst::CArray<const CLineFragment*>;

// The text that stands side by side.
struct CTextRow {
    CSRect Rect;
    CLines Lines;
};

Kst::CArray<CTextRow> findRows(CLines lines) {
    lines.QuickSort([](const CLineFragment* a, const CLineFragment* b) {
        return a->GetRect().Top + a->GetRect().Bottom < b->GetRect().Top + b->GetRect().Bottom;
    });
    Kst::CArray<CTextRow> rows;
    for (const CLineFragment* line : lines) {
        const CSRect& rect = line->GetRect();
        if (rows.IsEmpty() || rect.Top + rect.Bottom >= 2 * rows.Last().Rect.Bottom)
            rows.Add({rect, {}});
        rows.Last().Rect.UnionRect(rect);
        rows.Last().Lines.Add(line);
    }
    return rows;
}

bool isOneText(const CTextRow& row, int maxSpace) {
    Kst::CFastArray<CSRect, 64> words;
    for (const CLineFragment* line : row.Lines) {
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

// Where the white is between the loose rows at the upper or lower end of the table and the others; empty without any.
CShortInterval findEndOfLooseRows(const CLineFragments& pageLines, const CSRect& table, bool areBelow) {
    const CLines lines = FindLines(pageLines, table);
    const int letterHeight = GetKernelHeight(lines);
    Kst::CArray<CTextRow> rows = findRows(lines);
    if (areBelow)
        std::reverse(rows.begin(), rows.end());
    const int maxSpace = (MaxWordSpace * letterHeight).Round();
    // Below a title, a table may go on.
    const auto isTextBeyond = [&](int count) {
        return !areBelow || std::all_of(rows.begin(), rows.begin() + count, [maxSpace](const CTextRow& row) {
            return isOneText(row, maxSpace);
        });
    };
    const int minGap = ((areBelow ? MinGapBelow : MinGapAbove) * letterHeight).Round();
    const int maxIndent = (MaxIndent * letterHeight).Round();
    int left = INT_MAX;
    int maxGap = 0;
    for (int i = rows.Size() - 1; i > 0; i--) {
        left = std::min<int>(left, rows[i].Rect.Left);
        const CTextRow& row = rows[i - 1];
        const CShortInterval gap = areBelow ? CShortInterval(rows[i].Rect.Bottom, row.Rect.Top)
                                            : CShortInterval(row.Rect.Bottom, rows[i].Rect.Top);
        const bool isTitle = !areBelow && GetKernelHeight(row.Lines) > MaxSentenceHeight * letterHeight;
        if (i <= MaxLooseRows && rows.Size() - i >= MinRestRows && gap.Length() >= MinGapShare * maxGap &&
            gap.Length() >= minGap && row.Rect.Left - left <= maxIndent && !isTitle && isOneText(row, maxSpace) &&
            isTextBeyond(i - 1))
            return gap;
        maxGap = std::max(maxGap, gap.Length());
    }
    return {};
}

// The cells that are left; null when the gap is not between rows.
Kst::CPtr<CFoundTableBlock> removeLooseRows(const CFoundTableBlock& table, const CShortInterval& gap, bool areBelow) {
    const Kst::CPtr<CFoundTableBlock> rest = new CFoundTableBlock(table.GetRect());
    table.CopyContentTo(*rest);
    for (int i = 0; i < rest->GetHorzSplitsCount(); i++) {
        const int position = rest->GetHorzSplitPosition(i);
        if (gap.Begin <= position && position <= gap.End)
            return rest->KeepRowsBetween(areBelow ? -1 : i, areBelow ? i : -1) ? rest : nullptr;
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
    for (const Kst::CPtr<CFoundBlock>& block : blocks) {
        if (block->GetType() != FBT_Table)
            continue;
        auto& table = Kst::ClassCast<CFoundTableBlock>(block);
        if (!table.GetHandwritingRegions().IsEmpty())
            continue;
        for (const bool areBelow : {false, true})
            isAnyCut |= cutLooseRows(table, areBelow);
    }
    if (isAnyCut)
        FitContainers(foundLayout);
    return isAnyCut;
}

bool CLooseTableLinesCutter::cutLooseRows(CFoundTableBlock& table, bool areBelow) const {
    const CSRect& rect = table.GetRect();
    const CShortInterval gap =
        findEndOfLooseRows(pageObjects->GetExtractedObjects()->GetLineFragments(), rect, areBelow);
    if (gap.IsEmpty())
        return false;
    const CSRect rowsRect = areBelow ? CSRect(rect.Left, rect.Top, rect.Right, gap.Begin + gap.Length() / 4)
                                     : CSRect(rect.Left, gap.End - gap.Length() / 4, rect.Right, rect.Bottom);
    const Kst::CPtr<CFoundTableBlock> oldTable =
        table.IsAnalysisDeferred ? session->AnalyzeTableForTranslator(table.GetRegion()) : nullptr;
    const Kst::CPtr<CFoundTableBlock> rest = removeLooseRows(oldTable != nullptr ? *oldTable : table, gap, areBelow);
    // The text may have hidden how the columns go on.
    const Kst::CPtr<CFoundTableBlock> newTable = session->AnalyzeTableForTranslator(CreateRegion(rowsRect).Ptr());
    const bool isNewBetter = newTable != nullptr && newTable->GetVertSplitsCount() > 0 &&
        (rest == nullptr || newTable->GetVertSplitsCount() == rest->GetVertSplitsCount());
    if (!isNewBetter && (rest == nullptr || rest->GetVertSplitsCount() == 0))
        return false;
    table.SetRect(rowsRect);
    table.IsAnalysisDeferred = true;
    if (!isNewBetter) {
        rest->IsAnalysisDeferred = false;
        rest->CopyContentTo(table);
    }
    return true;
}

}
