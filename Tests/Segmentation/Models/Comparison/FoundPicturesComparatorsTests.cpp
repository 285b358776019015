#include "FoundLayout/FoundPictureBlock.h"
#include "Models/Comparison/FoundPicturesComparators.h"
#include "Models/SpecialPages/EmptyPageDocumentModelGenerator.h"
#include "Segmentation/Models/Comparison/ReadingsMaker.h"

using namespace Folian;

namespace {

class FoundPicturesComparators : public testing::Test {
protected:
    using CInstance = Support::CReadingsMaker::CInstance;

    Support::CReadingsMaker readings;

    static Kst::CPtr<CFoundPictureBlock> makePicture(const CSRect& rect) {
        return new CFoundPictureBlock(CreateRegion(Kst::CRect(rect)).Ptr(), CFoundPictureBlock::PictureKind);
    }
};

}

TEST_F(FoundPicturesComparators, StripsAreNoPicturesOfAnEmptyPage) {
    const CInstance emptyPage = new CEmptyPageDocumentModelInstance(
        readings.Context.GetAnalysedArea(), readings.Context.GetPageObjects(), nullptr, 0, CQuality::BestQuality);
    const struct {
        int Width;
        int Votes;
    } cases[] = {{10, 0}, {50, 0}, {100, 3}, {200, 10}, {400, 10}};
    for (const auto& test : cases) {
        const auto strip = readings.Make({makePicture({100, 100, 100 + test.Width, 110})});
        EXPECT_EQ(readings.Compare(CompareByStrangePictureElongation, *emptyPage, *strip), test.Votes) << test.Width;
        EXPECT_EQ(readings.Compare(CompareByStrangePictureElongation, *readings.Make({}), *strip), 0);
    }
}

TEST_F(FoundPicturesComparators, ColumnsMustNotHidePicturesInIncuts) {
    const CSRect rect(200, 200, 400, 400);
    const auto picture = readings.Make({makePicture(rect)});
    const auto column = readings.MakeTextColumn(
        {readings.Objects.MakeParagraph({100, 100, 900, 120}, 3), readings.Objects.MakePicture(rect)});
    const auto makeReading = [&](const CSRect& incutRect) {
        CIncutEntry incut;
        incut.Incut.SetRect(incutRect);
        incut.Instance = picture;
        return Kst::CPtr<CDocumentModelInstance>(new CSingleColumnDocumentModelInstance(
            readings.Context.GetAnalysedArea(), readings.Objects.Page.Ptr(), nullptr, 0, column.Ptr(), {incut}, 900));
    };
    EXPECT_EQ(readings.Compare(CompareByPictures, *makeReading(rect), *picture), -12);
    EXPECT_EQ(readings.Compare(CompareByPictures, *makeReading({400, 200, 600, 400}), *picture), 0);
}

TEST_F(FoundPicturesComparators, TextBelowTheFrameIsNoPartOfThePicture) {
    const auto separate = readings.Make({makePicture({210, 210, 590, 590}), readings.MakeText({210, 620, 590, 660})});
    const auto merged = readings.Make({makePicture({200, 200, 600, 670})});
    EXPECT_EQ(readings.Compare(CompareByPictures, *separate, *merged), 0); // no frame
    readings.PageMaker.AddGrid({200, 600}, {200, 600});
    readings.Build();
    EXPECT_EQ(readings.Compare(CompareByPictures, *separate, *merged), 3);
}
