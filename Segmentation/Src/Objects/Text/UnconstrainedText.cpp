/*
 * Turns a block of text lines into a page object of its own and estimates its number of lines and
 * the gap between them from the rows that its text covers. The shape is the rectangle alone until
 * a region is copied from the block or a handwritten mark is added; GetObjectRegion hides this
 * difference. Adding marks and converting coordinates keep rectangle and region in step.
 */
#include "Objects/Text/UnconstrainedText.h"
#include "Objects/Marks/HandwrittenMarkDocumentModelObject.h"
#include "Objects/Text/AdditionalTextBlock.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <LineFragment.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <Region.h>
#include <RegionTools.h>
#include <Rounding.h>

namespace Folian {

namespace {

// At 300 dots per inch this is about 6 pixels.
const Kst::rational GrowthMargin(3, 2); // points

// Rows (columns of vertical text) of the block, and how many of them hold something of its lines.
struct CCoverage {
    int Extent;
    int Covered;
};

// Marks only where each rectangle starts and ends; the running sum then tells how many lie over
// each row. Overlapping lines and words therefore cover a row just once, and the rows left at 0
// are the gaps.
CCoverage measureCoverage(const CAdditionalTextBlock& block) {
    const bool isVertical = block.IsVertical();
    const int start = isVertical ? block.GetLeft() : block.GetTop();
    const int extent = (isVertical ? block.GetRight() : block.GetBottom()) - start + 1;
    Kst::CArray<int> counts;
    counts.SetSize(extent);
    const auto cover = [&](const CSRect& rect) { // what sticks out of the block does not count
        counts[std::clamp((isVertical ? rect.Left : rect.Top) - start, 0, extent - 1)]++;
        counts[std::clamp((isVertical ? rect.Right : rect.Bottom) - start, 0, extent - 1)]--;
    };
    for (const Kst::CPtr<CLineFragment>& line : block.GetLines()) {
        cover(line->GetRect());
        for (const Kst::CPtr<CWordFragment>& word : line->GetWordFragments())
            cover(word->GetRect());
    }
    AccumulateInPlace(counts.GetPtr(), 0, extent);
    return {extent, extent - static_cast<int>(std::ranges::count(counts, 0))};
}

}

CUnconstrainedText::CUnconstrainedText(
    const CAdditionalTextBlock& block, bool modeFlag, Scrivo::IPageObjects* pageObjects)
    : CDocumentModelObject(MOT_UnconstrainedText, pageObjects),
      margin(ConvertPointsToPixels(GrowthMargin, pageObjects->GetExtractedObjects()->GetResolution())),
      lineHeight(block.GetMedianLineHeight()),
      isInverted(block.IsInverted()),
      hasModeFlag(modeFlag),
      isFromTextExtraction(block.IsFromTextExtraction()),
      optionalAttribute(block.GetOptionalAttribute()),
      isVertical(block.IsVertical()) {
    // The height is a divisor below.
    Kst::Check(lineHeight > 0);
    SetRect(block.GetRect());
    // A copy, because AddObject and ConvertCoordinates change the region in place and the block
    // must not change with it.
    if (block.HasOwnRegion())
        region = block.GetRegion()->Copy();

    const CCoverage coverage = measureCoverage(block);
    // With 60 of 100 rows covered and a line height of 20 this gives 3 lines, and the 40 free rows
    // shared by 2 gaps give a gap of 20. Overlapping lines leave no free rows, hence the minimum
    // of 1.
    linesCount = DivideRounded(coverage.Covered, lineHeight);
    if (linesCount >= 2)
        lineGap = std::max(1, DivideRounded(coverage.Extent - coverage.Covered, linesCount - 1));
    // Text from extraction must come as a single line.
    Kst::Check(!isFromTextExtraction || linesCount == 1);
}

CUnconstrainedText::~CUnconstrainedText() = default;

Kst::CPtr<CUnconstrainedText> CUnconstrainedText::CreateFromAdditionalTextBlock(
    const CAdditionalTextBlock& block, bool modeFlag, Scrivo::IPageObjects* pageObjects) {
    return new CUnconstrainedText(block, modeFlag, pageObjects);
}

Image::IRegion* CUnconstrainedText::GetOwnRegion() const {
    return region.Ptr();
}

void CUnconstrainedText::AddObject(CHandwrittenMarkDocumentModelObject* mark) {
    Kst::Check(mark != nullptr);
    addedObjects.Add(mark);
    // Gives the text a region of its own if it had only a rectangle; this must happen before the
    // rectangle grows to the united bounds.
    region = GetObjectRegion(*this);
    region->Unite(*mark->GetRegion());
    SetRect(CSRect(region->GetBoundingRect()));
}

// Goes through image coordinates, which both pages share: out of the source first, then into the
// target. Only the rectangle and the region are converted, not the line measures or the added
// marks.
void CUnconstrainedText::ConvertCoordinates(const Scrivo::IPageObjects& source, const Scrivo::IPageObjects& target) {
    Kst::CRect rect = GetRect();
    source.ConvertRectToImagePrepare(rect);
    source.ConvertRectToImage(rect);
    target.ConvertRectFromImage(rect);
    target.ConvertRectFromImageFinish(rect);
    SetRect(CSRect(rect));
    if (region == nullptr)
        return;
    source.ConvertRegionToImagePrepare(*region);
    source.ConvertRegionToImage(*region);
    target.ConvertRegionFromImage(*region);
    target.ConvertRegionFromImageFinish(*region);
}

// An own region is shared with the caller, so changing the result changes the text; one made from
// the rectangle is independent.
Kst::CPtr<Image::IRegion> GetObjectRegion(const CUnconstrainedText& text) {
    return text.GetOwnRegion() != nullptr ? Kst::CPtr<Image::IRegion>(text.GetOwnRegion())
                                          : CreateRegion(text.GetRect());
}

}
