#include "Finders/Tables/Structures/TableColumnsSearch.h"
#include "Finders/Tables/Structures/TableWhiteRectColumns.h"
#include "Finders/Tables/VertTableSplitPointsExtractor.h"
#include "Support/PageMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>

using namespace Folian;

namespace {

constexpr int LineHeight = 30;

struct CCut {
    int Position;
    unsigned Kinds;
    int Quality;
};

std::vector<CCut> findCuts(const Support::CPageMaker& maker, const CSRect& rect, bool onlyExplicit = false) {
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    IExtractedObjects* const objects = page->GetExtractedObjects();
    const Kst::CPtr<CLineFragments> lines = new CLineFragments;
    for (CWordFragment* word : objects->GetWordFragments())
        lines->AddObject(new CLineFragment(word));
    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariants(*objects, rect, true, true, true, true, true, separators);
    CVertTableSplitPointsExtractor extractor(rect, page.Ptr(), lines.Ptr(), separators, LineHeight, 20, {});
    extractor.OnlyExplicitSplitPoints = onlyExplicit;
    CSplitPoints splitPoints;
    extractor.Extract(splitPoints);
    std::vector<CCut> cuts;
    for (const Kst::CPtr<CSplitPoint>& splitPoint : splitPoints)
        cuts.push_back({splitPoint->GetPosition(), splitPoint->GetPartKinds(), splitPoint->GetQuality().GetValue()});
    return cuts;
}

// Three columns of six words.
Support::CPageMaker makeColumns() {
    Support::CPageMaker maker;
    for (int row = 0; row < 6; row++) {
        maker.AddLine(120, 150 + 50 * row, u"seven");
        maker.AddLine(400, 150 + 50 * row, u"seven");
        maker.AddLine(700, 150 + 50 * row, u"seven");
    }
    return maker;
}

constexpr CSRect Table(100, 100, 900, 430);

}

TEST(VertTableSplitPointsExtractor, FindsTheWhiteBetweenColumns) {
    const std::vector<CCut> cuts = findCuts(makeColumns(), Table);
    ASSERT_EQ(cuts.size(), 2u);
    for (const CCut& cut : cuts) {
        EXPECT_EQ(cut.Kinds, SPK_WhiteGap);
        EXPECT_GT(cut.Quality, 900);
    }
    EXPECT_NEAR(cuts[0].Position, 320, 40);
    EXPECT_NEAR(cuts[1].Position, 620, 40);
    EXPECT_TRUE(findCuts(makeColumns(), Table, true).empty());
}

// One name reaches nearly to the next column.
TEST(VertTableSplitPointsExtractor, CutsBetweenTheWords) {
    Support::CPageMaker maker = makeColumns();
    maker.AddLine(120, 450, u"seven");
    maker.AddLine(400, 450, u"seven");
    maker.AddLine(700, 450, u"seven");
    maker.Description.Words[maker.Description.Words.size() - 3].Rect.Right = 390;
    const std::vector<CCut> cuts = findCuts(maker, {100, 100, 900, 480});
    ASSERT_EQ(cuts.size(), 2u);
    EXPECT_NEAR(cuts[0].Position, 395, 5);
}

// One title across the table does not close the gaps, but makes them worse.
TEST(VertTableSplitPointsExtractor, LooksPastALineAcross) {
    Support::CPageMaker maker = makeColumns();
    maker.AddLine(120, 460, u"seven seven seven seven seven seven seven");
    const std::vector<CCut> cuts = findCuts(maker, {100, 100, 900, 480});
    ASSERT_EQ(cuts.size(), 2u);
    EXPECT_LT(cuts[0].Quality, 900);
    EXPECT_GT(cuts[0].Quality, 400);
}

// Two rows say little about a narrow gap, a white separator beside most of their height says enough. It ends with the last
// name, but the text goes on.
TEST(VertTableSplitPointsExtractor, TrustsWhiteSeparatorsInNarrowGaps) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
    const auto countCuts = [&page](int separatorHeight, int secondNameRight) {
        const Kst::CPtr<CLineFragments> lines = new CLineFragments;
        for (const CSRect& rect : {CSRect(100, 100, 200, 120), CSRect(226, 100, 500, 120),
                 CSRect(100, 160, secondNameRight, 180), CSRect(226, 160, 500, 180)}) {
            const Kst::CPtr<CWordFragment> word = new CWordFragment(rect);
            word->SetQuality(CQuality::BestQuality);
            if (!rect.IsEmpty())
                lines->AddObject(new CLineFragment(word.Ptr()));
        }
        const Kst::CPtr<CWhiteSeparator> gap =
            new CWhiteSeparator(CSRect(200, 100, 226, 100 + separatorHeight), true, CQuality::BestQuality);
        CVertTableSplitPointsExtractor extractor(
            {100, 100, 500, 180}, page.Ptr(), lines.Ptr(), {gap.Ptr()}, LineHeight, 20, {});
        CSplitPoints splitPoints;
        extractor.Extract(splitPoints);
        return splitPoints.Size();
    };
    EXPECT_EQ(countCuts(59, 200), 0);
    EXPECT_EQ(countCuts(60, 200), 1);
    EXPECT_EQ(countCuts(30, 100), 1);
    EXPECT_EQ(countCuts(29, 100), 0);
}

// In line heights of 30: rules up to two of them are doubted, and count for less when shorter.
TEST(VertTableSplitPointsExtractor, TrustsRulesByTheirLengths) {
    const struct {
        int Length, Quality;
        int CutQuality; // 0: no cut
    } cases[] = {{280, 900, 900}, {61, 900, 900}, {60, 900, 450}, {45, 900, 225}, {60, 513, 256}, {60, 512, 0}};
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
    const Kst::CPtr<CLineFragments> lines = new CLineFragments;
    for (const auto& test : cases) {
        const Kst::CPtr<CBlackSeparator> rule =
            new CBlackSeparator({400, 100, 404, 100 + test.Length}, true, test.Quality);
        CVertTableSplitPointsExtractor extractor(
            {100, 100, 700, 400}, page.Ptr(), lines.Ptr(), {rule.Ptr()}, LineHeight, 20, {});
        extractor.OnlyExplicitSplitPoints = true;
        CSplitPoints splitPoints;
        extractor.Extract(splitPoints);
        ASSERT_EQ(splitPoints.Size(), test.CutQuality == 0 ? 0 : 1) << test.Length;
        for (const Kst::CPtr<CSplitPoint>& splitPoint : splitPoints)
            EXPECT_EQ(splitPoint->GetQuality(), test.CutQuality) << test.Length;
    }
}

TEST(TableColumnsSearch, MergesCutsThatTouch) {
    const auto makeCuts = [](int left, int right, int top, int quality) {
        CSplitPoints splitPoints = {new CSplitPoint(true, {10, 0, 12, 50}, SPK_BlackSeparator),
            new CSplitPoint(true, {left, top, right, 100}, SPK_BlackSeparator)};
        splitPoints[0]->SetQuality(900);
        splitPoints[1]->SetQuality(quality);
        return splitPoints;
    };
    const struct {
        int Left, Right, Top, Quality, Distance;
        bool MustShareRows;
        int Count;
    } cases[] = {{12, 14, 0, 900, 0, false, 1}, {13, 15, 0, 900, 0, false, 2}, {13, 15, 0, 900, 4, false, 1},
        {14, 16, 0, 900, 4, false, 2}, {13, 15, 49, 900, 4, true, 1}, {13, 15, 50, 900, 4, true, 2},
        {13, 15, 0, 922, 4, false, 2}};
    for (const auto& test : cases) {
        CSplitPoints splitPoints = makeCuts(test.Left, test.Right, test.Top, test.Quality);
        MergeTableColumnCuts(splitPoints, test.Distance, test.MustShareRows, 921);
        EXPECT_EQ(splitPoints.Size(), test.Count) << test.Left << ' ' << test.Top << ' ' << test.Quality;
    }
}

// Words at both sides of a gap of the given width, in so many rows.
TEST(TableWhiteRectColumns, NeedThreeGapsInOneColumn) {
    const auto countCuts = [](int rowsCount, int width, int shift) {
        const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
        CLineFragments lines;
        for (int row = 0; row < rowsCount; row++) {
            const int left = 200 + shift * row;
            for (const CSRect& rect :
                {CSRect(100, 50 * row, left, 50 * row + 30), CSRect(left + width, 50 * row, 500, 50 * row + 30)}) {
                const Kst::CPtr<CWordFragment> word = new CWordFragment(rect);
                word->SetQuality(CQuality::BestQuality);
                word->SetSecondQuality(CQuality::WorstQuality);
                lines.AddObject(new CLineFragment(word.Ptr()));
            }
        }
        const CSRect rect(100, 0, 500, 50 * rowsCount);
        CSplitPoints splitPoints;
        FindWhiteRectColumns(
            {rect, *page->GetExtractedObjects(), lines, {}, {}, LineHeight, 20, false, false, false, true},
            splitPoints);
        return splitPoints.Size();
    };
    EXPECT_EQ(countCuts(3, 40, 0), 1);
    EXPECT_EQ(countCuts(2, 40, 0), 0);
    EXPECT_EQ(countCuts(3, 39, 0), 0); // narrower than four thirds of a line
    EXPECT_EQ(countCuts(3, 40, 3), 1);
    EXPECT_EQ(countCuts(3, 40, 15), 0); // not one below the other
}
