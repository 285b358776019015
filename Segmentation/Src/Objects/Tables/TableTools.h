#pragma once

#include "Objects/Tables/TableCell.h"
#include <algorithm>
#include <Quality.h>

namespace Folian {

class CLineFragment;
class CLineFragments;
class CWordFragment;

// Measures of the cuts and the text of tables.

// Whether a word, or a line, was surely read as text. Only lines of a single word are doubted.
bool PassesWordFragmentRecognitionCheck(const CWordFragment& word);
bool PassesLineFragmentRecognitionCheck(const CLineFragment& line);
// Whether a line may be text of this height, and passes the check.
bool IsLineFragmentOfCompatibleHeight(const CLineFragment& line, int lineHeight);

// The lines that overlap the rectangle, in their order. When these are all, the container itself.
Kst::CPtr<CLineFragments> SelectTableLinesInRect(CLineFragments& lines, const CSRect& rect);

// Whether the word, or the line, looks like text of a table whose lines are so high (-1: unknown). Strict: a mark never does.
bool IsConfidentTextWord(const CWordFragment& word, bool isStrict, int lineHeight);
bool IsConfidentTextLine(const CLineFragment& line, int lineHeight);
// Nearly filled, nearly square, of one piece: the mark of a list. It is not much lower than the lines, -1 when unknown.
bool IsSquareMarkWord(const CWordFragment& word, int lineHeight);
bool HasLineOfTextQuality(const CTableCell& cell, CQuality quality); // or better

// The confident lines of a cell: their rectangle, and the highest white gap between them, -1 without any.
CSRect GetConfidentTextLinesRect(const CTableCell& cell, int lineHeight);
int CalculateMaxInterlineGap(const CTableCell& cell, int lineHeight);

// The strip is the columns, or the rows, of an object, widened by a margin. Touching it is not enough.
inline bool IsInColumnStrip(const CRectangularArea& object, const CRectangularArea& other, int margin) {
    return other.GetLeft() < object.GetRight() + margin && object.GetLeft() - margin < other.GetRight();
}
inline bool IsInRowStrip(const CRectangularArea& object, const CRectangularArea& other, int margin) {
    return other.GetTop() < object.GetBottom() + margin && object.GetTop() - margin < other.GetBottom();
}
template <class T>
int CountObjectsInColumnStrip(const CRectangularArea& object, const Kst::CArray<Kst::CPtr<T>>& objects, int margin) {
    return static_cast<int>(std::ranges::count_if(
        objects, [&](const Kst::CPtr<T>& other) { return IsInColumnStrip(object, *other, margin); }));
}
template <class T>
int CountObjectsInRowStrip(const CRectangularArea& object, const Kst::CArray<Kst::CPtr<T>>& objects, int margin) {
    return static_cast<int>(std::ranges::count_if(
        objects, [&](const Kst::CPtr<T>& other) { return IsInRowStrip(object, *other, margin); }));
}
// The only one in the strip; null when there is none or another.
template <class T>
T* FindSingleObjectInColumnStrip(const CRectangularArea& object, const Kst::CArray<Kst::CPtr<T>>& objects, int margin) {
    T* found = nullptr;
    for (const Kst::CPtr<T>& other : objects) {
        if (!IsInColumnStrip(object, *other, margin))
            continue;
        if (found != nullptr)
            return nullptr;
        found = other.Ptr();
    }
    return found;
}
template <class T>
T* FindSingleObjectInRowStrip(const CRectangularArea& object, const Kst::CArray<Kst::CPtr<T>>& objects, int margin) {
    T* found = nullptr;
    for (const Kst::CPtr<T>& other : objects) {
        if (!IsInRowStrip(object, *other, margin))
            continue;
        if (found != nullptr)
            return nullptr;
        found = other.Ptr();
    }
    return found;
}

// These append gaps as columns of the page: between the words of a line, between objects, and all that the lines leave
// white, within or between them. The flag adds the columns that no line touches.
void CollectGapsBetweenWords(const CLineFragment& line, Kst::CArray<CShortInterval>& gaps);
void CollectGapsBetweenObjects(const Kst::CArray<CLineFragment*>& lines, Kst::CArray<CShortInterval>& gaps);
void CollectHorzWhiteIntervals(
    const Kst::CArray<CLineFragment*>& lines, bool withGapsBetweenLines, Kst::CArray<CShortInterval>& gaps);

constexpr bool IsTopOrBottomSide(int side) {
    return side == TCS_Top || side == TCS_Bottom;
}

}
