/*
 * Decides which objects of a search belong to the document and shapes its region around them. Each
 * object gets a status of inside, outside or undecided in the shared result, and the steps of Find
 * refine these statuses together with the result's rectangle. The inner areas of the context are
 * binding: objects within them start as inside, and the rectangle must go on including them. The
 * order of the steps matters, since later ones look up statuses set earlier and measure objects
 * against the rectangle as narrowed so far.
 */
#include "Finders/Shadows/ShadowFinder.h"

#include "Finders/Shadows/ShadowNoiseRemover.h"
#include "Finders/Shadows/ShadowRegionFormer.h"
#include "Finders/Shadows/ShadowTools.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <LanguageKind.h>
#include <PageAreas.h>
#include <PageObjectsSource.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// A word whose longer side is below this stays undecided in settleObjects.
constexpr int MinExaminedWordSize = 5; // pixels

// Of the part of an object that lies outside the document.
const CQuality MinOutsideShare = 614;
// An object whose share falls between the two limits stays undecided.
const CQuality MaxInsideShare = 255;

// One rectangle around all inner areas, so the gaps between them count as inner too.
CSRect getInnerRect(const CShadowSearchContext& context) {
    return UniteRects(context.InnerAreas);
}

// Passes each object with its own type, which lets a generic action such as the one in
// settleObjects tell words from the rest.
template <class TAction> void forEachObject(const CShadowSearchContext& context, TAction action) {
    for (const CWordFragment* const word : *context.WordFragments)
        action(*word);
    for (const CBlackSeparator* const separator : *context.BlackSeparators)
        action(*separator);
    for (const CDottedSeparator* const separator : *context.DottedSeparators)
        action(*separator);
    for (const CInvertedZone* const zone : *context.InvertedZones)
        action(*zone);
}

// The first mark wins: an object that already has a status keeps it. Objects must lie wholly
// within the region; the test against its bounds comes first to spare the closer one.
void markObjectsInside(const Image::IRegion& region, TShadowObjectStatus status, const CShadowSearchContext& context,
    CShadowObjectStatuses& statuses) {
    const CSRect bounds(region.GetBoundingRect());
    forEachObject(context, [&](const CRegionObject& object) {
        if (!statuses.Has(&object) && bounds.IncludesRect(object.GetRect()) && IsObjectInsideRegion(object, region))
            statuses.Add(&object, status);
    });
}

// The object must already have a status. Finding it inside would mean that the search rectangle
// had lost part of the inner areas.
void markOutside(const CRectangularArea& object, CShadowObjectStatuses& statuses) {
    TShadowObjectStatus& status = statuses.Get(&object);
    Kst::Check(status != SOS_Inside);
    status = SOS_Outside;
}

// Settles the undecided objects that lie, for the greater part, on one side of the document's border.
void settleObjects(const CShadowSearchContext& context, CShadowFinderResult& result) {
    forEachObject(context, [&](const auto& object) {
        TShadowObjectStatus& status = result.Statuses.Get(&object);
        if (status != SOS_Undecided)
            return;
        const CSRect& rect = object.GetRect();
        constexpr bool isWord = std::is_same_v<decltype(object), const CWordFragment&>;
        if (isWord && std::max(rect.Width(), rect.Height()) < MinExaminedWordSize)
            return;
        const long long area = object.HasFreeShape() ? object.GetOwnRegion()->GetArea() : rect.Area();
        // The share lying outside the rectangle: an object of 1000 pixels with 300 of them inside
        // gives 700 of 1000.
        const CQuality share(area - GetObjectAreaInRect(object, result.Rect), area);
        if (share >= MinOutsideShare)
            status = SOS_Outside;
        else if (share <= MaxInsideShare)
            status = SOS_Inside;
    });
}

}

// The area and page objects are held by reference and must outlive the finder.
CShadowFinder::CShadowFinder(const Image::IRegion& analysedArea, const Scrivo::IPageObjects& pageObjects)
    : analysedArea(analysedArea), pageObjects(pageObjects), languageKind(pageObjects.GetPageInfo()->GetLanguageKind()) {
}

Kst::CPtrOwner<CShadowFinderResult> CShadowFinder::Find(const CShadowSearchContext& context) const {
    Kst::CPtrOwner<CShadowFinderResult> result(new CShadowFinderResult);
    // Gives every object a status, which the steps below look up without checking that it exists.
    setInitialStatuses(context, *result);
    result->Rect = findSearchRect(context);
    if (result->Rect.IsEmpty())
        return {};
    dropObjectsOutside(context, *result);

    CShadowNoiseRemover(pageObjects).RemoveNoise(context, *result);
    if (result->Rect.IsEmpty())
        return {};
    const CSRect innerRect = getInnerRect(context);
    // Noise removal may shrink the rectangle, but must not cut into the inner areas.
    Kst::Check(innerRect.IsEmpty() || result->Rect.IncludesRect(innerRect));
    // Waits for noise removal, because the shares are measured against the rectangle that it
    // leaves.
    settleObjects(context, *result);

    const CShadowRegionFormer former(analysedArea, pageObjects, context, *result);
    // Both rectangles start from the current one and are adjusted by FindRects. The former was
    // given the result itself, so the tight rectangle is stored there only after the region has
    // been formed.
    CSRect tightRect = result->Rect;
    CSRect wideRect = result->Rect;
    former.FindRects(tightRect, wideRect);
    result->Region = former.FormRegion(tightRect, wideRect);
    result->Rect = tightRect;
    return result;
}

void CShadowFinder::setInitialStatuses(const CShadowSearchContext& context, CShadowFinderResult& result) {
    // Inner areas are marked first, so an object lying in both inner and outer areas stays inside.
    markObjectsInside(*CreateRegion(getInnerRect(context)), SOS_Inside, context, result.Statuses);
    markObjectsInside(*CreateRegionFromRects(context.OuterAreas), SOS_Outside, context, result.Statuses);
    forEachObject(context, [&](const CRegionObject& object) {
        if (!result.Statuses.Has(&object))
            result.Statuses.Add(&object, SOS_Undecided);
    });
}

// The analysed part of the page, without the wedges that a leaning scan has at its sides, and all inner areas.
CSRect CShadowFinder::findSearchRect(const CShadowSearchContext& context) const {
    const CSRect pageRect = pageObjects.GetExtractedObjects()->GetPageRect();
    // At most a quarter of the width is cut from each side, so at least half remains: on a page
    // 2000 pixels wide, a lean of 700 gives a wedge of 500. The unary plus below yields a value of
    // the same type as the sum beside it, as std::min and std::max require.
    const int wedge = std::min(CalculateLean(pageObjects.GetSkewAngle(), pageRect.Height()), pageRect.Width() / 4);
    CSRect rect(std::min(+pageRect.Right, pageRect.Left + wedge), pageRect.Top,
        std::max(+pageRect.Left, pageRect.Right - wedge), pageRect.Bottom);
    rect.IntersectRect(CSRect(analysedArea.GetBoundingRect()));
    // United last, so that inner areas survive even where they reach into a wedge or beyond the
    // analysed area. Find checks for this later.
    rect.UnionRect(getInnerRect(context));
    return rect;
}

void CShadowFinder::dropObjectsOutside(const CShadowSearchContext& context, CShadowFinderResult& result) const {
    for (const CWordFragment* const word : *context.WordFragments) {
        // A poor word must have at least a tenth of its rectangle in common with the search
        // rectangle: of 600 pixels, 59 are too few and 60 are enough. A word of sufficient quality
        // stays with any overlap.
        const long long commonArea = IntersectRects(word->GetRect(), result.Rect).Area();
        const bool isBad = word->GetQuality() < getMinQuality(*word);
        if (commonArea == 0 || (isBad && commonArea * 10 < word->GetRect().Area()))
            markOutside(*word, result.Statuses);
    }
    // Separators stay if they touch the rectangle at all. Inverted zones are not dropped here;
    // settleObjects judges them by their share.
    for (const CBlackSeparator* const separator : *context.BlackSeparators) {
        if (!separator->GetRect().Intersects(result.Rect))
            markOutside(*separator, result.Statuses);
    }
    for (const CDottedSeparator* const separator : *context.DottedSeparators) {
        if (!separator->GetRect().Intersects(result.Rect))
            markOutside(*separator, result.Statuses);
    }
}

// Languages with intricate letters get lower limits, and words with a free shape must meet higher
// ones than rectangular words.
CQuality CShadowFinder::getMinQuality(const CWordFragment& word) const {
    if (HasIntricateLetters(languageKind))
        return word.HasFreeShape() ? 512 : 102;
    return word.HasFreeShape() ? 749 : 478;
}

}
