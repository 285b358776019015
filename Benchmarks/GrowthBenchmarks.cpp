#include "Support/PageMaker.h"
#include <algorithm>
#include <benchmark/benchmark.h>
#include <Layout.h>
#include <ObjectFactory.h>
#include <PageBuilder.h>
#include <PageRecognizer.h>
#include <random>
#include <Region.h>
#include <Segmentation.h>

// The time of every kind of page grows with what is on it, not with its square: from one size to the next, which has four
// times as much, it may grow by 6 at most.
namespace {

constexpr int Resolution = 300;
constexpr int TextSize = 10;

// `count` times 100 words and more.
Support::CPageMaker makeText(int count) {
    Support::CPageMaker maker(3000, 250 * count + 200, Resolution);
    maker.TextSize = TextSize;
    maker.AddColumn(100, 100, 2900, 10 * count);
    return maker;
}

Support::CPageMaker makeCells(int count) {
    Support::CPageMaker maker(3000, 250 * count + 200, Resolution);
    maker.TextSize = TextSize;
    for (int row = 0; row < 5 * count; row++) {
        for (int x = 100; x < 2900; x += 140)
            maker.AddLine(x, 150 + 50 * row, u"12,75");
    }
    return maker;
}

Support::CPageMaker makeWordsInNoOrder(int count) {
    Support::CPageMaker maker = makeText(count);
    std::shuffle(maker.Description.Words.begin(), maker.Description.Words.end(), std::mt19937(1));
    return maker;
}

Support::CPageMaker makeBoxes(int count) {
    Support::CPageMaker maker(3000, 250 * count + 200, Resolution);
    maker.TextSize = TextSize;
    for (int y = 100; y < 100 + 250 * count; y += 125) {
        for (int x = 100; x < 2800; x += 270) {
            maker.AddGrid({x, x + 240}, {y, y + 105});
            maker.AddLine(x + 30, y + 60, u"in a box");
        }
    }
    return maker;
}

// Text beside a ground of dots, which is neither rules nor noise.
Support::CPageMaker makeDots(int count) {
    constexpr int Step = 6;
    Support::CPageMaker maker(3000, 250 * count + 200, Resolution);
    maker.TextSize = TextSize;
    maker.AddColumn(1600, 100, 2900, 10 * count);
    for (int y = 100; y < 100 + 250 * count; y += Step) {
        for (int x = 100; x < 1200; x += Step)
            maker.AddBlackRect({x, y, x + Step / 3, y + Step / 3});
    }
    return maker;
}

void analyzePage(benchmark::State& state, Support::CPageMaker (*make)(int)) {
    const Support::CPageMaker maker = make(static_cast<int>(state.range(0)));
    const Kst::CPtr<Image::IImage> image = maker.CreateImage();
    const auto builder = Kst::CreateObject<Folian::IPageBuilder>(u"Folian.PageBuilder");
    const auto segmentation = Kst::CreateObject<Folian::ISegmentation>(u"Folian.Segmentation");
    for (auto _ : state) {
        Scrivo::CPageDescription description = maker.Description;
        builder->FitWordBoxes(image.Ptr(), description);
        const auto page = builder->Build(description, maker.Options, image.Ptr(), nullptr, nullptr);
        const auto layout = Kst::CreateObject<Scrivo::ILayout>(u"Scrivo.Layout");
        segmentation
            ->CreateSegmentationSession(page.Ptr(), builder->CreateRecognizer(page.Ptr()).Ptr(),
                segmentation->CreatePageAnalysisParams().Ptr(), segmentation->CreateTableAnalysisParams().Ptr())
            ->AnalyzeRegion(nullptr, nullptr, {}, layout.Ptr(), nullptr);
    }
}
BENCHMARK_CAPTURE(analyzePage, text, makeText)->Arg(4)->Arg(16)->Arg(64)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(analyzePage, cells, makeCells)->Arg(4)->Arg(16)->Arg(64)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(analyzePage, noOrder, makeWordsInNoOrder)->Arg(4)->Arg(16)->Arg(64)->Unit(benchmark::kMillisecond);
// Fewer or more boxes are read by other models.
BENCHMARK_CAPTURE(analyzePage, boxes, makeBoxes)->Arg(16)->Arg(64)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(analyzePage, dots, makeDots)->Arg(4)->Arg(16)->Arg(64)->Unit(benchmark::kMillisecond);

void turnPage(benchmark::State& state) {
    const Kst::CPtr<Scrivo::IPageObjects> page = makeText(static_cast<int>(state.range(0))).Build();
    const Kst::CPtr<Image::IRegion> region = page->GetRegion();
    for (auto _ : state)
        benchmark::DoNotOptimize(page->CreateTurnedCopy(*region, 1, 0, false, false, false));
}
BENCHMARK(turnPage)->Arg(4)->Arg(16)->Arg(64)->Unit(benchmark::kMillisecond);

}
