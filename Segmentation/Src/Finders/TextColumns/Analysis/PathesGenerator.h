#pragma once

#include "Finders/TextColumns/Analysis/Arc.h"
#include <PriorityQueue.h>

namespace Folian::TextColumnAnalysis {

// Finds the ways from the first to the last cut, each strip read as one of the things that it may be. Good ways come
// first; the search ends when what is left can only be clearly worse.
//
//     while (generator.GetNextUpperQuality() > CQuality::WorstQuality) {
//         CPathesGenerator::CPath path;
//         if (generator.GenerateNextPath(path))
//             ...
//     }
class CPathesGenerator {
public:
    struct CPath {
        Kst::CArray<Kst::CPtr<CArcAnalysisResult>> Results; // from top to bottom
        CQuality Quality;
    };

    CPathesGenerator(bool isAccurate, const CLinearDivisionGraph& graph);
    ~CPathesGenerator();

    bool GenerateNextPath(CPath& path); // one step; false: none in this step
    CQuality GetNextUpperQuality() const; // of all further ways; `WorstQuality`: there is none

private:
    struct CPartialPath;
    struct CIsBetter {
        bool operator()(const CPartialPath* a, const CPartialPath* b) const;
    };

    const CLinearDivisionGraph& graph;
    const double stopFactor;
    Kst::CArray<double> restScores; // the best possible score from each cut to the end
    Kst::CPointerArray<CPartialPath> partialPaths; // all that were made
    Gavrel::CPriorityQueueBase<CPartialPath, CIsBetter> openPaths;
    int pushesCount = 0;
    CQuality minQuality = CQuality::WorstQuality;
    bool isFinished = false;

    void calculateRestScores();
    void addReadings(const CPartialPath* parent, CArc& arc, int firstResult);
    void addPath(const CPartialPath* parent, CArc& arc, int resultIndex);
    void addUnknownReading(const CPartialPath* parent, CArc& arc);
    void extendWithNextResult(const CPartialPath& path);
    template <class TResult> bool isPatchwork(const CPartialPath& path) const;
    bool hasArc(int from, int to) const;
    void finishPath(const CPartialPath& path, CPath& result);
};

}
