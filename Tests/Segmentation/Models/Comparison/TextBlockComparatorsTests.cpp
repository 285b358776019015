#include "Models/Comparison/TextBlockComparators.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Segmentation/Models/Comparison/ReadingsMaker.h"
#include <ExtractedObjects.h>
#include <TextLayer.h>
#include <WordFragment.h>
#include <XObjectInfo.h>

using namespace Folian;

namespace {

class CTextRun final : public IXTextRun {
public:
    int GetCharactersCount() const override { return 4; }
    void GetCharacter(int, CXCharacter&) const override {}
    int GetOrder() const override { return 0; }
    int GetStyle() const override { return 0; }
    int GetWritingMode() const override { return 0; }
    int GetOrientationCode() const override { return 0; }
};

class TextBlockComparators : public testing::Test {
protected:
    Support::CReadingsMaker readings;
};

}

TEST_F(TextBlockComparators, ColumnsOfTextThatAreOneTable) {
    readings.PageMaker.AddColumn(100, 100, 400, 8);
    readings.PageMaker.AddColumn(1100, 100, 1400, 8);
    readings.Build();
    const CSRect rect(100, 100, 1400, 520);
    const auto text = readings.Make({readings.MakeText(rect)});
    const struct {
        std::vector<int> Columns;
        std::vector<int> Rows;
        int Votes;
    } cases[] = {{{600}, {300}, 50}, {{600}, {}, 0}, {{300}, {300}, 0}};
    for (const auto& test : cases) {
        const auto table = readings.Make({readings.MakeTable(rect, test.Columns, test.Rows)});
        EXPECT_EQ(readings.Compare(CompareByTextBlockAsTablePart, *table, *text), test.Votes);
    }
}

TEST_F(TextBlockComparators, TextAcrossWideWhite) {
    readings.PageMaker.TextSize = 10;
    const Kst::CRect left = readings.PageMaker.AddColumn(100, 100, 600, 8);
    const Kst::CRect right = readings.PageMaker.AddColumn(800, 100, 1300, 8);
    readings.Build();
    const auto lines = readings.MakeColumn({readings.Objects.MakeParagraph({100, 900, 300, 910}, 1)}); // text height
    const CSRect whole(left.Left, left.Top, right.Right, right.Bottom);
    const auto apart = readings.Make({readings.MakeText(CSRect(left)), readings.MakeText(CSRect(right))});
    const auto together = readings.Make({readings.MakeText(whole)});
    EXPECT_EQ(readings.Compare(CompareByTextBlockCrossedByWhiteSeparator, *apart, *together), whole.Height() / 16);
    EXPECT_EQ(readings.Compare(CompareByTextBlockCrossedByWhiteSeparator, *lines, *together), 0);
    const auto withTable = readings.Make({readings.MakeText(CSRect(left)), readings.MakeText(CSRect(right)),
        readings.MakeTable({650, 100, 750, 200}, {}, {})});
    EXPECT_EQ(readings.Compare(CompareByTextBlockCrossedByWhiteSeparator, *withTable, *together), 0);
}

TEST_F(TextBlockComparators, TableColumnsOfOneColourEach) {
    readings.PageMaker.AddLine(100, 200, u"left");
    readings.PageMaker.AddLine(700, 200, u"next");
    const CSRect rect(80, 150, 1100, 230);
    const auto compare = [&](int leftColor, int rightColor) {
        readings.Build();
        for (CWordFragment* const word : readings.Objects.Page->GetExtractedObjects()->GetWordFragments()) {
            const Kst::CPtr<CXObjectInfo> info = new CXObjectInfo;
            info->AddItem(new CXTextRunObjectInfo(new CTextRun, 0, 4, word->GetLeft() < 600 ? leftColor : rightColor));
            word->SetXObjectInfo(info.Ptr());
        }
        return readings.Compare(CompareByTextBlocksWithDifferentColorText,
            *readings.Make({readings.MakeTable(rect, {600}, {})}), *readings.Make({readings.MakeText(rect)}));
    };
    EXPECT_EQ(compare(1, 2), 30); // from one half to nothing
    EXPECT_EQ(compare(1, 1), 0);
}

TEST_F(TextBlockComparators, HeaderInPieces) {
    Support::CTableMaker maker({100, 100, 1500, 700});
    const Kst::CPtr<CTableStructure> structure = maker.Make({500}, {200});
    structure->SetHeader(THM_Explicit, 0, 1, 0, 0);
    const auto table = CTableDocumentModelObject::Create(structure.Ptr(), 900, true, readings.Objects.Page.Ptr());
    table->CalculateTableInfo();
    const auto column = readings.MakeColumn({table, readings.Objects.MakeParagraph({100, 900, 300, 920}, 3)});
    for (const auto& [count, votes] : std::vector<std::pair<int, int>>{{2, 0}, {6, 25}, {10, 50}}) {
        const Kst::CPtr<Support::CTestInstance> pieces = new Support::CTestInstance(readings.Context, 900);
        pieces->Layout = new CFoundLayout;
        for (int i = 0; i < count; i++) {
            const int left = 100 + 140 * i;
            pieces->Layout->GetRoot()->AddBlock(readings.MakeText(CSRect(left, 120, left + 80, 180)).Ptr());
            pieces->Layout->GetRoot()->AddBlock(readings.MakeText(CSRect(left, 300, left + 80, 360)).Ptr());
        }
        EXPECT_EQ(readings.Compare(CompareByTableHeaderSplittedIntoTextBlocks, *column, *pieces), votes);
    }
}
