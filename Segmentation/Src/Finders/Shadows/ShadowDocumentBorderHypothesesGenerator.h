#pragma once

#include "Finders/Shadows/ShadowContextObjects.h"

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

// Looks for the edges of the paper on a scan: long straight lines of changing brightness beside the text.
//
//     CShadowDocumentBorderHypothesesGenerator generator(*pageObjects, textHeight, kernel.Rect);
//     generator.FindVerticalBorders(left, right);
class CShadowDocumentBorderHypothesesGenerator {
public:
    using CBorder = Kst::CPtrOwner<CShadowDocumentBorderHypothesis>;

    CShadowDocumentBorderHypothesesGenerator(
        const Scrivo::IPageObjects& pageObjects, int textHeight, const CSRect& textKernelRect);

    // The likeliest border at each side, or null.
    void FindVerticalBorders(CBorder& left, CBorder& right) const;
    void FindHorizontalBorders(CBorder& top, CBorder& bottom) const;

    // How surely a line is the edge of the paper and not that of a picture or table, or a line through text. Reads the
    // picture-like objects, separators and horizontal lines of the context. Left and top borders are near.
    CQuality CalculateBorderQuality(
        const CShadowContextObjects& contextObjects, const CShadowDocumentBorderHypothesis& border, bool isNear) const;

private:
    struct CBorderLine {
        int Start;
        int End;
    };
    using CBorderLines = Kst::CArray<CBorderLine>;

    const Scrivo::IPageObjects& pageObjects;
    const IExtractedObjects& extractedObjects;
    const CSRect pageRect;
    const int textHeight;
    const CSRect textKernelRect;

    void findBorders(bool isVertical, CBorder& near, CBorder& far) const;
    Kst::CArray<int> measureInkBesideText(bool isVertical) const;
    bool mayHaveBorders(bool isVertical) const;
    // Null when there is nothing to go by.
    Kst::CPtr<Image::IImage> createLinesImage(bool isVertical) const;
    CSRect getInnerTextBand(bool isVertical) const;
    Kst::CPtr<Image::IRegion> createTextRegion(bool isVertical) const;
    int getMinLineInk() const; // pixels of the image
    void findLines(const Image::IImage& image, bool isVertical, CBorderLines& lines) const;
    bool isBetter(const CBorderLine& line, const CBorderLine& other, bool isVertical) const;
    bool isCrossingText(const CBorderLine& line, bool isVertical) const;
    bool isAtPageEdge(const CBorderLine& line, bool isVertical) const;
    CBorder createBorder(const CBorderLine& line, const Image::IImage& image, bool isVertical) const;

    int calculateObjectEdgesLength(
        const CShadowContextObjects& contextObjects, const CShadowDocumentBorderHypothesis& border, bool isNear) const;
    CQuality calculateSeparatorsQuality(const CShadowDocumentBorderHypothesis& border, bool isNear) const;
};

}
