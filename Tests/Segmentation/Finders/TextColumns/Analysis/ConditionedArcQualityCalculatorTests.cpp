/*
 * Checks how the quality of one strip's result depends on the result of the strip above it. Tables
 * and lines of text are wrapped as arc results and handed to rate(), which returns the conditioned
 * quality. The results start from 1024, so a lower number is what the neighbour has cost.
 */
#include "Finders/TextColumns/Analysis/ArcAnalysisResult.h"
#include "Finders/TextColumns/Analysis/ConditionedArcQualityCalculator.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Objects/Text/Caption.h"
#include "Support/ColumnMaker.h"
#include "Support/TableMaker.h"
#include <gtest/gtest.h>
#include <vector>

namespace Folian::TextColumnAnalysis {

namespace {

class ConditionedArcQuality : public testing::Test {
protected:
    const Support::CColumnMaker maker;

    Kst::CPtr<CTableDocumentModelObject> makeTable(const std::vector<int>& columns, bool hasBorders) const {
        // The rect is the same for a table and its neighbour; the tests vary only columns, borders
        // and title.
        Support::CTableMaker tableMaker({0, 0, 1000, 200});
        tableMaker.HasBorders = hasBorders;
        const auto table =
            CTableDocumentModelObject::Create(tableMaker.Make(columns, {100}).Ptr(), 1024, true, maker.Page.Ptr());
        table->CalculateTableInfo();
        return table;
    }

    static int rate(const CArcAnalysisResult& result, const CArcAnalysisResult& above) {
        return CalculateConditionedArcQuality(result, above).GetValue();
    }
};

}

TEST_F(ConditionedArcQuality, TablesInARowAreRatherOne) {
    const auto framed = makeTable({300}, true);
    const auto white = makeTable({300}, false);
    const auto titled = makeTable({300}, false);
    titled->SetCaption(new CCaption(maker.MakeParagraph({0, 0, 300, 20}, 1).Ptr()), 0);
    const CSingleObjectArcAnalysisResult framedTable(framed.Ptr(), 1024);
    const CSingleObjectArcAnalysisResult whiteTable(white.Ptr(), 1024);
    const CSingleObjectArcAnalysisResult titledTable(titled.Ptr(), 1024);
    // A table without borders drops to half below another table, framed or not. A frame or a title
    // of its own keeps it at 1024, and so does an empty strip above.
    EXPECT_EQ(rate(whiteTable, whiteTable), 512);
    EXPECT_EQ(rate(whiteTable, framedTable), 512);
    EXPECT_EQ(rate(framedTable, framedTable), 1024);
    EXPECT_EQ(rate(titledTable, whiteTable), 1024);
    EXPECT_EQ(rate(whiteTable, titledTable), 512) << "the title stands above both";
    EXPECT_EQ(rate(whiteTable, CEmptyArcAnalysisResult({}, 1024)), 1024);
}

// Lines of 80 pixels with gaps of 20 between them.
TEST_F(ConditionedArcQuality, TextMayGoOnAsATable) {
    CParagraphsArcAnalysisResult::CParagraphs paragraphs;
    for (int left = 0; left < 1000; left += 100)
        paragraphs.Add(maker.MakeParagraph({left, 0, left + 80, 20}, 1));
    const CParagraphsArcAnalysisResult text(paragraphs, 1024);
    // Separators at 90, 190 and so on fall into the gaps between the lines. The loss fits 512 * (n
    // - 2) / 3 for n of them: none for 2, 170 for 3, 512 for 5. In the last case 40, 140 and so on
    // run through lines, so half of the separators match and half of the 512 is lost. Borders
    // prevent the loss.
    const struct {
        std::vector<int> Columns;
        bool HasBorders;
        int Quality;
    } cases[] = {
        {{90, 190}, false, 1024}, {{90, 190, 290}, false, 854}, {{90, 190, 290, 390, 490}, false, 512},
        {{90, 190, 290, 390, 490}, true, 1024},
        {{40, 90, 140, 190, 240, 290, 340, 390, 440, 490}, false, 768}, // every second one
    };
    for (const auto& i : cases) {
        const auto table = makeTable(i.Columns, i.HasBorders);
        const CSingleObjectArcAnalysisResult tableResult(table.Ptr(), 1024);
        // Text above a table and a table above text must be rated alike.
        EXPECT_EQ(rate(tableResult, text), i.Quality) << i.Columns.size();
        EXPECT_EQ(rate(text, tableResult), i.Quality) << i.Columns.size();
    }
}

}
