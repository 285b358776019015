#include "Models/Wrappers/ShadowDocumentModelInstance.h"
#include "Segmentation/Finders/Shadows/ShadowSceneMaker.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;

TEST(ShadowModelInstance, ShowsWhatWasFoundOnTheDocument) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
    const CDocumentModelContext context = Support::MakeContext(page.Ptr());
    const CSRect document(80, 60, 1520, 1130);
    const Kst::CPtr<CDocumentModelInstance> inner = new Support::CTestInstance(context, 700);
    const CShadowDocumentModelInstance instance(context, document, inner, nullptr, 1000);

    EXPECT_EQ(instance.GetModel(), DM_ShadowModel);
    EXPECT_EQ(instance.GetQuality(), 1000);
    EXPECT_EQ(instance.GetWeightedQuality(false), 563 * 1000 / 1024);
    EXPECT_EQ(instance.GetInnerInstance(), inner.Ptr());
    Kst::CArray<const CDocumentModelInstance*> wrapped;
    instance.CollectWrappedInstances(wrapped);
    ASSERT_EQ(wrapped.Size(), 1);
    EXPECT_EQ(wrapped[0], inner.Ptr());
    EXPECT_EQ(instance.GetRegion().GetBoundingRect(), inner->GetRegion().GetBoundingRect());

    const CFoundLayout& layout = instance.GetFoundLayout();
    EXPECT_EQ(layout.GetRect(), document);
    ASSERT_EQ(layout.GetRoot()->GetBlocks().Size(), 1);
    EXPECT_EQ(layout.GetRoot()->GetBlocks()[0], inner->GetFoundLayout().GetRoot()->GetBlocks()[0]);
    EXPECT_TRUE(inner->GetFoundLayout().GetRect().IsEmpty());
}

TEST(ShadowModelInstance, LightTextOnDarkGroundIsNoShadow) {
    Support::CPageMaker maker;
    const Kst::CRect dark = maker.AddLine(200, 1000, u"dark");
    const Kst::CRect light = maker.AddLine(600, 1000, u"light");
    const Kst::CRect doubtful = maker.AddLine(1000, 1000, u"doubtful");
    const Kst::CRect beside = maker.AddLine(light.Right + 15, 1000, u"beside");
    maker.Description.Words[1].IsInverted = maker.Description.Words[2].IsInverted = true;
    maker.Description.Words[2].Confidence = 10;
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    CDocumentModelContext context = Support::MakeContext(page.Ptr());
    CDocumentModelContext documentContext = context;
    const CSRect document(0, 0, 1600, 900);
    documentContext.SetAnalysedArea(CreateRegion(document).Ptr());
    const CShadowDocumentModelInstance instance(
        context, document, new Support::CTestInstance(documentContext, 700), nullptr, 1000);
    const Kst::CPtr<Image::IRegion> area = context.GetAnalysedArea()->Copy();
    SubtractShadows(instance, page.Ptr(), *area);
    EXPECT_TRUE(area->ContainsRect(document));
    EXPECT_TRUE(area->ContainsRect({light.Left - light.Height(), light.Top, light.Right, light.Bottom})); // its bullet
    EXPECT_TRUE(area->ContainsRect(beside)) << "a word of the same line";
    EXPECT_FALSE(area->IntersectsRect(dark));
    EXPECT_FALSE(area->IntersectsRect(doubtful));
}

TEST(ShadowModelInstance, CutsNoWordOffAtTheEdgeOfTheDocument) {
    Support::CPageMaker maker;
    const Kst::CRect near = maker.AddLine(600, 500, u"near");
    const Kst::CRect far = maker.AddLine(900, 500, u"far");
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const CDocumentModelContext context = Support::MakeContext(page.Ptr());
    CDocumentModelContext documentContext = context;
    const CSRect document(0, 0, 595, 1200);
    documentContext.SetAnalysedArea(CreateRegion(document).Ptr());
    const CShadowDocumentModelInstance instance(
        context, document, new Support::CTestInstance(documentContext, 700), nullptr, 1000);
    const Kst::CPtr<Image::IRegion> area = context.GetAnalysedArea()->Copy();
    SubtractShadows(instance, page.Ptr(), *area);
    EXPECT_TRUE(area->ContainsRect(near));
    EXPECT_FALSE(area->IntersectsRect(far));
}

TEST(ShadowModelInstance, LightTextBeyondTheFoldIsForeign) {
    Support::CPageMaker maker;
    const Kst::CRect own = maker.AddLine(600, 1000, u"own");
    const Kst::CRect foreign = maker.AddLine(1400, 1000, u"foreign");
    maker.Description.Words[0].IsInverted = maker.Description.Words[1].IsInverted = true;
    Support::AddFold(maker, 1300, 1200);
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const CDocumentModelContext context = Support::MakeContext(page.Ptr());
    CDocumentModelContext documentContext = context;
    const CSRect document(0, 0, 1200, 900);
    documentContext.SetAnalysedArea(CreateRegion(document).Ptr());
    const CShadowDocumentModelInstance instance(
        context, document, new Support::CTestInstance(documentContext, 700), nullptr, 1000);
    const Kst::CPtr<Image::IRegion> area = context.GetAnalysedArea()->Copy();
    SubtractShadows(instance, page.Ptr(), *area);
    EXPECT_TRUE(area->ContainsRect(own));
    EXPECT_FALSE(area->IntersectsRect(foreign));
}
