#include "Models/CompoundPage/CompoundPageDocumentModelGenerator.h"
#include "Models/CompoundPage/CompoundPageDocumentModelInstance.h"

#include "AreaMaker.h"
#include "Finders/PageCuts/RxycPage.h"
#include "FoundLayout/FoundLayout.h"
#include "Models/CompoundPage/PageAreaFiller.h"
#include "Models/CompoundPage/PageAreaObjectsBuilder.h"
#include "Models/CompoundPage/PageAreaReader.h"
#include "Models/CompoundPage/PageSimpleSplit.h"
#include "Models/CompoundPage/PageSplitQualityCalculator.h"
#include "Segmentation/Models/Columns/MultyColumn/TestArea.h"
#include "Session/AnalysisCaches.h"

#include "Finders/PageCuts/RxycCoverage.h"
#include <gtest/gtest.h>

namespace Folian {

using namespace CompoundPageDocumentModelGenerator;

namespace {

Kst::CPtr<CDocumentModelInstance> read(const Support::CPageMaker& maker, unsigned models) {
    const CAnalysisCachesScope cachesScope;
    const auto page = maker.Build();
    CDocumentModelContext context = Support::MakeContextWithPageCuts(page.Ptr());
    context.SetRequestedModels(models);
    const Kst::CPtr<CDocumentModelGenerator> generator = new CCompoundPageDocumentModelGenerator;
    generator->EnsurePrepared(context);
    return generator->GetNextInstance(CQuality::WorstQuality);
}

constexpr unsigned PartModels = GetModelsMask(DM_SingleColumnModel, DM_EmptyPageModel, DM_EmergencyModel);

// How good is a cut of the page before anything was read, if no table was found?
CQuality rateCut(const Support::CPageMaker& maker, const CShortInterval& strip, bool isVertical) {
    const CAnalysisCachesScope cachesScope;
    const auto page = maker.Build();
    const CDocumentModelContext context = Support::MakeContextWithPageCuts(page.Ptr());
    CPageArea area(context.GetAnalysedArea(), 300);
    CPageAreaObjectsBuilder(context).Build((1u << PAOT_Count) - 1 - (1u << PAOT_Table), area);
    area.SetTextHeight(maker.TextSize);
    area.SetLineSpacing(maker.GetLineStep() - maker.TextSize);
    return CPageSplitQualityCalculator(true, context, area).CalculateQuality(CPageSimpleSplit(area, strip, isVertical));
}

}

TEST(CompoundPageModel, ReadsTheTextOnBothSidesOfARule) {
    Support::CPageMaker maker;
    maker.AddColumn(100, 100, 760, 18);
    maker.AddVertRule(800, 60, 1140);
    maker.AddColumn(840, 100, 1500, 18);
    const Kst::CPtr<CDocumentModelInstance> instance = read(maker, PartModels);
    ASSERT_NE(instance, nullptr);
    EXPECT_EQ(instance->GetModel(), DM_CompoundPageModel);
    Kst::CArray<const CDocumentModelInstance*> areas;
    instance->CollectWrappedInstances(areas);
    ASSERT_EQ(areas.Size(), 2);
    EXPECT_LT(areas[0]->GetRegion().GetBoundingRect().Right, 800);
    EXPECT_GT(areas[1]->GetRegion().GetBoundingRect().Left, 800);
}

TEST(CompoundPageModel, LeavesOneColumnToOthers) {
    Support::CPageMaker maker;
    maker.AddColumn(100, 100, 1500, 18);
    EXPECT_EQ(read(maker, PartModels), nullptr);
    EXPECT_EQ(read(maker, 0), nullptr); // nothing may read it
}

// Text goes around a framed one in a corner of the page.
TEST(CompoundPageModel, ReadsFramedTextAfterWhatStandsAboveItOrToItsLeft) {
    const struct {
        Kst::CRect Frame;
        bool IsFirst;
    } cases[] = {
        {{100, 100, 700, 500}, true},
        {{900, 100, 1500, 500}, false},
        {{100, 700, 700, 1100}, false},
        {{900, 700, 1500, 1100}, false},
    };
    for (const auto& test : cases) {
        const Kst::CRect& frame = test.Frame;
        Support::CPageMaker maker;
        maker.AddGrid({frame.Left, frame.Right}, {frame.Top, frame.Bottom});
        maker.AddColumn(frame.Left + 40, frame.Top + 40, frame.Right - 40, 6);
        const bool isBelow = frame.Top > 600;
        maker.AddColumn(100, isBelow ? 100 : 560, 1500, 11);
        maker.AddColumn(frame.Left == 100 ? 760 : 100, isBelow ? 650 : 110, frame.Left == 100 ? 1500 : 840, 9);
        const Kst::CPtr<CDocumentModelInstance> instance = read(maker, PartModels);
        ASSERT_NE(instance, nullptr);
        Kst::CArray<const CDocumentModelInstance*> areas;
        instance->CollectWrappedInstances(areas);
        ASSERT_EQ(areas.Size(), 2);
        EXPECT_TRUE(frame.IncludesRect(areas[test.IsFirst ? 0 : 1]->GetRegion().GetBoundingRect()))
            << frame.Left << " " << frame.Top;
    }
}

TEST(CompoundPageModel, KeepsOneLayoutForEachArea) {
    const CDocumentModelContext context = Support::MakeContext(Support::CPageMaker().Build().Ptr());
    const auto makeArea = [&context](const CSRect& rect) {
        return Kst::CPtr<CDocumentModelInstance>(new Support::CTestInstance(context, 900, DM_SingleColumnModel, rect));
    };
    const Kst::CPtr<CDocumentModelInstance> instance =
        new CCompoundPageDocumentModelInstance(context, {makeArea({0, 0, 100, 100}), makeArea({200, 0, 300, 50})}, 800);
    EXPECT_EQ(instance->GetRegion().GetArea(), 15000);
    EXPECT_EQ(instance->GetRawQuality(), 800);
    EXPECT_EQ(instance->GetKernelHeight(), -1);
}

TEST(PageAreaFiller, CutsTheLinesOfTheParentIntoWords) {
    Support::CPageMaker page(1000, 1000);
    page.AddLine(100, 300, u"some words stand here");
    page.AddLine(100, 400, u"below");
    Support::CAreaMaker maker(page);
    CPageArea root(CreateRegion(CSRect(0, 0, 1000, 1000)).Ptr(), 300);
    CPageAreaFiller(maker.Context).Fill(root);
    Kst::CArray<const CLineFragment*> lines;
    root.GetObjectsContainer().GetLineFragments(root.GetRect(), lines);
    ASSERT_EQ(lines.Size(), 2);
    EXPECT_GT(root.GetTextHeight(), 0);
    EXPECT_GT(root.GetLineSpacing(), 0);

    // Through the second word.
    const Kst::CRect word = lines[0]->GetWordFragments()[1]->GetRect();
    CPageArea* const part = new CPageArea(CreateRegion(CSRect(0, 0, (word.Left + word.Right) / 2, 1000)).Ptr(), 300);
    root.AppendChild(part);
    CPageAreaFiller(maker.Context).Fill(*part);
    Kst::CArray<const CPageAreaObject*> objects;
    part->GetObjectsContainer().GetObjects(CPageAreaObjectRequest(1u << PAOT_LineFragment, part->GetRect()), objects);
    ASSERT_EQ(objects.Size(), 3);
    EXPECT_EQ(objects[0]->GetRect().Left, word.Left);
    EXPECT_EQ(objects[0]->GetRect().Right, part->GetRect().Right);
    EXPECT_EQ(objects[1]->GetRect().Left, 100);
    EXPECT_LT(objects[1]->GetRect().Right, word.Left);
}

// A rule may stand below the heading of a table, or between things that have nothing to do with each other.
TEST(PageSplitQualityCalculator, CutsAtARuleButNotBelowTheHeadingOfATable) {
    constexpr CQuality MinQuality = 307; // of cuts that are made before the area is read
    const struct {
        int ColumnsCount;
        int TextWidth;
        int Room; // between the rule and the rows
        bool IsCut;
    } cases[] = {
        {4, 170, 20, false}, {4, 170, 50, false}, // more room than between two rows
        {1, 170, 20, false}, // a short list
        {1, 1400, 20, true}, // running text
        {2, 640, 20, true}, // in two columns
        {4, 170, 80, true}, // so much that the heading is none
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        const auto addRows = [&](int top, int count) {
            int bottom = top;
            for (int i = 0; i < test.ColumnsCount; i++) {
                const int left = 100 + i * 1400 / test.ColumnsCount;
                bottom = maker.AddColumn(left, top, left + test.TextWidth, count).Bottom;
            }
            return bottom;
        };
        const int ruleTop = addRows(100, 1) + 20;
        maker.AddHorzRule(100, ruleTop, 1500);
        const int rowsTop = ruleTop + test.Room;
        addRows(rowsTop, 12);

        const CQuality quality = rateCut(maker, {ruleTop - 15, rowsTop - 5}, false);
        EXPECT_EQ(quality >= MinQuality, test.IsCut) << &test - cases << ": " << quality.GetValue();
    }

    Support::CPageMaker lists;
    lists.AddColumn(100, 100, 270, 12);
    lists.AddVertRule(300, 100, 680);
    lists.AddColumn(330, 100, 500, 12);
    EXPECT_GE(rateCut(lists, {280, 320}, true), MinQuality);
}

TEST(PageAreaReader, ReadsAPartOfATextBlockOnlyAnew) {
    const CAnalysisCachesScope cachesScope;
    Support::CPageMaker maker;
    maker.AddColumn(100, 100, 1500, 18);
    const auto page = maker.Build();
    CDocumentModelContext context = Support::MakeContextWithPageCuts(page.Ptr());
    context.SetRequestedModels(PartModels);
    const auto coverage = context.GetRxycPage()->CreateWholeCoverage(CQuality::WorstQuality, nullptr);
    CPageArea root(context.GetAnalysedArea(), 300);
    CPageAreaFiller(context).Fill(root);
    Kst::CArray<const CLineFragment*> lines;
    root.GetObjectsContainer().GetLineFragments(root.GetRect(), lines);
    ASSERT_EQ(lines.Size(), 18);
    CSRect rect = root.GetRect();
    rect.Bottom = static_cast<short>((lines[8]->GetBottom() + lines[9]->GetTop()) / 2);
    CPageArea* const part = new CPageArea(CreateRegion(rect).Ptr(), 300);
    root.AppendChild(part);
    CPageAreaFiller(context).Fill(*part);

    const CPageAreaReader reader(context, *coverage);
    reader.Read(*part);
    reader.ReadInEmergency(*part);
    ASSERT_NE(part->GetModelInstance(), nullptr);
    EXPECT_NE(part->GetModelInstance()->GetModel(), DM_SingleColumnModel);
    reader.ReadAnew(*part);
    EXPECT_EQ(part->GetModelInstance()->GetModel(), DM_SingleColumnModel);
}

}
