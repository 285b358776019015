/*
 * Scores the text that the second document loses and the first keeps, in percent of a number of
 * characters that depends on the kind of the language. CLostLinePair prints a line of ten
 * characters on the left and lets the second document begin to the right of it, which gives 77 for
 * a plain line. The tests then move the documents, add text or ink, or make the line look like
 * noise, and follow how the score moves away from 77. Doubtful lines are read by a fake recognizer
 * whose text the test sets.
 */
#include "Segmentation/Finders/Shadows/Comparison/ShadowPair.h"
#include "Support/FakeRecognizer.h"

#include <functional>

using namespace Folian;

namespace {

const CSRect WholePage(0, 0, 1000, 1400);

// A text line of ten characters. The second document loses it with the left side of the page.
class CLostLinePair : public Support::CShadowPair {
public:
    explicit CLostLinePair(int languageKind = 0, int quality = 1024, const CSRect& otherInk = {})
        : CShadowPair(WholePage, {300, 0, 1000, 1400}, buildPage(languageKind, otherInk)) {
        // The line is 200 pixels wide and 20 high, so a character takes 20 pixels, as much as the
        // height.
        AddBlock({50, 300, 250, 320}, quality);
    }

    void AddBlock(const CSRect& rect, int quality) {
        // Every line gets a block of its own. Ink is not added here: the page is already built, so
        // a test that needs ink under a further line has to pass it to the constructor as
        // otherInk.
        CAdditionalTextBlock* const block = new CAdditionalTextBlock(rect, false, false, false);
        block->AddLine(AddLine(rect, quality));
        ContextObjects.TextBlocks.Add(block);
    }
    // This name hides the Compare of the base class, so the call has to be qualified.
    int Compare(TLostTextKind kind) const { return CShadowPair::Compare(CompareByLostText, kind); }

private:
    // Static because it runs before the base class is constructed.
    static Kst::CPtr<Scrivo::IPageObjects> buildPage(int languageKind, const CSRect& otherInk) {
        Support::CPageMaker maker(1000, 1400, 72);
        maker.Description.LanguageKind = languageKind;
        maker.AddBlackRect({50, 300, 250, 320});
        maker.AddBlackRect(otherInk);
        return maker.Build();
    }
};

}

TEST(LostTextComparator, CountsCharactersByTheKindOfTheLanguage) {
    // Ten characters are 77 percent of 13, 15 percent of 68 and 10 percent of 96. A language
    // scores under one kind and gets 0 under the other two.
    const struct {
        int LanguageKind;
        std::array<int, 3> Scores; // 10 of 13, 68 or 96 characters
    } cases[] = {{0, {77, 0, 0}}, {1, {77, 0, 0}}, {3, {0, 0, 10}}, {5, {0, 15, 0}}};
    for (const auto& [languageKind, scores] : cases) {
        const CLostLinePair pair(languageKind);
        EXPECT_EQ((std::array{pair.Compare(LTK_Recognized), pair.Compare(LTK_CJK), pair.Compare(LTK_Other)}), scores)
            << languageKind;
    }
}

TEST(LostTextComparator, CountsOnlyWhatLiesOutside) {
    CLostLinePair pair(0, 1024, {200, 500, 400, 520});
    // The document now begins in the middle of the line, and 100 of its 200 pixels are lost: 5 of
    // 13 characters.
    pair.SetDocument(pair.Second, {150, 0, 1000, 1400});
    EXPECT_EQ(pair.Compare(LTK_Recognized), 38); // 5 characters
    pair.SetDocument(pair.Second, {300, 0, 1000, 1400});
    // Half of this block lies outside too. With the first line that makes 15 characters, more than
    // 13, and the score stops at 100.
    pair.AddBlock({200, 500, 400, 520}, 1024);
    EXPECT_EQ(pair.Compare(LTK_Recognized), 100); // 15
}

TEST(LostTextComparator, WhatBothLoseHidesNothing) {
    // Much text of another page comes before the line that only the second document loses.
    CLostLinePair pair(0, 1024, {700, 100, 980, 280});
    Kst::CPointerArray<CAdditionalTextBlock> ownBlocks;
    // Sets the line's block aside so that it can be put back behind the others. The loop adds nine
    // blocks of 14 characters, 126 in all, which would fill any of the limits if they were
    // counted.
    ownBlocks.AppendAllFrom(pair.ContextObjects.TextBlocks);
    for (int top = 100; top < 280; top += 20)
        pair.AddBlock({700, top, 980, top + 20}, 1024);
    pair.ContextObjects.TextBlocks.AppendAllFrom(ownBlocks);
    // Both documents end at 600, so the blocks from 700 on are lost by both, and the line at 50 by
    // the second alone.
    pair.SetDocument(pair.First, {0, 0, 600, 1400});
    pair.SetDocument(pair.Second, {300, 0, 600, 1400});
    EXPECT_EQ(pair.Compare(LTK_Recognized), 77);
}

TEST(LostTextComparator, DoubtsWhatMayBeNoise) {
    const CSRect line(50, 300, 250, 320);
    const auto addAnotherPage = [](CLostLinePair& pair, int quality) {
        // The rectangle encloses the whole line, so the quality of the kernel alone decides how
        // much of the line is doubted.
        pair.ContextObjects.AnotherPageTextKernel->Rect = CSRect(0, 0, 280, 1400);
        pair.ContextObjects.AnotherPageTextKernel->Quality = quality;
    };
    const struct {
        const char* Name;
        std::function<void(CLostLinePair&)> Change;
        int Score;
    } cases[] = {
        {"texture", [&](CLostLinePair& pair) { pair.AddTextureArea(line); }, 69}, // 9
        {"text of the facing page", [&](CLostLinePair& pair) { addAnotherPage(pair, 1024); }, 0},
        {"perhaps of the facing page", [&](CLostLinePair& pair) { addAnotherPage(pair, 512); }, 54}, // 7
        {"beyond the edge of the paper",
            [](CLostLinePair& pair) {
                pair.ContextObjects.TextKernel->Rect = CSRect(400, 200, 900, 1200);
                // The border lies at 260 to 270 and the line ends at 250, so the line is wholly on
                // its outer side.
                pair.ContextObjects.LeftBorder.Reset(
                    new CShadowDocumentBorderHypothesis(260, 270, WholePage, {{100, 1200}}, true));
            },
            69},
        {"picture",
            [&](CLostLinePair& pair) {
                pair.ContextObjects.PictureLikeObjects.Add({line, 0, 819});
            },
            0},
        {"no picture",
            [&](CLostLinePair& pair) {
                pair.ContextObjects.PictureLikeObjects.Add({line, 0, 818});
            },
            77},
        {"part of a picture", [&](CLostLinePair& pair) { pair.ContextObjects.PictureRegions.Add(CreateRegion(line)); },
            0},
        {"dark noise",
            [](CLostLinePair& pair) {
                // The zone covers only the first 10 of the line's 200 pixels, yet nothing of the
                // line counts.
                pair.ContextObjects.NoiseInvertedZones.Add(pair.AddInvertedZone({0, 0, 60, 1400}));
            },
            0},
        {"rule",
            [](CLostLinePair& pair) {
                // A rule of 4 pixels runs through the middle of the line along its whole length,
                // as if the rule had been read as text.
                pair.AddSeparator({50, 308, 250, 312});
            },
            0},
        {"rule beside",
            [](CLostLinePair& pair) {
                pair.AddSeparator({50, 319, 250, 329});
            },
            69}, // a tenth inside
        {"part of a vertical line",
            [](CLostLinePair& pair) {
                // The vertical line encloses the short one, and it is listed among the disputed
                // lines as well.
                const Kst::CPtr<CLineFragment> vertLine = pair.AddLine({40, 0, 260, 1200});
                pair.Data.DisputedLines->AddObject(vertLine.Ptr());
            },
            0},
    };
    for (const auto& [name, change, score] : cases) {
        // A fresh pair for each case, because Change alters it.
        CLostLinePair pair;
        change(pair);
        EXPECT_EQ(pair.Compare(LTK_Recognized), score) << name;
    }
}

TEST(LostTextComparator, WantsInkAndWhiteSpace) {
    // The other ink begins 2 pixels below the line, and the line no longer counts; with 4 pixels
    // between them it counts in full.
    EXPECT_EQ(CLostLinePair(0, 1024, {50, 322, 250, 340}).Compare(LTK_Recognized), 0);
    EXPECT_EQ(CLostLinePair(0, 1024, {50, 324, 250, 340}).Compare(LTK_Recognized), 77);

    CLostLinePair pair;
    pair.AddBlock({50, 600, 250, 620}, 1024); // nothing is printed there
    EXPECT_EQ(pair.Compare(LTK_Recognized), 77);
}

TEST(LostTextComparator, ReadsDoubtfulLinesAgain) {
    // The steps below build on each other: pair and recognizer are kept, and each change stays
    // until it is replaced.
    const Kst::CPtr<Support::CFakeRecognizer> recognizer = new Support::CFakeRecognizer;
    recognizer->SetLine({u"some", u"text"});
    CLostLinePair pair(0, 715);
    EXPECT_EQ(pair.Compare(LTK_Recognized), 0); // without a recognizer
    pair.Data.Recognizer = recognizer.Ptr();
    // Now the characters that were read count instead of the length: 8 of 13.
    EXPECT_EQ(pair.Compare(LTK_Recognized), 62);
    recognizer->Text->Lines[0].Words[0].Variants[0].Kind = 14; // only marks
    EXPECT_EQ(pair.Compare(LTK_Recognized), 31);
    // SetLine replaces the text, marks included. The word of equal letters does not count either,
    // which leaves the 4 characters of the other word.
    recognizer->SetLine({u"IIII", u"text"});
    EXPECT_EQ(pair.Compare(LTK_Recognized), 31);
    recognizer->Text->Lines.Add(recognizer->Text->Lines[0]);
    EXPECT_EQ(pair.Compare(LTK_Recognized), 0); // two lines
    // The recognizer still returns two lines, so the 54, or 7 of 13 characters, cannot come from
    // reading.
    pair.ContextObjects.AnotherPageTextKernel->Rect = CSRect(0, 0, 280, 1400);
    pair.ContextObjects.AnotherPageTextKernel->Quality = 0;
    EXPECT_EQ(pair.Compare(LTK_Recognized), 54); // by its length
}
