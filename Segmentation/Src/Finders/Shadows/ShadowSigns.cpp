#include "Finders/Shadows/ShadowSigns.h"
#include "Finders/Shadows/ShadowTools.h"
#include <algorithm>
#include <array>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <Region.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// Points.
constexpr int EdgeWidth = 3;
constexpr int MinHoleSize = 13;
constexpr int MaxHoleSize = 23;
constexpr int MaxHoleDistance = 71; // of its far side from the edge

constexpr int MaxCleanEdgeInk = 200; // one pixel in so many: a rule may run through the whole page

// The strips of a width along the sides of a rectangle.
std::array<CSRect, 4> getSideStrips(const CSRect& rect, int width) {
    return {CSRect(rect.Left, rect.Top, std::min(rect.Left + width, +rect.Right), rect.Bottom),
        CSRect(std::max(rect.Right - width, +rect.Left), rect.Top, rect.Right, rect.Bottom),
        CSRect(rect.Left, rect.Top, rect.Right, std::min(rect.Top + width, +rect.Bottom)),
        CSRect(rect.Left, std::max(rect.Bottom - width, +rect.Top), rect.Right, rect.Bottom)};
}

// There are always several at one side. Letters of their size seldom stand so.
bool hasHoles(const IExtractedObjects& extractedObjects, const CSRect& strip) {
    const auto toPixels = [&](int points) { return ConvertPointsToPixels(points, extractedObjects.GetResolution()); };
    Kst::CArray<const CWordFragment*> words;
    extractedObjects.GetWordFragments().GetObjectsIntersectingRect(strip, words);
    const auto looksLikeHole = [&](const CWordFragment* word) {
        const auto [smaller, larger] = std::minmax({word->GetRect().Width(), word->GetRect().Height()});
        return smaller >= toPixels(MinHoleSize) && larger <= toPixels(MaxHoleSize) && 4 * larger <= 5 * smaller &&
            strip.IncludesRect(word->GetRect());
    };
    return std::count_if(words.begin(), words.end(), looksLikeHole) >= 2;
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
    return std::ranges::any_of(
        getSideStrips(rect, ConvertPointsToPixels(MaxHoleDistance, extractedObjects.GetResolution())),
        [&](const CSRect& strip) { return hasHoles(extractedObjects, strip); });
}

}
