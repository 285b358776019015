#include "Session/Mending/TablesInText.h"

#include "FoundLayout/FoundLayout.h"
#include "Session/Mending/TextMeasures.h"
#include "Session/Mending/WordRows.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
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
constexpr int MaxTabsGap = 4;
constexpr int MaxTitlesDistance = 4;
const Kst::rational MaxRowsGap(3, 2); // to that between the tab and the titles

// The text on a dark ground that holds nothing but a short line; else empty.
CSRect findTabText(const CSRect& ground, const CWordFragments& pageWords) {
    auto words = pageWords.FindInRect(ground);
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

// The tabs beside each other, with the chosen one before them, which is light. Where the letters reach to the edge of the
// ground, nothing but their light print is known.
Kst::CArray<CSRect> findTabs(const IExtractedObjects& objects, const Kst::CArray<CWordRow>& lines) {
    const CWordFragments& pageWords = objects.GetWordFragments();
    Kst::CArray<CSRect> texts;
    for (const CInvertedZone* ground : objects.GetInvertedZones()) {
        const CSRect text = findTabText(ground->GetRect(), pageWords);
        if (!text.IsEmpty())
            texts.Add(text);
    }
    for (const CWordFragment* word : pageWords) {
        if (word->IsInverted() && IsReadText(*word) && !word->IsVertical() &&
            !objects.GetInvertedZones().GetMap().HasAreaInRect(
                word->GetRect(), [](const CRectangularArea&) { return true; }))
            texts.Add(word->GetRect());
    }
    Kst::CArray<CSRect> tabs;
    const auto isBeside = [](const CSRect& left, const CSRect& right) {
        return left.Right <= right.Left && right.Left - left.Right <= MaxTabsGap * right.Height() &&
            2 * GetCommonHeight(left, right) > right.Height();
    };
    texts.QuickSort([](const CSRect& a, const CSRect& b) { return a.Left < b.Left; });
    for (const CSRect& text : texts) {
        const auto tab = std::ranges::find_if(tabs, [&](const CSRect& other) { return isBeside(other, text); });
        if (tab == tabs.end())
            tabs.Add(text);
        else
            tab->UnionRect(text);
    }
    for (CSRect& tab : tabs) {
        const auto chosen = std::ranges::find_if(lines, [&](const CWordRow& line) { return isBeside(line.Rect, tab); });
        if (chosen != lines.end())
            tab.Left = chosen->Rect.Left;
    }
    return tabs;
}

// The lines that begin below the tab, up to the next one there, text further left or far below. None when the titles in the
// first one begin elsewhere.
Kst::CArray<CWordRow> findLinesBelow(
    const CSRect& tab, const Kst::CArray<CSRect>& tabs, const Kst::CArray<CWordRow>& pageLines) {
    const int height = tab.Height();
    const auto isBelowNextTab = [&](const CWordRow& line) {
        return std::ranges::any_of(tabs, [&](const CSRect& next) {
            return tab.Bottom <= next.Top && next.Top < line.Rect.Top && std::abs(next.Left - tab.Left) <= height;
        });
    };
    Kst::CArray<CWordRow> lines;
    int bottom = tab.Bottom;
    Kst::rational maxGap = MaxTitlesDistance * height;
    for (const CWordRow& line : pageLines) {
        if (line.Rect.Top < tab.Bottom)
            continue;
        if (line.Rect.Top - bottom > maxGap || isBelowNextTab(line))
            break;
        if (lines.IsEmpty())
            maxGap = MaxRowsGap * std::max(line.Rect.Top - bottom, height);
        const int indent = line.Rect.Left - (lines.IsEmpty() ? tab.Left : lines.First().Rect.Left);
        if (lines.IsEmpty() ? std::abs(indent) > height : 2 * indent < -height)
            break;
        lines.Add(line);
        bottom = std::max<int>(bottom, line.Rect.Bottom);
    }
    return lines;
}

// The white between the words, from left to right.
Kst::CArray<CShortInterval> findGaps(const Kst::CArray<CWordRow>& rows, int minGap) {
    Kst::CArray<CShortInterval> words;
    for (const CWordRow& row : rows) {
        for (const CSRect& word : row.Words)
            words.Add({word.Left, word.Right});
    }
    MergeIntervals(words, 0);
    Kst::CArray<CShortInterval> gaps;
    for (int i = 1; i < words.Size(); i++) {
        if (words[i].Begin - words[i - 1].End >= minGap)
            gaps.Add({words[i - 1].End, words[i].Begin});
    }
    return gaps;
}

// Rows stand farther apart than lines, or each begins in the first column.
Kst::CArray<CWordRow> joinLines(const Kst::CArray<CWordRow>& lines, int height) {
    const auto isParted = [&](int i) { return lines[i].Rect.Top - lines[i - 1].Rect.Bottom >= height; };
    bool areParted = false;
    for (int i = 1; i < lines.Size(); i++)
        areParted |= isParted(i);
    Kst::CArray<CWordRow> rows;
    for (int i = 0; i < lines.Size(); i++) {
        const bool isFirst = i == 0 || (areParted ? isParted(i) : lines[i].Rect.Left - lines[0].Rect.Left <= height);
        if (isFirst)
            rows.Add(lines[i]);
        else
            rows.Last().Add(lines[i]);
    }
    return rows;
}

// A column below each title. Null when a text reaches below two titles.
Kst::CPtr<CFoundBlock> makeTable(const Kst::CArray<CWordRow>& lines, int height) {
    const Kst::CArray<CWordRow> rows = joinLines(lines, height);
    if (rows.Size() < 2)
        return nullptr;
    const Kst::CArray<CShortInterval> titleGaps = findGaps({rows.First()}, height);
    const Kst::CArray<CShortInterval> gaps = findGaps(rows, height / 2);
    Kst::CArray<CShortInterval> columnGaps;
    for (int i = 0; i < titleGaps.Size(); i++) {
        const int titleLeft = i == 0 ? rows.First().Rect.Left : titleGaps[i - 1].End;
        const int nextRight = i + 1 == titleGaps.Size() ? rows.First().Rect.Right : titleGaps[i + 1].Begin;
        const int begin = (titleLeft + titleGaps[i].Begin) / 2;
        const int end = (titleGaps[i].End + nextRight) / 2;
        CShortInterval widest;
        for (const CShortInterval& gap : gaps) {
            if (gap.Begin >= begin && gap.End <= end && gap.Length() > widest.Length())
                widest = gap;
        }
        if (widest.IsEmpty())
            return nullptr;
        columnGaps.Add(widest);
    }
    return columnGaps.IsEmpty() ? nullptr : MakeTableOfWords(rows, columnGaps);
}

// Where titles on dark ground stand beside the text, it belongs to several columns of the page.
bool hasLightWord(const CSRect& rect, const CWordFragments& pageWords) {
    auto words = pageWords.FindInRect(rect);
    return std::ranges::any_of(words, [](const CWordFragment* word) { return word->IsInverted(); });
}

bool hasWordOutside(const CSRect& rect, const CSRect& other, const CWordFragments& pageWords) {
    auto words = pageWords.FindInRect(rect);
    return std::ranges::any_of(
        words, [&](const CWordFragment* word) { return IsReadText(*word) && !DoRectsOverlap(word->GetRect(), other); });
}

// Whether nothing but text stands there, and tables without further words, which are added.
bool isFree(const CSRect& rect, const Kst::CArray<Kst::CPtr<const CFoundBlock>>& blocks,
    const CWordFragments& pageWords, Kst::CArray<const CFoundBlock*>& poorTables) {
    return std::ranges::all_of(blocks, [&](const Kst::CPtr<const CFoundBlock>& block) {
        if (block->GetType() == FBT_Text || !block->GetRegion()->IntersectsRect(rect))
            return true;
        if (block->GetType() != FBT_Table || hasWordOutside(block->GetRect(), rect, pageWords))
            return false;
        poorTables.Add(block.Ptr());
        return true;
    });
}

}

void AddTablesBelowTabs(const Scrivo::IPageObjects& page, CFoundLayout& foundLayout) {
    const CWordFragments& pageWords = page.GetExtractedObjects()->GetWordFragments();
    const Kst::CArray<CWordRow> lines = FindWordLines(pageWords);
    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    foundLayout.GetLeafBlocks(blocks);
    CFoundBlocks tables;
    Kst::CArray<const CFoundBlock*> replaced;
    const Kst::CArray<CSRect> tabs = findTabs(*page.GetExtractedObjects(), lines);
    for (const CSRect& tab : tabs) {
        const Kst::CPtr<CFoundBlock> table = makeTable(findLinesBelow(tab, tabs, lines), tab.Height());
        Kst::CArray<const CFoundBlock*> poorTables;
        if (table == nullptr || table->GetRect().Right <= tab.Right || hasLightWord(table->GetRect(), pageWords) ||
            !isFree(table->GetRect(), blocks, pageWords, poorTables))
            continue;
        // A tab may hang in the table of the one above it.
        if (std::ranges::any_of(tables, [&](const Kst::CPtr<CFoundBlock>& other) {
                return DoRectsOverlap(other->GetRect(), table->GetRect());
            }))
            continue;
        tables.Add(table);
        replaced.Append(poorTables);
    }
    RemoveBlocks(replaced, foundLayout);
    TakeTablesFromTexts(tables, page, foundLayout);
}

}
