#pragma once

#include <Array.h>
#include <DebugInfoLogger.h>
#include <Object.h>
#include <Quality.h>
#include <Rational.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CLineFragment;
class CPictureDocumentModelObject;
class CRectangularArea;

struct CPictureBuilderParams { // lengths in points
    bool AreBlackSeparatorsObstacles = true;
    bool AreDottedSeparatorsObstacles = true;
    bool AreWhiteSeparatorsObstacles = true;
    bool AreFragmentSeedsRects = true;
    bool SeedFromRasterComponents = false;
    bool SeedFromExtraComponents = false;
    bool CoverByWords = false;
    bool CoverByVertWords = false;
    bool Reexamine = true;
    CQuality PictureMaterialQuality = 768;
    bool KeepTextOut = false;
    CQuality GoodLineQuality = 614;
    CQuality TextPieceQuality = 341;
    CQuality WhiteSeparatorQuality = 768;
    Kst::rational WhiteSeparatorCover{1, 10};
    CQuality SeparatorQuality = 512;
    int LongSeparator = 36;
    int SeedSize = 18;
    Kst::rational SearchDepthRatio{1, 4};
    int SearchDepth = 4;
    Kst::rational BoxFillRatio{2, 3};
    Kst::rational BoxSnapRatio{1, 25};
    int SeparatorMargin = 36;
    int SeparatorLength = 30;
    Kst::rational TextCoverRatio{1, 10};
    Kst::rational RegionTextCoverRatio{1, 1};
    bool FetchText = false;
};

// Builds the pictures of an area around what is no text.
class CPictureBuilder : private CDebugInfoLogger {
public:
    CPictureBuilder(const Image::IRegion* area, Scrivo::IPageObjects* pageObjects,
        const Kst::CArray<Kst::CPtr<CLineFragment>>& lines, const Kst::CArray<const CRectangularArea*>& obstacles);
    ~CPictureBuilder() override;

    CPictureBuilderParams Params; // changed by the caller before `Build`
    void Build(Kst::CArray<Kst::CPtr<CPictureDocumentModelObject>>& pictures);
};

}
