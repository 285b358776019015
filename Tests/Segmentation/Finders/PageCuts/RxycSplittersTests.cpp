#include "Finders/PageCuts/RxycGapsFinder.h"
#include "Finders/PageCuts/RxycSplitterByExplicitSeparators.h"
#include "Finders/PageCuts/RxycSplitterByObjects.h"
#include "Finders/PageCuts/RxycSplitterByRegionParts.h"
#include "Finders/PageCuts/RxycSplitterByWhiteSeparators.h"
#include "Segmentation/Finders/PageCuts/BlockMaker.h"
#include <gtest/gtest.h>
#include <LanguageKind.h>

using namespace Folian;

TEST(RxycSplitterByExplicitSeparators, NearPiecesOfALineAreOneCut) {
    const struct {
        int Gap; // text heights
        int PartsCount; // 0: no cut
    } cases[] = {{4, 2}, {6, 0}};
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        const Kst::CRect above = maker.AddColumn(100, 100, 1500, 4);
        const int y = above.Bottom + 10;
        maker.AddHorzRule(100, y, 700);
        maker.AddHorzRule(700 + 29 * test.Gap, y, 1500);
        maker.AddColumn(100, y + 15, 1500, 4);
        const Kst::CPtr<CRxycPage> page = Support::CreateRxycPage(maker);
        ASSERT_EQ(page->GetRootBlock().GetTextHeight(), 29);
        Kst::CArray<Kst::CPtr<CSplitPoint>> splitPoints;
        const bool isFound = CRxycSplitterByExplicitSeparators(page->GetRootBlock()).FindSplitPoints(splitPoints);
        EXPECT_EQ(isFound, test.PartsCount != 0) << test.Gap;
        if (isFound) {
            ASSERT_EQ(splitPoints.Size(), 1);
            EXPECT_EQ(splitPoints.First()->GetParts().Size(), test.PartsCount);
            EXPECT_EQ(splitPoints.First()->GetPosition(), y + 1);
        }
    }
}

TEST(RxycSplitterByExplicitSeparators, ColumnOfManyMarksStandsBetweenBlocks) {
    const struct {
        int MarksCount;
        bool IsAllowed;
        bool IsCut;
    } cases[] = {{100, true, true}, {100, false, false}, {99, true, false}};
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        maker.AddColumn(100, 100, 700, 18);
        for (int i = 0; i < test.MarksCount; i++)
            maker.AddBlackRect({740, 100 + 9 * i, 764, 105 + 9 * i});
        maker.AddColumn(800, 100, 1500, 18);
        const Kst::CPtr<CRxycPage> page = Support::CreateRxycPage(maker);
        CRxycSplitterByExplicitSeparators splitter(page->GetRootBlock());
        splitter.IsMarksColumnAllowed = test.IsAllowed;
        CRxycSplitResult result;
        EXPECT_EQ(splitter.Split(result), test.IsCut) << test.MarksCount;
        if (test.IsCut) {
            ASSERT_EQ(result.NewBlocks.Size(), 2);
            EXPECT_EQ(result.NewBlocks[0]->GetRect().Right, 740);
            EXPECT_EQ(result.NewBlocks[1]->GetRect().Left, 764);
        }
    }
}

TEST(RxycSplitterByWhiteSeparators, CutsBetweenColumns) {
    Support::CPageMaker maker;
    const Kst::CRect left = maker.AddColumn(100, 100, 760, 15);
    const Kst::CRect right = maker.AddColumn(840, 100, 1500, 15);
    const Kst::CPtr<CRxycPage> page = Support::CreateRxycPage(maker);
    CRxycSplitResult result;
    ASSERT_TRUE(CRxycSplitterByWhiteSeparators(page->GetRootBlock(), false).Split(result));
    ASSERT_EQ(result.SplitPoints.Size(), 1);
    EXPECT_GE(result.SplitPoints.First()->GetPosition(), left.Right);
    EXPECT_LE(result.SplitPoints.First()->GetPosition(), right.Left);
    EXPECT_EQ(result.NewBlocks.Size(), 2);
}

TEST(RxycSplitterByRegionParts, PiecesKeepTheBordersThatTheyReach) {
    Support::CBlockMaker maker({0, 0, 300, 100});
    CRxycSplitResult result;
    EXPECT_FALSE(CRxycSplitterByRegionParts(maker.Block).Split(result));
    const Kst::CPtr<CSplitPoint> border = new CSplitPoint(true, {0, 0, 1, 100}, SPK_WhiteGap);
    maker.Block.SetBoundary(RBS_Left, border.Ptr());
    maker.Block.SetRegionRects({{100, 0, 200, 100}, {0, 0, 20, 20}});
    ASSERT_TRUE(CRxycSplitterByRegionParts(maker.Block).Split(result));
    ASSERT_EQ(result.NewBlocks.Size(), 2);
    for (const CRxycBlock* block : result.NewBlocks) {
        const bool isLeft = block->GetRect().Left == 0;
        EXPECT_EQ(block->GetRect(), isLeft ? CSRect(0, 0, 100, 100) : CSRect(200, 0, 300, 100));
        EXPECT_EQ(block->GetRegion()->GetArea(), isLeft ? 9600 : 10000);
        EXPECT_EQ(block->GetBoundary(RBS_Left), isLeft ? border.Ptr() : nullptr);
    }
}

TEST(RxycSplitterByObjects, GapsAreJudgedByTheTextAroundThem) {
    // Columns of lines 30 high, 20 apart.
    const auto addColumn = [](Support::CBlockMaker& maker, int left, int right, int linesCount) {
        for (int i = 0; i < linesCount; i++) {
            for (int x = left; x < right; x += 110)
                maker.AddWord({x, 50 * i, x + 100, 50 * i + 30});
        }
    };
    const struct {
        const char* Name;
        int RightLinesCount;
        int Gap;
        bool IsCut;
    } cases[] = {
        {"columns", 20, 80, true},
        {"narrow", 20, 30, false},
        {"a note beside a column", 1, 87, false},
        {"a note four word gaps away", 1, 88, true},
    };
    for (const auto& test : cases) {
        Support::CBlockMaker maker({0, 0, 1600, 980});
        addColumn(maker, 0, 540, 20);
        addColumn(maker, 540 + test.Gap, 540 + test.Gap + 540, test.RightLinesCount);
        maker.Block.SetRect({0, 0, 1080 + test.Gap, 980});
        maker.Block.CalculateTextProperties();
        Kst::CArray<Kst::CPtr<CSplitPoint>> splitPoints;
        const bool isCut =
            CRxycSplitterByObjects(maker.Block, true, false, false, nullptr).FindSplitPoints(splitPoints);
        EXPECT_EQ(isCut, test.IsCut) << test.Name << " " << maker.Block.GetWordGap();
        if (isCut) {
            EXPECT_EQ(splitPoints.First()->GetRect(), CSRect(540, 0, 540 + test.Gap, 980)) << test.Name;
        }
    }
}

// Words stand 22 apart by the measures of the text, lines 20. Without a separator a gap needs five thirds of that, and
// between columns of two lines three times as much.
TEST(RxycGapsFinder, WidthOfGapsDecides) {
    const struct {
        bool AreColumns; // side by side, or one text below the other
        int LinesCount; // of each
        int Gap;
        bool IsFound;
    } cases[] = {{true, 2, 65, false}, {true, 2, 66, true}, {true, 4, 36, false}, {true, 4, 37, true},
        {true, 8, 36, false}, {true, 8, 37, true}, {false, 4, 32, false}, {false, 4, 33, true}, {false, 8, 32, false},
        {false, 8, 33, true}};
    for (const auto& test : cases) {
        Support::CBlockMaker maker({0, 0, 1600, 1600});
        const int textHeight = 50 * test.LinesCount - 20;
        const int x = test.AreColumns ? 540 + test.Gap : 0;
        const int y = test.AreColumns ? 0 : textHeight + test.Gap;
        for (int line = 0; line < test.LinesCount; line++) {
            for (int word = 0; word < 5; word++) {
                const CSRect rect(110 * word, 50 * line, 110 * word + 100, 50 * line + 30);
                maker.AddWord(rect);
                maker.AddWord({rect.Left + x, rect.Top + y, rect.Right + x, rect.Bottom + y});
            }
        }
        maker.Block.SetRect({0, 0, 540 + x, textHeight + y});
        maker.Block.CalculateTextProperties();
        Kst::CArray<CShortInterval> gaps[2];
        CRxycGapsFinder({maker.Block, true, false, false}).FindGaps(gaps[true], gaps[false]);
        ASSERT_EQ(gaps[test.AreColumns].Size(), test.IsFound) << test.LinesCount << ' ' << test.Gap;
        EXPECT_TRUE(gaps[!test.AreColumns].IsEmpty());
        if (test.IsFound) {
            EXPECT_EQ(gaps[test.AreColumns].First().Length(), test.Gap);
        }
    }
}

// Lines 30 high, whose direction is not known yet.
TEST(RxycGapsFinder, RowsOfIdeographsNeedMoreSpace) {
    const struct {
        int LanguageKind;
        int Gap;
        bool IsFound;
    } cases[] = {
        {LGK_Chinese, 22, false}, {LGK_Chinese, 23, true}, {LGK_European, 19, false}, {LGK_European, 20, true}};
    for (const auto& test : cases) {
        Support::CPageMaker page;
        page.Description.LanguageKind = test.LanguageKind;
        Support::CBlockMaker maker({0, 0, 540, 230 + test.Gap}, page);
        for (int line = 0; line < 6; line++) {
            const int top = 40 * line + (line < 3 ? 0 : test.Gap - 10);
            for (int x = 0; x < 540; x += 110)
                maker.AddWord({x, top, x + 100, top + 30});
        }
        maker.Block.CalculateTextProperties();
        CRxycGapRules rules{maker.Block, true, false, false};
        rules.HasCjkGapRules = true;
        Kst::CArray<CShortInterval> columns;
        Kst::CArray<CShortInterval> rows;
        CRxycGapsFinder(rules).FindGaps(columns, rows);
        ASSERT_EQ(rows.Size(), test.IsFound) << test.LanguageKind << ' ' << test.Gap;
        if (test.IsFound) {
            EXPECT_EQ(rows.First(), CShortInterval(110, 110 + test.Gap));
        }
    }
}

TEST(RxycSplitterByObjects, HeadlineNeedsNoWideGap) {
    const struct {
        int HeadlineHeight;
        bool IsCut;
    } cases[] = {{50, false}, {51, true}}; // the text is 30 high
    for (const auto& test : cases) {
        Support::CBlockMaker maker({0, 0, 1000, 1000});
        maker.AddWord({0, 0, 200, test.HeadlineHeight});
        maker.AddWord({220, 0, 420, test.HeadlineHeight});
        const int top = test.HeadlineHeight + 25;
        for (int i = 0; i < 10; i++) {
            for (int x = 0; x < 1000; x += 110)
                maker.AddWord({x, top + 50 * i, x + 100, top + 50 * i + 30});
        }
        maker.Block.SetRect({0, 0, 1090, top + 480});
        maker.Block.CalculateTextProperties();
        Kst::CArray<Kst::CPtr<CSplitPoint>> splitPoints;
        const bool isCut =
            CRxycSplitterByObjects(maker.Block, true, false, false, nullptr).FindSplitPoints(splitPoints);
        EXPECT_EQ(isCut, test.IsCut) << test.HeadlineHeight;
        if (isCut) {
            ASSERT_EQ(splitPoints.Size(), 1);
            EXPECT_EQ(splitPoints.First()->GetRect(), CSRect(0, test.HeadlineHeight, 1090, top));
        }
    }
}

TEST(RxycSplitterByObjects, MarginWithPictureIsCutOffNearTheText) {
    Support::CPageMaker maker;
    const Kst::CRect picture = maker.AddPicture({200, 100, 1000, 500}, false);
    const Kst::CRect text = maker.AddColumn(100, 700, 1500, 6);
    const Kst::CPtr<CRxycPage> page = Support::CreateRxycPage(maker);
    CRxycBlock& root = page->GetRootBlock();
    EXPECT_EQ(root.GetRect(), CSRect(100, 100, 1500, text.Bottom));
    Kst::CArray<Kst::CPtr<CSplitPoint>> splitPoints;
    ASSERT_TRUE(CRxycSplitterByObjects(root, true, false, false, nullptr).FindSplitPoints(splitPoints));
    ASSERT_EQ(splitPoints.Size(), 1);
    EXPECT_EQ(splitPoints.First()->GetRect(), CSRect(100, picture.Bottom, 1500, text.Top));
}
