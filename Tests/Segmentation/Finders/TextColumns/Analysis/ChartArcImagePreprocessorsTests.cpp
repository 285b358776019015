/*
 * Checks two image preprocessors, created by name, that bring an image to a square of 50 pixels.
 * Half-dark images go in; the tests then read single pixels of the result and, for scaling, the
 * converter that the preprocessor has filled with the way from source to result coordinates.
 */
#include "Finders/TextColumns/Analysis/ChartArcImagePreprocessors.h"
#include <algorithm>
#include <gtest/gtest.h>
#include <ImageWrapper.h>
#include <ObjectFactory.h>

using namespace Folian;

namespace {

constexpr int Size = 50; // of the results

// An image with a dark right half.
Kst::CPtr<Image::IImage> makeImage(int width, int height) {
    // Only the right half is written below; the tests expect the left one to read as 0.
    const Kst::CPtr<Image::IImage> image = CreateImage(Image::IF_Gray, width, height, 300);
    const Kst::CPtr<Image::IGrayImageWriter> writer = GetGrayImageWriter(*image);
    for (int y = 0; y < height; y++) {
        std::fill(writer->GetRow(y) + width / 2, writer->GetRow(y) + width, static_cast<unsigned char>(255));
        writer->ReleaseRow(y);
    }
    return image;
}

Kst::CPtr<Image::IImage> preprocess(
    const char16_t* name, Image::IImage& image, Image::ICompoundCoordinatesConverter& converter) {
    return Kst::CreateObject<IImagePreprocessor>(name)->Preprocess(image, converter);
}

int getInk(const Image::IImage& image, int x, int y) {
    return GetGrayImageReader(image)->GetRow(y)[x];
}

}

TEST(ChartArcImagePreprocessors, ScaleImagesIntoTheMiddle) {
    const auto converter =
        Kst::CreateObject<Image::ICompoundCoordinatesConverter>(u"Image.CompoundCoordinatesConverter");
    const auto result = preprocess(u"Folian.ScalingChartArcImagePreprocessor", *makeImage(100, 20), *converter);
    EXPECT_EQ(converter->GetFinalSize(), (Kst::CSize{Size, Size}));
    // The longer side decides the scale: 100 to 50 halves the image to 50 x 10, and (50 - 10) / 2
    // = 20 rows stay free above and below it.
    Kst::CRect rect(0, 0, 100, 20);
    converter->ConvertRect(rect);
    EXPECT_EQ(rect, Kst::CRect(0, 20, 50, 30));
    for (int y = 0; y < Size; y++) {
        EXPECT_EQ(getInk(*result, 10, y), 0) << y;
        EXPECT_EQ(getInk(*result, 40, y), y >= 20 && y < 30 ? 255 : 0) << y;
    }
}

TEST(ChartArcImagePreprocessors, ReduceShadesToTheirEdges) {
    const auto converter =
        Kst::CreateObject<Image::ICompoundCoordinatesConverter>(u"Image.CompoundCoordinatesConverter");
    const auto result = preprocess(u"Folian.ContourizingChartArcImagePreprocessor", *makeImage(100, 100), *converter);
    // The step at column 50 of 100 lands near column 25. The strongest value around it is taken,
    // so the edge may be a pixel off or spread out.
    int edge = 0;
    for (int x = 22; x < 28; x++)
        edge = std::max(edge, getInk(*result, x, 25));
    EXPECT_GT(edge, 0);
    EXPECT_EQ(getInk(*result, 10, 25), 0);
    // This column is dark in the source, so 0 shows that even shade is dropped and not just light
    // areas.
    EXPECT_EQ(getInk(*result, 40, 25), 0);
}
