/*
 * Checks a straight cut through a page area, given as an interval and a direction. The first test
 * puts objects into the area and looks at the free part of the interval and at the two regions
 * that the cut yields. The others ask how objects, separators and plain width change the effective
 * width and the quality, and which text lines count as neighbours on either side. Each case fills
 * its area before it makes the split from it.
 */
#include "Models/CompoundPage/PageSimpleSplit.h"

#include "AreaMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>
#include <vector>

namespace Folian::CompoundPageDocumentModelGenerator {

TEST(PageSimpleSplit, FindsWhatIsFreeOfItsStrip) {
    const struct {
        std::vector<CShortInterval> Objects;
        CShortInterval Free;
        // Zero comes about in two ways: objects that together fill 400 to 600 leave Free empty,
        // while a single object across the whole strip leaves Free at 400 to 600 and takes away
        // just the width.
        int FreeWidth;
    } cases[] = {
        {{}, {400, 600}, 200},
        {{{300, 420}}, {420, 600}, 180},
        {{{300, 420}, {590, 700}}, {420, 590}, 170},
        {{{300, 500}, {500, 700}}, {}, 0},
        {{{300, 700}}, {400, 600}, 0}, // crosses
        {{{410, 415}}, {415, 600}, 185}, // small and near the end
        {{{410, 415}, {430, 435}}, {435, 600}, 165}, // too near each other for a group of one
        {{{495, 505}}, {400, 600}, 200}, // in the middle
        {{{585, 590}}, {400, 585}, 185},
    };
    // The same extents are laid along x for a vertical strip and along y for a horizontal one, so
    // both directions must give equal numbers.
    for (const bool isVertical : {false, true}) {
        for (const auto& test : cases) {
            CPageArea area(CreateRegion(CSRect(0, 0, 1000, 1000)).Ptr(), 300);
            area.SetLineSpacing(40);
            for (const CShortInterval& extent : test.Objects) {
                const CSRect rect = isVertical ? CSRect(extent.Begin, 100, extent.End, 120)
                                               : CSRect(100, extent.Begin, 120, extent.End);
                area.AddObject(Kst::CPtrOwner<CPageAreaObject>(
                    new CPageAreaRectangularObject(CPageAreaClip(area.GetRegion()), new CRectangularObject(rect))));
            }
            const CPageSimpleSplit split(area, {400, 600}, isVertical);
            EXPECT_EQ(split.GetFreeInterval(), test.Free);
            EXPECT_EQ(split.GetFreeWidth(false), test.FreeWidth);

            // 3/2 points are 6 pixels.
            Kst::CArray<Kst::CPtr<const Image::IRegion>> parts;
            split.GetPartsRegions(area, 300, parts);
            ASSERT_EQ(parts.Size(), 2);
            // An empty free interval still gives two parts. They are then measured from the strip
            // itself, so the first ends at 406 and the second begins at 594.
            const CShortInterval gap = test.Free.IsEmpty() ? CShortInterval(400, 600) : test.Free;
            const Kst::CRect first = parts[0]->GetBoundingRect();
            const Kst::CRect second = parts[1]->GetBoundingRect();
            // Each part reaches 6 pixels into the gap: with 420 to 590 free, the first ends at 426
            // and the second begins at 584.
            EXPECT_EQ(isVertical ? first.Right : first.Bottom, gap.Begin + 6);
            EXPECT_EQ(isVertical ? second.Left : second.Top, gap.End - 6);
        }
    }
}

TEST(PageSimpleSplit, IsAsWideAsItsSeparatorsSay) {
    struct CSeparator {
        CSRect Rect; // in a vertical strip from 400 to 600
        bool IsWhite = false;
        // The default lies just on the strong side: across the strip, 615 halves the width to 100,
        // while 614 lowers it only to 160.
        int Quality = 615;
    };
    const struct {
        std::vector<CSeparator> Separators;
        bool HasObject; // across the strip
        // Derived from the 200 pixels of the strip. An object across it leaves 200 / 12, rounded
        // to 17. One strong separator across it halves the width and two leave a quarter, 50. A
        // black one along the full length triples it to 600, and one over 850 of the 1000 pixels
        // doubles it to 400.
        int Width;
    } cases[] = {
        {{}, false, 200},
        {{}, true, 17}, // a twelfth
        // Across the strip: strong, weak, white, near its end.
        {{{{350, 500, 650, 504}}}, false, 100},
        {{{{350, 500, 650, 504}}, {{350, 700, 650, 704}}}, false, 50},
        {{{{350, 500, 650, 504}, false, 614}}, false, 160},
        {{{{350, 500, 650, 504}, true}}, false, 160},
        {{{{350, 99, 650, 104}}}, false, 160},
        {{{{350, 500, 650, 504}}, {{350, 700, 650, 704}, false, 614}}, false, 67},
        // Along it.
        {{{{495, 0, 505, 1000}}}, false, 600},
        {{{{495, 0, 505, 1000}, true}}, false, 267},
        {{{{495, 0, 505, 700}}}, false, 227}, // by its share among all kinds
        {{{{495, 0, 505, 850}}}, false, 400},
    };
    for (const auto& test : cases) {
        Support::CAreaMaker maker;
        for (const CSeparator& separator : test.Separators) {
            if (separator.IsWhite)
                maker.AddSeparator<CWhiteSeparator>(separator.Rect, separator.Quality);
            else
                maker.AddSeparator<CBlackSeparator>(separator.Rect, separator.Quality);
        }
        if (test.HasObject)
            maker.AddObject({350, 300, 650, 320});
        // The streamed pointer difference is the index of the failing case.
        EXPECT_EQ(CPageSimpleSplit(maker.Area, {400, 600}, true).GetEffectiveWidth(false), test.Width) << &test - cases;
    }
}

TEST(PageSimpleSplit, IsSurerTheWiderItIs) {
    // The area is empty, so width alone makes the difference. The expected quality grows by about
    // 2.56 a pixel from 2 to 20, is the same 972 at 20 and at 100, and jumps to 1024 at 101.
    const struct {
        int Width;
        int Quality;
    } cases[] = {{101, 1024}, {100, 972}, {20, 972}, {10, 947}, {2, 926}};
    const Support::CAreaMaker maker;
    for (const auto& test : cases)
        EXPECT_EQ(CPageSimpleSplit(maker.Area, {400, 400 + test.Width}, true).CalculateQuality(false), test.Quality);
}

TEST(PageSimpleSplit, SeesTheLinesBesideIt) {
    struct CLine {
        CSRect Rect;
        int Side; // 1 first, 2 second, 0 none
    };
    // Hiding depends on the overlap along the strip. The line at 102 to 122 shares 18 of its 20
    // pixels with the one at 100 to 120 and is dropped, while the line at 618 to 638 shares only 2
    // with its neighbour and stays. A speck of 3 x 3 is ignored, but 4 x 3 counts.
    const struct {
        bool IsVertical;
        std::vector<CLine> Lines;
    } cases[] = {
        {true,
            {
                {{300, 100, 390, 120}, 1}, {{285, 200, 390, 220}, 1},
                {{200, 102, 290, 122}, 0}, // hidden by the first one
                {{300, 600, 390, 620}, 1}, {{100, 618, 290, 638}, 1}, // by a tenth only
                {{385, 300, 430, 320}, 0}, // over the middle
                {{380, 400, 383, 403}, 0}, // a speck
                {{380, 500, 384, 503}, 1}, {{430, 100, 600, 120}, 2}, {{541, 700, 600, 720}, 0}, // far away
            }},
        {false,
            {
                {{100, 370, 300, 390}, 1},
                {{100, 365, 140, 368}, 0},
                {{282, 365, 400, 386}, 1},
                {{100, 430, 300, 450}, 2},
                {{100, 461, 300, 480}, 0},
            }},
    };
    for (const auto& test : cases) {
        Support::CAreaMaker maker;
        std::vector<const CLineFragment*> lines;
        for (const CLine& line : test.Lines)
            lines.push_back(maker.AddLine(line.Rect));
        const CPageSimpleSplit split(maker.Area, {400, 420}, test.IsVertical);
        for (std::size_t i = 0; i < lines.size(); i++) {
            // Lines are found by the pointer that AddLine returned. Both sides are checked, so a
            // line expected on one side must also be missing from the other.
            EXPECT_EQ(split.GetFirstSideLines().Find(lines[i]) != -1, test.Lines[i].Side == 1) << i;
            EXPECT_EQ(split.GetSecondSideLines().Find(lines[i]) != -1, test.Lines[i].Side == 2) << i;
        }
    }
}

}
