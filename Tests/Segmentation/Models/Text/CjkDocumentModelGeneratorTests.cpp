/*
 * Checks how a page with vertical East Asian text becomes one document model instance made of
 * parts. Horizontal areas are read on the page itself and vertical ones on a turned copy, and the
 * results come back in the coordinates of the original page. The fixture collects words in a page
 * maker, builds the page, prepares a generator and takes its single instance. The tests then look
 * at the parts, the order and direction of the blocks, and the measures combined from the parts.
 */
#include "Models/Text/CjkDocumentModelGenerator.h"
#include "Models/Text/CjkDocumentModelInstance.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include "Session/AnalysisCaches.h"
#include "Support/Exceptions.h"
#include <gtest/gtest.h>
#include <LanguageKind.h>
#include <PageKind.h>
#include <RectTools.h>
#include <TextOrientation.h>

using namespace Folian;

namespace {

// Words added to the maker stay there, so a test can extend its page and search again. Each search
// replaces the page and the generator of the one before.
class CjkDocumentModelGeneratorTest : public testing::Test {
protected:
    CjkDocumentModelGeneratorTest() { maker.Description.LanguageKind = LGK_Japanese; }

    // Columns of two words from right to left.
    void addVertText(int left, int top, int columnsCount) {
        // Adds the rightmost column first, which is the reading order of vertical text. Columns
        // are 50 pixels apart, so 28 of them from 100 on start at 1450 down to 100.
        for (int i = columnsCount - 1; i >= 0; i--) {
            maker.AddVertWord(left + 50 * i, top, u"一二三四五");
            maker.AddVertWord(left + 50 * i, top + 175, u"六七八九十");
        }
    }

    // Asks with the worst quality as the limit, so that no instance is held back for being poor.
    // The second request has to return null, as the generator gives one instance for a page.
    Kst::CPtr<CDocumentModelInstance> find(unsigned flags = 0, TDocumentModel model = DM_TextOnlyModel) {
        page = maker.Build();
        generator = new CCjkDocumentModelGenerator;
        generator->EnsurePrepared(Support::MakeContext(page.Ptr(), GetModelsMask(model), flags));
        const Kst::CPtr<CDocumentModelInstance> instance = generator->GetNextInstance(CQuality::WorstQuality);
        EXPECT_EQ(generator->GetNextInstance(CQuality::WorstQuality), nullptr);
        return instance;
    }
    Kst::CArray<Kst::CPtr<const CFoundBlock>> getBlocks(const CDocumentModelInstance& instance) {
        Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
        instance.GetFoundLayout().GetLeafBlocks(blocks);
        return blocks;
    }
    static int getDirection(const CFoundBlock& block) {
        return Kst::ClassCast<const CFoundTextBlock>(&block).GetTextOrientation()->GetTextDirection();
    }
    // Compares with the page of the latest search, so it has to be called before another search
    // replaces that page. Otherwise untouched parts would seem turned as well.
    std::vector<bool> getPages(const CDocumentModelInstance& instance) { // whether each part was read on a turned page
        Kst::CArray<const CDocumentModelInstance*> parts;
        instance.CollectWrappedInstances(parts);
        std::vector<bool> areTurned;
        for (const CDocumentModelInstance* part : parts)
            areTurned.push_back(part->GetPageObjects() != page);
        return areTurned;
    }

    // Declared first and thus destroyed last: the caches are still there while the generator and
    // the page are released.
    const CAnalysisCachesScope caches;
    Support::CPageMaker maker;
    Kst::CPtr<Scrivo::IPageObjects> page;
    Kst::CPtr<CCjkDocumentModelGenerator> generator;
};

}

TEST_F(CjkDocumentModelGeneratorTest, ColumnsAreReadOnATurnedPage) {
    addVertText(200, 200, 10);
    const Kst::CPtr<CDocumentModelInstance> instance = find();
    EXPECT_EQ(getPages(*instance), std::vector<bool>({true}));
    EXPECT_EQ(instance->GetTextOrientation()->GetTextDirection(), 1);
    const auto blocks = getBlocks(*instance);
    ASSERT_EQ(blocks.Size(), 1);
    EXPECT_EQ(getDirection(*blocks[0]), 1);
    CSRect textRect;
    for (const Scrivo::CDescribedWord& word : maker.Description.Words)
        textRect.UnionRect(CSRect(word.Rect));
    // The words are given in coordinates of the upright page, so this fails if the block is left
    // in those of the turned copy.
    EXPECT_TRUE(blocks[0]->GetRect().IncludesRect(textRect));
}

TEST_F(CjkDocumentModelGeneratorTest, OtherLettersWereTurnedWithTheirLine) {
    maker.Description.LanguageKind = LGK_European;
    addVertText(200, 200, 10);
    const auto blocks = getBlocks(*find());
    ASSERT_EQ(blocks.Size(), 1);
    // The same columns on a page of another language are a vertical line of horizontal text. The
    // direction is 0, the block is still vertical, and which way it was turned stays undefined.
    EXPECT_EQ(getDirection(*blocks[0]), 0);
    const CFoundTextBlock& text = Kst::ClassCast<const CFoundTextBlock>(blocks[0].Ptr());
    EXPECT_TRUE(text.IsVertical());
    EXPECT_EQ(text.GetTextOrientation()->GetOrientation()->GetRotation(), Scrivo::RT_Undefined);
}

TEST_F(CjkDocumentModelGeneratorTest, OnePageOfMixedKindIsSureWhenItHasOneDirection) {
    maker.Options.PageKind = PGK_MixedDirection;
    // Builds the page anew at each call, since the rows are added between the two calls and a
    // prepared generator would not know them.
    const auto isSure = [this] {
        page = maker.Build();
        generator = new CCjkDocumentModelGenerator;
        generator->EnsurePrepared(Support::MakeContext(page.Ptr(), GetModelsMask(DM_TextOnlyModel)));
        return generator->IsNextInstanceSure();
    };
    // Vertical columns alone leave one direction, even though the page is declared to be mixed.
    // The rows added later bring a second one, and the instance is no longer sure.
    addVertText(100, 700, 28);
    EXPECT_TRUE(isSure());
    maker.AddColumn(100, 100, 1500, 8);
    EXPECT_FALSE(isSure());
}

TEST_F(CjkDocumentModelGeneratorTest, EachAreaKeepsItsDirection) {
    const CSRect rows(maker.AddColumn(100, 100, 1500, 8));
    addVertText(100, 700, 28);
    const Kst::CPtr<CDocumentModelInstance> instance = find();
    // Parts on the page itself come before those on the turned copy in this list.
    EXPECT_EQ(getPages(*instance), std::vector<bool>({false, true}));
    const auto blocks = getBlocks(*instance);
    ASSERT_EQ(blocks.Size(), 2);
    EXPECT_EQ(getDirection(*blocks[0]), 0);
    EXPECT_TRUE(blocks[0]->GetRect().IncludesRect(rows));
    EXPECT_EQ(getDirection(*blocks[1]), 1);
    EXPECT_GT(blocks[1]->GetRect().Top, rows.Bottom);
    // The region of the whole instance has to be mapped back too, or it would not cover both
    // blocks.
    const CSRect regionRect(instance->GetRegion().GetBoundingRect());
    EXPECT_TRUE(regionRect.IncludesRect(UniteRects(blocks[0]->GetRect(), blocks[1]->GetRect())));

    // As one text the page runs as most of it does.
    const Kst::CPtr<CDocumentModelInstance> uniformInstance = find(AF_ProhibitMixedDirection);
    // With mixed directions prohibited the same page gives a single part instead of two.
    EXPECT_EQ(getPages(*uniformInstance).size(), 1u);
}

TEST_F(CjkDocumentModelGeneratorTest, EachAreaIsReadInItsPlace) {
    // Twelve columns at the upper right, rows to their left, then columns over the whole width and
    // a last line. The expected order takes the right area before the left one, as vertical text
    // is read, and then goes down.
    addVertText(900, 100, 12);
    maker.AddColumn(100, 100, 800, 8); // beside most of the text, where its lines go on
    addVertText(100, 600, 28);
    maker.AddLine(700, 1150, u"last");
    const auto blocks = getBlocks(*find());
    std::vector<int> directions;
    for (const Kst::CPtr<const CFoundBlock>& block : blocks)
        directions.push_back(getDirection(*block));
    ASSERT_EQ(directions, std::vector<int>({1, 0, 1, 0}));
    EXPECT_GT(blocks[0]->GetRect().Left, blocks[1]->GetRect().Right);
    EXPECT_GT(blocks[2]->GetRect().Top, blocks[1]->GetRect().Bottom);
}

TEST_F(CjkDocumentModelGeneratorTest, TextModesReadBothDirections) {
    maker.AddColumn(100, 100, 1500, 8);
    addVertText(100, 700, 28);
    // Either text mode has to find both directions, with and without the thorough mode, which
    // makes four searches of the same page.
    for (const auto& [flag, model] :
        {std::pair(AF_TextOnlyAnalysis, DM_TextOnlyModel), std::pair(AF_TextExtractionAnalysis, DM_TextExtraction)}) {
        for (const unsigned speedFlag : {0U, static_cast<unsigned>(AF_ThoroughMode)}) {
            const Kst::CPtr<CDocumentModelInstance> instance = find(flag | speedFlag, model);
            ASSERT_EQ(getPages(*instance), std::vector<bool>({false, true}));
            std::vector<int> directions;
            for (const Kst::CPtr<const CFoundBlock>& block : getBlocks(*instance))
                directions.push_back(getDirection(*block));
            EXPECT_EQ(directions, std::vector<int>({0, 1})) << flag;
        }
    }
}

TEST_F(CjkDocumentModelGeneratorTest, RowsNeedNoTurnedPage) {
    maker.AddColumn(100, 100, 1500, 8);
    EXPECT_EQ(getPages(*find()), std::vector<bool>({false}));
    addVertText(100, 700, 28);
    // On a page of scattered text the columns do not lead to a turned copy, although they are the
    // same as in the other tests.
    maker.Options.PageKind = PGK_ScatteredText;
    EXPECT_EQ(getPages(*find()), std::vector<bool>({false}));
}

TEST_F(CjkDocumentModelGeneratorTest, GeneratorsOfAPageShareItsTurnedCopy) {
    addVertText(200, 200, 10);
    page = maker.Build();
    // Returns a counted pointer, so both copies are alive when they are compared. Equal addresses
    // then mean one shared copy, not memory that was used again.
    const auto getTurnedPage = [this] {
        const Kst::CPtr<CDocumentModelGenerator> other = new CCjkDocumentModelGenerator;
        other->EnsurePrepared(Support::MakeContext(page.Ptr(), GetModelsMask(DM_TextOnlyModel)));
        const Kst::CPtr<CDocumentModelInstance> instance = other->GetNextInstance(CQuality::WorstQuality);
        Kst::CArray<const CDocumentModelInstance*> parts;
        instance->CollectWrappedInstances(parts);
        return Kst::CPtr<Scrivo::IPageObjects>(parts.First()->GetPageObjects());
    };
    EXPECT_EQ(getTurnedPage(), getTurnedPage());
    // The fixture already holds the caches, and creating this one a second time is an error.
    EXPECT_TRUE(Support::IsInternalError(&CCjkDocumentModelGenerator::CreateCache));
}

TEST(CjkDocumentModelInstance, MeasuresOfThePartsCountByTheirArea) {
    // Fixes the quality, the rectangle and the kernel height of a part, so that the combined
    // values can be worked out by hand.
    class CMeasuredInstance : public Support::CTestInstance {
    public:
        CMeasuredInstance(const CDocumentModelContext& context, CQuality quality, const CSRect& rect, int height,
            TDocumentModel model = DM_SingleColumnModel)
            : CTestInstance(context, quality, model, rect), height(height) {}
        int GetKernelHeight() const override { return height; }

    private:
        const int height;
    };
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
    const Kst::CPtr<Scrivo::IPageObjects> turnedPage = page->CreateTurnedCopy(
        *CreateRegion(page->GetImageRect()), Scrivo::RT_Counterclockwise, 2, false, false, false);
    const CDocumentModelContext context = Support::MakeContext(page.Ptr());
    const CDocumentModelContext turnedContext = Support::MakeContext(turnedPage.Ptr());
    // Takes the parts on the upright page first, then those on the turned page. The areas are
    // 10,000 and 360,000 pixels upright, and 30,000 and none turned.
    const CCjkDocumentModelInstance instance(context,
        {new CMeasuredInstance(context, 400, {0, 0, 100, 100}, 20),
            new CMeasuredInstance(context, 0, {200, 0, 800, 600}, -1, DM_EmptyPageModel)},
        {new CMeasuredInstance(turnedContext, 800, {0, 0, 100, 300}, 14),
            new CMeasuredInstance(turnedContext, 800, {}, 12)},
        turnedPage.Ptr());
    // The empty page model has quality 0 and would pull the result down if its whole area counted.
    // With one pixel it is 28,000,000 / 40,001 = 699.98, cut to 699.
    EXPECT_EQ(instance.GetRawQuality(), CQuality(699)); // (400 + 3 * 800) / 4, and a pixel of the empty part
    // This is the height of the largest part that has one, not a mean, which would be 15.5. The -1
    // of the empty page part is left out in spite of its area.
    EXPECT_EQ(instance.GetKernelHeight(), 14);
    EXPECT_EQ(instance.GetInterlineDistance(), -1);
    EXPECT_EQ(instance.GetTextOrientation()->GetTextDirection(), 0); // the empty part is the largest
    // The turned part lies at the origin of its own page and has to arrive at x = 1600 on the
    // original. Either order of its sides is accepted.
    EXPECT_TRUE(instance.GetRegion().ContainsRect({1500, 0, 1600, 300}) ||
        instance.GetRegion().ContainsRect({1300, 0, 1600, 100}));
}
