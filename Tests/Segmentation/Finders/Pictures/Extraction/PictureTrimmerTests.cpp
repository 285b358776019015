/*
 * Checks what trimming does to the quality of a picture candidate that also holds a line of text
 * below the picture. The same layout is tried with three distances between picture and text, and
 * the quality must come out equal each time.
 */
#include "Finders/Pictures/Extraction/PictureTrimmer.h"

#include "Objects/Text/ParagraphDocumentModelObject.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;

// However far below the picture the text stands.
TEST(PictureTrimmer, TextInAHighPictureCostsAThirdOfItsQuality) {
    for (const int gap : {100, 300, 500}) {
        Support::CPageMaker maker;
        maker.AddPicture({400, 100, 900, 300});
        const Kst::CRect text = maker.AddLine(400, 300 + gap, u"Running text that was read surely");
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        const Kst::CPtr<Image::IRegion> region = CreateRegion(CSRect(0, 0, 1600, 1200));
        const CPicturesArea area(region.Ptr(), page.Ptr(), {}, {}, {}, 20);
        const CPicturesEvidence evidence(area);
        // Reaches 2 rows below the text, so the line lies inside the candidate at each gap.
        CPictureCandidate candidate(CSRect(390, 90, 1300, text.Bottom + 2));
        CPictureTrimmer(area, evidence).TrimToCore(candidate, true);
        // Two thirds of 1024, rounded down. The gap is printed on failure because the loop runs
        // three layouts.
        EXPECT_EQ(candidate.Quality, CQuality(682)) << gap;
    }
}
