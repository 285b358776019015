#pragma once

#include "DivisionGraph.h"
#include "DivisionGraphTools.h"
#include "DivisionMeasures.h"

namespace Folian {

// Finds the white path across a column, from the bound on its left to the bound on its right, that parts the column's
// text from an object as wide as the column. It follows the text's last line before the object.
//
//     CFullIncutsPathFinder finder(graph, measures, true, false, columnInterval);
//     finder.SetLeftBound(leftPath, false);
//     finder.SetRightBound(rightPath, false);
//     if (finder.FindPath(path))
class CFullIncutsPathFinder {
public:
    // With the text above, the object lies below the path. An object that `reachesBorder` of the graph has no text
    // behind it, and the path may end there. `incut` is the x of the column.
    CFullIncutsPathFinder(const CDivisionGraph& graph, const CDivisionMeasures& measures, bool isTextAbove,
        bool reachesBorder, const CShortInterval& incut);

    // At least one bound is needed. They run down; the one that `reachesBorder` runs past the object.
    void SetLeftBound(const CDivisionPath& path, bool reachesBorder) { left = {path, reachesBorder}; }
    void SetRightBound(const CDivisionPath& path, bool reachesBorder) { right = {path, reachesBorder}; }

    // Finds the path, which runs from left to right. False: there is none, and the path stays empty, as it must be
    // before.
    bool FindPath(CDivisionPath& path) const;

private:
    using CWords = Kst::CArray<const CDivisionWord*>;

    struct CBound {
        CDivisionPath Path;
        bool ReachesBorder = false;
    };
    struct CVerdict {
        bool IsAccepted = false;
        bool IsSure = false;
        int Score = -1;
    };
    struct CLineMeasures {
        int Height = -1;
        CShortInterval Rows;
    };

    const CDivisionGraph& graph;
    const CDivisionMeasures measures;
    const bool isTextAbove;
    const bool reachesBorder;
    const CShortInterval incut;
    CBound left;
    CBound right;

    // Rows are counted from the object towards the text, so that both directions follow the same rules.
    int getDepth(const CDivisionGraphNode& node) const;
    int getDepth(int y) const { return isTextAbove ? -y : y; }
    int getBegin(const CDivisionWord& word) const;
    int getEnd(const CDivisionWord& word) const;

    void collectEndNodes(const CBound& bound, bool isLeft, CDivisionNodes& nodes) const;
    template <class TGetKey> void collectOutermostNodes(const TGetKey& getKey, CDivisionNodes& nodes) const;
    CSRect calculateSearchRect(const CDivisionNodes& starts, const CDivisionNodes& ends) const;
    int calculateStartLimit() const;
    void copySearchGraph(const CSRect& rect, CDivisionGraphCopier& copier) const;

    CVerdict checkPath(const CDivisionPath& path) const;
    bool splitPathWords(const CDivisionPath& path, CWords& textWords, CWords& farWords) const;
    bool isTextLine(const CWords& words) const;
    void keepNearestLine(CWords& words, bool isFirst) const;
    const CDivisionWord* findNearestLineWord(const CWords& words, bool isFirst) const;
    CLineMeasures measureLine(const CWords& words) const;
    void keepComparableWords(const CLineMeasures& textLine, CWords& farWords) const;
    CVerdict compareLines(const CLineMeasures& textLine, const CLineMeasures& farLine) const;
};

}
