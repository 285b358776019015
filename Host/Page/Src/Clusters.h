#pragma once

#include <RasterInfo.h>

#include <vector>

namespace Folian {

// Components that stand close to each other.
struct CCluster {
    CSRect Rect;
    std::vector<CRasterComponent*> Components; // in their order
};

// Joins components, and then clusters, whose rectangles overlap when widened by the distance.
std::vector<CCluster> FindClusters(const std::vector<CRasterComponent*>& components, int distance);

}
