#pragma once

#include "FoundLayout/FoundBlock.h"
#include "Models/Comparison/InstancesComparators.h"
#include "Objects/DocumentModelObject.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Objects/Text/LineMeasures.h"
#include <IntervalTools.h>
#include <RectTools.h>
#include <Region.h>

// What the comparators of instances have in common.
namespace Folian {

class CNumberingColumnDocumentModelObject;
class CTextColumnDocumentModelObject;
class IExtractedObjects;

using CInstance = CDocumentModelInstance;
using CLeafBlocks = Kst::CArray<Kst::CPtr<const CFoundBlock>>;

// What speaks for the first instance less what speaks for the second one. `Rate` rates its first instance beside the
// other one.
template <int (*Rate)(const CInstancesComparisonContext&, const CInstance&, const CInstance&)>
int CompareRates(const CInstancesComparison& comparison) {
    const CDocumentModelInstancesPair& pair = comparison.Pair;
    return Rate(comparison.Context, pair.GetFirst(), pair.GetSecond()) -
        Rate(comparison.Context, pair.GetSecond(), pair.GetFirst());
}

// The share of the votes that the quality gives, to the nearest.
inline int ToVotes(CQuality quality, int maxVotes) {
    return static_cast<int>(quality.Scale(maxVotes));
}

const IExtractedObjects& GetExtractedObjects(const CInstancesComparisonContext& context);
int ToPixels(const CInstancesComparisonContext& context, int points);
int ToPixels(const CInstancesComparisonContext& context, const Kst::rational& points);

// The height in pixels, the usual one when it is not known.
int GetKernelHeight(const CInstancesComparisonContext& context, int knownHeight, int usualPoints);

// The instance itself or what it wraps.
const CInstance* FindInstanceOfModel(const CInstance* instance, TDocumentModel model);

// The blocks of the found layout, and those of one type.
CLeafBlocks GetLeafBlocks(const CInstance& instance);
CLeafBlocks GetLeafBlocks(const CInstance& instance, TFoundBlockType type);

// The smaller text height of the two in pixels; -1 when neither has text.
int GetCommonTextHeight(const CInstance& first, const CInstance& second);

// The tables that stand in a column; appends.
void CollectTables(const CTextColumnDocumentModelObject& column, Kst::CArray<const CTableDocumentModelObject*>& tables);

// The lines of its paragraphs and captions, by base line.
CLineObjects GetTextLines(const CTextColumnDocumentModelObject& column);

// The line numbers that the instance has found; null without any.
const CNumberingColumnDocumentModelObject* FindNumberingColumn(const CInstance& instance);

}
