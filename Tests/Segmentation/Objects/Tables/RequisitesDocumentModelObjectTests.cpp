/*
 * Checks an object made of two columns of lines on either side of a vertical split. make builds it
 * from line rectangles, with a default split around 100, and creation itself refuses lines or
 * splits that do not fit. The other tests start from an object without lines and add a caption,
 * borders and row splits, then read back what was kept. The object rectangle and the line maker
 * with its page are shared constants.
 */
#include "Objects/Tables/RequisitesDocumentModelObject.h"
#include "Objects/Tables/TableSplitPoint.h"
#include "Objects/Text/Caption.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include "Segmentation/Objects/Text/LineMaker.h"
#include "Support/Exceptions.h"
#include <gtest/gtest.h>
#include <memory>
#include <MixinOptionGuard.h>
#include <SeparatorsBox.h>
#include <vector>

using namespace Folian;

namespace {

const CSRect ObjectRect(0, 20, 200, 100);
const Support::CLineMaker maker;

CLineObjects makeLines(const std::vector<CSRect>& rects) {
    CLineObjects lines;
    for (const CSRect& rect : rects)
        lines.Add(maker.MakeLine(rect));
    return lines;
}

Kst::CPtr<CRequisitesDocumentModelObject> make(const std::vector<CSRect>& left, const std::vector<CSRect>& right,
    const CSRect& split = {99, 30, 101, 100}, bool isVertical = true, Scrivo::IPageObjects* page = maker.Page.Ptr()) {
    return CRequisitesDocumentModelObject::Create(
        ObjectRect, new CSplitPoint(isVertical, split, SPK_WhiteGap), page, makeLines(left), makeLines(right));
}

}

TEST(RequisitesDocumentModelObject, KeepsLinesInTheirColumns) {
    // The left lines are given out of order and come back sorted from top to bottom. One ends at
    // 100 and the right one starts at 100, the middle of the split from 99 to 101, which is as far
    // as either may go.
    const auto object = make({{0, 70, 90, 82}, {0, 30, 100, 40}, {0, 50, 80, 60}}, {{100, 40, 190, 54}});
    EXPECT_EQ(object->GetLeftLines()[2]->GetTop(), 70);
    // Of an even number of heights the upper of the two middle ones is taken.
    EXPECT_EQ(object->GetKernelHeight(), 12); // of 10, 10, 12 and 14
    EXPECT_EQ(object->GetInterlineDistance(), 10); // of 10 and 10
    // The parts take top and bottom from the split, 30 and 100, not the top of the object at 20.
    EXPECT_EQ(object->GetLeftPartRect(), CSRect(0, 30, 99, 100));
    EXPECT_EQ(object->GetRightPartRect(), CSRect(101, 30, 200, 100));
    // Lines side by side have no distance; it takes two lines in the same column.
    EXPECT_EQ(make({{0, 30, 50, 40}}, {{110, 30, 150, 42}})->GetInterlineDistance(), -1);
    EXPECT_EQ(make({}, {})->GetKernelHeight(), -1);

    // Shorter argument lists fall back on the defaults of make. The rectangles need their type
    // spelled out below, as a generic parameter cannot deduce a braced list.
    const auto isRefused = [](auto... arguments) { return Support::IsInternalError([&] { make(arguments...); }); };
    using CRects = std::vector<CSRect>;
    EXPECT_TRUE(isRefused(CRects{{0, 30, 101, 40}}, CRects{}));
    EXPECT_TRUE(isRefused(CRects{}, CRects{{99, 30, 150, 40}}));
    // This line starts at 10, above the object at 20; the split in the next check ends at 101,
    // below the object at 100.
    EXPECT_TRUE(isRefused(CRects{{0, 10, 50, 40}}, CRects{}));
    EXPECT_TRUE(isRefused(CRects{}, CRects{}, CSRect(99, 30, 101, 101)));
    EXPECT_TRUE(isRefused(CRects{}, CRects{}, CSRect(0, 50, 200, 52), false));

    // Lines may be less exact while the page shows words of all kinds.
    Support::CPageMaker pageMaker(200, 200);
    pageMaker.Options.HasMixinOption = true;
    const Kst::CPtr<Scrivo::IPageObjects> page = pageMaker.Build();
    // The guard has a name so that it lasts until make has run. The line may then end at 104,
    // although 101 was refused above.
    const CMixinOptionGuard guard(page->GetExtractedObjects(), 1);
    EXPECT_TRUE(make({{0, 30, 104, 40}}, {}, {99, 30, 101, 100}, true, page.Ptr())->IsValid());
}

TEST(RequisitesDocumentModelObject, HasOneCaptionAbove) {
    const auto object = make({}, {});
    const auto makeCaption = [](const CSRect& rect) {
        return new CCaption(CParagraphDocumentModelObject::CreateFromLine(maker.MakeLine(rect).Ptr(), PA_Left).Ptr());
    };
    EXPECT_FALSE(object->HasCaption(0));
    object->SetCaption(makeCaption({50, 0, 150, 12}), 0);
    EXPECT_TRUE(object->HasCaption(0));
    EXPECT_FALSE(object->HasCaption(1));
    // The caption raises the top of the whole object from 20 to 0, but the column parts stay where
    // the split is.
    EXPECT_EQ(object->GetRect(), CSRect(0, 0, 200, 100));
    EXPECT_EQ(object->GetLeftPartRect().Top, 30);
    // The place above is taken, so the call fails and the caption still belongs to the test, which
    // deletes it.
    const std::unique_ptr<CCaption> second(makeCaption({50, 0, 150, 12}));
    EXPECT_TRUE(Support::IsInternalError([&] { object->SetCaption(second.get(), 0); }));
}

TEST(RequisitesDocumentModelObject, TakesItsBordersAndRowsFromSeparators) {
    const auto object = make({}, {});
    const Kst::CPtr<CDottedSeparator> dotted = new CDottedSeparator({0, 20, 100, 22}, false);
    const Kst::CPtr<CWhiteSeparator> white = new CWhiteSeparator({100, 20, 200, 22}, false);
    CSeparatorsBox box;
    box.GetTopSide().Separators = {CSeparatorVariant(dotted.Ptr()), CSeparatorVariant(white.Ptr())};
    object->SetBorders(box);
    EXPECT_EQ(object->GetLeftBorder(), nullptr);
    const Kst::CArray<CSplitPointPart>& parts = object->GetTopBorder()->GetParts();
    ASSERT_EQ(parts.Size(), 2);
    // The extra parentheses keep the commas in the braces from splitting the macro's arguments.
    EXPECT_EQ(parts[0], (CSplitPointPart{{0, 20, 100, 22}, SPK_DottedSeparator}));
    EXPECT_EQ(parts[1], (CSplitPointPart{{100, 20, 200, 22}, SPK_WhiteGap}));
    object->SetBorders({});
    EXPECT_EQ(object->GetTopBorder(), nullptr);

    Kst::CPointerArray<CTableSplitPoint> rows;
    rows.Add(new CTableSplitPoint(new CSplitPoint(false, {0, 40, 200, 42}, SPK_WhiteGap)));
    rows.Add(new CTableSplitPoint(new CSplitPoint(
        false, {{{0, 60, 50, 62}, SPK_WhiteGap}, {{50, 60, 200, 62}, SPK_BlackSeparator | SPK_WhiteGap}})));
    // The first row is a mere white gap and is dropped. The second is cut down to its drawn part
    // from 50 to 200, which counts as drawn although it has the white kind as well.
    object->SetRowSplits(rows);
    ASSERT_EQ(object->GetRowSplits().Size(), 1);
    EXPECT_EQ(object->GetRowSplits()[0]->GetRect(), CSRect(50, 60, 200, 62));
}
