/*
 * Turns the pictures and text areas found on a page into one document model instance. Each region
 * becomes a picture object that may be tied to a source image and may hold hidden text, while
 * readable text and tables become blocks in reading order. The steps depend on each other: the
 * blocks decide which pictures are backgrounds, the line height goes into the rating, and the page
 * is rated after its pictures.
 */
#include "Models/ComplexPictures/ComplexPicturesInstanceMaker.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Models/ComplexPictures/ComplexPicturesRating.h"
#include <algorithm>
#include <Histogram.h>
#include <ReadingOrder.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <TextLayer.h>

namespace Folian {

namespace {

using CContent = CComplexPicturesDocumentModelInstance::CContent;

const Kst::rational MinBackgroundOverlap(3, 2); // points

// Tells the picture which image of the source document it shows: the one that has the same borders.
void addDocumentImage(
    const CComplexPicturesPage& page, const CPictureRegion& region, CPictureDocumentModelObject& picture) {
    Kst::CRect rect = region.Rect;
    page.PageObjects.ConvertRectToImagePrepare(rect);
    page.PageObjects.ConvertRectToImage(rect);
    // A border may be off by a share of the shorter side, limited by the text height, plus a small
    // constant. With a text height of 40 and a rectangle of 640 by 1280 this gives min(40, 10) + 3
    // = 13, and as the comparison is strict, a border may differ by 12.
    const int tolerance = std::min(page.TextHeight, std::min(rect.Width(), rect.Height()) / 64) + 3;
    // The tolerance works inwards: an image may fall short of the region by that much, but may
    // stick out of it by no more than 2 pixels.
    const Kst::CRect around = InflatedRect<Kst::CRect>(rect, 2);
    const auto isNear = [tolerance](int a, int b) { return std::abs(a - b) < tolerance; };
    for (const CWordFragment* word : region.XPictures) {
        const CXObjectInfo* const info = word->GetXObjectInfo();
        for (int i = 0; info != nullptr && i < info->Size(); i++) {
            const auto* const item = dynamic_cast<const CXRasterImageObjectInfo*>((*info)[i]);
            if (item == nullptr || item->GetImage() == nullptr)
                continue;
            Kst::CRect imageRect;
            item->GetImage()->GetRect(imageRect);
            if (around.IncludesRect(imageRect) && isNear(imageRect.Left, rect.Left) &&
                isNear(imageRect.Top, rect.Top) && isNear(imageRect.Right, rect.Right) &&
                isNear(imageRect.Bottom, rect.Bottom)) {
                picture.AddXPicture(item->GetImage());
                return;
            }
        }
    }
}

// Blocks that follow each other in the text.
struct CBlocksGroup {
    CSRect Rect;
    Kst::CArray<Kst::CPtr<CFoundBlock>> Blocks;
};
using CBlocksGroups = Kst::CArray<CBlocksGroup>;

// Lays out one object with a creator of its own, so that its blocks form one group with the bounds
// of the object.
void addObjectBlocks(const CComplexPicturesPage& page, CDocumentModelObject* object, CBlocksGroups& groups) {
    CFoundLayoutCreator creator(&page.Objects);
    creator.AddDocumentModelObject(object, &page.Area);
    CBlocksGroup group{object->GetRect(), {}};
    creator.GetLayout()->GetLeafBlocksForChange(group.Blocks);
    groups.Add(group);
}

// Collects what is read as text or in tables on the pictures, and the text areas.
void collectBlocks(const CComplexPicturesPage& page, Kst::CArray<Kst::CPtr<CFoundBlock>>& blocks) {
    CBlocksGroups groups;
    for (const CPictureRegion& picture : page.Pictures) {
        // Texts of other pictures make no blocks, as they may go into the picture object as hidden
        // text. Tables become blocks in either case.
        if (picture.IsText) {
            for (const Kst::CPtr<CUnconstrainedText>& text : picture.Texts)
                addObjectBlocks(page, text.Ptr(), groups);
        }
        for (const Kst::CPtr<CTableDocumentModelObject>& table : picture.Tables)
            addObjectBlocks(page, table.Ptr(), groups);
    }
    for (const CTextArea& area : page.TextAreas) {
        CBlocksGroup group;
        for (const CTextArea::CBlock& block : area.Blocks) {
            group.Rect.UnionRect(block.Block->GetRect());
            group.Blocks.Add(block.Block);
        }
        groups.Add(group);
    }
    Kst::CArray<CSRect> rects;
    for (const CBlocksGroup& group : groups)
        rects.Add(group.Rect);
    // The indices fit the groups because the rectangles were added in the same order. Groups move
    // as a whole, and the blocks in each keep their order.
    for (const int index : FindReadingOrder(rects))
        blocks.Append(groups[index].Blocks);
}

// Takes medians weighted by the number of lines, so that a long column outweighs a short note. A
// measure without values is set to -1.
void measureLines(const CComplexPicturesPage& page, int& lineHeight, int& lineGap) {
    Kst::CArray<CWeightedValue> heights;
    Kst::CArray<CWeightedValue> gaps;
    for (const CTextArea& area : page.TextAreas) {
        const int height = area.Instance->GetKernelHeight();
        const int gap = area.Instance->GetInterlineDistance();
        int linesCount = 1;
        if (height > 0) {
            int textHeight = 0;
            for (const CTextArea::CBlock& block : area.Blocks) {
                if (block.Block->GetType() == FBT_Text || block.Block->GetType() == FBT_Table)
                    textHeight += block.Block->GetRect().Height();
            }
            // Estimates the number of lines. Blocks 300 high in total with lines of 20 and gaps of
            // 10 give 300 / 30 + 1 = 11; when the gap is unknown it is taken to be as high as a
            // line, which gives 300 / 40 + 1 = 8. The limit of 1 keeps a negative gap from making
            // the divisor zero.
            linesCount = textHeight / (gap == -1 ? 2 * height : std::max(height + gap, 1)) + 1;
            heights.Add({height, linesCount});
        }
        if (gap != -1)
            gaps.Add({gap, linesCount});
    }
    for (const CPictureRegion& picture : page.Pictures) {
        for (const Kst::CPtr<CUnconstrainedText>& text : picture.Texts) {
            if (text->GetLineHeight() != -1)
                heights.Add({text->GetLineHeight(), text->GetLinesCount()});
            if (text->GetLineGap() != -1)
                gaps.Add({text->GetLineGap(), text->GetLinesCount()});
        }
    }
    lineHeight = heights.IsEmpty() ? -1 : CalculateWeightedMedian(heights);
    lineGap = gaps.IsEmpty() ? -1 : CalculateWeightedMedian(gaps);
}

// Whether a block stands on the picture. Light text on a dark picture is part of it.
bool isBehindBlock(const CPicturePart& picture, const CFoundBlock& block, int minOverlap) {
    if (block.GetType() == FBT_Text && Kst::ClassCast<const CFoundTextBlock>(&block).GetInverted() == 1)
        return false;
    const auto isLargeEnough = [minOverlap](const Kst::CRect& rect) {
        return std::min(rect.Width(), rect.Height()) > minOverlap;
    };
    // The bounds are compared first, but the regions decide, since a picture of irregular outline
    // can leave free the corner where the block stands. A long, thin overlap fails because its
    // shorter side counts.
    return isLargeEnough(IntersectRects(block.GetRect(), picture.Rect)) &&
        isLargeEnough(IntersectRegions(*picture.Region, *block.GetRegion())->GetBoundingRect());
}

}

Kst::CPtr<CDocumentModelInstance> MakeComplexPicturesInstance(const CComplexPicturesPage& page) {
    CContent content;
    const bool isHiddenTextAllowed = !page.Context.HasAnalysisFlag(AF_ProhibitHiddenText);
    for (const CPictureRegion& region : page.Pictures) {
        const Kst::CPtr<CPictureDocumentModelObject> picture =
            CPictureDocumentModelObject::Create(region.Region.Ptr(), &page.PageObjects, false);
        addDocumentImage(page, region, *picture);
        // Texts of a picture marked as text are left out because they become blocks below; adding
        // them here would give the same text twice.
        if (!region.IsText && isHiddenTextAllowed) {
            for (const Kst::CPtr<CUnconstrainedText>& text : region.Texts)
                picture->AddInnerObject(text.Ptr());
        }
        content.Pictures.Add(picture);
    }
    collectBlocks(page, content.Blocks);
    for (const CTextArea& area : page.TextAreas)
        content.TextAreas.Add(area.Instance);
    measureLines(page, content.LineHeight, content.LineGap);

    const int minOverlap = ConvertPointsToPixels(MinBackgroundOverlap, page.Objects.GetResolution());
    const CComplexPicturesRating rating(page, content.LineHeight);
    for (const Kst::CPtr<CPictureDocumentModelObject>& picture : content.Pictures) {
        // Set before the picture is rated, because words on a background are not held against it.
        picture->SetBackground(std::ranges::any_of(content.Blocks, [&](const Kst::CPtr<CFoundBlock>& block) {
            return isBehindBlock(picture->GetPictureRect(), *block, minOverlap);
        }));
        rating.RatePicture(*picture);
    }
    const CQuality quality = rating.RatePage(content.Pictures, content.Blocks);
    return new CComplexPicturesDocumentModelInstance(page.Context, std::move(content), quality);
}

}
