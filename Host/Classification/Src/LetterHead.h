#pragma once

#include <Quality.h>
#include <Rect.h>

namespace Image {
class IImage;
}

namespace Folian {

// How much the top of a page looks like the head of a letter: little ink, and two groups of short lines side by side, who
// gets it and what it refers to, with much white between them and around them.
CQuality EstimateLetterHead(const Image::IImage& image);

// The part of a page that is looked at, at 300 dots per inch. It is narrower than the usual pages, which need no margins
// then.
constexpr Kst::CSize LetterHeadSize{2360, 1000};

}
