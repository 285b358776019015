#include "Support/PageMaker.h"
#include <ObjectFactory.h>
#include <Page.h>

#include <benchmark/benchmark.h>

// The objects of an A4 page with 900 words must be found in 50 ms. The page has two columns, a table and a picture.
namespace {

Support::CPageMaker createPage() {
    Support::CPageMaker maker(2480, 3508);
    maker.AddHorzRule(200, 180, 2280);
    maker.AddColumn(200, 220, 1200, 54);
    maker.AddColumn(1280, 220, 2280, 44);
    maker.AddPicture({1280, 2460, 2280, 2920});
    std::vector<int> columns;
    for (int x = 200; x <= 2280; x += 260)
        columns.push_back(x);
    std::vector<int> rows;
    for (int y = 3000; y <= 3360; y += 60)
        rows.push_back(y);
    maker.AddGrid(columns, rows);
    for (std::size_t i = 0; i + 1 < columns.size(); i++) {
        for (std::size_t j = 0; j + 1 < rows.size(); j++)
            maker.AddLine(columns[i] + 30, rows[j] + 42, u"12,75");
    }
    return maker;
}

void buildPage(benchmark::State& state) {
    const Support::CPageMaker maker = createPage();
    const Kst::CPtr<Image::IImage> image = maker.CreateImage();
    const auto builder = Kst::CreateObject<Folian::IPageBuilder>(u"Folian.PageBuilder");
    for (auto _ : state)
        benchmark::DoNotOptimize(builder->Build(maker.Description, maker.Options, image.Ptr(), nullptr, nullptr));
    state.counters["words"] = static_cast<double>(maker.Description.Words.size());
}
BENCHMARK(buildPage)->Unit(benchmark::kMillisecond);

}
