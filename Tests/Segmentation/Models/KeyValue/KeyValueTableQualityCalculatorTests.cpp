/*
 * Rates how well a table structure fits a list of keys with values, on drawn pages whose exact
 * score can be worked out by hand. The fixture turns a drawn table and its row positions into a
 * quality. The tests then take away values, put a rule through a value cell or shift the lines of
 * a key, and compare with 1024, the full score.
 */
#include "Models/KeyValue/KeyValueTableQualityCalculator.h"
#include "Support/PageMaker.h"
#include "Support/TableMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

// Tables of keys from x = 100 on and values from 600 on, with the gap at 400 to 420 and text 20 pixels high.
class KeyValueTableQualityCalculator : public testing::Test {
protected:
    Support::CPageMaker pageMaker;
    const CSRect tableRect = {90, 100, 1000, 800};

    // The page is built anew in each call, so rules added to pageMaker between two calls count in
    // the second one.
    CQuality rate(const Support::CTableMaker& maker, const std::vector<int>& rows) const {
        const Kst::CPtr<Scrivo::IPageObjects> page = pageMaker.Build();
        const Kst::CPtr<CTableStructure> table = maker.Make({410}, rows);
        table->SetQuality(CQuality::BestQuality);
        return CKeyValueTableQualityCalculator(
            page.Ptr(), CreateRegion(Kst::CRect(0, 0, 1600, 1200)).Ptr(), {}, CSRect(400, 100, 420, 800), 20, lines)
            .CalculateQuality({table});
    }

private:
    const CLineFragments lines;
};

}

TEST_F(KeyValueTableQualityCalculator, MissingValues) {
    for (int count = 0; count <= 5; count++) {
        Support::CTableMaker maker(tableRect);
        for (int i = 0; i < 7; i++) {
            maker.AddText(CSRect(100, 110 + 100 * i, 300, 130 + 100 * i));
            if (i >= count)
                maker.AddText(CSRect(600, 110 + 100 * i, 900, 130 + 100 * i));
        }
        // The first rows lose their values. One missing of seven gives 4 * 1024 / 5 = 819, and
        // five missing already give 0 although two values remain.
        EXPECT_EQ(rate(maker, {200, 300, 400, 500, 600, 700}), (5 - count) * 1024 / 5) << count;
    }
}

TEST_F(KeyValueTableQualityCalculator, RulesThatCutValues) {
    Support::CTableMaker maker(tableRect);
    for (int i = 0; i < 2; i++) {
        maker.AddText(CSRect(100, 110 + 300 * i, 300, 130 + 300 * i));
        maker.AddText(CSRect(600, 110 + 300 * i, 900, 130 + 300 * i));
    }
    EXPECT_EQ(rate(maker, {400}), 1024);
    // At x = 950 the rule is right of the text, which ends at 900, but inside the value cell from
    // 410 to 1000. The score falls to two thirds of 1024, rounded down.
    pageMaker.AddVertRule(950, 120, 380); // in one of the two values
    EXPECT_EQ(rate(maker, {400}), 682);
}

TEST_F(KeyValueTableQualityCalculator, LinesOfAKeyHaveAnEdgeInCommon) {
    const auto rateKey = [&](int left, int right) {
        Support::CTableMaker maker(tableRect);
        maker.AddText(CSRect(100, 110, 300, 130));
        maker.AddText(CSRect(left, 140, right, 160));
        return CKeyValueTableQualityCalculator::CalculateKeyCellsAlignmentQuality(*maker.Make({410}, {400}));
    };
    // One common edge, left or right, is enough for the full score.
    EXPECT_EQ(rateKey(100, 200), 1024);
    EXPECT_EQ(rateKey(160, 300), 1024);
    // The second line starts 60 pixels after 100 and ends 60 before 300. Of 6 * 20 = 120 that is
    // half, so 512 of 1024 remain.
    EXPECT_EQ(rateKey(160, 240), 512); // 60 pixels at either side, of six text heights
}
