#pragma once

#include "DivisionGraph.h"
#include "DivisionMeasures.h"
#include "DivisionWordsCollector.h"
#include "WordAdjacencyGraph.h"
#include <MemoryManagers.h>

namespace Folian {

// An area with its words, the white lines between them and what it costs to part them: all that a search for columns
// needs, whatever their number.
class CDividedArea {
public:
    // See CMultyColumnStructureFinder.
    CDividedArea(Scrivo::IPageObjects* pageObjects, const Kst::CPtr<Image::IRegion>& area,
        const Kst::CArray<int>& expectedGaps, const CShortInterval& columnsBand);
    ~CDividedArea();

    // Makes the graph; called once, and before all others. False: the area has no columns.
    bool Prepare(const Kst::CArray<Kst::CPtr<Image::IRegion>>& objectRegions);

    const IExtractedObjects& GetExtractedObjects() const;
    const Image::IRegion& GetRegion() const { return *area; }
    const CSRect& GetRect() const { return rect; }
    const CShortInterval& GetColumnsBand() const { return columnsBand; }
    bool IsDigitalPage() const { return isDigitalPage; }

    const CDivisionWords& GetWords() const { return words; }
    const CDivisionMeasures& GetMeasures() const { return measures; }
    int GetTextHeight() const { return measures.TextHeight; }
    const CDivisionGraph& GetGraph() const { return *graph; }
    // The smallest and the largest y of all nodes.
    int GetGraphTop() const { return graphTop; }
    int GetGraphBottom() const { return graphBottom; }
    const CWordAdjacencyGraph& GetAdjacencyGraph() const { return adjacencyGraph; }

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<Image::IRegion> area;
    const CSRect rect;
    const Kst::CArray<int> expectedGaps;
    const CShortInterval columnsBand;
    const bool isDigitalPage;

    CDivisionWords words;
    CDivisionMeasures measures;
    Kst::CStackManager arena; // of the graph
    Kst::CPtrOwner<CDivisionGraph> graph;
    int graphTop = 0;
    int graphBottom = 0;
    CWordAdjacencyGraph adjacencyGraph;

    bool hasWordAcrossColumns() const;
    int measureLineGap() const;
    void setPenalties();
};

}
