#include "Finders/PageCuts/CjkNumerals.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <IntervalTools.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <Separators.h>
#include <TextExtents.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr int MaxPartsCount = 3;

bool isBetween(int value, int low, int high) {
    return low <= value && value <= high;
}

// These answer the rows a quarter and three quarters down the numeral.
int getUpperQuarter(const CSRect& rect) {
    return (rect.Bottom + 3 * rect.Top) / 4;
}
int getLowerQuarter(const CSRect& rect) {
    return (rect.Top + 3 * rect.Bottom) / 4;
}

// Takes the lowest numeral with those above it that reach over its upper three quarters.
void takeLowestLine(Kst::CArray<CCjkNumeral*>& numerals, CCjkNumeralLine& line) {
    const int lowerQuarter = getLowerQuarter(numerals.Last()->Rect);
    line.Add(numerals.Last());
    numerals.DeleteLast();
    for (int i = numerals.Size() - 1; i >= 0; i--) {
        const CSRect& rect = numerals[i]->Rect;
        if (getUpperQuarter(rect) < lowerQuarter && getLowerQuarter(rect) > lowerQuarter) {
            line.Add(numerals[i]);
            numerals.DeleteAt(i);
        }
    }
}

void removeOverlappingLines(Kst::CPointerArray<CCjkNumeralLine>& lines) {
    for (int later = lines.Size() - 1; later >= 0; later--) {
        for (int earlier = later - 1; earlier >= 0; earlier--) {
            if (!OverlapVertically(lines[later]->Rect, lines[earlier]->Rect))
                continue;
            if (lines[later]->Rect.Height() <= lines[earlier]->Rect.Height()) {
                lines.DeleteAt(later);
                break;
            }
            lines.DeleteAt(earlier);
            later--;
        }
    }
}

}

void CCjkNumeral::Add(CWordFragment* fragment) {
    Kst::Check(Fragments.IsEmpty() || fragment->IsInverted() == IsInverted());
    Fragments.Add(fragment);
    Rect.UnionRect(fragment->GetRect());
    BoundingRect.UnionRect(fragment->GetRect());
}

bool CCjkNumeral::IsInverted() const {
    return !Fragments.IsEmpty() && Fragments.Last()->IsInverted();
}

void CCjkNumeralLine::Add(CCjkNumeral* numeral) {
    Kst::Check(Numerals.IsEmpty() || numeral->IsInverted() == Numerals.Last()->IsInverted());
    Numerals.Add(numeral);
    Rect.UnionRect(numeral->Rect);
    BoundingRect.UnionRect(numeral->BoundingRect);
}

bool CCjkNumeralLine::HasCloseNumerals() const {
    int smallestSize = INT_MAX;
    Kst::CArray<CShortInterval> extents;
    for (const CCjkNumeral* numeral : Numerals) {
        smallestSize = std::min(smallestSize, std::max(numeral->Rect.Width(), numeral->Rect.Height()));
        extents.Add({numeral->Rect.Left, numeral->Rect.Right});
    }
    MergeIntervals(extents, -1);
    for (int i = 1; i < extents.Size(); i++) {
        if (extents[i].Begin - extents[i - 1].End < smallestSize)
            return true;
    }
    return extents.Size() < 2;
}

CCjkNumeralsFinder::CCjkNumeralsFinder(const Kst::CArray<CWordFragment*>& words, bool isInverted,
    const CBlackSeparators& horzSeparators, const CBlackSeparators& vertSeparators, int characterSize,
    bool areNumeralsVertical)
    : words(words),
      isInverted(isInverted),
      horzSeparators(horzSeparators),
      vertSeparators(vertSeparators),
      characterSize(characterSize),
      isLineVertical(!areNumeralsVertical) {
}

void CCjkNumeralsFinder::FindNumerals(Kst::CPointerArray<CCjkNumeral>& numerals) const {
    numerals.DeleteAll();
    Kst::CArray<CWordFragment*> parts;
    for (CWordFragment* word : words) {
        if (isNumeralPart(*word))
            parts.Add(word);
    }
    parts.QuickSort([this](const CWordFragment* a, const CWordFragment* b) {
        return GetExtentAlong(a->GetRect(), isLineVertical).Begin < GetExtentAlong(b->GetRect(), isLineVertical).Begin;
    });
    while (!parts.IsEmpty()) {
        Kst::CFastArray<CWordFragment*, 2 * MaxPartsCount> chain;
        takeLastChain(parts, chain);
        if (chain.Size() > MaxPartsCount)
            continue;
        numerals.Add(new CCjkNumeral);
        for (CWordFragment* part : chain)
            numerals.Last()->Add(part);
    }
}

bool CCjkNumeralsFinder::isNumeralPart(const CWordFragment& word) const {
    const CRasterObjectInfo* const ink = word.GetRasterInfo();
    if (word.IsVertical() == isLineVertical || word.IsInverted() != isInverted || ink == nullptr ||
        ink->GetComponents().Size() != 1)
        return false;
    const CSRect& rect = word.GetRect();
    const int length = GetSizeAlong(rect, isLineVertical);
    const int thickness = GetSizeAcross(rect, isLineVertical);
    const int runs = isLineVertical ? ink->RowRuns : ink->ColumnRuns;
    return isBetween(characterSize, 3 * length, 12 * length) && 3 * characterSize <= 5 * thickness &&
        thickness <= characterSize && isBetween(thickness, 3 * length, 15 * length) &&
        rect.Area() <= 4LL * ink->BlackPixels && 2 * runs <= 5 * length && isFreeOfSeparators(rect);
}

bool CCjkNumeralsFinder::isFreeOfSeparators(const CSRect& rect) const {
    const CSRect grownRect = InflatedRect(rect, 1);
    return !HasObjectIntersectingRect(horzSeparators.GetMap(), grownRect) &&
        !HasObjectIntersectingRect(vertSeparators.GetMap(), grownRect);
}

void CCjkNumeralsFinder::takeLastChain(Kst::CArray<CWordFragment*>& parts, Kst::CArray<CWordFragment*>& chain) const {
    chain.Add(parts.Last());
    parts.DeleteLast();
    for (int i = parts.Size() - 1; i >= 0; i--) {
        const CSRect& rect = parts[i]->GetRect();
        const CSRect& nextRect = chain.Last()->GetRect();
        const int gap = GetExtentAlong(nextRect, isLineVertical).Begin - GetExtentAlong(rect, isLineVertical).End;
        if (gap > characterSize / 2)
            break;
        if (gap >= 1 && areAligned(rect, nextRect)) {
            chain.Add(parts[i]);
            parts.DeleteAt(i);
        }
    }
}

bool CCjkNumeralsFinder::areAligned(const CSRect& a, const CSRect& b) const {
    const CShortInterval extentA = GetExtentAcross(a, isLineVertical);
    const CShortInterval extentB = GetExtentAcross(b, isLineVertical);
    const int tolerance = characterSize / 5;
    return std::abs(extentA.Begin - extentB.Begin) <= tolerance && std::abs(extentA.End - extentB.End) <= tolerance;
}

void CCjkNumeralLinesBuilder::Build(Kst::CPointerArray<CCjkNumeralLine>& lines) const {
    lines.DeleteAll();
    Kst::CArray<CCjkNumeral*> rest;
    for (CCjkNumeral* numeral : numerals)
        rest.Add(numeral);
    rest.QuickSort([](const CCjkNumeral* a, const CCjkNumeral* b) { return a->Rect.Top < b->Rect.Top; });
    while (!rest.IsEmpty()) {
        lines.Add(new CCjkNumeralLine);
        takeLowestLine(rest, *lines.Last());
    }
    removeOverlappingLines(lines);
}

}
