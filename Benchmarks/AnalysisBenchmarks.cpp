#include "Support/PageMaker.h"
#include <benchmark/benchmark.h>
#include <LanguageKind.h>
#include <Layout.h>
#include <ObjectFactory.h>
#include <PageBuilder.h>
#include <PageRecognizer.h>
#include <Segmentation.h>
#include <string>

// The whole way from the objects of a page to its layout. A page of 1,000 words may take 50 ms, one of 4,000 words 250 ms.
// A page of 1,500 ideographs in columns may take 50 ms.
namespace {

void analyze(benchmark::State& state, const Support::CPageMaker& maker) {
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

// Two columns of print of one size. With the lines the page grows: small print would be read by other models.
void analyzePage(benchmark::State& state) {
    constexpr int LineHeight = 68;
    const int linesCount = static_cast<int>(state.range(0));
    Support::CPageMaker maker(2480, LineHeight * linesCount + 400);
    maker.TextSize = 26;
    maker.AddColumn(100, 100, 1200, linesCount);
    maker.AddColumn(1280, 100, 2380, linesCount);
    analyze(state, maker);
}
BENCHMARK(analyzePage)->Arg(45)->Arg(90)->Arg(180)->Unit(benchmark::kMillisecond);

// The argument is the length of the words.
void analyzeVerticalPage(benchmark::State& state) {
    constexpr int CharactersCount = 1500;
    const Kst::CUnicodeString word(std::u16string(state.range(0), u'\u65E5').c_str());
    Support::CPageMaker maker(2480, 3508);
    maker.Description.LanguageKind = LGK_Japanese;
    maker.TextSize = 24;
    int left = 2300;
    int top = 200;
    for (int i = 0; i < CharactersCount; i += static_cast<int>(state.range(0))) {
        top = maker.AddVertWord(left, top, word.Ptr()).Bottom + 8;
        if (top > 3000) {
            top = 200;
            left -= 70;
        }
    }
    analyze(state, maker);
}
BENCHMARK(analyzeVerticalPage)->Arg(1)->Arg(3)->Unit(benchmark::kMillisecond);

}
