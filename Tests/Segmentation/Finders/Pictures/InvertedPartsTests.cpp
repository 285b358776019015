/*
 * Checks when two requests for the inverted part of a page give the same object: only while the
 * cache exists, and only for the same page and an equal region.
 */
#include "Finders/Pictures/InvertedParts.h"

#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>

namespace Folian {

TEST(InvertedParts, ReadingsOfOnePageShareThemDuringAnAnalysis) {
    Support::CPageMaker maker;
    maker.AddLine(300, 300, u"some words");
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const Kst::CRect rect{200, 200, 1200, 600};
    const Kst::CPtr<Image::IRegion> region = CreateRegion(rect);

    CreateInvertedPartsCache();
    const Kst::CPtr<Scrivo::IPageObjects> part = GetInvertedPart(*page, *region);
    // A second region object with the same rectangle finds the stored part, so it is the shape
    // that counts and not the object. One row less, 599 for 600, already gives another part.
    EXPECT_EQ(GetInvertedPart(*page, *CreateRegion(rect)), part);
    EXPECT_NE(GetInvertedPart(*page, *CreateRegion(Kst::CRect{200, 200, 1200, 599})), part);
    EXPECT_NE(GetInvertedPart(*maker.Build(), *region), part);
    DestroyInvertedPartsCache();
    // The first part is still held here, so a new one cannot take its address and the comparison
    // of pointers is reliable.
    EXPECT_NE(GetInvertedPart(*page, *region), part);
}

}
