#include "Support/FakeDocumentImage.h"
#include <gtest/gtest.h>
#include <PageObjects.h>
#include <TextLayer.h>

#include <utility>

namespace Folian {
namespace {

// Text in the source document; every character is ten pixels wide.
class CTextRun : public IXTextRun {
public:
    CTextRun(const char16_t* text, int left, int orientationCode = 0)
        : text(text), left(left), orientationCode(orientationCode) {}

    int GetCharactersCount() const override { return text.Length(); }
    void GetCharacter(int index, CXCharacter& character) const override {
        character = {};
        character.Char = text[index];
        character.Flags = text[index] == u'|' ? 2 : 0;
        character.Rect = {left + index * 10, 0, left + index * 10 + 10, 20};
    }
    int GetOrder() const override { return 0; }
    int GetStyle() const override { return 0; }
    int GetWritingMode() const override { return 0; }
    int GetOrientationCode() const override { return orientationCode; }

private:
    Kst::CUnicodeString text;
    int left;
    int orientationCode;
};

Kst::CPtr<CWordFragment> makeWord(
    const CSRect& rect, int quality = 900, int secondQuality = 0, int upper = -1, int base = -1) {
    Kst::CPtr<CWordFragment> word = new CWordFragment(rect);
    word->SetQuality(quality);
    word->SetSecondQuality(secondQuality);
    word->SetKernelLines(upper, base);
    return word;
}

Kst::CPtr<CWordFragment> makeTextWord(const CSRect& rect, const char16_t* text, int orientationCode = 0) {
    Kst::CPtr<CWordFragment> word = makeWord(rect);
    const int length = Kst::CUnicodeString(text).Length();
    word->SetXObjectInfo(new CXObjectInfo);
    word->GetXObjectInfo()->AddItem(new CXTextRunObjectInfo(new CTextRun(text, rect.Left, orientationCode), 0, length));
    return word;
}

void addLetter(CWordFragment& word, const CSRect& rect) {
    if (word.GetRasterInfo() == nullptr)
        word.SetRasterInfo(new CRasterObjectInfo);
    word.GetRasterInfo()->AddComponent(new CRasterComponent(rect));
}

void transpose(CWordFragment& word) {
    const CSRect rect = word.GetRect();
    word.SetRect({rect.Top, rect.Left, rect.Bottom, rect.Right});
    word.SetVertical(true);
}

TEST(WordFragment, RoughKernelIsNeverEmpty) {
    const struct {
        int Upper, Base;
        CSRect Horizontal, Vertical;
    } cases[] = {
        {12, 18, {0, 12, 50, 18}, {12, 10, 18, 20}},
        {5, 15, {0, 10, 50, 15}, {5, 10, 15, 20}},
        {15, 15, {0, 10, 50, 20}, {0, 10, 50, 20}},
        {-1, 18, {0, 10, 50, 20}, {0, 10, 50, 20}},
        {70, 80, {0, 10, 50, 20}, {0, 10, 50, 20}},
    };
    for (const auto& test : cases) {
        const Kst::CPtr<CWordFragment> word = makeWord({0, 10, 50, 20}, 900, 0, test.Upper, test.Base);
        EXPECT_EQ(word->CalculateRoughKernelRect(), test.Horizontal);
        word->SetVertical(true);
        EXPECT_EQ(word->CalculateRoughKernelRect(), test.Vertical);
    }
    EXPECT_EQ(makeWord({0, 10, 50, 20}, 900, 0, 5, -1)->GetKernelRect(), CSRect());
    EXPECT_EQ(makeWord({0, 10, 50, 20}, 900, 0, 5, 15)->GetKernelRect(), (CSRect{0, 5, 50, 15}));
}

TEST(WordFragment, PictureHasNoText) {
    const Kst::CPtr<Support::CFakeDocumentImage> picture = new Support::CFakeDocumentImage;
    const Kst::CPtr<CWordFragment> word = makeWord({0, 0, 10, 10});
    EXPECT_FALSE(word->IsXPicture());
    word->SetXObjectInfo(new CXObjectInfo);
    word->GetXObjectInfo()->AddItem(new CXRasterImageObjectInfo(nullptr));
    word->GetXObjectInfo()->AddItem(new CXRasterImageObjectInfo(picture.Ptr()));
    EXPECT_TRUE(word->IsXPicture());

    const CWordFragment copy = *word;
    const Kst::CPtr<CXObjectInfo> clone = CloneXObjectInfo(*word->GetXObjectInfo());
    word->GetXObjectInfo()->AddItem(new CXTextRunObjectInfo(new CTextRun(u"ab", 0), 0, 2));
    EXPECT_FALSE(copy.IsXPicture()); // shares the list
    EXPECT_EQ(clone->Size(), 2);

    Kst::CHashTable<const Sidelo::IDocumentImage*> images;
    word->AddXPicturesTo(images);
    EXPECT_EQ(images.Size(), 1);
    EXPECT_TRUE(images.Has(picture.Ptr()));
}

// Three words in a row and a comma.
Kst::CPtr<CLineFragment> makeLine(bool isVertical) {
    Kst::CPtr<CLineFragment> line = new CLineFragment;
    line->SetVertical(isVertical);
    for (const Kst::CPtr<CWordFragment>& word :
        {makeWord({0, 100, 40, 120}, 900, 0, 100, 120), makeWord({50, 92, 90, 120}, 900, 0, 100, 120),
            makeWord({100, 100, 140, 128}, 900, 0, 100, 120), makeWord({145, 116, 149, 124}, 300, 768)}) {
        if (isVertical)
            transpose(*word);
        line->AddWordFragment(word.Ptr());
    }
    return line;
}

TEST(LineFragment, MeasuresItsWords) {
    for (const bool isVertical : {false, true}) {
        const Kst::CPtr<CLineFragment> line = makeLine(isVertical);
        EXPECT_EQ(line->GetUpperLine(), 100);
        EXPECT_EQ(line->GetBaseLine(), 120);
        EXPECT_EQ(line->GetWordsHeight(), 28);
        EXPECT_EQ(line->GetWordFragmentsPositionQuality().GetValue(), 1024);
        EXPECT_EQ(line->GetTextQuality().GetValue(), 893);
        EXPECT_EQ(line->GetRect(), isVertical ? (CSRect{92, 0, 128, 149}) : (CSRect{0, 92, 149, 128}));
    }
}

TEST(LineFragment, ForgetsMeasuresWhenItChanges) {
    const Kst::CPtr<CLineFragment> line = makeLine(false);
    EXPECT_EQ(line->GetWordsHeight(), 28);
    EXPECT_EQ(line->GetWordFragmentsPositionQuality().GetValue(), 1024);
    const CLineFragment copy = *line;
    line->AddWordFragment(makeWord({0, 60, 300, 120}, 100).Ptr()); // covers all others
    EXPECT_EQ(line->GetWordsHeight(), 60);
    EXPECT_LT(line->GetWordFragmentsPositionQuality().GetValue(), 1024);
    EXPECT_EQ(line->GetTextQuality().GetValue(), 215);
    EXPECT_EQ(copy.GetWordsHeight(), 28);
}

TEST(LineFragment, PositionQualityFallsForWordsOutsideTheRow) {
    const struct {
        CSRect Second;
        int Quality;
    } cases[] = {
        {{50, 100, 90, 120}, 1024},
        {{20, 100, 60, 120}, 768}, // half of it is covered by the first word
        {{50, 130, 90, 150}, 768}, // half of it lies below the row
        {{50, 200, 90, 220}, 512},
    };
    for (const auto& test : cases) {
        CLineFragment line;
        line.AddWordFragment(makeWord({0, 100, 40, 120}, 900, 0, 100, 120).Ptr());
        line.AddWordFragment(makeWord(test.Second).Ptr());
        EXPECT_EQ(line.GetWordFragmentsPositionQuality().GetValue(), test.Quality) << test.Second.Left;
    }
}

TEST(LineFragment, KernelComesFromWordsThenLettersThenTheLine) {
    int upper, base;
    const Kst::CPtr<CWordFragment> word = makeWord({0, 100, 60, 130});
    CLineFragment line(word.Ptr());
    EXPECT_EQ(line.GetKernelHeight(), -1);
    line.CalculateKernelByLetters(false, false, upper, base);
    EXPECT_EQ(std::pair(upper, base), std::pair(100, 130));

    for (const CSRect& letter :
        {CSRect{0, 108, 10, 122}, {12, 100, 20, 121}, {22, 108, 30, 130}, {32, 109, 40, 122}, {42, 119, 44, 124}})
        addLetter(*word, letter);
    line.CalculateKernelByLetters(false, false, upper, base);
    EXPECT_EQ(std::pair(upper, base), std::pair(108, 122));
    EXPECT_EQ(line.CalculateRoughKernelRect(), (CSRect{0, 108, 60, 122}));
    EXPECT_EQ(line.GetCharactersCount(), 4);
    line.CalculateKernelByLetters(true, false, upper, base);
    EXPECT_EQ(std::pair(upper, base), std::pair(100, 130));

    word->SetKernelLines(90, 121);
    line.CalculateKernelByLetters(false, false, upper, base);
    EXPECT_EQ(std::pair(upper, base), std::pair(100, 121));

    CLineFragment().CalculateKernelByLetters(false, false, upper, base);
    EXPECT_EQ(std::pair(upper, base), std::pair(-1, -1));
}

TEST(LineFragment, KernelIsTheMedianByLength) {
    CLineFragment line;
    line.AddWordFragment(makeWord({0, 0, 40, 50}, 900, 0, 10, 12).Ptr());
    line.AddWordFragment(makeWord({40, 0, 70, 50}, 900, 0, 20, 40).Ptr());
    line.AddWordFragment(makeWord({70, 0, 100, 50}, 900, 0, 14, 16).Ptr());
    line.AddWordFragment(makeWord({100, 0, 500, 50}, 900, 0, 15, 13).Ptr()); // no kernel
    line.AddWordFragment(makeWord({100, 0, 500, 50}, 100, 600, 1, 50).Ptr()); // no text
    EXPECT_EQ(std::pair(line.GetUpperLine(), line.GetBaseLine()), std::pair(14, 16));
}

TEST(LineFragment, WordFitsByItsEdges) {
    const CFuzzyIntervalBase<Kst::rational> top(Kst::rational(-1, 6), 0, Kst::rational(1, 3), Kst::rational(1, 2));
    const CFuzzyIntervalBase<Kst::rational> base(Kst::rational(-1, 2), Kst::rational(-1, 3), 0, Kst::rational(1, 6));
    const Kst::CPtr<CLineFragment> line = makeLine(false);
    const struct {
        short Begin, End;
        int Quality;
    } cases[] = {{100, 120, 1024}, {98, 120, 341}, {107, 113, 1024}, {100, 122, 341}, {97, 120, 0}, {100, 110, 0}};
    for (const auto& test : cases)
        EXPECT_EQ(line->CalculateWordFragmentCorrelationQuality(*makeWord({0, test.Begin, 9, test.End}), top, base)
                      .GetValue(),
            test.Quality)
            << test.Begin << ' ' << test.End;
}

TEST(LineFragment, ReadsTheTextLayer) {
    CLineFragment line;
    EXPECT_FALSE(line.IsPurePDFTextContainer());
    EXPECT_EQ(line.ExtractOrientationByXInfo(true), -1);
    line.AddWordFragment(makeTextWord({0, 0, 30, 20}, u"o|n").Ptr());
    line.AddWordFragment(makeTextWord({40, 0, 50, 20}, u"\uFFFD").Ptr());
    line.AddWordFragment(makeTextWord({60, 0, 100, 20}, u"time").Ptr());
    EXPECT_TRUE(line.IsPurePDFTextContainer());
    EXPECT_EQ(line.GetCharactersCount(), 8);
    EXPECT_EQ(line.ExtractXText({0, 0, 100, 20}), u"on time");
    EXPECT_EQ(line.ExtractXText({20, 19, 81, 30}), u"n tim");
    EXPECT_EQ(line.ExtractXText({0, 20, 100, 30}), u"");
    EXPECT_EQ(line.ExtractOrientationByXInfo(false), 0);

    line.AddWordFragment(makeTextWord({200, 0, 300, 20}, u"upside down", 2).Ptr());
    EXPECT_EQ(line.ExtractOrientationByXInfo(false), -1);
    EXPECT_EQ(line.ExtractOrientationByXInfo(true), 3);
    line.AddWordFragment(makeWord({400, 0, 500, 20}).Ptr());
    EXPECT_FALSE(line.IsPurePDFTextContainer());
}

TEST(LineFragment, SplitsByTheMiddlesOfWords) {
    const Kst::CPtr<CLineFragment> line = makeLine(false);
    line->SetInverted(true);
    Kst::CPtr<CLineFragment> left, right;
    line->SplitAtPosition(70, left, right);
    EXPECT_EQ(left->GetRect(), (CSRect{0, 100, 40, 120}));
    EXPECT_EQ(right->GetWordFragments().Size(), 3);
    EXPECT_TRUE(left->IsInverted() && right->IsInverted());
    line->SplitAtPosition(500, left, right);
    EXPECT_EQ(left->GetWordFragments().Size(), 4);
    EXPECT_FALSE(right);
    makeLine(true)->SplitAtPosition(70, left, right);
    EXPECT_FALSE(left || right);
}

}
}
