/*
 * Parts the text lines that are not entries of a table of contents into captions above, captions
 * below and the rest. The lines are sorted from top to bottom and thinned of strays, then bands
 * for them and for the entries go to a section finder along with separators and inverted zones.
 * The breaks it finds outside the entries decide which lines become captions; the rest stay in the
 * caller's list, which is changed in place.
 */
#include "Finders/TablesOfContents/ContentsCaptions.h"
#include "Finders/PageCuts/SectionsFinder.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <PageAreas.h>
#include <QualityRamps.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <Separators.h>

namespace Folian {

namespace {

using CEntry = CTableOfContentsDocumentModelObject::CEntry;
using CEntries = Kst::CArray<CEntry>;

constexpr CQuality MinSureLineQuality = 820;
constexpr CQuality MinLineQuality = 512;
constexpr int MarginToHeight = 5; // the room that a section needs around a line
constexpr int MarginWithSeparatorToHeight = 2;

// Whether the line has little to do with the entries: the more doubtful it is, the closer it must be.
bool isFarFromEntries(const CLineDocumentModelObject& line, const CSRect& entriesRect) {
    const CSRect& rect = line.GetRect();
    if (line.GetQuality() >= MinSureLineQuality || DoRectsOverlap(rect, entriesRect))
        return false;
    // Where the rectangles share a stretch in one direction, that distance is negative. The reach
    // grows with the line itself: 12 of its heights, but 4 of its widths.
    const int distanceX = std::max(rect.Left - entriesRect.Right, entriesRect.Left - rect.Right);
    const int distanceY = std::max(rect.Top - entriesRect.Bottom, entriesRect.Top - rect.Bottom);
    const CQuality quality = FallingQuality(distanceY, {0, 12 * rect.Height()}) *
        FallingQuality(distanceX, {0, 4 * rect.Width()}) * line.GetQuality();
    return quality < MinLineQuality;
}

// Drops lines that are far from the entries, and the worse one of two lines in one row.
void dropStrayLines(const CSRect& entriesRect, CLineObjects& lines) {
    // Going backwards keeps the indices of unvisited lines valid. The survivor of a row ends up at
    // i - 1, so the next step compares it with the line before and can still drop it as too far
    // away. At equal quality the earlier line goes.
    for (int i = lines.Size() - 1; i >= 0; i--) {
        if (i > 0 && OverlapVertically(lines[i - 1]->GetRect(), lines[i]->GetRect()))
            lines.DeleteAt(lines[i - 1]->GetQuality() <= lines[i]->GetQuality() ? i - 1 : i);
        else if (isFarFromEntries(*lines[i], entriesRect))
            lines.DeleteAt(i);
    }
}

bool isLeader(const CDottedSeparator* separator, const CEntries& entries) {
    return std::ranges::any_of(entries, [separator](const CEntry& entry) {
        return entry.GetLeader().IsDotted() && entry.GetLeader().GetDottedSeparator() == separator;
    });
}

Kst::CArray<CShortInterval> findBreaks(
    const IExtractedObjects& extractedObjects, const CSRect& rect, const CEntries& entries, const CLineObjects& lines) {
    CSectionsFinder finder(rect);
    const auto addBand = [&finder](int top, int bottom) {
        const int margin = MarginToHeight * (bottom - top);
        const int marginWithSeparator = MarginWithSeparatorToHeight * (bottom - top);
        finder.AddColumn(static_cast<short>(top), static_cast<short>(bottom), margin, margin, marginWithSeparator,
            marginWithSeparator);
    };
    for (const CEntry& entry : entries)
        addBand(entry.GetTop(), entry.GetBottom());
    for (const Kst::CPtr<CLineDocumentModelObject>& line : lines)
        addBand(line->GetUpperLine(), line->GetBaseLine());
    for (const CDottedSeparator* separator : extractedObjects.GetHorzDottedSeparators()) {
        // The dots of a leader belong to an entry and must not pass for a divider between
        // sections.
        if (!isLeader(separator, entries))
            finder.AddSeparator(separator);
    }
    for (const CInvertedZone* zone : extractedObjects.GetInvertedZones())
        finder.AddObject(zone);

    Kst::CArray<CShortInterval> breaks;
    finder.FindSections(breaks, true);
    // The caller walks the gaps downwards and stops at the first one below the entries, so it
    // relies on this order.
    breaks.QuickSort([](const CShortInterval& a, const CShortInterval& b) { return a.Begin < b.Begin; });
    return breaks;
}

}

CContentsCaptionLines TakeCaptionLines(
    const IExtractedObjects& extractedObjects, const CEntries& entries, CLineObjects& otherLines) {
    const CSRect entriesRect = UniteRects(entries);
    SortRectObjectsByPosition(otherLines, true);
    dropStrayLines(entriesRect, otherLines);
    CSRect rect = entriesRect;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : otherLines)
        rect.UnionRect(line->GetRect());

    CContentsCaptionLines captions;
    // Without a line that reaches above or below the entries there is nothing to take, though
    // strays have already left the list.
    if (rect.Top == entriesRect.Top && rect.Bottom == entriesRect.Bottom)
        return captions;
    // The breaks lie between the kernels of the lines, so those of the entries tell which are above and below.
    int top = entries.First().GetTop();
    int bottom = entries.First().GetBottom();
    for (const CEntry& entry : entries) {
        top = std::min(top, entry.GetTop());
        bottom = std::max(bottom, entry.GetBottom());
    }
    int topCount = 0;
    int bottomStart = otherLines.Size();
    // Of the gaps above the entries, the nearest has the last word. With entry kernels from 300 to
    // 900 and gaps 100-150 and 220-280, the leading lines whose upper line is above 220 become
    // captions. Gaps among the entries match neither case.
    for (const CShortInterval& gap : findBreaks(extractedObjects, rect, entries, otherLines)) {
        if (gap.End <= top) {
            while (topCount < otherLines.Size() && otherLines[topCount]->GetUpperLine() < gap.Begin)
                topCount++;
        } else if (gap.Begin >= bottom) {
            while (bottomStart > topCount && otherLines[bottomStart - 1]->GetBaseLine() > gap.End)
                bottomStart--;
            break;
        }
    }
    for (int i = 0; i < topCount; i++)
        captions.Top.Add(otherLines[i]);
    for (int i = bottomStart; i < otherLines.Size(); i++)
        captions.Bottom.Add(otherLines[i]);
    // The tail goes first, since bottomStart counts from the old start of the list.
    otherLines.SetSize(bottomStart);
    otherLines.DeleteAt(0, topCount);
    return captions;
}

}
