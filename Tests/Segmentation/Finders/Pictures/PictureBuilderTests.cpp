/*
 * Runs the whole picture builder on drawn pages and checks that it finds a photograph next to a
 * column of text, without taking in the text. A helper builds the page, collects its lines and
 * returns the pictures found in an area.
 */
#include "Finders/Pictures/PictureBuilder.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include "Support/PageMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <LineFragment.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

using CPictures = Kst::CArray<Kst::CPtr<CPictureDocumentModelObject>>;

CPictures buildPictures(const Support::CPageMaker& maker, const CSRect& area = {0, 0, 1600, 1200}) {
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    Kst::CArray<Kst::CPtr<CLineFragment>> lines;
    for (CLineFragment* line : page->GetExtractedObjects()->GetLineFragments())
        lines.Add(line);
    CPictures pictures;
    CPictureBuilder builder(CreateRegion(area).Ptr(), page.Ptr(), lines, {});
    // Has to be set before Build, which works with the parameters as they are then.
    builder.Params.CoverByWords = true;
    builder.Build(pictures);
    return pictures;
}

}

TEST(PictureBuilder, FindsThePhotographBesideText) {
    Support::CPageMaker maker;
    const Kst::CRect text = maker.AddColumn(100, 100, 700, 12);
    EXPECT_TRUE(buildPictures(maker).IsEmpty());
    // Added to the same maker, so the next page has the text and the photograph, while the one
    // built before had the text alone.
    const Kst::CRect photograph = maker.AddPicture({800, 100, 1400, 700});
    const CPictures pictures = buildPictures(maker);
    ASSERT_EQ(pictures.Size(), 1);
    const Image::IRegion& region = *pictures[0]->GetPictureRect().Region;
    // Nine tenths are enough for the photograph, but not one pixel of the text may be taken.
    EXPECT_GE(region.GetPixelCountInRect(photograph), photograph.Area() * 9 / 10);
    EXPECT_EQ(region.GetPixelCountInRect(text), 0);
    // The area ends at column 750 and the photograph starts at 800, so nothing outside the area
    // may be found.
    EXPECT_TRUE(buildPictures(maker, {0, 0, 750, 1200}).IsEmpty());
}
