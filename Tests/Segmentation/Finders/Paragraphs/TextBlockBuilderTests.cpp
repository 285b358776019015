/*
 * Checks how lines of text are merged into blocks, from the general merging machinery up to the
 * features of a single pair of lines. The first tests run the merger on plain numbered rectangles,
 * where the quality of a merge is simple arithmetic. The next ones draw pages, build blocks from
 * their lines and compare how many lines each block took, with and without barriers and picture
 * regions. The last one sets up two one-line parts at a time and reads one feature of the pair, so
 * that its score can be set against the coordinates.
 */
#include "Finders/Paragraphs/LinesDivisionFeaturesCalculator.h"
#include "Finders/Paragraphs/TextBlockBuilder.h"
#include "Objects/Text/AdditionalTextBlock.h"
#include "Support/PageMaker.h"
#include <BestFoundBuilder.h>
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;
using namespace Folian::TextBlockBuilder;

namespace {

using CBlocks = Kst::CPointerArray<CAdditionalTextBlock>;

// Holds a drawn page and the input of the builder. Barriers and Regions start empty, and a test
// may fill them between two calls of Build, since each call makes a new builder from what the
// fields hold then.
class CPageText {
public:
    explicit CPageText(const Support::CPageMaker& maker) : Page(maker.Build()) {
        for (CLineFragment* line : Page->GetExtractedObjects()->GetLineFragments())
            Lines.Add(line);
    }

    // Stands before Lines because the constructor reads the lines out of it, and is therefore
    // released after them.
    Kst::CPtr<Scrivo::IPageObjects> Page;
    CTextBlockBuilder::CLines Lines;
    CTextBlockBuilder::CBarriers Barriers;
    CTextBlockBuilder::CRegions Regions;

    // How many lines each block has, from left to right and top to bottom.
    std::vector<int> Build(CBlocks& blocks) {
        CTextBlockBuilder(Page.Ptr(), Lines, Barriers, Regions).Build(blocks);
        // The blocks are sorted in a copy, so the caller's array keeps its order and only the
        // counts follow the position on the page.
        std::vector<const CAdditionalTextBlock*> sorted(blocks.begin(), blocks.end());
        std::sort(
            sorted.begin(), sorted.end(), [](const auto* a, const auto* b) { return a->GetRect() < b->GetRect(); });
        std::vector<int> counts;
        for (const CAdditionalTextBlock* block : sorted)
            counts.push_back(block->GetLines().Size());
        return counts;
    }
};

class CNumber : public CRectangularObject {
public:
    CNumber(const CSRect& rect, int value) : CRectangularObject(rect), Value(value) {}
    int Value;
};
// Leaves both numbers as they are and returns a new one with the sum of the values and the
// rectangle around both, so a chain of merges carries the total of all its members.
struct CAdder : IMergedObjectCreator<CNumber> {
    Kst::CPtr<CNumber> CreateMergedObject(CNumber& a, CNumber& b) const override {
        CSRect rect = a.GetRect();
        rect.UnionRect(b.GetRect());
        return new CNumber(rect, a.Value + b.Value);
    }
};
// Good is what makes a small sum.
struct CSmallSums : IMergeQualityCalculator<CNumber> {
    // The smaller the sum, the higher the quality: 20 and 30 give 1024 - 50 = 974, while 200 and
    // 400 give 424.
    CQuality CalculateMergeQuality(CNumber& a, CNumber& b, CQuality) override { return 1024 - a.Value - b.Value; }
};

}

// Five numbers stand in a row with gaps of 2. The pair 20 and 30 is the cheapest, then 100 joins
// for 150 rather than 200 for 250, and then 200 joins for 350. With 400 the sum would be 750 and
// the quality 274, below the limit of 624.
TEST(BestFoundBuilder, MergesTheBestNeighboursFirst) {
    const CAdder adder;
    CMapMergeableObjectsContainer<CNumber> container({1, 1, 5, 5}, adder);
    const int values[] = {100, 20, 30, 200, 400, 5};
    for (int i = 0; i < 6; i++) {
        const short left = static_cast<short>(i == 5 ? 1000 : 12 * i); // the last one is out of reach
        container.AddObject(new CNumber({left, 0, static_cast<short>(left + 10), 10}, values[i]), true);
    }
    container.ConnectAllNeighbours();
    CSmallSums calculator;
    CBestFoundBuilder<CNumber>(calculator, 1024 - 400).Run(container);
    std::vector<int> result;
    for (const CNumber* number = container.GetFirstObject(); number != nullptr;
         number = container.GetNextObject(*number))
        result.push_back(number->Value);
    // The order counts too: the numbers that were never merged come first, and the merged one
    // stands at the end of the container.
    EXPECT_EQ(result, (std::vector<int>{400, 5, 350})); // 20 + 30, + 100, + 200; 750 would be too much
}

// If each of the 3000 objects knew all the others, there would be 3000 * 2999 links, about nine
// million. The test allows 1000 on average, three million in all, but wants at least one neighbour
// for each object so that none is cut off from merging.
TEST(BestFoundBuilder, ObjectsOnOneSpotKnowSomeOfTheOthers) {
    constexpr int Count = 3000;
    const CAdder adder;
    CMapMergeableObjectsContainer<CNumber> container({1, 1, 5, 5}, adder);
    for (int i = 0; i < Count; i++)
        container.AddObject(new CNumber({0, 0, 10, 10}, 1), true);
    container.ConnectAllNeighbours();
    Kst::CArray<Kst::CPtr<CNumber>> neighbours;
    long long sum = 0;
    for (const CNumber* number = container.GetFirstObject(); number != nullptr;
         number = container.GetNextObject(*number)) {
        container.GetNeighbours(*number, neighbours);
        EXPECT_GT(neighbours.Size(), 0);
        sum += neighbours.Size();
    }
    EXPECT_LE(sum, Count * 1000LL);
}

TEST(TextBlockBuilder, JoinsLinesWithinColumns) {
    Support::CPageMaker maker(1600, 1600);
    maker.AddColumn(100, 100, 700, 8);
    maker.AddColumn(850, 100, 1450, 8);
    maker.AddColumn(100, 900, 1450, 3);
    CPageText text(maker);
    CBlocks blocks;
    // The order is by the left edge first: the column of 8 at (100, 100), the 3 lines below it at
    // (100, 900), then the column at 850. The wide text at the bottom must not tie the two columns
    // together.
    EXPECT_EQ(text.Build(blocks), (std::vector<int>{8, 3, 8}));
    for (const CAdditionalTextBlock* block : blocks)
        EXPECT_FALSE(block->HasOwnRegion());
}

TEST(TextBlockBuilder, StopsAtBarriersAndLeavesOutPictures) {
    Support::CPageMaker maker(1600, 1200);
    maker.AddLine(100, 200, u"left words of one row");
    maker.AddLine(560, 200, u"right words of it");
    CPageText text(maker);
    // Stands in columns 530 to 540, before the right line begins at 560, and covers rows 150 to
    // 250 around the row of both lines. Barriers takes its address, so it has to live until Build
    // is done.
    const CRectangularObject barrier({530, 150, 540, 250});
    CBlocks blocks;
    const size_t freeCount = text.Build(blocks).size();
    // The counts are taken from the whole array, so the blocks of the run without a barrier must
    // be gone before the next one.
    blocks.DeleteAll();
    text.Barriers.Add(&barrier);
    EXPECT_EQ(text.Build(blocks), (std::vector<int>{1, 1}));
    // Without the barrier one block or two are both accepted; the test fixes only what the barrier
    // does.
    EXPECT_LE(freeCount, 2u);

    // A picture that reaches into the corner of a paragraph with a short last line.
    Support::CPageMaker paragraphMaker(1600, 1200);
    const Kst::CRect rect = paragraphMaker.AddColumn(100, 100, 900, 4);
    const Kst::CRect lastLine = paragraphMaker.AddLine(100, rect.Bottom + 45, u"short end");
    CPageText paragraph(paragraphMaker);
    // The picture starts 5 rows below the full lines and at column 500, to the right of the short
    // line's start. The rectangle around all five lines would overlap it, so the block needs a
    // region with that corner left out.
    paragraph.Regions.Add(CreateRegion({500, rect.Bottom + 5, 1000, 1000}));
    blocks.DeleteAll();
    EXPECT_EQ(paragraph.Build(blocks), std::vector<int>{5});
    const Kst::CPtr<Image::IRegion> region = blocks[0]->GetRegion();
    EXPECT_FALSE(region->Intersects(*paragraph.Regions[0]));
    EXPECT_TRUE(region->ContainsRect(lastLine));
}

TEST(LinesDivisionFeatures, DescribeTheLinesAndWhatIsBetween) {
    Support::CPageMaker maker(1600, 1200);
    maker.AddVertRule(310, 112, 400);
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const CTextStatistics statistics{20, {8, 12, 10}, {10, 10, 10}};
    // Makes new lines, parts and a container for each call, so no pair can influence the next one.
    // The page with its rule and the statistics are shared by all calls.
    const auto getFeature = [&](const char16_t* name, const CSRect& first, const CSRect& second) {
        const auto makeLine = [](const CSRect& rect) {
            const Kst::CPtr<CWordFragment> word = new CWordFragment(rect);
            word->SetQuality(1024);
            word->SetSecondQuality(0);
            // The kernel is as high as the rectangle, so kernel distances can be read off the
            // test's coordinates: rows 100 to 120 and 145 to 165 are 25 apart.
            word->SetKernelLines(rect.Top, rect.Bottom);
            return Kst::CPtr<CLineFragment>(new CLineFragment(word.Ptr()));
        };
        const Kst::CPtr<CLineFragment> firstLine = makeLine(first);
        const Kst::CPtr<CLineFragment> secondLine = makeLine(second);
        const Kst::CPtr<CTextBlockPart> firstPart = new CTextBlockPart(firstLine.Ptr());
        const Kst::CPtr<CTextBlockPart> secondPart = new CTextBlockPart(secondLine.Ptr());
        const CMergedTextBlockCreator creator;
        CTextBlockPartsContainer container({100, 100, 60, 20}, creator);
        container.AddObject(firstPart.Ptr(), true);
        container.AddObject(secondPart.Ptr(), true);
        // Neighbours can only be linked once both parts are in the container.
        container.ConnectAllNeighbours();
        CFeaturesSet set;
        // The set holds this one feature, which is why its value is read at index 0 below.
        set.Add(Kst::CUnicodeString(u"TextBlockBuilderFeatures.") + name);
        const CLinesDivisionFeaturesCalculator calculator{*page->GetExtractedObjects(), statistics, container,
            *firstLine, *secondLine, *firstPart, *secondPart, false};
        return calculator.CalculateFeatures(set).GetValues()->GetAsDouble(0);
    };
    const CSRect line(100, 100, 300, 120);
    // Starts 20 to the right of the first line and 4 rows lower. The rule at column 310 runs
    // through the gap between them.
    const CSRect beside(320, 104, 500, 124);
    const CSRect below(100, 145, 300, 165);
    EXPECT_EQ(getFeature(u"ScoreByAbsHorzDistance", line, beside), 0.25);
    EXPECT_EQ(getFeature(u"ScoreByBaseLineDiff", line, beside), 0.25);
    EXPECT_EQ(getFeature(u"ScoreByBaseLineDiff", line, below), 0);
    EXPECT_EQ(getFeature(u"ScoreByKernelVertDistance", line, below), 0.5);
    // The second line is 50 high against 20 for the first.
    EXPECT_EQ(getFeature(u"ScoreByKernelHeightDifference", line, {100, 145, 300, 195}), 0.5);
    // The left edges are 40 apart, 140 against 100.
    EXPECT_EQ(getFeature(u"ScoreByLeftAlignment", line, {140, 145, 300, 165}), 0.5);
    EXPECT_EQ(getFeature(u"ScoreByLeftAlignment", line, beside), 0);
    EXPECT_EQ(getFeature(u"ScoreByMedianInterwordDistanceRatio", line, beside), 2);
    EXPECT_EQ(getFeature(u"ScoreByIQRInterwordDistance", line, beside), 4);
    // Together the lines cover rows 100 to 124, and the rule begins at 112.
    EXPECT_EQ(getFeature(u"ScoreByVertBlackSeparatorBetween", line, beside), 0.5); // 12 of 24 rows
    // Here the lines share columns 200 to 300 and the rule crosses the width of the second one. In
    // the next check they have no column in common and the rule stands between them.
    EXPECT_EQ(getFeature(u"ScoreByIntercolumnBlackSeparator", line, {200, 145, 400, 165}), 1);
    EXPECT_EQ(getFeature(u"ScoreByIntercolumnBlackSeparator", line, {320, 145, 400, 165}), 0);
    // The expected value is rounded to three decimals, hence the tolerance.
    EXPECT_NEAR(getFeature(u"ScoreByLeftAlignmentOfNeighbors", line, beside), 46.957, 0.001);
    EXPECT_EQ(getFeature(u"ScoreByLeftAlignmentOfNeighbors", line, below), 0);
}
