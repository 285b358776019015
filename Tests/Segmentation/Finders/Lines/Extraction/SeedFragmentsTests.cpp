#include "Finders/Lines/Extraction/FragmentsIntake.h"
#include "Finders/Lines/Extraction/LinesExtractionContext.h"
#include "Finders/Lines/Extraction/SeedFragments.h"
#include "Segmentation/Objects/Text/LineMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <RegionTools.h>
#include <TextLayer.h>

using namespace Folian;

namespace {

Kst::CPtr<Scrivo::IPageObjects> makePage(bool isDigital) {
    Support::CPageMaker maker(400, 200);
    maker.Options.InfoKind = isDigital ? 2 : 0;
    return maker.Build();
}

// Any text run will do.
Kst::CPtr<IXTextRun> getTextRun() {
    Support::CPageMaker maker(400, 200);
    maker.AddLine(50, 100, u"word");
    maker.Options.HasTextLayer = true;
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const CWordFragment* const word = page->GetExtractedObjects()->GetXWords()[0];
    return Kst::ClassCast<CXTextRunObjectInfo>((*word->GetXObjectInfo())[0]).GetRun();
}

Kst::CPtr<CWordFragment> makeWord(const CSRect& rect, int length) {
    static const Kst::CPtr<IXTextRun> run = getTextRun();
    const Kst::CPtr<CWordFragment> word = Support::CLineMaker().MakeWord(rect);
    word->SetKernelLines(rect.Top, rect.Bottom);
    word->SetXObjectInfo(new CXObjectInfo);
    word->GetXObjectInfo()->AddItem(new CXTextRunObjectInfo(run.Ptr(), 5, 5 + length));
    return word;
}

}

TEST(SeedFragments, AreTextAndNoMarks) {
    const Kst::CPtr<Scrivo::IPageObjects> page = makePage(false);
    const Kst::CPtr<Image::IRegion> region = CreateRegion({0, 0, 400, 200});
    const struct {
        int Quality, SecondQuality;
        bool IsSeed;
    } cases[] = {
        {896, 1024, true},
        {491, 1024, true},
        {490, 513, false},
        {490, 512, true},
        {307, 512, true},
        {306, 0, false},
    };
    for (const auto& test : cases) {
        const Kst::CPtr<CWordFragment> word = Support::CLineMaker().MakeWord({10, 10, 50, 30});
        word->SetQuality(test.Quality);
        word->SetSecondQuality(test.SecondQuality);
        CLinesExtractionContext context(region.Ptr(), page.Ptr(), nullptr, false);
        TakeFragments(context, {word});
        CFragmentsList seeds;
        CollectSeedFragments(context, seeds);
        EXPECT_EQ(seeds.Size(), test.IsSeed) << test.Quality;
    }
}

TEST(SeedFragments, LeaveOutLargeCharactersOfDigitalPages) {
    // Beside three words with kernels of ten pixels.
    const struct {
        bool IsDigital;
        CSRect Rect;
        int Length;
        bool IsSeed;
    } cases[] = {
        {true, {10, 10, 30, 35}, 2, false},
        {true, {10, 10, 30, 35}, 3, true},
        {true, {10, 10, 30, 34}, 2, true},
        {true, {10, 10, 106, 35}, 1, true}, // reaches over an ordinary word
        {true, {10, 10, 105, 35}, 1, false},
        {false, {10, 10, 30, 35}, 2, true},
    };
    const Kst::CPtr<Image::IRegion> region = CreateRegion({0, 0, 400, 200});
    for (const auto& test : cases) {
        const Kst::CPtr<Scrivo::IPageObjects> page = makePage(test.IsDigital);
        CLinesExtractionContext context(region.Ptr(), page.Ptr(), nullptr, false);
        TakeFragments(context,
            {makeWord({100, 10, 150, 20}, 5), makeWord({100, 25, 150, 35}, 5), makeWord({200, 10, 250, 20}, 5),
                makeWord(test.Rect, test.Length)});
        CFragmentsList seeds;
        CollectSeedFragments(context, seeds);
        EXPECT_EQ(seeds.Size(), test.IsSeed ? 4 : 3) << test.Rect.Right << ' ' << test.Length;
    }
}

TEST(SeedFragments, CrossInterlines) {
    // The kernels are [20, 40) and [50, 70). At 300 dpi a fragment must reach more than six pixels into both.
    const struct {
        CSRect Rect;
        bool IsCrossing;
    } cases[] = {
        {{10, 33, 30, 57}, true},
        {{10, 34, 30, 57}, false},
        {{10, 33, 30, 56}, false},
    };
    const Kst::CPtr<Scrivo::IPageObjects> page = makePage(false);
    const Kst::CPtr<Image::IRegion> region = CreateRegion({0, 0, 400, 200});
    for (const auto& test : cases) {
        const Kst::CPtr<CWordFragment> word = Support::CLineMaker().MakeWord(test.Rect);
        CLinesExtractionContext context(region.Ptr(), page.Ptr(), nullptr, false);
        TakeFragments(context, {word});
        MarkCrossingFragments(context, {{20, 40}, {50, 70}});
        EXPECT_EQ(IsFragmentFree(*word), !test.IsCrossing) << test.Rect.Top << ' ' << test.Rect.Bottom;
    }
}
