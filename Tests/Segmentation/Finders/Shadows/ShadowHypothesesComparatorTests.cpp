/*
 * Checks how CShadowHypothesesComparator picks a model and weighs its answer against what the page
 * holds. Fake classifiers registered under the three model names give a quality that the test
 * sets, so the outcome depends on that number, the rectangles of the two hypotheses and the marks
 * between them. The quality has to be set before each call of the comparator. A value of 512 is a
 * tie and leaves the decision to the page.
 */
#include "Finders/Shadows/ShadowFinder.h"
#include "Finders/Shadows/ShadowHypothesesComparator.h"
#include "Segmentation/Finders/Shadows/ShadowSceneMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <ObjectFactory.h>

using namespace Folian;

namespace {

// Answers as told, and remembers which of the three models was asked.
template <int Number> class CSorter : public IClassifier {
public:
    // Each instantiation of the template has statics of its own. The methods therefore name
    // CSorter<0> outright, so that the three models share one quality and one record of who was
    // asked.
    static inline int Quality = 512;
    static inline int LastAsked = 0;

    CSorter() { description.Targets = CClassificationTargets({u"FirstBetter", u"SecondBetter"}); }

    int Classify(const CObjectFeatures&) const override { return 0; }
    // Gives the same quality whichever target is asked for, and notes the number of the model on
    // the way.
    CQuality GetTargetQuality(const CObjectFeatures&, int) const override {
        CSorter<0>::LastAsked = Number;
        return CSorter<0>::Quality;
    }
    const CModelDescription& GetDescription() const override { return description; }

private:
    CModelDescription description;
};

class ShadowHypothesesComparator : public testing::Test {
protected:
    Support::CShadowScene scene;

    // The finder runs on the scene just to get a complete result; its rectangle and region are
    // then replaced, so that a test can choose them freely. Find has to return a result here,
    // since it is written to at once. The removed objects are present but empty.
    Kst::CPtrOwner<CShadowHypothesis> makeHypothesis(const CSRect& rect) const {
        Kst::CPtrOwner<CShadowHypothesis> hypothesis(new CShadowHypothesis);
        hypothesis->SearchContext = scene.CreateCreator().CreateBaseSearchContext();
        hypothesis->FinderResult = CShadowFinder(*scene.Area, *scene.Page).Find(*hypothesis->SearchContext);
        hypothesis->FinderResult->Rect = rect;
        hypothesis->FinderResult->Region = CreateRegion(rect);
        hypothesis->RemovedObjects.Reset(new CShadowRemovedObjects);
        return hypothesis;
    }
    CShadowHypothesesComparator makeComparator(
        const Kst::CPtr<Scrivo::IPageObjects>& page, bool findHandwriting) const {
        return {scene.Area.Ptr(), page.Ptr(), false, scene.ContextObjects, findHandwriting, nullptr, {}};
    }

private:
    // Members of the fixture, so they are set up anew for each test, before its body makes a
    // comparator.
    const Kst::CClassRegistrar<CSorter<0>> registrar0{u"Folian.Model.Folian.Shadow.HypothesesSorter.Recognizable"};
    const Kst::CClassRegistrar<CSorter<1>> registrar1{u"Folian.Model.Folian.Shadow.HypothesesSorter.NonRecognizable"};
    const Kst::CClassRegistrar<CSorter<2>> registrar2{u"Folian.Model.Folian.Shadow.HypothesesSorter.HandwritingsSave"};
};

}

TEST_F(ShadowHypothesesComparator, AsksTheModelOfTheLanguage) {
    const Kst::CPtrOwner<CShadowHypothesis> a = makeHypothesis({0, 0, 1000, 1400});
    const Kst::CPtrOwner<CShadowHypothesis> b = makeHypothesis({100, 100, 900, 1300});
    // Kinds 0 and 3 go to different models, but both to model 2 once handwriting is to be found:
    // that flag outweighs the language.
    const struct {
        int LanguageKind;
        bool FindHandwriting;
        int Model;
    } cases[] = {{0, false, 0}, {1, false, 0}, {8, false, 0}, {3, false, 1}, {9, false, 1}, {0, true, 2}, {3, true, 2}};
    for (const auto& test : cases) {
        Support::CPageMaker maker(1000, 1400);
        maker.Description.LanguageKind = test.LanguageKind;
        CShadowHypothesesComparator comparator = makeComparator(maker.Build(), test.FindHandwriting);
        CSorter<0>::Quality = 512;
        // An even 512 does not make the first one better; it takes 513.
        EXPECT_FALSE(comparator.IsFirstBetter(*a, *b));
        CSorter<0>::Quality = 513;
        EXPECT_TRUE(comparator.IsFirstBetter(*a, *b));
        EXPECT_EQ(CSorter<0>::LastAsked, test.Model) << test.LanguageKind;
    }
}

TEST_F(ShadowHypothesesComparator, DropsWhatIsNoRealChoice) {
    // Spots between x 900 and 960; five points are 21 pixels.
    Support::CPageMaker maker(1000, 1400);
    // The spots are 25 by 30 pixels, so they exceed those 21 pixels both ways.
    for (const int top : {300, 500, 700})
        maker.AddBlackRect({910, top, 935, top + 30});
    CShadowHypothesesComparator comparator = makeComparator(maker.Build(), false);
    // The limits lie 51 to either side of the tie. Equal rectangles lose the second one up to 512
    // + 51 = 563; different ones with nothing between them lose it from 512 - 51 = 461 on. In the
    // last two rows the spots decide at 512: the rectangle ending at 960 holds them, the one
    // ending at 900 does not, so swapping the two turns the answer round.
    const struct {
        CSRect First;
        CSRect Second;
        int Quality;
        bool IsDropped;
    } cases[] = {
        {{100, 100, 900, 1300}, {100, 100, 900, 1300}, 563, true}, // the same
        {{100, 100, 900, 1300}, {100, 100, 900, 1300}, 564, false},
        {{100, 100, 900, 1300}, {100, 100, 850, 1300}, 461, true}, // another rectangle, but nothing between
        {{100, 100, 900, 1300}, {100, 100, 850, 1300}, 460, false},
        {{100, 100, 960, 1300}, {100, 100, 900, 1300}, 512, true}, // the larger one has more
        {{100, 100, 900, 1300}, {100, 100, 960, 1300}, 512, false},
    };
    for (const auto& test : cases) {
        CSorter<0>::Quality = test.Quality;
        EXPECT_EQ(
            comparator.ShouldDropSecond(*makeHypothesis(test.First), *makeHypothesis(test.Second)), test.IsDropped)
            << test.Second.Right << ' ' << test.Quality;
    }
}

TEST_F(ShadowHypothesesComparator, KeepsTheChoiceOfMoreText) {
    Support::CPageMaker maker(1000, 1400);
    for (int baseLine = 200; baseLine < 1200; baseLine += 60)
        maker.AddLine(910, baseLine, u"on");
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    // Both images must come from the page that the comparator gets, and are set before it is made.
    scene.ContextObjects.NonTextImage = page->GetExtractedObjects()->GetRunLengthImage();
    scene.ContextObjects.TransposedNonTextImage = page->GetExtractedObjects()->GetTransposedImage();
    CShadowHypothesesComparator comparator = makeComparator(page, false);
    const Kst::CPtrOwner<CShadowHypothesis> narrow = makeHypothesis({100, 100, 900, 1300});
    const Kst::CPtrOwner<CShadowHypothesis> wide = makeHypothesis({100, 100, 1000, 1300});
    // The lines at x 910 lie in the strip from 900 to 1000 that only the wide rectangle covers.
    // With a tie from the model, that strip alone keeps the wide one and drops the narrow one.
    CSorter<0>::Quality = 512;
    EXPECT_FALSE(comparator.ShouldDropSecond(*narrow, *wide));
    EXPECT_TRUE(comparator.ShouldDropSecond(*wide, *narrow));
}
