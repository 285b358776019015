/*
 * Turns blocks of text into the analysed areas of page.TextAreas. Build first joins touching
 * blocks, then what shares a box of separators, keeping normal and inverted text in separate
 * lists. Each list then passes through correctRegions, which cuts out pictures, splits what falls
 * apart, adds margins and resolves overlaps. The pictures, boxes, lines and text height of the
 * page must be set before, and ReadTextAreas can read the areas afterwards.
 */
#include "Models/ComplexPictures/TextAreaRegions.h"

#include "Finders/PageCuts/RxycBlock.h"
#include "Finders/PageCuts/RxycCoverage.h"
#include "Finders/PageCuts/RxycPage.h"
#include "Models/ComplexPictures/TextAreaReading.h"
#include <algorithm>
#include <ArrayTools.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

namespace {

using CRegions = Kst::CArray<Kst::CPtr<Image::IRegion>>;

const Kst::rational Margin(3, 2); // points
const CQuality MinLineQuality = 408;
const CQuality SureLineQuality = 681;

// Keeps references to its arguments, so it must not outlive them. The marks in isUsed stay set, so
// one object serves for one Build.
class CTextAreasBuilder {
public:
    CTextAreasBuilder(const CRxycCoverage& coverage, const Image::IRegion& textRegion, CComplexPicturesPage& page)
        : blocks(coverage.GetBlocks()), rxycPage(coverage.GetPage()), textRegion(textRegion), page(page) {
        isUsed.SetSize(blocks.Size());
    }

    void Build() {
        CRegions regions[2]; // by inversion
        for (int i = 0; i < blocks.Size(); i++) {
            if (isUsed[i])
                continue;
            const bool isInverted = blocks[i]->HasFlag(RBF_Inverted);
            CSRect rect = blocks[i]->GetRect();
            // A failed join may already have enlarged rect, but then the region of the block
            // itself is copied and rect is not used.
            regions[isInverted].Add(
                joinTouchingBlocks(rect, isInverted) ? CreateRegion(rect) : blocks[i]->GetRegion()->Copy());
            isUsed[i] = true;
        }
        joinInBoxes(regions[true], regions[false]);
        joinInBoxes(regions[false], regions[true]);
        // Normal text goes first: its areas are in page.TextAreas when the inverted regions are
        // corrected, and are subtracted from them.
        addTextAreas(regions[false], false);
        addTextAreas(regions[true], true);
    }

private:
    const Kst::CArray<CRxycBlock*>& blocks;
    CRxycPage& rxycPage;
    const Image::IRegion& textRegion;
    CComplexPicturesPage& page;
    Kst::CArray<bool> isUsed;

    // Blocks join unless one of the other kind, or one that belongs to another area, touches them. The rectangle
    // becomes that of all.
    bool joinTouchingBlocks(CSRect& rect, bool isInverted) {
        Kst::CArray<int> joined;
        // Repeats until a pass adds nothing, since a grown rectangle can reach blocks checked
        // earlier. The first block found is the starting one itself. If it spans columns 0 to 50,
        // it widens rect to -1 to 51, so a block starting at 50 now overlaps and joins.
        for (int oldCount = -1; oldCount != joined.Size();) {
            oldCount = joined.Size();
            for (int i = 0; i < blocks.Size(); i++) {
                if (!DoRectsOverlap(blocks[i]->GetRect(), rect) || joined.Find(i) != -1)
                    continue;
                // Gives up the whole join. No block has been marked yet, so the others stay free
                // for later attempts.
                if (isUsed[i] || blocks[i]->HasFlag(RBF_Inverted) != isInverted)
                    return false;
                joined.Add(i);
                rect.UnionRect(InflatedRect(blocks[i]->GetRect(), 1));
            }
        }
        if (joined.Size() < 2)
            return false;
        for (const int index : joined)
            isUsed[index] = true;
        return true;
    }

    // Blocks in one box join unless text of the other kind reaches into it.
    void joinInBoxes(const CRegions& otherRegions, CRegions& regions) const {
        const CSRect bounds(textRegion.GetBoundingRect());
        CRegions joinedRegions;
        for (const CSeparatorsBox& box : page.SeparatorsBoxes) {
            const auto isInBox = [&box](const Kst::CPtr<Image::IRegion>& region) {
                return region->IntersectsRect(box.Rect);
            };
            if (!bounds.IncludesRect(box.Rect) || !textRegion.ContainsRect(box.Rect) ||
                std::ranges::any_of(otherRegions, isInBox) || std::ranges::none_of(regions, isInBox))
                continue;
            const Kst::CPtr<Image::IRegion> joined = CreateRegion(box.Rect);
            // The predicate also unites each region with the box before it is removed. Joined
            // regions are kept apart until the end, so a region that reaches into two boxes goes
            // to the first one that takes it.
            RemoveIf(regions, [&](const Kst::CPtr<Image::IRegion>& region) {
                const bool isJoined = isInBox(region);
                if (isJoined)
                    joined->Unite(*region);
                return isJoined;
            });
            joinedRegions.Add(joined);
        }
        regions.Append(joinedRegions);
    }

    void addTextAreas(CRegions& regions, bool isInverted) {
        correctRegions(regions);
        for (const Kst::CPtr<Image::IRegion>& region : regions) {
            CTextArea area;
            area.Context = page.Context;
            area.Context.SetAnalysedArea(region.Ptr());
            area.Context.SetRxycPage(isInverted ? nullptr : &rxycPage);
            area.Context.AddAnalysisFlags(AF_ProhibitPictures | AF_ProhibitCharts);
            // ReadTextAreas asks for DM_InvertedModel to choose the generator.
            area.Context.SetRequestedModels(TextAreaModels | (isInverted ? GetModelsMask(DM_InvertedModel) : 0));
            page.TextAreas.Add(area);
        }
    }

    // A small picture with text on it is cut out as well.
    void subtractPictures(Image::IRegion& region) const {
        for (const CPictureRegion& picture : page.Pictures) {
            // Pictures without text always go. In a region of 1000 pixels, one with text goes at
            // 249 but stays at 250, and the text on it can be read with the area.
            if (!picture.IsText || 4 * picture.Rect.Area() < region.GetArea())
                region.SubtractRegion(*picture.Region);
        }
    }

    // Answers connected regions with a margin around them, as far as there is room.
    void correctRegions(CRegions& regions) const {
        const int margin = ConvertPointsToPixels(Margin, page.Objects.GetResolution());
        // Parts appended at the end are not visited again, and need not be, as they are connected.
        // A region with nothing left has no parts and just disappears.
        for (int i = regions.Size() - 1; i >= 0; i--) {
            subtractPictures(*regions[i]);
            CRegions parts;
            regions[i]->GetComponents(parts, false);
            if (parts.Size() != 1) {
                regions.DeleteAt(i);
                regions.Append(parts);
            }
        }
        CRegions cores;
        for (const Kst::CPtr<Image::IRegion>& region : regions) {
            cores.Add(region->Copy());
            region->Inflate(margin, margin);
        }
        // Going backward keeps regions[i] and cores[i] in step after a deletion, as only entries
        // behind i have moved.
        for (int i = regions.Size() - 1; i >= 0; i--) {
            Image::IRegion& region = *regions[i];
            bool isCut = false;
            const auto subtract = [&](const Image::IRegion& other) {
                if (region.Intersects(other)) {
                    region.SubtractRegion(other);
                    isCut = true;
                }
            };
            for (const CTextArea& area : page.TextAreas)
                subtract(*area.Context.GetAnalysedArea());
            for (int j = 0; j < regions.Size(); j++) {
                if (j != i)
                    subtract(*regions[j]);
            }
            // The margin of a neighbour can bite into the text itself, which the core restores.
            // With a margin of 3, let A end at column 100 and B start at 102. B is cut back to 103
            // and restored to 102; A then keeps its margin up to 102.
            if (isCut)
                region.Unite(*cores[i]);
            // The margin may have grown back into pictures or out of the area.
            subtractPictures(region);
            region.Intersect(page.Area);
            if (region.IsEmpty())
                regions.DeleteAt(i);
            else
                trimBesideGaps(region);
        }
    }

    // Cuts off pieces without text beside a gap in the rows of the region.
    void trimBesideGaps(Image::IRegion& region) const {
        if (!HasWideRowGaps(region, 0, 0))
            return;
        const Kst::CPtr<Image::IRegion> gaps = region.Copy();
        SimplifyRegion(*gaps);
        // What SimplifyRegion added to the copy are the gaps.
        gaps->SubtractRegion(region);
        CRegions parts;
        gaps->GetComponents(parts, false);
        for (const Kst::CPtr<Image::IRegion>& gap : parts) {
            // Taken anew for each gap, because an earlier cut may have made the region narrower.
            const CSRect bounds(region.GetBoundingRect());
            const Kst::CPtr<Image::IRegion> sides[] = {
                CreateLeftFillRegion(bounds.Left, *gap), CreateRightFillRegion(*gap, bounds.Right)};
            for (const Kst::CPtr<Image::IRegion>& side : sides) {
                side->Intersect(region);
                // At most one side is cut for a gap, the left one first, so the region cannot lose
                // both.
                if (!hasTextLine(*side)) {
                    region.SubtractRegion(*side);
                    break;
                }
            }
        }
    }

    bool hasTextLine(const Image::IRegion& piece) const {
        const CSRect bounds(piece.GetBoundingRect());
        if (2 * bounds.Width() < page.TextHeight)
            return false;
        const Kst::CArray<CLineFragment*> lines = FindObjects(*page.Lines, bounds);
        return std::ranges::any_of(lines, [&](const CLineFragment* line) {
            const CSRect& rect = line->GetRect();
            const CQuality quality = line->GetTextQuality();
            // Above SureLineQuality the shape does not matter. Below it the integer quotient must
            // exceed 3: at height 10, a width of 39 fails and 40 passes, provided the text height
            // is under 30.
            return quality > MinLineQuality && piece.IntersectsRect(rect) &&
                (quality > SureLineQuality ||
                    (rect.Width() / std::max(rect.Height(), 1) > 3 && page.TextHeight < 3 * rect.Height()));
        });
    }
};

}

void CreateTextAreas(const CRxycCoverage& coverage, const Image::IRegion& textRegion, CComplexPicturesPage& page) {
    CTextAreasBuilder(coverage, textRegion, page).Build();
}

}
