#pragma once

#include "Objects/Text/TextColumnIncut.h"
#include <Array.h>

namespace Folian {

class CTextColumnDocumentModelObject;
class IExtractedObjects;

// How a text column and what cuts into it share an area.

// The area without its incuts. An incut without a shape of its own reaches to the edge that it cuts.
Kst::CPtr<Image::IRegion> CutOutIncuts(const Image::IRegion& area, const Kst::CArray<CTextColumnIncut>& incuts);

// The same for a column that was found: it ends in the middle of the white space around an incut.
Kst::CPtr<Image::IRegion> CreateColumnRegion(
    const Image::IRegion& area, const Kst::CArray<CTextColumnIncut>& incuts, const IExtractedObjects& extractedObjects);

// Tells the column in which rows it is cut: those of the incuts, and further ones.
void AddIncutIntervals(const Kst::CArray<CTextColumnIncut>& incuts, const Kst::CArray<CShortInterval>& leftIntervals,
    const Kst::CArray<CShortInterval>& rightIntervals, CTextColumnDocumentModelObject& column);

// Leaves the incuts that lie beside the text of the column and not where a table, picture or the like took their place.
void RemoveForeignIncuts(const CTextColumnDocumentModelObject& column, Kst::CArray<CTextColumnIncut>& incuts);

}
