#pragma once

#include <Array.h>
#include <Object.h>
#include <Quality.h>
#include <Rect.h>
#include <RectangularAreasMap.h>
#include <Region.h>

// How recognized text and what is no text are kept apart on pages that are only read.
namespace Folian {

class CWhiteSeparator;
class CWordFragment;

// The surely read words among some others, which must outlive this.
class CRecognizedWords {
public:
    explicit CRecognizedWords(const Kst::CArray<Kst::CPtr<CWordFragment>>& words);

    // Whether one of them lies across more than a fifth of the width of the separator, which must be vertical.
    bool DoCover(const CWhiteSeparator& separator) const;

private:
    CRectangularAreasMapBody map;
};

// The part of a word inside a rectangle that is not empty. Null when the word has no pixels there.
Kst::CPtr<CWordFragment> CutWordFragment(const CWordFragment& word, const CSRect& part);

// The ink of a vertical word as a horizontal one.
Kst::CPtr<CWordFragment> CopyAsHorizontalWord(const CWordFragment& verticalWord);

// Replaces the parts of a word that the rectangle overlaps by what of them lies on both sides of it, the margin away:
// left and right of a vertical cut, below and above a horizontal one.
void CutPartsAtRect(const CWordFragment& word, const CSRect& rect, bool isVerticalCut, int margin,
    Kst::CArray<Kst::CPtr<CWordFragment>>& parts);

// Appends what is left of the word beside the areas, which overlap it, or the word itself when there are none.
void CutWordAtAreas(CWordFragment& word, const CAreasList& areas, Kst::CArray<Kst::CPtr<CWordFragment>>& parts);

// The same ink may have been read as rows and as columns of text; these help to choose. The lists of references may have
// empty places.
Kst::CArray<CWordFragment*> GetWordsIntersectingRegion(
    const Kst::CArray<Kst::CPtr<CWordFragment>>& words, const Image::IRegion& region, CQuality minQuality);
// The extents of the words across text of that direction: the rows of horizontal words, the columns of vertical ones.
Kst::CArray<CShortInterval> GetWordExtents(const Kst::CArray<CWordFragment*>& words, bool isVertical);
bool IsCoveredByBetterWord(const CWordFragment& word, const Kst::CArray<CWordFragment*>& words, CQuality minQuality);
// Moves the words that the new one covers and that are much worse; empty places remain.
void RemoveWeakerCoveredWords(Kst::CArray<Kst::CPtr<CWordFragment>>& words, const CWordFragment& newWord,
    Kst::CArray<Kst::CPtr<CWordFragment>>& removedWords);

// Cuts objects out of words. Without any object the parts are not touched, otherwise they are replaced. Words and objects
// may be given as pointers or as references.
template <class TWordPointer, class TObjectPointer>
void ExcludeObjectsFromWords(const Kst::CArray<TWordPointer>& words, const Kst::CArray<TObjectPointer>& objects,
    Kst::CArray<Kst::CPtr<CWordFragment>>& parts) {
    if (objects.IsEmpty())
        return;
    Kst::CArray<CRectangularArea> areas;
    for (const TObjectPointer& object : objects)
        areas.Add(object->GetRect());
    CRectangularAreasMapBody map(areas.Size());
    for (const CRectangularArea& area : areas)
        map.AddObject(&area);
    parts.DeleteAll();
    CAreasList found;
    for (const TWordPointer& word : words) {
        found.DeleteAll();
        map.FindAreasInRect(word->GetRect(), found);
        CutWordAtAreas(*word, found, parts);
    }
}

}
