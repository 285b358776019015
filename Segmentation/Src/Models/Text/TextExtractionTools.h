#pragma once

#include <Array.h>
#include <Object.h>
#include <Rect.h>

// How recognized text and what is no text are kept apart on pages that are only read.
namespace Folian {

class CWhiteSeparator;
class CWordFragment;

// Whether one surely read word lies across more than a fifth of the width of the separator, which must be vertical.
bool IsCoveredByRecognizedWords(const CWhiteSeparator& separator, const Kst::CArray<Kst::CPtr<CWordFragment>>& words);

// The part of a word inside a rectangle that is not empty. Null when the word has no pixels there.
Kst::CPtr<CWordFragment> CutWordFragment(const CWordFragment& word, const CSRect& part);

// Replaces the parts of a word that the rectangle overlaps by what of them lies on both sides of it, the margin away:
// left and right of a vertical cut, below and above a horizontal one.
void CutPartsAtRect(const CWordFragment& word, const CSRect& rect, bool isVerticalCut, int margin,
    Kst::CArray<Kst::CPtr<CWordFragment>>& parts);

// Appends what is left of the word beside the rectangles, or the word itself when they do not touch it.
void CutWordAtRects(
    CWordFragment& word, const Kst::CArray<CSRect>& rects, Kst::CArray<Kst::CPtr<CWordFragment>>& parts);

// Cuts objects out of words. Without any object the parts are not touched, otherwise they are replaced. Words and objects
// may be given as pointers or as references.
template <class TWordPointer, class TObjectPointer>
void ExcludeObjectsFromWords(const Kst::CArray<TWordPointer>& words, const Kst::CArray<TObjectPointer>& objects,
    Kst::CArray<Kst::CPtr<CWordFragment>>& parts) {
    if (objects.IsEmpty())
        return;
    Kst::CArray<CSRect> rects;
    for (const TObjectPointer& object : objects)
        rects.Add(object->GetRect());
    parts.DeleteAll();
    for (const TWordPointer& word : words)
        CutWordAtRects(*word, rects, parts);
}

}
