#pragma once

#include <Array.h>
#include <ObjectsContainer.h>
#include <Quality.h>
#include <RectangularArea.h>
#include <RegionObject.h>

namespace Folian {

// Light on dark.
class CInvertedZone : public CRegionObject {
public:
    CInvertedZone() = default;
    explicit CInvertedZone(const CSRect& rect) : CRegionObject(rect) {}

    CQuality GetQuality() const { return quality; }
    void SetQuality(CQuality value) { quality = value; }

    // Appends the strips, one pixel wide, inside the top and the bottom edge to the first list, those inside the left
    // and the right edge to the second. With a free shape each is cut to the pixels that the zone has there.
    void GetBorderRects(Kst::CArray<CSRect>& horizontal, Kst::CArray<CSRect>& vertical) const;

private:
    CQuality quality;
};

// Halftone, grid and the like.
class CTextureArea : public CRegionObject {
public:
    CTextureArea() = default;
    explicit CTextureArea(const CSRect& rect) : CRegionObject(rect) {}

    CQuality GetQuality() const { return quality; }
    void SetQuality(CQuality value) { quality = value; }

private:
    CQuality quality;
};

enum TCheckmarkKind : int { CMK_BetweenLines = 0, CMK_InLine = 1 }; // one of the first kind parts the lines beside it

class CCheckmark : public CRegionObject {
public:
    CCheckmark() = default;
    explicit CCheckmark(const CSRect& rect) : CRegionObject(rect) {}

    CQuality GetQuality() const { return quality; }
    void SetQuality(CQuality value) { quality = value; }
    int GetKind() const { return kind; } // `TCheckmarkKind`
    void SetKind(int value) { kind = value; }

private:
    CQuality quality;
    int kind = CMK_BetweenLines;
};

class CFace : public CRegionObject {
public:
    CFace() = default;
    explicit CFace(const CSRect& rect) : CRegionObject(rect) {}
};

class CWeightedObject : public CRegionObject {
public:
    CWeightedObject() = default;
    explicit CWeightedObject(const CSRect& rect) : CRegionObject(rect) {}

    int GetWeight() const { return weight; }
    void SetWeight(int value) { weight = value; }

private:
    int weight = 0;
};

class CColoredObject : public CRegionObject {
public:
    CColoredObject() = default;
    explicit CColoredObject(const CSRect& rect) : CRegionObject(rect) {}

    int GetColor() const { return color; } // 0xRRGGBB, white for none
    void SetColor(int value) { color = value; }

private:
    int color = 0xFFFFFF;
};

class CInvertedZones : public CRectangularObjectsContainer<CInvertedZone> {
public:
    using CRectangularObjectsContainer::CRectangularObjectsContainer;
};

class CTextureAreas : public CRectangularObjectsContainer<CTextureArea> {
public:
    using CRectangularObjectsContainer::CRectangularObjectsContainer;
};

class CCheckmarks : public CRectangularObjectsContainer<CCheckmark> {
public:
    using CRectangularObjectsContainer::CRectangularObjectsContainer;
};

class CFaces : public CRectangularObjectsContainer<CFace> {
public:
    using CRectangularObjectsContainer::CRectangularObjectsContainer;
};

class CWeightedObjects : public CRectangularObjectsContainer<CWeightedObject> {
public:
    using CRectangularObjectsContainer::CRectangularObjectsContainer;
};

class CColoredObjects : public CRectangularObjectsContainer<CColoredObject> {
public:
    using CRectangularObjectsContainer::CRectangularObjectsContainer;
};

}
