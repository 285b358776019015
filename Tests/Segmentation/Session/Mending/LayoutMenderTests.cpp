#include "Finders/Tables/TablesExtractor.h"
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutTranslator.h"
#include "FoundLayout/FoundTableBlock.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Session/AnalysisCaches.h"
#include "Session/Mending/LayoutMender.h"
#include "Support/PageMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <ObjectFactory.h>
#include <PageBuilder.h>
#include <PageRecognizer.h>
#include <RegionTools.h>
#include <vector>

using namespace Folian;

namespace {

// Sees two columns everywhere.
class CSession : public IFoundLayoutTranslatorSession {
public:
    bool ShouldFindHandwrittenTexts() const override { return false; }
    Kst::CPtr<CFoundTableBlock> AnalyzeTableForTranslator(const Image::IRegion* region) override {
        const CSRect rect(region->GetBoundingRect());
        const Kst::CPtr<CFoundTableBlock> table = new CFoundTableBlock(rect);
        table->SetVertSplits({new CSplitPoint(true, {180, rect.Top, 181, rect.Bottom}, SPK_WhiteGap)});
        return table;
    }
    void AnalyzeTextBlockForTranslator(Scrivo::ITextAnalysisTarget&) override {}
};

std::vector<TFoundBlockType> mend(
    Scrivo::IPageObjects& page, IPageRecognizer& recognizer, CSession& session, CFoundLayout& layout) {
    const auto params = Kst::CreateObject<IPageAnalysisParams>(u"Folian.PageAnalysisParams");
    CLayoutMender(
        &page, CreateRegion(page.GetExtractedObjects()->GetPageRect()).Ptr(), &recognizer, params.Ptr(), &session)
        .Mend(layout);
    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    layout.GetLeafBlocks(blocks);
    std::vector<TFoundBlockType> types;
    for (const Kst::CPtr<const CFoundBlock>& block : blocks)
        types.push_back(block->GetType());
    return types;
}

}

TEST(LayoutMender, MakesTextOfAListThatWasCutFromTheLineBelow) {
    const auto mendRows = [](const std::vector<const char16_t*>& names) {
        Support::CPageMaker maker;
        for (int i = 0; i < std::ssize(names); i++) {
            maker.AddLine(100, 300 + 50 * i, names[i]);
            maker.AddLine(200, 300 + 50 * i, u"what is to be done");
        }
        maker.AddLine(100, 540, u"This is what follows");
        const auto page = maker.Build();
        CSession session;
        const Kst::CPtr<CFoundLayout> layout = new CFoundLayout;
        layout->GetRoot()->AddBlock(session.AnalyzeTableForTranslator(CreateRegion({90, 260, 900, 560}).Ptr()).Ptr());
        const auto recognizer = Kst::CreateObject<IPageBuilder>(u"Folian.PageBuilder")->CreateRecognizer(page.Ptr());
        return mend(*page, *recognizer, session, *layout);
    };
    EXPECT_EQ(mendRows({u"1.", u"2.", u"3.", u"4."}), (std::vector{FBT_Text, FBT_Text}));
    EXPECT_EQ(mendRows({u"1.", u"2.", u"4.", u"5."}), (std::vector{FBT_Table, FBT_Text}));
}

// A menu and the page beside it were taken for one table.
TEST(LayoutMender, FindsTheTableInAFalseOne) {
    Support::CPageMaker maker;
    for (int i = 0; i < 4; i++)
        maker.AddLine(100, 200 + 60 * i, u"chapter");
    const Kst::CRect grid = maker.AddGrid({700, 900, 1100}, {400, 460, 520, 580});
    for (int i = 0; i < 6; i++)
        maker.AddLine(720 + 200 * (i % 2), 440 + 60 * (i / 2), u"harbour");
    maker.TextSize = 47;
    maker.AddLine(700, 230, u"Title of a page");
    const auto page = maker.Build();
    const auto recognizer = Kst::CreateObject<IPageBuilder>(u"Folian.PageBuilder")->CreateRecognizer(page.Ptr());

    const CAnalysisCachesScope cachesScope;
    Kst::CArray<Kst::CPtr<CTableDocumentModelObject>> tables;
    CTablesExtractor(CreateRegion({600, 300, 1500, 700}).Ptr(), page.Ptr(), recognizer.Ptr(), 0, false).Extract(tables);
    ASSERT_EQ(tables.Size(), 1);

    const CSRect rect(90, 120, 1500, grid.Bottom + 10);
    const Kst::CPtr<CFoundTableBlock> falseTable = new CFoundTableBlock(rect);
    falseTable->SetVertSplits({new CSplitPoint(true, {600, rect.Top, 601, rect.Bottom}, SPK_WhiteGap)});
    const Kst::CPtr<CFoundLayout> layout = new CFoundLayout;
    layout->GetRoot()->AddBlock(falseTable.Ptr());
    CSession session;
    EXPECT_EQ(mend(*page, *recognizer, session, *layout), (std::vector{FBT_Text, FBT_Text, FBT_Table}));
}
