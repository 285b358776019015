#include <ObjectFactory.h>
#include <Region.h>

#include <algorithm>
#include <random>

#include <benchmark/benchmark.h>

// What regions must keep up with on a dense page of 3000 words: set in 3 ms, split into parts in 3 ms, grown and shrunk
// again in 10 ms.
namespace {

using Image::IRegion;
using CRects = Kst::CArray<Kst::CRect>;

constexpr int LineCount = 60;
constexpr int WordsPerLine = 50;

// Words of slightly different heights, as the letters in them make them; in reading order or in no order.
CRects createWords(bool areShuffled) {
    std::mt19937 random(1);
    CRects words;
    for (int line = 0; line < LineCount; line++) {
        for (int word = 0; word < WordsPerLine; word++) {
            const int left = 60 + word * 48 + static_cast<int>(random() % 4);
            const int top = 80 + line * 56 + static_cast<int>(random() % 9);
            words.Add(
                {left, top, left + 38 + static_cast<int>(random() % 5), top + 26 + static_cast<int>(random() % 9)});
        }
    }
    if (areShuffled)
        std::shuffle(words.begin(), words.end(), random);
    return words;
}

Kst::CPtr<IRegion> createRegion(const CRects& rects = {}) {
    const Kst::CPtr<IRegion> region = Kst::CreateObject<IRegion>(u"Image.Region");
    region->SetRects(rects);
    return region;
}

void setWords(benchmark::State& state) {
    const CRects words = createWords(state.range(0) != 0);
    const Kst::CPtr<IRegion> region = createRegion();
    for (auto _ : state) {
        region->SetRect({});
        region->SetRects(words);
    }
}

void splitIntoParts(benchmark::State& state) {
    const Kst::CPtr<IRegion> region = createRegion(createWords(false));
    for (auto _ : state) {
        Kst::CArray<Kst::CPtr<IRegion>> parts;
        region->GetComponents(parts, false);
        if (parts.Size() != LineCount * WordsPerLine)
            state.SkipWithError("other parts than the words");
    }
}

void growAndShrink(benchmark::State& state) {
    const Kst::CPtr<IRegion> region = createRegion(createWords(false));
    const int distance = static_cast<int>(state.range(0));
    for (auto _ : state) {
        const Kst::CPtr<IRegion> changed = region->Copy();
        changed->Inflate(distance, distance);
        changed->Inflate(-distance, -distance);
        benchmark::DoNotOptimize(changed->GetArea());
    }
}

void addWordsOneByOne(benchmark::State& state) {
    const CRects words = createWords(state.range(0) != 0);
    for (auto _ : state) {
        const Kst::CPtr<IRegion> region = createRegion();
        for (const Kst::CRect& word : words)
            region->UniteRect(word);
        benchmark::DoNotOptimize(region->GetArea());
    }
}

void removeWordsOneByOne(benchmark::State& state) {
    const CRects words = createWords(true);
    for (auto _ : state) {
        const Kst::CPtr<IRegion> region = createRegion();
        region->SetRect({0, 0, 2480, 3508});
        for (const Kst::CRect& word : words)
            region->SubtractRect(word);
        benchmark::DoNotOptimize(region->GetArea());
    }
}

void transposeWords(benchmark::State& state) {
    const Kst::CPtr<IRegion> region = createRegion(createWords(false));
    for (auto _ : state)
        region->Transpose();
}

void findWordsInRegion(benchmark::State& state) {
    const CRects words = createWords(true);
    const Kst::CPtr<IRegion> region = createRegion(words);
    std::int64_t found = 0;
    for (auto _ : state) {
        for (const Kst::CRect& word : words)
            found += region->ContainsRect(word) + region->IntersectsRect(word) + region->GetPixelCountInRect(word);
    }
    benchmark::DoNotOptimize(found);
    state.SetItemsProcessed(state.iterations() * 3 * words.Size());
}

// The common case: a region that is one rectangle.
void combineRectangles(benchmark::State& state) {
    const Kst::CPtr<IRegion> region = createRegion();
    for (auto _ : state) {
        region->SetRect({0, 0, 100, 100});
        region->UniteRect({0, 50, 100, 150});
        region->IntersectRect({20, 0, 80, 130});
        region->SubtractRect({0, 0, 100, 10});
        region->Inflate(5, 5);
        benchmark::DoNotOptimize(region->ContainsRect({30, 30, 40, 40}));
    }
    state.SetItemsProcessed(state.iterations() * 6);
}

void copyWords(benchmark::State& state) {
    const Kst::CPtr<IRegion> region = createRegion(createWords(false));
    for (auto _ : state)
        benchmark::DoNotOptimize(region->Copy());
}

}

BENCHMARK(setWords)->ArgName("shuffled")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);
BENCHMARK(splitIntoParts)->Unit(benchmark::kMicrosecond);
BENCHMARK(growAndShrink)->ArgName("distance")->Arg(1)->Arg(5)->Arg(20)->Unit(benchmark::kMicrosecond);
BENCHMARK(addWordsOneByOne)->ArgName("shuffled")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);
BENCHMARK(removeWordsOneByOne)->Unit(benchmark::kMicrosecond);
BENCHMARK(transposeWords)->Unit(benchmark::kMicrosecond);
BENCHMARK(findWordsInRegion)->Unit(benchmark::kMicrosecond);
BENCHMARK(combineRectangles);
BENCHMARK(copyWords);
