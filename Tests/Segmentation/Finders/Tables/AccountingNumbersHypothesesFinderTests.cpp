#include "Finders/Tables/AccountingNumbersHypothesesFinder.h"
#include "Support/FakeRecognizer.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <TextLayer.h>

using namespace Folian;

namespace {

class CTextRun : public IXTextRun {
public:
    explicit CTextRun(const char16_t* text) : text(text) {}

    int GetCharactersCount() const override { return text.Length(); }
    void GetCharacter(int index, CXCharacter& character) const override {
        character = CXCharacter();
        character.Char = text[index];
    }
    int GetOrder() const override { return 0; }
    int GetStyle() const override { return 0; }
    int GetWritingMode() const override { return 0; }
    int GetOrientationCode() const override { return 0; }

private:
    const Kst::CUnicodeString text;
};

// A word of the source document, 20 pixels high.
Kst::CPtr<CLineFragment> makeLine(int left, int right, const char16_t* text) {
    const Kst::CPtr<CWordFragment> word = new CWordFragment(CSRect(left, 50, right, 70));
    const Kst::CPtr<CXObjectInfo> info = new CXObjectInfo;
    info->AddItem(new CXTextRunObjectInfo(new CTextRun(text), 0, Kst::CUnicodeString(text).Length()));
    word->SetXObjectInfo(info.Ptr());
    return new CLineFragment(word.Ptr());
}

}

// The edge stands between the symbol and the number, and parts them the more, the longer it runs beside them.
TEST(AccountingNumbersHypothesesFinder, RatesDigitsAndWhatStandsBetween) {
    const struct {
        const char16_t* Symbol;
        const char16_t* Number;
        int NumberLeft;
        int EdgeBottom; // 50: none
        int Quality; // -1: nothing is found
    } cases[] = {
        {u"$", u"1234", 140, 50, 1024},
        {u"$", u"1,234.56", 140, 50, 763}, // six digits of eight: 41 / 55
        {u"$", u"1234", 140, 60, 1024},
        {u"$", u"1234", 140, 65, 512},
        {u"$", u"1234", 140, 70, 0},
        {u"$", u"1234", 309, 50, 1024}, // ten heights away
        {u"$", u"1234", 310, 50, -1},
        {u"$", u"\u2013", 140, 50, 1024},
        {u"$", u"each", 140, 50, -1},
        {u"S", u"1234", 140, 50, -1},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        if (test.EdgeBottom > 50)
            maker.Options.VertGradientSeparators = {CSRect(130, 40, 132, test.EdgeBottom)};
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        const Kst::CPtr<CLineFragments> lines = new CLineFragments;
        lines->AddObject(makeLine(100, 110, test.Symbol).Ptr());
        lines->AddObject(makeLine(test.NumberLeft, test.NumberLeft + 60, test.Number).Ptr());
        Kst::CArray<CAccountingNumberHypothesis> hypotheses;
        CAccountingNumbersHypothesesFinder({0, 0, 400, 200}, lines.Ptr(), page.Ptr(), new Support::CFakeRecognizer)
            .Find(hypotheses);
        EXPECT_EQ(hypotheses.IsEmpty() ? -1 : hypotheses.First().Quality.GetValue(), test.Quality) << &test - cases;
    }
}

TEST(AccountingNumbersHypothesesFinder, KnowsNumbersByTheirDigits) {
    const struct {
        const char16_t* Text;
        bool IsNumber;
    } cases[] = {{u"09:00", true}, {u"A-12", false}, {u"void", false}, {u"-", false}};
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
    const CAccountingNumbersHypothesesFinder finder(
        {0, 0, 400, 200}, new CLineFragments, page.Ptr(), new Support::CFakeRecognizer);
    for (const auto& test : cases)
        EXPECT_EQ(finder.IsNumber(*makeLine(100, 200, test.Text)->GetWordFragments().First()), test.IsNumber);
}
