/*
 * Lowers the quality of titles whose side gaps run on through the body of the page. Lines of
 * tolerable text quality and a wall at each side of the area go into a graph of white rectangles,
 * built once for top and bottom titles. For each title the rater picks the outermost gap on either
 * side, follows the chain of gaps inwards and counts those whose bordering lines are aligned with
 * the lines at the first gap. The higher the count, the lower the factor that is multiplied into
 * the title's quality.
 */
#include "Finders/RunningTitles/TitleSideGaps.h"
#include <algorithm>
#include <cstdlib>
#include <IntervalTools.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <SeparatedObject.h>
#include <WhiteRectsGraph.h>

namespace Folian {

namespace {

using CGraphCreator = CWhiteRectsGraphCreator<CSeparatedObject>;
using CGraph = CGraphCreator::CWhiteRectsGraph;
using CGap = CGraphCreator::CWhiteRectsGraphNode;

constexpr CQuality MinTextQuality = 512;
// One aligned gap costs nothing, two cost a third, three cost two thirds, and four leave nothing.
constexpr CQualityRange<long long> AlignedGapsRange = {1, 4};

// The walls at the sides of the area have no line, so white space that ends at one of them is no
// gap between texts.
bool isBetweenLines(const CGap& gap) {
    return gap.GetLeftObject()->GetLine() != nullptr && gap.GetRightObject()->GetLine() != nullptr;
}

class CGapsRater {
public:
    CGapsRater(const CTitlesSearchData& data, const CGraph& graph, bool isTop)
        : data(data), graph(graph), isTop(isTop) {}

    CQuality CalculateQuality(const CHorzRunningTitleHypothesis& title) const {
        const CGap* leftGap = nullptr;
        const CGap* rightGap = nullptr;
        for (const CGap* gap = graph.GetFirstNode(); gap != nullptr; gap = graph.GetNextNode(gap)) {
            // A gap over the title's own columns, such as one between two of its lines, is not at
            // its side.
            if (!isBetweenLines(*gap) || OverlapHorizontally(gap->GetRect(), title.GetRect()))
                continue;
            if (title.HasLine(gap->GetLeftObject()->GetLine()))
                chooseOuter(rightGap, gap);
            else if (title.HasLine(gap->GetRightObject()->GetLine()))
                chooseOuter(leftGap, gap);
        }
        // The worse side decides; a side without a gap costs nothing.
        return std::min(calculateGapQuality(leftGap), calculateGapQuality(rightGap));
    }

private:
    const CTitlesSearchData& data;
    const CGraph& graph;
    const bool isTop;

    // The one nearer to the edge of the page.
    void chooseOuter(const CGap*& chosen, const CGap* gap) const {
        if (chosen == nullptr ||
            (isTop ? gap->GetRect().Top < chosen->GetRect().Top : gap->GetRect().Bottom > chosen->GetRect().Bottom))
            chosen = gap;
    }

    // Counts the gaps further inside that stand right below or above this one.
    CQuality calculateGapQuality(const CGap* gap) const {
        if (gap == nullptr)
            return CQuality::BestQuality;
        int alignedGapsCount = 0;
        CShortInterval columns(gap->GetRect().Left, gap->GetRect().Right);
        // Each gap is compared with the first one, not with its predecessor. One that is not
        // aligned is passed over without ending the walk, which stops when no neighbour shares the
        // remaining columns.
        for (const CGap* next = findNextGap(*gap, columns); next != nullptr; next = findNextGap(*next, columns))
            alignedGapsCount += areAligned(*gap, *next);
        return FallingQuality(alignedGapsCount, AlignedGapsRange);
    }

    // The white rectangle that continues the columns best. They narrow to what both have in common.
    const CGap* findNextGap(const CGap& gap, CShortInterval& columns) const {
        const CGap* best = nullptr;
        CShortInterval bestColumns;
        const auto offer = [&](const CGap* next) {
            const CShortInterval common(
                std::max(columns.Begin, next->GetRect().Left), std::min(columns.End, next->GetRect().Right));
            // From columns 100 to 140 and a rectangle from 120 to 200 the part from 120 to 140
            // remains, and the next one must share some of that.
            if (common.Length() > bestColumns.Length()) {
                best = next;
                bestColumns = common;
            }
        };
        // Out edges lead down the page and in edges lead up, so both kinds of title are followed
        // towards the body.
        if (isTop) {
            for (auto edge = gap.GetFirstOutEdge(); edge != nullptr; edge = gap.GetNextOutEdge(edge))
                offer(edge->GetSecondNode());
        } else {
            for (auto edge = gap.GetFirstInEdge(); edge != nullptr; edge = gap.GetNextInEdge(edge))
                offer(edge->GetFirstNode());
        }
        if (best != nullptr)
            columns = bestColumns;
        return best;
    }

    bool areAligned(const CGap& gap, const CGap& next) const {
        // A gap inside a box and one outside it do not form a common column, even if their edges
        // match.
        if (!isBetweenLines(next) || isInBox(gap) != isInBox(next))
            return false;
        const auto areClose = [](const CSRect& a, const CSRect& b, short CSRect::*side) {
            return std::abs(a.*side - b.*side) < std::min(a.Height(), b.Height());
        };
        return areClose(gap.GetLeftObject()->GetRect(), next.GetLeftObject()->GetRect(), &CSRect::Right) &&
            areClose(gap.GetRightObject()->GetRect(), next.GetRightObject()->GetRect(), &CSRect::Left);
    }

    bool isInBox(const CGap& gap) const {
        return std::ranges::any_of(
            data.SeparatorsBoxes, [&gap](const CSRect& box) { return box.IncludesRect(gap.GetRect()); });
    }
};

}

void RateSideGaps(const CTitlesSearchData& data, const CHorzRunningTitleHypotheses& topTitles,
    const CHorzRunningTitleHypotheses& bottomTitles) {
    if (topTitles.IsEmpty() && bottomTitles.IsEmpty())
        return;
    Kst::CArray<CSeparatedObject> objects;
    for (const CLineFragment* line : *data.Lines) {
        if (line->GetTextQuality() >= MinTextQuality && !line->GetRect().IsEmpty())
            objects.Add(CSeparatedObject(line, false));
    }
    const CSRect& rect = data.AreaRect;
    // One pixel wide and just outside the area, the walls bound the white space at the margins
    // without covering any of the page.
    objects.Add(CSeparatedObject(CSRect(rect.Left - 1, rect.Top, rect.Left, rect.Bottom)));
    objects.Add(CSeparatedObject(CSRect(rect.Right, rect.Top, rect.Right + 1, rect.Bottom)));
    // Taken only after the last Add, since a growing array may move its objects. The array must
    // also outlive the graph, whose nodes lead back to them.
    const Kst::CArray<const CSeparatedObject*> pointers = MakeSeparatedObjectPointers(objects);
    Kst::CArray<CGraphCreator::CWhiteRect> whiteRects;
    CWhiteRectsFinder<CSeparatedObject>::FindWhiteRects(pointers, whiteRects);
    const Kst::CPtrOwner<CGraph> graph = CGraphCreator::Create(pointers, whiteRects);

    const auto rate = [&](const CHorzRunningTitleHypotheses& titles, bool isTop) {
        const CGapsRater rater(data, *graph, isTop);
        for (const Kst::CPtr<CHorzRunningTitleHypothesis>& title : titles)
            title->MultiplyQuality(rater.CalculateQuality(*title));
    };
    rate(topTitles, true);
    rate(bottomTitles, false);
}

}
