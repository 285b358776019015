/*
 * Scores two document hypotheses by how much of the tables and of the framed boxes on the page
 * each of them keeps. For each structure the rules or frame sides inside either document rectangle
 * are measured, and the difference, weighted with the quality of the structure, is added up in
 * CKeptLengths for the hypothesis that keeps more. After the last structure both sums pass through
 * a ramp counted in text heights, and the result is the score of the first minus that of the
 * second. Structures that both keep to the same length have no say.
 */
#include "Finders/Shadows/Comparison/ShadowComparators.h"

#include "Finders/Shadows/Comparison/ShadowMeasures.h"
#include "Finders/Shadows/ShadowTools.h"
#include <cstdlib>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <IntervalTools.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <TextExtents.h>

namespace Folian {

namespace {

constexpr CQualityRange<long long> TextWeights{13, 27}; // line heights

// How much of a frame or of the rules of a table each hypothesis keeps.
struct CKeptLength {
    int First = 0;
    int Second = 0;
};

// What each hypothesis keeps beyond the other one, weighted with the quality of the structures.
class CKeptLengths {
public:
    // Only the surplus counts, and only for one side: kept lengths of 300 and 120 add 180, scaled
    // by the quality, to the first sum and leave the second as it is.
    void Add(const CKeptLength& length, CQuality quality) {
        const int difference = length.First - length.Second;
        (difference > 0 ? first : second) += static_cast<int>(quality.Scale(std::abs(difference)));
    }
    int GetFirst() const { return first; }
    int GetSecond() const { return second; }

private:
    int first = 0;
    int second = 0;
};

// Rates whether the text of a structure ends at its sides.
CQuality calculateUncutTextQuality(const CSRect& rect, const CShadowContextObjects& context, int tolerance) {
    auto lines = context.HorizontalLines->FindInRect(rect);
    return CalculateUncutTextQuality(rect, lines, tolerance);
}

// Counts the places across which rules run in a part of the page, of so much length together.
int countRulings(const CSRect& rect, const IExtractedObjects& extractedObjects, bool isVertical, int minLength) {
    Kst::CFastArray<CSeparatorVariant, 64> rules;
    CollectSeparatorVariants(extractedObjects, rect, isVertical, {SK_Black, SK_Dotted, SK_Gradient}, rules);
    const int size = GetSizeAcross(rect, isVertical);
    const int start = GetExtentAcross(rect, isVertical).Begin;
    Kst::CArray<int> lengths;
    // The array first holds steps, a rise where a rule begins and a fall just behind its end, and
    // the running sum then gives the rule length at each place. The extra element takes the fall
    // of a rule that ends at the far edge.
    lengths.SetSize(size + 1);
    for (const CSeparatorVariant& rule : rules) {
        const CSRect visibleRect = IntersectRects(rule.GetRect(), rect);
        if (visibleRect.IsEmpty())
            continue;
        const CShortInterval extent = GetExtentAcross(visibleRect, isVertical);
        lengths[extent.Begin - start] += GetSizeAlong(visibleRect, isVertical);
        lengths[extent.End - start] -= GetSizeAlong(visibleRect, isVertical);
    }
    AccumulateInPlace(lengths.GetPtr(), 0, size);
    Kst::CArray<CShortInterval> runs;
    // Pieces in line with each other add up, and neighbouring places merge into one run. With a
    // least length of 200, two pieces of 120 and 90 in the same columns reach 210 and count as one
    // ruling.
    FindRunsAbove(lengths.GetPtr(), 0, size, minLength - 1, runs);
    return runs.Size();
}

CQuality calculateRulingsQuality(const CSRect& rect, const CComparatorsCommonData& data) {
    const IExtractedObjects& extractedObjects = *data.PageObjects->GetExtractedObjects();
    const int minLength = 10 * data.ContextObjects->TextHeight;
    const int count =
        countRulings(rect, extractedObjects, true, minLength) + countRulings(rect, extractedObjects, false, minLength);
    return RisingQuality(count, {3, 10});
}

// Lowers the quality for inverted zones that reach far into a table and far out of it, as they are no part of one.
CQuality calculateInvertedZonesQuality(
    const CSRect& rect, const Kst::CArray<CInvertedZone*>& zones, const CShadowContextObjects& context) {
    CQuality quality = CQuality::BestQuality;
    for (const CInvertedZone* const zone : zones) {
        const long long area = zone->GetRect().Area();
        const long long inner = IntersectRects(zone->GetRect(), rect).Area();
        // A zone of area 1000 lowers the quality if 400 of it lie inside, as both parts reach 250,
        // but not if 900 do, since only 100 then stick out.
        if (inner >= area / 4 && area - inner >= area / 4 && !context.NoiseInvertedZones.Has(zone))
            quality = quality * GetOppositeQuality(zone->GetQuality());
    }
    return quality;
}

void collectTableRules(
    const CSRect& rect, const IExtractedObjects& extractedObjects, Kst::CArray<CSeparatorVariant>& rules) {
    Kst::CFastArray<CSeparatorVariant, 64> candidates;
    CollectSeparatorVariantsOfSecondSet(extractedObjects, rect, {SK_Black, SK_Dotted}, candidates);
    CollectSeparatorVariantsOfFirstSet(extractedObjects, rect, {SK_Black, SK_Dotted}, candidates);
    for (const CSeparatorVariant& rule : candidates) {
        if (rect.IncludesRect(rule.GetRect()))
            rules.Add(rule);
    }
}

// Sums the lengths of the rules that the document keeps. A rule at its side is lost with all its length.
int sumKeptRules(const Kst::CArray<CSeparatorVariant>& rules, const CSRect& document) {
    int length = 0;
    for (const CSeparatorVariant& rule : rules) {
        const CSRect& rect = rule.GetRect();
        const bool isVertical = rule.IsVertical();
        const CShortInterval across = GetExtentAcross(rect, isVertical);
        const CShortInterval documentAcross = GetExtentAcross(document, isVertical);
        // The width of a rule has to lie wholly in the document, while its length may be cut: a
        // vertical rule over rows 0 to 500 counts 400 in a document that begins at row 100 and
        // ends below the rule.
        if (DoRectsOverlap(rect, document) && across.Begin >= documentAcross.Begin && across.End <= documentAcross.End)
            length += GetCommonLength(GetExtentAlong(rect, isVertical), GetExtentAlong(document, isVertical));
    }
    return length;
}

// Uniting the separators first makes overlapping ones count once. Clipping has to come before the
// split into components, because the length is taken from the bounding rectangle of each component
// and would otherwise include what the document cuts off. Gaps between components add nothing.
int sumKeptSide(const CSeparatorsBoxSide& side, const CSRect& document, bool isVertical) {
    const Kst::CPtr<Image::IRegion> region = CreateRegion();
    for (const CSeparatorVariant& separator : side.Separators) {
        if (separator.IsBlack())
            region->Unite(*separator.GetBlackSeparator()->GetRegion());
        else
            region->UniteRect(separator.GetRect());
    }
    region->IntersectRect(document);
    Kst::CArray<Kst::CPtr<Image::IRegion>> parts;
    region->GetComponents(parts, false);
    int length = 0;
    for (const Kst::CPtr<Image::IRegion>& part : parts)
        length += GetSizeAlong(CSRect(part->GetBoundingRect()), isVertical);
    return length;
}

int sumKeptFrame(const CSeparatorsBox& box, const CSRect& document) {
    return sumKeptSide(box.GetLeftSide(), document, true) + sumKeptSide(box.GetRightSide(), document, true) +
        sumKeptSide(box.GetTopSide(), document, false) + sumKeptSide(box.GetBottomSide(), document, false);
}

}

int CompareByTables(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data) {
    const CShadowContextObjects& context = *data.ContextObjects;
    const IExtractedObjects& extractedObjects = *data.PageObjects->GetExtractedObjects();
    Kst::CArray<CInvertedZone*> zones;
    CollectInvertedZonesInRegion(extractedObjects, *data.AnalyzedArea, zones);

    CKeptLengths keptLengths;
    // Kinds other than THK_InnerCrossing get the undefined quality, which makes the check below
    // skip them.
    for (const CTableSplitLine& table : context.TableHypotheses) {
        const CQuality tableQuality =
            table.Kind == THK_InnerCrossing ? context.TableQualities.Get(table.Id) : CQuality::UndefinedQuality;
        if (!tableQuality.IsDefined())
            continue;
        Kst::CArray<CSeparatorVariant> rules;
        collectTableRules(table.Rect, extractedObjects, rules);
        const CKeptLength length{
            sumKeptRules(rules, pair.First.FinderResult->Rect), sumKeptRules(rules, pair.Second.FinderResult->Rect)};
        if (length.First == length.Second)
            continue;
        const CQuality contentQuality = calculateInvertedZonesQuality(table.Rect, zones, context) *
            CalculateTextAmount(context, table.Rect, TextWeights) * calculateRulingsQuality(table.Rect, data);
        const CQuality readingQuality = CalculateUnreadWordsQuality(table.Rect, extractedObjects) * contentQuality;
        keptLengths.Add(length,
            CalculateOuterRulesQuality(table.Rect, extractedObjects, context.TextHeight) *
                (calculateUncutTextQuality(table.Rect, context, 3) * (tableQuality * readingQuality)));
    }
    // The sums are lengths, so the ramp grows with the text: at a text height of 20 it runs from
    // 100 to 200.
    const CQualityRange<long long> range{5 * context.TextHeight, 10 * context.TextHeight};
    return GetScore(RisingQuality(keptLengths.GetFirst(), range)) -
        GetScore(RisingQuality(keptLengths.GetSecond(), range));
}

int CompareByTextBoxes(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data) {
    const CShadowContextObjects& context = *data.ContextObjects;
    CKeptLengths keptLengths;
    for (const CSeparatorsBox& box : context.SeparatorsBoxes) {
        const CKeptLength length{
            sumKeptFrame(box, pair.First.FinderResult->Rect), sumKeptFrame(box, pair.Second.FinderResult->Rect)};
        if (length.First == length.Second)
            continue;
        // Boxes with two sides stand at the start of the ramp and those with four at its end.
        const CQuality sidesQuality = RisingQuality(box.GetSidesCount(), {2, 4});
        keptLengths.Add(length,
            sidesQuality *
                (calculateUncutTextQuality(box.Rect, context, 1) *
                    CalculateTextAmount(context, box.Rect, TextWeights)));
    }
    const CQualityRange<long long> range{6 * context.TextHeight, 97 * context.TextHeight};
    return GetScore(FallingQuality(keptLengths.GetFirst(), range)) -
        GetScore(FallingQuality(keptLengths.GetSecond(), range));
}

}
