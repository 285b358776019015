#include "Finders/PageCuts/RxycPage.h"
#include "Finders/TextColumns/TextColumnAnalyzer.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include "Support/PageMaker.h"
#include <benchmark/benchmark.h>
#include <ExtractedObjects.h>
#include <RegionTools.h>

namespace {

using namespace Folian;

constexpr int ParagraphLines = 8;

// One column of so many lines, in paragraphs.
void analyzeTextColumn(benchmark::State& state) {
    const int linesCount = static_cast<int>(state.range(0));
    Support::CPageMaker maker(1000, 11 * linesCount + 100, 100);
    maker.TextSize = 4;
    int top = 20;
    for (int i = 0; i < linesCount; i += ParagraphLines) {
        maker.AddColumn(50, top, 900, ParagraphLines, i % 3 == 0);
        top += ParagraphLines * maker.GetLineStep() + 6;
    }
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const IExtractedObjects& objects = *page->GetExtractedObjects();
    const Kst::CPtr<Image::IRegion> area = CreateRegion(objects.GetPageRect());
    int objectsCount = 0;
    for (auto _ : state) {
        const Kst::CPtr<CRxycPage> rxycPage =
            new CRxycPage(area.Ptr(), page->GetExtractedObjects(), page->GetPageInfo(), {}, true);
        CTextColumnAnalyzer analyzer(area.Ptr(), rxycPage.Ptr(), page.Ptr(), nullptr, false, false, false);
        analyzer.SetKeepOnlyBestColumn(true);
        analyzer.Analyze();
        CTextColumnAnalyzer::CGeneratedColumn column;
        if (analyzer.GenerateColumns(10000, column))
            objectsCount = column.Column->GetObjects().Size();
    }
    state.counters["objects"] = objectsCount;
}
BENCHMARK(analyzeTextColumn)->Arg(180)->Arg(720)->Arg(2880)->Unit(benchmark::kMillisecond);

}
