#pragma once

#include <Array.h>
#include <SeparatorsBox.h>

namespace Folian {

// Looks for boxes among lines of separators. Lines that meet at their ends are linked in the order left, top, right and
// bottom side, and every way round that ends at its own beginning is a box.
class CSeparatorsBoxesSearch {
public:
    using CLines = Kst::CPointerArray<CSeparatorsBoxSide>;

    // Ends that meet are no further apart than the distance.
    CSeparatorsBoxesSearch(const CLines& horzLines, const CLines& vertLines, int distance);

    // Open boxes lack one side, which gets a rectangle but no separators.
    void FindBoxes(bool areOpenBoxesAllowed, Kst::CArray<CSeparatorsBox>& boxes);

private:
    enum { LeftSide, TopSide, RightSide, BottomSide, SidesCount };

    // A line in the part of one side.
    struct CNode;
    struct CLink {
        const CNode* Target;
        long long Distance; // squared
    };
    struct CNode {
        const CSeparatorsBoxSide* Line;
        Kst::CFastArray<CLink, 5> Links; // to lines in the part of the next side, the nearest four

        void AddLink(const CNode* target, long long linkDistance);
        bool IsLinkedTo(const CNode* target) const;
    };
    struct CPath {
        const CNode* Nodes[SidesCount] = {};
    };

    const long long distance;
    Kst::CPointerArray<CNode> nodes[SidesCount];
    Kst::CPointerArray<CNode> missingNodes;
    CLines missingSides;
    Kst::CArray<CPath> paths;

    void linkSides(int side);
    void extendPaths(int side);
    void removeOpenPaths();
    void findJoinedNodes(int side, Kst::CArray<Kst::CArray<int>>& joinedNodes) const;
    void addPathsWithMissingSide(int side);
    bool areOpposite(const CSRect& a, const CSRect& b, int side) const;
    const CNode* findNodeBetween(const CNode& from, const CNode& to) const;
    const CNode* addMissingNode(int side, CNode& previous, const CNode& next);
    void makeBoxes(Kst::CArray<CSeparatorsBox>& boxes) const;
};

// Gives sides without separators those that run along them, though they do not reach the corners.
void CompleteOpenBoxes(const Kst::CArray<CSeparatorVariant>& horzSeparators,
    const Kst::CArray<CSeparatorVariant>& vertSeparators, int resolution, Kst::CArray<CSeparatorsBox>& boxes);

}
