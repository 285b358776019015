/*
 * Holds the entries, other lines and dotted rows of a table of contents and derives the rest from
 * them in one calculation. Each addition marks the results as outdated. The calculation sorts
 * entries and lines, unites their rectangles, builds the region, takes the medians and rates the
 * whole, where later steps use what earlier ones stored. The alignment and the medians cannot be
 * read while they are outdated.
 */
#include "Objects/Text/TableOfContentsDocumentModelObject.h"

#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/LineMeasures.h"
#include <algorithm>
#include <Errors.h>
#include <Histogram.h>
#include <RectTools.h>
#include <Region.h>
#include <RegionTools.h>

namespace Folian {

CTableOfContentsDocumentModelObject::CEntry::CEntry(
    CLineDocumentModelObject* titleLine, CLineDocumentModelObject* numberLine, const CSeparatorVariant& leader)
    : titleLine(titleLine), numberLine(numberLine), leader(leader) {
    // The getters and measures below follow both pointers without asking again.
    Kst::Check(titleLine != nullptr && numberLine != nullptr);
    Kst::Check(!titleLine->IsVertical() && !numberLine->IsVertical());
}

CTableOfContentsDocumentModelObject::CEntry::CEntry(const CEntry& other) = default;
CTableOfContentsDocumentModelObject::CEntry::CEntry(CEntry&& other) noexcept = default;
CTableOfContentsDocumentModelObject::CEntry::~CEntry() = default;

// The argument is already a copy or a moved value. Swapping hands it the old contents, which it
// releases on return, so assigning an entry to itself works too.
CTableOfContentsDocumentModelObject::CEntry& CTableOfContentsDocumentModelObject::CEntry::operator=(
    CEntry other) noexcept {
    std::swap(titleLine, other.titleLine);
    std::swap(numberLine, other.numberLine);
    std::swap(leader, other.leader);
    return *this;
}

CLineDocumentModelObject& CTableOfContentsDocumentModelObject::CEntry::GetTitleLine() const {
    return *titleLine;
}

CLineDocumentModelObject& CTableOfContentsDocumentModelObject::CEntry::GetNumberLine() const {
    return *numberLine;
}

// Title and number need not sit at quite the same height: upper lines at 100 and 103 give 100, and
// the bottom takes the lower base line in the same way.
int CTableOfContentsDocumentModelObject::CEntry::GetTop() const {
    return std::min(titleLine->GetUpperLine(), numberLine->GetUpperLine());
}

int CTableOfContentsDocumentModelObject::CEntry::GetBottom() const {
    return std::max(titleLine->GetBaseLine(), numberLine->GetBaseLine());
}

CSRect CTableOfContentsDocumentModelObject::CEntry::GetRect() const {
    CSRect rect = UniteRects(titleLine->GetRect(), numberLine->GetRect());
    if (!leader.IsEmpty())
        rect.UnionRect(leader.GetRect());
    return rect;
}

bool CTableOfContentsDocumentModelObject::CEntry::IsInverted() const {
    Kst::Check(titleLine->IsInverted() == numberLine->IsInverted());
    return titleLine->IsInverted();
}

CTableOfContentsDocumentModelObject::CTableOfContentsDocumentModelObject(Scrivo::IPageObjects* pageObjects)
    : CCaptionedDocumentModelObject(MOT_TableOfContents, pageObjects) {
}

CTableOfContentsDocumentModelObject::~CTableOfContentsDocumentModelObject() = default;

Kst::CPtr<CTableOfContentsDocumentModelObject> CTableOfContentsDocumentModelObject::Create(
    Scrivo::IPageObjects* pageObjects) {
    return new CTableOfContentsDocumentModelObject(pageObjects);
}

void CTableOfContentsDocumentModelObject::AddEntry(const CEntry& entry) {
    entries.Add(entry);
    isCalculated = false;
}

void CTableOfContentsDocumentModelObject::AddLine(CLineDocumentModelObject* line) {
    Kst::Check(line != nullptr);
    otherLines.Add(line);
    isCalculated = false;
}

void CTableOfContentsDocumentModelObject::AddSeparator(const CSeparatorVariant& separator) {
    separators.Add(separator);
    isCalculated = false;
}

void CTableOfContentsDocumentModelObject::Calculate(const Image::IRegion& area) {
    // The rating walks entries and other lines side by side and needs both in this order, by base
    // line.
    entries.QuickSort(Kst::AscendingByMethod<CEntry, int, &CEntry::GetBottom>());
    SortLinesByBaseLine(otherLines);
    calculateContentRect();
    region = createRegion(area);
    // Must come before the rating, which takes the full width, captions included, from this
    // rectangle.
    SetRect(uniteWithCaptions(contentRect));
    alignment = entries.IsEmpty() ? PA_None : PA_Justified;
    // Also before the rating, which measures widths and gaps in median line heights.
    calculateMedians();
    quality = calculateQuality();
    // Set last. The rating gets along without it because it calls no getter that demands a
    // calculated object.
    isCalculated = true;
}

const Image::IRegion* CTableOfContentsDocumentModelObject::GetRegion() const {
    return region.Ptr();
}

TParagraphAlignment CTableOfContentsDocumentModelObject::GetAlignment() const {
    Kst::Check(isCalculated);
    return alignment;
}

int CTableOfContentsDocumentModelObject::GetMedianLineHeight() const {
    Kst::Check(isCalculated);
    return medianLineHeight;
}

int CTableOfContentsDocumentModelObject::GetMedianInterlineDistance() const {
    Kst::Check(isCalculated);
    return medianInterlineDistance;
}

// The parts do not come in page order: the other lines precede all entries. Leaders and separators
// are not parts.
void CTableOfContentsDocumentModelObject::CollectParts(Kst::CArray<const CDocumentModelObject*>& parts) const {
    for (const Kst::CPtr<CLineDocumentModelObject>& line : otherLines)
        parts.Add(line.Ptr());
    for (const CEntry& entry : entries) {
        parts.Add(&entry.GetTitleLine());
        parts.Add(&entry.GetNumberLine());
    }
}

void CTableOfContentsDocumentModelObject::calculateContentRect() {
    contentRect = UniteRects(entries);
    contentRect.UnionRect(UniteRects(otherLines));
}

// Builds blocks from top to bottom. A line joins the last block when `area` contains the rectangle
// around both; otherwise it starts a new one, and a filler bridges the rows between them.
Kst::CPtr<Image::IRegion> CTableOfContentsDocumentModelObject::createRegion(const Image::IRegion& area) const {
    Kst::CArray<CSRect> lineRects;
    for (const CEntry& entry : entries) {
        lineRects.Add(entry.GetTitleLine().GetRect());
        lineRects.Add(entry.GetNumberLine().GetRect());
    }
    for (const Kst::CPtr<CLineDocumentModelObject>& line : otherLines)
        lineRects.Add(line->GetRect());
    lineRects.QuickSort([](const CSRect& a, const CSRect& b) { return a.Top < b.Top; });

    Kst::CArray<CSRect> rects;
    for (const CSRect& rect : lineRects) {
        if (rects.IsEmpty()) {
            rects.Add(rect);
            continue;
        }
        const CSRect last = rects.Last();
        const CSRect united = UniteRects(last, rect);
        if (area.ContainsRect(united)) {
            // The block grows, so the next line must fit with all of it and not just with the line
            // above.
            rects.Last() = united;
            continue;
        }
        // Spans the width of both neighbours, so that the region does not break apart: a block
        // ending at 200 and a line starting at 220 get a filler for those 20 rows. If their rows
        // meet or overlap, there is nothing to fill.
        const CSRect filler(std::min(last.Left, rect.Left), last.Bottom, std::max(last.Right, rect.Right), rect.Top);
        if (!filler.IsEmpty())
            rects.Add(filler);
        rects.Add(rect);
    }
    return CreateRegionFromRects(rects);
}

void CTableOfContentsDocumentModelObject::calculateMedians() {
    // One band of kernel rows for each entry or other line. The median distance is thus taken
    // between rows of text, not between the rectangles with their ascenders and descenders.
    Kst::CArray<CShortInterval> bands;
    for (const CEntry& entry : entries)
        bands.Add({entry.GetTop(), entry.GetBottom()});
    for (const Kst::CPtr<CLineDocumentModelObject>& line : otherLines)
        bands.Add({line->GetUpperLine(), line->GetBaseLine()});
    bands.QuickSort([](const CShortInterval& a, const CShortInterval& b) { return a.Begin < b.Begin; });

    Kst::CArray<int> heights;
    Kst::CArray<int> distances;
    for (int i = 0; i < bands.Size(); i++) {
        Kst::Check(!bands[i].IsEmpty());
        heights.Add(bands[i].Length());
        // Bands that share rows give no distance. From 100–120, 115–130 and 150–170 come the
        // heights 20, 15 and 20, but only one distance, 20.
        if (i > 0 && bands[i].Begin >= bands[i - 1].End)
            distances.Add(bands[i].Begin - bands[i - 1].End);
    }
    medianLineHeight = heights.IsEmpty() ? -1 : CalculateMedian(heights);
    medianInterlineDistance = distances.IsEmpty() ? -1 : CalculateMedian(distances);
}

}
