#include "Models/KeyValue/KeyValueTableStructuresGenerator.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

// A table from (0, 0) to (1000, 600) with the gap at 300 to 320 and lines 20 pixels high.
class KeyValueTableStructuresGenerator : public testing::Test {
protected:
    CKeyValueTableArea area;

    KeyValueTableStructuresGenerator() {
        area.Rect = CSRect(0, 0, 1000, 600);
        area.Lines = new CLineFragments;
        area.LineHeight = 20;
        area.KeyValueSplit = new CSplitPoint(true, CSRect(300, 0, 320, 600), SPK_WhiteGap);
    }
    void addLine(int left, int top, int width, int height) {
        const Kst::CPtr<CWordFragment> word = new CWordFragment(CSRect(left, top, left + width, top + height));
        word->SetQuality(CQuality::BestQuality);
        word->SetSecondQuality(CQuality::WorstQuality);
        area.Lines->AddObject(new CLineFragment(word.Ptr()));
    }
    void addKey(int top, int height = 20) { addLine(10, top, 200, height); }
    void addValue(int top) { addLine(400, top, 200, 20); }
    void addSplit(int top, int bottom, unsigned kind = SPK_WhiteGap) {
        area.HorzSplitPoints.Add(new CSplitPoint(false, CSRect(0, top, 1000, bottom), kind));
    }
    // The positions of the splits, for each structure.
    std::vector<std::vector<int>> generate() const {
        std::vector<std::vector<int>> result;
        for (const Kst::CPtr<CTableStructure>& structure :
            CKeyValueTableStructuresGenerator(page.Ptr(), area).Generate(true)) {
            result.emplace_back();
            for (const CTableSplitPoint* split : structure->GetGrid().GetHorzSplits())
                result.back().push_back(split->GetPosition());
        }
        return result;
    }

private:
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
};

using CSplits = std::vector<std::vector<int>>;

}

TEST_F(KeyValueTableStructuresGenerator, JoinsTheLinesOfAKey) {
    const struct {
        int Gap; // between the second and the third line
        int Height; // of the third line; more than 14 tenths of the others is another type
        bool HasValue; // the third line; the others have one
        bool AreJoined;
    } cases[] = {
        {18, 20, true, true}, // up to 7/8 of the line height and a pixel
        {19, 20, true, false},
        {18, 28, false, true},
        {18, 29, false, false},
        {18, 29, true, true}, // its value tells that it is a key
        {22, 20, false, true}, // without a value a line belongs to the one above, up to 12 tenths of that
        {23, 20, false, false},
    };
    for (const auto& test : cases) {
        area.Lines = new CLineFragments;
        area.HorzSplitPoints.DeleteAll();
        const int third = 140 + test.Gap;
        for (int top : {40, 120, 300}) {
            addKey(top);
            addValue(top);
        }
        addKey(third, test.Height);
        if (test.HasValue)
            addValue(third);
        addSplit(80, 100);
        addSplit(144, 148);
        addSplit(250, 270);
        EXPECT_EQ(generate(), test.AreJoined ? (CSplits{{90, 260}}) : (CSplits{{90, 146, 260}}))
            << test.Gap << ' ' << test.Height << ' ' << test.HasValue;
    }
}

TEST_F(KeyValueTableStructuresGenerator, PrefersRules) {
    for (int i = 0; i < 3; i++) {
        addKey(50 + 100 * i);
        addValue(50 + 100 * i);
    }
    addSplit(80, 90);
    addSplit(110, 114, SPK_BlackSeparator);
    addSplit(210, 214, SPK_BlackSeparator);
    addSplit(230, 240);
    EXPECT_EQ(generate(), (CSplits{{112, 212}}));
}

TEST_F(KeyValueTableStructuresGenerator, OffersAnotherDivisionWhenTheFirstKeyIsMissing) {
    addValue(40);
    addKey(100);
    addValue(100);
    addKey(200);
    addValue(200);
    addSplit(60, 100);
    addSplit(130, 160); // higher
    addSplit(180, 190);
    EXPECT_EQ(generate(), (CSplits{{80, 185}, {145}}));
}
