#include "Models/Columns/MultyColumn/OtherRegions.h"

#include "TestArea.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <RegionTools.h>
#include <WordFragment.h>

using namespace Folian;

namespace {

// Beside one column
std::vector<CSRect> divide(const Support::CTestArea& page, const Kst::CPtr<Image::IRegion>& region) {
    const CRegions columns{CreateRegion({100, 400, 700, 600})};
    CRegions others{region};
    DivideOtherRegions(page.Area, columns, others);
    std::vector<CSRect> rects;
    for (const Kst::CPtr<Image::IRegion>& other : others)
        rects.push_back(CSRect(other->GetBoundingRect()));
    return rects;
}

}

TEST(OtherRegions, AreCutWhereTheColumnsBegin) {
    Support::CTestArea page{Support::CPageMaker()};
    page.Area.Measures = {20, 10, 10};
    // A headline and a picture below it between the columns.
    const Kst::CPtr<Image::IRegion> region = CreateRegion({100, 300, 1500, 390});
    region->UniteRect({720, 390, 880, 700});
    EXPECT_EQ(divide(page, region), (std::vector<CSRect>{{100, 300, 1500, 390}, {720, 390, 880, 700}}));
    // The same width all the way
    EXPECT_EQ(divide(page, CreateRegion({720, 300, 880, 700})), (std::vector<CSRect>{{720, 300, 880, 700}}));
}

TEST(OtherRegions, AreCutBelowAColumnThatTheyEnclose) {
    Support::CPageMaker maker;
    maker.AddLine(730, 820, u"beside");
    Support::CTestArea page(maker);
    page.Area.Measures = {20, 10, 10};
    // Two bars under a third one: the column stands between them, above the word.
    const Kst::CPtr<Image::IRegion> region = CreateRegion({50, 300, 880, 350});
    region->UniteRect({50, 350, 90, 1100});
    region->UniteRect({720, 350, 880, 1100});
    const int y = (600 + page.Page->GetExtractedObjects()->GetWordFragments()[0]->GetTop()) / 2;
    EXPECT_EQ(divide(page, region), (std::vector<CSRect>{{50, 300, 880, y}, {50, y, 90, 1100}, {720, y, 880, 1100}}));
}
