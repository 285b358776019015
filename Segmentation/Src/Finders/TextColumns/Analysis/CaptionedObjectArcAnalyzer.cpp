/*
 * Reads a strip as one object with a caption above it, below it or both. The analysis finds the
 * captions and queues up to three hypotheses, each with its own analyzer for the rest of the
 * strip. Results then come step by step from the most promising hypothesis, which goes back into
 * the queue with its new quality. Captions are copied for each hypothesis and again for each
 * object, so none of these share one.
 */
#include "Finders/TextColumns/Analysis/CaptionedObjectArcAnalyzer.h"
#include "Finders/TextColumns/Analysis/ApriorQualityCalculator.h"
#include "Finders/TextColumns/Analysis/ArcAnalysisResult.h"
#include "Finders/TextColumns/Analysis/ContextObjects.h"
#include "Finders/TextColumns/Analysis/OrArcAnalyzer.h"
#include "Objects/ObjectParts.h"
#include "Objects/Text/Caption.h"
#include "Objects/Text/CaptionQualityCalculator.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include <algorithm>
#include <cstdlib>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <Region.h>

namespace Folian::TextColumnAnalysis {

namespace {

constexpr int MinWideGap = 5; // kernel heights
constexpr unsigned TableKind = 1u << AAT_Table;
// Looked for only beside a single caption.
constexpr unsigned PictorialKinds =
    1u << AAT_KnownChart | 1u << AAT_UnknownChart | 1u << AAT_Picture | 1u << AAT_Screenshot;

// Rates whether the caption begins or ends with the object, or is centred over it.
CQuality calculateAlignmentQuality(const CCaption& caption, const Image::IRegion& objectRegion) {
    const CSRect objectRect(objectRegion.GetBoundingRect());
    const CSRect& rect = caption.GetRect();
    // The best of the three alignments counts. For an object 300 wide, the quality falls as the
    // distance goes from 0 to 100.
    const int distance = std::min({std::abs(objectRect.Left - rect.Left), std::abs(objectRect.Right - rect.Right),
        std::abs((objectRect.Left + objectRect.Right) / 2 - (rect.Left + rect.Right) / 2)});
    return FallingQuality(distance, {0, objectRect.Width() / 3});
}

}

// One choice of captions, together with the analyzer that explains what remains of the strip.
struct CCaptionedObjectArcAnalyzer::CHypothesis {
    CHypothesis(const CArcsServices& services, unsigned kinds) : Analyzer(services, kinds) {}

    Kst::CPtrOwner<CCaption> Captions[2]; // above and below, or null
    Kst::CPtr<const Image::IRegion> ObjectRegion;
    COrArcAnalyzer Analyzer; // of the object
    Kst::CFastArray<CQuality, 4> CaptionQualities;

    // A product, so a single poor caption, placement or alignment pulls down the whole reading.
    CQuality CalculateQuality(CQuality quality) const {
        for (const CQuality captionQuality : CaptionQualities)
            quality = quality * captionQuality;
        return quality;
    }
    CQuality GetMaxQuality() const {
        // Before the analysis the object is taken to be perfect, so the captions alone rank the
        // hypothesis and the bound cannot be too low.
        return CalculateQuality(Analyzer.IsAnalyzed() ? Analyzer.GetQuality() : CQuality::BestQuality);
    }
};

// Puts the highest bound first, which `calculateQuality` relies on when it looks only at the head
// of the queue.
bool CCaptionedObjectArcAnalyzer::CIsBetter::operator()(const CHypothesis* a, const CHypothesis* b) const {
    return a->GetMaxQuality() > b->GetMaxQuality();
}

CCaptionedObjectArcAnalyzer::CCaptionedObjectArcAnalyzer(const CArcsServices& services)
    : CCompetingArcAnalyzer(services) {
}

CCaptionedObjectArcAnalyzer::~CCaptionedObjectArcAnalyzer() = default;

void CCaptionedObjectArcAnalyzer::doAnalyze() {
    // Without hypotheses the quality is the worst, so callers stop at once.
    if ((getContext().AllowedKinds & (TableKind | PictorialKinds)) == 0)
        return;
    // These stay owned here; `addHypothesis` makes copies, since the same caption may serve in two
    // hypotheses.
    const Kst::CPtrOwner<CCaption> top = findCaption(true);
    const Kst::CPtrOwner<CCaption> bottom = findCaption(false);
    if (top != nullptr)
        addHypothesis(top.Ptr(), nullptr);
    if (bottom != nullptr)
        addHypothesis(nullptr, bottom.Ptr());
    if (top != nullptr && bottom != nullptr)
        addHypothesis(top.Ptr(), bottom.Ptr());
}

// Finds the caption: the outermost paragraph of the strip, unless another one stands across the edge before it.
Kst::CPtrOwner<CCaption> CCaptionedObjectArcAnalyzer::findCaption(bool isAbove) const {
    const CSRect stripRect = getStripRect();
    CParagraphDocumentModelObject* found = nullptr;
    for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : getContext().GetObjects().GetParagraphs()) {
        const CSRect& rect = paragraph->GetRect();
        const bool isFirst =
            found == nullptr || (isAbove ? rect.Top < found->GetTop() : rect.Bottom > found->GetBottom());
        // Touching the strip is enough to be chosen here, while the test after the loop demands
        // full containment. A paragraph across the edge thus rules out a caption on that side
        // instead of giving way to the next one.
        if (isFirst && stripRect.Intersects(rect) && getStrip().IntersectsRect(rect))
            found = paragraph.Ptr();
    }
    if (found == nullptr || !stripRect.IncludesRect(found->GetRect()) || !getStrip().ContainsRect(found->GetRect()))
        return {};

    const int kernelHeight = getContext().GetObjects().GetMedianKernelHeight();
    Kst::CPtrOwner<CCaption> caption(new CCaption(cutWideLines(*found, isAbove).Ptr()));
    const CCaptionQualityCalculator calculator(getContext().PageObjects->GetExtractedObjects(), kernelHeight);
    caption->SetQuality(calculator.CalculateQuality(*caption));
    return caption;
}

// Cuts lines with wide gaps off the paragraph, which are left to the object beside them.
Kst::CPtr<CParagraphDocumentModelObject> CCaptionedObjectArcAnalyzer::cutWideLines(
    CParagraphDocumentModelObject& paragraph, bool isAbove) const {
    const auto& lines = paragraph.GetLines();
    const int maxGap = MinWideGap * getContext().GetObjects().GetMedianKernelHeight();
    const auto isPlain = [maxGap](
                             const Kst::CPtr<CLineDocumentModelObject>& line) { return line->GetMaxGap() < maxGap; };
    int first = 0;
    int last = lines.Size() - 1;
    // The object lies below an upper caption and above a lower one, so lines are cut from that
    // side only. Above an object, the lines plain, wide, plain, wide lose just the last; the wide
    // one in the middle stays.
    if (isAbove) {
        while (last >= 0 && !isPlain(lines[last]))
            last--;
    } else {
        while (first <= last && !isPlain(lines[first]))
            first++;
    }
    // When every line is wide the paragraph is used whole, so the caption is never left without
    // lines.
    if (first > last)
        return &paragraph;

    // Built as a new paragraph, because the found one belongs to the shared objects of the context
    // and must keep its lines.
    const Kst::CPtr<CParagraphDocumentModelObject> part =
        CParagraphDocumentModelObject::Create(paragraph.GetPageObjects());
    part->SetInverted(paragraph.IsInverted());
    part->SetVertical(paragraph.IsVertical());
    part->SetAlignment(paragraph.GetAlignment());
    part->SetKind(paragraph.GetKind());
    for (int i = first; i <= last; i++)
        part->AddLine(lines[i].Ptr());
    // Called when all lines are in, as it works on the finished paragraph.
    part->Calculate(getContext().PageObjects->GetPageInfo()->GetLanguageKind());
    return part;
}

// Adds a hypothesis with these captions. Between two captions only a table is looked for.
void CCaptionedObjectArcAnalyzer::addHypothesis(const CCaption* top, const CCaption* bottom) {
    const bool hasOneCaption = top == nullptr || bottom == nullptr;
    // Tables are tried only in accurate mode. Two captions without that mode leave no kinds, and
    // no hypothesis is added.
    const unsigned kinds =
        getContext().AllowedKinds & ((getContext().IsAccurate ? TableKind : 0) | (hasOneCaption ? PictorialKinds : 0));
    CSRect rect = getStripRect();
    if (top != nullptr)
        rect.Top = top->GetRect().Bottom;
    if (bottom != nullptr)
        rect.Bottom = bottom->GetRect().Top;
    // The strip is shared with other steps, so a copy is narrowed to the rows beside the captions.
    const Kst::CPtr<Image::IRegion> rest = getStrip().Copy();
    rest->IntersectRect(rect);
    const Image::IRegion& objectRegion = getServices().AprioriQualities.GetContentRegion(*rest);
    if (kinds == 0 || objectRegion.IsEmpty())
        return;

    Kst::CPtrOwner<CHypothesis> hypothesis(new CHypothesis(getServices(), kinds));
    hypothesis->ObjectRegion = &objectRegion;
    CQuality placement = CQuality::BestQuality;
    CQuality alignment = CQuality::BestQuality;
    for (const CCaption* caption : {top, bottom}) {
        if (caption == nullptr)
            continue;
        const bool isAbove = caption == top;
        hypothesis->Captions[isAbove ? 0 : 1].Reset(new CCaption(*caption));
        hypothesis->CaptionQualities.Add(caption->GetQuality());
        placement = placement * calculatePlacementQuality(*caption, isAbove);
        alignment = alignment * calculateAlignmentQuality(*caption, objectRegion);
    }
    // Together with at most two captions this makes four factors, the size that the array is
    // declared with.
    hypothesis->CaptionQualities.Add(placement);
    hypothesis->CaptionQualities.Add(alignment);
    hypotheses.Push(hypothesis.Detach());
}

// Rates whether nothing else stands between the edge of the strip and the inner edge of the caption.
CQuality CCaptionedObjectArcAnalyzer::calculatePlacementQuality(const CCaption& caption, bool isAbove) const {
    // The zone takes the full width of the strip, so words beside the caption count against it as
    // much as words beyond it.
    CSRect zone = getStripRect();
    if (isAbove)
        zone.Bottom = caption.GetRect().Bottom;
    else
        zone.Top = caption.GetRect().Top;
    return calculateForeignWordsQuality(zone, caption.GetRect(), caption.GetKernelHeight());
}

CQuality CCaptionedObjectArcAnalyzer::calculateQuality() const {
    return hypotheses.IsEmpty() ? CQuality::WorstQuality : hypotheses.Peek()->GetMaxQuality();
}

// Takes one step: a hypothesis is analysed when it comes first, and asked for its object when it still does.
Kst::CPtr<CArcAnalysisResult> CCaptionedObjectArcAnalyzer::createResult() {
    if (hypotheses.IsEmpty()) {
        setExhausted();
        return nullptr;
    }
    // Taken out of the queue while its quality changes, since the order inside depends on it. The
    // owner deletes it if it is not pushed back.
    Kst::CPtrOwner<CHypothesis> hypothesis(hypotheses.Pop());
    Kst::CPtr<CArcAnalysisResult> result;
    if (!hypothesis->Analyzer.IsAnalyzed()) {
        // This step gives no result, only a truer bound. The hypothesis may now rank behind
        // another one, and its object is not asked for until it leads again.
        hypothesis->Analyzer.Analyze(hypothesis->ObjectRegion.Ptr());
    } else if (const Kst::CPtr<CArcAnalysisResult> objectResult = hypothesis->Analyzer.GetResult()) {
        // The cast holds because the kinds passed to the analyzer are limited to tables and
        // pictorial ones, which are expected as single objects.
        CDocumentModelObject& object = Kst::ClassCast<const CSingleObjectArcAnalysisResult>(objectResult).GetObject();
        for (int i = 0; i < 2; i++) {
            if (const CCaption* const caption = hypothesis->Captions[i].Ptr())
                Kst::ClassCast<ICaptionedDocumentModelObject>(&object).SetCaption(new CCaption(*caption), i);
        }
        // Follows the loop, so that the object is updated with all its captions in place.
        UpdateCaptionedObject(object);
        // The object's own quality is lowered by the caption factors, which keeps the result
        // within the bound that was announced.
        result = new CSingleObjectArcAnalysisResult(&object, hypothesis->CalculateQuality(objectResult->Quality));
    }
    // A hypothesis with nothing more to give is dropped here, so the queue runs empty in the end.
    if (hypothesis->GetMaxQuality() > CQuality::WorstQuality)
        hypotheses.Push(hypothesis.Detach());
    return result;
}

}
