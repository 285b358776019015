#pragma once

#include <Array.h>
#include <Map.h>
#include <Rect.h>
#include <VoronoiDiagram.h>

namespace Folian {

// The lines that run half-way between objects, each object given by some points of it:
//
//     CAreaVoronoiGraph graph;
//     graph.AddObject(outlineOfFirst);
//     graph.AddObject(outlineOfSecond);
//     graph.Build();
//     for (const CAreaVoronoiGraph::CLine& line : graph.GetLines())
class CAreaVoronoiGraph {
public:
    struct CLine {
        int Ends[2]; // indices of points
        int Objects[2]; // on both sides, numbered in the order in which they were added
    };

    // A point that several objects have belongs to the first one.
    void AddObject(const Kst::CArray<CSPoint>& points);
    // Makes the points and lines. It is called once, when all objects are there.
    void Build();

    const Kst::CArray<CSPoint>& GetPoints() const { return points; }
    // The lines between points, at most one between two of them.
    const Kst::CArray<CLine>& GetLines() const { return lines; }

    // The lines of a point, in the order of all lines; each turned so that it begins there.
    template <class TAction> void ForEachLineFrom(int point, const TAction& action) const {
        for (int side = firstSides[point]; side != -1; side = nextSides[side])
            action(side / 2, lines[side / 2].Ends[1 - side % 2]);
    }

private:
    int objectsCount = 0;
    CVoronoiDiagram diagram; // the points of an object are a group
    Kst::CArray<CSPoint> points;
    Kst::CArray<CLine> lines;
    // Line i has the sides 2 * i and 2 * i + 1, one for each end; those of a point make a chain that -1 closes.
    Kst::CArray<int> firstSides;
    Kst::CArray<int> lastSides;
    Kst::CArray<int> nextSides;

    int getPoint(const CSPoint& point, Kst::CMap<CSPoint, int>& indices);
    bool isLine(int from, int to) const;
    void addLine(const CLine& line);
    void appendSide(int point);
};

}
