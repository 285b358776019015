/*
 * Declares a builder that turns one area of a page into a record of the objects found there. The
 * constructor takes the inputs, and Build works on a record that the caller owns. The private
 * steps are const and get that record passed in, so results travel from step to step through it
 * and not through members of the builder.
 */
#pragma once

#include "Finders/Shadows/ShadowContextObjects.h"
#include <PageInfo.h>
#include <PageObjectsSource.h>

namespace Folian {

class IPageRecognizer;

// Gathers what tells where the document of a page ends:
//
//     CShadowContextObjects contextObjects;
//     if (CShadowContextObjectsBuilder(area, false, pageObjects, recognizer).Build(contextObjects)) ...
class CShadowContextObjectsBuilder {
public:
    CShadowContextObjectsBuilder(const Image::IRegion* area, bool isDoublePagePart, Scrivo::IPageObjects* pageObjects,
        IPageRecognizer* recognizer); // may be null

    // Fills an empty record. False when the page has no text to hold on to.
    bool Build(CShadowContextObjects& contextObjects) const;

private:
    const Kst::CPtr<const Image::IRegion> area;
    const CSRect areaRect;
    const bool isDoublePagePart;
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    // Stays null when the caller passes no recognizer, so a step has to check it before use.
    const Kst::CPtr<IPageRecognizer> recognizer;
    // Plain references hold no count on what they point to, unlike the smart pointers above.
    // Members are initialised in the order of their declaration, so one that is derived from
    // another must stay below it.
    IExtractedObjects& extractedObjects;
    Scrivo::IPageInfo& pageInfo;
    const TLanguageKind languageKind;
    Kst::CArray<CBlackSeparator*> blackSeparators;
    Kst::CArray<CDottedSeparator*> dottedSeparators;
    Kst::CArray<CInvertedZone*> invertedZones;

    // Each fills one or two fields of the record, in this order.
    void buildTextKernel(CShadowContextObjects& contextObjects) const;
    void buildTextLines(CShadowContextObjects& contextObjects) const;
    // Takes the record as const and returns the height, so storing it is left to the caller.
    int measureTextHeight(const CShadowContextObjects& contextObjects) const;
    void collectBullets(CShadowContextObjects& contextObjects) const;
    void buildAnotherPageTextKernel(CShadowContextObjects& contextObjects) const;
    bool hasLineNumbers(const CSRect& rect) const;
    void buildTextBlocks(CShadowContextObjects& contextObjects) const;
    void collectSureVerticalLines(CShadowContextObjects& contextObjects) const;
    void collectNoiseInvertedZones(CShadowContextObjects& contextObjects) const;
    void buildSeparatorsConglomerates(CShadowContextObjects& contextObjects) const;
    void findTables(CShadowContextObjects& contextObjects) const;
    CQuality calculateTableQuality(const CTableSplitLine& table, CLineFragments* lines) const;
    void createNonTextImages(CShadowContextObjects& contextObjects) const;
    void findPictures(CShadowContextObjects& contextObjects) const;
    void findHandwrittenTexts(CShadowContextObjects& contextObjects) const;
    void findBorders(CShadowContextObjects& contextObjects) const;
    void findPunchHoles(CShadowContextObjects& contextObjects) const;
    void findCharts(CShadowContextObjects& contextObjects) const;
    void collectNoiseSeparators(CShadowContextObjects& contextObjects) const;
};

}
