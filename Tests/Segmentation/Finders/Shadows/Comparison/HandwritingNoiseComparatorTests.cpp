/*
 * Checks how handwriting that only the second hypothesis keeps is rated as noise. CHandwriting
 * registers one word as handwritten text with fixed qualities, and the tests lay a chart, a
 * texture or a text line over it or change its size. The eighth value combines the other seven as
 * a product of fractions of 1024.
 */
#include "Finders/Marks/HandwrittenText.h"
#include "Segmentation/Finders/Shadows/Comparison/ShadowPair.h"
#include "Segmentation/Finders/Shadows/Comparison/TestChart.h"

using namespace Folian;

namespace {

// Handwriting that only the second hypothesis keeps.
class CHandwriting : public Support::CShadowPair {
public:
    explicit CHandwriting(const CSRect& rect) : CShadowPair({500, 0, 1000, 1400}, {0, 0, 1000, 1400}), rect(rect) {
        CWordFragment* const word = AddWord(rect, 0);
        word->SetRasterInfo(new CRasterObjectInfo);
        ContextObjects.HandwrittenTexts.Append(new CHandwrittenText(*word, true));
        // These two come back as the first two values. Their product, 700 * 900 / 1024, gives the
        // 615 of the undisturbed case.
        ContextObjects.HandwrittenTexts.GetFirst()->PictureQuality = 700;
        ContextObjects.HandwrittenTexts.GetFirst()->TextQuality = 900;
    }

    std::array<int, 8> GetQualities() const {
        return GetQualitiesPerUnit(CompareByRemovedHWTextNoise, static_cast<double>(rect.Area()) / (72 * 72));
    }

private:
    const CSRect rect;
};

using CQualities = std::array<int, 8>;

}

TEST(HandwritingNoiseComparator, LooksAtWhatElseHandwritingMayBe) {
    const CSRect rect(0, 100, 100, 140);
    // The handwriting covers 4000 pixels. A chart of 8100 halves its value, one of 8000 does not.
    // The texture covers a quarter of it and takes a quarter, leaving 768. The short line lies
    // half inside, so it takes half of its own quality: 512 at 1024 and 409 at 819, but nothing at
    // 818. A long line has to cover 38 of the 40 rows; 37 are too few.
    const struct {
        CSRect Chart;
        CSRect Texture;
        CSRect Line;
        int LineQuality;
        CQualities Qualities;
    } cases[] = {
        {{}, {}, {}, 0, {700, 900, 1024, 1024, 1024, 1024, 1024, 615}},
        {{0, 100, 100, 181}, {}, {}, 0, {700, 900, 512, 1024, 1024, 1024, 1024, 307}},
        {{0, 100, 100, 180}, {}, {}, 0, {700, 900, 1024, 1024, 1024, 1024, 1024, 615}}, // not more than twice as large
        {{}, {50, 120, 300, 300}, {}, 0, {700, 900, 1024, 768, 1024, 1024, 1024, 461}},
        {{}, {}, {50, 110, 150, 130}, 1024, {700, 900, 1024, 1024, 512, 1024, 1024, 307}},
        {{}, {}, {50, 110, 150, 130}, 819, {700, 900, 1024, 1024, 615, 1024, 1024, 369}},
        {{}, {}, {50, 110, 150, 130}, 818, {700, 900, 1024, 1024, 1024, 1024, 1024, 615}},
        {{}, {}, {0, 101, 700, 139}, 800, {700, 900, 1024, 1024, 1024, 147, 1024, 88}},
        {{}, {}, {0, 101, 520, 139}, 800, {700, 900, 1024, 1024, 1024, 671, 1024, 402}}, // 13 times as long as high
        {{}, {}, {0, 102, 700, 139}, 800, {700, 900, 1024, 1024, 1024, 1024, 1024, 615}},
        {{}, {}, {0, 101, 400, 139}, 800, {700, 900, 1024, 1024, 1024, 1024, 1024, 615}}, // too short
    };
    for (const auto& [chart, texture, line, lineQuality, qualities] : cases) {
        CHandwriting handwriting(rect);
        if (!chart.IsEmpty())
            handwriting.ContextObjects.Charts.Add(new Support::CTestChart(chart, CT_Flow, 614));
        if (!texture.IsEmpty())
            handwriting.AddTextureArea(texture);
        if (!line.IsEmpty())
            handwriting.AddLine(line, lineQuality);
        EXPECT_EQ(handwriting.GetQualities(), qualities) << chart.Bottom << " " << texture.Left << " " << line.Top;
    }
}

// The seventh value is full at 250 x 350 pixels. One and a half times the width or the height
// halves it, and twice the width brings it to 0. The widest case ends at 500, where the first
// document begins, so it is still wholly outside.
TEST(HandwritingNoiseComparator, WantsHandwritingToBeSmall) {
    EXPECT_EQ(CHandwriting({0, 100, 250, 450}).GetQualities()[6], 1024);
    EXPECT_EQ(CHandwriting({0, 100, 375, 450}).GetQualities()[6], 512);
    EXPECT_EQ(CHandwriting({0, 100, 250, 625}).GetQualities()[6], 512);
    EXPECT_EQ(CHandwriting({0, 100, 500, 450}).GetQualities()[6], 0);
}
