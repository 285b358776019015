#include "Support/PageMaker.h"
#include <benchmark/benchmark.h>
#include <Layout.h>
#include <ObjectFactory.h>
#include <PageBuilder.h>
#include <PageRecognizer.h>
#include <Segmentation.h>

// The whole way from the objects of a page to its layout. A page of 900 words may take 150 ms, one of 5,000 words 1.5 s.
namespace {

void analyzePage(benchmark::State& state) {
    const int linesCount = static_cast<int>(state.range(0));
    Support::CPageMaker maker(2480, 3508);
    maker.TextSize = 3100 / linesCount / 5 * 2;
    maker.AddColumn(100, 100, 1200, linesCount);
    maker.AddColumn(1280, 100, 2380, linesCount);
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const auto recognizer =
        Kst::CreateObject<Folian::IPageBuilder>(u"Folian.PageBuilder")->CreateRecognizer(page.Ptr());
    const auto segmentation = Kst::CreateObject<Folian::ISegmentation>(u"Folian.Segmentation");
    const auto pageParams = segmentation->CreatePageAnalysisParams();
    const auto tableParams = segmentation->CreateTableAnalysisParams();
    for (auto _ : state) {
        const auto layout = Kst::CreateObject<Scrivo::ILayout>(u"Scrivo.Layout");
        segmentation->CreateSegmentationSession(page.Ptr(), recognizer.Ptr(), pageParams.Ptr(), tableParams.Ptr())
            ->AnalyzeRegion(nullptr, nullptr, {}, layout.Ptr(), nullptr);
    }
    state.counters["words"] = static_cast<double>(maker.Description.Words.size());
}
BENCHMARK(analyzePage)->Arg(45)->Arg(75)->Arg(100)->Arg(150)->Unit(benchmark::kMillisecond);

}
