#include "Models/BusinessDocuments/Requisites/RequisitesRules.h"

#include "Finders/Lines/UnderlineExpert.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <RectTools.h>
#include <SeparatorVariant.h>

namespace Folian {

namespace {

// Text heights
constexpr int MinRuleWidth = 4;
constexpr int MinGapHeight = 3;
constexpr int MaxSealDistance = 2;

// Removes the rules that underline text. Lines and rules are sorted by bottom.
void removeUnderlines(const CRequisitesArea& area, CRequisitesRules& rules) {
    const CUnderlineExpert expert(&area.ExtractedObjects);
    const CRequisitesArea::CLineRefs& lines = area.GetLines();
    int first = 0; // line that the next rules may underline
    RemoveIf(rules, [&](const CBlackSeparator* rule) {
        while (first < lines.Size() && lines[first]->GetBottom() < rule->GetBottom() - area.GetTextHeight())
            first++;
        for (int i = first; i < lines.Size() && lines[i]->GetTop() <= rule->GetBottom(); i++) {
            if (expert.IsUnderlineOrTextUnderline(rule, CUnderlineExpert::CLineInfo(*lines[i])))
                return true;
        }
        return false;
    });
}

}

CRequisitesRules FindRequisitesRules(const CRequisitesArea& area) {
    CRequisitesRules rules;
    area.ExtractedObjects.GetHorzBlackSeparators().GetObjectsIntersectingRect(area.Rect, rules);
    const CSRect textRect = UniteRects(area.GetLines());
    RemoveIf(rules, [&](const CBlackSeparator* rule) {
        const int width = rule->GetRect().Width();
        return width < MinRuleWidth * area.GetTextHeight() ||
            GetCommonLength({rule->GetLeft(), rule->GetRight()}, {textRect.Left, textRect.Right}) < width / 2;
    });
    SortByBottom(rules);
    removeUnderlines(area, rules);
    return rules;
}

std::optional<int> FindRequisitesEnd(
    const CRequisitesArea& area, const CRequisitesRules& rules, const CRequisitesArea::CSeals& seals) {
    Kst::CArray<CShortInterval> extents;
    const auto addExtents = [&extents](const auto& objects) {
        for (const auto& object : objects)
            extents.Add({object->GetTop(), object->GetBottom()});
    };
    addExtents(area.GetLines());
    addExtents(rules);
    addExtents(seals);
    RemoveEmptyIntervals(extents);
    MergeIntervals(extents, 0);
    Kst::CArray<CShortInterval> gaps;
    GetIntervalGaps(extents, gaps);
    const auto widest = std::ranges::max_element(
        gaps, [](const CShortInterval& a, const CShortInterval& b) { return a.Length() < b.Length(); });
    if (widest == gaps.end() || widest->Length() < MinGapHeight * area.GetTextHeight())
        return std::nullopt;
    const bool isUnderSeal = std::ranges::any_of(seals, [&](const auto& seal) {
        return seal->IsSeal() && seal->GetBottom() <= widest->Begin &&
            widest->Begin < seal->GetBottom() + MaxSealDistance * area.GetTextHeight();
    });
    return isUnderSeal ? std::optional((widest->Begin + widest->End) / 2) : std::nullopt;
}

}
