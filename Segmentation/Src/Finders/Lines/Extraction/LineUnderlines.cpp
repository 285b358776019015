/*
 * Turns the horizontal separators that underline text into fragments of the line records.
 * JoinUnderlines first sorts the separators of the region: those that meet a vertical one are left
 * out, those close to the text of a line go to one set, the rest to another. Two passes over the
 * records then draw on these sets, the loose ones first. A separator leaves its set once a line
 * accepts it, so no two lines get the same one, and earlier records have the first choice.
 */
#include "Finders/Lines/Extraction/LineUnderlines.h"
#include "Finders/Lines/Extraction/LinesExtractionContext.h"
#include "Finders/Lines/Extraction/SeparatorFragments.h"
#include "Finders/Lines/UnderlineExpert.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <HashTable.h>
#include <RectTools.h>
#include <Region.h>
#include <SeparatorVariant.h>

namespace Folian {

namespace {

using CSeparators = Kst::CArray<CSeparatorVariant>;
using CSeparatorsSet = Kst::CHashTable<const CRectangularArea*>;

// Collects rules, and rows of dots if they are wanted.
void collectHorzSeparators(
    const CLinesExtractionContext& context, const Kst::CRect& rect, bool withDotted, CSeparators& separators) {
    // The callers widen the boxes of lines, which can carry them past the page, so the rectangle
    // is clipped before the search.
    CollectSeparatorVariantsOfFirstSet(
        context.ExtractedObjects, context.ClipToPage(rect), {SK_Black, withDotted ? SK_Dotted : SK_None}, separators);
    for (const CSeparatorVariant& separator : separators)
        Kst::Check(!separator.IsVertical());
}

// Whether the separator meets a vertical one, as those of tables and frames do.
bool meetsVertSeparator(const CLinesExtractionContext& context, const CSeparatorVariant& separator) {
    CSeparators vertical;
    CollectSeparatorVariantsOfSecondSet(
        context.ExtractedObjects, separator.GetRect(), {SK_Black, SK_Dotted, SK_Gradient}, vertical);
    return !vertical.IsEmpty();
}

// Fills `underLines` with the separators in the box of a line or up to half its height below it,
// if they overlap it enough sideways and are not crossed. The areas searched may reach beyond the
// region.
void collectSeparatorsUnderLines(const CLinesExtractionContext& context, const CLineRecords& records,
    const CSeparatorsSet& crossed, CSeparatorsSet& underLines) {
    CSeparators separators;
    for (const CLineRecord* record : records) {
        const CSRect& rect = record->GetRect();
        const int halfHeight = rect.Height() / 2;
        separators.DeleteAll();
        collectHorzSeparators(context, {rect.Left, rect.Top, rect.Right, rect.Bottom + halfHeight}, true, separators);
        for (const CSeparatorVariant& separator : separators) {
            // Both ends are cut to the line, so a separator beside it gives a negative overlap,
            // which counts as 0. For a line from 100 to 500 that is 40 high, a rule from 480 to
            // 700 shares 20 pixels and just reaches the half height; one from 490 shares 10 and is
            // not added.
            const int overlap =
                std::min<int>(separator.GetRight(), rect.Right) - std::max<int>(separator.GetLeft(), rect.Left);
            if (std::max(overlap, 0) >= halfHeight && !crossed.Has(separator.GetRectangularArea()))
                underLines.Add(separator.GetRectangularArea());
        }
    }
}

// Joins those separators of the rectangle that are in the set and underline the text. They leave the set. The line is
// judged as it was before the first of them.
template <class TIsUnderline>
void joinSeparators(const CLinesExtractionContext& context, const Kst::CRect& rect, bool withDotted,
    CSeparatorsSet& candidates, CLineRecord& record, const TIsUnderline& isUnderline) {
    CSeparators separators;
    collectHorzSeparators(context, rect, withDotted, separators);
    // The search knows nothing of earlier decisions. This drops the separators that are crossed,
    // belong to the other set or were already taken by a line.
    RemoveIf(separators,
        [&candidates](const CSeparatorVariant& separator) { return !candidates.Has(separator.GetRectangularArea()); });
    // Creating the line object calculates a whole line, which is spared where no candidate is
    // left.
    if (separators.IsEmpty())
        return;
    const Kst::CPtr<CLineDocumentModelObject> line = context.CreateLineObject(record);
    const CUnderlineExpert::CLineInfo lineInfo(*line);
    for (const CSeparatorVariant& separator : separators) {
        if (isUnderline(separator, lineInfo)) {
            AddSeparatorToLine(context, separator, record);
            candidates.Delete(separator.GetRectangularArea());
        }
    }
}

}

void JoinUnderlines(const CLinesExtractionContext& context, CLineRecords& records) {
    if (records.IsEmpty())
        return;
    CSeparators separators;
    collectHorzSeparators(context, context.RegionRect, true, separators);
    // This set must be complete before `underLines` is filled, and the loose separators are what
    // neither of the two holds, so the three steps cannot change places.
    CSeparatorsSet crossed;
    for (const CSeparatorVariant& separator : separators) {
        if (meetsVertSeparator(context, separator))
            crossed.Add(separator.GetRectangularArea());
    }
    CSeparatorsSet underLines;
    collectSeparatorsUnderLines(context, records, crossed, underLines);
    CSeparatorsSet loose;
    for (const CSeparatorVariant& separator : separators) {
        const CRectangularArea* const area = separator.GetRectangularArea();
        if (!crossed.Has(area) && !underLines.Has(area))
            loose.Add(area);
    }

    CUnderlineExpert expert(&context.ExtractedObjects);
    expert.SkipIsolationTest = true; // done above
    // The region need not fill its bounding box, so a loose separator is tested against both.
    const auto isLooseUnderline = [&](const CSeparatorVariant& separator, const CUnderlineExpert::CLineInfo& line) {
        return expert.IsUnderlineOrNearLineBottom(separator, line) &&
            context.RegionRect.IncludesRect(separator.GetRect()) && context.Region->ContainsRect(separator.GetRect());
    };
    for (CLineRecord* record : records) {
        const CSRect& rect = record->GetRect();
        const int height = rect.Height();
        // Loose separators may lie up to three line heights to the side and half a height below. A
        // line from 300 to 700 in the rows 200 to 240 searches from 180 to 820 in the rows 200 to
        // 260.
        joinSeparators(context, {rect.Left - 3 * height, rect.Top, rect.Right + 3 * height, rect.Bottom + height / 2},
            true, loose, *record, isLooseUnderline);
    }
    const auto isTextUnderline = [&](const CSeparatorVariant& separator, const CUnderlineExpert::CLineInfo& line) {
        const CSRect& rect = separator.GetRect();
        // The set was filled from areas clipped to the page and not to the region, so separators
        // that stick out of the region's box are turned down here.
        return (rect.IsEmpty() || context.RegionRect.IncludesRect(rect)) &&
            expert.IsUnderlineOrTextUnderline(separator, line);
    };
    for (CLineRecord* record : records) {
        const CSRect& rect = record->GetRect();
        // The box may have grown by separators joined in the first pass, and the band is measured
        // from the grown box. Only rules are asked for, so rows of dots close to the text stay in
        // the set and join no line.
        joinSeparators(context, {rect.Left, rect.Top, rect.Right, rect.Bottom + rect.Height() / 3}, false, underLines,
            *record, isTextUnderline);
    }
}

}
