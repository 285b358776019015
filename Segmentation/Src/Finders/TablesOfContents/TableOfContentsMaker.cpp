#include "Finders/TablesOfContents/TableOfContentsMaker.h"
#include "Finders/Lines/UnderlineExpert.h"
#include "Finders/TablesOfContents/ContentsCaptions.h"
#include "Objects/Text/Caption.h"
#include "Objects/Text/CaptionQualityCalculator.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Separators.h>

namespace Folian {

namespace {

using CLineInfo = CUnderlineExpert::CLineInfo;

constexpr CQuality MinTableQuality = 512;
constexpr CQuality MinLeaderQuality = 768;
constexpr CQualityRange<long long> LeadersCountRange{3, 10}; // sure from the second on
constexpr int UnderlineOverhang = 3; // points

// The line whose kernel shares rows with the given one. False: there are several.
bool findRowPartner(const CLineDocumentModelObject& line, const CLineObjects& lines, int& partner) {
    partner = -1;
    for (int i = 0; i < lines.Size(); i++) {
        if (lines[i]->GetUpperLine() > line.GetBaseLine() || line.GetUpperLine() > lines[i]->GetBaseLine())
            continue;
        if (partner != -1)
            return false;
        partner = i;
    }
    return true;
}

bool hasWideGap(const CLineDocumentModelObject& line) {
    return line.GetMaxGap() != -1 && 2 * line.GetMaxGap() > 3 * line.GetKernelHeight();
}

bool isLeader(const CDottedSeparator& separator, const CUnderlineExpert& expert, const CLineDocumentModelObject& title,
    const CLineDocumentModelObject& number) {
    if (!hasWideGap(title) && !hasWideGap(number) &&
        expert.IsCommonUnderline(&separator, CLineInfo(title), CLineInfo(number)))
        return true;
    const CSRect& rect = separator.GetRect();
    const CSRect& left = title.GetRect();
    const CSRect& right = number.GetRect();
    return OverlapVertically(rect, left) && OverlapVertically(rect, right) &&
        rect.Left >= (left.Left + left.Right) / 2 && rect.Right <= (right.Left + right.Right) / 2;
}

bool isOnLine(const CSRect& separator, const CLineDocumentModelObject& line) {
    const int margin = line.GetKernelHeight() / 8;
    return line.GetLeft() <= separator.Left && separator.Right <= line.GetRight() &&
        separator.Bottom + margin >= line.GetUpperLine() && line.GetBaseLine() >= separator.Top - margin;
}

int calculateMedianEntryHeight(const CTableOfContentsDocumentModelObject& table) {
    Kst::CFastArray<CWeightedValue, 64> heights;
    for (const CTableOfContentsDocumentModelObject::CEntry& entry : table.GetEntries())
        heights.Add({entry.GetHeight(), entry.GetRect().Width()});
    return CalculateWeightedMedian(heights);
}

int countLeaders(const CTableOfContentsDocumentModelObject& table) {
    return static_cast<int>(std::ranges::count_if(table.GetEntries(),
        [](const CTableOfContentsDocumentModelObject::CEntry& entry) { return !entry.GetLeader().IsEmpty(); }));
}

}

CTableOfContentsMaker::CTableOfContentsMaker(const CContentsArea& area)
    : area(area), extractedObjects(*area.PageObjects.GetExtractedObjects()) {
}

void CTableOfContentsMaker::Make(const CContentsCandidatesBuilder::CCandidates& candidates, CTables& tables) const {
    CTables found;
    for (const CContentsCandidate* candidate : candidates) {
        const Kst::CPtr<CTableOfContentsDocumentModelObject> table = makeTable(*candidate);
        if (table != nullptr && table->GetQuality() >= MinTableQuality)
            found.Add(table);
    }
    found.QuickSort(Kst::DescendingPtrByMethod<CTableOfContentsDocumentModelObject, CQuality,
        &CTableOfContentsDocumentModelObject::GetQuality>());
    for (int i = 0; i < found.Size(); i++) {
        for (int j = found.Size() - 1; j > i; j--) {
            if (DoRectsOverlap(found[i]->GetContentRect(), found[j]->GetContentRect()))
                found.DeleteAt(j);
        }
    }
    RemoveIf(found,
        [this](const Kst::CPtr<CTableOfContentsDocumentModelObject>& table) { return hasUnderlinedNumber(*table); });
    dropForeignCaptions(found);
    tables.Append(found);
}

Kst::CPtr<CTableOfContentsDocumentModelObject> CTableOfContentsMaker::makeTable(
    const CContentsCandidate& candidate) const {
    CEntries entries;
    CLineObjects otherLines;
    if (!pairLines(candidate, entries, otherLines) || entries.IsEmpty())
        return nullptr;
    const CContentsCaptionLines captionLines = TakeCaptionLines(extractedObjects, entries, otherLines);
    const Kst::CPtr<CTableOfContentsDocumentModelObject> table =
        CTableOfContentsDocumentModelObject::Create(&area.PageObjects);
    for (const CEntry& entry : entries)
        table->AddEntry(entry);
    for (const Kst::CPtr<CLineDocumentModelObject>& line : otherLines)
        table->AddLine(line.Ptr());
    addSeparators(*table);
    addCaptions({captionLines.Top, captionLines.Bottom}, *table);
    table->Calculate(area.Region);

    // Either leaders or the white between titles and numbers must speak for it.
    const CQuality leadersQuality = RisingQuality(countLeaders(*table), LeadersCountRange);
    table->SetQuality(
        candidate.TextColumnQuality * table->GetQuality() * (candidate.WhiteSeparatorsQuality | leadersQuality));
    return table;
}

// Joins titles and numbers to entries. False when a row holds several titles or numbers: that is a table.
bool CTableOfContentsMaker::pairLines(
    const CContentsCandidate& candidate, CEntries& entries, CLineObjects& otherLines) const {
    const CUnderlineExpert expert(&extractedObjects);
    CLineObjects titles = candidate.LeftLines;
    CLineObjects numbers = candidate.RightLines;
    for (int i = titles.Size() - 1; i >= 0; i--) {
        int number;
        int title;
        if (!findRowPartner(*titles[i], numbers, number))
            return false;
        if (number == -1)
            continue;
        if (!findRowPartner(*numbers[number], titles, title))
            return false;
        entries.Add(CEntry(titles[i].Ptr(), numbers[number].Ptr(), findLeader(expert, *titles[i], *numbers[number])));
        titles.DeleteAt(i);
        numbers.DeleteAt(number);
    }
    otherLines = candidate.MiddleLines;
    otherLines.Append(titles);
    otherLines.Append(numbers);
    return true;
}

CSeparatorVariant CTableOfContentsMaker::findLeader(const CUnderlineExpert& expert,
    const CLineDocumentModelObject& title, const CLineDocumentModelObject& number) const {
    for (const CDottedSeparator* separator : extractedObjects.GetHorzDottedSeparators()) {
        if (isLeader(*separator, expert, title, number))
            return separator;
    }
    return CSeparatorVariant();
}

void CTableOfContentsMaker::addSeparators(CTableOfContentsDocumentModelObject& table) const {
    for (const CDottedSeparator* separator : extractedObjects.GetHorzDottedSeparators()) {
        const CSRect& rect = separator->GetRect();
        const bool isOnAnyLine =
            std::ranges::any_of(table.GetEntries(),
                [&rect](const CEntry& entry) {
                    return isOnLine(rect, entry.GetTitleLine()) || isOnLine(rect, entry.GetNumberLine());
                }) ||
            std::ranges::any_of(table.GetOtherLines(),
                [&rect](const Kst::CPtr<CLineDocumentModelObject>& line) { return isOnLine(rect, *line); });
        if (separator->GetQuality() >= MinLeaderQuality && isOnAnyLine)
            table.AddSeparator(separator);
    }
}

void CTableOfContentsMaker::addCaptions(
    const CLineObjects (&captionLines)[2], CTableOfContentsDocumentModelObject& table) const {
    const TextColumnAnalysis::CCaptionQualityCalculator calculator(
        area.PageObjects.GetExtractedObjects(), calculateMedianEntryHeight(table));
    for (int position = 0; position < 2; position++) {
        if (captionLines[position].IsEmpty())
            continue;
        Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>> paragraphs;
        for (const Kst::CPtr<CLineDocumentModelObject>& line : captionLines[position])
            paragraphs.Add(CParagraphDocumentModelObject::CreateFromLine(line.Ptr(), PA_None));
        Kst::CPtrOwner<CCaption> caption(new CCaption(paragraphs));
        caption->SetQuality(calculator.CalculateQuality(*caption));
        table.SetCaption(caption.Detach(), position);
    }
}

// Whether a rule underlines a number and runs on behind it, as in a form or a sum.
bool CTableOfContentsMaker::hasUnderlinedNumber(const CTableOfContentsDocumentModelObject& table) const {
    const CSRect& rect = table.GetContentRect();
    const int overhang = ConvertPointsToPixels(UnderlineOverhang, extractedObjects.GetResolution());
    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariantsOfFirstSet(extractedObjects, {rect.Right, rect.Top, rect.Right + overhang, rect.Bottom},
        {SK_Black, SK_Dotted}, separators);
    if (separators.IsEmpty())
        return false;
    Kst::CArray<CLineInfo> numbers;
    for (const CEntry& entry : table.GetEntries())
        numbers.Add(CLineInfo(entry.GetNumberLine()));
    const CUnderlineExpert expert(&extractedObjects);
    return std::ranges::any_of(separators,
        [&](const CSeparatorVariant& separator) { return expert.FindUnderlinedLine(separator, numbers) != -1; });
}

// Drops captions that cover a part of another table.
void CTableOfContentsMaker::dropForeignCaptions(CTables& tables) const {
    struct CForeignCaption {
        CTableOfContentsDocumentModelObject* Table;
        int Position;
    };
    Kst::CArray<CForeignCaption> foreignCaptions;
    for (const Kst::CPtr<CTableOfContentsDocumentModelObject>& table : tables) {
        for (int position = 0; position < 2; position++) {
            if (!table->HasCaption(position))
                continue;
            const CSRect& rect = table->GetCaption(position).GetRect();
            const bool isForeign =
                std::ranges::any_of(tables, [&](const Kst::CPtr<CTableOfContentsDocumentModelObject>& other) {
                    return other != table && DoRectsOverlap(other->GetRect(), rect);
                });
            if (isForeign)
                foreignCaptions.Add({table.Ptr(), position});
        }
    }
    for (const CForeignCaption& caption : foreignCaptions) {
        caption.Table->SetCaption(nullptr, caption.Position);
        caption.Table->Calculate(area.Region);
    }
}

}
