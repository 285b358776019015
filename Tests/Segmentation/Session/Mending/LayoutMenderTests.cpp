#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundTableBlock.h"
#include "Session/Mending/LayoutMender.h"
#include "Support/PageMaker.h"
#include <Errors.h>
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <ObjectFactory.h>
#include <PageBuilder.h>
#include <PageRecognizer.h>
#include <RegionTools.h>
#include <Setup.h>
#include <UnicodeStr.h>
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

// The lines of a program were taken for a table, and no reading has the printed words above.
TEST(LayoutMender, MakesTextOfFalseTablesAndOfLostWords) {
    Support::CPageMaker maker;
    const auto addWord = [&maker](int left, int top, int width, const char16_t* text) {
        const int length = Kst::CUnicodeString(text).Length();
        maker.Description.Words.push_back({{left, top, left + width * length - 3, top + 25}, text, 95});
    };
    for (int i = 0; i < 3; i++)
        addWord(100 + 134 * i, 60, 17, u"heading");
    for (int i = 0; i < 10; i++) {
        addWord(100, 200 + 45 * i, 20, u"include");
        addWord(500, 200 + 45 * i, 20, u"header");
    }
    const auto page = maker.Build();
    const Kst::CPtr<CFoundLayout> layout = new CFoundLayout;
    const CSRect rect(90, 180, 800, 650);
    const Kst::CPtr<CFoundTableBlock> table = new CFoundTableBlock(rect);
    table->SetVertSplits({new CSplitPoint(true, {400, rect.Top, 401, rect.Bottom}, SPK_WhiteGap)});
    layout->GetRoot()->AddBlock(table.Ptr());
    const auto recognizer = Kst::CreateObject<IPageBuilder>(u"Folian.PageBuilder")->CreateRecognizer(page.Ptr());

    static std::vector<std::string> trace;
    trace.clear();
    Kst::SetTraceFunction([](const Kst::CUnicodeString& text) { trace.push_back(Kst::CUtfConverter::ToUtf8(text)); });
    Kst::CSetup<bool>(u"Folian.Segmentation\\Trace", u"Readings", false).SetValue(true);
    Kst::ResetCachedSetups();
    EXPECT_EQ(mend(*page, *recognizer, *layout), (std::vector{FBT_Text, FBT_Text}));
    Kst::ClearSetups();
    Kst::SetTraceFunction(nullptr);
    EXPECT_EQ(trace,
        (std::vector<std::string>{"Mended, lost words: text (94, 54, 490, 91) comes",
            "Mended, false tables: table (90, 180, 800, 650) goes",
            "Mended, false tables: text (90, 180, 800, 650) comes"}));
}
