#include "Support/Exceptions.h"

#include <Classification.h>
#include <gtest/gtest.h>
#include <Images.h>
#include <ImageServices.h>
#include <ObjectFactory.h>
#include <PageBuilder.h>
#include <PageDescription.h>
#include <PageObjectsSource.h>
#include <RasterInfo.h>
#include <Region.h>

#include <algorithm>

namespace Folian {
namespace {

CFeaturesSet createSet(std::initializer_list<const char16_t*> names) {
    CFeaturesSet set;
    for (const char16_t* name : names)
        set.Add(name);
    return set;
}

Kst::CPtr<Image::IImageServices> getServices() {
    return Kst::CreateObject<Image::IImageServices>(u"Image.ImageServices");
}

// 400 x 200 pixels, the right half of a medium gray.
Kst::CPtr<Image::IImage> createGrayImage() {
    Kst::CPtr<Image::IImage> image;
    getServices()->CreateGrayImage(image, 400, 200, 300, 4);
    const auto writer = Kst::InterfaceCast<Image::IGrayImageWriter>(image->GetWriter());
    for (int y = 0; y < 200; y++) {
        unsigned char* const row = writer->GetRow(y);
        std::fill(row + 200, row + 400, 100);
        writer->ReleaseRow(y);
    }
    return image;
}

// Shares of text and of medium tones in a part of the page.
std::pair<double, double> measure(const Scrivo::IPageObjects& page, const Image::IRegion& region) {
    const CObjectFeatures features = CFeaturesCalculator::Calculate(
        createSet({u"Region.MidToneShare", u"Region.TextShare", u"Region.Unknown"}), region, page);
    EXPECT_EQ(features.GetValues()->GetAsDouble(2), 0);
    return {features.GetValues()->GetAsDouble(1), features.GetValues()->GetAsDouble(0)};
}

TEST(FeaturesCalculator, MeasuresTextAndTonesOfARegion) {
    Scrivo::CPageDescription description;
    description.Size = {400, 200};
    description.Resolution = 300;
    description.Words.push_back({.Rect = {20, 20, 120, 60}, .Text = u"Good", .Confidence = 95});
    description.Words.push_back({.Rect = {20, 100, 120, 140}, .Text = u"bad", .Confidence = 20});
    Kst::CPtr<Image::IImage> image;
    getServices()->CreateBWImage(image, 400, 200, 300);
    const auto builder = Kst::CreateObject<IPageBuilder>(u"Folian.PageBuilder");
    const Kst::CPtr<Image::IImage> grayImage = createGrayImage();
    const auto page = builder->Build(description, {}, image.Ptr(), grayImage.Ptr(), nullptr);

    const auto region = Kst::CreateObject<Image::IRegion>(u"Image.Region");
    EXPECT_TRUE(Support::IsInternalError([&] { measure(*page, *region); }));
    using CShares = std::pair<double, double>;
    region->SetRect({20, 20, 220, 60});
    EXPECT_EQ(measure(*page, *region), CShares(0.5, 0.1));
    region->SetRect({20, 40, 120, 140});
    EXPECT_EQ(measure(*page, *region), CShares(0.2, 0)) << "a word that was read badly is no text";
    region->SetRects({{20, 20, 30, 60}, {390, 20, 410, 60}});
    EXPECT_EQ(measure(*page, *region).second, 1.0 / 3) << "nothing lies beyond the image";

    // The same place on a page that is turned by a quarter.
    const auto wholeImage = Kst::CreateObject<Image::IRegion>(u"Image.Region");
    wholeImage->SetRect({0, 0, 400, 200});
    const auto turnedPage = page->CreateTurnedCopy(*wholeImage, 1, 0, false, false, false);
    region->SetRect({20, 20, 220, 60});
    EXPECT_EQ(measure(*turnedPage, *region), CShares(0.5, 0.1));

    const auto pageWithoutGray = builder->Build(description, {}, image.Ptr(), nullptr, nullptr);
    EXPECT_EQ(measure(*pageWithoutGray, *region), CShares(0.5, 0));
}

TEST(FeaturesCalculator, MeasuresHandwriting) {
    CRasterObjectInfo info;
    const Kst::CPtr<CRasterComponent> component = new CRasterComponent;
    component->BlackPixels = 20;
    info.AddComponent(component.Ptr());
    info.AddComponent(component.Ptr());
    Kst::CPtr<Image::IImage> image;
    getServices()->CreateBWImage(image, 20, 10, 300);
    const CObjectFeatures features = CFeaturesCalculator::CalculateHandwritingFeatures(
        createSet({u"Handwriting.ComponentsCount", u"Handwriting.InkShare", u"Handwriting.Elongation", u"Slant"}), info,
        *image);
    const double expected[] = {2, 0.2, 2, 0};
    for (int i = 0; i < 4; i++)
        EXPECT_EQ(features.GetValues()->GetAsDouble(i), expected[i]);
}

}
}
