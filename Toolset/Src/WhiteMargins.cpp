#include <WhiteMargins.h>

#include <algorithm>
#include <ExtractedObjects.h>
#include <ImageWrapper.h>
#include <RecognizerTools.h>
#include <RleRows.h>

namespace Folian {

namespace {

constexpr int MaxSpecksLength = 2; // points

int measureRectIsolation(const CSRect& rect, int inkLimit, const Image::IImage& image,
    const Image::IImage& transposedImage, int searchSize, bool allSides, bool isInverted) {
    const auto measureVertical = [&](bool isUpward) {
        return MeasureVerticalWhiteMargin(rect, inkLimit, image, searchSize, isInverted, isUpward);
    };
    const auto measureHorizontal = [&](bool isToLeft) {
        return MeasureHorizontalWhiteMargin(rect, inkLimit, transposedImage, searchSize, isInverted, isToLeft);
    };
    const bool isTall = rect.Height() > rect.Width();
    const auto measureLongSide = [&](bool isFirst) {
        return isTall ? measureHorizontal(isFirst) : measureVertical(isFirst);
    };
    const auto measureShortSide = [&](bool isFirst) {
        return isTall ? measureVertical(isFirst) : measureHorizontal(isFirst);
    };

    int margin = measureLongSide(true);
    if (margin > 0)
        margin = std::min(margin, measureLongSide(false));
    if (margin == 0)
        return 0;
    const auto [smaller, larger] = std::minmax({measureShortSide(true), measureShortSide(false)});
    return std::min(margin, allSides ? smaller : larger);
}

}

int MeasureWhiteLines(int start, int from, int to, const Image::IImage& image, int inkLimit, bool isBackward,
    int searchSize, bool isInverted) {
    const int specksLength =
        std::min({inkLimit / 4, (to - from) / 4, ConvertPointsToPixels(MaxSpecksLength, GetImageResolution(image))});
    // The topmost row is never reached from below.
    const int end = isBackward ? std::max(start - 2 * searchSize, 0)
                               : std::min(start + 2 * searchSize, image.GetImageInfo()->GetHeight());
    const int step = isBackward ? -1 : 1;
    const Kst::CPtr<Image::IRLEImageReader> reader = GetRleImageReader(image);

    int whiteCount = 0;
    int gatheredInk = 0;
    for (int y = start; isBackward ? y > end : y < end; y += step) {
        const int black = SumBlackInRange(reader->GetRow(y), 1, from, to);
        reader->ReleaseRow(y);
        const int ink = isInverted ? to - from - black : black;
        if (ink <= specksLength) {
            whiteCount++;
            gatheredInk = 0;
            continue;
        }
        gatheredInk += ink;
        if (gatheredInk >= inkLimit)
            break;
    }
    return whiteCount;
}

int MeasureHorizontalWhiteMargin(const CSRect& rect, int inkLimit, const Image::IImage& transposedImage, int searchSize,
    bool isInverted, bool isToLeft) {
    return MeasureWhiteLines(isToLeft ? rect.Left - 1 : rect.Right, rect.Top, rect.Bottom, transposedImage, inkLimit,
        isToLeft, searchSize, isInverted);
}

int MeasureHorizontalWhiteMargin(
    const CSRect& rect, int inkLimit, const IExtractedObjects& extractedObjects, int searchSize, bool isToLeft) {
    return MeasureHorizontalWhiteMargin(
        rect, inkLimit, *extractedObjects.GetTransposedImage(), searchSize, false, isToLeft);
}

int MeasureVerticalWhiteMargin(
    const CSRect& rect, int inkLimit, const Image::IImage& image, int searchSize, bool isInverted, bool isUpward) {
    return MeasureWhiteLines(isUpward ? rect.Top - 1 : rect.Bottom, rect.Left, rect.Right, image, inkLimit, isUpward,
        searchSize, isInverted);
}

int MeasureVerticalWhiteMargin(
    const CSRect& rect, int inkLimit, const IExtractedObjects& extractedObjects, int searchSize, bool isUpward) {
    return MeasureVerticalWhiteMargin(
        rect, inkLimit, *extractedObjects.GetRunLengthImage(), searchSize, false, isUpward);
}

int MeasureRectIsolation(const CSRect& rect, int inkLimit, const Image::IImage& image,
    const Image::IImage& transposedImage, int searchSize, bool allSides) {
    return measureRectIsolation(rect, inkLimit, image, transposedImage, searchSize, allSides, false);
}

int MeasureInvertedRectIsolation(const CSRect& rect, int inkLimit, const Image::IImage& image,
    const Image::IImage& transposedImage, int searchSize, bool allSides) {
    return measureRectIsolation(rect, inkLimit, image, transposedImage, searchSize, allSides, true);
}

}
