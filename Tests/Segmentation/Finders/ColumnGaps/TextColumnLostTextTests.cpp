/*
 * Scores the text that a division into columns would leave out. The first test hands single words
 * to CalculateLostWordsQuality, to see what size, origin and sureness cost. The second goes
 * through CalculateLostTextQuality, which looks for the lost words itself, given an area and the
 * region of the columns.
 */
#include "Finders/ColumnGaps/TextColumnQualityCalculator.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>
#include <WordFragment.h>

using namespace Folian;

namespace {

// Bits that can be combined; 0 makes a word with neither kind of info.
enum TOrigin { O_Scan = 1, O_Source = 2 };

Kst::CPtr<CWordFragment> makeWord(const CSRect& rect, int origins, int quality, int secondQuality = 0) {
    const Kst::CPtr<CWordFragment> word = new CWordFragment(rect);
    word->SetQuality(quality);
    word->SetSecondQuality(secondQuality);
    if ((origins & O_Scan) != 0)
        word->SetRasterInfo(new CRasterObjectInfo);
    if ((origins & O_Source) != 0)
        word->SetXObjectInfo(new CXObjectInfo);
    return word;
}

CQuality calculateLostText(const Support::CPageMaker& maker, const Kst::CRect& area, const Kst::CRect& column) {
    const CTextColumnQualityCalculator calculator(maker.Build().Ptr(), false);
    return calculator.CalculateLostTextQuality(*CreateRegion(area), *CreateRegion(column), 20, true);
}

}

TEST(TextColumnLostText, WordsCostByTheirSizeAndSureness) {
    struct CCase {
        CSRect Rect;
        int Origins;
        int Quality;
        int SecondQuality;
        int Result;
        // The result on the page built with InfoKind 2. It differs only for the word without any
        // origin, which costs 103 on the first page and 512 on this one.
        int DigitalResult;
    };
    // The surer a lost word is, the more it costs: 247 at quality 1024, but 166 at 512.
    const CCase cases[] = {
        {{0, 0, 100, 32}, O_Scan, 1024, 0, 777, 777},
        {{0, 0, 100, 32}, O_Scan, 512, 0, 858, 858},
        {{0, 0, 300, 80}, O_Scan, 1024, 0, 512, 512},
        {{0, 0, 100, 8}, O_Scan, 1024, 0, 1024, 1024}, // a speck
        {{500, 0, 600, 32}, O_Scan, 1024, 0, 1024, 1024}, // elsewhere
        {{0, 0, 100, 32}, 0, 1024, 0, 921, 512},
        {{0, 0, 100, 32}, O_Source, 1024, 1024, 960, 960},
        {{0, 0, 100, 32}, O_Source | O_Scan, 1024, 0, 227, 227},
        {{0, 0, 10, 10}, O_Source | O_Scan, 1024, 0, 682, 682},
    };
    Support::CPageMaker maker(200, 200);
    const auto scan = maker.Build();
    // Changed only after the first page is built, so the two pages differ in nothing else.
    maker.Options.InfoKind = 2;
    const auto digitalPage = maker.Build();
    const auto area = CreateRegion({0, 0, 400, 100});
    // Taken by reference, so that &i - cases is the index of the case in a failure message.
    for (const CCase& i : cases) {
        const auto word = makeWord(i.Rect, i.Origins, i.Quality, i.SecondQuality);
        EXPECT_EQ(
            CTextColumnQualityCalculator(scan.Ptr(), false).CalculateLostWordsQuality(*area, {word}, 32), i.Result)
            << &i - cases;
        EXPECT_EQ(CTextColumnQualityCalculator(digitalPage.Ptr(), false).CalculateLostWordsQuality(*area, {word}, 32),
            i.DigitalResult)
            << &i - cases;
    }
}

TEST(TextColumnLostText, OnlyWordsOfTheAreaOutsideTheColumnsAreLost) {
    Support::CPageMaker maker;
    const Kst::CRect column = maker.AddColumn(100, 100, 700, 8);
    const Kst::CRect lostWord = maker.AddLine(900, 200, u"Forgotten");
    // Nothing is lost in two ways: here the area ends with the column and leaves the far word out,
    // and in the next check the columns cover the whole area.
    EXPECT_EQ(calculateLostText(maker, column, column), CQuality::BestQuality);
    EXPECT_EQ(calculateLostText(maker, {0, 0, 1600, 1200}, {0, 0, 1600, 1200}), CQuality::BestQuality);
    const CQuality quality = calculateLostText(maker, {0, 0, 1600, 1200}, column);
    EXPECT_LT(quality, 1000);
    // The same word is lost, but the area holds no kept text to weigh against it, so the quality
    // is lower.
    EXPECT_LT(calculateLostText(maker, lostWord, {}), quality); // little beside the text of the column
}
