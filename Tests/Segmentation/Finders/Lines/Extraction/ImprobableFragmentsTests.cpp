/*
 * Checks which words are kept out of lines because they lie on a texture. The page has three
 * words, one wholly on a texture, one half on it and one clear of it. Excluding a fragment means
 * marking it as used, so the test counts the marks after the fragments were taken from the page.
 */
#include "Finders/Lines/Extraction/FragmentsIntake.h"
#include "Finders/Lines/Extraction/ImprobableFragments.h"
#include "Finders/Lines/Extraction/LinesExtractionContext.h"
#include "Support/PageMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <PageAreas.h>
#include <RegionTools.h>

using namespace Folian;

TEST(ImprobableFragments, ExcludesTextOnTextures) {
    Support::CPageMaker maker(400, 300);
    const Kst::CRect covered = maker.AddLine(50, 100, u"mesh");
    maker.AddLine(50, 200, u"half");
    const Kst::CRect half = maker.Description.Words.back().Rect;
    maker.Options.TextureAreas.Add(CSRect(covered));
    // Covers just the left half of the word, which is not enough to exclude it.
    maker.Options.TextureAreas.Add({half.Left, half.Top, (half.Left + half.Right) / 2, half.Bottom});
    maker.AddLine(200, 200, u"free");
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const Kst::CPtr<Image::IRegion> region = CreateRegion({0, 0, 400, 300});

    // The quality of the textures, -1024 when it is unknown, and what the caller asks for.
    const struct {
        CQuality Quality;
        bool UseProbabilities, UseAccurateProbabilities;
        int ExcludedCount;
    } cases[] = {
        {1024, true, true, 1},
        {780, true, true, 1},
        {760, true, true, 0},
        {1024, true, false, 0},
        {1024, false, true, 0},
        {CQuality::UndefinedQuality, true, true, 0},
    };
    for (const auto& test : cases) {
        for (CTextureArea* area : page->GetExtractedObjects()->GetTextureAreas())
            area->SetQuality(test.Quality);
        CLinesExtractionContext context(region.Ptr(), page.Ptr(), nullptr, false);
        context.Options.UseProbabilities = test.UseProbabilities;
        context.Options.UseAccurateProbabilities = test.UseAccurateProbabilities;
        // Must come before the exclusion, which works on the fragments of the context. They are
        // taken again for each case, so that no mark stays from the one before.
        TakeFragmentsOfPage(context);
        ExcludeImprobableFragments(context);
        int excludedCount = 0;
        for (const CWordFragment* fragment : *context.Fragments)
            excludedCount += IsFragmentUsed(*fragment);
        EXPECT_EQ(excludedCount, test.ExcludedCount);
    }
}
