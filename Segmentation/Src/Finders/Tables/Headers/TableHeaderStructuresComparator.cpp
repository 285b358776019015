/*
 * Joins the scores of the single aspects into one verdict on two headers. A constant table gives
 * each vote its feature name and is registered as a features table for pairs of headers. For each
 * call the two headers are made into a pair, joined with the stored context and rated by votes
 * with the classifier, and the resulting quality is moved to a range around zero.
 */
#include "Finders/Tables/Headers/TableHeaderStructuresComparator.h"

#include "Finders/Tables/Headers/TableHeaderComparators.h"
#include <FeaturesTable.h>

namespace Folian {

namespace {

// A function with a mode takes one row for each value of its enum, with the mode as a template
// argument. A new mode needs its own row here to get a vote. The rows are sorted by name.
constexpr CComparatorRow<CTableHeaderContext, CTableHeaderStructuresPair> Comparators[] = {
    {u"DiffByBoldness", nullptr, Vote<CompareHeadersByBoldness>},
    {u"DiffByCapturedBodyPart_NarrowText", nullptr, Vote<CompareHeadersByCapturedBodyPart, CBP_NarrowText>},
    {u"DiffByCapturedBodyPart_ParentsHavingSingleChild", nullptr,
        Vote<CompareHeadersByCapturedBodyPart, CBP_ParentsHavingSingleChild>},
    {u"DiffByCellsWithBadAlignment", nullptr, Vote<CompareHeadersByCellsWithBadAlignment>},
    {u"DiffByEmptyCells", nullptr, Vote<CompareHeadersByEmptyCells>},
    {u"DiffByExpandedCells", nullptr, Vote<CompareHeadersByExpandedCells>},
    {u"DiffByExplicitSplitPointsIntersection", nullptr, Vote<CompareHeadersByExplicitSplitPointsIntersection>},
    {u"DiffByHeaderBodySplits", nullptr, Vote<CompareHeadersByHeaderBodySplits>},
    {u"DiffByIntersectedText", nullptr, Vote<CompareHeadersByIntersectedText>},
    {u"DiffByMergedCells_Abbreviation", nullptr, Vote<CompareHeadersByMergedCells, MHC_Abbreviation>},
    {u"DiffByMergedCells_Capitalization", nullptr, Vote<CompareHeadersByMergedCells, MHC_Capitalization>},
    {u"DiffByMergedCells_WhiteGap", nullptr, Vote<CompareHeadersByMergedCells, MHC_WhiteGap>},
    {u"DiffByMissedHeaderPart_ChildrenHavingManyParents", nullptr,
        Vote<CompareHeadersByMissedHeaderPart, MHP_ChildrenHavingManyParents>},
    {u"DiffByMissedHeaderPart_ParentsHavingManyChildren", nullptr,
        Vote<CompareHeadersByMissedHeaderPart, MHP_ParentsHavingManyChildren>},
    {u"DiffBySelectedVertSplits", nullptr, Vote<CompareHeadersBySelectedVertSplits>},
    {u"DiffByShiftedWhiteSplitPoints", nullptr, Vote<CompareHeadersByShiftedWhiteSplitPoints>},
    {u"DiffBySplittedCells", nullptr, Vote<CompareHeadersBySplittedCells>},
    {u"DiffByStubCaptions", nullptr, Vote<CompareHeadersByStubCaptionQuality>},
};

// The span only views the array, which has static storage and so outlives this object.
const CFeaturesTable<char, CTableHeadersComparison> features(u"TableHeaderStructuresPair",
    std::span<const CComparatorRow<CTableHeaderContext, CTableHeaderStructuresPair>>(Comparators));

}

// The context is copied, but its members are references, so the parameters, the words, the lines
// extractor and the penalties calculator must outlive this object. The classifier is fetched once
// and serves all comparisons.
CTableHeaderStructuresComparator::CTableHeaderStructuresComparator(const CTableHeaderContext& context)
    : context(context),
      classifier(
          CClassifiersManager::GetObject().GetClassifier(u"Folian.Tables", u"Tables.TableHeaderStructuresPairs")) {
}

CTableHeaderStructuresComparator::~CTableHeaderStructuresComparator() = default;

int CTableHeaderStructuresComparator::Compare(
    const CTableHeaderStructure& first, const CTableHeaderStructure& second) const {
    // Keeps pointers to both headers, which is enough as it lives only for this call. Its
    // constructor requires them to lie on the same side.
    const CTableHeaderStructuresPair pair(first, second);
    const CQuality quality = ComparePairByVotes(*classifier, CTableHeadersComparison{context, pair});
    // An undecided quality of one half scales to 100 and gives 0; the worst gives -100 and the
    // best 100.
    return static_cast<int>(quality.Scale(200)) - 100;
}

}
