#include "Models/CompoundPage/PageAreaModelInstanceVerifier.h"

#include "AreaMaker.h"
#include "Models/Columns/SingleColumnDocumentModelInstance.h"
#include "Objects/Charts/ChartDocumentModelObject.h"
#include "Segmentation/Finders/Shadows/Comparison/TestChart.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include "Support/ColumnMaker.h"
#include "Support/TableMaker.h"
#include <algorithm>
#include <gtest/gtest.h>
#include <vector>

namespace Folian::CompoundPageDocumentModelGenerator {

namespace {

using CObjects = std::vector<Support::CColumnMaker::CObject>;

// Readings of an area as one column of the quality 700 that begins with a paragraph.
class CColumnReading {
public:
    explicit CColumnReading(const Support::CPageMaker& page = Support::CPageMaker(1000, 1000)) : Area(page) {}

    Support::CAreaMaker Area;
    CObjects Objects;
    Kst::CArray<CIncutEntry> Incuts;
    int Quality = 700;

    // Its cells hold words as wide as themselves, but for the empty ones, counted row by row.
    CTableStructure& AddTable(const CSRect& rect, const std::vector<int>& columns, unsigned kind = SPK_BlackSeparator,
        const std::vector<int>& emptyCells = {}) {
        Support::CTableMaker tableMaker(rect);
        tableMaker.Kind = kind;
        const int middle = (rect.Top + rect.Bottom) / 2;
        int index = 0;
        for (const int top : {+rect.Top, middle}) {
            for (std::size_t i = 0; i <= columns.size(); i++) {
                const int left = i == 0 ? rect.Left : columns[i - 1];
                const int right = i == columns.size() ? rect.Right : columns[i];
                if (std::ranges::find(emptyCells, index++) == emptyCells.end())
                    tableMaker.AddText(CSRect(left + 10, top + 5, right - 10, top + 25));
            }
        }
        const Kst::CPtr<CTableStructure> structure = tableMaker.Make(columns, {middle});
        for (CTableCell* cell = structure->GetCellsForChange().GetFirstCell(); cell != nullptr;
             cell = structure->GetCellsForChange().GetNextCell(*cell))
            cell->SetContentRect(cell->GetLinesRect());
        structure->UpdateGrid();
        const auto table = CTableDocumentModelObject::Create(structure.Ptr(), 900, true, maker.Page.Ptr());
        table->CalculateTableInfo();
        Objects.push_back(table);
        return *structure;
    }
    Support::CColumnMaker::CObject MakeChart(int quality) const {
        const auto chart = CChartDocumentModelObject::Create(
            new Support::CTestChart({10, 200, 150, 300}, CT_Bar, quality), maker.Page.Ptr());
        chart->UpdateRect();
        return chart;
    }
    void AddIncut(const CSRect& rect, const Support::CColumnMaker::CObject& object) {
        CIncutEntry incut;
        incut.Incut.SetRect(rect);
        incut.Instance = makeColumn({object});
        Incuts.Add(incut);
    }

    bool IsGood() const {
        CObjects objects = Objects;
        objects.insert(objects.begin(), maker.MakeParagraph({10, 10, 150, 30}, 2));
        return CPageAreaModelInstanceVerifier(Area.Context, Area.Area).Verify(makeColumn(objects, Incuts).Ptr());
    }

private:
    const Support::CColumnMaker maker;

    Kst::CPtr<CDocumentModelInstance> makeColumn(
        const CObjects& objects, const Kst::CArray<CIncutEntry>& incuts = {}) const {
        const auto column = CTextColumnDocumentModelObject::Create(maker.Page.Ptr());
        for (const auto& object : objects)
            column->AddObject(object.Ptr());
        column->Finalize();
        column->SetRegion(CreateRegion(column->GetRect()).Ptr());
        return new CSingleColumnDocumentModelInstance(Area.Context, column.Ptr(), incuts, CQuality(Quality));
    }
};

}

TEST(PageAreaModelInstanceVerifier, WantsAGoodReading) {
    Support::CAreaMaker maker;
    const CPageAreaModelInstanceVerifier verifier(maker.Context, maker.Area);
    EXPECT_FALSE(verifier.Verify(nullptr));
    const struct {
        TDocumentModel Model;
        int Quality;
        bool IsGood;
    } cases[] = {{DM_MultyColumnModel, 511, false}, {DM_MultyColumnModel, 512, true}, {DM_KeyValueModel, 613, false}};
    for (const auto& test : cases) {
        const Kst::CPtr<CDocumentModelInstance> instance =
            new Support::CTestInstance(maker.Context, test.Quality, test.Model, {0, 0, 500, 500});
        EXPECT_EQ(verifier.Verify(instance.Ptr()), test.IsGood) << &test - cases;
    }
}

TEST(PageAreaModelInstanceVerifier, DoubtsColumnsWithOddContent) {
    const struct {
        const char* Name;
        void (*Add)(CColumnReading& reading);
        bool IsGood;
    } cases[] = {
        {"text alone", [](CColumnReading&) {}, true},
        {"drawn table of two columns",
            [](auto& reading) {
                reading.AddTable({10, 100, 310, 180}, {160});
            },
            true},
        {"white one",
            [](auto& reading) {
                reading.AddTable({10, 100, 310, 180}, {160}, SPK_WhiteGap);
            },
            false},
        {"white table of three columns",
            [](auto& reading) {
                reading.AddTable({10, 100, 310, 180}, {110, 210}, SPK_WhiteGap);
            },
            true},
        {"white table beside a drawn one",
            [](auto& reading) {
                reading.AddTable({10, 100, 310, 180}, {110, 210}, SPK_WhiteGap);
                reading.AddTable({10, 300, 310, 380}, {110, 210});
            },
            false},
        {"table whose last column is empty",
            [](auto& reading) {
                reading.AddTable({10, 100, 310, 180}, {110, 210}, SPK_BlackSeparator, {2, 5});
            },
            false},
        {"table with two empty cells at its top",
            [](auto& reading) {
                reading.AddTable({10, 100, 510, 180}, {110, 210, 310, 410}, SPK_BlackSeparator, {0, 1});
            },
            true},
        {"table with three",
            [](auto& reading) {
                reading.AddTable({10, 100, 510, 180}, {110, 210, 310, 410}, SPK_BlackSeparator, {0, 1, 2});
            },
            false},
        {"table of two boxes",
            [](auto& reading) {
                reading.AddTable({10, 100, 310, 180}, {160});
                reading.Area.AddBox({12, 102, 158, 138});
                reading.Area.AddBox({162, 102, 308, 138});
            },
            false},
        {"table with a box that holds most of it",
            [](auto& reading) {
                reading.AddTable({10, 100, 310, 280}, {160});
                reading.Area.AddBox({12, 102, 230, 278});
            },
            false},
        {"no table where the area has one",
            [](auto& reading) {
                reading.Area.AddTable(*Support::CTableMaker({10, 100, 310, 180}).Make({160}, {140}));
            },
            false},
        {"the same table as the area",
            [](auto& reading) {
                reading.Area.AddTable(reading.AddTable({10, 100, 310, 180}, {160}));
            },
            true},
        {"good chart", [](auto& reading) { reading.Objects.push_back(reading.MakeChart(409)); }, true},
        {"bad chart", [](auto& reading) { reading.Objects.push_back(reading.MakeChart(408)); }, false},
        {"bad chart in an incut",
            [](auto& reading) {
                reading.AddIncut({10, 200, 150, 300}, reading.MakeChart(408));
            },
            false},
    };
    for (const auto& test : cases) {
        CColumnReading reading;
        test.Add(reading);
        EXPECT_EQ(reading.IsGood(), test.IsGood) << test.Name;
    }
}

TEST(PageAreaModelInstanceVerifier, DoubtsTablesThatCutWords) {
    const struct {
        int Quality;
        bool IsGood;
    } cases[] = {{715, false}, {716, true}}; // better readings are believed
    for (const auto& test : cases) {
        Support::CPageMaker page(1000, 1000);
        const Kst::CRect word = page.AddLine(120, 125, u"nnnnnn");
        CColumnReading reading(page);
        reading.Quality = test.Quality;
        reading.AddTable({10, 100, 410, 180}, {(word.Left + word.Right) / 2});
        EXPECT_EQ(reading.IsGood(), test.IsGood) << test.Quality;
    }
}

}
