/*
 * Shapes the left or right border of the document as a staircase that keeps its objects and leaves
 * foreign ones out. Objects are first sorted by status, words before inverted zones, as an
 * undecided zone takes the status of light words on it. The sorted lists give one region for the
 * document and one for what is foreign near that side. Where the two do not overlap sideways the
 * border is straight, in a narrow overlap it is a single cut, and in a wider one it is the
 * cheapest path through bands of one text height.
 */
#include "Finders/Shadows/ShadowSideCutter.h"

#include <algorithm>
#include <cstdlib>
#include <Histogram.h>
#include <PageAreas.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// At 300 dpi this is about 83 pixels.
constexpr int MinPictureSide = 20; // points; smaller marks are no pictures on an inverted zone
constexpr int InnerPixelCost = 1000; // for one on the wrong side of the border; others cost 1
// With a text height of 30, the border can move by at most 120 pixels from one band to the next.
constexpr int MaxStepWidth = 4; // text heights

// Compares true shapes and not only hulls, since the hull of a free shape can cover much that the
// shape leaves open. Objects whose rectangles do not meet are ruled out first at little cost.
bool doShapesMeet(const CRegionObject& a, const CRegionObject& b) {
    if (!a.GetRect().Intersects(b.GetRect()))
        return false;
    if (a.HasFreeShape() && b.HasFreeShape())
        return a.GetOwnRegion()->Intersects(*b.GetOwnRegion());
    return a.HasFreeShape() ? a.GetOwnRegion()->IntersectsRect(b.GetRect())
                            : !b.HasFreeShape() || b.GetOwnRegion()->IntersectsRect(a.GetRect());
}

long long getArea(const CRegionObject& object) {
    return object.HasFreeShape() ? object.GetOwnRegion()->GetArea() : object.GetRect().Area();
}

// The pixels of a region in the columns of a band before each of its columns, and in all of them.
class CColumnSums {
public:
    CColumnSums(const Image::IRegion& region, const CSRect& band) {
        // A run that ends at the right edge of the band writes to index width + 1, hence the two
        // extra entries.
        sums.SetSize(band.Width() + 2);
        for (int y = band.Top; y < band.Bottom; y++) {
            for (const Image::CRleRun* run = region.GetRowRuns(y); run->Start != Image::RleRowEnd.Start; run++) {
                const int begin = std::max(run->Start, band.Left);
                const int end = std::min(run->End, band.Right);
                if (begin >= end)
                    continue;
                // Marking only the two ends makes a run cost the same whatever its length. In a
                // band that starts at 100, the run from 102 to 105 gives +1 at index 3 and -1 at
                // index 6.
                sums[begin - band.Left + 1]++;
                sums[end - band.Left + 1]--;
            }
        }
        AccumulateInPlace(sums.GetPtr(), 0, sums.Size()); // pixels of the column before
        // Now index i holds the pixels of the columns 0 to i - 1: for a single run over the
        // columns 2 to 4, that is 0 at index 2, 1 at index 3 and 3 at index 5.
        AccumulateInPlace(sums.GetPtr(), 0, sums.Size());
    }

    // Valid from 0, which gives nothing, to the width of the band, which gives all.
    long long GetBefore(int column) const { return sums[column]; }
    long long GetFrom(int column) const { return sums.Last() - sums[column]; }

private:
    Kst::CArray<int> sums;
};

// Finds for each place the cheapest one of the band above, at most `reach` away, when each column of distance costs 1.
// The first or the last of equal ones is taken. Each direction is one pass over a window in which only places stay that
// can still become the cheapest.
void findCheapestPredecessors(
    const Kst::CArray<long long>& costs, int reach, bool isFirstPreferred, Kst::CArray<int>& predecessors) {
    const int size = costs.Size();
    const auto getCost = [&](int from, int to) { return costs[from] + std::abs(from - to); };
    predecessors.SetSize(size);
    Kst::CArray<int> window;
    window.SetSize(size);
    for (const bool isForward : {true, false}) {
        int first = 0;
        int end = 0;
        for (int i = 0; i < size; i++) {
            const int place = isForward ? i : size - 1 - i;
            // Going forward, a new place lies to the right of those in the window, going back to
            // the left of them, so which one should win a tie depends on the direction.
            const bool isNewPreferred = isForward != isFirstPreferred;
            // With each further step all places in the window get dearer by 1 alike. An old one
            // that is no cheaper than the new place now will thus not be so later either, and it
            // drops out of reach sooner.
            while (end > first) {
                const long long oldCost = getCost(window[end - 1], place);
                if (oldCost < costs[place] || (oldCost == costs[place] && !isNewPreferred))
                    break;
                end--;
            }
            window[end++] = place;
            // The place itself is in the window at distance 0, so this loop stops and each place
            // gets a predecessor.
            while (std::abs(window[first] - place) > reach)
                first++;
            // Costs in the window never fall from front to back, so the front is the cheapest. For
            // the costs 5, 0, 9, 9 and a reach of 1, the predecessors after both directions are 1,
            // 1, 1 and 3.
            const int found = window[first];
            if (isForward) {
                predecessors[place] = found;
                continue;
            }
            // The forward pass has found the best place up to this one, and the pass back finds
            // the best from it on, so comparing the two covers the whole reach.
            const long long otherCost = getCost(predecessors[place], place);
            const long long cost = getCost(found, place);
            if (cost < otherCost || (cost == otherCost && !isFirstPreferred))
                predecessors[place] = found;
        }
    }
}

// The middle of the places with most foreign pixels on the outer side and most of the document on the inner one.
int findNarrowCut(bool isLeft, const CSRect& place, const Image::IRegion& document, const Image::IRegion& foreign) {
    const CColumnSums documentSums(document, place);
    const CColumnSums foreignSums(foreign, place);
    int first = 0;
    int last = 0;
    long long bestScore = LLONG_MIN;
    for (int i = 0; i < place.Width(); i++) {
        const long long difference = foreignSums.GetBefore(i + 1) - documentSums.GetBefore(i + 1);
        // On the right, the document lies before the border and the foreign pixels after it, so
        // the sign turns.
        const long long score = isLeft ? difference : -difference;
        if (score > bestScore) {
            bestScore = score;
            first = i;
        }
        // Equal scores widen the range, which draws the cut towards the middle of a gap instead of
        // its edge.
        if (score == bestScore)
            last = i;
    }
    return place.Left + (first + last) / 2;
}

}

// By their status.
struct CShadowSideCutter::CObjects {
    // The status is the index, so the values of the three statuses must be 0 to 2.
    Kst::CArray<const CWordFragment*> Words[3];
    Kst::CArray<const CRegionObject*> Others[3];
};

// Keeps references, so the area, the context and the result must outlive the cutter. The inner
// areas are united once here, so areas added to the context later are not seen in this region.
CShadowSideCutter::CShadowSideCutter(const Image::IRegion& analysedArea, const CShadowSearchContext& context,
    const CShadowFinderResult& result, int resolution)
    : analysedArea(analysedArea),
      context(context),
      result(result),
      resolution(resolution),
      innerRegion(CreateRegionFromRects(context.InnerAreas)) {
}

Kst::CPtr<Image::IRegion> CShadowSideCutter::Cut(bool isLeft, const CSRect& rect) const {
    CObjects objects;
    sortObjects(objects);
    Kst::CPtr<Image::IRegion> cutRegion = IntersectRegions(*CreateRegion(rect), analysedArea);
    const Kst::CPtr<Image::IRegion> document = createObjectsRegion(objects, SOS_Inside, result.Rect, true);
    // Without document pixels there is nothing to fit the border to, so the rectangle is only
    // clipped to the area.
    if (document->IsEmpty())
        return cutRegion;

    const CSRect areaRect(analysedArea.GetBoundingRect());
    const CSRect documentRect(document->GetBoundingRect());
    // Foreign objects count only up to the middle of the document, so that those at the opposite
    // side do not pull this border.
    const int middle = (documentRect.Left + documentRect.Right) / 2;
    const CSRect half = isLeft ? CSRect(areaRect.Left, documentRect.Top, middle, documentRect.Bottom)
                               : CSRect(middle, documentRect.Top, areaRect.Right, documentRect.Bottom);
    const Kst::CPtr<Image::IRegion> foreign = createObjectsRegion(objects, SOS_Outside, half, false);
    // Objects that merely reach into the half come whole, so the part beyond it must go. The inner
    // areas are taken out next, so that a foreign object lying over them adds no cost for keeping
    // them.
    foreign->IntersectRect(half);
    foreign->SubtractRegion(*innerRegion);

    CSteps steps;
    findSteps(isLeft, *document, *foreign, steps);
    Kst::CArray<Kst::CRect> rects;
    for (const CStep& step : steps) {
        // Each step opens its rows from the border to the far edge of the area. The steps cover
        // just the rows of the document, so the rows above and below it are dropped as well.
        rects.Add(isLeft ? Kst::CRect(step.X, step.Top, areaRect.Right, step.Bottom)
                         : Kst::CRect(areaRect.Left, step.Top, step.X, step.Bottom));
    }
    cutRegion->Intersect(*CreateRegionFromRects(rects));
    return cutRegion;
}

// An object without a status counts as foreign.
TShadowObjectStatus CShadowSideCutter::getStatus(const CRectangularArea& object) const {
    const TShadowObjectStatus* const status = result.Statuses.Find(&object);
    return status == nullptr ? SOS_Outside : *status;
}

void CShadowSideCutter::sortObjects(CObjects& objects) const {
    for (const CWordFragment* const word : *context.WordFragments) {
        // Vertical words and pictures on inverted zones get into no list, so they neither hold the
        // border nor push it, and no zone takes its status from them.
        if (!word->IsVertical() && !isOnInvertedZones(*word))
            objects.Words[getStatus(*word)].Add(word);
    }
    for (const CBlackSeparator* const separator : *context.BlackSeparators)
        objects.Others[getStatus(*separator)].Add(separator);
    for (const CDottedSeparator* const separator : *context.DottedSeparators)
        objects.Others[getStatus(*separator)].Add(separator);
    for (const CInvertedZone* const zone : *context.InvertedZones) {
        TShadowObjectStatus status;
        // A zone that gets no status is left out and has no say in the border.
        if (findZoneStatus(*zone, objects, status))
            objects.Others[status].Add(zone);
    }
}

// Whether the word is a picture that the inverted zones stand for already.
bool CShadowSideCutter::isOnInvertedZones(const CWordFragment& word) const {
    const CSRect& rect = word.GetRect();
    // One quality above the worst is enough to keep the word, and so is a side below the least
    // size of a picture.
    if (word.GetQuality() > CQuality::WorstQuality || word.GetSecondQuality() > CQuality::WorstQuality ||
        std::min(rect.Width(), rect.Height()) < ConvertPointsToPixels(MinPictureSide, resolution))
        return false;
    auto zones = context.InvertedZones->FindInRect(rect);
    long long zonesArea = 0;
    for (const CInvertedZone* const zone : zones) {
        if (doShapesMeet(word, *zone))
            zonesArea += getArea(*zone);
    }
    // The zones must have more than two fifths of the word's area: over 4,000 pixels for a word of
    // 10,000.
    return 2 * getArea(word) / 5 < zonesArea;
}

// Finds whether the zone belongs to the document. An undecided one goes with the light words on it. False: it has none.
bool CShadowSideCutter::findZoneStatus(
    const CInvertedZone& zone, const CObjects& objects, TShadowObjectStatus& status) const {
    const TShadowObjectStatus* const knownStatus = result.Statuses.Find(&zone);
    // A settled status wins; the words are asked only about zones that the search left open or
    // gave no status.
    if (knownStatus != nullptr && *knownStatus != SOS_Undecided) {
        status = *knownStatus;
        return true;
    }
    // Two thirds of the text height, rounded to the nearest pixel: 7 for a height of 10. Smaller
    // light marks do not decide about a zone.
    const int minWordSize = (2 * context.TextHeight + 1) / 3;
    // The order is the priority: one light word of the document on the zone is enough, even next
    // to foreign ones.
    for (const TShadowObjectStatus wordStatus : {SOS_Inside, SOS_Outside, SOS_Undecided}) {
        for (const CWordFragment* const word : objects.Words[wordStatus]) {
            const CSRect& rect = word->GetRect();
            if (word->IsInverted() && std::max(rect.Width(), rect.Height()) >= minWordSize &&
                doShapesMeet(zone, *word)) {
                status = wordStatus;
                return true;
            }
        }
    }
    return false;
}

// Unites the objects that reach into the rectangle, within the analysed area.
Kst::CPtr<Image::IRegion> CShadowSideCutter::createObjectsRegion(
    const CObjects& objects, TShadowObjectStatus status, const CSRect& rect, bool withInnerAreas) const {
    Kst::CArray<CSRect> rects;
    if (withInnerAreas)
        rects.Append(context.InnerAreas);
    Kst::CArray<const Image::IRegion*> shapes; // a spotted shadow has millions of rectangles
    const auto addObjects = [&](const auto& added) {
        for (const CRegionObject* const object : added) {
            // An object that passes is added whole and not just with its part in the rectangle, so
            // a caller that needs only this part must clip the result.
            if (!object->GetRect().Intersects(rect))
                continue;
            if (object->HasFreeShape())
                shapes.Add(object->GetOwnRegion());
            else
                rects.Add(object->GetRect());
        }
    };
    addObjects(objects.Words[status]);
    addObjects(objects.Others[status]);
    const Kst::CPtr<Image::IRegion> region = CreateRegionFromRects(rects);
    std::ranges::sort(shapes, {}, &Image::IRegion::GetArea); // small ones are cheap as long as the sum is small
    for (const Image::IRegion* const shape : shapes)
        region->Unite(*shape);
    region->Intersect(analysedArea);
    return region;
}

// Finds the cheapest way through all bands from top to bottom.
void CShadowSideCutter::findSteps(
    bool isLeft, const Image::IRegion& document, const Image::IRegion& foreign, CSteps& steps) const {
    const CSRect documentRect(document.GetBoundingRect());
    const CSRect foreignRect(foreign.GetBoundingRect());
    const int edge = isLeft ? documentRect.Left : documentRect.Right;
    // Only the columns between the edge of the document and the innermost foreign pixel are in
    // dispute. On the left, with a document from 100 and foreign pixels up to 160, these are 100
    // to 160.
    const CSRect place = isLeft ? CSRect(edge, documentRect.Top, foreignRect.Right, documentRect.Bottom)
                                : CSRect(foreignRect.Left, documentRect.Top, edge, documentRect.Bottom);
    // If the foreign pixels end before the document begins, nothing is in dispute and the border
    // follows the edge of the document.
    if (foreignRect.IsEmpty() || place.IsEmpty()) {
        steps.Add({edge, documentRect.Top, documentRect.Bottom});
        return;
    }
    const int textHeight = context.TextHeight;
    if (place.Width() < textHeight) {
        steps.Add({findNarrowCut(isLeft, place, document, foreign), place.Top, place.Bottom});
        return;
    }

    Kst::CArray<long long> costs;
    // A cut can lie before the first column, between two or after the last, which makes one place
    // more than there are columns.
    costs.SetSize(place.Width() + 1);
    Kst::CArray<Kst::CArray<int>> predecessors; // of each band but the first
    for (int top = place.Top; top < place.Bottom; top += textHeight) {
        // The last band can be lower than the others. The plus makes a plain int of the
        // coordinate, as std::min needs both arguments of one type.
        const CSRect band(place.Left, top, place.Right, std::min(top + textHeight, +place.Bottom));
        steps.Add({0, band.Top, band.Bottom});
        if (top > place.Top) {
            predecessors.Add({});
            // Among equal predecessors the outer one is taken, the first on the left side and the
            // last on the right, so that the document keeps more.
            findCheapestPredecessors(costs, MaxStepWidth * textHeight, isLeft, predecessors.Last());
            // The copy is needed because a place can depend on one to its left, whose cost the
            // loop has already overwritten.
            const Kst::CArray<long long> oldCosts = costs;
            for (int i = 0; i < costs.Size(); i++) {
                const int predecessor = predecessors.Last()[i];
                costs[i] = oldCosts[predecessor] + std::abs(i - predecessor);
            }
        }
        const CColumnSums documentSums(document, band);
        const CColumnSums innerSums(*innerRegion, band);
        const CColumnSums foreignSums(foreign, band);
        for (int i = 0; i < costs.Size(); i++) {
            // On the left, document pixels before the cut are lost and foreign ones from it on are
            // kept, and both cost. On the right it is the other way round.
            const long long cost = isLeft
                ? documentSums.GetBefore(i) + foreignSums.GetFrom(i) + InnerPixelCost * innerSums.GetBefore(i)
                : documentSums.GetFrom(i) + foreignSums.GetBefore(i) + InnerPixelCost * innerSums.GetFrom(i);
            // Divided by the height, the cost is in columns like the sideways distance, and a
            // lower last band weighs as much as a full one. Cutting 5 full columns off the
            // document in a band of 30 rows costs 150 / 30 = 5, as much as a step of 5 columns.
            costs[i] += cost / band.Height();
        }
    }

    // The costs now stand for whole paths down to the last band, so the smallest one marks where
    // the best path ends.
    int column = static_cast<int>(std::ranges::min_element(costs) - costs.begin());
    for (int i = steps.Size() - 1; i >= 0; i--) {
        steps[i].X = place.Left + column;
        // The path is followed back upwards. The first band has no predecessors, so those of band
        // i are at i - 1.
        if (i > 0)
            column = predecessors[i - 1][column];
    }
}

}
