/*
 * Runs CLayoutDocumentModelGenerator with test generators as its children, to see which children
 * it makes, nests, orders and excludes. CTestMakers registers one maker for each model, and each
 * maker builds a CTestGenerator from the global maps below. The children are made while the
 * generator is prepared, so a test has to fill the maps before it calls make(). After that it
 * either reads the tree with describe() or draws instances from the generator.
 */
#include "Models/Framework/LayoutDocumentModelGenerator.h"
#include "Models/Framework/ModelGeneratorMaker.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include <Classification.h>
#include <gtest/gtest.h>
#include <list>
#include <map>
#include <ObjectFactory.h>

using namespace Folian;
using Support::CTestGenerator;

namespace {

std::map<TDocumentModel, std::vector<int>> foundQualities; // what each model finds
// A model that a test does not name gets false here and an empty list above, because operator[]
// inserts the default value.
std::map<TDocumentModel, bool> sureModels;
std::map<TDocumentModel, int> acceptedModels;
bool wasOnlyModel = false;

// The model is a template parameter, so that each model has a plain function whose address can be
// registered.
template <TDocumentModel model> CDocumentModelGenerator* makeGenerator(const CModelGeneratorParams& params) {
    // Keeps the answer for the generator made last, and nothing resets it between tests.
    wasOnlyModel = params.IsOnlyModel;
    CTestGenerator* const generator = new CTestGenerator(foundQualities[model], model);
    generator->IsSure = sureModels[model];
    // Asks with count() first, as operator[] would insert 0, and the generator would then accept
    // model 0 alone instead of all models, which is -1.
    if (acceptedModels.count(model) != 0)
        generator->AcceptedModel = acceptedModels[model];
    return generator;
}

// All models have a generator while this lives.
class CTestMakers {
public:
    // The sequence runs from 0 to DocumentModelsCount - 1 and is unpacked at compile time into one
    // emplace_back for each model.
    CTestMakers() { addMakers(std::make_integer_sequence<int, DocumentModelsCount>()); }
    ~CTestMakers() {
        // The maps are global and outlive the fixture, so what is left here would reach the next
        // test.
        foundQualities.clear();
        sureModels.clear();
        acceptedModels.clear();
    }

private:
    // A list leaves each maker at its address when more are added, and never has to copy or move
    // one.
    std::list<CModelGeneratorMaker> makers;

    template <int... models> void addMakers(std::integer_sequence<int, models...>) {
        (makers.emplace_back(static_cast<TDocumentModel>(models), &makeGenerator<static_cast<TDocumentModel>(models)>),
            ...);
    }
};

class LayoutDocumentModelGeneratorTest : public testing::Test {
protected:
    // Belongs to the fixture, so the makers are registered before the body of a test runs and stay
    // until it has ended.
    const CTestMakers makers;
    Support::CPageMaker maker;

    Kst::CPtr<CLayoutDocumentModelGenerator> make(unsigned models, unsigned analysisFlags = 0) {
        const Kst::CPtr<CLayoutDocumentModelGenerator> generator = new CLayoutDocumentModelGenerator;
        // Prepares at once, because the children come from the requested models in the context.
        // The page is built anew on each call, so changes to the maker count from the next make()
        // on.
        generator->EnsurePrepared(Support::MakeContext(maker.Build().Ptr(), models, analysisFlags));
        return generator;
    }

    // The models of the children, a nested layout generator in brackets.
    static std::string describe(const COrDocumentModelGenerator& generator) {
        std::string text;
        for (int i = 0; i < generator.GetChildrenCount(); i++) {
            const CDocumentModelGenerator& child = generator.GetChild(i);
            // Nested generators are told apart by their type. Any other child has to be a
            // CTestGenerator, or the cast to a reference below throws std::bad_cast.
            if (const auto* const nested = dynamic_cast<const CLayoutDocumentModelGenerator*>(&child))
                text += "(" + describe(*nested) + ")";
            else
                text += std::to_string(dynamic_cast<const CTestGenerator&>(child).GetModel()) + " ";
        }
        return text;
    }
};

// Gives the place of a quality in the order of the test as its score.
class CTestRegressor : public IRegressor {
public:
    // Static, since the regressor is created through its registered class name and the test has no
    // object to hand the scores to.
    static inline std::map<int, double> Scores;

    CTestRegressor() { description.FeaturesSet.Add(u"Quality"); }
    double Regress(const CObjectFeatures& features) const override {
        // The feature holds the quality as a fraction of 1024. Dividing by a power of two loses
        // nothing, so 990/1024 times 1024 is 990 again and finds its key. A quality without a
        // score makes at() throw.
        return Scores.at(static_cast<int>(features.GetValues()->GetAsDouble(0) * 1024));
    }
    const CModelDescription& GetDescription() const override { return description; }

private:
    CModelDescription description;
};

}

TEST_F(LayoutDocumentModelGeneratorTest, OneChildForEachModelAndTheRestNested) {
    // The numbers in Children are model values, in the order of the children and not of the
    // values. A bracket can be empty, as in "6 ()". With DM_RtlModel only 3 is left, while
    // DM_CjkModel keeps the running titles, 6, ahead of 2. The last row takes these two out of the
    // mask because they cut the list short.
    const struct {
        unsigned Models;
        const char* Children;
    } cases[] = {
        {0, ""},
        {GetModelsMask(DM_SkewedModel, DM_InvertedModel, DM_PriceListModel), ""},
        {GetModelsMask(DM_SingleColumnModel, DM_MultyColumnModel), "8 10 ()"},
        {GetModelsMask(DM_SingleColumnModel, DM_EmergencyModel), "8 (27 )"},
        {GetModelsMask(DM_TwoPagesModel, DM_SingleColumnModel), "(8 ())"},
        {GetModelsMask(DM_RtlModel, DM_RunningTitlesModel, DM_SingleColumnModel), "3 "},
        {GetModelsMask(DM_CjkModel, DM_RunningTitlesModel, DM_SingleColumnModel), "6 2 "},
        {GetModelsMask(DM_RunningTitlesModel), "6 ()"},
        {GetModelsMask(
             DM_VexlorPageModel, DM_ShadowModel, DM_LegalPreprintedModel, DM_DocumentWithBlackLines, DM_KeyValueModel),
            "25 5 17 23 (21 ())"},
        {AllModelsMask & ~GetModelsMask(DM_TwoPagesModel, DM_RtlModel, DM_CjkModel),
            "25 5 17 23 (6 7 8 9 10 20 11 19 18 14 15 24 21 22 12 13 26 28 29 (27 ))"},
    };
    for (const auto& test : cases)
        EXPECT_EQ(describe(*make(test.Models)), test.Children);
}

TEST_F(LayoutDocumentModelGeneratorTest, DoublePageLeavesNothingElse) {
    // The same models give "(8 ())" in the table above; being sure is the only difference.
    sureModels[DM_TwoPagesModel] = true;
    EXPECT_EQ(describe(*make(GetModelsMask(DM_TwoPagesModel, DM_SingleColumnModel))), "4 ");
}

TEST_F(LayoutDocumentModelGeneratorTest, PicturesLearnWhetherTheyAreAlone) {
    make(GetModelsMask(DM_OnePictureModel));
    EXPECT_TRUE(wasOnlyModel);
    // DM_InvertedModel gets no child of its own, but it counts as a second model: the answer
    // depends on the mask, not on the number of children.
    make(GetModelsMask(DM_OnePictureModel, DM_InvertedModel));
    EXPECT_FALSE(wasOnlyModel);
}

TEST_F(LayoutDocumentModelGeneratorTest, CjkPagesOfMixedDirectionAreReadTwice) {
    maker.Description.LanguageKind = 5;
    maker.Options.PageKind = 5;
    EXPECT_EQ(describe(*make(GetModelsMask(DM_CjkModel))), "2 2 ");
    EXPECT_EQ(describe(*make(GetModelsMask(DM_CjkModel), AF_ProhibitMixedDirection)), "2 ");
}

TEST_F(LayoutDocumentModelGeneratorTest, LowestScoreComesFirstAndThenTheLastScored) {
    // The regressor is registered for as long as this object lives, so it has to come before
    // make() and outlast the drawing of instances.
    const Kst::CClassRegistrar<CTestRegressor> registrar(u"Folian.Model.Ranking.DocumentModelInstancesScoring");
    foundQualities[DM_SingleColumnModel] = {1000, 990, 980};
    // 1000 and 980 share the lowest score. The child finds 980 last, so it goes first, then 1000,
    // and 990 with 0.5 ends the list.
    CTestRegressor::Scores = {{1000, 0.2}, {990, 0.5}, {980, 0.2}};
    const auto generator = make(GetModelsMask(DM_SingleColumnModel));
    std::vector<int> order;
    while (const auto instance = generator->GetNextInstance(0))
        order.push_back(instance->GetRawQuality().GetValue());
    EXPECT_EQ(order, std::vector<int>({980, 1000, 990}));
}

TEST_F(LayoutDocumentModelGeneratorTest, SureChildExcludesTheOthers) {
    foundQualities[DM_SingleColumnModel] = {900, 890};
    foundQualities[DM_MultyColumnModel] = {895};
    const auto models = GetModelsMask(DM_SingleColumnModel, DM_MultyColumnModel);
    // All three are handed out, as 890 and 895 lie above 7/8 of 900, which is 787.
    EXPECT_EQ(Support::PullQualities(*make(models)).size(), 3u);
    sureModels[DM_SingleColumnModel] = true;
    // 895 of the other child is gone, but 890 stays: a sure child excludes others, not its own
    // further instances.
    EXPECT_EQ(Support::PullQualities(*make(models)).size(), 2u);
}

TEST_F(LayoutDocumentModelGeneratorTest, ChildrenGiveUpAfterInstancesThatTheyDoNotAccept) {
    foundQualities[DM_SingleColumnModel] = {900};
    foundQualities[DM_MultyColumnModel] = {890};
    foundQualities[DM_ExhaustiveSingleColumnModel] = {880};
    // This child accepts 900 of the single column but not 890 of DM_MultyColumnModel, so it gives
    // up before its own 880 is drawn.
    acceptedModels[DM_ExhaustiveSingleColumnModel] = DM_SingleColumnModel;
    const auto models = GetModelsMask(DM_SingleColumnModel, DM_MultyColumnModel, DM_ExhaustiveSingleColumnModel);
    EXPECT_EQ(Support::PullQualities(*make(models)).size(), 2u);
    // Has to come before the next make(), which copies the accepted model into the new child.
    acceptedModels.clear();
    EXPECT_EQ(Support::PullQualities(*make(models)).size(), 3u);
}

TEST_F(LayoutDocumentModelGeneratorTest, PreprintedPagesAreAskedBeforeShadows) {
    foundQualities[DM_ShadowModel] = {900};
    foundQualities[DM_LegalPreprintedModel] = {900};
    // Qualities are equal, so only the order of the children can put one first. Being sure, the
    // preprinted model then excludes the shadow model, and the second call finds nothing.
    sureModels[DM_LegalPreprintedModel] = true;
    const auto generator = make(GetModelsMask(DM_ShadowModel, DM_LegalPreprintedModel));
    EXPECT_EQ(generator->GetNextInstance(0)->GetModel(), DM_LegalPreprintedModel);
    EXPECT_EQ(generator->GetNextInstance(0), nullptr);
}
