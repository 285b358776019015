#include "Session/Mending/TablesInText.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutTranslator.h"
#include "FoundLayout/FoundTableBlock.h"
#include "Session/Mending/TextMeasures.h"
#include "Session/Mending/WordRows.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <PageAreas.h>
#include <PageObjectsSource.h>
#include <Rational.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// In heights of the text on the tab
constexpr int MaxTabHeight = 3;
constexpr int MaxTabMargin = 2; // bars across the page or a menu have more
constexpr int MaxTitlesDistance = 4;
const Kst::rational MaxRowsGap(3, 2); // to that between the tab and the titles

// The text on a dark ground that holds nothing but a short line; else empty.
CSRect findTabText(const CSRect& ground, const CWordFragments& pageWords) {
    Kst::CArray<const CWordFragment*> words;
    pageWords.GetObjectsIntersectingRect(ground, words);
    CSRect text;
    int height = 0;
    for (const CWordFragment* word : words) {
        if (!word->IsInverted() || !IsReadText(*word))
            continue;
        text.UnionRect(word->GetRect());
        height = std::max(height, word->GetRect().Height());
    }
    const int margin = MaxTabMargin * height;
    return 2 * text.Height() <= 3 * height && ground.Height() <= MaxTabHeight * height &&
            text.Left - ground.Left <= margin && ground.Right - text.Right <= margin
        ? text
        : CSRect();
}

// What begins below the tab, up to text further left or far below; empty when the titles in the first line begin elsewhere.
CSRect findTextBelow(const CSRect& tab, const Kst::CArray<CWordRow>& lines) {
    const int height = tab.Height();
    CSRect text;
    int bottom = tab.Bottom;
    Kst::rational maxGap = MaxTitlesDistance * height;
    for (const CWordRow& line : lines) {
        if (line.Rect.Top < tab.Bottom)
            continue;
        const int indent = line.Rect.Left - tab.Left;
        if (line.Rect.Top - bottom > maxGap || 2 * indent < -height)
            break;
        if (text.IsEmpty() && 2 * indent > height)
            break;
        if (text.IsEmpty())
            maxGap = MaxRowsGap * (line.Rect.Top - bottom);
        text.UnionRect(line.Rect);
        bottom = text.Bottom;
    }
    return text;
}

// Several rows, the first of which has a title for each column.
bool hasTitles(const CFoundTableBlock& table) {
    if (table.GetHorzSplitsCount() == 0 || table.GetVertSplitsCount() == 0)
        return false;
    const auto count = std::count_if(table.GetCells().begin(), table.GetCells().end(),
        [](const auto& cell) { return cell->GetTopSplitIndex() == -1 && !cell->GetRect().IsEmpty(); });
    return count == table.GetVertSplitsCount() + 1;
}

bool hasWordOutside(const CSRect& rect, const CSRect& other, const CWordFragments& pageWords) {
    Kst::CArray<const CWordFragment*> words;
    pageWords.GetObjectsIntersectingRect(rect, words);
    return std::any_of(words.begin(), words.end(),
        [&](const CWordFragment* word) { return IsReadText(*word) && !DoRectsOverlap(word->GetRect(), other); });
}

// Whether nothing but text stands there, and tables that lack a part of the new one, which are added.
bool isFree(const CFoundTableBlock& table, const Kst::CArray<Kst::CPtr<const CFoundBlock>>& blocks,
    const CWordFragments& pageWords, Kst::CArray<const CFoundBlock*>& poorTables) {
    const CSRect& rect = table.GetRect();
    return std::all_of(blocks.begin(), blocks.end(), [&](const Kst::CPtr<const CFoundBlock>& block) {
        if (block->GetType() == FBT_Text || !block->GetRegion()->IntersectsRect(rect))
            return true;
        if (block->GetType() != FBT_Table || hasWordOutside(block->GetRect(), rect, pageWords) ||
            (!hasWordOutside(rect, block->GetRect(), pageWords) &&
                Kst::ClassCast<const CFoundTableBlock>(block).GetVertSplitsCount() >= table.GetVertSplitsCount()))
            return false;
        poorTables.Add(block.Ptr());
        return true;
    });
}

}

void AddTablesBelowTabs(
    const Scrivo::IPageObjects& page, IFoundLayoutTranslatorSession& session, CFoundLayout& foundLayout) {
    const CWordFragments& pageWords = page.GetExtractedObjects()->GetWordFragments();
    const Kst::CArray<CWordRow> lines = FindWordLines(pageWords);
    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    foundLayout.GetLeafBlocks(blocks);
    CFoundBlocks tables;
    Kst::CArray<const CFoundBlock*> replaced;
    for (const CInvertedZone* ground : page.GetExtractedObjects()->GetInvertedZones()) {
        const CSRect tab = findTabText(ground->GetRect(), pageWords);
        const CSRect rect = tab.IsEmpty() ? tab : findTextBelow(tab, lines);
        const Kst::CPtr<CFoundTableBlock> table = rect.Right <= ground->GetRect().Right
            ? nullptr
            : session.AnalyzeTableForTranslator(CreateRegion(rect).Ptr());
        Kst::CArray<const CFoundBlock*> poorTables;
        if (table == nullptr || !hasTitles(*table) || !isFree(*table, blocks, pageWords, poorTables))
            continue;
        // A tab may hang in the table of the one above it.
        if (std::any_of(tables.begin(), tables.end(),
                [&](const auto& other) { return DoRectsOverlap(other->GetRect(), table->GetRect()); }))
            continue;
        tables.Add(table.Ptr());
        replaced.Append(poorTables);
    }
    RemoveBlocks(replaced, foundLayout);
    TakeTablesFromTexts(tables, page, foundLayout);
}

}
