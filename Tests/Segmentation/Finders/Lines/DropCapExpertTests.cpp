/*
 * Checks how CDropCapExpert rates one or more word fragments as a drop capital, from 0 to 1024.
 * The helpers build fragments with run counts or with characters of a text layer, and pages with a
 * given kind of language. Without a recognizer the verdict comes from the shape, the text layer
 * and the language; with one, the reading of the letter weighs eight times as much as the shape.
 * The fake recognizer is shared with the expert, so a test changes the next answer by setting its
 * Variants before the call.
 */
#include "Finders/Lines/DropCapExpert.h"
#include "Segmentation/Objects/Text/LineMaker.h"
#include "Support/FakeRecognizer.h"
#include <gtest/gtest.h>
#include <TextLayer.h>

using namespace Folian;
using namespace Support;

namespace {

using CFragments = Kst::CArray<Kst::CPtr<CWordFragment>>;

// A filled mark has as many runs as rows and columns; `strokes` multiplies them.
Kst::CPtr<CWordFragment> makeMark(const CSRect& rect, int rowStrokes = 1, int columnStrokes = 1) {
    const Kst::CPtr<CRasterComponent> component = new CRasterComponent(rect);
    // For a box of 60 by 60, one stroke gives 60 runs in each direction and 8 strokes give 480, as
    // in the case of a text.
    component->RowRuns = rowStrokes * rect.Height();
    component->ColumnRuns = columnStrokes * rect.Width();
    const Kst::CPtr<CRasterObjectInfo> info = new CRasterObjectInfo;
    info->AddComponent(component.Ptr());
    const Kst::CPtr<CWordFragment> mark = new CWordFragment(rect);
    mark->SetRasterInfo(info.Ptr());
    return mark;
}

class CTextRun final : public IXTextRun {
public:
    int GetCharactersCount() const override { return 9; }
    void GetCharacter(int, CXCharacter&) const override {}
    int GetOrder() const override { return 0; }
    int GetStyle() const override { return 0; }
    int GetWritingMode() const override { return 0; }
    int GetOrientationCode() const override { return 0; }
};

Kst::CPtr<CWordFragment> makeLayerWord(int charactersCount) {
    const Kst::CPtr<CXObjectInfo> info = new CXObjectInfo;
    // The word takes only a part of the run, from character 2 on. The run reports 9 characters, so
    // counting the whole run instead of the part would refuse even the short words.
    info->AddItem(new CXTextRunObjectInfo(new CTextRun, 2, 2 + charactersCount));
    const Kst::CPtr<CWordFragment> word = makeMark({0, 0, 60, 60});
    word->SetXObjectInfo(info.Ptr());
    return word;
}

Kst::CPtr<Scrivo::IPageObjects> makePage(int languageKind = 0) {
    CPageMaker maker(200, 200);
    maker.Description.LanguageKind = languageKind;
    return maker.Build();
}

}

TEST(DropCapExpert, JudgesShape) {
    const Kst::CPtr<Scrivo::IPageObjects> page = makePage();
    const CDropCapExpert expert(page.Ptr(), nullptr, false);
    // A height of 36 to a width of 60 is 0.6, halfway between 0.5 and 0.7, hence 512. The last two
    // cases show that a fragment without raster information and an empty array both rate 0.
    const struct {
        CFragments Fragments;
        int Quality;
    } cases[] = {
        {{makeMark({0, 0, 60, 60})}, 1024},
        {{makeMark({0, 0, 60, 30})}, 0}, // flat
        {{makeMark({0, 0, 60, 36})}, 512}, // between 1/2 and 7/10
        {{makeMark({0, 0, 10, 90})}, 0}, // a bar
        {{makeMark({0, 0, 30, 60}), makeMark({30, 0, 60, 60})}, 779},
        {{makeMark({0, 0, 60, 60}), makeMark({70, 0, 75, 5})}, 1024}, // a speck does not count
        {{makeMark({0, 0, 60, 60}, 8, 8)}, 0}, // a text
        {{makeMark({0, 0, 60, 60}, 6, 1)}, 0}, // strokes in one direction only
        {{new CWordFragment(CSRect(0, 0, 60, 60))}, 0},
        {{}, 0},
    };
    // The cases have no names, so a failure prints the index of its case.
    for (const auto& test : cases)
        EXPECT_EQ(expert.CalculateQuality(test.Fragments).GetValue(), test.Quality) << &test - cases;
}

TEST(DropCapExpert, TrustsTextLayer) {
    const Kst::CPtr<Scrivo::IPageObjects> page = makePage();
    const CDropCapExpert expert(page.Ptr(), nullptr, false);
    EXPECT_EQ(expert.CalculateQuality(*makeLayerWord(3)), CQuality::BestQuality);
    EXPECT_EQ(expert.CalculateQuality(*makeLayerWord(4)), CQuality::WorstQuality);
    // The characters of all fragments are added up: 2 + 2 = 4 is over the limit of 3, though each
    // word alone would pass.
    EXPECT_EQ(expert.CalculateQuality({makeLayerWord(2), makeLayerWord(2)}), CQuality::WorstQuality);
    // The text layer decides even without a page, whereas a mark without one rates worst when the
    // page is null.
    EXPECT_EQ(CDropCapExpert(nullptr, nullptr, false).CalculateQuality(*makeLayerWord(1)), CQuality::BestQuality);
}

TEST(DropCapExpert, KnowsLanguagesWithoutDropCapitals) {
    const Kst::CPtr<CWordFragment> mark = makeMark({0, 0, 60, 60});
    for (int languageKind = 0; languageKind <= 14; languageKind++) {
        const Kst::CPtr<Scrivo::IPageObjects> page = makePage(languageKind);
        // Kinds 7, 8 and 9 refuse a mark whose shape is perfect; all others up to 14 accept it.
        const bool hasDropCaps = languageKind < 7 || languageKind > 9;
        EXPECT_EQ(CDropCapExpert(page.Ptr(), nullptr, false).CalculateQuality(*mark),
            hasDropCaps ? CQuality::BestQuality : CQuality::WorstQuality);
    }
    EXPECT_EQ(CDropCapExpert(nullptr, nullptr, false).CalculateQuality(*mark), CQuality::WorstQuality);
}

TEST(DropCapExpert, ReadsTheLetter) {
    const Kst::CPtr<Scrivo::IPageObjects> page = makePage();
    const Kst::CPtr<CFakeRecognizer> recognizer = new CFakeRecognizer;
    recognizer->Languages.Languages.Add({0, Kst::CUnicodeSet(u"AB")});
    recognizer->Languages.Languages.Add({1, Kst::CUnicodeSet(u"C")});
    const CDropCapExpert expert(page.Ptr(), recognizer.Ptr(), false);
    const Kst::CPtr<CWordFragment> mark = makeMark({0, 0, 60, 60});
    // The confidences 32, 42 and 52 give 0, 512 and 1024, so the letter quality rises evenly
    // between 32 and 52. A letter has to share the highest confidence: "A" at 51 below "?" at 52
    // brings only 409.
    const struct {
        Kst::CArray<CRecognitionVariant> Variants;
        int LetterQuality;
    } cases[] = {
        {{}, 0},
        {{{{u"A"}, 52}}, 1024},
        {{{{u"AC"}, 42}}, 512},
        {{{{u"?"}, 52}, {{u"A"}, 52}}, 1024},
        {{{{u"?"}, 52}, {{u"A"}, 51}}, 409}, // no letter among the surest readings
        {{{{u"?"}, 55}}, 1024},
        {{{{u"A"}, 32}}, 0},
    };
    for (const auto& test : cases) {
        recognizer->Variants = test.Variants;
        // The shape of the mark is worth 1024 and counts once, the letter eight times: a letter
        // quality of 512 gives (1024 + 4096) / 9 = 568, and no reading at all leaves 113.
        EXPECT_EQ(expert.CalculateQuality(*mark).GetValue(), (1024 + 8 * test.LetterQuality) / 9) << &test - cases;
    }
    // The expert asks for more than the mark itself: the box grows by 10 to the right and below,
    // but stays at 0 where the mark touches the edge of the page.
    EXPECT_EQ(recognizer->Rect, CSRect(0, 0, 70, 70));

    // Light and dark pieces are no letter; Chinese letters are not read.
    recognizer->Variants = {{{u"A"}, 55}};
    const Kst::CPtr<CWordFragment> inverted = makeMark({30, 0, 60, 60});
    inverted->SetInverted(true);
    // The same two halves rate 779 by shape alone. The sure "A" adds nothing here, so only the
    // shape's ninth remains, 86.
    EXPECT_EQ(expert.CalculateQuality({makeMark({0, 0, 30, 60}), inverted}), 779 / 9);
    recognizer->Variants = {};
    const Kst::CPtr<Scrivo::IPageObjects> chinesePage = makePage(4);
    // With no variants an ordinary page would give 113; the full 1024 shows that the shape alone
    // decides here.
    EXPECT_EQ(CDropCapExpert(chinesePage.Ptr(), recognizer.Ptr(), false).CalculateQuality(*mark), 1024);
}
