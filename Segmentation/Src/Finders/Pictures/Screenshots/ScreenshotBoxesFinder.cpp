#include "Finders/Pictures/Screenshots/ScreenshotBoxesFinder.h"

#include "Finders/Pictures/Screenshots/ScreenshotButtonsFinder.h"
#include "Finders/Pictures/Screenshots/ScreenshotOutlines.h"
#include "Finders/Pictures/Screenshots/ScreenshotsArea.h"
#include "Finders/Separators/SeparatorsBoxesBuilder.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <FuzzyInterval.h>
#include <SeparatorsBoxesBuildingParams.h>

namespace Folian {

namespace {

constexpr int SeparatorsDistance = 8; // points
constexpr int MinMarkSize = 5; // smallest heights of a window

// Of the outline
const Kst::rational MinClosedCoverage(5, 6);
const Kst::rational MinOpenCoverage(6, 10);

const CQuality MinSizeQuality = 512;

// Takes the boxes that are not closed out; the better ones of them are open boxes.
void splitByCoverage(Kst::CArray<CSeparatorsBox>& boxes, Kst::CArray<CSeparatorsBox>& openBoxes) {
    for (int i = boxes.Size() - 1; i >= 0; i--) {
        const int covered = boxes[i].CalculateCoveredLength();
        const int outline = 2 * (boxes[i].Rect.Width() + boxes[i].Rect.Height());
        if (covered >= MinClosedCoverage * outline)
            continue;
        if (covered >= MinOpenCoverage * outline)
            openBoxes.Add(boxes[i]);
        boxes.DeleteAt(i);
    }
}

}

CScreenshotBoxesFinder::CScreenshotBoxesFinder(const CScreenshotsArea& area, const CScreenshotOutlines& outlines)
    : area(area), outlines(outlines) {
}

CScreenshotBoxes CScreenshotBoxesFinder::Find() const {
    CScreenshotBoxes result;
    buildSeparatorsBoxes(result.Closed);
    removeBoxesOfWrongSize(result.Closed);
    CBoxes boxesOfMarks;
    buildBoxesOfMarks(boxesOfMarks);
    splitByCoverage(boxesOfMarks, result.Open);
    removeBoxesOfWrongSize(boxesOfMarks);
    result.Closed.Append(boxesOfMarks);
    removeOpenBoxesWithoutButtons(result.Closed, result.Open);
    removeBoxesOfWrongSize(result.Open);
    return result;
}

void CScreenshotBoxesFinder::buildSeparatorsBoxes(CBoxes& boxes) const {
    CSeparatorsBoxesBuilder builder(area.Region.Ptr(), area.ExtractedObjects.GetResolution(), {}, {});
    ISeparatorsBoxesBuildingParams& params = builder.GetParams();
    params.SetSeparatorsDistance(SeparatorsDistance);
    builder.AddBlackSeparators(false, area.ExtractedObjects);
    auto edges = area.ExtractedObjects.GetHorzGradientSeparators().FindInRect(area.Rect);
    area.ExtractedObjects.GetVertGradientSeparators().GetObjectsIntersectingRect(area.Rect, edges);
    for (const CGradientSeparator* edge : edges) {
        const bool isLongEnough = !edge->IsVertical() || edge->GetRect().Height() >= area.TallLimit;
        if (isLongEnough && area.IsSharpEdge(*edge) && area.Region->ContainsRect(edge->GetRect()))
            builder.AddGradientSeparator(edge);
    }
    for (const Kst::CPtr<CGradientSeparator>& edge : outlines.GetZoneEdges())
        builder.AddGradientSeparator(edge.Ptr());
    params.SetConflictingBoxesKept(true);
    params.SetCrossedBoxesKept(true);
    params.SetOpenBoxesAllowed(true);
    builder.BuildBoxes(boxes, nullptr);
}

void CScreenshotBoxesFinder::buildBoxesOfMarks(CBoxes& boxes) const {
    const int minSize = MinMarkSize * std::min(area.TallLimit, area.WideLimit);
    auto marks = area.ExtractedObjects.GetExtraRasterComponents().FindInRect(area.Rect);
    for (const CRasterComponent* mark : marks) {
        const CSRect& rect = mark->GetRect();
        if (std::min(rect.Width(), rect.Height()) < minSize)
            continue;
        CSeparatorsBox box;
        if (outlines.BuildLooseBox(rect, box))
            boxes.Add(box);
    }
}

void CScreenshotBoxesFinder::removeOpenBoxesWithoutButtons(const CBoxes& closedBoxes, CBoxes& boxes) const {
    const CScreenshotButtonsFinder buttonsFinder(area, outlines);
    RemoveIf(boxes, [&](const CSeparatorsBox& box) {
        return std::ranges::any_of(closedBoxes,
                   [&box](const CSeparatorsBox& closedBox) { return closedBox.Rect.Intersects(box.Rect); }) ||
            !buttonsFinder.HasButton(box.Rect);
    });
}

void CScreenshotBoxesFinder::removeBoxesOfWrongSize(CBoxes& boxes) const {
    const int textHeight = area.TextHeight;
    const CFuzzyIntervalBase<int> size(0, textHeight - 1, 64 * textHeight, 256 * textHeight);
    RemoveIf(boxes, [&](const CSeparatorsBox& box) {
        return !area.Region->ContainsRect(box.Rect) ||
            size.CalculateQuality(std::max(box.Rect.Width(), box.Rect.Height())) < MinSizeQuality;
    });
}

}
