/*
 * Draws small tables with a header on a synthetic page and checks which header structure is found
 * for them. A test first places its texts and names the rows that have a rule below them;
 * generate() then draws the rules, makes the cuts, builds the page and its lines, and runs the
 * generator. The column cuts are kept in the fixture, because the header is asked afterwards about
 * those same objects.
 */
#include "Finders/Lines/LinesBuilderForTableAnalysis.h"
#include "Finders/Tables/TableHeaderStructuresGenerator.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <ObjectFactory.h>
#include <Region.h>

using namespace Folian;

namespace {

// A table with rows of 60 pixels and columns of 200. The cuts are white, but for those that are drawn.
class TableHeaderStructuresGenerator : public testing::Test {
protected:
    static constexpr int Left = 100;
    static constexpr int Top = 100;
    static constexpr int ColumnsCount = 5;
    static constexpr int RowsCount = 8;

    Support::CPageMaker maker;
    std::vector<int> ruledRows; // below which a rule is drawn
    int analysisLevel = 1;

    // In the middle of the columns.
    void addText(int row, int firstColumn, int lastColumn, const char16_t* text) {
        // A character is taken to be 20 pixels wide. For columns 1 and 2 the middle is 100 + 100 *
        // 4 = 500, which is the cut between them, so the text lies across it.
        const int width = 20 * static_cast<int>(std::char_traits<char16_t>::length(text));
        maker.AddLine(Left + 100 * (firstColumn + lastColumn + 1) - width / 2, Top + 60 * row + 40, text);
    }
    // Names in the first column and numbers in the others, down to the last row, so that the body
    // differs from the words of a header.
    void addRows(int first) {
        for (int row = first; row < RowsCount; row++) {
            addText(row, 0, 0, u"harbour");
            for (int column = 1; column < ColumnsCount; column++)
                addText(row, column, column, u"1234");
        }
    }

    // Texts and ruledRows have to be set before the call, as the page is built here. The result is
    // the structure of the first hypothesis, or null if there is none.
    Kst::CPtr<CTableHeaderStructure> generate() {
        const CSRect rect(Left, Top, Left + 200 * ColumnsCount, Top + 60 * RowsCount);
        Kst::CArray<Kst::CPtr<CSplitPoint>> rows;
        for (int row = 1; row < RowsCount; row++) {
            const int y = Top + 60 * row;
            // The cut above a row is the one below the row before it: with ruledRows = {1} the
            // rule lies at 220, between rows 1 and 2. Its cut is 3 pixels high, a white one 20.
            const bool isRuled = std::find(ruledRows.begin(), ruledRows.end(), row - 1) != ruledRows.end();
            if (isRuled)
                maker.AddHorzRule(rect.Left, y - 1, rect.Right);
            rows.Add(new CSplitPoint(false,
                isRuled ? CSRect(rect.Left, y - 1, rect.Right, y + 2) : CSRect(rect.Left, y - 10, rect.Right, y + 10),
                isRuled ? SPK_BlackSeparator : SPK_WhiteGap));
        }
        // A test may call generate() more than once; without this, getCrossedRows would also count
        // for the cuts of the earlier call.
        columns.DeleteAll();
        for (int column = 1; column < ColumnsCount; column++) {
            const int x = Left + 200 * column;
            columns.Add(new CSplitPoint(true, CSRect(x - 30, rect.Top, x + 30, rect.Bottom), SPK_WhiteGap));
        }
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        const auto area = Kst::CreateObject<Image::IRegion>(u"Image.Region");
        area->UniteRect(rect);
        const Kst::CPtr<CLineFragments> lines = CLinesBuilderForTableAnalysis(area.Ptr(), page.Ptr()).BuildLines();
        const CTableHeaderAnalysisCommonParams params(rect, page->GetExtractedObjects(), page->GetPageInfo(), rows,
            columns, lines.Ptr(), 24, 20, false, analysisLevel, WH_Best);
        Kst::CArray<CTableHeaderStructureHypothesis> headers;
        CTableHeaderStructuresGenerator(params).Generate(headers);
        return headers.IsEmpty() ? nullptr : headers.First().Structure;
    }

    // In how many rows of the header a cell lies across each cut between columns.
    std::vector<int> getCrossedRows(const CTableHeaderStructure& header) const {
        // One count for each cut, from left to right. The result is empty as long as generate()
        // has not run.
        std::vector<int> counts;
        for (const Kst::CPtr<CSplitPoint>& column : columns)
            counts.push_back(header.GetCrossedLevelsCount(column.Ptr()));
        return counts;
    }

private:
    Kst::CArray<Kst::CPtr<CSplitPoint>> columns;
};

}

// "people" stands over two columns, "boats" over two others.
TEST_F(TableHeaderStructuresGenerator, FindsCellsOverSeveralColumns) {
    addText(0, 1, 2, u"people");
    addText(0, 3, 4, u"boats");
    for (int column = 1; column < ColumnsCount; column++)
        addText(1, column, column, u"year");
    addRows(2);
    ruledRows = {1};
    for (const int level : {0, 1}) {
        analysisLevel = level;
        const Kst::CPtr<CTableHeaderStructure> header = generate();
        ASSERT_NE(header, nullptr) << level;
        EXPECT_EQ(header->GetDepth(), 2) << level;
        // The cuts lie at 300, 500, 700 and 900. "people" is centred on 500 and "boats" on 900, so
        // each crosses one cut, in the upper row only.
        EXPECT_EQ(getCrossedRows(*header), (std::vector<int>{0, 1, 0, 1})) << level;
    }
}

TEST_F(TableHeaderStructuresGenerator, FindsHeadersOfOneRow) {
    for (int column = 0; column < ColumnsCount; column++)
        addText(0, column, column, u"year");
    addRows(1);
    ruledRows = {0};
    const Kst::CPtr<CTableHeaderStructure> header = generate();
    ASSERT_NE(header, nullptr);
    EXPECT_EQ(header->GetDepth(), 1);
    EXPECT_EQ(getCrossedRows(*header), (std::vector<int>{0, 0, 0, 0}));
    EXPECT_EQ(header->GetModel(), THM_Dendritic);
}
