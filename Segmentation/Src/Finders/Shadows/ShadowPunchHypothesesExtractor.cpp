/*
 * Picks from the words of the analysed area those that look like punched holes and adds a
 * hypothesis for each. Cheap tests of place and shape come first, and only the words that pass
 * them have their pixels cut out and compared with a circle. The outline test counts the ends of
 * black runs by their distance from the centre of the ink and looks for a peak near the expected
 * radius. The product of both ratings becomes the quality of the hypothesis.
 */
#include "Finders/Shadows/ShadowPunchHypothesesExtractor.h"

#include <algorithm>
#include <cmath>
#include <ExtractedObjects.h>
#include <FuzzyInterval.h>
#include <Histogram.h>
#include <ImageWrapper.h>
#include <numbers>
#include <QualityRamps.h>
#include <RasterInfo.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <Rounding.h>

namespace Folian {

namespace {

const CQuality MinPunchQuality = 512;

}

CShadowPunchHypothesesExtractor::CShadowPunchHypothesesExtractor(const Image::IRegion& analysedArea,
    const IExtractedObjects& extractedObjects, const CSRect& textKernelRect, int textHeight)
    : analysedArea(analysedArea),
      extractedObjects(extractedObjects),
      textKernelRect(textKernelRect),
      textHeight(textHeight) {
}

void CShadowPunchHypothesesExtractor::Extract(Kst::CPointerArray<CShadowPunchHypothesis>& punchHoles) const {
    const CSRect areaRect(analysedArea.GetBoundingRect());
    auto words = extractedObjects.GetWordFragments().FindInRect(areaRect);
    for (const CWordFragment* const word : words) {
        // Raster data is required because the shape test reads the number of black pixels from it.
        if (textKernelRect.IncludesRect(word->GetRect()) || !areaRect.IncludesRect(word->GetRect()) ||
            !IsObjectInsideRegion(*word, analysedArea) || word->IsInverted() || word->GetRasterInfo() == nullptr)
            continue;
        const CQuality shapeQuality = calculateShapeQuality(*word);
        if (shapeQuality < MinPunchQuality)
            continue;
        const CQuality quality = calculateOutlineQuality(*word) * shapeQuality;
        // The outline can only lower the product, so a word that failed on shape alone could not
        // have passed here.
        if (quality <= MinPunchQuality)
            continue;
        CShadowPunchHypothesis* const punchHole = new CShadowPunchHypothesis;
        punchHoles.Add(punchHole);
        punchHole->Rect = word->GetRect();
        punchHole->AddObject(word);
        punchHole->Quality = quality;
    }
}

// Rates whether the mark looks like a hole: as black as a disc, as wide as it is high, and larger than letters but not
// by much.
CQuality CShadowPunchHypothesesExtractor::calculateShapeQuality(const CWordFragment& word) const {
    const CSRect& rect = word.GetRect();
    const int smaller = std::min(rect.Width(), rect.Height());
    const int larger = std::max(rect.Width(), rect.Height());
    // The mean of the half sides. A mark of 20 by 20 gives a radius of 10 and a disc of 314
    // pixels; black counts from 282 to 345 then fit fully, and the rating fades out towards 157
    // and 471.
    const double radius = (rect.Width() + rect.Height()) / 4.0;
    const int disc = Round(radius * radius * std::numbers::pi);
    const CFuzzyIntervalBase<int> discPixels(disc / 2, static_cast<int>(9LL * disc / 10),
        static_cast<int>(11LL * disc / 10), static_cast<int>(15LL * disc / 10));
    const CQuality areaQuality = discPixels.CalculateQuality(word.GetRasterInfo()->BlackPixels);
    // Sides of 22 and 20 still count as round, while 30 and 20 do not count at all.
    const CQuality roundness =
        FallingQuality(Kst::rational(larger, smaller), {Kst::rational(11, 10), Kst::rational(15, 10)});
    // With a text height of 20 the smaller side has to grow from 15 to 30 for a full rating, and
    // the larger one starts to lose at 60 and has lost everything at 100.
    const CQuality minSize = RisingQuality(smaller, {3 * textHeight / 4, 15 * textHeight / 10});
    const CQuality maxSize = FallingQuality(larger, {3 * textHeight, 5 * textHeight});
    return maxSize * (roundness * areaQuality) * minSize;
}

// How much of the outline lies on the expected circle.
CQuality CShadowPunchHypothesesExtractor::calculateOutlineQuality(const CWordFragment& word) const {
    const CSRect& rect = word.GetRect();
    const int tolerance = ConvertPointsToPixels(1, extractedObjects.GetResolution());
    Kst::CArray<int> profile;
    if (!calculateRingProfile(rect, tolerance, profile))
        return CQuality::WorstQuality;
    const int radius = Kst::rational(rect.Width() + rect.Height(), 4).Round();
    // The peak is sought only near the radius that the box suggests, so a strong ring of another
    // size inside the mark does not count.
    const int peak =
        FindMaxIndex(profile.GetPtr(), std::max(radius - tolerance, 0), std::min(radius + tolerance, profile.Size()));
    const int fullOutline = 2 * rect.Height(); // two ends of a run in each row
    // A mark 40 high can have 80 ends, so 60 on the circle give three quarters. The cap is needed
    // because broken rows have more than two ends.
    return CQuality(std::min(profile[peak], fullOutline), fullOutline);
}

// Counts for each radius around the centre the run ends that are about so far from it. False: there is no ink.
bool CShadowPunchHypothesesExtractor::calculateRingProfile(
    const CSRect& rect, int tolerance, Kst::CArray<int>& profile) const {
    // The cut is made by rectangle, so ink of neighbours that reaches into it is counted as well.
    const Kst::CPtr<Image::IImage> spot = CutRectFromImage(*extractedObjects.GetRunLengthImage(), rect);
    const Kst::CRect bounds = CreateImageServices()->GetBlackBoundingRect(*spot);
    if (bounds.IsEmpty())
        return false;
    // The centre is that of the ink found, in coordinates of the cut-out image and not of the
    // page.
    const int centreX = (bounds.Left + bounds.Right) / 2;
    const int centreY = (bounds.Top + bounds.Bottom) / 2;
    const int size = 2 * (rect.Width() + rect.Height());
    profile.SetSize(size);
    const Kst::CPtr<Image::IRLEImageReader> reader = GetRleImageReader(*spot);
    for (int y = bounds.Top; y < bounds.Bottom; y++) {
        for (const Image::CRleRun* run = reader->GetRow(y); run->Start != Image::RleRowEnd.Start; run++) {
            for (const int x : {run->Start, run->End}) {
                const int distance = Round(std::hypot(x - centreX, y - centreY));
                const int begin = std::max(distance - tolerance, 0);
                const int end = std::min(distance + tolerance, size - 1);
                if (begin >= end)
                    continue;
                // Marks only where a range of radii begins and ends; the running sum at the end
                // turns the marks into counts. An end at distance 10 with a tolerance of 4 adds
                // one to the radii 6 to 13.
                profile[begin]++;
                profile[end]--;
            }
        }
        reader->ReleaseRow(y);
    }
    AccumulateInPlace(profile.GetPtr(), 0, size);
    return true;
}

}
