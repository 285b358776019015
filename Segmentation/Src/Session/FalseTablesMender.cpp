#include "Session/FalseTablesMender.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include "FoundLayout/FoundTableBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Session/ListsSideBySide.h"
#include "Session/NewBlocks.h"
#include <ExtractedObjects.h>
#include <ObjectFactory.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <PageServices.h>
#include <RecognizerTools.h>
#include <RegionTools.h>
#include <string_view>
#include <TextOrientation.h>
#include <Unicode.h>

namespace Folian {

namespace {

const Kst::rational MinTitleHeight(11, 5); // kernel heights of the other text
constexpr int MinTextWidth = 2; // heights; anything narrower may be a sign
constexpr int MinMenuLength = 3; // texts
constexpr int MinFrameLength = 5; // characters
constexpr int MinFramesCount = 2;
constexpr int MinPromptsCount = 3;

// Text as large as this stands over a whole page.
bool hasTitle(const CFoundTableBlock& table, const CLineFragments& pageLines) {
    Kst::CArray<const CLineFragment*> lines;
    pageLines.GetObjectsIntersectingRect(table.GetRect(), lines);
    Kst::CFastArray<int, 64> heights;
    for (const CLineFragment* line : lines) {
        if (line->GetKernelHeight() > 0 && line->GetRect().Width() >= MinTextWidth * line->GetRect().Height())
            heights.Add(line->GetKernelHeight());
    }
    heights.QuickSort();
    return !heights.IsEmpty() && heights.Last() >= MinTitleHeight * heights[(heights.Size() - 1) / 2];
}

// One row of texts alone, as the links to other pages, and perhaps a line across them.
bool isMenu(const CFoundTableBlock& table) {
    Kst::CArray<int> textsInRows;
    textsInRows.SetSize(table.GetHorzSplitsCount() + 1);
    for (const Kst::CPtr<CFoundTableCell>& cell : table.GetCells()) {
        if (!cell->GetRect().IsEmpty())
            textsInRows[table.GetCellGridPosition(*cell).FirstRow]++;
    }
    textsInRows.QuickSort();
    return textsInRows.Last() >= MinMenuLength && (textsInRows.Size() == 1 || textsInRows[textsInRows.Size() - 2] <= 1);
}

Kst::CArray<CSRect> getRows(const CFoundTableBlock& table) {
    Kst::CArray<CSRect> rows;
    CSRect row = table.GetRect();
    for (int i = 0; i < table.GetHorzSplitsCount(); i++) {
        row.Bottom = static_cast<short>(table.GetHorzSplitPosition(i));
        rows.Add(row);
        row.Top = row.Bottom;
    }
    row.Bottom = table.GetRect().Bottom;
    rows.Add(row);
    return rows;
}

// A piece of a frame that is drawn with characters, as "+-----+-----+".
bool isFrame(const Kst::CUnicodeString& text) {
    const std::u16string_view characters(text.Ptr(), text.Length());
    return text.Length() >= MinFrameLength && characters.find_first_not_of(u"+-=|") == std::u16string_view::npos &&
        characters.find(u'+') != std::u16string_view::npos &&
        characters.find_first_of(u"-=") != std::u16string_view::npos;
}

bool isMark(const Kst::CUnicodeString& text) {
    for (int i = 0; i < text.Length(); i++) {
        if (Charvo::LettersSets::Letters.Has(text[i]) || Charvo::LettersSets::DecimalNumerals.Has(text[i]))
            return false;
    }
    return true;
}

template <class TFunction> void forEachWord(const CRecognizedText& text, const TFunction& function) {
    for (const CRecognizedLine& line : text.Lines) {
        for (const CRecognizedWord& word : line.Words)
            function(word.Variants.First().Text);
    }
}

}

CFalseTablesMender::CFalseTablesMender(Scrivo::IPageObjects* pageObjects, IPageRecognizer* recognizer)
    : pageObjects(pageObjects),
      recognizer(recognizer),
      pageServices(Kst::CreateObject<IPageServices>(u"Folian.PageServices")->CreateSession()) {
}

CFalseTablesMender::~CFalseTablesMender() = default;

int CFalseTablesMender::detectInversion(const CSRect& rect) const {
    return pageServices->DetectRegionInversion(*CreateRegion(rect), pageObjects->GetExtractedObjects());
}

Kst::CPtr<CRecognizedText> CFalseTablesMender::recognize(const CSRect& rect) const {
    return recognizer->Recognize(
        GetRecognitionRect(rect, *pageObjects, *recognizer), detectInversion(rect) == 1, Scrivo::RT_None, 0);
}

// Frames of characters, or the same signs before each line, as where a user typed something.
bool CFalseTablesMender::isPreformatted(const CFoundTableBlock& table) const {
    if (recognizer == nullptr || !recognizer->IsAvailable())
        return false;
    int framesCount = 0;
    forEachWord(
        *recognize(table.GetRect()), [&framesCount](const Kst::CUnicodeString& text) { framesCount += isFrame(text); });
    if (framesCount >= MinFramesCount)
        return true;
    const Kst::CPtr<CRecognizedText> prompts = recognize(GetColumns(table).First());
    if (prompts->Lines.Size() < MinPromptsCount)
        return false;
    const Kst::CUnicodeString prompt = prompts->Lines.First().Words.First().Variants.First().Text;
    bool areSame = isMark(prompt);
    forEachWord(*prompts, [&](const Kst::CUnicodeString& text) { areSame = areSame && text == prompt; });
    return areSame;
}

void CFalseTablesMender::Mend(CFoundLayout& foundLayout) const {
    IExtractedObjects* const objects = pageObjects->GetExtractedObjects();
    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    foundLayout.GetLeafBlocks(blocks);
    CFoundLayoutCreator creator(objects);
    Kst::CArray<const CFoundBlock*> falseTables;
    for (const Kst::CPtr<const CFoundBlock>& block : blocks) {
        if (block->GetType() != FBT_Table)
            continue;
        const auto& table = Kst::ClassCast<const CFoundTableBlock>(block);
        Kst::CArray<CSRect> texts;
        if (AreListsSideBySide(table, objects->GetLineFragments()) ||
            (!HasRules(table) && hasTitle(table, objects->GetLineFragments())))
            texts = GetColumns(table);
        else if (!HasVertRules(table) && isMenu(table))
            texts = getRows(table);
        else if (isPreformatted(table))
            texts.Add(table.GetRect());
        else
            continue;
        falseTables.Add(&table);
        for (const CSRect& text : texts) {
            const Kst::CPtr<Image::IRegion> region = CreateRegion(text);
            creator.AddTextRegion(region.Ptr(), region.Ptr(), detectInversion(text), FTK_Text);
        }
    }
    if (falseTables.IsEmpty())
        return;
    CFoundBlocks texts;
    creator.GetLayout()->GetLeafBlocksForChange(texts);
    PlaceNewBlocks(texts, foundLayout);
    RemoveBlocks(falseTables, foundLayout);
}

}
