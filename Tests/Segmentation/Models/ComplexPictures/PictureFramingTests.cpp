#include "Models/ComplexPictures/PictureFraming.h"
#include "Support/PageMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <RegionTools.h>
#include <vector>

using namespace Folian;

namespace {

using CRects = std::vector<Kst::CRect>;

// At 72 dots per inch: a point is a pixel.
Kst::CPtr<Scrivo::IPageObjects> makePage(
    const Kst::CArray<CSRect>& horzSeparators, const Kst::CArray<CSRect>& vertSeparators) {
    Support::CPageMaker maker(1000, 1000, 72);
    maker.Options.HorzGradientSeparators = horzSeparators;
    maker.Options.VertGradientSeparators = vertSeparators;
    return maker.Build();
}

CRects addFrame(const Scrivo::IPageObjects& page, const Kst::CRect& picture, bool isText = false,
    const Kst::CArray<CSRect>& documentImages = {}) {
    Kst::CArray<Kst::CRect> rects{picture};
    CPictureFraming(*page.GetExtractedObjects(), false, [isText](const CSRect&) {
        return isText;
    }).AddFrame(documentImages, rects);
    return CRects(rects.begin() + 1, rects.end());
}

}

TEST(PictureFraming, TakesTheArmsOfACornerAsFarAsThePictureGoes) {
    const Kst::CRect picture(100, 100, 300, 300);
    const Kst::CPtr<Scrivo::IPageObjects> page = makePage({{98, 99, 400, 101}}, {{99, 98, 101, 260}});
    EXPECT_EQ(addFrame(*page, picture), (CRects{{98, 99, 300, 101}, {99, 98, 101, 260}}));
    // Not beyond the image of the source document that the picture is.
    EXPECT_EQ(addFrame(*page, picture, false, {CSRect(101, 101, 300, 300)}), CRects());
    // Fifteen points are too short for a frame, and one arm alone is no corner.
    EXPECT_EQ(addFrame(*makePage({{98, 99, 400, 101}}, {{99, 98, 101, 113}}), picture), CRects());
}

TEST(PictureFraming, TakesBoxesUnlessTheyHoldText) {
    const Kst::CRect picture(100, 100, 300, 200);
    const Kst::CRect box(99, 98, 301, 200);
    const auto hasBox = [&](const Kst::CArray<CSRect>& vertSeparators, int lineEnd, bool isText) {
        const CRects rects = addFrame(*makePage({{99, 99, lineEnd, 101}}, vertSeparators), picture, isText);
        return std::find(rects.begin(), rects.end(), box) != rects.end();
    };
    const Kst::CArray<CSRect> sides{{99, 98, 101, 400}, {299, 98, 301, 400}};
    EXPECT_TRUE(hasBox(sides, 301, false));
    EXPECT_FALSE(hasBox(sides, 301, true));
    EXPECT_TRUE(hasBox(sides, 99 + 51, false)); // more than a quarter of the line
    EXPECT_FALSE(hasBox(sides, 99 + 50, false));
    EXPECT_FALSE(hasBox({{99, 98, 101, 400}, {299, 108, 301, 400}}, 301, false)); // the ends are ten pixels apart
}

TEST(PictureFraming, FindsTheEdgeAlongTwoPictures) {
    const auto find = [](const CSRect& edge) {
        const Kst::CPtr<Scrivo::IPageObjects> page = makePage({}, {edge});
        return CPictureFraming(*page->GetExtractedObjects(), false, [](const CSRect&) {
            return false;
        }).FindCommonFrame(*CreateRegion({100, 100, 300, 200}), *CreateRegion({100, 300, 300, 400}));
    };
    EXPECT_EQ(find({99, 100, 102, 400}), CSRect(100, 100, 102, 400));
    EXPECT_EQ(find({99, 100, 102, 290}), CSRect()); // only along the upper one
    EXPECT_EQ(find({99, 170, 102, 400}), CSRect(100, 170, 102, 400));
    EXPECT_EQ(find({99, 180, 102, 900}), CSRect()); // less than an eighth beside the upper one
}
