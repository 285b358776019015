/*
 * Turns the separators of a page into blocks, grouped where they frame a box and single where they
 * do not. The constructor of the maker collects the separators inside the area and makes their
 * blocks. MakeBoxBlocks has boxes built from them and moves the blocks concerned into box blocks,
 * after which GetSeparatorBlocks hands out the rest. The order matters, since a block that is
 * taken leaves null in the shared array. Boxes are sought in page coordinates, whereas area and
 * blocks are in those of the image.
 */
#include "Finders/Separators/SeparatorsFinder.h"
#include "Finders/Separators/SeparatorsBoxesBuilder.h"
#include <algorithm>
#include <Blocks.h>
#include <ExtractedObjects.h>
#include <Map.h>
#include <ObjectFactory.h>
#include <PageObjectsSource.h>
#include <RegionTools.h>
#include <Separators.h>

namespace Folian {

namespace {

constexpr int AuxiliaryMode = 0;
constexpr int SolidStyle = 0;
constexpr int DottedStyle = 1;

// Whether the rows of the page run down the image.
bool isPageOnItsSide(const Scrivo::IPageObjects& page) {
    // A wide, flat test row is converted to see whether it comes out upright. This detects a
    // quarter turn either way, but does not tell an upright page from one upside down.
    Kst::CRect row(0, 0, 100, 1);
    page.ConvertRectToImagePrepare(row);
    page.ConvertRectToImage(row);
    return row.Height() > row.Width();
}

// Keeps separators and blocks in step, so that one index serves both, and finds that index by the
// address of the separator. Page and area are held by reference and have to outlive the maker.
class CSeparatorBlocksMaker {
public:
    using CSeparatorBlocks = Kst::CArray<Kst::CPtr<Scrivo::ISeparatorBlock>>;

    CSeparatorBlocksMaker(const Scrivo::IPageObjects& page, const Image::IRegion& area)
        : page(page), isOnItsSide(isPageOnItsSide(page)), area(area) {
        const IExtractedObjects& objects = *page.GetExtractedObjects();
        addBlocks(objects.GetHorzBlackSeparators(), false);
        addBlocks(objects.GetVertBlackSeparators(), true);
        addBlocks(objects.GetHorzDottedSeparators(), false);
        addBlocks(objects.GetVertDottedSeparators(), true);
    }

    void MakeBoxBlocks(Kst::CArray<Kst::CPtr<Scrivo::ISeparatorsBoxBlock>>& boxBlocks) {
        // The builder gets separators in page coordinates, so the area has to be converted to
        // match. This is done on a copy, because conversion changes the region in place and the
        // area is needed unchanged for the box blocks.
        const Kst::CPtr<Image::IRegion> pageArea = area.Copy();
        page.ConvertRegionFromImage(*pageArea);
        page.ConvertRegionFromImageFinish(*pageArea);
        CSeparatorsBoxesBuilder builder(pageArea.Ptr(), page.GetExtractedObjects()->GetResolution(), {}, {});
        for (const CSeparatorVariant& separator : separators)
            builder.AddSeparatorVariant(separator);
        Kst::CArray<CSeparatorsBox> boxes;
        builder.BuildBoxes(boxes, nullptr);
        for (const CSeparatorsBox& box : boxes)
            boxBlocks.Add(makeBoxBlock(box));
    }

    // These are the separators that stand in no box.
    void GetSeparatorBlocks(CSeparatorBlocks& result) const {
        for (const Kst::CPtr<Scrivo::ISeparatorBlock>& block : blocks) {
            if (block != nullptr)
                result.Add(block);
        }
    }

private:
    const Scrivo::IPageObjects& page;
    const bool isOnItsSide;
    const Image::IRegion& area; // of the image, as the blocks
    Kst::CArray<CSeparatorVariant> separators;
    CSeparatorBlocks blocks; // one for each separator, null once it stands in a box
    Kst::CMap<const CRectangularArea*, int> indices;

    template <class TSeparator>
    void addBlocks(const CRectangularObjectsContainer<TSeparator>& container, bool isVertical) {
        for (const TSeparator* const separator : container) {
            Kst::Check(separator->IsVertical() == isVertical);
            const Kst::CPtr<Image::IRegion> region = getImageRegion(*separator);
            // Clipping to the image can leave nothing. A separator that lies only partly in the
            // area is left out altogether, so it gets no block and takes no part in a box.
            if (region->IsEmpty() || !area.ContainsRegion(*region))
                continue;
            // Taken before the block is added, the size is the index the block is about to get.
            indices.Add(separator, blocks.Size());
            separators.Add(separator);
            blocks.Add(makeBlock(*separator, region));
        }
    }

    // A rule keeps its shape, a row of dots becomes a rectangle.
    Kst::CPtr<Image::IRegion> getImageRegion(const CBlackSeparator& separator) const {
        const Kst::CPtr<Image::IRegion> region = separator.GetRegion()->Copy();
        page.ConvertRegionToImagePrepare(*region);
        page.ConvertRegionToImage(*region);
        region->IntersectRect(page.GetImageRect());
        return region;
    }
    Kst::CPtr<Image::IRegion> getImageRegion(const CDottedSeparator& separator) const {
        Kst::CRect rect = separator.GetRect();
        page.ConvertRectToImagePrepare(rect);
        page.ConvertRectToImage(rect);
        const Kst::CPtr<Image::IRegion> region = CreateRegion(rect);
        region->IntersectRect(page.GetImageRect());
        return region;
    }

    // The type of the separator picks the overload, which lets one makeBlock serve both kinds.
    static int getStyle(const CBlackSeparator&) { return SolidStyle; }
    static int getStyle(const CDottedSeparator&) { return DottedStyle; }

    template <class TSeparator>
    Kst::CPtr<Scrivo::ISeparatorBlock> makeBlock(
        const TSeparator& separator, const Kst::CPtr<Image::IRegion>& region) const {
        // On a page that lies on its side a vertical separator runs across the image, so the
        // orientation flips: true != true gives false.
        const bool isVertical = separator.IsVertical() != isOnItsSide;
        const Kst::CRect rect = region->GetBoundingRect();
        const int x = (rect.Left + rect.Right) / 2;
        const int y = (rect.Top + rect.Bottom) / 2;
        const auto block = Kst::CreateObject<Scrivo::ISeparatorBlock>(u"Scrivo.SeparatorBlock");
        block->SetRegion(region.Ptr());
        // The block runs along the middle of its region: a vertical one from 10 to 14 across and 0
        // to 200 down starts at (12, 0) and ends at (12, 200).
        block->SetStart(isVertical ? Kst::CPoint{x, rect.Top} : Kst::CPoint{rect.Left, y});
        block->SetEnd(isVertical ? Kst::CPoint{x, rect.Bottom} : Kst::CPoint{rect.Right, y});
        block->SetStyle(getStyle(separator));
        block->SetThickness(std::max(separator.EstimateThickness().Ceil(), 1)); // 0 where the image shows no rule
        block->SetInverted(separator.IsInverted());
        block->SetMode(AuxiliaryMode);
        return block;
    }

    // Moves the blocks of the box's separators into a new box block as its children. A side
    // without separators adds none.
    Kst::CPtr<Scrivo::ISeparatorsBoxBlock> makeBoxBlock(const CSeparatorsBox& box) {
        Kst::CArray<int> sideIndices;
        for (const CSeparatorsBoxSide* const side :
            {&box.GetLeftSide(), &box.GetTopSide(), &box.GetRightSide(), &box.GetBottomSide()}) {
            // Only separators that were given to the builder have an index, so the lookup relies
            // on getting the same ones back.
            for (const CSeparatorVariant& separator : side->Separators)
                sideIndices.Add(indices.Get(separator.GetRectangularArea()));
        }
        // Children follow the order of the blocks, and a separator on two sides comes to stand
        // next to itself: 4, 2, 4, 7 becomes 2, 4, 4, 7 and the second 4 is skipped. Otherwise it
        // would meet the null left by the first and fail the check.
        sideIndices.QuickSort();

        const auto boxBlock = Kst::CreateObject<Scrivo::ISeparatorsBoxBlock>(u"Scrivo.SeparatorsBoxBlock");
        Kst::CArray<Kst::CRect> rects;
        for (int i = 0; i < sideIndices.Size(); i++) {
            if (i > 0 && sideIndices[i] == sideIndices[i - 1])
                continue; // on two sides
            Kst::CPtr<Scrivo::ISeparatorBlock>& block = blocks[sideIndices[i]];
            Kst::Check(block != nullptr); // in one box only
            rects.Add(block->GetRegion()->GetBoundingRect());
            boxBlock->AppendChild(block.Ptr());
            block = nullptr;
        }
        // Bounding rectangles can stick out of an area that is not a rectangle, even where the
        // separators lie inside it, so their region is cut to the area.
        const Kst::CPtr<Image::IRegion> region = CreateRegionFromRects(rects);
        region->Intersect(area);
        boxBlock->SetRegion(region.Ptr());
        boxBlock->SetMode(AuxiliaryMode);
        return boxBlock;
    }
};

}

// Appends to both arrays. A separator inside the area ends up in one place only, as a child of a
// box block or as a block of its own.
void FindSeparatorBlocks(const Scrivo::IPageObjects& page, const Image::IRegion& area,
    Kst::CArray<Kst::CPtr<Scrivo::ISeparatorsBoxBlock>>& boxBlocks,
    Kst::CArray<Kst::CPtr<Scrivo::ISeparatorBlock>>& separatorBlocks) {
    CSeparatorBlocksMaker maker(page, area);
    maker.MakeBoxBlocks(boxBlocks);
    maker.GetSeparatorBlocks(separatorBlocks);
}

}
