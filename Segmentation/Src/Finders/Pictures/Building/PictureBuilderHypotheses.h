#pragma once

#include <Array.h>
#include <BitSet.h>
#include <HashTable.h>
#include <Rect.h>
#include <RectangularAreasMap.h>

namespace Image {
class IRegion;
}

namespace Sidelo {
class IDocumentImage;
}

namespace Folian {

class CWordFragment;
class CWordFragments;

enum TPictureSide { PS_Left, PS_Top, PS_Right, PS_Bottom, PS_Count };

// Rectangles, the parts, that together cover one picture. A side of a part is pending while it may still grow; it has
// the index part * PS_Count + side.
struct CPictureBuilderHypothesis {
    explicit CPictureBuilderHypothesis(const Kst::CArray<CSRect>& rects);

    CSRect Rect; // never shrinks
    Kst::CArray<CSRect> Parts;
    Kst::CDynamicBitSet PendingSides;
    Kst::CHashTable<const Sidelo::IDocumentImage*> XPictures; // whose tiles it holds

    void AddPart(const CSRect& rect);
    void ReplacePart(int index, const CSRect& rect); // makes the sides pending that see something new
    bool HasInside(const CSRect& rect) const; // in one part
};

// What a picture may grow by.
struct CPictureMaterial {
    const CRectangularArea* Area;
    const CWordFragment* Word; // the same object, or null when it is no word
};

enum TPictureGrowth {
    PG_Possible,
    PG_NotNow, // perhaps from another side or later
    PG_Never
};

// The picture of the source document that the word alone shows, or null.
const Sidelo::IDocumentImage* GetSingleXPictureImage(const CWordFragment& word);

// Decides how pictures grow and merge. They cover no obstacle and do not reach through the sides of boxes.
class CPictureBuilderHypothesesContext {
public:
    // The line height is -1 without text. The obstacles must outlive the context.
    CPictureBuilderHypothesesContext(
        const Kst::CArray<CSRect>& boxes, const Kst::CArray<const CRectangularArea*>& obstacles, int lineHeight);

    bool IsFree(const CSRect& rect) const;
    bool IsFree(const Image::IRegion& region) const;

    // Pictures of the source document stay apart when there is text between them.
    bool CanMerge(const CPictureBuilderHypothesis& first, const CPictureBuilderHypothesis& second,
        const CWordFragments& words) const;
    void Merge(CPictureBuilderHypothesis& target, const CPictureBuilderHypothesis& source) const;

    // `sideIndex` is that of a pending side.
    TPictureGrowth CheckGrowth(
        const CPictureBuilderHypothesis& hypothesis, const CPictureMaterial& material, int sideIndex) const;
    // Only when growth is possible. False: nothing has changed.
    bool Grow(CPictureBuilderHypothesis& hypothesis, const CPictureMaterial& material, int sideIndex) const;

private:
    const Kst::CArray<CSRect> boxes;
    const int lineHeight;
    CRectangularAreasMapBody obstacles;

    bool isInSameBoxes(const CSRect& part, const CSRect& rect) const;
    CSRect fitAmongObstacles(const CSRect& inner, const CSRect& outer) const;
};

}
