/*
 * Works out how a run of lines may be laid out from how well their left edges, right edges and
 * centres agree. The statistics come first, because their height sets the tolerance for comparing
 * edges. Edges are then sorted and grouped, and the groups are combined into candidate layouts, of
 * which the invalid ones are removed. A layout can later fill its gaps from that of a larger text.
 * Line ranges are half-open, -1 marks a measure that is not set, and height and edges must be in
 * place before indents are filtered.
 */
#include "Finders/Paragraphs/TextClusterParams.h"

#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <cstdlib>
#include <RecognizerTools.h>

namespace Folian {

namespace {

constexpr int MaxLinesOfTolerance = 8;

// Sorts the caller's array in place and needs at least one value. Five values give index 2, the
// middle one; eight give index 3, below the middle.
int getLowerThird(Kst::CArray<int>& values) {
    values.QuickSort();
    return values[(values.Size() + 1) / 3];
}

// The ascending order is required: groupValues only looks ahead from the first value of a group,
// and FindIndents turns counts of edges into indexes.
Kst::CArray<int> collectLeftEdges(const CLineObjects& lines, int from, int to) {
    Kst::CArray<int> edges;
    for (int i = from; i < to; i++)
        edges.Add(lines[i]->GetLeft());
    edges.QuickSort();
    return edges;
}

// Groups ascending values that lie within the tolerance of the first one, the largest group first. Of a group the
// position in the middle stands for it. Groups that are small beside the largest one are dropped.
template <class TIsTooSmall>
CEdgeCandidates groupValues(const int* values, int count, int tolerance, int minSize, TIsTooSmall isTooSmallBeside) {
    CEdgeCandidates groups;
    // The tolerance is measured from the first value, so a group cannot drift along a chain of
    // close values. With tolerance 5, the values 10, 12, 15, 16 give a group of three at position
    // 12, and 16 starts the next one.
    for (int first = 0; first < count;) {
        int end = first + 1;
        while (end < count && values[end] - values[first] <= tolerance)
            end++;
        if (end - first >= minSize)
            groups.Add({values[first + (end - first) / 2], end - first});
        first = end;
    }
    groups.QuickSort([](const CEdgeCandidate& a, const CEdgeCandidate& b) { return a.Support > b.Support; });
    // After the sort the smallest group is last, so trimming from the end can stop at the first
    // one that is large enough.
    while (!groups.IsEmpty() && isTooSmallBeside(groups.Last().Support, groups.First().Support))
        groups.DeleteLast();
    return groups;
}

// Groups right edges or centres, which must agree for half of the lines.
CEdgeCandidates groupHalf(const Kst::CArray<int>& values, int tolerance, int minSize) {
    // Seven lines need a group of four, so only one can pass. Of six lines, two groups of three
    // can both pass.
    return groupValues(values.GetPtr(), values.Size(), tolerance, std::max((values.Size() + 1) / 2, minSize),
        [](int size, int largest) { return size < (largest + 1) / 2; });
}

void appendLeftParams(const CEdgeCandidates& leftEdges, int right, const CLineObjects& lines, int from, int to,
    int kernelHeight, int resolution, Kst::CArray<CTextClusterParams>& result) {
    Kst::Check(!leftEdges.IsEmpty());
    for (const CEdgeCandidate& edge : leftEdges) {
        CTextClusterParams params;
        params.KernelHeight = kernelHeight;
        params.SetEdges(edge.Position, right);
        // A single edge says nothing about first lines, so their offsets are looked for among the
        // lines. With several edges, each layout takes the distances to the others as indents:
        // edges 100 and 140 give 40 for the first and -40 for the second.
        if (leftEdges.Size() == 1) {
            params.Indents = FindIndents(lines, from, to, kernelHeight, resolution, edge.Position);
        } else {
            for (const CEdgeCandidate& other : leftEdges)
                params.Indents.Add(other.Position - edge.Position);
        }
        // Needs the height and edges set above. It also removes the zero that an edge gets as its
        // distance to itself.
        params.FilterIndents();
        result.Add(params);
    }
}

// Whether every line of a range follows the layout.
bool doParamsFitLines(const CTextClusterParams& params, const CLineObjects& lines, int from, int to, int resolution) {
    const int tolerance = CalculateEdgeTolerance(to - from + 1, params.KernelHeight, resolution);
    for (int i = from; i < to; i++) {
        const CLineDocumentModelObject& line = *lines[i];
        const bool isLeftFitting =
            params.HasLeftEdge() && DoesLeftFitIndents(line.GetLeft(), params.Left, params.Indents, tolerance);
        const bool isRightFitting = params.HasRightEdge() && std::abs(line.GetRight() - params.Right) < tolerance;
        const bool isCentreFitting =
            params.Alignment == PA_Centre && std::abs(GetLineCentre(line) - params.Centre) < tolerance;
        // One matching feature is enough, so a justified line that ends short still fits by its
        // left edge.
        if (!isLeftFitting && !isRightFitting && !isCentreFitting)
            return false;
    }
    return true;
}

}

CLinesStatistics CalculateLinesStatistics(const CLineObjects& lines, int from, int to) {
    Kst::Check(from < to);
    CLinesStatistics statistics;
    Kst::CArray<int> heights;
    Kst::CArray<int> distances;
    for (int i = from; i < to; i++) {
        const CLineDocumentModelObject& line = *lines[i];
        heights.Add(line.GetKernelHeight());
        if (i + 1 < to)
            distances.Add(line.GetInterlineDistance(*lines[i + 1]));
        // The first line has to seed Left, because the minimum would otherwise stay at the initial
        // -1.
        statistics.Left = i == from ? line.GetLeft() : std::min(statistics.Left, line.GetLeft());
        statistics.Right = std::max(statistics.Right, line.GetRight());
    }
    statistics.KernelHeight = getLowerThird(heights);
    if (!distances.IsEmpty())
        statistics.InterlineDistance = getLowerThird(distances);
    return statistics;
}

bool CTextClusterParams::IsValid() const {
    // A distance of -1 is accepted because a single line has none. Without an alignment the order
    // of the edges is not tested.
    return KernelHeight > 0 && (InterlineDistance == -1 || InterlineDistance >= 1) &&
        (Alignment == PA_None || (Left <= Centre && Centre <= Right));
}

void CTextClusterParams::FilterIndents() {
    // With height 20 and width 600 the limit is the smaller of 160 and 150, so sizes from 21 to
    // 149 stay, in either direction.
    const int limit = std::min(8 * KernelHeight, (Right - Left) / 4);
    for (int i = Indents.Size() - 1; i >= 0; i--) {
        const int size = std::abs(Indents[i]);
        if (size <= KernelHeight || size >= limit)
            Indents.DeleteAt(i);
    }
}

bool CTextClusterParams::IsEqual(const CTextClusterParams& other) const {
    if (KernelHeight != other.KernelHeight || InterlineDistance != other.InterlineDistance ||
        Alignment != other.Alignment || Left != other.Left || Right != other.Right || Centre != other.Centre)
        return false;
    // Repeated indents count: a list holding 30 twice differs from one holding it once.
    return std::is_permutation(Indents.begin(), Indents.end(), other.Indents.begin(), other.Indents.end());
}

int CalculateEdgeTolerance(int linesCount, int kernelHeight, int resolution, int points) {
    const int smallest = ConvertPointsToPixels(points, resolution);
    // Lines beyond the eighth add nothing. If the points come to 20 pixels, three lines of height
    // 24 give 12, raised to 20; eight give 32, which stands; eight of height 60 give 80, cut to
    // 60.
    return std::clamp(std::min(linesCount, MaxLinesOfTolerance) * kernelHeight / 6, smallest, 3 * smallest);
}

int GetLineCentre(const CLineDocumentModelObject& line) {
    return (line.GetLeft() + line.GetRight()) / 2;
}

CEdgeCandidates FindLeftEdges(const CLineObjects& lines, int from, int to, int kernelHeight, int resolution) {
    const Kst::CArray<int> edges = collectLeftEdges(lines, from, to);
    // About an eighth of the lines is enough, but at least two, so that a minority of indented
    // lines still forms an edge of its own. Twenty lines need a group of three.
    return groupValues(edges.GetPtr(), edges.Size(), CalculateEdgeTolerance(to - from, kernelHeight, resolution),
        std::max((edges.Size() + 4) / 8, 2), [](int size, int largest) { return size < (largest + 4) / 8; });
}

CEdgeCandidates FindRightEdges(const CLineObjects& lines, int from, int to, int kernelHeight, int resolution) {
    Kst::CArray<int> edges;
    for (int i = from; i < to; i++)
        edges.Add(lines[i]->GetRight());
    edges.QuickSort();
    // At least three lines must agree, so a run of one or two never has a right edge.
    return groupHalf(edges, CalculateEdgeTolerance(to - from, kernelHeight, resolution), 3);
}

CEdgeCandidates FindCentreLines(const CLineObjects& lines, int from, int to, int kernelHeight, int resolution) {
    Kst::CArray<int> centres;
    for (int i = from; i < to; i++)
        centres.Add(GetLineCentre(*lines[i]));
    centres.QuickSort();
    // The tolerance is halved, as moving one edge of a line moves its centre by half as much.
    return groupHalf(centres, CalculateEdgeTolerance(to - from, kernelHeight, resolution) / 2, 2);
}

Kst::CArray<int> FindIndents(
    const CLineObjects& lines, int from, int to, int kernelHeight, int resolution, int leftEdge) {
    const int tolerance = CalculateEdgeTolerance(to - from, kernelHeight, resolution);
    const Kst::CArray<int> edges = collectLeftEdges(lines, from, to);
    // Indents may reach a fifth of the widest line, hanging lines twice that, but not further than
    // the line that ends soonest extends past the left edge. For edge 100, tolerance 20 and width
    // 500, first lines are sought from 120 to 200 and hanging ones from -100 to 80.
    int maxIndent = tolerance;
    for (int i = from; i < to; i++)
        maxIndent = std::max(maxIndent, lines[i]->GetRect().Width() / 5);
    int maxHang = 2 * maxIndent;
    for (int i = from; i < to; i++)
        maxHang = std::min(maxHang, lines[i]->GetRight() - leftEdge);

    const auto appendIndents = [&](int first, int end, Kst::CArray<int>& indents) {
        // One line is enough for an indent. The size is kept from going negative because a hang
        // limit below the tolerance puts the start of the range after its end.
        const CEdgeCandidates groups = groupValues(edges.GetPtr() + first, std::max(0, end - first), tolerance, 1,
            [](int size, int largest) { return size < 3 * largest / 4; });
        for (const CEdgeCandidate& group : groups)
            indents.Add(group.Position - leftEdge);
    };
    // As the edges are sorted, the number that meet an upper bound is also the index just past
    // them.
    const auto countEdges = [&edges](
                                auto isCounted) { return static_cast<int>(std::ranges::count_if(edges, isCounted)); };
    Kst::CArray<int> indents;
    appendIndents(countEdges([&](int edge) { return edge < leftEdge + tolerance; }),
        countEdges([&](int edge) { return edge <= leftEdge + maxIndent; }), indents);
    appendIndents(countEdges([&](int edge) { return edge < leftEdge - maxHang; }),
        countEdges([&](int edge) { return edge <= leftEdge - tolerance; }), indents);
    return indents;
}

Kst::CArray<CTextClusterParams> CollectClusterParams(
    const CLineObjects& lines, int from, int to, const CLinesStatistics& statistics, int resolution) {
    const int kernelHeight = statistics.KernelHeight;
    const CEdgeCandidates leftEdges = FindLeftEdges(lines, from, to, kernelHeight, resolution);
    const CEdgeCandidates rightEdges = FindRightEdges(lines, from, to, kernelHeight, resolution);
    const CEdgeCandidates centres = FindCentreLines(lines, from, to, kernelHeight, resolution);
    Kst::CArray<CTextClusterParams> result;
    // Completes the layouts from the given index on, leaving earlier ones with their own
    // alignment. Going backwards keeps the remaining indexes right after a deletion.
    const auto finish = [&](TParagraphAlignment alignment, int first) {
        for (int i = result.Size() - 1; i >= first; i--) {
            result[i].KernelHeight = kernelHeight;
            result[i].InterlineDistance = statistics.InterlineDistance;
            result[i].Alignment = alignment;
            if (!result[i].IsValid())
                result.DeleteAt(i);
        }
    };
    const auto appendCentred = [&] {
        const int first = result.Size();
        for (const CEdgeCandidate& centre : centres) {
            CTextClusterParams params;
            params.SetEdges(statistics.Left, statistics.Right, centre.Position);
            result.Add(params);
        }
        finish(PA_Centre, first);
    };

    if (!leftEdges.IsEmpty() && !rightEdges.IsEmpty()) {
        // Each left edge is paired with each right one. A pair whose left edge lies beyond the
        // right one is removed as invalid by finish.
        for (const CEdgeCandidate& right : rightEdges)
            appendLeftParams(leftEdges, right.Position, lines, from, to, kernelHeight, resolution, result);
        finish(PA_Justified, 0);
        // When both sides agree, centring is added only if more lines support it than support
        // either side.
        if (!centres.IsEmpty() &&
            centres.First().Support > std::max(leftEdges.First().Support, rightEdges.First().Support))
            appendCentred();
    } else {
        if (!leftEdges.IsEmpty()) {
            appendLeftParams(leftEdges, statistics.Right, lines, from, to, kernelHeight, resolution, result);
            finish(PA_Left, 0);
        }
        const int first = result.Size();
        for (const CEdgeCandidate& right : rightEdges) {
            CTextClusterParams params;
            params.SetEdges(statistics.Left, right.Position);
            result.Add(params);
        }
        finish(PA_Right, first);
        appendCentred();
    }
    // A single line always ends up here, since left edges and centres need two lines and right
    // edges three. Even this layout must be valid, so the statistics need a positive height and a
    // distance of -1 or at least 1, or the check below fails.
    if (result.IsEmpty()) {
        CTextClusterParams params;
        params.SetEdges(statistics.Left, statistics.Right);
        result.Add(params);
        finish(PA_None, 0);
    }
    Kst::Check(!result.IsEmpty());
    return result;
}

bool DoesLeftFitIndents(int lineLeft, int leftEdge, const Kst::CArray<int>& indents, int tolerance) {
    if (indents.IsEmpty())
        return std::abs(lineLeft - leftEdge) < tolerance;
    return std::ranges::any_of(indents, [&](int indent) {
        Kst::Check(indent != 0);
        // Any place between the edge and the indent fits, not just the two ends. Edge 100, indent
        // 40 and tolerance 10 accept 91 to 149; indent -40 accepts 51 to 109.
        return leftEdge + std::min(indent, 0) - tolerance < lineLeft &&
            lineLeft < leftEdge + std::max(indent, 0) + tolerance;
    });
}

void InheritParams(const CTextClusterParams& textParams, const CLineObjects& lines, int from, int to, int resolution,
    CTextClusterParams& params) {
    const bool isCentredText = textParams.Alignment == PA_Centre;
    // A centred text does not override a left or right edge that the lines already have.
    if (textParams.Alignment == PA_None || (isCentredText && (params.HasLeftEdge() || params.HasRightEdge())) ||
        !doParamsFitLines(textParams, lines, from, to, resolution))
        return;
    const auto inherit = [](int& value, int textValue) {
        if (value == -1)
            value = textValue;
    };
    inherit(params.KernelHeight, textParams.KernelHeight);
    inherit(params.InterlineDistance, textParams.InterlineDistance);
    inherit(params.Left, textParams.Left);
    inherit(params.Right, textParams.Right);
    inherit(params.Centre, textParams.Centre);
    if (params.Alignment == PA_None)
        params.Alignment = textParams.Alignment;

    // Taken after Left may have been inherited, in which case it is zero and gets filtered out.
    // For a text at 100 with indent 40 and lines at 140, the shift is -40; the text's indent
    // becomes 0 and is dropped, leaving -40.
    const int shift = textParams.Left - params.Left;
    // Must be read before the shift is added, as the list is never empty afterwards.
    const bool hadIndents = !params.Indents.IsEmpty();
    params.Indents.Add(shift);
    for (int indent : textParams.Indents) {
        if (!hadIndents)
            params.Indents.Add(indent + shift);
    }
    params.FilterIndents();
}

}
