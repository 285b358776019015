/*
 * Runs the text extraction generator over small synthetic pages and checks which words, lines,
 * tables, checkmarks and pictures come out. A test describes its page in the maker, and the page
 * is built from that description when Build is called, so settings have to be made before it. One
 * helper drives the generator and keeps what it found in the fixture, where each further run
 * replaces it; another builds the page first and counts the words that were read. The last test
 * goes through the layout generator instead and looks at the finished blocks.
 */
#include "FoundLayout/FoundLayout.h"
#include "Models/Framework/LayoutDocumentModelGenerator.h"
#include "Models/Text/TextExtractionGenerator.h"
#include "Models/Text/TextExtractionInstance.h"
#include "Objects/Text/UnconstrainedText.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include "Session/AnalysisCaches.h"
#include "Support/PageMaker.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <PageAreas.h>
#include <RegionTools.h>
#include <Separators.h>
#include <WordFragment.h>

using namespace Folian;

namespace {

class TextExtractionTest : public testing::Test {
protected:
    // Declared first, so it is constructed before the page maker and the instance and destroyed
    // after them.
    const CAnalysisCachesScope caches;
    Support::CPageMaker maker;
    Kst::CPtr<CTextExtractionInstance> instance;

    // Besides running the generator this checks its contract: the best quality is announced before
    // the first instance, and after one instance comes null. The result is cast without a null
    // check, so an area for which no instance is made has to be tested without this helper.
    void readPage(Scrivo::IPageObjects* page, unsigned flags, const Kst::CRect& area = {0, 0, 1600, 1200}) {
        CDocumentModelContext context = Support::MakeContext(page, 0, flags);
        context.SetAnalysedArea(CreateRegion(area).Ptr());
        const Kst::CPtr<CDocumentModelGenerator> generator = new CTextExtractionGenerator;
        generator->EnsurePrepared(context);
        EXPECT_EQ(generator->GetNextQualityBound(), CQuality::BestQuality);
        const Kst::CPtr<CDocumentModelInstance> found = generator->GetNextInstance(0);
        instance = &Kst::ClassCast<CTextExtractionInstance>(found);
        EXPECT_EQ(generator->GetNextInstance(0), nullptr);
    }
    // How many words of the page are in a text.
    int read(unsigned flags = 0, const Kst::CRect& area = {0, 0, 1600, 1200}) {
        readPage(maker.Build().Ptr(), flags, area);
        const CFreeTexts& texts = instance->GetTexts();
        // A word counts once however many texts enclose it, and only if its whole rectangle lies
        // in one of them. Text read twice does not show here, which is why the lines are counted
        // too.
        return static_cast<int>(std::count_if(maker.Description.Words.begin(), maker.Description.Words.end(),
            [&texts](const Scrivo::CDescribedWord& word) {
                return std::any_of(texts.begin(), texts.end(),
                    [&word](const auto& text) { return text->GetRect().IncludesRect(CSRect(word.Rect)); });
            }));
    }
    // Adds up the lines of each text, so a line that landed in two texts counts twice.
    int countLines() const {
        int count = 0;
        for (const Kst::CPtr<CUnconstrainedText>& text : instance->GetTexts())
            count += text->GetLinesCount();
        return count;
    }
};

}

TEST_F(TextExtractionTest, ReadsEveryWordOfACrowdedPage) {
    // A map: labels of all sizes without any order, some from top to bottom, and a legend in boxes.
    for (int i = 0; i < 70; i++) {
        // Seven labels to a row, shifted by remainders so that nothing lines up yet each run gives
        // the same page. Label 8 has left = 40 + 210 + 46 = 296, top = 50 + 85 + 4 = 139 and text
        // size 10 + 11 = 21.
        const int left = 40 + i % 7 * 210 + i * 37 % 50;
        const int top = 50 + i / 7 * 85 + i * 53 % 30;
        maker.TextSize = 10 + i * 7 % 15;
        if (i % 9 == 4)
            maker.AddVertWord(left, top - 20, u"ab");
        else
            maker.AddLine(left, top, i % 2 == 0 ? u"lake" : u"old mill");
        // Only the last word of a label gets this confidence, which runs from 45 to 94; the "old"
        // of "old mill" keeps what the maker gave it.
        maker.Description.Words.back().Confidence = 45 + i * 11 % 50;
    }
    maker.TextSize = 16;
    // Four vertical and four horizontal rules make nine cells, and the loop below puts one line of
    // three words into each: 9 * 3 = 27 words that must not turn up among the texts.
    maker.AddGrid({100, 500, 900, 1300}, {950, 1010, 1070, 1130});
    for (int i = 0; i < 9; i++)
        maker.AddLine(120 + i % 3 * 400, 995 + i / 3 * 60, u"road of gravel");

    const int wordsCount = static_cast<int>(maker.Description.Words.size());
    for (const unsigned flags : {0u, static_cast<unsigned>(AF_ThoroughMode)}) {
        EXPECT_EQ(read(flags), wordsCount - 27) << flags; // the legend is a table
        // One line for each label, the vertical ones included.
        EXPECT_EQ(countLines(), 70) << flags; // no line is read twice
        EXPECT_EQ(instance->GetNonTextObjects().Tables.Size(), 1) << flags;
    }
}

TEST_F(TextExtractionTest, NothingToRead) {
    EXPECT_EQ(read(), 0);
    EXPECT_TRUE(instance->GetTexts().IsEmpty());
    EXPECT_TRUE(instance->GetNonTextObjects().IsEmpty());

    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    CDocumentModelContext context = Support::MakeContext(page.Ptr());
    // On the empty page above an instance is still made, only without content. An area one pixel
    // high gives no instance at all.
    context.SetAnalysedArea(CreateRegion({0, 0, 1600, 1}).Ptr());
    const Kst::CPtr<CDocumentModelGenerator> generator = new CTextExtractionGenerator;
    generator->EnsurePrepared(context);
    EXPECT_EQ(generator->GetNextInstance(0), nullptr);
}

TEST_F(TextExtractionTest, LowLinesMustBeReadSurely) {
    const struct {
        int Confidence;
        int Height;
        bool IsRead;
    } cases[] = {{75, 12, false}, {76, 12, true}, {75, 13, true}}; // 12 pixels are half of six points
    // Taken by reference, so that &test - cases is the index of the failing case in the message.
    for (const auto& test : cases) {
        // The maker gathers words from call to call; without this the lines of earlier cases would
        // be counted as well.
        maker.Description.Words.clear();
        maker.TextSize = 8;
        maker.AddLine(100, 200, u"nose mouse");
        for (Scrivo::CDescribedWord& word : maker.Description.Words) {
            word.Confidence = test.Confidence;
            // The height is set directly, so that the limit is met to the pixel whatever height
            // the maker gives to this text size.
            word.Rect.Bottom = word.Rect.Top + test.Height;
        }
        for (const unsigned flags : {0u, static_cast<unsigned>(AF_ThoroughMode)})
            EXPECT_EQ(read(flags), test.IsRead ? 2 : 0) << &test - cases;
    }
}

TEST_F(TextExtractionTest, DoubtfulLineAmongOthers) {
    maker.AddColumn(100, 100, 900, 2);
    maker.AddColumn(100, 100 + 4 * maker.GetLineStep(), 900, 2);
    const std::size_t count = maker.Description.Words.size();
    // The doubtful lines stand between the two sure pairs but are added last, so their words are
    // exactly those from index count on.
    maker.AddColumn(100, 100 + 2 * maker.GetLineStep(), 900, 2);
    for (const int confidence : {28, 29}) {
        for (std::size_t i = count; i < maker.Description.Words.size(); i++)
            maker.Description.Words[i].Confidence = confidence;
        read();
        // Four sure lines, and the two doubtful ones only from a confidence of 29.
        EXPECT_EQ(countLines(), confidence == 29 ? 6 : 4);
    }
}

TEST_F(TextExtractionTest, LinesEndAtRulesAndWideGaps) {
    // The fixture's maker only measures where the first word ends; each case then builds a page of
    // its own, so that a rule does not stay for the next one.
    const Kst::CRect first = maker.AddLine(100, 200, u"name");
    const struct {
        int Gap;
        bool HasRule;
        int TextsCount;
    } cases[] = {{20, false, 1}, {20, true, 2}, {150, false, 2}};
    for (const auto& test : cases) {
        Support::CPageMaker pageMaker;
        pageMaker.AddLine(100, 200, u"name");
        pageMaker.AddLine(first.Right + test.Gap, 200, u"value");
        // The rule stands in the middle of the gap: with a gap of 20 it is 10 pixels from the
        // first word. The same gap without a rule leaves one text.
        if (test.HasRule)
            pageMaker.AddVertRule(first.Right + test.Gap / 2, 100, 400);
        readPage(pageMaker.Build().Ptr(), 0);
        EXPECT_EQ(instance->GetTexts().Size(), test.TextsCount) << test.Gap << " " << test.HasRule;
    }
}

TEST_F(TextExtractionTest, OnlySureWhiteGapsDivideTexts) {
    maker.AddColumn(100, 100, 700, 12);
    maker.AddColumn(740, 100, 1300, 12);
    for (const int quality : {1023, 1024}) {
        // Built anew for each quality, because the separator is changed in the page itself, before
        // the generator sees it.
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        const CWhiteSeparators& separators = page->GetExtractedObjects()->GetVertWhiteSeparators();
        // Stops the test here if the 40 pixels between the columns gave no separator, as the next
        // line takes the first one.
        ASSERT_EQ(separators.Size(), 1);
        separators[0]->SetQuality(quality);
        readPage(page.Ptr(), 0);
        // Only the full 1024 divides; one less and the lines run across both columns.
        EXPECT_EQ(instance->GetTexts().Size(), quality == 1024 ? 2 : 1);
    }
}

TEST_F(TextExtractionTest, FindsCheckmarks) {
    maker.AddLine(100, 200, u"yes");
    const Kst::CRect word = maker.AddLine(400, 200, u"x");
    maker.Options.Checkmarks = {CSRect(300, 170, 330, 200), CSRect(word.Left - 5, 160, word.Right + 5, 210)};
    // 829 is the lowest quality taken. Thorough mode also takes the mark drawn around the word,
    // and the prohibiting flag wins over any quality.
    const struct {
        int Quality;
        unsigned Flags;
        int Count;
    } cases[] = {
        {829, 0, 1}, // the other one holds a word
        {828, 0, 0},
        {829, AF_ThoroughMode, 2},
        {829, AF_ProhibitCheckmarks, 0},
    };
    for (const auto& test : cases) {
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        // All marks of the page get the same quality, so the cases differ only by the limit, the
        // flags and the word inside the second mark.
        for (CCheckmark* checkmark : page->GetExtractedObjects()->GetCheckmarks())
            checkmark->SetQuality(test.Quality);
        readPage(page.Ptr(), test.Flags);
        EXPECT_EQ(instance->GetNonTextObjects().Checkmarks.Size(), test.Count) << test.Quality << " " << test.Flags;
    }
}

TEST_F(TextExtractionTest, FacesOfIdentityDocumentsArePictures) {
    maker.Options.Faces = {CSRect(100, 100, 400, 500), CSRect(1500, 100, 1600, 300)};
    const struct {
        int PageKind;
        unsigned Flags;
        int Count;
    } cases[] = {{3, 0, 1}, {5, 0, 0}, {3, AF_ProhibitPictures, 0}};
    for (const auto& test : cases) {
        maker.Options.PageKind = test.PageKind;
        // The area ends at 1599 and the second face at 1600, so a single pixel outside is enough
        // to leave it out.
        read(test.Flags, {0, 0, 1599, 1200}); // the second face sticks out
        EXPECT_EQ(instance->GetNonTextObjects().Pictures.Size(), test.Count) << test.PageKind;
    }
}

TEST_F(TextExtractionTest, LeavesThePageAsItWas) {
    maker.AddLine(100, 200, u"text");
    maker.Options.HasMixinOption = true;
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    auto* const option = Kst::TryCast<IExtractedObjectsMixinOption>(page->GetExtractedObjects());
    option->SetMixinOption(1);
    readPage(page.Ptr(), 0);
    // If the generator sets the option for its own work, it has to put the value found there back.
    EXPECT_EQ(option->GetMixinOption(), 1);
}

TEST_F(TextExtractionTest, ReadsRowsAndColumnsOfOnePage) {
    maker.Description.LanguageKind = 4;
    maker.AddColumn(100, 100, 700, 8);
    // Eight vertical words side by side, 60 pixels apart, next to eight horizontal lines; one more
    // vertical word stands alone below them.
    for (int i = 0; i < 8; i++)
        maker.AddVertWord(900 + 60 * i, 100, u"abcdefghijkl");
    maker.AddVertWord(500, 800, u"abc");
    for (const int pageKind : {0, 5}) {
        for (const unsigned flags : {0u, static_cast<unsigned>(AF_ThoroughMode)}) {
            maker.Options.PageKind = pageKind;
            const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
            const Kst::CPtr<CDocumentModelGenerator> generator = new CLayoutDocumentModelGenerator;
            // Two models are allowed at once, so their blocks meet in one layout.
            generator->EnsurePrepared(Support::MakeContext(
                page.Ptr(), GetModelsMask(DM_CjkModel, DM_TextExtraction), flags | AF_TextExtractionAnalysis));
            Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
            generator->GetNextInstance(0)->GetFoundLayout().GetLeafBlocks(blocks);
            for (const Scrivo::CDescribedWord& word : maker.Description.Words) {
                const auto count = std::count_if(blocks.begin(), blocks.end(),
                    [&word](const auto& block) { return block->GetRect().IncludesRect(CSRect(word.Rect)); });
                // Zero would mean a lost word, and two would mean that blocks of both directions
                // claim it.
                EXPECT_EQ(count, 1) << word.Rect.Left << " " << word.Rect.Top << " kind " << pageKind;
            }
        }
    }
}
