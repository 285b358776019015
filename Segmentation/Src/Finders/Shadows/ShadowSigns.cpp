#include "Finders/Shadows/ShadowSigns.h"
#include "Finders/Shadows/PunchHoles.h"
#include "Finders/Shadows/ShadowTools.h"
#include <algorithm>
#include <array>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <Region.h>

namespace Folian {

namespace {

constexpr int EdgeWidth = 3; // points
constexpr int MaxCleanEdgeInk = 200; // one pixel in so many: a rule may run through the whole page

// The strips of a width along the sides of a rectangle.
std::array<CSRect, 4> getSideStrips(const CSRect& rect, int width) {
    return {CSRect(rect.Left, rect.Top, std::min(rect.Left + width, +rect.Right), rect.Bottom),
        CSRect(std::max(rect.Right - width, +rect.Left), rect.Top, rect.Right, rect.Bottom),
        CSRect(rect.Left, rect.Top, rect.Right, std::min(rect.Top + width, +rect.Bottom)),
        CSRect(rect.Left, std::max(rect.Bottom - width, +rect.Top), rect.Right, rect.Bottom)};
}

}

bool HasShadowSigns(const Scrivo::IPageObjects& pageObjects, const Image::IRegion& area) {
    const IExtractedObjects& extractedObjects = *pageObjects.GetExtractedObjects();
    const CSRect rect(area.GetBoundingRect());
    const int edgeWidth = ConvertPointsToPixels(EdgeWidth, extractedObjects.GetResolution());
    // Of a straightened page the edge lies aslant in the area.
    const int wedge = CalculateLean(pageObjects.GetSkewAngle(), std::max(rect.Width(), rect.Height()));
    for (const CSRect& strip : getSideStrips(rect, edgeWidth + wedge)) {
        const long long edgeArea = 1LL * edgeWidth * std::max(strip.Width(), strip.Height());
        if (1LL * MaxCleanEdgeInk * CountPageBlackPixelsInRect(strip, extractedObjects) > edgeArea)
            return true;
    }
    return !FindPunchHoles(pageObjects, area).IsEmpty();
}

}
