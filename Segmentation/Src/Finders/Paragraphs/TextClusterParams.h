#pragma once

#include "Objects/Text/LineMeasures.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include <Array.h>

namespace Folian {

// Typical measures of a run of lines. Of heights and distances the lower third counts, not the median.
struct CLinesStatistics {
    int KernelHeight = -1;
    int InterlineDistance = -1; // -1 for a single line
    int Left = -1; // of all lines together
    int Right = -1;
};

CLinesStatistics CalculateLinesStatistics(const CLineObjects& lines, int from, int to);

// One way to see the layout of a run of lines: how they are aligned, where, and how far first lines are set off.
struct CTextClusterParams {
    int KernelHeight = -1;
    int InterlineDistance = -1;
    TParagraphAlignment Alignment = PA_None;
    int Left = -1;
    int Right = -1;
    int Centre = -1;
    Kst::CArray<int> Indents; // from the left edge; negative for lines that hang out

    bool IsValid() const;
    bool HasLeftEdge() const { return Alignment == PA_Left || Alignment == PA_Justified; }
    bool HasRightEdge() const { return Alignment == PA_Right || Alignment == PA_Justified; }
    void SetEdges(int left, int right) { SetEdges(left, right, (left + right) / 2); }
    void SetEdges(int left, int right, int centre) {
        Left = left;
        Right = right;
        Centre = centre;
    }
    // Drops the indents that are smaller than the text is high or too large for the width.
    void FilterIndents();
    // Whether the layouts are the same, with the indents in any order.
    bool IsEqual(const CTextClusterParams& other) const;
};

// A place where edges of lines agree, and how many lines do.
struct CEdgeCandidate {
    int Position = 0;
    int Support = 0;
};
using CEdgeCandidates = Kst::CArray<CEdgeCandidate>;

// How far edges of aligned lines may differ. Many or large lines allow for more, within limits given in points.
int CalculateEdgeTolerance(int linesCount, int kernelHeight, int resolution, int points = 5);

int GetLineCentre(const CLineDocumentModelObject& line);

// These look at the lines [from, to). The candidates come best first; none are found when the edges do not agree.
CEdgeCandidates FindLeftEdges(const CLineObjects& lines, int from, int to, int kernelHeight, int resolution);
CEdgeCandidates FindRightEdges(const CLineObjects& lines, int from, int to, int kernelHeight, int resolution);
CEdgeCandidates FindCentreLines(const CLineObjects& lines, int from, int to, int kernelHeight, int resolution);
Kst::CArray<int> FindIndents(
    const CLineObjects& lines, int from, int to, int kernelHeight, int resolution, int leftEdge);

// All layouts that the lines may have, the likeliest kind first; at least one.
Kst::CArray<CTextClusterParams> CollectClusterParams(
    const CLineObjects& lines, int from, int to, const CLinesStatistics& statistics, int resolution);

// Is the left edge of a line the common one, or that of a first line?
bool DoesLeftFitIndents(int lineLeft, int leftEdge, const Kst::CArray<int>& indents, int tolerance);

// Completes the layout of a few lines by that of the whole text, if they follow it.
void InheritParams(const CTextClusterParams& textParams, const CLineObjects& lines, int from, int to, int resolution,
    CTextClusterParams& params);

}
