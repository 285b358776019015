/*
 * Cuts captions off the top of tables. The lines of a table are put in order from the top, and
 * three tests are tried in turn for the number of lines to leave out: tabs on dark ground, a line
 * far to the left, a numbered text. The last one needs the recognizer and is asked only when the
 * measures of the lines have told nothing. Cut then drops the rows above the split next to the
 * remaining lines, shrinks the table and has its cells found anew later.
 */
#include "Session/Mending/TableCaptionsCutter.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutTranslator.h"
#include "FoundLayout/FoundTableBlock.h"
#include "Session/Mending/NewBlocks.h"
#include "Session/Mending/RecognizedTextTools.h"
#include "Session/Mending/TextMeasures.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <LineFragment.h>
#include <PageAreas.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <Separators.h>
#include <TextOrientation.h>
#include <Unicode.h>

namespace Folian {

namespace {

constexpr int MinOutdent = 2; // in heights of the caption
constexpr int MaxTabsGap = 3; // in heights of their text
constexpr int MinRestBesideTabs = 4;
const Kst::rational MinTitleHeight(5, 4); // letter heights of the table; it belongs to what follows
constexpr int MinLinesCount = 3; // below
constexpr int MinNamesCount = 2; // below a longer one
constexpr int MinNumberedWords = 3;
constexpr int Margin = 2;

using CLines = Kst::CArray<const CLineFragment*>;

// The other functions rely on this order: the first line is the topmost, and a count of lines
// parts the caption from the rows.
CLines findLinesFromTop(const CLineFragments& pageLines, const CSRect& rect) {
    CLines lines = FindLines(pageLines, rect);
    std::stable_sort(lines.begin(), lines.end(),
        [](const CLineFragment* a, const CLineFragment* b) { return a->GetRect().Top < b->GetRect().Top; });
    return lines;
}

CSRect uniteFrom(const CLines& lines, int first) {
    CSRect rect = lines[first]->GetRect();
    for (int i = first + 1; i < lines.Size(); i++)
        rect.UnionRect(lines[i]->GetRect());
    return rect;
}

// Line stands below line.
bool isOneColumn(const CLines& lines, int count) {
    for (int i = 1; i < count; i++) {
        if (lines[i]->GetRect().Top < lines[i - 1]->GetRect().Bottom)
            return false;
    }
    return true;
}

// The place of texts that stand close together in one row, or empty.
CSRect uniteTabs(CLines tabs, int maxGap) {
    // The list is a copy, so sorting it by the left ends leaves the caller's order alone. Each tab
    // is measured from the right end of all before it; one gap that is too wide makes the result
    // empty.
    tabs.QuickSort(
        [](const CLineFragment* a, const CLineFragment* b) { return a->GetRect().Left < b->GetRect().Left; });
    CSRect rect = tabs.First()->GetRect();
    for (const CLineFragment* tab : tabs) {
        if (tab->GetRect().Left - rect.Right > maxGap)
            return {};
        rect.UnionRect(tab->GetRect());
    }
    return rect;
}

// The number of lines down to the tabs, or 0.
int countLinesOfTabs(const CLines& lines, const CInvertedZones& zones) {
    const auto isInverted = [](const CLineFragment* line) { return line->IsInverted(); };
    const CLineFragment* const* const darkTab = std::ranges::find_if(lines, isInverted);
    if (darkTab == lines.end())
        return 0;
    const CSRect& darkRect = (*darkTab)->GetRect();
    int count = 0;
    // Needs no bound: it stops at the dark tab at the latest, which does not end above its own
    // top.
    while (lines[count]->GetRect().Bottom <= darkRect.Top)
        count++;
    if (!isOneColumn(lines, count))
        return 0;
    CLines tabs;
    // Lines that begin above the middle of the dark tab stand in its row. For a tab from 100 to
    // 120 these are the ones with a top below 110 in value, light tabs included.
    for (; count < lines.Size() && lines[count]->GetRect().Top < (darkRect.Top + darkRect.Bottom) / 2; count++)
        tabs.Add(lines[count]);
    CSRect tabsRect = uniteTabs(tabs, MaxTabsGap * darkRect.Height());
    // Another inverted line farther down means that the table uses dark ground for its own rows,
    // so the first is no sign of a caption.
    if (tabsRect.IsEmpty() || lines.Size() - count < MinLinesCount ||
        std::any_of(lines.begin() + count, lines.end(), isInverted))
        return 0;
    // The dark ground reaches beyond the letters, and its end, not theirs, tells how far the tabs
    // go.
    auto grounds = zones.FindInRect(tabsRect);
    for (const CInvertedZone* ground : grounds)
        tabsRect.UnionRect(ground->GetRect());
    // A dark row about as wide as the table holds the titles of its columns and stays. With a tab
    // 20 high and tabs that end at 300, the rows must reach 380 at least.
    return uniteFrom(lines, count).Right - tabsRect.Right >= MinRestBesideTabs * darkRect.Height() ? count : 0;
}

// Whether the line has a space with these ends, and perhaps others.
bool hasSpace(const CLineFragment& line, int begin, int end) {
    const Kst::CArray<Kst::CPtr<CWordFragment>>& words = line.GetWordFragments();
    return std::ranges::any_of(
               words, [begin](const auto& word) { return std::abs(word->GetRight() - begin) <= Margin; }) &&
        std::ranges::any_of(words, [end](const auto& word) { return std::abs(word->GetLeft() - end) <= Margin; });
}

// Whether a space of the first line stands above one in each other that reaches over it: there ends a longer name, and
// its text begins.
bool isRowOfNames(const CLines& lines) {
    const Kst::CArray<Kst::CPtr<CWordFragment>>& words = lines.First()->GetWordFragments();
    for (int i = 1; i < words.Size(); i++) {
        const int begin = words[i - 1]->GetRight();
        const int end = words[i]->GetLeft();
        int namesCount = 0;
        int othersCount = 0;
        for (const CLineFragment* line : lines) {
            // A line that runs across the space without a break there counts against it; one that
            // lies wholly to a side of it does not matter.
            if (hasSpace(*line, begin, end))
                namesCount++;
            else
                othersCount += line->GetLeft() < end && line->GetRight() > begin;
        }
        // The first line is counted too, so more than two means that at least two lines below
        // share its space.
        if (othersCount == 0 && namesCount > MinNamesCount)
            return true;
    }
    return false;
}

// The lines of the first text, which stands alone above the rows; 0 when other text stands beside it.
int countLinesOfText(const CLines& lines) {
    int count = 1;
    while (count < lines.Size()) {
        const CSRect& last = lines[count - 1]->GetRect();
        const CSRect& next = lines[count]->GetRect();
        if (next.Top < last.Bottom - last.Height() / 4)
            return count - 1;
        if (std::abs(next.Left - last.Left) > last.Height() / 4 || next.Top - last.Bottom > last.Height() / 2)
            break;
        count++;
    }
    return count;
}

// Whether the first line is a caption far to the left of the others.
bool isOutdented(const CLines& lines, const CBlackSeparators& pageRules) {
    const CSRect& caption = lines.First()->GetRect();
    const CSRect rows = uniteFrom(lines, 1);
    // The rows are taken together, so a single one that begins near the left end of the caption is
    // enough to refuse. A caption 20 high needs all of them to begin 40 or more to its right.
    if (rows.Top < caption.Bottom || rows.Left - caption.Left < MinOutdent * caption.Height() ||
        lines.First()->GetKernelHeight() >= MinTitleHeight * GetKernelHeight(lines) || isRowOfNames(lines))
        return false;
    // A rule between the caption and the rows, or up to one caption height above it, shows that
    // the line belongs to the table.
    auto rules = pageRules.FindInRect(CSRect(caption.Left, caption.Top - caption.Height(), rows.Right, rows.Top));
    return rules.IsEmpty();
}

// The split between the caption and the rows, or -1.
int findSplitAbove(const CFoundTableBlock& table, const CSRect& rows) {
    for (int i = table.GetHorzSplitsCount() - 1; i >= 0; i--) {
        if (table.GetHorzSplitPosition(i) <= rows.Top + Margin)
            return i;
    }
    return -1;
}

// Dots and hyphens may follow the first digit, so "3.1" and "2-4" pass and ".5" does not. A length
// of zero or less gives false, which keeps isNumbered from looking for the last sign of an empty
// word.
bool isNumber(const Kst::CUnicodeString& text, int length) {
    for (int i = 0; i < length; i++) {
        if (!Charvo::LettersSets::DecimalNumerals.Has(text[i]) && (i == 0 || (text[i] != u'.' && text[i] != u'-')))
            return false;
    }
    return length > 0;
}

}

// The session is kept as a plain pointer and must outlive the object. The recognizer may be null;
// then numbers are not looked for.
CTableCaptionsCutter::CTableCaptionsCutter(
    Scrivo::IPageObjects* pageObjects, IPageRecognizer* recognizer, IFoundLayoutTranslatorSession* session)
    : pageObjects(pageObjects), recognizer(recognizer), session(session) {
}

// As "Table 14: Towns".
bool CTableCaptionsCutter::isNumbered(const CLineFragment& line) const {
    if (recognizer == nullptr || !recognizer->IsAvailable())
        return false;
    const Kst::CPtr<CRecognizedText> text =
        recognizer->Recognize(GetRecognitionRect(line.GetRect(), *pageObjects, *recognizer), false, Scrivo::RT_None, 0);
    if (text == nullptr || text->Lines.IsEmpty() || text->Lines.First().Words.Size() < MinNumberedWords)
        return false;
    const Kst::CUnicodeString& name = GetText(text->Lines.First().Words[0]);
    const Kst::CUnicodeString& number = GetText(text->Lines.First().Words[1]);
    // The last sign is split off: "14:" gives the length 2, "14" is tested as the number and the
    // colon at index 2 as the mark.
    const int length = number.Length() - 1;
    return Charvo::LettersSets::HasLetters(name) && isNumber(number, length) &&
        (number[length] == u':' || number[length] == u'.');
}

// The place of the table without its caption, empty when it has none.
CSRect CTableCaptionsCutter::findRowsBelowCaption(const CSRect& table) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    const CLines lines = findLinesFromTop(objects.GetLineFragments(), table);
    // Also makes sure that the tests below find a first line and others under it.
    if (lines.Size() <= MinLinesCount)
        return {};
    int captionSize = countLinesOfTabs(lines, objects.GetInvertedZones());
    if (captionSize == 0 && isOutdented(lines, objects.GetHorzBlackSeparators()))
        captionSize = 1;
    if (captionSize == 0 && isNumbered(*lines.First()))
        captionSize = countLinesOfText(lines);
    if (captionSize == 0 || captionSize == lines.Size())
        return {};
    const CSRect rows = uniteFrom(lines, captionSize);
    // A caption may have widened the table to the left, so the left end moves in to the rows,
    // though never out of the old place. The right and lower ends stay.
    return {std::max<int>(rows.Left - Margin, table.Left), rows.Top - Margin, table.Right, table.Bottom};
}

bool CTableCaptionsCutter::Cut(CFoundLayout& foundLayout) const {
    CFoundBlocks blocks;
    foundLayout.GetLeafBlocksForChange(blocks);
    bool isAnyCut = false;
    for (const Kst::CPtr<CFoundBlock>& block : blocks) {
        if (block->GetType() != FBT_Table)
            continue;
        auto& table = Kst::ClassCast<CFoundTableBlock>(block);
        const CSRect rows = findRowsBelowCaption(table.GetRect());
        if (rows.IsEmpty())
            continue;
        // The split is looked up among the cells, so they must be known now. When they cannot be
        // found, the table keeps its caption.
        if (table.IsAnalysisDeferred) {
            const Kst::CPtr<CFoundTableBlock> analysedTable = session->AnalyzeTableForTranslator(table.GetRegion());
            if (analysedTable == nullptr)
                continue;
            analysedTable->CopyContentTo(table);
        }
        const int split = findSplitAbove(table, rows);
        // The place changes only after the rows above the split could be dropped, so that cells
        // and rectangle do not part ways.
        if (split == -1 || !table.KeepRowsBetween(split, -1))
            continue;
        table.SetRect(rows);
        table.IsAnalysisDeferred = true; // the caption ran over the columns and may have hidden some
        isAnyCut = true;
    }
    if (isAnyCut)
        FitContainers(foundLayout);
    return isAnyCut;
}

}
