/*
 * Turns the splits proposed for a page area into short strings and compares them with expected
 * lists, order included. White strips come out as rows or columns with their interval, while
 * splits by a box or by a pair of rules come out as the rectangles of their parts. Areas are built
 * from loose lines and boxes, or from a made page where rules are needed. The last test leaves the
 * generator aside and checks the reading order of the parts of a box split.
 */
#include "Models/CompoundPage/PageSplitsGenerator.h"

#include "AreaMaker.h"
#include "Models/CompoundPage/PageSimpleSplit.h"

#include <gtest/gtest.h>
#include <string>
#include <vector>

namespace Folian::CompoundPageDocumentModelGenerator {

namespace {

// All splits: "rows 100-200", "columns 10-20", or the type with the rectangles of the parts.
std::vector<std::string> generate(const Support::CAreaMaker& maker) {
    Kst::CPointerArray<CPageSplit> splits;
    // The last argument is a mask with one bit for each kind of object, here text lines and
    // separator boxes. The shifts bind tighter than the bar between them.
    CPageSplitsGenerator(maker.Context, maker.Area, 1u << PAOT_LineFragment | 1u << PAOT_SeparatorsBox)
        .Generate(splits);
    std::vector<std::string> result;
    for (const CPageSplit* split : splits) {
        // A simple split is fully told by its direction and interval, so it skips the part
        // rectangles below. The cast is made only once the type is known.
        if (split->GetType() == PST_Simple) {
            const CPageSimpleSplit& simpleSplit = split->AsSimpleSplit();
            result.push_back((simpleSplit.IsVertical() ? "columns " : "rows ") +
                std::to_string(simpleSplit.GetInterval().Begin) + "-" + std::to_string(simpleSplit.GetInterval().End));
            continue;
        }
        // Whatever is neither simple nor one of the two box types is labelled a corner, so any
        // further type would show up under that name too.
        result.push_back(split->GetType() == PST_BoxInternal ? "inside"
                : split->GetType() == PST_BoxCutting         ? "box"
                                                             : "corner");
        Kst::CArray<Kst::CPtr<const Image::IRegion>> parts;
        split->GetPartsRegions(maker.Area, 300, parts);
        for (const Kst::CPtr<const Image::IRegion>& part : parts) {
            // Only the bounding rectangle is written, so a page that has lost a corner still reads
            // 0 0 1000 1000.
            const Kst::CRect rect = part->GetBoundingRect();
            for (const int side : {rect.Left, rect.Top, rect.Right, rect.Bottom})
                result.back() += " " + std::to_string(side);
        }
    }
    return result;
}

using CSplits = std::vector<std::string>;

}

TEST(PageSplitsGenerator, CutsThroughWhiteStrips) {
    const struct {
        std::vector<CSRect> Lines;
        int LineQuality; // of the second line
        CSplits Splits;
    } cases[] = {
        {{{0, 0, 400, 20}, {500, 40, 900, 60}}, 1000, {"rows 20-40", "columns 400-500"}},
        {{{0, 0, 400, 20}, {0, 20, 900, 60}}, 1000, {}}, // touching
        // Gaps beside a short line of dirt are one, unless it is surely text, long, or wider than a gap.
        {{{0, 0, 400, 20}, {0, 40, 40, 50}, {0, 70, 400, 90}}, 716, {"rows 20-70"}},
        {{{0, 0, 400, 20}, {0, 40, 40, 50}, {0, 70, 400, 90}}, 717, {"rows 20-40", "rows 50-70"}},
        {{{0, 0, 400, 20}, {0, 40, 41, 50}, {0, 70, 400, 90}}, 716, {"rows 20-40", "rows 50-70"}},
        {{{0, 0, 400, 20}, {0, 40, 40, 54}, {0, 74, 400, 90}}, 716, {"rows 20-40", "rows 54-74"}},
        {{{0, 0, 400, 20}, {0, 28, 40, 37}, {0, 57, 400, 90}}, 716, {"rows 20-28", "rows 37-57"}},
    };
    for (const auto& test : cases) {
        Support::CAreaMaker maker;
        for (std::size_t i = 0; i < test.Lines.size(); i++)
            maker.AddLine(test.Lines[i], i == 1 ? test.LineQuality : 1000);
        EXPECT_EQ(generate(maker), test.Splits) << &test - cases;
    }
}

TEST(PageSplitsGenerator, DividesByTheOnlyBox) {
    const CSRect insideLine(150, 150, 250, 170);
    // The inside of the box starts 4 pixels in from its edges, hence 104 to 396. The second part
    // of a box split is bounded by the near edge of the box: 400 to 1000 when the rest lies to the
    // right, 0 to 100 when a line sticks out by 2 pixels on the left. With nothing inside the box,
    // only the white columns beside it remain.
    const struct {
        std::vector<CSRect> Lines;
        CSplits Splits;
    } cases[] = {
        {{insideLine}, {"inside 104 104 396 396"}},
        {{insideLine, {98, 300, 398, 320}}, {"box 104 104 396 396 0 0 100 1000"}},
        {{insideLine, {500, 150, 700, 170}}, {"columns 400-500", "box 104 104 396 396 400 0 1000 1000"}},
        {{{10, 150, 90, 170}, {500, 150, 700, 170}}, {"columns 90-100", "columns 400-500"}},
        // At most two lines may be cut.
        {{{300, 150, 600, 200}, {300, 210, 600, 260}}, {"box 104 104 396 396 400 0 1000 1000"}},
        {{{300, 150, 600, 200}, {300, 210, 600, 260}, {300, 270, 600, 320}}, {}},
    };
    for (const auto& test : cases) {
        Support::CAreaMaker maker;
        maker.AddBox({100, 100, 400, 400});
        for (const CSRect& line : test.Lines)
            maker.AddLine(line);
        EXPECT_EQ(generate(maker), test.Splits) << &test - cases;
    }

    // Two boxes that share the edge at 400: neither is the only one, and no white strip lies
    // between them.
    Support::CAreaMaker maker;
    maker.AddBox({100, 100, 400, 400});
    maker.AddBox({100, 400, 400, 600});
    EXPECT_EQ(generate(maker), CSplits());
}

TEST(PageSplitsGenerator, CutsOffACorner) {
    const struct {
        // The rectangles merely hold numbers: a vertical rule takes Left, Top and Bottom, a
        // horizontal one Left, Top and Right. The zero in the remaining field is not read.
        CSRect Vertical;
        CSRect Horizontal;
        // The corner comes first, then the rest. A corner that lies before a rule ends right at
        // it, at 400 or 600, and one that lies behind it begins 3 pixels later, at 403 or 603.
        const char* Split;
    } cases[] = {
        {{600, 100, 0, 404}, {100, 400, 604, 0}, "corner 0 0 600 400 0 0 1000 1000"},
        {{400, 100, 0, 404}, {400, 400, 900, 0}, "corner 403 0 1000 400 0 0 1000 1000"},
        {{600, 600, 0, 900}, {100, 600, 604, 0}, "corner 0 603 600 1000 0 0 1000 1000"},
        {{400, 600, 0, 900}, {400, 600, 900, 0}, "corner 403 603 1000 1000 0 0 1000 1000"},
    };
    for (const auto& test : cases) {
        Support::CPageMaker page(1000, 1000);
        page.AddVertRule(test.Vertical.Left, test.Vertical.Top, test.Vertical.Bottom);
        // Puts the text into the corner that the rules enclose: left of a rule at 600 but right of
        // one at 400, and above the horizontal rule when the vertical one starts at 100, otherwise
        // below it.
        page.AddLine(test.Vertical.Left == 600 ? 200 : 600, test.Vertical.Top == 100 ? 250 : 800, u"In the corner");
        page.AddHorzRule(test.Horizontal.Left, test.Horizontal.Top, test.Horizontal.Right);
        EXPECT_EQ(generate(Support::CAreaMaker(page)), CSplits{test.Split}) << &test - cases;

        // Not through a text line.
        Support::CAreaMaker maker(page);
        // The added line reaches 50 pixels to either side of the vertical rule over its full
        // height, so a cut along the rule would go through it.
        maker.AddLine({test.Vertical.Left - 50, test.Vertical.Top, test.Vertical.Left + 50, test.Vertical.Bottom});
        EXPECT_EQ(generate(maker), CSplits()) << &test - cases;
    }
}

// A table that reaches out of its box says nothing of what stands beside the box.
TEST(PageSplit, ABoxComesAfterWhatStandsAboveItOrToItsLeft) {
    // The order must follow Box, not BoxWithTable. In the second case the table reaches down to
    // 400, past the start of the rest at 310, yet the box comes first because it ends at 300
    // itself.
    const struct {
        Kst::CRect Box;
        Kst::CRect BoxWithTable;
        Kst::CRect Rest;
        bool IsBoxFirst;
    } cases[] = {
        {{200, 0, 700, 300}, {200, 0, 700, 300}, {0, 310, 1000, 1000}, true},
        {{200, 0, 700, 300}, {200, 0, 700, 400}, {0, 310, 1000, 1000}, true},
        {{200, 310, 700, 1000}, {200, 310, 700, 1000}, {0, 0, 1000, 300}, false},
        {{310, 0, 1000, 300}, {310, 0, 1000, 300}, {0, 0, 300, 300}, false},
    };
    for (const auto& test : cases) {
        Support::CAreaMaker maker;
        // The box is handed over as the first part and the rest as the second, so a false
        // IsBoxFirst means that the reading order has to swap them.
        const CPageSplitByBoxCutting split(maker.AddBox(CSRect(test.Box)), 1000,
            {Kst::CPtr<const Image::IRegion>(CreateRegion(test.BoxWithTable)),
                Kst::CPtr<const Image::IRegion>(CreateRegion(test.Rest))});
        Kst::CArray<Kst::CPtr<const Image::IRegion>> parts;
        GetPartsInReadingOrder(split, maker.Area, parts);
        EXPECT_EQ(parts[test.IsBoxFirst ? 0 : 1]->GetBoundingRect(), test.BoxWithTable) << &test - cases;
    }
}

}
