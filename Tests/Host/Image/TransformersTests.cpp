/*
 * Runs small hand-drawn images through the image transformers, and rectangles, points and regions
 * through the coordinate converters, and compares the outcome with expected values. An image is
 * written as rows with one character per pixel: # for black and . for white, or hex digits from 0
 * for white to f for black. Transformers are created by name and fill a result pointer; when
 * cutting or stretching gets a compound converter, it also records how source coordinates map to
 * the result.
 */
#include <gtest/gtest.h>

#include "ImageSupport.h"
#include "Support/Exceptions.h"

using namespace ImageTest;
using Image::CImageColor;
using Image::IImage;
using Support::IsInternalError;

namespace {

// The result stays null when nothing is produced, as for a cut outside the image, so a caller that
// dereferences it must expect an image. Whether params may be absent depends on the transformer.
Kst::CPtr<IImage> transform(const char16_t* name, const IImage& image, const Kst::IObject* params = nullptr,
    Image::ICompoundCoordinatesConverter* converter = nullptr) {
    Kst::CPtr<IImage> result;
    Kst::CreateObject<Image::IImageTransformer>(name)->Transform(result, image, params, converter);
    return result;
}

Kst::CPtr<Image::ICompoundCoordinatesConverter> createConverter() {
    return Kst::CreateObject<Image::ICompoundCoordinatesConverter>(u"Image.CompoundCoordinatesConverter");
}

// ConvertRect changes its argument in place, so the rectangle is taken by value and the changed
// copy returned.
Kst::CRect convert(const Image::ICoordinatesConverter& converter, Kst::CRect rect, bool backward = false) {
    converter.ConvertRect(rect, backward);
    return rect;
}

CRows stretch(const IImage& image, int width, int height) {
    const auto params = Kst::CreateObject<Image::IStretchParams>(u"Image.StretchParams");
    params->SetSize({width, height}, 200, 100);
    return ReadImage(*transform(u"Image.StretchTransformer", image, params.Ptr()));
}

}

TEST(Transformers, Transpose) {
    const Kst::CPtr<IImage> image = CreateBWImage({"##..", "#..#"});
    EXPECT_EQ(ReadImage(*transform(u"Image.BWImageTransposingTransformer", *image)), (CRows{"##", "#.", "..", ".#"}));
    EXPECT_TRUE(IsInternalError([] { transform(u"Image.BWImageTransposingTransformer", *CreateGrayImage({"0"})); }));
}

TEST(Transformers, CutARectangle) {
    const auto params = Kst::CreateObject<Image::ICutRectParams>(u"Image.CutRectParams");
    // Edges are left, top, right and bottom, the last two exclusive. The bottom of 9 is clipped to
    // the height of 3, which leaves columns 1 and 2 of rows 1 and 2.
    params->SetRect({1, 1, 3, 9});
    const auto converter = createConverter();
    const Kst::CPtr<IImage> cut =
        transform(u"Image.CutRectTransformer", *CreateBWImage({"####", "#.##", "##.#"}), params.Ptr(), converter.Ptr());
    EXPECT_EQ(ReadImage(*cut), (CRows{".#", "#."}));
    EXPECT_EQ(convert(*converter, {1, 1, 3, 3}), (Kst::CRect{0, 0, 2, 2}));
    EXPECT_EQ(converter->GetFinalSize().Width, 2);
    const CRows gray{"0123", "4567", "89ab"};
    EXPECT_EQ(
        ReadImage(*transform(u"Image.CutRectTransformer", *CreateGrayImage(gray), params.Ptr())), (CRows{"56", "9a"}));
    // Starts at column 4 of an image with columns 0 to 3: an empty cut gives a null image, not an
    // error.
    params->SetRect({4, 0, 9, 9});
    EXPECT_EQ(transform(u"Image.CutRectTransformer", *CreateGrayImage(gray), params.Ptr()), nullptr);
    EXPECT_TRUE(IsInternalError([&] { transform(u"Image.CutRectTransformer", *CreateGrayImage(gray)); }))
        << "no parameters";
}

TEST(Transformers, CutARegionAndFillTheRest) {
    const auto params = Kst::CreateObject<Image::ICutParams>(u"Image.CutParams");
    // The result has the size of the box around both rectangles, {1, 0, 4, 2}, so 3 by 2 pixels.
    // In row 0 the region holds just column 1 and the other two pixels get the fill color, white
    // unless set; row 1 is covered fully.
    params->SetRegion(CreateRegion({{1, 0, 2, 2}, {2, 1, 4, 2}}).Ptr());
    const Kst::CPtr<IImage> image = CreateBWImage({"#..#", "##.#", "####"});
    const Kst::CPtr<IImage> gray = CreateGrayImage({"1111", "2222", "3333"});
    EXPECT_EQ(ReadImage(*transform(u"Image.CutTransformer", *image, params.Ptr())), (CRows{"...", "#.#"}));
    EXPECT_EQ(ReadImage(*transform(u"Image.CutTransformer", *gray, params.Ptr())), (CRows{"100", "222"}));
    params->SetFillColor(CImageColor::Black());
    EXPECT_EQ(ReadImage(*transform(u"Image.CutTransformer", *image, params.Ptr())), (CRows{".##", "#.#"}));
    EXPECT_EQ(ReadImage(*transform(u"Image.CutTransformer", *gray, params.Ptr())), (CRows{"1ff", "222"}));
}

TEST(Transformers, PaintRegionsInTheirOrder) {
    const auto regions = Kst::CreateObject<Image::IPaintRegions>(u"Image.PaintRegions");
    regions->AddRegion(CreateRegion({{-5, 0, 3, 1}}).Ptr(), CImageColor::Black());
    // Added later, so it paints over the black region where they meet: row 0 becomes "#.#." and
    // not "###.". Parts of a region outside the image are ignored.
    regions->AddRegion(CreateRegion({{1, 0, 2, 90}}).Ptr(), CImageColor::White());
    const auto params = Kst::CreateObject<Image::IPaintingParams>(u"Image.PaintingParams");
    params->SetPaintRegions(regions.Ptr());
    const Kst::CPtr<IImage> image = CreateBWImage({"....", "####"});
    EXPECT_EQ(ReadImage(*transform(u"Image.PaintingTransformer", *image, params.Ptr())), (CRows{"#.#.", "#.##"}));
    EXPECT_EQ(ReadImage(*image), (CRows{"....", "####"})) << "the source changed";
    EXPECT_EQ(ReadImage(*transform(u"Image.PaintingTransformer", *CreateGrayImage({"1111", "2222"}), params.Ptr())),
        (CRows{"f0f1", "2022"}));
}

TEST(Transformers, MakeGrayImages) {
    const auto params = Kst::CreateObject<Image::IColorityConversionParams>(u"Image.ColorityConversionParams");
    const char16_t* const name = u"Image.ColorityConversionToGrayTransformer";
    EXPECT_EQ(ReadImage(*transform(name, *CreateBWImage({"#.", ".#"}), params.Ptr())), (CRows{"f0", "0f"}));
    EXPECT_EQ(ReadImage(*transform(name, *CreateGrayImage({"3c"}))), (CRows{"3c"}));
    Kst::CPtr<IImage> color;
    GetServices()->CreateRGBImage(color, 3, 1, 100, 4);
    const unsigned char pixels[] = {255, 0, 0, 0, 255, 0, 0, 0, 255};
    std::copy_n(pixels, 9, Kst::InterfaceCast<Image::IRGBImageWriter>(color->GetWriter())->GetRow(0));
    const Kst::CPtr<IImage> gray = transform(name, *color, params.Ptr());
    const unsigned char* const row = Kst::InterfaceCast<Image::IGrayImageReader>(gray->GetReader())->GetRow(0);
    // Gray runs from 0 for white to 255 for black, so each value is 255 minus the brightness: 255
    // - 77 for red, 255 - 149 for green, 255 - 29 for blue, near the common weights of 0.30, 0.59
    // and 0.11.
    EXPECT_EQ(std::vector<int>(row, row + 3), (std::vector<int>{178, 106, 226}));
}

TEST(Transformers, KeepLinesOfADirection) {
    const auto params = Kst::CreateObject<Image::IMorphologicalFilteringParams>(u"Image.MorphologicalFilteringParams");
    const Kst::CPtr<IImage> image = CreateBWImage({"###.#", "#.#.#", "##..#"});
    params->SetSize(3);
    // Black runs shorter than the size of 3 vanish. Direction 1 looks along rows, so the right
    // edge goes although it is a column of three; direction 2 looks along columns and keeps it.
    params->SetDirection(1);
    EXPECT_EQ(
        ReadImage(*transform(u"Image.MorphologicalFilter", *image, params.Ptr())), (CRows{"###..", ".....", "....."}));
    params->SetDirection(2);
    EXPECT_EQ(
        ReadImage(*transform(u"Image.MorphologicalFilter", *image, params.Ptr())), (CRows{"#...#", "#...#", "#...#"}));
    params->SetOperation(1);
    EXPECT_TRUE(IsInternalError([&] { transform(u"Image.MorphologicalFilter", *image, params.Ptr()); }));
}

TEST(Transformers, StretchByArea) {
    const Kst::CPtr<IImage> image = CreateBWImage({"##..", "#..#", "....", "..##"});
    // Each target pixel covers four source pixels. Three black ones give black and one gives
    // white; the bottom right has two, so an exact half counts as black.
    EXPECT_EQ(stretch(*image, 2, 2), (CRows{"#.", ".#"}));
    EXPECT_EQ(stretch(*image, 4, 4), ReadImage(*image));
    EXPECT_EQ(stretch(*CreateBWImage({"#."}), 4, 2), (CRows{"##..", "##.."}));
    EXPECT_EQ(stretch(*CreateBWImage({"#.."}), 2, 1), (CRows{"#."})) << "two thirds of the first pixel";
    EXPECT_EQ(stretch(*CreateGrayImage({"08", "88"}), 1, 1), (CRows{"6"}));
    // Each target pixel covers one and a half source pixels and they share the middle one: (0 * 1
    // + 12 * 0.5) / 1.5 = 4.
    EXPECT_EQ(stretch(*CreateGrayImage({"0c0"}), 2, 1), (CRows{"44"}));
    EXPECT_EQ(stretch(*CreateGrayImage({"3c"}), 4, 1), (CRows{"33cc"}));
}

TEST(Transformers, StretchByAFactor) {
    const auto params = Kst::CreateObject<Image::IStretchParams>(u"Image.StretchParams");
    params->SetSize({9, 9}, 100, 100);
    // The factor wins over the size of 9 by 9: 5 * 0.5 = 2.5 columns are rounded up to 3, and half
    // a row to 1.
    params->SetFactor(0.5);
    const auto converter = createConverter();
    const Kst::CPtr<IImage> half =
        transform(u"Image.StretchTransformer", *CreateBWImage({"#####"}), params.Ptr(), converter.Ptr());
    EXPECT_EQ(ReadImage(*half), (CRows{"###"}));
    EXPECT_EQ(half->GetImageInfo()->GetXResolution(), 150);
    EXPECT_EQ(convert(*converter, {0, 0, 5, 1}), (Kst::CRect{0, 0, 3, 1}));
}

TEST(CoordinatesConverters, LeadThereAndBack) {
    const auto creator = Kst::CreateObject<Image::ICoordinatesConvertersCreator>(u"Image.CoordinatesConvertersCreator");
    const auto converter = createConverter();
    // Leaves coordinates unchanged and brings no size, so the final width is still 0.
    converter->AddConverter(creator->CreateResolutionConverter(300, 300).Ptr());
    EXPECT_EQ(convert(*converter, {1, 2, 3, 4}), (Kst::CRect{1, 2, 3, 4}));
    EXPECT_EQ(converter->GetFinalSize().Width, 0);
    // Steps run in the order of adding: subtract {10, 20}, then scale x by 20/30 and y by 10/30.
    // The backward way undoes the scaling first.
    converter->AddConverter(creator->CreateShiftConverter({100, 100}, {30, 30}, {10, 20}).Ptr());
    converter->AddConverter(creator->CreateScaleConverter({30, 30}, {20, 10}).Ptr());
    converter->AddConverter(creator->CreateResolutionConverter(300, 300).Ptr());
    EXPECT_EQ(converter->GetFinalSize().Width, 20);
    EXPECT_EQ(convert(*converter, {10, 20, 40, 50}), (Kst::CRect{0, 0, 20, 10}));
    EXPECT_EQ(convert(*converter, {11, 21, 12, 22}), (Kst::CRect{0, 0, 2, 1})) << "rounds outward";
    // The left edge, -1 * 20/30 = -0.67, goes down to -1: rounding is outward below zero too, and
    // nothing is clipped.
    EXPECT_EQ(convert(*converter, {9, 20, 10, 21}), (Kst::CRect{-1, 0, 0, 1}));
    EXPECT_EQ(convert(*converter, {0, 0, 20, 10}, true), (Kst::CRect{10, 20, 40, 50}));
    // An empty rectangle becomes the default one and is not widened to a pixel.
    EXPECT_EQ(convert(*converter, {7, 7, 7, 9}), Kst::CRect());

    // A point stands for the middle of its pixel. The shift gives {2, 4}; then 2.5 * 20/30 = 1.67
    // and 4.5 * 10/30 = 1.5 are both rounded down.
    Kst::CPoint point{12, 24};
    converter->ConvertPoint(point);
    EXPECT_EQ(point.X, 1); // 2.5 of 30 pixels
    EXPECT_EQ(point.Y, 1); // 4.5 of 30 pixels
    const Kst::CPtr<Image::IRegion> region = CreateRegion({{10, 20, 13, 23}, {16, 20, 19, 26}});
    converter->ConvertRegion(*region);
    EXPECT_TRUE(region->Equals(*CreateRegion({{0, 0, 2, 1}, {4, 0, 6, 2}})));
    EXPECT_TRUE(IsInternalError([&] { creator->CreateScaleConverter({30, 0}, {20, 10}); }));
}

TEST(CoordinatesConverters, TakeThePartsOfACompoundAsTheyAre) {
    const auto creator = Kst::CreateObject<Image::ICoordinatesConvertersCreator>(u"Image.CoordinatesConvertersCreator");
    // Moves x by -1, so the left edge tells how often the shift was applied.
    const Kst::CPtr<Image::ICoordinatesConverter> shift = creator->CreateShiftConverter({9, 9}, {9, 9}, {1, 0});
    const auto first = createConverter();
    first->AddConverter(shift.Ptr());
    const auto second = createConverter();
    // Takes the one shift that first holds now; what first gains later does not reach second.
    second->AddConverter(first.Ptr());
    // Adding a compound to itself doubles its parts just once: 5 - 1 - 1 = 3.
    first->AddConverter(first.Ptr());
    const auto copy = Kst::InterfaceCast<Image::ICompoundCoordinatesConverter>(Kst::DuplicateObject(first.Ptr()));
    EXPECT_EQ(convert(*second, {5, 5, 6, 6}).Left, 4);
    EXPECT_EQ(convert(*first, {5, 5, 6, 6}).Left, 3);
    EXPECT_EQ(convert(*copy, {5, 5, 6, 6}).Left, 3);
}
