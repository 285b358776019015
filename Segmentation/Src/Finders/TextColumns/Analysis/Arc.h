#pragma once

#include "Finders/TextColumns/Analysis/ArcAnalysisResult.h"
#include "Finders/TextColumns/Analysis/ArcAnalyzerBase.h"
#include <LdGraph.h>

namespace Folian::TextColumnAnalysis {

// A strip of a column from one cut to a later one. The results of its analyzer are kept for all who need them.
class CArc {
public:
    // The weight is the part of the column's height, above 0. The analyzer has analysed the strip.
    CArc(int from, int to, double weight, Kst::CPtrOwner<CArcAnalyzerBase> analyzer);

    const int From;
    const int To;
    const double Weight;

    CArcAnalyzerBase& GetAnalyzer() const { return *analyzer; }
    const Kst::CArray<Kst::CPtr<CArcAnalysisResult>>& GetResults() const { return results; }
    void AddResult(const Kst::CPtr<CArcAnalysisResult>& result);

    CQuality GetQuality() const; // the best that any use of the strip can have

private:
    Kst::CPtrOwner<CArcAnalyzerBase> analyzer;
    Kst::CArray<Kst::CPtr<CArcAnalysisResult>> results;
};

// The nodes are the cuts.
using CLinearDivisionGraph = Tovik::CLdGraph<CArc>;

}
