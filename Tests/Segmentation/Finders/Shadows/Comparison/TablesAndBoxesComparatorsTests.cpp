#include "Segmentation/Finders/Shadows/Comparison/ShadowPair.h"

#include <functional>

using namespace Folian;

namespace {

const CSRect WholePage(0, 0, 1000, 1400);
const CSRect Table(100, 200, 700, 800);

// A table with rules of its whole width and three lines of text. The second document cuts off its left side.
class CTablePair : public Support::CShadowPair {
public:
    CTablePair(int rulesCount, int cutWidth) : CShadowPair(WholePage, {Table.Left + cutWidth, 0, 1000, 1400}) {
        for (int i = 0; i < rulesCount; i++)
            AddSeparator({Table.Left, Table.Top + 40 * i, Table.Right, Table.Top + 40 * i + 3});
        for (int i = 0; i < 3; i++)
            AddLine({200, 210 + 40 * i, 400, 230 + 40 * i});
        ContextObjects.TableHypotheses.Add({Table, THK_InnerCrossing, 7});
        ContextObjects.TableQualities.Set(7, 1024);
    }
};

void addFrame(Support::CShadowPair& pair, const CSRect& rect, bool hasBottom) {
    const auto createSide = [&](const CSRect& line) {
        CSeparatorsBoxSide side;
        side.Separators.Add(pair.AddSeparator(line));
        side.RecalculateRect();
        return side;
    };
    CSeparatorsBox box;
    box.Rect = rect;
    box.SetSides(createSide({rect.Left, rect.Top, rect.Left + 2, rect.Bottom}),
        createSide({rect.Left, rect.Top, rect.Right, rect.Top + 2}),
        createSide({rect.Right - 2, rect.Top, rect.Right, rect.Bottom}),
        hasBottom ? createSide({rect.Left, rect.Bottom - 2, rect.Right, rect.Bottom}) : CSeparatorsBoxSide());
    pair.ContextObjects.SeparatorsBoxes.Add(box);
}

}

TEST(TablesComparator, PrefersTheHypothesisThatKeepsTheRules) {
    const struct {
        int RulesCount;
        int CutWidth;
        int Score;
    } cases[] = {
        {10, 10, 0},
        {10, 15, 50},
        {10, 20, 100}, // 5 to 10 text heights of rules
        {7, 25, 0},
        {7, 50, 100},
        {7, 37, 48}, // 4/7 of 259
        {3, 500, 0}, // too few rules for a table
        {15, 10, 50},
    };
    for (const auto& [rulesCount, cutWidth, score] : cases)
        EXPECT_EQ(CTablePair(rulesCount, cutWidth).Compare(CompareByTables), score) << rulesCount << " " << cutWidth;
}

TEST(TablesComparator, DoubtsWhatIsNoTable) {
    const struct {
        const char* Name;
        std::function<void(CTablePair&)> Change;
        int Score;
    } cases[] = {
        {"nothing", [](CTablePair&) {}, 100},
        {"quality", [](CTablePair& pair) { pair.ContextObjects.TableQualities.Set(7, 768); }, 50},
        {"unknown quality", [](CTablePair& pair) { pair.ContextObjects.TableQualities.Set(7, {}); }, 0},
        {"other kind", [](CTablePair& pair) { pair.ContextObjects.TableHypotheses[0].Kind = THK_RuleStack; }, 0},
        {"a tenth is unread",
            [](CTablePair& pair) {
                pair.AddWord({400, 400, 600, 580}, 0);
            },
            33},
        {"rules outside",
            [](CTablePair& pair) {
                pair.AddSeparator({690, 780, 810, 783});
            },
            80},
        {"cutting line",
            [](CTablePair& pair) {
                pair.AddLine({500, 700, 800, 720}, 768);
            },
            0},
        {"line that reaches a little over",
            [](CTablePair& pair) {
                pair.AddLine({500, 700, 760, 720});
            },
            100},
        {"cut inverted zone",
            [](CTablePair& pair) {
                pair.AddInvertedZone({600, 600, 800, 700}, 256);
            },
            50},
        {"noise",
            [](CTablePair& pair) {
                pair.ContextObjects.NoiseInvertedZones.Add(pair.AddInvertedZone({600, 600, 800, 700}));
            },
            100},
    };
    for (const auto& [name, change, score] : cases) {
        CTablePair pair(10, 20); // 200 pixels of rules are lost
        change(pair);
        EXPECT_EQ(pair.Compare(CompareByTables), score) << name;
    }
}

TEST(TextBoxesComparator, SpeaksForTheHypothesisThatCutsTheFrame) {
    const struct {
        bool HasBottom;
        int LostSide; // of the second document
        int Score;
    } cases[] = {
        {true, 100, 0}, {true, 700, -100}, {true, 300, -43}, // 900 pixels of the frame are lost
        {false, 300, -13}, // half of 700
    };
    for (const auto& [hasBottom, lostSide, score] : cases) {
        Support::CShadowPair pair(WholePage, {lostSide, 0, 1000, 1400});
        addFrame(pair, {100, 200, 700, 700}, hasBottom);
        for (int i = 0; i < 3; i++)
            pair.AddLine({300, 210 + 40 * i, 500, 230 + 40 * i});
        EXPECT_EQ(pair.Compare(CompareByTextBoxes), score) << lostSide;
    }
}
