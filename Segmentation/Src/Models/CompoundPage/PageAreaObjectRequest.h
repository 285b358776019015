#pragma once

#include "PageAreaObject.h"

namespace Folian::CompoundPageDocumentModelGenerator {

// Which objects of a page area are wanted: those of some kinds that overlap a rectangle. Touching is not enough.
class CPageAreaObjectRequest {
public:
    // Bit k of the mask stands for the kind k of `TPageAreaObjectType`.
    CPageAreaObjectRequest(unsigned kinds, const CSRect& rect) : rect(rect), kinds(kinds) {}

    // All but the specks that were taken for lines. The resolution is in dots per inch.
    static CPageAreaObjectRequest WithoutSpecks(unsigned kinds, const CSRect& rect, int resolution);

    // Leaves out the lines that are both lower and worse as text.
    void SetLineFilter(int newMinLineHeight, CQuality newMinTextQuality);

    const CSRect& GetRect() const { return rect; }
    unsigned GetKinds() const { return kinds; }
    bool Accepts(const CPageAreaObject& object) const;

private:
    CSRect rect;
    unsigned kinds;
    int minLineHeight = -1; // pixels; -1 without a filter
    CQuality minTextQuality;
};

}
