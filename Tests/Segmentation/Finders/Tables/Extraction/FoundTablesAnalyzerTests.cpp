/*
 * Checks whether the analyzer accepts one rectangle as a table for three layouts of text. Each
 * layout is drawn on a page of its own, and the bounds of its lines, widened by 5 pixels, are
 * offered to AddTable. Both settings of the thresholds are tried on the same page, so a different
 * count can only come from them.
 */
#include "Finders/Tables/Extraction/FoundTablesAnalyzer.h"
#include "Support/FakeRecognizer.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;
using namespace Folian::TablesExtractor;

// Texts stand in rows, but each row is indented more than the last one and has a hole. Only the secondary thresholds take
// that for a table.
TEST(FoundTablesAnalyzer, TakesDoubtfulTablesByTheSecondaryThresholds) {
    const Kst::CPtr<Image::IRegion> area = CreateRegion(CSRect(0, 0, 1600, 1200));
    const Kst::CPtr<IPageRecognizer> recognizer = new Support::CFakeRecognizer;
    enum { Regular, Ragged, Text, CasesCount };
    for (int i = 0; i < CasesCount; i++) {
        Support::CPageMaker maker;
        Kst::CRect rect;
        for (int row = 0; row < 4; row++) {
            for (int column = 0; column < 3; column++) {
                // Row 0 lacks column 1, row 1 column 0 and row 3 column 2; row 2 stays whole.
                const bool isHole = i == Ragged && (row + column) % 4 == 1;
                const int left = 100 + 240 * column + (i == Ragged ? 35 * row : 0);
                // The text case keeps column 0 only, which must not pass under either setting.
                if (!isHole && (i != Text || column == 0))
                    rect.UnionRect(maker.AddLine(left, 140 + 45 * row, column == 1 ? u"old boats" : u"harbour"));
            }
        }
        rect.InflateRect(5, 5);
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        for (const bool isSecondary : {false, true}) {
            CFoundTablesAnalyzer analyzer(*area, page.Ptr(), recognizer.Ptr(), {.SecondaryThresholds = isSecondary});
            CFoundTables tables;
            analyzer.AddTable(CSRect(rect), 0, tables);
            EXPECT_EQ(tables.Size(), i == Regular || (i == Ragged && isSecondary) ? 1 : 0) << i << isSecondary;
        }
    }
}
