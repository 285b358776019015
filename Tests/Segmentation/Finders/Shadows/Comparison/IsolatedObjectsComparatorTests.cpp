#include "Finders/Marks/HandwrittenText.h"
#include "Segmentation/Finders/Shadows/Comparison/ShadowPair.h"

using namespace Folian;

namespace {

// A block of 200 x 200 pixels, as full of ink as asked, that only the first hypothesis keeps.
class CIsolatedBlock : public Support::CShadowPair {
public:
    explicit CIsolatedBlock(int blackPixels, const CSRect& rect = {100, 500, 300, 700},
        const Kst::CPtr<Scrivo::IPageObjects>& page = Support::CPageMaker(1000, 1400, 72).Build())
        : CShadowPair({0, 0, 1000, 1400}, {400, 0, 1000, 1400}, page), Word(AddWord(rect)) {
        const Kst::CPtr<CRasterObjectInfo> info = new CRasterObjectInfo;
        info->BlackPixels = blackPixels;
        Word->SetRasterInfo(info.Ptr());
    }

    CWordFragment* const Word;
    int GetScore() const { return Compare(CompareByIsolatedObjects); }
};

}

TEST(IsolatedObjectsComparator, RewardsLargeMarksWithInk) {
    EXPECT_EQ(CIsolatedBlock(13334).GetScore(), 100); // a third of it; 100 squares of the text height
    EXPECT_EQ(CIsolatedBlock(8667).GetScore(), 29); // half of the quality, 50 squares
    EXPECT_EQ(CIsolatedBlock(4000).GetScore(), 0);
    EXPECT_EQ(CIsolatedBlock(13334, {300, 500, 500, 700}).GetScore(), 0); // divided
    EXPECT_EQ(CIsolatedBlock(13334, {100, 500, 300, 590}).GetScore(), 0); // too low: a half of the quality
}

TEST(IsolatedObjectsComparator, WantsWhiteSpaceAround) {
    for (const auto& [gap, score] : {std::pair(19, 0), std::pair(30, 29), std::pair(41, 100)}) {
        Support::CPageMaker maker(1000, 1400, 72);
        maker.AddBlackRect({300 + gap, 400, 600, 800});
        EXPECT_EQ(CIsolatedBlock(13334, {100, 500, 300, 700}, maker.Build()).GetScore(), score) << gap;
    }
}

TEST(IsolatedObjectsComparator, PassesHolesAndHandwritingOver) {
    CIsolatedBlock hole(13334);
    hole.ContextObjects.PunchHoles.Add(new CShadowPunchHypothesis);
    hole.ContextObjects.PunchHoles[0]->AddObject(hole.Word);
    EXPECT_EQ(hole.GetScore(), 0);

    CIsolatedBlock handwriting(13334);
    handwriting.ContextObjects.HandwrittenTexts.Append(new CHandwrittenText(*handwriting.Word, true));
    EXPECT_EQ(handwriting.GetScore(), 0);
}
