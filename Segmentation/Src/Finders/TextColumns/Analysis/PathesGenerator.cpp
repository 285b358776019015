#include "Finders/TextColumns/Analysis/PathesGenerator.h"
#include "Finders/TextColumns/Analysis/ConditionedArcQualityCalculator.h"
#include <algorithm>
#include <cmath>

namespace Folian::TextColumnAnalysis {

// A way is scored by the logarithms of its strips' qualities, weighted by their heights. A strip whose next reading is not
// known yet counts with the best that it may be, and becomes known when the way comes first.

namespace {

constexpr int MaxPushes = 9000;
constexpr double StopFactor = 0.875;
constexpr double AccurateStopFactor = 0.7;
constexpr double MinRatio = 1e-100;

double toScore(CQuality quality) {
    return std::log(std::max(quality.ToDouble(), MinRatio));
}

CQuality toQuality(double score) {
    return static_cast<int>(std::exp(std::min(score, 0.0)) * 1024);
}

}

struct CPathesGenerator::CPartialPath {
    const CPartialPath* Parent; // the way without its last strip, or null
    CArc& Arc;
    int ResultIndex; // of the last strip; that of no result yet: the next one
    bool WasUnknown; // when the way was made
    double Score; // without the rest
    double FullScore; // with the best possible rest

    const CArcAnalysisResult* GetResult() const {
        return ResultIndex < Arc.GetResults().Size() ? Arc.GetResults()[ResultIndex].Ptr() : nullptr;
    }
};

bool CPathesGenerator::CIsBetter::operator()(const CPartialPath* a, const CPartialPath* b) const {
    return a->FullScore > b->FullScore;
}

CPathesGenerator::CPathesGenerator(bool isAccurate, const CLinearDivisionGraph& graph)
    : graph(graph), stopFactor(isAccurate ? AccurateStopFactor : StopFactor) {
    calculateRestScores();
    for (CArc* arc : graph.GetOutgoingArcs(0))
        addReadings(nullptr, *arc, 0);
}

CPathesGenerator::~CPathesGenerator() = default;

void CPathesGenerator::calculateRestScores() {
    restScores.SetSize(graph.GetNodeCount());
    std::fill(restScores.begin(), restScores.end(), std::log(MinRatio));
    restScores.Last() = 0;
    for (int i = restScores.Size() - 2; i >= 0; i--) {
        for (const CArc* arc : graph.GetOutgoingArcs(i))
            restScores[i] = std::max(restScores[i], toScore(arc->GetQuality()) * arc->Weight + restScores[arc->To]);
    }
}

CQuality CPathesGenerator::GetNextUpperQuality() const {
    return isFinished || openPaths.IsEmpty() ? CQuality::WorstQuality : toQuality(openPaths.Peek()->FullScore);
}

bool CPathesGenerator::GenerateNextPath(CPath& result) {
    if (isFinished || openPaths.IsEmpty())
        return false;
    if (pushesCount > MaxPushes || GetNextUpperQuality() < minQuality) {
        isFinished = true;
        return false;
    }
    const CPartialPath& path = *openPaths.Pop();
    if (path.GetResult() == nullptr) {
        extendWithNextResult(path);
    } else if (path.WasUnknown) {
        // Another way asked the strip for its next result in the meantime.
        addReadings(path.Parent, path.Arc, path.ResultIndex);
    } else if (path.Arc.To == graph.GetNodeCount() - 1) {
        finishPath(path, result);
        return true;
    } else {
        for (CArc* arc : graph.GetOutgoingArcs(path.Arc.To))
            addReadings(&path, *arc, 0);
    }
    return false;
}

void CPathesGenerator::extendWithNextResult(const CPartialPath& path) {
    if (const Kst::CPtr<CArcAnalysisResult> result = path.Arc.GetAnalyzer().GetResult()) {
        path.Arc.AddResult(result);
        addPath(path.Parent, path.Arc, path.Arc.GetResults().Size() - 1);
    }
    addUnknownReading(path.Parent, path.Arc);
}

void CPathesGenerator::addReadings(const CPartialPath* parent, CArc& arc, int firstResult) {
    for (int i = firstResult; i < arc.GetResults().Size(); i++)
        addPath(parent, arc, i);
    addUnknownReading(parent, arc);
}

void CPathesGenerator::addUnknownReading(const CPartialPath* parent, CArc& arc) {
    if (arc.GetAnalyzer().GetQuality() > CQuality::WorstQuality)
        addPath(parent, arc, arc.GetResults().Size());
}

void CPathesGenerator::addPath(const CPartialPath* parent, CArc& arc, int resultIndex) {
    const bool isUnknown = resultIndex == arc.GetResults().Size();
    const CQuality quality = isUnknown ? arc.GetAnalyzer().GetQuality() : arc.GetResults()[resultIndex]->Quality;
    double score = toScore(quality) * arc.Weight;
    if (parent != nullptr) {
        score += parent->Score;
        if (!isUnknown)
            score += toScore(CalculateConditionedArcQuality(*arc.GetResults()[resultIndex], *parent->GetResult()));
    }
    partialPaths.Add(new CPartialPath{parent, arc, resultIndex, isUnknown, score, score + restScores[arc.To]});
    pushesCount++;
    CPartialPath* const path = partialPaths.Last();
    if (!isPatchwork<CParagraphsArcAnalysisResult>(*path) && !isPatchwork<CEmptyArcAnalysisResult>(*path))
        openPaths.Push(path);
}

// Whether the way ends in several strips of text, or several empty ones, where a single strip could be.
template <class TResult> bool CPathesGenerator::isPatchwork(const CPartialPath& path) const {
    for (const CPartialPath* part = &path; part != nullptr; part = part->Parent) {
        if (dynamic_cast<const TResult*>(part->GetResult()) == nullptr)
            return false;
        if (part != &path && hasArc(part->Arc.From, path.Arc.To))
            return true;
    }
    return false;
}

// Whether there is a strip between the two cuts. Those that turned out to make no sense do not count.
bool CPathesGenerator::hasArc(int from, int to) const {
    const Kst::CArray<CArc*>& arcs = graph.GetOutgoingArcs(from);
    return std::ranges::any_of(
        arcs, [to](const CArc* arc) { return arc->To == to && arc->GetQuality() > CQuality::WorstQuality; });
}

void CPathesGenerator::finishPath(const CPartialPath& path, CPath& result) {
    result.Results.DeleteAll();
    for (const CPartialPath* part = &path; part != nullptr; part = part->Parent)
        result.Results.Add(part->Arc.GetResults()[part->ResultIndex]);
    std::reverse(result.Results.begin(), result.Results.end());
    result.Quality = toQuality(path.FullScore);
    minQuality = std::max(minQuality, toQuality(std::log(stopFactor) + 2 * path.FullScore));
}

}
