#pragma once

#include "Finders/Lines/Extraction/LineRecord.h"
#include <Map.h>

namespace Folian {

class CLinesExtractionContext;

// How lines find their fragments. Only free fragments are captured, and they become used.

// The free fragments in the rows around the kernel of a line, in the order of the page or by top.
void CollectFreeFragmentsNearLine(
    const CLinesExtractionContext& context, const CLineRecord& record, CFragmentsList& fragments);
void CollectFreeFragmentsNearLineByTop(
    const CLinesExtractionContext& context, const CLineRecord& record, CFragmentsList& fragments);

// Whether it is text, or on CJK pages may be a character that was not recognized.
bool IsCapturable(
    const CLinesExtractionContext& context, const CLineDocumentModelObject& line, const CWordFragment& fragment);

// What fits the kernel of a new line, and then what continues the line to the sides.
void CaptureFragments(const CLinesExtractionContext& context, CLineRecord& record);
// Only the second.
void RecaptureFragments(const CLinesExtractionContext& context, CLineRecord& record);

// Gives fragments above or below the words of a line to the nearest such line.
void AssignNearestFragments(const CLinesExtractionContext& context, CLineRecords& records);
// The same for rules under the words of a line.
void AssignPunctuation(const CLinesExtractionContext& context, CLineRecords& records);

// Of several lines that could take a fragment, the vertically nearest gets it; of equally near ones the first.
class CNearestLines {
public:
    void Add(CWordFragment* fragment, CLineRecord* record);
    bool IsEmpty() const { return assignments.IsEmpty(); }
    // Adds the fragments to their lines.
    void Apply(const CLinesExtractionContext& context) const;

private:
    Kst::CMap<CWordFragment*, CLineRecord*, Kst::CObjectRectHash<CWordFragment*>> assignments;
};

// How far apart a fragment and a line are vertically, 0 when they have rows in common.
int CalculateVertGapToLine(const CWordFragment& fragment, const CLineRecord& record);

}
