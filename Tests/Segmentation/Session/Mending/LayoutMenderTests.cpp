#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundTableBlock.h"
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

std::vector<TFoundBlockType> mend(Scrivo::IPageObjects& page, IPageRecognizer& recognizer, CFoundLayout& layout) {
    const auto params = Kst::CreateObject<IPageAnalysisParams>(u"Folian.PageAnalysisParams");
    CLayoutMender(&page, CreateRegion(page.GetExtractedObjects()->GetPageRect()).Ptr(), &recognizer, params.Ptr())
        .Mend(layout);
    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    layout.GetLeafBlocks(blocks);
    std::vector<TFoundBlockType> types;
    for (const Kst::CPtr<const CFoundBlock>& block : blocks)
        types.push_back(block->GetType());
    return types;
}

}

TEST(LayoutMender, MakesTextOfFalseTablesAndOfLostWords) {
    const auto mendRows = [](const std::vector<const char16_t*>& names) {
        Support::CPageMaker maker;
        for (int i = 0; i < std::ssize(names); i++) {
            maker.AddLine(100, 300 + 50 * i, names[i]);
            maker.AddLine(200, 300 + 50 * i, u"what is to be done");
        }
        maker.AddLine(100, 540, u"This is what follows");
        const auto page = maker.Build();
        const Kst::CPtr<CFoundLayout> layout = new CFoundLayout;
        const CSRect rect(90, 260, 900, 510);
        const Kst::CPtr<CFoundTableBlock> table = new CFoundTableBlock(rect);
        table->SetVertSplits({new CSplitPoint(true, {180, rect.Top, 181, rect.Bottom}, SPK_WhiteGap)});
        layout->GetRoot()->AddBlock(table.Ptr());
        const auto recognizer = Kst::CreateObject<IPageBuilder>(u"Folian.PageBuilder")->CreateRecognizer(page.Ptr());
        return mend(*page, *recognizer, *layout);
    };
    EXPECT_EQ(mendRows({u"1.", u"2.", u"3.", u"4."}), (std::vector{FBT_Text, FBT_Text}));
    EXPECT_EQ(mendRows({u"1.", u"2.", u"4.", u"5."}), (std::vector{FBT_Table, FBT_Text}));
}
