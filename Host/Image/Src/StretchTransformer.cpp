/*
 * Scales images by averaging areas. `stretchRows` pairs source rows with the result rows they
 * overlap, lets `sumRow` add up a source row horizontally, weights these sums by the common height
 * and gives finished rows to `takeRow`. The sums are whole numbers, so nothing is rounded before
 * `takeRow` compares or divides them by the pixel area. Black-and-white images are summed by runs,
 * others by bytes.
 */
#include <Errors.h>
#include <Transformers.h>

#include <algorithm>
#include <climits>
#include <cmath>

#include "ByteImage.h"
#include "Converters.h"
#include "Registration.h"
#include "RleImage.h"

namespace Image {

namespace {

// Calls `visit(from, to, common)` for every pair of a source and a result pixel that overlap, in ascending order. Both
// rows are as long as the product of their sizes: a source pixel is as wide as there are result pixels, and the reverse.
template <class TVisit> void forAllOverlaps(int sourceSize, int resultSize, TVisit visit) {
    // Two source and three result pixels share a length of 6, so they are 3 and 2 wide. The calls
    // are (0, 0, 2), (0, 1, 1), (1, 1, 1), (1, 2, 2).
    int from = 0;
    int to = 0;
    std::int64_t position = 0;
    while (to < resultSize) {
        const std::int64_t fromEnd = std::int64_t{from + 1} * resultSize;
        const std::int64_t toEnd = std::int64_t{to + 1} * sourceSize;
        const std::int64_t end = std::min(fromEnd, toEnd);
        visit(from, to, static_cast<int>(end - position));
        position = end;
        // Where both pixels end together, both advance, so no overlap of width 0 is reported.
        from += fromEnd == end;
        to += toEnd == end;
    }
}

// Sums of the source pixels' values, weighted by their common widths, for every channel of a result row.
void sumBytes(const unsigned char* row, int sourceWidth, int width, int channelCount, std::int64_t* sums) {
    // The weights of one result pixel add up to `sourceWidth`.
    std::fill_n(sums, width * channelCount, 0);
    forAllOverlaps(sourceWidth, width, [=](int from, int to, int common) {
        for (int i = 0; i < channelCount; i++)
            sums[to * channelCount + i] += std::int64_t{row[from * channelCount + i]} * common;
    });
}

// Sums up black runs, black counting 1.
void sumRuns(const CRleRun* row, int sourceWidth, int width, std::int64_t* sums) {
    std::fill_n(sums, width, 0);
    for (; !IsRowEnd(row); row++) {
        const std::int64_t start = std::int64_t{row->Start} * width;
        const std::int64_t end = std::int64_t{row->End} * width;
        // Visits just the result pixels that the run touches. With source width 2 and width 3, the
        // run [0, 1) becomes [0, 3) and adds 2 to the first pixel and 1 to the second.
        for (std::int64_t x = start / sourceWidth; x * sourceWidth < end; x++)
            sums[x] += std::min(end, (x + 1) * sourceWidth) - std::max(start, x * sourceWidth);
    }
}

// Gives `takeRow` the sums of every result row. `sumRow` makes those of one source row.
template <class TSumRow, class TTakeRow>
void stretchRows(int sourceHeight, int height, int rowSize, TSumRow sumRow, TTakeRow takeRow) {
    CScratchArray<std::int64_t, 1> rowSums;
    CScratchArray<std::int64_t, 1> sums;
    rowSums.SetSize(rowSize);
    sums.SetSize(rowSize);
    std::fill(sums.begin(), sums.end(), 0);
    int summedRow = -1;
    int resultRow = 0;
    forAllOverlaps(sourceHeight, height, [&](int from, int to, int common) {
        // Result rows come in ascending order, so a new one means that the previous is complete.
        if (to != resultRow) {
            takeRow(resultRow, sums.GetPtr());
            std::fill(sums.begin(), sums.end(), 0);
            resultRow = to;
        }
        // When enlarging, a source row overlaps several result rows; its sums are computed once
        // and used again.
        if (from != summedRow)
            sumRow(from, rowSums.GetPtr());
        summedRow = from;
        for (int i = 0; i < rowSize; i++)
            sums[i] += rowSums[i] * common;
    });
    // No further row follows to trigger the last one.
    takeRow(resultRow, sums.GetPtr());
}

Kst::CPtr<IImage> stretchBlackAndWhite(
    const CRleImage& source, const Kst::CSize& size, int xResolution, int yResolution) {
    const Kst::CPtr<const CRleRows> sourceRows = source.GetRows();
    // The sum of a wholly black result pixel: its weights add up to the source width across and
    // the source height down.
    const std::int64_t pixelArea = std::int64_t{source.GetWidth()} * source.GetHeight();
    CRowsBuilder black;
    const auto sumRow = [&](int y, std::int64_t* sums) {
        sumRuns(sourceRows->GetRow(y), source.GetWidth(), size.Width, sums);
    };
    const auto takeRow = [&](int y, const std::int64_t* sums) {
        CRleRun* const row = black.GetRowBuffer(size.Width / 2 + 1);
        CRleRun* end = row;
        for (int x = 0; x < size.Width; x++) {
            // Black from half the area on. When 2 x 2 pixels become one, the area is 4: two black
            // ones give 4 >= 4 and make it black, a single one gives 2 and leaves it white.
            if (2 * sums[x] >= pixelArea)
                end = AppendRun(row, end, x, x + 1, 0, size.Width);
        }
        black.AddRow(y, y + 1, end);
    };
    stretchRows(source.GetHeight(), size.Height, size.Width, sumRow, takeRow);
    CPixelSet pixels;
    pixels.SetRows(black);
    return new CRleImage(pixels, size, xResolution, yResolution);
}

Kst::CPtr<IImage> stretchBytes(const CByteImage& source, const Kst::CSize& size, int xResolution, int yResolution) {
    const Kst::CPtr<CByteImage> result = new CByteImage(source.GetFormat(), size, xResolution, yResolution);
    const std::int64_t pixelArea = std::int64_t{source.GetWidth()} * source.GetHeight();
    const auto sumRow = [&](int y, std::int64_t* sums) {
        sumBytes(source.GetRow(y), source.GetWidth(), size.Width, source.GetPixelSize(), sums);
    };
    const auto takeRow = [&](int y, const std::int64_t* sums) {
        unsigned char* const row = result->GetRow(y);
        // Rounds the average to the nearest value, halves upwards: sum 10 over area 4 gives 24 / 8
        // = 3. An average of bytes cannot exceed 255, so the cast loses nothing.
        for (int i = 0; i < result->GetRowSize(); i++)
            row[i] = static_cast<unsigned char>((2 * sums[i] + pixelArea) / (2 * pixelArea));
    };
    stretchRows(source.GetHeight(), size.Height, result->GetRowSize(), sumRow, takeRow);
    return result;
}

// Rounds halves upwards and keeps at least 1, so that a strong reduction leaves no empty image: 5
// * 0.5 gives 3, and 3 * 0.1 gives 1.
int scale(int value, double factor) {
    const double scaled = std::floor(value * factor + 0.5);
    // Must precede the cast, which is undefined for a value that an int cannot hold.
    Kst::Check(scaled <= INT_MAX);
    return std::max(1, static_cast<int>(scaled));
}

// Has no fields and works on locals, as one object serves all callers.
class CStretchTransformer final : public IImageTransformer, public CProcessHeapObject {
public:
    void Transform(Kst::CPtr<IImage>& out, const IImage& image, const Kst::IObject* params,
        ICompoundCoordinatesConverter* converter) override {
        const IStretchParams& stretch = Kst::ClassCast<const IStretchParams>(params);
        const Kst::CPtr<IImageInfo> info = image.GetImageInfo();
        const Kst::CSize sourceSize{info->GetWidth(), info->GetHeight()};
        Kst::CSize size = stretch.GetSize();
        int xResolution = stretch.GetXResolution();
        int yResolution = stretch.GetYResolution();
        // A factor other than 0 overrides the size and resolutions of the parameters. Resolutions
        // grow with the pixel counts, so the physical size stays the same apart from rounding.
        if (const double factor = stretch.GetFactor(); factor != 0) {
            Kst::Check(factor > 0);
            size = {scale(sourceSize.Width, factor), scale(sourceSize.Height, factor)};
            xResolution = scale(info->GetXResolution(), factor);
            yResolution = scale(info->GetYResolution(), factor);
        }
        Kst::CPtr<IImage> result;
        if (image.GetFormat() == IF_BlackWhite)
            result = stretchBlackAndWhite(GetRleImage(image), size, xResolution, yResolution);
        else
            result = stretchBytes(GetByteImage(image), size, xResolution, yResolution);
        result->SetMetadata(image.GetMetadata().Ptr());
        if (converter != nullptr)
            converter->AddConverter(CreateScaleConverter(sourceSize, size).Ptr());
        // Assigned last: if a step above throws, the caller's `out` is unchanged, and `image` is
        // no longer needed should `out` have held it.
        out = result;
    }
};

const CSharedObjectRegistrar<CStretchTransformer> stretchRegistrar(u"Image.StretchTransformer");

}

}
