/*
 * Checks how rows of numerals are added to lines that were already built. CNumeralsPage sets up
 * two line records and one row of numerals over the second record, and AddNumerals then changes
 * the records in place. The bottom of the upper word decides the outcome: either the numerals
 * replace the line they cover, or they are refused and everything stays as it was, including which
 * fragments are marked as used.
 */
#include "Finders/Lines/Extraction/CjkNumeralLines.h"
#include "Finders/Lines/Extraction/LinesExtractionContext.h"
#include "Segmentation/Objects/Text/LineMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

// A page with two lines, kernels [100, 120) and [130, 150), and a row of numbers that covers the second one. The numbers
// are the first word of that line and a free one.
class CNumeralsPage : public Support::CLineMaker {
public:
    const Kst::CPtr<Image::IRegion> Region = CreateRegion({0, 0, 200, 200});
    const CLinesExtractionContext Context{Region.Ptr(), Page.Ptr(), nullptr, false};
    CLineRecords Records;
    const Kst::CPtr<CWordFragment> Upper;
    const Kst::CPtr<CWordFragment> Number = MakeWord({10, 126, 40, 154});
    const Kst::CPtr<CWordFragment> OtherNumber = MakeWord({50, 126, 80, 154});
    const Kst::CPtr<CWordFragment> Word = MakeWord({90, 130, 180, 150});

    // The row of numerals begins at 125. An upper word that ends at 122 stays clear of it, while
    // one that ends at 128 reaches three pixels into it.
    explicit CNumeralsPage(int upperBottom) : Upper(MakeWord({10, 98, 180, upperBottom})) {
        add(100, 120, {Upper});
        add(130, 150, {Number, Word});
        numeral.Rect = numeral.BoundingRect = {10, 125, 80, 155};
        numeral.Fragments = {Number.Ptr(), OtherNumber.Ptr()};
        numeralLines.Add(new CCjkNumeralLine);
        numeralLines.First()->Rect = numeralLines.First()->BoundingRect = numeral.Rect;
        // The line keeps a pointer to a member of this object, so a page must not be copied or
        // moved.
        numeralLines.First()->Numerals.Add(&numeral);
    }

    void AddNumerals() { AddCjkNumeralLines(Context, numeralLines, Records); }

private:
    CCjkNumeral numeral;
    Kst::CPointerArray<CCjkNumeralLine> numeralLines;

    void add(int upperLine, int baseLine, const std::vector<Kst::CPtr<CWordFragment>>& words) {
        // Detach gives the new record to the array, which holds it from then on.
        Records.Add(Context.CreateRecord(upperLine, baseLine).Detach());
        for (const Kst::CPtr<CWordFragment>& word : words) {
            Context.AddFragmentToLine(word.Ptr(), *Records.Last());
            // Words of a line are marked as used by hand here. OtherNumber goes through no line
            // and so stays free.
            SetFragmentUsed(*word, true);
        }
    }
};

}

TEST(CjkNumeralLines, ReplaceLineThatTheyCover) {
    CNumeralsPage page(122);
    page.AddNumerals();
    // Still two records: the upper line and the numerals in place of the second line.
    ASSERT_EQ(page.Records.Size(), 2);
    const CLineRecord& numbers = *page.Records.Last();
    EXPECT_TRUE(numbers.Line->IsSure());
    // The new line takes its kernel from the rectangle of the numerals, not from the old kernel
    // [130, 150).
    EXPECT_EQ(numbers.Line->GetUpperLine(), 125);
    EXPECT_EQ(numbers.Line->GetBaseLine(), 155);
    ASSERT_EQ(numbers.Fragments.Size(), 2);
    EXPECT_EQ(numbers.Fragments[0], page.Number);
    EXPECT_EQ(numbers.Fragments[1], page.OtherNumber);
    EXPECT_FALSE(IsFragmentUsed(*page.Word)); // may still join a line
}

TEST(CjkNumeralLines, RemoveNoLineWhenTheyAreRefused) {
    CNumeralsPage page(128); // the upper line reaches into the numbers
    page.AddNumerals();
    ASSERT_EQ(page.Records.Size(), 2);
    // These are Number and Word, the two fragments that the line had from the start.
    EXPECT_EQ(page.Records.Last()->Fragments.Size(), 2);
    EXPECT_FALSE(page.Records.Last()->Line->IsSure());
    EXPECT_TRUE(IsFragmentUsed(*page.Word));
    EXPECT_FALSE(IsFragmentUsed(*page.OtherNumber));
}
