#include "Models/Columns/MultyColumnDocumentModelGenerator.h"

#include "Models/Columns/MultyColumn/BoundedColumns.h"
#include "Models/Columns/MultyColumnDocumentModelInstance.h"
#include "MultyColumn/TestArea.h"
#include <algorithm>
#include <functional>
#include <gtest/gtest.h>

using namespace Folian;

namespace {

using CRects = std::vector<Kst::CRect>;

// The texts in the order in which they are read.
std::vector<int> readTexts(const CDocumentModelInstance& instance, const CRects& texts) {
    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    instance.GetFoundLayout().GetLeafBlocks(blocks);
    std::vector<int> order;
    for (const Kst::CPtr<const CFoundBlock>& block : blocks) {
        for (int i = 0; i < static_cast<int>(texts.size()); i++) {
            if (block->GetRegion()->IntersectsRect(texts[i]) && (order.empty() || order.back() != i))
                order.push_back(i);
        }
    }
    return order;
}

}

// The gap between the columns goes on in a space between two words of the heading, or just beside one.
TEST(MultyColumnModel, KeepsAHeadingOverTheColumnsWhole) {
    for (int left = 100; left <= 200; left += 10) {
        Support::CPageMaker maker;
        maker.AddColumn(100, 100, 780, 8);
        maker.AddColumn(820, 100, 1500, 8);
        maker.TextSize = 40;
        const Kst::CRect heading = maker.AddLine(left, 580, u"Every morning the farmer closes");
        maker.TextSize = 20;
        maker.AddColumn(100, 630, 780, 9);
        maker.AddColumn(820, 630, 1500, 9);
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        const Kst::CPtr<CMultyColumnDocumentModelGenerator> generator = new CMultyColumnDocumentModelGenerator;
        generator->EnsurePrepared(Support::MakeContextWithPageCuts(page.Ptr()));
        while (const Kst::CPtr<CDocumentModelInstance> instance = generator->GetNextInstance(CQuality::WorstQuality)) {
            Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
            instance->GetFoundLayout().GetLeafBlocks(blocks);
            EXPECT_TRUE(std::ranges::any_of(blocks, [&heading](const auto& block) {
                return block->GetRegion()->ContainsRect(heading);
            })) << left;
        }
    }
}

TEST(MultyColumnModel, ReadsColumnByColumn) {
    const struct {
        const char* Name;
        std::function<CRects(Support::CPageMaker&)> Draw;
    } cases[] = {
        {"two columns",
            [](auto& maker) {
                return CRects{maker.AddColumn(100, 100, 780, 20), maker.AddColumn(820, 100, 1500, 20)};
            }},
        {"three columns under a headline",
            [](auto& maker) {
                CRects texts;
                maker.TextSize = 40;
                texts.push_back(maker.AddLine(100, 160, u"Every morning the farmer closes the market"));
                maker.TextSize = 20;
                for (int i = 0; i < 3; i++)
                    texts.push_back(maker.AddColumn(100 + 480 * i, 250, 540 + 480 * i, 17));
                return texts;
            }},
        {"a text above and one below",
            [](auto& maker) {
                return CRects{maker.AddColumn(100, 60, 1500, 4), maker.AddColumn(100, 320, 780, 12),
                    maker.AddColumn(820, 320, 1500, 12), maker.AddColumn(100, 980, 1500, 3)};
            }},
        {"columns of somewhat unequal width",
            [](auto& maker) {
                return CRects{maker.AddColumn(100, 100, 820, 20), maker.AddColumn(860, 100, 1500, 20)};
            }},
        {"a rule between the columns",
            [](auto& maker) {
                const Kst::CRect left = maker.AddColumn(100, 100, 780, 20);
                maker.AddVertRule(800, 100, 1090);
                return CRects{left, maker.AddColumn(820, 100, 1500, 20)};
            }},
        {"a line that runs into the gap",
            [](auto& maker) {
                Kst::CRect left = maker.AddColumn(100, 100, 780, 10);
                left.UnionRect(maker.AddColumn(100, 600, 806, 1));
                left.UnionRect(maker.AddColumn(100, 650, 780, 10));
                return CRects{left, maker.AddColumn(820, 100, 1500, 21)};
            }},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        const CRects texts = test.Draw(maker);
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        const Kst::CPtr<CMultyColumnDocumentModelGenerator> generator = new CMultyColumnDocumentModelGenerator;
        generator->EnsurePrepared(Support::MakeContextWithPageCuts(page.Ptr()));
        const Kst::CPtr<CDocumentModelInstance> instance = generator->GetNextInstance(CQuality::WorstQuality);
        ASSERT_NE(instance, nullptr) << test.Name;
        std::vector<int> expected;
        for (int i = 0; i < static_cast<int>(texts.size()); i++)
            expected.push_back(i);
        EXPECT_EQ(readTexts(*instance, texts), expected) << test.Name;
        EXPECT_GE(instance->GetQuality(), 716) << test.Name;
    }
}

TEST(MultyColumnModel, FindsTheSameColumnsInEachWay) {
    Support::CPageMaker maker;
    maker.TextSize = 40;
    CRects texts{maker.AddLine(100, 160, u"Every morning the farmer closes the market")};
    maker.TextSize = 20;
    texts.push_back(maker.AddColumn(100, 250, 780, 17));
    texts.push_back(maker.AddColumn(820, 250, 1500, 17));
    Support::CTestArea page(maker);
    using TRead = Kst::CPtr<CMultyColumnDocumentModelInstance> (*)(CColumnsSearch&);
    constexpr TRead Ways[] = {[](CColumnsSearch& search) { return ReadEvenColumns(search, 2); }, ReadTracedColumns,
        [](CColumnsSearch& search) { return CBoundedColumnsReader(search).Read(2); }};
    for (const TRead& read : Ways) {
        CColumnsSearch search(page.Context);
        ASSERT_TRUE(search.Area.Prepare());
        const Kst::CPtr<CMultyColumnDocumentModelInstance> instance = read(search);
        ASSERT_NE(instance, nullptr) << &read - Ways;
        EXPECT_EQ(readTexts(*instance, texts), (std::vector<int>{0, 1, 2})) << &read - Ways;
        EXPECT_NE(instance->GetUpperPart(), nullptr);
        EXPECT_GE(instance->GetRawQuality(), 716);
        // What was read once is not traced again.
        if (read == Ways[0]) {
            EXPECT_EQ(ReadTracedColumns(search), nullptr);
        }
    }
}

TEST(MultyColumnModel, ReadsEvenColumnsOnlyWhereNothingRunsAcross) {
    // Two columns of eight lines, room for three, and eight more.
    const auto isRead = [](const std::function<void(Support::CPageMaker&)>& draw) {
        Support::CPageMaker maker;
        Support::AddEvenColumns(maker, 2, 100, 8);
        Support::AddEvenColumns(maker, 2, 740, 8);
        draw(maker);
        Support::CTestArea page(maker);
        CColumnsSearch search(page.Context);
        EXPECT_TRUE(search.Area.Prepare());
        return ReadEvenColumns(search, 2) != nullptr;
    };
    // Text without any other beside it ends the columns, a picture does not.
    EXPECT_TRUE(isRead([](auto& maker) { maker.AddPicture({300, 520, 1300, 710}); }));
    EXPECT_FALSE(isRead([](auto& maker) { maker.AddColumn(300, 560, 1300, 3); }));
    // The rules of a frame lie within a column, which begins at 100.
    for (const int left : {90, 80}) {
        EXPECT_EQ(isRead([left](auto& maker) {
            Support::AddEvenColumns(maker, 2, 500, 4);
            maker.AddHorzRule(left, 282, 780);
            maker.AddHorzRule(left, 882, 780);
        }),
            left == 90);
    }
}

// The gap between short columns must be as wide as a kernel is high; long ones are surely columns.
TEST(MultyColumnModel, DoubtsNarrowGapsBetweenShortColumns) {
    const auto rate = [](int gap, int linesCount) {
        Support::CPageMaker maker;
        maker.AddColumn(100, 100, 800 - gap / 2, linesCount);
        maker.AddColumn(800 + gap / 2, 100, 1500, linesCount);
        Support::CTestArea page(maker);
        CColumnsSearch search(page.Context);
        EXPECT_TRUE(search.Area.Prepare());
        const auto instance = CBoundedColumnsReader(search).Read(2);
        return instance == nullptr ? -1 : instance->GetRawQuality().GetValue();
    };
    for (const auto& [gap, quality] : {std::pair(12, 777), {16, 860}, {20, 902}})
        EXPECT_EQ(rate(gap, 12), quality) << gap;
    EXPECT_EQ(rate(12, 16), rate(40, 16));
}
