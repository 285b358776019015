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

// What is known of the page: whatever lies inside is no rule.
struct CKnownAreas {
    Kst::CArray<CSRect> Words;
    Kst::CArray<CSRect> Pictures;
};

// Finds printed rules: long, thin and nearly straight. Horizontal ones come by top, then left, vertical ones by left,
// then top.
std::vector<CFoundRule> FindHorzRules(const Image::IImage& image, const CKnownAreas& known);
// Vertical rules may be shorter between the cells of a single row and at the sides of a box. A low box beside which
// words stand, such as the one around a key that is to be pressed, has no sides: it is part of the text.
std::vector<CFoundRule> FindVertRules(
    const Image::IImage& transposedImage, const CKnownAreas& known, const std::vector<CFoundRule>& horzRules);

}
