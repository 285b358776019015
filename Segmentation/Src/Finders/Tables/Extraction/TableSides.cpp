/*
 * Moves one side of a table rectangle onto a nearby rule or, where there is none, into the middle
 * of the emptiest stretch. Settle cuts a strip around the side with GetStrip and asks FindBorder
 * for a rule in it; if that answers -1, it weighs the text with CalculateCoverage. The three steps
 * also work one by one, as they keep nothing between calls. Distances are set in points and turned
 * into pixels by the resolution of the page.
 */
#include "Finders/Tables/Extraction/TableSides.h"

#include <algorithm>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <LanguageKind.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Region.h>
#include <Separators.h>
#include <TextExtents.h>

namespace Folian::TablesExtractor {

namespace {

constexpr Kst::rational Margin = {3, 2}; // in points, as the next one
constexpr int MinWordSize = 2;
const CQuality MinWordQuality = 512;

bool isVerticalSide(TTableCellSide side) {
    return side == TCS_Left || side == TCS_Right;
}

// Whether the separator only underlines text: most of it runs through words with letters like "g". A border may meet the
// tail of a letter, too.
bool isUnderline(const CSRect& separator, const CWordFragments& words) {
    int length = 0;
    for (const CWordFragment* word : words.FindInRect(separator)) {
        const CSRect& rect = word->GetRect();
        if (word->GetQuality() >= MinWordQuality && rect.Top < separator.Top && separator.Bottom < rect.Bottom)
            length += IntersectRects(rect, separator).Width();
    }
    return 2 * length > separator.Width();
}

// Takes the edge of the separator that faces away from the table, so that the rule ends up inside
// the rectangle. A separator that pokes out of the strip across its direction is passed over.
// Answers -1 when none is left.
template <class T>
int findOuterSide(const CRectangularObjectsContainer<T>& separators, const CWordFragments& words, const CSRect& strip,
    TTableCellSide side, int minLength = 0) {
    const bool isVertical = isVerticalSide(side);
    const bool isAtBegin = side == TCS_Left || side == TCS_Top;
    const CShortInterval stripAcross = GetExtentAcross(strip, isVertical);
    Kst::CFastArray<const T*, 32> found;
    separators.GetObjectsIntersectingRect(strip, found);
    int outermost = -1;
    for (const T* separator : found) {
        const CShortInterval across = GetExtentAcross(separator->GetRect(), isVertical);
        if (across.Begin < stripAcross.Begin || across.End > stripAcross.End ||
            GetSizeAlong(separator->GetRect(), isVertical) < minLength ||
            (!isVertical && isUnderline(separator->GetRect(), words)))
            continue;
        const int position = GetRectSide(separator->GetRect(), side);
        outermost = outermost == -1 ? position
            : isAtBegin             ? std::min(outermost, position)
                                    : std::max(outermost, position);
    }
    return outermost;
}

}

short& GetRectSideForChange(CSRect& rect, TTableCellSide side) {
    return side == TCS_Left ? rect.Left : side == TCS_Top ? rect.Top : side == TCS_Right ? rect.Right : rect.Bottom;
}

// Keeps a reference to the extracted objects, so these must outlive the sides. For intricate
// letters the speck bound drops to the worst quality, since small pieces may be text there.
CTableSides::CTableSides(const CFoundTablesAnalyzer& analyzer)
    : areaRect(analyzer.GetArea().GetBoundingRect()),
      extractedObjects(*analyzer.GetPageObjects().GetExtractedObjects()),
      margin(ConvertPointsToPixels(Margin, extractedObjects.GetResolution())),
      minWordSize(ConvertPointsToPixels(MinWordSize, extractedObjects.GetResolution())),
      maxSpeckQuality(HasIntricateLetters(analyzer.GetPageObjects().GetPageInfo()->GetLanguageKind())
              ? CQuality::WorstQuality
              : CQuality(592)) {
}

void CTableSides::Settle(CSRect& rect, TTableCellSide side) const {
    const CSRect strip = GetStrip(rect, side);
    if (strip.IsEmpty())
        return;
    int position = FindBorder(strip, side);
    if (position == -1) {
        const bool isVertical = isVerticalSide(side);
        Kst::CArray<int> coverage;
        CalculateCoverage(strip, isVertical, coverage);
        const int* const values = coverage.GetPtr();
        const int size = coverage.Size();
        // Of equal minimums the one nearest the table is taken: the last for a left or top side,
        // whose strip runs inwards, the first for the others.
        const int index =
            side == TCS_Left || side == TCS_Top ? FindLastMinIndex(values, 0, size) : FindMinIndex(values, 0, size);
        // Widens the minimum to its whole run and takes the middle. For a left side with a strip
        // from 100 and coverage 5, 0, 0, 0, 7 the index is 3, end is 4 and begin 0, so the side
        // goes to 102.
        const int end = index == size - 1 ? index : FindFirstNotLess(values, index, size, values[index] + 1);
        const int begin = index == 0 ? 0 : FindLastNotLess(values, 0, index, values[index] + 1);
        position = GetExtentAcross(strip, isVertical).Begin + (begin + end) / 2;
    }
    GetRectSideForChange(rect, side) = static_cast<short>(position);
}

CSRect CTableSides::GetStrip(const CSRect& rect, TTableCellSide side) const {
    // Reaches four margins outwards but little more than one inwards: with a margin of 6 a left
    // side at 200 gets the strip from 176 to 207.
    const int outside = 4 * margin;
    const int inside = margin + 1;
    const CSRect strip = side == TCS_Left ? CSRect(rect.Left - outside, rect.Top, rect.Left + inside, rect.Bottom)
        : side == TCS_Top                 ? CSRect(rect.Left, rect.Top - outside, rect.Right, rect.Top + inside)
        : side == TCS_Right               ? CSRect(rect.Right - inside, rect.Top, rect.Right + outside, rect.Bottom)
                                          : CSRect(rect.Left, rect.Bottom - inside, rect.Right, rect.Bottom + outside);
    return IntersectRects(strip, areaRect);
}

int CTableSides::FindBorder(const CSRect& strip, TTableCellSide side) const {
    const bool isVertical = isVerticalSide(side);
    const auto find = [&](const auto& separators, int minLength = 0) {
        return findOuterSide(separators, extractedObjects.GetWordFragments(), strip, side, minLength);
    };
    // A weaker kind is tried only if the stronger ones gave nothing, so a black rule wins over a
    // dotted one farther out. In a strip 400 wide a horizontal dotted line must be 300 long; a
    // vertical one may have any length.
    int border =
        find(isVertical ? extractedObjects.GetVertBlackSeparators() : extractedObjects.GetHorzBlackSeparators());
    if (border == -1) {
        border = isVertical ? find(extractedObjects.GetVertDottedSeparators())
                            : find(extractedObjects.GetHorzDottedSeparators(), 3 * strip.Width() / 4);
    }
    if (border == -1) {
        border = find(
            isVertical ? extractedObjects.GetVertGradientSeparators() : extractedObjects.GetHorzGradientSeparators());
    }
    return border;
}

void CTableSides::CalculateCoverage(const CSRect& strip, bool alongX, Kst::CArray<int>& coverage) const {
    const CShortInterval extent = GetExtentAcross(strip, alongX);
    coverage.DeleteAll();
    // Each word is entered as a step up at its begin and a step down at its end, and the running
    // sum gives the text at each place. The extra element takes the step down of words that reach
    // the end of the strip. In a strip from 100, a word 20 high at x 103 to 106 adds 20 at 103,
    // 104 and 105.
    coverage.SetSize(extent.Length() + 1);
    auto words = extractedObjects.GetWordFragments().FindInRect(strip);
    for (const CWordFragment* word : words) {
        if (isSpeck(*word) || (word->HasFreeShape() && !word->GetOwnRegion()->IntersectsRect(strip)))
            continue;
        const CShortInterval part = GetExtentAcross(IntersectRects(word->GetRect(), strip), alongX);
        const int size = GetSizeAlong(word->GetRect(), alongX);
        coverage[part.Begin - extent.Begin] += size;
        coverage[part.End - extent.Begin] -= size;
    }
    AccumulateInPlace(coverage.GetPtr(), 0, coverage.Size());
    coverage.SetSize(extent.Length());
}

bool CTableSides::isSpeck(const CWordFragment& word) const {
    return word.GetRect().Width() < minWordSize && word.GetRect().Height() < minWordSize &&
        word.GetQuality() <= maxSpeckQuality;
}

}
