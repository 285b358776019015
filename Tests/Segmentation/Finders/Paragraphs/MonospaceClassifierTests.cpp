#include "Finders/Paragraphs/MonospaceClassifier.h"
#include "Segmentation/Objects/Text/LineMaker.h"
#include <Classification.h>
#include <gtest/gtest.h>
#include <TextLayer.h>
#include <vector>

using namespace Folian;

namespace {

// Letters 30 pixels apart.
class CTextRun final : public IXTextRun {
public:
    explicit CTextRun(const Kst::CUnicodeString& text) : text(text) {}

    int GetCharactersCount() const override { return text.Length(); }
    void GetCharacter(int index, CXCharacter& character) const override {
        character.Char = text[index];
        character.Rect = {30 * index, 0, 30 * index + 12, 20};
    }
    int GetOrder() const override { return 0; }
    int GetStyle() const override { return 0; }
    int GetWritingMode() const override { return 0; }
    int GetOrientationCode() const override { return 0; }

private:
    Kst::CUnicodeString text;
};

class MonospaceClassifier : public testing::Test {
protected:
    const Support::CLineMaker maker;
    CLineObjects lines;

    // A word that begins at x 0 and has letters of 20 pixels at these places.
    CWordFragment& addLine(const std::vector<int>& letters, int width = 12) {
        const int top = 50 * lines.Size();
        lines.Add(maker.MakeLine({0, top, 1000, top + 20}));
        const Kst::CPtr<CRasterObjectInfo> info = new CRasterObjectInfo;
        for (const int left : letters)
            info->AddComponent(new CRasterComponent({left, top, left + width, top + 20}));
        CWordFragment& word = *lines.Last()->GetFragments().First();
        word.SetRasterInfo(info.Ptr());
        return word;
    }
    double calculate(const char16_t* feature) const {
        CFeaturesSet set;
        set.Add(Kst::CUnicodeString(u"Monospace.") + feature);
        return CMonospaceFeaturesCalculator(*maker.Page, lines).CalculateFeatures(set).GetValues()->GetAsDouble(0);
    }
    CQuality classify() const { return CMonospaceClassifier(maker.Page.Ptr(), lines).CalculateQuality(); }
};

std::vector<int> makeRow(int first, int distance, int count) {
    std::vector<int> places;
    for (int i = 0; i < count; i++)
        places.push_back(first + distance * i);
    return places;
}

}

TEST_F(MonospaceClassifier, MeasuresDistancesAndWidths) {
    addLine({0, 20, 40, 62, 82, 102, 127, 145, 165}); // 25 is no sure distance
    addLine({0, 800}, 16); // too far from each other
    const std::pair<const char16_t*, double> values[] = {
        {u"DiffMedianDistanceAndMedianPlus2", 4.0 / 8},
        {u"DiffGoodWidthLetterDistanceAndMedianPlus2", 4.0 / 7},
        {u"DiffMeanDistanceAnd1Percentile", 0},
        {u"PercentageGoodLettersDistanceAroundMedian", 5.0 / 7},
        {u"PercentageGoodLettersDistanceAroundMedian2", 1},
        {u"DistanceDeviation", 1.9325 / 20.625},
        {u"GoodWidthLetterDistanceDeviation", 1.0690 / 20},
        {u"WidthsDeviation", 1.5427 / 12.7273},
    };
    for (const auto& [feature, value] : values)
        EXPECT_NEAR(calculate(feature), value, 1e-4) << &feature - &values[0].first;
}

TEST_F(MonospaceClassifier, LettersOfAllLinesStandInColumns) {
    for (int i = 0; i < 10; i++)
        addLine(makeRow(0, 24, 40));
    addLine(makeRow(8, 24, 40));
    EXPECT_DOUBLE_EQ(calculate(u"LowerPartLengthOfXProjectionsHisto05"), 78.0 / 118);
    EXPECT_DOUBLE_EQ(calculate(u"LowerPartLengthOfXProjectionsHisto01"), 39.0 / 119);
}

TEST_F(MonospaceClassifier, TakesLettersFromTheTextLayer) {
    const Kst::CPtr<CXObjectInfo> info = new CXObjectInfo;
    info->AddItem(new CXTextRunObjectInfo(new CTextRun(u"typed, so"), 0, 9));
    addLine({0, 17}).SetXObjectInfo(info.Ptr());
    const CMonospaceFeaturesCalculator calculator(*maker.Page, lines);
    EXPECT_EQ(calculator.GetWidths().Total, 7); // without comma and space
    EXPECT_EQ(calculator.GetDistances().Counts[30], 5);
}

TEST_F(MonospaceClassifier, TellsTypewriterTextFromPrint) {
    EXPECT_EQ(classify(), CQuality::UndefinedQuality);
    addLine({0});
    EXPECT_EQ(classify(), CQuality::UndefinedQuality);
    addLine(makeRow(0, 24, 40));
    EXPECT_GT(classify(), 900);
    addLine(
        {0, 14, 30, 55, 70, 96, 110, 120, 145, 180, 190, 214, 230, 262, 270, 290, 315, 330, 352, 361, 390, 402, 429});
    addLine(
        {0, 9, 30, 50, 73, 96, 107, 120, 149, 170, 190, 211, 230, 256, 270, 290, 315, 330, 352, 361, 390, 402, 429});
    EXPECT_LT(classify(), 100);
}
