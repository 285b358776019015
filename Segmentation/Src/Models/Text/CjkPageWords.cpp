/*
 * Gathers the words of the analysed area, joins them to lines between the separators of the page,
 * and extracts word fragments from these lines again. The block of the page made by CreateRxycPage
 * limits which words BuildWords takes, so that page comes first. Both methods work under the same
 * option for showing words, which is fixed at construction and also affects how border words and
 * white separators are treated. HasVerticalText then judges from word shapes and areas whether
 * vertical text carries enough weight against horizontal text.
 */
#include "Models/Text/CjkPageWords.h"

#include "Finders/PageCuts/RxycBlock.h"
#include "Finders/PageCuts/RxycPage.h"
#include "Models/Framework/BusinessDocument.h"
#include "Models/Text/ImageObjectsExtractor.h"
#include "Objects/Text/LinesWordFragments.h"
#include <algorithm>
#include <LineFragment.h>
#include <ObjectFactory.h>
#include <PageInfo.h>
#include <PageObjectsSource.h>
#include <RectObjects.h>
#include <RegionTools.h>
#include <Separators.h>

namespace Folian {

namespace {

// White separators must be better than this; one of exactly this quality is dropped.
constexpr CQuality MaxDoubtfulSeparatorQuality = 614;
constexpr CQuality GoodWordQuality = 512;
// Vertical text is enough when it reaches 1/128 of the length of horizontal text, or 1/256 of its
// area.
constexpr int HorzToVertLength = 128;
constexpr int HorzToVertArea = 256;

constexpr auto AnySeparator = [](const CPageSeparator&) { return true; };

template <class TSeparators, class TPredicate>
void addSeparators(
    const TSeparators& separators, const CDocumentModelContext& context, const TPredicate& isWanted, CAreas& areas) {
    auto found = separators.FindInRect(context.GetAnalysedAreaRect());
    for (const CPageSeparator* separator : found) {
        // The search went by the bounding rectangle of the area, which may have another shape, so
        // the region itself is tested too.
        if (isWanted(*separator) && DoesObjectIntersectRegion(*separator, *context.GetAnalysedArea()))
            areas.Add(separator);
    }
}

CRectangularAreasMapBody makeGoodWordsMap(const Kst::CArray<Kst::CPtr<CWordFragment>>& words) {
    CRectangularAreasMapBody map(words.Size());
    for (const Kst::CPtr<CWordFragment>& word : words) {
        // Weaker words stay out of the map, so they cannot rule out a white separator that runs
        // through them.
        if (word->GetQuality() >= GoodWordQuality)
            map.AddObject(word.Ptr());
    }
    return map;
}

void calculateKernels(const CLineFragments& lines, const CDocumentModelContext& context) {
    for (CLineFragment* line : lines) {
        int upperLine = -1;
        int baseLine = -1;
        line->CalculateKernelByLetters(context.IsCjkLanguagePage(), context.IsDigitalPage(), upperLine, baseLine);
        // Both start at -1, so a line for which either was not calculated stops here instead of
        // passing on a kernel without meaning.
        Kst::Check(upperLine != -1 && baseLine != -1);
        line->SetKernelLines(upperLine, baseLine);
    }
}

}

CCjkPageWords::CCjkPageWords(const CDocumentModelContext& context)
    : context(context),
      extractedObjects(*context.GetPageObjects()->GetExtractedObjects()),
      areAllWordsShown(context.IsAccurateModeForLanguage() &&
          (context.IsTextExtractionMode() || IsBusinessDocument(context.GetPageObjects()))) {
}

Kst::CPtr<CRxycPage> CCjkPageWords::CreateRxycPage(const Kst::CArray<CSRect>& protectedRects) const {
    const CMixinOptionGuard guard(&extractedObjects, areAllWordsShown);
    return new CRxycPage(
        context.GetAnalysedArea(), &extractedObjects, context.GetPageObjects()->GetPageInfo(), protectedRects, false);
}

Kst::CPtr<CWordFragments> CCjkPageWords::BuildWords(const CRxycPage& rxycPage) const {
    // Must stand before the words are collected and lasts to the end of the method, so collecting,
    // line building and extraction all run under one option.
    const CMixinOptionGuard guard(&extractedObjects, areAllWordsShown);
    CWordRefs words = collectWords();
    replaceBorderWords(rxycPage, words);

    const auto extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    Scrivo::IPageInfo* const pageInfo = context.GetPageObjects()->GetPageInfo();
    const Kst::CPtr<IObjectsExtractionSession> session = extraction->CreateSession(pageInfo);
    const Kst::CPtr<ILinesExtractionParams> linesParams = extraction->CreateParameters(pageInfo->GetLanguageKind());
    linesParams->SetFlagB(false);
    linesParams->SetFlagA(true);
    linesParams->SetRatioC(2);
    linesParams->SetRatioB(Kst::rational(1, 2));
    // Pages of vertical text get 5/4 here, all others 1.
    linesParams->SetRatioA(pageInfo->IsVerticalTextPage() ? Kst::rational(5, 4) : Kst::rational(1));
    const Kst::CPtr<IObjectsExtractionOptions> wordsOptions = extraction->CreateOptions();
    wordsOptions->SetFlagB(false);
    wordsOptions->SetFlagC(true);
    wordsOptions->SetFlagA(false);
    wordsOptions->SetFlagD(true);
    wordsOptions->SetFlagE(true);

    CWords plainWords;
    plainWords.SetBufferSize(words.Size());
    for (const Kst::CPtr<CWordFragment>& word : words)
        plainWords.Add(word.Ptr());
    const Kst::CPtr<CLineFragments> lines =
        session->BuildLines(plainWords, collectSeparators(words), &extractedObjects, linesParams.Ptr(), nullptr);
    // The kernels are set before the words are extracted from the lines, so the extraction gets
    // lines that already have them.
    calculateKernels(*lines, context);
    return session->ExtractWordFragments(*lines, &extractedObjects, wordsOptions.Ptr());
}

CCjkPageWords::CWordRefs CCjkPageWords::collectWords() const {
    CWordRefs words;
    if (context.IsTextExtractionMode() && !context.HasAnalysisFlag(AF_ThoroughMode))
        words = CImageObjectsExtractor(context).ExtractWordFragments(TD_Horizontal | TD_Vertical);
    // Also reached when the extractor above found nothing, so the page's own words serve as a
    // fallback. They are chosen by rectangle only and may stick out of the area;
    // replaceBorderWords sorts these out.
    if (words.IsEmpty()) {
        const CSRect& rect = context.GetAnalysedAreaRect();
        CollectObjectRefsIntersectingRect(extractedObjects.GetWordFragments().GetMap(), rect, words);
        CollectObjectRefsIntersectingRect(extractedObjects.GetVertWordFragments().GetMap(), rect, words);
    }
    return words;
}

// Replaces words that stick out of the block by the smaller ones that the page may show there.
void CCjkPageWords::replaceBorderWords(const CRxycPage& rxycPage, CWordRefs& words) const {
    const CRxycBlock& block = rxycPage.GetRootBlock();
    CWordRefs innerWords;
    CWordRefs borderWords;
    for (const Kst::CPtr<CWordFragment>& word : words) {
        // A word that is not inside is kept for replacement only if all words are shown and it
        // touches the block. Otherwise it is dropped, and the list of border words stays empty.
        if (isInsideBlock(*word, block))
            innerWords.Add(word);
        else if (areAllWordsShown && DoesObjectIntersectRegion(*word, *block.GetRegion()))
            borderWords.Add(word);
    }
    CollectLinesWordFragments(
        extractedObjects, [&](const CWordFragment& word) { return isInsideBlock(word, block); }, borderWords,
        innerWords);
    words = std::move(innerWords);
}

bool CCjkPageWords::isInsideBlock(const CWordFragment& word, const CRxycBlock& block) const {
    // The rectangle is tested first as the simplest condition. The regions follow because a block
    // or an area need not be rectangular.
    return block.GetRect().IncludesRect(word.GetRect()) && IsObjectInsideRegion(word, *block.GetRegion()) &&
        IsObjectInsideRegion(word, *context.GetAnalysedArea());
}

CAreas CCjkPageWords::collectSeparators(const CWordRefs& words) const {
    CAreas separators;
    addSeparators(extractedObjects.GetHorzBlackSeparators(), context, AnySeparator, separators);
    addSeparators(extractedObjects.GetVertBlackSeparators(), context, AnySeparator, separators);
    addSeparators(extractedObjects.GetHorzDottedSeparators(), context, AnySeparator, separators);
    addSeparators(extractedObjects.GetVertDottedSeparators(), context, AnySeparator, separators);
    addSeparators(extractedObjects.GetHorzGradientSeparators(), context, AnySeparator, separators);
    addSeparators(extractedObjects.GetVertGradientSeparators(), context, AnySeparator, separators);

    // Unless all words are shown the map is empty, and quality alone decides about white
    // separators. The lambda below refers to the map, so the map must outlive its use.
    const CRectangularAreasMapBody goodWords = makeGoodWordsMap(areAllWordsShown ? words : CWordRefs());
    const auto isWhite = [&goodWords](const CPageSeparator& separator) {
        return separator.GetQuality() > MaxDoubtfulSeparatorQuality &&
            !HasObjectIntersectingRect(goodWords, separator.GetRect());
    };
    addSeparators(extractedObjects.GetHorzWhiteSeparators(), context, isWhite, separators);
    addSeparators(extractedObjects.GetVertWhiteSeparators(), context, isWhite, separators);
    return separators;
}

bool CCjkPageWords::HasVerticalText(const CWordFragments& words, const Kst::CArray<CSRect>& protectedRects) const {
    const auto isProtected = [&protectedRects](const CSRect& rect) {
        return std::ranges::any_of(
            protectedRects, [&rect](const CSRect& protectedRect) { return protectedRect.IncludesRect(rect); });
    };
    long long lengths[2] = {}; // in thicknesses; horizontal, vertical
    long long areas[2] = {};
    auto areaWords = words.FindInRect(context.GetAnalysedAreaRect());
    for (const CWordFragment* word : areaWords) {
        const CSRect& rect = word->GetRect();
        // Empty rectangles would lead to a division by zero below. Only vertical words are left
        // out for being protected; horizontal ones still count there, which raises the bar for
        // vertical text.
        if (rect.IsEmpty() || !context.GetAnalysedArea()->ContainsRect(rect) ||
            (word->IsVertical() && isProtected(rect)))
            continue;
        // Whole division: a vertical word 20 wide and 70 high adds 3, and one wider than high adds
        // 0. The flag serves as the index, 1 being vertical.
        lengths[word->IsVertical()] += word->IsVertical() ? rect.Height() / rect.Width() : rect.Width() / rect.Height();
        areas[word->IsVertical()] += rect.Area();
    }
    // Some vertical length is required first, else a page without words would pass with 0 >= 0.
    // Example: a vertical length of 3 is enough up to a horizontal length of 384; beyond that the
    // areas can still decide.
    return lengths[1] > 0 && (HorzToVertLength * lengths[1] >= lengths[0] || HorzToVertArea * areas[1] >= areas[0]);
}

}
