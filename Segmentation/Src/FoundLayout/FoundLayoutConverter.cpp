/*
 * Carries a found layout from one page to another by way of image coordinates. The tree is
 * flattened to its leaf blocks; their regions are converted, then formed anew or cut to the wanted
 * area, and turned into new blocks below a fresh root. Except for tables, which have a converter
 * of their own, a region may fall into several pieces, each of which becomes a block. One block
 * that cannot be converted makes the whole conversion fail.
 */
#include "FoundLayout/FoundLayoutConverter.h"
#include "FoundLayout/FoundChartBlock.h"
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundMarkBlocks.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "FoundLayout/FoundTableBlockConverter.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Objects/RegionFormer.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <RegionTools.h>
#include <TextOrientation.h>

namespace Folian {

namespace {

using CRegions = Kst::CArray<Kst::CPtr<Image::IRegion>>;

CRegions divideRegion(const Image::IRegion& region) {
    CRegions parts;
    region.GetComponents(parts, false);
    return parts;
}

// Makes the region of few rows, or of few columns.
Kst::CPtr<Image::IRegion> simplifyByRows(const Image::IRegion& region) {
    const Kst::CPtr<Image::IRegion> result = region.Copy();
    SimplifyRegion(*result);
    return result;
}

Kst::CPtr<Image::IRegion> simplifyByColumns(const Image::IRegion& region) {
    // Transposing turns columns into rows, so the same simplification works on them. The second
    // transposition brings the result back to the page.
    const Kst::CPtr<Image::IRegion> result = region.Copy();
    result->Transpose();
    SimplifyRegion(*result);
    result->Transpose();
    return result;
}

Kst::CPtr<Image::IRegion> simplifyInBestDirection(const Image::IRegion& region) {
    const Kst::CPtr<Image::IRegion> byRows = simplifyByRows(region);
    const Kst::CPtr<Image::IRegion> byColumns = simplifyByColumns(region);
    // The smaller area wins, and on a tie the rows do.
    return byColumns->GetArea() < byRows->GetArea() ? byColumns : byRows;
}

constexpr bool isQuarterTurn(int rotation) {
    return rotation == Scrivo::RT_Clockwise || rotation == Scrivo::RT_Counterclockwise;
}

// Answers what is left of a text orientation when the page is seen in a mirror.
Kst::CPtr<Scrivo::ITextOrientation> mirrorOrientation(Scrivo::ITextOrientation* orientation) {
    Kst::Check(orientation != nullptr);
    const int rotation = orientation->GetOrientation()->GetRotation();
    // Without a quarter turn the caller gets the very object that it passed in, not a copy.
    // Quarter turns are swapped on a clone, because the orientation comes from the block that is
    // being converted.
    if (!isQuarterTurn(rotation))
        return orientation;
    const Kst::CPtr<Scrivo::ITextOrientation> result = orientation->Clone();
    result->GetOrientation()->SetRotation(
        rotation == Scrivo::RT_Clockwise ? Scrivo::RT_Counterclockwise : Scrivo::RT_Clockwise);
    return result;
}

// Gives the line to the first block that holds more than three quarters of it.
void giveLineRegion(const Image::IRegion& line, const Kst::CArray<Kst::CPtr<CFoundTextBlock>>& blocks) {
    // For a line of 1000 pixels this is 750, so 751 common pixels are needed. The blocks are
    // separate pieces of one region, so no two of them can hold that much. A line that is split
    // more evenly goes to none.
    const std::int64_t minArea = 3 * line.GetArea() / 4;
    for (const Kst::CPtr<CFoundTextBlock>& block : blocks) {
        if (line.GetCommonArea(*block->GetRegion()) > minArea) {
            block->AddLineRegion(IntersectRegions(line, *block->GetRegion()).Ptr());
            return;
        }
    }
}

}

CFoundLayoutConverter::CFoundLayoutConverter(Scrivo::IPageObjects* modelPage, Scrivo::IPageObjects* targetPage)
    : modelPage(modelPage), targetPage(targetPage) {
    Kst::Check(modelPage != targetPage);
}

CFoundLayoutConverter::~CFoundLayoutConverter() = default;

void CFoundLayoutConverter::SetRotation(unsigned value) {
    Kst::Check(value <= Scrivo::RT_UpsideDown);
    rotation = value;
}

Kst::CPtr<CFoundLayout> CFoundLayoutConverter::Convert(
    const Image::IRegion& area, const CFoundLayout& layout, CFoundLayoutConverterCallback& callback) const {
    const Kst::CPtr<CFoundLayout> result = new CFoundLayout;
    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    layout.GetLeafBlocks(blocks);
    // On failure the new layout is dropped with all that was already put into it, and the answer
    // is null.
    return convertBlocks(area, blocks, *result->GetRoot(), callback) ? result : nullptr;
}

bool CFoundLayoutConverter::convertBlocks(const Image::IRegion& area,
    const Kst::CArray<Kst::CPtr<const CFoundBlock>>& blocks, CFoundContainerBlock& root,
    CFoundLayoutConverterCallback& callback) const {
    const Kst::CPtr<const Image::IRegion> convertedArea =
        ConvertRegionBetweenPages(area, modelPage.Ptr(), targetPage.Ptr());
    // All regions are converted before the first block is made, because forming one region needs
    // those of all the others. Index i stands for the same block in both arrays.
    CRegions regions;
    for (const Kst::CPtr<const CFoundBlock>& block : blocks)
        regions.Add(getConvertedBlockRegion(*block));

    const int resolution = modelPage->GetExtractedObjects()->GetResolution();
    for (int i = 0; i < blocks.Size(); i++) {
        Kst::CPtr<Image::IRegion> region;
        if (areRegionsReformed) {
            // Regions are formed anew only for blocks that lie wholly in the area. A single one
            // that sticks out ends the conversion.
            if (!area.ContainsRegion(*blocks[i]->GetRegion()))
                return false;
            CRegions others = regions;
            others.DeleteAt(i);
            region = CRegionFormer(convertedArea.Ptr(), resolution, 0, {regions[i]}, others).FormRegion();
        } else {
            region = IntersectRegions(*regions[i], *convertedArea);
        }
        if (!convertBlock(*blocks[i], *region, root, callback))
            return false;
    }
    return true;
}

Kst::CPtr<Image::IRegion> CFoundLayoutConverter::getConvertedBlockRegion(const CFoundBlock& block) const {
    // A table goes over as its bounding rectangle. Other blocks get a copy, since
    // ConvertRegionBetweenPages may answer the block's own region, which is const.
    if (block.GetType() == FBT_Table)
        return CreateRegion(ConvertRectBetweenPages(block.GetRect(), modelPage.Ptr(), targetPage.Ptr()));
    return ConvertRegionBetweenPages(*block.GetRegion(), modelPage.Ptr(), targetPage.Ptr())->Copy();
}

bool CFoundLayoutConverter::convertBlock(const CFoundBlock& block, const Image::IRegion& region,
    CFoundContainerBlock& root, CFoundLayoutConverterCallback& callback) const {
    // Nothing of the block is left in the area. The callback says whether to go on without it; if
    // it refuses, the whole conversion fails.
    if (region.IsEmpty())
        return callback.CanSkipBlock(block);
    switch (block.GetType()) {
    case FBT_Text:
        convertTextBlock(Kst::ClassCast<const CFoundTextBlock>(&block), region, root);
        return true;
    case FBT_Table: {
        CFoundTableBlockConverter converter(modelPage.Ptr(), targetPage.Ptr(), rotation, isMirrored);
        converter.IsAslant = areRegionsReformed;
        return converter.Convert(
            Kst::ClassCast<const CFoundTableBlock>(&block), CSRect(region.GetBoundingRect()), root, callback);
    }
    case FBT_Picture: {
        const CFoundPictureBlock& picture = Kst::ClassCast<const CFoundPictureBlock>(&block);
        // Without the first flag the outline is kept exactly as it was converted. Both flags and
        // the document images go to each piece.
        const Kst::CPtr<const Image::IRegion> outline =
            picture.HasFirstFlag() ? simplifyInBestDirection(region) : region.Copy();
        for (const Kst::CPtr<Image::IRegion>& part : divideRegion(*outline)) {
            const Kst::CPtr<CFoundPictureBlock> result = new CFoundPictureBlock(part.Ptr(), picture.GetKind());
            result->SetFirstFlag(picture.HasFirstFlag());
            result->SetSecondFlag(picture.HasSecondFlag());
            result->SetDocumentImages(picture.GetDocumentImages());
            root.AddBlock(result.Ptr());
        }
        return true;
    }
    case FBT_Chart: {
        const CFoundChartBlock& chart = Kst::ClassCast<const CFoundChartBlock>(&block);
        // CFoundChartBlock insists on a connected region, so the simplified region is divided
        // first. All pieces share one chart.
        for (const Kst::CPtr<Image::IRegion>& part : divideRegion(*simplifyInBestDirection(region)))
            root.AddBlock(new CFoundChartBlock(chart.GetChart(), part.Ptr()));
        return true;
    }
    case FBT_HandwrittenMark:
        for (const Kst::CPtr<Image::IRegion>& part : divideRegion(*simplifyInBestDirection(region)))
            root.AddBlock(new CFoundHandwrittenMarkBlock(part.Ptr()));
        return true;
    case FBT_Checkmark: {
        const CFoundCheckmarkBlock& checkmark = Kst::ClassCast<const CFoundCheckmarkBlock>(&block);
        for (const Kst::CPtr<Image::IRegion>& part : divideRegion(*simplifyInBestDirection(region)))
            root.AddBlock(new CFoundCheckmarkBlock(checkmark.GetCheckmark(), part.Ptr(), checkmark.IsChecked()));
        return true;
    }
    default:
        Kst::GenerateInternalError(std::source_location::current());
    }
}

void CFoundLayoutConverter::convertTextBlock(
    const CFoundTextBlock& block, const Image::IRegion& region, CFoundContainerBlock& root) const {
    Kst::CPtr<Scrivo::ITextOrientation> orientation = block.GetTextOrientation();
    // Vertical text keeps its orientation even in a mirror. The pieces made below all get the same
    // orientation object.
    if (isMirrored && !block.IsVertical())
        orientation = mirrorOrientation(orientation.Ptr());

    Kst::CArray<Kst::CPtr<CFoundTextBlock>> results;
    for (const Kst::CPtr<Image::IRegion>& part : divideTextRegion(block, region)) {
        const Kst::CPtr<CFoundTextBlock> result = new CFoundTextBlock(part.Ptr());
        result->SetInverted(block.GetInverted());
        result->SetTextOrientation(orientation.Ptr());
        result->SetKind(block.GetKind());
        result->SetQuality(block.GetQuality());
        result->SetModeFlag(block.HasModeFlag());
        result->SetVertical(block.IsVertical());
        result->SetFromTextExtraction(block.IsFromTextExtraction());
        result->SetOptionalFlag(block.GetOptionalFlag());
        root.AddBlock(result.Ptr());
        results.Add(result);
    }
    // Lines are given out only after the loop, as giveLineRegion has to choose among all the
    // pieces. A line that crosses the border of its piece is cut to it.
    for (const Kst::CPtr<const Image::IRegion>& line : block.GetLineRegions())
        giveLineRegion(*ConvertRegionBetweenPages(*line, modelPage.Ptr(), targetPage.Ptr()), results);
}

// Lines of text stay whole: the region is simplified along them.
CFoundLayoutConverter::CRegions CFoundLayoutConverter::divideTextRegion(
    const CFoundTextBlock& block, const Image::IRegion& region) const {
    int textRotation = Scrivo::RT_Undefined;
    if (block.GetTextOrientation() != nullptr) {
        textRotation = block.GetTextOrientation()->GetOrientation()->GetRotation();
        // Vertical text whose orientation names no rotation is treated as turned clockwise. If the
        // rotation is still undefined after this, the direction of the lines is unknown and the
        // smaller result is taken.
        if (textRotation == Scrivo::RT_Undefined && block.IsVertical())
            textRotation = Scrivo::RT_Clockwise;
    }
    if (textRotation == Scrivo::RT_Undefined)
        return divideRegion(*simplifyInBestDirection(region));

    const bool isVerticalWriting = block.GetTextOrientation()->GetTextDirection() == Scrivo::WM_Vertical;
    // Lines lie horizontally if both page and text have a quarter turn, or neither has; vertical
    // writing reverses this. Take horizontal writing turned clockwise: with a clockwise page
    // rotation true == true gives rows, and without a rotation false == true gives columns.
    const bool areLinesHorizontal =
        (isQuarterTurn(static_cast<int>(rotation)) == isQuarterTurn(textRotation)) != isVerticalWriting;
    return divideRegion(areLinesHorizontal ? *simplifyByRows(region) : *simplifyByColumns(region));
}

Kst::CPtr<const Image::IRegion> ConvertRegionBetweenPages(
    const Image::IRegion& region, const Scrivo::IPageObjects* from, const Scrivo::IPageObjects* to) {
    // The caller gets its own region back here, not a copy. An empty region has to leave now,
    // because the checks below refuse it.
    if (from == to || region.IsEmpty())
        return &region;
    const Kst::CPtr<Image::IRegion> result = region.Copy();
    // The region is cut to the source page before the way through the image and to the target page
    // after it. One that lies wholly outside either page fails a check and does not come back
    // empty.
    result->IntersectRect(from->GetExtractedObjects()->GetPageRect());
    Kst::Check(!result->IsEmpty());
    from->ConvertRegionToImagePrepare(*result);
    from->ConvertRegionToImage(*result);
    to->ConvertRegionFromImage(*result);
    to->ConvertRegionFromImageFinish(*result);
    result->IntersectRect(to->GetExtractedObjects()->GetPageRect());
    Kst::Check(!result->IsEmpty());
    return result;
}

CSRect ConvertRectBetweenPages(const CSRect& rect, const Scrivo::IPageObjects* from, const Scrivo::IPageObjects* to) {
    if (rect.IsEmpty())
        return rect;
    Kst::CRect result = rect;
    result.IntersectRect(from->GetExtractedObjects()->GetPageRect());
    // Only the source page is checked like this. On the target page a rectangle that lies outside
    // is moved to the edge instead.
    Kst::Check(!result.IsEmpty());
    from->ConvertRectToImagePrepare(result);
    from->ConvertRectToImage(result);
    to->ConvertRectFromImage(result);
    to->ConvertRectFromImageFinish(result);
    // The corners of a straightened page lie outside its image. What stands there comes to the edge.
    const CSRect page = to->GetExtractedObjects()->GetPageRect();
    // On a page from 0 to 1000, edges at 1005 and 1020 become 999 and 1000. Left and top must come
    // first, since right and bottom are held at least one pixel beyond them. So the result always
    // has some width and height.
    result.Left = std::clamp<int>(result.Left, page.Left, page.Right - 1);
    result.Top = std::clamp<int>(result.Top, page.Top, page.Bottom - 1);
    result.Right = std::clamp<int>(result.Right, result.Left + 1, page.Right);
    result.Bottom = std::clamp<int>(result.Bottom, result.Top + 1, page.Bottom);
    return CSRect(result);
}

}
