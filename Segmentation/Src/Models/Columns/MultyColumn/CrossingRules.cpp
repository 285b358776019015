/*
 * Looks for black rules in a region that speak against the columns found there. Rules of
 * sufficient length are collected first, and then those that fit into the length of a column are
 * tested against its objects and its region, and against its tables. Places are expressed along
 * and across the rule, so that the same tests serve horizontal and vertical ones. The first rule
 * that fails a column settles the answer.
 */
#include "Models/Columns/MultyColumn/CrossingRules.h"

#include "Objects/Tables/SplitPoint.h"
#include <algorithm>
#include <IntervalTools.h>
#include <Region.h>

namespace Folian {

namespace {

// Places along a rule and across it.
struct CExtent {
    CShortInterval Along;
    CShortInterval Across;

    // For a horizontal rule, a rectangle from (10, 20) to (110, 24) reaches from 10 to 110 along
    // and from 20 to 24 across; for a vertical one the two are exchanged. `ToRect` turns them back
    // and needs the same direction.
    CExtent(const CSRect& rect, bool isVertical)
        : Along(CSplitPoint::GetExtentAlong(isVertical, rect)),
          Across(CSplitPoint::GetExtentAcross(isVertical, rect)) {}
    CSRect ToRect(bool isVertical) const {
        return isVertical ? CSRect(Across.Begin, Along.Begin, Across.End, Along.End)
                          : CSRect(Along.Begin, Across.Begin, Along.End, Across.End);
    }
};

class CRuleTest {
public:
    CRuleTest(const CPageTextMeasures& measures, const CSeparatorVariant& rule)
        : measures(measures),
          minLength(measures.TextHeight + measures.LineGap),
          isVertical(rule.IsVertical()),
          rule(rule.GetRect(), isVertical) {}

    bool CutsColumn(const CTextColumnDocumentModelObject& column) const {
        if (GetCommonLength(rule.Across, getExtent(column).Across) < minLength)
            return false;
        bool isObjectBefore = false;
        bool isObjectAfter = false;
        for (const Kst::CPtr<CDocumentModelObject>& object : column.GetObjects()) {
            const CExtent extent = getExtent(*object);
            if (GetCommonLength(rule.Across, extent.Across) >= std::min(minLength, object->GetRect().Height() - 1))
                return true;
            isObjectBefore |= extent.Along.Begin < rule.Along.Begin;
            isObjectAfter |= rule.Along.End < extent.Along.End;
        }
        if (!isObjectBefore || !isObjectAfter)
            return false;
        CExtent middle = rule;
        // Drops one line height with its gap at both ends, so that a rule which just reaches in
        // with an end doesn't count. With 40 pixels, a rule from 100 to 300 is tested from 140 to
        // 260, while one from 100 to 170 has no middle left and counts at once.
        middle.Along = {rule.Along.Begin + minLength, rule.Along.End - minLength};
        if (middle.Along.IsEmpty())
            return true;
        const CSRect rect = middle.ToRect(isVertical);
        // A column without a region of its own is taken as its full rectangle.
        return column.GetRegion() == nullptr ? column.GetRect().Intersects(rect)
                                             : column.GetRegion()->IntersectsRect(rect);
    }

    bool IsBesideTable(const CTextColumnDocumentModelObject& column) const {
        // Both ends of the rule must meet the ends of the table more closely than this. With text
        // height 30 and line gap 10, they may differ by 9 pixels, and the table may be up to 320
        // pixels away.
        const int tolerance = std::min(measures.TextHeight, measures.LineGap);
        return std::ranges::any_of(column.GetObjects(), [&](const auto& object) {
            const CExtent extent = getExtent(*object);
            const int gap = extent.Across.End < rule.Across.Begin ? rule.Across.Begin - extent.Across.End
                                                                  : extent.Across.Begin - rule.Across.End;
            return object->GetType() == MOT_Table && gap <= 8 * minLength &&
                std::abs(rule.Along.Begin - extent.Along.Begin) < tolerance &&
                std::abs(rule.Along.End - extent.Along.End) < tolerance;
        });
    }

    bool IsAlongColumn(const CTextColumnDocumentModelObject& column) const {
        const CShortInterval along = getExtent(column).Along;
        // The whole rule must lie within the column: in one from 100 to 500, a rule from 120 to
        // 480 does, one from 80 to 480 doesn't.
        return along.Begin <= rule.Along.Begin && rule.Along.End <= along.End;
    }

private:
    const CPageTextMeasures& measures;
    const int minLength;
    const bool isVertical;
    const CExtent rule;

    CExtent getExtent(const CRectangularArea& object) const { return {object.GetRect(), isVertical}; }
};

Kst::CArray<CSeparatorVariant> collectRules(const CColumnsArea& area, const Image::IRegion& region) {
    const CSRect regionRect(region.GetBoundingRect());
    const int minLength = area.Measures.TextHeight + area.Measures.LineGap;
    Kst::CArray<CSeparatorVariant> found;
    CollectSeparatorVariantsOfFirstSet(area.ExtractedObjects, regionRect, {SK_Black}, found);
    CollectSeparatorVariantsOfSecondSet(area.ExtractedObjects, regionRect, {SK_Black}, found);
    Kst::CArray<CSeparatorVariant> rules;
    for (const CSeparatorVariant& rule : found) {
        const CExtent ruleExtent(rule.GetRect(), rule.IsVertical());
        const CExtent regionExtent(regionRect, rule.IsVertical());
        // A rule may be longer than the region, but its thickness must lie within the bounds.
        if (ruleExtent.Across.Begin < regionExtent.Across.Begin || ruleExtent.Across.End > regionExtent.Across.End)
            continue;
        // The rules were sought in the bounding rectangle, but the region may have another shape,
        // so the length is measured on what they share. The copy keeps the given region unchanged.
        const Kst::CPtr<Image::IRegion> common = region.Copy();
        common->IntersectRect(rule.GetRect());
        if (CExtent(CSRect(common->GetBoundingRect()), rule.IsVertical()).Along.Length() > minLength)
            rules.Add(rule);
    }
    return rules;
}

}

bool HasRuleThroughColumns(const CColumnsArea& area, const Image::IRegion& region, const CTextColumns& columns) {
    const Kst::CArray<CSeparatorVariant> rules = collectRules(area, region);
    const int regionRight = region.GetBoundingRect().Right;
    for (const Kst::CPtr<CTextColumnDocumentModelObject>& column : columns) {
        for (const CSeparatorVariant& rule : rules) {
            const CRuleTest test(area.Measures, rule);
            if (test.IsAlongColumn(*column) && (test.CutsColumn(*column) || test.IsBesideTable(*column)))
                return true;
        }
        // Relies on columns in order from left to right: those after this one start beyond the
        // region as well.
        if (regionRight < column->GetLeft())
            break;
    }
    return false;
}

}
