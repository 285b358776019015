/*
 * Checks the helpers that text extraction uses on recognized words: finding words that cover a
 * white separator, cutting objects out of words, dividing letters among the parts, and weighing
 * overlapping words against each other. Words are made by hand with exact rectangles and
 * qualities, without a page, so most cases sit right on a limit. Misuse, such as an empty cut or a
 * horizontal separator, is expected to raise an internal error.
 */
#include "Models/Text/TextExtractionTools.h"
#include "Support/Exceptions.h"
#include <gtest/gtest.h>
#include <RegionTools.h>
#include <Separators.h>
#include <vector>
#include <WordFragment.h>

using namespace Folian;

namespace {

using CWordRefs = Kst::CArray<Kst::CPtr<CWordFragment>>;

Kst::CPtr<CWordFragment> makeWord(const CSRect& rect, CQuality quality = 1024, bool isVertical = false) {
    const Kst::CPtr<CWordFragment> word = new CWordFragment(rect);
    word->SetQuality(quality);
    word->SetVertical(isVertical);
    return word;
}

void addLetter(CWordFragment& word, const CSRect& rect, int blackPixels) {
    const Kst::CPtr<CRasterComponent> component = new CRasterComponent(rect);
    component->BlackPixels = blackPixels;
    // The raster info is made with the first letter, so a word without letters has none.
    if (word.GetRasterInfo() == nullptr)
        word.SetRasterInfo(new CRasterObjectInfo);
    word.GetRasterInfo()->AddComponent(component.Ptr());
}

std::vector<CSRect> exclude(const Kst::CPtr<CWordFragment>& word, const std::vector<CSRect>& rects) {
    Kst::CArray<Kst::CPtr<CRectangularObject>> objects;
    for (const CSRect& rect : rects)
        objects.Add(new CRectangularObject(rect));
    // A marker that shows whether the output was touched: it must survive when there are no
    // objects and be gone from the result otherwise.
    CWordRefs parts = {makeWord({0, 0, 1, 1})};
    ExcludeObjectsFromWords(CWordRefs{word}, objects, parts);
    std::vector<CSRect> result;
    for (const Kst::CPtr<CWordFragment>& part : parts)
        result.push_back(part->GetRect());
    return result;
}

}

TEST(TextExtractionTools, SureWordsAcrossSeparators) {
    // The separator is 50 wide, so a word must reach more than 10 pixels into it: ending at 111 it
    // covers 11, at 110 just 10. It also needs a quality of at least 512. A word that starts at
    // 500, where the separator ends, only touches it.
    const struct {
        CSRect Separator;
        CSRect Word;
        int Quality;
        bool IsCovered;
    } cases[] = {
        {{100, 0, 150, 500}, {0, 10, 111, 30}, 512, true},
        {{100, 0, 150, 500}, {0, 10, 110, 30}, 1024, false}, // exactly a fifth
        {{100, 0, 150, 500}, {0, 10, 200, 30}, 511, false}, {{100, 0, 150, 500}, {0, 500, 200, 530}, 1024, false},
        {{100, 0, 100, 500}, {0, 10, 200, 30}, 1024, false}, // no width
    };
    for (const auto& test : cases) {
        const Kst::CPtr<CWhiteSeparator> separator = new CWhiteSeparator(test.Separator, true);
        // The first word ends at 50 and never reaches the separator, so the answer has to come
        // from the second.
        const CWordRefs words = {makeWord({0, 0, 50, 10}), makeWord(test.Word, test.Quality)};
        EXPECT_EQ(CRecognizedWords(words).DoCover(*separator), test.IsCovered) << &test - cases;
    }
    const Kst::CPtr<CWhiteSeparator> horzSeparator = new CWhiteSeparator({0, 0, 500, 50}, false);
    EXPECT_TRUE(Support::IsInternalError([&] { CRecognizedWords({}).DoCover(*horzSeparator); }));
}

TEST(TextExtractionTools, ObjectsAreCutOutOfWords) {
    const CSRect rect(0, 0, 200, 20);
    const CSRect column(0, 0, 20, 200);
    // Five pixels on either side of an object go with it: 50 to 60 leaves parts ending at 45 and
    // starting at 65, and 5 to 195 leaves nothing of 200. Parts come from left to right even if
    // the objects do not, but from bottom to top in a vertical word. An object that only touches
    // the word, or a word without height, changes nothing.
    const struct {
        CSRect Word;
        bool IsVertical;
        std::vector<CSRect> Objects;
        std::vector<CSRect> Parts;
    } cases[] = {
        {rect, false, {}, {{0, 0, 1, 1}}}, // nothing to do: the parts stay
        {rect, false, {{0, 20, 200, 40}}, {rect}},
        {rect, false, {{50, 5, 60, 15}}, {{0, 0, 45, 20}, {65, 0, 200, 20}}},
        {rect, false, {{5, 0, 195, 20}}, {}},
        {rect, false, {{100, 0, 110, 20}, {50, 0, 60, 20}}, {{0, 0, 45, 20}, {65, 0, 95, 20}, {115, 0, 200, 20}}},
        {column, true, {{5, 50, 15, 60}}, {{0, 65, 20, 200}, {0, 0, 20, 45}}},
        {{0, 10, 200, 10}, false, {{50, 5, 60, 15}}, {{0, 10, 200, 10}}},
    };
    for (const auto& test : cases)
        EXPECT_EQ(exclude(makeWord(test.Word, 1024, test.IsVertical), test.Objects), test.Parts) << &test - cases;
}

TEST(TextExtractionTools, PartsTakeTheirLetters) {
    const Kst::CPtr<CWordFragment> word = makeWord({0, 0, 200, 20}, 700, true);
    word->SetInverted(true);
    word->SetSecondQuality(30);
    word->SetSignature(true);
    addLetter(*word, {0, 0, 20, 20}, 100);
    addLetter(*word, {30, 0, 60, 20}, 50);
    addLetter(*word, {150, 0, 170, 20}, 0);

    const Kst::CPtr<CWordFragment> part = CutWordFragment(*word, {10, 0, 40, 20});
    ASSERT_NE(part, nullptr);
    // The cut from 10 to 40 goes through the first two letters, and both are taken whole: 100 + 50
    // black pixels.
    EXPECT_EQ(part->GetRasterInfo()->GetComponents().Size(), 2);
    EXPECT_EQ(part->GetRasterInfo()->BlackPixels, 150);
    // Direction, inversion and both qualities pass to the part, but the signature mark does not.
    EXPECT_TRUE(part->IsInverted() && part->IsVertical() && !part->IsSignature());
    EXPECT_EQ(part->GetQuality(), CQuality(700));
    EXPECT_EQ(part->GetSecondQuality(), CQuality(30));

    // The second letter ends at 60, where this cut begins, so no letter is left and there is no
    // part.
    EXPECT_EQ(CutWordFragment(*word, {60, 0, 100, 20}), nullptr);
    EXPECT_EQ(CutWordFragment(*word, {140, 0, 200, 20}), nullptr); // a component without pixels
    EXPECT_TRUE(Support::IsInternalError([&] { CutWordFragment(*word, {60, 0, 60, 20}); }));
}

TEST(TextExtractionTools, JoinsVerticalWordsToHorizontalOnes) {
    const auto makeMark = [](const CSRect& rect, CQuality quality, CQuality secondQuality) {
        const Kst::CPtr<CWordFragment> word = makeWord(rect, quality);
        word->SetSecondQuality(secondQuality);
        return word;
    };
    const Kst::CPtr<CWordFragment> vertical = makeWord({10, 10, 20, 60}, 800);
    EXPECT_TRUE(Support::IsInternalError([&] { CopyAsHorizontalWord(*vertical); }));
    vertical->SetVertical(true);
    vertical->SetKernelLines(10, 20);
    const Kst::CPtr<CWordFragment> copy = CopyAsHorizontalWord(*vertical);
    EXPECT_FALSE(copy->IsVertical());
    // The kernel lines of the vertical word mean nothing for a horizontal one and are not copied.
    EXPECT_EQ(copy->GetKernelHeight(), -1);
    EXPECT_EQ(copy->GetQuality(), CQuality(800));

    // Only the first word is to go: its 400 is half of the copy's 800. The second has one more,
    // the third has a second quality above its first, the fourth sticks out of the copy at 25, and
    // the last is the copy itself.
    CWordRefs words = {makeMark({10, 10, 20, 20}, 400, 400), makeMark({10, 20, 20, 30}, 401, 0),
        makeMark({10, 40, 20, 50}, 300, 301), makeMark({15, 10, 25, 20}, 300, 0), copy};
    CWordRefs removedWords;
    RemoveWeakerCoveredWords(words, *copy, removedWords);
    EXPECT_EQ(removedWords.Size(), 1);
    // The place of a removed word is set to null and not closed up, so the indices below still
    // hold and later helpers must cope with the gap.
    EXPECT_EQ(words[0], nullptr);

    // The third and fourth words meet the region too but have a quality of 300, one below the
    // limit.
    const Kst::CArray<CWordFragment*> neighbours =
        GetWordsIntersectingRegion(words, *CreateRegion({0, 0, 18, 45}), 301);
    ASSERT_EQ(neighbours.Size(), 2); // the second word and the copy
    // From top to bottom the second word, 20 to 30, lies within the copy, 10 to 60, and they make
    // one extent. The second and third, 20 to 30 and 40 to 50, stay two.
    EXPECT_EQ(GetWordExtents(neighbours, false).Size(), 1);
    EXPECT_EQ(GetWordExtents({words[1].Ptr(), words[2].Ptr()}, false).Size(), 2);
    // The limit itself is still enough: the copy has exactly 800.
    EXPECT_TRUE(IsCoveredByBetterWord(*words[1], {copy.Ptr()}, 800));
    EXPECT_FALSE(IsCoveredByBetterWord(*words[1], {copy.Ptr()}, 801));
}
