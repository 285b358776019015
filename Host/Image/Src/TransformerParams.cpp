#include <Errors.h>
#include <Transformers.h>

#include "ProcessHeap.h"
#include "Registration.h"

namespace Image {

namespace {

class CAlgorithm final : public IAlgorithm, public CProcessHeapObject {
public:
    void SetTransformerName(const Kst::CUnicodeString& name) override { transformerName = name; }
    void SetParams(Kst::IObject* newParams) override { params = newParams; }
    const Kst::CUnicodeString& GetTransformerName() const override { return transformerName; }
    Kst::IObject* GetParams() const override { return params.Ptr(); }

private:
    Kst::CUnicodeString transformerName;
    Kst::CPtr<Kst::IObject> params;
};

class CCutRectParams final : public ICutRectParams, public CProcessHeapObject {
public:
    void SetRect(const Kst::CRect& newRect) override { rect = newRect; }
    const Kst::CRect& GetRect() const override { return rect; }

private:
    Kst::CRect rect;
};

class CCutParams final : public ICutParams, public CProcessHeapObject {
public:
    void SetRegion(const IRegion* newRegion) override { region = newRegion; }
    void SetFillColor(const CImageColor& newFill) override { fill = newFill; }
    const IRegion* GetRegion() const override { return region.Ptr(); }
    const CImageColor& GetFillColor() const override { return fill; }

private:
    Kst::CPtr<const IRegion> region;
    CImageColor fill = CImageColor::White();
};

class CStretchParams final : public IStretchParams, public CProcessHeapObject {
public:
    void SetSize(const Kst::CSize& newSize, int newXResolution, int newYResolution) override {
        size = newSize;
        xResolution = newXResolution;
        yResolution = newYResolution;
        factor = 0;
    }
    void SetFactor(double newFactor) override {
        size = {};
        xResolution = 0;
        yResolution = 0;
        factor = newFactor;
    }
    void SetMethod(int newMethod) override { method = newMethod; }
    Kst::CSize GetSize() const override { return size; }
    int GetXResolution() const override { return xResolution; }
    int GetYResolution() const override { return yResolution; }
    double GetFactor() const override { return factor; }
    int GetMethod() const override { return method; }

private:
    Kst::CSize size;
    int xResolution = 0;
    int yResolution = 0;
    double factor = 0;
    int method = 0;
};

class CPaintRegions final : public IPaintRegions, public CProcessHeapObject {
public:
    void AddRegion(const IRegion* region, const CImageColor& color) override {
        Kst::Check(region != nullptr);
        const CProcessHeapScope scope;
        items.Add({region, color});
    }
    int GetCount() const override { return items.Size(); }
    const IRegion* GetRegion(int index) const override { return items[index].Region.Ptr(); }
    const CImageColor& GetColor(int index) const override { return items[index].Color; }

private:
    struct CItem {
        Kst::CPtr<const IRegion> Region;
        CImageColor Color;
    };

    Kst::CArray<CItem> items;
};

class CPaintingParams final : public IPaintingParams, public CProcessHeapObject {
public:
    void SetPaintRegions(IPaintRegions* newRegions) override { regions = newRegions; }
    IPaintRegions* GetPaintRegions() const override { return regions.Ptr(); }

private:
    Kst::CPtr<IPaintRegions> regions;
};

class CColorityConversionParams final : public IColorityConversionParams, public CProcessHeapObject {
public:
    void SetConversion(int newConversion) override { conversion = newConversion; }
    int GetConversion() const override { return conversion; }

private:
    int conversion = 0;
};

class CMorphologicalFilteringParams final : public IMorphologicalFilteringParams, public CProcessHeapObject {
public:
    void SetOperation(int newOperation) override { operation = newOperation; }
    void SetDirection(int newDirection) override { direction = newDirection; }
    void SetSize(int newSize) override { size = newSize; }
    int GetOperation() const override { return operation; }
    int GetDirection() const override { return direction; }
    int GetSize() const override { return size; }

private:
    int operation = 0;
    int direction = 1;
    int size = 1;
};

const Kst::CClassRegistrar<CAlgorithm> algorithmRegistrar(u"Image.AlgorithmClass");
const Kst::CClassRegistrar<CCutRectParams> cutRectParamsRegistrar(u"Image.CutRectParams");
const Kst::CClassRegistrar<CCutParams> cutParamsRegistrar(u"Image.CutParams");
const Kst::CClassRegistrar<CStretchParams> stretchParamsRegistrar(u"Image.StretchParams");
const Kst::CClassRegistrar<CPaintRegions> paintRegionsRegistrar(u"Image.PaintRegions");
const Kst::CClassRegistrar<CPaintingParams> paintingParamsRegistrar(u"Image.PaintingParams");
const Kst::CClassRegistrar<CColorityConversionParams> colorityParamsRegistrar(u"Image.ColorityConversionParams");
const Kst::CClassRegistrar<CMorphologicalFilteringParams> filteringParamsRegistrar(
    u"Image.MorphologicalFilteringParams");

}

}
