/*
 * Checks that a page with one picture is taken as a picture and that empty or printed pages are
 * not. The helper builds the page, completes the context, prepares the generator and returns its
 * first instance, or null if there is none. The same drawing can be run again with other flags.
 */
#include "Finders/PageCuts/RxycPage.h"
#include "FoundLayout/FoundLayout.h"
#include "Models/SpecialPages/OnePictureDocumentModelGenerator.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>

using namespace Folian;

namespace {

Kst::CPtr<CDocumentModelInstance> generate(const Support::CPageMaker& maker, unsigned flags = 0) {
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    CDocumentModelContext context = Support::MakeContext(page.Ptr(), 0, flags);
    // The generator is prepared with this context, so the cuts of the page have to be in it before
    // EnsurePrepared.
    context.SetRxycPage(
        new CRxycPage(context.GetAnalysedArea(), page->GetExtractedObjects(), page->GetPageInfo(), {}, true));
    const Kst::CPtr<COnePictureDocumentModelGenerator> generator = new COnePictureDocumentModelGenerator(true);
    generator->EnsurePrepared(context);
    return generator->GetNextInstance(0);
}

}

TEST(OnePictureModel, TakesAPhotographForWhatItIs) {
    Support::CPageMaker maker;
    maker.AddPicture({200, 200, 1400, 1000});
    const Kst::CPtr<CDocumentModelInstance> instance = generate(maker);
    ASSERT_TRUE(instance != nullptr);
    const CSRect& rect = Kst::ClassCast<const COnePictureDocumentModelInstance>(instance).GetPicture().GetRect();
    // The borders are found in the image and may differ from the drawn ones by some pixels.
    EXPECT_NEAR(rect.Left, 200, 20);
    EXPECT_NEAR(rect.Bottom, 1000, 20);
    EXPECT_GT(instance->GetQuality(), 500);
    // The page is the same as above, so the flag alone makes the difference.
    EXPECT_TRUE(generate(maker, AF_ProhibitPictures) == nullptr);
}

TEST(OnePictureModel, TextIsNoPicture) {
    Support::CPageMaker maker;
    EXPECT_TRUE(generate(maker) == nullptr);
    maker.AddColumn(100, 100, 1500, 20);
    EXPECT_TRUE(generate(maker) == nullptr);
}
