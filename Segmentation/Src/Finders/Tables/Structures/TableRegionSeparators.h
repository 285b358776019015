#pragma once

#include <LineFragment.h>
#include <PageObjectsSource.h>
#include <SeparatorVariant.h>

namespace Folian {

class CWhiteSeparators;

// The separators of a table region that may part its cells, without those of pictures, shades and underlined text. White
// ones come last. The line height is -1 when unknown.
void CollectTableRegionSeparators(const CSRect& rect, Scrivo::IPageObjects& pageObjects, const CLineFragments& lines,
    int lineHeight, const CWhiteSeparators& whiteSeparators, Kst::CArray<CSeparatorVariant>& separators);

// The white separators between the lines of the region.
Kst::CPtr<CWhiteSeparators> FindTableRegionWhiteSeparators(
    const CSRect& rect, Scrivo::IPageObjects& pageObjects, const CLineFragments& lines);

}
