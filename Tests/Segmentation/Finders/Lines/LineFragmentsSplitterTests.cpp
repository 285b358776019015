#include "Finders/Lines/LineFragmentsSplitter.h"
#include "Support/Exceptions.h"
#include <gtest/gtest.h>
#include <LineFragment.h>

#include <string>
#include <vector>

namespace Folian {

namespace {

using CFragments = CLineFragmentsSplitter::CFragments;

// A word of letters ten pixels high; `top` and `height` are those of its kernel.
struct CTestWord {
    int Left;
    int Right;
    int Top = 100;
    int Height = 10;
    int Quality = 1024;
    int SecondQuality = 0;
};

Kst::CPtr<CLineFragment> makeFragment(const std::vector<CTestWord>& words) {
    const Kst::CPtr<CLineFragment> fragment = new CLineFragment;
    for (const CTestWord& testWord : words) {
        const CSRect rect(testWord.Left, testWord.Top, testWord.Right, testWord.Top + testWord.Height);
        const Kst::CPtr<CWordFragment> word = new CWordFragment(rect);
        word->SetQuality(testWord.Quality);
        word->SetSecondQuality(testWord.SecondQuality);
        const Kst::CPtr<CRasterObjectInfo> rasterInfo = new CRasterObjectInfo;
        for (int x = rect.Left; x < rect.Right; x += 10)
            rasterInfo->AddComponent(
                new CRasterComponent({x, rect.Top, std::min<int>(x + 8, rect.Right), rect.Bottom}));
        word->SetRasterInfo(rasterInfo.Ptr());
        fragment->AddWordFragment(word.Ptr());
    }
    return fragment;
}

// The left edges of the pieces and of their words: "0 20|50" are two pieces.
std::string split(const std::vector<CTestWord>& words, int resolution = 300) {
    const CFragments fragments = {makeFragment(words)};
    CFragments result;
    CLineFragmentsSplitter(fragments, resolution).Split(result);
    std::string text;
    for (const Kst::CPtr<CLineFragment>& piece : result) {
        text += text.empty() ? "" : "|";
        for (const Kst::CPtr<CWordFragment>& word : piece->GetWordFragments())
            text +=
                (word.Ptr() == piece->GetWordFragments().First().Ptr() ? "" : " ") + std::to_string(word->GetLeft());
    }
    return text;
}

}

TEST(LineFragmentsSplitter, SplitsAtWideGaps) {
    const struct {
        std::vector<CTestWord> Words;
        const char* Result;
    } cases[] = {
        {{{0, 100}, {116, 200}}, "0|116"}, // a single gap of more than one and a half kernels
        {{{0, 100}, {115, 200}}, "0 115"},
        {{{0, 100}, {131, 200}, {231, 300}}, "0|131|231"}, // more than three kernels each
        {{{0, 100}, {120, 200}, {220, 300}}, "0 120 220"}, // no gap stands out
        {{{0, 100}, {105, 200}, {220, 300}, {305, 400}}, "0 105|220 305"}, {{{0, 100}, {90, 200}}, "0 90"},
        {{{0, 100, 100, 10, 200}, {150, 200, 100, 10, 200}}, "0 150"}, // too badly read
    };
    for (const auto& testCase : cases)
        EXPECT_EQ(split(testCase.Words), testCase.Result);
}

TEST(LineFragmentsSplitter, SplitsOffMarksNearTheEnds) {
    // Marks that reach out of the line, at the left and at the right, and one that does not.
    EXPECT_EQ(split({{0, 20, 92, 10, 1024, 1024}, {30, 200}, {205, 400}}), "0|30 205");
    EXPECT_EQ(split({{0, 200}, {205, 370}, {380, 400, 106, 10, 1024, 1024}}), "0 205|380");
    EXPECT_EQ(split({{0, 20, 100, 10, 1024, 1024}, {30, 200}, {205, 400}}), "0 30 205");
}

TEST(LineFragmentsSplitter, SplitsOffAnEndOnLinesOfItsOwn) {
    // The part on other lines comes last, wherever it stands.
    EXPECT_EQ(split({{0, 100, 106}, {105, 200}, {205, 300}, {305, 400}}), "105 205 305|0");
    EXPECT_EQ(split({{0, 100}, {105, 200}, {205, 300}, {305, 400, 106}}), "0 105 205|305");
    EXPECT_EQ(split({{0, 100}, {105, 200}, {205, 300}, {305, 400, 102}}), "0 105 205 305");
}

TEST(LineFragmentsSplitter, LeavesVerticalFragmentsWhole) {
    const CFragments fragments = {makeFragment({{0, 10}, {100, 110}})};
    fragments[0]->SetVertical(true);
    CFragments result;
    CLineFragmentsSplitter(fragments, 300).Split(result);
    EXPECT_EQ(result.Size(), 1);
}

TEST(LineFragmentsSplitter, KeepsWholeFragmentsAsTheyAre) {
    const CFragments fragments = {makeFragment({{0, 100}, {105, 200}})};
    CFragments result;
    const CLineFragmentsSplitter splitter(fragments, 300);
    splitter.Split(result);
    ASSERT_EQ(result.Size(), 1);
    EXPECT_EQ(result[0].Ptr(), fragments[0].Ptr());
    EXPECT_TRUE(Support::IsInternalError([&] { splitter.Split(result); }));
}

}
