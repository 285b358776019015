#pragma once

#include <Array.h>
#include <ExtractedObjects.h>
#include <LineFragment.h>
#include <PageInfo.h>
#include <Region.h>

namespace Folian {

// Where titles at the sides of the page are looked for.
struct CVertTitlesSearchData {
    Kst::CPtr<const Image::IRegion> Area;
    CSRect AreaRect;
    Kst::CPtr<IExtractedObjects> ExtractedObjects;
    Kst::CPtr<Scrivo::IPageInfo> PageInfo;
    // Two rules of one length, one above the other, frame something wide: no title stands in its columns.
    Kst::CArray<CShortInterval> RuledBands;

    bool IsInRuledBand(const CSRect& rect) const;
};

// Appends the words of a rectangle that are pieces of vertical text. Letters of such a text may have been taken for
// horizontal words; they stand one above the other. The lines of the area help to tell; without any they are null.
void CollectVerticalTextPieces(const CVertTitlesSearchData& data, const CLineFragments* lines, const CSRect& rect,
    Kst::CArray<CWordFragment*>& pieces);

}
