#include "Finders/TextColumns/Analysis/UnknownChartArcAnalyzer.h"

#include "Finders/TextColumns/Analysis/ApriorQualityCalculator.h"
#include "Finders/TextColumns/Analysis/ArcAnalysisResult.h"
#include "Finders/TextColumns/Analysis/ChartArcImagePreprocessors.h"
#include "Finders/TextColumns/Analysis/ContextObjects.h"
#include "Objects/Charts/ChartDocumentModelObject.h"
#include "Objects/Charts/UnknownChart.h"
#include <algorithm>
#include <Classification.h>
#include <ExtractedObjects.h>
#include <ImageWrapper.h>
#include <MixinOptionGuard.h>
#include <ObjectFactory.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian::TextColumnAnalysis {

namespace {

constexpr int WordsMapResolution = 300;
constexpr int MaxInk = 255;

}

CUnknownChartArcAnalyzer::CUnknownChartArcAnalyzer(const CArcsServices& services)
    : CUnknownChartArcAnalyzer(services,
          CClassifiersManager::GetObject()
              .GetRleImageClassifier(u"Folian.TextColumnAnalysis", u"TextColumnAnalysis.ChartArc")
              .Ptr()) {
}

CUnknownChartArcAnalyzer::CUnknownChartArcAnalyzer(const CArcsServices& services, CImageClassifier* classifier)
    : CCompetingArcAnalyzer(services), classifier(classifier) {
}

CUnknownChartArcAnalyzer::~CUnknownChartArcAnalyzer() = default;

void CUnknownChartArcAnalyzer::doAnalyze() {
    const CMixinOptionGuard guard(getContext().PageObjects->GetExtractedObjects(), 0);
    quality = CQuality::BestQuality;
    content = &getServices().AprioriQualities.GetContentRegion(getStrip());
    if (content->IsEmpty()) {
        setExhausted();
        return;
    }
    for (const TApriorQualityKind kind :
        {AQK_ChartMarks, AQK_NoInnerWhiteGap, AQK_NotMostlyText, AQK_NoJustifiedParagraphs})
        quality = quality * getAprioriQuality(kind, getStrip());
}

Kst::CPtr<CArcAnalysisResult> CUnknownChartArcAnalyzer::createResult() {
    const CMixinOptionGuard guard(getContext().PageObjects->GetExtractedObjects(), 0);
    setExhausted();
    CQuality chartQuality = calculateCoverageQuality();
    if (chartQuality > CQuality::WorstQuality)
        chartQuality = chartQuality * calculateLooksQuality();
    if (chartQuality <= CQuality::WorstQuality)
        return nullptr;
    const Kst::CPtr<CUnknownChart> chart = new CUnknownChart;
    chart->SetRect(CSRect(content->GetBoundingRect()));
    chart->SetQuality(std::min(quality, chartQuality));
    const Kst::CPtr<CChartDocumentModelObject> object =
        CChartDocumentModelObject::Create(chart.Ptr(), getContext().PageObjects.Ptr());
    object->UpdateRect();
    return new CSingleObjectArcAnalysisResult(object.Ptr(), object->GetQuality());
}

// Rates how much of the content the known charts take, which must be more than half.
CQuality CUnknownChartArcAnalyzer::calculateCoverageQuality() const {
    const CSRect contentRect(content->GetBoundingRect());
    long long coveredArea = 0;
    for (const Kst::CPtr<CChartDocumentModelObject>& chart : getContext().GetObjects().GetCharts()) {
        if (DoRectsOverlap(chart->GetRect(), contentRect))
            coveredArea += content->GetPixelCountInRect(chart->GetRect());
    }
    const int area = content->GetArea();
    return RisingQuality(static_cast<int>(std::min<long long>(coveredArea, area)), {area / 2, area});
}

CQuality CUnknownChartArcAnalyzer::calculateLooksQuality() const {
    CContextObjects& objects = getContext().GetObjects();
    const Kst::CPtr<Image::IRegion> region = content->Copy();
    getContext().PageObjects->ConvertRegionToImagePrepare(*region);
    region->IntersectRect(getContext().PageObjects->GetImageRect());
    Image::IImage& areaImage = objects.GetAreaImage();
    objects.GetAreaImageConverter().ConvertRegion(*region);
    if (region->IsEmpty())
        return CQuality::WorstQuality;

    const auto converter =
        Kst::CreateObject<Image::ICompoundCoordinatesConverter>(u"Image.CompoundCoordinatesConverter");
    converter->AddConverter(&objects.GetAreaImageConverter());
    const Kst::CPtr<Image::IImage> drawing =
        CutImageByRegion(areaImage, *region, Image::CImageColor::White(), converter.Ptr());
    const Kst::CPtr<CScalingChartArcImagePreprocessor> preprocessor = new CScalingChartArcImagePreprocessor;
    const Kst::CPtr<Image::IImage> input = preprocessor->Preprocess(*drawing, *converter);

    Kst::CArray<CQuality> probabilities;
    classifier->EstimateProbabilityForBatch(
        {{input, createWordsMap(*converter)}}, classifier->GetTargetAssociatedWith(u"Positive"), probabilities);
    return probabilities.First();
}

// Creates an image for the classifier that shows where words stand, and how surely they were read.
Kst::CPtr<Image::IImage> CUnknownChartArcAnalyzer::createWordsMap(const Image::ICoordinatesConverter& converter) const {
    const Scrivo::IPageObjects& page = *getContext().PageObjects;
    const Kst::CSize size = converter.GetFinalSize();
    const Kst::CPtr<Image::IImage> map = CreateBlankImage(size.Width, size.Height, WordsMapResolution);
    const Kst::CPtr<Image::IGrayImageWriter> writer = GetGrayImageWriter(*map);
    const CSRect contentRect(content->GetBoundingRect());
    Kst::CArray<const CWordFragment*> words;
    CollectObjectsIntersectingRect(page.GetExtractedObjects()->GetWordFragments(), contentRect, words);
    for (const CWordFragment* word : words) {
        if (!contentRect.IncludesRect(word->GetRect()) || !IsObjectInsideRegion(*word, *content))
            continue;
        const auto ink = static_cast<unsigned char>(word->GetQuality().Scale(MaxInk));
        Kst::CRect rect = word->GetRect();
        page.ConvertRectToImagePrepare(rect);
        converter.ConvertRect(rect);
        rect.IntersectRect({0, 0, size.Width, size.Height});
        for (int y = rect.Top; y < rect.Bottom; y++) {
            unsigned char* const row = writer->GetRow(y);
            for (int x = rect.Left; x < rect.Right; x++)
                row[x] = std::max(row[x], ink);
            writer->ReleaseRow(y);
        }
    }
    return map;
}

}
