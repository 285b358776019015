#include "PageAreaObjectRequest.h"

#include <Errors.h>

namespace Folian::CompoundPageDocumentModelGenerator {

void CPageAreaObjectRequest::SetLineFilter(int newMinLineHeight, CQuality newMinTextQuality) {
    Kst::Check(newMinLineHeight >= 1 && newMinTextQuality.IsDefined());
    minLineHeight = newMinLineHeight;
    minTextQuality = newMinTextQuality;
}

bool CPageAreaObjectRequest::Accepts(const CPageAreaObject& object) const {
    if ((kinds & 1u << object.GetType()) == 0 || !object.GetRect().Intersects(rect))
        return false;
    if (minLineHeight == -1 || object.GetType() != PAOT_LineFragment)
        return true;
    // The whole line counts, not what the area has of it.
    const CLineFragment& line = *static_cast<const CPageAreaLine&>(object).GetObject();
    return line.GetRect().Height() >= minLineHeight || line.GetTextQuality() >= minTextQuality;
}

}
