#pragma once

#include <ObjectsContainer.h>
#include <Quality.h>
#include <RasterInfo.h>
#include <Rational.h>
#include <RegionObject.h>
#include <XObjectInfo.h>

namespace Folian {

// What stands between parts of a page: a rule, a row of dots, an edge between two shades, or white space.
class CPageSeparator : public CRegionObject {
public:
    bool IsVertical() const { return isVertical; }
    void SetVertical(bool value) { isVertical = value; }
    bool IsInverted() const { return isInverted; }
    void SetInverted(bool value) { isInverted = value; }
    CQuality GetQuality() const { return quality; }
    void SetQuality(CQuality value) { quality = value; }
    CXObjectInfo* GetXObjectInfo() const { return xObjectInfo.Ptr(); } // or null
    void SetXObjectInfo(CXObjectInfo* info) { xObjectInfo = info; }

protected:
    CPageSeparator() = default;
    CPageSeparator(const CSRect& rect, bool isVertical, CQuality quality)
        : CRegionObject(rect), isVertical(isVertical), quality(quality) {}

private:
    bool isVertical = false;
    bool isInverted = false;
    CQuality quality;
    Kst::CPtr<CXObjectInfo> xObjectInfo;
};

// A printed rule.
class CBlackSeparator : public CPageSeparator {
public:
    CBlackSeparator() = default;
    CBlackSeparator(const CSRect& rect, bool isVertical, CQuality quality = CQuality::UndefinedQuality)
        : CPageSeparator(rect, isVertical, quality) {}

    CRasterObjectInfo* GetRasterInfo() const { return rasterInfo.Ptr(); } // or null
    void SetRasterInfo(CRasterObjectInfo* info) { rasterInfo = info; }

    // Pixels of black for each pixel of length.
    Kst::rational EstimateThickness() const;

private:
    Kst::CPtr<CRasterObjectInfo> rasterInfo;
};

// A row of dots or dashes.
class CDottedSeparator : public CPageSeparator {
public:
    CDottedSeparator() = default;
    CDottedSeparator(const CSRect& rect, bool isVertical, CQuality quality = CQuality::UndefinedQuality)
        : CPageSeparator(rect, isVertical, quality) {}

    const CRasterComponents* GetDots() const { return dots.Ptr(); } // null or not empty
    void SetDots(CRasterComponents* newDots);

    // Medians in pixels, -1 when unknown.
    int CalculateDotPeriod() const;
    int CalculateDotLength() const;

    // Mean thickness of the dots.
    Kst::rational EstimateThickness() const;

private:
    Kst::CPtr<CRasterComponents> dots;
};

// An edge between two shades.
class CGradientSeparator : public CPageSeparator {
public:
    CGradientSeparator() = default;
    CGradientSeparator(const CSRect& rect, bool isVertical, CQuality quality = CQuality::UndefinedQuality)
        : CPageSeparator(rect, isVertical, quality) {}

    int GetStrength() const { return strength; } // -1 not measured
    void SetStrength(int value) { strength = value; }

private:
    int strength = -1;
};

// White space; its quality is the probability that no text belongs there.
class CWhiteSeparator : public CPageSeparator {
public:
    CWhiteSeparator() = default;
    CWhiteSeparator(const CSRect& rect, bool isVertical, CQuality quality = CQuality::UndefinedQuality)
        : CPageSeparator(rect, isVertical, quality) {}

    // Some users pass over auxiliary separators.
    bool IsAuxiliary() const { return isAuxiliary; }
    void SetAuxiliary(bool value) { isAuxiliary = value; }

private:
    bool isAuxiliary = false;
};

// On a page each container holds one orientation.
class CBlackSeparators : public CRectangularObjectsContainer<CBlackSeparator> {
public:
    using CRectangularObjectsContainer::CRectangularObjectsContainer;
};

class CDottedSeparators : public CRectangularObjectsContainer<CDottedSeparator> {
public:
    using CRectangularObjectsContainer::CRectangularObjectsContainer;
};

class CGradientSeparators : public CRectangularObjectsContainer<CGradientSeparator> {
public:
    using CRectangularObjectsContainer::CRectangularObjectsContainer;
};

class CWhiteSeparators : public CRectangularObjectsContainer<CWhiteSeparator> {
public:
    using CRectangularObjectsContainer::CRectangularObjectsContainer;
};

}
