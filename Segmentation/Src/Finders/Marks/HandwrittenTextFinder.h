#pragma once

#include "Finders/Marks/HandwrittenText.h"
#include <Classification.h>

namespace Folian {

class IExtractedObjects;

// Finds what was written by hand on a page. It starts from words that look like handwriting, adds the words and thick
// strokes in their rows, and joins what stands together.
class CHandwrittenTextFinder {
public:
    // Handwriting is sought inside the search area; objects inside the excluded area are left alone.
    CHandwrittenTextFinder(const IExtractedObjects& extractedObjects, const Image::IRegion* searchArea,
        const Image::IRegion* excludedArea, int textHeight);
    ~CHandwrittenTextFinder();

    // Set before `Find`.
    bool FastClassification = false; // asks only a third of the members of a classifier
    bool MarksMode = false; // takes less sure, small and crossed texts as well
    bool LinkMergedRegions = false; // joins the regions of merged texts across the gap

    void Find(Kst::CList<CHandwrittenText>& texts) const; // replaces the content

private:
    const IExtractedObjects& extractedObjects;
    const Kst::CPtr<const Image::IRegion> searchArea;
    const Kst::CPtr<const Image::IRegion> excludedArea;
    const int textHeight;
    const Kst::CPtr<const IClassifier> textClassifier;
    const Kst::CPtr<const IClassifier> pictureClassifier;

    bool isAnyProbable() const;
    void collectWordCandidates(Kst::CList<CHandwrittenText>& texts) const;
    void addBandTexts(Kst::CList<CHandwrittenText>& texts) const;
    void collectBandTexts(const CSRect& band, Kst::CList<CHandwrittenText>& texts) const;
    bool isStrokeInBand(const CBlackSeparator& separator, const CSRect& band) const;
    void mergeTexts(Kst::CList<CHandwrittenText>& texts, bool isSecondPass) const;

    void classifyTexts(Kst::CList<CHandwrittenText>& texts) const;
    void classifyBandTexts(Kst::CList<CHandwrittenText>& texts) const;
    CQuality classify(const IClassifier* classifier, const CHandwrittenText& text, const Image::IImage& image) const;
    Kst::CPtr<Image::IImage> createImage(const CHandwrittenText& text) const;
    void calculateProbabilities(Kst::CList<CHandwrittenText>& texts) const;

    void removeCoveredTexts(Kst::CList<CHandwrittenText>& texts) const;
    void removeExcludedTexts(Kst::CList<CHandwrittenText>& texts) const;
    bool isCovered(const CHandwrittenText& text) const;
    bool isSmallOrCrossed(const CHandwrittenText& text) const;
};

}
