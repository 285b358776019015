#include "Finders/Marks/HandwrittenTextBuilder.h"

#include <algorithm>
#include <RectObjects.h>

namespace Folian {

void CHandwrittenTextBuilder::SortObjects(Kst::CList<CHandwrittenText>& list) {
    SortList(list, [](const CHandwrittenText& a, const CHandwrittenText& b) { return a.GetTop() < b.GetTop(); });
}

bool CHandwrittenTextBuilder::TryMerge(CHandwrittenText& text, CHandwrittenText* other) {
    const CSRect& a = text.GetRect();
    const CSRect& b = other->GetRect();
    const int gap = getMaxHorzGap(a, b);
    if (a.Left - gap >= b.Right || b.Left >= a.Right + gap || !CanFollow(text, *other))
        return false;
    text.Merge(*other, areRegionsLinked);
    delete other;
    return true;
}

bool CHandwrittenTextBuilder::CanFollow(const CHandwrittenText& text, const CHandwrittenText& next) const {
    const int gap = getMaxVertGap();
    return text.GetTop() - gap < next.GetBottom() && next.GetTop() < text.GetBottom() + gap;
}

bool CHandwrittenTextBuilder::CanPrecede(const CHandwrittenText& text, const CHandwrittenText& previous) const {
    return CanFollow(text, previous);
}

int CHandwrittenTextBuilder::getMaxHorzGap(const CSRect& a, const CSRect& b) const {
    if (!isSecondPass)
        return textHeight;
    const int shorterLength = std::min(std::max(a.Width(), a.Height()), std::max(b.Width(), b.Height()));
    return std::min({2 * textHeight, 2 * (a.Height() + b.Height()) / 3, 4 * shorterLength + 1});
}

}
