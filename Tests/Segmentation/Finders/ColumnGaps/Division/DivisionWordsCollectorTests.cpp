/*
 * Runs the words collector on small made-up pages and counts what it found by kind. The helper
 * collect builds the page, runs the collector on a fixed region of it and keeps the page alive for
 * the pointers in the result. One test covers text, inverted zones and known objects; the other
 * covers which horizontal rules become separators, which are set aside as edge rules and which
 * vanish as underlines.
 */
#include "Finders/ColumnGaps/Division/DivisionWordsCollector.h"
#include "Support/PageMaker.h"

#include <gtest/gtest.h>
#include <PageObjectsSource.h>
#include <RegionTools.h>

namespace {

using namespace Folian;

struct CCollected {
    bool IsSuccess;
    CDivisionWords Words;

    int Count(TDivisionWordKind kind) const {
        int count = 0;
        for (const CDivisionWord* const word : Words.Words)
            count += word->GetKind() == kind;
        return count;
    }
};

CCollected collect(const Support::CPageMaker& maker, const Kst::CArray<Kst::CPtr<Image::IRegion>>& objects = {}) {
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    CCollected result;
    result.IsSuccess =
        CDivisionWordsCollector(*page, *CreateRegion(Kst::CRect(50, 50, 1550, 1150))).Collect(objects, result.Words);
    // Separators and fragments belong to the page.
    static Kst::CArray<Kst::CPtr<Scrivo::IPageObjects>> pages;
    // The array is static, so a result can still be read after this function has returned and its
    // local pointer to the page is gone.
    pages.Add(page);
    return result;
}

TEST(DivisionWordsCollector, TakesLinesAndWhatStandsBetween) {
    Support::CPageMaker maker;
    maker.AddColumn(100, 100, 700, 8);
    maker.AddColumn(800, 100, 1400, 8);
    maker.AddDarkArea({100, 600, 700, 800});
    maker.AddLine(150, 700, u"light words in the dark");
    const CCollected collected = collect(maker);
    EXPECT_TRUE(collected.IsSuccess);
    EXPECT_NEAR(collected.Words.TextHeight, maker.TextSize, 1);
    // Two columns of 8 lines. The light line in the dark area is not among the 16, as it counts as
    // the inverted zone.
    EXPECT_EQ(collected.Count(DWK_Text), 16);
    EXPECT_EQ(collected.Count(DWK_InvertedZone), 1);

    // What a known object covers is no text.
    const CCollected rest = collect(maker, {CreateRegion(Kst::CRect(780, 60, 1420, 1100))});
    // The object covers the right column from 780 to 1420, so the 8 lines of the left one remain.
    EXPECT_EQ(rest.Count(DWK_Text), 8);
    EXPECT_EQ(rest.Count(DWK_Object), 1);
    // A page without anything on it is reported as a failure.
    EXPECT_FALSE(collect(Support::CPageMaker()).IsSuccess);
}

TEST(DivisionWordsCollector, SortsRulesOut) {
    const auto countRules = [](const Support::CPageMaker& maker) {
        const CCollected collected = collect(maker);
        // Separators first, then edge rules: a rule has text on both sides in the first group and
        // on one side in the second.
        return std::pair(collected.Count(DWK_Separator), collected.Words.EdgeRules.Size());
    };
    Support::CPageMaker text;
    text.AddColumn(300, 300, 1300, 12);
    const auto countRulesAt = [&](int y, bool hasTextAtTop) {
        // A copy, so that the rules of one call are not there in the next.
        Support::CPageMaker maker = text;
        if (hasTextAtTop)
            maker.AddLine(300, 100, u"a line of text above");
        maker.AddHorzRule(300, y, 1300);
        return countRules(maker);
    };
    EXPECT_EQ(countRulesAt(950, false), std::pair(1, 0));
    EXPECT_EQ(countRulesAt(150, false), std::pair(0, 1)) << "nothing above";
    EXPECT_EQ(countRulesAt(150, true), std::pair(1, 0));
    EXPECT_EQ(countRulesAt(1100, false), std::pair(0, 1)) << "nothing below";

    const auto countRulesUnder = [&](int excess) {
        Support::CPageMaker maker = text;
        const Kst::CRect line = maker.AddLine(600, 950, u"typography");
        // The rule sticks out by the excess at both ends of the word. Up to about twice the text
        // size it is taken for an underline and is in neither group; 8 pixels more on each side
        // make it a separator.
        maker.AddHorzRule(line.Left - excess, line.Bottom - 3, line.Right + excess);
        return countRules(maker);
    };
    EXPECT_EQ(countRulesUnder(2 * text.TextSize - 4), std::pair(0, 0)) << "it underlines the word";
    EXPECT_EQ(countRulesUnder(2 * text.TextSize + 4), std::pair(1, 0));
}

}
