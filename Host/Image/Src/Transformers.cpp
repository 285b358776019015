#include <Errors.h>
#include <Transformers.h>

#include <algorithm>
#include <cstring>

#include "ByteImage.h"
#include "Converters.h"
#include "PixelSet.h"
#include "RegionColor.h"
#include "Registration.h"
#include "RleImage.h"

// Black-and-white images are transformed as regions of their black pixels.
namespace Image {

namespace {

Kst::CPtr<CRleImage> createImageLike(const CRleImage& source, const CPixelSet& black, const Kst::CSize& size) {
    const Kst::CPtr<IImageInfo> info = source.GetImageInfo();
    const Kst::CPtr<CRleImage> result = new CRleImage(black, size, info->GetXResolution(), info->GetYResolution());
    result->SetMetadata(source.GetMetadata().Ptr());
    return result;
}

// Writes one colour into the pixels of a gray or colour image.
void fillPixels(CByteImage& image, const CPixelSet& pixels, const CImageColor& color) {
    const CRowsView view = pixels.GetRows();
    for (int i = 0; i < view.Count; i++) {
        for (int y = view.Bands[i].Top; y < view.Bands[i].Bottom; y++) {
            unsigned char* const row = image.GetRow(y);
            for (const CRleRun* run = view.GetRow(i); !IsRowEnd(run); run++) {
                if (image.GetFormat() == IF_Gray) {
                    std::fill(row + run->Start, row + run->End, color.Gray);
                    continue;
                }
                for (int x = run->Start; x < run->End; x++)
                    std::copy_n(color.Color, 3, row + 3 * x);
            }
        }
    }
}

// The part of an image within a rectangle of it.
Kst::CPtr<CByteImage> cutBytes(const CByteImage& source, const Kst::CRect& rect) {
    const Kst::CPtr<IImageInfo> info = source.GetImageInfo();
    const Kst::CPtr<CByteImage> result = new CByteImage(
        source.GetFormat(), {rect.Width(), rect.Height()}, info->GetXResolution(), info->GetYResolution());
    result->SetMetadata(source.GetMetadata().Ptr());
    for (int y = rect.Top; y < rect.Bottom; y++) {
        std::memcpy(
            result->GetRow(y - rect.Top), source.GetRow(y) + rect.Left * source.GetPixelSize(), result->GetRowSize());
    }
    return result;
}

Kst::CRect clipToImage(const Kst::CRect& rect, const IImage& image) {
    const Kst::CPtr<IImageInfo> info = image.GetImageInfo();
    Kst::CRect clipped = rect;
    clipped.IntersectRect({0, 0, info->GetWidth(), info->GetHeight()});
    return clipped;
}

void addCutConverter(ICompoundCoordinatesConverter* converter, const IImage& image, const Kst::CRect& rect) {
    if (converter == nullptr)
        return;
    const Kst::CPtr<IImageInfo> info = image.GetImageInfo();
    converter->AddConverter(CreateShiftConverter(
        {info->GetWidth(), info->GetHeight()}, {rect.Width(), rect.Height()}, {rect.Left, rect.Top})
                                .Ptr());
}

class CTransposingTransformer final : public IImageTransformer, public CProcessHeapObject {
public:
    void Transform(
        Kst::CPtr<IImage>& out, const IImage& image, const Kst::IObject*, ICompoundCoordinatesConverter*) override {
        const CRleImage& source = GetRleImage(image);
        const Kst::CPtr<IImageInfo> info = source.GetImageInfo();
        CPixelSet black = source.GetBlackPixels(source.GetRect());
        black.Transpose();
        const Kst::CPtr<CRleImage> result = new CRleImage(
            black, {source.GetHeight(), source.GetWidth()}, info->GetYResolution(), info->GetXResolution());
        result->SetMetadata(source.GetMetadata().Ptr());
        out = result;
    }
};

class CCutRectTransformer final : public IImageTransformer, public CProcessHeapObject {
public:
    void Transform(Kst::CPtr<IImage>& out, const IImage& image, const Kst::IObject* params,
        ICompoundCoordinatesConverter* converter) override {
        const Kst::CRect rect = clipToImage(Kst::ClassCast<const ICutRectParams>(params).GetRect(), image);
        if (rect.IsEmpty()) {
            out = nullptr;
            return;
        }
        Kst::CPtr<IImage> result;
        if (image.GetFormat() == IF_BlackWhite) {
            CPixelSet black = GetRleImage(image).GetBlackPixels(rect);
            black.Offset(-rect.Left, -rect.Top);
            result = createImageLike(GetRleImage(image), black, {rect.Width(), rect.Height()});
        } else {
            result = cutBytes(GetByteImage(image), rect);
        }
        addCutConverter(converter, image, rect);
        out = result;
    }
};

class CCutTransformer final : public IImageTransformer, public CProcessHeapObject {
public:
    void Transform(Kst::CPtr<IImage>& out, const IImage& image, const Kst::IObject* params,
        ICompoundCoordinatesConverter* converter) override {
        const ICutParams& cutParams = Kst::ClassCast<const ICutParams>(params);
        Kst::Check(cutParams.GetRegion() != nullptr);
        const CPixelSet& region = GetPixels(*cutParams.GetRegion());
        const CImageColor& fill = cutParams.GetFillColor();
        const Kst::CRect rect = clipToImage(region.GetBoundingRect(), image);
        if (rect.IsEmpty()) {
            out = nullptr;
            return;
        }
        CPixelSet outside(rect);
        outside.Subtract(region);
        outside.Offset(-rect.Left, -rect.Top);
        Kst::CPtr<IImage> result;
        if (image.GetFormat() == IF_BlackWhite) {
            CPixelSet black = GetRleImage(image).GetBlackPixels(rect);
            black.Offset(-rect.Left, -rect.Top);
            if (fill.BlackWhite == 0)
                black.Unite(outside);
            else
                black.Subtract(outside);
            result = createImageLike(GetRleImage(image), black, {rect.Width(), rect.Height()});
        } else {
            const Kst::CPtr<CByteImage> cut = cutBytes(GetByteImage(image), rect);
            fillPixels(*cut, outside, fill);
            result = cut;
        }
        addCutConverter(converter, image, rect);
        out = result;
    }
};

class CPaintingTransformer final : public IImageTransformer, public CProcessHeapObject {
public:
    void Transform(Kst::CPtr<IImage>& out, const IImage& image, const Kst::IObject* params,
        ICompoundCoordinatesConverter*) override {
        const IPaintRegions* const regions = Kst::ClassCast<const IPaintingParams>(params).GetPaintRegions();
        Kst::Check(regions != nullptr);
        if (image.GetFormat() == IF_BlackWhite) {
            const CRleImage& source = GetRleImage(image);
            CPixelSet black = source.GetBlackPixels(source.GetRect());
            for (int i = 0; i < regions->GetCount(); i++) {
                if (regions->GetColor(i).BlackWhite == 0)
                    black.Unite(GetPixels(*regions->GetRegion(i)));
                else
                    black.Subtract(GetPixels(*regions->GetRegion(i)));
            }
            black.IntersectRect(source.GetRect());
            out = createImageLike(source, black, {source.GetWidth(), source.GetHeight()});
            return;
        }
        const Kst::CPtr<CByteImage> painted = GetByteImage(image).Copy();
        for (int i = 0; i < regions->GetCount(); i++) {
            CPixelSet pixels = GetPixels(*regions->GetRegion(i));
            pixels.IntersectRect(painted->GetRect());
            fillPixels(*painted, pixels, regions->GetColor(i));
        }
        out = painted;
    }
};

class CGrayTransformer final : public IImageTransformer, public CProcessHeapObject {
public:
    void Transform(Kst::CPtr<IImage>& out, const IImage& image, const Kst::IObject* params,
        ICompoundCoordinatesConverter*) override {
        Kst::Check(params == nullptr || Kst::TryCast<const IColorityConversionParams>(params) != nullptr);
        if (image.GetFormat() == IF_Gray) {
            out = GetByteImage(image).Copy();
            return;
        }
        const Kst::CPtr<IImageInfo> info = image.GetImageInfo();
        const Kst::CPtr<CByteImage> gray = new CByteImage(
            IF_Gray, {info->GetWidth(), info->GetHeight()}, info->GetXResolution(), info->GetYResolution());
        gray->SetMetadata(image.GetMetadata().Ptr());
        if (image.GetFormat() == IF_BlackWhite) {
            fillPixels(*gray, GetRleImage(image).GetBlackPixels(gray->GetRect()), CImageColor::Black());
        } else {
            for (int y = 0; y < gray->GetHeight(); y++) {
                const unsigned char* pixel = GetByteImage(image).GetRow(y);
                unsigned char* const row = gray->GetRow(y);
                for (int x = 0; x < gray->GetWidth(); x++, pixel += 3)
                    row[x] = CalculateInk(pixel[0], pixel[1], pixel[2]);
            }
        }
        out = gray;
    }
};

// Keeps the lines of a direction: the black runs that are long enough.
class CMorphologicalFilter final : public IImageTransformer, public CProcessHeapObject {
public:
    void Transform(Kst::CPtr<IImage>& out, const IImage& image, const Kst::IObject* params,
        ICompoundCoordinatesConverter*) override {
        const IMorphologicalFilteringParams& filter = Kst::ClassCast<const IMorphologicalFilteringParams>(params);
        const bool isAlongX = filter.GetDirection() == 1;
        Kst::Check(filter.GetOperation() == 0 && (isAlongX || filter.GetDirection() == 2) && filter.GetSize() >= 1);
        const CRleImage& source = GetRleImage(image);
        CPixelSet black = source.GetBlackPixels(source.GetRect());
        if (!isAlongX)
            black.Transpose();
        black = selectLongRuns(black, filter.GetSize());
        if (!isAlongX)
            black.Transpose();
        out = createImageLike(source, black, {source.GetWidth(), source.GetHeight()});
    }

private:
    static CPixelSet selectLongRuns(const CPixelSet& pixels, int minLength) {
        const CRowsView view = pixels.GetRows();
        CRowsBuilder rows;
        for (int i = 0; i < view.Count; i++) {
            const CBand& band = view.Bands[i];
            const CRleRun* const row = view.GetRow(i);
            CRleRun* const end = std::copy_if(row, row + band.RunCount, rows.GetRowBuffer(band.RunCount),
                [minLength](const CRleRun& run) { return run.End - run.Start >= minLength; });
            rows.AddRow(band.Top, band.Bottom, end);
        }
        CPixelSet result;
        result.SetRows(rows);
        return result;
    }
};

const CSharedObjectRegistrar<CTransposingTransformer> transposingRegistrar(u"Image.BWImageTransposingTransformer");
const CSharedObjectRegistrar<CCutRectTransformer> cutRectRegistrar(u"Image.CutRectTransformer");
const CSharedObjectRegistrar<CCutTransformer> cutRegistrar(u"Image.CutTransformer");
const CSharedObjectRegistrar<CPaintingTransformer> paintingRegistrar(u"Image.PaintingTransformer");
const CSharedObjectRegistrar<CGrayTransformer> grayRegistrar(u"Image.ColorityConversionToGrayTransformer");
const CSharedObjectRegistrar<CMorphologicalFilter> filterRegistrar(u"Image.MorphologicalFilter");

}

}
