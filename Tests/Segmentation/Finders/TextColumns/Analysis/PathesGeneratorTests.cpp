/*
 * Checks in which order CPathesGenerator puts strips together into paths from the first node of a
 * graph to the last, and where it stops. Fake analyzers hand out prepared qualities one by one;
 * generate() builds the graph from them and collects the quality and the number of strips of the
 * paths it gets.
 */
#include "AnalysisContext.h"
#include "Finders/TextColumns/Analysis/ApriorQualityCalculator.h"
#include "Finders/TextColumns/Analysis/CutOffIntervalsManager.h"
#include "Finders/TextColumns/Analysis/PathesGenerator.h"
#include <gtest/gtest.h>
#include <vector>

namespace Folian::TextColumnAnalysis {

namespace {

class CPlainResult : public CArcAnalysisResult {
public:
    explicit CPlainResult(CQuality quality) : CArcAnalysisResult({}, quality) {}
    void CollectObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>&) const override {}
};

// Has these results.
class CFakeAnalyzer : public CArcAnalyzerBase {
public:
    // Analyze runs in the constructor body, when the members, next included, already have their
    // values.
    CFakeAnalyzer(const CArcsServices& services, const std::vector<int>& qualities, bool isEmpty)
        : CArcAnalyzerBase(services), qualities(qualities), isEmpty(isEmpty) {
        Analyze(CreateRegion().Ptr());
    }
    TArcAnalyzerType GetType() const override { return AAT_Or; }

protected:
    void doAnalyze() override {}
    // Tells the quality of the result to come without using it up; createResult moves on. Past the
    // end of the list the worst quality says that nothing is left, and createResult must not be
    // called then.
    CQuality calculateQuality() const override {
        return next < qualities.size() ? CQuality(qualities[next]) : CQuality(CQuality::WorstQuality);
    }
    Kst::CPtr<CArcAnalysisResult> createResult() override {
        const CQuality quality = qualities[next++];
        if (isEmpty)
            return new CEmptyArcAnalysisResult({}, quality);
        return new CPlainResult(quality);
    }

private:
    const std::vector<int> qualities;
    const bool isEmpty;
    std::size_t next = 0;
};

class PathesGenerator : public testing::Test {
protected:
    struct CTestArc {
        int From;
        int To;
        std::vector<int> Qualities;
        bool IsEmpty = false;
    };

    // The qualities of the paths, with the number of strips.
    std::vector<std::pair<int, int>> generate(
        int nodesCount, const std::vector<CTestArc>& arcs, bool isAccurate = false) const {
        CLinearDivisionGraph graph(nodesCount);
        for (const CTestArc& arc : arcs) {
            // The third argument is the share of the height: an arc from 1 to 4 among 5 nodes has
            // 3 / 4.
            graph.InsertArc(new CArc(arc.From, arc.To, static_cast<double>(arc.To - arc.From) / (nodesCount - 1),
                Kst::CPtrOwner<CArcAnalyzerBase>(new CFakeAnalyzer(services, arc.Qualities, arc.IsEmpty))));
        }
        CPathesGenerator generator(isAccurate, graph);
        std::vector<std::pair<int, int>> paths;
        // A call may fail to give a path while others are still to come, so the upper bound ends
        // the loop and not the result of the call.
        while (generator.GetNextUpperQuality() > CQuality::WorstQuality) {
            CPathesGenerator::CPath path;
            if (generator.GenerateNextPath(path))
                paths.emplace_back(path.Quality.GetValue(), path.Results.Size());
        }
        return paths;
    }

private:
    const Support::CAnalysisContext context{Support::CPageMaker(200, 200)};
    mutable CApriorQualityCalculator aprioriQualities{context.Context};
    mutable CCutOffIntervalsManager cutOffIntervals;
    // Declared last, since it is built from the three members above.
    const CArcsServices services{context.Context, aprioriQualities, cutOffIntervals, nullptr};
};

using CPaths = std::vector<std::pair<int, int>>;

}

TEST_F(PathesGenerator, BestPathsComeFirst) {
    // Means by the heights of the strips.
    EXPECT_EQ(generate(3, {{0, 1, {1024, 900}}, {1, 2, {900}}, {0, 2, {930}}}), (CPaths{{960, 2}, {930, 1}, {900, 2}}));
    // The means are geometric: 256 with a share of 1/4 and 1024 with 3/4 give 724, where an
    // arithmetic mean would give 832. In the same way 1024 and 900 in equal shares give 960 above.
    EXPECT_EQ(generate(5, {{0, 1, {256}}, {1, 4, {1024}}, {0, 4, {700}}}), (CPaths{{724, 2}, {700, 1}}));
    EXPECT_EQ(generate(3, {{0, 1, {1024}}}), CPaths()) << "no way to the end";
}

TEST_F(PathesGenerator, StopsWhereTheRestIsClearlyWorse) {
    // With a single strip the path has the quality of its result. The limit lies between 575 and
    // 573, about 70 percent of the best 820; in accurate mode it lies between 460 and 457, about
    // 56 percent.
    const std::vector<CTestArc> arcs = {{0, 1, {820, 575, 573, 460, 457}}};
    EXPECT_EQ(generate(2, arcs), (CPaths{{820, 1}, {575, 1}}));
    EXPECT_EQ(generate(2, arcs, true), (CPaths{{820, 1}, {575, 1}, {573, 1}, {460, 1}}));
}

TEST_F(PathesGenerator, EmptyStripsAreNotDivided) {
    const std::vector<CTestArc> parts = {{0, 1, {1024}, true}, {1, 2, {1024}, true}};
    EXPECT_EQ(generate(3, parts), (CPaths{{1024, 2}}));
    std::vector<CTestArc> arcs = parts;
    arcs.push_back({0, 2, {1000}, true});
    // The whole strip displaces its empty parts although their 1024 is better than its 1000.
    EXPECT_EQ(generate(3, arcs), (CPaths{{1000, 1}}));
    arcs.back().Qualities = {0};
    EXPECT_EQ(generate(3, arcs), (CPaths{{1024, 2}})) << "the whole makes no sense";
    arcs.back().Qualities = {1000};
    arcs.back().IsEmpty = false; // whatever the whole strip is
    EXPECT_EQ(generate(3, arcs), (CPaths{{1000, 1}}));
}

}
