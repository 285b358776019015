#pragma once

#include "Finders/Pictures/PictureQualityCalculator.h"
#include <LineFragment.h>
#include <RectangularAreasMap.h>
#include <Region.h>
#include <SeparatorsBox.h>

namespace Folian {

class CParagraphDocumentModelObject;
class IExtractedObjects;

// Where pictures are looked for, and what is known of the text there.
class CPicturesArea {
public:
    using CParagraphs = Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>;

    // All but the paragraphs' own objects must outlive the area.
    CPicturesArea(const Image::IRegion* region, Scrivo::IPageObjects* pageObjects, const CParagraphs& paragraphs,
        const Kst::CArray<CSRect>& occupiedRects, const Kst::CArray<const CWordFragment*>& words, int textHeight);
    ~CPicturesArea();

    const Kst::CPtr<const Image::IRegion> Region;
    const CSRect Rect; // its bounds
    const Kst::CPtr<Scrivo::IPageObjects> PageObjects;
    const IExtractedObjects& ExtractedObjects;
    const int TextHeight;
    const bool IsDigital;
    const bool IsStrict; // letters are plain, so that text is read surely
    const Kst::CArray<CSRect> OccupiedRects;
    const CPictureQualityCalculator QualityCalculator;

    struct CParagraph {
        Kst::CPtr<CParagraphDocumentModelObject> Object;
        mutable CQuality TextQuality; // see `GetTextQuality`; undefined until somebody asks
        const CSRect& GetRect() const;
    };
    const Kst::CArray<CParagraph>& GetParagraphs() const { return paragraphs; }
    CQuality GetTextQuality(const CParagraph& paragraph) const; // how sure it is that the paragraph is text
    const CRectangularAreasMapBody& GetWords() const { return words; }
    const CRectangularAreasMapBody& GetXPictures() const { return xPictures; } // those that are not the whole area

    int ToPixels(int points) const;
    bool HoldsWord(const CWordFragment& word) const; // wholly
    bool HoldsPicture(const CSRect& rect) const;
    // The horizontal words of the page, by the map.
    void CollectPageWords(const CSRect& rect, Kst::CArray<CWordFragment*>& found) const;

private:
    Kst::CArray<CParagraph> paragraphs;
    CRectangularAreasMapBody words;
    CRectangularAreasMapBody xPictures;

    CQuality calculateTextQuality(const CParagraphDocumentModelObject& paragraph) const;
    CQuality calculateFreeQuality(const CSRect& rect) const;
    CQuality rateByTextHeight(const CParagraphDocumentModelObject& paragraph, CQuality quality) const;
    void collectXPictures();
};

// What an area holds besides words and paragraphs. Rectangles are listed by kind, in the order of the page.
struct CPicturesEvidence {
    explicit CPicturesEvidence(const CPicturesArea& area);

    Kst::CArray<CSeparatorsBox> Boxes; // full frames first
    Kst::CArray<CSRect> BoxRects;
    Kst::CArray<CSRect> FreeSeparators; // of no box
    Kst::CArray<CSRect> InvertedZones;
    Kst::CArray<CSRect> TextureAreas;
    Kst::CArray<CSRect> ParagraphLines;
    Kst::CPtr<CLineFragments> Lines; // of the words, whatever paragraphs they are in

    void CollectLines(const CSRect& rect, Kst::CArray<const CLineFragment*>& found) const;
    // Everything drawn: inverted zones, boxes, free separators.
    Kst::CArray<CSRect> GetDrawnRects() const;

private:
    void buildBoxes(const CPicturesArea& area, const Kst::CArray<CSeparatorVariant>& separators);
    void extractLines(const CPicturesArea& area);
};

}
