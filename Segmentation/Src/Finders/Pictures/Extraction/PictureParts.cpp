/*
 * Splits a picture rectangle where gaps part its drawings, and narrows the region to the parts.
 * PartPictures turns words and drawn rectangles into things with flags; CPartsFinder cuts these at
 * the widest gap that qualifies, by columns or by rows, and treats both halves in the same way. A
 * cut needs a drawing on both sides, so the recursion ends and a label alone is not split off. How
 * wide a gap must be depends on the content: little between solid photos, more between large
 * parts, and most otherwise.
 */
#include "Finders/Pictures/Extraction/PictureParts.h"

#include <algorithm>
#include <climits>
#include <RectTools.h>
#include <RegionTools.h>
#include <utility>
#include <vector>
#include <WordFragment.h>

namespace Folian {

namespace {

// Points.
constexpr int MinGap = 30;
constexpr int MinLargePartsGap = 10;
constexpr int MinLargePart = 72; // both sides
constexpr int MinPhotosGap = 2;
constexpr int MinPhotoSide = 36; // else it may be the bar of a chart

constexpr int MinDrawingSide = 2; // text heights
const CQuality MinTextQuality = 512;

// IsSolid is set just for drawings. A thing that is neither drawing nor text, such as a small
// mark, still counts as drawn when areas are compared.
struct CThing {
    CSRect Rect;
    bool IsDrawing = false;
    bool IsSolid = false;
    bool IsText = false;
};
using CThings = std::vector<CThing>;

class CPartsFinder {
public:
    CPartsFinder(const CPicturesArea& area)
        : minGap(area.ToPixels(MinGap)),
          minLargePartsGap(area.ToPixels(MinLargePartsGap)),
          minPhotosGap(area.ToPixels(MinPhotosGap)),
          minLargePart(area.ToPixels(MinLargePart)) {}

    Kst::CArray<CSRect> Parts;

    void Find(CThings things) {
        CThings rest;
        // On success the things are divided between both lists, so neither half may be used after
        // it is moved on. With no things at all there is no cut, and one empty part is added.
        if (cut(things, rest)) {
            Find(std::move(things));
            Find(std::move(rest));
            return;
        }
        CSRect part;
        CSRect drawing;
        long long drawnArea = 0;
        long long textArea = 0;
        // The sums decide whether text outweighs the rest. If it does, the part shrinks to the box
        // around its drawings and the text outside that box is left out.
        for (const CThing& thing : things) {
            part.UnionRect(thing.Rect);
            if (thing.IsDrawing)
                drawing.UnionRect(thing.Rect);
            (thing.IsText ? textArea : drawnArea) += thing.Rect.Area();
        }
        // A sign with its text is no drawing with a label.
        Parts.Add(textArea > drawnArea && !drawing.IsEmpty() ? drawing : part);
    }

private:
    const int minGap;
    const int minLargePartsGap;
    const int minPhotosGap;
    const int minLargePart;

    struct CGap {
        int Length;
        // An index into the things as findGaps sorted them, so it means nothing after they are
        // sorted the other way.
        std::size_t Place; // of the first thing behind it
    };

    // Cuts the things at the widest gap that parts pictures. False: there is none.
    bool cut(CThings& things, CThings& rest) const {
        CGap widest{0, 0};
        CThings best;
        // Columns come first and a later gap must be wider to win, so a tie goes to the columns.
        for (const bool isByColumn : {true, false}) {
            const std::vector<CGap> gaps = findGaps(things, isByColumn);
            for (std::size_t i = 0; i < gaps.size(); i++) {
                if (gaps[i].Length <= widest.Length || !partsPictures(things, gaps, i))
                    continue;
                widest = gaps[i];
                // Keeps the order that the gap's place refers to, since the next direction sorts
                // the things anew.
                best = things;
            }
        }
        if (best.empty())
            return false;
        things.assign(best.begin(), best.begin() + widest.Place);
        rest.assign(best.begin() + widest.Place, best.end());
        return true;
    }

    // Puts the things in order.
    static std::vector<CGap> findGaps(CThings& things, bool isByColumn) {
        const auto getExtent = [isByColumn](const CThing& thing) {
            const CSRect& rect = thing.Rect;
            return isByColumn ? std::pair<int, int>(rect.Left, rect.Right) : std::pair<int, int>(rect.Top, rect.Bottom);
        };
        std::sort(things.begin(), things.end(),
            [&getExtent](const CThing& a, const CThing& b) { return getExtent(a) < getExtent(b); });
        std::vector<CGap> gaps;
        // No thing begins behind this value, so the first one opens no gap. After that it is the
        // furthest end so far: extents 0 to 50, 10 to 30 and 70 to 90 give one gap of 20 before
        // the third.
        int end = INT_MAX;
        for (std::size_t i = 0; i < things.size(); i++) {
            const auto [thingBegin, thingEnd] = getExtent(things[i]);
            if (thingBegin > end)
                gaps.push_back({thingBegin - end, i});
            end = i == 0 ? thingEnd : std::max(end, thingEnd);
        }
        return gaps;
    }

    bool partsPictures(const CThings& things, const std::vector<CGap>& gaps, std::size_t index) const {
        const auto isDrawing = [](const CThing& thing) { return thing.IsDrawing; };
        const auto isNoDrawingOrSolid = [](const CThing& thing) { return !thing.IsDrawing || thing.IsSolid; };
        const CGap& gap = gaps[index];
        const auto middle = things.begin() + gap.Place;
        if (gap.Length < minPhotosGap || std::none_of(things.begin(), middle, isDrawing) ||
            std::none_of(middle, things.end(), isDrawing))
            return false;
        // A wide gap is enough by itself. A narrow one is enough if there are no drawings other
        // than solid ones among all the things, not just beside the gap.
        if (gap.Length >= minGap || std::ranges::all_of(things, isNoDrawingOrSolid))
            return true;
        if (gap.Length < minLargePartsGap)
            return false;
        // What stands on both sides up to the next gap of this length.
        std::size_t first = index;
        // Narrower gaps are stepped over, as they lie within a part. For gaps of 20, 12, 15, 11
        // and 25, the parts beside the 15 reach back to the 20 and on to the 25.
        while (first > 0 && gaps[first - 1].Length < gap.Length)
            first--;
        std::size_t last = index + 1;
        while (last < gaps.size() && gaps[last].Length < gap.Length)
            last++;
        return isLargePart(things.begin() + (first > 0 ? gaps[first - 1].Place : 0), middle) &&
            isLargePart(middle, last < gaps.size() ? things.begin() + gaps[last].Place : things.end());
    }

    bool isLargePart(CThings::const_iterator begin, CThings::const_iterator end) const {
        CSRect part;
        for (; begin != end; begin++)
            part.UnionRect(begin->Rect);
        // The shorter side decides, so a long but thin strip is not large.
        return std::min(part.Width(), part.Height()) >= minLargePart;
    }
};

}

void PartPictures(
    const CPicturesArea& area, const CPicturesEvidence& evidence, const CSRect& rect, Image::IRegion& region) {
    CThings things;
    Kst::CArray<CWordFragment*> words;
    area.CollectPageWords(rect, words);
    const auto isLarge = [&area](const CSRect& thing) {
        return std::min(thing.Width(), thing.Height()) >= MinDrawingSide * area.TextHeight;
    };
    for (const CWordFragment* word : words) {
        const CSRect wordRect = IntersectRects(word->GetRect(), rect);
        const bool isDrawing = word->GetQuality() <= CQuality::WorstQuality && isLarge(wordRect);
        // A photo fills its box: a free shape must cover at least nine tenths of it. The size is
        // measured on the part inside the rectangle, the filling on the whole word.
        const bool isSolid = std::min(wordRect.Width(), wordRect.Height()) >= area.ToPixels(MinPhotoSide) &&
            (!word->HasFreeShape() || 10 * word->GetOwnRegion()->GetArea() >= 9 * word->GetRect().Area());
        things.push_back({wordRect, isDrawing, isDrawing && isSolid, word->GetQuality() >= MinTextQuality});
    }
    for (const CSRect& drawn : evidence.GetDrawnRects()) {
        const CSRect drawnRect = IntersectRects(drawn, rect);
        if (DoRectsOverlap(drawn, rect))
            things.push_back({drawnRect, isLarge(drawnRect)});
    }
    // Must come before the search, because a drawing that is not solid would rule out narrow gaps
    // between photos. The order of the things does not matter, since the test reads IsSolid and
    // the loop changes IsDrawing.
    for (CThing& thing : things) {
        const auto isPhotoAround = [&thing](const CThing& other) {
            return other.IsSolid && other.Rect.IncludesRect(thing.Rect);
        };
        if (thing.IsDrawing && !thing.IsSolid && std::ranges::any_of(things, isPhotoAround))
            thing.IsDrawing = false; // but a spot of the photo
    }
    CPartsFinder finder(area);
    finder.Find(std::move(things));
    // A single part leaves the region as it is, even where that part is smaller than the
    // rectangle.
    if (finder.Parts.Size() > 1)
        region.Intersect(*CreateRegionFromRects(finder.Parts));
}

}
