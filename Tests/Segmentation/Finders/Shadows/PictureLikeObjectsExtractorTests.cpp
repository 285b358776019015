#include "Finders/Shadows/PictureLikeObjectsExtractor.h"
#include "Segmentation/Finders/Shadows/ShadowSceneMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>

using namespace Folian;

namespace {

struct CFound {
    Kst::CArray<CPictureLikeObject> Objects;
    CPictureLikeObjectsExtractor::CRegions FreeRegions;
    CPictureLikeObjectsExtractor::CRegions AllRegions;
};

void extract(const Support::CPageMaker& maker, CFound& found, const CSRect& line = {}) {
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const IExtractedObjects& objects = *page->GetExtractedObjects();
    Support::CShadowScene scene;
    if (!line.IsEmpty())
        scene.AddLine(line);
    scene.ContextObjects.NonTextImage = objects.GetRunLengthImage();
    scene.ContextObjects.TransposedNonTextImage = objects.GetTransposedImage();
    CPictureLikeObjectsExtractor(CreateRegion(objects.GetPageRect()).Ptr(), page.Ptr(), scene.ContextObjects)
        .Extract(found.Objects, found.FreeRegions, found.AllRegions);
}

}

// The text height is 20.
TEST(PictureLikeObjectsExtractor, RatesLargeMarksByTheirSize) {
    const struct {
        int Side;
        int Quality; // 0: not found
    } cases[] = {{149, 0}, {150, 102}, {400, 468}, {780, 1024}, {1048, 1024}, {1200, 652}, {1400, 0}};
    for (const auto& c : cases) {
        Support::CPageMaker maker(1600, 1600);
        const CSRect mark(maker.AddBlackRect({100, 100, 100 + c.Side, 100 + c.Side}));
        CFound found;
        extract(maker, found);
        ASSERT_EQ(found.Objects.Size(), c.Quality != 0) << c.Side;
        if (c.Quality == 0)
            continue;
        EXPECT_EQ(found.Objects[0].Rect, mark);
        EXPECT_EQ(found.Objects[0].Source, PLS_Surroundings);
        EXPECT_EQ(found.Objects[0].Quality, c.Quality) << c.Side;
    }
}

TEST(PictureLikeObjectsExtractor, WantsWhiteAroundLargeMarks) {
    const struct {
        int Margin;
        int Quality;
    } cases[] = {{9, 0}, {10, 600}, {15, 812}, {20, 1024}}; // 600 is what the classifier says of every region
    for (const auto& c : cases) {
        Support::CPageMaker maker(1600, 1600);
        maker.AddBlackRect({300, 300, 1100, 1100});
        maker.AddVertRule(1100 + c.Margin, 200, 1200, 4);
        CFound found;
        extract(maker, found);
        ASSERT_EQ(found.Objects.Size(), c.Quality != 0) << c.Margin;
        if (c.Quality != 0) {
            EXPECT_EQ(found.Objects[0].Quality, c.Quality) << c.Margin;
        }
    }
}

TEST(PictureLikeObjectsExtractor, TakesFramesWithoutText) {
    for (const bool hasText : {false, true}) {
        Support::CPageMaker maker(1600, 1600);
        maker.AddGrid({300, 1100}, {300, 1100});
        if (hasText)
            maker.AddColumn(320, 320, 1080, 6);
        CFound found;
        extract(maker, found);
        ASSERT_EQ(found.Objects.Size(), !hasText);
        if (!hasText) {
            EXPECT_EQ(found.Objects[0].Source, PLS_BlackSides);
        }
    }
}

TEST(PictureLikeObjectsExtractor, TellsPicturesFreeOfText) {
    Support::CPageMaker maker(1600, 1600);
    maker.AddBlackRect({100, 100, 500, 500});
    maker.AddPicture({700, 700, 1300, 1300});
    CFound found;
    extract(maker, found, {750, 800, 1200, 820});
    EXPECT_EQ(found.AllRegions.Size(), 2);
    ASSERT_EQ(found.FreeRegions.Size(), 1);
    EXPECT_EQ(found.FreeRegions[0]->GetBoundingRect(), Kst::CRect(100, 100, 500, 500));
}
