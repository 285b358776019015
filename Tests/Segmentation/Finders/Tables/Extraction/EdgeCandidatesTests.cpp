#include "Finders/Tables/Extraction/EdgeCandidates.h"
#include "Support/FakeRecognizer.h"
#include "Support/PageMaker.h"
#include "Support/TableMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <RegionTools.h>
#include <Separators.h>

using namespace Folian;
using namespace Folian::TablesExtractor;

namespace {

constexpr CSRect Table(100, 100, 500, 280);
constexpr int RowsCount = 3; // of 60 pixels

// A page with a table of two columns and what else is drawn.
class CTablePage {
public:
    Kst::CArray<Kst::CPtr<CBlackSeparator>> Rules;

    CTablePage() {
        for (int row = 0; row < RowsCount; row++)
            AddRow(140 + 60 * row, {120, 320});
    }
    void AddRow(int baseLine, const std::vector<int>& lefts) {
        for (const int left : lefts)
            maker.AddLine(left, baseLine, u"boats");
    }

    std::vector<int> FindRight() const {
        return find([](auto& analyzer, const auto& sides, const auto& table, auto& candidates) {
            FindSideCandidates(analyzer, sides, table, false, candidates);
        });
    }
    std::vector<int> FindBottom() const {
        return find([](auto& analyzer, const auto& sides, const auto& table, auto& candidates) {
            FindVerticalCandidates(analyzer, sides, table, false, candidates);
        });
    }

private:
    Support::CPageMaker maker;

    template <class TFind> std::vector<int> find(const TFind& findCandidates) const {
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        for (const Kst::CPtr<CBlackSeparator>& rule : Rules)
            const_cast<CBlackSeparators&>(page->GetExtractedObjects()->GetVertBlackSeparators()).AddObject(rule.Ptr());
        const Kst::CPtr<Image::IRegion> area = CreateRegion(CSRect(0, 0, 1600, 1200));
        const Kst::CPtr<IPageRecognizer> recognizer = new Support::CFakeRecognizer;
        CFoundTablesAnalyzer analyzer(*area, page.Ptr(), recognizer.Ptr(), {});
        Support::CTableMaker tableMaker(Table);
        tableMaker.Kind = SPK_WhiteGap;
        tableMaker.HasBorders = false;
        const auto makeGap = [](bool isVertical, const CSRect& rect) {
            return Kst::CPtr<CSplitPoint>(new CSplitPoint(isVertical, rect, SPK_WhiteGap));
        };
        for (int row = 0; row < RowsCount; row++) {
            for (const int left : {120, 320})
                tableMaker.AddText({left, 120 + 60 * row, left + 90, 140 + 60 * row});
        }
        const Kst::CPtr<CTableStructure> table = tableMaker.MakeFromSplits({makeGap(true, {220, 100, 310, 280})},
            {makeGap(false, {100, 145, 500, 175}), makeGap(false, {100, 205, 500, 235})});
        for (CTableCell* cell = table->GetCellsForChange().GetFirstCell(); cell != nullptr;
             cell = table->GetCellsForChange().GetNextCell(*cell))
            cell->SetContentRect(cell->GetLinesRect());
        CEdgeCandidates candidates;
        findCandidates(analyzer, CTableSides(analyzer), *table, candidates);
        std::vector<int> positions;
        for (const CEdgeCandidate& candidate : candidates)
            positions.push_back(candidate.Position);
        return positions;
    }
};

}

// The right side moves behind the last column whose text keeps to the rows, but over no sure rule.
TEST(EdgeCandidates, TakeInColumns) {
    CTablePage page;
    EXPECT_EQ(page.FindRight(), std::vector<int>());
    for (const int left : {560, 760}) {
        for (int row = 0; row < RowsCount; row++)
            page.AddRow(140 + 60 * row, {left});
        EXPECT_EQ(page.FindRight(), std::vector{left + 75});
    }
    for (const int quality : {895, 896}) {
        page.Rules = {new CBlackSeparator({700, 90, 703, 290}, true, quality)};
        EXPECT_EQ(page.FindRight(), std::vector{quality == 896 ? 635 : 835}) << quality;
    }
}

// The bottom moves below the last of two more rows, unless they are too far away.
TEST(EdgeCandidates, TakeInRows) {
    EXPECT_EQ(CTablePage().FindBottom(), std::vector<int>());
    for (const int distance : {60, 240, 260}) {
        CTablePage page;
        for (const int row : {0, 1})
            page.AddRow(260 + distance + 60 * row, {120, 320});
        EXPECT_EQ(page.FindBottom(), distance == 260 ? std::vector<int>() : std::vector{320 + distance}) << distance;
    }
}
