#include "Finders/Pictures/PictureClassifier.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <Region.h>
#include <RegionTools.h>
#include <UnicodeString.h>

using namespace Folian;

// On a page without text a letter counts as 10 points high: 41 pixels.
TEST(PictureClassifier, TakesWhatStandsFreeForAPicture) {
    const struct {
        int Gap;
        int SpaceQuality;
    } cases[] = {{41, 0}, {42, 24}, {81, 999}, {82, 1024}};
    for (const auto& test : cases) {
        const Kst::CRect rect(400, 400, 600, 600);
        Support::CPageMaker maker;
        maker.AddPicture(rect);
        maker.AddBlackRect({600 + test.Gap, 300, 900, 700});
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        CPictureClassifier classifier(page.Ptr());
        const CQuality looks = classifier.GetPictureQuality(*CreateRegion(rect), u"Pictures.PictureDescriptive");
        classifier.AddFreeSpaceTest(false);
        EXPECT_EQ(classifier.GetPictureQuality(*CreateRegion(rect), u"Pictures.PictureDescriptive"),
            looks | CQuality(test.SpaceQuality))
            << test.Gap;
    }
}
