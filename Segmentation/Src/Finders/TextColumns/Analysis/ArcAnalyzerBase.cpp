/*
 * Runs the protocol that all strip analyzers share: a single analysis first, then quality and
 * results by turns until nothing is left. Derived classes supply the three virtual steps, while
 * the state flags here guard their order. The cut-off intervals are shared between analyzers, so
 * one that reads a strip well can spare others the work on the same rows.
 */
#include "Finders/TextColumns/Analysis/ArcAnalyzerBase.h"
#include "Finders/TextColumns/Analysis/ApriorQualityCalculator.h"
#include "Finders/TextColumns/Analysis/ArcAnalysisResult.h"
#include "Finders/TextColumns/Analysis/ContextObjects.h"
#include "Finders/TextColumns/Analysis/CutOffIntervalsManager.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <RegionTools.h>
#include <SeparatorVariant.h>
#include <WordFragment.h>

namespace Folian::TextColumnAnalysis {

namespace {

constexpr CQuality MinSettledQuality = 921; // 0.9

}

CArcAnalyzerBase::CArcAnalyzerBase(const CArcsServices& services) : services(services) {
}

CArcAnalyzerBase::~CArcAnalyzerBase() = default;

// The strip is set before `doAnalyze`, which may use it, and the flag only after, so `GetQuality`
// and `GetResult` fail their check if called from within `doAnalyze`.
void CArcAnalyzerBase::Analyze(const Image::IRegion* newStrip) {
    Kst::Check(!isAnalyzed && newStrip != nullptr);
    strip = newStrip;
    doAnalyze();
    isAnalyzed = true;
}

CQuality CArcAnalyzerBase::GetQuality() const {
    Kst::Check(isAnalyzed);
    return isExhausted ? CQuality::WorstQuality : calculateQuality();
}

Kst::CPtr<CArcAnalysisResult> CArcAnalyzerBase::GetResult() {
    Kst::Check(isAnalyzed);
    if (isExhausted)
        return nullptr;
    // Asked at each call, because another analyzer may have settled these rows since the last one.
    // The `AAT_Or` analyzer is exempt from this check.
    if (GetType() != AAT_Or && services.CutOffIntervals.IsCutOff(getStripRows(), GetType())) {
        isExhausted = true;
        return nullptr;
    }
    return createResult();
}

CSRect CArcAnalyzerBase::getStripRect() const {
    return CSRect(strip->GetBoundingRect());
}

// An empty rectangle gives the default interval rather than one made of its edges.
CShortInterval CArcAnalyzerBase::getStripRows() const {
    const CSRect rect = getStripRect();
    return rect.IsEmpty() ? CShortInterval() : CShortInterval(rect.Top, rect.Bottom);
}

CQuality CArcAnalyzerBase::getAprioriQuality(TApriorQualityKind kind, const Image::IRegion& region) const {
    return services.AprioriQualities.CalculateQuality(kind, region);
}

CExtractedLines CArcAnalyzerBase::getStripLines() const {
    const CExtractedLines& all = getContext().GetObjects().GetInitialLines();
    const CSRect rect = getStripRect();
    CExtractedLines result;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : all.Lines) {
        // Lines are matched by the rows of their kernel alone, so ascenders or descenders may
        // reach over a cut. Drop caps and fragments must lie in the region itself.
        const CSRect kernel = line->GetKernelRect();
        if (rect.Top <= kernel.Top && kernel.Bottom <= rect.Bottom)
            result.Lines.Add(line);
    }
    for (const Kst::CPtr<CDropCapDocumentModelObject>& dropCap : all.DropCaps) {
        if (rect.IncludesRect(dropCap->GetRect()) && strip->ContainsRect(dropCap->GetRect()))
            result.DropCaps.Add(dropCap);
    }
    for (const CShortInterval& kernel : all.EmptyKernels) {
        // Empty kernels are kept for any strip, even an empty one.
        if (kernel.IsEmpty() || (!rect.IsEmpty() && rect.Top <= kernel.Begin && kernel.End <= rect.Bottom))
            result.EmptyKernels.Add(kernel);
    }
    for (const Kst::CPtr<CWordFragment>& fragment : all.Fragments) {
        if (rect.IncludesRect(fragment->GetRect()) && IsObjectInsideRegion(*fragment, *strip))
            result.Fragments.Add(fragment);
    }
    return result;
}

// Clears the analyzer's own bit from the mask, so it can go on giving results for the strip after
// the others are stopped.
void CArcAnalyzerBase::cutOffStrip(TCutOffMode mode) const {
    services.CutOffIntervals.AddCutOffInterval(getStripRows(), mode, AllArcKinds & ~(1u << GetType()));
}

void CArcAnalyzerBase::cutOffPlainStrip(CQuality quality) const {
    if (quality < MinSettledQuality)
        return;
    const IExtractedObjects& extractedObjects = *getContext().PageObjects->GetExtractedObjects();
    Kst::CArray<CSeparatorVariant> separators;
    // Vertical separators are collected first, then horizontal ones, into the same array; a single
    // one of either direction keeps the strip open.
    for (const bool isVertical : {true, false})
        CollectSeparatorVariants(
            extractedObjects, getStripRect(), isVertical, {SK_Black, SK_Dotted, SK_Gradient}, separators);
    if (separators.IsEmpty())
        services.CutOffIntervals.AddCutOffInterval(getStripRows(), COM_Inside, AllArcKinds);
}

}
