/*
 * Checks the comparators that reward a document for leaving noise out: dark margins, small upright
 * marks, punch holes and bad words. The fixture's first document lacks the left 200 pixels that
 * the second one keeps, so noise placed there gives positive values. Each test has a helper that
 * builds a fresh pair, puts the noise down, applies one change and compares. The changes bring in
 * what may make the noise real content, such as text, pictures, boxes or holes in a letter.
 */
#include "Segmentation/Finders/Shadows/Comparison/ShadowPair.h"

using namespace Folian;

namespace {

// The first hypothesis cuts 200 pixels off at the left side.
class CNoisyMargin : public Support::CShadowPair {
public:
    explicit CNoisyMargin(const Kst::CPtr<Scrivo::IPageObjects>& page = Support::CPageMaker(1000, 1400, 72).Build())
        : CShadowPair({200, 0, 1000, 1400}, {0, 0, 1000, 1400}, page) {}

    // The components all get the rectangle of the mark, so their count matters but not their
    // shape. The word stays in the lists of the page and of both searches; the returned pointer is
    // for changing it afterwards.
    CWordFragment* AddMark(const CSRect& rect, int quality = 0, int componentsCount = 1, int holesCount = 0) {
        CWordFragment* const word = AddWord(rect, quality);
        const Kst::CPtr<CRasterObjectInfo> info = new CRasterObjectInfo;
        for (int i = 0; i < componentsCount; i++)
            info->AddComponent(Kst::CPtr(new CRasterComponent(rect)).Ptr());
        info->Holes = holesCount;
        word->SetRasterInfo(info.Ptr());
        return word;
    }
};

}

// The squares of 50 text heights make the full score: 20000 pixels.

TEST(RemovedNoiseComparators, RewardMarginsThatAreRemoved) {
    const CSRect kernel(100, 100, 1000, 1300);
    const auto getScore = [&](const CSRect& rect, bool isOnZone = false, bool isInBox = false) {
        CNoisyMargin pair;
        pair.ContextObjects.TextKernel->Rect = kernel;
        pair.AddMark(rect);
        if (isOnZone)
            pair.AddInvertedZone({0, 0, 150, 1400}, 512);
        if (isInBox) {
            // The box begins left of the cut at 200, while its text lies in both documents. With
            // it, even a mark over the whole page scores nothing.
            pair.AddBox({150, 150, 900, 600});
            pair.AddLine({300, 200, 340, 220}); // enough text
        }
        return pair.Compare(CompareByRemovedMarginNoise);
    };
    EXPECT_EQ(getScore({0, 0, 1000, 340}), 0); // it covers a fifth of the kernel
    // The mark covers 300 of the kernel's 1200 rows, a quarter; the 240 rows of the case above are
    // the fifth that still counts for nothing.
    EXPECT_EQ(getScore({0, 0, 1000, 400}), 25);
    EXPECT_EQ(getScore({0, 0, 1000, 1400}), 100);
    // A gap of one text height, 20 pixels, on both sides lowers the score from 25 to 10; two text
    // heights remove it.
    EXPECT_EQ(getScore({20, 0, 980, 400}), 10);
    EXPECT_EQ(getScore({40, 0, 960, 1400}), 0);
    EXPECT_EQ(getScore({0, 40, 1000, 1360}), 0);
    EXPECT_EQ(getScore({0, 0, 1000, 400}, true), 21);
    EXPECT_EQ(getScore({0, 0, 1000, 1400}, false, true), 0);
}

TEST(RemovedNoiseComparators, RewardSmallUprightMarksThatAreRemoved) {
    const auto getScore = [](const CSRect& rect, const auto& change) {
        CNoisyMargin pair;
        pair.ContextObjects.TextHeight = 10;
        // The raster data is collected so that a change can alter marks that are already on the
        // page.
        Kst::CArray<CRasterObjectInfo*> infos;
        for (int i = 0; i < 60; i++) {
            CSRect mark = rect;
            // Steps of 22 pixels keep marks of 18 pixels apart, and the last one ends at 22 * 59 +
            // 18 = 1316, still on the page.
            mark.OffsetRect(0, 22 * i);
            infos.Add(pair.AddMark(mark)->GetRasterInfo());
        }
        change(pair, infos);
        return pair.Compare(CompareByRemovedSmallElongatedNoise);
    };
    const auto getPlainScore = [&](const CSRect& rect) { return getScore(rect, [](auto&, auto&) {}); };
    EXPECT_EQ(getPlainScore({0, 0, 6, 18}), 52);
    // A mark counts in full at three times its width, 18 / 6, by half at 15 / 6 = 2.5 and not at
    // all at 12 / 6 = 2.
    EXPECT_EQ(getPlainScore({0, 0, 6, 15}), 28); // half as long as it should be
    EXPECT_EQ(getPlainScore({0, 0, 6, 12}), 0);
    // Distance from the side of the page counts too: 25 pixels halve the score of 52, and 50
    // pixels leave nothing.
    EXPECT_EQ(getPlainScore({25, 0, 31, 18}), 26);
    EXPECT_EQ(getPlainScore({50, 0, 56, 18}), 0);

    const CSRect mark(0, 0, 6, 18);
    EXPECT_EQ(getScore(mark,
                  [](auto&, auto& infos) {
                      for (auto* info : infos)
                          info->Holes = 1;
                  }),
        0);
    EXPECT_EQ(getScore(mark,
                  [](auto&, auto& infos) {
                      for (auto* info : infos)
                          info->AddComponent(Kst::CPtr(new CRasterComponent).Ptr());
                  }),
        0);
    // The marks are 6 pixels wide, so a kernel that starts at 5 overlaps them by a single pixel,
    // and that is enough. The picture and the line below start at 5 as well.
    EXPECT_EQ(getScore(mark, [](auto& pair, auto&) { pair.ContextObjects.TextKernel->Rect = {5, 0, 900, 1400}; }), 0);
    EXPECT_EQ(getScore(mark,
                  [](auto& pair, auto&) {
                      pair.ContextObjects.PictureRegions.Add(CreateRegion(Kst::CRect(5, 0, 900, 1400)));
                  }),
        0);
    EXPECT_EQ(getScore(mark, [](auto& pair, auto&) { pair.AddLine({5, 0, 25, 1400}); }), 0);
}

TEST(RemovedNoiseComparators, RewardRowsOfHolesThatAreRemoved) {
    const CSRect hole(20, 300, 48, 328);
    const CSRect otherHole(20, 900, 48, 928);
    const auto getScore = [&](const std::vector<CSRect>& holes, const CSRect& line = {}, int lineQuality = 0,
                              bool isDisputed = false) {
        CNoisyMargin pair;
        pair.ContextObjects.TextHeight = 10;
        for (const CSRect& rect : holes) {
            pair.ContextObjects.PunchHoles.Add(new CShadowPunchHypothesis);
            pair.ContextObjects.PunchHoles.Last()->Rect = rect;
            pair.ContextObjects.PunchHoles.Last()->Quality = 1024;
        }
        // A disputed line puts its word on the page and into both searches, but it is not among
        // the lines of the context. Either way the score has to be the same.
        if (isDisputed)
            pair.Data.DisputedLines->AddObject(Kst::CPtr(new CLineFragment(pair.AddWord(line, lineQuality))).Ptr());
        else if (!line.IsEmpty())
            pair.AddLine(line, lineQuality);
        return pair.Compare(CompareByRemovedPunchNoise);
    };
    EXPECT_EQ(getScore({hole, otherHole}), 31);
    EXPECT_EQ(getScore({hole}), 0);
    EXPECT_EQ(getScore({hole, {20, 900, 51, 928}}), 0); // too large
    // The third hole is 31 pixels wide and is passed over, without spoiling the row made by the
    // other two.
    EXPECT_EQ(getScore({hole, otherHole, {20, 1300, 51, 1328}}), 31);
    EXPECT_EQ(getScore({hole, otherHole}, {0, 300, 100, 328}, 716), 12); // it may be a letter
    EXPECT_EQ(getScore({hole, otherHole}, {0, 300, 100, 328}, 716, true), 12);
    EXPECT_EQ(getScore({hole, otherHole}, {0, 300, 280, 328}, 600), 23); // bad text, but a long line
    // The text ends at 19, one pixel before the holes begin, and lies between them in height.
    EXPECT_EQ(getScore({hole, otherHole}, {0, 400, 19, 410}, 1024), 0); // text beside them
}

TEST(RemovedNoiseComparators, MeasureRemovedWords) {
    using CValues = std::array<double, 8>;
    const auto measure = [](const CSRect& rect, const auto& change) {
        CNoisyMargin pair;
        pair.AddMark(rect, 281);
        change(pair);
        return pair.Compare(CompareByRemovedWordNoise);
    };
    const CSRect word(17, 25, 117, 45);
    EXPECT_EQ(measure(word, [](auto&) {}), (CValues{0.5, 0.5, 0.25, 292.0 / 1024, 1, 0, 0, 18.0 / 1024}));
    // 39 * 20 = 780 pixels, just under two squares of the text height, which are 800.
    EXPECT_EQ(measure({17, 25, 56, 45}, [](auto&) {}), CValues{}); // too small
    // The kernel begins at 100 and so takes in the last 17 pixels of the word, which clears the
    // fifth value and the last one.
    EXPECT_EQ(measure(word,
                  [](auto& pair) {
                      pair.ContextObjects.TextKernel->Rect = {100, 0, 900, 1400};
                  }),
        (CValues{0.5, 0.5, 0.25, 292.0 / 1024, 0, 0, 0, 0}));
    // The same box twice still gives -1, so boxes are not added up.
    EXPECT_EQ(measure(word,
                  [](auto& pair) {
                      pair.AddBox({100, 0, 900, 1400});
                      pair.AddBox({100, 0, 900, 1400});
                  }),
        (CValues{0.5, 0.5, 0.25, 292.0 / 1024, 1, -1, 0, 0}));
    EXPECT_EQ(measure(word,
                  [](auto& pair) {
                      pair.AddCrossingLines({100, 0, 900, 1400});
                  }),
        (CValues{0.5, 0.5, 0.25, 292.0 / 1024, 1, 0, -1, 0}));
}
