/*
 * Checks that a page filled with a table of contents is read as one, and that an empty page or
 * plain print is not. The helper builds the page, gives its cuts to the context, prepares the
 * generator and returns the first instance or null. It also verifies for each page that a second
 * request yields nothing.
 */
#include "Finders/PageCuts/RxycPage.h"
#include "FoundLayout/FoundLayout.h"
#include "Models/SpecialPages/TableOfContentsDocumentModelGenerator.h"
#include "Objects/Text/TableOfContentsDocumentModelObject.h"
#include "Segmentation/Finders/TablesOfContents/ContentsMaker.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>

using namespace Folian;

namespace {

Kst::CPtr<CDocumentModelInstance> generate(const Support::CPageMaker& maker, unsigned flags = 0) {
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    CDocumentModelContext context = Support::MakeContext(page.Ptr(), 0, flags);
    context.SetRxycPage(
        new CRxycPage(context.GetAnalysedArea(), page->GetExtractedObjects(), page->GetPageInfo(), {}, true));
    const Kst::CPtr<CTableOfContentsDocumentModelGenerator> generator = new CTableOfContentsDocumentModelGenerator;
    generator->EnsurePrepared(context);
    const Kst::CPtr<CDocumentModelInstance> instance = generator->GetNextInstance(0);
    // This holds with and without a first instance: the generator reads the page as a whole and
    // has no second reading to offer.
    EXPECT_EQ(generator->GetNextInstance(0), nullptr);
    return instance;
}

}

TEST(TableOfContentsModel, ReadsAWholePageOfContents) {
    Support::CPageMaker maker(1200, 1600);
    maker.AddLine(100, 150, u"Contents");
    Support::AddContents(maker, 100, 1000, 300, 20, true);
    const Kst::CPtr<CDocumentModelInstance> instance = generate(maker);
    ASSERT_TRUE(instance != nullptr);
    const auto& contents = Kst::ClassCast<const CTableOfContentsDocumentModelInstance>(instance).GetTableOfContents();
    // The heading drawn above the list isn't counted as an entry.
    EXPECT_EQ(contents.GetEntries().Size(), 20);
    // The instance takes its kernel height from the entries, so it must equal their median line
    // height.
    EXPECT_EQ(instance->GetKernelHeight(), contents.GetMedianLineHeight());
    EXPECT_GT(instance->GetQuality(), 900);
    EXPECT_FALSE(instance->GetFoundLayout().GetRoot()->GetBlocks().IsEmpty());

    EXPECT_TRUE(generate(maker, AF_ProhibitTablesOfContents) == nullptr);
}

TEST(TableOfContentsModel, TextIsNone) {
    Support::CPageMaker maker(1200, 1600);
    EXPECT_TRUE(generate(maker) == nullptr);
    // Twenty-five lines are more than the entries above, so the number of lines alone doesn't make
    // a table of contents.
    maker.AddColumn(100, 100, 1000, 25);
    EXPECT_TRUE(generate(maker) == nullptr);
}
