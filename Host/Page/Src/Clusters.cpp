#include "Clusters.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <tuple>

namespace Folian {

namespace {

struct CPart {
    Kst::CRect Rect;
    int Cluster;
};

int findRoot(std::vector<int>& parents, int index) {
    while (parents[index] != index) {
        parents[index] = parents[parents[index]];
        index = parents[index];
    }
    return index;
}

// Unites parts that overlap. What a part reaches only by growing is left to the next pass.
bool uniteParts(std::vector<CPart>& parts, std::vector<int>& parents) {
    std::sort(parts.begin(), parts.end(), [](const CPart& a, const CPart& b) {
        return std::tie(a.Rect.Top, a.Cluster) < std::tie(b.Rect.Top, b.Cluster);
    });
    const std::size_t oldCount = parts.size();
    std::vector<CPart> closed;
    std::map<int, CPart> open; // by the left edge; none stands above another one
    for (CPart& part : parts) {
        auto next = open.lower_bound(part.Rect.Left);
        if (next != open.begin() && std::prev(next)->second.Rect.Right > part.Rect.Left)
            next--;
        while (next != open.end() && next->first < part.Rect.Right) {
            const CPart& other = next->second;
            if (other.Rect.Bottom <= part.Rect.Top) {
                closed.push_back(other);
            } else {
                part.Rect.UnionRect(other.Rect);
                parents[findRoot(parents, other.Cluster)] = findRoot(parents, part.Cluster);
            }
            next = open.erase(next);
        }
        open.emplace(part.Rect.Left, part);
    }
    for (const auto& [left, part] : open)
        closed.push_back(part);
    parts = std::move(closed);
    return parts.size() < oldCount;
}

}

std::vector<CCluster> FindClusters(const std::vector<CRasterComponent*>& components, int distance) {
    std::vector<CPart> parts;
    std::vector<int> parents;
    for (int i = 0; i < static_cast<int>(components.size()); i++) {
        Kst::CRect rect = components[i]->GetRect();
        rect.InflateRect(distance, distance);
        parts.push_back({rect, i});
        parents.push_back(i);
    }
    while (uniteParts(parts, parents)) {}

    std::vector<CCluster> clusters;
    std::vector<int> clusterIndices(components.size(), -1);
    for (int i = 0; i < static_cast<int>(components.size()); i++) {
        int& index = clusterIndices[findRoot(parents, i)];
        if (index < 0) {
            index = static_cast<int>(clusters.size());
            clusters.emplace_back();
        }
        clusters[index].Rect.UnionRect(components[i]->GetRect());
        clusters[index].Components.push_back(components[i]);
    }
    return clusters;
}

}
