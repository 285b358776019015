#include "Finders/Charts/SpecialChartsExtractor.h"

#include "Finders/Charts/ChartTextBuilder.h"
#include "Objects/Text/AdditionalTextBlock.h"
#include <algorithm>
#include <ArrayTools.h>
#include <Errors.h>
#include <ExtractedObjects.h>
#include <LanguageKind.h>
#include <PageObjectsSource.h>
#include <RasterInfo.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <Region.h>
#include <Separators.h>

namespace Folian {

namespace {

// In text heights
constexpr int MinMediumSize = 3;
constexpr int MinLargeSize = 8;

CQuality getMinQuality(TChartType type, bool isStandardPage) {
    if (isStandardPage) {
        switch (type) {
        case CT_Graphic:
            return 594;
        case CT_Flow:
            return 297;
        case CT_Bar:
            return 277;
        default:
            break;
        }
    }
    return 341;
}

template <class TObjects> bool isAnyOverlapped(const TObjects& objects, const CSRect& rect) {
    return std::ranges::any_of(
        objects, [&rect](const CRectangularArea* object) { return DoRectsOverlap(object->GetRect(), rect); });
}

}

CSpecialChartsExtractor::CSpecialChartsExtractor(
    const Image::IRegion* area, Scrivo::IPageObjects* pageObjects, CLineFragments* lines, int textHeight)
    : pageObjects(pageObjects),
      extractedObjects(pageObjects->GetExtractedObjects()),
      resolution(extractedObjects->GetResolution()),
      area(area),
      areaRect(area->GetBoundingRect()),
      lines(lines),
      textHeight(textHeight),
      isStandardPage(!HasIntricateLetters(pageObjects->GetPageInfo()->GetLanguageKind())) {
    Kst::Check(textHeight >= 1);
    collectComponents();
}

CSpecialChartsExtractor::~CSpecialChartsExtractor() = default;

void CSpecialChartsExtractor::collectComponents() {
    Kst::CArray<const CRasterComponent*> components;
    CollectObjectsIntersectingRect(extractedObjects->GetExtraRasterComponents(), areaRect, components);
    for (int i = components.Size() - 1; i >= 0; i--) {
        const CSRect& rect = components[i]->GetRect();
        const int size = std::min(rect.Width(), rect.Height());
        if (size >= MinMediumSize * textHeight && isInArea(rect))
            (size < MinLargeSize * textHeight ? mediumComponents : largeComponents).Add(components[i]);
    }
    std::reverse(largeComponents.begin(), largeComponents.end());
}

bool CSpecialChartsExtractor::isInArea(const CSRect& rect) const {
    return areaRect.IncludesRect(rect) && area->ContainsRect(rect);
}

int CSpecialChartsExtractor::getTextHeight(const CChart& chart) const {
    const int height = chart.GetMedianTextHeight();
    return height != -1 ? height : textHeight;
}

void CSpecialChartsExtractor::Extract() {
    CreateHypotheses();
    GrowAndMergeCharts();
    for (const Kst::CPtr<CChart>& chart : charts)
        candidateRects.Add(chart->GetRect());
    rateCharts(false);
    FilterCharts(true);

    buildTexts();
    markXPictures();
    for (const Kst::CPtr<CChart>& chart : charts)
        chart->Finalize();
    rateCharts(true);
    FilterCharts(false);
}

// Grows the charts and joins those that meet. One that has stopped growing starts again when it takes in another one.
void CSpecialChartsExtractor::GrowAndMergeCharts() {
    CCharts growingCharts = charts;
    for (;;) {
        RemoveIf(growingCharts, [this](const Kst::CPtr<CChart>& chart) { return !GrowChart(*chart); });
        const bool hasGrown = !growingCharts.IsEmpty();
        const bool hasMerged = mergeCharts(growingCharts);
        if (!hasGrown && !hasMerged)
            return;
        // In the order of the charts, each once.
        CCharts nextCharts;
        for (const Kst::CPtr<CChart>& chart : charts) {
            if (growingCharts.Find(chart) != -1)
                nextCharts.Add(chart);
        }
        growingCharts = std::move(nextCharts);
    }
}

bool CSpecialChartsExtractor::mergeCharts(CCharts& growingCharts) {
    bool hasMerged = false;
    for (bool isAgain = true; isAgain;) {
        isAgain = false;
        for (int i = 0; i < charts.Size() - 1; i++) {
            for (int j = i + 1; j < charts.Size(); j++) {
                if (!ShouldMergeCharts(*charts[i], *charts[j]))
                    continue;
                charts[i]->Merge(*charts[j]);
                growingCharts.Add(charts[i]);
                charts.DeleteAt(j);
                isAgain = hasMerged = true;
                break;
            }
        }
    }
    return hasMerged;
}

bool CSpecialChartsExtractor::MergeOverlappingCharts() {
    CCharts mergedCharts;
    return mergeCharts(mergedCharts);
}

bool CSpecialChartsExtractor::ShouldMergeCharts(const CChart& a, const CChart& b) const {
    return DoRectsOverlap(a.GetRect(), b.GetRect());
}

bool CSpecialChartsExtractor::IsNearChart(const CChart& chart, const CSRect& rect) const {
    const CSRect reach = InflatedRect(rect, textHeight / 2);
    if (isAnyOverlapped(chart.GetWordFragments(), reach) || isAnyOverlapped(chart.GetBlackSeparators(), reach) ||
        isAnyOverlapped(chart.GetDottedSeparators(), reach))
        return true;
    return isAnyOverlapped(chart.GetTextBlocks(), InflatedRect(rect, textHeight));
}

void CSpecialChartsExtractor::GetTextBarriers(const CChart& chart, Kst::CArray<CSRect>& barriers) const {
    for (const CBlackSeparator* separator : chart.GetBlackSeparators())
        barriers.Add(separator->GetRect());
    for (const CDottedSeparator* separator : chart.GetDottedSeparators())
        barriers.Add(separator->GetRect());
}

void CSpecialChartsExtractor::rateCharts(bool isTextBuilt) {
    for (const Kst::CPtr<CChart>& chart : charts) {
        Kst::Check(chart->IsTextBuilt() == isTextBuilt);
        chart->SetQuality(CalculateChartQuality(*chart));
    }
}

void CSpecialChartsExtractor::buildTexts() {
    CChartTextBuilder builder(pageObjects.Ptr());
    builder.SetOneBlockPerLine(!isTextGrouped);
    for (const Kst::CPtr<CChart>& chart : charts) {
        Kst::CArray<CSRect> barriers;
        GetTextBarriers(*chart, barriers);
        builder.AddChart(chart.Ptr(), std::move(barriers));
    }
    builder.Build();
}

void CSpecialChartsExtractor::markXPictures() {
    for (const Kst::CPtr<CChart>& chart : charts) {
        CChart::CXPictures images;
        const bool areCovering = pageObjects->IsSourceImageSynthetic() && pageObjects->GetTextLayer() != nullptr &&
            isCoveredByXPictures(chart->GetRect(), images);
        chart->SetXPictures(areCovering, images);
    }
}

bool CSpecialChartsExtractor::isCoveredByXPictures(const CSRect& rect, CChart::CXPictures& images) const {
    Kst::CArray<const CWordFragment*> words;
    CollectObjectsIntersectingRect(extractedObjects->GetTextLayerWords(), rect, words);
    CollectObjectsIntersectingRect(extractedObjects->GetWordFragments(), rect, words);
    long long coveredArea = 0;
    for (const CWordFragment* word : words) {
        if (!word->IsXPicture())
            continue;
        coveredArea += IntersectRects(word->GetRect(), rect).Area();
        word->AddXPicturesTo(images);
    }
    return coveredArea > 2 * rect.Area() / 3;
}

void CSpecialChartsExtractor::FilterCharts(bool isBeforeTexts) {
    RemoveIf(charts, [&](const Kst::CPtr<CChart>& chart) {
        Kst::Check(chart->IsTextBuilt() != isBeforeTexts);
        return chart->GetQuality() < getMinQuality(chart->GetType(), isStandardPage);
    });
    if (!isBeforeTexts)
        RemoveOverlappingCharts(charts, [this](const CChart& a, const CChart& b) { return IsBetterChart(a, b); });
}

void RemoveOverlappingCharts(CSpecialChartsExtractor::CCharts& charts,
    const std::function<bool(const CChart& a, const CChart& b)>& isFirstPreferred) {
    charts.QuickSort(
        [](const Kst::CPtr<CChart>& a, const Kst::CPtr<CChart>& b) { return a->GetQuality() > b->GetQuality(); });
    for (bool isAgain = true; isAgain;) {
        isAgain = false;
        for (int i = charts.Size() - 1; i > 0; i--) {
            int other = i - 1;
            while (other >= 0 && !DoRectsOverlap(charts[i]->GetRect(), charts[other]->GetRect()))
                other--;
            if (other < 0)
                continue;
            charts.DeleteAt(isFirstPreferred(*charts[i], *charts[other]) ? other : i);
            isAgain = true;
        }
    }
}

}
