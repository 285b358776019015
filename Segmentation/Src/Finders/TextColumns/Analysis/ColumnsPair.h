#pragma once

#include "Finders/TextColumns/Context.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include <Comparators.h>

namespace Folian::TextColumnAnalysis {

// A reading of the area as a column, with the numbers by which it is compared to others. Each of them is measured once,
// however many pairs the column is in.
class CMeasuredColumn {
public:
    using CMeasure = int (*)(const CMeasuredColumn&);

    CMeasuredColumn(const CContext& context, const Kst::CPtr<CTextColumnDocumentModelObject>& column);

    const CContext& Context;
    const Kst::CPtr<CTextColumnDocumentModelObject> Column;

    int GetHeight() const { return Column->GetRect().Height(); }
    int GetMeasure(CMeasure measure) const;

    // The objects that share rows with another one, from top to bottom.
    Kst::CArray<const CDocumentModelObject*> GetObjectsBeside(const CDocumentModelObject& other) const;

private:
    struct CKnownMeasure {
        CMeasure Measure;
        int Value;
    };
    mutable Kst::CArray<CKnownMeasure> knownMeasures;
};

struct CColumnsPair {
    const CMeasuredColumn& First;
    const CMeasuredColumn& Second;
};

using CColumnsComparison = CComparison<CContext, CColumnsPair>;
using CColumnsComparatorRow = CComparatorRow<CContext, CColumnsPair>;

// How comparators are made: of a measure that is good or bad when it is high, or of a score that tells how much better
// the first column is where the second one fails.
int CompareByMerit(const CColumnsComparison& comparison, CMeasuredColumn::CMeasure measure);
int CompareByFault(const CColumnsComparison& comparison, CMeasuredColumn::CMeasure measure);
int CompareByScore(const CColumnsComparison& comparison, int (*score)(const CColumnsPair&));

// Calls action(object) for the objects of one type, whose class is T.
template <class T, class TAction>
void ForEachObject(const CMeasuredColumn& column, TDocumentModelObjectType type, TAction action) {
    for (const Kst::CPtr<CDocumentModelObject>& object : column.Column->GetObjects()) {
        if (object->GetType() == type)
            action(Kst::ClassCast<const T>(object));
    }
}

}
