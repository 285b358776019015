#include "Session/Mending/RowsOutsideTable.h"
#include "Support/PageMaker.h"
#include <ExtractedObjects.h>
#include <functional>
#include <gtest/gtest.h>

using namespace Folian;

namespace {

// Names at 100 and texts at 400 in lines 60 apart, and other lines above or below them.
int countRows(bool areBelow, const std::function<void(Support::CPageMaker&)>& addLines, int textsCount = 3) {
    Support::CPageMaker maker;
    for (int row = 0; row < 3; row++) {
        maker.AddLine(100, 400 + 60 * row, u"name");
        if (row < textsCount)
            maker.AddLine(400, 400 + 60 * row, u"what it means");
    }
    addLines(maker);
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    CRowsOutsideTable outerRows(CSRect(95, 365, 760, 530), areBelow, page->GetExtractedObjects()->GetLineFragments());
    const CSRect rows = outerRows.Find({CSRect(95, 365, 380, 530), CSRect(380, 365, 760, 530)});
    EXPECT_TRUE(rows.IsEmpty() || outerRows.IsAnyTextNear());
    if (rows.IsEmpty())
        return 0;
    return areBelow ? (rows.Bottom - 520 + 30) / 60 : (400 - rows.Top) / 60;
}

int countRowsAbove(const std::function<void(Support::CPageMaker&)>& addLines) {
    return countRows(false, addLines);
}

}

TEST(RowsOutsideTable, StandInItsColumns) {
    using CMaker = Support::CPageMaker;
    const auto addRow = [](CMaker& maker, int baseLine) {
        maker.AddLine(100, baseLine, u"name");
        maker.AddLine(400, baseLine, u"meaning");
    };
    EXPECT_EQ(countRowsAbove([](CMaker&) {}), 0);
    EXPECT_EQ(countRowsAbove([&](CMaker& maker) { addRow(maker, 340); }), 1);
    EXPECT_EQ(countRowsAbove([&](CMaker& maker) {
        addRow(maker, 340);
        maker.AddLine(400, 280, u"meaning");
    }),
        2)
        << "a row may have no name";
    EXPECT_EQ(countRowsAbove([&](CMaker& maker) { addRow(maker, 320); }), 0) << "too far away";
    EXPECT_EQ(countRowsAbove([](CMaker& maker) { maker.AddLine(100, 350, u"name"); }), 0) << "perhaps a title";
    EXPECT_EQ(countRowsAbove([](CMaker& maker) { maker.AddLine(430, 340, u"meaning"); }), 0) << "begins elsewhere";
    EXPECT_EQ(countRowsAbove([](CMaker& maker) { maker.AddLine(100, 340, u"a text over both of the columns"); }), 0);
    EXPECT_EQ(countRowsAbove([&](CMaker& maker) {
        maker.AddDarkArea({90, 300, 760, 352});
        addRow(maker, 340);
    }),
        0)
        << "tabs";
    EXPECT_EQ(countRowsAbove([](CMaker& maker) {
        maker.AddLine(100, 340, u"a wide title of all");
        maker.AddLine(400, 340, u"meaning");
    }),
        1);
    EXPECT_EQ(countRows(true,
                  [&](CMaker& maker) {
                      addRow(maker, 580);
                      addRow(maker, 640);
                      addRow(maker, 340);
                  }),
        2);
    EXPECT_EQ(countRows(true, [](CMaker& maker) { maker.AddLine(100, 580, u"a new paragraph"); }), 0);
}

// A line above the names that stands as far from them as they stand from each other, and alone.
TEST(RowsOutsideTable, TitleNamesAtTheirDistance) {
    for (const bool isBelowText : {false, true}) {
        const int count = countRowsAbove([&](Support::CPageMaker& maker) {
            maker.AddLine(100, 340, u"name");
            if (isBelowText)
                maker.AddLine(100, 300, u"the end of a text");
        });
        EXPECT_EQ(count, isBelowText ? 0 : 1);
    }
}

TEST(RowsOutsideTable, HaveNamesAloneWhereOthersAre) {
    const auto addName = [](Support::CPageMaker& maker) { maker.AddLine(100, 580, u"name"); };
    EXPECT_EQ(countRows(true, addName, 2), 0);
    EXPECT_EQ(countRows(true, addName, 1), 1);
    EXPECT_EQ(countRows(
                  true, [](Support::CPageMaker& maker) { maker.AddLine(130, 580, u"name"); }, 1),
        0)
        << "indented";
}

// The titles stand in the middle of their columns, so only one row tells where texts begin. The last text has two lines.
TEST(RowsOutsideTable, StandBelowASingleRow) {
    for (const int textLeft : {900, 930}) {
        Support::CPageMaker maker;
        maker.AddLine(130, 400, u"no");
        maker.AddLine(530, 400, u"name");
        maker.AddLine(1000, 400, u"sense");
        for (const int baseLine : {460, 520}) {
            maker.AddLine(100, baseLine, u"one");
            maker.AddLine(500, baseLine, u"name");
            maker.AddLine(baseLine == 460 ? 900 : textLeft, baseLine, u"what it means");
        }
        maker.AddLine(900, 560, u"here");
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        CRowsOutsideTable outerRows(CSRect(95, 365, 1260, 470), true, page->GetExtractedObjects()->GetLineFragments());
        const CSRect rows =
            outerRows.Find({CSRect(95, 365, 480, 470), CSRect(480, 365, 880, 470), CSRect(880, 365, 1260, 470)});
        EXPECT_EQ(rows.Bottom > 540, textLeft == 900);
        EXPECT_EQ(rows.IsEmpty(), textLeft != 900);
    }
}

// As much as the tails of letters reach down, which the lines of the table have and the last one above may not.
TEST(RowsOutsideTable, StandALittleFartherAway) {
    const auto isFound = [](int distance) {
        Support::CPageMaker maker;
        for (const int baseLine : {400 - distance, 400, 440, 480}) {
            maker.AddLine(100, baseLine, u"name");
            maker.AddLine(400, baseLine, u"what it means");
        }
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        CRowsOutsideTable outerRows(CSRect(95, 378, 760, 490), false, page->GetExtractedObjects()->GetLineFragments());
        return !outerRows.Find({CSRect(95, 378, 380, 490), CSRect(380, 378, 760, 490)}).IsEmpty();
    };
    EXPECT_TRUE(isFound(44));
    EXPECT_FALSE(isFound(52));
}

// Above numbers, which are narrower.
TEST(RowsOutsideTable, HaveTitlesInTheMiddle) {
    for (const int shift : {0, 25}) {
        Support::CPageMaker maker;
        Kst::CArray<CSRect> columns;
        for (const int left : {100, 300, 500, 700}) {
            const int middle = left + maker.AddLine(left, 340, u"2001").Width() / 2;
            for (const int baseLine : {400, 460, 520}) {
                const int width = Support::CPageMaker().AddLine(left, baseLine, u"12").Width();
                maker.AddLine(middle - width / 2 + shift, baseLine, u"12");
            }
            columns.Add(CSRect(left - 20, 365, left + 180, 530));
        }
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        CRowsOutsideTable outerRows(CSRect(80, 365, 880, 530), false, page->GetExtractedObjects()->GetLineFragments());
        EXPECT_EQ(outerRows.Find(columns).IsEmpty(), shift != 0);
    }
}
