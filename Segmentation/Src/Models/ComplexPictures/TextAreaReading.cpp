/*
 * Runs layout models on the areas beside pictures and stores the instance and its blocks in
 * page.TextAreas. ReadTextAreas works on areas that already have a context: readArea fetches an
 * instance, takeBlocks rates its blocks, and areas left without blocks are deleted. The rectangles
 * of rejected blocks go back to the caller. ReadTextBesideSinglePicture instead builds one new
 * area around the only picture and keeps its blocks unrated.
 */
#include "Models/ComplexPictures/TextAreaReading.h"

#include "Finders/PageCuts/RxycPage.h"
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundTableBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Models/Framework/LayoutDocumentModelGenerator.h"
#include "Models/Wrappers/InvertedLayoutDocumentModelGenerator.h"
#include <algorithm>
#include <RectTools.h>

namespace Folian {

namespace {

const CQuality MinInstanceQuality = 384;
const CQuality MinBlockQuality = 341;
const CQuality ChartQuality = 512;
constexpr int CellsOfGoodTable = 6;
constexpr int UsualLineHeight = 8; // points

Kst::CPtr<CDocumentModelInstance> readArea(
    CDocumentModelGenerator& generator, const CDocumentModelContext& context, CQuality minQuality) {
    generator.EnsurePrepared(context);
    // The raw quality is tested separately, and weaker instances are passed over until one is good
    // enough or the generator has no more.
    while (const Kst::CPtr<CDocumentModelInstance> instance = generator.GetNextInstance(minQuality)) {
        if (instance->GetRawQuality() >= minQuality)
            return instance;
    }
    return nullptr;
}

// Rates how surely the block is text. Short lines are less sure to be. The longer a line, the more it counts.
CQuality rateTextBlock(const CComplexPicturesPage& page, const CFoundTextBlock& block, int lineHeight) {
    const CLineFragments& lines = block.GetInverted() == 1 ? *page.InvertedLines : *page.Lines;
    Kst::CArray<CQualityPerPiece> pieces;
    for (const CLineFragment* line : FindObjects(lines, block.GetRect())) {
        const int width = line->GetRect().Width();
        const int height = line->GetRect().Height();
        // The search goes by rectangle, so lines in a notch of a block that is no rectangle must
        // be sorted out here.
        if (!block.GetRegion()->IntersectsRect(line->GetRect()))
            continue;
        // A line counts as fully long from three times its height. At height 20 and width 30 it
        // gets 29/59, about a half. The divisor cannot be zero, since 3 * height exceeds a width
        // of at least 2.
        const CQuality lengthQuality = width < 2 ? CQuality(CQuality::WorstQuality)
            : 3 * height > width                 ? CQuality(width - 1, 3 * height - 1)
                                                 : CQuality(CQuality::BestQuality);
        const CQuality textQuality = line->GetTextQuality();
        const CQuality quality =
            (textQuality | lengthQuality) * (line->GetWordFragmentsPositionQuality() * textQuality);
        pieces.Add({quality, lineHeight == -1 ? 1 : std::clamp(4 * width / std::max(lineHeight, 1), 1, 32)});
    }
    return CQuality::CombineQualities(pieces);
}

CQuality rateBlock(const CComplexPicturesPage& page, const CFoundBlock& block, int lineHeight) {
    switch (block.GetType()) {
    case FBT_Text:
        return rateTextBlock(page, Kst::ClassCast<const CFoundTextBlock>(&block), lineHeight);
    case FBT_Table:
        return CQuality(std::min(Kst::ClassCast<const CFoundTableBlock>(&block).GetCells().Size(), CellsOfGoodTable),
            CellsOfGoodTable);
    case FBT_Chart:
        return ChartQuality;
    default:
        return CQuality::WorstQuality; // not text
    }
}

// Whether a quarter of the block lies on a picture, or as much as would be many letters.
bool isOverPicture(const CComplexPicturesPage& page, const CFoundBlock& block, int lineHeight) {
    const Image::IRegion& region = *block.GetRegion();
    // At line height 20 the second limit is 51200 pixels: a block of 100000 needs an overlap of
    // 25000, one of 400000 needs 51200 rather than 100000.
    const long long minOverlap = std::min<long long>(region.GetArea() / 4, 128LL * lineHeight * lineHeight);
    return std::ranges::any_of(page.Pictures, [&](const CPictureRegion& picture) {
        if (!DoRectsOverlap(picture.Rect, block.GetRect()) ||
            picture.Region->GetPixelCountInRect(block.GetRect()) < minOverlap)
            return false;
        // The picture's pixels were counted in the block's rectangle, which settles it for a
        // rectangular block. Other shapes may leave that part free, so the costlier common area is
        // taken only when neither of the two is a rectangle.
        return region.IsRectangular() ||
            (region.GetPixelCountInRect(picture.Rect) >= minOverlap &&
                (picture.IsRectangular || region.GetCommonArea(*picture.Region) > minOverlap));
    });
}

bool canBeText(const CFoundBlock& block) {
    return block.GetType() == FBT_Text || block.GetType() == FBT_Table || block.GetType() == FBT_Chart;
}

// Gives the area its good blocks. The rejected ones come from the last to the first, weak text before all that is no
// text.
void takeBlocks(const CComplexPicturesPage& page, CTextArea& area, Kst::CArray<CSRect>& rejectedRects) {
    const int lineHeight = area.Instance->GetKernelHeight();
    Kst::CArray<Kst::CPtr<CFoundBlock>> blocks;
    area.Instance->GetFoundLayout().GetLeafBlocksForChange(blocks);
    Kst::CArray<CSRect> otherRects;
    Kst::CArray<CSRect> weakTextRects;
    for (const Kst::CPtr<CFoundBlock>& block : blocks) {
        // An unknown height of -1 goes to the rating as it is, but the overlap limit is built on
        // its square and needs a real size.
        if (rateBlock(page, *block, lineHeight) >= MinBlockQuality)
            area.Blocks.Add(
                {block, isOverPicture(page, *block, lineHeight == -1 ? page.ToPixels(UsualLineHeight) : lineHeight)});
        else
            (canBeText(*block) ? weakTextRects : otherRects).Add(block->GetRect());
    }
    for (Kst::CArray<CSRect>* rects : {&weakTextRects, &otherRects}) {
        std::reverse(rects->begin(), rects->end());
        rejectedRects.Append(*rects);
    }
}

}

Kst::CArray<CSRect> ReadTextAreas(CRxycPage& rxycPage, CComplexPicturesPage& page) {
    Kst::CArray<CSRect> rejectedRects;
    // Runs backward so that DeleteAt does not shift areas still to be read. The rejected
    // rectangles therefore start with those of the last area.
    for (int i = page.TextAreas.Size() - 1; i >= 0; i--) {
        CTextArea& area = page.TextAreas[i];
        const Kst::CPtr<COrDocumentModelGenerator> generator =
            MakeLayoutGenerator(area.Context.IsModelRequested(DM_InvertedModel), &rxycPage);
        area.Instance = readArea(*generator, area.Context, MinInstanceQuality);
        if (area.Instance != nullptr)
            takeBlocks(page, area, rejectedRects);
        // Covers both an area without an instance and one whose blocks were all rejected; in the
        // second case their rectangles are already in the answer.
        if (area.Blocks.IsEmpty())
            page.TextAreas.DeleteAt(i);
    }
    return rejectedRects;
}

void ReadTextBesideSinglePicture(CComplexPicturesPage& page) {
    // Exactly one picture is required, as JoinToSinglePicture leaves it when it answers true.
    Kst::Check(page.Pictures.Size() == 1);
    const Kst::CPtr<Image::IRegion> region = page.Area.Copy();
    region->SubtractRegion(*page.Pictures.First().Region);
    if (page.Pictures.First().Rect == page.AreaRect || region->IsEmpty())
        return;
    CTextArea area;
    area.Context = page.Context;
    area.Context.SetAnalysedArea(region.Ptr());
    area.Context.SetRequestedModels(TextAreaModels);
    const Kst::CPtr<CLayoutDocumentModelGenerator> generator =
        new CLayoutDocumentModelGenerator(page.Context.GetRxycPage());
    area.Instance = readArea(*generator, area.Context, CQuality::WorstQuality);
    if (area.Instance == nullptr)
        return;
    Kst::CArray<Kst::CPtr<CFoundBlock>> blocks;
    area.Instance->GetFoundLayout().GetLeafBlocksForChange(blocks);
    // No block is marked as lying over a picture, because the picture was subtracted from the
    // analysed area.
    for (const Kst::CPtr<CFoundBlock>& block : blocks)
        area.Blocks.Add({block, false});
    page.TextAreas.Add(area);
}

}
