#include "Finders/Pictures/PictureQualityCalculator.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <LineFragment.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

constexpr CSRect Area(0, 0, 1600, 1200);

class PictureQualityCalculator : public testing::Test {
protected:
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
    const Kst::CPtr<Image::IRegion> area = CreateRegion(Area);
    Kst::CArray<Kst::CPtr<CWordFragment>> words;

    CPictureQualityCalculator make(int textHeight) const { return {*page, *area, textHeight}; }
    CWordFragment* addWord(const CSRect& rect, int quality = 1024) {
        words.Add(new CWordFragment(rect));
        words.Last()->SetQuality(quality);
        words.Last()->SetSecondQuality(0);
        return words.Last().Ptr();
    }
    CPictureQualityCalculator::CWordPtrs getWords() const {
        CPictureQualityCalculator::CWordPtrs pointers;
        for (const Kst::CPtr<CWordFragment>& word : words)
            pointers.Add(word.Ptr());
        return pointers;
    }
};

}

TEST_F(PictureQualityCalculator, AsksForPicturesOfSomeSize) {
    const struct {
        int TextHeight;
        int Width;
        int Quality;
    } cases[] = {{20, 30, 0}, {20, 45, 512}, {20, 60, 1024}, {-1, 5, 1024}};
    for (const auto& test : cases) {
        EXPECT_EQ(make(test.TextHeight).CalculateSizeQuality({0, 0, test.Width, 100}).ToInt(), test.Quality)
            << test.TextHeight << ' ' << test.Width;
    }
}

TEST_F(PictureQualityCalculator, CountsWhatWasReadSurely) {
    for (int i = 0; i < 3; i++)
        addWord({100 * i, 0, 100 * i + 80, 20}, i == 2 ? 977 : 978);
    EXPECT_EQ(make(20).CalculateConfidentWordsQuality(getWords(), false).ToInt(), 997); // (40 - 2) / 39
    EXPECT_EQ(make(20).CalculateConfidentWordsQuality(getWords(), true).ToInt(), 1024);
}

TEST_F(PictureQualityCalculator, RatesARectangleByItsWords) {
    const CSRect rect(0, 0, 200, 100);
    EXPECT_EQ(make(20).CalculateQuality(rect, getWords()).ToInt(), 1024);
    addWord({0, 0, 200, 60}, 600); // (682 - 600) / 170
    EXPECT_EQ(make(20).CalculateQuality(rect, getWords()).ToInt(), 493);
    addWord({0, 60, 200, 100});
    EXPECT_EQ(make(20).CalculateQuality(rect, getWords()).ToInt(), 0);
}

TEST_F(PictureQualityCalculator, LooksForColumnsAndRowsOfText) {
    const CSRect rect(100, 100, 200, 200);
    // Nothing at all: each direction is emptier than a picture, (200 - 100) / 175.
    EXPECT_EQ(make(10).CalculateTextLayoutQuality(rect, false, false, {}).ToInt(), 334);

    Kst::CArray<Kst::CPtr<CLineFragment>> lines;
    CPictureQualityCalculator::CLinePtrs pointers;
    for (int row = 0; row < 6; row++) {
        const Kst::CPtr<CLineFragment> line = new CLineFragment;
        CWordFragment* const word = addWord({100, 100 + 16 * row, 200, 110 + 16 * row});
        word->SetKernelLines(102 + 16 * row, 110 + 16 * row);
        line->AddWordFragment(word);
        lines.Add(line);
        pointers.Add(line.Ptr());
    }
    EXPECT_EQ(make(10).CalculateTextLayoutQuality(rect, false, false, pointers).ToInt(), 0);
}

// A gap of thirteen text heights parts a line, one of twenty is no part of it any more.
TEST_F(PictureQualityCalculator, MistrustsLinesWithWideGaps) {
    const auto rate = [&](int gap) {
        const Kst::CPtr<CLineFragment> line = new CLineFragment;
        for (const int left : {0, 200 + gap}) {
            CWordFragment* const word = addWord({left, 0, left + 200, 10});
            word->SetKernelLines(2, 10);
            line->AddWordFragment(word);
        }
        return make(10).CalculateLineQuality(*line, 10).ToInt();
    };
    const int unbroken = rate(129);
    EXPECT_GT(unbroken, 800);
    EXPECT_NEAR(rate(130), unbroken * 400 / 530, 2);
    EXPECT_EQ(rate(200), unbroken);
}
