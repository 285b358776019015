#include "Finders/Paragraphs/ParagraphsContext.h"

#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>

namespace Folian {

bool CParagraphsContext::HasTextRuleBetween(
    const CLineDocumentModelObject& upper, const CLineDocumentModelObject& lower) const {
    Kst::Check(upper.GetBaseLine() <= lower.GetBaseLine());
    if (upper.GetBottom() > lower.GetTop())
        return false;
    return std::ranges::any_of(TextRules, [&](const CSeparatorVariant& rule) {
        return rule.GetTop() >= upper.GetBottom() && rule.GetBottom() <= lower.GetTop();
    });
}

int FindFirstLineBelow(const CLineObjects& lines, int from, int to, int top, int bottom) {
    for (int i = from; i < to; i++) {
        const CLineDocumentModelObject& line = *lines[i];
        if (line.GetBaseLine() < top)
            continue;
        if (bottom < line.GetUpperLine())
            return i;
        const int overlap = std::max(0, std::min(bottom, line.GetBaseLine()) - std::max(top, line.GetUpperLine()));
        if (overlap > line.GetKernelHeight() / 4)
            return -1;
        if (line.GetBaseLine() > bottom)
            return i;
    }
    return -1;
}

bool IsLineBesideDropCap(const CLineDocumentModelObject& line, const CDropCapDocumentModelObject& dropCap) {
    return dropCap.GetTop() < line.GetBaseLine() && line.GetUpperLine() < dropCap.GetBottom();
}

Kst::CArray<CSeparatorVariant> CollectSeparatorsAmongLines(
    const Scrivo::IPageObjects& pageObjects, const CLineObjects& lines) {
    Kst::CArray<CSeparatorVariant> separators;
    if (lines.IsEmpty())
        return separators;
    const auto isHigher = [](const Kst::CPtr<CLineDocumentModelObject>& a,
                              const Kst::CPtr<CLineDocumentModelObject>& b) {
        return a->GetBaseLine() < b->GetBaseLine();
    };
    const auto [highest, lowest] = std::minmax_element(lines.begin(), lines.end(), isHigher);
    const int top = (*highest)->GetBaseLine() - 1;
    const int bottom = (*lowest)->GetBaseLine();
    const auto collect = [&](const auto& all, auto found) {
        all.GetObjectsInHorzStrip(top, bottom, found);
        for (const auto* separator : found)
            separators.Add(separator);
    };
    const IExtractedObjects& objects = *pageObjects.GetExtractedObjects();
    collect(objects.GetHorzBlackSeparators(), Kst::CArray<const CBlackSeparator*>());
    collect(objects.GetHorzDottedSeparators(), Kst::CArray<const CDottedSeparator*>());
    separators.QuickSort(
        [](const CSeparatorVariant& a, const CSeparatorVariant& b) { return a.GetTop() < b.GetTop(); });
    return separators;
}

}
