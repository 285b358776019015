/*
 * Declares a builder that is made once for an area, adjusted through Params and then run by Build.
 * Its state is shared by all steps: hypotheses that are seeded, merged and grown, boxes of
 * separators, and the set of objects that are already used. The context goes to the steps as a
 * const argument, while the hypotheses stay in the builder. Const methods can change a hypothesis
 * passed to them, or the two mutable maps, but not the rest of the state.
 */
#pragma once

#include <Array.h>
#include <HashTable.h>
#include <Map.h>
#include <Object.h>
#include <Quality.h>
#include <Rational.h>
#include <RectangularAreasMap.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CLineFragment;
class CPictureBuilderHypothesesContext;
class CPictureDocumentModelObject;
class CRasterComponents;
class CWordFragment;
class IExtractedObjects;
struct CPictureBuilderHypothesis;

struct CPictureBuilderParams { // lengths in points
    bool AreBlackSeparatorsObstacles = true;
    bool AreDottedSeparatorsObstacles = true;
    bool AreWhiteSeparatorsObstacles = true;
    bool AreFragmentSeedsRects = true;
    bool SeedFromRasterComponents = false;
    bool CoverByWords = false;
    bool CoverByVertWords = false;
    bool Reexamine = true;
    // Qualities go up to 1024, so this default is three quarters of the best. The two defaults
    // below for lines and text pieces are about 0.6 and a third.
    CQuality PictureMaterialQuality = 768;
    bool KeepTextOut = false;
    CQuality GoodLineQuality = 614;
    CQuality TextPieceQuality = 341;
    int SeedSize = 18;
    Kst::rational SearchDepthRatio{1, 4};
    int SearchDepth = 4;
    Kst::rational BoxFillRatio{2, 3};
    Kst::rational BoxSnapRatio{1, 25};
    int SeparatorMargin = 36;
    int SeparatorLength = 30;
    Kst::rational RegionTextCoverRatio{1, 1};
    bool FetchText = false;
};

// Builds the pictures of an area around what is no text. They grow from large marks by what lies beside them, until they
// meet text lines, separators or other obstacles.
class CPictureBuilder {
public:
    // The obstacles must outlive the builder.
    CPictureBuilder(const Image::IRegion* area, Scrivo::IPageObjects* pageObjects,
        const Kst::CArray<Kst::CPtr<CLineFragment>>& lines, const Kst::CArray<const CRectangularArea*>& obstacles);
    // Has no inline body: the hypothesis type is only forward declared here, and destroying the
    // array of hypotheses may need it whole.
    ~CPictureBuilder();

    // Changed by the caller before `Build`. Which lines are good is decided before, by the defaults.
    CPictureBuilderParams Params;
    void Build(Kst::CArray<Kst::CPtr<CPictureDocumentModelObject>>& pictures); // once

private:
    using CContext = CPictureBuilderHypothesesContext;
    using CHypothesis = CPictureBuilderHypothesis;
    using CObstacles = Kst::CArray<const CRectangularArea*>;

    // Members are initialized in the order of their declaration, so a value that is derived from
    // the area or the page objects must stay below them.
    const Kst::CPtr<const Image::IRegion> area;
    const CSRect areaRect;
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const IExtractedObjects& extractedObjects;
    const int resolution;
    // A copy of the array with counted pointers, so the lines live at least as long as the
    // builder. The copy of the obstacles below holds bare pointers and keeps nothing alive.
    const Kst::CArray<Kst::CPtr<CLineFragment>> lines;
    const CObstacles extraObstacles;
    CRectangularAreasMapBody goodLines;
    // Starts at -1, which no measured height can be.
    int lineHeight = -1;
    Kst::CArray<CSRect> boxes; // of separators, larger ones first
    // Keyed by address: two objects with equal rectangles are still different entries.
    Kst::CHashTable<const CRectangularArea*> usedObjects; // taken or refused for good
    Kst::CPointerArray<CHypothesis> hypotheses;
    // What was found out of words and lines: each is asked for many hypotheses.
    mutable Kst::CMap<const CWordFragment*, bool> textLikeWords;
    // The keys of both maps are bare addresses, so an entry holds good only while its word or line
    // lives.
    mutable Kst::CMap<const CLineFragment*, Kst::CArray<Kst::CPtr<CLineFragment>>> linePieces;

    // A point is 1/72 inch: at 300 dots per inch a seed size of 18 points is 75 pixels, and a
    // separator margin of 36 points is 150.
    int toPixels(int points) const;
    void findGoodLines();
    void findBoxes();
    bool isPictureBox(const CSRect& box) const;
    bool isTextLike(const CWordFragment& word) const;
    bool isPictureMaterial(const CWordFragment& word) const;

    void collectObstacles(CObstacles& obstacles) const;
    template <class T> void addSeparators(const T& separators, CObstacles& obstacles) const;
    void addWhiteSeparators(CObstacles& obstacles) const;
    CQuality rateFreedomFromWords(const CSRect& rect) const;
    bool isInBox(const CSRect& rect) const;

    void addWordSeeds(const CContext& context);
    void addComponentSeeds(const CContext& context, const CRasterComponents& components);
    Kst::CPtr<Image::IRegion> createSeedRegion(const CWordFragment& word) const;
    void mergeHypotheses(const CContext& context);
    bool growHypotheses(const CContext& context);
    bool growSide(const CContext& context, CHypothesis& hypothesis, int sideIndex);
    CSRect getSearchStrip(const CSRect& part, int side) const;

    void deleteTextHypotheses();
    bool isCoveredByText(const Kst::CArray<CSRect>& rects, const Kst::rational& share) const;
    // Const although the hypothesis changes, because that belongs to the caller here and not to
    // the state of the builder.
    bool snapToBox(CHypothesis& hypothesis) const;
    void extendToSeparators(CHypothesis& hypothesis) const;
    void extendToSeparators(CHypothesis& hypothesis, bool areVertical) const;
    void finishHypothesis(const CContext& context, CHypothesis& hypothesis) const;
    bool canUniteParts(const CSRect& rect) const;
    const Kst::CArray<Kst::CPtr<CLineFragment>>& getPieces(const Kst::CPtr<CLineFragment>& line) const;
    Kst::CPtr<CPictureDocumentModelObject> createPicture(const CHypothesis& hypothesis) const;
};

}
