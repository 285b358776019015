#include "Finders/Separators/SeparatorsBoxesBuilder.h"
#include "Finders/Separators/SeparatorsBoxesBuildingParams.h"
#include <benchmark/benchmark.h>
#include <RegionTools.h>
#include <Separators.h>

// Boxes of four rules each, as on a form. From each size to the next the time may grow by the power 1.2 of the boxes.
namespace {

using namespace Folian;

void buildBoxes(benchmark::State& state) {
    constexpr int Size = 60;
    constexpr int Step = 100;
    const int rowsCount = static_cast<int>(state.range(0));
    Kst::CArray<Kst::CPtr<CBlackSeparator>> rules;
    for (int row = 0; row < rowsCount; row++) {
        for (int column = 0; column < rowsCount; column++) {
            const int x = Step * column;
            const int y = Step * row;
            for (const CSRect& rect : {CSRect(x, y, x + Size, y + 2), CSRect(x, y + Size - 2, x + Size, y + Size)})
                rules.Add(new CBlackSeparator(rect, false));
            for (const CSRect& rect : {CSRect(x, y, x + 2, y + Size), CSRect(x + Size - 2, y, x + Size, y + Size)})
                rules.Add(new CBlackSeparator(rect, true));
        }
    }
    const Kst::CPtr<Image::IRegion> area = CreateRegion({0, 0, Step * rowsCount, Step * rowsCount});
    Kst::CArray<CSeparatorsBox> boxes;
    for (auto _ : state) {
        CSeparatorsBoxesBuilder builder(area.Ptr(), 300, {}, {});
        builder.GetParams().SetOpenBoxesAllowed(true);
        for (const Kst::CPtr<CBlackSeparator>& rule : rules)
            builder.AddBlackSeparator(rule.Ptr());
        builder.BuildBoxes(boxes, nullptr);
    }
    state.counters["boxes"] = boxes.Size();
}
BENCHMARK(buildBoxes)->Arg(16)->Arg(32)->Arg(64)->Unit(benchmark::kMillisecond);

}
