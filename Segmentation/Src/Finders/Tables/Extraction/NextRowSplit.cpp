#include "Finders/Tables/Extraction/EdgeCandidates.h"

#include <algorithm>
#include <PageAreas.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Region.h>
#include <SeparatorVariant.h>

namespace Folian::TablesExtractor {

namespace {

// Makes a row border of the rectangle. From there to the sides of the window nobody sees it.
Kst::CPtr<CSplitPoint> makeSplit(const CSRect& rect, unsigned kind, const CSRect& window) {
    Kst::CArray<CSplitPointPart> parts;
    if (rect.Left > window.Left)
        parts.Add({CSRect(window.Left, rect.Top, rect.Left, rect.Bottom), SPK_None});
    parts.Add({rect, kind});
    if (rect.Right < window.Right)
        parts.Add({CSRect(rect.Right, rect.Top, window.Right, rect.Bottom), SPK_None});
    return new CSplitPoint(false, parts);
}

// The top or bottom of a dark zone that begins or ends in the window.
Kst::CPtr<CSplitPoint> findZoneEdge(const CInvertedZones& zones, const CSRect& window, int tolerance, bool isUpward) {
    const CInvertedZone* nearest = nullptr;
    int nearestEdge = 0;
    for (const CInvertedZone* zone : zones) {
        const CSRect& rect = zone->GetRect();
        const int overlap = std::min(rect.Right, window.Right) - std::max(rect.Left, window.Left);
        if (overlap <= 0 || 2 * overlap < std::min(rect.Width(), window.Width()) || !OverlapVertically(rect, window) ||
            (rect.Top - tolerance <= window.Top && window.Bottom <= rect.Bottom + tolerance))
            continue;
        const int start = isUpward ? window.Bottom - tolerance : window.Top + tolerance;
        if (isUpward ? rect.Top > start : rect.Bottom < start)
            continue;
        const bool useTop = isUpward ? start <= rect.Bottom : start < rect.Top;
        const int edge = useTop ? rect.Top : rect.Bottom;
        if (edge <= window.Top || edge >= window.Bottom)
            continue;
        if (nearest == nullptr || (isUpward ? edge > nearestEdge : edge < nearestEdge)) {
            nearest = zone;
            nearestEdge = edge;
        }
    }
    if (nearest == nullptr)
        return nullptr;
    const CSRect& rect = nearest->GetRect();
    const Kst::CPtr<CSplitPoint> split = makeSplit(
        CSRect(std::max(rect.Left, window.Left), nearestEdge - 1, std::min(rect.Right, window.Right), nearestEdge),
        SPK_GradientSeparator, window);
    split->SetPosition(nearestEdge);
    return split;
}

Kst::CPtr<CSplitPoint> findSeparator(const IExtractedObjects& extractedObjects, const CSRect& window, bool isUpward) {
    CSRect nearest;
    unsigned nearestKind = SPK_None;
    const auto search = [&](const auto& separators, unsigned kind) {
        CSRect best;
        for (const auto* separator : separators) {
            const CSRect& rect = separator->GetRect();
            const int overlap = std::min(rect.Right, window.Right) - std::max(rect.Left, window.Left);
            if (!DoRectsOverlap(rect, window) || rect.Top < window.Top || rect.Bottom > window.Bottom ||
                4 * overlap < window.Width())
                continue;
            const int center = (rect.Top + rect.Bottom) / 2;
            const int bestCenter = (best.Top + best.Bottom) / 2;
            if (best.IsEmpty() || (isUpward ? center > bestCenter : center < bestCenter))
                best = rect;
        }
        if (!best.IsEmpty() &&
            (nearestKind == SPK_None || (isUpward ? best.Bottom > nearest.Bottom : best.Top < nearest.Top))) {
            nearest = best;
            nearestKind = kind;
        }
    };
    search(extractedObjects.GetHorzBlackSeparators(), SPK_BlackSeparator);
    search(extractedObjects.GetHorzDottedSeparators(), SPK_DottedSeparator);
    search(extractedObjects.GetHorzGradientSeparators(), SPK_GradientSeparator);
    return nearestKind == SPK_None ? nullptr : makeSplit(IntersectRects(nearest, window), nearestKind, window);
}

Kst::CPtr<CSplitPoint> findWhiteRow(const Kst::CArray<int>& coverage, const CTableStructure& structure, int windowTop,
    bool isUpward, bool isAtAreaEdge) {
    const int size = coverage.Size();
    const int textHeight = structure.GetTextHeight();
    const int min = *std::ranges::min_element(coverage);
    const int limit = std::max(structure.GetRect().Width() / 32, 2);
    if (limit <= min)
        return nullptr;
    const int maxWhite = std::min(std::max(min, textHeight / 2) + 1, limit);
    const int minRows = textHeight / 16 + 1;
    const int step = isUpward ? -1 : 1;
    int from = -1;
    int to = -1;
    int count = 0;
    for (int i = isUpward ? size - textHeight / 2 - 1 : textHeight / 2; i >= 0 && i < size; i += step) {
        count = coverage[i] <= maxWhite ? count + 1 : 0;
        if (count > minRows) {
            from = isUpward ? i : i - count;
            to = from + count;
            break;
        }
    }
    if (to == -1 && isAtAreaEdge && count >= 2) {
        from = isUpward ? 0 : size - count - 1;
        to = isUpward ? count : size - 1;
    }
    if (to == -1)
        return nullptr;
    const CSRect& rect = structure.GetRect();
    return new CSplitPoint(
        false, CSRect(rect.Left, windowTop + std::max(from, 0), rect.Right, windowTop + to), SPK_WhiteGap);
}

}

Kst::CPtr<CSplitPoint> FindNextRowSplit(const CFoundTablesAnalyzer& analyzer, const CTableSides& sides,
    const CTableStructure& structure, const CSRect& window, int cellHeight, bool isUpward) {
    const int textHeight = structure.GetTextHeight();
    if (window.Height() < std::max(textHeight, 1) || window.IsEmpty())
        return nullptr;
    const IExtractedObjects& extractedObjects = analyzer.GetExtractedObjects();
    if (const Kst::CPtr<CSplitPoint> zoneEdge = findZoneEdge(extractedObjects.GetInvertedZones(), window,
            ConvertPointsToPixels(1, extractedObjects.GetResolution()), isUpward))
        return zoneEdge;
    const Kst::CPtr<CSplitPoint> separator = findSeparator(extractedObjects, window, isUpward);
    if (separator != nullptr) {
        const int distance =
            isUpward ? window.Bottom - separator->GetRect().Bottom : separator->GetRect().Top - window.Top;
        if (2 * distance < 3 * cellHeight && distance > textHeight / 2)
            return separator;
    }

    Kst::CArray<int> coverage;
    sides.CalculateCoverage(window, false, coverage);
    const CSRect areaRect(analyzer.GetArea().GetBoundingRect());
    const Kst::CPtr<CSplitPoint> whiteRow = findWhiteRow(coverage, structure, window.Top, isUpward,
        isUpward ? window.Top == areaRect.Top : window.Bottom == areaRect.Bottom);
    if (whiteRow == nullptr || separator == nullptr)
        return whiteRow == nullptr ? separator : whiteRow;
    const int gap = isUpward ? whiteRow->GetRect().Top - separator->GetRect().Bottom
                             : separator->GetRect().Top - whiteRow->GetRect().Bottom;
    return gap < cellHeight ? separator : whiteRow;
}

}
