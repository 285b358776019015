/*
 * Checks how small marks are classified and rated by their place relative to the band of a text
 * line, and how rules under a line are told from text. makeWord() builds fragments with the raster
 * counts of solid rectangles, so a test states only geometry. Most cases use a band from 100 to
 * 130. turn() swaps the axes to repeat cases for vertical text.
 */
#include <PunctuationLinePositioner.h>

#include <gtest/gtest.h>
#include <WordFragment.h>

#include <vector>

using namespace Folian;

namespace {

// A word of filled rectangles.
Kst::CPtr<CWordFragment> makeWord(const std::vector<CSRect>& parts, int holes = 0) {
    const Kst::CPtr<CWordFragment> word(new CWordFragment);
    const Kst::CPtr<CRasterObjectInfo> info(new CRasterObjectInfo);
    CSRect rect;
    for (const CSRect& part : parts) {
        const Kst::CPtr<CRasterComponent> component(new CRasterComponent(part));
        // The counts are those of a solid rectangle: all its pixels are black, and each row and
        // each column holds one run. For a part of 5 by 5 this gives 25 pixels, 5 row runs and 5
        // column runs.
        component->BlackPixels = static_cast<int>(part.Area());
        component->RowRuns = part.Height();
        component->ColumnRuns = part.Width();
        component->Holes = holes;
        info->AddComponent(component.Ptr());
        rect.UnionRect(part);
    }
    word->SetRect(rect);
    word->SetRasterInfo(info.Ptr());
    // The first quality is the worst one and the second is 800. The expected values of 400 further
    // down are half of this 800.
    word->SetQuality(CQuality::WorstQuality);
    word->SetSecondQuality(800);
    return word;
}

CSRect turn(const CSRect& rect) {
    return CSRect(rect.Top, rect.Left, rect.Bottom, rect.Right);
}

// Its lower edge of 130 is that of the band used by the tests, so it sits like a period on the
// line.
const CSRect dot(0, 125, 5, 130);

}

TEST(PunctuationLinePositioner, RecognizesMarksOfBothDirections) {
    using K = TPunctuationMarkKind;
    using P = TPunctuationPosition;
    const struct {
        const char* Name;
        std::vector<CSRect> Parts;
        K Kind;
        P Position;
        int Quality;
    } cases[] = {
        {"period", {dot}, K::Dot, P::End, 1024},
        {"comma", {{0, 125, 4, 135}}, K::LowStroke, P::End, 1024},
        {"apostrophe", {{0, 92, 4, 102}}, K::HighStroke, P::Start, 1024},
        {"quote", {{0, 92, 4, 102}, {5, 92, 9, 102}}, K::Quote, P::Start, 1024},
        {"low quote", {{0, 125, 4, 135}, {5, 125, 9, 135}}, K::Quote, P::End, 1024},
        {"hyphen", {{0, 114, 12, 117}}, K::Dash, P::Middle, 1024},
        {"short hyphen", {{0, 114, 6, 117}}, K::Dash, P::Middle, 614}, // (6 + 3) / (12 + 3)
        {"dot above the middle, equally good at two places", {{0, 110, 5, 115}}, K::Dot, P::Start, 1024},
        {"high dot", {{0, 93, 5, 98}}, K::Dot, P::Start, 955}, // its lower edge is a little too high
        {"letter", {{0, 105, 12, 125}}, K::Other, P::Middle, 400}, // half its own quality
        {"accent too high", {{0, 54, 5, 56}}, K::Other, P::Outside, 0},
        {"too low", {{0, 139, 5, 144}}, K::Other, P::Outside, 0},
    };
    for (const auto& c : cases) {
        // Each case runs a second time with swapped axes and must give the same kind, position and
        // quality. The band then limits x instead of y.
        for (const bool isVertical : {false, true}) {
            std::vector<CSRect> parts;
            for (const CSRect& part : c.Parts)
                parts.push_back(isVertical ? turn(part) : part);
            const CPunctuationLinePosition position =
                EstimatePunctuationLinePosition(100, 130, *makeWord(parts), isVertical, false);
            EXPECT_EQ(position.Kind, c.Kind) << c.Name << isVertical;
            EXPECT_EQ(position.Position, c.Position) << c.Name << isVertical;
            EXPECT_EQ(position.Quality.GetValue(), c.Quality) << c.Name << isVertical;
        }
    }
    // Two equal dots, one above the other, both inside the band.
    const Kst::CPtr<CWordFragment> colon = makeWord({{0, 105, 5, 110}, {0, 120, 5, 125}});
    const CPunctuationLinePosition position = EstimatePunctuationLinePosition(100, 130, *colon, false, false);
    EXPECT_EQ(position.Kind, K::Colon);
    EXPECT_EQ(position.Quality, CQuality::BestQuality);
}

TEST(PunctuationLinePositioner, CjkMarksLieCloseToTheBand) {
    // The table above accepts this same apostrophe at the start of the line. With the last
    // argument set, its top at 92, 8 above the band, is too far away, while a top at 97, only 3
    // above, still passes.
    const Kst::CPtr<CWordFragment> apostrophe = makeWord({{0, 92, 4, 102}});
    EXPECT_EQ(
        EstimatePunctuationLinePosition(100, 130, *apostrophe, false, true).Position, TPunctuationPosition::Outside);
    const Kst::CPtr<CWordFragment> closeOne = makeWord({{0, 97, 4, 107}});
    EXPECT_EQ(EstimatePunctuationLinePosition(100, 130, *closeOne, false, true).Position, TPunctuationPosition::Start);
}

TEST(PunctuationLinePositioner, KernelsRateMarksOfTextLayers) {
    const Kst::CPtr<CWordFragment> word = makeWord({{0, 90, 40, 130}});
    // An arbitrary value that shows whether a refused call leaves the output alone.
    CQuality quality = 7;
    // Refused, because the word has no kernel lines yet.
    EXPECT_FALSE(EstimateWordPositionByKernel(100, 130, *word, quality));
    word->SetKernelLines(120, 140);
    // A band without height is refused as well.
    EXPECT_FALSE(EstimateWordPositionByKernel(130, 130, *word, quality));
    EXPECT_EQ(quality, 7);
    // The kernel from 120 to 140 shares 10 of its 20 rows with the band, hence half the quality.
    EXPECT_TRUE(EstimateWordPositionByKernel(100, 130, *word, quality));
    EXPECT_EQ(quality, 400); // half the word's kernel, 800
    // The band misses the kernel entirely. That still counts as an estimate, so the call succeeds
    // and gives the worst quality.
    EXPECT_TRUE(EstimateWordPositionByKernel(50, 60, *word, quality));
    EXPECT_EQ(quality, CQuality::WorstQuality);
}

TEST(PunctuationLinePositioner, ShapesNeedRasterInformation) {
    // Made from a rectangle alone, so it has no raster information and is neither dot nor colon,
    // though the same rectangle passes as a dot once makeWord() adds the counts.
    const CWordFragment plain(dot);
    EXPECT_FALSE(IsDotFragment(plain));
    EXPECT_FALSE(IsColonShape(plain));
    EXPECT_TRUE(IsDotFragment(*makeWord({dot})));
    // The shapes go from square to long. Nearly square ones such as 6 by 5 are dots and wide ones
    // such as 9 by 6 are dashes, never both. The upright 5 by 40 is neither, and so is 1 by 2,
    // although 2 by 2 is already a dot.
    const struct {
        CSRect Rect;
        bool IsDot;
        bool IsDash;
    } cases[] = {
        {{0, 0, 5, 5}, true, false},
        {{0, 0, 6, 5}, true, false},
        {{0, 0, 9, 6}, false, true},
        {{0, 0, 1, 2}, false, false},
        {{0, 0, 2, 2}, true, false},
        {{0, 0, 40, 5}, false, true},
        {{0, 0, 5, 40}, false, false},
    };
    for (const auto& c : cases) {
        const Kst::CPtr<CWordFragment> word = makeWord({c.Rect});
        EXPECT_EQ(IsDotShape(c.Rect, *word->GetRasterInfo()), c.IsDot) << c.Rect.Right << " " << c.Rect.Bottom;
        EXPECT_EQ(IsDashShape(c.Rect, *word->GetRasterInfo()), c.IsDash) << c.Rect.Right << " " << c.Rect.Bottom;
    }
}

TEST(PunctuationLinePositioner, FindsRulesUnderLines) {
    const CSRect line(0, 100, 200, 130);
    const CSRect above(0, 100, 30, 130);
    const CSRect below(110, 140, 130, 160);
    const CSRect rule(20, 133, 120, 135);
    Kst::CPtr<CWordFragment> textRule = makeWord({rule});
    // Differs from the accepted rule only in this quality: a fragment that was read this well as
    // text is not taken for an underline.
    textRule->SetQuality(500);
    // Starting from an accepted rule, the other cases change the words around it or the candidate
    // itself, and each must bring the quality down to 0. The value 767 fits two factors: 1024 * (1
    // - 3/30) is cut to 921, 1024 * (1 - 5/30) to 853, and 921 * 853 / 1024 gives 767.
    const struct {
        const char* Name;
        Kst::CPtr<CWordFragment> Candidate;
        std::vector<CSRect> Words;
        int Quality;
    } cases[] = {
        {"rule", makeWord({rule}), {above, below}, 767}, // gaps of 3 and 5 to a height of 30
        {"nothing below", makeWord({rule}), {above}, 0},
        {"covered", makeWord({rule}), {above, below, line}, 0},
        {"text", textRule, {above, below}, 0},
        {"with a hole", makeWord({rule}, 1), {above, below}, 0},
        {"beside the line", makeWord({{120, 133, 220, 135}}), {above, below}, 0},
        {"inside the line", makeWord({{20, 129, 120, 131}}), {above, below}, 0},
        {"short", makeWord({{20, 133, 26, 136}}), {above, below}, 0},
        {"without height", makeWord({{20, 133, 120, 133}}), {above, below}, 0},
    };
    for (const auto& c : cases) {
        Kst::CArray<Kst::CPtr<CWordFragment>> words;
        for (const CSRect& word : c.Words)
            words.Add(makeWord({word}));
        EXPECT_EQ(CalculateUnderlineQuality(*c.Candidate, words, line).GetValue(), c.Quality) << c.Name;
    }

    const Kst::CPtr<CWordFragment> vertical = makeWord({turn(rule)});
    // The direction is taken from the word here, as the call has no argument for it. With
    // everything turned, the result must equal that of the horizontal rule.
    vertical->SetVertical(true);
    EXPECT_EQ(
        CalculateUnderlineQuality(*vertical, {makeWord({turn(above)}), makeWord({turn(below)})}, turn(line)), 767);
}
