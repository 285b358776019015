/*
 * Carries layouts of hand-built blocks from one page to a turned, mirrored, cut or straightened
 * copy of it, and compares the outcome with coordinates worked out beforehand or with the source
 * after a way back. The fixture holds the source page and an empty layout; a test fills the
 * layout, makes a copy, tells the converter how that copy was made and calls Convert. What the
 * converter is told must agree with how the copy was made, because it is set separately. Convert
 * gives a new layout, or null if something in the source cannot be carried over, so null means a
 * refusal of the whole layout and not an empty one.
 */
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutConverter.h"
#include "FoundLayout/FoundMarkBlocks.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "FoundLayout/FoundTableBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Support/Exceptions.h"
#include "Support/PageMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <ObjectFactory.h>
#include <RegionTools.h>
#include <TextOrientation.h>

using namespace Folian;

namespace {

constexpr int PageWidth = 400;
constexpr int PageHeight = 300;

class CCallback : public CFoundLayoutConverterCallback {
public:
    // Accepts each table, so that a null result in a test that uses this callback comes from the
    // geometry and not from a refusal here.
    bool CanConvertTable(const CFoundTableBlock&) override { return true; }
};

// How a copy of the page is made, and the way back.
struct CTurn {
    int Rotation;
    bool IsMirrored;
    unsigned RotationBack;
};
// Rotations 1 and 2 undo each other, while 3 and the mirror undo themselves. A wrong value in the
// last column would bring the table back in another position and fail the comparisons after the
// way back.
constexpr CTurn Turns[] = {{0, true, 0}, {1, false, 2}, {2, false, 1}, {3, false, 3}};

class FoundLayoutConverter : public testing::Test {
protected:
    // GoogleTest builds a new fixture for each test, so blocks added to the layout by one test do
    // not reach the next one. Within one test they pile up until the root is replaced.
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker(PageWidth, PageHeight).Build();
    const Kst::CPtr<CFoundLayout> layout = new CFoundLayout;
    CCallback callback;

    Kst::CPtr<Scrivo::IPageObjects> makeCopy(int rotation, bool isMirrored) const {
        return page->CreateTurnedCopy(*page->GetRegion(), rotation, 0, false, isMirrored, false);
    }
    static Kst::CPtr<Image::IRegion> getPageRegion(const Scrivo::IPageObjects& from) {
        return CreateRegion(from.GetExtractedObjects()->GetPageRect());
    }

    // Takes the layout from the page to a mirrored copy.
    Kst::CPtr<CFoundLayout> convertToMirror(const Image::IRegion& area) {
        const Kst::CPtr<Scrivo::IPageObjects> copy = makeCopy(0, true);
        CFoundLayoutConverter converter(page.Ptr(), copy.Ptr());
        converter.SetMirrored(true);
        return converter.Convert(area, *layout, callback);
    }
    Kst::CPtr<CFoundLayout> convertToMirror() { return convertToMirror(*getPageRegion(*page)); }

    // Appends to the root, so the index for getChild follows the order of the calls. The reference
    // returned is to the block held by the layout, which lets a test go on changing it before the
    // conversion.
    CFoundTextBlock& addText(const CSRect& rect, int rotation) {
        const Kst::CPtr<CFoundTextBlock> text = new CFoundTextBlock(CreateRegion(rect).Ptr());
        const auto orientation = Kst::CreateObject<Scrivo::ITextOrientation>(u"Scrivo.TextOrientation");
        orientation->GetOrientation()->SetRotation(rotation);
        text->SetTextOrientation(orientation.Ptr());
        text->SetInverted(0);
        text->SetKind(FTK_Text);
        layout->GetRoot()->AddBlock(text.Ptr());
        return *text;
    }
};

// The reference points into the layout, so the layout has to be kept in a variable for as long as
// the child is used. The caller must know the type of the block at that index.
template <class T> const T& getChild(const Kst::CPtr<CFoundLayout>& layout, int index) {
    return Kst::ClassCast<const T>(layout->GetRoot()->GetBlocks()[index]);
}

// Two cells in the first row; below them a cell of two rows and four small ones. Each holds something in its middle.
Kst::CPtr<CFoundTableBlock> makeTable() {
    // A split covers three pixels around its position, so position 150 gives x from 149 to 152.
    // Vertical ones run over the full height of the table and horizontal ones over its full width.
    const auto makeSplit = [](bool isVertical, int position) {
        return Kst::CPtr<CSplitPoint>(new CSplitPoint(isVertical,
            isVertical ? CSRect(position - 1, 20, position + 2, 140) : CSRect(100, position - 1, 260, position + 2),
            SPK_BlackSeparator));
    };
    const Kst::CPtr<CFoundTableBlock> table = new CFoundTableBlock({100, 20, 260, 140});
    // Only the left and the top border are set. The table is lopsided on purpose of the checks
    // below: a turn that mixed up its sides would show as a border on the wrong side.
    table->SetLeftBorder(makeSplit(true, 101).Ptr());
    table->SetTopBorder(makeSplit(false, 21).Ptr());
    table->SetVertSplits({makeSplit(true, 150), makeSplit(true, 200)});
    table->SetHorzSplits({makeSplit(false, 60), makeSplit(false, 100)});
    // The sides are the indices of the left, top, right and bottom split, with -1 for the edge of
    // the table. For example {0, -1, -1, 0} starts at the vertical split 0, touches the top and
    // right edges and ends at the horizontal split 0, which makes it the wide cell of the first
    // row.
    constexpr int CellSides[][4] = {
        {-1, -1, 0, 0}, {0, -1, -1, 0}, {-1, 0, 0, -1}, {0, 0, 1, 1}, {1, 0, -1, 1}, {0, 1, 1, -1}, {1, 1, -1, -1}};
    for (const auto& sides : CellSides) {
        // The first cell has no content and serves only to ask the table for the rectangle between
        // those splits. Shrunk by 10 on each side, that rectangle becomes the content of the cell
        // that is really added.
        const Kst::CPtr<CFoundTableCell> cell = new CFoundTableCell({}, sides[0], sides[1], sides[2], sides[3]);
        CSRect content = table->GetCellRect(*cell);
        content.DeflateRect(10);
        table->AddCell(new CFoundTableCell(content, sides[0], sides[1], sides[2], sides[3]));
    }
    table->AddHandwritingRegion(CreateRegion({110, 30, 120, 40}).Ptr());
    table->BuildCellIndex();
    return table;
}

}

TEST_F(FoundLayoutConverter, TablesTurnWithTheirPage) {
    const Kst::CPtr<CFoundTableBlock> table = makeTable();
    layout->GetRoot()->AddBlock(table.Ptr());
    for (const CTurn& turn : Turns) {
        SCOPED_TRACE(turn.Rotation);
        const Kst::CPtr<Scrivo::IPageObjects> copy = makeCopy(turn.Rotation, turn.IsMirrored);
        CFoundLayoutConverter converter(page.Ptr(), copy.Ptr());
        // These two settings have to repeat the arguments of makeCopy above.
        converter.SetRotation(turn.Rotation);
        converter.SetMirrored(turn.IsMirrored);
        const Kst::CPtr<CFoundLayout> turnedLayout = converter.Convert(*getPageRegion(*page), *layout, callback);
        ASSERT_NE(turnedLayout, nullptr);

        // What is in a cell stays there.
        const CFoundTableBlock& turnedTable = getChild<CFoundTableBlock>(turnedLayout, 0);
        // The expected rectangle comes from ConvertRectBetweenPages, which has a test of its own
        // with plain numbers further down.
        EXPECT_EQ(turnedTable.GetRect(), ConvertRectBetweenPages(table->GetRect(), page.Ptr(), copy.Ptr()));
        ASSERT_EQ(turnedTable.GetCells().Size(), table->GetCells().Size());
        // Cells are compared by index, so a conversion has to keep their order even though a turn
        // moves the first cell to another corner.
        for (int i = 0; i < turnedTable.GetCells().Size(); i++) {
            const CFoundTableCell& cell = *turnedTable.GetCells()[i];
            const CSRect& content = table->GetCells()[i]->GetRect();
            EXPECT_EQ(cell.GetRect(), ConvertRectBetweenPages(content, page.Ptr(), copy.Ptr()));
            // The content is moved by itself, whereas the cell's rectangle follows from its split
            // indices. If the indices were not turned along with the page, the content would land
            // outside its cell.
            EXPECT_TRUE(turnedTable.GetCellRect(cell).IncludesRect(cell.GetRect()));
        }

        // The way back starts from the turned layout, with the pages swapped and the inverse
        // rotation. Errors that cancel out in both directions are caught by the checks on the
        // turned table above.
        CFoundLayoutConverter converterBack(copy.Ptr(), page.Ptr());
        converterBack.SetRotation(turn.RotationBack);
        converterBack.SetMirrored(turn.IsMirrored);
        const Kst::CPtr<CFoundLayout> sameLayout =
            converterBack.Convert(*getPageRegion(*copy), *turnedLayout, callback);
        ASSERT_NE(sameLayout, nullptr);
        const CFoundTableBlock& sameTable = getChild<CFoundTableBlock>(sameLayout, 0);
        EXPECT_EQ(sameTable.GetRect(), table->GetRect());
        EXPECT_EQ(sameTable.GetLeftBorder()->GetRect(), table->GetLeftBorder()->GetRect());
        EXPECT_EQ(sameTable.GetTopBorder()->GetRect(), table->GetTopBorder()->GetRect());
        // The missing borders must still be missing on the same sides. The mirror, for one, puts
        // the left border on the right, and the way back has to return it.
        EXPECT_EQ(sameTable.GetRightBorder(), nullptr);
        EXPECT_EQ(sameTable.GetBottomBorder(), nullptr);
        for (int i = 0; i < sameTable.GetCells().Size(); i++) {
            EXPECT_EQ(sameTable.GetCellRect(*sameTable.GetCells()[i]), table->GetCellRect(*table->GetCells()[i]));
            EXPECT_EQ(sameTable.GetCells()[i]->GetRect(), table->GetCells()[i]->GetRect());
        }
        EXPECT_TRUE(sameTable.GetHandwritingRegions()[0]->Equals(*table->GetHandwritingRegions()[0]));
    }
}

TEST_F(FoundLayoutConverter, RowsOfLeaningPagesRunOverTheirSplits) {
    Support::CPageMaker maker(1600, 400);
    maker.AddColumn(100, 100, 1500, 4);
    maker.Options.SkewAngle = 2;
    const Kst::CPtr<Scrivo::IPageObjects> leaningPage = maker.Build();
    // The straight copy is the source here and the leaning page the target, so the rows lean only
    // after the conversion.
    const Kst::CPtr<Scrivo::IPageObjects> straightPage =
        leaningPage->CreateTurnedCopy(*leaningPage->GetRegion(), 0, 1, false, false, false);
    const Kst::CPtr<CFoundTableBlock> table = new CFoundTableBlock({150, 100, 1450, 300});
    // The split takes y from 199 to 202, and the contents end at 190 and start at 210. That leaves
    // 9 and 8 pixels beside it, which a row 1280 pixels wide uses up once it leans.
    table->SetHorzSplits({new CSplitPoint(false, CSRect(150, 199, 1450, 202), SPK_BlackSeparator)});
    table->AddCell(new CFoundTableCell({160, 110, 1440, 190}, -1, -1, -1, 0));
    table->AddCell(new CFoundTableCell({160, 210, 1440, 290}, -1, 0, -1, -1));
    table->BuildCellIndex();
    table->IsAnalysisDeferred = true;
    layout->GetRoot()->AddBlock(table.Ptr());
    // The same layout is converted twice, first without and then with reforming. Without it the
    // rows that run over their split make the whole result null.
    for (const bool areReformed : {false, true}) {
        CFoundLayoutConverter converter(straightPage.Ptr(), leaningPage.Ptr());
        converter.SetReformRegions(areReformed);
        const Kst::CPtr<CFoundLayout> leaningLayout =
            converter.Convert(*getPageRegion(*straightPage), *layout, callback);
        ASSERT_EQ(leaningLayout != nullptr, areReformed);
        // The left operand keeps getChild from being called on the null layout of the first pass.
        // In the second pass the flag that was set on the source must be cleared in the result.
        EXPECT_FALSE(areReformed && getChild<CFoundTableBlock>(leaningLayout, 0).IsAnalysisDeferred)
            << "nobody may look for level rows there again";
    }
}

TEST_F(FoundLayoutConverter, SplitsMayBeLinesWithoutThickness) {
    const Kst::CPtr<CFoundTableBlock> table = new CFoundTableBlock({0, 20, PageWidth, 140});
    // Left and right are equal, so the rectangle has no area. Its place must survive the mirror
    // nonetheless: 400 - 100 = 300 for both sides.
    const Kst::CPtr<CSplitPoint> split = new CSplitPoint(true, {100, 20, 100, 140}, SPK_None);
    split->SetPosition(100);
    const Kst::CPtr<CSplitPoint> rightBorder = new CSplitPoint(true, {PageWidth, 20, PageWidth, 140}, SPK_None);
    rightBorder->SetPosition(PageWidth);
    table->SetVertSplits({split});
    table->SetRightBorder(rightBorder.Ptr());
    layout->GetRoot()->AddBlock(table.Ptr());
    const Kst::CPtr<CFoundLayout> result = convertToMirror();
    ASSERT_NE(result, nullptr);
    const CFoundTableBlock& mirroredTable = getChild<CFoundTableBlock>(result, 0);
    EXPECT_EQ(mirroredTable.GetVertSplitPosition(0), PageWidth - 100);
    EXPECT_EQ(mirroredTable.GetVertSplit(0)->GetParts()[0].Rect, CSRect(PageWidth - 100, 20, PageWidth - 100, 140));
    // The right border at 400 becomes the left border at 400 - 400 = 0, the very edge of the page.
    EXPECT_EQ(mirroredTable.GetLeftBorder()->GetPosition(), 0);
}

TEST_F(FoundLayoutConverter, BordersMayStandAtTheEdgeOfTheirTableOrOutside) {
    struct {
        CSRect BorderRect;
        // The table ends at 260. In the first case the border lies wholly inside, in the second it
        // reaches over the edge, and in the third even its position, 263, is outside.
        int Position;
    } const cases[] = {{{259, 20, 260, 140}, 260}, {{257, 20, 264, 140}, 260}, {{258, 20, 269, 140}, 263}};
    for (const auto& test : cases) {
        const Kst::CPtr<CFoundTableBlock> table = new CFoundTableBlock({100, 20, 260, 140});
        const Kst::CPtr<CSplitPoint> border = new CSplitPoint(true, test.BorderRect, SPK_BlackSeparator);
        border->SetPosition(test.Position);
        table->SetRightBorder(border.Ptr());
        table->AddCell(new CFoundTableCell({100, 20, 260, 140}, -1, -1, -1, -1));
        // A new root drops the table of the case before, which would otherwise stay at index 0 and
        // be the one that is checked.
        layout->SetRoot(new CFoundContainerBlock);
        layout->GetRoot()->AddBlock(table.Ptr());
        const Kst::CPtr<CFoundLayout> result = convertToMirror();
        ASSERT_NE(result, nullptr);
        // All three come to 400 - 260 = 140. The third would be at 137 if it were only mirrored,
        // so the position is brought back to the edge of the table.
        EXPECT_EQ(getChild<CFoundTableBlock>(result, 0).GetLeftBorder()->GetPosition(), PageWidth - 260);

        // A border that was cut off is lost.
        EXPECT_EQ(convertToMirror(*CreateRegion({0, 0, 250, PageHeight})), nullptr);
    }
}

TEST_F(FoundLayoutConverter, TheCallbackDecidesAboutTables) {
    // This text could be converted without trouble. It is here to show that one refused table
    // makes the whole layout null instead of just being left out.
    addText({10, 200, 100, 220}, Scrivo::RT_None);
    layout->GetRoot()->AddBlock(makeTable().Ptr());
    // The base class itself, which accepts no table unless CanConvertTable is overridden.
    CFoundLayoutConverterCallback refusal;
    const Kst::CPtr<Scrivo::IPageObjects> copy = makeCopy(0, false);
    const CFoundLayoutConverter converter(page.Ptr(), copy.Ptr());
    EXPECT_EQ(converter.Convert(*getPageRegion(*page), *layout, refusal), nullptr);
    EXPECT_NE(converter.Convert(*getPageRegion(*page), *layout, callback), nullptr);

    // Splits at one place are no grid.
    const Kst::CPtr<CFoundTableBlock> badTable = new CFoundTableBlock({0, 20, 100, 140});
    const Kst::CPtr<CSplitPoint> split = new CSplitPoint(true, {50, 20, 51, 140}, SPK_BlackSeparator);
    // The same split stands twice at x = 50, so the column between the two has no width. The
    // callback accepts the table, yet the conversion still fails, and the good table added earlier
    // does not save it.
    badTable->SetVertSplits({split, split});
    layout->GetRoot()->AddBlock(badTable.Ptr());
    EXPECT_EQ(converter.Convert(*getPageRegion(*page), *layout, callback), nullptr);
}

TEST_F(FoundLayoutConverter, BlocksAreCutToTheAreaAndMayFallApart) {
    const Kst::CPtr<CFoundContainerBlock> container = new CFoundContainerBlock;
    const Kst::CPtr<Image::IRegion> bridge = CreateRegion({100, 100, 200, 110});
    // The bar from y = 100 to 110 joins two legs that reach down to 150. An area that starts at
    // 110 takes away the bar and leaves the legs unconnected.
    bridge->UniteRect({100, 100, 110, 150});
    bridge->UniteRect({190, 100, 200, 150});
    const Kst::CPtr<CFoundPictureBlock> picture = new CFoundPictureBlock(bridge.Ptr(), Scrivo::PIK_SurePicture);
    picture->SetSecondFlag(true);
    container->AddBlock(picture.Ptr());
    layout->GetRoot()->AddBlock(container.Ptr());

    const Kst::CPtr<CFoundLayout> result = convertToMirror(*CreateRegion({0, 110, PageWidth, PageHeight}));
    ASSERT_NE(result, nullptr);
    // Each leg becomes a block of its own right below the root, so the container that held the
    // picture is not repeated in the result.
    ASSERT_EQ(result->GetRoot()->GetBlocks().Size(), 2);
    // The right leg comes first after the mirror: x from 190 to 200 turns into 200 to 210, and the
    // left leg from 100 to 110 into 290 to 300.
    EXPECT_EQ(getChild<CFoundPictureBlock>(result, 0).GetRect(), CSRect(200, 110, 210, 150));
    EXPECT_EQ(getChild<CFoundPictureBlock>(result, 1).GetRect(), CSRect(290, 110, 300, 150));
    EXPECT_EQ(getChild<CFoundPictureBlock>(result, 0).GetKind(), 7u);
    // What was set on the picture is carried over to its pieces.
    EXPECT_TRUE(getChild<CFoundPictureBlock>(result, 0).HasSecondFlag());

    EXPECT_EQ(convertToMirror(*CreateRegion({0, 200, PageWidth, PageHeight})), nullptr); // nothing is left of it
    // Losing all blocks to the area gives null, but a layout that had none to begin with gives a
    // valid, empty layout.
    layout->SetRoot(new CFoundContainerBlock);
    EXPECT_TRUE(convertToMirror()->GetRoot()->GetBlocks().IsEmpty());
}

TEST_F(FoundLayoutConverter, LinesThatAreCutStayInTheirText) {
    CFoundTextBlock& text = addText({0, 0, 100, 50}, Scrivo::RT_None);
    // The area ends at x = 90, so this line keeps 90 of its 100 pixels.
    text.AddLineRegion(CreateRegion({0, 0, 100, 10}).Ptr());
    text.AddLineRegion(CreateRegion({60, 20, 100, 30}).Ptr()); // three quarters are left
    // Here 31 of 41 pixels are left, just over three quarters, and the line stays. The line before
    // keeps 30 of 40, exactly three quarters, and is dropped, so the limit itself is not enough.
    text.AddLineRegion(CreateRegion({59, 40, 100, 50}).Ptr());
    const Kst::CPtr<CFoundLayout> result = convertToMirror(*CreateRegion({0, 0, 90, 50}));
    const auto& lines = getChild<CFoundTextBlock>(result, 0).GetLineRegions();
    ASSERT_EQ(lines.Size(), 2);
    EXPECT_EQ(lines[0]->GetBoundingRect(), Kst::CRect(PageWidth - 90, 0, PageWidth, 10));
    // The cut comes before the mirror: 59 to 90 turns into 400 - 90 = 310 to 400 - 59 = 341.
    EXPECT_EQ(lines[1]->GetBoundingRect(), Kst::CRect(PageWidth - 90, 40, PageWidth - 59, 50));
}

TEST_F(FoundLayoutConverter, MirrorsTurnTextRound) {
    struct {
        int Rotation;
        bool IsVertical;
        // Rotations 1 and 2 change places under a mirror, while 0, 3 and the undefined -1 stay.
        // Vertical text keeps even rotation 1.
        int MirroredRotation;
    } const cases[] = {{1, false, 2}, {2, false, 1}, {0, false, 0}, {3, false, 3}, {-1, false, -1}, {1, true, 1}};
    for (const auto& test : cases)
        addText({10, 10, 100, 50}, test.Rotation).SetVertical(test.IsVertical);
    const Kst::CPtr<CFoundLayout> result = convertToMirror();
    ASSERT_EQ(result->GetRoot()->GetBlocks().Size(), std::ssize(cases));
    for (int i = 0; i < std::ssize(cases); i++) {
        SCOPED_TRACE(i);
        const auto getRotation = [i](const Kst::CPtr<CFoundLayout>& from) {
            return getChild<CFoundTextBlock>(from, i).GetTextOrientation()->GetOrientation()->GetRotation();
        };
        EXPECT_EQ(getRotation(result), cases[i].MirroredRotation);
        // The source must keep its rotation. A converter that shared the orientation object
        // between both layouts and changed it would fail here.
        EXPECT_EQ(getRotation(layout), cases[i].Rotation);
    }
}

TEST_F(FoundLayoutConverter, TextIsFilledAlongItsLines) {
    // Two legs of the region stand above a bar: rows fill what is between them, columns do not.
    const Kst::CPtr<Image::IRegion> region = CreateRegion({100, 100, 200, 150});
    // What remains are legs from x = 100 to 120 and 180 to 200 above a bar from y = 140 to 150.
    // Filled row by row from end to end it becomes the full rectangle; each column is already
    // without gaps, so filling by columns changes nothing.
    region->SubtractRect({120, 100, 180, 140});
    struct {
        int Rotation;
        int Direction;
        bool AreLinesHorizontal;
    } const cases[] = {{0, 0, true}, {3, 0, true}, {1, 0, false}, {0, 1, false}, {2, 1, true}, {-1, 0, false}};
    for (const auto& test : cases) {
        CFoundTextBlock& text = addText({100, 100, 200, 150}, test.Rotation);
        // Replaces the plain rectangle from addText. All six blocks are given the same region
        // object.
        text.SetRegion(region.Ptr());
        text.GetTextOrientation()->SetTextDirection(test.Direction);
    }
    const Kst::CPtr<Scrivo::IPageObjects> sameCopy = makeCopy(0, false);
    const Kst::CPtr<Scrivo::IPageObjects> turnedCopy = makeCopy(1, false);
    CFoundLayoutConverter converter(page.Ptr(), sameCopy.Ptr());
    CFoundLayoutConverter turningConverter(page.Ptr(), turnedCopy.Ptr());
    turningConverter.SetRotation(1);
    const Kst::CPtr<CFoundLayout> sameLayout = converter.Convert(*getPageRegion(*page), *layout, callback);
    const Kst::CPtr<CFoundLayout> turnedLayout = turningConverter.Convert(*getPageRegion(*page), *layout, callback);
    for (int i = 0; i < std::ssize(cases); i++) {
        SCOPED_TRACE(i);
        // The expectation is the same on both copies, because on the turned page the lines turn
        // along with the region and filling must still follow them.
        for (const Kst::CPtr<CFoundLayout>& result : {sameLayout, turnedLayout})
            EXPECT_EQ(getChild<CFoundTextBlock>(result, i).GetRegion()->IsRectangular(), cases[i].AreLinesHorizontal);
    }
}

TEST_F(FoundLayoutConverter, ReformedBlocksMustBeInTheArea) {
    addText({10, 10, 100, 50}, Scrivo::RT_None);
    addText({10, 60, 100, 90}, Scrivo::RT_None);
    const Kst::CPtr<Scrivo::IPageObjects> copy = makeCopy(0, false);
    CFoundLayoutConverter converter(page.Ptr(), copy.Ptr());
    converter.SetReformRegions(true);
    // The texts reach to x = 100, so this area cuts off their last column of pixels. Without
    // reforming, blocks are trimmed to the area, but with it a block that sticks out makes the
    // result null.
    EXPECT_EQ(converter.Convert(*CreateRegion({0, 0, 99, 100}), *layout, callback), nullptr);
    const Kst::CPtr<CFoundLayout> result = converter.Convert(*CreateRegion({0, 0, 100, 100}), *layout, callback);
    ASSERT_NE(result, nullptr);
    EXPECT_EQ(getChild<CFoundTextBlock>(result, 0).GetRect(), CSRect(10, 10, 100, 50));
    EXPECT_EQ(getChild<CFoundTextBlock>(result, 1).GetRect(), CSRect(10, 60, 100, 90));
}

TEST_F(FoundLayoutConverter, WhatLiesOutsideTheOtherPageComesToItsEdge) {
    // The part is 100 by 100 pixels and begins at (50, 60), so a conversion subtracts 50 from x
    // and 60 from y before it looks at the edges.
    const Kst::CPtr<Scrivo::IPageObjects> part =
        page->CreateTurnedCopy(*CreateRegion({50, 60, 150, 160}), 0, 0, false, false, false);
    const auto convert = [&](const CSRect& rect) { return ConvertRectBetweenPages(rect, page.Ptr(), part.Ptr()); };
    EXPECT_EQ(convert({60, 70, 90, 100}), CSRect(10, 10, 40, 40));
    // Subtracting gives {-10, 10, 40, 110}, which is cut to the part.
    EXPECT_EQ(convert({40, 70, 90, 170}), CSRect(0, 10, 40, 100));
    // This one lies wholly to the left, from -40 to -10. It is not made empty but keeps a width of
    // one pixel at the edge.
    EXPECT_EQ(convert({10, 70, 40, 100}), CSRect(0, 10, 1, 40));
    // Outside in both directions: x would be 110 to 120 and y -50 to -40, so the last column and
    // the first row remain.
    EXPECT_EQ(convert({160, 10, 170, 20}), CSRect(99, 0, 100, 1));
}

TEST_F(FoundLayoutConverter, NeedsTwoPages) {
    // The source and the target may not be the same page object, and the constructor already
    // refuses that.
    EXPECT_TRUE(Support::IsInternalError([&] { CFoundLayoutConverter(page.Ptr(), page.Ptr()); }));
}
