/*
 * Checks that a word belongs to a text-only area when more than four fifths of it lie inside,
 * measured by its own region if it has one and by its rectangle otherwise.
 */
#include "Models/Text/TextOnlyArea.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>
#include <WordFragment.h>

using namespace Folian;

TEST(TextOnlyArea, TellsWordsThatLieMostlyInside) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker(200, 200).Build();
    const Kst::CPtr<Image::IRegion> area = CreateRegion({0, 0, 100, 100});
    // A gap inside the area, so that words ending at 60 lose their last 10 pixels.
    area->SubtractRect({50, 0, 60, 100});
    CDocumentModelContext context;
    context.SetPageObjects(page.Ptr());
    context.SetAnalysedArea(area.Ptr());
    const CTextOnlyArea textArea(context);

    EXPECT_TRUE(textArea.IsMostlyInsideArea(CWordFragment({9, 0, 60, 10}))); // 41 of 51
    EXPECT_FALSE(textArea.IsMostlyInsideArea(CWordFragment({10, 0, 60, 10}))); // 40 of 50
    EXPECT_FALSE(textArea.IsMostlyInsideArea(CWordFragment({100, 0, 110, 10})));
    CWordFragment word({10, 0, 60, 10});
    // The shape has 140 pixels and loses 10 in the gap, so it passes where its bounding rectangle
    // has just failed with exactly four fifths.
    const Kst::CPtr<Image::IRegion> shape = CreateRegion({10, 0, 20, 10});
    shape->UniteRect({10, 0, 60, 1});
    word.SetOwnRegion(shape.Ptr());
    EXPECT_TRUE(textArea.IsMostlyInsideArea(word));
}
