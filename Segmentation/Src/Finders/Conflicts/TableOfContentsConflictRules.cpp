/*
 * Decides whether a table of contents or another object in the same place is kept. True stands for
 * the object named first: the table in the first rule, the table of contents in the three others.
 * The rules are chains of early returns, so their order matters: a great difference in size or a
 * telling feature settles the matter before qualities are compared at the end. The rule for tables
 * may also recognize the text of the last column, but not before the other tests have left the
 * question open.
 */
#include "Finders/Conflicts/ConflictMeasures.h"
#include "Finders/Conflicts/ConflictRules.h"
#include "Objects/Charts/ChartDocumentModelObject.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include "Objects/Pictures/ScreenshotDocumentModelObject.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Objects/Text/TableOfContentsDocumentModelObject.h"
#include <LanguageKind.h>
#include <PageInfo.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <RecognizerTools.h>

namespace Folian {

namespace {

bool isDigit(char16_t character) {
    return character >= u'0' && character <= u'9';
}

// Goes by the first variant of the word alone. One character that is no digit is enough to reject
// it, so "xii" and "12." are no numbers here.
bool isSingleNumber(const CRecognizedText& text) {
    if (text.Lines.Size() != 1 || text.Lines.First().Words.Size() != 1)
        return false;
    const CRecognizedWord& word = text.Lines.First().Words.First();
    Kst::Check(!word.Variants.IsEmpty());
    for (const CRecognizedCharacter& character : word.Variants.First().Characters) {
        if (!isDigit(character.Char))
            return false;
    }
    return true;
}

bool isNumberCell(const CConflictContext& context, const CTableCell& cell) {
    if (cell.GetContentRect().IsEmpty())
        return false;
    const Scrivo::IPageObjects& page = *context.PageObjects;
    // Where recognition is not possible, or the language is a CJK one, a cell with content is
    // taken for a number without reading it.
    if (context.Recognizer == nullptr || !context.Recognizer->IsAvailable() ||
        IsCjkLanguageKind(page.GetPageInfo()->GetLanguageKind()))
        return true;
    // Recognition works in image coordinates, so the cell is converted in two steps that build on
    // each other.
    Kst::CRect cellRect = cell.GetRect();
    page.ConvertRectToImagePrepare(cellRect);
    page.ConvertRectToImage(cellRect);
    Kst::CRect rect = GetRecognitionRect(cell.GetContentRect(), page, *context.Recognizer);
    // Keeps the area to be read within the cell, so that text of its neighbours does not get into
    // the number.
    rect.IntersectRect(cellRect);
    Kst::Check(!rect.IsEmpty());
    return isSingleNumber(*context.Recognizer->Recognize(CSRect(rect), false, 0, 0));
}

// Whether the table is a wide column of titles and behind it one of numbers.
bool looksLikeTableOfContents(const CConflictContext& context, const CTableDocumentModelObject& table) {
    const CTableStructure& structure = GetTableStructure(table);
    const int columnsCount = structure.GetColumnsCount();
    if (columnsCount != 2 && columnsCount != 3)
        return false;
    const CTableSplits& splits = structure.GetGrid().GetVertSplits();
    // The title column lies before the last cut. With two columns it starts at the left edge of
    // the table, with three at the cut before the last.
    const int begin = splits.Size() == 1 ? table.GetLeft() : splits[splits.Size() - 2]->GetPosition();
    // In a table 1000 wide, cuts at 100 and 850 give a title column of 750, which reaches the 700
    // needed.
    if (splits.Last()->GetPosition() - begin < 7 * table.GetRect().Width() / 10)
        return false;
    const Kst::CArray<const CTableCell*>& cells = splits.Last()->GetSegments().CellsAfter;
    int numbersCount = 0;
    for (const CTableCell* cell : cells)
        numbersCount += isNumberCell(context, *cell);
    // More than four fifths have to be numbers: of 10 cells 9 are enough (40 < 45), 8 are not (40
    // < 40).
    return 4 * cells.Size() < 5 * numbersCount;
}

int countLeaders(const CTableOfContentsDocumentModelObject& toc) {
    int count = 0;
    for (const CTableOfContentsDocumentModelObject::CEntry& entry : toc.GetEntries())
        count += !entry.GetLeader().IsEmpty();
    return count;
}

}

bool PreferTableToTableOfContents(const CConflictContext& context, const CTableDocumentModelObject& table,
    const CTableOfContentsDocumentModelObject& toc) {
    const CSRect& tableRect = table.GetTableInfo().Rect;
    const CSRect& tocRect = toc.GetContentRect();
    if (IsInsideMuchLarger(tocRect, tableRect))
        return true;
    if (IsInsideMuchLarger(tableRect, tocRect))
        return false;
    // The more lines fit no entry, the more leaders are needed. With 20 entries and 6 other lines
    // the bound is 2 + 5 = 7, so it takes 8 leaders.
    const bool hasManyLeaders = countLeaders(toc) > toc.GetOtherLines().Size() / 3 + toc.GetEntries().Size() / 4;
    const int splitsCount = GetTableStructure(table).GetGrid().GetVertSplits().Size();
    if (hasManyLeaders && splitsCount < 2)
        return false;
    if (IsQualityClearlyLower(table.GetQuality(), toc.GetQuality()))
        return true;
    // The order of the operands matters for speed: with many leaders no cell is recognized.
    if (hasManyLeaders || looksLikeTableOfContents(context, table))
        return false;
    // With two or more vertical cuts the table can win without having the higher quality. With
    // fewer the plain comparison below decides, where a tie goes to the table of contents.
    if (!IsQualityClearlyLower(toc.GetQuality(), table.GetQuality()) && splitsCount > 1)
        return true;
    return table.GetQuality() > toc.GetQuality();
}

bool PreferTableOfContentsToPicture(const CConflictContext&, const CTableOfContentsDocumentModelObject& toc,
    const CPictureDocumentModelObject& picture) {
    const CSRect& pictureRect = picture.GetPictureRect().Rect;
    if (IsInsideMuchLarger(toc.GetContentRect(), pictureRect))
        return false;
    // A picture wholly inside the contents loses whatever its quality; otherwise a tie goes to the
    // picture.
    return toc.GetContentRect().IncludesRect(pictureRect) || picture.GetQuality() < toc.GetQuality();
}

bool PreferTableOfContentsToScreenshot(const CConflictContext& context, const CTableOfContentsDocumentModelObject& toc,
    const CScreenshotDocumentModelObject& screenshot) {
    // A header height alone is not enough: the header must be confident or the screenshot must
    // have an image of its own.
    const bool hasHeader = screenshot.GetHeaderHeight() > 0 &&
        (screenshot.HasConfidentHeader() || screenshot.GetDocumentImage() != nullptr);
    if (hasHeader && IsScreenshotToned(context, screenshot))
        return false;
    if (IsInsideMuchLarger(toc.GetContentRect(), screenshot.GetRect()))
        return false;
    return toc.GetContentRect().IncludesRect(screenshot.GetRect()) || screenshot.GetQuality() < toc.GetQuality();
}

bool PreferTableOfContentsToChart(
    const CConflictContext&, const CTableOfContentsDocumentModelObject& toc, const CChartDocumentModelObject& chart) {
    // Size is tested in both directions before quality, so a much smaller object inside the other
    // loses even if it is the better one. A tie in quality goes to the chart.
    if (IsInsideMuchLarger(chart.GetRect(), toc.GetContentRect()))
        return true;
    if (IsInsideMuchLarger(toc.GetContentRect(), chart.GetRect()))
        return false;
    return toc.GetQuality() > chart.GetQuality();
}

}
