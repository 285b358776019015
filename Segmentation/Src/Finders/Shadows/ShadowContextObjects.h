#pragma once

#include "Finders/Marks/HandwrittenText.h"
#include "Finders/Separators/SeparatorsConglomeratesSet.h"
#include "Finders/Shadows/ShadowCommonStructures.h"
#include "Objects/Charts/Chart.h"
#include "Objects/Tables/TableSplitLine.h"
#include "Objects/Text/AdditionalTextBlock.h"
#include <functional>
#include <Images.h>
#include <LineFragment.h>
#include <SeparatorsBox.h>

namespace Folian {

// How it was found: as a box of gradient or black separators, which were looked for by their corners or their sides, as
// a frame of such separators that adjoins others, by what stands in one corner, or by what surrounds a large mark.
enum TPictureLikeObjectSource {
    PLS_GradientCorners = 0,
    PLS_BlackCorners = 1,
    PLS_GradientSides = 2,
    PLS_BlackSides = 3,
    PLS_OneCorner = 4,
    PLS_Surroundings = 5,
    PLS_BlackFrame = 6,
    PLS_GradientFrame = 7
};

// Something that looks like a picture or a part of one.
struct CPictureLikeObject {
    CSRect Rect;
    int Source = PLS_GradientCorners;
    CQuality Quality;
};

// An image that is made when somebody first looks at it.
class CImageOnDemand {
public:
    using CMaker = std::function<Kst::CPtr<const Image::IImage>()>;

    CImageOnDemand& operator=(const CMaker& newMaker) {
        maker = newMaker;
        return *this;
    }
    CImageOnDemand& operator=(const Kst::CPtr<const Image::IImage>& newImage) {
        image = newImage;
        return *this;
    }
    const Image::IImage& operator*() const {
        if (image == nullptr)
            image = maker();
        return *image;
    }

private:
    CMaker maker;
    mutable Kst::CPtr<const Image::IImage> image;
};

// Everything on a page that tells where its document ends. It is gathered once, and the hypotheses point into it.
struct CShadowContextObjects {
    Kst::CPtrOwner<CShadowTextKernel> TextKernel;
    Kst::CPtrOwner<CAnotherPageTextKernel> AnotherPageTextKernel;
    Kst::CArray<CSeparatorsBox> SeparatorsBoxes;
    Kst::CArray<CPictureLikeObject> PictureLikeObjects;
    Kst::CPointerArray<CAdditionalTextBlock> TextBlocks;
    Kst::CArray<const CLineFragment*> SureVerticalLines;
    Kst::CPtr<CLineFragments> HorizontalLines;
    Kst::CPtr<CLineFragments> VerticalLines;
    int TextHeight = -1; // pixels

    // Null where no edge of the paper is seen.
    Kst::CPtrOwner<CShadowDocumentBorderHypothesis> LeftBorder;
    Kst::CPtrOwner<CShadowDocumentBorderHypothesis> RightBorder;
    Kst::CPtrOwner<CShadowDocumentBorderHypothesis> TopBorder;
    Kst::CPtrOwner<CShadowDocumentBorderHypothesis> BottomBorder;

    Kst::CHashTable<const CInvertedZone*> NoiseInvertedZones;
    Kst::CPointerArray<CShadowPunchHypothesis> PunchHoles;
    Kst::CPointerArray<CSeparatorsConglomeratesSet> SeparatorsConglomerates;
    Kst::CArray<CTableSplitLine> TableHypotheses;
    Kst::CMap<int, CQuality> TableQualities; // by the id of the hypothesis
    Kst::CList<CHandwrittenText> HandwrittenTexts;

    // The page without its reliable text. Most clean pages never need them.
    CImageOnDemand NonTextImage;
    CImageOnDemand TransposedNonTextImage;

    // Of pictures: those free of sure text, and all of them.
    Kst::CArray<Kst::CPtr<Image::IRegion>> TextFreePictureRegions;
    Kst::CArray<Kst::CPtr<Image::IRegion>> PictureRegions;

    mutable CWordRegionRectsCache WordRegionRects;
    Kst::CArray<const CBlackSeparator*> NoiseSeparators;
    Kst::CArray<Kst::CPtr<CChart>> Charts;
    Kst::CArray<const CWordFragment*> Bullets;
};

}
