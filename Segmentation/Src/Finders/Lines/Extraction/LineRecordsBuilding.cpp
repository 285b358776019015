/*
 * Makes a record for each kernel and fills it with fragments in steps, from words that fit the
 * kernel to marks and punctuation. Lines that stay without words after the first steps are set
 * aside, so the later steps only extend lines that have some. The order matters, since a fragment
 * that one step captures is no longer free for the next.
 */
#include "Finders/Lines/Extraction/LineRecordsBuilding.h"
#include "Finders/Lines/Extraction/CjkNumeralLines.h"
#include "Finders/Lines/Extraction/ImprobableFragments.h"
#include "Finders/Lines/Extraction/LineFragmentsCapture.h"
#include "Finders/Lines/Extraction/LineMarksCapture.h"
#include "Finders/Lines/Extraction/LinesExtractionContext.h"
#include <ExtractedObjects.h>
#include <LanguageKind.h>
#include <PageAreas.h>
#include <RegionTools.h>

namespace Folian {

namespace {

bool coversLines(const CWeightedObject& zone) {
    return zone.GetWeight() == 2 || zone.GetWeight() == 3;
}

// Marks the lines that lie for more than three quarters in such zones.
void markCoveredRecords(const CLinesExtractionContext& context, const CLineRecords& records) {
    auto zones = context.ExtractedObjects.GetWeightedObjects().FindInRect(context.RegionRect);
    const Kst::CPtr<Image::IRegion> region = CreateRegion();
    for (const CWeightedObject* zone : zones) {
        // The zones are united first, so that pixels where they overlap count once.
        if (coversLines(*zone))
            region->Unite(*zone->GetRegion());
    }
    if (region->IsEmpty())
        return;
    for (CLineRecord* record : records) {
        // A line of 400 by 20 has an area of 8000 and is covered if more than 6000 of its pixels
        // lie in the zones.
        if (region->GetPixelCountInRect(record->GetRect()) > 3 * record->GetRect().Area() / 4)
            record->IsCovered = true;
    }
}

}

void BuildLineRecords(const CLinesExtractionContext& context, const CLineKernels& kernels, CLineRecords& records,
    CLineRecords& emptyRecords) {
    for (const CLineKernel& kernel : kernels)
        records.Add(context.CreateRecord(kernel.Upper, kernel.Base).Detach());
    for (CLineRecord* record : records)
        CaptureFragments(context, *record);
    if (IsCjkLanguageKind(context.LanguageKind))
        BuildCjkNumeralLines(context, records);
    // Must come before the steps below, which measure how far fragments are from the words of a
    // line.
    TakeEmptyRecords(records, emptyRecords);

    ExcludeImprobableFragments(context);
    AssignNearestFragments(context, records);
    CaptureSmallMarks(context, records);
    for (CLineRecord* record : records)
        CaptureMarksAboveAndBelow(context, *record);
    if (context.Options.CaptureDarkFragments) {
        for (CLineRecord* record : records)
            CaptureDarkFragments(context, *record);
    }
    markCoveredRecords(context, records);
    AssignPunctuation(context, records);
}

void TakeEmptyRecords(CLineRecords& records, CLineRecords& emptyRecords) {
    // Goes backwards so that detaching does not shift the records still to be checked. The empty
    // ones are therefore added from last to first, while the others keep their order.
    for (int i = records.Size() - 1; i >= 0; i--) {
        if (records[i]->Fragments.IsEmpty())
            emptyRecords.Add(records.DetachAt(i));
    }
}

}
