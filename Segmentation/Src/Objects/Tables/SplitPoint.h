#pragma once

#include <Array.h>
#include <Quality.h>
#include <RectangularArea.h>
#include <TextExtents.h>

namespace Kst {
class rational;
}

namespace Folian {

// What a piece of a cut is. A set of kinds is a word of these bits.
enum TSplitPointPartKind : unsigned {
    SPK_None = 0, // a border that was put where nothing is seen
    SPK_BlackSeparator = 0x1,
    SPK_DottedSeparator = 0x2,
    SPK_InvertedZoneEdge = 0x4,
    SPK_GradientSeparator = 0x8,
    SPK_WhiteGap = 0x10, // between objects
    SPK_CellWhiteGap = 0x20, // that the lines of a cell have in common
    SPK_WhiteRect = 0x40, // between columns
    SPK_ObjectsLine = 0x80, // many small objects in a narrow vertical strip
    SPK_ThinObject = 0x100, // a thin stroke that looks like a separator
    SPK_NamesGap = 0x200 // a white gap between names and their texts, perhaps as narrow as between words
};

// What counts as a drawn border.
constexpr unsigned ExplicitKinds =
    SPK_BlackSeparator | SPK_DottedSeparator | SPK_InvertedZoneEdge | SPK_GradientSeparator | SPK_ObjectsLine;
constexpr unsigned ExplicitKindsWithThinObjects = ExplicitKinds | SPK_ThinObject;
constexpr unsigned ExplicitKindsWithoutGradient = ExplicitKinds & ~SPK_GradientSeparator;

struct CSplitPointPart {
    CSRect Rect;
    unsigned Kind = SPK_None;

    bool operator==(const CSplitPointPart&) const = default;
};

// A straight cut between two columns (vertical) or two rows (horizontal) of a table or a text area, made of what is seen
// along it: stretches of separators, edges of inverted zones, white gaps. Its rectangle holds all that is not empty.
//
// Hypotheses share split points: once one of them holds a split point, it does not change any more.
class CSplitPoint : public CRectangularObject {
public:
    CSplitPoint(bool isVertical, const CSplitPointPart& part);
    CSplitPoint(bool isVertical, const Kst::CArray<CSplitPointPart>& parts);
    CSplitPoint(bool isVertical, const CSRect& rect, unsigned kind);

    bool IsVertical() const { return isVertical; }
    // The coordinate of the cut, x of a vertical one: the mean of the drawn parts by their lengths, else the middle of
    // the rectangle.
    int GetPosition() const { return position; }
    const Kst::CArray<CSplitPointPart>& GetParts() const { return parts; } // in their order along the cut
    unsigned GetPartKinds() const { return partKinds; } // of all parts together
    bool IsDrawn() const { return (partKinds & ExplicitKinds) != 0; } // at least a part of it
    // Where a straight cut would pass through every part. All 0 when there is no such place.
    const CSRect& GetCommonBand() const { return commonBand; }
    CQuality GetQuality() const { return quality; } // at first the best

    // These look at the parts that have one of the kinds. From, to and the intervals are coordinates along the cut.
    CSRect GetPartsRect(unsigned kinds) const;
    bool CoversInterval(int from, int to, const Kst::rational& share, unsigned kinds) const; // overlaps count doubly
    bool HasPartsOutside(int from, int to, unsigned kinds) const;
    void GetCoveredIntervals(unsigned kinds, Kst::CArray<CShortInterval>& intervals) const; // ascending and disjoint

    bool IsEqual(const CSplitPoint& other) const; // the same cut, part by part

    void AddPart(const CSplitPointPart& part);
    void Merge(const CSplitPoint& other); // of the same orientation
    void Offset(int dx, int dy);
    void SetPosition(int value) { position = static_cast<short>(value); } // until the parts change again
    void SetQuality(CQuality value) { quality = value; }

    // The extent of a rectangle along a cut.
    static CShortInterval GetExtentAlong(bool isVertical, const CSRect& rect) {
        return Folian::GetExtentAlong(rect, isVertical);
    }
    static CShortInterval GetExtentAcross(bool isVertical, const CSRect& rect) {
        return GetExtentAlong(!isVertical, rect);
    }

    // The quality of a cut put together from pieces, which weigh by their lengths.
    static CQuality CombinePartQualities(
        bool isVertical, const Kst::CArray<CQuality>& qualities, const Kst::CArray<CSRect>& rects);

private:
    bool isVertical;
    Kst::CArray<CSplitPointPart> parts;
    CSRect commonBand;
    unsigned partKinds = 0;
    short position = 0;
    CQuality quality = CQuality::BestQuality;

    CShortInterval getExtentAlong(const CSRect& rect) const { return GetExtentAlong(isVertical, rect); }
    void recalculateGeometry();
};

// Whether there is a border, and it is drawn.
template <class TSplit> bool IsDrawn(const TSplit* split) {
    return split != nullptr && split->IsDrawn();
}

// The same cuts, part by part, in the same order.
bool AreSplitPointArraysEqual(
    const Kst::CArray<Kst::CPtr<CSplitPoint>>& first, const Kst::CArray<Kst::CPtr<CSplitPoint>>& second);

bool IsSortedByPosition(const Kst::CArray<Kst::CPtr<CSplitPoint>>& splitPoints); // equal positions are allowed
void SortSplitPointsByPosition(Kst::CArray<Kst::CPtr<CSplitPoint>>& splitPoints);

}
