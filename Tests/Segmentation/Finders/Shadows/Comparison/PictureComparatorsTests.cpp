#include "Segmentation/Finders/Shadows/Comparison/ShadowPair.h"

using namespace Folian;

namespace {

const CSRect WholePage(0, 0, 1000, 1400);

}

TEST(PictureObjectsComparator, PrefersTheHypothesisThatKeepsPictures) {
    const struct {
        int CutWidth; // of a picture 100 pixels high
        int Quality;
        int Score;
    } cases[] = {
        {80, 1024, 0}, {112, 1024, 50}, {144, 1024, 100}, {224, 512, 50}}; // 20 to 36 squares of the text height
    for (const auto& [cutWidth, quality, score] : cases) {
        Support::CShadowPair pair(WholePage, {100 + cutWidth, 0, 1000, 1400});
        pair.ContextObjects.PictureLikeObjects.Add({{100, 300, 600, 400}, 0, quality});
        EXPECT_EQ(pair.Compare(CompareByPictureObjects), score) << cutWidth;
    }
}

// A dark picture at the left side, with an edge of 600 pixels between it and the document.
TEST(PictureOnSideComparator, PrefersTheHypothesisThatKeepsThePicture) {
    const struct {
        int FirstLeft;
        int EdgeLength;
        int InkHeight; // counts twice, as a dark area and as a word; 35 percent of the picture are enough
        bool IsKept;
    } cases[] = {{0, 600, 1400, true}, {0, 556, 1400, false}, {200, 600, 1400, false}, {0, 600, 248, true},
        {0, 600, 244, false}};
    for (const auto& [firstLeft, edgeLength, inkHeight, isKept] : cases) {
        Support::CPageMaker maker(1000, 1400, 72);
        maker.AddPicture({0, 0, 190, inkHeight}, false);
        Support::CShadowPair pair({firstLeft, 0, 1000, 1400}, {200, 0, 1000, 1400}, maker.Build());
        pair.AddInvertedZone(CSRect(0, 0, 190, inkHeight));
        pair.AddGradientSeparator({190, 400, 192, 400 + edgeLength});
        EXPECT_EQ(pair.Compare(CompareByPictureOnSide) > 0, isKept)
            << firstLeft << " " << edgeLength << " " << inkHeight;
    }
}
