/*
 * Looks for framed groups of cells and rates each as an agglomerate. Boxes are built from the
 * black separators inside the area, and of those that overlap the largest is analysed as a table
 * with explicit separators. The structure found is then rated against all boxes, and it is kept if
 * its quality exceeds MinQuality. The text lines are built once and shared by the analysis and the
 * rating.
 */
#include "Finders/Tables/IndependentCellsAgglomeratesExtractor.h"

#include "Finders/Lines/LinesBuilderForTableAnalysis.h"
#include "Finders/Separators/SeparatorsBoxesBuilder.h"
#include "Finders/Tables/Quality/AgglomerateQuality.h"
#include "Finders/Tables/TableAnalyzer.h"
#include "Objects/Tables/IndependentCellsAgglomerate.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <PageKind.h>
#include <PageRecognizer.h>
#include <Region.h>
#include <SeparatorsBoxesBuildingParams.h>

namespace Folian {

namespace {

// How near separators must come to join, in points. Those of a digital page are exact.
const Kst::rational SeparatorsDistance = 2;
const Kst::rational CornersDistance(3, 2);
// Serves for both the separators and the corners.
const Kst::rational DigitalSeparatorsDistance = 1;

// Removes boxes that overlap a larger one, also one that is removed itself.
void removeOverlappingBoxes(Kst::CArray<CSeparatorsBox>& boxes) {
    boxes.QuickSort([](const CSeparatorsBox& a, const CSeparatorsBox& b) { return a.Rect.Area() > b.Rect.Area(); });
    // Goes from the smallest up, so a box is compared with all larger ones before any of these is
    // removed. If A overlaps B and B overlaps C, C goes because of B and then B because of A, even
    // if A and C are apart.
    for (int i = boxes.Size() - 1; i > 0; i--) {
        const CSRect rect = boxes[i].Rect;
        if (std::any_of(boxes.begin(), boxes.begin() + i,
                [&](const CSeparatorsBox& larger) { return larger.Rect.Intersects(rect); }))
            boxes.DeleteAt(i);
    }
}

}

CIndependentCellsAgglomeratesExtractor::CIndependentCellsAgglomeratesExtractor(
    const Image::IRegion* area, Scrivo::IPageObjects* pageObjects, IPageRecognizer* recognizer)
    : area(area), pageObjects(pageObjects), recognizer(recognizer) {
    Kst::Check(area != nullptr);
    Kst::Check(pageObjects != nullptr);
    Kst::Check(recognizer != nullptr);
}

CIndependentCellsAgglomeratesExtractor::~CIndependentCellsAgglomeratesExtractor() = default;

void CIndependentCellsAgglomeratesExtractor::Extract(
    Kst::CArray<Kst::CPtr<CIndependentCellsAgglomerate>>& agglomerates) {
    Kst::CArray<CSeparatorsBox> boxes;
    collectBoxes(boxes);
    if (boxes.IsEmpty())
        return;
    // A copy, because the rating below needs the smaller boxes too.
    Kst::CArray<CSeparatorsBox> largestBoxes = boxes;
    removeOverlappingBoxes(largestBoxes);

    CTableQualityCalculatorParams params;
    params.SetPage(pageObjects.Ptr());
    // Done only after boxes were found, so an area without any is spared this work.
    params.Lines = CLinesBuilderForTableAnalysis(area.Ptr(), pageObjects.Ptr()).BuildLines();
    params.SecondaryThresholds = true;
    params.AnalysisOptions = 0;
    params.IsAgglomerate = true;
    for (const CSeparatorsBox& box : largestBoxes) {
        CTableAnalyzer analyzer(box.Rect, pageObjects.Ptr(), recognizer.Ptr(), 0, params.Lines.Ptr(), {});
        analyzer.AnalysisLevel = 0;
        // The mask has a single bit, so no other model is tried.
        const Kst::CPtr<CTableStructure> structure = analyzer.Analyze(1u << TSM_ExplicitSeparatorsModel);
        if (structure == nullptr)
            continue;
        const CQuality quality = CalculateAgglomerateQuality(*structure, box, boxes, params);
        if (quality > MinQuality)
            agglomerates.Add(new CIndependentCellsAgglomerate(structure.Ptr(), quality, pageObjects.Ptr()));
    }
}

void CIndependentCellsAgglomeratesExtractor::collectBoxes(Kst::CArray<CSeparatorsBox>& boxes) const {
    const IExtractedObjects& extractedObjects = *pageObjects->GetExtractedObjects();
    const bool isDigitalPage = IsDigitalPage(*pageObjects->GetPageInfo());
    CSeparatorsBoxesBuilder builder(area.Ptr(), extractedObjects.GetResolution(), {}, {});
    builder.AddBlackSeparators(false, extractedObjects);
    // A reference into the builder, so the settings must be made before BuildBoxes runs.
    ISeparatorsBoxesBuildingParams& params = builder.GetParams();
    params.SetSeparatorsDistance(isDigitalPage ? DigitalSeparatorsDistance : SeparatorsDistance);
    params.SetCornersDistance(isDigitalPage ? DigitalSeparatorsDistance : CornersDistance);
    params.SetBuiltFromCorners(true);
    Kst::CArray<CSeparatorsBox> found;
    builder.BuildBoxes(found, nullptr);
    const Kst::CRect areaRect = area->GetBoundingRect();
    for (const CSeparatorsBox& box : found) {
        // A box that sticks out is dropped, not clipped. The region itself is asked too, as it may
        // not fill its bounding rectangle.
        if (areaRect.IncludesRect(box.Rect) && area->ContainsRect(box.Rect))
            boxes.Add(box);
    }
}

}
