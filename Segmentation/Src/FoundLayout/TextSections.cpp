#include "FoundLayout/TextSections.h"
#include "Finders/Lines/UnderlineExpert.h"
#include "Finders/PageCuts/SectionsFinder.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/TableOfContentsDocumentModelObject.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <PageAreas.h>
#include <Separators.h>

namespace Folian {

namespace {

using CLineInfo = CUnderlineExpert::CLineInfo;
using CEntry = CTableOfContentsDocumentModelObject::CEntry;

// Adds all but the leaders of entries and what underlines a line.
template <class TSeparators>
void addSeparators(const TSeparators& separators, const CUnderlineExpert& expert, const CSRect& area,
    const Kst::CArray<CLineInfo>& lines, const Kst::CArray<CEntry>& entries, CSectionsFinder& finder) {
    for (const auto* separator : separators) {
        const CSRect& rect = separator->GetRect();
        if (rect.Top < area.Top || rect.Bottom > area.Bottom)
            continue; // the finder would not keep it
        const CSeparatorVariant variant(separator);
        const auto isLeader = [&variant](const CEntry& entry) { return entry.GetLeader() == variant; };
        if (std::ranges::none_of(entries, isLeader) && expert.FindUnderlinedOrTextUnderlinedLine(variant, lines) == -1)
            finder.AddSeparator(variant);
    }
}

void addPageSeparators(const IExtractedObjects& extractedObjects, const CSRect& area,
    const Kst::CArray<CLineInfo>& lines, const Kst::CArray<CEntry>& entries, CSectionsFinder& finder) {
    const CUnderlineExpert expert(&extractedObjects);
    addSeparators(extractedObjects.GetHorzBlackSeparators(), expert, area, lines, entries, finder);
    addSeparators(extractedObjects.GetHorzDottedSeparators(), expert, area, lines, entries, finder);
}

Kst::CArray<CShortInterval> findCuts(CSectionsFinder& finder, bool objectsDecide) {
    Kst::CArray<CShortInterval> cuts;
    finder.FindSections(cuts, objectsDecide);
    cuts.QuickSort([](const CShortInterval& a, const CShortInterval& b) { return a.Begin < b.Begin; });
    return cuts;
}

Kst::CArray<CShortInterval> findParagraphCuts(
    const CContainerFiller& filler, const CFoundLayoutCreator::CParagraphs& paragraphs, const CTextMetrics& metrics) {
    const int minMargin = 2 * metrics.Height;
    CSectionsFinder finder(metrics.Rect);
    Kst::CArray<CLineInfo> lines;
    for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : paragraphs) {
        const int gap = paragraph->GetInterlineDistance() != -1 ? paragraph->GetInterlineDistance() : metrics.Gap;
        const int margin = std::max(gap != -1 ? 4 * gap : 5 * metrics.Height, minMargin);
        const int marginWithSeparator = gap != -1 ? 2 * gap : minMargin;
        finder.AddColumn(paragraph->GetRect().Top, paragraph->GetRect().Bottom, margin, margin, marginWithSeparator,
            marginWithSeparator);
        for (const Kst::CPtr<CLineDocumentModelObject>& line : paragraph->GetLines())
            lines.Add(CLineInfo(*line));
    }
    addPageSeparators(filler.GetExtractedObjects(), metrics.Rect, lines, {}, finder);
    return findCuts(finder, false);
}

}

Kst::CArray<int> FindParagraphSectionBoundaries(
    const CContainerFiller& filler, const CFoundLayoutCreator::CParagraphs& paragraphs, const CTextMetrics& metrics) {
    const int count = paragraphs.Size();
    Kst::CArray<int> boundaries = {0, count};
    for (int i = 1; i < count; i++) {
        const CParagraphDocumentModelObject& previous = *paragraphs[i - 1];
        if (paragraphs[i]->IsInverted() != previous.IsInverted() ||
            paragraphs[i]->IsVertical() != previous.IsVertical())
            boundaries.Add(i);
    }
    int first = 0; // that may begin the next section
    for (const CShortInterval& cut : findParagraphCuts(filler, paragraphs, metrics)) {
        int index = first;
        while (index < count && paragraphs[index]->GetTop() < cut.End)
            index++;
        if (index < count) {
            boundaries.Add(index);
            first = index + 1;
        }
    }
    boundaries.QuickSort();
    return boundaries;
}

Kst::CArray<CShortInterval> FindTableOfContentsSections(
    const CContainerFiller& filler, const CTableOfContentsDocumentModelObject& contents, const CTextMetrics& metrics) {
    const int height = metrics.Height;
    const int gap = metrics.Gap;
    const bool hasGap = gap != -1;
    const auto getMargin = [height](int margin) { return std::max(margin, 2 * height); };

    CSectionsFinder finder(metrics.Rect);
    const int entryMargin = getMargin(hasGap ? 8 * gap : 6 * height);
    const int separatorMargin = 2 * (hasGap ? gap : height);
    for (const CEntry& entry : contents.GetEntries())
        finder.AddColumn(entry.GetTop(), entry.GetBottom(), entryMargin, entryMargin, separatorMargin, separatorMargin);
    // Below a title there is more room than above it.
    const int marginBelow = getMargin(hasGap ? 12 * gap : 9 * height);
    const int separatorMarginBelow = 3 * (hasGap ? gap : height);
    Kst::CArray<CLineInfo> lines;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : contents.GetOtherLines()) {
        finder.AddColumn(
            line->GetUpperLine(), line->GetBaseLine(), entryMargin, marginBelow, separatorMargin, separatorMarginBelow);
        lines.Add(CLineInfo(*line));
    }
    addPageSeparators(filler.GetExtractedObjects(), metrics.Rect, lines, contents.GetEntries(), finder);
    for (const CInvertedZone* zone : filler.GetExtractedObjects().GetInvertedZones())
        finder.AddObject(zone);

    Kst::CArray<CShortInterval> sections;
    short top = metrics.Rect.Top;
    for (const CShortInterval& cut : findCuts(finder, true)) {
        sections.Add({top, cut.Begin});
        top = cut.End;
    }
    sections.Add({top, metrics.Rect.Bottom});
    return sections;
}

}
