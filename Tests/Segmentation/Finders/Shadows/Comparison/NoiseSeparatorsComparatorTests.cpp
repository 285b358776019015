/*
 * Checks how strongly a black separator near the side of the page counts as noise. The first test
 * calls the border measure directly, with rectangles at chosen distances from the frame. The
 * others place a separator that the first document cuts off and the second keeps, add neighbours
 * such as pictures or tables, and read eight qualities from the comparator. Neighbours have to be
 * in place before the qualities are read.
 */
#include "Segmentation/Finders/Shadows/Comparison/ShadowPair.h"

using namespace Folian;

namespace {

// A vertical separator of ten inches that only the second hypothesis keeps.
class CNoiseSeparator : public Support::CShadowPair {
public:
    explicit CNoiseSeparator(const CSRect& rect = {0, 100, 4, 820})
        : CShadowPair({200, 0, 1000, 1400}, {0, 0, 1000, 1400}) {
        AddSeparator(rect);
    }

    // The separator is 720 pixels long at 72 dots per inch, so the sums are divided by 10 inches:
    // a sum of 10 becomes 1024.
    std::array<int, 8> GetQualities() const { return GetQualitiesPerUnit(CompareByRemovedSeparatorsNoise, 10); }
    void AddTable(const CSRect& rect, CQuality quality) {
        // The 7 ties the hypothesis to its quality, so both calls must use the same key.
        ContextObjects.TableHypotheses.Add({rect, THK_Grid, 7});
        ContextObjects.TableQualities.Set(7, quality);
    }
};

using CQualities = std::array<int, 8>;

}

TEST(NoiseSeparatorsComparator, TakesSeparatorsAtTheBorderOfTheFrameForNoise) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker(1000, 1400).Build();
    const Kst::CPtr<Image::IRegion> area = CreateRegion(Kst::CRect(500, 0, 1000, 1400));
    const struct {
        CSRect Rect;
        bool IsDoublePagePart;
        int Quality;
    } cases[] = {
        {{2, 100, 5, 900}, false, 1024}, // the text is 200 pixels high: noise up to 2, document from 363
        {{3, 100, 5, 900}, false, 1021},
        {{362, 100, 370, 900}, false, 2},
        {{363, 100, 370, 900}, false, 0},
        {{700, 100, 997, 900}, false, 1021}, // on the other side
        {{100, 3, 900, 500}, false, 1021}, // a horizontal one
        {{100, 900, 900, 1397}, false, 1021},
        {{502, 100, 505, 900}, true, 1024}, // the frame begins in the middle of the page
        {{502, 100, 505, 900}, false, 0},
    };
    // Between the two limits the expected values fit a straight fall: 3 pixels give 1024 * 360 /
    // 361 = 1021 and 362 pixels give 1024 / 361 = 2, fractions dropped.
    for (const auto& [rect, isDoublePagePart, quality] : cases) {
        const CBlackSeparator separator(rect, rect.Height() > rect.Width());
        EXPECT_EQ(
            CalculateNoiseSeparatorBorderQuality(separator, *page, *area, isDoublePagePart, 200).GetValue(), quality)
            << rect.Left << " " << rect.Top;
    }
}

TEST(NoiseSeparatorsComparator, LooksAtTheSeparatorItself) {
    EXPECT_EQ(CNoiseSeparator().GetQualities(), (CQualities{1024, 1024, 1024, 1024, 1024, 1024, 1024, 1024}));
    // The last value fits the product of the others: 512 * 512 / 1024 = 256.
    EXPECT_EQ(
        CNoiseSeparator({18, 100, 33, 820}).GetQualities(), (CQualities{512, 1024, 512, 1024, 1024, 1024, 1024, 256}));
    EXPECT_EQ(CNoiseSeparator({201, 100, 205, 820}).GetQualities(), CQualities{}); // both keep it
}

TEST(NoiseSeparatorsComparator, LooksAtWhatTheSeparatorMayBelongTo) {
    const CSRect neighbour(14, 100, 403, 460); // at half a text height, beside half of the length
    CNoiseSeparator picture;
    picture.ContextObjects.PictureRegions.Add(CreateRegion(neighbour));
    EXPECT_EQ(picture.GetQualities(), (CQualities{1024, 896, 1024, 1024, 1024, 1024, 1024, 896}));
    CNoiseSeparator zone;
    // At half quality the zone takes off 64, half of the 128 that the picture took.
    zone.AddInvertedZone(neighbour, 512);
    EXPECT_EQ(zone.GetQualities(), (CQualities{1024, 1024, 1024, 1024, 1024, 1024, 960, 960}));

    CNoiseSeparator table;
    table.AddTable({7, 100, 500, 460}, 512);
    EXPECT_EQ(table.GetQualities(), (CQualities{1024, 1024, 1024, 768, 1024, 1024, 1024, 768}));
    CNoiseSeparator unknownTable;
    // An undefined quality weighs like a full one: it takes off 512, where the quality of 512 took
    // off 256.
    unknownTable.AddTable({7, 100, 500, 460}, CQuality::UndefinedQuality);
    EXPECT_EQ(unknownTable.GetQualities(), (CQualities{1024, 1024, 1024, 512, 1024, 1024, 1024, 512}));
    CNoiseSeparator farTable;
    // The gap to the separator is 4 pixels instead of 3, which ends the influence even at full
    // quality.
    farTable.AddTable({8, 100, 500, 460}, 1024);
    EXPECT_EQ(farTable.GetQualities()[3], 1024);

    CNoiseSeparator box;
    box.AddBox({0, 100, 500, 900});
    box.AddBox({0, 100, 300, 900}); // without text
    box.AddLine({350, 200, 450, 220});
    EXPECT_EQ(box.GetQualities(), (CQualities{1024, 1024, 1024, 1024, 512, 1024, 1024, 512}));
    CNoiseSeparator grid;
    grid.AddCrossingLines({2, 100, 500, 900});
    // These 80 pixels of text take off 409, where the 100 pixels in the box took off 512.
    grid.AddLine({350, 200, 430, 220});
    EXPECT_EQ(grid.GetQualities()[5], 615);
}
