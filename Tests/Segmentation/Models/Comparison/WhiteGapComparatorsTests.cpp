#include "FoundLayout/FoundPictureBlock.h"
#include "Models/Comparison/WhiteGapComparators.h"
#include "Segmentation/Models/Comparison/ReadingsMaker.h"

using namespace Folian;

namespace {

// Points are pixels.
class WhiteGapComparators : public testing::Test {
protected:
    using CInstance = Support::CReadingsMaker::CInstance;
    using CBlock = Support::CReadingsMaker::CBlock;

    Support::CReadingsMaker readings;

    WhiteGapComparators() {
        readings.Objects.Page = Support::CPageMaker(1600, 1200, 72).Build();
        readings.Context = Support::MakeContext(readings.Objects.Page.Ptr());
    }

    static Kst::CPtr<CFoundPictureBlock> makePicture(
        const CSRect& rect, Scrivo::TPictureKind kind = Scrivo::PIK_Picture) {
        return new CFoundPictureBlock(CreateRegion(Kst::CRect(rect)).Ptr(), kind);
    }
    CInstance makeTexts(int gap) const {
        return readings.Make({readings.MakeText({100, 100, 300, 200}), readings.MakeText({300 + gap, 100, 600, 200})});
    }
    static CBlock makeTable(bool isFramed) {
        const CSRect rect(100, 100, 600, 300);
        const auto table = Support::CReadingsMaker::MakeTable(rect, {}, {200});
        if (isFramed)
            table->SetTopBorder(new CSplitPoint(false, {100, 98, 600, 101}, SPK_BlackSeparator));
        table->AddCell(new CFoundTableCell({100, 100, 600, 200}, -1, -1, -1, 0));
        table->AddCell(new CFoundTableCell({100, 200, 600, 300}, -1, 0, -1, -1));
        table->BuildCellIndex();
        return table;
    }
};

}

TEST_F(WhiteGapComparators, WideGapsSpeakAgainstPicturesAndHeaderCells) {
    const auto picture = readings.Make({makePicture({100, 100, 600, 200})});
    const auto table = readings.Make({makeTable(false)});
    const struct {
        int Gap;
        int PictureVotes;
        int CellVotes;
    } cases[] = {{0, 0, 0}, {20, 0, 0}, {60, -13, -25}, {100, -25, -50}, {120, -25, -50}};
    for (const auto& test : cases) {
        const auto texts = makeTexts(test.Gap);
        EXPECT_EQ(readings.Compare(CompareByLargeWhiteGapInsidePicture, *picture, *texts), test.PictureVotes);
        EXPECT_EQ(readings.Compare(CompareByLargeWhiteGapInsideHeaderCell, *table, *texts), test.CellVotes);
    }
    EXPECT_EQ(
        readings.Compare(CompareByLargeWhiteGapInsideHeaderCell, *readings.Make({makeTable(true)}), *makeTexts(120)),
        0);
}

TEST_F(WhiteGapComparators, OnlyPlainPicturesAndWhatTheyReallyHoldCount) {
    const auto texts = makeTexts(120);
    const auto screenshot = makePicture({100, 100, 600, 200}, Scrivo::PIK_Screenshot);
    EXPECT_EQ(readings.Compare(CompareByLargeWhiteGapInsidePicture, *readings.Make({screenshot}), *texts), 0);
    // Of the right text, 180 wide, it holds a tenth, and then more.
    EXPECT_EQ(readings.Compare(
                  CompareByLargeWhiteGapInsidePicture, *readings.Make({makePicture({100, 100, 438, 200})}), *texts),
        0);
    EXPECT_EQ(readings.Compare(
                  CompareByLargeWhiteGapInsidePicture, *readings.Make({makePicture({100, 100, 439, 200})}), *texts),
        -25);
}
