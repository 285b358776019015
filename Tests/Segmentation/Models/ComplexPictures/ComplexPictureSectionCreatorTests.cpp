#include "Finders/PageCuts/RxycCoverage.h"
#include "Finders/PageCuts/RxycPage.h"
#include "Models/ComplexPictures/ComplexPictureSectionCreator.h"
#include "Support/PageMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <PageInfo.h>
#include <RegionTools.h>

using namespace Folian;

// Text, a picture over the whole width, and text again.
TEST(ComplexPictureSectionCreator, PicturesStandApartFromText) {
    Support::CPageMaker maker;
    maker.AddColumn(100, 100, 1500, 5);
    const CSRect picture(100, 500, 1500, 800);
    maker.AddBlackRect(picture);
    maker.AddColumn(100, 900, 1500, 5);
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    IExtractedObjects* const objects = page->GetExtractedObjects();
    const Kst::CPtr<Image::IRegion> area = CreateRegion(Kst::CRect(0, 0, 1600, 1200));
    CRxycPage rxycPage(area.Ptr(), objects, page->GetPageInfo(), {}, true);
    const Kst::CPtrOwner<CRxycCoverage> coverage = rxycPage.CreateWholeCoverage(CQuality::BestQuality, nullptr);

    CComplexPictureSectionCreator creator(*area, objects, *coverage, {picture}, {});
    creator.CreateSections();
    ASSERT_EQ(creator.GetSectionCount(), 3);
    for (int i = 0; i < 3; i++)
        EXPECT_EQ(creator.GetSection(i).IsActive, i == 1) << i;
    const Kst::CRect middle = creator.GetSection(1).Region->GetBoundingRect();
    EXPECT_TRUE(middle.IncludesRect(picture));
    EXPECT_LT(middle.Height(), 320);

    // Once the picture turns out to be none, everything is one section with the strips between.
    creator.DeactivateSection(1);
    creator.MergeInactiveSections();
    ASSERT_EQ(creator.GetSectionCount(), 1);
    EXPECT_TRUE(creator.GetSection(0).Region->Equals(*area));

    CComplexPictureSectionCreator withoutPictures(*area, objects, *coverage, {}, {});
    withoutPictures.CreateSections();
    EXPECT_EQ(withoutPictures.GetSectionCount(), 1);
}
