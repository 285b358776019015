#pragma once

#include "Finders/RunningTitles/RunningTitleHypothesesFinder.h"
#include "Models/Wrappers/RunningTitles/TitlesVariant.h"

namespace Folian {

class CDocumentModelContext;

// Looks for the running titles of a page once and makes variants of it, each with the titles of some sides:
//
//     CTitlesVariantsBuilder builder(context);
//     unsigned sides = builder.GetFoundSides();
//     const Kst::CPtr<CTitlesVariant> variant = builder.CreateVariant(sides);
class CTitlesVariantsBuilder {
public:
    // The context must outlive the builder.
    explicit CTitlesVariantsBuilder(const CDocumentModelContext& context);
    ~CTitlesVariantsBuilder();

    unsigned GetFoundSides() const; // a set of TTitlesSide

    // Takes away the sides whose titles are in the way of others or of the body. Null when nothing is left of the sides or
    // of the body.
    Kst::CPtr<CTitlesVariant> CreateVariant(unsigned& sides);

private:
    const CDocumentModelContext& context;
    const IExtractedObjects& extractedObjects;
    const int resolution;
    const bool hasOnlyHorizontalCjkText;
    Kst::CPtrOwner<CRunningTitleHypothesesFinder> horzFinder;
    CVerticalRunningTitleHypothesesFinder vertFinder;
    CTitleHypotheses titles;

    Kst::CPtr<CLineFragments> extractLines() const;
    void findTitles();

    void resolveSidesConflicts(unsigned& sides) const;
    CQuality calculateCutQuality(const Image::IRegion& body) const;
    CQuality calculateSideStripQuality(unsigned sides, bool isLeft) const;
    CQuality calculateStripObjectsQuality(const CSRect& strip, const CSRect& title, int textWidth, bool isLeft) const;
    CQuality calculateNumberingColumnQuality(const CSRect& title, int textWidth) const;
    int measureVerticalText(const CSRect& rect) const;
    void trimMargins(Image::IRegion& body) const;
    Kst::CArray<int> countObjectsInColumns(const CSRect& strip) const;
};

}
