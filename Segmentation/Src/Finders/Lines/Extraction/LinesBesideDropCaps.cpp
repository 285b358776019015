/*
 * Looks for lines next to drop capitals by running the whole extraction again on a smaller region.
 * The strip of rows is cut down to the caller's region and loses the drop capitals. The free
 * fragments are taken from the caller's list, BuildLines works on them with lists of its own, and
 * its results are appended to those of the caller.
 */
#include "Finders/Lines/Extraction/LinesBesideDropCaps.h"
#include "Finders/Lines/Extraction/FragmentsIntake.h"
#include "Finders/Lines/Extraction/LinesBuilding.h"
#include "Finders/Lines/Extraction/LinesExtractionContext.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include <RectObjects.h>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

void ExtractLinesBesideDropCaps(const CLinesExtractionContext& context, const CShortInterval& rows,
    const Kst::CArray<Kst::CPtr<CDropCapDocumentModelObject>>& dropCaps, CLineRecords& records,
    CEmptyKernels& emptyKernels, Kst::CArray<Kst::CPtr<CWordFragment>>& fragments) {
    const CSRect strip(context.RegionRect.Left, rows.Begin, context.RegionRect.Right, rows.End);
    const Kst::CPtr<Image::IRegion> region = CreateRegion(strip);
    region->Intersect(*context.Region);
    for (const Kst::CPtr<CDropCapDocumentModelObject>& dropCap : dropCaps) {
        const CSRect& rect = dropCap->GetRect();
        // Takes away the drop capital and all that lies left of it in its rows. In a strip that
        // starts at 40, one from 50 to 120 removes 39 to 120, so lines there can only be found to
        // its right.
        if (OverlapVertically(rect, strip))
            region->SubtractRect({strip.Left - 1, rect.Top, rect.Right, rect.Bottom});
    }
    if (region->IsEmpty())
        return;

    CLinesExtractionOptions options;
    options.IsImageRotated = context.Options.IsImageRotated;
    options.IsImageMirrored = context.Options.IsImageMirrored;
    // BuildLines then leaves out ExtractDropCaps, so `noDropCaps` stays empty.
    options.SkipDropCaps = true;
    options.GapFactor = context.Options.GapFactor;
    CLinesExtractionContext stripContext(
        region.Ptr(), context.PageObjects.Ptr(), &context.BarrierBands, context.IsInverted, options);
    TakeFreeFragmentsOfRegion(stripContext, fragments);

    Kst::CArray<Kst::CPtr<CDropCapDocumentModelObject>> noDropCaps;
    CLineRecords stripRecords;
    CEmptyKernels stripKernels;
    Kst::CArray<Kst::CPtr<CWordFragment>> stripFragments;
    BuildLines(stripContext, stripRecords, noDropCaps, stripKernels, stripFragments);
    records.AppendAllFrom(stripRecords);
    emptyKernels.Append(stripKernels);
    fragments.Append(stripFragments);
}

}
