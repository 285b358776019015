#include "Segmentation/Finders/Shadows/Comparison/ShadowPair.h"
#include "Support/FakeRecognizer.h"

#include <functional>

using namespace Folian;

namespace {

const CSRect WholePage(0, 0, 1000, 1400);

// A vertical line at the left side of the page, which the second document loses.
class CVertLinePair : public Support::CShadowPair {
public:
    explicit CVertLinePair(int languageKind = 0, int quality = 1024, const CSRect& otherInk = {})
        : CShadowPair(WholePage, {300, 0, 1000, 1400}, buildPage(languageKind, otherInk)) {
        Line = AddLine({50, 300, 70, 500}, quality);
        Data.DisputedLines->AddObject(Line);
    }

    CLineFragment* Line;

    int Compare() const { return CShadowPair::Compare(CompareByVertLines); }

private:
    static Kst::CPtr<Scrivo::IPageObjects> buildPage(int languageKind, const CSRect& otherInk) {
        Support::CPageMaker maker(1000, 1400, 72);
        maker.Description.LanguageKind = languageKind;
        maker.AddBlackRect({50, 300, 70, 500});
        maker.AddBlackRect(otherInk);
        return maker.Build();
    }
};

}

TEST(VertLinesComparator, CountsLinesByTheirLength) {
    // 10 characters of 2 to 26, or of 12.
    const struct {
        int LanguageKind;
        int Score;
    } cases[] = {{0, 33}, {3, 83}, {5, 0}};
    for (const auto& [languageKind, score] : cases)
        EXPECT_EQ(CVertLinePair(languageKind).Compare(), score) << languageKind;
}

TEST(VertLinesComparator, LooksAtTheSidesThatOneDocumentLoses) {
    CVertLinePair pair;
    pair.SetDocument(pair.First, {80, 0, 1000, 1400}); // the line stands a text height outside
    EXPECT_EQ(pair.Compare(), 33);
    pair.SetDocument(pair.First, {90, 0, 1000, 1400});
    EXPECT_EQ(pair.Compare(), 0);
    pair.SetDocument(pair.First, {0, 500, 1000, 1400});
    EXPECT_EQ(pair.Compare(), 0);
}

TEST(VertLinesComparator, DoubtsWhatMayBeNoise) {
    const struct {
        const char* Name;
        std::function<void(CVertLinePair&)> Change;
        int Score;
    } cases[] = {
        {"text of the facing page",
            [](CVertLinePair& pair) {
                pair.ContextObjects.AnotherPageTextKernel->Rect = CSRect(0, 0, 280, 1400);
                pair.ContextObjects.AnotherPageTextKernel->HasConfidentText = true;
            },
            0},
        {"part of a word",
            [](CVertLinePair& pair) {
                pair.AddWord({40, 290, 240, 510}, 512);
            },
            0},
        {"part of a blot",
            [](CVertLinePair& pair) {
                pair.AddWord({40, 290, 240, 510}, 511);
            },
            33},
        {"rule",
            [](CVertLinePair& pair) {
                pair.AddSeparator({55, 300, 60, 500});
            },
            0},
        {"edge",
            [](CVertLinePair& pair) {
                pair.AddGradientSeparator({55, 300, 60, 500});
            },
            0},
        {"picture under sure text",
            [](CVertLinePair& pair) {
                pair.ContextObjects.PictureLikeObjects.Add({{0, 0, 200, 800}, 0, 1024});
            },
            33},
    };
    for (const auto& [name, change, score] : cases) {
        CVertLinePair pair;
        change(pair);
        EXPECT_EQ(pair.Compare(), score) << name;
    }
    EXPECT_EQ(CVertLinePair(0, 1024, {50, 503, 70, 600}).Compare(), 0); // goes on below
}

TEST(VertLinesComparator, ReadsDoubtfulLinesAgain) {
    const Kst::CPtr<Support::CFakeRecognizer> recognizer = new Support::CFakeRecognizer;
    recognizer->SetLine({u"fourteen", u"signs."});
    CVertLinePair pair(0, 800);
    EXPECT_EQ(pair.Compare(), 0);
    pair.Data.Recognizer = recognizer.Ptr();
    EXPECT_EQ(pair.Compare(), 50);
    recognizer->Text->Lines[0].Words[0].Variants[0].Number = 1;
    EXPECT_EQ(pair.Compare(), 21); // 7 of them
}
