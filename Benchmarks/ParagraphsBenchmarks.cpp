#include "Finders/Lines/ExtractedLines.h"
#include "Finders/Paragraphs/ParagraphsBuilder.h"
#include "Finders/Paragraphs/TextBlockBuilder.h"
#include "Objects/Text/AdditionalTextBlock.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Segmentation/Objects/Text/LineMaker.h"
#include <benchmark/benchmark.h>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <Region.h>

// On a page of 5,000 words in 500 lines.
namespace {

using namespace Folian;

constexpr int LinesCount = 500;

// `raggedness` in pixels: how much the edges of the lines differ.
void buildParagraphs(benchmark::State& state) {
    const Support::CLineMaker maker;
    const int raggedness = static_cast<int>(state.range(0));
    CExtractedLines source;
    for (int i = 0; i < LinesCount; i++) {
        const int left = 100 + i * 37 % 11 * raggedness / 10 + (i % 7 == 0 ? 60 : 0);
        const int right = 1500 - i * 53 % 7 * raggedness / 6;
        const int top = 50 * i;
        source.Lines.Add(maker.MakeLine({left, top, right, top + 20 + i * 31 % 5 * raggedness / 40}));
    }
    int count = 0;
    for (auto _ : state) {
        CExtractedLines lines = source;
        CParagraphObjects paragraphs;
        CDropCaps releasedDropCaps;
        CParagraphsBuilder(maker.Page.Ptr(), lines).Build(paragraphs, releasedDropCaps);
        count = paragraphs.Size();
    }
    state.counters["paragraphs"] = count;
}
BENCHMARK(buildParagraphs)->Arg(0)->Arg(60)->Arg(200)->Unit(benchmark::kMillisecond);

void buildTextBlocks(benchmark::State& state) {
    Support::CPageMaker maker(2480, 3508);
    maker.TextSize = 10;
    constexpr int columnsCount = 4;
    constexpr int step = 2280 / columnsCount;
    for (int i = 0; i < columnsCount; i++)
        maker.AddColumn(100 + i * step, 100, 70 + (i + 1) * step, static_cast<int>(state.range(0)));
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    CTextBlockBuilder::CLines lines;
    for (CLineFragment* line : page->GetExtractedObjects()->GetLineFragments())
        lines.Add(line);
    int count = 0;
    for (auto _ : state) {
        Kst::CPointerArray<CAdditionalTextBlock> blocks;
        CTextBlockBuilder(page.Ptr(), lines, {}, {}).Build(blocks);
        count = blocks.Size();
    }
    state.counters["words"] = static_cast<double>(maker.Description.Words.size());
    state.counters["lines"] = lines.Size();
    state.counters["blocks"] = count;
}
BENCHMARK(buildTextBlocks)->Arg(8)->Arg(32)->Arg(128)->Unit(benchmark::kMillisecond);

}
