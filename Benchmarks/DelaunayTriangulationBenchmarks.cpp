#include <DelaunayTriangulation.h>
#include <VoronoiDiagram.h>

#include <benchmark/benchmark.h>

#ifdef FOLIAN_HAS_CGAL
#include <CGAL/Delaunay_triangulation_2.h>
#include <CGAL/Exact_predicates_inexact_constructions_kernel.h>
#include <vector>
#endif

// The triangulation should take no longer than that of CGAL with exact predicates. Both sort the points first.
namespace {

using namespace Folian;

const CSRect PageRect(0, 0, 2480, 3508);

Kst::CArray<CSPoint> makePoints(int count) {
    Kst::CArray<CSPoint> points;
    unsigned random = 1;
    const auto take = [&](int limit) {
        random = random * 1664525 + 1013904223;
        return static_cast<int>((random >> 8) % limit);
    };
    for (int i = 0; i < count; i++) {
        const int x = take(PageRect.Width());
        points.Add(CSPoint(x, take(PageRect.Height())));
    }
    return points;
}

// Points along a few rules, as the area graph takes them.
Kst::CArray<CSPoint> makeRows(int count) {
    Kst::CArray<CSPoint> points;
    const int rowsCount = count / PageRect.Width() + 1;
    for (int i = 0; i < count; i++)
        points.Add(CSPoint(i / rowsCount, (i % rowsCount + 1) * PageRect.Height() / (rowsCount + 1)));
    return points;
}

template <Kst::CArray<CSPoint> (*MakePoints)(int)> void triangulate(benchmark::State& state) {
    const Kst::CArray<CSPoint> points = MakePoints(static_cast<int>(state.range(0)));
    for (auto _ : state) {
        Kst::CArray<CSPoint> sortedPoints = points;
        SortPointsInHilbertOrder(sortedPoints);
        CDelaunayTriangulation triangulation(points.Size());
        int face = -1;
        for (const CSPoint& point : sortedPoints)
            face = triangulation.GetVertex(triangulation.AddPoint(point, face)).GetFace();
        benchmark::DoNotOptimize(triangulation.GetFacesCount());
    }
}

#ifdef FOLIAN_HAS_CGAL
template <Kst::CArray<CSPoint> (*MakePoints)(int)> void triangulateWithCgal(benchmark::State& state) {
    using CKernel = CGAL::Exact_predicates_inexact_constructions_kernel;
    std::vector<CKernel::Point_2> points;
    for (const CSPoint& point : MakePoints(static_cast<int>(state.range(0))))
        points.emplace_back(point.X, point.Y);
    for (auto _ : state) {
        const CGAL::Delaunay_triangulation_2<CKernel> triangulation(points.begin(), points.end());
        benchmark::DoNotOptimize(triangulation.number_of_faces());
    }
}
BENCHMARK(triangulateWithCgal<makePoints>)->Arg(10000)->Arg(100000)->Unit(benchmark::kMillisecond);
BENCHMARK(triangulateWithCgal<makeRows>)->Arg(10000)->Arg(100000)->Unit(benchmark::kMillisecond);
#endif

void buildVoronoiDiagram(benchmark::State& state) {
    const Kst::CArray<CSPoint> points = makePoints(static_cast<int>(state.range(0)));
    for (auto _ : state) {
        CVoronoiDiagram diagram;
        for (const CSPoint& point : points)
            diagram.AddPoint(point);
        diagram.BuildVoronoiDiagram(PageRect);
        benchmark::DoNotOptimize(diagram.GetPointsCount());
    }
}

BENCHMARK(triangulate<makePoints>)->Arg(10000)->Arg(100000)->Unit(benchmark::kMillisecond);
BENCHMARK(triangulate<makeRows>)->Arg(10000)->Arg(100000)->Unit(benchmark::kMillisecond);
BENCHMARK(buildVoronoiDiagram)->Arg(10000)->Arg(100000)->Unit(benchmark::kMillisecond);

}
