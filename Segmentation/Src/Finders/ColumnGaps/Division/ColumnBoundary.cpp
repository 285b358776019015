/*
 * Shortens a segment of a boundary at a given node and moves the end of the neighbouring jump to
 * the same node, so that the parts still join. A neighbour that is not a jump fails the check.
 */
#include "ColumnBoundary.h"

namespace Folian {

bool CColumnBoundary::EndSegmentAt(int index, CDivisionGraphNode* node) {
    CPart& segment = parts[index];
    Kst::Check(segment.Kind == K_Segment);
    for (int i = 0; i < segment.Path.Size(); i++) {
        if (segment.Path[i]->GetSecondNode() != node)
            continue;
        segment.Path.SetSize(i + 1);
        segment.End = node;
        if (!IsLast(index)) {
            Kst::Check(parts[index + 1].Kind == K_Jump);
            parts[index + 1].Begin = node;
        }
        return true;
    }
    // A node that is not on the path leaves the segment whole and still counts as success.
    return segment.Begin != node;
}

bool CColumnBoundary::BeginSegmentAt(int index, CDivisionGraphNode* node) {
    CPart& segment = parts[index];
    Kst::Check(segment.Kind == K_Segment);
    for (int i = segment.Path.Size() - 1; i >= 0; i--) {
        if (segment.Path[i]->GetFirstNode() != node)
            continue;
        segment.Path.DeleteAt(0, i);
        segment.Begin = node;
        if (!IsFirst(index)) {
            Kst::Check(parts[index - 1].Kind == K_Jump);
            parts[index - 1].End = node;
        }
        return true;
    }
    return segment.End != node;
}

}
