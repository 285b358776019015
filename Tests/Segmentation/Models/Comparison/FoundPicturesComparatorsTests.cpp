/*
 * Checks the comparators that weigh the pictures of two readings against each other: their shape,
 * their place in an incut, their frame and how dark they are on the page. Readings are made of
 * found blocks, and a positive vote speaks for the one given first. Where pixels or frames matter,
 * the test draws on readings.PageMaker and calls readings.Build() before it compares, since the
 * blocks carry only their place.
 */
#include "FoundLayout/FoundPictureBlock.h"
#include "Models/Comparison/FoundPicturesComparators.h"
#include "Models/SpecialPages/EmptyPageDocumentModelGenerator.h"
#include "Segmentation/Models/Comparison/ReadingsMaker.h"
#include <Classification.h>

using namespace Folian;

namespace {

class FoundPicturesComparators : public testing::Test {
protected:
    using CInstance = Support::CReadingsMaker::CInstance;

    Support::CReadingsMaker readings;

    static Kst::CPtr<CFoundPictureBlock> makePicture(const CSRect& rect) {
        return new CFoundPictureBlock(CreateRegion(Kst::CRect(rect)).Ptr(), Scrivo::PIK_Picture);
    }
};

}

TEST_F(FoundPicturesComparators, StripsAreNoPicturesOfAnEmptyPage) {
    const CInstance emptyPage = new CEmptyPageDocumentModelInstance(readings.Context, CQuality::BestQuality);
    const struct {
        int Width;
        int Votes;
    } cases[] = {{10, 0}, {50, 0}, {100, 3}, {200, 10}, {400, 10}};
    // Strips are 10 pixels high, so the widths stand for elongations of 1, 5, 10, 20 and 40. Votes
    // for the empty page start between 5 and 10 and stay at 10 from 20 on.
    for (const auto& test : cases) {
        const auto strip = readings.Make({makePicture({100, 100, 100 + test.Width, 110})});
        EXPECT_EQ(readings.Compare(CompareByStrangePictureElongation, *emptyPage, *strip), test.Votes) << test.Width;
        // The same strip against a reading that has no blocks but is not an empty page instance
        // gives no vote.
        EXPECT_EQ(readings.Compare(CompareByStrangePictureElongation, *readings.Make({}), *strip), 0);
    }
}

TEST_F(FoundPicturesComparators, ColumnsMustNotHidePicturesInIncuts) {
    const CSRect rect(200, 200, 400, 400);
    const auto picture = readings.Make({makePicture(rect)});
    const auto column = readings.MakeTextColumn(
        {readings.Objects.MakeParagraph({100, 100, 900, 120}, 3), readings.Objects.MakePicture(rect)});
    // The incut's rectangle and its instance are set apart: the instance keeps the picture at
    // rect, while the place of the incut moves. The text column has a picture object at rect too.
    const auto makeReading = [&](const CSRect& incutRect) {
        CIncutEntry incut;
        incut.Incut.SetRect(incutRect);
        incut.Instance = picture;
        return Kst::CPtr<CDocumentModelInstance>(
            new CSingleColumnDocumentModelInstance(readings.Context, column.Ptr(), {incut}, 900));
    };
    // With the incut at rect, the column holds a picture where the incut has one, which costs the
    // reading 12 votes. Moved to 400, the incut only touches the column's picture, and nothing is
    // held against it.
    EXPECT_EQ(readings.Compare(CompareByPictures, *makeReading(rect), *picture), -12);
    EXPECT_EQ(readings.Compare(CompareByPictures, *makeReading({400, 200, 600, 400}), *picture), 0);
}

TEST_F(FoundPicturesComparators, TextBelowTheFrameIsNoPartOfThePicture) {
    const auto separate = readings.Make({makePicture({210, 210, 590, 590}), readings.MakeText({210, 620, 590, 660})});
    const auto merged = readings.Make({makePicture({200, 200, 600, 670})});
    EXPECT_EQ(readings.Compare(CompareByPictures, *separate, *merged), 0); // no frame
    // The frame ends at 600 and the merged picture at 670, so that picture takes in the text from
    // 620 to 660. Both readings were made before the page is built again; only what is drawn
    // beneath them changes between the two comparisons.
    readings.PageMaker.AddGrid({200, 600}, {200, 600});
    readings.Build();
    EXPECT_EQ(readings.Compare(CompareByPictures, *separate, *merged), 3);
}

// A picture of 100 x 100 pixels counts 25 when it is dark enough, whatever else is known of it.
TEST_F(FoundPicturesComparators, EmptyPagesLosePictures) {
    // Blackens 50 x 50 of the 100 x 100 picture, a quarter of it, which is enough for the full 25
    // votes.
    readings.PageMaker.AddBlackRect({100, 100, 150, 150});
    readings.Build();
    const CInstance emptyPage = new CEmptyPageDocumentModelInstance(readings.Context, CQuality::BestQuality);
    const auto dark = readings.Make({makePicture({100, 100, 200, 200})});
    EXPECT_EQ(readings.Compare(CompareByKeptPictures, *dark, *emptyPage), 25);
    EXPECT_EQ(readings.Compare(CompareByFalsePictures, *dark, *emptyPage), 0);
    EXPECT_EQ(readings.Compare(CompareByKeptPictures, *dark, *readings.Make({})), 0);
    // Nothing is drawn here, so the picture may be none. How the votes split is left open, but
    // their squares must add up to about 25 * 25 = 625, as 24 and -7 would; the tolerance leaves
    // room for rounding to whole votes.
    const auto white = readings.Make({makePicture({600, 600, 700, 700})});
    const int kept = readings.Compare(CompareByKeptPictures, *white, *emptyPage);
    const int lost = readings.Compare(CompareByFalsePictures, *white, *emptyPage);
    EXPECT_LT(lost, 0);
    EXPECT_NEAR(kept * kept + lost * lost, 625, 30);
}

// As a feature of the pair, pictures that are kept and those that were none count together: each at most 100, and both.
TEST_F(FoundPicturesComparators, BothVotesMakeOneFeature) {
    readings.PageMaker.AddBlackRect({0, 0, 1000, 200});
    readings.Build();
    const CInstance emptyPage = new CEmptyPageDocumentModelInstance(readings.Context, CQuality::BestQuality);
    // The vote grows with the side, not the area: 100 pixels count 25, 1000 count 250, far above
    // the limit of 100.
    const auto dark = makePicture({0, 0, 1000, 1000}); // 250 votes
    const auto white = makePicture({1100, 100, 1300, 300});
    const CFeatureInfo& feature = *CFeatureInfo::GetMap().Get(u"DocumentModelInstancesPair.DiffByPictureClassifier");
    // Returns int although the feature is a char, so that a failed check prints a number and not a
    // character.
    const auto calculate = [&](const CInstance& first, const CInstance& second) -> int {
        const CInstancesComparisonContext context = {readings.Context};
        const CDocumentModelInstancesPair pair(first.Ptr(), second.Ptr());
        return feature.Calculate<char>(CInstancesComparison{context, pair});
    };
    EXPECT_EQ(calculate(readings.Make({dark}), emptyPage), 100);
    EXPECT_EQ(calculate(emptyPage, readings.Make({dark})), -100);
    const int lost = readings.Compare(CompareByFalsePictures, *readings.Make({white}), *emptyPage);
    EXPECT_LT(lost, 0);
    // Each vote is limited before the two are added. A limit on the sum alone would leave 100
    // here, because 250 votes would swallow the loss.
    EXPECT_EQ(calculate(readings.Make({dark, white}), emptyPage), 100 + lost);
}
