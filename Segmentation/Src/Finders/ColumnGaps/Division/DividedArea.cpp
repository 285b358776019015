/*
 * Collects the words of an area, builds the graph of white lines between them and sets what each
 * line costs. Prepare keeps a fixed order, as later steps read what earlier ones left: the text
 * height comes from the words, the line gap from the graph, and the penalties need both. It gives
 * up when the area is too narrow, is spanned by a word or has no lines of text to measure.
 */
#include "DividedArea.h"

#include "DivisionGraphCreator.h"
#include "DivisionGraphEdgePenaltyCalculator.h"
#include "DivisionGraphTools.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <PageKind.h>
#include <PageObjectsSource.h>
#include <RectTools.h>
#include <Region.h>

namespace Folian {

namespace {

// The body height must lie between half and double the text height, so 10 to 40 for a text height
// of 20. Doubling the body height avoids the rounding of a halved text height.
bool isTextLine(const CDivisionWord& word, int textHeight) {
    return word.GetTextQuality() >= 512 && word.GetMarkQuality() < 512 && 2 * word.GetBodyHeight() >= textHeight &&
        word.GetBodyHeight() <= 2 * textHeight;
}

}

CDividedArea::CDividedArea(Scrivo::IPageObjects* pageObjects, const Kst::CPtr<Image::IRegion>& area,
    const Kst::CArray<int>& expectedGaps, const CShortInterval& columnsBand)
    : pageObjects(pageObjects),
      area(area),
      rect(area->GetBoundingRect()),
      expectedGaps(expectedGaps),
      columnsBand(columnsBand),
      isDigitalPage(Folian::IsDigitalPage(*pageObjects->GetPageInfo())) {
    Kst::Check(columnsBand.IsEmpty() || (rect.Top <= columnsBand.Begin && columnsBand.End <= rect.Bottom));
}

CDividedArea::~CDividedArea() = default;

const IExtractedObjects& CDividedArea::GetExtractedObjects() const {
    return *pageObjects->GetExtractedObjects();
}

bool CDividedArea::Prepare(const Kst::CArray<Kst::CPtr<Image::IRegion>>& objectRegions) {
    Kst::Check(!graph);
    if (rect.IsEmpty() || !CDivisionWordsCollector(*pageObjects, *area).Collect(objectRegions, words))
        return false;
    measures.TextHeight = words.TextHeight;
    measures.Resolution = GetExtractedObjects().GetResolution();
    measures.LanguageKind = pageObjects->GetPageInfo()->GetLanguageKind();
    // The width is tested first: in an area of 8 text heights or less the two margins of
    // hasWordAcrossColumns would meet, and a small word in the middle would seem to span it.
    if (rect.Width() <= 8 * words.TextHeight || hasWordAcrossColumns())
        return false;

    graph = CreateDivisionGraph(words.Words, words.TextHeight, &arena);
    measures.LineGap = measureLineGap();
    if (measures.LineGap == -1)
        return false;
    // There is a first node here, since a line gap can only come from an edge.
    graphTop = graphBottom = graph->GetFirstNode()->GetPoint().Y;
    for (auto* node = graph->GetFirstNode(); node != nullptr; node = graph->GetNextNode(node)) {
        graphTop = std::min<int>(graphTop, node->GetPoint().Y);
        graphBottom = std::max<int>(graphBottom, node->GetPoint().Y);
    }
    // Must come before setPenalties, which deletes the edges between overlapping words; here they
    // still count as neighbours.
    CWordAdjacencyGraph::CNodesMap adjacencyNodes;
    adjacencyGraph.BuildFromDivisionGraph(*graph, adjacencyNodes);
    setPenalties();
    return true;
}

bool CDividedArea::hasWordAcrossColumns() const {
    const int margin = 4 * words.TextHeight;
    return std::ranges::any_of(words.Words, [&](const CDivisionWord* word) {
        const CSRect& wordRect = word->GetRect();
        return wordRect.Left <= rect.Left + margin && wordRect.Right >= rect.Right - margin && !columnsBand.IsEmpty() &&
            wordRect.Top < columnsBand.End && columnsBand.Begin < wordRect.Bottom;
    });
}

// The usual white between two lines, one below the other; -1 without such lines.
int CDividedArea::measureLineGap() const {
    const int textHeight = words.TextHeight;
    Kst::CArray<int> gaps;
    for (auto* node = graph->GetFirstNode(); node != nullptr; node = graph->GetNextNode(node)) {
        for (auto* edge = node->GetFirstOutEdge(); edge != nullptr; edge = node->GetNextOutEdge(edge)) {
            const CDivisionWord& first = *edge->GetFirstWord();
            const CDivisionWord& second = *edge->GetSecondWord();
            const int minWidth = 3 * first.GetBodyHeight();
            // Edges come in pairs that name the same words in the same order, so the direction
            // towards the greater point is the one counted.
            if (node->GetPoint() <= edge->GetSecondNode()->GetPoint() && AreStacked(first, second) &&
                std::min(first.GetRect().Width(), second.GetRect().Width()) >= minWidth &&
                isTextLine(first, textHeight) && isTextLine(second, textHeight) &&
                CalculateVertGap(first.GetRect(), second.GetRect()) < 4 * textHeight)
                gaps.Add(CalculateGap(
                    first.GetBodyTop(), first.GetBodyBottom(), second.GetBodyTop(), second.GetBodyBottom()));
        }
    }
    // The median keeps a few unusually wide gaps from shifting the result.
    return gaps.IsEmpty() ? -1 : CalculateMedian(gaps);
}

// Sets what each edge costs, and removes those between words that overlap.
void CDividedArea::setPenalties() {
    const CDivisionGraphEdgePenaltyCalculator calculator(
        GetExtractedObjects(), rect, expectedGaps, measures.TextHeight, measures.LineGap);
    for (auto* node = graph->GetFirstNode(); node != nullptr; node = graph->GetNextNode(node)) {
        CDivisionGraphEdge* next = nullptr;
        for (auto* edge = node->GetFirstOutEdge(); edge != nullptr; edge = next) {
            // Read before the edge may be deleted. The reverse edge begins at the other node, so
            // deleting it does not touch this one.
            next = node->GetNextOutEdge(edge);
            // A pair is handled from its greater end, and both directions get the same penalty or
            // go together.
            if (node->GetPoint() < edge->GetSecondNode()->GetPoint())
                continue;
            CDivisionGraphEdge* const reverse = FindReverseEdge(*edge);
            const int penalty = calculator.CalculatePenalty(*edge->GetFirstWord(), *edge->GetSecondWord());
            if (penalty == -1) {
                delete reverse;
                delete edge;
            } else {
                edge->SetPenalty(penalty);
                reverse->SetPenalty(penalty);
            }
        }
    }
}

}
