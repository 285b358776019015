/*
 * Takes the free space between text lines as evidence of columns. White rectangles between
 * neighbouring lines become separators of one gap, a builder merges these down the page into
 * chains, and chains that are short or notched are dropped. The survivors become nodes of a graph,
 * linked where they cover nearly the same rows. A connected group that passes as a table yields
 * one rectangle, grown until it cuts through no line. The list owns the separators and the nodes
 * refer to them, so the list has to outlive the graph.
 */
#include "Finders/Tables/Hypotheses/TableHypothesesByWhiteRectsFinder.h"

#include "Finders/Tables/Hypotheses/TableHypothesesSearch.h"
#include <AbstractObjectBuilder.h>
#include <algorithm>
#include <GraphConnectedComponentsFinder.h>
#include <PageKind.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <SimpleGraph.h>
#include <WhiteRectsFinder.h>

namespace Folian {

namespace {

const CQuality MinLineQuality = 341;
// Stands in when the constructor is given a line height of -1.
constexpr int DefaultLineHeight = 10; // points
constexpr int MinGapsCount = 3; // one below the other
constexpr int MinSeparatorsCount = 4; // side by side
constexpr int MaxGapsDistance = 10; // line heights
constexpr int MaxNarrowWidth = 10; // line heights

// Bits of a mask, so that & leaves the alignments which two chains share. A single line starts
// with all three, 1 + 2 + 4 = 7.
enum TSideAlignment : unsigned { SA_Left = 1, SA_Center = 2, SA_Right = 4, SA_All = 7 };

// The lines on one side of a gap, and how all of them are aligned.
struct CSeparatorSide {
    CSRect Rect;
    unsigned Alignments = SA_All;

    // Keeps an alignment if both sides still have it and their positions differ by less than the
    // tolerance. With a tolerance of 20, sides at 100..300 and 105..400 differ by 5 on the left,
    // 52 in the centre and 100 on the right, so just SA_Left remains. An alignment once lost never
    // comes back.
    unsigned GetCommonAlignments(const CSeparatorSide& other, int tolerance) const {
        const CSRect& a = Rect;
        const CSRect& b = other.Rect;
        unsigned common = Alignments & other.Alignments;
        if (std::abs(a.Left - b.Left) >= tolerance)
            common &= ~SA_Left;
        if (std::abs((a.Left + a.Right) / 2 - (b.Left + b.Right) / 2) >= tolerance)
            common &= ~SA_Center;
        if (std::abs(a.Right - b.Right) >= tolerance)
            common &= ~SA_Right;
        return common;
    }
    // The common alignments must be worked out before this call, because the union replaces the
    // edges they are measured from. Later comparisons use the outermost edges of the whole side.
    void Add(const CSeparatorSide& other, unsigned commonAlignments) {
        Rect.UnionRect(other.Rect);
        Alignments = commonAlignments;
    }
};

class CSeparatorNode;

// White gaps one below the other.
class CIntercolumnSeparator : public CRectangularArea, public Kst::CListNode<CIntercolumnSeparator> {
public:
    CIntercolumnSeparator(const CSRect& gap, const CSRect& leftLine, const CSRect& rightLine)
        : CRectangularArea(gap), LeftSide{leftLine}, RightSide{rightLine} {}

    CSeparatorSide LeftSide;
    CSeparatorSide RightSide;
    int GapsCount = 1;
    // Null until buildGraph sets it. It leads from an area found in the map back to its node.
    CSeparatorNode* Node = nullptr;
};

using CIntercolumnSeparators = Kst::CList<CIntercolumnSeparator>;

class CIntercolumnSeparatorsBuilder : public CAbstractObjectBuilder<CIntercolumnSeparator> {
public:
    explicit CIntercolumnSeparatorsBuilder(int lineHeight) : lineHeight(lineHeight) {}

protected:
    void SortObjects(CIntercolumnSeparators& separators) override { SortRectListByPosition(separators, true); }

    // All tests come before the first change, so a refusal leaves both chains as they were. After
    // a merge the other chain is deleted and must not be used again.
    bool TryMerge(CIntercolumnSeparator& separator, CIntercolumnSeparator* other) override {
        const CSRect& a = separator.GetRect();
        const CSRect& b = other->GetRect();
        if (!OverlapHorizontally(a, b))
            return false;
        const unsigned left = separator.LeftSide.GetCommonAlignments(other->LeftSide, lineHeight);
        const unsigned right = separator.RightSide.GetCommonAlignments(other->RightSide, lineHeight);
        if (left == 0 || right == 0)
            return false;
        // The chain keeps the strip that is white in both, and spans the height of both: gaps at
        // 100..160 and 120..200 give 120..160. The overlap test above ensures that the strip is
        // not inverted.
        separator.SetRect({std::max(a.Left, b.Left), std::min(a.Top, b.Top), std::min(a.Right, b.Right),
            std::max(a.Bottom, b.Bottom)});
        separator.LeftSide.Add(other->LeftSide, left);
        separator.RightSide.Add(other->RightSide, right);
        separator.GapsCount += other->GapsCount;
        delete other;
        return true;
    }

    // With a line height of 20, chains 200 pixels or more apart are not joined. The distance has
    // no direction here, so CanPrecede can use the same test.
    bool CanFollow(const CIntercolumnSeparator& separator, const CIntercolumnSeparator& next) const override {
        return CalculateVertGap(separator.GetRect(), next.GetRect()) < MaxGapsDistance * lineHeight;
    }
    bool CanPrecede(const CIntercolumnSeparator& separator, const CIntercolumnSeparator& previous) const override {
        return CanFollow(separator, previous);
    }

private:
    const int lineHeight;
};

class CSeparatorsEdge;

class CSeparatorNode : public CSimpleGraphNode<CSeparatorsEdge> {
public:
    explicit CSeparatorNode(const CIntercolumnSeparator& separator) : Separator(separator) {}

    const CIntercolumnSeparator& Separator;
};

class CSeparatorsEdge : public CSimpleGraphEdge<CSeparatorNode> {
public:
    using CSimpleGraphEdge::CSimpleGraphEdge;
};

using CSeparatorsGraph = CSimpleGraph<CSeparatorNode, CSeparatorsEdge>;
using CSeparatorsGroup = Kst::CArray<CSeparatorNode*>;

void collectSeparators(
    const CSRect& areaRect, const CLineFragments& lines, int minGapWidth, CIntercolumnSeparators& separators) {
    // The gaps refer to lines by their index in this array, so it must stay unchanged while they
    // are read.
    Kst::CArray<CSRect> lineRects;
    for (const CLineFragment* line : lines) {
        if (DoRectsOverlap(line->CalculateRoughKernelRect(), areaRect) && line->GetTextQuality() >= MinLineQuality)
            lineRects.Add(line->GetRect());
    }
    Kst::CArray<CIndexedWhiteRect> gaps;
    FindWhiteRects(lineRects, gaps);
    for (const CIndexedWhiteRect& gap : gaps) {
        const CSRect& left = lineRects[gap.LeftIndex];
        const CSRect& right = lineRects[gap.RightIndex];
        // The lines must stand side by side for at least half the height of the lower one. Heights
        // of 20 and 30 need 10 pixels in common.
        if (gap.Rect.Width() >= minGapWidth &&
            2 * GetCommonHeight(left, right) >= std::min(left.Height(), right.Height()))
            separators.Append(new CIntercolumnSeparator(gap.Rect, left, right));
    }
}

// Whether a line juts into the separator. One that runs across does not: it is a title or a wide cell.
bool isNotched(const CIntercolumnSeparator& separator, const CLineFragments& lines, int lineHeight) {
    const CSRect& rect = separator.GetRect();
    auto crossing = lines.FindInRect(rect);
    // With a line height of 20, a line that reaches 12 pixels into the separator is a notch, while
    // one that covers 30 pixels or more of its width counts as running across.
    return std::ranges::any_of(crossing,
        [&](const CLineFragment* line) { return IntersectRects(line->GetRect(), rect).Width() < 3 * lineHeight / 2; });
}

void removeWeakSeparators(const CLineFragments& lines, int lineHeight, CIntercolumnSeparators& separators) {
    for (CIntercolumnSeparator* separator = separators.GetFirst(); separator != nullptr;) {
        // Fetched first, since the separator may be deleted before the loop moves on.
        CIntercolumnSeparator* const next = separators.GetNext(separator);
        if (separator->GapsCount < MinGapsCount || isNotched(*separator, lines, lineHeight))
            delete separator;
        separator = next;
    }
}

// Measured against the taller one, so a short chain inside the rows of a long one does not match.
// Heights of 100 and 95 with 92 in common pass, as 920 >= 900; heights of 100 and 80 cannot.
bool haveSameRows(const CSRect& a, const CSRect& b) {
    return 10 * GetCommonHeight(a, b) >= 9 * std::max(a.Height(), b.Height());
}

void buildGraph(const CIntercolumnSeparators& separators, CSeparatorsGraph& graph) {
    CRectangularAreasMapBody map(separators.Size());
    for (CIntercolumnSeparator* separator = separators.GetFirst(); separator != nullptr;
         separator = separators.GetNext(separator)) {
        // Every separator needs its node, and its place in the map, before the next loop starts,
        // because that loop follows the Node of whatever neighbour it finds.
        separator->Node = new CSeparatorNode(*separator);
        graph.AddNode(separator->Node);
        map.AddObject(separator);
    }
    for (CSeparatorNode* node = graph.GetFirstNode(); node != nullptr; node = graph.GetNextNode(node)) {
        const CSRect& rect = node->Separator.GetRect();
        CAreasList neighbours;
        map.FindAreasInHorzStrip(rect.Top, rect.Bottom, neighbours);
        for (const CRectangularArea* neighbour : neighbours) {
            // The test gives the same answer from either end, so linked separators reach each
            // other and following outgoing edges is enough to find the groups.
            if (haveSameRows(rect, neighbour->GetRect()))
                graph.LinkEdge(new CSeparatorsEdge(node, static_cast<const CIntercolumnSeparator*>(neighbour)->Node));
        }
    }
}

// Whether enough separators stand together, and some line beside them is narrow. Wide lines on all sides are columns of
// running text.
bool isTable(const CSeparatorsGroup& group, int lineHeight) {
    // A side is as wide as all the lines of its chain together. With a line height of 20, one side
    // below 200 pixels is enough for the whole group.
    return group.Size() >= MinSeparatorsCount && std::ranges::any_of(group, [lineHeight](const CSeparatorNode* node) {
        const CIntercolumnSeparator& separator = node->Separator;
        return std::min(separator.LeftSide.Rect.Width(), separator.RightSide.Rect.Width()) <
            MaxNarrowWidth * lineHeight;
    });
}

}

// The least gap follows from the member lineHeight, not from the parameter, which may be -1. The
// member must therefore stay declared before minGapWidth. A line height of 30 gives 120 / 5 = 24
// pixels on a digital page and 120 / 3 = 40 on others.
CTableHypothesesByWhiteRectsFinder::CTableHypothesesByWhiteRectsFinder(
    const CSRect& areaRect, const Scrivo::IPageObjects* pageObjects, const CLineFragments& lines, int lineHeight)
    : areaRect(areaRect),
      lines(lines),
      lineHeight(lineHeight != -1
              ? lineHeight
              : ConvertPointsToPixels(DefaultLineHeight, pageObjects->GetExtractedObjects()->GetResolution())),
      minGapWidth(4 * this->lineHeight / (IsDigitalPage(*pageObjects->GetPageInfo()) ? 5 : 3)) {
}

void CTableHypothesesByWhiteRectsFinder::FindHypotheses(Kst::CArray<CTableSplitLine>& hypotheses) const {
    CIntercolumnSeparators separators;
    collectSeparators(areaRect, lines, minGapWidth, separators);
    CIntercolumnSeparatorsBuilder(lineHeight).Build(separators);
    // Has to wait for the merging, as each gap starts with a count of 1 and would be dropped as
    // too short.
    removeWeakSeparators(lines, lineHeight, separators);

    CSeparatorsGraph graph;
    buildGraph(separators, graph);
    Kst::CArray<CSeparatorsGroup> groups;
    CGraphConnectedComponentsFinder::Find(graph, GD_Out, groups);
    for (const CSeparatorsGroup& group : groups) {
        if (!isTable(group, lineHeight))
            continue;
        CSRect rect;
        for (const CSeparatorNode* node : group) {
            rect.UnionRect(node->Separator.LeftSide.Rect);
            rect.UnionRect(node->Separator.RightSide.Rect);
        }
        CTableHypothesesSearch::AddUncounted(growByLines(rect), THK_WhiteRects, hypotheses);
    }
}

// Grows the rectangle over the lines that it meets. One that is taken in may reach others.
CSRect CTableHypothesesByWhiteRectsFinder::growByLines(CSRect rect) const {
    // Repeats until a whole pass adds nothing, because a line skipped early in a pass may be met
    // by the rectangle after it has grown. Lines of low quality, which collectSeparators leaves
    // out, are taken in here too. The loop ends because the rectangle only grows and the lines are
    // finite.
    for (CSRect previous; previous != rect;) {
        previous = rect;
        for (const CLineFragment* line : lines) {
            if (DoRectsOverlap(line->GetRect(), rect))
                rect.UnionRect(line->GetRect());
        }
    }
    return rect;
}

}
