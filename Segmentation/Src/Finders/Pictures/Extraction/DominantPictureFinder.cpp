/*
 * Finds the rectangle in an area where words, source pictures and raster objects are stacked most
 * thickly. A profile by column gives a strip, and a second profile by row within that strip gives
 * top and bottom. Each profile is filled first and asked for its span once, because that turns its
 * array into running sums. The result is empty when a profile finds no span or the area does not
 * accept the rectangle.
 */
#include "Finders/Pictures/Extraction/DominantPictureFinder.h"

#include <algorithm>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <PageAreas.h>
#include <RasterInfo.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr int MaxGapPoints = 3;
constexpr int SourceWordWeight = 4;

// How thick the things are that stand on each column, or row, of a rectangle.
class CThicknessProfile {
public:
    CThicknessProfile(const CSRect& rect, bool isByColumn) : rect(rect), isByColumn(isByColumn) {
        sums.SetSize((isByColumn ? rect.Width() : rect.Height()) + 1);
    }

    // Only the two ends of an object are noted: by column, one on columns 10 to 30 with a height
    // of 50 adds 50 at 10 and takes it away at 30. Overlapping objects add up.
    void Add(const CSRect& object, int weight) {
        const int origin = isByColumn ? rect.Left : rect.Top;
        const int from = std::max((isByColumn ? object.Left : object.Top) - origin, 0);
        const int to = std::min((isByColumn ? object.Right : object.Bottom) - origin, sums.Size() - 1);
        if (from >= to)
            return;
        const int thickness = weight * (isByColumn ? object.Height() : object.Width());
        sums[from] += thickness;
        sums[to] -= thickness;
    }

    // Adds the words of which seven eighths lie inside; those of the source document count for more.
    void AddWords(const CRectangularAreasMapBody& words, const Image::IRegion* region) {
        for (const CRectangularArea* area : words.GetObjects()) {
            // The cast is unchecked, so only maps that hold word fragments may be passed.
            const auto& word = *static_cast<const CWordFragment*>(area);
            const long long size = word.HasFreeShape() ? word.GetOwnRegion()->GetArea() : word.GetRect().Area();
            const long long inside =
                region == nullptr ? GetObjectAreaInRect(word, rect) : GetObjectAreaInRegion(word, *region);
            if (DoRectsOverlap(word.GetRect(), rect) && inside >= 7 * size / 8)
                Add(word.GetRect(), word.GetXObjectInfo() != nullptr ? SourceWordWeight : 1);
        }
    }

    // The span begins at the highest place and goes on as far as there is no wide gap.
    CShortInterval FindSpan(int maxGap) {
        const int size = sums.Size() - 1;
        if (size < 1)
            return {};
        AccumulateInPlace(sums.GetPtr(), 0, size);
        const int peak = FindMaxIndex(sums.GetPtr(), 0, size);
        if (sums[peak] == 0)
            return {};
        // The sum that an unbroken run must exceed to count. With a gap of 10 and a peak of 40 it
        // is 21 * 10 = 210; from a high peak the gap alone decides, with 50 * 10 = 500.
        const long long minSum = static_cast<long long>(std::min(maxGap * maxGap / 2, sums[peak] / 2 + 1)) * maxGap;
        int first = peak;
        long long sum = 0;
        for (int i = 0; i < peak; i++) {
            // An empty place starts the sum anew, so scattered thin marks never add up. `first` is
            // where the sum gets large enough, not where the run begins; the walk below goes back
            // to that.
            sum = sums[i] == 0 ? 0 : sum + sums[i];
            if (sum > minSum) {
                first = i;
                break;
            }
        }
        int last = std::min(peak + 1, size - 1);
        sum = 0;
        for (int i = size - 1; i > peak; i--) {
            sum = sums[i] == 0 ? 0 : sum + sums[i];
            if (sum > minSum) {
                last = i;
                break;
            }
        }
        // `steps` is not reset, so empty places are passed over only within the first maxGap + 2
        // places; beyond them the first empty one ends the walk.
        for (int i = first - 1, steps = 0; i >= 0 && (sums[i] > 0 || steps <= maxGap + 1); i--, steps++)
            first = sums[i] > 0 ? i : first;
        // Starts one place back: if no run was found, `last` is only a guess beside the peak, and
        // this lets it fall back on a filled place.
        for (int i = std::max(last - 1, 0), steps = -1; i < size && (sums[i] > 0 || steps <= maxGap + 1); i++, steps++)
            last = sums[i] > 0 ? i : last;
        return CShortInterval(first, last + 1);
    }

private:
    const CSRect rect;
    const bool isByColumn;
    Kst::CArray<int> sums;
};

}

CSRect FindDominantPictureRect(const CPicturesArea& area) {
    const Image::IRegion* const region = area.Region->IsRectangular() ? nullptr : area.Region.Ptr();
    Kst::CArray<CSRect> objects;
    const auto collect = [&](const auto& container) {
        auto found = container.FindInRect(area.Rect);
        for (const CRectangularObject* object : found) {
            if (area.Rect.IncludesRect(object->GetRect()) &&
                (region == nullptr || region->ContainsRect(object->GetRect())))
                objects.Add(object->GetRect());
        }
    };
    collect(area.ExtractedObjects.GetExtraRasterComponents());
    collect(area.ExtractedObjects.GetImageAreas());

    const int maxGap = area.ToPixels(MaxGapPoints) + 1;
    CThicknessProfile columns(area.Rect, true);
    columns.AddWords(area.GetWords(), region);
    columns.AddWords(area.GetXPictures(), region);
    for (const CSRect& object : objects)
        columns.Add(object, 1);
    const CShortInterval columnSpan = columns.FindSpan(maxGap);
    if (columnSpan.IsEmpty())
        return {};

    const CSRect strip(
        area.Rect.Left + columnSpan.Begin, area.Rect.Top, area.Rect.Left + columnSpan.End, area.Rect.Bottom);
    CThicknessProfile rows(strip, false);
    // Words are now measured against the strip alone, so a line of text running far past its sides
    // drops out.
    rows.AddWords(area.GetWords(), nullptr);
    rows.AddWords(area.GetXPictures(), nullptr);
    for (const CSRect& object : objects) {
        if (strip.IncludesRect(object))
            rows.Add(object, 1);
    }
    const CShortInterval rowSpan = rows.FindSpan(maxGap);
    const CSRect rect(strip.Left, strip.Top + rowSpan.Begin, strip.Right, strip.Top + rowSpan.End);
    return !rowSpan.IsEmpty() && area.HoldsPicture(rect) ? rect : CSRect();
}

}
