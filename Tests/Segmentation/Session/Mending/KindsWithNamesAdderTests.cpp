#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundTableBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Session/Mending/KindsWithNamesAdder.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <ObjectFactory.h>
#include <RegionTools.h>
#include <TextOrientation.h>
#include <vector>

using namespace Folian;

namespace {

struct CRow {
    const char16_t* Kind;
    const char16_t* Name;
    const char16_t* Note = u"";
};

struct CSection {
    std::vector<CRow> Rows;
    int NamesLeft = 500;
    int KindsGap = 12;
    int TitleSize = 30;
};

// All cells of the tables that are taken out of the text of the whole page.
int countCells(const std::vector<CSection>& sections) {
    Support::CPageMaker maker;
    int baseLine = 200;
    for (const CSection& section : sections) {
        maker.TextSize = section.TitleSize;
        maker.AddLine(100, baseLine, u"Things");
        maker.TextSize = 20;
        baseLine += 100;
        for (const CRow& row : section.Rows) {
            const int kindWidth = Support::CPageMaker().AddLine(0, 100, row.Kind).Width();
            maker.AddLine(section.NamesLeft - section.KindsGap - kindWidth, baseLine, row.Kind);
            maker.AddLine(section.NamesLeft, baseLine, row.Name);
            maker.AddLine(1000, baseLine, row.Note);
            baseLine += maker.GetLineStep();
        }
        baseLine += 50;
    }
    const auto page = maker.Build();
    const Kst::CPtr<CFoundLayout> layout = new CFoundLayout;
    const Kst::CPtr<CFoundTextBlock> text = new CFoundTextBlock(CreateRegion(Kst::CRect(50, 100, 1500, 1100)).Ptr());
    text->SetTextOrientation(Kst::CreateObject<Scrivo::ITextOrientation>(u"Scrivo.TextOrientation").Ptr());
    layout->GetRoot()->AddBlock(text.Ptr());
    CKindsWithNamesAdder(page.Ptr()).Add(*layout);

    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    layout->GetLeafBlocks(blocks);
    int count = 0;
    for (const Kst::CPtr<const CFoundBlock>& block : blocks) {
        if (block->GetType() != FBT_Table)
            continue;
        const auto& table = Kst::ClassCast<const CFoundTableBlock>(block);
        count += (table.GetHorzSplitsCount() + 1) * (table.GetVertSplitsCount() + 1);
    }
    return count;
}

}

TEST(KindsWithNamesAdder, FindsTablesWhoseNamesBeginAtOnePlace) {
    const std::vector<CRow> calls = {{u"picture", u"make"}, {u"none", u"remove"}};
    const std::vector<CRow> types = {{u"constant", u"type"}, {u"", u"model"}};
    const struct {
        const char* Name;
        std::vector<CSection> Sections;
        int CellsCount;
    } cases[] = {
        {"two tables", {{calls}, {types}}, 8},
        {"a table and a single row", {{calls}, {{{u"constant", u"size"}}}}, 4},
        {"notes far behind the names", {{calls}, {{{u"none", u"run", u"last"}, {u"none", u"remove", u"first"}}}}, 10},
        {"a table alone", {{calls}}, 0},
        {"names that begin at two places", {{calls}, {types, 520}}, 0},
        {"kinds far from their names", {{calls}, {types, 500, 40}}, 0},
        {"kinds that all begin at one place", {{{{u"none", u"run"}, {u"none", u"remove"}}}, {{{u"none", u"size"}}}}, 0},
        {"kinds as narrow as bullets", {{calls}, {{{u"o", u"size"}, {u"o", u"mover"}}}}, 0},
        {"titles as large as the rows", {{calls}, {types, 500, 12, 20}}, 0},
    };
    for (const auto& testCase : cases) {
        SCOPED_TRACE(testCase.Name);
        EXPECT_EQ(countCells(testCase.Sections), testCase.CellsCount);
    }
}
