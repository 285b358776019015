/*
 * Checks the blocks that FindSeparatorBlocks makes from the rules of a page inside an area. Rules
 * that close a frame become children of a box block, and the others become separator blocks with a
 * start, an end and a thickness. Further tests turn the page before the search and check the
 * default values and the cloning of the box building parameters.
 */
#include "Finders/Separators/SeparatorsFinder.h"
#include "Support/PageMaker.h"
#include <Blocks.h>
#include <gtest/gtest.h>
#include <ObjectFactory.h>
#include <PageObjectsSource.h>
#include <RegionTools.h>
#include <SeparatorsBoxesBuildingParams.h>

using namespace Folian;

TEST(SeparatorsFinder, MakesBlocksOfRulesInsideArea) {
    Support::CPageMaker maker;
    maker.AddHorzRule(100, 200, 900, 4);
    maker.AddVertRule(500, 300, 900, 3);
    // 900 of its 1400 pixels lie inside the area, and still no block is made of it: being mostly
    // inside is not enough here.
    maker.AddHorzRule(100, 1000, 1500, 4); // reaches out of the area
    maker.AddLine(100, 100, u"Contents");
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();

    Kst::CArray<Kst::CPtr<Scrivo::ISeparatorsBoxBlock>> boxes;
    Kst::CArray<Kst::CPtr<Scrivo::ISeparatorBlock>> separators;
    FindSeparatorBlocks(*page, *CreateRegion(Kst::CRect(0, 0, 1000, 1200)), boxes, separators);
    EXPECT_TRUE(boxes.IsEmpty());
    ASSERT_EQ(separators.Size(), 2);
    const Scrivo::ISeparatorBlock& horizontal = *separators[0];
    EXPECT_EQ(horizontal.GetRegion()->GetBoundingRect(), Kst::CRect(100, 200, 900, 204));
    // Start and end lie on the middle line of the rule: 200 plus half of the thickness 4 is 202.
    EXPECT_EQ(horizontal.GetStart(), (Kst::CPoint{100, 202}));
    EXPECT_EQ(horizontal.GetEnd(), (Kst::CPoint{900, 202}));
    EXPECT_EQ(horizontal.GetThickness(), 4);
    EXPECT_EQ(horizontal.GetStyle(), 0);
    EXPECT_EQ(horizontal.GetMode(), 0);
    // Half of 3 is rounded down, so the middle of a rule from 500 to 503 is 501.
    EXPECT_EQ(separators[1]->GetStart(), (Kst::CPoint{501, 300}));
    EXPECT_EQ(separators[1]->GetEnd(), (Kst::CPoint{501, 900}));
}

TEST(SeparatorsFinder, RulesThatFrameABoxStandInItsBlock) {
    Support::CPageMaker maker;
    maker.AddGrid({100, 900}, {200, 500});
    maker.AddHorzRule(100, 700, 900);
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();

    Kst::CArray<Kst::CPtr<Scrivo::ISeparatorsBoxBlock>> boxes;
    Kst::CArray<Kst::CPtr<Scrivo::ISeparatorBlock>> separators;
    FindSeparatorBlocks(*page, *CreateRegion(Kst::CRect(0, 0, 1600, 1200)), boxes, separators);
    ASSERT_EQ(boxes.Size(), 1);
    // The children are the four rules of the frame. They do not appear again among the separators,
    // which hold only the loose rule at 700.
    EXPECT_EQ(boxes[0]->GetChildCount(), 4);
    // Grid lines are 3 pixels thick and extend to the right and down from their positions, hence
    // 903 and 503.
    EXPECT_EQ(boxes[0]->GetRegion()->GetBoundingRect(), Kst::CRect(100, 200, 903, 503));
    ASSERT_EQ(separators.Size(), 1);
    EXPECT_EQ(separators[0]->GetRegion()->GetBoundingRect(), Kst::CRect(100, 700, 900, 703));
}

TEST(SeparatorsFinder, BlocksLieOnTheImageHoweverThePageIsTurned) {
    Support::CPageMaker maker;
    maker.AddGrid({900, 1500}, {700, 1100});
    maker.AddHorzRule(900, 650, 1500, 4);
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const Kst::CPtr<Image::IRegion> part = CreateRegion(Kst::CRect(800, 600, 1600, 1200));
    // The expected values are the same for each rotation: blocks are given in the coordinates of
    // the unturned image, and the start stays the left end even when the page is upside down.
    for (const int rotation : {0, 1, 2, 3}) {
        const auto turnedPage = page->CreateTurnedCopy(*part, rotation, 0, false, false, false);
        Kst::CArray<Kst::CPtr<Scrivo::ISeparatorsBoxBlock>> boxes;
        Kst::CArray<Kst::CPtr<Scrivo::ISeparatorBlock>> separators;
        FindSeparatorBlocks(*turnedPage, *part, boxes, separators);
        ASSERT_EQ(boxes.Size(), 1) << rotation;
        EXPECT_EQ(boxes[0]->GetRegion()->GetBoundingRect(), Kst::CRect(900, 700, 1503, 1103)) << rotation;
        ASSERT_EQ(separators.Size(), 1) << rotation;
        EXPECT_EQ(separators[0]->GetStart(), (Kst::CPoint{900, 652})) << rotation;
        EXPECT_EQ(separators[0]->GetEnd(), (Kst::CPoint{1500, 652})) << rotation;
    }
}

TEST(SeparatorsBoxesBuildingParams, CloneHasValuesOfItsOwn) {
    const auto params = Kst::CreateObject<ISeparatorsBoxesBuildingParams>(u"Folian.SeparatorsBoxesBuildingParamsClass");
    EXPECT_EQ(params->GetSeparatorsDistance(), Kst::rational(19, 2));
    EXPECT_EQ(params->GetMinBoxWidth(), 8);
    params->SetMinBoxSize(10, 5);
    params->SetOpenBoxesAllowed(true);
    // Cloned between the two changes of the open boxes setting, so the clone has to keep the
    // earlier value, true, when the original goes back to false.
    const Kst::CPtr<ISeparatorsBoxesBuildingParams> clone = params->Clone();
    params->SetOpenBoxesAllowed(false);
    EXPECT_EQ(clone->GetMinBoxWidth(), 10);
    EXPECT_EQ(clone->GetMinBoxHeight(), 5);
    EXPECT_TRUE(clone->AreOpenBoxesAllowed());
    EXPECT_FALSE(clone->AreCrossedBoxesKept());
}
