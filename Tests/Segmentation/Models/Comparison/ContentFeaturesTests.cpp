/*
 * Checks the numbers that AddContentFeatures derives from the objects of an instance and from the
 * boxes drawn on its page. A test draws on the maker if it needs to, calls build(), adds objects
 * to the instance and then names the features it expects. That order matters, because build()
 * takes the page from the maker and creates the context and the instance that the other helpers
 * use. Each expected value is looked up in a feature set computed anew, so a lookup sees the
 * objects added so far.
 */
#include "Finders/Conflicts/TableVsListConflictResolver.h"
#include "Models/Comparison/InstanceFeatures.h"
#include "Objects/Charts/BarChart.h"
#include "Objects/Charts/ChartDocumentModelObject.h"
#include "Objects/Charts/FlowChart.h"
#include "Objects/Charts/GraphicChart.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include "Support/FakeRecognizer.h"
#include "Support/TableMaker.h"
#include <gtest/gtest.h>
#include <UnicodeStr.h>
#include <WordFragment.h>

using namespace Folian;

namespace {

class CTestBarChart : public CBarChart {
public:
    // Only a chart with vertical bars gets a frame. One chart of each direction therefore gives
    // 0.5 both for the share of horizontal charts and for the share of framed ones.
    CTestBarChart(bool isHorizontal, int barsCount) : CBarChart({!isHorizontal, false, 100}) {
        Kst::CArray<CSRect> bars;
        bars.SetSize(barsCount);
        AddBars(bars);
        if (!isHorizontal)
            SetFrame({BCF_Box, {}});
    }
};

class CTestFlowChart : public CFlowChart {
public:
    // Four elements in all, one with a word and three with a separators box, which the features
    // see as 1 / 4 = 0.25 general and 3 / 4 = 0.75 boxed.
    explicit CTestFlowChart(const CWordFragment& word) {
        elements.Add(new CFlowChartElement(&word));
        for (int i = 0; i < 3; i++)
            elements.Add(new CFlowChartElement(CSeparatorsBox()));
    }
};

class ContentFeatures : public testing::Test {
protected:
    Support::CPageMaker maker;
    Kst::CPtr<Support::CTestInstance> instance;

    // Makes the page and an instance that covers its left half.
    void build() {
        page = maker.Build();
        context = Support::MakeContext(page.Ptr());
        instance = new Support::CTestInstance(context, 512, DM_SingleColumnModel, {0, 0, 800, 1200});
    }

    void addChart(CChart* chart, const CSRect& rect, CQuality quality) {
        chart->SetRect(rect);
        chart->SetQuality(quality);
        instance->Objects.Add(CChartDocumentModelObject::Create(chart, page.Ptr()));
    }

    double getFeature(const char16_t* name) const {
        // The index from Find() is used without a check, so the name must be one that
        // AddContentFeatures adds.
        const Kst::CPtr<IPageRecognizer> recognizer = new Support::CFakeRecognizer;
        const CTableVsListConflictResolver resolver(300, page->GetPageInfo(), recognizer.Ptr());
        CTempObjectFeatures tempFeatures;
        AddContentFeatures(context, *instance, resolver, tempFeatures);
        const CObjectFeatures features = tempFeatures.ToObjectFeatures();
        return features.GetValues()->GetAsDouble(features.GetFeaturesSet().Find(name));
    }

    void expect(std::initializer_list<std::pair<const char16_t*, double>> features) const {
        // Exact comparison of doubles works because the expected values are whole numbers or
        // binary fractions such as 0.75. The name in the message tells which entry of the list
        // failed.
        for (const auto& [name, value] : features)
            EXPECT_EQ(getFeature(name), value) << Kst::CUtfConverter::ToUtf8(name);
    }

    Kst::CPtr<Scrivo::IPageObjects> page;
    CDocumentModelContext context;
};

}

TEST_F(ContentFeatures, OfAnInstanceWithoutObjects) {
    build();
    // Without objects a mean quality is -1, which keeps it apart from a real quality of 0, while
    // counts and ratios are plain 0.
    expect({{u"HasListLikeTable", 0}, {u"ExplicitBoundTablesCount", 0}, {u"MeanPicturesQuality", -1},
        {u"TotalPicturesCount", 0}, {u"BoxedPicturesRatio", 0}, {u"Screenshots.BoxMeanQuality", -1},
        {u"Charts.GraphicChart.MeanQuality", -1}, {u"Charts.BarChart.MeanBarsCount", 0},
        {u"Charts.FlowChart.ElementsWithTextRatio", 0}, {u"Boxes.LostCount", 0}});
}

TEST_F(ContentFeatures, TablesInColumnsCountByTheirDrawnBorders) {
    build();
    Support::CTableMaker tableMaker({100, 100, 500, 300});
    // The tables reach the instance inside a text column, not as objects of their own, so the
    // features have to look into the column to find them.
    const auto column = CTextColumnDocumentModelObject::Create(page.Ptr());
    for (const bool hasBorders : {true, false}) {
        tableMaker.HasBorders = hasBorders;
        const auto table = CTableDocumentModelObject::Create(
            tableMaker.Make({300}, {200}).Ptr(), CQuality::BestQuality, true, page.Ptr());
        table->CalculateTableInfo();
        column->AddObject(table.Ptr());
    }
    column->Finalize();
    instance->Objects.Add(column);
    // The bordered table is 400 x 200, so its outline is 2 * (400 + 200) = 1200 pixels and counts
    // 4, one for 300 pixels. The table without borders adds to neither feature.
    expect({{u"ExplicitBoundTablesCount", 1}, {u"ExplicitBoundTablesLength", 4}}); // 1200 pixels
}

TEST_F(ContentFeatures, PicturesWeighByTheirAreas) {
    build();
    for (const bool isLarge : {true, false}) {
        const auto picture = CPictureDocumentModelObject::Create(
            CreateRegion({0, 0, isLarge ? 300 : 100, 100}).Ptr(), page.Ptr(), false);
        picture->SetBaseQuality(isLarge ? 1024 : 0);
        picture->SetBackground(isLarge);
        picture->UpdateRect();
        instance->Objects.Add(picture);
    }
    // Areas of 30000 and 10000 with qualities 1024 and 0 give 30000 / 40000 = 0.75, where a plain
    // mean would give 0.5. The background ratio goes by number instead: one picture of two, not
    // three quarters of the area.
    expect({{u"MeanPicturesQuality", 0.75}, {u"TotalPicturesCount", 2}, {u"BackgroundPicturesRatio", 0.5},
        {u"XPicturesRatio", 0}});
}

TEST_F(ContentFeatures, ChartsOfEachTypeApart) {
    build();
    // Held until the end of the test, because the flow chart element is given the address of this
    // word.
    const Kst::CPtr<CWordFragment> word = new CWordFragment({0, 0, 10, 10});
    addChart(new CGraphicChart, {0, 0, 100, 100}, 512);
    addChart(new CTestBarChart(true, 5), {0, 0, 100, 100}, 1024);
    addChart(new CTestBarChart(false, 2), {0, 0, 100, 100}, 0);
    addChart(new CTestFlowChart(*word), {0, 0, 100, 100}, 256);
    // Qualities are divided by 1024: 512 gives 0.5 for the graphic chart, and the bar charts give
    // (1024 + 0) / 2 = 512, again 0.5. Their 5 and 2 bars make a mean of 3.5. No type mixes with
    // another, though all four rectangles are the same.
    expect({{u"Charts.GraphicChart.MeanQuality", 0.5}, {u"Charts.GraphicChart.WithAnyAxisRatio", 0},
        {u"Charts.BarChart.MeanQuality", 0.5}, {u"Charts.BarChart.Count", 2}, {u"Charts.BarChart.HorzBarsRatio", 0.5},
        {u"Charts.BarChart.FramedRatio", 0.5}, {u"Charts.BarChart.MeanBarsCount", 3.5}, {u"Charts.FlowChart.Count", 1},
        {u"Charts.FlowChart.BoxedElementsRatio", 0.75}, {u"Charts.FlowChart.GeneralElementsRatio", 0.25},
        {u"Charts.FlowChart.InversionElementsRatio", 0}});
}

TEST_F(ContentFeatures, BoxesOutsideTheInstanceAreLost) {
    // The first box, from 100 to 600, lies within the instance, which ends at 800; the second
    // begins at 900 and is the one lost. Both must be drawn before build().
    maker.AddGrid({100, 600}, {100, 400});
    maker.AddGrid({900, 1400}, {100, 400});
    build();
    expect({{u"Boxes.LostCount", 1}});
}
