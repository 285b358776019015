#pragma once

#include <Array.h>
#include <Object.h>
#include <Quality.h>
#include <Rect.h>

#include <vector>

namespace Image {
class IImage;
class IRegion;
}

namespace Folian {

// A rule found on an image. The region has its pixels, and maybe small gaps between them.
struct CFoundRule {
    CSRect Rect;
    Kst::CPtr<Image::IRegion> Region;
    CQuality Quality;
};

// Whether there may be vertical rules at all: most pages have none, and need not be transposed to know it.
bool MayHaveVertRules(const Image::IImage& image, const std::vector<CFoundRule>& horzRules);

// Finds printed rules: long, thin and nearly straight. What lies inside an excluded rectangle, such as a word, is none.
// Horizontal rules come by top, then left, vertical ones by left, then top.
void FindHorzRules(const Image::IImage& image, const Kst::CArray<CSRect>& excluded, std::vector<CFoundRule>& rules);
// Vertical rules that lead from one horizontal rule to the next, as between the cells of a single row, may be shorter.
void FindVertRules(const Image::IImage& transposedImage, const Kst::CArray<CSRect>& excluded,
    const std::vector<CFoundRule>& horzRules, std::vector<CFoundRule>& rules);

}
