/*
 * Checks which rows of a page are found as kernels of text lines. One test gives word rectangles
 * without pixels, so the widths of the words have to decide; the other draws a page and compares
 * the results with and without a text layer. The seeds are plain pointers, so the words or the
 * page that own them have to outlive the extraction.
 */
#include "Finders/Lines/Extraction/LineKernelsExtractor.h"
#include "Segmentation/Objects/Text/LineMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <RegionTools.h>
#include <RleImages.h>
#include <vector>

using namespace Folian;

namespace {

// Words of a text layer without pixels, on an empty page of 200 x 200 pixels.
struct CLayerWords : Support::CLineMaker {
    std::vector<Kst::CPtr<CWordFragment>> Words;
    Kst::CArray<CWordFragment*> Seeds;

    explicit CLayerWords(const std::vector<CSRect>& rects) {
        for (const CSRect& rect : rects) {
            Words.push_back(MakeWord(rect));
            Words.back()->SetXObjectInfo(new CXObjectInfo);
            Seeds.Add(Words.back().Ptr());
        }
    }

    CLineKernelsExtractor MakeExtractor() const {
        return {*Page->GetExtractedObjects()->GetImage(), false, *CreateRegion({0, 0, 200, 200}), Seeds, *PageInfo};
    }
};

std::vector<CLineKernel> extractKernels(const Kst::CPtr<Scrivo::IPageObjects>& page) {
    Kst::CArray<CWordFragment*> seeds;
    for (CWordFragment* word : page->GetExtractedObjects()->GetWordFragments())
        seeds.Add(word);
    CLineKernels kernels;
    CLineKernelsExtractor(*page->GetExtractedObjects()->GetImage(), page->IsSourceImageSynthetic(),
        *CreateRegion(page->GetImageRect()), seeds, *page->GetPageInfo())
        .ExtractKernels(kernels);
    return {kernels.begin(), kernels.end()};
}

}

TEST(LineKernelsExtractor, TrustsTextLayerWithoutPixels) {
    // What counts is the width of the words in a row against that in the fullest rows. Between two
    // lines, 9 pixels against 109 do not join them, but 30 against 130 do. In the last case 15
    // against 115 do not extend the kernel beyond [20, 40).
    const struct {
        std::vector<CSRect> Words;
        std::vector<CLineKernel> Kernels;
    } cases[] = {
        {{}, {}},
        {{{0, 60, 100, 80}, {0, 20, 100, 40}, {110, 22, 150, 40}}, {{20, 40}, {60, 80}}},
        // A narrow word over both lines does not join them, a wide one does.
        {{{0, 20, 100, 40}, {0, 50, 100, 70}, {120, 20, 129, 70}}, {{20, 40}, {50, 70}}},
        {{{0, 20, 100, 40}, {0, 50, 100, 70}, {120, 20, 150, 70}}, {{20, 70}}},
        // Rows with less than a fifth of the width are no kernel.
        {{{0, 20, 100, 40}, {120, 10, 135, 60}}, {{20, 40}}},
    };
    for (const auto& test : cases) {
        const CLayerWords words(test.Words);
        // The kernel put in beforehand must be gone afterwards: ExtractKernels replaces the
        // content and does not append to it.
        CLineKernels kernels = {{1, 2}};
        words.MakeExtractor().ExtractKernels(kernels);
        EXPECT_EQ(std::vector<CLineKernel>(kernels.begin(), kernels.end()), test.Kernels);
        CLineKernel kernel;
        // Succeeds for exactly one kernel, so it has to fail both without words and with two
        // separate lines.
        ASSERT_EQ(words.MakeExtractor().ExtractSingleKernel(kernel), test.Kernels.size() == 1);
        if (test.Kernels.size() == 1) {
            EXPECT_EQ(kernel, test.Kernels.front());
        }
    }
}

TEST(LineKernelsExtractor, FindsTinyTextWithTextLayer) {
    // At 300 dpi the second line is lower than two points and has no neighbour.
    Support::CPageMaker maker;
    maker.AddLine(100, 200, u"ordinary words in a line");
    maker.TextSize = 7;
    maker.AddLine(100, 600, u"tiny words in a line");
    for (const bool hasTextLayer : {false, true}) {
        maker.Options.HasTextLayer = hasTextLayer;
        const std::vector<CLineKernel> kernels = extractKernels(maker.Build());
        // Without the text layer only the line at 200 is found. Front and back are then the same
        // kernel, so both are compared with 200.
        ASSERT_EQ(kernels.size(), hasTextLayer ? 2U : 1U);
        EXPECT_NEAR(kernels.front().Base, 200, 2);
        EXPECT_NEAR(kernels.back().Base, hasTextLayer ? 600 : 200, 2);
    }
}
