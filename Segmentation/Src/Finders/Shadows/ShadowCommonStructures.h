#pragma once

#include "Finders/Shadows/WordRegionRectsCache.h"
#include <Array.h>
#include <HashTable.h>
#include <LineFragment.h>
#include <Map.h>
#include <PageAreas.h>
#include <Quality.h>
#include <Region.h>
#include <Separators.h>

namespace Folian {

class CHandwrittenText;

// Where the body of the page's own text stands. Without any all sides are 0.
struct CShadowTextKernel {
    CSRect Rect;
    Kst::CArray<const CRectangularArea*> Objects; // of the page: words and separators, each once
    int TextHeight = -1;
};

// Text of the facing page that the scan has caught at one side.
struct CAnotherPageTextKernel : CShadowTextKernel {
    bool IsLeft = false;
    CQuality Quality;
    bool HasConfidentText = false;
};

// A round black spot that may be a punched hole.
struct CShadowPunchHypothesis {
    CSRect Rect;
    Kst::CArray<const CWordFragment*> Objects;
    CQuality Quality;

    void AddObject(const CWordFragment* object) { // once
        if (Objects.Find(object) == -1)
            Objects.Add(object);
    }
};

// What may be the edge of the paper: a line across the whole page. A vertical one runs from x `Start` at the top to x
// `End` at the bottom, a horizontal one from y `Start` at the left to y `End` at the right.
struct CShadowDocumentBorderHypothesis {
    CShadowDocumentBorderHypothesis(
        int start, int end, const CSRect& pageRect, Kst::CArray<CShortInterval>&& intervals, bool isVertical);

    CSRect Rect; // that the line sweeps
    int Start;
    int End;
    Kst::CArray<CShortInterval> Intervals; // along the line, where it is seen; they neither overlap nor touch
    bool IsVertical;

    // Tells on which side of the line a point lies: 1 left or below, -1 right or above, 0 on it.
    int GetSide(int x, int y, const CSRect& pageRect) const;
};

// What a hypothesis can take away from the document.
enum TShadowRemovedObjectsFlags : unsigned {
    RO_LeftBorder = 1,
    RO_RightBorder = 2,
    RO_TopBorder = 4,
    RO_BottomBorder = 8,
    RO_AnotherPageTextKernel = 16,
    RO_NoiseInvertedZones = 32,
    RO_PunchHoles = 64,
    RO_HandwrittenTexts = 128,
    RO_NoiseSeparators = 256
};

// What a hypothesis does take away. All of it belongs to the context objects.
struct CShadowRemovedObjects {
    const CAnotherPageTextKernel* AnotherPageTextKernel = nullptr;
    const CShadowDocumentBorderHypothesis* LeftBorder = nullptr;
    const CShadowDocumentBorderHypothesis* RightBorder = nullptr;
    const CShadowDocumentBorderHypothesis* TopBorder = nullptr;
    const CShadowDocumentBorderHypothesis* BottomBorder = nullptr;
    Kst::CHashTable<const CInvertedZone*> NoiseInvertedZones;
    Kst::CArray<const CShadowPunchHypothesis*> PunchHoles;
    Kst::CArray<const CHandwrittenText*> HandwrittenTexts;
    Kst::CArray<const CBlackSeparator*> NoiseSeparators;
};

// How surely an object belongs to the document, by the address of its rectangle.
using CShadowObjectScores = Kst::CMap<const CSRect*, CQuality>;

// What one search for the document looks at, and what it takes for granted.
struct CShadowSearchContext {
    Kst::CPtr<CWordFragments> WordFragments;
    Kst::CPtr<CBlackSeparators> BlackSeparators;
    Kst::CPtr<CDottedSeparators> DottedSeparators;
    Kst::CPtr<CInvertedZones> InvertedZones;
    Kst::CPtr<const CLineFragments> HorizontalTextLines;
    Kst::CPtr<const CLineFragments> VerticalTextLines;
    int TextHeight = -1;
    Kst::CArray<CSRect> InnerAreas; // belong to the document
    Kst::CArray<CSRect> OuterAreas; // do not
    CWordRegionRectsCache* WordRegionRects = nullptr; // of the context objects
};

enum TShadowObjectStatus { SOS_Outside = 0, SOS_Inside = 1, SOS_Undecided = 2 };

using CShadowObjectStatuses = Kst::CMap<const CRectangularArea*, TShadowObjectStatus>;

// The document that one search has found.
struct CShadowFinderResult {
    CSRect Rect;
    Kst::CPtr<Image::IRegion> Region;
    CShadowObjectStatuses Statuses; // of the objects of the search context
};

// One answer to where the document ends.
struct CShadowHypothesis {
    CShadowHypothesis();

    Kst::CPtrOwner<CShadowSearchContext> SearchContext;
    Kst::CPtrOwner<CShadowFinderResult> FinderResult;
    Kst::CPtrOwner<CShadowRemovedObjects> RemovedObjects;
    const int Id;
};

}
