/*
 * Tests CalculateSeparatorsQuality, which lowers the quality of a column when rules, dotted lines
 * or white gaps divide its lines. The fixture draws rules and dots on one page and takes the lines
 * from another, so that only the drawn things can cut them. The tests of white gaps instead draw
 * the words and read the lines back from the same page with describeColumn. In both cases the
 * result depends on how many lines are cut and how sure the separator is.
 */
#include "Finders/ColumnGaps/TextColumnQualityCalculator.h"
#include "Objects/Marks/HandwrittenMarkDocumentModelObject.h"
#include "Support/ColumnMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>

using namespace Folian;

namespace {

using CColumnDescription = CTextColumnQualityCalculator::CColumnDescription;

// Lines 50 pixels apart, with letters of 20 pixels. The page knows nothing of their words, so that only what is drawn can
// cut them.
class TextColumnSeparators : public testing::Test {
protected:
    Support::CPageMaker page;
    const Support::CLineMaker maker;
    CColumnDescription column;

    TextColumnSeparators() {
        column.Rect = {100, 100, 700, 1100};
        column.KernelHeight = 20;
    }

    void addLines(int count, std::initializer_list<CShortInterval> words, int height = 20) {
        for (int i = 0; i < count; i++) {
            // Counts on from the lines already there, so a later call adds its lines below and
            // does not write over the first ones.
            const int top = 100 + 50 * column.Lines.Size();
            const Kst::CPtr<CLineDocumentModelObject> line = CLineDocumentModelObject::Create(maker.Page.Ptr());
            // The base lines stay 20 apart even where height makes the words taller, so such words
            // reach below their line.
            line->SetBaseLines(top, top + 20);
            for (const CShortInterval& word : words)
                line->AddFragment(maker.MakeWord({word.Begin, top, word.End, top + height}).Ptr());
            line->Calculate(maker.PageInfo.Ptr(), false, false);
            column.Lines.Add(line);
        }
    }
    // Builds the page anew on each call, so what a test draws or sets between two calls takes
    // effect. The quality given here replaces the one that the vertical rules got when the page
    // was built.
    CQuality calculate(int rulesQuality = 1024) const {
        const auto built = page.Build();
        for (CBlackSeparator* const rule : built->GetExtractedObjects()->GetVertBlackSeparators())
            rule->SetQuality(rulesQuality);
        return CTextColumnQualityCalculator(built.Ptr(), false).CalculateSeparatorsQuality(column);
    }
};

// The words of the page between the x of a column, as lines of it.
CColumnDescription describeColumn(const Scrivo::IPageObjects& page, int linesCount) {
    CColumnDescription column;
    // Wider text has to set Right afterwards, as the last test does.
    column.Rect = {100, 100, 700, 1100};
    column.KernelHeight = 20;
    for (int i = 0; i < linesCount; i++) {
        const int baseLine = 130 + 50 * i;
        const Kst::CPtr<CLineDocumentModelObject> line =
            CLineDocumentModelObject::Create(const_cast<Scrivo::IPageObjects*>(&page));
        line->SetBaseLines(baseLine - 20, baseLine);
        Kst::CArray<CWordFragment*> words;
        // The search runs across x 0 to 1600, so words are taken wherever they stand in the row.
        // The row itself is the 20 pixels above the base line.
        page.GetExtractedObjects()->GetWordFragments().GetObjectsIntersectingRect(
            {0, baseLine - 20, 1600, baseLine}, words);
        for (CWordFragment* const word : words)
            line->AddFragment(word);
        line->Calculate(page.GetPageInfo(), false, false);
        column.Lines.Add(line);
    }
    return column;
}

}

TEST_F(TextColumnSeparators, RulesCostByTheLinesThatTheyCut) {
    page.AddVertRule(400, 50, 1150);
    // The check comes before the line is added, so the first value is for no lines and the last
    // for eight. A single line is not enough to cost anything here. At a rule quality of 512 it
    // takes four lines to lose half and eight to lose all.
    for (const int quality : {1024, 1024, 854, 683, 512, 384, 256, 128, 0}) {
        EXPECT_EQ(calculate(512), quality) << column.Lines.Size();
        addLines(1, {{100, 390}, {410, 700}});
    }
}

TEST_F(TextColumnSeparators, OneLineIsCutByARuleThatReachesFarIntoIt) {
    page.AddVertRule(400, 50, 200);
    // The words are 40 high, from 100 to 140, and the rule passes them from top to bottom. That is
    // twice the kernel height of 20, so even one line counts.
    addLines(1, {{100, 390}, {410, 700}}, 40);
    EXPECT_EQ(calculate(), 512); // two kernel heights
    page.Description.LanguageKind = 4;
    EXPECT_EQ(calculate(), CQuality::BestQuality);
}

TEST_F(TextColumnSeparators, RulesBesideTheTextCutNothing) {
    page.AddVertRule(400, 50, 1150);
    addLines(8, {{100, 390}});
    EXPECT_EQ(calculate(), CQuality::BestQuality);
    // None of these lines has words on both sides of the rule. It costs nothing while all text is
    // on its left, but it does once text stands on either side.
    addLines(2, {{410, 700}}); // text on the other side
    EXPECT_EQ(calculate(), 683);
}

TEST_F(TextColumnSeparators, HandwritingIsNoRule) {
    page.AddVertRule(400, 50, 1150);
    addLines(8, {{100, 390}, {410, 700}});
    const auto addMark = [this](const Kst::CRect& rect) {
        column.Marks.Add(
            new CHandwrittenMarkDocumentModelObject(CreateRegion(rect).Ptr(), 1024, 1024, maker.Page.Ptr()));
    };
    // Covers all eight lines, which end at 470, but only 550 of the rule's 1100 pixels. The
    // quality is half, so it is the covered part of the rule that counts. The second mark covers
    // the rest.
    addMark({390, 0, 410, 600});
    EXPECT_EQ(calculate(), 512);
    addMark({390, 600, 410, 1200});
    EXPECT_EQ(calculate(), CQuality::BestQuality);
}

TEST_F(TextColumnSeparators, DotsCutLinesUnlessTheyLieInThem) {
    addLines(8, {{100, 390}, {410, 700}});
    // Draws the dots and also describes them as one separator from first to 500. The dots of an
    // earlier call stay on the page.
    const auto addDots = [this](int first, int step) {
        for (int y = first; y < 500; y += step)
            page.AddBlackRect({398, y, 402, y + 4});
        page.Description.Separators.push_back({{398, first, 402, 500}, true, true});
    };
    Support::CPageMaker emptyPage = page;
    // The dots lie at 108, 158 and so on up to 458, each within the rows of a line, such as 100 to
    // 120, where they might as well be part of the text.
    addDots(108, 50); // one in each line
    EXPECT_EQ(calculate(), CQuality::BestQuality);
    // Now dots also stand between the lines, such as at 130 and 140 in the white from 120 to 150,
    // and the column is cut.
    addDots(90, 10);
    EXPECT_LT(calculate(), 100);
}

// Two columns, read as one.
TEST(TextColumnWhiteGaps, ColumnsSideBySideAreTwo) {
    struct CCase {
        int Gap;
        int LinesCount;
        bool IsReliable;
        int Quality;
    };
    // A gap of 30 already divides twelve lines completely, while a gap of 60 needs at least four
    // lines to count. A reliable column withstands more: at a gap of 40 twelve lines still leave
    // 137, and six cost nothing.
    const CCase cases[] = {
        {20, 12, false, 1024}, // a space between words
        {30, 12, false, 0},
        {60, 12, false, 0},
        {60, 4, false, 438},
        {60, 3, false, 1024},
        {40, 12, true, 137},
        {40, 6, true, 1024},
    };
    for (const CCase& i : cases) {
        Support::CPageMaker maker;
        maker.AddColumn(100, 100, 380, i.LinesCount);
        maker.AddColumn(380 + i.Gap, 100, 700, i.LinesCount);
        const auto page = maker.Build();
        CColumnDescription column = describeColumn(*page, i.LinesCount);
        column.IsReliable = i.IsReliable;
        EXPECT_EQ(CTextColumnQualityCalculator(page.Ptr(), false).CalculateSeparatorsQuality(column), i.Quality)
            << i.Gap << " " << i.LinesCount;
    }
}

// Of gaps that overlap the surest one keeps its lines.
TEST(TextColumnWhiteGaps, NoLineCountsTwice) {
    Support::CPageMaker maker;
    maker.AddColumn(100, 100, 380, 4);
    maker.AddColumn(440, 100, 700, 4);
    const auto page = maker.Build();
    const CTextColumnQualityCalculator calculator(page.Ptr(), false);
    CColumnDescription column = describeColumn(*page, 4);
    const CQuality quality = calculator.CalculateSeparatorsQuality(column);
    EXPECT_LT(quality, 500);
    // Gives the gaps that the page already has a second time. If a line were charged for each gap
    // that cuts it, the quality would fall.
    for (CWhiteSeparator* const separator : page->GetExtractedObjects()->GetVertWhiteSeparators())
        column.ExtraWhiteSeparators.Add(separator);
    // Lies inside the white from 380 to 440 but is narrower, shorter and less sure, so it must not
    // take lines from the gap that is there or add to its cost.
    column.ExtraWhiteSeparators.Add(new CWhiteSeparator({385, 101, 435, 300}, true, 512));
    EXPECT_EQ(calculator.CalculateSeparatorsQuality(column), quality);
}

// Two wide gaps stand below each other in all lines, and others at places that change from line to line.
TEST(TextColumnWhiteGaps, TextOfWideSpacesIsOneColumn) {
    for (const int shift : {0, 120}) {
        Support::CPageMaker maker;
        for (int i = 0; i < 6; i++) {
            // With a shift of 120 the last two words move from 600 and 850 to 720 and 970 in odd
            // lines. The gap between them then changes its place, while the first two words stay
            // below each other.
            for (const int x : {100, 400, 600 + i % 2 * shift, 850 + i % 2 * shift})
                maker.AddLine(x, 130 + 50 * i, u"inventory");
        }
        const auto page = maker.Build();
        const CTextColumnQualityCalculator calculator(page.Ptr(), false);
        CColumnDescription column = describeColumn(*page, 6);
        // The last word begins at up to 970, far beyond the 700 that describeColumn sets.
        column.Rect.Right = 1100;
        EXPECT_EQ(calculator.CalculateSeparatorsQuality(column), CQuality::WorstQuality);
        for (const int x : {150, 170, 190}) // harmless gaps, as there are many in such text
            column.ExtraWhiteSeparators.Add(new CWhiteSeparator({x, 100, x + 5, 500}, true, 100));
        // The extra gaps alone do not excuse the text: with all words below each other the quality
        // stays 0. Only where the wide spaces also change from line to line does it rise from the
        // worst to 1024.
        EXPECT_EQ(calculator.CalculateSeparatorsQuality(column), shift == 0 ? 0 : 1024);
    }
}
