/*
 * Rules of the page and the raster components that touch them are joined into connected sets, and
 * the extent of each set is the outline of a possible drawing. Complete goes through the outlines
 * that isDrawing accepts and parts the blocks into pieces of the drawing and blocks in its way;
 * one of the latter is enough to leave that outline alone. Otherwise the pieces become one block,
 * or a new picture is added where there are none. The list is changed in place, so a later outline
 * meets the result of an earlier one.
 */
#include "Session/Mending/WholeDrawingsFinder.h"

#include "FoundLayout/FoundChartBlock.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "Objects/Charts/Chart.h"
#include "Session/Mending/TextMeasures.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <numeric>
#include <PageAreas.h>
#include <PageObjectsSource.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <Separators.h>
#include <utility>
#include <vector>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr int MinSide = 2; // text heights
constexpr int MinCommonShare = 4; // one part in so many
constexpr int MaxContactGap = 2; // pixels; the ends of a stroke may go with the rule

// Sets of strokes that hang together.
class CStrokeSets {
public:
    explicit CStrokeSets(int count) : parents(count) { std::iota(parents.begin(), parents.end(), 0); }

    int Find(int stroke) {
        // Each stroke passed on the way is hung on the parent of its parent, which shortens later
        // searches.
        while (parents[stroke] != stroke)
            stroke = parents[stroke] = parents[parents[stroke]];
        return stroke;
    }
    // When both are in one set already, its root is just made its own parent again, so repeated
    // joins do no harm.
    void Join(int first, int second) { parents[Find(first)] = Find(second); }

private:
    std::vector<int> parents;
};

bool isPicture(const CFoundBlock& block) {
    return block.GetType() == FBT_Picture &&
        Kst::ClassCast<const CFoundPictureBlock>(&block).GetKind() == CFoundPictureBlock::PictureKind;
}

// The share is taken of the smaller of the two, so a small piece in a large drawing counts as well
// as a large block around a small one. With areas of 10000 and 160000 an overlap above 2500 is
// enough.
bool isPartOf(const CFoundBlock& block, const CSRect& drawing) {
    const CSRect& rect = block.GetRect();
    return (block.GetType() == FBT_Chart || isPicture(block)) &&
        MinCommonShare * IntersectRects(rect, drawing).Area() > std::min(rect.Area(), drawing.Area());
}

// Whether the block keeps the drawing from being whole. Texts don't, as they have no word there.
bool isInTheWay(const CFoundBlock& block, const CSRect& drawing) {
    // The region is asked and not the rectangle, so a block that bends around the drawing does not
    // count. A picture that overlaps too little to be a part is not in the way either and stays as
    // it is, but such a chart is.
    return !isPicture(block) && block.GetType() != FBT_Text && block.GetRegion()->IntersectsRect(drawing);
}

}

CWholeDrawingsFinder::CWholeDrawingsFinder(Scrivo::IPageObjects* pageObjects)
    : pageObjects(pageObjects), textHeight(MeasureTextHeight(*pageObjects)) {
}

CWholeDrawingsFinder::~CWholeDrawingsFinder() = default;

void CWholeDrawingsFinder::Complete(CFoundBlocks& blocks) const {
    for (const CSRect& outline : findOutlines()) {
        CFoundBlocks parts;
        bool isFree = true;
        for (const Kst::CPtr<CFoundBlock>& block : blocks) {
            if (isPartOf(*block, outline))
                parts.Add(block);
            else
                isFree = isFree && !isInTheWay(*block, outline);
        }
        if (!isFree)
            continue;
        if (parts.IsEmpty()) {
            blocks.Add(new CFoundPictureBlock(CreateRegion(outline).Ptr(), CFoundPictureBlock::PictureKind));
            continue;
        }
        // A chart says more than a picture.
        const auto chart = std::ranges::find_if(
            parts, [](const Kst::CPtr<CFoundBlock>& part) { return part->GetType() == FBT_Chart; });
        const Kst::CPtr<CFoundBlock> whole = chart != parts.end() ? *chart : parts.First();
        CSRect rect = outline;
        for (const Kst::CPtr<CFoundBlock>& part : parts) {
            // The rectangle of a flow chart with text in it may reach beyond the drawing, so it
            // must not widen the outline. If that chart is the block that is kept, it is cut down
            // to the outline and the other parts.
            if (!hasTextAround(*part))
                rect.UnionRect(part->GetRect());
        }
        whole->SetRect(rect);
        // Blocks are compared by address, so only the very parts gathered above go, and the one
        // that now stands for the whole is spared.
        RemoveIf(blocks, [&](const Kst::CPtr<CFoundBlock>& block) {
            return block.Ptr() != whole.Ptr() &&
                std::ranges::any_of(parts, [&block](const auto& part) { return part.Ptr() == block.Ptr(); });
        });
    }
}

Kst::CArray<CSRect> CWholeDrawingsFinder::findOutlines() const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    CAreasList strokes;
    const auto addStrokes = [&strokes](const auto& added) {
        for (const CRectangularArea* stroke : added)
            strokes.Add(stroke);
    };
    // The rules must come first: indices below rulesCount are taken for rules in the loops further
    // down.
    addStrokes(objects.GetHorzBlackSeparators());
    addStrokes(objects.GetVertBlackSeparators());
    const int rulesCount = strokes.Size();
    addStrokes(objects.GetRasterComponents());
    addStrokes(objects.GetExtraRasterComponents());

    CRectangularAreasMapBody map(strokes.Size());
    // The map answers with the places at which objects were added, and these are used as indices
    // of the sets. So the order has to be that of the strokes.
    for (const CRectangularArea* stroke : strokes)
        map.AddObject(stroke);
    CStrokeSets sets(strokes.Size());
    // Only rules look for what they touch. Two components are joined by way of a rule and never
    // directly, so the letters of plain text don't grow into a drawing.
    for (int i = 0; i < rulesCount; i++) {
        const CSRect surroundings = InflatedRect(strokes[i]->GetRect(), MaxContactGap);
        const CObjectsSet touching = map.GetNearbyRectObjectsSet(surroundings);
        for (int other = touching.FindFirst(); other != -1; other = touching.FindNext(other))
            sets.Join(i, other);
    }
    // Only the entry at the root of a set gets an extent, the others stay empty.
    std::vector<CSRect> extents(strokes.Size());
    for (int i = 0; i < strokes.Size(); i++)
        extents[sets.Find(i)].UnionRect(strokes[i]->GetRect());
    Kst::CArray<CSRect> outlines;
    for (int i = 0; i < rulesCount; i++) {
        // Taking the extent out lets a set with several rules give one outline: its next rule
        // finds an empty rectangle, which is too small for a drawing when the text height is above
        // 0. Sets without a rule are not asked for at all.
        const CSRect outline = std::exchange(extents[sets.Find(i)], CSRect());
        if (isDrawing(outline))
            outlines.Add(outline);
    }
    return outlines;
}

// Whether text of the page stands in the part: all labels of a flow chart stand inside its outline.
bool CWholeDrawingsFinder::hasTextAround(const CFoundBlock& part) const {
    if (part.GetType() != FBT_Chart)
        return false;
    const CChart* const chart = Kst::ClassCast<const CFoundChartBlock>(&part).GetChart();
    return chart != nullptr && chart->GetType() == CT_Flow &&
        GetTextArea(part.GetRect(), *pageObjects->GetExtractedObjects()) > 0;
}

bool CWholeDrawingsFinder::isDrawing(const CSRect& outline) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    const auto isMark = [](const CRectangularArea& word) {
        return static_cast<const CWordFragment&>(word).GetQuality() <= CQuality::WorstQuality;
    };
    // With a text height of 30 the shorter side must have 60 pixels. The last condition wants at
    // least one word of the worst quality inside, so a bare frame or an empty grid is no drawing.
    return std::min(outline.Width(), outline.Height()) >= MinSide * textHeight && GetTextArea(outline, objects) == 0 &&
        objects.GetWordFragments().GetMap().HasAreaInRect(outline, isMark);
}

}
