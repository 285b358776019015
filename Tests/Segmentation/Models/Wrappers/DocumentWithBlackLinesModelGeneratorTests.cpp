/*
 * Checks when the generator takes up a page with black lines and what it passes on to the models
 * inside. prepare() draws two columns, with or without a line between them, and returns a
 * generator that is already prepared for that page. Whether the page is analysed without its lines
 * depends on the probability that the judge gives for a business document.
 */
#include "Models/Wrappers/DocumentWithBlackLinesModelGenerator.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include "Support/BusinessDocumentJudge.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <Separators.h>

using namespace Folian;

namespace {

class DocumentWithBlackLinesModelGenerator : public testing::Test {
protected:
    // prepare() is static and is not handed the judge, so a test sets the probability before it
    // prepares a generator.
    Support::CBusinessDocumentJudge judge;

    static Kst::CPtr<CDocumentWithBlackLinesModelGenerator> prepare(int width, bool hasLine, unsigned flags = 0) {
        Support::CPageMaker maker(width, 1600);
        maker.AddColumn(100, 100, 788, 6);
        maker.AddColumn(815, 100, 1100, 6);
        if (hasLine) {
            maker.AddColumn(100, 400, 798, 6); // so near to the line that it runs through the text
            maker.AddColumn(805, 400, 1100, 6);
            maker.AddVertRule(800, 60, 700);
            maker.Options.PrinterLines.Add(CSRect(784, 48, 816, 704));
        }
        const Kst::CPtr<CDocumentWithBlackLinesModelGenerator> generator = new CDocumentWithBlackLinesModelGenerator;
        generator->EnsurePrepared(Support::MakeContext(
            maker.Build().Ptr(), GetModelsMask(DM_DocumentWithBlackLines, DM_SingleColumnModel), flags));
        return generator;
    }
};

}

// The first page passes, and each of the others differs from it in one thing: no line, a width of
// 1601 against a height of 1600, or the flag for a part of a double page.
TEST_F(DocumentWithBlackLinesModelGenerator, OnlyUprightSinglePagesHaveBlackLines) {
    EXPECT_TRUE(prepare(1200, true)->HasNextInstanceAbove(0));
    EXPECT_FALSE(prepare(1200, false)->HasNextInstanceAbove(0));
    EXPECT_FALSE(prepare(1601, true)->HasNextInstanceAbove(0));
    EXPECT_FALSE(prepare(1200, true, AF_DoublePagePart)->HasNextInstanceAbove(0));
}

TEST_F(DocumentWithBlackLinesModelGenerator, AnalysesBusinessDocumentsWithoutTheLines) {
    judge.SetProbability(203);
    auto generator = prepare(1200, true);
    EXPECT_EQ(generator->GenerateNextInstance(0), nullptr);
    EXPECT_FALSE(generator->IsNextInstanceSure());

    judge.SetProbability(204);
    // A new generator is needed, as the first one has already decided at 203, just below the
    // limit.
    generator = prepare(1200, true);
    generator->GenerateNextInstance(0);
    const CDocumentModelContext& inner = generator->GetInnerContext();
    EXPECT_EQ(inner.GetRequestedModels(), GetModelsMask(DM_SingleColumnModel));
    // The line is gone from the inner page but still there in the outer one, so the lines must be
    // removed from a page of its own and not from the one that was passed in.
    EXPECT_EQ(inner.GetPageObjects()->GetExtractedObjects()->GetVertBlackSeparators().Size(), 0);
    EXPECT_EQ(generator->GetContext().GetPageObjects()->GetExtractedObjects()->GetVertBlackSeparators().Size(), 1);
}
