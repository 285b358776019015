/*
 * Checks the thirteen features by which a lost page number speaks against a document. The fixture
 * draws ink at the foot of the page, puts a text line on it and lets a fake recognizer answer with
 * given words. The second document ends above that line, so only the first one keeps it. Tests
 * change the recognizer, the surroundings or the shape of the number, then compare; the features
 * fill up from the front as the checks are passed.
 */
#include "Segmentation/Finders/Shadows/Comparison/ShadowPair.h"
#include "Support/FakeRecognizer.h"

#include <functional>

using namespace Folian;

namespace {

const CSRect WholePage(0, 0, 1000, 1400);
const CSRect PageNumber(480, 1340, 510, 1360); // one and a half times as long as high

using CFeatures = std::array<double, 13>;

// A page number at the bottom, which the second document loses.
class CPageNumberPair : public Support::CShadowPair {
public:
    explicit CPageNumberPair(const CSRect& rect = PageNumber, int languageKind = 0)
        : CShadowPair(WholePage, {0, 0, 1000, 1300}, buildPage(rect, languageKind)) {
        AddLine(rect);
        Recognizer->SetLine({u"17"});
        Data.Recognizer = Recognizer.Ptr();
    }

    const Kst::CPtr<Support::CFakeRecognizer> Recognizer = new Support::CFakeRecognizer;

    CFeatures Compare() const { return CShadowPair::Compare(CompareByNumericalRT); }

private:
    // Static because it runs while the arguments of the base class are prepared, before any part
    // of the pair exists.
    static Kst::CPtr<Scrivo::IPageObjects> buildPage(const CSRect& rect, int languageKind) {
        Support::CPageMaker maker(1000, 1400, 72);
        maker.Description.LanguageKind = languageKind;
        maker.AddBlackRect(rect);
        return maker.Build();
    }
};

}

TEST(NumericalRTComparator, ReadsPageNumbers) {
    // The number is 30 pixels long and 20 high, and this ratio is the weight it brings to each
    // check it passes.
    constexpr double e = 1.5;
    const struct {
        std::initializer_list<const char16_t*> Words;
        CFeatures Features;
    } cases[] = {
        {{u"17"}, {e, e, e, e, e, e, e, e, 0, 2, 0, 1, 0}},
        {{u"page", u"7"}, {e, e, e, e, e, e, e, e, 0, 1, 1, 1, 0}}, // g looks like a 9
        {{u"l"}, {e, e, e, e, e, e, e, e, 1, 0, 1, 1, 0}},
        {{u"text"}, {e, e, e, e, e, e, e, e, 0, 0, 0, 0, 0}},
        {{}, {e, e, e, e, e, e, e, e, 0, 0, 0, 0, -1}},
    };
    for (const auto& [words, features] : cases) {
        CPageNumberPair pair;
        pair.Recognizer->SetLine(words);
        EXPECT_EQ(pair.Compare(), features) << words.size();
    }
    // Nothing was read here, so the last feature stays 0; a reading that fails, without words or
    // with two lines, gives -1.
    const CFeatures unread{e, e, e, e, e, e, e, e, 0, 0, 0, 0, 0};
    EXPECT_EQ(CPageNumberPair(PageNumber, 3).Compare(), unread);
    CPageNumberPair pair;
    pair.Recognizer->Text->Lines.Add(pair.Recognizer->Text->Lines[0]);
    EXPECT_EQ(pair.Compare()[12], -1);
    pair.Data.Recognizer = nullptr;
    EXPECT_EQ(pair.Compare(), unread);
}

TEST(NumericalRTComparator, StopsAfterTheFirstCheckThatFails) {
    constexpr double e = 1.5;
    // Features left out of a list are zero, so the number of leading values tells how far the
    // checks got.
    const struct {
        const char* Name;
        std::function<void(CPageNumberPair&)> Change;
        CFeatures Features;
    } cases[] = {
        {"part of a vertical line",
            [](CPageNumberPair& pair) {
                // The word is 50 by 1300 pixels and thus vertical; the line goes to the disputed
                // ones, not to those of the context.
                const Kst::CPtr<CLineFragment> line = new CLineFragment(pair.AddWord({470, 100, 520, 1400}, 614));
                pair.Data.DisputedLines->AddObject(line.Ptr());
            },
            {e}},
        {"picture",
            [](CPageNumberPair& pair) {
                pair.ContextObjects.PictureLikeObjects.Add({{400, 1300, 600, 1400}, 0, 819});
            },
            {e, e, e}},
        {"rule",
            [](CPageNumberPair& pair) {
                pair.AddSeparator({480, 1350, 600, 1352});
            },
            {e, e, e, e}},
    };
    for (const auto& [name, change, features] : cases) {
        CPageNumberPair pair;
        change(pair);
        EXPECT_EQ(pair.Compare(), features) << name;
    }
    // The limit itself still passes: 80 / 20 = 4, while 81 / 20 = 4.05 gives no features at all.
    EXPECT_EQ(CPageNumberPair({480, 1340, 560, 1360}).Compare()[1], 4);
    EXPECT_EQ(CPageNumberPair({480, 1340, 561, 1360}).Compare(), CFeatures{}); // too long
}

TEST(NumericalRTComparator, WeighsTextureAndTheFacingPage) {
    CPageNumberPair pair;
    // The texture covers 15 of the 30 pixels, which halves 1.5 to 0.75. The facing page covers 6
    // of 30, a fifth, which leaves 1024 - 204 = 820.
    pair.AddTextureArea({480, 1340, 495, 1360});
    pair.ContextObjects.AnotherPageTextKernel->Rect = CSRect(0, 100, 486, 1200);
    const CFeatures features = pair.Compare();
    EXPECT_EQ(features[6], 0.75);
    EXPECT_EQ(features[7], 1.5 * 820 / 1024);
}

TEST(NumericalRTComparator, StopsAfterThreeNumerals) {
    CPageNumberPair pair;
    for (int i = 0; i < 3; i++) { // narrower ones come later
        const CSRect rect(100 + 50 * i, 1340, 125 + 50 * i, 1360);
        pair.AddLine(rect);
    }
    pair.Recognizer->SetLine({u"123"});
    // Four lines read as 123 would add up to 12 digits; 3 shows that the search ended with the
    // first line.
    EXPECT_EQ(pair.Compare()[9], 3);
    pair.Recognizer->SetLine({u"text"});
    // The four ratios add up to 1.5 + 3 * 1.25 = 5.25; without one of them the sum would be 4 at
    // most.
    EXPECT_GT(pair.Compare()[0], 5); // all of them are looked at
}
