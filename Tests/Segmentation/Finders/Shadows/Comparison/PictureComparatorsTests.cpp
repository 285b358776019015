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
