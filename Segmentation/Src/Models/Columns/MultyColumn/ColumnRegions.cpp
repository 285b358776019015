/*
 * Turns the evenly spaced slots of a multi-column layout into the regions that the columns are
 * read from. For each slot a rectangle is built from its blocks, widened to the left over a row of
 * bullets, and then made into a region. Spanning groups and foreign incuts are cut out of that
 * region, while incuts that belong to the column are added. The slots are handled in order,
 * because the search for bullets starts where the region before ended. The rectangle around all
 * slots is shared by these steps, so that every column covers the same rows.
 */
#include "Models/Columns/MultyColumn/ColumnRegions.h"

#include "Finders/Lines/BulletExpert.h"
#include "Finders/PageCuts/RxycBlock.h"
#include "Objects/Tables/SplitPoint.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

const Kst::rational RegionMargin(3, 2); // points
constexpr CQuality MaxDottedSeparatorQuality = 715; // above it is a column of bullets
constexpr int FewWords = 4;

// The cut that made a side of the block, empty without one.
CSRect getBoundaryRect(const CRxycBlock& block, TRxycBlockSide side) {
    const CSplitPoint* const boundary = block.GetBoundary(side);
    return boundary == nullptr ? CSRect() : boundary->GetRect();
}

}

CColumnRegionsCreator::CColumnRegionsCreator(const CColumnsArea& area, const CEvenSlots& slots)
    : area(area), slots(slots), textHeight(area.Measures.TextHeight) {
    // columnsRect must hold all slots before Create runs: it gives each column its least top and
    // bottom, and decides which incuts lie beside the columns.
    for (const CColumnSlot& slot : slots.Slots)
        columnsRect.UnionRect(slot.Rect);
}

void CColumnRegionsCreator::Create(CRegions& regions) const {
    // Empty for the first slot only. Later it is the box of the finished region, with its bullets
    // and after its cuts, so the gap searched for the next column begins at the real right edge.
    CSRect previousRect;
    for (const CColumnSlot& slot : slots.Slots) {
        regions.Add(createRegion(widenByBullets(calculateColumnRect(slot), previousRect)));
        previousRect = CSRect(regions.Last()->GetBoundingRect());
    }
}

CSRect CColumnRegionsCreator::calculateColumnRect(const CColumnSlot& slot) const {
    const int margin = ConvertPointsToPixels(RegionMargin, area.Resolution);
    // The sides start at the opposite edges, so the first block sets them. Top and bottom start at
    // the rows of all slots, so blocks can only extend them. The slot needs at least one block, or
    // left would stay beyond right.
    int left = columnsRect.Right + margin;
    int top = columnsRect.Top - margin;
    int right = columnsRect.Left - margin;
    int bottom = columnsRect.Bottom + margin;
    for (const CRxycBlock* block : slot.Blocks) {
        const CSRect& rect = block->GetRect();
        CSRect grownRect(rect.Left - margin, rect.Top - margin, rect.Right + margin, rect.Bottom + margin);
        // The margin may reach into the cut beside a block but not past its far edge. With a
        // margin of 6, a block starting at 100 grows to 94, but a cut starting at 96 stops it at
        // 96. A side without a cut keeps the full margin.
        if (const CSRect cut = getBoundaryRect(*block, RBS_Left); !cut.IsEmpty())
            grownRect.Left = std::max(grownRect.Left, cut.Left);
        if (const CSRect cut = getBoundaryRect(*block, RBS_Top); !cut.IsEmpty())
            grownRect.Top = std::max(grownRect.Top, cut.Top);
        if (const CSRect cut = getBoundaryRect(*block, RBS_Right); !cut.IsEmpty())
            grownRect.Right = std::min(grownRect.Right, cut.Right);
        if (const CSRect cut = getBoundaryRect(*block, RBS_Bottom); !cut.IsEmpty())
            grownRect.Bottom = std::min(grownRect.Bottom, cut.Bottom);
        left = std::min<int>(left, grownRect.Left);
        top = std::min<int>(top, grownRect.Top);
        right = std::max<int>(right, grownRect.Right);
        bottom = std::max<int>(bottom, grownRect.Bottom);
    }
    return {left, top, right, bottom};
}

// Bullets

CSRect CColumnRegionsCreator::widenByBullets(const CSRect& rect, const CSRect& previousRect) const {
    const CBulletExpert expert(&area.ExtractedObjects, textHeight);
    // The gap to the left of the column, where its bullets would stand. The first column has no
    // neighbour, so its gap begins at the edge of the analysed area.
    const CSRect gapRect = previousRect.IsEmpty()
        ? CSRect(area.Context.GetAnalysedAreaRect().Left, rect.Top, rect.Left, rect.Bottom)
        : CSRect(previousRect.Right, std::min(rect.Top, previousRect.Top), rect.Left,
              std::max(rect.Bottom, previousRect.Bottom));
    // Bullets one below the other are easily taken for a dotted line.
    auto separators = area.ExtractedObjects.GetVertDottedSeparators().FindInRect(gapRect);
    for (const CDottedSeparator* separator : separators) {
        if (expert.CalculateBulletQuality(*separator, previousRect, area.ExtractedObjects.GetWordFragments(), rect) >
            MaxDottedSeparatorQuality)
            return UniteRects(rect, separator->GetRect());
    }
    // Lines that were not rated as bullets end the search, since their dots could otherwise be
    // collected as marks below.
    if (!separators.IsEmpty())
        return rect;

    const CSRect strip = findMarksStrip(gapRect);
    Kst::CArray<CSRect> marks;
    if (!strip.IsEmpty())
        expert.FindBulletMarks(strip, marks);
    CSRect result = rect;
    for (const CSRect& mark : marks)
        result.UnionRect(mark);
    return result;
}

// The strip around the small marks of the rectangle, when they all stand one below the other.
CSRect CColumnRegionsCreator::findMarksStrip(const CSRect& rect) const {
    auto components = area.ExtractedObjects.GetRasterComponents().FindInRect(rect);
    CSRect marksRect;
    for (const CRasterComponent* component : components) {
        if (!rect.IncludesRect(component->GetRect()))
            return {};
        marksRect.UnionRect(component->GetRect());
    }
    // The width must be above a third of the text height and below the whole: for a height of 30,
    // from 11 to 29. This also turns down an empty gap. Marks from 100 to 113 have a width of 12
    // here and give a strip from 94 to 118.
    const int width = marksRect.Width() - 1; // from the first to the last column of pixels
    if (width >= textHeight || 3 * width <= textHeight)
        return {};
    return {marksRect.Left - width / 2, rect.Top, marksRect.Right - 1 + width / 2, rect.Bottom};
}

// Regions

Kst::CPtr<Image::IRegion> CColumnRegionsCreator::createRegion(const CSRect& rect) const {
    const Kst::CPtr<Image::IRegion> region = CreateRegion(rect);
    // Groups are cut before incuts are added, so an incut of this column survives where a group
    // overlaps it. The analysed area comes last, because an added incut may reach out of it.
    for (const CSpanningGroup& group : slots.Groups)
        cutOut(group.Rect, *region);
    for (const CSRect& incutRect : area.IncutRects) {
        const int commonWidth = GetCommonLength({incutRect.Left, incutRect.Right}, {rect.Left, rect.Right});
        // More than three quarters of the incut must lie over this column, 76 pixels of 100 for
        // example. Columns that do not overlap therefore cannot both take it, and the others cut
        // it out.
        if (IsIncutInColumn(area, slots.Slots.Size(), incutRect, columnsRect) &&
            4 * commonWidth > 3 * incutRect.Width())
            region->UniteRect(incutRect);
        else
            cutOut(incutRect, *region);
    }
    region->Intersect(*area.Context.GetAnalysedArea());
    return region;
}

// Cuts the rectangle out of the region. What is left beside it goes with it when hardly any text stands there.
void CColumnRegionsCreator::cutOut(const CSRect& rect, Image::IRegion& region) const {
    const CSRect regionRect(region.GetBoundingRect());
    const CSRect commonRect = IntersectRects(rect, regionRect);
    if (commonRect.IsEmpty())
        return;
    const auto countWordsIn = [&](const CSRect& strip) {
        if (strip.IsEmpty())
            return 0;
        // IntersectRect changes its region, so the count works on a copy. Parts cut out earlier
        // are already missing there and their words do not count.
        const Kst::CPtr<Image::IRegion> stripRegion = region.Copy();
        stripRegion->IntersectRect(strip);
        return countWords(*stripRegion);
    };
    const CSRect leftStrip(regionRect.Left, commonRect.Top, commonRect.Left, commonRect.Bottom);
    const CSRect rightStrip(commonRect.Right, commonRect.Top, regionRect.Right, commonRect.Bottom);
    const int leftCount = countWordsIn(leftStrip);
    const int rightCount = countWordsIn(rightStrip);
    const bool isOneEmpty = leftCount == 0 || rightCount == 0;
    // Between two strips with words, only one can go: counts of 3 and 10 drop the left, 3 and 3
    // the right, 5 and 9 neither. Next to an empty strip even a few words are kept, so 0 and 3
    // drop only the left.
    const bool isOneSmall = !isOneEmpty && (leftCount <= FewWords || rightCount <= FewWords);

    CSRect cutRect = commonRect;
    if (leftCount == 0 || (isOneSmall && leftCount < rightCount))
        cutRect.UnionRect(leftStrip);
    if (rightCount == 0 || (isOneSmall && rightCount <= leftCount))
        cutRect.UnionRect(rightStrip);
    region.SubtractRect(cutRect);
}

int CColumnRegionsCreator::countWords(const Image::IRegion& region) const {
    // The search by box may find words in places already cut out, so each word is tested against
    // the region itself.
    auto words = area.ExtractedObjects.GetWordFragments().FindInRect(CSRect(region.GetBoundingRect()));
    return static_cast<int>(std::ranges::count_if(
        words, [&region](const CWordFragment* word) { return DoesObjectIntersectRegion(*word, region); }));
}

bool CColumnRegionsCreator::IsIncutInColumn(
    const CColumnsArea& area, int columnsCount, const CSRect& incutRect, const CSRect& columnsRect) {
    const int textHeight = area.Measures.TextHeight;
    const int textLeft = area.TextRect.Left;
    // Rounded up, so that the division does not make the columns too narrow. columnsCount must not
    // be zero.
    const int pitch = area.TextRect.Width() / columnsCount + 1;
    if (incutRect.Width() > pitch || !OverlapVertically(incutRect, columnsRect) ||
        incutRect.Top < columnsRect.Top - 2 * textHeight || incutRect.Bottom > columnsRect.Bottom + 2 * textHeight)
        return false;
    const int column = CEvenSlotsBuilder::FindSlotOfRect(area, columnsCount, incutRect);
    // The slack of one text height adds up with the column number. With a text width of 900, three
    // columns and a height of 30, the pitch is 301, and an incut in column 1 must lie between 271
    // and 662 from the left edge of the text.
    return column != -1 && (pitch - textHeight) * column <= incutRect.Left - textLeft &&
        incutRect.Right - textLeft <= (pitch + textHeight) * (column + 1);
}

}
