#include <PageObjects.h>

#include <benchmark/benchmark.h>

// Queries of the spatial map stand in the inner loops of an analysis: on a dense page one for the surroundings of a
// word should take about a tenth of a microsecond.
namespace {

using namespace Folian;

constexpr int LineCount = 60;
constexpr int WordsPerLine = 50;

CSRect getWordRect(int line, int word) {
    return {60 + word * 48, 80 + line * 56, 100 + word * 48, 110 + line * 56};
}

void fillPage(CWordFragments& words) {
    for (int line = 0; line < LineCount; line++)
        for (int word = 0; word < WordsPerLine; word++)
            words.AddObject(new CWordFragment(getWordRect(line, word)));
}

void findAroundWords(benchmark::State& state) {
    CWordFragments words;
    fillPage(words);
    const int distance = static_cast<int>(state.range(0));
    Kst::CArray<const CWordFragment*> found;
    int index = 0;
    for (auto _ : state) {
        CSRect rect = words[index]->GetRect();
        rect.InflateRect(distance, distance);
        found.DeleteAll();
        words.GetObjectsIntersectingRect(rect, found);
        benchmark::DoNotOptimize(found.GetPtr());
        index = (index + 7) % words.Size();
    }
}

void buildMap(benchmark::State& state) {
    CWordFragments words;
    fillPage(words);
    for (auto _ : state) {
        CRectangularAreasMapBody map;
        for (const CWordFragment* word : words)
            map.AddObject(word);
        benchmark::DoNotOptimize(map.GetObjectsRect());
    }
}

BENCHMARK(findAroundWords)->Arg(10)->Arg(500);
BENCHMARK(buildMap);

}
