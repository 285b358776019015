/*
 * Checks the steps that prepare the division of an area with several pictures: the size of a seed,
 * the seed regions themselves and the white intervals where cuts can run. All of them work on
 * drawn pages whose black rectangles stand for pictures. The cuts are compared with the edges of
 * those rectangles and of the text between them.
 */
#include "Finders/PageCuts/RxycCoverage.h"
#include "Finders/PageCuts/RxycPage.h"
#include "Finders/Pictures/ComplexPicturesSeedsCreator.h"
#include "Support/PageMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <PageInfo.h>
#include <RegionTools.h>

using namespace Folian;

// A third of 150 is 50, which is raised to 66. A third of 600 is 200 and stays. A third of 1200 is
// 400, which is lowered to 266.
TEST(ComplexPicturesSeedsCreator, SeedSizeIsAThirdOfTheSmallerSideWithinLimits) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build(); // 300 dots per inch
    const struct {
        Kst::CRect Area;
        int Size;
    } cases[] = {{{0, 0, 1000, 150}, 66}, {{0, 0, 600, 1000}, 200}, {{0, 0, 1500, 1200}, 266}};
    for (const auto& test : cases)
        EXPECT_EQ(
            CComplexPicturesSeedsCreator::CalculateSeedSize(*page->GetExtractedObjects(), *CreateRegion(test.Area)),
            test.Size);
}

TEST(ComplexPicturesSeedsCreator, FindsLargeDrawnThingsButNoText) {
    Support::CPageMaker maker;
    maker.AddColumn(100, 100, 1500, 6);
    maker.AddBlackRect({200, 600, 600, 900});
    maker.AddBlackRect({900, 600, 920, 620}); // too small
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const Kst::CPtr<Image::IRegion> area = CreateRegion(Kst::CRect(0, 0, 1600, 1200));
    Kst::CArray<Kst::CPtr<Image::IRegion>> regions;
    CComplexPicturesSeedsCreator(page->GetExtractedObjects(), true, area.Ptr()).FindSeedRegions(regions);
    // Stops the test if there is no region, since the next line reads the first one.
    ASSERT_EQ(regions.Size(), 1);
    // The region begins one row above the rectangle, at 599 for 600; the other three sides agree
    // with it.
    EXPECT_EQ(regions[0]->GetBoundingRect(), Kst::CRect(200, 599, 600, 900));
}

// Two pictures above each other with three lines between them, and two side by side.
TEST(ComplexPicturesSeedsCreator, CutsRunNextToThePictures) {
    Support::CPageMaker maker;
    const CSRect top(100, 100, 700, 400);
    const CSRect bottom(100, 800, 700, 1100);
    const CSRect right(1000, 100, 1500, 1100);
    for (const CSRect& rect : {top, bottom, right})
        maker.AddBlackRect(rect);
    const Kst::CRect text = maker.AddColumn(100, 500, 700, 3);
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    IExtractedObjects* const objects = page->GetExtractedObjects();
    const Kst::CPtr<Image::IRegion> area = CreateRegion(Kst::CRect(0, 0, 1600, 1200));
    CRxycPage rxycPage(area.Ptr(), objects, page->GetPageInfo(), {}, true);
    const Kst::CPtrOwner<CRxycCoverage> coverage = rxycPage.CreateWholeCoverage(CQuality::BestQuality, nullptr);

    const CComplexPicturesSeedsCreator creator(objects, true, area.Ptr());
    Kst::CArray<CShortInterval> columns;
    creator.FindVerticalCuts({top, bottom, right}, {}, columns);
    ASSERT_EQ(columns.Size(), 3); // at the edge, between the pictures, at the other edge
    EXPECT_EQ(columns[1], CShortInterval(700, 1000));

    // Ends at column 800, before the right picture starts at 1000. That picture spans the rows of
    // both others and would leave no white row between them.
    const Kst::CPtr<Image::IRegion> leftArea = CreateRegion(Kst::CRect(0, 0, 800, 1200));
    const CComplexPicturesSeedsCreator leftCreator(objects, true, leftArea.Ptr());
    Kst::CArray<CShortInterval> rows;
    leftCreator.FindHorizontalCuts({top, bottom}, {}, true, *coverage, rows);
    // The two outer intervals lie at the edges of the area. The inner ones are the white above the
    // text, from the end of the top picture, and the white below it, down to the bottom picture at
    // 800.
    ASSERT_EQ(rows.Size(), 4);
    EXPECT_EQ(rows[1].Begin, 401);
    EXPECT_NEAR(rows[1].End, text.Top, 1);
    EXPECT_NEAR(rows[2].Begin, text.Bottom, 1);
    EXPECT_EQ(rows[2].End, 800);

    // An obstacle in the white below the text moves the cut away from the picture.
    rows.DeleteAll();
    // The obstacle covers rows 700 to 799, almost down to the picture, so the white below the text
    // now ends at 700 instead of 800. The number of intervals stays the same.
    leftCreator.FindHorizontalCuts({top, bottom}, {CSRect(200, 700, 300, 799)}, true, *coverage, rows);
    ASSERT_EQ(rows.Size(), 4);
    EXPECT_EQ(rows[2].End, 700);
}
