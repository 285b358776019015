#include "RunRows.h"
#include <ImageServices.h>
#include <ObjectFactory.h>
#include <Region.h>
#include <Transformers.h>

#include <algorithm>

namespace Folian {

namespace {

short toShort(int value) {
    return static_cast<short>(value);
}

int countRuns(const CRunRow& runs) {
    int count = 0;
    for (const Image::CRleRun& run : runs)
        count += IsRowEnd(run) ? 0 : run.End - run.Start;
    return count;
}

}

void IntersectRuns(const Image::CRleRun* a, const Image::CRleRun* b, CRunRow& out) {
    out.clear();
    while (!IsRowEnd(*a) && !IsRowEnd(*b)) {
        const short start = std::max(a->Start, b->Start);
        const short end = std::min(a->End, b->End);
        if (start < end)
            out.push_back({start, end});
        (a->End < b->End ? a : b)++;
    }
    out.push_back(Image::RleRowEnd);
}

void SubtractRuns(const Image::CRleRun* from, const Image::CRleRun* what, CRunRow& out) {
    out.clear();
    for (; !IsRowEnd(*from); from++) {
        while (!IsRowEnd(*what) && what->End <= from->Start)
            what++;
        short start = from->Start;
        for (const Image::CRleRun* cut = what; !IsRowEnd(*cut) && cut->Start < from->End; cut++) {
            if (start < cut->Start)
                out.push_back({start, cut->Start});
            start = cut->End;
        }
        if (start < from->End)
            out.push_back({start, from->End});
    }
    out.push_back(Image::RleRowEnd);
}

void InvertRuns(const Image::CRleRun* runs, int left, int right, CRunRow& out) {
    const Image::CRleRun whole[2] = {{toShort(left), toShort(right)}, Image::RleRowEnd};
    SubtractRuns(left < right ? whole : whole + 1, runs, out);
}

Kst::CPtr<Image::IRLEImageReader> GetRunsReader(const Image::IImage& image) {
    return Kst::InterfaceCast<Image::IRLEImageReader>(image.GetReader());
}

Kst::CPtr<Image::IRLEImageWriter> GetRunsWriter(Image::IImage& image) {
    return Kst::InterfaceCast<Image::IRLEImageWriter>(image.GetWriter());
}

void WriteRow(Image::IRLEImageWriter& writer, int y, const CRunRow& runs) {
    Image::CRleRun* const buffer = writer.GetRowBuffer(y, static_cast<int>(runs.size()));
    writer.CommitRow(y, std::copy(runs.begin(), runs.end(), buffer));
    writer.ReleaseRow(y);
}

Kst::CPtr<Image::IImage> CreateBlackWhiteImage(int width, int height, int resolution) {
    Kst::CPtr<Image::IImage> image;
    Kst::CreateObject<Image::IImageServices>(u"Image.ImageServices")->CreateBWImage(image, width, height, resolution);
    return image;
}

Kst::CPtr<Image::IImage> TransposeImage(const Image::IImage& blackWhite) {
    Kst::CPtr<Image::IImage> result;
    Kst::CreateObject<Image::IImageTransformer>(u"Image.BWImageTransposingTransformer")
        ->Transform(result, blackWhite, nullptr, nullptr);
    return result;
}

Kst::CPtr<Image::IRegion> CreateRegion(const Kst::CRect& rect) {
    static const Kst::CObjectMaker<Image::IRegion> maker(u"Image.Region");
    const Kst::CPtr<Image::IRegion> region = maker.Create();
    region->SetRect(rect);
    return region;
}

int CountRuns(Image::IRLEImageReader& reader, int height) {
    int count = 0;
    for (int y = 0; y < height; y++) {
        for (const Image::CRleRun* run = reader.GetRow(y); !IsRowEnd(*run); run++)
            count++;
        reader.ReleaseRow(y);
    }
    return count;
}

long long CountBlackPixels(Image::IRLEImageReader& reader, const Kst::CRect& rect) {
    long long count = 0;
    for (int y = rect.Top; y < rect.Bottom; y++) {
        for (const Image::CRleRun* run = reader.GetRow(y); !IsRowEnd(*run) && run->Start < rect.Right; run++)
            count += std::max(std::min<int>(run->End, rect.Right) - std::max<int>(run->Start, rect.Left), 0);
        reader.ReleaseRow(y);
    }
    return count;
}

long long CountBlackPixels(Image::IRLEImageReader& reader, const Image::IRegion& region) {
    const Kst::CRect rect = region.GetBoundingRect();
    long long count = 0;
    CRunRow common;
    for (int y = rect.Top; y < rect.Bottom; y++) {
        IntersectRuns(reader.GetRow(y), region.GetRowRuns(y), common);
        reader.ReleaseRow(y);
        count += countRuns(common);
    }
    return count;
}

}
