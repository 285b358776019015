#pragma once

#include "Clusters.h"
#include <RleImages.h>

#include <vector>

namespace Folian {

struct CFoundMarks {
    std::vector<CSRect> Seals;
    std::vector<CSRect> Signatures;
};

// Finds round seals, by their rings with letters along them, and signatures, which are large scribbles of a thin pen. A
// signature may run over a seal. The clusters are what belongs to no text and no separator, the components are all.
CFoundMarks FindMarks(const CExtendedRleImage& image, const Image::IImage& blackWhite,
    const std::vector<Kst::CPtr<CRasterComponent>>& components, const std::vector<CCluster>& clusters, int textHeight,
    int resolution);

}
