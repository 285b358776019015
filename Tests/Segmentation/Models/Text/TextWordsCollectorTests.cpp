/*
 * Checks which word boxes the collector returns for small made-up pages, and in which order. A
 * test lists words with their boxes and confidences, and collect() builds a page from them, limits
 * a context to areaRect and returns the boxes that were taken. It reads areaRect, rules and the
 * maker's options on each call, so a test changes them before calling it.
 */
#include "Models/Text/TextWordsCollector.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include "Session/AnalysisCaches.h"
#include <gtest/gtest.h>
#include <vector>
#include <WordFragment.h>

using namespace Folian;

namespace {

struct CTestWord {
    Kst::CRect Rect;
    int Confidence;
    bool IsVertical = false;
};

class TextWordsCollector : public testing::Test {
protected:
    // Declared first, so the scope opens before the other members are made and closes after they
    // are gone.
    const CAnalysisCachesScope caches;
    Support::CPageMaker maker;
    CTextWordsRules rules = {768, 819, false};
    Kst::CRect areaRect = {0, 0, 1600, 1200};

    std::vector<Kst::CRect> collect(const std::vector<CTestWord>& words, unsigned flags) {
        // The maker lives as long as the fixture, so without this a second call in the same test
        // would also see the words of the first.
        maker.Description.Words.clear();
        for (const CTestWord& word : words)
            maker.Description.Words.push_back({word.Rect, u"word", word.Confidence, 0, word.IsVertical});
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        CDocumentModelContext context = Support::MakeContext(page.Ptr(), 0, flags);
        context.SetAnalysedArea(CreateRegion(areaRect).Ptr());
        const CTextOnlyArea area(context, 6);
        // Starts as true, so that the check below proves that Collect itself has cleared it.
        bool areDetected = true;
        std::vector<Kst::CRect> rects;
        for (const Kst::CPtr<CWordFragment>& word : CTextWordsCollector(context, area).Collect(rules, areDetected))
            rects.push_back(word->GetRect());
        EXPECT_FALSE(areDetected);
        return rects;
    }
};

using CRects = std::vector<Kst::CRect>;

}

// The area starts at 100. A word with 80 of its 99 points inside is taken in thorough mode, while
// one with 80 of 100 is dropped in both modes.
TEST_F(TextWordsCollector, WordsOnTheBorder) {
    areaRect = {100, 0, 1000, 1200};
    const CTestWord inside = {{100, 100, 200, 130}, 95};
    const CTestWord mostlyInside = {{81, 200, 180, 230}, 95}; // 80 of 99
    const CTestWord lessInside = {{80, 300, 180, 330}, 95};
    EXPECT_EQ(collect({inside, mostlyInside, lessInside}, 0), CRects({inside.Rect}));
    EXPECT_EQ(collect({inside, mostlyInside, lessInside}, AF_ThoroughMode), CRects({inside.Rect, mostlyInside.Rect}));
}

TEST_F(TextWordsCollector, EveryWordComesOnce) {
    // The boxes of two badly read words overlap each other and a good one.
    const CRects rects = {{100, 100, 200, 130}, {190, 100, 300, 130}, {290, 100, 400, 130}};
    const std::vector<CTestWord> words = {{rects[0], 95}, {rects[1], 50}, {rects[2], 50}};
    EXPECT_EQ(collect(words, 0), rects);
    EXPECT_EQ(collect(words, AF_ThoroughMode), rects);
}

// The count tells whether the vertical word was taken besides the horizontal one. A horizontal box
// that ends at 200 covers 100 of the 200 points of its height, which is still allowed; one that
// ends at 201 covers 101, and a single box comes back.
TEST_F(TextWordsCollector, VerticalTextThatNobodyElseHasRead) {
    const CTestWord vertical = {{100, 100, 130, 300}, 95, true};
    const struct {
        CTestWord Horizontal;
        bool IsTaken;
    } cases[] = {
        {{{125, 100, 300, 130}, 95}, true}, // touches it
        {{{90, 100, 140, 200}, 95}, true}, // half of it
        {{{90, 100, 140, 201}, 95}, false},
    };
    for (const auto& test : cases) {
        for (const unsigned flags : {0u, static_cast<unsigned>(AF_ThoroughMode)}) {
            const std::size_t count = collect({test.Horizontal, vertical}, flags).size();
            EXPECT_EQ(count, test.IsTaken ? 2u : 1u) << &test - cases;
        }
    }
}

TEST_F(TextWordsCollector, RowsAndColumnsReadOnTheSameInk) {
    maker.Description.LanguageKind = 4;
    maker.Options.PageKind = 5;
    const Kst::CRect column = {100, 100, 130, 300};
    const struct {
        const char* Name;
        std::vector<CTestWord> Rows;
        // Belongs to the vertical word in the column; the rows carry their own.
        int Confidence;
        CRects Taken;
    } cases[] = {
        {"alone", {}, 50, {column}},
        {"the same word, read as well", {{column, 80}}, 80, {column}},
        {"the same word, read a bit worse", {{column, 80}}, 81, {column, column}},
        {"the same word, read much worse", {{column, 45}}, 95, {column}},
        {"inside a row", {{{50, 90, 500, 310}, 50}}, 95, {{50, 90, 500, 310}}},
        {"inside a doubtful row", {{{50, 90, 500, 310}, 49}}, 95, {{50, 90, 500, 310}, column}},
        {"across two rows", {{{50, 100, 500, 180}, 26}, {{50, 220, 500, 300}, 26}}, 95,
            {{50, 100, 500, 180}, {50, 220, 500, 300}}},
        {"across two rows of noise", {{{50, 100, 500, 180}, 24}, {{50, 220, 500, 300}, 24}}, 95,
            {{50, 100, 500, 180}, {50, 220, 500, 300}, column}},
    };
    // The column is added after the rows, and the expected boxes follow the same order. One row
    // around the column pushes it out at confidence 50 but not at 49. Two rows that cover 80 of
    // its 200 points each do so at 26 and 26, but not at 24 and 24.
    for (const auto& test : cases) {
        std::vector<CTestWord> words = test.Rows;
        words.push_back({column, test.Confidence, true});
        EXPECT_EQ(collect(words, AF_RotatedImage), test.Taken) << test.Name;
    }
}

// The gap between the rows is 185 - 180 = 5 points and the column is 35 wide, so 35 / 7 = 5 just
// reaches the limit. As separate rows they push the column out and two words remain; as one text
// they leave it in.
TEST_F(TextWordsCollector, CloseRowsMayBeOneText) {
    maker.Description.LanguageKind = 4;
    maker.Options.PageKind = 5;
    const std::vector<CTestWord> words = {
        {{50, 100, 500, 180}, 40}, {{50, 185, 500, 300}, 40}, {{100, 100, 135, 300}, 95, true}};
    EXPECT_EQ(collect(words, AF_RotatedImage).size(), 2u);
    rules.AreCloseRowsOneText = true; // a seventh of the width of the column
    EXPECT_EQ(collect(words, AF_RotatedImage).size(), 3u);
}
