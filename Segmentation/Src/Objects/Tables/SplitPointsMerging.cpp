/*
 * Reduces a list of table cuts by replacing those close together with one cut made of all their
 * parts. The list is split by orientation and each direction gets its own merger, so that "across"
 * and "along" mean one axis throughout a merger. One test of kinds, distance and text decides
 * every join, and after a join the search starts again, because the larger cut may reach others.
 * The text between cuts is looked up in a profile that is built on first need and kept for that
 * merger.
 */
#include "Objects/Tables/SplitPointsMerging.h"

#include <algorithm>
#include <Histogram.h>
#include <LineFragment.h>
#include <RectTools.h>

namespace Folian {

namespace {

// The cuts of one direction.
class CSplitPointsMerger {
public:
    CSplitPointsMerger(bool areVertical, int tolerance, TSplitPointKindsMode kindsMode, const CLineFragments* lines)
        : areVertical(areVertical), tolerance(tolerance), kindsMode(kindsMode), lines(lines) {}

    void Merge(CSplitPoints& splitPoints) const {
        if (splitPoints.Size() < 2)
            return;
        // Joining starts from the last cut of the list, so the order affects what goes together.
        SortSplitPointsByPosition(splitPoints);
        CSplitPoints explicitSplitPoints;
        ExtractExplicitSplitPoints(splitPoints, explicitSplitPoints);
        mergeAmongThemselves(explicitSplitPoints);
        mergeAmongThemselves(splitPoints);
        // This comes before mergeInto, whose gap test is narrower: a white cut close to one drawn
        // cut and a little farther from a second could simply join the first there.
        if (kindsMode == SKM_Any)
            removeTouchingTwo(explicitSplitPoints, splitPoints);
        mergeInto(explicitSplitPoints, splitPoints);
        splitPoints.Append(explicitSplitPoints);
        SortSplitPointsByPosition(splitPoints);
    }

private:
    const bool areVertical;
    const int tolerance;
    const TSplitPointKindsMode kindsMode;
    const CLineFragments* const lines;
    // How much text there is up to each coordinate across the cuts. Calculated when first needed.
    mutable bool isTextKnown = false;
    // The coordinate that element 0 of the profile stands for.
    mutable int textStart = 0;
    mutable Kst::CArray<int> textProfile;

    CShortInterval getExtent(const CSRect& rect) const { return CSplitPoint::GetExtentAcross(areVertical, rect); }

    void calculateTextProfile() const {
        // Set before the early return, so that an empty map is not measured again; the profile
        // then stays empty.
        isTextKnown = true;
        const CSRect rect = lines->GetMap().GetObjectsRect();
        if (rect.IsEmpty())
            return;
        textStart = getExtent(rect).Begin;
        // One element more than the extent, so that a line reaching the far edge has a place for
        // its decrement.
        textProfile.SetSize(getExtent(rect).Length() + 1);
        for (const CLineFragment* line : *lines) {
            const CShortInterval extent = getExtent(line->CalculateRoughKernelRect());
            const int begin = std::max(extent.Begin - textStart, 0);
            const int end = std::min(extent.End - textStart, textProfile.Size() - 1);
            if (begin >= end)
                continue;
            // Marks where a line begins and ends. The first pass below turns the marks into the
            // number of lines at each coordinate, the second into a running total: a line over 2
            // to 5 gives 0 0 1 0 0 -1, then 0 0 1 1 1 0, then 0 0 1 2 3 3.
            textProfile[begin]++;
            textProfile[end]--;
        }
        AccumulateInPlace(textProfile.GetPtr(), 0, textProfile.Size());
        AccumulateInPlace(textProfile.GetPtr(), 0, textProfile.Size());
    }

    bool canMerge(const CSplitPoint& a, const CSplitPoint& b) const {
        if ((kindsMode == SKM_Equal && a.GetPartKinds() != b.GetPartKinds()) ||
            (kindsMode == SKM_Common && (a.GetPartKinds() & b.GetPartKinds()) == 0))
            return false;
        const CShortInterval extentA = getExtent(a.GetRect());
        const CShortInterval extentB = getExtent(b.GetRect());
        // With a tolerance of 6 the distance is 4, so gaps of up to 3 pass: 10 to 12 and 15 to 17
        // are near, since 15 < 16. Cuts farther apart can still pass by their positions, if these
        // differ by less than 6.
        const int distance = tolerance / 2 + 1;
        const bool areNear = extentA.Begin - distance < extentB.End && extentB.Begin < extentA.End + distance;
        return (areNear || std::abs(a.GetPosition() - b.GetPosition()) < tolerance) && !isTextBetween(a, b);
    }

    bool isTextBetween(const CSplitPoint& a, const CSplitPoint& b) const {
        if (lines == nullptr)
            return false;
        if (!isTextKnown)
            calculateTextProfile();
        const CSplitPoint& first = a.GetPosition() < b.GetPosition() ? a : b;
        const CSplitPoint& second = a.GetPosition() < b.GetPosition() ? b : a;
        const CShortInterval strip(getExtent(first.GetRect()).End, getExtent(second.GetRect()).Begin);
        // Clamped to the profile. If that is empty, `to` is -1 and the condition below ends before
        // the profile is indexed.
        const int from = std::max(strip.Begin - textStart, 0);
        const int to = std::min(strip.End - textStart, textProfile.Size() - 1);
        // Equal totals settle the matter without a search. A difference only tells that some line
        // lies at these coordinates, perhaps far away along the cuts, so the strip itself is
        // searched next.
        if (strip.IsEmpty() || from >= to || textProfile[from] == textProfile[to])
            return false;
        CSRect stripRect = UniteRects(a.GetRect(), b.GetRect());
        (areVertical ? stripRect.Left : stripRect.Top) = strip.Begin;
        (areVertical ? stripRect.Right : stripRect.Bottom) = strip.End;
        const CShortInterval along = CSplitPoint::GetExtentAlong(areVertical, stripRect);
        auto candidates = lines->FindInRect<CLineFragment>(stripRect);
        // A line counts if it lies within the joint length of the cuts and shares more than three
        // quarters of the thinner of line and strip. For a strip of 8 and a line of 20 the limit
        // is 3 * 8 / 4 = 6, so they must share at least 7.
        return std::ranges::any_of(candidates, [&](const CLineFragment* line) {
            const CShortInterval lineAlong = CSplitPoint::GetExtentAlong(areVertical, line->GetRect());
            const CShortInterval lineAcross = getExtent(line->GetRect());
            const int common = std::min(strip.End, lineAcross.End) - std::max(strip.Begin, lineAcross.Begin);
            return along.Begin <= lineAlong.Begin && lineAlong.End <= along.End &&
                common > 3 * std::min(lineAcross.Length(), strip.Length()) / 4;
        });
    }

    // Makes one cut of the first one and the elements of the list that are named by their indices, ascending; these are
    // taken out.
    Kst::CPtr<CSplitPoint> join(
        const CSplitPoint& first, const Kst::CArray<int>& indices, CSplitPoints& splitPoints) const {
        // `first` is no longer in the list that the indices refer to, so the caller has to hold it
        // until the join is done.
        Kst::CArray<CSplitPointPart> parts = first.GetParts();
        Kst::CArray<CQualityPerPiece> qualities;
        const auto addQuality = [&](const CSplitPoint& splitPoint) {
            qualities.Add(
                {splitPoint.GetQuality(), CSplitPoint::GetExtentAlong(areVertical, splitPoint.GetRect()).Length()});
        };
        addQuality(first);
        // Backwards, so that each removal leaves the smaller indices valid. The element is read
        // before it is deleted, as the list may be its last owner.
        for (int i = indices.Size() - 1; i >= 0; i--) {
            const CSplitPoint& other = *splitPoints[indices[i]];
            parts.Append(other.GetParts());
            addQuality(other);
            splitPoints.DeleteAt(indices[i]);
        }
        const Kst::CPtr<CSplitPoint> joined = new CSplitPoint(areVertical, parts);
        joined->SetQuality(CQuality::CombineQualities(qualities));
        return joined;
    }

    void mergeAmongThemselves(CSplitPoints& splitPoints) const {
        for (int i = splitPoints.Size() - 1; i >= 0; i--) {
            const Kst::CPtr<CSplitPoint> splitPoint = splitPoints[i];
            Kst::CFastArray<int, 16> candidates;
            for (int j = 0; j < splitPoints.Size(); j++) {
                // Indices are noted as they will be once element i is out of the list: with i = 2,
                // element 3 becomes 2.
                if (j != i && canMerge(*splitPoint, *splitPoints[j]))
                    candidates.Add(j < i ? j : j - 1);
            }
            if (candidates.IsEmpty())
                continue;
            splitPoints.DeleteAt(i);
            splitPoints.Add(join(*splitPoint, candidates, splitPoints));
            // The decrement leads to the joined cut, now the last one. Each join replaces at least
            // two cuts with one, so the loop ends.
            i = splitPoints.Size(); // from the end again
        }
        SortSplitPointsByPosition(splitPoints);
    }

    // White cuts that touch two neighbouring drawn ones.
    void removeTouchingTwo(const CSplitPoints& explicitSplitPoints, CSplitPoints& splitPoints) const {
        CSplitPoints left;
        for (const Kst::CPtr<CSplitPoint>& splitPoint : splitPoints) {
            const CShortInterval extent = getExtent(splitPoint->GetRect());
            // Counts drawn cuts less than the tolerance away, whether or not text lies between.
            // With a tolerance of 6, a white cut over 20 to 40 touches drawn ones over 12 to 15
            // (14 < 15) and 45 to 47 (45 < 46) and is dropped.
            const auto touched = std::ranges::count_if(explicitSplitPoints, [&](const Kst::CPtr<CSplitPoint>& other) {
                const CShortInterval otherExtent = getExtent(other->GetRect());
                return otherExtent.Begin < extent.End + tolerance && extent.Begin - tolerance < otherExtent.End &&
                    !otherExtent.IsEmpty();
            });
            if (touched < 2)
                left.Add(splitPoint);
        }
        splitPoints = std::move(left);
    }

    void mergeInto(CSplitPoints& explicitSplitPoints, CSplitPoints& splitPoints) const {
        for (int i = splitPoints.Size() - 1; i >= 0; i--) {
            Kst::CFastArray<int, 16> candidates;
            for (int j = 0; j < explicitSplitPoints.Size(); j++) {
                if (canMerge(*splitPoints[i], *explicitSplitPoints[j]))
                    candidates.Add(j);
            }
            if (candidates.IsEmpty())
                continue;
            const Kst::CPtr<CSplitPoint> splitPoint = splitPoints[i];
            splitPoints.DeleteAt(i);
            // The white cut has already left its list, so with several drawn candidates it is
            // dropped instead of bridging them.
            if (candidates.Size() > 1)
                continue;
            explicitSplitPoints.Add(join(*splitPoint, candidates, explicitSplitPoints));
            i = splitPoints.Size(); // what did not fit before may fit the larger one
        }
    }
};

}

void MergeCloseSplitPoints(
    CSplitPoints& splitPoints, int tolerance, TSplitPointKindsMode kindsMode, const CLineFragments* lines) {
    CSplitPoints horzSplitPoints;
    CSplitPoints vertSplitPoints;
    SeparateSplitPointsByOrientation(splitPoints, horzSplitPoints, vertSplitPoints);
    CSplitPointsMerger(false, tolerance, kindsMode, lines).Merge(horzSplitPoints);
    CSplitPointsMerger(true, tolerance, kindsMode, lines).Merge(vertSplitPoints);
    // The merged lists hold all that remains, so the old content is replaced.
    splitPoints = std::move(horzSplitPoints);
    splitPoints.Append(vertSplitPoints);
}

// A text height of 30 gives a tolerance of 7. Below 4 it is 0, and only cuts whose extents touch
// or overlap are joined. No lines are passed, so text between cuts is not considered.
void MergeCloseSplitPoints(CSplitPoints& splitPoints, int textHeight) {
    MergeCloseSplitPoints(splitPoints, textHeight / 4, SKM_Any);
}

}
