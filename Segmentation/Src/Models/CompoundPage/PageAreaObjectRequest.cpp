#include "PageAreaObjectRequest.h"

#include <Errors.h>
#include <RecognizerTools.h>

namespace Folian::CompoundPageDocumentModelGenerator {

namespace {

constexpr int MaxSpeckHeight = 1; // points
constexpr CQuality MinSureTextQuality = 768;

}

CPageAreaObjectRequest CPageAreaObjectRequest::WithoutSpecks(unsigned kinds, const CSRect& rect, int resolution) {
    CPageAreaObjectRequest request(kinds, rect);
    request.SetLineFilter(ConvertPointsToPixels(MaxSpeckHeight, resolution) + 1, MinSureTextQuality);
    return request;
}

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
