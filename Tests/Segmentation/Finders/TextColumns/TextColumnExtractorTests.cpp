#include "Finders/Lines/ExtractedLines.h"
#include "Finders/Tables/TablesExtractor.h"
#include "Finders/TextColumns/TextColumnExtractor.h"
#include "Objects/Marks/HandwrittenMarkDocumentModelObject.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include "Support/Exceptions.h"
#include "Support/FakeRecognizer.h"
#include "Support/PageMaker.h"
#include "Support/TableMaker.h"
#include <algorithm>
#include <gtest/gtest.h>
#include <PageRecognizer.h>
#include <RegionTools.h>
#include <WordFragment.h>

using namespace Folian;

namespace {

class TextColumnExtractor : public testing::Test {
protected:
    Support::CPageMaker maker{1600, 1200};
    Kst::CArray<TDocumentModelObjectType> objectTypes;
    CSRect paragraphsRect;
    Kst::CPtr<IPageRecognizer> recognizer;

    CTextColumnExtractor makeExtractor() {
        page = maker.Build();
        return {CreateRegion(Kst::CRect(0, 0, 1600, 1200)).Ptr(), page.Ptr(), recognizer.Ptr(), false, false};
    }
    void look(const CTextColumnDocumentModelObject& column) {
        for (const Kst::CPtr<CDocumentModelObject>& object : column.GetObjects()) {
            objectTypes.Add(object->GetType());
            if (object->GetType() == MOT_Paragraph)
                paragraphsRect.UnionRect(object->GetRect());
        }
    }
    // Looks for tables in the whole column. Without a column the answer is -1.
    int countTables() {
        CTextColumnExtractor extractor = makeExtractor();
        extractor.SetTablesAllowed(true);
        extractor.SetTableDetectionAllowed(true);
        Kst::CArray<CTextColumnIncut> noIncuts;
        const auto column = extractor.ExtractColumn(nullptr, {}, {}, noIncuts);
        if (column == nullptr)
            return -1;
        look(*column);
        return static_cast<int>(std::ranges::count(objectTypes, MOT_Table));
    }
    static CTextColumnIncut makeRightIncut(const CSRect& rect) {
        CTextColumnIncut incut;
        incut.SetRect(rect);
        incut.SetRight(true);
        return incut;
    }
    static std::vector<CShortInterval> toVector(const Kst::CArray<CShortInterval>& intervals) {
        return {intervals.begin(), intervals.end()};
    }

private:
    Kst::CPtr<Scrivo::IPageObjects> page;
};

}

TEST_F(TextColumnExtractor, LeavesIncutsOut) {
    const Kst::CRect top = maker.AddColumn(100, 80, 1500, 4);
    maker.AddColumn(100, 280, 1000, 5);
    const Kst::CRect bottom = maker.AddColumn(100, 530, 1500, 4);
    const Kst::CRect incutText = maker.AddColumn(1200, 300, 1500, 4);
    Kst::CArray<CTextColumnIncut> incuts;
    incuts.Add(makeRightIncut({1100, 1100, 1500, 1150})); // below the text: no incut of this column
    incuts.Add(makeRightIncut({1100, 280, 1520, 520}));
    const auto column = makeExtractor().ExtractColumn(nullptr, {CShortInterval(10, 20)}, {}, incuts);
    ASSERT_NE(column, nullptr);
    look(*column);
    EXPECT_EQ(paragraphsRect, CSRect(top.Left, top.Top, top.Right, bottom.Bottom));
    ASSERT_EQ(incuts.Size(), 1);
    EXPECT_EQ(incuts.First().GetRect().Top, 280);
    EXPECT_EQ(toVector(column->GetLeftIncutIntervals()), (std::vector<CShortInterval>{{10, 20}}));
    EXPECT_EQ(toVector(column->GetRightIncutIntervals()), (std::vector<CShortInterval>{{280, 520}, {1100, 1150}}));

    // The column goes on to the middle of the white space around the text of the incut, and the incut to the page's edge.
    const Image::IRegion& region = *column->GetRegion();
    const int border = (1100 + incutText.Left) / 2;
    EXPECT_TRUE(region.ContainsRect({border - 1, 400, border, 401}));
    EXPECT_FALSE(region.IntersectsRect({border, 400, 1600, 401}));
    EXPECT_TRUE(region.ContainsRect({0, 1100, 1600, 1150}));
}

TEST_F(TextColumnExtractor, LargeLettersBeginParagraphs) {
    maker.AddColumn(100, 100, 1400, 4);
    maker.TextSize = 85; // as high as three lines
    const Kst::CRect letter = maker.AddLine(100, 480, u"N");
    maker.TextSize = 20;
    const Kst::CRect beside = maker.AddColumn(letter.Right + 20, letter.Top, 1400, 3);
    maker.AddColumn(100, beside.Bottom + 20, 1400, 4);
    Kst::CArray<CTextColumnIncut> noIncuts;
    const auto column = makeExtractor().ExtractColumn(nullptr, {}, {}, noIncuts);
    ASSERT_NE(column, nullptr);
    const CDropCapDocumentModelObject* dropCap = nullptr;
    for (const Kst::CPtr<CDocumentModelObject>& object : column->GetObjects()) {
        const auto& paragraph = Kst::ClassCast<const CParagraphDocumentModelObject>(object);
        if (paragraph.GetDropCap() == nullptr)
            continue;
        dropCap = paragraph.GetDropCap();
        EXPECT_GE(paragraph.GetLines().Size(), 3);
    }
    ASSERT_NE(dropCap, nullptr);
    EXPECT_EQ(dropCap->GetRect(), CSRect(letter));
}

TEST_F(TextColumnExtractor, KeepsKnownTables) {
    recognizer = new Support::CFakeRecognizer;
    const Kst::CRect text = maker.AddColumn(100, 100, 1000, 6);
    for (const int y : {640, 700, 760}) {
        maker.AddLine(120, y, u"Length");
        maker.AddLine(620, y, u"Width");
    }
    Support::CTableMaker tableMaker({100, 600, 1000, 780});
    CTextColumnExtractor::CKnownTable table;
    table.Structure = tableMaker.Make({550}, {660, 720});
    table.Quality = 900;
    CTextColumnExtractor extractor = makeExtractor();
    extractor.SetKnownTables({table});
    Kst::CArray<CTextColumnIncut> noIncuts;
    const auto column = extractor.ExtractColumn(nullptr, {}, {}, noIncuts);
    ASSERT_NE(column, nullptr);
    look(*column);
    EXPECT_EQ(objectTypes.Last(), MOT_Table);
    EXPECT_EQ(paragraphsRect, CSRect(text));
}

TEST_F(TextColumnExtractor, GivesKnownLinesBackWithoutTheFragmentsOfTheColumn) {
    const Kst::CRect text = maker.AddColumn(100, 100, 1000, 6);
    CTextColumnExtractor extractor = makeExtractor();
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    CExtractedLines lines;
    CTextColumnExtractor::ExtractInitialLines(
        CreateRegion(Kst::CRect(0, 0, 1600, 1200)).Ptr(), page.Ptr(), nullptr, false, false, false, lines);
    const Kst::CPtr<CWordFragment> speck = new CWordFragment(CSRect(300, text.Top + 50, 303, text.Top + 53));
    const Kst::CPtr<CWordFragment> blot = new CWordFragment(CSRect(1300, 900, 1340, 940));
    lines.Fragments.Add(blot);
    lines.Fragments.Add(speck);
    Kst::CArray<CTextColumnIncut> noIncuts;
    EXPECT_NE(extractor.ExtractColumnWithLines(nullptr, {}, {}, lines, noIncuts), nullptr);
    EXPECT_EQ(lines.Fragments.Find(speck), -1);
    EXPECT_NE(lines.Fragments.Find(blot), -1);
}

TEST_F(TextColumnExtractor, FindsNothingWhereIncutsTakeAll) {
    maker.AddColumn(100, 100, 1000, 6);
    Kst::CArray<CTextColumnIncut> incuts{makeRightIncut({0, 0, 1600, 1200})};
    EXPECT_EQ(makeExtractor().ExtractColumn(nullptr, {}, {}, incuts), nullptr);
}

TEST_F(TextColumnExtractor, SearchesNoMarksWhenTheyAreGiven) {
    CTextColumnExtractor extractor = makeExtractor();
    extractor.SetHandwrittenMarksSearch(true);
    const Kst::CPtr<CHandwrittenMarkDocumentModelObject> mark = new CHandwrittenMarkDocumentModelObject(
        CreateRegion(Kst::CRect(10, 10, 20, 20)).Ptr(), 900, 900, maker.Build().Ptr());
    extractor.SetHandwrittenMarks({mark});
    EXPECT_TRUE(Support::IsInternalError([&] { extractor.SetHandwrittenMarksSearch(true); }));
}

TEST_F(TextColumnExtractor, HoldsTheTablesThatTheUsualThresholdsFind) {
    recognizer = new Support::CFakeRecognizer;
    int y = 300;
    for (int i = 0; i < 4; i++) {
        maker.AddLine(120, y, i % 2 == 0 ? u"region" : u"regionInfo");
        y = maker.AddColumn(420, y, 900, i % 2 == 0 ? 4 : 1).Bottom + 10;
    }
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    Kst::CArray<Kst::CPtr<CTableDocumentModelObject>> tables;
    CTablesExtractor(CreateRegion(Kst::CRect(0, 0, 1600, 1200)).Ptr(), page.Ptr(), recognizer.Ptr(), 0, false)
        .Extract(tables);

    EXPECT_EQ(countTables(), tables.Size());
}

// The thresholds that are made for columns see no table in two rows between rules; the usual ones do.
TEST_F(TextColumnExtractor, FindsShortTablesBetweenText) {
    const Kst::CPtr<Support::CFakeRecognizer> fakeRecognizer = new Support::CFakeRecognizer;
    fakeRecognizer->SetLine({u"12.50"});
    recognizer = fakeRecognizer;
    const int top = maker.AddColumn(100, 80, 1500, 5).Bottom + 30;
    maker.AddHorzRule(100, top, 1500);
    for (const int baseLine : {top + 35, top + 105}) {
        for (int column = 0; column < 3; column++)
            maker.AddLine(120 + 460 * column, baseLine, u"12.50");
    }
    maker.AddHorzRule(100, top + 155, 1500);
    maker.AddColumn(100, top + 190, 1500, 9);

    EXPECT_EQ(countTables(), 1);
}
