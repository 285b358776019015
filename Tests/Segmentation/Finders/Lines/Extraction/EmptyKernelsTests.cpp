/*
 * Checks the bookkeeping of kernels, the rows between the upper line and the base line of a text
 * line. MergeEmptyKernels joins and widens the rows where no line was found, CheckRecordKernels
 * corrects or releases lines whose kernel does not match their fragments, and RemoveNestedLines
 * drops lines that lie within others. All three change the arrays they are given, and the last two
 * also free the words of lines that go, which the tests see from the marks set beforehand.
 */
#include "Finders/Lines/ExtractedLines.h"
#include "Finders/Lines/Extraction/EmptyKernels.h"
#include "Finders/Lines/Extraction/LinesExtractionContext.h"
#include "Segmentation/Objects/Text/LineMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

// Lines on an empty page of 200 x 200 pixels, each with one fragment.
class CRecordsMaker : public Support::CLineMaker {
public:
    const Kst::CPtr<Image::IRegion> Region = CreateRegion({0, 0, 200, 200});
    const CLinesExtractionContext Context{Region.Ptr(), Page.Ptr(), nullptr, false};
    CLineRecords Records;

    // The kernel and the rows of the word are given apart, so that a case can let them disagree.
    void Add(int upperLine, int baseLine, int top, int bottom) {
        Records.Add(Context.CreateRecord(upperLine, baseLine).Detach());
        const Kst::CPtr<CWordFragment> word = MakeWord({10, top, 100, bottom});
        SetFragmentUsed(*word, true);
        Context.AddFragmentToLine(word.Ptr(), *Records.Last());
    }
};

std::vector<CShortInterval> toVector(const CEmptyKernels& kernels) {
    return {kernels.begin(), kernels.end()};
}

}

TEST(EmptyKernels, MergeAndWidenUpToLines) {
    const struct {
        CShortInterval Line; // empty for none
        std::vector<CShortInterval> Merged;
    } cases[] = {
        {{0, 0}, {{1, 200}}},
        {{70, 80}, {{1, 70}, {80, 200}}},
        {{60, 61}, {{1, 60}, {61, 200}}},
        {{10, 40}, {{40, 200}}},
        {{95, 200}, {{1, 95}}},
    };
    for (const auto& test : cases) {
        CRecordsMaker maker;
        if (!test.Line.IsEmpty())
            maker.Add(test.Line.Begin, test.Line.End, test.Line.Begin, test.Line.End);
        // Out of order on purpose, with the lower one first; the merged kernels come back sorted.
        CEmptyKernels kernels = {{85, 90}, {50, 60}};
        MergeEmptyKernels(maker.Context, maker.Records, kernels);
        EXPECT_EQ(toVector(kernels), test.Merged);
    }
}

TEST(EmptyKernels, ComeFromLinesThatMissTheirFragments) {
    // The kernel is [100, 120), and the tolerance three pixels.
    const struct {
        int Top, Bottom;
        int UpperLine, BaseLine; // of the kept line
    } cases[] = {
        {90, 130, 100, 120},
        {103, 130, 103, 120},
        {104, 130, -1, -1},
        {90, 117, 100, 117},
        {90, 116, -1, -1},
    };
    for (const auto& test : cases) {
        CRecordsMaker maker;
        maker.Add(100, 120, test.Top, test.Bottom);
        const Kst::CPtr<CWordFragment> word = maker.Records.First()->Fragments.First();
        CLineRecords released;
        CEmptyKernels kernels;
        CheckRecordKernels(maker.Context, maker.Records, released, kernels);
        if (test.UpperLine != -1) {
            ASSERT_EQ(maker.Records.Size(), 1);
            EXPECT_EQ(maker.Records.First()->Line->GetUpperLine(), test.UpperLine);
            EXPECT_EQ(maker.Records.First()->Line->GetBaseLine(), test.BaseLine);
            EXPECT_TRUE(IsFragmentUsed(*word));
        } else {
            EXPECT_EQ(released.Size(), 1);
            EXPECT_EQ(toVector(kernels),
                (std::vector<CShortInterval>{{std::min(100, test.Top), std::max(120, test.Bottom)}}));
            EXPECT_FALSE(IsFragmentUsed(*word));
        }
    }
}

TEST(ExtractedLines, LoseNestedLines) {
    const Support::CLineMaker maker;
    Kst::CArray<Kst::CPtr<CLineDocumentModelObject>> lines = {
        maker.MakeLine({{10, 10, 90, 30}}, 12, 28), maker.MakeLine({{10, 40, 90, 80}}, 45, 70),
        maker.MakeLine({{10, 50, 90, 78}}, 55, 75), // inside the one before
        maker.MakeLine({{10, 100, 90, 120}}, 102, 110),
        maker.MakeLine({{10, 101, 90, 121}}, 102, 110), // the same base line and height: the first goes
    };
    const Kst::CPtr<CWordFragment> underline = maker.MakeWord({10, 76, 90, 78});
    underline->Marks = FM_Separator;
    lines[2]->AddFragment(underline.Ptr());
    // Calculated again, since the underline was added after the line had been made.
    lines[2]->Calculate(maker.PageInfo.Ptr(), false, false);
    // A second list keeps the removed lines and their old positions for the checks below.
    const Kst::CArray<Kst::CPtr<CLineDocumentModelObject>> all = lines;
    for (const auto& line : all)
        SetFragmentUsed(*line->GetFragments().First(), true);
    Kst::CArray<Kst::CPtr<CWordFragment>> freed;
    RemoveNestedLines(lines, freed);
    ASSERT_EQ(lines.Size(), 3);
    EXPECT_EQ(lines[0], all[0]);
    EXPECT_EQ(lines[1], all[1]);
    EXPECT_EQ(lines[2], all[4]);
    // One word from each of the two removed lines. The underline, marked as a separator, is not
    // among them.
    ASSERT_EQ(freed.Size(), 2);
    for (const Kst::CPtr<CWordFragment>& word : freed)
        EXPECT_FALSE(IsFragmentUsed(*word));
    EXPECT_TRUE(IsFragmentUsed(*all[0]->GetFragments().First()));
}
