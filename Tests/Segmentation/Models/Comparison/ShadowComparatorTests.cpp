#include "FoundLayout/FoundChartBlock.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Models/Comparison/ShadowComparator.h"
#include "Models/Wrappers/ShadowDocumentModelInstance.h"
#include "Segmentation/Models/Comparison/ReadingsMaker.h"
#include <Classification.h>
#include <ObjectFactory.h>

using namespace Folian;

namespace {

constexpr int Edge = 800; // of the shadow, on its right

// The type of the page is 41 pixels high, as no reading has measured it.
class ShadowComparator : public testing::Test {
protected:
    using CInstance = Support::CReadingsMaker::CInstance;
    using CBlock = Support::CReadingsMaker::CBlock;

    Support::CReadingsMaker readings;

    CInstance makeShadow(const Image::IRegion* sheet = nullptr) const {
        const CSRect rect(Edge, 0, 1600, 1200);
        CDocumentModelContext innerContext = readings.Context;
        innerContext.SetAnalysedArea(CreateRegion(Kst::CRect(rect)).Ptr());
        const CInstance inner = new Support::CTestInstance(innerContext, 900, DM_SingleColumnModel, rect);
        return new CShadowDocumentModelInstance(
            readings.Context, rect, inner, readings.Context.GetAnalysedArea(), 900, sheet);
    }
    int compare(std::initializer_list<CBlock> blocks) const {
        return readings.Compare(CompareByShadow, *makeShadow(), *readings.Make(blocks));
    }
    int compare(const CBlock& block) const { return compare({block}); }

    static CBlock makeText(const CSRect& rect, int kind, bool isVertical = false) {
        const Kst::CPtr<CFoundTextBlock> text = new CFoundTextBlock(CreateRegion(Kst::CRect(rect)).Ptr());
        text->SetKind(kind);
        text->SetVertical(isVertical);
        return text;
    }
    static CBlock makeChart(const CSRect& rect) {
        return new CFoundChartBlock(nullptr, CreateRegion(Kst::CRect(rect)).Ptr());
    }
    static Kst::CPtr<CFoundPictureBlock> makePicture(
        const CSRect& rect, Scrivo::TPictureKind kind = Scrivo::PIK_Picture) {
        return new CFoundPictureBlock(CreateRegion(Kst::CRect(rect)).Ptr(), kind);
    }
};

}

TEST_F(ShadowComparator, JudgesWhatShadowsHide) {
    EXPECT_EQ(compare(makeText({900, 100, 1500, 500}, FTK_Text)), 0); // nothing lost
    const auto text = readings.Make({makeText({100, 100, 300, 200}, FTK_NotAnalysed)});
    EXPECT_EQ(readings.Compare(CompareByShadow, *text, *readings.Make({})), 0);
    // Both lose the same.
    EXPECT_EQ(readings.Compare(CompareByShadow, *makeShadow(), *makeShadow()), 0);
}

TEST_F(ShadowComparator, LostTextWithoutLines) {
    const Kst::CPtr<CFoundTextBlock> runningTitle =
        new CFoundTextBlock(CreateRegion(Kst::CRect(0, 100, 300, 200)).Ptr());
    runningTitle->SetQuality(CQuality::BestQuality);
    EXPECT_EQ(compare(runningTitle), -8);
    const struct {
        CSRect Rect;
        int Kind;
        bool IsVertical;
        int Votes;
    } cases[] = {
        {{100, 100, 300, 400}, FTK_NotAnalysed, false, -33},
        {{100, 100, 300, 400}, FTK_Text, false, 0},
        {{4, 100, 300, 400}, FTK_Text, false, 0},
        {{3, 100, 300, 400}, FTK_Text, false, 31}, // at the border of the page
        {{100, 100, 222, 467}, FTK_Text, false, 31}, // too thin for lines
        {{100, 100, 223, 500}, FTK_Text, false, 0},
        {{100, 100, 222, 466}, FTK_Text, false, 0},
        {{100, 100, 467, 222}, FTK_Text, false, 0},
        {{100, 100, 467, 222}, FTK_Text, true, 31},
        {{100, 100, 466, 222}, FTK_Text, true, -4}, // nobody has read vertical text
        {{100, 100, 300, 400}, FTK_RunningTitle, true, -25},
        {{100, 100, 300, 400}, FTK_RunningTitle, false, 0},
    };
    for (const auto& test : cases) {
        EXPECT_EQ(compare(makeText(test.Rect, test.Kind, test.IsVertical)), test.Votes)
            << test.Rect.Left << " " << test.Rect.Right << " " << test.Kind;
    }
}

// A good line speaks against the shadow, specks for it, and so does a rule over the block.
TEST_F(ShadowComparator, LostLines) {
    const CSRect line(readings.PageMaker.AddLine(100, 300, u"some words of ordinary running text"));
    readings.PageMaker.AddHorzRule(100, 600, 500, 6);
    for (int i = 0; i < 4; i++) {
        Scrivo::CDescribedWord speck;
        speck.Rect = readings.PageMaker.AddBlackRect({100 + 80 * i, 900, 140 + 80 * i, 990});
        speck.Text = u"|";
        speck.Confidence = 5;
        readings.PageMaker.Description.Words.push_back(speck);
    }
    readings.Build();
    EXPECT_EQ(compare(makeText(line, FTK_Text)), -31);
    EXPECT_EQ(compare(makeText({80, 850, 500, 1010}, FTK_Text)), 31);
    EXPECT_EQ(compare(makeText({100, 550, 500, 650}, FTK_Text)), 3); // 62 * 2400 / 40000
}

TEST_F(ShadowComparator, WordsBesideWhatIsLost) {
    const CBlock table = readings.MakeTable({100, 200, 500, 400}, {300}, {300});
    EXPECT_EQ(compare(table), -2);
    EXPECT_EQ(compare(readings.MakeTable({2, 200, 500, 400}, {300}, {300})), 31);
    // Two words of 25 and more pixels height make up a quarter of the table.
    readings.PageMaker.AddLine(600, 250, u"text");
    readings.Build();
    EXPECT_EQ(compare(table), -2);
    readings.PageMaker.AddLine(600, 300, u"text");
    readings.Build();
    EXPECT_EQ(compare(table), 31);
    EXPECT_EQ(compare({table, makeText({590, 210, 700, 320}, FTK_NotAnalysed)}), -2 - 33);
}

TEST_F(ShadowComparator, Charts) {
    const auto drawRules = [&](int left) {
        for (int i = 0; i < 3; i++)
            readings.PageMaker.AddHorzRule(left, 400 + 60 * i, left + 150);
        readings.PageMaker.AddVertRule(left + 200, 400, 550);
        readings.PageMaker.AddVertRule(left + 250, 400, 550);
        readings.Build();
    };
    // Lost with white all around it: 42 rows of 42, and more are looked at.
    EXPECT_EQ(compare(makeChart({200, 300, 700, 600})), -139);
    EXPECT_EQ(compare(makeChart({200, 300, 1200, 600})), 1);
    drawRules(300);
    EXPECT_EQ(compare(makeChart({200, 300, 700, 600})), -144);
    EXPECT_EQ(compare(makeChart({200, 300, 1200, 600})), -2);
}

TEST_F(ShadowComparator, CutTables) {
    const CBlock table = readings.MakeTable({100, 200, 1200, 400}, {600}, {300});
    EXPECT_EQ(compare(table), 0);
    EXPECT_EQ(compare(readings.MakeTable({3, 200, 1200, 400}, {600}, {300})), 0);
    readings.PageMaker.AddHorzRule(120, 298, 780);
    readings.PageMaker.AddHorzRule(120, 350, 780); // along no split
    readings.Build();
    EXPECT_EQ(compare(table), -31);
}

// The edge of the shadow runs through the middle of one line and through the first word of the other.
TEST_F(ShadowComparator, CutLines) {
    const CSRect middle(readings.PageMaker.AddLine(300, 300, u"in a line of running text with some words"));
    const CSRect begin(readings.PageMaker.AddLine(770, 600, u"in a line of running text with some words"));
    readings.Build();
    EXPECT_EQ(compare(makeText(middle, FTK_Text)), -31);
    EXPECT_EQ(compare(makeText(begin, FTK_Text)), -32);
}

namespace {

// Finds all regions equally descriptive.
class CPictureJudge : public IClassifier {
public:
    static inline CQuality Quality;

    CPictureJudge() { description.Targets = CClassificationTargets({u"2"}); }
    int Classify(const CObjectFeatures&) const override { return 0; }
    CQuality GetTargetQuality(const CObjectFeatures&, int) const override { return Quality; }
    const CModelDescription& GetDescription() const override { return description; }

private:
    CModelDescription description;
};

}

TEST_F(ShadowComparator, Pictures) {
    const Kst::CClassRegistrar<CPictureJudge> registrar{u"Folian.Model.Pictures.Pictures.PictureDescriptive"};
    const CSRect large(100, 100, 700, 1100);
    const CSRect small(100, 100, 196, 200); // a hundredth of the kept area
    const auto compareWith = [this](int quality, const CSRect& rect) {
        CPictureJudge::Quality = quality;
        return compare(makePicture(rect));
    };
    // Large white space all around is enough for a picture. It counts up to 67 besides.
    EXPECT_EQ(compareWith(0, large), -211 - 67);
    readings.PageMaker.AddBlackRect({715, 300, 775, 360}); // leaves 23 of them
    readings.PageMaker.AddBlackRect({205, 120, 265, 180});
    readings.Build();
    EXPECT_EQ(compareWith(0, large), 105 - 23);
    EXPECT_EQ(compareWith(1024, large), -211 - 23);
    EXPECT_EQ(compareWith(0, small), 2);
    EXPECT_EQ(compareWith(1024, small), -4);
    EXPECT_EQ(compare(makePicture(small, Scrivo::PIK_Screenshot)), -5);
    const auto surePicture = makePicture(small);
    surePicture->SetSecondFlag(true);
    EXPECT_EQ(compare(surePicture), -40);
    const Kst::CRect word = readings.PageMaker.AddLine(710, 600, u"word");
    EXPECT_EQ(word.Left, 710);
    readings.Build();
    EXPECT_EQ(compareWith(0, large), 105 - 14);

    readings.PageMaker.Options.IsPhoto = true;
    readings.Build();
    EXPECT_EQ(compare(makePicture(large)), 31 - 14);
    const auto cutPicture = makePicture({100, 200, 1100, 300});
    EXPECT_EQ(compare(cutPicture), 12); // for each 8 pixels of height
    readings.PageMaker.AddGrid({100, 1100}, {200, 300});
    readings.Build();
    EXPECT_EQ(compare(cutPicture), 12 - 5);
}

// The dark ground around a document looks like a picture with text on it. What reaches beyond the paper is none.
TEST_F(ShadowComparator, DarkFrames) {
    const Kst::CClassRegistrar<CPictureJudge> registrar{u"Folian.Model.Pictures.Pictures.PictureDescriptive"};
    CPictureJudge::Quality = 1024;
    const auto compareOn = [this](const Kst::CRect& sheet, const CSRect& picture) {
        return readings.Compare(
            CompareByShadow, *makeShadow(CreateRegion(sheet).Ptr()), *readings.Make({makePicture(picture)}));
    };
    const CSRect page(0, 0, 1600, 1200);
    EXPECT_EQ(compareOn({60, 0, 1600, 1200}, page), 31);
    EXPECT_LT(compareOn(Kst::CRect(page), page), -100); // a picture behind the text
    EXPECT_LT(compareOn({60, 0, 1600, 1200}, {0, 0, 1600, 1100}), -100); // a picture that runs off the paper
}
