/*
 * Checks the generators that analyse a changed picture of the page: one with light and dark
 * swapped, the other mirrored for text that runs from right to left. For the first, the tests
 * cover the conditions on dark zones and text, the way children compete, and the children made for
 * a dark page. For the second, they follow the area, models and flags into the inner context. The
 * mirrored page comes from a cache that has to be created before a generator is prepared.
 */
#include "Models/Wrappers/InvertedLayoutDocumentModelGenerator.h"
#include "Models/Wrappers/RtlDocumentModelGenerator.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include "Support/Exceptions.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>

using namespace Folian;

TEST(InvertedLayoutDocumentModelGenerator, ZonesMustCoverAreaAndBorder) {
    const struct {
        std::vector<Kst::CRect> Zones;
        // When false, blank margins may be cut off before the border is checked, so the same zone
        // can fail with true and pass with false.
        bool SkipTrimming;
        bool IsSurrounded;
    } cases[] = {
        {{}, true, false},
        {{{0, 0, 1600, 1200}}, true, true},
        {{{0, 0, 400, 1200}, {1200, 0, 1600, 1200}}, true, false}, // both sides, but half of the top and bottom
        {{{14, 0, 1600, 1200}}, true, true}, // 3 points from the border
        {{{15, 15, 1585, 1185}}, true, false},
        // Only a frame: half of the page is white.
        {{{0, 0, 1600, 200}, {0, 1000, 1600, 1200}, {0, 200, 200, 1000}, {1400, 200, 1600, 1000}}, true, true},
        // A dark area with blank margins all around.
        {{{200, 150, 1400, 1050}}, true, false},
        {{{200, 150, 1400, 1050}}, false, true},
        {{{500, 350, 1100, 850}}, false, false},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        for (const Kst::CRect& zone : test.Zones) {
            // Each zone is entered twice, as dark pixels and as a known inverted zone, so that
            // picture and description agree.
            maker.AddDarkArea(zone);
            maker.Description.InvertedZones.push_back(zone);
        }
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        EXPECT_EQ(IsSurroundedByInvertedZones(
                      *page->GetExtractedObjects(), *CreateRegion({0, 0, 1600, 1200}), test.SkipTrimming),
            test.IsSurrounded)
            << &test - cases;
    }
}

// Bars with light text around a sheet with dark text.
TEST(InvertedLayoutDocumentModelGenerator, MostTextTellsHowPageIsRead) {
    // With a frame, the larger number of lines decides: 3 light against 2 dark is an inverted
    // page, 2 against 3 a sheet. A frame without text counts as inverted, and without a frame
    // neither answer is true.
    constexpr struct {
        bool HasFrame;
        int LightLinesCount;
        int DarkLinesCount;
        bool IsInverted;
        bool IsSheet;
    } Cases[] = {
        {true, 3, 2, true, false}, {true, 2, 3, false, true}, {true, 0, 0, true, false}, {false, 0, 3, false, false}};
    for (const auto& test : Cases) {
        Support::CPageMaker maker;
        if (test.HasFrame) {
            for (const Kst::CRect& zone : {Kst::CRect(0, 0, 1600, 300), Kst::CRect(0, 900, 1600, 1200),
                     Kst::CRect(0, 300, 200, 900), Kst::CRect(1400, 300, 1600, 900)}) {
                maker.AddDarkArea(zone);
                maker.Description.InvertedZones.push_back(zone);
            }
        }
        // These lines fall into the upper bar, which ends at 300; a fifth one would already be
        // placed at 300. The dark lines start at 400, inside the sheet.
        for (int i = 0; i < test.LightLinesCount; i++)
            maker.AddLine(300, 100 + 50 * i, u"home search contents");
        for (int i = 0; i < test.DarkLinesCount; i++)
            maker.AddLine(300, 400 + 50 * i, u"home search contents");
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        const Kst::CPtr<Image::IRegion> area = CreateRegion({0, 0, 1600, 1200});
        EXPECT_EQ(IsReadInverted(*page, *area), test.IsInverted) << &test - Cases;
        EXPECT_EQ(IsSheetInDarkFrame(*page, *area), test.IsSheet) << &test - Cases;
    }
}

namespace {

// Derives from the generator to add children of its own. They are added before EnsurePrepared(),
// and each list of qualities becomes one child that offers its instances in that order.
class CTestInvertedLayoutGenerator : public CInvertedLayoutDocumentModelGenerator {
public:
    std::vector<int> PullWithChildren(const Support::CPageMaker& maker, const std::vector<std::vector<int>>& found) {
        for (const std::vector<int>& qualities : found)
            AddChild(new Support::CTestGenerator(qualities));
        EnsurePrepared(Support::MakeContext(maker.Build().Ptr()));
        return Support::PullQualities(*this);
    }
};

std::vector<int> compete(const std::vector<std::vector<int>>& found) {
    const Kst::CPtr<CTestInvertedLayoutGenerator> generator = new CTestInvertedLayoutGenerator;
    return generator->PullWithChildren(Support::CPageMaker(), found);
}

}

// The second quality of the first child, 760, never comes out. At 767 the next child still gets
// its turn, but 768 is good enough to end the search, so 750 is missing.
TEST(InvertedLayoutDocumentModelGenerator, EveryChildGivesOneInstance) {
    EXPECT_EQ(compete({{767, 760}, {750}}), std::vector<int>({767, 750}));
    EXPECT_EQ(compete({{768, 760}, {750}}), std::vector<int>({768}));
}

TEST(InvertedLayoutDocumentModelGenerator, AnalysesTheInvertedPage) {
    Support::CPageMaker maker;
    maker.AddDarkArea({0, 0, 1600, 1200});
    maker.Description.InvertedZones.push_back({0, 0, 1600, 1200});
    maker.AddLine(100, 200, u"light text on a dark page");
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const Kst::CPtr<CInvertedLayoutDocumentModelGenerator> generator = new CInvertedLayoutDocumentModelGenerator;
    generator->EnsurePrepared(Support::MakeContext(page.Ptr(), GetModelsMask(DM_InvertedModel)));
    ASSERT_EQ(generator->GetChildrenCount(), 2); // the page itself has no inverted border once it is inverted
    EXPECT_EQ(generator->GetNextInstance(0), nullptr);
}

TEST(RtlDocumentModelGenerator, WorksOnTheMirroredPage) {
    Support::CPageMaker maker;
    maker.AddLine(100, 200, u"text");
    maker.Description.LanguageKind = 8;
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    CDocumentModelContext context = Support::MakeContext(page.Ptr(), GetModelsMask(DM_RtlModel, DM_SingleColumnModel));
    context.SetAnalysedArea(CreateRegion({100, 100, 800, 600}).Ptr());

    // Makes a new generator on each call, so two of them can share page objects only through the
    // cache.
    const auto prepare = [&context] {
        const Kst::CPtr<CRtlDocumentModelGenerator> generator = new CRtlDocumentModelGenerator;
        generator->EnsurePrepared(context);
        return generator;
    };
    EXPECT_TRUE(Support::IsInternalError(prepare));
    CreateRtlCache();
    // Copied, because the generator is destroyed at the end of this statement.
    const CDocumentModelContext innerContext = prepare()->GetInnerContext();
    // The page is 1600 wide, so 100 to 800 becomes 1600 - 800 = 800 to 1600 - 100 = 1500, and the
    // heights stay.
    EXPECT_EQ(innerContext.GetAnalysedAreaRect(), CSRect(800, 100, 1500, 600));
    EXPECT_EQ(innerContext.GetRequestedModels(), GetModelsMask(DM_SingleColumnModel));
    EXPECT_TRUE(innerContext.HasAnalysisFlag(AF_VerticallyMirroredImage));
    EXPECT_EQ(prepare()->GetInnerContext().GetPageObjects(), innerContext.GetPageObjects());
    // The cache outlives the generators. If it stayed, the check above for an internal error would
    // fail when the test is repeated in the same process.
    DestroyRtlCache();
}
