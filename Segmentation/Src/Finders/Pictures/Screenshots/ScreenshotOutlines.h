#pragma once

#include <PageAreas.h>
#include <Separators.h>
#include <SeparatorsBox.h>

namespace Folian {

class CScreenshotsArea;

// What may be the outline of a window or of a button: rules, sharp edges between two shades and the edges of inverted
// zones. Boxes refer to separators that live here.
class CScreenshotOutlines {
public:
    using CSeparators = Kst::CArray<CSeparatorVariant>;

    explicit CScreenshotOutlines(const CScreenshotsArea& area);

    // The edges of the inverted zones, as separators of one pixel.
    const Kst::CArray<Kst::CPtr<CGradientSeparator>>& GetZoneEdges() const { return zoneEdges; }

    // Empties `box` and gives it those separators around the rectangle that reach beyond its corners by at most `along`
    // pixels and lie about `across` pixels from its sides.
    void MakeBox(const CSRect& rect, const CSeparators& horizontal, const CSeparators& vertical, int along, int across,
        CSeparatorsBox& box) const;
    // A box with wide tolerances. False: there is nothing in one of the directions.
    bool BuildLooseBox(const CSRect& rect, CSeparatorsBox& box) const;
    void BuildBoxAroundObject(const CSRect& object, int along, int across, CSeparatorsBox& box) const;

    // The rules and sharp edges that meet the rectangle, and the edges of all zones.
    void CollectSeparatorsNear(const CSRect& rect, bool isVertical, CSeparators& separators) const;

private:
    const CScreenshotsArea& area;
    Kst::CArray<Kst::CPtr<CGradientSeparator>> zoneEdges;

    void addZoneEdges(const CInvertedZone& zone);
    void addEdge(const CSRect& rect, bool isVertical);
};

}
