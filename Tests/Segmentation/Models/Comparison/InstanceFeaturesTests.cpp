/*
 * Checks the features that AddInstanceFeatures computes for one reading of a page: lost words,
 * blocks and model, text probability and handwriting. Each test describes a page through the
 * maker, builds it, makes a context for it and asks for single features by name. Words and
 * handwriting are given as descriptions instead of being recognized, so the expected areas and
 * weights can be worked out by hand. The analysed area, where a test sets one, limits what the
 * ratios refer to.
 */
#include "FoundLayout/FoundPictureBlock.h"
#include "Models/Comparison/InstanceFeatures.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <PageInfo.h>
#include <WordFragment.h>

using namespace Folian;

namespace {

// The value of a feature; -1 when it was not added.
double getFeature(const CDocumentModelContext& context, const CDocumentModelInstance& instance, const char16_t* name) {
    // All features are computed again for each call. Some of them take the value -1 themselves, so
    // a result of -1 does not tell whether the feature was added.
    CTempObjectFeatures tempFeatures;
    AddInstanceFeatures(context, instance, tempFeatures);
    const CObjectFeatures features = tempFeatures.ToObjectFeatures();
    const int index = features.GetFeaturesSet().Find(name);
    return index == -1 ? -1 : features.GetValues()->GetAsDouble(index);
}

Kst::CPtr<CDocumentModelInstance> makeInstance(const CDocumentModelContext& context, const CSRect& rect) {
    return new Support::CTestInstance(context, 512, DM_SkewedModel, rect);
}

// Draws the word as a black rectangle and describes it at the same place, so that image and
// description agree. Words add up in the maker; both calls must come before Build().
void addDescribedWord(Support::CPageMaker& maker, const Kst::CRect& rect, int confidence) {
    maker.AddBlackRect(rect);
    Scrivo::CDescribedWord word;
    word.Rect = rect;
    word.Text = u"word";
    word.Confidence = confidence;
    maker.Description.Words.push_back(word);
}

}

TEST(InstanceFeatures, LostWordsWeighByQualityAndLength) {
    // The instance ends at x = 800. A lost word weighs its length in heights: 400 / 40 = 10, while
    // 50 / 40 = 1.25 counts 1. Confidence 50 is too low to count at all, and a word that sticks
    // out by 100 pixels weighs as much as one lost entirely.
    const struct {
        Kst::CRect Word;
        int Confidence;
        double Weight;
    } cases[] = {
        {{1000, 100, 1400, 140}, 100, 10}, {{1000, 100, 1400, 140}, 68, 6}, // quality 696: 613 / 1024 of 10, rounded
        {{1000, 100, 1400, 140}, 50, 0}, {{1000, 100, 1050, 140}, 100, 1}, {{100, 100, 500, 140}, 100, 0}, // not lost
        {{500, 100, 900, 140}, 100, 10}, // partly lost
    };
    for (const auto& test : cases) {
        // A new maker for each case, since a word added earlier would stay in the description and
        // count again.
        Support::CPageMaker maker;
        addDescribedWord(maker, test.Word, test.Confidence);
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        const CDocumentModelContext context = Support::MakeContext(page.Ptr());
        const Kst::CPtr<CDocumentModelInstance> instance = makeInstance(context, {0, 0, 800, 1200});
        // The position of the case in the array, printed on failure; this needs the loop to run by
        // reference.
        EXPECT_EQ(getFeature(context, *instance, u"LostTextWeight"), test.Weight) << &test - cases;
    }
}

TEST(InstanceFeatures, BlocksModelAndPage) {
    Support::CPageMaker maker;
    maker.Description.LanguageKind = 9;
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    CDocumentModelContext context = Support::MakeContext(page.Ptr());
    // This area is half of the page, hence the ratio of 0.5 expected below.
    context.SetAnalysedArea(CreateRegion({0, 0, 800, 1200}).Ptr());
    const Kst::CPtr<Support::CTestInstance> instance = new Support::CTestInstance(context, 512, DM_SkewedModel);
    instance->Layout = new CFoundLayout;
    instance->Layout->GetRoot()->AddBlock(new CFoundTextBlock(CreateRegion({0, 0, 100, 100}).Ptr()));
    instance->Layout->GetRoot()->AddBlock(
        new CFoundPictureBlock(CreateRegion({0, 200, 100, 300}).Ptr(), Scrivo::PIK_Screenshot));

    // Quality is 512 / 1024. The block of kind PIK_Screenshot counts as a screenshot but not as a
    // picture, so HasPicture stays 0. The context is made without the handwriting flags that the
    // last test passes, and HwFoundArea is -1.
    const std::pair<const char16_t*, double> features[] = {{u"Quality", 0.5}, {u"IsSkewedModel", 1},
        {u"IsSingleColumnModel", 0}, {u"IsID", 0}, {u"HasText", 1}, {u"TextBlocksCount", 1}, {u"HasScreenshot", 1},
        {u"HasPicture", 0}, {u"HasTable", 0}, {u"IsRtl", 1}, {u"IsRichDiacritics", 1}, {u"IsHieroglyphic", 0},
        {u"IsRectangularContextRegion", 1}, {u"ContextRegionAreaRatio", 0.5}, {u"IsBWImage", 1}, {u"HwFoundArea", -1},
        {u"MeanTextProbabilityByFLNet", 0}};
    for (const auto& [name, value] : features)
        EXPECT_EQ(getFeature(context, *instance, name), value) << Kst::CUtfConverter::ToUtf8(name);
}

TEST(InstanceFeatures, NetworkSeesTextInsideAndOutsideBlocks) {
    Support::CPageMaker maker;
    addDescribedWord(maker, {0, 0, 800, 80}, 100);
    Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    CDocumentModelContext context = Support::MakeContext(page.Ptr());
    context.SetAnalysedArea(CreateRegion({0, 0, 800, 160}).Ptr());
    // The word fills the upper 80 of the 160 analysed rows. An instance over that half sees 1, one
    // over both halves 0.5, and one over the lower half 0, with the whole word then outside it.
    EXPECT_EQ(getFeature(context, *makeInstance(context, {0, 0, 800, 80}), u"MeanTextProbabilityByFLNet"), 1);
    EXPECT_EQ(getFeature(context, *makeInstance(context, {0, 0, 800, 160}), u"MeanTextProbabilityByFLNet"), 0.5);
    EXPECT_EQ(getFeature(context, *makeInstance(context, {0, 80, 800, 160}), u"MeanTextProbabilityByFLNet"), 0);
    EXPECT_EQ(
        getFeature(context, *makeInstance(context, {0, 80, 800, 160}), u"MeanTextProbabilityOutOfTextBlocksFLNet"), 1);

    maker.Options.InfoKind = 2;
    page = maker.Build();
    // The context must be given the new page, or the check would still run on the one built
    // before. Its analysed area remains set.
    context.SetPageObjects(page.Ptr());
    EXPECT_EQ(getFeature(context, *makeInstance(context, {0, 0, 800, 80}), u"MeanTextProbabilityByFLNet"), -1);
}

TEST(InstanceFeatures, HandwritingIsFoundInPicturesOfIt) {
    Support::CPageMaker maker;
    maker.AddBlackRect({100, 100, 200, 200});
    addDescribedWord(maker, {100, 100, 200, 200}, 100);
    maker.Options.Handwriting.Add({100, 100, 200, 200});
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    CDocumentModelContext context = Support::MakeContext(page.Ptr(), 0, AF_NeedHandwrittenTexts | AF_ThoroughMode);
    context.SetAnalysedArea(CreateRegion({100, 100, 300, 300}).Ptr());
    const Kst::CPtr<Support::CTestInstance> instance = new Support::CTestInstance(context, 512);
    instance->Layout = new CFoundLayout;
    instance->Layout->GetRoot()->AddBlock(
        new CFoundPictureBlock(CreateRegion({100, 100, 200, 150}).Ptr(), Scrivo::PIK_SealOrSignature));
    // The analysed area is 200 x 200 = 40000 pixels and the handwriting 100 x 100. The picture
    // covers its upper half, 5000 pixels, so found and lost are both 5000 / 40000 = 0.125.
    EXPECT_EQ(getFeature(context, *instance, u"HwFoundArea"), 0.125);
    EXPECT_EQ(getFeature(context, *instance, u"HwLostArea"), 0.125);
}
