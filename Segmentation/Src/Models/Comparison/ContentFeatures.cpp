#include "Finders/Conflicts/TableVsListConflictResolver.h"
#include "Finders/Separators/SeparatorsBoxesBuilder.h"
#include "Models/Comparison/InstanceFeatures.h"
#include "Models/Framework/DocumentModelContext.h"
#include "Models/Framework/DocumentModelInstance.h"
#include "Objects/Charts/BarChart.h"
#include "Objects/Charts/ChartDocumentModelObject.h"
#include "Objects/Charts/FlowChart.h"
#include "Objects/Charts/GraphicChart.h"
#include "Objects/CollectModelObjects.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include "Objects/Pictures/ScreenshotDocumentModelObject.h"
#include "Objects/Tables/IndependentCellsAgglomerate.h"
#include "Objects/Tables/SplitPointTools.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <functional>
#include <PageObjectsSource.h>
#include <Region.h>
#include <SeparatorsBoxesBuildingParams.h>

namespace Folian {

namespace {

using CObjectRefs = Kst::CArray<Kst::CPtr<CDocumentModelObject>>;

constexpr int LostBoxesDistance = 1; // points, between the separators of a box

// How many of the objects have it; 0 without any object.
template <class T, class TPredicate>
void addShare(CTempObjectFeatures& features, const Kst::CUnicodeString& name, const Kst::CArray<const T*>& objects,
    const TPredicate& has) {
    const auto count = std::ranges::count_if(objects, [&has](const T* object) { return std::invoke(has, *object); });
    features.AddFeatureValue(name, static_cast<double>(count) / std::max(objects.Size(), 1));
}

// Answers the mean quality of the objects, which weigh by their areas; -1 without any.
template <class T, class TGetQuality, class TGetRect>
double getMeanQuality(const Kst::CArray<const T*>& objects, TGetQuality getQuality, TGetRect getRect) {
    if (objects.IsEmpty())
        return -1;
    Kst::CArray<CQualityPerPiece> pieces;
    for (const T* object : objects)
        pieces.Add({std::invoke(getQuality, *object), std::invoke(getRect, *object).Area()});
    return CQuality::CombineQualities(pieces).ToDouble();
}

// Collects the tables and the groups of cells, also those in text columns.
void collectTables(const CObjectRefs& objects, Kst::CArray<const CTableDocumentModelObject*>& tables,
    Kst::CArray<const CTableStructure*>& structures) {
    for (const Kst::CPtr<CDocumentModelObject>& object : objects) {
        switch (object->GetType()) {
        case MOT_TextColumn:
            collectTables(
                Kst::ClassCast<const CTextColumnDocumentModelObject>(object).GetObjects(), tables, structures);
            break;
        case MOT_Table:
            tables.Add(&Kst::ClassCast<const CTableDocumentModelObject>(object));
            structures.Add(tables.Last()->GetTableInfo().Structure.Ptr());
            break;
        case MOT_IndependentCellsAgglomerate:
            structures.Add(&Kst::ClassCast<const CIndependentCellsAgglomerate>(object).GetTableStructure());
            break;
        default:
            break;
        }
    }
}

void addTableFeatures(const CObjectRefs& objects, int resolution, const CTableVsListConflictResolver& listResolver,
    CTempObjectFeatures& features) {
    Kst::CArray<const CTableDocumentModelObject*> tables;
    Kst::CArray<const CTableStructure*> structures;
    collectTables(objects, tables, structures);
    features.AddFeatureValue(u"HasListLikeTable",
        std::ranges::any_of(tables, [&](const auto* table) { return listResolver.IsListNotTable(*table); }));

    int boundLength = 0;
    int boundTablesCount = 0;
    for (const CTableStructure* structure : structures) {
        if (!structure->IsBoundExplicit())
            continue;
        boundTablesCount++;
        for (const TTableCellSide side : TableCellSides) {
            const CSplitPoint& border = structure->GetGrid().GetBorder(side)->GetSplitPoint();
            boundLength += GetSplitPointLengthByKinds(border, ExplicitKinds);
        }
    }
    features.AddFeatureValue(u"ExplicitBoundTablesLength", static_cast<double>(boundLength) / resolution); // inches
    features.AddFeatureValue(u"ExplicitBoundTablesCount", boundTablesCount);
}

void addPictureFeatures(const CObjectRefs& objects, CTempObjectFeatures& features) {
    using CPicture = CPictureDocumentModelObject;
    Kst::CArray<const CPicture*> pictures;
    CollectModelObjects(objects, MOT_Picture, pictures);
    features.AddFeatureValue(
        u"MeanPicturesQuality", getMeanQuality(pictures, &CPicture::GetQuality, &CPicture::GetRect));
    features.AddFeatureValue(u"TotalPicturesCount", pictures.Size());
    addShare(features, u"BoxedPicturesRatio", pictures, &CPicture::HasSeparatorsBox);
    addShare(features, u"XPicturesRatio", pictures,
        [](const CPicture& picture) { return !picture.GetXPictures().IsEmpty(); });
    addShare(features, u"BackgroundPicturesRatio", pictures, &CPicture::IsBackground);
}

void addScreenshotFeatures(const CObjectRefs& objects, CTempObjectFeatures& features) {
    using CScreenshot = CScreenshotDocumentModelObject;
    Kst::CArray<const CScreenshot*> screenshots;
    CollectModelObjects(objects, MOT_Screenshot, screenshots);
    features.AddFeatureValue(u"Screenshots.MeanQuality",
        getMeanQuality(screenshots, &CScreenshot::GetQuality, &CScreenshot::GetScreenshotRect));
    features.AddFeatureValue(u"Screenshots.Count", screenshots.Size());
    addShare(features, u"Screenshots.WithHeaderRatio", screenshots,
        [](const CScreenshot& object) { return object.GetHeaderHeight() > 0; });
    addShare(features, u"Screenshots.WithApprovedHeaderRatio", screenshots, &CScreenshot::HasConfidentHeader);
    addShare(features, u"Screenshots.WithXPictureRatio", screenshots,
        [](const CScreenshot& object) { return object.GetDocumentImage() != nullptr; });
    addShare(features, u"Screenshots.WithCalloutsRatio", screenshots,
        [](const CScreenshot& object) { return !object.GetInnerObjects().IsEmpty(); });
    addShare(features, u"Screenshots.WithButtonsRatio", screenshots,
        [](const CScreenshot& object) { return !object.GetButtons().IsEmpty(); });
    features.AddFeatureValue(u"Screenshots.BoxMeanQuality",
        getMeanQuality(screenshots, &CScreenshot::GetBoxQuality, &CScreenshot::GetScreenshotRect));
}

// Adds the features that all types of charts have, and answers the charts of the type.
template <class T>
Kst::CArray<const T*> addCommonChartFeatures(const Kst::CArray<const CChart*>& allCharts, TChartType type,
    const Kst::CUnicodeString& name, CTempObjectFeatures& features) {
    Kst::CArray<const T*> charts;
    for (const CChart* chart : allCharts) {
        if (chart->GetType() == type)
            charts.Add(&Kst::ClassCast<const T>(chart));
    }
    features.AddFeatureValue(name + u"MeanQuality", getMeanQuality(charts, &T::GetQuality, &T::GetRect));
    features.AddFeatureValue(name + u"Count", charts.Size());
    addShare(features, name + u"XRatio", charts, &T::IsCoveredByXPictures);
    addShare(features, name + u"XRasterRatio", charts, [](const T& chart) { return !chart.GetXPictures().IsEmpty(); });
    return charts;
}

void addBarChartFeatures(const Kst::CArray<const CChart*>& allCharts, CTempObjectFeatures& features) {
    const Kst::CArray<const CBarChart*> charts =
        addCommonChartFeatures<CBarChart>(allCharts, CT_Bar, u"Charts.BarChart.", features);
    addShare(features, u"Charts.BarChart.WithAnyAxisRatio", charts,
        [](const CBarChart& chart) { return chart.GetAxes().HasAnyAxis(); });
    addShare(features, u"Charts.BarChart.VertBarsRatio", charts,
        [](const CBarChart& chart) { return !chart.IsHorizontal(); });
    addShare(features, u"Charts.BarChart.HorzBarsRatio", charts, &CBarChart::IsHorizontal);
    addShare(features, u"Charts.BarChart.FramedRatio", charts,
        [](const CBarChart& chart) { return chart.GetFrame().Type != BCF_None; });
    int barsCount = 0;
    for (const CBarChart* chart : charts)
        barsCount += chart->GetBars().Size();
    features.AddFeatureValue(
        u"Charts.BarChart.MeanBarsCount", static_cast<double>(barsCount) / std::max(charts.Size(), 1));
}

void addFlowChartFeatures(const Kst::CArray<const CChart*>& allCharts, CTempObjectFeatures& features) {
    Kst::CArray<const CFlowChartElement*> elements;
    for (const CFlowChart* chart :
        addCommonChartFeatures<CFlowChart>(allCharts, CT_Flow, u"Charts.FlowChart.", features)) {
        for (const CFlowChartElement* element : chart->GetElements())
            elements.Add(element);
    }
    addShare(features, u"Charts.FlowChart.BoxedElementsRatio", elements, [](const CFlowChartElement& element) {
        return element.GetWordFragment() == nullptr && element.GetInvertedZone() == nullptr;
    });
    addShare(features, u"Charts.FlowChart.InversionElementsRatio", elements,
        [](const CFlowChartElement& element) { return element.GetInvertedZone() != nullptr; });
    addShare(features, u"Charts.FlowChart.GeneralElementsRatio", elements,
        [](const CFlowChartElement& element) { return element.GetWordFragment() != nullptr; });
    addShare(features, u"Charts.FlowChart.ElementsWithTextRatio", elements, &CFlowChartElement::HasText);
}

void addChartFeatures(const CObjectRefs& objects, CTempObjectFeatures& features) {
    Kst::CArray<const CChartDocumentModelObject*> chartObjects;
    CollectModelObjects(objects, MOT_Chart, chartObjects);
    Kst::CArray<const CChart*> charts;
    for (const CChartDocumentModelObject* object : chartObjects)
        charts.Add(&object->GetChart());

    addShare(features, u"Charts.GraphicChart.WithAnyAxisRatio",
        addCommonChartFeatures<CGraphicChart>(charts, CT_Graphic, u"Charts.GraphicChart.", features),
        [](const CGraphicChart& chart) { return chart.GetAxes().HasAnyAxis(); });
    addBarChartFeatures(charts, features);
    addFlowChartFeatures(charts, features);
}

// Counts the boxes of separators in the part of the page that the instance leaves out.
int countLostBoxes(const CDocumentModelContext& context, const CDocumentModelInstance& instance) {
    const Kst::CPtr<Image::IRegion> lostArea = context.GetAnalysedArea()->Copy();
    lostArea->SubtractRegion(instance.GetRegion());
    const IExtractedObjects& extractedObjects = *context.GetPageObjects()->GetExtractedObjects();
    CSeparatorsBoxesBuilder builder(lostArea.Ptr(), extractedObjects.GetResolution(), {}, {});
    builder.AddBlackSeparators(true, extractedObjects);
    builder.AddDottedSeparators(true, extractedObjects);
    builder.GetParams().SetSeparatorsDistance(LostBoxesDistance);
    Kst::CArray<CSeparatorsBox> boxes;
    builder.BuildBoxes(boxes, nullptr);
    return boxes.Size();
}

}

void AddContentFeatures(const CDocumentModelContext& context, const CDocumentModelInstance& instance,
    const CTableVsListConflictResolver& listResolver, CTempObjectFeatures& features) {
    CObjectRefs objects;
    instance.GetObjects(objects);
    addTableFeatures(objects, context.GetPageObjects()->GetExtractedObjects()->GetResolution(), listResolver, features);
    addPictureFeatures(objects, features);
    addScreenshotFeatures(objects, features);
    addChartFeatures(objects, features);
    features.Add(u"Boxes.LostCount", [&] { return countLostBoxes(context, instance); });
}

}
