/*
 * Feeds CShadowFinder a search context and checks the rectangle, the region and the statuses it
 * gives to single words. CTextPage makes its text lines the kernel; its Find scores them 1024 and
 * builds the context from Removed, so a test has to add its words and removed objects before that
 * call. The last test goes without scores and sets the inner area directly.
 */
#include "Finders/Shadows/ShadowFinder.h"
#include "Segmentation/Finders/Shadows/ShadowSearchMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

const CSRect Text(200, 200, 800, 1200);

// Twenty text lines in the middle of the page, sure to belong to the document.
class CTextPage : public Support::CShadowScene {
public:
    CTextPage() {
        // Tops run from 200 to 1150, so the last line ends at 1175 and not at 1200.
        for (int top = Text.Top; top < Text.Bottom; top += 50)
            AddLine(CSRect(Text.Left, top, Text.Right, top + 25));
        // Takes the words present now; what a test adds later is not in the kernel and gets no
        // score in Find.
        for (const CWordFragment* const word : AreaObjects.Words)
            ContextObjects.TextKernel->Objects.Add(word);
    }

    Kst::CPtrOwner<CShadowFinderResult> Find() {
        CShadowObjectScores scores;
        // Scores are keyed by the address of an object's rectangle, not by its value.
        for (const CRectangularArea* const object : ContextObjects.TextKernel->Objects)
            scores.Set(&object->GetRect(), 1024);
        context = CreateCreator().CreateSearchContext(scores, 1024, Removed);
        return CShadowFinder(*Area, *Page).Find(*context);
    }

    CShadowRemovedObjects Removed;

private:
    // Destroyed before Removed, from which it was made, as members go in reverse order of
    // declaration.
    Kst::CPtrOwner<CShadowSearchContext> context;
};

// From here to the end of the last line.
const CSRect TextLines(200, 200, 800, 1175);

}

TEST(ShadowFinder, LeavesNoiseInTheMarginsOutside) {
    CTextPage page;
    Kst::CArray<const CWordFragment*> noise;
    for (int top = 0; top < 1400; top += 40) {
        noise.Add(page.AddWord(CSRect(5, top, 35, top + 30), 50));
        noise.Add(page.AddWord(CSRect(970, top, 995, top + 30), 50));
    }
    const auto result = page.Find();
    ASSERT_NE(result, nullptr);
    EXPECT_EQ(result->Rect, TextLines);
    for (const CWordFragment* const word : noise)
        EXPECT_EQ(result->Statuses.Get(word), SOS_Outside);
    EXPECT_TRUE(result->Region->ContainsRect(TextLines));
    EXPECT_FALSE(result->Region->IntersectsRect(CSRect(0, 0, 100, 1400)));
}

TEST(ShadowFinder, KeepsGoodTextInTheMargins) {
    CTextPage page;
    const CWordFragment* const note = page.AddWord(CSRect(60, 600, 160, 625), 1000);
    const auto result = page.Find();
    ASSERT_NE(result, nullptr);
    EXPECT_EQ(result->Statuses.Get(note), SOS_Inside);
    // One word of quality 1000 moves the left edge from 200 to 60; the other edges stay with the
    // text.
    EXPECT_EQ(result->Rect, CSRect(60, 200, 800, 1175));
}

TEST(ShadowFinder, LeavesRemovedObjectsOutside) {
    CTextPage page;
    const CWordFragment* const note = page.AddWord(CSRect(60, 600, 160, 625), 1000);
    CShadowPunchHypothesis punchHole;
    punchHole.AddObject(note);
    page.Removed.PunchHoles.Add(&punchHole);
    const auto result = page.Find();
    EXPECT_EQ(result->Statuses.Get(note), SOS_Outside);
    EXPECT_EQ(result->Rect, TextLines);
}

TEST(ShadowFinder, FindsNothingOnAnEmptyPage) {
    Support::CShadowScene page;
    const auto context = page.CreateCreator().CreateSearchContext(CShadowObjectScores(), 0, CShadowRemovedObjects());
    EXPECT_EQ(CShadowFinder(*page.Area, *page.Page).Find(*context), nullptr);
}

TEST(ShadowFinder, SettlesWhatLiesOnOneSideForTheGreaterPart) {
    const struct {
        int Outside; // pixels of 100
        TShadowObjectStatus Status;
    } cases[] = {{24, SOS_Inside}, {25, SOS_Undecided}, {59, SOS_Undecided}, {60, SOS_Outside}};
    for (const auto& test : cases) {
        Support::CShadowSearch search({});
        search.Context.InnerAreas.Add(CSRect(200, 200, 800, 1200));
        const int left = 200 - test.Outside;
        // With Outside at 25 the word runs from 175 to 275, so 25 of its 100 columns lie left of
        // the inner area.
        const CWordFragment* const word = search.PutWord(CSRect(left, 600, left + 100, 620), 300);
        const auto result = CShadowFinder(*search.Area, *search.Page).Find(search.Context);
        ASSERT_NE(result, nullptr);
        EXPECT_EQ(result->Statuses.Get(word), test.Status) << test.Outside;
    }
}
