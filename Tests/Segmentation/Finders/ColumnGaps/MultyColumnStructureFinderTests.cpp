/*
 * Asks the finder to divide drawn pages into a given number of columns and checks which blocks end
 * up in which column and which in none. CPage keeps the rectangle of each block in the order of
 * adding, builds the page and the finder at the first FindColumns, and then names the blocks in
 * the returned regions by letters. Blocks and Band therefore have to be set before that first
 * call. The last test works without CPage, as it needs a larger page and looks at a single rule.
 */
#include "Finders/ColumnGaps/MultyColumnStructureFinder.h"
#include "Support/Exceptions.h"
#include "Support/PageMaker.h"

#include <gtest/gtest.h>
#include <RegionTools.h>

namespace {

using namespace Folian;

// A page with named blocks, and the columns that are found on it.
class CPage {
public:
    Support::CPageMaker Maker;
    // Rows that the columns have to cover. The default asks for nothing, and a band that leaves
    // the area given to the finder is an internal error.
    CShortInterval Band;

    void AddColumn(int left, int top, int right, int linesCount) {
        blocks.push_back(Maker.AddColumn(left, top, right, linesCount));
    }
    void AddPicture(const Kst::CRect& rect) { blocks.push_back(Maker.AddPicture(rect)); }

    // The blocks of each column, then those of none. A block that is cut is named in lower case.
    std::string FindColumns(int columnsCount) {
        // Made once and kept, so that a second question goes to the same finder. This is how the
        // test that asks for 3, 2 and again 3 columns can tell that an earlier answer leaves no
        // trace.
        if (!finder) {
            page = Maker.Build();
            finder.Reset(new CMultyColumnStructureFinder(
                page.Ptr(), CreateRegion(Kst::CRect(100, 50, 1500, 1150)), {}, Band, {}));
        }
        Kst::CArray<Kst::CPtr<Image::IRegion>> columns, others;
        if (!finder->FindStructure(columnsCount, CSRect(100, 0, 1500, 0), columns, others))
            return "none";
        std::string text;
        for (const Kst::CPtr<Image::IRegion>& column : columns)
            text += (text.empty() ? "" : " | ") + getBlocks(*column);
        for (const Kst::CPtr<Image::IRegion>& other : others)
            text += " + " + getBlocks(*other);
        return text;
    }

private:
    // Stands before finder so that it is destroyed after it, as the finder is given only a raw
    // pointer to the page.
    Kst::CPtr<Scrivo::IPageObjects> page;
    Kst::CPtrOwner<CMultyColumnStructureFinder> finder;
    std::vector<Kst::CRect> blocks;

    // The letter comes from the index in blocks: the third block is C where the region contains it
    // and c where the region only meets it. A block cut between two regions shows up in both of
    // their texts. The letters last for 26 blocks.
    std::string getBlocks(const Image::IRegion& region) const {
        std::string text;
        for (std::size_t i = 0; i < blocks.size(); i++) {
            if (region.IntersectsRect(blocks[i]))
                text += static_cast<char>((region.ContainsRect(blocks[i]) ? 'A' : 'a') + i);
        }
        return text;
    }
};

TEST(MultyColumnStructureFinder, FindsColumnsWithWhiteBetween) {
    CPage page;
    page.AddColumn(100, 100, 530, 20);
    page.AddColumn(585, 100, 1015, 20);
    page.AddColumn(1070, 100, 1500, 14);
    EXPECT_EQ(page.FindColumns(3), "A | B | C");
    EXPECT_EQ(page.FindColumns(2), "none");
    EXPECT_EQ(page.FindColumns(3), "A | B | C") << "asked again";

    CPage singleColumn;
    singleColumn.AddColumn(100, 100, 1500, 20);
    EXPECT_EQ(singleColumn.FindColumns(2), "none");
    EXPECT_EQ(CPage().FindColumns(2), "none") << "an empty page";
}

// The picture C is as wide as both columns. The text above and below it still makes up one column
// on each side, A with D and B with E.
TEST(MultyColumnStructureFinder, EndsColumnsAtWhatSpansThem) {
    CPage page;
    page.AddColumn(100, 100, 770, 8);
    page.AddColumn(830, 100, 1500, 8);
    page.AddPicture({100, 520, 1500, 660});
    page.AddColumn(100, 700, 770, 8);
    page.AddColumn(830, 700, 1500, 8);
    EXPECT_EQ(page.FindColumns(2), "AD | BE + C");
}

// The picture reaches from 660 to 940, past the column edges at 770 and 830, and the texts beside
// it give way, 40 pixels from it on each side. All letters are capitals, so the borders run around
// the picture without cutting a block.
TEST(MultyColumnStructureFinder, LeadsAroundWhatReachesIntoAColumn) {
    CPage page;
    page.AddColumn(100, 100, 770, 8);
    page.AddColumn(830, 100, 1500, 8);
    page.AddColumn(100, 500, 620, 4);
    page.AddPicture({660, 510, 940, 690});
    page.AddColumn(980, 500, 1500, 4);
    page.AddColumn(100, 700, 770, 8);
    page.AddColumn(830, 700, 1500, 8);
    EXPECT_EQ(page.FindColumns(2), "ACF | BEG + D");
}

// The two lines across the page lie above the columns, which begin at 240. A band from 250 lies
// within the columns, one from 150 takes in the lines across, and one from 0 begins above the
// area's top at 50.
TEST(MultyColumnStructureFinder, WantsTheBandCovered) {
    const auto findColumns = [](const CShortInterval& band) {
        CPage page;
        page.AddColumn(100, 100, 1500, 2);
        page.AddColumn(100, 240, 770, 12);
        page.AddColumn(830, 240, 1500, 12);
        page.Band = band;
        return page.FindColumns(2);
    };
    EXPECT_EQ(findColumns({}), "B | C + A");
    EXPECT_EQ(findColumns({250, 800}), "B | C + A");
    EXPECT_EQ(findColumns({150, 800}), "none");
    EXPECT_TRUE(Support::IsInternalError([&] { findColumns({0, 800}); })) << "outside the area";
}

// Rules beside and above a column become a part of it while they are near.
TEST(MultyColumnStructureFinder, GivesRulesToTheirColumns) {
    // Tells whether the left column contains the whole rule. Even the farthest rules, at x 200 -
    // 36 = 164 and y 112 - 70 = 42, lie inside the area from (60, 30), so it is their distance
    // that keeps them out.
    const auto isTaken = [](bool isVertical, int distance) {
        Support::CPageMaker maker(1600, 1400);
        maker.AddColumn(200, 112, 770, 20);
        maker.AddColumn(830, 112, 1500, 20);
        const Kst::CRect rule =
            isVertical ? maker.AddVertRule(200 - distance, 100, 1080) : maker.AddHorzRule(200, 112 - distance, 770);
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        CMultyColumnStructureFinder finder(page.Ptr(), CreateRegion(Kst::CRect(60, 30, 1560, 1350)), {}, {}, {});
        Kst::CArray<Kst::CPtr<Image::IRegion>> columns, others;
        EXPECT_TRUE(finder.FindStructure(2, CSRect(200, 0, 1500, 0), columns, others));
        // EXPECT_TRUE does not stop the lambda, so the array may be empty here and First has to
        // wait for the check.
        return !columns.IsEmpty() && columns.First()->ContainsRect(rule);
    };
    EXPECT_TRUE(isTaken(true, 28));
    EXPECT_FALSE(isTaken(true, 36));
    EXPECT_TRUE(isTaken(false, 50));
    EXPECT_FALSE(isTaken(false, 70));
}

}
