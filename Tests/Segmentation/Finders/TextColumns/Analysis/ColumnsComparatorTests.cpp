/*
 * Checks the features that compare two possible columns, and the comparator that decides between
 * them. Columns are built by hand from pictures, paragraphs and tables; compare() measures both,
 * looks a feature up by name and returns its vote, which is positive in favour of the first
 * column. The last test goes past single features and asks the comparator itself.
 */
#include "AnalysisContext.h"
#include "Finders/TextColumns/Analysis/ColumnsComparator.h"
#include "Objects/Tables/IndependentCellsAgglomerate.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Objects/Text/Caption.h"
#include "Support/ColumnMaker.h"
#include "Support/TableMaker.h"
#include <gtest/gtest.h>
#include <vector>

namespace Folian::TextColumnAnalysis {

namespace {

class ColumnsComparator : public testing::Test {
protected:
    using CColumn = Kst::CPtr<CTextColumnDocumentModelObject>;
    using CObject = Support::CColumnMaker::CObject;

    const Support::CAnalysisContext context{Support::CPageMaker(1000, 1000)}; // without text: kernels of 25 pixels
    const Support::CColumnMaker maker;

    // Columns and rows are positions of separators in page pixels, not widths or counts: {300,
    // 500} cuts a rect from 100 to 900 into three columns.
    static Kst::CPtr<CTableStructure> makeStructure(
        const CSRect& rect, const std::vector<int>& columns, const std::vector<int>& rows, bool hasBorders = true) {
        Support::CTableMaker tableMaker(rect);
        tableMaker.HasBorders = hasBorders;
        const Kst::CPtr<CTableStructure> structure = tableMaker.Make(columns, rows);
        structure->SetQuality(CQuality::BestQuality);
        return structure;
    }
    CObject makeTable(const CSRect& rect, const std::vector<int>& columns, const std::vector<int>& rows,
        bool hasBorders = true) const {
        const auto table = CTableDocumentModelObject::Create(
            makeStructure(rect, columns, rows, hasBorders).Ptr(), 1024, true, maker.Page.Ptr());
        table->CalculateTableInfo();
        return table;
    }

    // The vote of a feature on two columns, which turns round with them.
    int compare(const char16_t* feature, const CColumn& first, const CColumn& second) const {
        const auto* const info = CFeatureInfo::GetMap().Find(Kst::CUnicodeString(u"TextColumnsPair.") + feature);
        // A vote is a char, so -1000 cannot be mistaken for one. A misspelt or missing feature
        // thus fails even where 0 is expected.
        if (info == nullptr)
            return -1000;
        // Measured anew at each call, so a change made to a column between two calls shows in the
        // vote. LooksAtText relies on this when it lowers a quality.
        const CMeasuredColumn measuredFirst(context.Context, first);
        const CMeasuredColumn measuredSecond(context.Context, second);
        const auto vote = [&](const CColumnsPair& pair) {
            return (*info)->Calculate<char>(CColumnsComparison{context.Context, pair});
        };
        const int result = vote({measuredFirst, measuredSecond});
        EXPECT_EQ(vote({measuredSecond, measuredFirst}), -result);
        EXPECT_EQ(vote({measuredFirst, measuredFirst}), 0);
        return result;
    }
};

}

TEST_F(ColumnsComparator, HasAllFeaturesOfTheClassifier) {
    const CFeaturesSet& set = CClassifiersManager::GetObject()
                                  .GetClassifier(u"Folian.TextColumnAnalysis", u"TextColumnAnalysis.ColumnsPairs")
                                  ->GetDescription()
                                  .FeaturesSet;
    // Any column would do: set against itself it must give 0, and a feature that is not registered
    // gives -1000. Names in the set come without the prefix, which compare() adds.
    const CColumn column = maker.MakeColumn({maker.MakePicture({100, 0, 900, 400})});
    for (int i = 0; i < set.Size(); i++)
        EXPECT_EQ(compare(set.GetFeatureInfo(i).GetName().Ptr(), column, column), 0);
}

TEST_F(ColumnsComparator, LooksAtText) {
    const CColumn text = maker.MakeColumn({maker.MakeParagraph({100, 0, 900, 20}, 4)});
    // The lines are 120, 130 and 800 pixels wide, so only the first one is below the limit of 125.
    // The first two have no alignment, which makes the 2 for bad alignment.
    const CColumn lines = maker.MakeColumn(
        {maker.MakeParagraph({100, 0, 220, 20}, 1, PA_None), maker.MakeParagraph({100, 40, 230, 60}, 1, PA_None),
            maker.MakeParagraph({100, 80, 900, 100}, 1, PA_Justified)});
    const CColumn picture = maker.MakeColumn({maker.MakePicture({100, 0, 900, 100})});
    EXPECT_EQ(compare(u"DiffByIntegralFeatures_NarrowLines", text, lines), 1); // below 125 pixels
    EXPECT_EQ(compare(u"DiffByIntegralFeatures_ParagraphsWithBadAlignment", text, lines), 2);
    EXPECT_EQ(compare(u"DiffByIntegralFeatures_PicturesQuality", picture, text), 100);
    EXPECT_EQ(compare(u"DiffByLostPictures_Quality", picture, text), 100);
    EXPECT_GT(compare(u"DiffByLostParagraphs_Quality", text, picture), 90);
    text->SetQuality(512);
    EXPECT_EQ(compare(u"DiffByQuality", picture, text), 64);
}

TEST_F(ColumnsComparator, LooksAtCaptions) {
    const auto makeColumn = [this](int position) {
        const auto picture = maker.MakePicture({100, 100, 900, 400});
        picture->SetCaption(new CCaption(maker.MakeParagraph({100, 0, 900, 40}, 1).Ptr()), position);
        picture->UpdateRect();
        return maker.MakeColumn({picture});
    };
    // Spans the same rows, 0 to 400, as the picture and its caption together, so that the caption
    // is what makes the difference.
    const CColumn bare = maker.MakeColumn({maker.MakePicture({100, 0, 900, 400})});
    EXPECT_EQ(compare(u"DiffByLostCaptions_Quality", makeColumn(0), bare), 10);
    // The caption has the same rect as before and only its position differs, so it is the position
    // that takes the vote from 10 to 0.
    EXPECT_EQ(compare(u"DiffByLostCaptions_Quality", makeColumn(2), bare), 0) << "beside the picture";
}

TEST_F(ColumnsComparator, LooksAtTablesThatAreCutOtherwise) {
    // The two tables leave 150 rows free between them. They share the split at 300, but 500 is
    // found only in the upper one and 700 only in the lower one.
    const CObject upper = makeTable({100, 0, 900, 200}, {300, 500}, {100});
    const CObject lower = makeTable({100, 350, 900, 500}, {300, 700}, {420});
    const CColumn apart = maker.MakeColumn({upper, lower});
    // One table in place of both, with the columns of the upper one and a split at 275, in the
    // middle of the gap from 200 to 350. Its borders are not drawn, unlike those of the two
    // tables.
    const CColumn merged = maker.MakeColumn({makeTable({100, 0, 900, 500}, {300, 500}, {100, 275, 420}, false)});
    const CColumn onlyUpper = maker.MakeColumn({upper});
    // One pixel wider than the upper table on either side but ending at row 200 too, so the lower
    // table lies outside it and nothing was merged.
    const CColumn wide = maker.MakeColumn({makeTable({99, 0, 901, 200}, {300, 500}, {100})});
    // The distance votes (150 - 50) / (250 - 50), which is 50 percent. The losses fit shares of
    // 500 rows: beside the merged table the upper one lacks 300 rows, or 60 percent, a fifth of
    // which is 12; without the lower table 150 rows are lost, which gives 30.
    const struct {
        const char16_t* Feature;
        const CColumn& First;
        const CColumn& Second;
        int Vote;
    } cases[] = {
        {u"DiffByMergedTables_VertDistance", apart, merged, 50}, // 150 pixels, of 50 to 250
        {u"DiffByMergedTables_VertSplitsInconsistency", apart, merged, 50}, // 2 of 3 columns
        {u"DiffByMergedTables_VertDistance", onlyUpper, merged, 0},
        {u"DiffByMergedTables_VertDistance", apart, wide, 0},
        {u"DiffByOverbuiltTables_ExplicitBorders", onlyUpper, merged, 100},
        {u"DiffByOverbuiltTables_ExplicitBorders", apart, merged, 0},
        {u"DiffByUnderbuiltTables_ExplicitBorders", merged, onlyUpper, 0}, // its borders are not drawn
        {u"DiffByTableHeaderFromBodySplit", merged, apart, 0}, // the lower one has a drawn border
        {u"DiffByLostTables_Quality", merged, onlyUpper, 12}, // a fifth of what is lost
        {u"DiffByLostTables_Quality", apart, onlyUpper, 30},
        {u"DiffByIntegralFeatures_TablesQuality", apart, merged, 0},
    };
    for (const auto& i : cases)
        EXPECT_EQ(compare(i.Feature, i.First, i.Second), i.Vote) << Kst::CUtfConverter::ToUtf8(i.Feature);
}

TEST_F(ColumnsComparator, LooksAtHeadersThatBecameTables) {
    // Both columns keep the split at 300. In the second one the header, rows 0 to 100, is a framed
    // table of its own above a body without drawn borders, and the undivided table is preferred by
    // 3.
    const CColumn table = maker.MakeColumn({makeTable({100, 0, 900, 500}, {300}, {100, 200, 300})});
    const CColumn cut = maker.MakeColumn(
        {makeTable({100, 0, 900, 100}, {300}, {}), makeTable({100, 110, 900, 500}, {300}, {200, 300}, false)});
    EXPECT_EQ(compare(u"DiffByTableHeaderFromBodySplit", table, cut), 3);
}

// Rows of a table would run through the cells of an agglomerate.
TEST_F(ColumnsComparator, LooksAtTallCells) {
    const auto makeColumn = [this](const std::vector<int>& rows) {
        return maker.MakeColumn({makeTable({100, 0, 900, 500}, {}, rows)});
    };
    // No inner separators, so this is a single cell 500 pixels high.
    const CObject cells =
        new CIndependentCellsAgglomerate(makeStructure({100, 0, 900, 500}, {}, {}).Ptr(), 1024, maker.Page.Ptr());
    const CColumn agglomerate = maker.MakeColumn({cells});
    // Separators make one row more than their number: 5 give 6 rows and no objection, 7 give 8
    // rows and -3, 10 give 11 rows and -10. The votes are negative because the agglomerate comes
    // first.
    EXPECT_EQ(compare(u"DiffByTallAgglomerateCells", agglomerate, makeColumn({50, 100, 150, 200, 250})), 0);
    EXPECT_EQ(compare(u"DiffByTallAgglomerateCells", agglomerate, makeColumn({50, 100, 150, 200, 250, 300, 350})), -3);
    EXPECT_EQ(compare(u"DiffByTallAgglomerateCells", agglomerate,
                  makeColumn({40, 80, 120, 160, 200, 240, 280, 320, 360, 400})),
        -10);
}

TEST_F(ColumnsComparator, PrefersTheColumnThatKeepsItsTables) {
    const CColumn table = maker.MakeColumn({makeTable({100, 0, 900, 500}, {300, 500}, {100, 200})});
    const CColumn text = maker.MakeColumn({maker.MakeParagraph({100, 0, 900, 20}, 8)});
    const CMeasuredColumn first(context.Context, table);
    const CMeasuredColumn second(context.Context, text);
    const CColumnsComparator comparator(context.Context);
    EXPECT_TRUE(comparator.IsFirstBetter({first, second}));
    EXPECT_FALSE(comparator.IsFirstBetter({second, first}));
    // The comparison is strict: on a tie the first column is not better.
    EXPECT_FALSE(comparator.IsFirstBetter({first, first}));
}

}
