#pragma once

#include <CoordinatesConverters.h>
#include <Images.h>
#include <Rect.h>
#include <Region.h>
#include <UnicodeString.h>

namespace Image {

// Makes a new image from another one, which stays as it is. The result keeps the format, the resolutions and the
// metadata unless it says otherwise below. The converter, when given, gets the way from source to result coordinates
// appended; transposing and what keeps the geometry append nothing.
//
// "Image.BWImageTransposingTransformer"           rows and columns exchanged; no parameters, black-and-white only
// "Image.CutRectTransformer"                      the part inside ICutRectParams' rectangle, or null
// "Image.CutTransformer"                          the part inside the bounds of ICutParams' region, or null
// "Image.StretchTransformer"                      scaled as IStretchParams says, by area-weighted means
// "Image.PaintingTransformer"                     IPaintingParams' regions painted in their order
// "Image.ColorityConversionToGrayTransformer"     a gray image; IColorityConversionParams or none
// "Image.MorphologicalFilter"                     IMorphologicalFilteringParams, black-and-white only
class IImageTransformer : public virtual Kst::IObject {
public:
    virtual void Transform(Kst::CPtr<IImage>& out, const IImage& image, const Kst::IObject* params,
        ICompoundCoordinatesConverter* converter) = 0;
};

// "Image.AlgorithmClass": the name of a transformer with its parameters.
class IAlgorithm : public virtual Kst::IObject {
public:
    virtual void SetTransformerName(const Kst::CUnicodeString& name) = 0;
    virtual void SetParams(Kst::IObject* params) = 0; // null: none
    virtual const Kst::CUnicodeString& GetTransformerName() const = 0;
    virtual Kst::IObject* GetParams() const = 0;
};

// "Image.CutRectParams"
class ICutRectParams : public virtual Kst::IObject {
public:
    virtual void SetRect(const Kst::CRect& rect) = 0;
    virtual const Kst::CRect& GetRect() const = 0;
};

// "Image.CutParams". Pixels outside the region get the fill colour, white if none is set.
class ICutParams : public virtual Kst::IObject {
public:
    virtual void SetRegion(const IRegion* region) = 0;
    virtual void SetFillColor(const CImageColor& fill) = 0;
    virtual const IRegion* GetRegion() const = 0;
    virtual const CImageColor& GetFillColor() const = 0;
};

// "Image.StretchParams". The later of SetSize and SetFactor holds.
class IStretchParams : public virtual Kst::IObject {
public:
    virtual void SetSize(const Kst::CSize& size, int xResolution, int yResolution) = 0;
    virtual void SetFactor(double factor) = 0;
    virtual void SetMethod(int method) = 0; // has no effect
    virtual Kst::CSize GetSize() const = 0; // (0, 0) when the factor holds
    virtual int GetXResolution() const = 0;
    virtual int GetYResolution() const = 0;
    virtual double GetFactor() const = 0; // 0 when the size holds
    virtual int GetMethod() const = 0;
};

// "Image.PaintRegions": regions with the colours to paint them in.
class IPaintRegions : public virtual Kst::IObject {
public:
    virtual void AddRegion(const IRegion* region, const CImageColor& color) = 0;
    virtual int GetCount() const = 0;
    virtual const IRegion* GetRegion(int index) const = 0;
    virtual const CImageColor& GetColor(int index) const = 0;
};

// "Image.PaintingParams"
class IPaintingParams : public virtual Kst::IObject {
public:
    virtual void SetPaintRegions(IPaintRegions* regions) = 0;
    virtual IPaintRegions* GetPaintRegions() const = 0;
};

// "Image.ColorityConversionParams"
class IColorityConversionParams : public virtual Kst::IObject {
public:
    virtual void SetConversion(int conversion) = 0; // has no effect
    virtual int GetConversion() const = 0;
};

// "Image.MorphologicalFilteringParams"
class IMorphologicalFilteringParams : public virtual Kst::IObject {
public:
    virtual void SetOperation(int operation) = 0; // 0: opening, which keeps the runs of at least the size
    virtual void SetDirection(int direction) = 0; // 1: along x (horizontal lines), 2: along y
    virtual void SetSize(int size) = 0; // pixels, at least 1
    virtual int GetOperation() const = 0;
    virtual int GetDirection() const = 0;
    virtual int GetSize() const = 0;
};

}
