/*
 * Checks that a generator finds two columns of text with a narrow column of line numbers between
 * them. Each test draws a page with the fixture's helpers, passes it to makeGenerator and asks the
 * prepared generator for instances. An instance must come out when numbers stand in the gap, with
 * or without a right column, and none when the gap holds something else.
 */
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Models/Columns/TwoColumnsWithLineNumbersColumnBetweenGenerator.h"
#include "Models/Columns/TwoColumnsWithLineNumbersColumnBetweenInstance.h"
#include "Segmentation/Models/Columns/MultyColumn/TestArea.h"
#include "Session/AnalysisCaches.h"
#include <gtest/gtest.h>
#include <ObjectFactory.h>
#include <PageBuilder.h>
#include <PageRecognizer.h>
#include <UnicodeStr.h>

using namespace Folian;

namespace {

class TwoColumnsWithLineNumbers : public testing::Test {
protected:
    // Leaves a gap from 700 to 900, where addNumbers puts its lines at 790.
    static void addColumns(Support::CPageMaker& maker, bool hasRight = true) {
        maker.AddColumn(100, 100, 700, 20);
        if (hasRight)
            maker.AddColumn(900, 100, 1500, 20);
    }
    // Draws 1 to 20 at a step of 50 pixels, from 130 down to 1080. An ending turns them into
    // words, such as 1ab. Being static, it can be called from the lambdas of the case table, which
    // capture nothing.
    static void addNumbers(Support::CPageMaker& maker, const char16_t* ending = u"") {
        for (int i = 0; i < 20; i++)
            maker.AddLine(790, 130 + 50 * i, (Kst::UnicodeStr(i + 1) + ending).Ptr());
    }
    static Kst::CPtr<CDocumentModelGenerator> makeGenerator(const Support::CPageMaker& maker) {
        const auto page = maker.Build();
        CDocumentModelContext context = Support::MakeContextWithPageCuts(page.Ptr());
        context.SetRecognizer(
            Kst::CreateObject<IPageBuilder>(u"Folian.PageBuilder")->CreateRecognizer(page.Ptr()).Ptr());
        const Kst::CPtr<CDocumentModelGenerator> generator = new CTwoColumnsWithLineNumbersColumnBetweenGenerator;
        // Comes last, as the context must hold its page cuts and recognizer when it is handed
        // over.
        generator->EnsurePrepared(context);
        return generator;
    }

private:
    // Lives as long as the fixture, so each test runs in a scope of its own.
    const CAnalysisCachesScope cachesScope;
};

}

TEST_F(TwoColumnsWithLineNumbers, ReadsTheColumnsApartFromTheNumbers) {
    Support::CPageMaker maker;
    addColumns(maker);
    addNumbers(maker);
    const auto generator = makeGenerator(maker);
    const auto instance = generator->GetNextInstance(CQuality::WorstQuality);
    ASSERT_NE(instance, nullptr);
    EXPECT_GT(instance->GetQuality(), 900);
    // The page has one such reading, so the second call ends the sequence.
    EXPECT_EQ(generator->GetNextInstance(CQuality::WorstQuality), nullptr);

    const auto& reading = Kst::ClassCast<const CTwoColumnsWithLineNumbersColumnBetweenInstance>(instance);
    EXPECT_EQ(reading.GetLeftColumn().GetRight(), 700);
    ASSERT_NE(reading.GetRightColumn(), nullptr);
    EXPECT_EQ(reading.GetRightColumn()->GetLeft(), 900);
    EXPECT_EQ(reading.GetNumberingColumn().GetLines().Size(), 20);
    EXPECT_EQ(reading.GetNumberingColumn().GetRecognizedQuality().NumberLines, 20);
    EXPECT_NEAR(reading.GetKernelHeight(), maker.TextSize, 2);
    const auto& blocks = reading.GetFoundLayout().GetRoot()->GetBlocks();
    ASSERT_EQ(blocks.Size(), 3);
    EXPECT_EQ(Kst::ClassCast<CFoundTextBlock>(blocks.Last()).GetKind(), FTK_NotAnalysed);
}

TEST_F(TwoColumnsWithLineNumbers, TheRightColumnMayBeMissing) {
    Support::CPageMaker maker;
    addColumns(maker, false);
    addNumbers(maker);
    const auto instance = makeGenerator(maker)->GetNextInstance(CQuality::WorstQuality);
    ASSERT_NE(instance, nullptr);
    EXPECT_EQ(
        Kst::ClassCast<const CTwoColumnsWithLineNumbersColumnBetweenInstance>(instance).GetRightColumn(), nullptr);
}

TEST_F(TwoColumnsWithLineNumbers, OtherThingsBetweenColumnsAreNoNumbers) {
    // Both columns are there in each case; only what stands between them changes.
    const std::pair<const char*, void (*)(Support::CPageMaker&)> cases[] = {
        {"nothing", [](Support::CPageMaker&) {}},
        {"words", [](Support::CPageMaker& maker) { addNumbers(maker, u"ab"); }},
        {"numbers behind a rule",
            [](Support::CPageMaker& maker) {
                // The first test accepts these numbers without a rule, so the rule alone makes the
                // difference.
                addNumbers(maker);
                maker.AddHorzRule(760, 140, 860);
            }},
        {"uneven lines",
            [](Support::CPageMaker& maker) {
                // The values count up properly, but the steps are 350 and then 50 pixels.
                maker.AddLine(790, 130, u"1");
                maker.AddLine(790, 480, u"2");
                maker.AddLine(790, 530, u"3");
            }},
    };
    for (const auto& [name, addObjects] : cases) {
        Support::CPageMaker maker;
        addColumns(maker);
        addObjects(maker);
        EXPECT_EQ(makeGenerator(maker)->GetNextInstance(CQuality::WorstQuality), nullptr) << name;
    }
}
