#include "Finders/Tables/Quality/TableTextPlacement.h"
#include "Support/TableMaker.h"
#include <gtest/gtest.h>
#include <LineFragment.h>
#include <UnicodeStr.h>

using namespace Folian;

namespace {

double measure(const CTableStructure& table, const char16_t* name, const CWordFragments& pageWords = CWordFragments()) {
    CFeaturesSet names;
    names.Add(name);
    CWantedFeatures features(names);
    AddTextPlacementFeatures(table, pageWords, 20, features);
    return features.ToObjectFeatures().GetValues()->GetAsDouble(0);
}

// Two columns and three rows; the words are 20 high, and 10 apart inside the left cells.
Support::CTableMaker makeNamesWithValues(int secondLeft, int thirdLeft) {
    Support::CTableMaker maker({100, 100, 700, 250});
    const int lefts[] = {420, secondLeft, thirdLeft};
    for (int i = 0; i < 3; i++) {
        const int top = 115 + 50 * i;
        maker.AddText({110, top, 150, top + 20});
        maker.AddText({160, top, 220, top + 20});
        maker.AddText({230, top, 300, top + 20});
        maker.AddText({lefts[i], top, lefts[i] + 60 + 30 * i, top + 20});
    }
    return maker;
}

}

TEST(TableTextPlacement, ComparesWhiteBetweenCellsWithSpaces) {
    const Kst::CPtr<CTableStructure> table = makeNamesWithValues(420, 340).Make({320}, {150, 200});
    EXPECT_EQ(measure(*table, u"TextGapsCount"), 3);
    EXPECT_EQ(measure(*table, u"TextGapsPerLine"), 1);
    EXPECT_EQ(measure(*table, u"NarrowestTextGap"), 4);
    EXPECT_EQ(measure(*table, u"TextGapsLikeSpacesRatio"), 0);

    const Kst::CPtr<CTableStructure> cutText = makeNamesWithValues(420, 420).Make({225}, {150, 200});
    EXPECT_EQ(measure(*cutText, u"NarrowestTextGap"), 10. / 24) << "most spaces are as wide as the largest that counts";
    EXPECT_EQ(measure(*cutText, u"TextGapsLikeSpacesRatio"), 1);
}

TEST(TableTextPlacement, FindsWhereColumnsBegin) {
    const struct {
        int SecondLeft;
        int ThirdLeft;
        double Last;
    } cases[] = {{420, 420, 1}, {423, 420, 1}, {424, 420, 2. / 3}, {420, 500, 2. / 3}, {450, 500, 1. / 3}};
    for (const auto& [secondLeft, thirdLeft, last] : cases) {
        const Kst::CPtr<CTableStructure> table = makeNamesWithValues(secondLeft, thirdLeft).Make({320}, {150, 200});
        EXPECT_DOUBLE_EQ(measure(*table, u"LastColumnLeftAlignment"), last) << secondLeft << ' ' << thirdLeft;
        EXPECT_DOUBLE_EQ(measure(*table, u"LeftAlignment"), (1 + last) / 2) << secondLeft << ' ' << thirdLeft;
    }
    const Kst::CPtr<CTableStructure> rightAligned = makeNamesWithValues(390, 360).Make({320}, {150, 200});
    EXPECT_EQ(measure(*rightAligned, u"WorstColumnAlignment"), 1);
}

TEST(TableTextPlacement, MeasuresHowFarOtherTextIs) {
    const Kst::CPtr<CTableStructure> table = makeNamesWithValues(420, 420).Make({320}, {150, 200});
    CWordFragments words;
    for (const CSRect& rect : {CSRect(110, 115, 150, 135), CSRect(110, 35, 300, 55), CSRect(0, 90, 95, 110)})
        words.AddObject(Kst::CPtr<CWordFragment>(new CWordFragment(rect)).Ptr());
    EXPECT_EQ(measure(*table, u"TextAboveDistance", words), 3);
    EXPECT_EQ(measure(*table, u"TextBelowDistance", words), 20) << "nothing there";

    for (const CSRect& sign : {CSRect(152, 102, 158, 109), CSRect(152, 241, 158, 248)})
        words.AddObject(Kst::CPtr<CWordFragment>(new CWordFragment(sign)).Ptr());
    EXPECT_EQ(measure(*table, u"TextAboveDistance", words), 3) << "a small sign in the first row is no other text";
    EXPECT_EQ(measure(*table, u"TextBelowDistance", words), 20) << "nor is one in the last row";
}
