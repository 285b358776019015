#pragma once

#include <PageDescription.h>
#include <RasterInfo.h>

#include <vector>

namespace Image {
class IImage;
}

namespace Folian {

// Finds for every component the rectangle that it lies in: the one that shares most of it, which must be at least half,
// or -1.
std::vector<int> FindComponentOwners(
    const std::vector<Kst::CPtr<CRasterComponent>>& components, const std::vector<CSRect>& rects);

// The side of the largest speck in pixels. A word is always larger.
int GetMaxSpeckSide(int resolution);

// See `IPageBuilder::FitWordBoxes`.
void FitWordBoxes(Image::IImage& blackWhite, std::vector<Scrivo::CDescribedWord>& words);

}
