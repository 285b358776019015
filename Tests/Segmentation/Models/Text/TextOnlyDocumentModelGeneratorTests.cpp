/*
 * Runs the text-only generator, in its plain and its emergency form, over synthetic pages and
 * checks which words are read and where texts are divided. The fixture's read does the whole job:
 * it builds the page from the maker as it stands, prepares the generator, takes its only instance
 * and counts the words in its texts. Tests therefore change the maker between calls and then look
 * at the instance, which each call replaces. Cases that need a null result or a page of their own
 * drive the generator directly.
 */
#include "Models/Framework/ModelGeneratorMaker.h"
#include "Models/Text/TextOnlyDocumentModelGenerator.h"
#include "Models/Text/TextOnlyDocumentModelInstance.h"
#include "Objects/Text/UnconstrainedText.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include "Session/AnalysisCaches.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <LineFragment.h>

using namespace Folian;

namespace {

class TextOnlyDocumentModelGeneratorTest : public testing::Test {
protected:
    const CAnalysisCachesScope caches;
    Support::CPageMaker maker;
    Kst::CPtr<CTextOnlyDocumentModelInstance> instance;

    // How many words of the page are in a text, or in several.
    int read(unsigned flags = 0, bool isEmergency = false, const Kst::CRect& area = {0, 0, 1600, 1200}) {
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        CDocumentModelContext context = Support::MakeContext(page.Ptr(), 0, flags);
        context.SetAnalysedArea(CreateRegion(area).Ptr());
        const Kst::CPtr<CDocumentModelGenerator> generator = new CTextOnlyDocumentModelGenerator(isEmergency);
        generator->EnsurePrepared(context);
        // The bound is known before the instance is made, and it is the same with and without the
        // emergency.
        EXPECT_EQ(generator->GetNextQualityBound(), CQuality(512));
        const Kst::CPtr<CDocumentModelInstance> found = generator->GetNextInstance(0);
        instance = &Kst::ClassCast<CTextOnlyDocumentModelInstance>(found);
        EXPECT_EQ(generator->GetNextInstance(0), nullptr);

        int count = 0;
        for (const Scrivo::CDescribedWord& word : maker.Description.Words) {
            // Each text that encloses the word adds one, so a word read twice pushes the sum above
            // the number of words and makes up for a lost one only by chance.
            for (const Kst::CPtr<CUnconstrainedText>& text : instance->GetTexts())
                count += text->GetRect().IncludesRect(CSRect(word.Rect));
        }
        return count;
    }
    int getWordsCount() const { return static_cast<int>(maker.Description.Words.size()); }
    int getTextsCount() const { return instance->GetTexts().Size(); }
};

}

TEST_F(TextOnlyDocumentModelGeneratorTest, ReadsColumnsApart) {
    const Kst::CRect left = maker.AddColumn(100, 100, 700, 10);
    const Kst::CRect right = maker.AddColumn(800, 100, 1400, 10);
    for (const unsigned flags : {0u, static_cast<unsigned>(AF_ThoroughMode)}) {
        for (const bool isEmergency : {false, true}) {
            // Equal numbers mean that no word is missing and none is in two texts; the check below
            // adds that no text reaches over both columns.
            EXPECT_EQ(read(flags, isEmergency), getWordsCount());
            EXPECT_EQ(instance->GetModel(), isEmergency ? DM_EmergencyModel : DM_TextOnlyModel);
            EXPECT_TRUE(std::all_of(instance->GetTexts().begin(), instance->GetTexts().end(),
                [&](const Kst::CPtr<CUnconstrainedText>& text) {
                    return left.IncludesRect(text->GetRect()) || right.IncludesRect(text->GetRect());
                }));
        }
    }
}

TEST_F(TextOnlyDocumentModelGeneratorTest, ReadsVerticalWords) {
    maker.AddLine(100, 200, u"some horizontal text");
    maker.AddVertWord(800, 300, u"vertical");
    for (const unsigned flags : {0u, static_cast<unsigned>(AF_ThoroughMode)}) {
        EXPECT_EQ(read(flags), getWordsCount());
        // Vertical texts stand behind the horizontal ones, so the last text must be the vertical
        // word.
        EXPECT_TRUE(instance->GetTexts().Last()->IsVertical());
    }
}

TEST_F(TextOnlyDocumentModelGeneratorTest, ReadsOnlyItsArea) {
    maker.AddLine(100, 200, u"first");
    const int right = maker.AddLine(300, 200, u"second").Right;
    maker.AddLine(600, 200, u"third");
    // The area ends exactly where the second word does, and the third lies outside. Three pixels
    // less cost the second word in plain mode, while thorough mode keeps it.
    EXPECT_EQ(read(0, false, {0, 0, right, 1200}), 2);
    EXPECT_EQ(read(0, false, {0, 0, right - 3, 1200}), 1);
    EXPECT_EQ(read(AF_ThoroughMode, false, {0, 0, right - 3, 1200}), 2); // most of the word is enough
}

TEST_F(TextOnlyDocumentModelGeneratorTest, NothingToRead) {
    EXPECT_EQ(read(), 0);
    EXPECT_EQ(getTextsCount(), 0);

    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    CDocumentModelContext context = Support::MakeContext(page.Ptr());
    // Too flat an area gives no instance, unlike the empty page above, which gives one without
    // texts.
    context.SetAnalysedArea(CreateRegion({0, 0, 1600, 1}).Ptr());
    const Kst::CPtr<CDocumentModelGenerator> generator = new CTextOnlyDocumentModelGenerator(false);
    generator->EnsurePrepared(context);
    EXPECT_EQ(generator->GetNextInstance(0), nullptr);
}

TEST_F(TextOnlyDocumentModelGeneratorTest, LinesDoNotCrossRules) {
    const Kst::CRect first = maker.AddLine(100, 200, u"name");
    // A gap of 16 pixels does not divide the line by itself, so the second text further down can
    // only be due to the rule.
    maker.AddLine(first.Right + 16, 200, u"value");
    read();
    EXPECT_EQ(getTextsCount(), 1);
    // The next read builds the page again, and so the rule takes effect.
    maker.AddVertRule(first.Right + 8, 100, 400);
    read();
    EXPECT_EQ(getTextsCount(), 2);
}

// Narrow white may be that between words, which stand one below the other in code. In an emergency long white parts text all the same.
TEST_F(TextOnlyDocumentModelGeneratorTest, LinesCrossWhiteBetweenWords) {
    const int middle = 600;
    for (const int top : {0, middle}) {
        // The upper half of the page gets columns 26 pixels apart and the lower half 50, and each
        // half is read as an area of its own.
        const int gap = top == 0 ? 26 : 50;
        // Both pieces of text are the same on each line, and the second starts a fixed gap after
        // the first, so the white runs straight down through all lines.
        for (int baseLine = top + 100; baseLine < top + 500; baseLine += maker.GetLineStep())
            maker.AddLine(maker.AddLine(100, baseLine, u"some text of a column").Right + gap, baseLine,
                u"and other text beside it");
    }
    for (const bool isEmergency : {false, true}) {
        read(0, isEmergency, {0, 0, 1600, middle});
        // At 26 pixels the lines run across in plain mode, and only the emergency divides them.
        EXPECT_EQ(getTextsCount(), isEmergency ? 2 : 1);
        read(0, isEmergency, {0, middle, 1600, 1200});
        // 50 pixels divide in both forms.
        EXPECT_EQ(getTextsCount(), 2) << isEmergency;
    }
}

TEST_F(TextOnlyDocumentModelGeneratorTest, DoubtfulLines) {
    // The emergency is stricter: it refuses 69 and takes 71, while 60 will do without it. With
    // language kind 12 the emergency takes 60 as well. Plain mode has a limit of its own, and 10
    // is below it.
    const struct {
        int Confidence;
        bool IsEmergency;
        int LanguageKind;
        bool IsRead;
    } cases[] = {
        {60, false, 0, true},
        {69, true, 0, false},
        {71, true, 0, true},
        {60, true, 12, true}, // intricate letters are read less surely
        {10, false, 0, false},
    };
    maker.AddLine(100, 200, u"doubtful text");
    for (const auto& test : cases) {
        // Set before read, because the page gets its language when it is built.
        maker.Description.LanguageKind = test.LanguageKind;
        for (Scrivo::CDescribedWord& word : maker.Description.Words)
            word.Confidence = test.Confidence;
        EXPECT_EQ(read(0, test.IsEmergency), test.IsRead ? 2 : 0) << &test - cases;
    }
}

TEST_F(TextOnlyDocumentModelGeneratorTest, FindsCheckmarks) {
    maker.AddLine(100, 200, u"yes");
    const Kst::CRect word = maker.AddLine(400, 200, u"x");
    // A confidence of 10 is too low to be read as text in the test above, but such a word still
    // keeps a checkmark away in plain mode.
    maker.Description.Words.back().Confidence = 10;
    maker.Options.Checkmarks = {CSRect(300, 170, 330, 200), CSRect(word.Left - 5, 160, word.Right + 5, 210)};
    // Reads the page anew for each set of flags, so the counts do not depend on the order of the
    // calls.
    const auto countCheckmarks = [this](unsigned flags) {
        read(flags);
        return instance->GetNonTextObjects().Checkmarks.Size();
    };
    EXPECT_EQ(countCheckmarks(0), 1); // the other one holds a word
    EXPECT_EQ(countCheckmarks(AF_ThoroughMode), 2);
    EXPECT_EQ(countCheckmarks(AF_ProhibitCheckmarks), 0);
}

TEST_F(TextOnlyDocumentModelGeneratorTest, IsMadeForBothItsModels) {
    maker.AddLine(100, 200, u"text");
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    for (const TDocumentModel model : {DM_TextOnlyModel, DM_EmergencyModel}) {
        // One generator class serves both models, so the maker has to pass on which of them was
        // asked for.
        const Kst::CPtr<CDocumentModelGenerator> generator = CModelGeneratorMaker::Make(model, {});
        generator->EnsurePrepared(Support::MakeContext(page.Ptr()));
        EXPECT_EQ(generator->GetNextInstance(0)->GetModel(), model);
    }
}

TEST_F(TextOnlyDocumentModelGeneratorTest, CutsWordsAroundCheckmarks) {
    const Kst::CRect word = maker.AddLine(100, 200, u"xremember");
    // The mark covers the first 20 pixels of the word, as if a box had been read as its first
    // letter.
    const CSRect checkmark(word.Left, word.Top, word.Left + 20, word.Bottom);
    maker.Options.Checkmarks = {checkmark};
    read(AF_ThoroughMode);
    ASSERT_EQ(instance->GetNonTextObjects().Checkmarks.Size(), 1);
    ASSERT_EQ(getTextsCount(), 1);
    // The text starts beyond the mark but still ends where the word did: only the covered piece is
    // cut away and the rest is read.
    EXPECT_GE(instance->GetTexts()[0]->GetLeft(), checkmark.Right);
    EXPECT_EQ(instance->GetTexts()[0]->GetRight(), word.Right);
}

TEST_F(TextOnlyDocumentModelGeneratorTest, LeavesThePageAsItWas) {
    maker.AddLine(100, 200, u"text");
    maker.Options.HasMixinOption = true;
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    auto* const option = Kst::TryCast<IExtractedObjectsMixinOption>(page->GetExtractedObjects());
    option->SetMixinOption(1);
    const Kst::CPtr<CDocumentModelGenerator> generator = new CTextOnlyDocumentModelGenerator(false);
    generator->EnsurePrepared(Support::MakeContext(page.Ptr()));
    // Without an instance the next check would prove little, since a generator that gave up early
    // would leave the option alone too.
    EXPECT_NE(generator->GetNextInstance(0), nullptr);
    EXPECT_EQ(option->GetMixinOption(), 1);
}
