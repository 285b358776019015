#pragma once

#include "Finders/PageCuts/RxycBlock.h"
#include <Region.h>

namespace Folian {

class IExtractedObjects;
class CRxycCoverage;

// A part of a page whose text runs in one direction.
struct CCjkDirectionArea {
    CSRect Rect;
    Kst::CPtr<Image::IRegion> Region;
    TTextDirectionEvidence Evidence;

    bool IsVertical() const { return Evidence == TDE_Vertical || Evidence == TDE_MostlyVertical; }
};
using CCjkDirectionAreas = Kst::CArray<CCjkDirectionArea>;

// The areas that the blocks of a page make, joined as below, the last one first.
CCjkDirectionAreas CollectCjkDirectionAreas(const CRxycCoverage& coverage);

// Joins the areas of one direction as far as no text of the other lies between them.
void MergeCjkDirectionAreas(CCjkDirectionAreas& areas);

// Gives each area the rules along its edges that lie mostly on it and on no other area. What lies outside the analysed
// area is cut off; nothing may be left.
void AttachSeparatorsToCjkAreas(
    const IExtractedObjects& extractedObjects, const Image::IRegion& analysedArea, CCjkDirectionAreas& areas);

}
