/*
 * Checks the recognition of small areas with print, signatures, seals and handwriting. A drawn
 * page and the analysis flags go into a prepared generator, from which the tests take an instance
 * or ask whether one can be expected. Where there is an instance, they look at its content and at
 * the order of its blocks. The judge in the fixture sets the probability that the page is a
 * business document, which decides whether the generator offers anything.
 */
#include "Models/SpecialPages/SignatureVerificationAreaModelGenerator.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include "Support/BusinessDocumentJudge.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

class SignatureVerificationAreaModel : public testing::Test {
protected:
    Support::CBusinessDocumentJudge judge;

    // Two lines of print, a signature and a seal.
    static void sign(Support::CPageMaker& maker) {
        maker.AddColumn(100, 100, 900, 2);
        maker.TextSize = 60;
        // AddLine returns the rectangle of the drawn word, and the same rectangle is registered as
        // a signature, so the mark and its pixels agree.
        maker.Options.Signatures.Add(CSRect(maker.AddLine(150, 500, u"signature")));
        // The size stays in the maker, so it is set back for the print that tests add after this.
        maker.TextSize = 20;
        maker.Options.Seals.Add(CSRect(900, 600, 1200, 900));
    }

    // Both flags are needed for an instance. A test that wants a refusal passes just one of them.
    static Kst::CPtr<CSignatureVerificationAreaModelGenerator> prepare(
        const Support::CPageMaker& maker, unsigned flags = AF_ThoroughMode | AF_NeedHandwrittenTexts) {
        const Kst::CPtr<CSignatureVerificationAreaModelGenerator> generator =
            new CSignatureVerificationAreaModelGenerator;
        generator->EnsurePrepared(Support::MakeContext(maker.Build().Ptr(), 0, flags));
        return generator;
    }
};

}

TEST_F(SignatureVerificationAreaModel, FindsTextSignatureAndSeal) {
    Support::CPageMaker maker;
    sign(maker);
    const auto instance = prepare(maker)->GenerateNextInstance(0);
    ASSERT_NE(instance, nullptr);
    const CSignedArea& content =
        static_cast<const CSignatureVerificationAreaModelInstance&>(*instance.Ptr()).GetContent();
    ASSERT_EQ(content.Paragraphs.Size(), 1);
    EXPECT_EQ(content.Paragraphs[0]->GetLines().Size(), 2);
    EXPECT_EQ(content.Marks.Size(), 0);
    // The signature is listed among the seals and not among the marks, so the two are told apart
    // by IsSeal and IsSignature.
    ASSERT_EQ(content.Seals.Size(), 2);
    EXPECT_TRUE(content.Seals[0]->IsSeal());
    EXPECT_TRUE(content.Seals[1]->IsSignature());
    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    instance->GetFoundLayout().GetLeafBlocks(blocks);
    ASSERT_GT(blocks.Size(), 2);
    EXPECT_EQ(blocks[0]->GetType(), FBT_Text);
    // The block of the seal follows the text directly, although the signature stands higher on the
    // page.
    EXPECT_EQ(blocks[1]->GetType(), FBT_Picture);
    EXPECT_TRUE(blocks[1]->GetRect().IncludesRect({900, 600, 1200, 900}));
    EXPECT_GT(instance->GetQuality(), 900);
}

TEST_F(SignatureVerificationAreaModel, NeedsTheModeABusinessDocumentAndLittleText) {
    Support::CPageMaker maker;
    sign(maker);
    EXPECT_TRUE(prepare(maker)->HasNextInstanceAbove(0));
    EXPECT_FALSE(prepare(maker, AF_ThoroughMode)->HasNextInstanceAbove(0));
    EXPECT_FALSE(prepare(maker, AF_NeedHandwrittenTexts)->HasNextInstanceAbove(0));
    // The limit lies between 203 and 204: the page that passed above is refused at 203.
    judge.SetProbability(203);
    EXPECT_FALSE(prepare(maker)->HasNextInstanceAbove(0));

    // With the probability back at a value that passes, the twenty added lines are what causes the
    // refusal.
    judge.SetProbability(204);
    maker.AddColumn(50, 650, 850, 10);
    maker.AddColumn(1000, 100, 1550, 10);
    EXPECT_FALSE(prepare(maker)->HasNextInstanceAbove(0));
}

TEST_F(SignatureVerificationAreaModel, HighRulesLowerTheExpectedQualityFirst) {
    for (const int rulesCount : {1, 2}) {
        Support::CPageMaker maker;
        sign(maker);
        for (int i = 0; i < rulesCount; i++)
            maker.AddVertRule(1300 + 100 * i, 100, 1000);
        const auto generator = prepare(maker);
        // The first call gives no instance but lowers the bound, to 768 with one rule (3/4 of
        // 1024) and to 640 with two (5/8). The second call gives the instance, so null here
        // doesn't mean that the generator is finished.
        EXPECT_EQ(generator->GenerateNextInstance(0), nullptr);
        EXPECT_EQ(generator->GetNextQualityBound(), rulesCount == 1 ? 768 : 640);
        EXPECT_NE(generator->GenerateNextInstance(0), nullptr);
        EXPECT_FALSE(generator->HasNextInstanceAbove(0));
    }
}

TEST_F(SignatureVerificationAreaModel, PrintAloneIsNoInstance) {
    Support::CPageMaker maker;
    maker.AddColumn(100, 100, 900, 2);
    EXPECT_EQ(prepare(maker)->GenerateNextInstance(0), nullptr);
}

TEST_F(SignatureVerificationAreaModel, TextsAndMarksFollowFromTopToBottom) {
    Support::CPageMaker maker;
    maker.AddColumn(100, 100, 900, 2);
    maker.AddColumn(100, 900, 900, 2);
    maker.TextSize = 60;
    const Kst::CRect note = maker.AddLine(150, 500, u"note");
    maker.Options.Handwriting.Add(CSRect(note));
    maker.TextSize = 20;
    const auto instance = prepare(maker)->GenerateNextInstance(0);
    ASSERT_NE(instance, nullptr);
    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    instance->GetFoundLayout().GetLeafBlocks(blocks);
    // At least three blocks are needed, or the loop below would have nothing to check between the
    // first and the last.
    ASSERT_GE(blocks.Size(), 3);
    EXPECT_LT(blocks[0]->GetRect().Bottom, note.Top);
    // The note may be divided into several blocks. Whatever their number, those between the two
    // texts must touch it.
    for (int i = 1; i < blocks.Size() - 1; i++)
        EXPECT_TRUE(blocks[i]->GetRect().Intersects(CSRect(note))) << i;
    EXPECT_GT(blocks.Last()->GetRect().Top, note.Bottom);
}
