#include "Finders/TextColumns/Analysis/LinearDivisionGraphBuilder.h"
#include "Finders/TextColumns/Analysis/OrArcAnalyzer.h"
#include <algorithm>
#include <Region.h>

namespace Folian::TextColumnAnalysis {

namespace {

constexpr int MaxArcs = 3; // from one cut
constexpr int MaxPreferencesSum = 100; // of the best end over the others

}

CLinearDivisionGraphBuilder::CLinearDivisionGraphBuilder(
    const CArcsServices& services, const Kst::CPointerArray<CSplitPoint>& splitPoints)
    : services(services), splitPoints(splitPoints), comparer(services.Context, splitPoints) {
    Kst::Check(splitPoints.Size() >= 2 && splitPoints.First()->IsAreaBound && splitPoints.Last()->IsAreaBound);
}

CLinearDivisionGraphBuilder::~CLinearDivisionGraphBuilder() = default;

Kst::CPtrOwner<CLinearDivisionGraph> CLinearDivisionGraphBuilder::BuildGraph() const {
    const int last = splitPoints.Size() - 1;
    Kst::CPtrOwner<CLinearDivisionGraph> graph(new CLinearDivisionGraph(splitPoints.Size()));
    Kst::CArray<bool> isReached;
    isReached.SetSize(splitPoints.Size());
    Kst::CArray<int> starts{0};
    while (!starts.IsEmpty()) {
        const int from = starts.Last();
        starts.DeleteLast();
        if (from == last || isReached[from])
            continue;
        isReached[from] = true;
        for (const int to : findArcEnds(from)) {
            starts.Add(to);
            graph->InsertArc(createArc(from, to).Detach());
        }
    }
    return graph;
}

// Answers the ends of strips that begin at the cut, the best first. No strip runs over an edge of the area. Preferences
// are no order, so it matters which ends are compared: each moves up from the end of the list as long as it is better
// than the one above. A long column has hundreds of ends that are alike; they move past each other as a group, as all
// of them compare in the same way.
Kst::CArray<int> CLinearDivisionGraphBuilder::findArcEnds(int from) const {
    Kst::CArray<Kst::CFastArray<int, 4>> groups;
    for (int end = from + 1; end == from + 1 || !splitPoints[end - 1]->IsAreaBound; end++) {
        int position = groups.Size();
        while (position > 0 && comparer.Compare(from, end, groups[position - 1].First()) >= 1)
            position--;
        if (position == 0 || !comparer.AreAlike(from, groups[position - 1].First(), end))
            groups.InsertAt({}, position++);
        groups[position - 1].Add(end);
    }
    Kst::CArray<int> ends;
    for (int i = 0; i < groups.Size() && ends.Size() < MaxArcs; i++)
        ends.Append(groups[i]);
    int count = 1;
    int preferencesSum = 0;
    for (; count < std::min(ends.Size(), MaxArcs); count++) {
        preferencesSum += comparer.Compare(from, ends[count - 1], ends[count]);
        if (preferencesSum > MaxPreferencesSum)
            break;
    }
    ends.SetSize(count);
    return ends;
}

Kst::CPtrOwner<CArc> CLinearDivisionGraphBuilder::createArc(int from, int to) const {
    const auto getMiddle = [this](int index) { return splitPoints[index]->GetMiddle(); };
    const Image::IRegion& area = services.Context.GetRegion();
    const Kst::CRect areaRect = area.GetBoundingRect();
    const Kst::CPtr<Image::IRegion> strip = area.Copy();
    strip->IntersectRect({areaRect.Left, getMiddle(from), areaRect.Right, getMiddle(to)});
    const unsigned kinds = strip->IsEmpty() ? 1u << AAT_Empty : services.Context.AllowedKinds;
    Kst::CPtrOwner<CArcAnalyzerBase> analyzer(new COrArcAnalyzer(services, kinds));
    analyzer->Analyze(strip.Ptr());

    const int height = getMiddle(splitPoints.Size() - 1) - getMiddle(0);
    Kst::Check(height > 0);
    const double weight = static_cast<double>(getMiddle(to) - getMiddle(from)) / height;
    return Kst::CPtrOwner<CArc>(new CArc(from, to, weight, std::move(analyzer)));
}

}
