/*
 * Checks who wins when lines of text overlap tables, pictures, handwritten marks or checkmarks.
 * The fixture holds the objects and the lines, and the resolver changes both in place: it removes
 * lines or doubtful objects and hands back words of removed lines that can be used again. Most
 * limits are tested in pairs, one pixel column apart.
 */
#include "Models/Framework/DocumentModelContext.h"
#include "Models/Text/TextExtractionConflictsResolver.h"
#include "Models/Text/TextExtractionObjects.h"
#include "Support/PageMaker.h"
#include "Support/TableMaker.h"
#include <gtest/gtest.h>
#include <LineFragment.h>
#include <PageAreas.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

constexpr unsigned AllTypes = ~0u;

// Objects and lines remain after a call, so a test that wants a fresh start has to clear them
// itself.
class TextExtractionConflictsResolver : public testing::Test {
protected:
    Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker(800, 400).Build();
    CTextExtractionObjects objects;
    Kst::CArray<Kst::CPtr<CLineFragment>> lines;

    void addLine(const std::vector<CSRect>& words) {
        const Kst::CPtr<CLineFragment> line = new CLineFragment;
        for (const CSRect& rect : words)
            line->AddWordFragment(new CWordFragment(rect));
        lines.Add(line);
    }
    void addTable(const CSRect& rect) {
        objects.Tables.Add(CTableDocumentModelObject::Create(
            Support::CTableMaker(rect).Make({}, {}).Ptr(), CQuality::BestQuality, true, page.Ptr()));
        objects.Tables.Last()->CalculateTableInfo();
    }
    void addPicture(const std::vector<Kst::CRect>& rects) {
        const Kst::CPtr<Image::IRegion> region = CreateRegion();
        // The parts may form an angle, so that the bounding rectangle covers a line which the
        // region hardly touches.
        for (const Kst::CRect& rect : rects)
            region->UniteRect(rect);
        objects.Pictures.Add(CPictureDocumentModelObject::Create(region.Ptr(), page.Ptr(), true));
        objects.Pictures.Last()->UpdateRect();
    }
    void addMark(const CSRect& rect, THandwrittenMarkKind kind = HMK_HandwrittenText) {
        const Kst::CPtr<CHandwrittenMarkDocumentModelObject> mark =
            new CHandwrittenMarkDocumentModelObject(CreateRegion(rect).Ptr(), 1024, 1024, page.Ptr());
        mark->SetKind(kind);
        objects.HandwrittenMarks.Add(mark);
    }
    void addCheckmark(const CSRect& rect) {
        objects.Checkmarks.Add(new CCheckmarkDocumentModelObject(new CCheckmark(rect), page.Ptr(), true));
    }

    // Returns the rectangles of the freed words. What happened to the lines and objects is read
    // from the fields.
    std::vector<CSRect> resolve(unsigned types = AllTypes, unsigned flags = 0) {
        CDocumentModelContext context;
        context.SetPageObjects(page.Ptr());
        context.SetAnalysisFlags(flags);
        Kst::CArray<Kst::CPtr<CWordFragment>> freedWords;
        CTextExtractionConflictsResolver(context, types).Resolve(objects, lines, freedWords);
        std::vector<CSRect> rects;
        for (const Kst::CPtr<CWordFragment>& word : freedWords)
            rects.push_back(word->GetRect());
        return rects;
    }
    // Whether a line of 100 by 20 pixels gives way to the objects.
    bool isLineRemoved(unsigned types = AllTypes) {
        lines.DeleteAll();
        addLine({{100, 100, 200, 120}});
        resolve(types);
        // Clears the objects for the next case, which therefore adds its own before each call.
        objects = {};
        return lines.IsEmpty();
    }
};

}

TEST_F(TextExtractionConflictsResolver, LinesMayLieOnObjectsALittle) {
    // Covers 20 of the 100 pixels of the line, a fifth, which is still allowed. Starting at 179 it
    // covers 21, and the line goes.
    addTable({180, 0, 300, 200});
    EXPECT_FALSE(isLineRemoved());
    addTable({179, 0, 300, 200});
    EXPECT_TRUE(isLineRemoved());
    addTable({179, 0, 300, 200});
    // The types are a mask with one bit for each kind of object. Without the bit for tables, the
    // same table no longer removes the line.
    EXPECT_FALSE(isLineRemoved(AllTypes & ~(1u << MOT_Table)));

    // The bounding rectangle contains the whole line, but the region covers only the 20 columns
    // from 180 on. This would fail if the rectangle were used.
    addPicture({{50, 50, 300, 60}, {180, 50, 300, 200}}); // around the line
    EXPECT_FALSE(isLineRemoved());
    addPicture({{50, 50, 300, 60}, {179, 50, 300, 200}});
    EXPECT_TRUE(isLineRemoved());

    addMark({100, 100, 140, 120});
    // The marks are 40 pixels wide each and share 30, so together they cover 50 of 100. Adding up
    // their widths would give 80 and remove the line. With a right edge of 151 it is 51, just over
    // half.
    addMark({110, 100, 150, 120}); // exactly half, together
    EXPECT_FALSE(isLineRemoved());
    addMark({100, 100, 140, 120});
    addMark({110, 100, 151, 120});
    EXPECT_TRUE(isLineRemoved());
    addMark({100, 100, 200, 120}, HMK_Signature);
    // A signature may cover the line completely without removing it.
    EXPECT_FALSE(isLineRemoved());
}

TEST_F(TextExtractionConflictsResolver, FreesWordsBesideTheObject) {
    addPicture({{100, 0, 200, 200}});
    addLine({{0, 100, 90, 120}, {110, 100, 190, 120}, {210, 100, 290, 120}});
    addLine({{300, 100, 390, 120}});
    // The picture takes the middle word and with it the whole line. The words on both sides are
    // free again, and the line at 300, clear of the picture, is kept.
    EXPECT_EQ(resolve(), (std::vector<CSRect>{{0, 100, 90, 120}, {210, 100, 290, 120}}));
    EXPECT_EQ(lines.Size(), 1);

    // What only touches a table is not read again.
    objects = {};
    addTable({100, 0, 200, 200});
    lines.DeleteAll();
    // The third word reaches 5 pixels into the table, which ends at 200. It is not freed, although
    // most of it lies outside.
    addLine({{0, 100, 90, 120}, {110, 100, 190, 120}, {195, 100, 290, 120}});
    EXPECT_EQ(resolve(), (std::vector<CSRect>{{0, 100, 90, 120}}));
}

TEST_F(TextExtractionConflictsResolver, TextWinsOverDoubtfulCheckmarks) {
    const CSRect word(100, 100, 200, 120);
    addCheckmark({140, 100, 160, 120});
    addCheckmark({300, 100, 320, 120});
    addLine({word, {302, 101, 308, 107}}); // the second word is a part of the checkmark
    // The large word is freed and one of the two checkmarks gives way. The tiny word lies within
    // the other checkmark and is not returned as text.
    EXPECT_EQ(resolve(AllTypes, AF_ThoroughMode), std::vector<CSRect>{word});
    EXPECT_EQ(objects.Checkmarks.Size(), 1);

    addCheckmark({140, 100, 160, 120});
    addLine({word});
    // With this flag the word is not freed, and both checkmarks are still there afterwards.
    EXPECT_TRUE(resolve(AllTypes, AF_ThoroughMode | AF_ProhibitCheckmarks).empty());
    EXPECT_EQ(objects.Checkmarks.Size(), 2);
}

TEST_F(TextExtractionConflictsResolver, KeepsSmallCheckmarksThatThePageKnows) {
    Support::CPageMaker maker(800, 400);
    for (int i = 0; i < 8; i++) {
        // Boxes of 12 by 12 pixels, each one 81 pixels further right and one lower than the last.
        // Every box lies fully within a word, so only the knowledge of the page speaks for it.
        const CSRect box(101 + 81 * i, 103 + i, 113 + 81 * i, 115 + i);
        maker.Options.Checkmarks.Add(box);
        addCheckmark(box);
        addLine({{box.Left - 20, 100, box.Right + 20, 125}});
    }
    // Builds the page again, because the one from the fixture does not contain the checkmarks set
    // in the options above.
    page = maker.Build();
    resolve(AllTypes, AF_ThoroughMode);
    EXPECT_EQ(objects.Checkmarks.Size(), 8);
}
