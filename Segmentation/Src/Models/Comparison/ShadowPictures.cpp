/*
 * Rates a picture that the reading without shadows loses or cuts, with votes above 0 for debris
 * and below 0 for content. Dark ground around the sheet is settled first. Otherwise a base vote
 * comes from the size of the loss on a photographed page, or from the picture classifier weighted
 * by the lost area. Marks of a sure picture or a screenshot then lower it. Last, a cut picture is
 * checked for a drawn frame, and one lost whole for the white around it, both of which speak for
 * content.
 */
#include "Models/Comparison/ShadowLosses.h"

#include "Finders/Pictures/PictureClassifier.h"
#include "FoundLayout/FoundPictureBlock.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <Rounding.h>
#include <SeparatorVariant.h>
#include <TextExtents.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr int VotesOfDarkFrame = 31;

// Of a photographed page, where nothing tells pictures from shadows
constexpr int VotesOfLostPhoto = 31;
// Less than for a photo lost whole, so a cut never counts as much as a full loss.
constexpr int MaxVotesOfCutPhoto = 25;
constexpr int CutPhotoUnit = 2; // points of height

// By the lost share of the area that is kept, which counts up to a bound.
const Kst::rational MaxLostShare = Kst::rational::FromDouble(0.46986728582451703);
// Scaled by the lost share, which is at most about 0.47, so no more than 211 votes are ever
// reached.
constexpr int VotesOfDescriptivePicture = 449;
constexpr int MaxVotesOfIsolatedPicture = 69;

constexpr int VotesOfSurePicture = 36;
constexpr int VotesOfScreenshot = 1;
constexpr int MaxVotesOfFrame = 5;

// Rates how much of a side of the picture separators draw, both of the whole side and of what is lost of it.
CQuality rateFrameSide(const IExtractedObjects& objects, const CSRect& picture, const CSRect& lostPart,
    const CSRect& sideRect, bool isVertical) {
    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariants(objects, sideRect, isVertical, {SK_Black, SK_Gradient}, separators);
    Kst::CArray<CShortInterval> intervals;
    for (const CSeparatorVariant& separator : separators) {
        if (!separator.GetRect().IsEmpty())
            intervals.Add(GetExtentAlong(separator.GetRect(), isVertical));
    }
    // Merged first because only the best single interval counts; a side drawn in overlapping
    // pieces would otherwise be rated by one of them.
    MergeIntervals(intervals, 0);
    const CShortInterval side = GetExtentAlong(picture, isVertical);
    const CShortInterval lostSide = GetExtentAlong(lostPart, isVertical);
    CQuality best = CQuality::WorstQuality;
    for (const CShortInterval& interval : intervals) {
        // With a side from 0 to 1000 of which 800 to 1000 is lost, a separator from 500 to 1000
        // gives 0.5 * 1 = 0.5. One that lies only in the kept part gives 0.
        best = std::max(best,
            CQuality(GetCommonLength(interval, side), side.Length()) *
                CQuality(GetCommonLength(interval, lostSide), lostSide.Length()));
    }
    return best;
}

// Looks for separators in strips one pixel thick along the sides, widened across by a point. The
// better upright side is multiplied by the better level one, so two sides that meet are enough,
// but two parallel ones give nothing.
CQuality rateFrame(const CShadowLosses& losses, const CSRect& picture, const CSRect& lostPart) {
    const IExtractedObjects& objects = *losses.Context.GetPageObjects()->GetExtractedObjects();
    const int margin = losses.ConvertPoints(1);
    const auto rateSide = [&](CSRect side, bool isVertical) {
        side.InflateRect(isVertical ? margin : 0, isVertical ? 0 : margin);
        return rateFrameSide(objects, picture, lostPart, side, isVertical);
    };
    // Binds the members of the rectangle in the order of their declaration, so it depends on that
    // order.
    const auto [left, top, right, bottom] = picture;
    return std::max(rateSide({left, top, left + 1, bottom}, true), rateSide({right - 1, top, right, bottom}, true)) *
        std::max(rateSide({left, top, right, top + 1}, false), rateSide({left, bottom - 1, right, bottom}, false));
}

int getGap(const CSRect& a, const CSRect& b) {
    return std::max(CalculateHorzGap(a, b), CalculateVertGap(a, b));
}

// A word of free shape can have a rectangle that reaches far beyond its ink, so the gap is taken
// from the pieces of its region near the picture. Without any piece there the result is maxGap.
// The region is copied, as the cut would change the word's own.
int getGap(const CWordFragment& word, const CSRect& picture, int maxGap) {
    if (!word.HasFreeShape())
        return getGap(word.GetRect(), picture);
    const CSRect surroundings = InflatedRect(picture, maxGap);
    const Kst::CPtr<Image::IRegion> region = word.GetOwnRegion()->Copy();
    region->IntersectRect(surroundings);
    Kst::CArray<CSRect> rects;
    GetRegionRects(*region, rects);
    int gap = maxGap;
    for (const CSRect& rect : rects)
        gap = std::min(gap, getGap(rect, picture));
    return gap;
}

// Measures the white from the picture to the border of the page or to larger words around it.
int measureClearance(const CShadowLosses& losses, const CSRect& picture, int maxClearance) {
    const CSRect page(losses.PageRegion.GetBoundingRect());
    // The border of the page bounds the white too: a picture that touches it has a clearance of 0.
    int clearance = std::min({maxClearance, picture.Left - page.Left, page.Right - picture.Right,
        picture.Top - page.Top, page.Bottom - picture.Bottom});
    const CSRect surroundings = InflatedRect(picture, maxClearance);
    auto words = losses.Context.GetPageObjects()->GetExtractedObjects()->GetWordFragments().FindInRect(surroundings);
    const long long maxSpeckArea = static_cast<long long>(losses.TextHeight) * losses.TextHeight;
    for (const CWordFragment* const word : words) {
        // Only the part of a word outside the picture counts, and it has to exceed a square of the
        // text height, so specks do not spoil the clearance.
        if (!picture.IncludesRect(word->GetRect()) &&
            word->GetRegion()->GetArea() - GetObjectAreaInRect(*word, picture) > maxSpeckArea)
            clearance = std::min(clearance, getGap(*word, picture, clearance));
    }
    return clearance;
}

// Whether it is the dark ground around the sheet, with the document in it.
bool isDarkFrame(const CShadowLosses& losses, const CSRect& picture) {
    return picture.IncludesRect(losses.GetKeptRect()) && !losses.SheetRect.IncludesRect(picture);
}

}

int RateLostPicture(const CShadowLosses& losses, const CFoundPictureBlock& picture, const Image::IRegion& lostPart) {
    if (isDarkFrame(losses, picture.GetRect()))
        return VotesOfDarkFrame;
    const Image::IRegion& region = *picture.GetRegion();
    const CSRect lostRect(lostPart.GetBoundingRect());
    const bool isCut = lostRect != picture.GetRect();
    const long long keptArea = losses.KeptArea.GetArea();
    // The loss is measured against the kept area, not against the picture. When nothing is kept,
    // the bound stands in for a division by zero.
    const Kst::rational lostShare = keptArea == 0
        ? MaxLostShare
        : std::min(MaxLostShare, Kst::rational(region.GetArea() - region.GetCommonArea(losses.KeptArea), keptArea));

    int votes = 0;
    if (losses.Context.GetPageObjects()->IsSourceImagePhoto()) {
        votes = isCut ? std::min(MaxVotesOfCutPhoto, lostRect.Height() / losses.ConvertPoints(CutPhotoUnit))
                      : VotesOfLostPhoto;
    } else {
        CPictureClassifier classifier(losses.Context.GetPageObjects());
        classifier.AddFreeSpaceTest(losses.Context.IsCjkModelRequested());
        const CQuality quality = classifier.GetPictureQuality(region, u"Pictures.PictureDescriptive");
        // At the largest share worst is -105 and best 211. Quality 0 then gives 105 votes for the
        // loss, full quality 211 against it, and the balance lies at about a third.
        const int worst = (-VotesOfDescriptivePicture * lostShare / 2).Round();
        const int best = (VotesOfDescriptivePicture * lostShare).Round();
        votes = -(worst + ToVotes(quality, best - worst));
    }
    if (picture.HasSecondFlag())
        votes -= VotesOfSurePicture;
    if (picture.GetKind() == Scrivo::PIK_Screenshot)
        votes -= VotesOfScreenshot;

    if (isCut) {
        return region.IsRectangular() && region.ContainsRegion(lostPart)
            ? votes - ToVotes(rateFrame(losses, picture.GetRect(), lostRect), MaxVotesOfFrame)
            : votes;
    }
    const int maxClearance = std::max(losses.TextHeight, losses.ConvertPoints(2)) + 1;
    // With a text height of 20 pixels and 2 points below that, the maximum is 21 and 1 is taken
    // off. Full white leaves 20, which is 65 votes of 69 at the largest share; no white leaves -1
    // and adds 3 votes for the loss.
    const int clearance = measureClearance(losses, picture.GetRect(), maxClearance) - std::min(maxClearance / 4 - 1, 1);
    const int maxVotes = (MaxVotesOfIsolatedPicture * lostShare / MaxLostShare).Round();
    // For a maximum below 4 the offset above is negative and raises the clearance, so it is
    // bounded again here.
    return votes - std::min(clearance, maxClearance) * maxVotes / maxClearance;
}

}
