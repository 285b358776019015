/*
 * Draws a page, builds a document model instance on it and reads single features of that instance
 * by name. The context is made after the rules are drawn and before any object, because
 * makeContext builds the page from what was drawn so far and hands it to the maker of the objects.
 * The first test fixes the values of features that do not apply to an instance; the others compute
 * a few values from known rectangles.
 */
#include "FoundLayout/FoundLayout.h"
#include "Models/Columns/MarginTextDocumentModelInstance.h"
#include "Models/Columns/MultyColumnDocumentModelInstance.h"
#include "Models/Comparison/InstanceFeatures.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include "Support/ColumnMaker.h"
#include <gtest/gtest.h>
#include <UnicodeStr.h>

using namespace Folian;

namespace {

class ModelFeatures : public testing::Test {
protected:
    Support::CPageMaker pageMaker{1600, 1200}; // at 300 dpi
    Support::CColumnMaker maker;

    // Rules added to pageMaker after this call are not on the page of the returned context.
    CDocumentModelContext makeContext() {
        maker.Page = pageMaker.Build();
        return Support::MakeContext(maker.Page.Ptr());
    }
    // Collects the features of the instance anew on each call, then finds the position of the name
    // in the set and reads the value there. Names are looked up by their exact text.
    static double getFeature(
        const CDocumentModelContext& context, const CDocumentModelInstance& instance, const char16_t* name) {
        CTempObjectFeatures tempFeatures;
        AddModelFeatures(context, instance, tempFeatures);
        const CObjectFeatures features = tempFeatures.ToObjectFeatures();
        return features.GetValues()->GetAsDouble(features.GetFeaturesSet().Find(name));
    }
};

}

// Features of other models are present too, with fixed values: 0 for flags and for most counts and
// lengths, -1 for what cannot be measured. The count of separators crossing the left margin is -1
// here, since there is no margin at all.
TEST_F(ModelFeatures, EveryInstanceHasAll) {
    const CDocumentModelContext context = makeContext();
    const Kst::CPtr<CDocumentModelInstance> instance = new Support::CTestInstance(context, 900);
    const std::pair<const char16_t*, double> features[] = {{u"MultyColumns.ColumnsCount", 0},
        {u"MultyColumns.ColumnsWidthDiff", -1}, {u"MultyColumns.MinColumnYFilling", -1}, {u"Margin.HasLeftMargin", 0},
        {u"Margin.RightMarginIsSeparatedFromMainTextBySeparator", -1},
        {u"Margin.LeftMarginCrossingSeparatorsCount", -1}, {u"KeyValue.KeyValueTablesCount", 0},
        {u"KeyValue.WithIncutsRatio", -1}, {u"Requisites.HasBlackSquare", 0},
        {u"BusinessLetter.SealSignaturesVertOverlapLength", 0}, {u"BusinessLetter.SealSignaturesToMainColumnArea", -1}};
    for (const auto& [name, value] : features)
        EXPECT_EQ(getFeature(context, *instance, name), value) << Kst::CUtfConverter::ToUtf8(name);
}

TEST_F(ModelFeatures, MeasuresColumnsSideBySide) {
    const CDocumentModelContext context = makeContext();
    CColumnSet columns;
    // Five lines of 20 pixels fill 100 rows, and the four gaps of 10 between them make up the 140.
    // The picture fills its column, so the minimum comes from the text.
    columns.Columns.Add(maker.MakeColumn({maker.MakeParagraph({100, 100, 200, 120}, 5)}).Ptr()); // 100 of 140 rows
    columns.Columns.Add(maker.MakeColumn({maker.MakePicture({300, 100, 460, 400})}).Ptr());
    const Kst::CPtr<CDocumentModelInstance> instance =
        new CMultyColumnDocumentModelInstance(context, columns, 900, PA_Left);
    EXPECT_EQ(getFeature(context, *instance, u"MultyColumns.ColumnsCount"), 2);
    // The widths are 100 and 160 pixels. Their difference of 60 is a fifth of an inch at 300 dpi,
    // which is 14.4 points.
    EXPECT_DOUBLE_EQ(getFeature(context, *instance, u"MultyColumns.ColumnsWidthDiff"), 14.4);
    EXPECT_DOUBLE_EQ(getFeature(context, *instance, u"MultyColumns.MinColumnYFilling"), 100.0 / 140);
}

TEST_F(ModelFeatures, SeesWhatPartsMarginsFromTheText) {
    // It stands in the gap between the margin, which ends at 300, and the main text, which begins
    // at 400. Its 100 rows are half of the 200 of the main text, and 30 of them are half of the 60
    // of the margin.
    pageMaker.AddVertRule(350, 150, 250); // half of the height
    // Reaches from inside the width of the margin to inside that of the main text, and so counts
    // as one crossing separator.
    pageMaker.AddHorzRule(290, 300, 420);
    const CDocumentModelContext context = makeContext();
    const Kst::CPtr<CTextColumnDocumentModelObject> margin =
        maker.MakeColumn({maker.MakePicture({100, 120, 300, 180})});
    const Kst::CPtr<CDocumentModelInstance> main =
        new Support::CTestInstance(context, 900, DM_SingleColumnModel, {400, 120, 1000, 320});
    const Kst::CPtr<CDocumentModelInstance> instance =
        new CMarginTextDocumentModelInstance(context, margin.Ptr(), nullptr, main.Ptr(), 900);
    // In this model a missing right margin gives 0 for its separators, not the -1 that an instance
    // of another model gets.
    const std::pair<const char16_t*, double> features[] = {{u"Margin.HasLeftMargin", 1}, {u"Margin.HasRightMargin", 0},
        {u"Margin.LeftMarginIsSeparatedFromMainTextBySeparator", 0.5},
        {u"Margin.RightMarginIsSeparatedFromMainTextBySeparator", 0}, {u"Margin.LeftMarginCrossingSeparatorsCount", 1},
        {u"Margin.RightMarginCrossingSeparatorsCount", 0}};
    for (const auto& [name, value] : features)
        EXPECT_EQ(getFeature(context, *instance, name), value) << Kst::CUtfConverter::ToUtf8(name);
}
