#include "Models/Wrappers/ShadowDocumentModelGenerator.h"
#include "Models/Wrappers/ShadowDocumentModelInstance.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include "Session/AnalysisCaches.h"
#include <gtest/gtest.h>
#include <PageKind.h>

using namespace Folian;

namespace {

Kst::CPtr<CShadowDocumentModelGenerator> prepareGenerator(const Support::CPageMaker& maker) {
    const Kst::CPtr<CShadowDocumentModelGenerator> generator = new CShadowDocumentModelGenerator;
    EXPECT_EQ(generator->GetPriority(), 400);
    generator->EnsurePrepared(
        Support::MakeContext(maker.Build().Ptr(), GetModelsMask(DM_ShadowModel, DM_TextOnlyModel)));
    return generator;
}

}

TEST(ShadowModel, ReadsTheDocumentAlone) {
    const CAnalysisCachesScope caches;
    Support::CPageMaker maker;
    const CSRect text(maker.AddColumn(400, 200, 1400, 16));
    maker.AddBlackRect({0, 0, 60, 1200});
    const CSRect speck(maker.AddLine(70, 600, u"l"));
    const Kst::CPtr<CShadowDocumentModelGenerator> generator = prepareGenerator(maker);
    EXPECT_EQ(generator->GenerateNextInstance(0), nullptr); // finds the document
    EXPECT_TRUE(generator->IsNextInstanceSure());
    const Kst::CPtr<CDocumentModelInstance> instance = generator->GetNextInstance(0);
    ASSERT_NE(instance, nullptr);
    EXPECT_TRUE(instance->GetRegion().ContainsRect(text));
    const CDocumentModelInstance& inner = *instance->GetInnerInstance();
    EXPECT_EQ(inner.GetModel(), DM_TextOnlyModel);
    EXPECT_FALSE(inner.GetAnalysedArea()->IntersectsRect(speck));
    // A document full of text makes up for half of what the reading lacks.
    EXPECT_EQ(instance->GetQuality(), CQuality::CombineQualities(1024, 1, inner.GetQuality(), 1));
    EXPECT_EQ(generator->GetNextInstance(0), nullptr);

    const Kst::CPtr<Image::IRegion> area = instance->GetAnalysedArea()->Copy();
    SubtractShadows(*instance, instance->GetPageObjects(), *area);
    EXPECT_TRUE(area->ContainsRect(text));
    EXPECT_FALSE(area->IntersectsRect(speck));
}

TEST(ShadowModel, LeavesDigitalPagesToOthers) {
    const CAnalysisCachesScope caches;
    Support::CPageMaker maker;
    maker.AddColumn(400, 200, 1400, 16);
    EXPECT_EQ(prepareGenerator(maker)->GetNextQualityBound(), CQuality::BestQuality); // clean or not
    maker.Options.InfoKind = PIK_Digital;
    EXPECT_EQ(prepareGenerator(maker)->GetNextQualityBound(), CQuality::WorstQuality);
}
