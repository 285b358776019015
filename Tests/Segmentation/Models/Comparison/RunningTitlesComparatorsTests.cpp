/*
 * Compares pages whose running titles are set apart with readings that keep the same lines in a
 * text block, a column, an area or a table. The titled page wraps a common body in titles of
 * chosen quality. A title of quality 512 gives no votes by itself, as the first test shows, and
 * later tests use this value so that the votes come only from how the other reading treats the
 * line. Each comparator is asked through CReadingsMaker::Compare.
 */
#include "Models/Comparison/RunningTitlesComparators.h"
#include "Models/CompoundPage/CompoundPageDocumentModelInstance.h"
#include "Models/Text/CjkDocumentModelInstance.h"
#include "Models/Wrappers/RunningTitlesDocumentModelInstance.h"
#include "Objects/Text/RunningTitleDocumentModelObject.h"
#include "Segmentation/Models/Comparison/ReadingsMaker.h"

using namespace Folian;

namespace {

class RunningTitlesComparators : public testing::Test {
protected:
    using CInstance = Support::CReadingsMaker::CInstance;
    using CTitle = Kst::CPtr<CRunningTitleDocumentModelObject>;

    Support::CReadingsMaker readings;
    // Initialized after readings, whose context it needs, so the order of these two members
    // matters. Its text begins at 200, below the titles at the top.
    const CInstance body = readings.Make({readings.MakeText({100, 200, 1500, 1000})});

    // A default text quality means that none is known, which is not the same as 0: a title of 1024
    // gets 6 votes without one and -2 with 0.
    CTitle makeTitle(const CSRect& rect, CQuality quality, CQuality textQuality = CQuality()) const {
        const CTitle title = CRunningTitleDocumentModelObject::Create(readings.Objects.Page.Ptr());
        title->AddLine(readings.Objects.MakeLine(rect).Ptr());
        title->Complete();
        title->SetQuality(quality);
        title->SetTextQuality(textQuality);
        return title;
    }
    CInstance makeTitledPage(std::initializer_list<CTitle> topTitles) const {
        CRunningTitles titles;
        for (const CTitle& title : topTitles)
            titles.Top.Add(title);
        return new CRunningTitlesDocumentModelInstance(readings.Context, titles, body, 900);
    }
};

}

TEST_F(RunningTitlesComparators, TitlesByTheirQuality) {
    const CSRect rect(100, 100, 400, 120);
    // Without text quality the votes run evenly from -6 at 0 through 0 at 512 to 6 at 1024. A text
    // quality of 1024 makes up for a title quality of 0.
    for (const auto& [quality, textQuality, votes] : std::vector<std::tuple<CQuality, CQuality, int>>{
             {1024, {}, 6}, {512, {}, 0}, {0, {}, -6}, {0, 1024, 6}, {1024, 0, -2}})
        EXPECT_EQ(
            readings.Compare(CompareByRunningTitles, *makeTitledPage({makeTitle(rect, quality, textQuality)}), *body),
            votes);

    // Several count as their mean, and those that the other reading holds in a block do not count.
    const CTitle other = makeTitle({800, 100, 1000, 120}, 512);
    // The mean of 1024 and 512 is 768, halfway between 0 and 6 votes.
    EXPECT_EQ(readings.Compare(CompareByRunningTitles, *makeTitledPage({makeTitle(rect, 1024), other}), *body), 3);
    // The block surrounds the title by 10 pixels on each side, so this reading has the line as
    // well.
    const CInstance withTitle = readings.Make({readings.MakeText({90, 90, 410, 130})});
    EXPECT_EQ(readings.Compare(CompareByRunningTitles, *makeTitledPage({makeTitle(rect, 1024)}), *withTitle), 0);
}

TEST_F(RunningTitlesComparators, FirstLineOfAColumn) {
    const Support::CColumnMaker& objects = readings.Objects;
    const CSRect rect(100, 100, 300, 120);
    // At 512 the title is neutral, and the sign below depends on the first line of the column
    // alone.
    const CInstance titled = makeTitledPage({makeTitle(rect, 512)});
    // A small number far above the text is a title, the first of many equal lines is none.
    const CInstance apart =
        readings.MakeColumn({objects.MakeParagraph(rect, 1), objects.MakeParagraph({100, 400, 1500, 430}, 10)});
    const CInstance even = readings.MakeColumn({objects.MakeParagraph({100, 100, 300, 120}, 20)});
    EXPECT_GT(readings.Compare(CompareByRunningTitles, *titled, *apart), 0);
    EXPECT_LT(readings.Compare(CompareByRunningTitles, *titled, *even), 0);
}

TEST_F(RunningTitlesComparators, NarrowAreaFarBelowTheOthers) {
    // The area with the title is 100 wide, the rest 1400; its bottom lies 220 pixels, or 4 * 20 * 2.75, below their top.
    const CInstance rest = readings.Make({readings.MakeText({100, 100, 1500, 300})});
    const CInstance area = readings.Make({readings.MakeText({100, 300, 200, 320})});
    // Lies at the height of the narrow area, between 300 and 320, and is neutral by its quality.
    const CInstance titled = makeTitledPage({makeTitle({90, 305, 150, 315}, 512)});
    // Both models split the page into the same two areas, and they have to get the same votes.
    const CInstance pages[] = {new CCjkDocumentModelInstance(readings.Context, {rest, area}, {}, nullptr),
        new CCompoundPageDocumentModelInstance(readings.Context, {rest, area}, 900)};
    for (const CInstance& page : pages)
        EXPECT_EQ(readings.Compare(CompareByRunningTitles, *titled, *page), 4 * 4 + 8 * 3);
}

TEST_F(RunningTitlesComparators, NeighboursInOneBlock) {
    // The titles stand side by side, 600 pixels apart. One block over both merges them, while two
    // blocks keep them apart and cost nothing.
    const CSRect left(100, 100, 300, 120);
    const CSRect right(900, 100, 1000, 120);
    const CInstance together = readings.Make({readings.MakeText({90, 90, 1010, 130})});
    const CInstance apart =
        readings.Make({readings.MakeText({90, 90, 310, 130}), readings.MakeText({890, 90, 1010, 130})});
    // Only the right title changes, the left one stays at 1024. The votes follow the weaker of the
    // two: 2 at 1024, 1 at 768 and none at 512.
    for (const auto& [quality, votes] : std::vector<std::pair<CQuality, int>>{{1024, 2}, {768, 1}, {512, 0}}) {
        const CInstance titled = makeTitledPage({makeTitle(right, quality), makeTitle(left, 1024)});
        EXPECT_EQ(readings.Compare(CompareByMergedRunningTitles, *titled, *together), votes);
        EXPECT_EQ(readings.Compare(CompareByMergedRunningTitles, *titled, *apart), 0);
    }
}

TEST_F(RunningTitlesComparators, TextBeyondAKeyWithItsValue) {
    const Kst::CPtr<CFoundTableBlock> table = readings.MakeTable({90, 95, 600, 125}, {300}, {});
    // The numbers after the rectangle are the splits at the left, top, right and bottom of the
    // cell, with -1 for the border of the table. The key ends at vertical split 0, and the value
    // begins there.
    table->AddCell(new CFoundTableCell({100, 100, 250, 121}, -1, -1, 0, -1));
    table->AddCell(new CFoundTableCell({420, 100, 590, 120}, 0, -1, -1, -1));
    const CInstance keyValue = readings.Make({table});
    const struct {
        CSRect FirstLine; // of three, 20 pixels high
        int Votes;
    } cases[] = {
        {{100, 40, 400, 60}, 3}, // the key is a little higher than one line, the value is one
        {{100, 40, 450, 60}, 0}, // the value goes on as well
        {{100, 200, 250, 220}, 0},
    };
    for (const auto& test : cases) {
        const CInstance text = readings.MakeColumn({readings.Objects.MakeParagraph(test.FirstLine, 3)});
        EXPECT_EQ(readings.Compare(CompareByRTSplittedByKeyValue, *text, *keyValue), test.Votes);
    }
}
