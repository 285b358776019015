#include "Finders/ColumnGaps/Division/DivisionGraphEdgeFeatures.h"
#include "Finders/ColumnGaps/Division/DivisionGraphEdgePenaltyCalculator.h"
#include "Finders/ColumnGaps/Division/DivisionWord.h"
#include "Support/PageMaker.h"

#include <Classification.h>
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <RegionTools.h>
#include <UnicodeStr.h>

namespace {

using namespace Folian;

struct CWord {
    CSRect Rect;
    int Quality = 1024;
    int MarkQuality = 0;
    TDivisionWordKind Kind = DWK_Text;

    void CopyTo(CDivisionWord& word) const {
        if (Kind != DWK_Text)
            return;
        word.SetTextQuality(Quality);
        word.SetMarkQuality(MarkQuality);
    }
};

// A page with a horizontal rule, a vertical one and an inverted zone.
Kst::CPtr<Scrivo::IPageObjects> createPage() {
    Support::CPageMaker maker;
    maker.AddHorzRule(100, 500, 400);
    maker.AddVertRule(600, 100, 400);
    maker.AddDarkArea({1000, 100, 1400, 400});
    maker.AddLine(1050, 250, u"light words in the dark");
    return maker.Build();
}

double getFeature(const char* name, const CWord& first, const CWord& second) {
    static const Kst::CPtr<Scrivo::IPageObjects> page = createPage();
    const CSRect area(0, 0, 1600, 1200);
    const Kst::CArray<int> expectedGaps = {800};
    CDivisionWord firstWord(first.Rect, first.Kind);
    CDivisionWord secondWord(second.Rect, second.Kind);
    first.CopyTo(firstWord);
    second.CopyTo(secondWord);
    const CDivisionGraphEdgeFeatures features = {
        *page->GetExtractedObjects(), area, expectedGaps, 20, 30, firstWord, secondWord};
    return CFeatureInfo::GetMap()
        .Get(Kst::CUnicodeString(u"MCDivisionGraphEdge.") + Kst::CUtfConverter::FromUtf8(name))
        ->Calculate<double>(features);
}

TEST(DivisionGraphEdgeFeatures, CompareTwoWords) {
    const CWord word = {{100, 700, 200, 720}};
    const struct {
        const char* Feature;
        CWord First;
        CWord Second;
        double Value;
    } cases[] = {
        {"ScoreByAbsHorzDistance", word, {{240, 700, 400, 720}}, 0.5},
        {"ScoreByHorzDistance", word, {{220, 700, 400, 710}}, 0.5}, // by the lower word
        {"ScoreByAlignment", word, {{140, 740, 240, 760}}, 0.5},
        {"ScoreByAlignment", word, {{110, 740, 220, 760}}, 0},
        {"ScoreByKernelHeightDifference", word, {{100, 740, 200, 770}}, 0.5},
        {"ScoreByKernelVertDistance", word, {{100, 765, 200, 785}}, 0.5},
        {"ScoreByKernelVertDistance", word, {{100, 750, 200, 770}}, 0},
        {"ScoreByMinQuality", word, {{240, 700, 400, 720}, 512}, 0.5},
        {"ScoreByQualityDifference", word, {{240, 700, 400, 720}, 768}, 0.25},
        {"ScoreByPunctuationQualityDifference", word, {{240, 700, 400, 720}, 1024, 768}, 0.75},
        {"ScoreByDivisionFromOtherSource", word, {{240, 700, 400, 720}, 0, 0, DWK_Object}, 1},
        {"ScoreByDivisionFromOtherSource", word, {{240, 700, 400, 720}, 0, 0, DWK_Separator}, 0},
        {"ScoreByDivisionTextFromHorzSeparator", {{0, 0, 9, 9}, 0, 0, DWK_Separator}, {{0, 9, 9, 20}, 256}, 0.25},
        {"ScoreByDivisionTextFromHorzSeparator", word, word, 0},
        {"ScoreByPossibleIntercolumns", {{600, 700, 790, 720}}, {{810, 700, 990, 720}}, 1},
        {"ScoreByPossibleIntercolumns", {{600, 700, 690, 720}}, {{710, 700, 790, 720}}, 0},
        {"ScoreByDividedIncutByIntercolumn", {{600, 700, 790, 720}}, {{600, 740, 990, 760}}, 1},
        {"ScoreByDividedIncutByIntercolumn", {{600, 700, 900, 720}}, {{600, 740, 990, 760}}, 0},
        {"ScoreByHorzBlackSeparatorBetween", {{300, 470, 500, 490}}, {{300, 510, 500, 530}}, 0.5},
        {"ScoreByVertBlackSeparatorBetween", {{500, 390, 590, 410}}, {{610, 390, 700, 410}}, 0.5},
        {"ScoreByIntercolumnBlackSeparator", {{500, 300, 700, 320}}, {{500, 420, 590, 440}}, 1},
        {"ScoreByIntercolumnBlackSeparator", {{500, 300, 700, 320}}, {{500, 420, 650, 440}}, 0}, // over both
        {"ScoreByNearbyInvertedZone", {{900, 200, 1100, 220}}, {{900, 420, 1100, 440}}, 0.5},
        {"ScoreByNearbyInvertedZone", {{900, 200, 1100, 220}, 101}, {{900, 420, 1100, 440}}, 0},
    };
    for (const auto& [feature, first, second, value] : cases) {
        EXPECT_NEAR(getFeature(feature, first, second), value, 0.001) << feature;
        EXPECT_NEAR(getFeature(feature, second, first), value, 0.001) << feature << ", words exchanged";
    }
}

TEST(DivisionGraphEdgePenaltyCalculator, KeepsTextTogether) {
    const Kst::CPtr<Scrivo::IPageObjects> page = createPage();
    const CSRect area(0, 0, 1600, 1200);
    const Kst::CArray<int> expectedGaps;
    const CDivisionGraphEdgePenaltyCalculator calculator(*page->GetExtractedObjects(), area, expectedGaps, 20, 30);
    const auto getPenalty = [&](const CWord& first, const CWord& second) {
        CDivisionWord firstWord(first.Rect, first.Kind);
        CDivisionWord secondWord(second.Rect, second.Kind);
        first.CopyTo(firstWord);
        second.CopyTo(secondWord);
        return calculator.CalculatePenalty(firstWord, secondWord);
    };
    const CWord word = {{100, 700, 200, 720}};
    EXPECT_GT(getPenalty(word, {{210, 700, 400, 720}}), 150);
    EXPECT_LT(getPenalty(word, {{280, 700, 400, 720}}), 100);
    EXPECT_EQ(getPenalty(word, {{199, 700, 400, 720}}), -1);

    // A shape may reach around a word without touching it.
    const Kst::CPtr<Image::IRegion> shape = CreateRegion(Kst::CRect(50, 730, 400, 800));
    shape->UniteRect({250, 650, 400, 800});
    const CDivisionWord shapedWord(*shape, DWK_Object);
    EXPECT_NE(calculator.CalculatePenalty(shapedWord, CDivisionWord(word.Rect, DWK_Text)), -1);
    EXPECT_EQ(calculator.CalculatePenalty(shapedWord, CDivisionWord(CSRect(100, 700, 200, 740), DWK_Text)), -1);
    EXPECT_EQ(calculator.CalculatePenalty(shapedWord, shapedWord), -1);
}

}
