#include "Finders/TextColumns/Analysis/ColumnsPair.h"
#include <algorithm>
#include <RectObjects.h>
#include <RectTools.h>

namespace Folian::TextColumnAnalysis {

CMeasuredColumn::CMeasuredColumn(const CContext& context, const Kst::CPtr<CTextColumnDocumentModelObject>& column)
    : Context(context), Column(column) {
    Kst::Check(AreObjectsSortedByPosition(column->GetObjects(), true));
}

int CMeasuredColumn::GetMeasure(CMeasure measure) const {
    const auto known =
        std::ranges::find_if(knownMeasures, [measure](const CKnownMeasure& known) { return known.Measure == measure; });
    if (known != knownMeasures.end())
        return known->Value;
    const int value = measure(*this);
    knownMeasures.Add({measure, value});
    return value;
}

Kst::CArray<const CDocumentModelObject*> CMeasuredColumn::GetObjectsBeside(const CDocumentModelObject& other) const {
    Kst::CArray<const CDocumentModelObject*> result;
    for (const Kst::CPtr<CDocumentModelObject>& object : Column->GetObjects()) {
        if (OverlapVertically(object->GetRect(), other.GetRect()))
            result.Add(object.Ptr());
    }
    return result;
}

int CompareByMerit(const CColumnsComparison& comparison, CMeasuredColumn::CMeasure measure) {
    return comparison.Pair.First.GetMeasure(measure) - comparison.Pair.Second.GetMeasure(measure);
}

int CompareByFault(const CColumnsComparison& comparison, CMeasuredColumn::CMeasure measure) {
    return -CompareByMerit(comparison, measure);
}

int CompareByScore(const CColumnsComparison& comparison, int (*score)(const CColumnsPair&)) {
    return score(comparison.Pair) - score({comparison.Pair.Second, comparison.Pair.First});
}

}
