/*
 * Checks how a difference in quality becomes votes, and which quality is compared when readings
 * are wrapped. Plain instances are compared by their own quality. Two wrappers that do the same
 * thing are compared by what they contain, and wrappers that differ by their own quality. Most
 * cases therefore give the wrapper and its content opposite qualities, so that the sign of the
 * votes tells which of them was used. The last test lowers the votes of pictures on photos.
 */
#include "Models/Comparison/QualityComparator.h"
#include "Models/ComplexPictures/ComplexPicturesDocumentModelInstance.h"
#include "Models/Wrappers/RunningTitlesDocumentModelInstance.h"
#include "Models/Wrappers/ShadowDocumentModelInstance.h"
#include "Objects/Text/RunningTitleDocumentModelObject.h"
#include "Segmentation/Models/Comparison/ReadingsMaker.h"
#include <LanguageKind.h>

using namespace Folian;

namespace {

class QualityComparator : public testing::Test {
protected:
    using CInstance = Support::CReadingsMaker::CInstance;

    Support::CReadingsMaker readings;

    CInstance makeInstance(int quality, const CSRect& rect = {100, 100, 1500, 1100}) const {
        return new Support::CTestInstance(readings.Context, quality, DM_SingleColumnModel, rect);
    }
    // On an area of its own.
    CInstance makeShadow(int quality, const CInstance& inner) const {
        // The rectangle is the area that is kept; the shadow lies to the right of 800.
        return new CShadowDocumentModelInstance(
            readings.Context, {0, 0, 800, 1200}, inner, readings.Context.GetAnalysedArea(), quality);
    }
    int compare(const CInstance& first, const CInstance& second) const {
        return readings.Compare(CompareByQuality, *first, *second);
    }
};

}

TEST_F(QualityComparator, CountsTheDifference) {
    // For European text the difference counts 59 / 1024 each, rounded, and 1 more if there is any:
    // a difference of 1 gives 0 + 1. For Chinese and Japanese it is a sixteenth, rounded, with
    // nothing added: 8 / 16 rounds up to 1, and 7 / 16 down to 0.
    const struct {
        int LanguageKind;
        int Better;
        int Worse;
        int Votes;
    } cases[] = {
        {LGK_European, 1024, 512, 31}, // 29.5 rounded up, and 1
        {LGK_European, 1024, 1023, 1},
        {LGK_European, 700, 700, 0},
        {LGK_Chinese, 1024, 512, 32},
        {LGK_Japanese, 1024, 1016, 1},
        {LGK_Japanese, 1024, 1017, 0},
    };
    for (const auto& test : cases) {
        readings.PageMaker.Description.LanguageKind = test.LanguageKind;
        readings.Build();
        const CInstance better = makeInstance(test.Better);
        better->MultiplyQuality(1); // does not count
        EXPECT_EQ(compare(better, makeInstance(test.Worse)), test.Votes) << test.Better << " " << test.Worse;
    }
}

TEST_F(QualityComparator, LooksIntoEqualWrappers) {
    // Without the same shadow.
    EXPECT_EQ(compare(makeShadow(1024, makeInstance(512)), makeShadow(100, makeInstance(1024))), -31);
    // The inner reading now covers another area than that of the first shadow. The wrappers are no
    // longer equal, so their own 1024 and 512 count and the better content of the second does not.
    CDocumentModelContext otherContext = readings.Context;
    otherContext.SetAnalysedArea(CreateRegion(Kst::CRect(0, 0, 800, 1200)).Ptr());
    const CInstance onOtherArea = new Support::CTestInstance(otherContext, 1024);
    EXPECT_EQ(compare(makeShadow(1024, makeInstance(512)), makeShadow(512, onOtherArea)), 31);
    // With a wrapper on one side only, its own 1024 is compared with the 512 of the plain reading.
    EXPECT_EQ(compare(makeShadow(1024, makeInstance(512)), makeInstance(512)), 31);

    // With the same titles, in any order.
    const auto makeTitle = [&](int left) {
        const auto title = CRunningTitleDocumentModelObject::Create(readings.Objects.Page.Ptr());
        title->AddLine(readings.Objects.MakeLine(CSRect(left, 20, left + 200, 40)).Ptr());
        return title;
    };
    const auto a = makeTitle(100);
    const auto b = makeTitle(400);
    const auto makeTitled = [&](const CRunningTitles& titles, int quality, int innerQuality) {
        return CInstance(
            new CRunningTitlesDocumentModelInstance(readings.Context, titles, makeInstance(innerQuality), quality));
    };
    CRunningTitles titles;
    titles.Top = {a, b};
    CRunningTitles exchangedTitles;
    exchangedTitles.Top = {b, a};
    // Copies the titles at the top, so the two sets differ only in the one at the right.
    CRunningTitles otherTitles = titles;
    otherTitles.Right = {a};
    // The same titles in another order are equal wrappers, so the inner 512 loses to the inner
    // 1024. In the next line one title more makes them different, and the outer 1024 wins over
    // 512.
    EXPECT_EQ(compare(makeTitled(titles, 1024, 512), makeTitled(exchangedTitles, 512, 1024)), -31);
    EXPECT_EQ(compare(makeTitled(titles, 1024, 512), makeTitled(otherTitles, 512, 1024)), 31);
}

TEST_F(QualityComparator, PicturesInTheShadowOfPhotosCountLittle) {
    const auto makePictures = [&](const CSRect& rect) {
        CComplexPicturesDocumentModelInstance::CContent content;
        content.Pictures.Add(readings.Objects.MakePicture(rect));
        return CInstance(new CComplexPicturesDocumentModelInstance(readings.Context, content, 1024));
    };
    const CInstance shadow = makeShadow(512, makeInstance(900, {100, 100, 800, 1100}));
    EXPECT_EQ(compare(makePictures({700, 200, 900, 400}), shadow), 31);
    readings.PageMaker.Options.IsPhoto = true;
    // Puts the new option into effect and replaces Context, so the pictures are made again for
    // each comparison below.
    readings.Build();
    // The picture spans 700 to 900 and so reaches from the kept area across its edge at 800. On a
    // photo this leaves 8 of 31 votes, about a quarter. The next one ends exactly at 800 and keeps
    // all of them.
    EXPECT_EQ(compare(makePictures({700, 200, 900, 400}), shadow), 8);
    EXPECT_EQ(compare(makePictures({600, 200, 800, 400}), shadow), 31);
}
