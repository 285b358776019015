/*
 * Checks when a two-column table is taken for a list, by putting one question to
 * CTableVsListConflictResolver for each case. A case gives the marker texts of the first column
 * and the geometry of the second, and isList turns them into a table structure, a page and a table
 * object. CReader takes the place of real recognition: it hands out the marker texts in the order
 * in which the rows were built, so the verdict rests on the resolver reading the markers from top
 * to bottom.
 */
#include "Finders/Conflicts/TableVsListConflictResolver.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Support/FakeRecognizer.h"
#include "Support/PageMaker.h"
#include "Support/TableMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

// Reads the next text each time that it is asked.
class CReader final : public IPageRecognizer {
public:
    explicit CReader(std::vector<const char16_t*> texts) : texts(std::move(texts)) {}

    bool IsAvailable() const override { return true; }
    int GetMargin() const override { return 2; }
    // The rectangle is ignored: each call takes the next text, whatever place is asked for.
    // Reading one marker twice would shift all later answers, and at() throws once more texts are
    // asked for than there are markers.
    Kst::CPtr<CRecognizedText> Recognize(const CSRect&, bool, int, int) override {
        CRecognizedWordVariant variant;
        for (const char16_t* letter = texts.at(next++); *letter != 0; letter++)
            variant.Characters.Add({*letter, 55});
        CRecognizedWord word;
        word.Variants.Add(variant);
        CRecognizedLine line;
        line.Words.Add(word);
        const Kst::CPtr<CRecognizedText> text = new CRecognizedText;
        text->Lines.Add(line);
        return text;
    }
    void RecognizeVariants(const CSRect&, bool, int, Kst::CArray<CRecognitionVariant>&) override {}
    const CRecognitionLanguages& GetLanguages() const override { return languages; }
    Scrivo::IHandwritingSource* GetHandwritingSource() const override { return nullptr; }
    Kst::IObject* GetImageContext() const override { return nullptr; }

private:
    const std::vector<const char16_t*> texts;
    size_t next = 0;
    CRecognitionLanguages languages;
};

struct CCase {
    const char* Name;
    std::vector<const char16_t*> Markers; // null: the row has none
    bool IsList;
    // Left edges of the second column. Empty means 210 in every row; otherwise there must be one
    // entry for each marker, as isList indexes it by row unchecked.
    std::vector<int> Starts = {};
    int TextWidth = 400;
    unsigned Kind = SPK_WhiteGap;
    bool AreMarkersInLines = true;
};

bool isList(const CCase& test) {
    const int rowsCount = static_cast<int>(test.Markers.size());
    Support::CTableMaker maker({100, 100, 700, 100 + 50 * rowsCount});
    maker.Kind = test.Kind;
    std::vector<int> rows;
    std::vector<const char16_t*> texts;
    std::vector<CSRect> words;
    for (int i = 0; i < rowsCount; i++) {
        const int top = 110 + 50 * i;
        const int left = test.Starts.empty() ? 210 : test.Starts[i];
        if (i > 0)
            rows.push_back(100 + 50 * i);
        // A row without a marker adds no text for the reader either, so the texts stay in step
        // with the marker cells that have content.
        if (test.Markers[i] != nullptr) {
            texts.push_back(test.Markers[i]);
            words.push_back({110, top, 150, top + 20});
            // Without this the marker is still the content of its cell below, but belongs to no
            // text line of the table.
            if (test.AreMarkersInLines)
                maker.AddText(words.back());
        }
        words.push_back({left, top, left + test.TextWidth, top + 20});
        maker.AddText(words.back());
    }
    const Kst::CPtr<CTableStructure> structure = maker.Make({200}, rows);
    // The top left corner of a word picks its cell: x = 110 lies before the column border at 200,
    // x = 210 behind it. A first cell without a marker gets no content.
    for (const CSRect& word : words)
        Support::GetCellAt(*structure, word.Left, word.Top).SetContentRect(word);
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
    const Kst::CPtr<CTableDocumentModelObject> table =
        CTableDocumentModelObject::Create(structure.Ptr(), 1024, true, page.Ptr());
    table->CalculateTableInfo();
    const Kst::CPtr<IPageRecognizer> reader = new CReader(texts);
    return CTableVsListConflictResolver(300, page->GetPageInfo(), reader.Ptr()).IsListNotTable(*table);
}

}

TEST(TableVsListConflictResolver, KnowsListsByTheirMarkers) {
    // Several cases stand in pairs on both sides of a limit. Three markers of four that agree are
    // enough, two of four are not; markers in 2 of 4 rows are enough, in 2 of 5 not; a text width
    // of 80 passes and 79 fails; left edges may drift by 10 from row to row, but not by 30.
    const CCase cases[] = {{"numbers", {u"1.", u"2.", u"3."}, true}, {"letters", {u"a)", u"b)", u"c)"}, true},
        {"words", {u"one", u"two", u"six"}, false}, {"half of a kind", {u"4.", u"7.", u"v)", u"w)"}, false},
        {"most of a kind", {u"1.", u"2.", u"3.", u"c)"}, true}, {"one more character", {u"1)x", u"2)x", u"3)x"}, true},
        {"two more", {u"1)xy", u"2)xy", u"3)xy"}, false}, {"half of the rows", {u"1.", u"2.", nullptr, nullptr}, true},
        {"fewer rows", {u"1.", u"2.", nullptr, nullptr, nullptr}, false},
        {"scattered text", {u"1.", u"2.", u"3."}, false, {210, 240, 270}},
        {"nearly aligned text", {u"1.", u"2.", u"3."}, true, {210, 220, 230}},
        {"wide enough text", {u"1.", u"2.", u"3."}, true, {}, 80},
        {"narrow text", {u"1.", u"2.", u"3."}, false, {}, 79},
        {"rules", {u"1.", u"2.", u"3."}, false, {}, 400, SPK_BlackSeparator},
        {"markers in no line", {u"1.", u"2.", u"3."}, true, {}, 400, SPK_WhiteGap, false}};
    for (const CCase& test : cases)
        EXPECT_EQ(isList(test), test.IsList) << test.Name;
}
