#pragma once

#include "Models/Framework/DocumentModelContext.h"
#include "Models/Framework/IncutEntry.h"
#include <ExtractedObjects.h>
#include <LineFragment.h>
#include <PageAreas.h>
#include <PageObjectsSource.h>
#include <Region.h>

namespace Folian {

// The white column between keys and values, over the whole height of the area.
struct CKeyValueGap {
    CSRect Rect;
    CQuality Quality;
    bool IsOnlyOne = true; // there is no further one that may divide text columns
};

// How much text and vertical rules stand in the rows of a part of the page, by the rows of the page. What lies beyond the
// measured rows is not asked for. All searches look at the rows [from, to), which may be none.
class CKeyValueRows {
public:
    CKeyValueRows() = default;
    CKeyValueRows(int top, const Kst::CArray<int>& values) : top(top), values(values) {}

    int operator[](int row) const { return values[row - top]; }

    // Without such a row they answer `to` and from - 1.
    int FindFirstFilled(int from, int to) const;
    int FindFirstEmpty(int from, int to) const;
    int FindLastFilled(int from, int to) const;
    int FindLastEmpty(int from, int to) const;
    bool IsEmpty(int from, int to) const { return FindFirstFilled(from, to) >= to; }

private:
    int top = 0;
    Kst::CArray<int> values;
};

struct CKeyValueProfiles {
    CKeyValueRows Gap; // between keys and values
    CKeyValueRows GapRules; // in and close beside the gap, only rules
    CKeyValueRows Keys;
    CKeyValueRows Values;
    CKeyValueRows Width; // in all of them, but for a margin at both sides
};

// A page that is read as a form: what the steps of the search know of it. Each fills in what later ones need, in the
// order of the members.
struct CKeyValuePage {
    explicit CKeyValuePage(const CDocumentModelContext& context);

    const CDocumentModelContext& Context; // of the generator
    Scrivo::IPageObjects& PageObjects;
    const IExtractedObjects& ExtractedObjects;
    const Image::IRegion& AnalysedArea;
    const bool IsDigital;

    // The analysed area without the incuts at its sides and the white beyond its text.
    CSRect AreaRect;
    Kst::CPtr<Image::IRegion> AreaRegion;
    Kst::CArray<CIncutEntry> Incuts;
    Kst::CPtr<CLineFragments> Lines; // for table analysis
    Kst::CArray<const CInvertedZone*> InvertedZones; // wide ones, by top
    int LineHeight = -1;
    Kst::CArray<CSRect> LongRules; // horizontal ones over nearly the whole width, by top
    CKeyValueGap Gap;
    CKeyValueProfiles Rows;

    int ToPixels(int points) const;
    int ToPixels(const Kst::rational& points) const;
    CSRect GetRowsRect(int from, int to) const { return CSRect(AreaRect.Left, from, AreaRect.Right, to); }
    // Whether the gap lies in the columns of the rectangle.
    bool SpansGap(const CSRect& rect) const { return rect.Left <= Gap.Rect.Left && Gap.Rect.Right <= rect.Right; }
    bool HasLineIn(const CSRect& rect) const;
};

}
