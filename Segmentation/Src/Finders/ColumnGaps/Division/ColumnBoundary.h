#pragma once

#include "DivisionGraph.h"

#include <Object.h>

namespace Folian {

// One side of a column, from top to bottom: pieces of the gap between the columns, ways around incuts, and jumps where
// an object interrupts the column.
class CColumnBoundary {
public:
    enum TKind { K_Segment, K_IncutPath, K_Jump };

    struct CPart {
        TKind Kind;
        CDivisionPath Path; // empty for a jump
        // Null stands for the top or the bottom of the area; only a jump begins or ends there.
        CDivisionGraphNode* Begin;
        CDivisionGraphNode* End;
    };

    // Each part begins where the last one ended. Between two segments there is something else.
    void AddSegment(const CDivisionPath& path) { addPath(K_Segment, path); }
    void AddIncutPath(const CDivisionPath& path) { addPath(K_IncutPath, path); }
    void AddJump(CDivisionGraphNode* begin, CDivisionGraphNode* end) {
        Kst::Check(begin != nullptr || end != nullptr);
        add({K_Jump, {}, begin, end});
    }

    int GetPartsCount() const { return parts.Size(); }
    const CPart& GetPart(int index) const { return parts[index]; }
    bool IsFirst(int index) const { return index == 0; }
    bool IsLast(int index) const { return index == parts.Size() - 1; }

    // Shortens a segment so that it ends, or begins, at one of its nodes; the jump behind or before it follows. False:
    // nothing would be left.
    bool EndSegmentAt(int index, CDivisionGraphNode* node);
    bool BeginSegmentAt(int index, CDivisionGraphNode* node);

private:
    Kst::CArray<CPart> parts;

    void addPath(TKind kind, const CDivisionPath& path) {
        add({kind, path, path.First()->GetFirstNode(), path.Last()->GetSecondNode()});
    }
    void add(CPart part) {
        Kst::Check(parts.IsEmpty() ||
            ((parts.Last().Kind == K_Segment) != (part.Kind == K_Segment) && parts.Last().End == part.Begin));
        parts.Add(std::move(part));
    }
};

using CIntercolumnPathes = Kst::CArray<CDivisionPath>; // the pieces of one gap between columns, from top to bottom

// A column that is looked for.
struct CDivisionColumn {
    CShortInterval Interval;
    // On its sides; null at the border of the area.
    const CIntercolumnPathes* LeftPathes = nullptr;
    const CIntercolumnPathes* RightPathes = nullptr;
    Kst::CPtrOwner<CColumnBoundary> LeftBoundary;
    Kst::CPtrOwner<CColumnBoundary> RightBoundary;
    // The column's ends above and below objects that interrupt it.
    Kst::CArray<CDivisionPath> UpperPathes;
    Kst::CArray<CDivisionPath> LowerPathes;
};

}
