/*
 * Reads an area as columns whose shapes a structure finder traces, with optional parts above and
 * below. The band of the columns and the outer parts come first, as they bound the area and the
 * rows given to the finder. Then each candidate extent is tried, from the most columns to the
 * fewest, and the first structure that passes all tests and is read well enough becomes the
 * result. Outer parts that grew for a rejected structure stay so for the next ones.
 */
#include "Finders/ColumnGaps/MultyColumnKernelRectsFinder.h"
#include "Finders/ColumnGaps/MultyColumnStructureFinder.h"
#include "Models/Columns/MultyColumn/ColumnsBand.h"
#include "Models/Columns/MultyColumn/ColumnSetRating.h"
#include "Models/Columns/MultyColumn/ColumnsSearch.h"
#include "Models/Columns/MultyColumn/CrossingRules.h"
#include "Models/Columns/MultyColumn/OtherRegions.h"
#include "Models/Columns/MultyColumnDocumentModelInstance.h"
#include <algorithm>
#include <IntervalTools.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Region.h>
#include <RegionTools.h>

namespace Folian {

namespace {

// Compared with the raw quality of the instance; a worse structure is dropped and the search goes
// on.
constexpr CQuality MinInstanceQuality = 512;
const Kst::rational AreaMargin(3, 2); // points
const Kst::rational MaxPartShare(1, 2); // of what stands above or below, in heights of the columns
constexpr int LargeLinesCount = 2;

CShortInterval getRows(const CRegions& regions) {
    CShortInterval rows;
    for (const Kst::CPtr<Image::IRegion>& region : regions) {
        const Kst::CRect rect = region->GetBoundingRect();
        rows = UniteIntervals(rows, {rect.Top, rect.Bottom});
    }
    return rows;
}

// Serves one call of Read: the band and the outer parts are filled at its start and changed while
// structures are tried.
class CTracedColumnsReader {
public:
    explicit CTracedColumnsReader(CColumnsSearch& search) : search(search), area(search.Area) {}

    Kst::CPtr<CMultyColumnDocumentModelInstance> Read() {
        if (!FindColumnsBand(area, band))
            return nullptr;
        const Kst::CPtr<Scrivo::IPageObjects> pageObjects = &area.PageObjects;
        Kst::CMap<int, CSRect> extents;
        CMultyColumnKernelRectsFinder(
            pageObjects, area.Context.GetAnalysedArea()->Copy(), area.Measures, MinColumnsCount, MaxColumnsCount)
            .FindKernelRects(extents);
        // The order saves work: the outer parts are analysed only when there are extents to try. A
        // part that is there but cannot be read, or is too high, ends the whole attempt.
        if (extents.IsEmpty() || !readPart(band.Upper, outerParts.Upper) || !readPart(band.Lower, outerParts.Lower))
            return nullptr;

        const Kst::CPtr<Image::IRegion> columnsArea = createColumnsArea();
        CRegions incutRegions;
        for (const CSRect& rect : area.IncutRects)
            incutRegions.Add(CreateRegion(rect));
        CMultyColumnStructureFinder finder(
            pageObjects.Ptr(), columnsArea, collectExpectedGaps(extents), getRequiredRows(*columnsArea), incutRegions);
        // More columns go first, so a structure with fewer is tried only when none with more could
        // be read.
        for (int count = MaxColumnsCount; count >= MinColumnsCount; count--) {
            Kst::CArray<CSRect*> countExtents;
            extents.GetAll(count, countExtents);
            for (const CSRect* extent : countExtents) {
                CRegions columns;
                CRegions others;
                if (!finder.FindStructure(count, *extent, columns, others))
                    continue;
                if (const auto instance = readStructure(columns, others))
                    return instance;
            }
        }
        return nullptr;
    }

private:
    CColumnsSearch& search;
    const CColumnsArea& area;
    CColumnsBand band;
    COuterParts outerParts;

    // What the finder needs

    CSRect inflate(const CSRect& rect) const {
        const int margin = ConvertPointsToPixels(AreaMargin, area.Resolution);
        return IntersectRects(InflatedRect(rect, margin), area.Context.GetAnalysedAreaRect());
    }

    // An empty rectangle is a success without a part. Otherwise the widened rectangle is kept in
    // the band, where replacePart later unites it with a region.
    bool readPart(CSRect& rect, Kst::CPtr<CDocumentModelInstance>& part) {
        if (rect.IsEmpty())
            return true;
        rect = inflate(rect);
        part = search.NestedAnalysis.ReadPart(rect);
        return part != nullptr && IsPartLowEnough(*part, band.Columns.Height());
    }

    Kst::CPtr<Image::IRegion> createColumnsArea() const {
        // Works on a copy, as the analysed area of the context must not shrink.
        Kst::CPtr<Image::IRegion> region = area.Context.GetAnalysedArea()->Copy();
        region->IntersectRect(inflate(band.Columns));
        return region;
    }

    static Kst::CArray<int> collectExpectedGaps(const Kst::CMap<int, CSRect>& extents) {
        Kst::CArray<int> gaps;
        for (int count = MinColumnsCount; count <= MaxColumnsCount; count++) {
            const CSRect* const extent = extents.Find(count);
            // Even divisions of the extent: from 100 with a width of 1200, 3 columns expect gaps
            // at 500 and 900.
            for (int i = 1; extent != nullptr && i < count; i++)
                gaps.Add(extent->Left + extent->Width() * i / count);
        }
        return gaps;
    }

    // What is left of the text when the highest possible parts above and below are taken away.
    CShortInterval getRequiredRows(const Image::IRegion& columnsArea) const {
        const Kst::CRect areaRect = columnsArea.GetBoundingRect();
        // A part may be half as high as the columns, which is a third of both together. Text 900
        // high gives 300, so the middle 300 rows remain. An outer part that was read narrows them
        // further by its two tallest lines.
        const int partHeight = (area.TextRect.Height() * MaxPartShare / (1 + MaxPartShare)).Round();
        CShortInterval rows(area.TextRect.Top + partHeight, area.TextRect.Bottom - partHeight);
        if (outerParts.Upper != nullptr)
            rows.Begin += SumTallestLineHeights(*outerParts.Upper, LargeLinesCount);
        if (outerParts.Lower != nullptr)
            rows.End -= SumTallestLineHeights(*outerParts.Lower, LargeLinesCount);
        rows = {std::max<int>(rows.Begin, areaRect.Top), std::min<int>(rows.End, areaRect.Bottom)};
        return rows.IsEmpty() ? CShortInterval() : rows;
    }

    // Structures

    Kst::CPtr<CMultyColumnDocumentModelInstance> readStructure(const CRegions& columns, CRegions& others) {
        if (search.KnownColumnSets.Has(columns))
            return nullptr;
        DivideOtherRegions(area, columns, others);
        Kst::CPtr<Image::IRegion> upperRegion;
        Kst::CPtr<Image::IRegion> lowerRegion;
        if (doOthersOverlapColumns(columns, others) || !detachOuterRegions(columns, others, upperRegion, lowerRegion) ||
            !areOthersNear(columns, others) || !areColumnsUnbroken(columns))
            return nullptr;

        // Measured after the outer regions have left the others, so that it holds only the columns
        // and what stands among them.
        const int height = UniteIntervals(getRows(columns), getRows(others)).Length();
        if (!replacePart(band.Upper, upperRegion, height, outerParts.Upper) ||
            !replacePart(band.Lower, lowerRegion, height, outerParts.Lower))
            return nullptr;

        CColumnSet columnSet;
        Kst::CArray<CColumnIncut> columnIncuts;
        if (!search.ReadColumns(columns, others, columnSet.Columns, columnIncuts))
            return nullptr;
        for (const Kst::CPtr<Image::IRegion>& other : others) {
            if (HasRuleThroughColumns(area, *other, columnSet.Columns))
                return nullptr;
        }
        // Comes after replacePart, as the areas of the final outer parts are passed on to the
        // reading of the incuts.
        columnSet.Incuts = ReadIncuts(area, search.NestedAnalysis, columnIncuts, others, outerParts);
        columnSet.UpperPart = outerParts.Upper;
        columnSet.LowerPart = outerParts.Lower;
        const Kst::CPtr<CMultyColumnDocumentModelInstance> instance =
            CreateMultyColumnInstance(area, columnSet, CQuality::BestQuality);
        if (instance == nullptr || instance->GetRawQuality() < MinInstanceQuality)
            return nullptr;
        // Bit n stands for n columns. Only a set without any incuts clears the bit of its count.
        if (columnSet.Incuts.IsEmpty())
            search.CountsForBounds &= ~(1u << columns.Size());
        return instance;
    }

    bool doOthersOverlapColumns(const CRegions& columns, const CRegions& others) const {
        const int textHeight = area.Measures.TextHeight;
        // A small overlap is tolerated: at a text height of 30, anything below 4500 pixels. The
        // product is made in 64 bits to avoid an overflow.
        const std::int64_t minArea = 5LL * textHeight * textHeight;
        for (const Kst::CPtr<Image::IRegion>& other : others) {
            for (const Kst::CPtr<Image::IRegion>& column : columns) {
                if (column->GetCommonArea(*other) >= minArea)
                    return true;
            }
        }
        return false;
    }

    // What lies wholly above or below the columns belongs to the outer parts. False for more than one on a side.
    static bool detachOuterRegions(const CRegions& columns, CRegions& others, Kst::CPtr<Image::IRegion>& upperRegion,
        Kst::CPtr<Image::IRegion>& lowerRegion) {
        const CShortInterval columnsRows = getRows(columns);
        int upper = -1;
        int lower = -1;
        for (int i = 0; i < others.Size(); i++) {
            const Kst::CRect rect = others[i]->GetBoundingRect();
            // A region that shares rows with the columns, or just touches them, stays among the
            // others.
            if (rect.Bottom >= columnsRows.Begin && rect.Top <= columnsRows.End)
                continue;
            int& side = rect.Bottom < columnsRows.Begin ? upper : lower;
            if (side != -1)
                return false;
            side = i;
        }
        // Beside something else it is no part over the whole width.
        const CShortInterval upperRows = upper == -1 ? CShortInterval() : getRows({others[upper]});
        const CShortInterval lowerRows = lower == -1 ? CShortInterval() : getRows({others[lower]});
        // Keeps the first indices in copies, as upper and lower may be reset within the loop, and
        // a region must not be compared with itself. A region that loses its place as a part
        // remains in the others.
        for (int i = 0, size = others.Size(), first = upper, last = lower; i < size; i++) {
            if (i == first || i == last)
                continue;
            const Kst::CRect rect = others[i]->GetBoundingRect();
            if (rect.Top < upperRows.End)
                upper = -1;
            if (lower != -1 && rect.Bottom > lowerRows.Begin)
                lower = -1;
        }
        const auto detach = [&others](int index, Kst::CPtr<Image::IRegion>& region) {
            if (index == -1)
                return;
            region = others[index];
            others.DeleteAt(index);
        };
        // The larger index goes first, as deleting the smaller one would shift it. With upper 0
        // and lower 2, the lower region is taken out at 2, then the upper one at 0.
        detach(std::max(upper, lower), upper > lower ? upperRegion : lowerRegion);
        detach(std::min(upper, lower), upper > lower ? lowerRegion : upperRegion);
        return true;
    }

    static bool areOthersNear(const CRegions& columns, const CRegions& others) {
        if (others.IsEmpty())
            return true;
        const CShortInterval columnsRows = getRows(columns);
        const CShortInterval othersRows = getRows(others);
        // The others may pass the columns by half their height on either side: by 300 for columns
        // 600 high. A difference below zero, where they end within the columns, passes too.
        const Kst::rational reach = columnsRows.Length() * MaxPartShare;
        return columnsRows.Begin - othersRows.Begin <= reach && othersRows.End - columnsRows.End <= reach;
    }

    static bool areColumnsUnbroken(const CRegions& columns) {
        Kst::CArray<CShortInterval> rows;
        for (const Kst::CPtr<Image::IRegion>& column : columns) {
            CRegions parts;
            column->GetComponents(parts, false);
            for (const Kst::CPtr<Image::IRegion>& part : parts)
                rows.Add(getRows({part}));
        }
        // A gap in one column does no harm while another column covers its rows. Two columns that
        // both have 0 to 300 and 400 to 700 leave two intervals, so the structure is broken.
        MergeIntervals(rows, 0);
        return rows.Size() < 2;
    }

    // The part grows over the region. It stays so for the structures that follow.
    bool replacePart(const CSRect& partRect, const Kst::CPtr<Image::IRegion>& region, int columnsHeight,
        Kst::CPtr<CDocumentModelInstance>& part) {
        if (region == nullptr)
            return true;
        // Reads the united rectangle anew instead of adding to the old part. On failure the old
        // part stays in place.
        const Kst::CPtr<CDocumentModelInstance> newPart =
            search.NestedAnalysis.ReadPart(UniteRects(CSRect(region->GetBoundingRect()), partRect));
        if (newPart == nullptr || !IsPartLowEnough(*newPart, columnsHeight))
            return false;
        part = newPart;
        return true;
    }
};

}

// Returns null when no structure could be read. Each call has a reader of its own, so outer parts
// do not pass from one call to the next; what changes in the search object remains.
Kst::CPtr<CMultyColumnDocumentModelInstance> ReadTracedColumns(CColumnsSearch& search) {
    return CTracedColumnsReader(search).Read();
}

}
