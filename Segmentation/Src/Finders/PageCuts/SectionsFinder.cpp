#include "Finders/PageCuts/SectionsFinder.h"
#include <algorithm>
#include <RectTools.h>

namespace Folian {

namespace {

bool contains(const CShortInterval& interval, int y) {
    return interval.Begin <= y && y < interval.End;
}

}

void CSectionsFinder::AddColumn(short top, short bottom, int marginAbove, int marginBelow, int marginAboveWithSeparator,
    int marginBelowWithSeparator) {
    Kst::Check(top < bottom);
    Kst::Check(marginAbove >= 0 && marginBelow >= 0 && marginAboveWithSeparator >= 0 && marginBelowWithSeparator >= 0);
    items.Add({top, bottom, {marginAbove, marginBelow}, {marginAboveWithSeparator, marginBelowWithSeparator}});
}

void CSectionsFinder::AddSeparator(const CSeparatorVariant& separator) {
    Kst::Check(!separator.IsEmpty());
    const bool isInArea = area.Top <= separator.GetTop() && separator.GetBottom() <= area.Bottom &&
        std::min<int>(separator.GetRight(), area.Right) > std::max<int>(separator.GetLeft(), area.Left);
    if (!separator.IsVertical() && isInArea)
        separators.Add(separator);
}

void CSectionsFinder::AddObject(const CRectangularArea* object) {
    Kst::Check(object != nullptr);
    if (DoRectsOverlap(object->GetRect(), area))
        objectRects.Add(object->GetRect());
}

void CSectionsFinder::FindSections(Kst::CArray<CShortInterval>& cuts, bool objectsDecide) {
    cuts.DeleteAll();
    Kst::CArray<CShortInterval> gaps;
    findGaps(gaps);

    const auto addCut = [&](const CShortInterval& gap, CMargins CItem::*margins) {
        if ((objectsDecide && hasObjectEdge(gap)) || isWideEnough(gap, margins))
            cuts.Add(keepOutOfObjects(gap));
    };
    for (const CShortInterval& gap : gaps) {
        if (!hasSeparator(gap))
            addCut(gap, &CItem::Margins);
    }
    for (int i = gaps.Size() - 1; i >= 0; i--) {
        if (hasSeparator(gaps[i]))
            addCut(gaps[i], &CItem::MarginsWithSeparator);
    }
}

void CSectionsFinder::findGaps(Kst::CArray<CShortInterval>& gaps) {
    if (items.IsEmpty())
        return;
    items.QuickSort([](const CItem& a, const CItem& b) { return a.Top < b.Top; });
    short reach = items.First().Bottom;
    for (const CItem& item : items) {
        if (item.Top > reach)
            gaps.Add({reach, item.Top});
        reach = std::max(reach, item.Bottom);
    }
}

// Whether a separator lies in the gap. One without height lies in every gap.
bool CSectionsFinder::hasSeparator(const CShortInterval& gap) const {
    return std::ranges::any_of(separators, [&gap](const CSeparatorVariant& separator) {
        return separator.GetTop() >= separator.GetBottom() ||
            (gap.Begin <= separator.GetTop() && separator.GetBottom() <= gap.End);
    });
}

bool CSectionsFinder::hasObjectEdge(const CShortInterval& gap) const {
    return std::ranges::any_of(
        objectRects, [&gap](const CSRect& rect) { return contains(gap, rect.Top) || contains(gap, rect.Bottom); });
}

bool CSectionsFinder::isWideEnough(const CShortInterval& gap, CMargins CItem::*margins) const {
    return std::ranges::none_of(items, [&](const CItem& item) {
        const bool endsInMarginBelow = item.Bottom <= gap.End && gap.End < item.Bottom + (item.*margins).Below;
        const bool beginsInMarginAbove = item.Top - (item.*margins).Above <= gap.Begin && gap.Begin < item.Top;
        return endsInMarginBelow || beginsInMarginAbove;
    });
}

CShortInterval CSectionsFinder::keepOutOfObjects(const CShortInterval& gap) const {
    CShortInterval cut = gap;
    for (const CSRect& rect : objectRects) {
        if (contains(cut, rect.Top))
            cut.End = rect.Top;
        else if (contains(cut, rect.Bottom))
            cut.Begin = rect.Bottom;
    }
    return cut;
}

}
