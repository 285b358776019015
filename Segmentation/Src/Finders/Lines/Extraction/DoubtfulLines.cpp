/*
 * Goes through the line records from the last to the first and gives up those that are unlikely to
 * be text. A line goes when its quality is low, when it leaves the region, or when free fragments
 * or inverted zones cover too much of its kernel. A line that stays may still lose quality to what
 * covers it. Decisions influence later ones: the rows of a rejected line become an empty kernel
 * and its fragments become free, and both can count against the lines still to come.
 */
#include "Finders/Lines/Extraction/DoubtfulLines.h"
#include "Finders/Lines/Extraction/LinesExtractionContext.h"
#include <algorithm>
#include <ArrayTools.h>
#include <climits>
#include <ExtractedObjects.h>
#include <PageAreas.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <Region.h>

namespace Folian {

namespace {

// Applied twice: to the quality of the line by itself, and to that quality after each cover has
// lowered it.
constexpr CQuality MinLineQuality = 204;

using CFragments = Kst::CArray<Kst::CPtr<CWordFragment>>;

// What may cover lines: fragments that no line took and, for normal text, areas of light text on dark. Lines are looked
// at from the last to the first, and objects below one of them are left out for good.
class CLineCovers {
public:
    // Keeps a reference to the fragments, which must outlive this object. The zones are gathered
    // once, as rejecting lines does not change them.
    CLineCovers(const CLinesExtractionContext& context, const CFragments& fragments) : fragments(fragments) {
        CollectFreeFragments();
        if (!context.IsInverted)
            collectInvertedZones(context);
    }

    // Again after a line was given up.
    void CollectFreeFragments() {
        freeFragments.DeleteAll();
        for (const Kst::CPtr<CWordFragment>& fragment : fragments) {
            // Fragments with such info whose two qualities are both the worst do not count as
            // covers.
            const bool isDrawing = fragment->GetXObjectInfo() != nullptr &&
                fragment->GetQuality() == CQuality::WorstQuality &&
                fragment->GetSecondQuality() == CQuality::WorstQuality;
            if (!IsFragmentUsed(*fragment) && !isDrawing)
                freeFragments.Add(fragment.Ptr());
        }
    }

    // Whether the line is hidden. Otherwise its quality is lowered by what covers it. `quality` is the quality without
    // that of the record.
    bool IsLineHidden(CLineRecord& record, CQuality quality, const CEmptyKernels& emptyKernels) {
        // This limit can only sink. For lines with bottoms at 500, 420 and 450 it is 500, 420 and
        // 420, so an object whose top is at 430 is tested for the first line but not for the
        // third.
        lastTop = std::min<int>(lastTop, record.GetRect().Bottom);
        const auto isHiddenBy = [&](const auto& objects, bool isZone) {
            for (int i = objects.Size() - 1; i >= 0; i--) {
                if (objects[i]->GetTop() <= lastTop && hides(*objects[i], isZone, record, quality, emptyKernels))
                    return true;
            }
            return false;
        };
        // Must be set before the objects are tested, because `hides` compares against it.
        minArea = calculateWordArea(record);
        return isHiddenBy(freeFragments, false) || isHiddenBy(invertedZones, true);
    }

private:
    const CFragments& fragments;
    CFragmentsList freeFragments; // by top, as the zones
    Kst::CArray<const CInvertedZone*> invertedZones;
    int lastTop = INT_MAX;
    long long minArea = 0; // what covers no more is ignored

    void collectInvertedZones(const CLinesExtractionContext& context) {
        context.ExtractedObjects.GetInvertedZones().GetObjectsIntersectingRect(context.RegionRect, invertedZones);
        // A zone counts when it lies wholly inside the region, by its rectangle as well as by its
        // true shape.
        RemoveIf(invertedZones, [&context](const CInvertedZone* zone) {
            return !context.RegionRect.IncludesRect(zone->GetRect()) || !context.Region->ContainsRect(zone->GetRect());
        });
        SortRectObjectsByTop(invertedZones);
    }

    // The square of the mean size.
    static long long calculateWordArea(const CLineRecord& record) {
        // Smaller sides of 10, 20 and 30 give 60 * 60 / 9 = 400. The sum is squared before the
        // division, hence the wide type. A record without fragments gives 0.
        const long long count = record.Fragments.Size();
        long long sum = 0;
        for (const Kst::CPtr<CWordFragment>& fragment : record.Fragments)
            sum += std::min(fragment->GetRect().Width(), fragment->GetRect().Height());
        return count == 0 ? 0 : sum * sum / (count * count);
    }

    // A free shape is measured by its own pixels, since its rectangle may include much that it
    // does not cover.
    static long long calculateAreaInRect(const CRegionObject& object, const CSRect& rect) {
        if (!DoRectsOverlap(object.GetRect(), rect))
            return 0;
        return object.HasFreeShape() ? object.GetOwnRegion()->GetPixelCountInRect(rect)
                                     : IntersectRects(object.GetRect(), rect).Area();
    }

    bool hides(const CRegionObject& object, bool isZone, CLineRecord& record, CQuality& quality,
        const CEmptyKernels& emptyKernels) const {
        const CSRect kernel = record.Line->GetKernelRect();
        const long long coveredArea = calculateAreaInRect(object, kernel);
        if (coveredArea <= minArea)
            return false;
        const bool hidesOtherLine = std::ranges::any_of(emptyKernels, [&object](const CShortInterval& rows) {
            return object.GetTop() < rows.End && rows.Begin < object.GetBottom();
        });
        // An object that also reaches into rows where a line was already missed hides this one
        // outright, however much of the kernel remains visible.
        if (hidesOtherLine)
            return true;
        const CQuality visiblePart(kernel.Area() - coveredArea, kernel.Area());
        // An area of 2000 out of a kernel of 10000 leaves a factor of 0.8, and 0.64 for a zone,
        // which thus weighs more.
        const CQuality factor = isZone ? visiblePart * visiblePart : visiblePart;
        // `quality` is shared by all covers of the line, so several small ones add up: two
        // fragments that leave 0.8 each leave 0.64 together.
        quality = quality * factor;
        if (quality < MinLineQuality)
            return true;
        record.Quality = record.Quality * factor;
        return false;
    }
};

bool isDoubtful(const CLinesExtractionContext& context, CLineRecord& record, CLineCovers& covers,
    const CEmptyKernels& emptyKernels) {
    const Kst::CPtr<CLineDocumentModelObject> line = context.CreateLineObject(record, false);
    // Shrunk so that a line may stick out of the region by the tolerance.
    CSRect innerRect = line->GetRect();
    innerRect.DeflateRect(context.Tolerance);
    // Tested last, as it changes the record. Lines rejected by the earlier tests do not move the
    // limit for covers either.
    return line->GetQuality() < MinLineQuality || !context.Region->ContainsRect(innerRect) ||
        covers.IsLineHidden(record, line->GetQuality(), emptyKernels);
}

}

void RejectDoubtfulLines(const CLinesExtractionContext& context, const CFragments& fragments, CLineRecords& records,
    CEmptyKernels& emptyKernels) {
    CLineCovers covers(context, fragments);
    for (int i = records.Size() - 1; i >= 0; i--) {
        if (isDoubtful(context, *records[i], covers, emptyKernels)) {
            // The fragments must be released while the record still exists. Collecting the covers
            // again then lets them count against the lines that follow.
            ReleaseLine(*records[i]->Line, records[i]->Fragments, emptyKernels);
            records.DeleteAt(i);
            covers.CollectFreeFragments();
        }
    }
}

}
