/*
 * Finds flow, graphic and bar charts in an area of a page and wraps each in a document model
 * object, with its texts if these are wanted. Extract relies on findCharts, which asks the cache
 * of the thread first; only on a miss are words joined to lines, the text height measured and the
 * special extractors run one after another. The charts of each extractor are merged into the
 * result at once, so later ones compete with the survivors of earlier ones. Lines and text height
 * stay in the object for further calls.
 */
#include "Finders/Charts/ChartsExtractor.h"

#include "Finders/Charts/Bars/BarChartsExtractor.h"
#include "Finders/Charts/ChartsExtractorCache.h"
#include "Finders/Charts/ChartsJudge.h"
#include "Finders/Charts/FlowChartsExtractor.h"
#include "Finders/Charts/GraphicChartsExtractor.h"
#include "Objects/Charts/ChartDocumentModelObject.h"
#include "Objects/Charts/FlowChart.h"
#include "Objects/Tables/TableTools.h"
#include "Objects/Text/AdditionalTextBlock.h"
#include "Objects/Text/UnconstrainedText.h"
#include <ArrayTools.h>
#include <Errors.h>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <LanguageKind.h>
#include <ObjectFactory.h>
#include <ObjectsExtraction.h>
#include <PageKind.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <RegionTools.h>
#include <Separators.h>
#include <TextExtents.h>

namespace Folian {

namespace {

constexpr CQuality MinMarkQuality = 512;

}

CChartsExtractor::CChartsExtractor(const Image::IRegion* area, Scrivo::IPageObjects* pageObjects,
    Scrivo::IPageInfo* pageInfo, IPageRecognizer* recognizer, bool cacheFlag)
    : area(area),
      areaRect(area->GetBoundingRect()),
      pageObjects(pageObjects),
      pageInfo(pageInfo),
      recognizer(recognizer),
      cacheFlag(cacheFlag) {
}

CChartsExtractor::~CChartsExtractor() = default;

void CChartsExtractor::Extract(Kst::CArray<Kst::CPtr<CChartDocumentModelObject>>& objects) {
    Kst::Check(objects.IsEmpty());
    for (const Kst::CPtr<CChart>& chart : findCharts()) {
        const Kst::CPtr<CChartDocumentModelObject> object =
            CChartDocumentModelObject::Create(chart.Ptr(), pageObjects.Ptr());
        if (areTextsCollected) {
            addTexts(chart->GetTextBlocks(), *object);
            if (chart->GetType() == CT_Flow) {
                // The elements of a flow chart have text blocks of their own, which are added
                // besides those of the chart.
                for (const CFlowChartElement* element : Kst::ClassCast<const CFlowChart>(chart).GetElements())
                    addTexts(element->GetTextBlocks(), *object);
            }
        }
        object->UpdateRect();
        objects.Add(object);
    }
}

CChartsExtractor::CCharts CChartsExtractor::findCharts() {
    // Whether texts are collected is not part of the key, since they are added only after the
    // search and do not change which charts are found.
    const CChartsExtractorCacheKey key{area->Copy(), pageObjects, pageInfo, recognizer, cacheFlag, options};
    CChartsExtractorCache* const cache = CChartsExtractorCache::GetInstance();
    CCharts charts;
    if (cache != nullptr && cache->Find(key, charts))
        return charts;
    // A hit in the cache has returned by now, so lines are built only for a real search, and only
    // for the first one of this object.
    if (textHeight == -1)
        prepare();

    // The candidates of all extractors go into the cache along with the charts. There they decide
    // whether the result also holds for a smaller area.
    Kst::CArray<CSRect> candidateRects;
    const auto findWith = [&](CSpecialChartsExtractor&& extractor) {
        extractor.Extract();
        candidateRects.Append(extractor.GetCandidateRects());
        mergeCharts(extractor.GetCharts(), charts);
    };
    if ((options & 1u << CT_Flow) != 0)
        findWith(CFlowChartsExtractor(area.Ptr(), pageObjects.Ptr(), lines.Ptr(), textHeight));
    // Only this search works on the raw lines, the other two on the rebuilt ones. On a digital
    // page both are the same object.
    if ((options & 1u << CT_Graphic) != 0)
        findWith(CGraphicChartsExtractor(area.Ptr(), pageObjects.Ptr(), rawLines.Ptr(), textHeight));
    if ((options & 1u << CT_Bar) != 0)
        findWith(CBarChartsExtractor(area.Ptr(), pageObjects.Ptr(), lines.Ptr(), textHeight));
    if (cache != nullptr)
        cache->Add(key, candidateRects, charts);
    return charts;
}

void CChartsExtractor::prepare() {
    // The order matters: the text height is measured on the lines built here.
    buildLines();
    textHeight = measureTextHeight();
}

// Collects sure text and sure marks.
Kst::CArray<CWordFragment*> CChartsExtractor::collectWords() const {
    const CQuality minQuality = HasIntricateLetters(pageInfo->GetLanguageKind()) ? 512 : 575;
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    Kst::CArray<CWordFragment*> words;
    CollectObjectsIntersectingRect(objects.GetWordFragments(), areaRect, words);
    CollectObjectsIntersectingRect(objects.GetVertWordFragments(), areaRect, words);
    // A word goes only if both of its qualities fall short. At a limit of 575, one with 500 and
    // 600 stays as a mark, while one with 570 and 500 is dropped. The collecting also took words
    // that merely touch the area, so those that are not wholly inside are removed too.
    RemoveIf(words, [&](const CWordFragment* word) {
        return (word->GetQuality() < minQuality && word->GetSecondQuality() < MinMarkQuality) ||
            !areaRect.IncludesRect(word->GetRect()) || !IsObjectInsideRegion(*word, *area);
    });
    return words;
}

void CChartsExtractor::buildLines() {
    const Kst::CArray<CWordFragment*> words = collectWords();
    // Both line members stay null then. measureTextHeight allows for that and falls back on its
    // default.
    if (words.IsEmpty())
        return;
    IExtractedObjects* const objects = pageObjects->GetExtractedObjects();
    CAreas separators;
    const auto addSeparators = [&](const auto& container) {
        CollectObjectsIntersectingRect(container, areaRect, separators);
    };
    addSeparators(objects->GetHorzBlackSeparators());
    addSeparators(objects->GetVertBlackSeparators());
    addSeparators(objects->GetHorzDottedSeparators());
    addSeparators(objects->GetVertDottedSeparators());
    addSeparators(objects->GetHorzGradientSeparators());
    addSeparators(objects->GetVertGradientSeparators());
    addSeparators(objects->GetHorzWhiteSeparators());
    addSeparators(objects->GetVertWhiteSeparators());

    const Kst::CPtr<IObjectsExtraction> extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    const Kst::CPtr<IObjectsExtractionSession> session = extraction->CreateSession(pageInfo.Ptr());
    const Kst::CPtr<ILinesExtractionParams> params = extraction->CreateParameters(pageInfo->GetLanguageKind());
    params->SetRatioA(1);
    if (IsDigitalPage(*pageInfo)) {
        rawLines = lines = session->BuildLines(words, separators, objects, params.Ptr(), nullptr);
        return;
    }
    const Kst::CPtr<IObjectsExtractionOptions> extractionOptions = extraction->CreateOptions();
    extractionOptions->SetFlagA(true);
    extractionOptions->SetFlagB(true);
    extractionOptions->SetFlagC(true);
    // This flag is on for the raw lines only. It is switched off below before the same options
    // serve to rebuild them.
    extractionOptions->SetFlagD(true);
    rawLines = session->BuildLines(words, separators, objects, params.Ptr(), extractionOptions.Ptr());
    extractionOptions->SetFlagD(false);
    lines = session->RebuildLines(*rawLines, objects, extractionOptions.Ptr());
}

int CChartsExtractor::measureTextHeight() const {
    const int resolution = pageObjects->GetExtractedObjects()->GetResolution();
    Kst::CArray<CWeightedValue> heights;
    if (lines != nullptr) {
        for (const CLineFragment* line : *lines) {
            const CSRect& rect = line->GetRect();
            if (areaRect.IncludesRect(rect) && rect.Height() >= ConvertPointsToPixels(4, resolution) &&
                PassesLineFragmentRecognitionCheck(*line))
                heights.Add({GetSizeAcross(rect, line->IsVertical()), GetSizeAlong(rect, line->IsVertical())});
        }
    }
    return heights.IsEmpty() ? ConvertPointsToPixels(8, resolution) : CalculateWeightedMedian(heights);
}

void CChartsExtractor::mergeCharts(const CCharts& newCharts, CCharts& charts) const {
    const CChartsJudge judge(*pageObjects, textHeight);
    // Old and new charts are put together first, so that the judge also decides between
    // overlapping charts of different extractors.
    charts.Append(newCharts);
    RemoveOverlappingCharts(
        charts, [&judge](const CChart& a, const CChart& b) { return judge.IsFirstPreferred(a, b); });
}

void CChartsExtractor::addTexts(
    const Kst::CPointerArray<CAdditionalTextBlock>& blocks, CChartDocumentModelObject& object) const {
    const int chartTextHeight = object.GetChart().GetMedianTextHeight();
    for (const CAdditionalTextBlock* block : blocks) {
        if (isText(*block, chartTextHeight))
            object.AddText(CUnconstrainedText::CreateFromAdditionalTextBlock(*block, false, pageObjects.Ptr()).Ptr());
    }
}

bool CChartsExtractor::isText(const CAdditionalTextBlock& block, int chartTextHeight) const {
    const int height = block.GetMedianLineHeight();
    // Against a chart text height of 10, a block with lines of 41 is refused here, before the
    // recognizer is asked.
    if (height > 4 * chartTextHeight)
        return false;
    // Where the recognizer is missing or its measure is not used, as for CJK and vertical text,
    // the block counts as text.
    if (recognizer == nullptr || !recognizer->IsAvailable() || IsCjkLanguageKind(pageInfo->GetLanguageKind()) ||
        block.IsVertical())
        return true;
    // Long lines are accepted without the recognizer. At a chart text height of 20, a block 12
    // high and 96 wide passes; one that is 9 high does not, however wide, and has to be
    // recognized.
    const bool isLongLine = block.GetRect().Width() >= 8 * height && 2 * height >= chartTextHeight;
    return isLongLine || measureRecognizedText(block) > 2;
}

int CChartsExtractor::measureRecognizedText(const CAdditionalTextBlock& block) const {
    const Kst::CPtr<CRecognizedText> text =
        recognizer->Recognize(GetRecognitionRect(block.GetRect(), *pageObjects, *recognizer), block.IsInverted(), 0, 0);
    Kst::CArray<CWeightedValue> values;
    for (const CRecognizedLine& line : text->Lines) {
        for (const CRecognizedWord& word : line.Words)
            values.Add({word.Variants.First().Value, word.Variants.First().Weight});
    }
    // The 1 for a block without recognized words stays below the limit in isText, so such a block
    // is not taken as text.
    return values.IsEmpty() ? 1 : CalculateWeightedMedian(values);
}

}
