#pragma once

#include <LineFragment.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <Region.h>
#include <Separators.h>

namespace Folian {

class IExtractedObjects;

// Where screenshots are looked for, and what all steps of the search measure with.
class CScreenshotsArea {
public:
    CScreenshotsArea(const Image::IRegion* area, Scrivo::IPageObjects* pageObjects, int textHeight);
    ~CScreenshotsArea();

    const Kst::CPtr<const Image::IRegion> Region;
    const CSRect Rect; // its bounds
    const Kst::CPtr<Scrivo::IPageObjects> PageObjects;
    const IExtractedObjects& ExtractedObjects;
    // In pixels, at least 1, as are the smallest height of a window and the smallest width of one.
    const int TextHeight;
    const int TallLimit;
    const int WideLimit;

    int ToPixels(int points) const;
    bool IsPlainLanguage() const;

    // An edge between two shades that is sharp enough for the border of a window.
    bool IsSharpEdge(const CGradientSeparator& separator) const;

    // The text lines of the area, without what only looks like text. Built on first use.
    const CLineFragments& GetLines() const;

private:
    mutable Kst::CPtr<CLineFragments> lines;

    Kst::CPtr<CLineFragments> buildLines() const;
};

// With sides beyond the range of a page cut to it.
CSRect ToPageRect(const Kst::CRect& rect);

}
