/*
 * Builds numbering columns from unsorted lines and checks that they are put in order, measured,
 * and refused when unsound. The rectangle comes from the region, not from the lines.
 */
#include "Objects/Text/NumberingColumnDocumentModelObject.h"
#include "Segmentation/Objects/Text/LineMaker.h"
#include "Support/Exceptions.h"
#include <gtest/gtest.h>
#include <Region.h>
#include <RegionTools.h>

using namespace Folian;
using namespace Support;

TEST(NumberingColumnDocumentModelObject, MeasuresWhiteBetweenLines) {
    CLineMaker maker;
    const Kst::CPtr<Image::IRegion> region = CreateRegion({0, 0, 30, 200});
    const auto makeColumn = [&](const CLineObjects& lines) {
        return Kst::CPtr<CNumberingColumnDocumentModelObject>(
            new CNumberingColumnDocumentModelObject(region.Ptr(), lines, {}, 700, maker.Page.Ptr()));
    };
    const auto first = maker.MakeLine({0, 0, 20, 10});
    const auto second = maker.MakeLine({0, 15, 20, 25});
    const auto third = maker.MakeLine({0, 34, 20, 44});
    const auto column = makeColumn({third, first, second});
    EXPECT_EQ(column->GetRect(), CSRect(0, 0, 30, 200));
    EXPECT_EQ(column->GetLines().First(), first);
    // The whites are 5 and 9; of two, the upper one is the median.
    EXPECT_EQ(column->GetMedianLineGap(), 9);
    // An overlap, here of 5, counts as 0 and not as a negative white.
    EXPECT_EQ(makeColumn({first, maker.MakeLine({0, 5, 20, 15})})->GetMedianLineGap(), 0);

    // A single line makes no column.
    EXPECT_TRUE(IsInternalError([&] { makeColumn({first}); }));
    maker.IsVertical = true;
    // Lines of one column must share a direction; first was made while IsVertical was still false.
    EXPECT_TRUE(IsInternalError([&] { makeColumn({first, maker.MakeLine({0, 50, 10, 90})}); }));
}
