#include <IrregularGrid.h>
#include <SeparatedObject.h>
#include <WhiteRectsFinder.h>
#include <WhiteRectsGraph.h>

#include <benchmark/benchmark.h>

// The white rectangles between 10,000 objects and a grid over them should take a few milliseconds, and the time should
// grow little more than the number of objects.
namespace {

using namespace Folian;
using CFinder = CWhiteRectsFinder<CSeparatedObject>;

constexpr int Height = 8;

// Words of different widths in lines that do not quite align. With more words the page gets longer, or the lines do.
Kst::CArray<CSeparatedObject> makeWords(int linesCount, int wordsPerLine) {
    Kst::CArray<CSeparatedObject> words;
    unsigned random = 1;
    const auto take = [&](int limit) {
        random = random * 1664525 + 1013904223;
        return static_cast<int>((random >> 8) % limit);
    };
    const int step = 32000 / wordsPerLine;
    for (int line = 0; line < linesCount; line++) {
        for (int word = 0; word < wordsPerLine; word++) {
            const int top = line * (Height + 2) + take(4);
            words.Add(
                CSeparatedObject(CSRect(word * step, top, word * step + 1 + take(step - 1), top + Height - take(3))));
        }
    }
    return words;
}

void findWhiteRects(benchmark::State& state) {
    const Kst::CArray<CSeparatedObject> words =
        makeWords(static_cast<int>(state.range(0)), static_cast<int>(state.range(1)));
    const Kst::CArray<const CSeparatedObject*> pointers = MakeSeparatedObjectPointers(words);
    for (auto _ : state) {
        Kst::CArray<CFinder::CWhiteRect> whiteRects;
        CFinder::FindWhiteRects(pointers, whiteRects);
        benchmark::DoNotOptimize(whiteRects.GetPtr());
    }
}

void joinWhiteRects(benchmark::State& state) {
    const Kst::CArray<CSeparatedObject> words =
        makeWords(static_cast<int>(state.range(0)), static_cast<int>(state.range(1)));
    const Kst::CArray<const CSeparatedObject*> pointers = MakeSeparatedObjectPointers(words);
    Kst::CArray<CFinder::CWhiteRect> whiteRects;
    CFinder::FindWhiteRects(pointers, whiteRects);
    for (auto _ : state)
        benchmark::DoNotOptimize(CWhiteRectsGraphCreator<CSeparatedObject>::Create(pointers, whiteRects).Ptr());
}

void fillGrid(benchmark::State& state) {
    const int linesCount = static_cast<int>(state.range(0));
    const int wordsPerLine = static_cast<int>(state.range(1));
    const Kst::CArray<CSeparatedObject> words = makeWords(linesCount, wordsPerLine);
    Kst::CArray<short> horizontalLines, verticalLines;
    for (int line = 1; line < linesCount; line++)
        horizontalLines.Add(static_cast<short>(line * (Height + 2)));
    for (int word = 1; word < wordsPerLine; word++)
        verticalLines.Add(static_cast<short>(word * 32000 / wordsPerLine));
    for (auto _ : state) {
        CIrregularGrid<CSeparatedObject> grid(
            CSRect(0, 0, 32000, linesCount * (Height + 2)), horizontalLines, verticalLines);
        for (const CSeparatedObject& word : words)
            grid.AddObject(&word);
        int count = 0;
        for (int row = 0; row < linesCount; row++)
            for (auto found = grid.GetObjects({row, row, 0, wordsPerLine - 1}); found.GetCurrent() != nullptr;
                 found.Advance())
                count++;
        benchmark::DoNotOptimize(count);
    }
}

BENCHMARK(findWhiteRects)
    ->Args({100, 100})
    ->Args({400, 100})
    ->Args({100, 400})
    ->Args({1, 10000})
    ->Unit(benchmark::kMillisecond);
BENCHMARK(joinWhiteRects)->Args({100, 100})->Args({400, 100})->Args({100, 400})->Unit(benchmark::kMillisecond);
BENCHMARK(fillGrid)->Args({100, 100})->Args({400, 100})->Args({100, 400})->Unit(benchmark::kMillisecond);

}
