#include "ReadingOrder.h"
#include "RectTools.h"

#include <algorithm>
#include <numeric>
#include <vector>

namespace Folian {

namespace {

// The rectangles by their tops, and of each pair which one is read first. All that begins between the tops of a pair and
// overlaps the upper one makes one band with it, so the pair is parted when the band reaches the lower one.
class COrderedRects {
public:
    explicit COrderedRects(const Kst::CArray<CSRect>& rects)
        : rects(rects), indices(rects.Size()), isFirst(rects.Size()), isAdded(rects.Size()) {
        std::iota(indices.begin(), indices.end(), 0);
        std::stable_sort(indices.begin(), indices.end(), [&](int a, int b) { return rects[a].Top < rects[b].Top; });
        for (std::vector<bool>& row : isFirst)
            row.resize(indices.size());
        for (std::size_t i = 0; i < indices.size(); i++)
            compareWithLower(i);
    }

    Kst::CArray<int> Sort() {
        Kst::CArray<int> order;
        for (std::size_t i = 0; i < indices.size(); i++)
            add(i, order);
        return order;
    }

private:
    const Kst::CArray<CSRect>& rects;
    std::vector<int> indices;
    std::vector<std::vector<bool>> isFirst;
    std::vector<bool> isAdded;

    const CSRect& getRect(std::size_t i) const { return rects[indices[i]]; }

    void compareWithLower(std::size_t i) {
        const CSRect& upper = getRect(i);
        CSRect band = upper;
        std::size_t next = i + 1; // that may belong to the band
        for (std::size_t j = i + 1; j < indices.size(); j++) {
            const CSRect& lower = getRect(j);
            for (; getRect(next).Top < lower.Top; next++) {
                if (getRect(next).Top > upper.Top && OverlapHorizontally(getRect(next), upper)) {
                    band.Left = std::min(band.Left, getRect(next).Left);
                    band.Right = std::max(band.Right, getRect(next).Right);
                }
            }
            if (OverlapHorizontally(upper, lower))
                isFirst[i][j] = upper.Top < lower.Top;
            else if (!OverlapHorizontally(band, lower))
                (upper.Left < lower.Left ? isFirst[i][j] : isFirst[j][i]) = true;
        }
    }

    void add(std::size_t index, Kst::CArray<int>& order) {
        if (isAdded[index])
            return;
        isAdded[index] = true;
        for (std::size_t i = 0; i < indices.size(); i++) {
            if (isFirst[i][index])
                add(i, order);
        }
        order.Add(indices[index]);
    }
};

}

Kst::CArray<int> FindReadingOrder(const Kst::CArray<CSRect>& rects) {
    return COrderedRects(rects).Sort();
}

}
