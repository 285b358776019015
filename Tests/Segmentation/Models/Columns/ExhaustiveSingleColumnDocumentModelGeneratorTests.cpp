/*
 * Pins down when an exhaustive search for a single column becomes superfluous because another
 * model has already explained the page well enough. The fixture builds finished instances of other
 * models, and isNeeded hands them to a generator that has been prepared on an area it refuses to
 * search, so the answer depends on the given instance alone. The last test takes the opposite way:
 * it lets the generator run on a real page and counts how often it asks its callback whether to go
 * on.
 */
#include "Finders/PageCuts/RxycPage.h"
#include "Finders/TextColumns/TextColumnAnalyzer.h"
#include "Models/Columns/ExhaustiveSingleColumnDocumentModelGenerator.h"
#include "Models/Columns/MultyColumnDocumentModelInstance.h"
#include "Models/Columns/SingleColumnDocumentModelInstance.h"
#include "Models/SpecialPages/OnePictureDocumentModelGenerator.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include "Session/AnalysisCaches.h"
#include "Support/ColumnMaker.h"
#include <AnalysisCallback.h>
#include <gtest/gtest.h>

using namespace Folian;

namespace {

// Never cancels, so a run goes to its natural end and Count tells how often it could have been
// stopped.
class CCountingCallback : public IAnalysisCallback {
public:
    bool ShouldContinue(int) override {
        Count++;
        return true;
    }
    void Notify(int, const Kst::CUnicodeString&, Kst::IObject*) override {}

    int Count = 0;
};

constexpr CSRect FirstLine(10, 50, 90, 55); // 16 times as long as high

class ExhaustiveSingleColumn : public testing::Test {
protected:
    using CColumn = Kst::CPtr<CTextColumnDocumentModelObject>;

    // Must stay above context: members are initialized in the order of their declaration, and
    // context is made from the page of maker.
    const Support::CColumnMaker maker;
    const CDocumentModelContext context = Support::MakeContext(maker.Page.Ptr());

    CColumn makeText(TParagraphAlignment alignment = PA_Left, const CSRect& firstLine = FirstLine) const {
        return maker.MakeColumn({maker.MakeParagraph(firstLine, 6, alignment)});
    }
    CColumn makeIllustratedText() const {
        return maker.MakeColumn({maker.MakeParagraph(FirstLine, 6), maker.MakePicture({10, 100, 90, 130})});
    }
    Kst::CArray<CIncutEntry> makeIncuts(bool hasIncut) const {
        Kst::CArray<CIncutEntry> incuts;
        // The flag serves as the size: false leaves the array empty and the loop below does
        // nothing, true gives one incut.
        incuts.SetSize(hasIncut);
        for (CIncutEntry& incut : incuts)
            incut.Instance = new Support::CTestInstance(context, 1024);
        return incuts;
    }
    // Whether the model is still needed when there is an instance.
    bool isNeeded(const Kst::CPtr<CDocumentModelInstance>& instance) const {
        const Kst::CPtr<CExhaustiveSingleColumnDocumentModelGenerator> generator =
            new CExhaustiveSingleColumnDocumentModelGenerator;
        CDocumentModelContext emptyContext = context;
        // Two rectangles with white from x 5 to 20 between them make an area of several pieces.
        // The generator then has no instance of its own to offer, which the expectation on the
        // quality bound confirms before the verdict is asked for.
        emptyContext.SetAnalysedArea(CreateRegionFromRects(Kst::CArray<CSRect>{{0, 0, 5, 5}, {20, 0, 25, 5}}).Ptr());
        generator->EnsurePrepared(emptyContext);
        EXPECT_EQ(generator->GetNextQualityBound(), CQuality::WorstQuality); // never looks at several areas
        return generator->IsInstanceAcceptable(*instance);
    }
    bool isNeededAfterColumn(const CColumn& column, int quality, bool hasIncut = false) const {
        // Named so that the array outlives the construction of the instance, whatever that keeps
        // of it.
        const Kst::CArray<CIncutEntry> incuts = makeIncuts(hasIncut);
        return isNeeded(new CSingleColumnDocumentModelInstance(context, column.Ptr(), incuts, quality));
    }
    bool isNeededAfterColumns(const CColumn& column, int quality, bool hasIncut = false) const {
        CColumnSet columnSet;
        columnSet.Columns.Add(column);
        columnSet.Incuts = makeIncuts(hasIncut);
        return isNeeded(new CMultyColumnDocumentModelInstance(context, columnSet, quality, PA_Left));
    }
};

}

TEST_F(ExhaustiveSingleColumn, GivesWayToAGoodColumn) {
    // Without an incut the limit for plain text is 512 of 1024, half the best quality. An incut
    // lowers it, as 511 is then enough.
    EXPECT_FALSE(isNeededAfterColumn(makeText(), 512));
    EXPECT_TRUE(isNeededAfterColumn(makeText(), 511));
    EXPECT_FALSE(isNeededAfterColumn(makeText(), 511, true));
    EXPECT_TRUE(isNeededAfterColumn(makeIllustratedText(), 1000)); // the picture has no frame
}

TEST_F(ExhaustiveSingleColumn, GivesWayToGoodColumns) {
    // 74 wide and 5 high, so 14.8 times as long as high, against 16 times for FirstLine. Lines
    // this short are held to a stricter standard below.
    const CSRect shortLine(10, 50, 84, 55);
    const struct {
        CColumn Column;
        int Quality;
        bool HasIncut;
        bool IsNeeded;
    } cases[] = {
        {makeText(PA_Justified, shortLine), 820, true, false},
        {makeText(PA_Justified, shortLine), 819, false, true},
        {makeText(PA_Left, shortLine), 1000, false, true},
        {makeText(), 717, false, false},
        {makeText(), 717, true, true},
        {makeText(), 716, false, true},
        {makeIllustratedText(), 615, false, false},
        {makeIllustratedText(), 614, false, true},
    };
    // Taken by reference, because the message subtracts addresses to print the index of the
    // failing row; a copy would not lie within the array.
    for (const auto& test : cases)
        EXPECT_EQ(isNeededAfterColumns(test.Column, test.Quality, test.HasIncut), test.IsNeeded) << &test - cases;
}

TEST_F(ExhaustiveSingleColumn, GivesWayToAFramedPicture) {
    const auto isNeededAfterPicture = [this](const CSRect& frame) {
        const auto picture = maker.MakePicture({20, 20, 180, 180});
        CSeparatorsBox box;
        box.Rect = frame;
        picture->SetSeparatorsBox(box);
        // Comes after the box is set, so that whatever it recomputes already takes the frame into
        // account.
        picture->UpdateRect();
        return isNeeded(new COnePictureDocumentModelInstance(context, picture.Ptr(), 1024));
    };
    // An empty frame counts as none. The second frame runs 2 pixels outside the picture on all
    // four sides, and then the search can be spared.
    EXPECT_TRUE(isNeededAfterPicture({}));
    EXPECT_FALSE(isNeededAfterPicture({18, 18, 182, 182}));
}

TEST_F(ExhaustiveSingleColumn, IsNeededAfterOtherModels) {
    // A quality of 1024 is not enough by itself: the kind of model counts too.
    EXPECT_TRUE(isNeeded(new Support::CTestInstance(context, 1024, DM_TextOnlyModel)));
}

TEST(ExhaustiveSingleColumnModel, CanBeCancelledBetweenItsSteps) {
    // Declared first and so destroyed last, after the page, the context and the generator that
    // work while it is open.
    const CAnalysisCachesScope caches;
    Support::CPageMaker maker;
    for (const int top : {100, 400, 700})
        maker.AddColumn(200, top, 1400, 4);
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const Kst::CPtr<CCountingCallback> callback = new CCountingCallback;
    CDocumentModelContext context = Support::MakeContext(page.Ptr());
    // The callback and the page cuts have to be in the context before EnsurePrepared receives it.
    context.SetAnalysisCallback(callback.Ptr());
    context.SetRxycPage(
        new CRxycPage(context.GetAnalysedArea(), page->GetExtractedObjects(), page->GetPageInfo(), {}, true));
    const Kst::CPtr<CDocumentModelGenerator> generator = new CExhaustiveSingleColumnDocumentModelGenerator;
    generator->EnsurePrepared(context);
    int callsCount = 0;
    // The instances themselves are ignored. The loop ends when the generator has nothing left
    // above quality 0, so a generator that never ran dry would hang here.
    for (; generator->HasNextInstanceAbove(0); callsCount++)
        generator->GenerateNextInstance(0);
    // More than one call shows that the work is cut into steps. More polls than calls show that
    // the callback is asked more often than once a step; polls made during EnsurePrepared are
    // counted as well.
    EXPECT_GT(callsCount, 1);
    EXPECT_GT(callback->Count, callsCount);
}
