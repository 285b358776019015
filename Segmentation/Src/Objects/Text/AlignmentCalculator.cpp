/*
 * Rates how well a run of lines keeps to each alignment, and picks the alignment that prevails
 * among a set of objects. Records must be added in reading order, because the first and the last
 * line are treated apart. Calculate then derives the mean height and a reference place for each
 * edge, and GetAlignmentQuality multiplies the qualities of the single lines against that place.
 * Each added record makes this stale, so Calculate must run again before the next question. The
 * choice among objects uses no records; it weighs the objects by their lines, rows or entries.
 */
#include "Objects/Text/AlignmentCalculator.h"
#include "Objects/Tables/IndependentCellsAgglomerate.h"
#include "Objects/Tables/RequisitesDocumentModelObject.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Objects/Tables/TwinTablesDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/TableOfContentsDocumentModelObject.h"
#include <algorithm>
#include <FuzzyInterval.h>
#include <Rounding.h>

namespace Folian {

namespace {

// The floor for a single line in calculateEdgeQuality: one outlier weakens an alignment but cannot
// rule it out, while several multiply.
constexpr CQuality MinLineQuality = 512;
constexpr int SkewStep = 256; // a skewed line may be off by one more pixel for each so many pixels across the text

// Lines of one alignment: those that decide, and those that only decide between equals.
struct CAlignmentWeights {
    int Primary = 0;
    int Secondary = 0;

    // Compares the fields in the order of their declaration, so Primary must stay first: 3 and 0
    // beat 2 and 9.
    auto operator<=>(const CAlignmentWeights&) const = default;
};

// The array is indexed by alignment and needs an element for each value up to PA_Centre. Objects
// without an alignment of their own count as justified, if at all.
void addWeight(const CDocumentModelObject& object, CAlignmentWeights* weights) {
    switch (object.GetType()) {
    case MOT_Paragraph: {
        const auto& paragraph = Kst::ClassCast<const CParagraphDocumentModelObject>(&object);
        const bool isPrimary = paragraph.GetKind() == PK_Regular || paragraph.GetKind() == PK_OwnLayout;
        CAlignmentWeights& weight = weights[paragraph.GetAlignment()];
        (isPrimary ? weight.Primary : weight.Secondary) += paragraph.GetLines().Size();
        break;
    }
    case MOT_Table:
        weights[PA_Justified].Primary +=
            Kst::ClassCast<const CTableDocumentModelObject>(&object).GetTableInfo().Structure->GetRowsCount();
        break;
    case MOT_TableOfContents: {
        const auto& table = Kst::ClassCast<const CTableOfContentsDocumentModelObject>(&object);
        weights[table.GetAlignment()].Primary += table.GetEntries().Size();
        break;
    }
    case MOT_Picture:
        weights[PA_Justified].Secondary++;
        break;
    case MOT_Screenshot:
    case MOT_Chart:
        weights[PA_Justified].Primary++;
        break;
    case MOT_IndependentCellsAgglomerate:
        weights[PA_Justified].Primary +=
            Kst::ClassCast<const CIndependentCellsAgglomerate>(&object).GetTableStructure().GetRowsCount();
        break;
    case MOT_TwinTables: {
        const auto& tables = Kst::ClassCast<const CTwinTablesDocumentModelObject>(&object);
        weights[PA_Justified].Primary +=
            std::max(tables.GetFirstTable().GetRowsCount(), tables.GetSecondTable().GetRowsCount());
        break;
    }
    case MOT_Requisites: {
        const auto& requisites = Kst::ClassCast<const CRequisitesDocumentModelObject>(&object);
        weights[PA_Justified].Primary += std::max(requisites.GetLeftLines().Size(), requisites.GetRightLines().Size());
        break;
    }
    // Marks and seals have no say in the alignment.
    case MOT_HandwrittenMark:
    case MOT_SealSignature:
    case MOT_Checkmark:
        break;
    // An object type without a case ends in an internal error, so a new type has to be entered
    // here.
    default:
        Kst::GenerateInternalError(std::source_location::current());
    }
}

}

// Answers the place of an edge. The centre is doubled.
int CAlignmentCalculator::CRecord::GetEdge(TEdge edge) const {
    // Doubling avoids the rounding of a half. Distances between centres are therefore doubled as
    // well, and the tolerance in calculateEdgeQuality applies to the doubled values.
    return edge == E_Start ? Start : edge == E_End ? End : Start + End;
}

void CAlignmentCalculator::AddLine(const CLineDocumentModelObject& line) {
    const CSRect& rect = line.GetRect();
    const int middle = (line.GetBaseLine() + line.GetUpperLine()) / 2;
    // Start and End run along the text, so vertical text takes them from top and bottom. Middle
    // lies across the text and serves only to estimate the skew.
    records.Add(isVertical ? CRecord{rect.Top, rect.Bottom, line.GetKernelHeight(), middle}
                           : CRecord{rect.Left, rect.Right, line.GetKernelHeight(), middle});
    isCalculated = false;
}

void CAlignmentCalculator::AddRectangle(const CRectangularArea& object) {
    const CSRect& rect = object.GetRect();
    records.Add(isVertical ? CRecord{rect.Top, rect.Bottom, rect.Width(), (rect.Left + rect.Right) / 2}
                           : CRecord{rect.Left, rect.Right, rect.Height(), (rect.Top + rect.Bottom) / 2});
    isCalculated = false;
}

void CAlignmentCalculator::Calculate() {
    // Set before the early return, so that an empty calculator may be asked too; it then answers
    // the undefined quality and does not touch the references.
    isCalculated = true;
    const int count = records.Size();
    if (count == 0)
        return;
    int sum = 0;
    for (const CRecord& record : records)
        sum += record.Height;
    lineHeight = DivideRounded(sum, count);
    for (const TEdge edge : {E_Start, E_End, E_Centre})
        references[edge] = findReference(edge);
}

CQuality CAlignmentCalculator::GetAlignmentQuality(TParagraphAlignment alignment) const {
    Kst::Check(isCalculated);
    const int count = records.Size();
    if (count == 0)
        return CQuality::UndefinedQuality;
    switch (alignment) {
    case PA_Left:
        return calculateEdgeQuality(E_Start, 1, count);
    case PA_Right:
        return calculateEdgeQuality(E_End, 0, count);
    case PA_Justified:
        // The start skips the first line and the end skips the last one. With a single line both
        // ranges are empty, and the quality is the best.
        return calculateEdgeQuality(E_Start, 1, count) * calculateEdgeQuality(E_End, 0, count - 1);
    case PA_Centre:
        return calculateEdgeQuality(E_Centre, 0, count);
    default:
        Kst::GenerateInternalError(std::source_location::current());
    }
}

// Answers the place that the lines keep to at this edge. The first line may be indented and the last one short, and a
// few others may stand out.
int CAlignmentCalculator::findReference(TEdge edge) const {
    const int count = records.Size();
    // The line that may be indented or short is left out, unless it is the only one; the array
    // thus has at least one element.
    const int first = edge == E_Start && count > 1 ? 1 : 0;
    const int end = edge == E_End && count > 1 ? count - 1 : count;
    Kst::CFastArray<int, 32> edges;
    for (int i = first; i < end; i++)
        edges.Add(records[i].GetEdge(edge));
    if (edge == E_End)
        edges.QuickSort(Kst::Descending<int>());
    else
        edges.QuickSort();
    // The edges are sorted from the outermost inwards, hence the descending order for the end.
    // With 16 lines the index is 2, so the two that stand out farthest are passed over; with fewer
    // than 8 the outermost edge is the reference. Centres take the median instead.
    return edges[edge == E_Centre ? count / 2 : count / 8];
}

CQuality CAlignmentCalculator::calculateEdgeQuality(TEdge edge, int from, int to) const {
    const int half = (lineHeight + 1) / 2;
    const int near = 4 * lineHeight;
    const int far = edge == E_Centre ? near : 8 * lineHeight;
    CQuality quality = CQuality::BestQuality;
    for (int i = from; i < to; i++) {
        const int skew =
            edge == E_Centre ? 0 : std::abs(records[(from + to) / 2].Middle - records[i].Middle) / SkewStep;
        // Text that stands in is more usual than text that stands out.
        const CFuzzyIntervalBase<int> tolerance(-(edge == E_End ? far : near) - skew, -half - skew / 2, half + skew / 2,
            (edge == E_End ? near : far) + skew);
        const CQuality lineQuality = tolerance.CalculateQuality(records[i].GetEdge(edge) - references[edge]);
        quality = quality * std::max(lineQuality, MinLineQuality);
    }
    return quality;
}

TParagraphAlignment SelectPredominantAlignment(const Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) {
    CAlignmentWeights weights[PA_Centre + 1];
    for (const Kst::CPtr<CDocumentModelObject>& object : objects)
        addWeight(*object, weights);
    // PA_None is the first candidate and remains when no alignment outweighs it, as with no
    // objects. The comparison is strict, so of two equal alignments the one with the lower value
    // wins.
    int best = PA_None;
    for (int alignment = PA_Left; alignment <= PA_Centre; alignment++) {
        if (weights[best] < weights[alignment])
            best = alignment;
    }
    return static_cast<TParagraphAlignment>(best);
}

}
