/*
 * Draws the last page of a contract and checks the model that finds the two parties' details below
 * the text. The tests add text, parties, frames and seals to the maker, and generate() turns the
 * whole drawing into a page and asks the generator for its instance. They look at the columns,
 * caption, borders, seals and blocks of the result, and at pages that must be refused. One test
 * builds the instance by hand instead, to check how its quality comes from the part above and the
 * requisites.
 */
#include "Finders/PageCuts/RxycPage.h"
#include "FoundLayout/FoundLayout.h"
#include "Models/BusinessDocuments/RequisitesDocumentModelGenerator.h"
#include "Models/BusinessDocuments/RequisitesDocumentModelInstance.h"
#include "Objects/Tables/SplitPoint.h"
#include "Objects/Text/Caption.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Segmentation/Models/BusinessDocuments/BusinessDocumentScope.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include "Session/AnalysisCaches.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>

using namespace Folian;

namespace {

// The last page of a contract: text, and below it what the parties are called, where they live and what they signed.
class RequisitesDocumentModelGenerator : public testing::Test {
protected:
    Support::CPageMaker maker{1600, 1800};

    void addText() { maker.AddColumn(150, 150, 1450, 12); }
    // Draws one party as a column of short lines, 50 pixels apart. The texts start again after the
    // seventh, and the tests ask for five or six, so the last one stays unused.
    void addParty(int left, int top, int linesCount) {
        const char16_t* const lines[] = {u"The Customer", u"North Wind", u"Harbour Road 7", u"Bank of Altona",
            u"Account 4711", u"Phone 55 23", u"Director"};
        for (int i = 0; i < linesCount; i++)
            maker.AddLine(left, top + i * 50, lines[i % 7]);
    }
    void addSeal(const CSRect& rect) { maker.Options.Seals.Add(rect); }

    // Builds the page anew from everything drawn so far, so a test may call it, add a seal and
    // call it again. Null means that the page is refused.
    Kst::CPtr<const CRequisitesDocumentModelInstance> generate() {
        maker.Options.HasMixinOption = true;
        page = maker.Build();
        CDocumentModelContext context =
            Support::MakeContext(page.Ptr(), GetModelsMask(DM_RequisitesModel), AF_ThoroughMode);
        context.SetRxycPage(
            new CRxycPage(context.GetAnalysedArea(), page->GetExtractedObjects(), page->GetPageInfo(), {}, true));
        generator = new CRequisitesDocumentModelGenerator;
        generator->EnsurePrepared(context);
        const Kst::CPtr<CDocumentModelInstance> instance = generator->GetNextInstance(CQuality::WorstQuality);
        EXPECT_EQ(generator->GetNextInstance(CQuality::WorstQuality), nullptr);
        // The cast gives a reference into the same object, and the returned pointer holds it after
        // the local one is gone.
        return instance == nullptr ? nullptr : &Kst::ClassCast<const CRequisitesDocumentModelInstance>(instance);
    }

private:
    // Members are destroyed in reverse order: the generator and the page go first, then the
    // classifier scope, and the caches last.
    const CAnalysisCachesScope cachesScope;
    const Support::CBusinessDocumentScope documentScope;
    Kst::CPtr<Scrivo::IPageObjects> page;
    Kst::CPtr<CRequisitesDocumentModelGenerator> generator;
};

}

TEST_F(RequisitesDocumentModelGenerator, FindsSealedColumnsUnderTheText) {
    addText();
    addParty(350, 1000, 6);
    addParty(950, 1000, 6);
    addSeal({650, 1100, 800, 1300});
    // Reaches to x = 1500, beyond the text that ends at 1450; the check of the region below relies
    // on this.
    addSeal({1320, 1100, 1500, 1300});
    const auto instance = generate();
    ASSERT_NE(instance, nullptr);
    EXPECT_EQ(instance->GetRequisites().GetLeftLines().Size(), 6);
    EXPECT_EQ(instance->GetRequisites().GetRightLines().Size(), 6);
    EXPECT_EQ(instance->GetSeals().Size(), 2);
    EXPECT_GT(instance->GetQuality(), 700);

    // The text above is read on its own, the requisites become a table.
    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    instance->GetFoundLayout().GetLeafBlocks(blocks);
    ASSERT_GE(blocks.Size(), 2);
    EXPECT_EQ(blocks[0]->GetType(), FBT_Text);
    EXPECT_EQ(blocks[1]->GetType(), FBT_Table);

    Kst::CArray<Kst::CPtr<CDocumentModelObject>> objects;
    instance->GetObjects(objects);
    ASSERT_EQ(objects.Size(), 4); // the column above comes first
    EXPECT_EQ(objects[1].Ptr(), &instance->GetRequisites());
    // The order is the column above, the requisites, then the two seals, so index 3 is the second
    // seal.
    EXPECT_EQ(objects[3].Ptr(), instance->GetSeals()[1].Ptr());
    EXPECT_NEAR(instance->GetKernelHeight(), maker.TextSize, 2);
    // The height may be off by two pixels, but the sum must match the line step exactly, so the
    // distance has to make up for the error.
    EXPECT_EQ(instance->GetKernelHeight() + instance->GetInterlineDistance(), maker.GetLineStep());
    EXPECT_TRUE(instance->GetRegion().IntersectsRect({1450, 1200, 1451, 1201})); // only a seal reaches so far
    // The region also takes in the text at the top of the page, not just the requisites.
    EXPECT_TRUE(instance->GetRegion().IntersectsRect({700, 150, 800, 200}));
}

TEST_F(RequisitesDocumentModelGenerator, TakesATitleAsCaption) {
    addText();
    maker.AddLine(680, 930, u"The Parties");
    addParty(200, 1050, 5);
    addParty(950, 1050, 5);
    addSeal({560, 1100, 760, 1300});
    const auto instance = generate();
    ASSERT_NE(instance, nullptr);
    ASSERT_TRUE(instance->GetRequisites().HasCaption(0));
    // The parties start at 1050, so a caption that ends above 950 has not taken in any of their
    // lines.
    EXPECT_LT(instance->GetRequisites().GetCaption(0).GetRect().Bottom, 950);
}

TEST_F(RequisitesDocumentModelGenerator, FindsHalvesOfADrawnFrame) {
    addText();
    // Vertical lines at 180, 800 and 1450 between 1000 and 1400 make two boxes, one for each
    // party.
    maker.AddGrid({180, 800, 1450}, {1000, 1400});
    addParty(220, 1060, 6);
    addParty(850, 1060, 6);
    EXPECT_EQ(generate(), nullptr); // nobody has signed
    addSeal({560, 1200, 760, 1380});
    const auto instance = generate();
    ASSERT_NE(instance, nullptr);
    EXPECT_NE(instance->GetRequisites().GetTopBorder(), nullptr);
    // The middle line of the frame is the split, so its position must be within 2 pixels of 801
    // and not somewhere in the white space beside the text.
    EXPECT_NEAR(instance->GetRequisites().GetColumnSplit().GetPosition(), 801, 2);
}

// The text above counts as it was read, whatever it was worth among its rivals.
TEST_F(RequisitesDocumentModelGenerator, RatesThePageAboveByItsReading) {
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const CDocumentModelContext context = Support::MakeContext(page.Ptr());
    const CSRect rect(100, 1200, 1500, 1600);
    const Kst::CPtr<CRequisitesDocumentModelObject> requisites = CRequisitesDocumentModelObject::Create(
        rect, new CSplitPoint(true, {790, 1200, 810, 1600}, SPK_WhiteGap), page.Ptr(), {}, {});
    // Each call makes a new head of quality 600, so the factor is applied once and cannot pile up
    // between calls.
    const auto rate = [&](CQuality factor) {
        const Kst::CPtr<CDocumentModelInstance> head = new Support::CTestInstance(context, 600);
        head->MultiplyQuality(factor);
        return CRequisitesDocumentModelInstance(context, head, requisites, {}, nullptr, 900).GetRawQuality();
    };
    // The factor lowers the head's quality among its rivals but must not change the result. The
    // page then lies strictly between the 600 of the head and the 900 of the requisites.
    EXPECT_EQ(rate(512), rate(CQuality::BestQuality));
    EXPECT_LT(rate(512), 900);
    EXPECT_GT(rate(512), 600);
}

TEST_F(RequisitesDocumentModelGenerator, LeavesOtherPagesAlone) {
    addText();
    EXPECT_EQ(generate(), nullptr);
    // Long columns are text, whatever stands on them.
    maker.AddColumn(150, 800, 750, 16);
    maker.AddColumn(850, 800, 1450, 16);
    // The same kind of seal makes short columns count as requisites in the tests above; with 16
    // lines in each column it must not.
    addSeal({560, 1100, 760, 1300});
    EXPECT_EQ(generate(), nullptr);
}
