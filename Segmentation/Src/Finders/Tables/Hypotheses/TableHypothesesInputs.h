#pragma once

#include <Array.h>
#include <ExtractedObjects.h>
#include <LineFragment.h>
#include <PageObjectsSource.h>
#include <SeparatorVariant.h>

namespace Folian {

// The separators and text lines of an area in which tables are searched.
class CTableHypothesesInputs {
public:
    // Both must outlive the inputs.
    CTableHypothesesInputs(const Image::IRegion& area, Scrivo::IPageObjects& pageObjects);

    Kst::CArray<CSeparatorVariant> DrawnSeparators;
    Kst::CArray<CSeparatorVariant> WhiteSeparators;
    Kst::CPtr<CLineFragments> Lines;

    // Between these two calls, equal lines of a thread are extracted once.
    static void CreateCache();
    static void DestroyCache();

    void CollectSeparators(bool withGradient);
    void AddBordersOfInvertedZones();
    void AddJoinedSeparators(); // rules that are broken into pieces
    void ExtractLines(); // the separators keep words apart

    // These need the lines and their height.
    void RemoveShortSeparators(int lineHeight);
    void RemoveUnderlines(int lineHeight);
    void RemoveWhiteSeparatorsBesideUnderlines(int lineHeight);

private:
    const Image::IRegion& area;
    const CSRect areaRect;
    Scrivo::IPageObjects& pageObjects;
    const IExtractedObjects& extractedObjects;
    CBlackSeparators madeSeparators;

    bool isInArea(const CSRect& rect) const;
    template <class T> void addDrawnSeparators(const CRectangularObjectsContainer<T>& separators);
    void addMadeSeparators(const Kst::CArray<CSRect>& rects, bool areVertical);
    void collectWords(Kst::CArray<CWordFragment*>& words) const;
};

}
