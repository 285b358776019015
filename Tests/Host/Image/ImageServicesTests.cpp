
/*
 * Checks the image services, the row writers and readers, region colours, metadata and the
 * checkmark classifier on images a few pixels in size. Images are mostly built from texts by the
 * helpers of ImageSupport.h, changed or measured through the interfaces under test, and turned
 * back into texts for comparison. Broken calls are expected to end in an internal error, which
 * IsInternalError detects around a lambda. Region colours are flattened into plain number lists,
 * so that one table can hold the expected results.
 */
#include <gtest/gtest.h>

#include "ImageSupport.h"
#include "Support/Exceptions.h"

using namespace ImageTest;
using Image::CImageColor;
using Image::CRLEImageData;
using Image::CRleRun;
using Image::IImage;
using Support::IsInternalError;

namespace {

// The order of the expected lists below: three colour bytes, the ink in Gray, the black-or-white
// flag, and the packed colour value.
std::vector<int> toNumbers(const CImageColor& color) {
    return {color.Color[0], color.Color[1], color.Color[2], color.Gray, static_cast<int>(color.BlackWhite),
        color.ColorValue};
}

CImageColor measure(const IImage& image, const std::vector<Kst::CRect>& rects) {
    CImageColor color;
    GetServices()->CalculateRegionColor(color, image, false, *CreateRegion(rects));
    return color;
}

// Makes an image one row high from packed colours. The high byte goes first, so 0x123456 is stored
// as the bytes 0x12, 0x34, 0x56.
Kst::CPtr<IImage> createColorRow(const std::vector<int>& colors) {
    Kst::CPtr<IImage> image;
    GetServices()->CreateRGBImage(image, static_cast<int>(colors.size()), 1, 100, 4);
    unsigned char* pixel = Kst::InterfaceCast<Image::IRGBImageWriter>(image->GetWriter())->GetRow(0);
    for (const int color : colors) {
        for (const int shift : {16, 8, 0})
            *pixel++ = static_cast<unsigned char>(color >> shift);
    }
    return image;
}

}

TEST(RleImageData, IsOneBlockBetweenTerminators) {
    // Index 0 is LeadingEnd itself and index 1 is the first run of GetData, so the loop holds only
    // if the runs directly follow that member in memory. Nothing is claimed about indexes 4 and 5.
    const Kst::CPtr<CRLEImageData> data = CRLEImageData::Create(5, 3, 10);
    const CRleRun* const first = &data->LeadingEnd;
    EXPECT_EQ(data->GetData(), first + 1);
    for (const int i : {0, 1, 2, 3, 6})
        EXPECT_EQ(first[i], Image::RleRowEnd) << i;
    EXPECT_TRUE(IsInternalError([] { CRLEImageData::Create(5, -1, 10); }));
}

// Rows may be written in any order, and a row that is not written keeps its pixels. CommitRow
// takes the position behind the last run, as std::copy returns it.
TEST(BWImage, PutsWrittenRowsInOrder) {
    const Kst::CPtr<IImage> image = CreateBWImage({"...", "#.#", "..."});
    const auto writer = Kst::InterfaceCast<Image::IRLEImageWriter>(image->GetWriter());
    const auto write = [&writer](int y, const std::vector<CRleRun>& runs) {
        CRleRun* const buffer = writer->GetRowBuffer(y, static_cast<int>(runs.size()));
        writer->CommitRow(y, std::copy(runs.begin(), runs.end(), buffer));
        writer->ReleaseRow(y);
    };
    // The runs may carry their own terminator. {-5, 1} is cut to {0, 1} and adjoins {1, 2}, which
    // gives "##.".
    write(2, {{-5, 1}, {1, 2}, Image::RleRowEnd});
    // Here no terminator is passed. The empty run {1, 1} vanishes and {2, 90} is cut at the width
    // 3, which gives "..#".
    write(0, {{1, 1}, {2, 90}});
    // A buffer that is asked for and released without CommitRow must leave the row as it was,
    // "#.#".
    writer->GetRowBuffer(1);
    writer->ReleaseRow(1);
    EXPECT_EQ(ReadImage(*image), (CRows{"..#", "#.#", "##."}));

    const auto reader = Kst::InterfaceCast<Image::IRLEImageReader>(image->GetReader());
    // A reader answers the rows just above and below the image with an empty row, while a writer
    // refuses row 3 further down.
    EXPECT_EQ(*reader->GetRow(-1), Image::RleRowEnd);
    EXPECT_EQ(*reader->GetRow(3), Image::RleRowEnd);
    EXPECT_TRUE(IsInternalError([&] { write(0, {{2, 3}, {0, 1}}); })) << "descending runs";
    EXPECT_TRUE(IsInternalError([&] {
        const CRleRun* const buffer = writer->GetRowBuffer(0, 1);
        writer->CommitRow(0, buffer + 3);
    })) << "more than the buffer holds";
    EXPECT_TRUE(IsInternalError([&] { writer->GetRowBuffer(3); }));
}

// Whoever holds the run data keeps seeing the old pixels: a write that follows must go to other
// memory. As long as nothing is written, repeated calls return the same object.
TEST(BWImage, LeavesRowsHandedOutAsTheyWere) {
    const Kst::CPtr<IImage> image = CreateBWImage({"##..", "...."});
    const Kst::CPtr<const CRLEImageData> before = GetServices()->GetRleImageData(*image);
    EXPECT_EQ(GetServices()->GetRleImageData(*image), before) << "a copy was made";
    const auto writer = Kst::InterfaceCast<Image::IRLEImageWriter>(image->GetWriter());
    // Committing the start of the buffer means no runs at all, so row 0 becomes white.
    writer->CommitRow(0, writer->GetRowBuffer(0));
    EXPECT_EQ(before->GetData()[0], (CRleRun{0, 2}));
    EXPECT_EQ(ReadImage(*image), (CRows{"....", "...."}));
}

TEST(ImageServices, MakeWhiteImagesOfEveryFormat) {
    Kst::CPtr<IImage> image;
    GetServices()->CreateRGBImage(image, 2, 2, 100, 4);
    const auto reader = Kst::InterfaceCast<Image::IRGBImageReader>(image->GetReader());
    // Byte 5 is the last one of a row with two pixels of three bytes each.
    EXPECT_EQ(reader->GetRow(1)[5], 255);
    EXPECT_EQ(Kst::TryCast<Image::IGrayImageReader>(Kst::CPtr<Image::IImageReader>(reader)), nullptr);
    EXPECT_TRUE(IsInternalError([&] { reader->GetRow(2); }));
    GetServices()->CreateGrayImage(image, 2, 2, 100, 4);
    // Gray images store ink, so white is 0 here, while it is 255 in the colour image above.
    EXPECT_EQ(ReadImage(*image), (CRows{"00", "00"}));
    GetServices()->CreateBWImage(image, 2, 1, 100);
    EXPECT_EQ(ReadImage(*image), (CRows{".."}));
    EXPECT_TRUE(IsInternalError([&] { GetServices()->CreateBWImage(image, 0, 1, 100); }));
    // 32768 is one more than a short can hold, and the coordinates of runs are shorts.
    EXPECT_TRUE(IsInternalError([&] { GetServices()->CreateGrayImage(image, 1, 32768, 100, 4); }));
    EXPECT_TRUE(IsInternalError([&] { GetServices()->GetRleImageData(*createColorRow({0})); }));
}

// The pixels are equal, but the metadata must be the very same object, as the pointers are
// compared. The resolution 300 comes from the helpers that build the images.
TEST(ImageServices, CopyPixelsAndShareMetadata) {
    for (const Kst::CPtr<IImage>& image : {CreateBWImage({"#.", ".#"}), CreateGrayImage({"12", "34"})}) {
        const auto metadata = Kst::CreateObject<Image::IMetadata>(u"Image.RootMetadata");
        image->SetMetadata(metadata.Ptr());
        Kst::CPtr<IImage> copy;
        GetServices()->CopyImage(copy, *image, 4);
        EXPECT_EQ(ReadImage(*copy), ReadImage(*image));
        EXPECT_EQ(copy->GetMetadata(), metadata);
        EXPECT_EQ(copy->GetImageInfo()->GetXResolution(), 300);
    }
}

// Right and Bottom are exclusive: black pixels in columns 1 to 3 and rows 1 to 2 give {1, 1, 4,
// 3}. An image without black gives the default rectangle.
TEST(ImageServices, FindTheBlackPixels) {
    const Kst::CPtr<IImage> image = CreateBWImage({"....", ".##.", "...#", "...."});
    EXPECT_EQ(GetServices()->GetBlackBoundingRect(*image), (Kst::CRect{1, 1, 4, 3}));
    const Kst::CPtr<Image::IRegion> expected = CreateRegion({{1, 1, 3, 2}, {3, 2, 4, 3}});
    EXPECT_TRUE(GetServices()->CreateRegionFromImage(*image)->Equals(*expected));
    EXPECT_EQ(GetServices()->GetBlackBoundingRect(*CreateBWImage({"..."})), Kst::CRect());
}

TEST(RegionColor, IsTheFrequentColourOrTheMeanOfThoseNearIt) {
    // Wider than the images in the table, so only the part of the region that lies on the image
    // counts.
    const Kst::CRect all{0, 0, 100, 1};
    // Two black and two white pixels are a tie, which goes to white; the first three pixels alone
    // give black. Ink 'a' is 160, hence the colour 255 - 160 = 95. In "aabb9f" the colours 95, 95,
    // 79, 79 and 111 have the mean 91.8, rounded to 92, and the far 'f' stays out. The mean of
    // 0xF0 and 0xF1 is rounded up to 0xF1. A ColorValue of -1 means that no single colour stands
    // for the region, even where the colour bytes are filled.
    struct {
        const char* Name;
        Kst::CPtr<IImage> Image;
        Kst::CRect Rect;
        std::vector<int> Color;
    } const cases[] = {
        {"half black, half white", CreateBWImage({"##.."}), all, {255, 255, 255, 0, 1, 0xFFFFFF}},
        {"mostly black", CreateBWImage({"##.."}), {0, 0, 3, 1}, {0, 0, 0, 255, 0, 0}},
        {"nothing measured", CreateBWImage({"##.."}), {50, 0, 60, 1}, {255, 255, 255, 0, 1, -1}},
        {"gray ink", CreateGrayImage({"aab"}), all, {95, 95, 95, 160, 0, 0x5F5F5F}},
        {"mean of near grays", CreateGrayImage({"aabb9f"}), all, {92, 92, 92, 163, 0, 0x5C5C5C}},
        {"no one colour", createColorRow({0xFF0000, 0x00FF00, 0x0000FF}), all, {255, 0, 0, 178, 0, -1}},
        {"mean with halves up", createColorRow({0xF0F1F0, 0xF1F0F0, 0x000000, 0x800000}), all,
            {241, 241, 240, 14, 1, 0xF1F1F0}},
        {"lighter half", createColorRow({0x101010, 0x111010}), all, {0x11, 0x10, 0x10, 239, 0, 0x111010}},
    };
    for (const auto& test : cases)
        EXPECT_EQ(toNumbers(measure(*test.Image, {test.Rect})), test.Color) << test.Name;
}

TEST(RegionColor, CountsManyColours) {
    std::vector<int> colors;
    // 9000 different colours, each below 0x100000, so none of them equals 0x123456. That one comes
    // three times and is the most frequent, yet too rare for a ColorValue; its middle byte 0x34
    // shows that it was chosen.
    for (int i = 0; i < 9000; i++)
        colors.push_back(i * 1777 % 0xFFFFF);
    colors.insert(colors.end(), 3, 0x123456);
    const CImageColor color = measure(*createColorRow(colors), {{0, 0, 32767, 1}});
    EXPECT_EQ(color.ColorValue, -1);
    EXPECT_EQ(color.Color[1], 0x34);
}

TEST(ImageServices, MeasureTheColourImageWhereThereIsOne) {
    const Kst::CPtr<IImage> page = CreateBWImage({"#."});
    const Kst::CPtr<IImage> gray = CreateGrayImage({"42"});
    Kst::CArray<Kst::CPtr<Image::IRegion>> regions;
    // The regions are listed from right to left, to show that the results follow the order of the
    // regions and not their place on the page.
    regions.Add(CreateRegion({{1, 0, 2, 1}}));
    regions.Add(CreateRegion({{0, 0, 1, 1}}));
    Kst::CArray<CImageColor> colors;
    GetServices()->CalculateRegionColors(colors, regions, gray.Ptr(), page.Ptr());
    ASSERT_EQ(colors.Size(), 2);
    EXPECT_EQ(colors[0].Gray, 0x20);
    EXPECT_EQ(colors[1].Gray, 0x40);
    // Without a gray image the page is measured. Its pixel 0 is black, hence 255 instead of 0x40.
    // The array still has two elements, so earlier results are replaced and not added to.
    GetServices()->CalculateRegionColors(colors, regions, nullptr, page.Ptr());
    ASSERT_EQ(colors.Size(), 2);
    EXPECT_EQ(colors[1].Gray, 255);
}

TEST(ImageMetadata, ReadsNumbersFromTexts) {
    const auto metadata = Kst::CreateObject<Image::IMetadata>(u"Image.RootMetadata");
    EXPECT_EQ(metadata->GetValue(u"key"), nullptr);
    struct {
        const char16_t* Text;
        std::int64_t Value; // 7: not a number
    } const cases[] = {{u"12", 12}, {u"-9223372036854775808", INT64_MIN}, {u"+9223372036854775807", INT64_MAX},
        {u"9223372036854775808", 7}, {u"", 7}, {u"-", 7}, {u"1 ", 7}, {u"1.0", 7}, {u"99999999999999999999", 7}};
    for (const auto& test : cases) {
        metadata->SetText(u"key", test.Text);
        // No valid text in the table gives 7, so a 7 afterwards proves that a failed read leaves
        // the variable alone.
        std::int64_t value = 7;
        EXPECT_EQ(metadata->GetValue(u"key")->ReadInt64(value), test.Value != 7);
        EXPECT_EQ(value, test.Value);
    }
    // A number set under the same key replaces the last text, which was not readable as a number.
    metadata->SetInt64(u"key", 1);
    std::int64_t value = 0;
    EXPECT_TRUE(metadata->GetValue(u"key")->ReadInt64(value));
    EXPECT_EQ(value, 1);
}

// IsShared tells whether asking twice for a class name returns one object or two.
TEST(ImageModule, SharesOnlyObjectsWithoutState) {
    struct {
        const char16_t* Name;
        bool IsShared;
    } const classes[] = {{u"Image.Region", false}, {u"Image.ImageServices", true},
        {u"Image.ImageTransformationServices", true}, {u"Image.AlgorithmClass", false},
        {u"Image.BWImageTransposingTransformer", true}, {u"Image.CutRectTransformer", true},
        {u"Image.CutTransformer", true}, {u"Image.StretchTransformer", true}, {u"Image.PaintingTransformer", true},
        {u"Image.ColorityConversionToGrayTransformer", true}, {u"Image.MorphologicalFilter", true},
        {u"Image.CutRectParams", false}, {u"Image.CutParams", false}, {u"Image.StretchParams", false},
        {u"Image.PaintingParams", false}, {u"Image.ColorityConversionParams", false},
        {u"Image.MorphologicalFilteringParams", false}, {u"Image.PaintRegions", false},
        {u"Image.CoordinatesConvertersCreator", true}, {u"Image.CompoundCoordinatesConverter", false},
        {u"Image.CheckmarkClassifier", true}, {u"Image.Analysis.DetectedObjects", false},
        {u"Image.RootMetadata", false}};
    for (int i = 0; i < static_cast<int>(std::size(classes)); i++) {
        // The first object is held while the second is created. Otherwise its memory could be used
        // again, and two separate objects would seem to be one.
        const Kst::CPtr<Kst::IObject> first = Kst::DoCreateObject(classes[i].Name);
        EXPECT_EQ(first == Kst::DoCreateObject(classes[i].Name), classes[i].IsShared) << i;
    }
}

// The image is white, so only the position decides. A rectangle may reach beyond the image if its
// top left pixel is on it: {2, 1} is the last pixel, while column 3 is already outside. An empty
// rectangle is refused.
TEST(CheckmarkClassifier, AcceptsRectanglesOnTheImage) {
    const auto classifier = Kst::CreateObject<Image::ICheckmarkClassifier>(u"Image.CheckmarkClassifier");
    const Kst::CPtr<IImage> image = CreateBWImage({"...", "..."});
    EXPECT_TRUE(classifier->IsCheckmark(*image, {2, 1, 9, 9}));
    EXPECT_FALSE(classifier->IsCheckmark(*image, {3, 0, 9, 9}));
    EXPECT_FALSE(classifier->IsCheckmark(*image, {1, 1, 1, 2}));
}

TEST(CheckmarkClassifier, SeesTicksInsideTheOutline) {
    const auto classifier = Kst::CreateObject<Image::ICheckmarkClassifier>(u"Image.CheckmarkClassifier");
    // Two outlines of 5 by 5 pixels, at columns 0 and 6. They differ only in the middle pixel of
    // the second, so the outline alone must not count as a tick.
    const CRows box = {"#####.#####", "#...#.#...#", "#...#.#.#.#", "#...#.#...#", "#####.#####"};
    const Kst::CPtr<IImage> blackWhite = CreateBWImage(box);
    EXPECT_FALSE(classifier->IsTicked(*blackWhite, {0, 0, 5, 5}));
    EXPECT_TRUE(classifier->IsTicked(*blackWhite, {6, 0, 11, 5}));
    EXPECT_FALSE(classifier->IsTicked(*blackWhite, {20, 0, 25, 5})); // beside the image
    // Only the middle pixel changes, from ink 7 * 16 = 112 to 8 * 16 = 128, and this one step
    // turns the answer around.
    for (const char ink : {'7', '8'}) {
        const Kst::CPtr<IImage> gray =
            CreateGrayImage({"00000", "0fff0", std::string("0f") + ink + "f0", "0fff0", "00000"});
        EXPECT_EQ(classifier->IsTicked(*gray, {0, 0, 5, 5}), ink == '7') << ink;
    }
}
