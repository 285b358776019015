/*
 * Lets each comparator vote between two readings of one page and checks the exact number of votes,
 * which CReadingsMaker::Compare also asks for in the opposite order. Votes go to the reading that
 * keeps cells, words or a line the other one loses, or to an empty page where the other reading
 * found nothing. Many cases lie on both sides of a limit. What the page shows is set first, in
 * PageMaker or in the recognizer, and the readings are made after that.
 */
#include "Models/Comparison/LostContentComparators.h"
#include "Models/SpecialPages/EmptyPageDocumentModelGenerator.h"
#include "Objects/Tables/IndependentCellsAgglomerate.h"
#include "Segmentation/Models/Comparison/ReadingsMaker.h"
#include "Support/FakeRecognizer.h"

using namespace Folian;

namespace {

class LostContentComparators : public testing::Test {
protected:
    Support::CReadingsMaker readings;

    Support::CReadingsMaker::CInstance makeEmptyPage() const {
        const CDocumentModelContext& context = readings.Context;
        // With the worst quality the empty page cannot owe its votes to its quality.
        return new CEmptyPageDocumentModelInstance(context, CQuality::WorstQuality);
    }
};

}

// The four cells fill a square of 200 pixels. Quality scales the 25 votes: 25 * 512 / 1024 = 12.5,
// rounded up to 13. The part of the cells outside the table does the same, so covering the left
// half leaves 12.5 again.
TEST_F(LostContentComparators, CellsThatNoTableCovers) {
    const struct {
        CQuality Quality;
        CSRect Table;
        int Votes;
    } cases[] = {
        {1024, {1000, 900, 1100, 1000}, 25},
        {512, {1000, 900, 1100, 1000}, 13},
        {1024, {100, 100, 200, 300}, 13}, // half of it
        {1024, {50, 50, 400, 400}, 0},
    };
    for (const auto& test : cases) {
        const Kst::CPtr<CTableStructure> structure = Support::CTableMaker({100, 100, 300, 300}).Make({200}, {200});
        const auto cells = readings.MakeColumn(
            {new CIndependentCellsAgglomerate(structure.Ptr(), test.Quality, readings.Objects.Page.Ptr())});
        const auto other = readings.Make({readings.MakeTable(test.Table, {}, {})});
        EXPECT_EQ(readings.Compare(CompareByCellsAgglomeratesLoss, *cells, *other), test.Votes);
    }
}

TEST_F(LostContentComparators, EmptyPageWinsWhereTheOtherFoundNothing) {
    EXPECT_EQ(readings.Compare(CompareByEmptyContext, *makeEmptyPage(), *readings.Make({})), 100);
    const auto text = readings.Make({readings.MakeText({100, 100, 900, 500})});
    EXPECT_EQ(readings.Compare(CompareByEmptyContext, *makeEmptyPage(), *text), 0);
    // A reading without blocks is not yet an empty page, so neither side gets votes.
    EXPECT_EQ(readings.Compare(CompareByEmptyContext, *text, *readings.Make({})), 0);
}

// A single word counts from twice its height on, 40 for a height of 20, but three words of 30
// count together. The words that give 90 votes at confidence 95 give none at 88.
TEST_F(LostContentComparators, LongWordsThatWereReadWell) {
    const struct {
        std::vector<int> Widths; // of words 20 pixels high
        int Confidence;
        int Votes;
    } cases[] = {
        {{39}, 95, 0}, {{40}, 95, 23}, {{30, 30, 30}, 95, 45}, {{80}, 95, 68}, {{60, 60}, 95, 90}, {{60, 60}, 88, 0}};
    for (const auto& test : cases) {
        // The description outlives a round, so the words of the previous case have to go.
        readings.PageMaker.Description.Words.clear();
        int left = 200;
        for (const int width : test.Widths) {
            Scrivo::CDescribedWord word;
            word.Text = u"word";
            word.Rect = Kst::CRect(left, 200, left + width, 220);
            word.Confidence = test.Confidence;
            readings.PageMaker.Description.Words.push_back(word);
            left += 200;
        }
        // Build puts the words on a new page and replaces Context, so both readings must be made
        // after it.
        readings.Build();
        const auto text = readings.Make({});
        EXPECT_EQ(readings.Compare(CompareByLostText, *text, *makeEmptyPage()), test.Votes) << test.Widths.front();
        EXPECT_EQ(readings.Compare(CompareByLostText, *text, *text), 0);
    }
}

// Up to three times the height, 60 for 20, the recognizer decides: 32 votes times its confidence,
// from -1 to 1. One pixel more gives 16 votes even at -1, and a second line takes all votes away.
TEST_F(LostContentComparators, OnlyLineOfAPage) {
    const struct {
        int Width; // of a line 20 pixels high
        int LinesCount;
        Kst::rational Confidence;
        int Votes;
    } cases[] = {
        {61, 1, -1, 16}, // long enough whatever is read
        {60, 1, 1, 32},
        {60, 1, 0, 0},
        {60, 1, -1, -32},
        {60, 2, 1, 0},
    };
    for (const auto& test : cases) {
        const Kst::CPtr<Support::CFakeRecognizer> recognizer = new Support::CFakeRecognizer;
        CRecognizedWord word;
        word.Variants.SetSize(1);
        word.Variants.First().Confidence = test.Confidence;
        recognizer->Text = new CRecognizedText;
        recognizer->Text->Lines.SetSize(1);
        recognizer->Text->Lines.First().Words.Add(word);
        readings.Context.SetRecognizer(recognizer.Ptr());
        const auto line = readings.MakeColumn(
            {readings.Objects.MakeParagraph(CSRect(100, 100, 100 + test.Width, 120), test.LinesCount)});
        EXPECT_EQ(readings.Compare(CompareEmptyPageVsOneLineColumn, *line, *makeEmptyPage()), test.Votes);
    }
}
