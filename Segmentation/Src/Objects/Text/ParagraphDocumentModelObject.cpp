/*
 * Gathers lines, a drop capital and attached objects, then derives from them the rectangle, the
 * typical measures, the edges and a quality. Adding a part marks the paragraph as not calculated,
 * and the checked getters refuse to answer until `Calculate` has run. The quality is a product of
 * factors for the lines, their kernel heights and their alignment, each softened by a minimum so
 * that one bad factor does not decide alone.
 */
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include "Objects/Text/AlignmentCalculator.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/LineMeasures.h"
#include <algorithm>
#include <FuzzyInterval.h>
#include <Histogram.h>
#include <LanguageKind.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <Rounding.h>
#include <TextExtents.h>

namespace Folian {

namespace {

// What remains of a paragraph's quality when the factor is the worst.
constexpr CQuality MinLinesFactor = 170;
constexpr CQuality MinKernelsFactor = 682;
// Lower than for other kinds, so uneven kernel heights cost a whole block more.
constexpr CQuality MinBlockKernelsFactor = 512;
constexpr CQuality MinAlignmentFactor = 682;

}

CParagraphDocumentModelObject::CParagraphDocumentModelObject(Scrivo::IPageObjects* pageObjects)
    : CDocumentModelObject(MOT_Paragraph, pageObjects) {
}

CParagraphDocumentModelObject::~CParagraphDocumentModelObject() = default;

Kst::CPtr<CParagraphDocumentModelObject> CParagraphDocumentModelObject::Create(Scrivo::IPageObjects* pageObjects) {
    return new CParagraphDocumentModelObject(pageObjects);
}

Kst::CPtr<CParagraphDocumentModelObject> CParagraphDocumentModelObject::CreateFromLine(
    CLineDocumentModelObject* line, TParagraphAlignment alignment) {
    Kst::Check(line != nullptr);
    Scrivo::IPageObjects* const pageObjects = line->GetPageObjects();
    const Kst::CPtr<CParagraphDocumentModelObject> paragraph = Create(pageObjects);
    // The flags go first, because `AddLine` checks the line against them.
    paragraph->SetInverted(line->IsInverted());
    paragraph->SetVertical(line->IsVertical());
    paragraph->SetAlignment(alignment);
    paragraph->AddLine(line);
    paragraph->Calculate(pageObjects->GetPageInfo()->GetLanguageKind());
    return paragraph;
}

Kst::CPtr<CParagraphDocumentModelObject> CParagraphDocumentModelObject::Copy(
    const CParagraphDocumentModelObject& source, TLanguageKind languageKind, TParagraphKind kind) {
    const Kst::CPtr<CParagraphDocumentModelObject> copy = Create(source.GetPageObjects());
    copy->SetInverted(source.isInverted);
    copy->SetVertical(source.isVertical);
    copy->SetAlignment(source.alignment);
    // Must be set before the calculation, which picks the minimum for kernel heights by kind.
    copy->SetKind(kind);
    // `GetLines` checks that the source is calculated.
    for (const Kst::CPtr<CLineDocumentModelObject>& line : source.GetLines())
        copy->AddLine(line.Ptr());
    copy->SetDropCap(source.dropCap.Ptr());
    copy->Calculate(languageKind);
    // `Calculate` resets indent and edges, so the source's values are put back after it; they may
    // have been set from outside. Edges of -1 belong to a source without lines and would fail the
    // check in `SetEdges`.
    copy->SetFirstLineIndent(source.firstLineIndent);
    if (source.medianLeft != -1)
        copy->SetEdges(source.medianLeft, source.medianRight, source.medianCentre);
    return copy;
}

void CParagraphDocumentModelObject::AddLine(CLineDocumentModelObject* line) {
    Kst::Check(line != nullptr && line->IsInverted() == isInverted && line->IsVertical() == isVertical);
    lines.Add(line);
    isCalculated = false;
}

void CParagraphDocumentModelObject::AddAttachedObject(CDocumentModelObject* object) {
    Kst::Check(object != nullptr);
    attachedObjects.Add(object);
    isCalculated = false;
}

void CParagraphDocumentModelObject::SetDropCap(CDropCapDocumentModelObject* newDropCap) {
    dropCap = newDropCap;
    isCalculated = false;
}

// Leaves the paragraph calculated. The values hold until the next `Calculate`, which replaces
// them.
void CParagraphDocumentModelObject::SetEdges(int left, int right, int centre) {
    medianLeft = left;
    medianRight = right;
    medianCentre = centre;
    Kst::Check(0 <= left && left <= centre && centre <= right);
}

void CParagraphDocumentModelObject::Calculate(TLanguageKind languageKind) {
    // Checked again here, since the flags can be changed after lines were added.
    for (const Kst::CPtr<CLineDocumentModelObject>& line : lines)
        Kst::Check(line->IsInverted() == isInverted && line->IsVertical() == isVertical);
    // The order of steps matters: the edges need sorted lines to know the first and the last, the
    // kernel height to judge the indent, and the rectangle to fall back on. The quality uses all
    // of these.
    SortLinesByBaseLine(lines);
    calculateRects();
    calculateMeasures();
    calculateEdges();
    quality = calculateQuality(languageKind);
    isCalculated = true;
}

const Kst::CArray<Kst::CPtr<CLineDocumentModelObject>>& CParagraphDocumentModelObject::GetLines() const {
    Kst::Check(isCalculated);
    return lines;
}

const Kst::CArray<Kst::CPtr<CDocumentModelObject>>& CParagraphDocumentModelObject::GetAttachedObjects() const {
    Kst::Check(isCalculated);
    return attachedObjects;
}

int CParagraphDocumentModelObject::GetKernelHeight() const {
    Kst::Check(isCalculated);
    return kernelHeight;
}

int CParagraphDocumentModelObject::GetInterlineDistance() const {
    Kst::Check(isCalculated);
    return interlineDistance;
}

int CParagraphDocumentModelObject::GetTypicalGap() const {
    Kst::Check(isCalculated);
    return typicalGap;
}

void CParagraphDocumentModelObject::CollectParts(Kst::CArray<const CDocumentModelObject*>& parts) const {
    // Going through `GetLines` makes this need a calculated paragraph. Attached objects are not
    // reported, though they widen the rectangle.
    for (const Kst::CPtr<CLineDocumentModelObject>& line : GetLines())
        parts.Add(line.Ptr());
    if (dropCap != nullptr)
        parts.Add(dropCap.Ptr());
}

void CParagraphDocumentModelObject::calculateRects() {
    linesRect = UniteRects(lines);
    CSRect rect = linesRect;
    if (dropCap != nullptr)
        rect.UnionRect(dropCap->GetRect());
    for (const Kst::CPtr<CDocumentModelObject>& object : attachedObjects)
        rect.UnionRect(object->GetRect());
    SetRect(rect);
}

void CParagraphDocumentModelObject::calculateMeasures() {
    kernelHeight = CalculateMedianKernelHeight(lines);
    interlineDistance = CalculateMedianInterlineDistance(lines);
    int sum = 0;
    int count = 0;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : lines) {
        // Lines of unknown gap are left out of the mean: 10, -1 and 14 give 24 / 2 = 12.
        if (line->GetTypicalGap() != -1) {
            sum += line->GetTypicalGap();
            count++;
        }
    }
    typicalGap = count == 0 ? -1 : DivideRounded(sum, count);
}

void CParagraphDocumentModelObject::calculateEdges() {
    firstLineIndent = 0;
    medianLeft = -1;
    medianRight = -1;
    medianCentre = -1;
    if (lines.IsEmpty())
        return;

    Kst::CFastArray<int, 32> lefts;
    Kst::CFastArray<int, 32> rights;
    Kst::CFastArray<int, 32> centres;
    const int last = lines.Size() - 1;
    for (int i = 0; i <= last; i++) {
        const CSRect& rect = lines[i]->GetRect();
        // An indented first line and a short last line would distort the edges, so each is left
        // out on its side. A single line serves for both.
        if (i > 0 || last == 0)
            lefts.Add(rect.Left);
        if (i < last || last == 0)
            rights.Add(rect.Right);
        centres.Add((rect.Left + rect.Right) / 2);
    }
    medianLeft = CalculateMedian(lefts);
    medianRight = CalculateMedian(rights);
    medianCentre = CalculateMedian(centres);
    if (last == 0)
        return;

    // Negative when the first line hangs out to the left. With a median left of 100 and a first
    // line at 140, the indent is 40 if the kernel height is 30, but stays 0 if it is 50.
    const int offset = lines.First()->GetLeft() - medianLeft;
    if ((alignment == PA_Left || alignment == PA_Justified) && std::abs(offset) > kernelHeight)
        firstLineIndent = offset;
    // The medians come from different sets of lines and may contradict each other. Lines from 100
    // to 200 and from 300 to 500 give left 300 and right 200; the rectangle then gives 100, 500
    // and centre 300. The indent goes too, as it was measured from the discarded edge.
    if (medianLeft >= medianCentre || medianCentre >= medianRight) {
        medianLeft = GetLeft();
        medianRight = GetRight();
        medianCentre = (medianLeft + medianRight) / 2;
        firstLineIndent = 0;
    }
}

CQuality CParagraphDocumentModelObject::calculateQuality(TLanguageKind languageKind) const {
    CQuality result = CQuality::BestQuality;
    if (!lines.IsEmpty())
        result = result * (calculateLinesQuality() | MinLinesFactor);
    if (kernelHeight != -1) {
        const CQuality minFactor = kind == PK_WholeBlock ? MinBlockKernelsFactor : MinKernelsFactor;
        result = result * (calculateKernelsQuality(languageKind) | minFactor);
    }
    // A single line has no edges to compare with.
    if (lines.Size() >= 2 && alignment != PA_None)
        result = result * (calculateAlignmentQuality() | MinAlignmentFactor);
    return result;
}

CQuality CParagraphDocumentModelObject::calculateLinesQuality() const {
    Kst::CFastArray<CQualityPerPiece, 32> pieces;
    // Each line's quality goes in together with its length along the text.
    for (const Kst::CPtr<CLineDocumentModelObject>& line : lines)
        pieces.Add({line->GetQuality(), GetSizeAlong(line->GetRect(), isVertical)});
    CQuality result = CQuality::CombineQualities(pieces);
    if (alignment == PA_Centre)
        result = result * calculateCentringQuality();
    // Lines side by side hardly form a paragraph. With a kernel height of 20, the ramp runs from
    // 20 to 320 pixels of sideways gaps.
    if (kernelHeight != -1)
        result = result * FallingQuality(calculateSidewaysGaps(), {kernelHeight, 16 * kernelHeight});
    return result;
}

// Rates whether the lines may be centred ones, of which only the last is short.
CQuality CParagraphDocumentModelObject::calculateCentringQuality() const {
    const int extent = GetSizeAlong(GetRect(), isVertical);
    int shortest = extent;
    for (int i = 0; i < lines.Size() - 1; i++)
        shortest = std::min(shortest, GetSizeAlong(lines[i]->GetRect(), isVertical));
    // The low end is negative, so that even a very short line does not reach it: for an extent of
    // 600 the ramp runs from -300 to 200.
    return RisingQuality(shortest, {-(extent / 2), extent / 3});
}

// Adds up the gaps between lines that do not stand one below the other.
int CParagraphDocumentModelObject::calculateSidewaysGaps() const {
    int sum = 0;
    for (int i = 1; i < lines.Size(); i++) {
        const CSRect& upper = lines[i - 1]->GetRect();
        const CSRect& lower = lines[i]->GetRect();
        // Neighbours in base line order are compared across the direction in which lines follow
        // each other, so for vertical text the vertical gap counts.
        sum += isVertical ? CalculateVertGap(upper, lower) : CalculateHorzGap(upper, lower);
    }
    return sum;
}

CQuality CParagraphDocumentModelObject::calculateKernelsQuality(TLanguageKind languageKind) const {
    const int h = kernelHeight;
    // The inner pair bounds the usual heights, the outer pair the tolerated ones. For a median of
    // 20 these are 10, 15, 25 and 40, and for Arabic the wider 5, 10, 30 and 80.
    const CFuzzyIntervalBase<int> usualHeights = languageKind == LGK_Arabic
        ? CFuzzyIntervalBase<int>(h / 4, h / 2, 3 * h / 2, 4 * h)
        : CFuzzyIntervalBase<int>(h / 2, 3 * h / 4, 5 * h / 4, 2 * h);
    CQuality result = CQuality::BestQuality;
    // The qualities multiply, so several odd lines weigh more than one.
    for (const Kst::CPtr<CLineDocumentModelObject>& line : lines)
        result = result * usualHeights.CalculateQuality(line->GetKernelHeight());
    return result;
}

CQuality CParagraphDocumentModelObject::calculateAlignmentQuality() const {
    CAlignmentCalculator calculator(isVertical);
    for (const Kst::CPtr<CLineDocumentModelObject>& line : lines)
        calculator.AddLine(*line);
    // Has to follow the last `AddLine` and precede the question for the quality.
    calculator.Calculate();
    return calculator.GetAlignmentQuality(alignment);
}

}
