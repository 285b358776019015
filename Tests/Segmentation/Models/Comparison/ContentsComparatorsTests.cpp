/*
 * Checks the votes cast when a table of contents competes with a business letter, with text that
 * has notes in the margin, or with a plain column. The helpers make the contents either as a page
 * of its own or as an object for a column, and readings.Compare() runs one comparator on two such
 * readings. A positive vote speaks for the reading given first, here the one with the contents,
 * and 0 means that the comparator has nothing to say about the pair.
 */
#include "Models/Columns/MarginTextDocumentModelInstance.h"
#include "Models/Comparison/ContentsComparators.h"
#include "Models/SpecialPages/TableOfContentsDocumentModelGenerator.h"
#include "Segmentation/Models/Comparison/ReadingsMaker.h"

using namespace Folian;

namespace {

class ContentsComparators : public testing::Test {
protected:
    using CInstance = Support::CReadingsMaker::CInstance;

    Support::CReadingsMaker readings;

    // Ten entries of 20 pixels, from (100, 100) to (left + width, 390).
    Kst::CPtr<CTableOfContentsDocumentModelObject> makeContents(int numbersLeft = 850, int numbersWidth = 50) const {
        const Kst::CPtr<CTableOfContentsDocumentModelObject> contents =
            CTableOfContentsDocumentModelObject::Create(readings.Objects.Page.Ptr());
        for (int i = 0; i < 10; i++) {
            // Entries begin 30 pixels apart and are 20 high. The last one runs from 370 to 390,
            // the edge that the tests of text below the contents rely on.
            const int top = 100 + 30 * i;
            contents->AddEntry({readings.Objects.MakeLine(CSRect(100, top, 600, top + 20)).Ptr(),
                readings.Objects.MakeLine(CSRect(numbersLeft, top, numbersLeft + numbersWidth, top + 20)).Ptr()});
        }
        contents->Calculate(*readings.Context.GetAnalysedArea());
        return contents;
    }
    CInstance makeContentsPage(CQuality quality = 1024) const {
        return new CTableOfContentsDocumentModelInstance(readings.Context, makeContents().Ptr(), quality);
    }
};

}

TEST_F(ContentsComparators, ALetterIsNoTableOfContents) {
    const Kst::CPtr<Support::CTestInstance> letter =
        new Support::CTestInstance(readings.Context, 900, DM_BusinessLetterModel);
    // Only the quality of the contents changes; the letter stays at 900. The expected votes fit a
    // line that starts at 512: 256 above it give 10, 512 above it give 20, and 400 gives nothing.
    const auto compare = [&](CQuality quality, const CDocumentModelInstance& other) {
        return readings.Compare(CompareBusinessLetterWithTableOfContents, *makeContentsPage(quality), other);
    };
    EXPECT_EQ(compare(1024, *letter), 20);
    EXPECT_EQ(compare(768, *letter), 10);
    EXPECT_EQ(compare(400, *letter), 0);
    // Two contents pages and no letter, so the comparator must abstain.
    EXPECT_EQ(compare(1024, *makeContentsPage()), 0);
}

TEST_F(ContentsComparators, PageNumbersAreNoNotesInTheMargin) {
    const auto compare = [&](int numbersLeft, int numbersWidth, int marginLeft) {
        // The margin spans marginLeft to 1500. From 700 it covers page numbers that start at 850;
        // from 1000 it begins right of them, since the widest ones tried there end at 881.
        const auto margin = readings.MakeTextColumn({readings.Objects.MakeParagraph({marginLeft, 100, 1500, 110}, 5)});
        const auto main = readings.MakeColumn({readings.Objects.MakeParagraph({100, 100, 600, 120}, 10)});
        const CInstance marginText =
            new CMarginTextDocumentModelInstance(readings.Context, nullptr, margin.Ptr(), main.Ptr(), 900);
        const auto column = readings.MakeColumn({makeContents(numbersLeft, numbersWidth)});
        return readings.Compare(CompareMarginTextWithTableOfContents, *column, *marginText);
    };
    // The lines of the margin are 10 pixels high.
    EXPECT_EQ(compare(850, 31, 700), 50);
    // The wider the numbers, the less they look like page numbers. Each 25 pixels more, 2.5 line
    // heights, cost 37.5 votes: 50, then 12.5 rounded to 13, then -25.
    EXPECT_EQ(compare(850, 56, 700), 13);
    EXPECT_EQ(compare(850, 81, 700), -25);
    EXPECT_EQ(compare(850, 31, 1000), 0); // the margin lies elsewhere
}

TEST_F(ContentsComparators, TextUnderATableOfContentsSpeaksForIt) {
    const auto& objects = readings.Objects;
    const auto compare = [&](const CInstance& column) {
        return readings.Compare(CompareColumnWithTableOfContents, *makeContentsPage(), *column);
    };
    EXPECT_EQ(compare(readings.MakeColumn({objects.MakeParagraph({100, 100, 900, 120}, 10)})), 24);
    // The contents end at 390, so a paragraph from 380 still shares 10 pixels with them and earns
    // 1 vote, while one from 390 only touches them and earns none.
    EXPECT_EQ(compare(readings.MakeColumn({objects.MakeParagraph({100, 380, 900, 400}, 10)})), 1);
    EXPECT_EQ(compare(readings.MakeColumn({objects.MakeParagraph({100, 390, 900, 410}, 10)})), 0);
    // The column holds the same contents itself, so there is nothing to choose between.
    EXPECT_EQ(compare(readings.MakeColumn({makeContents()})), 0);
    // Contents found as an object in a column earn the same 24 votes as a whole contents page does
    // above.
    const auto column = readings.MakeColumn({makeContents()});
    const auto text = readings.MakeColumn({objects.MakeParagraph({100, 100, 900, 120}, 10)});
    EXPECT_EQ(readings.Compare(CompareColumnWithTableOfContents, *column, *text), 24);
    // An area of a compound page counts like a page.
    const Kst::CPtr<Support::CTestInstance> compoundPage =
        new Support::CTestInstance(readings.Context, 900, DM_CompoundPageModel);
    compoundPage->Wrapped.Add(text.Ptr());
    EXPECT_EQ(readings.Compare(CompareColumnWithTableOfContents, *column, *compoundPage), 24);
}
