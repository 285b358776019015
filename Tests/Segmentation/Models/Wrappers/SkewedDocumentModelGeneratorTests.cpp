#include "Models/Wrappers/SkewedDocumentModelGenerator.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

class CTestSkewedLayoutGenerator : public CSkewedLayoutDocumentModelGenerator {
public:
    std::vector<int> PullWithChildren(const std::vector<std::vector<int>>& found) {
        for (const std::vector<int>& qualities : found)
            AddChild(new Support::CTestGenerator(qualities));
        EnsurePrepared(Support::MakeContext(Support::CPageMaker().Build().Ptr()));
        return Support::PullQualities(*this);
    }
};

std::vector<int> compete(const std::vector<std::vector<int>>& found) {
    const Kst::CPtr<CTestSkewedLayoutGenerator> generator = new CTestSkewedLayoutGenerator;
    return generator->PullWithChildren(found);
}

}

TEST(SkewedLayoutDocumentModelGenerator, EveryChildGivesOneInstance) {
    EXPECT_EQ(compete({{681, 670}, {600}}), std::vector<int>({681, 600}));
    EXPECT_EQ(compete({{682, 670}, {600}}), std::vector<int>({682}));
}

TEST(SkewedLayoutDocumentModelGenerator, AStraightPageIsReadOnce) {
    Support::CPageMaker maker;
    maker.AddColumn(100, 100, 1500, 10);
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const Kst::CPtr<CSkewedDocumentModelGenerator> generator = new CSkewedDocumentModelGenerator;
    generator->EnsurePrepared(Support::MakeContext(page.Ptr(), GetModelsMask(DM_TextOnlyModel)));
    EXPECT_EQ(generator->GetNextQualityBound(), CQuality::WorstQuality);
}
