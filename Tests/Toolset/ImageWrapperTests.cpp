/*
 * Checks the helpers that frame, scale, cut, paint and convert images. Small pictures are written
 * as rows of characters, run through a helper and read back as rows. Where a helper takes a
 * coordinates converter, it has to record the same change that was made to the pixels. Unusable
 * sizes, margins and formats must raise an internal error.
 */
#include "Host/Image/ImageSupport.h"
#include "Support/Exceptions.h"
#include <ImageWrapper.h>
#include <RegionTools.h>

#include <gtest/gtest.h>

using namespace Folian;
using ImageTest::CRows;
using ImageTest::ReadImage;
using Support::IsInternalError;

namespace {

const Image::CImageColor white = Image::CImageColor::White();
const Image::CImageColor black = Image::CImageColor::Black();

Kst::CPtr<Image::ICompoundCoordinatesConverter> createConverter() {
    return Kst::CreateObject<Image::ICompoundCoordinatesConverter>(u"Image.CompoundCoordinatesConverter");
}

}

TEST(ImageWrapper, AddMargins) {
    const auto image = ImageTest::CreateBWImage({"##.#", "...."});
    // The margins are left, top, right, bottom: 2 + 4 + 1 columns and 1 + 2 + 0 rows.
    EXPECT_EQ(ReadImage(*AddImageMargins(*image, 2, 1, 1, 0, white)), (CRows{".......", "..##.#.", "......."}));
    EXPECT_EQ(ReadImage(*AddImageMargins(*image, 2, 1, 1, 0, black)), (CRows{"#######", "####.##", "##....#"}));
    EXPECT_EQ(ReadImage(*AddImageMargins(*image, 0, 0, 2, 1, black)), (CRows{"##.###", "....##", "######"}));

    const auto gray = ImageTest::CreateGrayImage({"12", "34"});
    EXPECT_EQ(ReadImage(*AddImageMargins(*gray, 1, 0, 2, 1, black)), (CRows{"f12ff", "f34ff", "fffff"}));

    const auto color = CreateImage(Image::IF_Color, 1, 1, 300);
    // The same colour stands here twice, as bytes and packed: C8, 0A and 14 are 200, 10 and 20.
    const Image::CImageColor red = {{200, 10, 20}, 0, 1, 0xC80A14};
    const auto framed = AddImageMargins(*color, 1, 0, 0, 0, red);
    const unsigned char* const row = GetRgbImageReader(*framed)->GetRow(0);
    // Bytes are in the order red, green, blue; the added pixel comes first, then the blank white
    // one.
    EXPECT_EQ(std::vector<int>(row, row + 6), (std::vector<int>{200, 10, 20, 255, 255, 255}));

    const auto converter = createConverter();
    // With no margins the image itself is returned, not a copy.
    EXPECT_EQ(AddImageMargins(*image, 0, 0, 0, 0, white, converter.Ptr()), image);
    EXPECT_TRUE(IsInternalError([&] { AddImageMargins(*image, 0, -1, 0, 0, white); }));
}

TEST(ImageWrapper, FitIntoSize) {
    const struct {
        Kst::CSize Old;
        Kst::CSize New;
        // The image keeps its proportions and is centred: 100 by 50 in 64 by 64 becomes 64 by 32,
        // with (64 - 32) / 2 = 16 rows above. An odd remainder leaves the smaller part before it:
        // (101 - 50) / 2 = 25.
        Kst::CRect Place; // of the scaled image
    } cases[] = {
        {{100, 50}, {64, 64}, {0, 16, 64, 48}}, {{100, 50}, {65, 65}, {0, 16, 65, 49}}, // 32.5 rows are 33
        {{50, 100}, {101, 100}, {25, 0, 75, 100}}, {{1000, 1}, {10, 4}, {0, 1, 10, 2}}, // at least one row
    };
    for (const auto& c : cases) {
        const auto image = CreateRleImage(c.Old.Width, c.Old.Height, 300);
        const auto converter = createConverter();
        // Painted all black, the scaled image can be told from the white around it by its black
        // bounding rectangle.
        const auto blackImage = PaintRegion(*image, *CreateRegion({0, 0, c.Old.Width, c.Old.Height}), black);
        const auto fitted = FitImageIntoSize(*blackImage, c.New, white, 0, converter.Ptr());
        EXPECT_EQ(fitted->GetImageInfo()->GetWidth(), c.New.Width);
        EXPECT_EQ(fitted->GetImageInfo()->GetHeight(), c.New.Height);
        EXPECT_EQ(CreateImageServices()->GetBlackBoundingRect(*fitted), c.Place) << c.Old.Width;
        // The converter must take the old outline to the very place where the pixels went.
        Kst::CRect rect(0, 0, c.Old.Width, c.Old.Height);
        converter->ConvertRect(rect);
        EXPECT_EQ(rect, c.Place) << c.Old.Width;
    }
    const auto image = CreateRleImage(4, 4, 300);
    EXPECT_TRUE(IsInternalError([&] { FitImageIntoSize(*image, {0, 5}, white, 0); }));
    EXPECT_TRUE(IsInternalError([&] { FitImageIntoSize(*CreateImage(Image::IF_Color, 4, 4, 300), {5, 5}, white, 0); }));
}

TEST(ImageWrapper, TransformImages) {
    const auto image = ImageTest::CreateBWImage({"#..", "##.", "###"});
    EXPECT_EQ(ReadImage(*TransposeBWImage(*image)), (CRows{"###", ".##", "..#"}));
    EXPECT_EQ(ReadImage(*CutRectFromImage(*image, CSRect(0, 1, 2, 3))), (CRows{"##", "##"}));
    const auto region = ImageTest::CreateRegion({{0, 0, 3, 1}, {0, 1, 1, 2}});
    // The result has the size of the region's bounding rectangle, and what lies outside the region
    // is filled: the second row keeps one pixel and gets two black ones.
    EXPECT_EQ(ReadImage(*CutImageByRegion(*image, *region, black)), (CRows{"#..", "###"}));
    EXPECT_EQ(ReadImage(*PaintRegion(*image, *region, white)), (CRows{"...", ".#.", "###"}));
    // The calls above have made new images and left their source as it was.
    EXPECT_EQ(ReadImage(*image), (CRows{"#..", "##.", "###"}));
    EXPECT_EQ(CalculateRegionColor(*image, *CreateRegion({0, 2, 3, 3})).BlackWhite, 0u);
}

TEST(ImageWrapper, KnowFormats) {
    const auto gray = CreateBlankImage(3, 2, 200);
    EXPECT_EQ(GetImageResolution(*gray), 200);
    // An image that is gray already is returned itself.
    EXPECT_EQ(ConvertImageToGray(*gray), gray);
    EXPECT_EQ(ConvertImageToGray(*CreateRleImage(3, 2, 300))->GetFormat(), Image::IF_Gray);
    // A wrong format gives null from this reader but an internal error from the next one.
    EXPECT_EQ(GetRgbImageReader(*gray), nullptr);
    EXPECT_TRUE(IsInternalError([&] { GetRleImageReader(*gray); }));
    EXPECT_TRUE(IsInternalError([] { CreateImage(static_cast<Image::TImageFormat>(3), 5, 5, 300); }));
}
