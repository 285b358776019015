/*
 * Checks the generator that splits running titles from a page and leaves the rest to an inner
 * model. makeBookPage() gives a column with free margins, the tests put titles into them, and
 * generate() prepares a generator and returns its first instance. The tests then look at the
 * titles, the regions and the order of the found blocks. Some drive the generator by hand to see
 * its state between the steps.
 */
#include "Finders/PageCuts/RxycPage.h"
#include "Models/Wrappers/RunningTitlesDocumentModelGenerator.h"
#include "Models/Wrappers/RunningTitlesDocumentModelInstance.h"
#include "Objects/Text/RunningTitleDocumentModelObject.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include "Session/AnalysisCaches.h"
#include <gtest/gtest.h>
#include <ObjectFactory.h>
#include <PageRecognizer.h>

using namespace Folian;

namespace {

Support::CPageMaker makeBookPage() {
    Support::CPageMaker maker(1600, 2200);
    maker.AddColumn(200, 300, 1400, 32);
    return maker;
}

// Asks for the text model, which the inner instance then has to be of. The recognizer is made for
// the same page, and titles at the side are not found without it.
CDocumentModelContext makeContext(const Kst::CPtr<Scrivo::IPageObjects>& page) {
    CDocumentModelContext context = Support::MakeContext(page.Ptr(), GetModelsMask(DM_TextOnlyModel));
    context.SetRecognizer(Kst::CreateObject<IPageBuilder>(u"Folian.PageBuilder")->CreateRecognizer(page.Ptr()).Ptr());
    return context;
}

Kst::CPtr<CDocumentModelInstance> generate(const CDocumentModelContext& context) {
    // Has to be open while the generator prepares and searches. It closes on return, so the
    // instance is used after the caches are gone.
    const CAnalysisCachesScope caches;
    const Kst::CPtr<CRunningTitlesDocumentModelGenerator> generator = new CRunningTitlesDocumentModelGenerator;
    generator->EnsurePrepared(context);
    return generator->GetNextInstance(0);
}

using CTitles = CRunningTitlesDocumentModelInstance::CTitles;

std::vector<CSRect> getRects(const CTitles& titles) {
    std::vector<CSRect> rects;
    for (const auto& title : titles)
        rects.push_back(title->GetRect());
    return rects;
}

}

TEST(RunningTitlesModel, TitlesStandAroundTheTextInBlocksOfTheirOwn) {
    Support::CPageMaker maker = makeBookPage();
    const CSRect name(maker.AddLine(1000, 150, u"the name"));
    const CSRect number(maker.AddLine(780, 2000, u"17"));
    const Kst::CPtr<CDocumentModelInstance> found = generate(makeContext(maker.Build()));
    // Stops the test here, as the cast below needs an instance.
    ASSERT_NE(found, nullptr);
    const auto& instance = Kst::ClassCast<const CRunningTitlesDocumentModelInstance>(found);
    EXPECT_EQ(getRects(instance.GetTopTitles()), std::vector<CSRect>({name}));
    EXPECT_EQ(getRects(instance.GetBottomTitles()), std::vector<CSRect>({number}));
    EXPECT_EQ(instance.GetInnerInstance()->GetModel(), DM_TextOnlyModel);
    // The title belongs to the whole instance but must be kept out of the inner one, or it would
    // be part of the text as well.
    EXPECT_FALSE(instance.GetInnerInstance()->GetRegion().IntersectsRect(name));
    EXPECT_TRUE(instance.GetRegion().ContainsRect(name));

    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    instance.GetFoundLayout().GetLeafBlocks(blocks);
    const auto getKind = [&](int index) { return Kst::ClassCast<const CFoundTextBlock>(blocks[index]).GetKind(); };
    // Guards the indexes below. The blocks come in reading order: the upper title, the text, then
    // the lower title.
    ASSERT_GE(blocks.Size(), 3);
    EXPECT_EQ(getKind(0), FTK_RunningTitle);
    EXPECT_TRUE(blocks.First()->GetRect().IncludesRect(name));
    EXPECT_EQ(getKind(1), FTK_Text);
    EXPECT_EQ(getKind(blocks.Size() - 1), FTK_RunningTitle);
    EXPECT_TRUE(blocks.Last()->GetRect().IncludesRect(number));
}

TEST(RunningTitlesModel, SureTitlesComeBeforeAnythingElse) {
    Support::CPageMaker maker = makeBookPage();
    maker.AddLine(780, 2000, u"17");
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const Kst::CPtr<CRunningTitlesDocumentModelGenerator> generator = new CRunningTitlesDocumentModelGenerator;
    EXPECT_EQ(generator->GetPriority(), 257);
    generator->EnsurePrepared(makeContext(page));
    // The first call returns no instance even though there is a title: it does the search, and
    // only then do the priority rise from 257 to 258 and the next instance become sure.
    EXPECT_EQ(generator->GenerateNextInstance(0), nullptr); // finds the titles
    EXPECT_EQ(generator->GetPriority(), 258);
    EXPECT_TRUE(generator->IsNextInstanceSure());
}

TEST(RunningTitlesModel, APageWithoutTitlesIsLeftToOthers) {
    Support::CPageMaker maker(1600, 2200);
    maker.AddPicture({100, 100, 1500, 2100});
    const Kst::CPtr<CRunningTitlesDocumentModelGenerator> generator = new CRunningTitlesDocumentModelGenerator;
    generator->EnsurePrepared(makeContext(maker.Build()));
    EXPECT_EQ(generator->GetNextInstance(0), nullptr);
    // The bound has to drop as well, which tells that no better instance is still to come from
    // here.
    EXPECT_EQ(generator->GetNextQualityBound(), CQuality::WorstQuality);
}

TEST(RunningTitlesModel, TitlesAtTheSideNeedARecognizer) {
    Support::CPageMaker maker = makeBookPage();
    // Stands at 15, in the free margin to the left of the column, which starts at 200.
    const CSRect title(maker.AddVertWord(15, 700, u"nameofthebookandofitsauthor"));
    CDocumentModelContext context = makeContext(maker.Build());
    const Kst::CPtr<CDocumentModelInstance> found = generate(context);
    ASSERT_NE(found, nullptr);
    const auto& instance = Kst::ClassCast<const CRunningTitlesDocumentModelInstance>(found);
    ASSERT_EQ(instance.GetLeftTitles().Size(), 1);
    EXPECT_EQ(instance.GetLeftTitles().First()->GetRect(), title);
    EXPECT_TRUE(instance.GetLeftTitles().First()->IsVertical());
    EXPECT_FALSE(instance.GetInnerInstance()->GetRegion().IntersectsRect(title));
    // Nothing else in the context changes between the two calls, so the missing recognizer alone
    // accounts for the missing instance.
    context.SetRecognizer(nullptr);
    EXPECT_EQ(generate(context), nullptr);
}
