#include "Lines/LinesExtractor.h"
#include "Lines/CrossingFragments.h"
#include "Lines/DoubtfulLines.h"
#include "Lines/EmptyKernels.h"
#include "Lines/ExtractedLines.h"
#include "Lines/FragmentsIntake.h"
#include "Lines/LineDropCaps.h"
#include "Lines/LineFragmentsCapture.h"
#include "Lines/LineKernelsExtractor.h"
#include "Lines/LineMarksCapture.h"
#include "Lines/LineMeasures.h"
#include "Lines/LineNeighbours.h"
#include "Lines/LineRecordsBuilding.h"
#include "Lines/LinesExtractionContext.h"
#include "Lines/LineUnderlines.h"
#include "Lines/SeedFragments.h"
#include "Paragraphs/DropCapDocumentModelObject.h"
#include <algorithm>
#include <PageObjectsSource.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

namespace {

using CDropCaps = Kst::CArray<Kst::CPtr<CDropCapDocumentModelObject>>;
using CFragments = CLinesExtractor::CFragments;

CLinesExtractionOptions makeOptions(bool isImageRotated, bool isImageMirrored) {
    CLinesExtractionOptions options;
    options.IsImageRotated = isImageRotated;
    options.IsImageMirrored = isImageMirrored;
    return options;
}

// Cuts a kernel back when it hardly enters the band. False when it still enters it.
bool trimAtBarrier(CLineKernel& kernel, const CShortInterval& band, int tolerance) {
    if (kernel.Upper >= band.End)
        return true;
    if (kernel.Base <= band.Begin + tolerance)
        kernel.Base = band.Begin;
    if (kernel.Upper >= band.End - tolerance)
        kernel.Upper = band.End;
    return kernel.Upper < kernel.Base && (kernel.Base <= band.Begin || kernel.Upper >= band.End);
}

void cutKernelsAtBarriers(const CLinesExtractionContext& context, CLineKernels& kernels) {
    for (int b = context.BarrierBands.Size() - 1; b >= 0; b--) {
        const CShortInterval& band = context.BarrierBands[b];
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

void copyFragmentsByTop(const CLinesExtractionContext& context, CFragments& fragments) {
    fragments.DeleteAll();
    for (CWordFragment* fragment : *context.Fragments)
        fragments.Add(fragment);
    SortRectObjectsByTop(fragments);
}

void extractKernels(const CLinesExtractionContext& context, CLineKernels& kernels) {
    CFragmentsList seeds;
    CollectSeedFragments(context, seeds);
    CLineKernelsExtractor(
        context.GetImage(), context.PageObjects->IsSourceImageSynthetic(), *context.Region, seeds, *context.PageInfo)
        .ExtractKernels(kernels);
}

// The main part of an extraction: all lines, not finished yet. `fragments` gets those of the context by top.
void buildLines(const CLinesExtractionContext& context, CLineRecords& records, CDropCaps& dropCaps,
    CEmptyKernels& emptyKernels, CFragments& fragments) {
    CLineKernels kernels;
    extractKernels(context, kernels);
    cutKernelsAtBarriers(context, kernels);
    MarkCrossingFragments(context, kernels);

    CLineRecords emptyRecords;
    BuildLineRecords(context, kernels, records, emptyRecords);
    if (!records.IsEmpty()) {
        addEmptyKernels(emptyRecords, emptyKernels);
        MergeEmptyKernels(context, records, emptyKernels);
    }
    CheckRecordKernels(context, records, emptyRecords, emptyKernels);

    copyFragmentsByTop(context, fragments);
    if (!context.Options.SkipDropCaps)
        ExtractDropCaps(context, records, fragments, dropCaps);
    SplitCrossingFragments(context, kernels, records, emptyRecords, fragments);
    RejectDoubtfulLines(context, fragments, records, emptyKernels);

    for (CLineRecord* record : records)
        RecaptureFragments(context, *record);
    CLineRecords recordsWithoutFragments;
    TakeEmptyRecords(records, recordsWithoutFragments);
    AssignNearestFragments(context, records);
    CaptureSmallMarks(context, records);
    JoinBulletDots(context, records);
    JoinLeadingVectorImages(context, records);
    if (!context.Options.SkipUnderlines)
        JoinUnderlines(context, records);
    if (context.Options.CaptureNeighbours) {
        for (CLineRecord* record : records)
            CaptureNeighbourFragments(context, *record);
    }
    RejectDoubtfulLines(context, fragments, records, emptyKernels);
    CheckRecordKernels(context, records, emptyRecords, emptyKernels);
}

// Where a drop capital stands in rows without lines, there may be lines beside it. What they do not take stays in the
// fragments.
void reextractBesideDropCaps(const CLinesExtractionContext& context, const CShortInterval& emptyKernel,
    const CDropCaps& dropCaps, CLineRecords& records, CEmptyKernels& emptyKernels, CFragments& fragments) {
    const CSRect strip(context.RegionRect.Left, emptyKernel.Begin, context.RegionRect.Right, emptyKernel.End);
    const Kst::CPtr<Image::IRegion> region = CreateRegion(strip);
    region->Intersect(*context.Region);
    for (const Kst::CPtr<CDropCapDocumentModelObject>& dropCap : dropCaps) {
        const CSRect& rect = dropCap->GetRect();
        if (OverlapVertically(rect, strip))
            region->SubtractRect({strip.Left - 1, rect.Top, rect.Right, rect.Bottom});
    }
    if (region->IsEmpty())
        return;

    CLinesExtractionOptions options = makeOptions(context.Options.IsImageRotated, context.Options.IsImageMirrored);
    options.SkipDropCaps = true;
    options.GapFactor = context.Options.GapFactor;
    options.CaptureNeighbours = context.Options.CaptureNeighbours;
    CLinesExtractionContext stripContext(
        region.Ptr(), context.PageObjects.Ptr(), &context.BarrierBands, context.IsInverted, options);
    TakeFreeFragmentsOfRegion(stripContext, fragments);

    CDropCaps noDropCaps;
    CLineRecords stripRecords;
    CEmptyKernels stripKernels;
    CFragments stripFragments;
    buildLines(stripContext, stripRecords, noDropCaps, stripKernels, stripFragments);
    records.AppendAllFrom(stripRecords);
    emptyKernels.Append(stripKernels);
    fragments.Append(stripFragments);
}

void reextractEmptyKernels(const CLinesExtractionContext& context, CLineRecords& records, CExtractedLines& result) {
    CEmptyKernels newKernels;
    for (int i = result.EmptyKernels.Size() - 1; i >= 0; i--) {
        const CShortInterval kernel = result.EmptyKernels[i];
        const bool isBesideDropCap = std::any_of(result.DropCaps.begin(), result.DropCaps.end(),
            [&](auto& dropCap) { return dropCap->GetTop() < kernel.End && kernel.Begin < dropCap->GetBottom(); });
        if (isBesideDropCap) {
            reextractBesideDropCaps(context, kernel, result.DropCaps, records, newKernels, result.Fragments);
            result.EmptyKernels.DeleteAt(i);
        }
    }
    result.EmptyKernels.Append(newKernels);
}

// A drop capital reaches less far to the right than the lines beside it.
bool isDropCapOfLines(const CLinesExtractionContext& context, const CDropCapDocumentModelObject& dropCap,
    const Kst::CArray<Kst::CPtr<CLineDocumentModelObject>>& lines) {
    return context.Region->ContainsRect(dropCap.GetRect()) &&
        std::none_of(lines.begin(), lines.end(), [&dropCap](const Kst::CPtr<CLineDocumentModelObject>& line) {
            return line->GetBaseLine() > dropCap.GetTop() && line->GetUpperLine() < dropCap.GetBottom() &&
                line->GetRight() <= dropCap.GetRight();
        });
}

}

CLinesExtractor::CLinesExtractor(const Image::IRegion* region, Scrivo::IPageObjects* pageObjects,
    const CBands* barrierBands, bool isInverted, bool isImageRotated, bool isImageMirrored)
    : context(new CLinesExtractionContext(
          region, pageObjects, barrierBands, isInverted, makeOptions(isImageRotated, isImageMirrored))) {
    TakeFragmentsOfPage(*context);
}

CLinesExtractor::CLinesExtractor(const Image::IRegion* region, Scrivo::IPageObjects* pageObjects,
    const CBands* barrierBands, bool isInverted, bool isImageRotated, bool isImageMirrored, const CFragments& fragments)
    : context(new CLinesExtractionContext(
          region, pageObjects, barrierBands, isInverted, makeOptions(isImageRotated, isImageMirrored))) {
    TakeFragments(*context, fragments);
}

CLinesExtractor::~CLinesExtractor() = default;

void CLinesExtractor::SetSkipLinesMerging(bool value) {
    context->Options.SkipDropCaps = value;
}

void CLinesExtractor::SetSkipUnderlinesJoining(bool value) {
    context->Options.SkipUnderlines = value;
}

void CLinesExtractor::SetJoinOptions(bool useProbabilities, bool useAccurateProbabilities) {
    context->Options.UseProbabilities = useProbabilities;
    context->Options.UseAccurateProbabilities = useAccurateProbabilities;
}

void CLinesExtractor::SetGapFactor(const Kst::rational& kernelHeights) {
    context->Options.GapFactor = kernelHeights;
}

void CLinesExtractor::SetCaptureNeighbours(bool value) {
    context->Options.CaptureNeighbours = value;
}

void CLinesExtractor::SetCaptureDarkFragments(bool value) {
    context->Options.CaptureDarkFragments = value;
}

void CLinesExtractor::Extract(CExtractedLines& result) {
    Kst::Check(result.Lines.IsEmpty() && result.DropCaps.IsEmpty() && result.EmptyKernels.IsEmpty() &&
        result.Fragments.IsEmpty());
    CLineRecords records;
    buildLines(*context, records, result.DropCaps, result.EmptyKernels, result.Fragments);
    reextractEmptyKernels(*context, records, result);
    for (const CLineRecord* record : records)
        result.Lines.Add(context->CreateLineObject(*record));
    SortLinesByBaseLine(result.Lines);
    CFragments freedFragments; // are among the others
    RemoveNestedLines(result.Lines, freedFragments);

    for (int i = result.DropCaps.Size() - 1; i >= 0; i--) {
        if (!isDropCapOfLines(*context, *result.DropCaps[i], result.Lines))
            RemoveDropCap(result.DropCaps, i);
    }
    SortRectObjectsByTop(result.DropCaps);
    RemoveUsedFragments(result.Fragments);
    result.EmptyKernels.QuickSort([](const CShortInterval& a, const CShortInterval& b) { return a.Begin < b.Begin; });
}

Kst::CPtr<CLineDocumentModelObject> CLinesExtractor::ExtractSingleLine(CDropCaps& dropCaps, CFragments& fragments) {
    dropCaps.DeleteAll();
    fragments.DeleteAll();
    CFragmentsList seeds;
    CollectSeedFragments(*context, seeds);
    CLineKernel kernel;
    const CLineKernelsExtractor extractor(context->GetImage(), context->PageObjects->IsSourceImageSynthetic(),
        *context->Region, seeds, *context->PageInfo);
    if (!extractor.ExtractSingleKernel(kernel))
        return nullptr;

    CLineRecords records;
    CLineRecords emptyRecords;
    CEmptyKernels emptyKernels;
    BuildLineRecords(*context, {kernel}, records, emptyRecords);
    CheckRecordKernels(*context, records, emptyRecords, emptyKernels);
    if (records.Size() != 1)
        return nullptr;

    copyFragmentsByTop(*context, fragments);
    if (!context->Options.SkipDropCaps)
        ExtractDropCaps(*context, records, fragments, dropCaps);
    if (dropCaps.Size() > 1) {
        while (!dropCaps.IsEmpty())
            RemoveDropCap(dropCaps, dropCaps.Size() - 1);
    }
    RemoveUsedFragments(fragments);
    return context->CreateLineObject(*records.First());
}

}
