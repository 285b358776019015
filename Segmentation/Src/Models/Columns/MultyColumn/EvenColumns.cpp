/*
 * Tries to read an area as a given number of equally wide text columns and builds a model instance
 * from them, or gives nullptr as soon as one step fails. CEvenSlotsBuilder first sorts the blocks
 * into slots and spanning groups; the slots become regions, the regions are read as columns, and
 * the groups are then tested against the text that was read. The steps share the slots member,
 * from which groups are removed once a table or an outer part accounts for them, so the order of
 * the calls in Read matters.
 */
#include "Finders/PageCuts/RxycBlock.h"
#include "Models/Columns/MultyColumn/ColumnRegions.h"
#include "Models/Columns/MultyColumn/ColumnSetRating.h"
#include "Models/Columns/MultyColumn/ColumnsSearch.h"
#include "Models/Columns/MultyColumn/CrossingRules.h"
#include "Models/Columns/MultyColumn/EvenSlots.h"
#include "Models/Columns/MultyColumnDocumentModelInstance.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include <algorithm>
#include <ArrayTools.h>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

namespace {

// A single column below this quality makes the whole set fail.
constexpr CQuality MinColumnQuality = 342;

class CEvenColumnsReader {
public:
    CEvenColumnsReader(CColumnsSearch& search, int columnsCount)
        : search(search), area(search.Area), columnsCount(columnsCount) {}

    Kst::CPtr<CMultyColumnDocumentModelInstance> Read() {
        if (!CEvenSlotsBuilder(area, columnsCount).Build(slots))
            return nullptr;
        CRegions regions;
        CColumnRegionsCreator(area, slots).Create(regions);
        if (std::ranges::any_of(regions, [this](const auto& region) { return isCutByFrame(*region); }))
            return nullptr;
        // Added before the columns are read, so that the set counts as tried even when a later
        // step gives up.
        search.KnownColumnSets.Add(regions);

        COuterParts outerParts;
        // A copy, so that slots.InnerIncuts stays as the builder found it.
        Kst::CDynamicBitSet usedIncuts = slots.InnerIncuts;
        if (!ReadOuterParts(area, search.NestedAnalysis, regions, slots.Groups, usedIncuts, outerParts))
            return nullptr;
        CColumnSet columnSet;
        Kst::CArray<CColumnIncut> columnIncuts;
        if (!search.ReadColumns(regions, collectObstacles(), columnSet.Columns, columnIncuts))
            return nullptr;

        // Has to come before the checks below: a group that was read as part of a table could
        // otherwise make the whole set fail.
        removeGroupsInTables(columnSet.Columns);
        for (const CSpanningGroup& group : slots.Groups) {
            if (!hasTextBeside(group.Rect, columnSet.Columns) ||
                HasRuleThroughColumns(area, *CreateRegion(group.Rect), columnSet.Columns))
                return nullptr;
        }
        // Groups above and below the columns had to pass the checks too; they go only now, so that
        // CreateSpanningRegions gets just those at the height of the columns.
        removeGroupsOfOuterParts(regions);
        CRegions spanningRegions;
        if (!CreateSpanningRegions(area, slots, usedIncuts, columnSet.Columns, columnIncuts, spanningRegions))
            return nullptr;

        columnSet.Incuts = ReadIncuts(area, search.NestedAnalysis, columnIncuts, spanningRegions, outerParts);
        columnSet.UpperPart = outerParts.Upper;
        columnSet.LowerPart = outerParts.Lower;
        // Reached only on success. For three columns this clears bit 3, the value 8.
        search.CountsForBounds &= ~(1u << columnsCount);
        return CreateMultyColumnInstance(area, columnSet, CQuality::BestQuality);
    }

private:
    CColumnsSearch& search;
    CColumnsArea& area;
    const int columnsCount;
    CEvenSlots slots;

    // Does a rule of a frame run into the column from outside?
    bool isCutByFrame(const Image::IRegion& region) const {
        const CSRect regionRect(region.GetBoundingRect());
        const int textHeight = area.Measures.TextHeight;
        const int tolerance = textHeight / 3;
        for (const CSRect& frame : area.FrameRects) {
            if (!frame.Intersects(regionRect))
                continue;
            for (const CSeparatorVariant& separator : area.FrameSeparators) {
                const CSRect& rect = separator.GetRect();
                // Sideways a rule may stick out by a third of the text height, upwards and
                // downwards by nothing. With a text height of 30, a rule that starts 10 pixels
                // left of the column is still inside, one that starts 11 pixels left sticks out.
                const bool sticksOut = rect.Left + tolerance < regionRect.Left ||
                    regionRect.Right < rect.Right - tolerance || rect.Top < regionRect.Top ||
                    regionRect.Bottom < rect.Bottom;
                // Both ends must come within two text heights of the sides of the frame, so short
                // lines inside a wide frame don't count. The last test uses the region itself,
                // since a rule may cross its bounding rectangle without touching it.
                if (sticksOut && frame.IncludesRect(rect) && std::abs(rect.Left - frame.Left) <= 2 * textHeight &&
                    std::abs(rect.Right - frame.Right) <= 2 * textHeight && region.IntersectsRect(rect))
                    return true;
            }
        }
        return false;
    }

    CRegions collectObstacles() const {
        CRegions obstacles;
        for (const CSpanningGroup& group : slots.Groups) {
            // United from the blocks and not taken from the group's Rect, so that the space
            // between the blocks is no obstacle.
            obstacles.Add(CreateRegion());
            for (const CRxycBlock* block : group.Blocks)
                obstacles.Last()->Unite(*block->GetRegion());
        }
        for (const CSRect& rect : area.IncutRects)
            obstacles.Add(CreateRegion(rect));
        return obstacles;
    }

    void removeGroupsInTables(const CTextColumns& columns) {
        for (const Kst::CPtr<CTextColumnDocumentModelObject>& column : columns) {
            for (const Kst::CPtr<CDocumentModelObject>& object : column->GetObjects()) {
                if (object->GetType() != MOT_Table)
                    continue;
                const CSRect& tableRect = Kst::ClassCast<const CTableDocumentModelObject>(object).GetTableInfo().Rect;
                RemoveIf(slots.Groups, [&](const auto& group) { return tableRect.IncludesRect(group.Rect); });
            }
        }
    }

    void removeGroupsOfOuterParts(const CRegions& regions) {
        CSRect columnsRect;
        for (const Kst::CPtr<Image::IRegion>& region : regions)
            columnsRect.UnionRect(CSRect(region->GetBoundingRect()));
        // Keeps a group that shares some height with the common bounds of all columns, even if it
        // sticks out above or below.
        RemoveIf(slots.Groups, [&](const auto& group) { return !OverlapVertically(group.Rect, columnsRect); });
    }

    // What stands between the rows of the columns must have something of them at its side.
    static bool hasTextBeside(const CSRect& rect, const CTextColumns& columns) {
        // True when at least one column starts at or above the group and ends at or below it.
        // Other groups pass without a further test.
        const bool isBetweenRows = std::ranges::any_of(columns,
            [&rect](const auto& column) { return column->GetTop() <= rect.Top && rect.Bottom <= column->GetBottom(); });
        const auto reachesOut = [&rect](const CRectangularArea& object) {
            return OverlapVertically(object.GetRect(), rect) &&
                (object.GetLeft() < rect.Left || rect.Right < object.GetRight());
        };
        // The column's own rectangle is not enough, since it also spans empty space between its
        // objects. For a group from 100 to 500, an object from 50 to 480 at the same height
        // reaches out, one from 120 to 480 does not.
        return !isBetweenRows || std::ranges::any_of(columns, [&](const auto& column) {
            return reachesOut(*column) &&
                std::ranges::any_of(column->GetObjects(), [&](const auto& object) { return reachesOut(*object); });
        });
    }
};

}

// Looks for empty regions before it reads the first one, so that no reading is wasted on a set
// that must fail. When a later column fails, columns and columnIncuts keep what the earlier ones
// gave, so a caller must drop both on false.
bool CColumnsSearch::ReadColumns(const CRegions& regions, const CRegions& obstacles, CTextColumns& columns,
    Kst::CArray<CColumnIncut>& columnIncuts) {
    for (const Kst::CPtr<Image::IRegion>& region : regions) {
        if (region->IsEmpty())
            return false;
    }
    for (const Kst::CPtr<Image::IRegion>& region : regions) {
        const CReadColumn column = ColumnReader.Read(*region, obstacles);
        if (column.Column == nullptr || column.Quality < MinColumnQuality)
            return false;
        columns.Add(column.Column);
        for (const CTextColumnIncut& incut : column.Incuts)
            columnIncuts.Add({incut, region});
    }
    return true;
}

Kst::CPtr<CMultyColumnDocumentModelInstance> ReadEvenColumns(CColumnsSearch& search, int columnsCount) {
    return CEvenColumnsReader(search, columnsCount).Read();
}

}
