#include "RleImageTools.h"
#include "ImageWrapper.h"
#include "RleRows.h"

#include <algorithm>
#include <cmath>

namespace Folian {

using Image::CRleRun;
using Image::IImage;

namespace {

const double DiagonalStep = std::sqrt(2.0);

Kst::CRect getImageRect(const IImage& image) {
    const Kst::CPtr<Image::IImageInfo> info = image.GetImageInfo();
    return {0, 0, info->GetWidth(), info->GetHeight()};
}

// Calls `action(y, runs)` for the rows [from, to).
template <class TAction> void forEachRow(const IImage& image, int from, int to, const TAction& action) {
    const Kst::CPtr<Image::IRLEImageReader> reader = GetRleImageReader(image);
    for (int y = from; y < to; y++) {
        action(y, reader->GetRow(y));
        reader->ReleaseRow(y);
    }
}

// The pixels in the columns [from, to) that are black in both rows.
int countCommonPixels(const CRleRun* a, const CRleRun* b, int from, int to) {
    int count = 0;
    while (!IsRleRowEnd(*a) && !IsRleRowEnd(*b) && a->Start < to && b->Start < to) {
        const int begin = std::max<int>({a->Start, b->Start, from});
        const int end = std::min<int>({a->End, b->End, to});
        count += std::max(end - begin, 0);
        if (a->End < b->End)
            a++;
        else
            b++;
    }
    return count;
}

}

Kst::CPtr<IImage> MergeRleImages(const IImage& a, const IImage& b) {
    const Kst::CRect rect = getImageRect(a);
    const int resolution = GetImageResolution(a);
    Kst::Check(getImageRect(b) == rect);
    Kst::Check(GetImageResolution(b) == resolution);

    const Kst::CPtr<Image::IRLEImageReader> readerB = GetRleImageReader(b);
    Kst::CPtr<IImage> result = CreateRleImage(rect.Width(), rect.Height(), resolution);
    const Kst::CPtr<Image::IRLEImageWriter> writer = GetRleImageWriter(*result);
    forEachRow(a, 0, rect.Bottom, [&](int y, const CRleRun* row) {
        writer->CommitRow(y, UniteRleRows(row, readerB->GetRow(y), writer->GetRowBuffer(y)));
        writer->ReleaseRow(y);
        readerB->ReleaseRow(y);
    });
    return result;
}

int CountBlackPixels(const IImage& image) {
    int count = 0;
    forEachRow(
        image, 0, getImageRect(image).Bottom, [&](int, const CRleRun* row) { count += CalculateRunRowLength(row); });
    return count;
}

int CountBlackPixelsInRegion(const IImage& image, const Image::IRegion& region) {
    const Kst::CRect imageRect = getImageRect(image);
    const Kst::CRect rect = region.GetBoundingRect();
    Kst::Check(imageRect.IncludesRect(rect));
    Kst::CArray<CRleRun> common;
    common.SetSize(GetLargestRleRowSize(imageRect.Width()));
    int count = 0;
    forEachRow(image, rect.Top, rect.Bottom, [&](int y, const CRleRun* row) {
        IntersectRleRows(region.GetRowRuns(y), row, common.GetPtr());
        count += CalculateRunRowLength(common.GetPtr());
    });
    return count;
}

int CountBlackPixelsInRect(const IImage& image, const Kst::CRect& rect) {
    Kst::Check(getImageRect(image).IncludesRect(rect));
    int count = 0;
    forEachRow(image, rect.Top, rect.Bottom,
        [&](int, const CRleRun* row) { count += SumBlackInRange(row, 1, rect.Left, rect.Right); });
    return count;
}

Kst::rational CalculateMeanRunLength(const IImage& image, const Kst::CRect& rect) {
    Kst::Check(getImageRect(image).IncludesRect(rect));
    const Kst::CPtr<Image::IRLEImageReader> reader = GetRleImageReader(image);
    long long length = 0;
    long long rowRuns = 0;
    long long columnRuns = 0; // each begins below a white pixel
    const CRleRun* upperRow = &Image::RleRowEnd;
    for (int y = rect.Top; y < rect.Bottom; y++) {
        const CRleRun* const row = reader->GetRow(y);
        int runCount = 0;
        int blackLength = 0;
        SumRunsInRange(row, rect.Left, rect.Right, runCount, blackLength, 1);
        length += blackLength;
        rowRuns += runCount;
        columnRuns += blackLength - countCommonPixels(upperRow, row, rect.Left, rect.Right);
        if (y > rect.Top)
            reader->ReleaseRow(y - 1);
        upperRow = row;
    }
    if (rect.Top < rect.Bottom)
        reader->ReleaseRow(rect.Bottom - 1);
    return length == 0 ? Kst::rational(-1) : Kst::rational(length, std::min(rowRuns, columnRuns));
}

Kst::CPtr<const Image::CRLEImageData> GetRleImageData(const IImage& image, Kst::CRect& rect) {
    const Kst::CRect imageRect = getImageRect(image);
    if (rect.IsEmpty())
        rect = imageRect;
    Kst::Check(imageRect.IncludesRect(rect));
    const Kst::CPtr<const Image::CRLEImageData> data = CreateImageServices()->GetRleImageData(image);
    return rect == imageRect ? data : CropRleImageData(*data, rect);
}

void CalculateRleContourCounts(const Image::CRLEImageData& data, int& corners, int& diagonals, int& length) {
    corners = 0;
    diagonals = 0;
    length = 0;
    const CRleRun* upperRow = &Image::RleRowEnd;
    const CRleRun* row = data.GetData();
    for (int y = 0; y <= data.Height; y++) {
        const CRleRun* const lowerRow = y < data.Height ? row : &Image::RleRowEnd;
        CRleRowEdges upper(upperRow);
        CRleRowEdges lower(lowerRow);
        int previousX = 0;
        // At each edge meet four pixels: left and right of it in both rows.
        while (!upper.IsAtEnd() || !lower.IsAtEnd()) {
            const int x = std::min(upper.GetX(), lower.GetX());
            const bool isUpperLeft = upper.IsInRun();
            const bool isLowerLeft = lower.IsInRun();
            upper.Pass(x);
            lower.Pass(x);
            if (isUpperLeft != isLowerLeft)
                length += x - previousX;
            previousX = x;

            const int blackCount = isUpperLeft + isLowerLeft + upper.IsInRun() + lower.IsInRun();
            if (blackCount == 1)
                corners++;
            else if (blackCount == 3)
                diagonals++;
            else if (isUpperLeft == lower.IsInRun())
                diagonals += 2;
        }
        upperRow = lowerRow;
        if (y < data.Height) {
            for (; !IsRleRowEnd(*row); row++)
                length += 2;
            row++;
        }
    }
}

double CalculateStrokeThickness(const IImage& image) {
    Kst::CRect rect;
    const Kst::CPtr<const Image::CRLEImageData> data = GetRleImageData(image, rect);
    int corners = 0;
    int diagonals = 0;
    int length = 0;
    CalculateRleContourCounts(*data, corners, diagonals, length);

    // The contours run through the centres of the pixels: half a pixel is missing on every side.
    const double perimeter = length - corners - diagonals + diagonals * DiagonalStep + 4;
    const double area = SumBlackInRange(data->GetData(), data->Height, 0, data->Width);
    const double thickness = (perimeter - std::sqrt(std::max(0.0, perimeter * perimeter - 16 * area))) / 4;
    Kst::Check(thickness >= 0);
    return thickness;
}

}
