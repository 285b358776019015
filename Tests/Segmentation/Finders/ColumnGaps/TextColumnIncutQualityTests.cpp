/*
 * Scores how well an incut fits into the text of a column with CalculateIncutQuality. The column
 * is made by hand with lines above, beside and below the incut, while the calculator reads a
 * second page that holds only the two words of the incut. The tests vary how far the text beside
 * reaches down, what else stands there, and how near the text below comes.
 */
#include "Finders/ColumnGaps/TextColumnQualityCalculator.h"
#include "Support/ColumnMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

// Text around an incut in the rows 200 to 400.
class TextColumnIncutQuality : public testing::Test {
protected:
    const Support::CColumnMaker maker;
    Kst::CPtr<Scrivo::IPageObjects> page;
    const Kst::CPtr<Image::IRegion> incutArea = CreateRegion({100, 190, 210, 410});

    TextColumnIncutQuality() {
        Support::CPageMaker pageMaker;
        // Two words mark the first and last rows, so the incut reaches from 200 to 400 with
        // nothing in between.
        for (const Kst::CRect& rect : {Kst::CRect{100, 200, 200, 230}, {100, 370, 200, 400}})
            pageMaker.Description.Words.push_back({pageMaker.AddBlackRect(rect), u"word"});
        page = pageMaker.Build();
    }

    // Lines 30 pixels apart stand above, beside and below the incut.
    Kst::CPtr<CTextColumnDocumentModelObject> makeColumn(int linesBeside, int belowTop = 450) const {
        // The lines beside begin at 180 and end at 170 + 30 * linesBeside: 9 lines reach 440, past
        // the incut, 7 stop at 380 and 5 at 320. Of the rows up to 400 they leave 0, 20 and 80
        // empty, which costs 0, 128 and 512.
        return maker.MakeColumn(
            {maker.MakeParagraph({100, 0, 700, 20}, 6), maker.MakeParagraph({220, 180, 700, 200}, linesBeside),
                maker.MakeParagraph({100, belowTop, 700, belowTop + 20}, 6)});
    }
    CQuality calculate(const CTextColumnDocumentModelObject& column, bool isSingleObject,
        const Kst::CArray<const Image::IRegion*>& otherAreas = {}) const {
        return CTextColumnQualityCalculator(page.Ptr(), false)
            .CalculateIncutQuality(column, *incutArea, isSingleObject, otherAreas);
    }
};

}

TEST_F(TextColumnIncutQuality, TextFillsTheRowsBesideTheIncut) {
    EXPECT_EQ(calculate(*makeColumn(9), true), CQuality::BestQuality);
    EXPECT_EQ(calculate(*makeColumn(7), true), 896); // 20 pixels are missing
    EXPECT_EQ(calculate(*makeColumn(5), true), 512);
    // Covers the rows 320 to 400 that five lines leave empty, so nothing is missing any more.
    const auto otherIncut = CreateRegion({600, 300, 700, 420});
    EXPECT_EQ(calculate(*makeColumn(5), true, {otherIncut.Ptr()}), CQuality::BestQuality);
}

TEST_F(TextColumnIncutQuality, OnlyLinesStandBesideTheIncut) {
    const auto calculateWith = [this](const Support::CColumnMaker::CObject& object) {
        return calculate(*maker.MakeColumn({maker.MakeParagraph({100, 0, 700, 20}, 6), object}), true);
    };
    EXPECT_EQ(calculateWith(maker.MakePicture({220, 180, 700, 420})), CQuality::WorstQuality);
    EXPECT_EQ(calculateWith(maker.MakePicture({220, 410, 700, 500})), CQuality::BestQuality); // nothing to tell by

    const auto column = maker.MakeColumn({maker.MakeParagraph({100, 0, 700, 20}, 6),
        maker.MakeParagraph({220, 180, 700, 200}, 7), maker.MakePicture({220, 380, 700, 500})});
    // The picture takes over at 380, where the lines end, so no row is empty, but 20 rows are held
    // by something other than lines. A third of the 200 rows, 66, would cost everything, so 20
    // cost about 310.
    EXPECT_EQ(calculate(*column, true), 713); // 20 of 66 rows
}

TEST_F(TextColumnIncutQuality, GroupsStandApartFromTheTextAroundThem) {
    EXPECT_EQ(calculate(*makeColumn(9), false), CQuality::BestQuality);
    EXPECT_EQ(calculate(*makeColumn(9, 441), false), 1024);
    EXPECT_EQ(calculate(*makeColumn(7, 411), true), 896);
    // The text below is 11 pixels from the last word, the text beside 20. Only a group is charged
    // for this; a single object keeps the 896 that its 20 empty rows leave.
    EXPECT_EQ(calculate(*makeColumn(7, 411), false), 805); // nearer to the text below than the text beside it

    // The text below is nearer still, 5 pixels from the last word, but as no line stands beside
    // the incut this costs nothing.
    const auto freeRows =
        maker.MakeColumn({maker.MakeParagraph({100, 0, 700, 20}, 6), maker.MakeParagraph({100, 405, 700, 425}, 6)});
    EXPECT_EQ(calculate(*freeRows, false), CQuality::BestQuality); // no text runs on beside it
}
