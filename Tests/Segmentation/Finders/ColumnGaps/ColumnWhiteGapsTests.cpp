#include "Finders/ColumnGaps/ColumnWhiteGaps.h"
#include "Segmentation/Objects/Text/LineMaker.h"
#include <gtest/gtest.h>
#include <TextLayer.h>
#include <XObjectInfo.h>

using namespace Folian;

namespace {

using CColumnDescription = CTextColumnQualityCalculator::CColumnDescription;

class CTextRun final : public IXTextRun {
public:
    explicit CTextRun(const Kst::CUnicodeString& text) : text(text) {}

    int GetCharactersCount() const override { return text.Length(); }
    void GetCharacter(int index, CXCharacter& character) const override { character.Char = text[index]; }
    int GetOrder() const override { return 0; }
    int GetStyle() const override { return 0; }
    int GetWritingMode() const override { return 0; }
    int GetOrientationCode() const override { return 0; }

private:
    Kst::CUnicodeString text;
};

// Lines of two words with letters of 20 pixels, and white from 310 to 350 through all of them.
class ColumnWhiteGaps : public testing::Test {
protected:
    Support::CPageMaker page{200, 200};
    const Support::CLineMaker maker;
    CColumnDescription column;
    const CWhiteSeparator separator{{310, 0, 350, 2000}, true, 1024};

    void addLine(int begin, int leftEdge, int rightEdge, int end) {
        const int top = 50 * column.Lines.Size();
        column.Lines.Add(
            maker.MakeLine({{begin, top, leftEdge, top + 20}, {rightEdge, top, end, top + 20}}, top, top + 20));
    }
    CWhiteGap makeGap(int linesCount) const { return {separator, 0, linesCount - 1, 20}; }
};

}

TEST_F(ColumnWhiteGaps, BothSidesHaveEnoughText) {
    struct CCase {
        int LeftWidth;
        int RightWidth;
        int ScanQuality;
        int DigitalQuality;
        int SyntheticQuality;
        int DigitalSyntheticQuality;
    };
    for (const CCase& i : {CCase{101, 500, 512, 1024, 341, 0}, {81, 500, 0, 512, 0, 0}, {500, 60, 512, 614, 0, 0},
             {500, 150, 1024, 1024, 1024, 512}}) {
        column.Lines.DeleteAll();
        addLine(300 - i.LeftWidth, 300, 360, 360 + i.RightWidth);
        const auto expectQuality = [&](bool isDigital, bool isSynthetic, int quality) {
            page.Options.InfoKind = isDigital ? 2 : 0;
            page.Options.IsSynthetic = isSynthetic;
            const auto built = page.Build();
            EXPECT_EQ(CalculateGapSidesQuality(CColumnOnPage(column, *built), makeGap(1), 20), quality)
                << i.LeftWidth << " " << i.RightWidth << isDigital << isSynthetic;
        };
        expectQuality(false, false, i.ScanQuality);
        expectQuality(true, false, i.DigitalQuality);
        expectQuality(false, true, i.SyntheticQuality);
        expectQuality(true, true, i.DigitalSyntheticQuality);
    }
}

TEST_F(ColumnWhiteGaps, ColumnsOfNumbersAreWider) {
    page.Options.InfoKind = 2;
    page.Options.IsSynthetic = true;
    const auto built = page.Build();
    addLine(0, 300, 360, 510);
    for (const auto& [text, quality] : {std::pair(u"words", 512), {u"12, 34", 51}, {u"a 1234", 85}}) {
        const Kst::CPtr<CXObjectInfo> info = new CXObjectInfo;
        info->AddItem(new CXTextRunObjectInfo(new CTextRun(text), 0, Kst::CUnicodeString(text).Length()));
        column.Lines.First()->GetFragments().Last()->SetXObjectInfo(info.Ptr());
        EXPECT_EQ(CalculateGapSidesQuality(CColumnOnPage(column, *built), makeGap(1), 20), quality) << quality;
    }
}

TEST_F(ColumnWhiteGaps, EdgesAreStraightOnTheLeftAndIndentedOnTheRight) {
    struct CCase {
        int CutLinesCount;
        int LinesCount;
        int Deviation; // of one line on the left
        int FarCount; // lines that begin further right
        int Quality;
    };
    const auto built = page.Build();
    for (const CCase& i : {CCase{10, 10, 0, 1, 1024}, {10, 10, 0, 0, 0}, {10, 10, 15, 1, 512}, {10, 10, 20, 1, 0},
             {7, 7, 0, 1, 409}, {5, 5, 0, 1, 0}, {10, 20, 0, 1, 128}, {10, 20, 0, 2, 256}}) {
        column.Lines.DeleteAll();
        for (int line = 0; line < i.LinesCount; line++)
            addLine(0, line == 3 ? 300 - i.Deviation : 300, line < i.FarCount ? 421 : 360, 700);
        EXPECT_EQ(CalculateGapEdgesQuality(CColumnOnPage(column, *built), makeGap(i.CutLinesCount)), i.Quality)
            << i.CutLinesCount << " " << i.LinesCount << " " << i.Deviation << " " << i.FarCount;
    }
}
