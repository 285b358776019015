#include "Finders/Lines/ExtractedLines.h"
#include "Finders/Lines/LinesExtractor.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Support/PageMaker.h"
#include <benchmark/benchmark.h>
#include <PageObjectsSource.h>
#include <RegionTools.h>
#include <WordFragment.h>

// The lines of a page with 3,000 words must be found in 50 ms.
namespace {

void extractLines(benchmark::State& state) {
    Support::CPageMaker maker(2480, 3508);
    maker.TextSize = 14;
    maker.AddColumn(100, 100, 2380, 94);
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const Kst::CPtr<Image::IRegion> region = Folian::CreateRegion(page->GetImageRect());
    int linesCount = 0;
    for (auto _ : state) {
        Folian::CLinesExtractor extractor(region.Ptr(), page.Ptr());
        Folian::CExtractedLines result;
        extractor.Extract(result);
        linesCount = result.Lines.Size();
    }
    state.counters["words"] = static_cast<double>(maker.Description.Words.size());
    state.counters["lines"] = linesCount;
}
BENCHMARK(extractLines)->Unit(benchmark::kMillisecond);

}
