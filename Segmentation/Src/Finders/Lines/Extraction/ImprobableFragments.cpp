/*
 * Weighs how much of a free fragment is covered by seals or textures, and marks it as used when
 * that is too much. The fragments stay in the context; only their marks change. As the intake
 * clears the marks, this has to run after it.
 */
#include "Finders/Lines/Extraction/ImprobableFragments.h"
#include "Finders/Lines/Extraction/LinesExtractionContext.h"
#include <ExtractedObjects.h>
#include <PageAreas.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <Region.h>

namespace Folian {

namespace {

constexpr CQuality MaxSealShare = 512;
constexpr CQuality MaxTextureShare = 768;

// The share of the fragment that is on seals, less for good text.
bool isOnSeal(const CLinesExtractionContext& context, const CWordFragment& fragment) {
    // From a quality of 992 on nothing is left of `noTextQuality`, so good text is kept even in
    // the middle of a seal.
    const CQuality textQuality = RisingQuality(fragment.GetQuality().GetValue(), {768, 992});
    const CQuality noTextQuality = CQuality::BestQuality.GetValue() - textQuality.GetValue();
    return noTextQuality * context.GetProbabilityQuality(fragment) > MaxSealShare;
}

long long calculateCommonArea(const CRegionObject& a, const CRegionObject& b) {
    if (!DoRectsOverlap(a.GetRect(), b.GetRect()))
        return 0;
    if (a.HasFreeShape() && b.HasFreeShape())
        return a.GetOwnRegion()->GetCommonArea(*b.GetOwnRegion());
    if (a.HasFreeShape())
        return a.GetOwnRegion()->GetPixelCountInRect(b.GetRect());
    if (b.HasFreeShape())
        return b.GetOwnRegion()->GetPixelCountInRect(a.GetRect());
    return IntersectRects(a.GetRect(), b.GetRect()).Area();
}

// Answers how much of the fragment lies on textures. Areas of unknown quality say nothing.
CQuality calculateTextureShare(const CLinesExtractionContext& context, const CWordFragment& fragment) {
    auto textures = context.ExtractedObjects.GetTextureAreas().FindInRect(fragment.GetRect());
    const long long area = fragment.HasFreeShape() ? fragment.GetOwnRegion()->GetArea() : fragment.GetRect().Area();
    long long coveredArea = 0;
    for (const CTextureArea* texture : textures) {
        // A texture counts by its quality: at half of the best, 600 common pixels add 300.
        if (texture->GetQuality().IsDefined())
            coveredArea += texture->GetQuality().Scale(calculateCommonArea(*texture, fragment));
        // Overlapping textures are counted more than once, so the sum may pass the area; stopping
        // here keeps the share in range. A fragment with an area of 0 does not get to the division
        // below either.
        if (coveredArea >= area)
            return CQuality::BestQuality;
    }
    return coveredArea == 0 ? CQuality::WorstQuality : CQuality(coveredArea, area);
}

}

void ExcludeImprobableFragments(const CLinesExtractionContext& context) {
    if (!context.Options.UseProbabilities)
        return;
    for (const CWordFragment* fragment : *context.Fragments) {
        if (IsFragmentUsed(*fragment))
            continue;
        // Textures are searched only for fragments that a seal has not already ruled out.
        if (isOnSeal(context, *fragment) ||
            (context.Options.UseAccurateProbabilities && calculateTextureShare(context, *fragment) > MaxTextureShare))
            SetFragmentUsed(*fragment, true);
    }
}

}
