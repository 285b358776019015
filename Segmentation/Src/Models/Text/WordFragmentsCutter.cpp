#include "Models/Text/WordFragmentsCutter.h"

#include "Models/Text/TextExtractionTools.h"
#include <RectTools.h>
#include <Region.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr int SeparatorMargin = 1; // pixels

// Whether the separator is a dark box around the text and no rule through it: more than three quarters of the word lie
// in it.
bool isGround(const CBlackSeparator& separator, const CWordFragment& fragment) {
    const bool hasFreeShape = fragment.HasFreeShape();
    const long long total = hasFreeShape ? fragment.GetOwnRegion()->GetArea() : fragment.GetRect().Area();
    const long long covered = hasFreeShape ? fragment.GetOwnRegion()->GetPixelCountInRect(separator.GetRect())
                                           : IntersectRects(separator.GetRect(), fragment.GetRect()).Area();
    return 4 * covered > 3 * total;
}

// The sides of a box as separators of one pixel.
void addFrame(const CSRect& box, Kst::CArray<Kst::CPtr<CBlackSeparator>>& separators) {
    separators.Add(new CBlackSeparator({box.Left, box.Top, box.Right, box.Top + 1}, false));
    if (box.Height() <= 1)
        return;
    separators.Add(new CBlackSeparator({box.Left, box.Bottom - 1, box.Right, box.Bottom}, false));
    separators.Add(new CBlackSeparator({box.Left, box.Top, box.Left + 1, box.Bottom}, true));
    if (box.Width() > 1)
        separators.Add(new CBlackSeparator({box.Right - 1, box.Top, box.Right, box.Bottom}, true));
}

}

void CutFragmentAtBlackSeparators(const CWordFragment& fragment, Kst::CArray<Kst::CPtr<CBlackSeparator>>& separators,
    Kst::CArray<Kst::CPtr<CWordFragment>>& parts) {
    Kst::Check(!fragment.GetRect().IsEmpty());
    Kst::CArray<Kst::CPtr<CBlackSeparator>> frames;
    for (int i = 0; i < separators.Size(); i++) {
        const CBlackSeparator& separator = *separators[i];
        if (!separator.GetRect().Intersects(fragment.GetRect()))
            continue;
        if (isGround(separator, fragment)) {
            addFrame(separator.GetRect(), frames);
            separators.DeleteAt(i--);
        } else {
            CutPartsAtSeparator(separator, fragment, parts);
        }
    }
    for (const Kst::CPtr<CBlackSeparator>& side : frames)
        CutPartsAtSeparator(*side, fragment, parts);
    separators.Append(frames);
}

void CutPartsAtSeparator(
    const CPageSeparator& separator, const CWordFragment& fragment, Kst::CArray<Kst::CPtr<CWordFragment>>& parts) {
    CutPartsAtRect(fragment, separator.GetRect(), separator.IsVertical(), SeparatorMargin, parts);
}

}
