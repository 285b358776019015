#pragma once

#include "Finders/Shadows/ShadowCommonStructures.h"
#include <PageInfo.h>
#include <Rational.h>

namespace Folian {

class IExtractedObjects;

// Finds the body of the page's own text, which no shadow, facing page or noise may take away:
//
//     CShadowTextKernelExtractor extractor(area, page->GetSkewAngle(), false, *extractedObjects, *pageInfo);
//     kernel = extractor.Extract(horizontalLines, verticalLines);
class CShadowTextKernelExtractor {
public:
    // `isTextQualityEnough`: thick lines are judged by their text alone, not by the places of their words.
    CShadowTextKernelExtractor(const Image::IRegion& area, const Kst::rational& skewAngle, bool isTextQualityEnough,
        IExtractedObjects& extractedObjects, Scrivo::IPageInfo& pageInfo);

    // Words of any shape count in a strip of text that was cut off.
    void SetFacingPageMode(bool value) { isFacingPage = value; }

    // Builds the lines anew and hands out those that were used. A page without text has an empty kernel.
    Kst::CPtrOwner<CShadowTextKernel> Extract(
        Kst::CPtr<CLineFragments>& horizontalLines, Kst::CPtr<CLineFragments>& verticalLines) const;
    Kst::CPtrOwner<CShadowTextKernel> ExtractWithLines(
        int textHeight, const CLineFragments& horizontalLines, const CLineFragments& verticalLines) const;

private:
    using CLines = Kst::CArray<CLineFragment*>;

    const Image::IRegion& area;
    const CSRect areaRect;
    const Kst::rational skewAngle;
    const bool isTextQualityEnough;
    IExtractedObjects& extractedObjects;
    Scrivo::IPageInfo& pageInfo;
    const TLanguageKind languageKind;
    const int resolution;
    bool isFacingPage = false;
    Kst::CArray<CWordFragment*> words;
    Kst::CArray<CBlackSeparator*> blackSeparators;
    Kst::CArray<CDottedSeparator*> dottedSeparators;
    Kst::CArray<CWhiteSeparator*> whiteSeparators;

    Kst::CPtr<CLineFragments> buildLines() const;
    CSRect getInnerPageRect() const;
    void selectKernelLines(int textHeight, CLines& lines) const;
    bool isReadable(const CLineFragment& line) const;
    bool isOnPage(const CLineFragment& line, const CSRect& innerPageRect) const;
    bool isLongEnough(const CLineFragment& line, int textHeight) const;
    bool isThickAndPoor(const CLineFragment& line, int textHeight) const;
    void collectFrameWords(Kst::CArray<const CWordFragment*>& frameWords) const;
    bool isReliable(const CLineFragment& line) const;
    bool isJoinedToSeparator(const CLineFragment& line) const;
    void collectObjects(const CSRect& rect, int textHeight, const CLineFragments& horizontalLines,
        const CLineFragments& verticalLines, Kst::CArray<const CRectangularArea*>& objects) const;
    bool isBodyText(const CWordFragment& word, int textHeight) const;
};

}
