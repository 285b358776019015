// The ink of all columns of pixels is measured along the lean of the page, so that a fold is one run of dark columns. The
// columns beside it get lighter by and by. Those beside a printed rule or the dark ground of a column are white at once.

#include "Finders/Shadows/FacingPageCutter.h"

#include "Finders/Shadows/ShadowTools.h"
#include <algorithm>
#include <cmath>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <ImageWrapper.h>
#include <numbers>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RegionTools.h>
#include <RleRows.h>

namespace Folian {

namespace {

// Points.
constexpr int MinFoldWidth = 2;
constexpr int MaxFoldWidth = 36;
constexpr int MinRoughness = 4;

constexpr int MaxFacingStrip = 3; // one part in so many of the scan

class CFoldFinder {
public:
    CFoldFinder(const Image::IImage& image, int resolution, const Kst::rational& skewAngle)
        : image(image),
          resolution(resolution),
          width(image.GetImageInfo()->GetWidth()),
          height(image.GetImageInfo()->GetHeight()),
          pageSlope(std::tan(skewAngle.ToDouble() * std::numbers::pi / 180)),
          missingRows(CalculateLean(skewAngle, width)) {}

    void FindFolds(const CShortInterval& scan);

    // Left and right of the page. A fold that is not there lies at the edge of the scan.
    CShortInterval Page;
    // Where a column of the leaning page meets the row.
    int GetX(int column, int y) const { return column - getShift(y); }

private:
    const Image::IImage& image;
    const int resolution;
    const int width;
    const int height;
    const double pageSlope;
    const int missingRows; // a page that was straightened has no image in its corners
    double slope = 0;
    Kst::CArray<int> ink; // of each column

    int getShift(int y) const { return static_cast<int>(std::lround(slope * (y - height / 2))); }
    Kst::CArray<int> measureInk() const;
    bool isFold(const CShortInterval& band) const;
    int measureRoughness(const CShortInterval& band) const;
    bool isInNearlyAllRows(const CShortInterval& band) const;
};

// Wherever the page leans to, its columns are the sharpest there. A page that was straightened leans no more.
void CFoldFinder::FindFolds(const CShortInterval& scan) {
    double bestSharpness = -1;
    double bestSlope = 0;
    for (const double candidate : {0.0, pageSlope, -pageSlope}) {
        slope = candidate;
        const Kst::CArray<int> candidateInk = measureInk();
        double sharpness = 0;
        for (const int pixels : candidateInk)
            sharpness += 1.0 * pixels * pixels;
        if (sharpness > bestSharpness) {
            bestSharpness = sharpness;
            bestSlope = candidate;
            ink = candidateInk;
        }
    }
    slope = bestSlope;

    Page = scan;
    const int strip = scan.Length() / MaxFacingStrip;
    Kst::CArray<CShortInterval> bands;
    FindRunsAbove(ink.GetPtr(), 0, width, height / 2, bands);
    for (const CShortInterval& band : bands) {
        const int middle = (band.Begin + band.End) / 2;
        if (middle > scan.Begin + strip && middle < scan.End - strip)
            continue;
        if (!isFold(band))
            continue;
        if (middle <= scan.Begin + strip)
            Page.Begin = std::max(Page.Begin, band.End);
        else
            Page.End = std::min(Page.End, band.Begin);
    }
}

Kst::CArray<int> CFoldFinder::measureInk() const {
    const Kst::CPtr<Image::IRLEImageReader> reader = GetRleImageReader(image);
    Kst::CArray<int> columns;
    columns.SetSize(width + 1);
    for (int y = 0; y < height; y++) {
        const int shift = getShift(y);
        for (const Image::CRleRun* run = reader->GetRow(y); !IsRleRowEnd(*run); run++) {
            columns[std::clamp(run->Start + shift, 0, width)]++;
            columns[std::clamp(run->End + shift, 0, width)]--;
        }
        reader->ReleaseRow(y);
    }
    AccumulateInPlace(columns.GetPtr(), 0, width);
    columns.SetSize(width);
    return columns;
}

bool CFoldFinder::isFold(const CShortInterval& band) const {
    const auto toPixels = [this](int points) { return ConvertPointsToPixels(points, resolution); };
    return band.Length() >= toPixels(MinFoldWidth) && band.Length() <= toPixels(MaxFoldWidth) &&
        measureRoughness(band) >= toPixels(MinRoughness) && isInNearlyAllRows(band);
}

// How many columns are neither dark nor light.
int CFoldFinder::measureRoughness(const CShortInterval& band) const {
    const auto isRough = [this](int column) { return 4 * ink[column] > height && 4 * ink[column] <= 3 * height; };
    const auto isLight = [this](int column) { return 4 * ink[column] <= height; };
    int begin = band.Begin;
    while (begin > 0 && !isLight(begin - 1))
        begin--;
    int end = band.End;
    while (end < width && !isLight(end))
        end++;
    int count = 0;
    for (int column = begin; column < end; column++)
        count += isRough(column);
    return count;
}

bool CFoldFinder::isInNearlyAllRows(const CShortInterval& band) const {
    const Kst::CPtr<Image::IRLEImageReader> reader = GetRleImageReader(image);
    int count = 0;
    for (int y = 0; y < height; y++) {
        const Image::CRleRun* run = reader->GetRow(y);
        while (!IsRleRowEnd(*run) && run->End <= GetX(band.Begin, y))
            run++;
        count += !IsRleRowEnd(*run) && run->Start < GetX(band.End, y);
        reader->ReleaseRow(y);
    }
    return 100LL * count >= 98LL * (height - missingRows);
}

}

void CutFacingPagesOff(const Scrivo::IPageObjects& pageObjects, Image::IRegion& area) {
    const IExtractedObjects& extractedObjects = *pageObjects.GetExtractedObjects();
    const Image::IImage* const image = extractedObjects.GetRunLengthImage();
    if (image == nullptr || area.IsEmpty())
        return;
    const Kst::CRect rect = area.GetBoundingRect();
    const int height = image->GetImageInfo()->GetHeight();
    CFoldFinder finder(*image, extractedObjects.GetResolution(), pageObjects.GetSkewAngle());
    finder.FindFolds(CShortInterval(rect.Left, rect.Right));

    const auto subtractBeside = [&](int column, int edge) {
        const Kst::CPtr<Image::IRegion> strip = CreateRegion();
        strip->SetPolygon(
            {{edge, 0}, {finder.GetX(column, 0), 0}, {finder.GetX(column, height), height}, {edge, height}});
        area.SubtractRegion(*strip);
    };
    if (finder.Page.Begin > rect.Left)
        subtractBeside(finder.Page.Begin, 0);
    if (finder.Page.End < rect.Right)
        subtractBeside(finder.Page.End, image->GetImageInfo()->GetWidth());
}

}
