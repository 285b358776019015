/*
 * Checks two comparators that judge pictures: one prefers a whole picture to an inverted part of
 * it, the other prefers the reading that holds a drawing with text to one that loses it. The first
 * needs only blocks, while the second also needs a drawing and a word on the page itself. The
 * drawing is therefore set before Build, and the word is added to the finished page between two
 * comparisons, so that its effect shows alone.
 */
#include "FoundLayout/FoundPictureBlock.h"
#include "Models/Comparison/PictureComparators.h"
#include "Models/Wrappers/InvertedDocumentModelGenerator.h"
#include "Segmentation/Models/Comparison/ReadingsMaker.h"
#include <ExtractedObjects.h>
#include <WordFragment.h>

using namespace Folian;

namespace {

class PictureComparators : public testing::Test {
protected:
    using CInstance = Support::CReadingsMaker::CInstance;
    using CBlock = Support::CReadingsMaker::CBlock;

    Support::CReadingsMaker readings;

    static CBlock makePicture(const CSRect& rect) {
        return new CFoundPictureBlock(CreateRegion(Kst::CRect(rect)).Ptr(), Scrivo::PIK_Picture);
    }
    // The wrapper gets a layout of its own that shares its blocks with the inner reading.
    CInstance makeInverted(std::initializer_list<CBlock> blocks) const {
        const CInstance inner = readings.Make(blocks);
        const Kst::CPtr<CFoundLayout> layout = new CFoundLayout;
        for (const CBlock& block : blocks)
            layout->GetRoot()->AddBlock(block.Ptr());
        return new CInvertedDocumentModelInstance(readings.Context, inner, layout);
    }
};

}

TEST_F(PictureComparators, InvertedPicturesArePartsOfLargerOnes) {
    const auto whole = readings.Make({makePicture({100, 100, 500, 500})});
    const auto part = makeInverted({makePicture({100, 100, 300, 300})});
    // A quarter of the area gives a quarter of the votes: 200 * 200 of 400 * 400 pixels, 25 / 4 =
    // 6.25.
    EXPECT_EQ(readings.Compare(CompareByInvertedPicturePart, *whole, *part), 6); // 25 for the same area
    // One pixel beyond the right side of the whole, 501 against 500, and it is no part any more.
    EXPECT_EQ(
        readings.Compare(CompareByInvertedPicturePart, *whole, *makeInverted({makePicture({300, 300, 501, 400})})), 0);
    // Beside other content it is a picture of its own.
    const auto parts = makeInverted({makePicture({100, 100, 300, 300}), readings.MakeText({100, 350, 300, 400})});
    EXPECT_EQ(readings.Compare(CompareByInvertedPicturePart, *whole, *parts), 0);
}

// Of 600 x 600 pixels are 144 squares of 12 points.
TEST_F(PictureComparators, DrawingsWithTextMustNotBeLost) {
    // One reading must hold more than nine tenths of the rows, 541 of 600, and the other less than
    // three tenths, 179 of 600. A square of 12 points has a side of 50 pixels, so 150 pixels give
    // 3 * 3 = 9 votes and 100 give 4. From 100 squares on, at 500 pixels, it is 14.
    const struct {
        int Size;
        int LostRows;
        int HeldRows;
        int Votes;
    } cases[] = {{600, 179, 541, 14}, {600, 180, 541, 0}, {600, 179, 540, 0}, {500, 0, 500, 14}, {499, 0, 499, 12},
        {159, 0, 159, 12}, {150, 0, 150, 9}, {100, 0, 100, 4}};
    for (const auto& test : cases) {
        readings.PageMaker.Options.Drawings = {{100, 100, 100 + test.Size, 100 + test.Size}};
        readings.Build();
        const auto makeReading = [&](int rows) {
            return rows == 0 ? readings.Make({})
                             : readings.Make({makePicture({100, 100, 100 + test.Size, 100 + rows})});
        };
        const auto holding = makeReading(test.HeldRows);
        const auto losing = makeReading(test.LostRows);
        EXPECT_EQ(readings.Compare(CompareByXInfo, *holding, *losing), 0); // no text in it
        const Kst::CPtr<CWordFragment> word = new CWordFragment({120, 120, 180, 140});
        word->SetXObjectInfo(new CXObjectInfo);
        // Both readings stay as they are and see the word through their common page. The next
        // Build makes a page without it, on which the first comparison of a round relies. The word
        // lies inside even the smallest drawing, which spans 100 to 200.
        const_cast<CWordFragments&>(readings.Objects.Page->GetExtractedObjects()->GetWordFragments())
            .AddObject(word.Ptr());
        EXPECT_EQ(readings.Compare(CompareByXInfo, *holding, *losing), test.Votes) << test.Size;
    }
}
