#include "Finders/Marks/DnnBasedHandwrittenMarkExtractor.h"
#include "Finders/Marks/HandwrittenMarksResolver.h"
#include "Objects/Marks/HandwrittenMarkDocumentModelObject.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Objects/Text/AdditionalTextBlock.h"
#include "Objects/Text/UnconstrainedText.h"
#include "Support/ColumnMaker.h"
#include "Support/TableMaker.h"
#include <gtest/gtest.h>
#include <LineFragment.h>

using namespace Folian;

namespace {

using CMarks = Kst::CArray<Kst::CPtr<CHandwrittenMarkDocumentModelObject>>;

class HandwrittenMarksResolver : public testing::Test {
protected:
    const Support::CColumnMaker maker;

    CMarks makeMarks(const CSRect& rect, THandwrittenMarkKind kind = HMK_HandwrittenText) const {
        const Kst::CPtr<CHandwrittenMarkDocumentModelObject> mark =
            new CHandwrittenMarkDocumentModelObject(CreateRegion(rect).Ptr(), 900, 900, maker.Page.Ptr());
        mark->SetKind(kind);
        return {mark};
    }
    static CHandwrittenMarksResolver makeResolver(int maxDistance = 10) {
        return {maxDistance, static_cast<TLanguageKind>(0), 300};
    }
};

}

TEST(DnnBasedHandwrittenMarkExtractor, TakesWordsThatLieInTheArea) {
    Support::CPageMaker maker(400, 400);
    const Kst::CRect word = maker.AddLine(100, 100, u"Handwritten");
    maker.AddLine(100, 300, u"Printed");
    maker.Options.Handwriting.Add(CSRect(word));
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    CMarks marks;
    const auto countMarks = [&](const Kst::CRect& area) {
        CDnnBasedHandwrittenMarkExtractor(page.Ptr()).Extract(CreateRegion(area).Ptr(), marks);
        return marks.Size();
    };
    EXPECT_EQ(countMarks({0, 0, 400, 400}), 1);
    EXPECT_EQ(marks.First()->GetKind(), HMK_HandwrittenText);
    EXPECT_EQ(marks.First()->GetRect(), CSRect(word));
    EXPECT_EQ(countMarks({word.Left, 0, word.Left + 9 * word.Width() / 10, 400}), 1);
    EXPECT_EQ(countMarks({word.Left, 0, word.Left + 6 * word.Width() / 10, 400}), 0);
}

// The paragraphs stand in the rows 100 to 210 and 210 to 265.
TEST_F(HandwrittenMarksResolver, FindsTheParagraph) {
    const struct {
        const char* Name;
        CSRect Mark;
        int Paragraph; // -1: it stays alone
        int MaxDistance = 10;
    } cases[] = {
        {"in the rows of the first", {100, 120, 150, 140}, 0},
        {"more in the second, but in the rows of the first", {100, 165, 150, 196}, 0},
        {"between both, more in the second", {100, 180, 150, 250}, 1},
        {"just below", {100, 270, 190, 290}, 1},
        {"too far below", {100, 270, 190, 290}, -1, 5},
        {"below, but mostly beside", {170, 270, 250, 290}, -1},
        {"beside, in its rows", {210, 215, 250, 245}, 1},
        {"beside and below", {210, 250, 250, 290}, -1},
    };
    for (const auto& test : cases) {
        const Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>> paragraphs{
            maker.MakeParagraph({100, 100, 200, 120}, 4), maker.MakeParagraph({100, 210, 200, 220}, 4)};
        CMarks marks = makeMarks(test.Mark);
        makeResolver(test.MaxDistance).ResolveInParagraphs(marks, paragraphs);
        EXPECT_EQ(marks.Size(), test.Paragraph == -1) << test.Name;
        for (int i = 0; i < 2; i++)
            EXPECT_EQ(paragraphs[i]->GetAttachedObjects().Size(), i == test.Paragraph) << test.Name;
    }
}

TEST_F(HandwrittenMarksResolver, LeavesSignaturesAlone) {
    for (const THandwrittenMarkKind kind : {HMK_Signature, HMK_BackwardCompatibleSignature}) {
        CMarks marks = makeMarks({100, 105, 150, 115}, kind);
        makeResolver().ResolveInParagraphs(marks, {maker.MakeParagraph({100, 100, 200, 120}, 3)});
        EXPECT_EQ(marks.Size(), 1);
    }
}

TEST_F(HandwrittenMarksResolver, TablesTakeWhatLiesInThemByMoreThanHalf) {
    const Kst::CPtr<CTableDocumentModelObject> table = CTableDocumentModelObject::Create(
        Support::CTableMaker({100, 100, 200, 200}).Make({150}, {150}).Ptr(), 900, false, maker.Page.Ptr());
    table->CalculateTableInfo();
    CMarks half = makeMarks({190, 110, 210, 120});
    makeResolver().ResolveInTables(half, {table});
    EXPECT_EQ(half.Size(), 1);
    CMarks more = makeMarks({189, 110, 210, 120});
    makeResolver().ResolveInTables(more, {table});
    EXPECT_TRUE(more.IsEmpty());
    EXPECT_EQ(table->GetHandwrittenMarkRegions().Size(), 1);
}

TEST_F(HandwrittenMarksResolver, FreeTextsTakeWhatStandsInTheirRows) {
    const auto makeText = [this](const CSRect& rect) {
        CAdditionalTextBlock block(rect, false, false, false);
        const Kst::CPtr<CLineFragment> line = new CLineFragment;
        line->AddWordFragment(maker.MakeWord(rect).Ptr());
        block.AddLine(line.Ptr());
        return CUnconstrainedText::CreateFromAdditionalTextBlock(block, false, maker.Page.Ptr());
    };
    const Kst::CArray<Kst::CPtr<CUnconstrainedText>> texts{makeText({0, 0, 100, 30}), makeText({0, 40, 100, 70})};
    CMarks marks = makeMarks({80, 25, 150, 65});
    marks.Append(makeMarks({80, 66, 150, 90})); // hardly in any rows
    makeResolver().ResolveInFreeTexts(marks, texts);
    EXPECT_EQ(marks.Size(), 1);
    EXPECT_EQ(texts[0]->GetAddedObjects().Size(), 0);
    EXPECT_EQ(texts[1]->GetAddedObjects().Size(), 1);

    // Writing goes on where the mark before it ends.
    marks = makeMarks({90, 5, 150, 25});
    marks.Append(makeMarks({145, 5, 200, 25}));
    makeResolver().ResolveInFreeTexts(marks, texts);
    EXPECT_TRUE(marks.IsEmpty());
    EXPECT_EQ(texts[0]->GetAddedObjects().Size(), 2);
}
