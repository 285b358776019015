#include <CoordinatesConverters.h>
#include <Errors.h>
#include <Images.h>
#include <ObjectFactory.h>
#include <ProbabilityImage.h>
#include <Region.h>

#include <algorithm>
#include <cstdint>

namespace Folian {

namespace {

// The sum of `getSum(y, begin, end)` over the region's runs inside the image, as a mean probability.
template <class GetSum> double calculateMean(const Image::IRegion& region, const Kst::CRect& imageRect, GetSum getSum) {
    Kst::CRect bounds = region.GetBoundingRect();
    bounds.IntersectRect(imageRect);
    std::int64_t sum = 0;
    std::int64_t count = 0;
    for (int y = bounds.Top; y < bounds.Bottom; y++)
        for (const Image::CRleRun* run = region.GetRowRuns(y); run->Start < bounds.Right; run++) {
            const int begin = std::max<int>(run->Start, bounds.Left);
            const int end = std::min<int>(run->End, bounds.Right);
            if (begin >= end)
                continue;
            sum += getSum(y, begin, end);
            count += end - begin;
        }
    return count == 0 ? 0.0 : static_cast<double>(sum) / (255.0 * static_cast<double>(count));
}

int sumValues(const unsigned char* row, int begin, int end) {
    int sum = 0;
    for (int x = begin; x < end; x++)
        sum += row[x];
    return sum;
}

}

CProbabilityImage::CProbabilityImage(Image::IImage* image, Image::ICompoundCoordinatesConverter* converter)
    : image(image), converter(converter) {
    Kst::Check(image != nullptr && image->GetFormat() == Image::IF_Gray);
    reader = Kst::InterfaceCast<Image::IGrayImageReader>(image->GetReader());
    const Kst::CPtr<Image::IImageInfo> info = image->GetImageInfo();
    imageRect = {0, 0, info->GetWidth(), info->GetHeight()};
}

CProbabilityImage::~CProbabilityImage() = default;

void CProbabilityImage::ConvertFromExtractedObjectsToProbImage(Image::IRegion& region, bool isClipped) const {
    if (converter)
        converter->ConvertRegion(region);
    if (isClipped)
        region.IntersectRect(imageRect);
}

void CProbabilityImage::ConvertFromExtractedObjectsToProbImage(Kst::CRect& rect, bool isClipped) const {
    if (converter)
        converter->ConvertRect(rect);
    if (isClipped)
        rect.IntersectRect(imageRect);
}

void CProbabilityImage::ConvertFromExtractedObjectsToProbImage(Kst::CPoint& point) const {
    if (converter)
        converter->ConvertPoint(point);
}

void CProbabilityImage::ConvertFromProbImageToExtractedObjects(Image::IRegion& region, bool isClipped) const {
    if (isClipped)
        region.IntersectRect(imageRect);
    if (converter)
        converter->ConvertRegion(region, true);
}

bool CProbabilityImage::HasSameCoordinates(const CProbabilityImage& other) const {
    Kst::CRect own = {0, 0, 32767, 32767};
    Kst::CRect others = own;
    ConvertFromExtractedObjectsToProbImage(own);
    other.ConvertFromExtractedObjectsToProbImage(others);
    return imageRect == other.imageRect && own == others;
}

double CProbabilityImage::GetPixelValue(int x, int y) const {
    const unsigned char* row = reader->GetRow(std::clamp(y, 0, imageRect.Bottom - 1));
    return row[std::clamp(x, 0, imageRect.Right - 1)] / 255.0;
}

double CProbabilityImage::CalculateMeanPixelValue(const Kst::CRect& rect) const {
    Kst::CRect area = rect;
    area.IntersectRect(imageRect);
    if (area.IsEmpty())
        return 0.0;
    std::int64_t sum = 0;
    for (int y = area.Top; y < area.Bottom; y++)
        sum += sumValues(reader->GetRow(y), area.Left, area.Right);
    return static_cast<double>(sum) / (255.0 * static_cast<double>(area.Area()));
}

double CProbabilityImage::CalculateMeanPixelValue(const Image::IRegion& region) const {
    return calculateMean(
        region, imageRect, [this](int y, int begin, int end) { return sumValues(reader->GetRow(y), begin, end); });
}

double CProbabilityImage::CalculateMeanBackgroundPixelValue(const Image::IRegion& region, const CProbabilityImage& text,
    const CProbabilityImage& table, const CProbabilityImage& picture) {
    Kst::Check(text.imageRect == table.imageRect && text.imageRect == picture.imageRect);
    return calculateMean(region, text.imageRect, [&](int y, int begin, int end) {
        const unsigned char* const textRow = text.reader->GetRow(y);
        const unsigned char* const tableRow = table.reader->GetRow(y);
        const unsigned char* const pictureRow = picture.reader->GetRow(y);
        int sum = 0;
        for (int x = begin; x < end; x++)
            sum += std::max(0, 255 - textRow[x] - tableRow[x] - pictureRow[x]);
        return sum;
    });
}

Kst::CPtr<Image::IRegion> CProbabilityImage::Binarize(int threshold, const Image::IRegion* region) const {
    Kst::CRect area = imageRect;
    if (region != nullptr) {
        area = region->GetBoundingRect();
        ConvertFromExtractedObjectsToProbImage(area, true);
    }
    Kst::CArray<Image::CRleRun> runs;
    for (int y = area.Top; y < area.Bottom; y++) {
        const unsigned char* const row = reader->GetRow(y);
        unsigned char highest = 0; // found many values at a time; most rows have none that counts
        for (int x = area.Left; x < area.Right; x++)
            highest = std::max(highest, row[x]);
        for (int x = area.Left; x < area.Right && highest >= threshold; x++) {
            if (row[x] < threshold)
                continue;
            const int begin = x;
            while (x < area.Right && row[x] >= threshold)
                x++;
            runs.Add({static_cast<short>(begin), static_cast<short>(x)});
        }
        runs.Add(Image::RleRowEnd);
    }
    Kst::CPtr<Image::IRegion> result = Kst::CreateObject<Image::IRegion>(u"Image.Region");
    result->SetRuns(runs.GetPtr(), area.Height(), {0, area.Top});
    ConvertFromProbImageToExtractedObjects(*result);
    if (region != nullptr)
        result->Intersect(*region);
    return result;
}

void CProbabilityImage::BuildProbabilityHistogram(
    const Image::IRegion& region, int threshold, bool isByRows, Kst::CArray<int>& histogram) const {
    const Kst::CRect bounds = region.GetBoundingRect();
    histogram.DeleteAll();
    histogram.SetSize(isByRows ? bounds.Height() : bounds.Width());
    Kst::CArray<Kst::CRect> rects;
    Binarize(threshold, &region)->GetRects(rects);
    for (const Kst::CRect& rect : rects) {
        if (isByRows) {
            for (int y = rect.Top; y < rect.Bottom; y++)
                histogram[y - bounds.Top] += rect.Width();
        } else {
            for (int x = rect.Left; x < rect.Right; x++)
                histogram[x - bounds.Left] += rect.Height();
        }
    }
}

}

namespace Kst {

CUnicodeString UnicodeStr(Folian::TProbabilityImageType type) {
    switch (type) {
    case Folian::PIT_Text:
        return u"Text";
    case Folian::PIT_Picture:
        return u"Picture";
    case Folian::PIT_Table:
        return u"Table";
    case Folian::PIT_Seal:
        return u"Seal";
    case Folian::PIT_Handwriting:
        return u"Handwriting";
    case Folian::PIT_PrinterLines:
        return u"PrinterLines";
    case Folian::PIT_AccurateSeal:
        return u"AccurateSeal";
    case Folian::PIT_Checkmark:
        return u"Checkmark";
    }
    return u"Type" + UnicodeStr(static_cast<int>(type));
}

}
