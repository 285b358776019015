/*
 * Sorts the spanning groups and the unused incuts by their place against the columns: above,
 * below, or beside them as obstacles. Each of the two outer rectangles is first judged by the
 * blocks in it, which needs no reading, then grown into the free space around it, read as one
 * column and judged again by its real lines. In both tests a part may be half as high as the
 * columns, after its tallest lines are taken off if need be.
 */
#include "Models/Columns/MultyColumn/OuterParts.h"

#include "Finders/PageCuts/RxycBlock.h"
#include "Models/Columns/SingleColumnDocumentModelInstance.h"
#include "Models/Framework/ModelInstances.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <IntervalTools.h>
#include <numeric>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Region.h>

namespace Folian {

namespace {

constexpr int LargeLinesCount = 2; // that are not counted
const Kst::rational PartMargin(3, 2); // points

// Null when the part was not read as a single column.
const CTextColumnDocumentModelObject* findTextColumn(const CDocumentModelInstance& part) {
    const auto* const instance = FindModelInstance<CSingleColumnDocumentModelInstance>(&part);
    return instance == nullptr ? nullptr : &instance->GetTextColumn();
}

// The height of so many lines, when each run of blocks is filled with lines as high as its highest ones.
int estimateTallestLinesHeight(const Kst::CArray<const CRxycBlock*>& blocks, int linesCount) {
    // Blocks side by side share a run, so their rows count once.
    Kst::CArray<CShortInterval> runs;
    for (const CRxycBlock* block : blocks)
        runs.Add({block->GetTop(), block->GetBottom()});
    MergeIntervals(runs, 0);

    struct CRun {
        int Height;
        int LineHeight;
    };
    Kst::CArray<CRun> records;
    for (const CShortInterval& run : runs) {
        int lineHeight = 0;
        for (const CRxycBlock* block : blocks) {
            if (run.Begin <= block->GetTop() && block->GetBottom() <= run.End)
                lineHeight = std::max(lineHeight, block->GetTextHeight());
        }
        // Runs without a text height are dropped, as the height is a divisor below.
        if (lineHeight > 0)
            records.Add({run.Length(), lineHeight});
    }
    records.QuickSort([](const CRun& a, const CRun& b) { return a.LineHeight > b.LineHeight; });

    int sum = 0;
    for (const CRun& record : records) {
        // For two lines, a run 60 high with lines of 50 gives one, and a run 90 high with lines of
        // 30 gives the other: 50 + 30 = 80.
        const int count = std::min(record.Height / record.LineHeight, linesCount);
        sum += count * record.LineHeight;
        linesCount -= count;
    }
    return sum;
}

// An obstacle limits the side on which it stands, and just when it faces the rectangle. One that
// stands diagonally or overlaps the rectangle changes nothing here.
void limitBox(const CSRect& rect, const CSRect& obstacle, CSRect& box) {
    if (OverlapVertically(obstacle, rect)) {
        if (obstacle.Right <= rect.Left)
            box.Left = std::max(box.Left, obstacle.Right);
        if (rect.Right <= obstacle.Left)
            box.Right = std::min(box.Right, obstacle.Left);
    }
    if (OverlapHorizontally(obstacle, rect)) {
        if (obstacle.Bottom <= rect.Top)
            box.Top = std::max(box.Top, obstacle.Bottom);
        if (rect.Bottom <= obstacle.Top)
            box.Bottom = std::min(box.Bottom, obstacle.Top);
    }
}

}

bool ReadOuterParts(const CColumnsArea& area, CNestedAnalysis& nestedAnalysis, const CRegions& columns,
    const Kst::CArray<CSpanningGroup>& groups, Kst::CDynamicBitSet& usedIncuts, COuterParts& parts) {
    CSRect columnsRect;
    for (const Kst::CPtr<Image::IRegion>& column : columns)
        columnsRect.UnionRect(CSRect(column->GetBoundingRect()));

    Kst::CArray<CSRect> obstacles{columnsRect};
    CSRect upperRect;
    CSRect lowerRect;
    const auto assign = [&](const CSRect& rect) { // true for a part above or below
        // What shares rows with the columns belongs to no outer part, but the parts must not grow
        // over it.
        if (OverlapVertically(columnsRect, rect)) {
            obstacles.Add(rect);
            return false;
        }
        (rect.Top >= columnsRect.Bottom ? lowerRect : upperRect).UnionRect(rect);
        return true;
    };
    for (int i = groups.Size() - 1; i >= 0; i--)
        assign(groups[i].Rect);
    // Incuts already in use are passed over and are not obstacles either. Those beside the columns
    // become obstacles and stay unused. The set is changed even if the function returns false
    // later.
    for (int i = 0; i < area.IncutRects.Size(); i++) {
        if (!usedIncuts.Has(i) && assign(area.IncutRects[i]))
            usedIncuts.Include(i);
    }

    const int columnsHeight = columnsRect.Height();
    if (!IsPartLowEnough(area, upperRect, columnsHeight) || !IsPartLowEnough(area, lowerRect, columnsHeight))
        return false;
    const auto readPart = [&](const CSRect& rect, Kst::CPtr<CDocumentModelInstance>& part) {
        // A missing part is no failure; its pointer is left as it was.
        if (rect.IsEmpty())
            return true;
        part = nestedAnalysis.ReadPart(GrowPartRect(area, IntersectRects(rect, area.TextRect), {}, obstacles));
        return part != nullptr && IsPartLowEnough(*part, columnsHeight);
    };
    return readPart(upperRect, parts.Upper) && readPart(lowerRect, parts.Lower);
}

bool IsPartLowEnough(const CColumnsArea& area, const CSRect& partRect, int columnsHeight) {
    const int height = partRect.Height();
    if (2 * height <= columnsHeight)
        return true;
    Kst::CArray<const CRxycBlock*> blocks;
    for (const CRxycBlock* block : area.Coverage->GetBlocks()) {
        if (partRect.IncludesRect(block->GetRect()))
            blocks.Add(block);
    }
    // Against columns 1000 high, a part of 580 is too high at first, but with two lines of 50
    // taken off, 2 * (580 - 100) = 960 passes.
    return 2 * (height - estimateTallestLinesHeight(blocks, LargeLinesCount)) <= columnsHeight;
}

bool IsPartLowEnough(const CDocumentModelInstance& part, int columnsHeight) {
    // This also meets the condition that SumTallestLineHeights checks.
    if (findTextColumn(part) == nullptr)
        return false;
    const int height = part.GetAnalysedArea()->GetBoundingRect().Height();
    return 2 * height <= columnsHeight || 2 * (height - SumTallestLineHeights(part, LargeLinesCount)) <= columnsHeight;
}

int SumTallestLineHeights(const CDocumentModelInstance& part, int linesCount) {
    const CTextColumnDocumentModelObject* const column = findTextColumn(part);
    Kst::Check(column != nullptr);
    Kst::CArray<int> heights;
    for (const Kst::CPtr<CDocumentModelObject>& object : column->GetObjects()) {
        if (object->GetType() != MOT_Paragraph)
            continue;
        for (const auto& line : Kst::ClassCast<const CParagraphDocumentModelObject>(object).GetLines())
            heights.Add(line->GetRect().Height());
    }
    // The whole height includes the gaps between the lines and objects that are not paragraphs.
    if (heights.Size() <= linesCount)
        return column->GetRegion() == nullptr ? column->GetRect().Height()
                                              : column->GetRegion()->GetBoundingRect().Height();
    heights.QuickSort([](int a, int b) { return a > b; });
    return std::accumulate(heights.begin(), heights.begin() + linesCount, 0);
}

CSRect GrowPartRect(const CColumnsArea& area, const CSRect& rect, const Kst::CArray<CSRect>& incutRects,
    const Kst::CArray<CSRect>& obstacles) {
    CSRect box = area.TextRect;
    const int margin = ConvertPointsToPixels(PartMargin, area.Resolution);
    box.InflateRect(margin, margin);
    box.UnionRect(rect);
    for (const CSRect& obstacle : obstacles)
        limitBox(rect, obstacle, box);
    // Follows the obstacles because an incut is tested against the box that they have left.
    for (const CSRect& incutRect : incutRects) {
        if (!box.IncludesRect(incutRect))
            limitBox(rect, incutRect, box);
    }
    // A diagonal obstacle can still be in the box. For a rectangle with columns 0 to 400 and rows
    // 0 to 100, one at columns 500 to 700 and rows 300 to 500 limits no side, so growing is given
    // up.
    const bool isObstructed =
        std::ranges::any_of(obstacles, [&box](const CSRect& obstacle) { return obstacle.Intersects(box); });
    return isObstructed ? rect : box;
}

}
