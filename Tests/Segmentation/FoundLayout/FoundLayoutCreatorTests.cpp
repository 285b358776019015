/*
 * Builds document objects by hand, passes them through the layout creator and checks which blocks
 * come out, in what nesting and with what rectangles. The fixture makes the objects on the page of
 * its line maker, makeLayout runs one object through a new creator, and describe turns the tree of
 * blocks into a short string for comparison. The line maker's page and flags are shared state: a
 * test that needs its own page or inverted or vertical text must change them before it makes its
 * objects. The objects are calculated or finalized after their parts have been added and before
 * the creator sees them.
 */
#include "FoundLayout/FoundChartBlock.h"
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "FoundLayout/FoundTableBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "FoundLayout/TableBlocks.h"
#include "Objects/Charts/Chart.h"
#include "Objects/Charts/ChartDocumentModelObject.h"
#include "Objects/Marks/CheckmarkDocumentModelObject.h"
#include "Objects/Marks/HandwrittenMarkDocumentModelObject.h"
#include "Objects/Marks/SealSignatureDocumentModelObject.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include "Objects/Tables/IndependentCellsAgglomerate.h"
#include "Objects/Tables/RequisitesDocumentModelObject.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Objects/Tables/TwinTablesDocumentModelObject.h"
#include "Objects/Text/Caption.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/RunningTitleDocumentModelObject.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include "Objects/Text/UnconstrainedText.h"
#include "Segmentation/Objects/Text/LineMaker.h"
#include "Segmentation/Objects/Text/TextBlockMaker.h"
#include "Support/Exceptions.h"
#include "Support/TableMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <PageAreas.h>
#include <RegionTools.h>
#include <Separators.h>
#include <string>
#include <TextOrientation.h>

using namespace Folian;

namespace {

// Blocks grow by 6 pixels on this page.
class FoundLayoutCreator : public testing::Test {
protected:
    Support::CLineMaker maker;
    const Kst::CPtr<Image::IRegion> area = CreateRegion({0, 0, 1000, 1000});

    // Lines follow each other at a distance of 30 with the height of the given one, so a line from
    // 100 to 120 has its successor from 130 to 150 and the gap is 10. Several limits in the tests
    // are multiples of that gap. The flags come from the maker as it is at the time of the call.
    Kst::CPtr<CParagraphDocumentModelObject> makeParagraph(const CSRect& line, int linesCount = 1) const {
        const auto paragraph = CParagraphDocumentModelObject::Create(maker.Page.Ptr());
        paragraph->SetInverted(maker.IsInverted);
        paragraph->SetVertical(maker.IsVertical);
        for (int i = 0; i < linesCount; i++)
            paragraph->AddLine(maker.MakeLine({line.Left, line.Top + 30 * i, line.Right, line.Bottom + 30 * i}).Ptr());
        paragraph->Calculate(TLanguageKind{});
        return paragraph;
    }
    CCaption* makeCaption(const CSRect& line) const { return new CCaption(makeParagraph(line).Ptr()); }
    Kst::CPtr<CUnconstrainedText> makeText(const CSRect& rect, bool isFromTextExtraction = false) const {
        return CUnconstrainedText::CreateFromAdditionalTextBlock(
            Support::MakeBlock(rect, {rect}, maker.IsVertical, isFromTextExtraction), false, maker.Page.Ptr());
    }
    Kst::CPtr<CHandwrittenMarkDocumentModelObject> makeMark(const Kst::CArray<CSRect>& rects) const {
        return new CHandwrittenMarkDocumentModelObject(
            CreateRegionFromRects(rects).Ptr(), 1024, 1024, maker.Page.Ptr());
    }

    // Without a clip region the whole area of 1000 by 1000 pixels is used. Each call has its own
    // creator, so results do not add up.
    Kst::CPtr<CFoundLayout> makeLayout(CDocumentModelObject* object, const Image::IRegion* clipRegion = nullptr) const {
        CFoundLayoutCreator creator(maker.Page->GetExtractedObjects());
        creator.AddDocumentModelObject(object, clipRegion == nullptr ? area.Ptr() : clipRegion);
        return creator.GetLayout();
    }
    // Casts each leaf to T, so it suits only layouts whose leaves are of one type. Tests with
    // mixed leaves fetch them with GetLeafBlocks and cast one at a time.
    template <class T> static Kst::CArray<Kst::CPtr<const T>> getLeaves(const Kst::CPtr<CFoundLayout>& layout) {
        Kst::CArray<Kst::CPtr<const CFoundBlock>> leaves;
        layout->GetLeafBlocks(leaves);
        Kst::CArray<Kst::CPtr<const T>> result;
        for (const Kst::CPtr<const CFoundBlock>& leaf : leaves)
            result.Add(&Kst::ClassCast<const T>(leaf));
        return result;
    }
    // The kinds of the blocks below one, as "text1 (picture0 table)".
    static std::string describe(const CFoundContainerBlock& container) {
        // Indexed by the value of GetType, so the order has to follow that of the block types.
        static const char* const names[] = {"", "text", "table", "picture", "chart", "mark", "checkmark"};
        std::string result;
        for (const Kst::CPtr<CFoundBlock>& block : container.GetBlocks()) {
            result += result.empty() ? "" : " ";
            // A container adds a pair of brackets even if it is empty, which lets a test tell an
            // empty container from no block at all.
            if (const auto* const inner = Kst::TryCast<CFoundContainerBlock>(block))
                result += "(" + describe(*inner) + ")";
            else
                result += names[block->GetType()];
            // Only texts and pictures have their kind appended, as in "text4" or "picture7".
            if (const auto* const text = Kst::TryCast<CFoundTextBlock>(block))
                result += std::to_string(text->GetKind());
            if (const auto* const picture = Kst::TryCast<CFoundPictureBlock>(block))
                result += std::to_string(picture->GetKind());
        }
        return result;
    }
    // The root itself gets no brackets. A string that begins with one therefore shows a container
    // below the root.
    std::string describe(CDocumentModelObject* object, const Image::IRegion* clipRegion = nullptr) const {
        return describe(*makeLayout(object, clipRegion)->GetRoot());
    }
};

}

TEST_F(FoundLayoutCreator, TakesLayoutsInThreeWays) {
    CFoundLayoutCreator one(maker.Page->GetExtractedObjects());
    one.AddTextRegion(CreateRegion({0, 0, 10, 10}).Ptr(), area.Ptr(), 0, FTK_Text);
    CFoundLayoutCreator two(maker.Page->GetExtractedObjects());
    // A layout with a single block is added as that block, without a container around it.
    two.AddLayout(one.GetLayout().Ptr(), AM_AsOne);
    two.AddTextRegion(CreateRegion({20, 0, 30, 10}).Ptr(), area.Ptr(), 1, FTK_NotAnalysed);
    EXPECT_EQ(describe(*two.GetLayout()->GetRoot()), "text1 text5");

    CFoundLayoutCreator all(maker.Page->GetExtractedObjects());
    const Kst::CPtr<CFoundLayout> nothing = new CFoundLayout;
    for (const auto& layout : {one.GetLayout(), two.GetLayout(), nothing}) {
        for (const TAttachMode mode : {AM_AsOne, AM_EachBlock, AM_WithContainer})
            all.AddLayout(layout.Ptr(), mode);
    }
    // The layout with one text gives "text1", "text1" and "(text1)" in the order of the modes. The
    // one with two gives "(text1 text5)", then both blocks side by side, then the container again.
    // The empty one adds nothing in the first two modes and "()" in the third.
    EXPECT_EQ(describe(*all.GetLayout()->GetRoot()), "text1 text1 (text1) (text1 text5) text1 text5 (text1 text5) ()");
    EXPECT_TRUE(Support::IsInternalError([&] { all.AddLayout(nullptr, AM_AsOne); }));
    EXPECT_TRUE(Support::IsInternalError([&] { all.AddLayout(nothing.Ptr(), static_cast<TAttachMode>(3)); }));
    // The two calls that failed must not have left anything behind, so there are still the eight
    // blocks listed above.
    EXPECT_EQ(all.GetLayout()->GetRoot()->GetBlocks().Size(), 8);
}

TEST_F(FoundLayoutCreator, RegionsOfTextMustMeetTheClipRegion) {
    CFoundLayoutCreator creator(maker.Page->GetExtractedObjects());
    // The clip region covers x from 0 to 35. It cuts the first rectangle to 0 to 10, leaves the
    // second whole and misses the third, which gives no block.
    const Kst::CPtr<Image::IRegion> region =
        CreateRegionFromRects(Kst::CArray<CSRect>{{-10, 0, 10, 10}, {20, 0, 30, 10}, {40, 0, 50, 10}});
    creator.AddTextRegion(region.Ptr(), CreateRegion({0, 0, 35, 100}).Ptr(), 1, FTK_Text, true, true, 7);
    const auto texts = getLeaves<CFoundTextBlock>(creator.GetLayout());
    ASSERT_EQ(texts.Size(), 2);
    // A region is taken as it is here, without the margin that paragraphs get.
    EXPECT_EQ(texts[0]->GetRect(), CSRect(0, 0, 10, 10));
    EXPECT_EQ(texts[1]->GetInverted(), 1);
    EXPECT_TRUE(texts[1]->HasModeFlag());
    EXPECT_FALSE(texts[1]->IsFromTextExtraction()); // only a text in one piece
    EXPECT_EQ(texts[1]->GetOptionalFlag(), 7);

    // Begins where the area ends. The right side of a rectangle is not part of it, so the two have
    // no pixel in common, and a text without any block is an error.
    const Kst::CPtr<Image::IRegion> outside = CreateRegion({1000, 0, 1010, 10});
    EXPECT_TRUE(Support::IsInternalError([&] { creator.AddTextRegion(outside.Ptr(), area.Ptr(), 0, FTK_Text); }));
    // Whether the text is inverted must be known here, so -1 is refused, and so is a kind of 0.
    EXPECT_TRUE(Support::IsInternalError([&] { creator.AddTextRegion(region.Ptr(), area.Ptr(), -1, FTK_Text); }));
    EXPECT_TRUE(Support::IsInternalError([&] { creator.AddTextRegion(region.Ptr(), area.Ptr(), 0, 0); }));
}

TEST_F(FoundLayoutCreator, ColumnsKeepTheOrderOfTheirObjects) {
    const auto column = CTextColumnDocumentModelObject::Create(maker.Page.Ptr());
    column->AddObject(makeParagraph({100, 100, 300, 120}).Ptr());
    const auto table = CTableDocumentModelObject::Create(
        Support::CTableMaker({100, 200, 300, 300}).Make({200}, {}).Ptr(), 1024, false, maker.Page.Ptr());
    table->CalculateTableInfo();
    column->AddObject(table.Ptr());
    column->AddObject(makeParagraph({100, 400, 300, 420}).Ptr());
    // Follows the paragraph before it with nothing in between, so both go into one text block. The
    // table keeps them apart from the first paragraph.
    column->AddObject(makeParagraph({100, 430, 290, 450}).Ptr());
    column->AddObject(makeMark({{50, 500, 90, 520}}).Ptr());
    column->Finalize();
    const Kst::CPtr<CFoundLayout> layout = makeLayout(column.Ptr());
    EXPECT_EQ(describe(*layout->GetRoot()), "(text1 table text1 mark)");
    Kst::CArray<Kst::CPtr<const CFoundBlock>> leaves;
    layout->GetLeafBlocks(leaves);
    // The two paragraphs cover {100, 400, 300, 450} together, and 6 pixels on each side are added
    // once around both of them.
    EXPECT_EQ(leaves[2]->GetRect(), CSRect(94, 394, 306, 456));
}

TEST_F(FoundLayoutCreator, PartsOfTextHaveNoBlocks) {
    // A line or a drop cap gets into a layout only as part of its paragraph. Passed on its own it
    // is an error, as is null.
    const Kst::CPtr<CDocumentModelObject> line = maker.MakeLine({0, 0, 10, 10});
    const Kst::CPtr<CDocumentModelObject> dropCap = CDropCapDocumentModelObject::Create(maker.Page.Ptr());
    EXPECT_TRUE(Support::IsInternalError([&] { makeLayout(line.Ptr()); }));
    EXPECT_TRUE(Support::IsInternalError([&] { makeLayout(dropCap.Ptr()); }));
    EXPECT_TRUE(Support::IsInternalError([&] { makeLayout(nullptr); }));
}

// Text of two paragraphs with what may stand between them.
TEST_F(FoundLayoutCreator, TextIsCutWhereMuchWhiteOrARuleLies) {
    Support::CPageMaker pageMaker(1000, 1000);
    pageMaker.AddHorzRule(20, 150, 400);
    pageMaker.AddHorzRule(100, 522, 300); // underlines the line that ends at 520
    // The page has to be replaced before the paragraphs are made, because both they and the
    // creator take it from the maker.
    maker.Page = pageMaker.Build();
    // Makes sure that both rules were found on the page. Otherwise the cases that expect one
    // section could pass for the wrong reason.
    ASSERT_EQ(maker.Page->GetExtractedObjects()->GetHorzBlackSeparators().Size(), 2);

    const struct {
        int Bottom; // of the first paragraph, whose lines are 20 high and 10 apart
        int Top; // of the second one
        int SectionsCount;
    } cases[] = {
        {700, 740, 1},
        {700, 741, 2}, // 4 x the gap between lines
        {140, 159, 1},
        {130, 160, 2}, // 2 x the gap
        {520, 555, 1},
    };
    for (const auto& test : cases) {
        CFoundLayoutCreator creator(maker.Page->GetExtractedObjects());
        creator.AddParagraphs({makeParagraph({100, test.Bottom - 50, 300, test.Bottom - 30}, 2),
                                  makeParagraph({100, test.Top, 300, test.Top + 20}, 2)},
            area.Ptr(), {}, FTK_Text);
        EXPECT_EQ(getLeaves<CFoundTextBlock>(creator.GetLayout()).Size(), test.SectionsCount) << test.Top;
    }
}

TEST_F(FoundLayoutCreator, TextOfOneBlockIsAlike) {
    // The flags of the maker change between the calls, which yields one normal paragraph, two
    // inverted ones and one that is both inverted and vertical. A new block starts at each change,
    // so four paragraphs give three blocks.
    CFoundLayoutCreator::CParagraphs paragraphs = {makeParagraph({100, 100, 300, 120})};
    maker.IsInverted = true;
    paragraphs.Add(makeParagraph({100, 130, 300, 150}));
    paragraphs.Add(makeParagraph({100, 160, 300, 180}));
    maker.IsVertical = true;
    paragraphs.Add(makeParagraph({100, 190, 120, 210}));
    CFoundLayoutCreator creator(maker.Page->GetExtractedObjects());
    creator.AddParagraphs(paragraphs, area.Ptr(), {CreateRegion({250, 90, 400, 300})}, FTK_Caption);
    const auto texts = getLeaves<CFoundTextBlock>(creator.GetLayout());
    ASSERT_EQ(texts.Size(), 3);
    EXPECT_EQ(texts[0]->GetInverted(), 0);
    EXPECT_EQ(texts[0]->GetTextOrientation()->GetOrientation()->GetRotation(), Scrivo::RT_None);
    EXPECT_EQ(texts[1]->GetInverted(), 1);
    // The two paragraphs cover {100, 130, 300, 180}. Three sides get their 6 pixels, but on the
    // right the obstacle begins at 250 already. It stops the margin and takes nothing away from
    // the text itself.
    EXPECT_EQ(texts[1]->GetRect(), CSRect(94, 124, 300, 186)); // no margin at the obstacle
    EXPECT_EQ(texts[2]->GetTextOrientation()->GetOrientation()->GetRotation(), Scrivo::RT_Undefined);
    // A vertical paragraph leaves the rotation undefined and is not marked as vertical in its
    // block, unlike a running title.
    EXPECT_FALSE(texts[2]->IsVertical());
    EXPECT_EQ(texts[2]->GetKind(), FTK_Caption);
}

TEST_F(FoundLayoutCreator, ParagraphsKeepTheirHandwriting) {
    const auto paragraph = makeParagraph({100, 100, 300, 120});
    const auto mark = makeMark({{310, 90, 350, 130}});
    paragraph->AddAttachedObject(mark.Ptr());
    paragraph->Calculate(TLanguageKind{});
    const auto texts = getLeaves<CFoundTextBlock>(makeLayout(paragraph.Ptr()));
    ASSERT_EQ(texts.Size(), 1);
    // The line ends at 300 and the mark begins at 310. The block covers both, with the space
    // between them and the full height of the mark.
    EXPECT_TRUE(texts[0]->GetRegion()->ContainsRect({100, 90, 350, 130}));
    ASSERT_EQ(texts[0]->GetLineRegions().Size(), 1);
    // The handwriting is recorded as a line region of the text, with the exact shape of the mark.
    EXPECT_TRUE(texts[0]->GetLineRegions()[0]->Equals(*mark->GetRegion()));
}

// An area that somebody has drawn by hand may cut through anything.
TEST_F(FoundLayoutCreator, AreasMayCutThroughObjects) {
    const auto paragraph = makeParagraph({130, 100, 300, 120}, 2);
    const auto dropCap = CDropCapDocumentModelObject::Create(maker.Page.Ptr());
    // The drop cap begins at 80 and the clip region at 90, so the cut goes through it on the left.
    dropCap->AddFragment(maker.MakeWord({80, 100, 120, 150}).Ptr());
    dropCap->Finalize();
    paragraph->SetDropCap(dropCap.Ptr());
    // The clip region ends at 320 and leaves 30 of the 60 pixels of this mark.
    paragraph->AddAttachedObject(makeMark({{290, 95, 350, 125}}).Ptr());
    // Lies wholly beyond 320. It must be left out without an error, which is why a single line
    // region is expected.
    paragraph->AddAttachedObject(makeMark({{330, 130, 350, 150}}).Ptr());
    paragraph->Calculate(TLanguageKind{});
    const auto text = makeText({100, 200, 300, 220});
    text->AddObject(makeMark({{290, 195, 350, 225}}).Ptr());
    const Kst::CPtr<Image::IRegion> clipRegion = CreateRegion({90, 0, 320, 1000});
    for (CDocumentModelObject* const object :
        {static_cast<CDocumentModelObject*>(paragraph.Ptr()), static_cast<CDocumentModelObject*>(text.Ptr())}) {
        const auto blocks = getLeaves<CFoundTextBlock>(makeLayout(object, clipRegion.Ptr()));
        ASSERT_EQ(blocks.Size(), 1);
        EXPECT_EQ(blocks[0]->GetRect().Right, 320);
        ASSERT_EQ(blocks[0]->GetLineRegions().Size(), 1);
        // In both objects the mark reaches highest, to 95 and 195, so the top of the object is the
        // top of the mark. The mark is 30 high and is cut on the right only.
        EXPECT_EQ(CSRect(blocks[0]->GetLineRegions()[0]->GetBoundingRect()),
            CSRect(290, object->GetTop(), 320, object->GetTop() + 30));
    }

    const auto table = CTableDocumentModelObject::Create(
        Support::CTableMaker({100, 200, 330, 300}).Make({200}, {250}).Ptr(), 1024, false, maker.Page.Ptr());
    table->CalculateTableInfo();
    // A table is not cut: it keeps its right side at 330 although the clip region ends at 320.
    EXPECT_EQ(getLeaves<CFoundTableBlock>(makeLayout(table.Ptr(), clipRegion.Ptr()))[0]->GetRect(), table->GetRect());
}

TEST_F(FoundLayoutCreator, ParagraphsNeedNoLines) {
    const auto paragraph = CParagraphDocumentModelObject::Create(maker.Page.Ptr());
    // With no lines to go by, the attached mark alone has to yield the text block.
    paragraph->AddAttachedObject(makeMark({{100, 100, 200, 120}}).Ptr());
    paragraph->Calculate(TLanguageKind{});
    EXPECT_EQ(describe(paragraph.Ptr()), "text1");
}

TEST_F(FoundLayoutCreator, RunningTitlesTellHowSureTheyAre) {
    maker.IsVertical = true;
    const auto title = CRunningTitleDocumentModelObject::Create(maker.Page.Ptr());
    title->SetVertical(true);
    title->SetTextQuality(700);
    title->AddLine(maker.MakeLine({10, 100, 30, 300}).Ptr());
    title->Complete();
    const auto texts = getLeaves<CFoundTextBlock>(makeLayout(title.Ptr()));
    ASSERT_EQ(texts.Size(), 1);
    EXPECT_EQ(texts[0]->GetKind(), FTK_RunningTitle);
    // The line {10, 100, 30, 300} with 6 pixels added on each side.
    EXPECT_EQ(texts[0]->GetRect(), CSRect(4, 94, 36, 306));
    EXPECT_EQ(texts[0]->GetQuality(), CQuality(700));
    EXPECT_TRUE(texts[0]->IsVertical());
}

TEST_F(FoundLayoutCreator, TablesOfContentsAreCutAtInvertedZonesAndWhite) {
    Support::CPageMaker pageMaker(1000, 1000);
    // Gives the page an inverted zone from y = 155 to 300, into which the entry at 180 is placed
    // later.
    pageMaker.AddDarkArea({50, 155, 450, 300});
    pageMaker.AddLine(100, 250, u"Contents");
    maker.Page = pageMaker.Build();
    ASSERT_EQ(maker.Page->GetExtractedObjects()->GetInvertedZones().Size(), 1);

    const auto contents = CTableOfContentsDocumentModelObject::Create(maker.Page.Ptr());
    contents->SetCaption(makeCaption({100, 50, 400, 70}), 0);
    const auto addEntry = [&](int top) {
        contents->AddEntry(CTableOfContentsDocumentModelObject::CEntry(
            maker.MakeLine({100, top, 300, top + 20}).Ptr(), maker.MakeLine({350, top, 400, top + 20}).Ptr()));
    };
    // The entries are 20 high and usually 10 apart. The entry at 420 ends at 440, so the gap
    // before 521 is 81, just above 8 x 10 = 80.
    for (const int top : {100, 130, 330, 360, 390, 420, 521}) // the last gap is more than 8 x the usual one
        addEntry(top);
    maker.IsInverted = true;
    // Added last although it stands third on the page. Its place in the expected rectangles shows
    // that the blocks follow the position and not the order of adding.
    addEntry(180);
    // Comes after the last entry, since the layout is taken from the calculated contents.
    contents->Calculate(*area);
    const Kst::CPtr<CFoundLayout> layout = makeLayout(contents.Ptr());
    // The caption comes first and the four pieces share a container: the entries at 100 and 130,
    // the inverted one at 180, those from 330 to 440, and the one at 521.
    EXPECT_EQ(describe(*layout->GetRoot()), "(text4 (text2 text2 text2 text2))");
    const auto texts = getLeaves<CFoundTextBlock>(layout);
    // Unlike paragraphs, the pieces get no margin and are exactly as large as their entries.
    EXPECT_EQ(texts[1]->GetRect(), CSRect(100, 100, 400, 150));
    EXPECT_EQ(texts[2]->GetRect(), CSRect(100, 180, 400, 200));
    EXPECT_EQ(texts[3]->GetRect(), CSRect(100, 330, 400, 440));
    EXPECT_EQ(texts[1]->GetInverted(), 0);
    EXPECT_EQ(texts[2]->GetInverted(), 1);
}

TEST_F(FoundLayoutCreator, LeadersDoNotCutTablesOfContents) {
    Support::CPageMaker pageMaker(1000, 1000);
    // Lies at y = 195, between the entry that ends at 180 and the one that starts at 210.
    pageMaker.AddHorzRule(100, 195, 400);
    maker.Page = pageMaker.Build();
    const CBlackSeparators& rules = maker.Page->GetExtractedObjects()->GetHorzBlackSeparators();
    ASSERT_EQ(rules.Size(), 1);
    for (const bool isLeader : {false, true}) {
        const auto contents = CTableOfContentsDocumentModelObject::Create(maker.Page.Ptr());
        for (const int top : {100, 130, 160, 210})
            contents->AddEntry(CTableOfContentsDocumentModelObject::CEntry(
                maker.MakeLine({100, top, 300, top + 20}).Ptr(), maker.MakeLine({350, top, 400, top + 20}).Ptr(),
                isLeader && top == 160 ? CSeparatorVariant(rules[0]) : CSeparatorVariant()));
        contents->Calculate(*area);
        // A single piece stands without a container, so the brackets vanish together with the cut.
        EXPECT_EQ(describe(contents.Ptr()), isLeader ? "text2" : "(text2 text2)");
    }
}

TEST_F(FoundLayoutCreator, TablesGrowWhereNoBorderIsDrawn) {
    Support::CTableMaker tableMaker({100, 200, 300, 300});
    const Kst::CPtr<CTableStructure> drawnTable = tableMaker.Make({200, 250}, {250});
    // The grid has three columns and two rows. Merging the first two cells of the upper row leaves
    // five cells instead of six, and the grid is updated after that change.
    drawnTable->GetCellsForChange().MergeCells({100, 200, 250, 250});
    drawnTable->UpdateGrid();
    // Applies to the tables made from here on, so the first one keeps its borders.
    tableMaker.HasBorders = false;
    const Kst::CPtr<CTableStructure> whiteTable = tableMaker.Make({}, {});

    const Kst::CPtr<CIndependentCellsAgglomerate> cells =
        new CIndependentCellsAgglomerate(drawnTable.Ptr(), 1024, maker.Page.Ptr());
    const auto drawn = getLeaves<CFoundTableBlock>(makeLayout(cells.Ptr()));
    ASSERT_EQ(drawn.Size(), 1);
    // With borders drawn the table keeps its exact rectangle.
    EXPECT_EQ(drawn[0]->GetRect(), CSRect(100, 200, 300, 300));
    EXPECT_FALSE(drawn[0]->IsAnalysisDeferred);
    EXPECT_EQ(drawn[0]->GetTopBorder()->GetPosition(), 200);
    EXPECT_EQ(drawn[0]->GetVertSplitPosition(1), 250);
    ASSERT_EQ(drawn[0]->GetCells().Size(), 5);
    // Left, top, right and bottom split, with -1 for the edge of the table. The merged cell {-1,
    // -1, 1, 0} ends at the vertical split 1 and passes over split 0, which begins only in the row
    // below.
    const int expected[][4] = {{-1, -1, 1, 0}, {1, -1, -1, 0}, {-1, 0, 0, -1}, {0, 0, 1, -1}, {1, 0, -1, -1}};
    for (int i = 0; i < 5; i++) {
        const CFoundTableCell& cell = *drawn[0]->GetCells()[i];
        EXPECT_EQ(cell.GetLeftSplitIndex(), expected[i][0]) << i;
        EXPECT_EQ(cell.GetTopSplitIndex(), expected[i][1]) << i;
        EXPECT_EQ(cell.GetRightSplitIndex(), expected[i][2]) << i;
        EXPECT_EQ(cell.GetBottomSplitIndex(), expected[i][3]) << i;
    }
    CFoundTableBlock::CCells neighbours;
    drawn[0]->GetBottomNeighbours(*drawn[0]->GetCells()[0], neighbours);
    // Below the merged cell from 100 to 250 are the cells from 100 to 200 and from 200 to 250.
    EXPECT_EQ(neighbours.Size(), 2);

    const auto table = CTableDocumentModelObject::Create(whiteTable.Ptr(), 1024, true, maker.Page.Ptr());
    table->SetCaption(makeCaption({100, 150, 300, 170}), 0);
    table->CalculateTableInfo();
    table->AddHandwrittenMarkRegion(CreateRegion({110, 210, 120, 220}).Ptr());
    const Kst::CPtr<CFoundLayout> layout = makeLayout(table.Ptr(), CreateRegion({98, 0, 1000, 1000}).Ptr());
    EXPECT_EQ(describe(*layout->GetRoot()), "(text4 table)");
    Kst::CArray<Kst::CPtr<const CFoundBlock>> leaves;
    layout->GetLeafBlocks(leaves);
    const CFoundTableBlock& white = Kst::ClassCast<const CFoundTableBlock>(leaves[1]);
    // No border holds the table back, so it grows by 6 to 194 and 306. On the left it would reach
    // 94, but the clip region begins at 98.
    EXPECT_EQ(white.GetRect(), CSRect(98, 194, 306, 306));
    EXPECT_TRUE(white.IsAnalysisDeferred);
    EXPECT_EQ(white.GetHandwritingRegions().Size(), 1);

    drawnTable->SetQuality(1024);
    whiteTable->SetQuality(1024);
    const auto twins = CTwinTablesDocumentModelObject::Create(drawnTable.Ptr(), whiteTable.Ptr(), maker.Page.Ptr());
    twins->Calculate();
    // Both tables stand side by side in one container, neither nested in the other.
    EXPECT_EQ(describe(twins.Ptr()), "(table table)");
}

TEST_F(FoundLayoutCreator, RectanglesGrowAsFarAsTheyFit) {
    const CSRect rect(50, 50, 150, 70);
    // In a rectangular region each side grows by itself: the left one has room for 2 pixels only,
    // the others take all 6.
    EXPECT_EQ(GrowRectInsideRegion(rect, *CreateRegion({48, 0, 200, 200}), 6), CSRect(48, 44, 156, 76));
    // The extra corner makes the region more than a plain rectangle, so the sides can no longer
    // just be cut to its bounds.
    const auto makeShape = [&rect](int margin) { // with a corner elsewhere
        const Kst::CPtr<Image::IRegion> region = CreateRegion(rect);
        region->Inflate(margin, margin);
        region->UniteRect({0, 0, 51, 51});
        return region;
    };
    // There is room for 5 pixels, but the margin of 6 does not fit and the outcome is 3 on all
    // sides. The rectangle is thus not always grown to the last pixel.
    EXPECT_EQ(GrowRectInsideRegion(rect, *makeShape(5), 6), CSRect(47, 47, 153, 73));
    EXPECT_EQ(GrowRectInsideRegion(rect, *makeShape(0), 6), rect);
    // The rectangle already sticks out of this region by one pixel on the left. It is returned
    // unchanged and not cut.
    EXPECT_EQ(GrowRectInsideRegion(rect, *CreateRegion({51, 0, 200, 200}), 6), rect);
}

TEST_F(FoundLayoutCreator, RequisitesAreATableOfTwoColumns) {
    // The split between the columns begins at y = 30, while the object itself begins at 20.
    const auto requisites = CRequisitesDocumentModelObject::Create(
        {0, 20, 200, 100}, new CSplitPoint(true, {99, 30, 101, 100}, SPK_WhiteGap), maker.Page.Ptr(), {}, {});
    Kst::CPointerArray<CTableSplitPoint> rows;
    for (const int y : {50, 70})
        rows.Add(new CTableSplitPoint(new CSplitPoint(false, {0, y, 200, y + 2}, SPK_BlackSeparator)));
    requisites->SetRowSplits(rows);
    const auto tables = getLeaves<CFoundTableBlock>(makeLayout(requisites.Ptr()));
    ASSERT_EQ(tables.Size(), 1);
    // The top follows from the split, 30 - 6 = 24, and not from the object. The left side would be
    // at -6 and is held at the edge of the area.
    EXPECT_EQ(tables[0]->GetRect(), CSRect(0, 24, 206, 106));
    EXPECT_EQ(tables[0]->GetVertSplitPosition(0), 100);
    // Two columns by three rows, listed row by row, so even indices are in the left column.
    const int expected[][4] = {
        {-1, -1, 0, 0}, {0, -1, -1, 0}, {-1, 0, 0, 1}, {0, 0, -1, 1}, {-1, 1, 0, -1}, {0, 1, -1, -1}};
    ASSERT_EQ(tables[0]->GetCells().Size(), 6);
    for (int i = 0; i < 6; i++) {
        const CFoundTableCell& cell = *tables[0]->GetCells()[i];
        EXPECT_EQ(cell.GetLeftSplitIndex(), expected[i][0]) << i;
        EXPECT_EQ(cell.GetTopSplitIndex(), expected[i][1]) << i;
        EXPECT_EQ(cell.GetRightSplitIndex(), expected[i][2]) << i;
        EXPECT_EQ(cell.GetBottomSplitIndex(), expected[i][3]) << i;
        // The content rectangle spans the whole height of the column in each row. Only the split
        // indices tell the rows apart.
        EXPECT_EQ(cell.GetRect(), i % 2 == 0 ? CSRect(0, 30, 99, 100) : CSRect(101, 30, 200, 100));
    }
}

TEST_F(FoundLayoutCreator, PicturesHoldTheirTexts) {
    const auto makePicture = [this](bool isSure) {
        return CPictureDocumentModelObject::Create(CreateRegion({100, 100, 300, 300}).Ptr(), maker.Page.Ptr(), isSure);
    };
    EXPECT_EQ(describe(makePicture(false).Ptr()), "picture0");

    const auto picture = makePicture(true);
    picture->SetBackground(true);
    picture->SetCaption(makeCaption({100, 320, 300, 340}), 1);
    picture->AddInnerObject(makeText({120, 120, 200, 140}).Ptr());
    picture->AddInnerObject(makeText({120, 220, 200, 240}).Ptr());
    const Kst::CPtr<CFoundLayout> layout = makeLayout(picture.Ptr());
    // The caption comes first although it stands below the picture. The picture and its texts form
    // an inner container, so the caption is not mixed with them.
    EXPECT_EQ(describe(*layout->GetRoot()), "(text4 (picture7 text1 text1))");
    Kst::CArray<Kst::CPtr<const CFoundBlock>> leaves;
    layout->GetLeafBlocks(leaves);
    // The first flag is set for a picture that was marked as background.
    EXPECT_TRUE(Kst::ClassCast<const CFoundPictureBlock>(leaves[1]).HasFirstFlag());
    EXPECT_FALSE(Kst::ClassCast<const CFoundPictureBlock>(leaves[1]).HasSecondFlag());
    EXPECT_EQ(leaves[2]->GetRect(), CSRect(114, 114, 206, 146));
}

TEST_F(FoundLayoutCreator, MarksBecomeWhatTheyAre) {
    // Two separate pieces, so each object below gives two blocks in a container unless the clip
    // region leaves fewer.
    const Kst::CArray<CSRect> rects = {{0, 0, 10, 10}, {20, 0, 30, 10}};
    const auto mark = makeMark(rects);
    const struct {
        THandwrittenMarkKind Kind;
        const char* Blocks;
    } cases[] = {
        {HMK_Unknown, "(mark mark)"},
        {HMK_HandwrittenText, "(text6 text6)"},
        {HMK_Signature, "(picture4 picture4)"},
        {HMK_BackwardCompatibleSignature, "(text6 text6)"},
    };
    for (const auto& test : cases) {
        mark->SetKind(test.Kind);
        EXPECT_EQ(describe(mark.Ptr()), test.Blocks);
        // The clip region lies beside both pieces. For a mark this gives no block at all and no
        // error, whereas AddTextRegion refuses such a region.
        EXPECT_EQ(describe(mark.Ptr(), CreateRegion({50, 0, 60, 15}).Ptr()), "");
    }
    const Kst::CPtr<CSealSignatureDocumentModelObject> seal =
        new CSealSignatureDocumentModelObject(CreateRegionFromRects(rects).Ptr(), maker.Page.Ptr());
    EXPECT_EQ(describe(seal.Ptr()), "(picture3 picture3)");
    // Only the first piece is inside, and a single block needs no container.
    EXPECT_EQ(describe(seal.Ptr(), CreateRegion({0, 0, 15, 15}).Ptr()), "picture3");
    EXPECT_EQ(describe(seal.Ptr(), CreateRegion({50, 0, 60, 15}).Ptr()), "");
    const Kst::CPtr<CCheckmarkDocumentModelObject> checkmark =
        new CCheckmarkDocumentModelObject(new CCheckmark(rects[0]), maker.Page.Ptr(), true);
    EXPECT_EQ(describe(checkmark.Ptr()), "checkmark");
}

TEST_F(FoundLayoutCreator, ChartsAreSharedByTheirPieces) {
    class CTestChart : public CChart {
        TChartType GetType() const override { return CT_Graphic; }
        void mergeWith(CChart&) override {}
    };
    const Kst::CPtr<CTestChart> chart = new CTestChart;
    chart->AddWordFragment(maker.MakeWord({100, 100, 300, 300}).Ptr());
    const auto object = CChartDocumentModelObject::Create(chart.Ptr(), maker.Page.Ptr());
    object->AddText(makeText({120, 120, 200, 140}).Ptr());
    object->UpdateRect();
    // Together the two rectangles leave out a strip from y = 180 to 200, which cuts the chart in
    // two. The text ends at 146 with its margin and stays in one piece.
    const Kst::CPtr<Image::IRegion> clipRegion = CreateRegion({0, 0, 1000, 180});
    clipRegion->UniteRect({0, 200, 1000, 1000});
    const Kst::CPtr<CFoundLayout> layout = makeLayout(object.Ptr(), clipRegion.Ptr());
    EXPECT_EQ(describe(*layout->GetRoot()), "(chart chart text1)");
    Kst::CArray<Kst::CPtr<const CFoundBlock>> leaves;
    layout->GetLeafBlocks(leaves);
    // Both pieces refer to the same chart object instead of copies of it, so a change made through
    // one is seen through the other.
    EXPECT_EQ(Kst::ClassCast<const CFoundChartBlock>(leaves[0]).GetChart(), chart.Ptr());
    EXPECT_EQ(Kst::ClassCast<const CFoundChartBlock>(leaves[1]).GetChart(), chart.Ptr());
}

// A text with handwriting in an area that is interrupted from 200 to 220.
TEST_F(FoundLayoutCreator, HandwritingGoesToThePieceThatHasMostOfIt) {
    // The text from 100 to 300 falls into a left piece that ends at 200 and a right one that
    // starts at 220.
    const Kst::CPtr<Image::IRegion> clipRegion = CreateRegion({0, 0, 200, 1000});
    clipRegion->UniteRect({220, 0, 1000, 1000});
    const struct {
        Kst::CArray<CSRect> Mark;
        int LeftLines;
        int RightLines;
        int LeftEnd; // of the left piece
    } cases[] = {
        {{{150, 105, 190, 115}}, 1, 0, 200}, {{{180, 105, 240, 115}}, 0, 0, 200}, // a third in each
        {{{120, 105, 215, 115}}, 1, 0, 215}, {{{120, 105, 190, 115}, {230, 105, 250, 115}}, 1, 0, 200}, // two strokes
    };
    for (const auto& test : cases) {
        const auto text = makeText({100, 100, 300, 120});
        text->AddObject(makeMark(test.Mark).Ptr());
        const auto texts = getLeaves<CFoundTextBlock>(makeLayout(text.Ptr(), clipRegion.Ptr()));
        ASSERT_EQ(texts.Size(), 2);
        EXPECT_EQ(texts[0]->GetLineRegions().Size(), test.LeftLines);
        EXPECT_EQ(texts[1]->GetLineRegions().Size(), test.RightLines);
        EXPECT_EQ(texts[0]->GetRect().Right, test.LeftEnd);
    }
}
