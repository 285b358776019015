/*
 * Runs the passes that turn the fragments of a region into line records. Seeds give the kernels,
 * barriers cut them, the kernels become records that capture fragments, and later passes split,
 * reject, refill and extend these records. The order matters, since the passes hand on their
 * results through the records, the empty kernels and the state of the shared fragments.
 */
#include "Finders/Lines/Extraction/LinesBuilding.h"
#include "Finders/Lines/Extraction/CrossingFragments.h"
#include "Finders/Lines/Extraction/DoubtfulLines.h"
#include "Finders/Lines/Extraction/LineDropCaps.h"
#include "Finders/Lines/Extraction/LineFragmentsCapture.h"
#include "Finders/Lines/Extraction/LineKernelsExtractor.h"
#include "Finders/Lines/Extraction/LineMarksCapture.h"
#include "Finders/Lines/Extraction/LineNeighbours.h"
#include "Finders/Lines/Extraction/LineRecordsBuilding.h"
#include "Finders/Lines/Extraction/LinesExtractionContext.h"
#include "Finders/Lines/Extraction/LineUnderlines.h"
#include "Finders/Lines/Extraction/SeedFragments.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include <PageObjectsSource.h>
#include <RectObjects.h>

namespace Folian {

namespace {

using CDropCaps = Kst::CArray<Kst::CPtr<CDropCapDocumentModelObject>>;
using CFragments = Kst::CArray<Kst::CPtr<CWordFragment>>;

// Cuts a kernel back when it hardly enters the band. False when it still enters it.
bool trimAtBarrier(CLineKernel& kernel, const CShortInterval& band, int tolerance) {
    if (kernel.Upper >= band.End)
        return true;
    // With a band from 100 to 120 and a tolerance of 3, a kernel from 60 to 102 now ends at 100,
    // and one from 118 to 150 starts at 120. One from 60 to 110 enters too far and is refused. So
    // is one from 101 to 103, whose base moves above its upper line.
    if (kernel.Base <= band.Begin + tolerance)
        kernel.Base = band.Begin;
    if (kernel.Upper >= band.End - tolerance)
        kernel.Upper = band.End;
    return kernel.Upper < kernel.Base && (kernel.Base <= band.Begin || kernel.Upper >= band.End);
}

void cutKernelsAtBarriers(const CLinesExtractionContext& context, CLineKernels& kernels) {
    for (int b = context.BarrierBands.Size() - 1; b >= 0; b--) {
        const CShortInterval& band = context.BarrierBands[b];
        // Relies on kernels sorted by base: the first one from below whose base does not pass the
        // start of the band ends the search. Going backwards keeps the remaining indices valid
        // after a deletion.
        for (int i = kernels.Size() - 1; i >= 0 && kernels[i].Base > band.Begin; i--) {
            if (!trimAtBarrier(kernels[i], band, context.Tolerance))
                kernels.DeleteAt(i);
        }
    }
}

void addEmptyKernels(const CLineRecords& emptyRecords, CEmptyKernels& emptyKernels) {
    for (const CLineRecord* record : emptyRecords)
        emptyKernels.Add({record->Line->GetUpperLine(), record->Line->GetBaseLine()});
}

void extractKernels(const CLinesExtractionContext& context, CLineKernels& kernels) {
    CFragmentsList seeds;
    CollectSeedFragments(context, seeds);
    CLineKernelsExtractor(
        context.GetImage(), context.PageObjects->IsSourceImageSynthetic(), *context.Region, seeds, *context.PageInfo)
        .ExtractKernels(kernels);
}

}

void BuildLines(const CLinesExtractionContext& context, CLineRecords& records, CDropCaps& dropCaps,
    CEmptyKernels& emptyKernels, CFragments& fragments) {
    CLineKernels kernels;
    extractKernels(context, kernels);
    cutKernelsAtBarriers(context, kernels);
    // Compares the kernels as the barriers left them, and sets the marks before any record
    // captures a fragment.
    MarkCrossingFragments(context, kernels);

    CLineRecords emptyRecords;
    BuildLineRecords(context, kernels, records, emptyRecords);
    // If no kernel found a fragment, the empty records do not become empty kernels, but the check
    // below still gets them.
    if (!records.IsEmpty()) {
        addEmptyKernels(emptyRecords, emptyKernels);
        MergeEmptyKernels(context, records, emptyKernels);
    }
    CheckRecordKernels(context, records, emptyRecords, emptyKernels);

    // Drop capitals, splitting and both rejections work with this list, so it must be filled
    // before them.
    CopyFragmentsByTop(context, fragments);
    if (!context.Options.SkipDropCaps)
        ExtractDropCaps(context, records, fragments, dropCaps);
    SplitCrossingFragments(context, kernels, records, emptyRecords, fragments);
    RejectDoubtfulLines(context, fragments, records, emptyKernels);

    for (CLineRecord* record : records)
        RecaptureFragments(context, *record);
    // Records that have no fragments after the recapture go to a list that ends with this
    // function. They do not become empty kernels.
    CLineRecords recordsWithoutFragments;
    TakeEmptyRecords(records, recordsWithoutFragments);
    AssignNearestFragments(context, records);
    CaptureSmallMarks(context, records);
    JoinBulletDots(context, records);
    JoinLeadingVectorImages(context, records);
    if (!context.Options.SkipUnderlines)
        JoinUnderlines(context, records);
    for (CLineRecord* record : records)
        CaptureNeighbourFragments(context, *record);
    // The passes since the first rejection have changed what the lines hold, so the lines are
    // judged again and the kernels are checked last, on the final records.
    RejectDoubtfulLines(context, fragments, records, emptyKernels);
    CheckRecordKernels(context, records, emptyRecords, emptyKernels);
}

void CopyFragmentsByTop(const CLinesExtractionContext& context, CFragments& fragments) {
    fragments.DeleteAll();
    for (CWordFragment* fragment : *context.Fragments)
        fragments.Add(fragment);
    SortRectObjectsByTop(fragments);
}

}
