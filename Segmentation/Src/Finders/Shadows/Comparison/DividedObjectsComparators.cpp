/*
 * Measures what the rectangle of a document cuts through, for three comparisons of shadow
 * hypotheses: separators, inverted zones and large words. The objects that reach both inside and
 * outside are collected first, then a measuring function sums up their features in an array whose
 * element order is fixed. The Compare functions pass such a measure to CompareDamage, which
 * applies it to the hypotheses of the pair. Nothing is kept between the calls.
 */
#include "Finders/Shadows/Comparison/ShadowComparators.h"

#include "Finders/Shadows/Comparison/ShadowMeasures.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <QualityRamps.h>
#include <RegionTools.h>
#include <TextExtents.h>

namespace Folian {

namespace {

// Collects the objects that lie partly in a rectangle.
template <class TObjects, class T>
void collectDividedObjects(const TObjects& objects, const CSRect& rect, Kst::CArray<const T*>& divided) {
    // The candidates need an array of their own, as `divided` may already hold objects:
    // countDividedSeparators collects two kinds into the same one.
    Kst::CFastArray<const T*, 256> candidates;
    objects.GetObjectsIntersectingRect(rect, candidates);
    for (const T* const object : candidates) {
        if (!rect.IncludesRect(object->GetRect()))
            divided.Add(object);
    }
}

bool includes(const CShortInterval& outer, const CShortInterval& inner) {
    return outer.Begin <= inner.Begin && inner.End <= outer.End;
}

// Counts horizontal and vertical separators. Those that the document cuts lengthwise do not count.
std::array<double, 2> countDividedSeparators(const CSRect& document, const IExtractedObjects& extractedObjects) {
    Kst::CFastArray<const CBlackSeparator*, 64> separators;
    collectDividedObjects(extractedObjects.GetHorzBlackSeparators(), document, separators);
    collectDividedObjects(extractedObjects.GetVertBlackSeparators(), document, separators);
    std::array<double, 2> counts{};
    for (const CBlackSeparator* const separator : separators) {
        const bool isVertical = separator->IsVertical();
        // The separator must fit between the sides of the document across its own direction. With
        // a document from x = 100 to 900, a vertical separator at 500 to 504 that runs out at the
        // bottom counts, while one at 898 to 904 is cut lengthwise and does not. Horizontal ones
        // go to element 0, vertical ones to element 1.
        if (includes(GetExtentAcross(document, isVertical), GetExtentAcross(separator->GetRect(), isVertical)))
            counts[isVertical]++;
    }
    return counts;
}

// Measures the inverted zones that the document divides. The larger a zone is, the more each of its measures counts.
std::array<double, 5> measureDividedInvertedZones(
    const CShadowFinderResult& document, const IExtractedObjects& extractedObjects, double resolution) {
    Kst::CFastArray<const CInvertedZone*, 64> zones;
    collectDividedObjects(extractedObjects.GetInvertedZones(), document.Rect, zones);
    std::array<double, 5> sums{};
    for (const CInvertedZone* const zone : zones) {
        const Kst::CPtr<Image::IRegion> region = zone->GetRegion();
        const double keptPixels = static_cast<double>(region->GetCommonArea(*document.Region));
        // The rectangles may overlap although the zone shares no pixel with the region of the
        // document. Such a zone is lost as a whole, not divided.
        if (keptPixels == 0)
            continue;
        const double pixels = static_cast<double>(region->GetArea());
        const double squareInch = resolution * resolution;
        // In square inches, so that the sums do not depend on the resolution. At 300 dpi a zone of
        // 180000 pixels has an area of 2; if 45000 of them are kept, the kept part adds 0.5 * 2 =
        // 1 and the lost part 1.5 * 2 = 3.
        const double area = pixels / squareInch;
        const CSRect& rect = zone->GetRect();
        sums[0] += keptPixels / squareInch * area;
        sums[1] += (pixels - keptPixels) / squareInch * area;
        sums[2] += zone->GetQuality().ToDouble() * area;
        sums[3] += std::max(rect.Width(), rect.Height()) / resolution * area;
        // The plain number of divided zones, the one sum without the area as weight.
        sums[4]++;
    }
    return sums;
}

// Measures large words that the document divides, which more likely are pictures and noise. `frame` is that of the
// page.
std::array<double, 6> measureDividedWords(const CShadowFinderResult& document,
    const IExtractedObjects& extractedObjects, const CSRect& frame, int textHeight) {
    Kst::CFastArray<const CWordFragment*, 64> words;
    collectDividedObjects(extractedObjects.GetWordFragments(), document.Rect, words);
    const auto isAtBorder = [&](const CSRect& rect, bool isVertical) {
        return FallingQuality(CalculateBorderDistance(rect, frame, isVertical), {0, 3 * textHeight}).ToDouble();
    };
    std::array<double, 6> sums{};
    for (const CWordFragment* const word : words) {
        const CSRect& rect = word->GetRect();
        // Both sides must reach two text heights. At a text height of 30, a word of 200 x 50
        // pixels is left out.
        if (std::min(rect.Width(), rect.Height()) < 2 * textHeight)
            continue;
        // Words are collected by the rectangle of the document, but its region can be smaller, so
        // this count may stay below the next one.
        if (DoesObjectIntersectRegion(*word, *document.Region))
            sums[0]++;
        sums[1]++;
        // The larger of the two shares of the frame, computed as fractions because integer
        // division would give 0 for nearly all words.
        sums[2] += std::max(Kst::rational(rect.Height(), frame.Height()), Kst::rational(rect.Width(), frame.Width()))
                       .ToDouble();
        sums[3] += GetOppositeQuality(word->GetQuality()).ToDouble();
        sums[4] += isAtBorder(rect, true);
        sums[5] += isAtBorder(rect, false);
    }
    return sums;
}

}

std::array<double, 2> CompareByDividedBlackSeparators(
    const CShadowHypothesesPair& pair, const CComparatorsCommonData& data) {
    return CompareDamage(pair, [&](const CShadowHypothesis& hypothesis) {
        return countDividedSeparators(hypothesis.FinderResult->Rect, *data.PageObjects->GetExtractedObjects());
    });
}

std::array<double, 5> CompareByDividedInvertedZones(
    const CShadowHypothesesPair& pair, const CComparatorsCommonData& data) {
    return CompareDamage(pair, [&](const CShadowHypothesis& hypothesis) {
        return measureDividedInvertedZones(
            *hypothesis.FinderResult, *data.PageObjects->GetExtractedObjects(), data.Resolution);
    });
}

std::array<double, 6> CompareByDividedNonTextWords(
    const CShadowHypothesesPair& pair, const CComparatorsCommonData& data) {
    return CompareDamage(pair, [&](const CShadowHypothesis& hypothesis) {
        // Frame and text height come from the common data, so both hypotheses are measured by the
        // same scale.
        return measureDividedWords(*hypothesis.FinderResult, *data.PageObjects->GetExtractedObjects(), data.GetFrame(),
            data.ContextObjects->TextHeight);
    });
}

}
