/*
 * Generates hypotheses from a context that holds little more than the text kernel and checks how
 * many come, what they cover and what they remove. CTextContext builds the page and extracts the
 * kernel from it; a test may then add objects, such as a punch hole, before it calls generate.
 * Without such objects there is nothing to remove, and without text there is nothing to propose.
 */
#include "Finders/Shadows/ShadowHypothesesGenerator.h"
#include "Finders/Shadows/ShadowPunchHypothesesExtractor.h"
#include "Finders/Shadows/ShadowTextKernelExtractor.h"
#include "Support/PageMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <RegionTools.h>

#include <algorithm>

using namespace Folian;

namespace {

// The tests here give CPageMaker no size, so this has to agree with the size it uses by itself.
const Kst::CRect PageRect(0, 0, 1600, 1200);

// The context that text alone gives.
class CTextContext {
public:
    explicit CTextContext(const Support::CPageMaker& maker) : Page(maker.Build()) {
        Objects.TextKernel =
            CShadowTextKernelExtractor(*Area, 0, false, *Page->GetExtractedObjects(), *Page->GetPageInfo())
                .Extract(Objects.HorizontalLines, Objects.VerticalLines);
        // Empty but not null: there is no facing page.
        Objects.AnotherPageTextKernel.Reset(new CAnotherPageTextKernel);
        // A page without text may leave the kernel with a height of 0; the context keeps at least
        // 1.
        Objects.TextHeight = std::max(Objects.TextKernel->TextHeight, 1);
    }

    const Kst::CPtr<Scrivo::IPageObjects> Page;
    const Kst::CPtr<Image::IRegion> Area = CreateRegion(PageRect);
    CShadowContextObjects Objects;
};

void generate(const CTextContext& context, Kst::CPointerArray<CShadowHypothesis>& hypotheses) {
    CShadowHypothesesGenerator(*context.Area, false, *context.Page, context.Objects).Generate(hypotheses);
}

}

TEST(ShadowHypothesesGenerator, ProposesTheTextWithoutWhatLiesAround) {
    Support::CPageMaker maker;
    const CSRect text(maker.AddColumn(400, 200, 1300, 14));
    const CTextContext context(maker);
    Kst::CPointerArray<CShadowHypothesis> hypotheses;
    generate(context, hypotheses);
    // One by the text, and one by its kernel; nothing can be removed.
    ASSERT_EQ(hypotheses.Size(), 2);
    for (const CShadowHypothesis* const hypothesis : hypotheses)
        EXPECT_TRUE(hypothesis->FinderResult->Region->ContainsRect(text));
    // Ids must grow in the order in which the hypotheses were generated.
    EXPECT_LT(hypotheses[0]->Id, hypotheses[1]->Id);

    Kst::CPtrOwner<CShadowHypothesis> base;
    const CShadowHypothesesGenerator generator(*context.Area, false, *context.Page, context.Objects);
    ASSERT_TRUE(generator.CreateBaseHypothesis(base));
    // Unlike the two above, the base hypothesis is not narrowed to the text but spans the whole
    // area.
    EXPECT_EQ(Kst::CRect(base->FinderResult->Rect), PageRect);
}

TEST(ShadowHypothesesGenerator, TriesToRemoveWhatMayBeNoise) {
    Support::CPageMaker maker;
    maker.AddColumn(400, 200, 1300, 14);
    const CSRect spot(maker.AddLine(200, 600, u"mmmm"));
    CTextContext context(maker);
    Kst::CArray<const CWordFragment*> words;
    context.Page->GetExtractedObjects()->GetWordFragments().GetObjectsIntersectingRect(spot, words);
    // The hole is to stand for exactly one word, whose status is checked below.
    ASSERT_EQ(words.Size(), 1);
    CShadowPunchHypothesis* const hole = new CShadowPunchHypothesis;
    // The list holds the pointer, so the hole can still be filled after it was added.
    context.Objects.PunchHoles.Add(hole);
    hole->Rect = spot;
    hole->AddObject(words[0]);

    Kst::CPointerArray<CShadowHypothesis> hypotheses;
    generate(context, hypotheses);
    const auto removing = std::find_if(hypotheses.begin(), hypotheses.end(),
        [](const CShadowHypothesis* hypothesis) { return !hypothesis->RemovedObjects->PunchHoles.IsEmpty(); });
    ASSERT_NE(removing, hypotheses.end());
    EXPECT_EQ((*removing)->FinderResult->Statuses.Get(words[0]), SOS_Outside);
    // One hole must lead to one hypothesis without it, not to several alike.
    EXPECT_EQ(std::count_if(hypotheses.begin(), hypotheses.end(),
                  [](const CShadowHypothesis* h) { return !h->RemovedObjects->PunchHoles.IsEmpty(); }),
        1);
}

TEST(ShadowHypothesesGenerator, ProposesNothingWithoutText) {
    Support::CPageMaker maker;
    maker.AddPicture({300, 300, 900, 800});
    const CTextContext context(maker);
    Kst::CPointerArray<CShadowHypothesis> hypotheses;
    generate(context, hypotheses);
    EXPECT_TRUE(hypotheses.IsEmpty());
}
