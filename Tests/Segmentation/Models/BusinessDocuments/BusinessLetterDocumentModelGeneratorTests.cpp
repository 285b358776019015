/*
 * Draws letters on a synthetic page, runs the letter model generator over them and checks the
 * reading order, the seals and signatures, and which pages are refused. The fixture's maker
 * collects the drawing, and generate() builds a page from all that was drawn so far, so a test can
 * add more and call it again. One test skips the generator and builds the model instance from a
 * hand-made letter, to check the block order alone.
 */
#include "Finders/PageCuts/RxycPage.h"
#include "FoundLayout/FoundLayout.h"
#include "Models/BusinessDocuments/BusinessLetterDocumentModelGenerator.h"
#include "Models/BusinessDocuments/BusinessLetterDocumentModelInstance.h"
#include "Segmentation/Models/BusinessDocuments/BusinessDocumentScope.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include "Session/AnalysisCaches.h"
#include "Support/ColumnMaker.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <RectTools.h>

using namespace Folian;

namespace {

class BusinessLetterDocumentModelGenerator : public testing::Test {
protected:
    Support::CPageMaker maker{1600, 2200};
    Kst::CRect address;
    Kst::CRect references;
    Kst::CRect body;

    // The sender's references stand on the same three heights as the address but far to the right,
    // so that position alone does not say which is read first. The rectangles grow line by line to
    // cover each group.
    void addHead() {
        address = maker.AddLine(150, 200, u"Clara Marsh");
        address.UnionRect(maker.AddLine(150, 250, u"153 Harbour Square"));
        address.UnionRect(maker.AddLine(150, 300, u"64444 Towerford"));
        references = maker.AddLine(1050, 200, u"Date 9 June 2022");
        references.UnionRect(maker.AddLine(1050, 250, u"Our sign 819 19"));
        references.UnionRect(maker.AddLine(1050, 300, u"Phone 0959 39693"));
    }
    void addBody() { body = maker.AddColumn(150, 500, 1400, 16); }

    // Returns the only instance, or null if the page is refused. The probability holds just for
    // this call, because the scope ends with it. The page and the generator stay in the fixture
    // and are replaced by the next call.
    Kst::CPtr<const CBusinessLetterDocumentModelInstance> generate(int probability = 1024) {
        const Support::CBusinessDocumentScope documentScope(probability);
        maker.Options.HasMixinOption = true;
        page = maker.Build();
        CDocumentModelContext context =
            Support::MakeContext(page.Ptr(), GetModelsMask(DM_BusinessLetterModel), AF_ThoroughMode);
        context.SetRxycPage(
            new CRxycPage(context.GetAnalysedArea(), page->GetExtractedObjects(), page->GetPageInfo(), {}, true));
        generator = new CBusinessLetterDocumentModelGenerator;
        generator->EnsurePrepared(context);
        const Kst::CPtr<CDocumentModelInstance> instance = generator->GetNextInstance(CQuality::WorstQuality);
        // One page gives at most one letter, so a second request must come back empty.
        EXPECT_EQ(generator->GetNextInstance(CQuality::WorstQuality), nullptr);
        // The mixin option must stand at 0 again once the generator is done with the page.
        EXPECT_EQ(Kst::TryCast<IExtractedObjectsMixinOption>(page->GetExtractedObjects())->GetMixinOption(), 0);
        return instance == nullptr ? nullptr : &Kst::ClassCast<const CBusinessLetterDocumentModelInstance>(instance);
    }
    static std::vector<CSRect> getBlocks(const CDocumentModelInstance& instance) {
        Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
        instance.GetFoundLayout().GetLeafBlocks(blocks);
        std::vector<CSRect> rects;
        for (const Kst::CPtr<const CFoundBlock>& block : blocks)
            rects.push_back(block->GetRect());
        return rects;
    }

private:
    // Declared before the page and the generator, so it is destroyed after them.
    const CAnalysisCachesScope cachesScope;
    Kst::CPtr<Scrivo::IPageObjects> page;
    Kst::CPtr<CBusinessLetterDocumentModelGenerator> generator;
};

}

TEST_F(BusinessLetterDocumentModelGenerator, ReadsHeadBodyAndNamesInTheirOrder) {
    addHead();
    addBody();
    const Kst::CRect name = maker.AddLine(150, 1500, u"Tobias Lind, Director");
    const auto instance = generate();
    ASSERT_NE(instance, nullptr);
    // Each part is one block or several that follow each other.
    const std::vector<Kst::CRect> parts = {address, references, body, name};
    std::vector<int> order;
    for (const CSRect& block : getBlocks(*instance)) {
        for (int i = 0; i < 4; i++) {
            // A part is noted only when it differs from the last one. Two body blocks in a row
            // give a single 2, while a return to the address after the body would add a second 0
            // and fail.
            if (parts[i].Intersects(block) && (order.empty() || order.back() != i))
                order.push_back(i);
        }
    }
    EXPECT_EQ(order, (std::vector<int>{0, 1, 2, 3}));
}

// References stand line by line beside the address, each with its key.
TEST(BusinessLetterDocumentModelInstance, ReadsWhatStandsSideBySideInItsOrder) {
    Support::CColumnMaker maker;
    maker.Page = Support::CPageMaker(1600, 1000).Build();
    // The keys at x = 1000 start 10 pixels lower than their values at x = 1200, so sorting by the
    // top edge alone would put 2 before 1 and 4 before 3.
    const CSRect places[] = {{150, 200, 500, 240}, {1000, 210, 1100, 250}, {1200, 200, 1400, 240},
        {1000, 290, 1100, 330}, {1200, 280, 1400, 320}, {150, 900, 400, 940}};
    CBusinessLetter letter;
    // Added out of order, so the expected order cannot come from the order of adding.
    for (const int i : {4, 2, 5, 0, 3, 1})
        letter.Paragraphs.Add(maker.MakeParagraph(places[i], i == 0 ? 3 : 1));
    // The body lies between the references and the last paragraph. It covers none of the places
    // and so leaves no number in the order.
    letter.Columns.Add(maker.MakeColumn({maker.MakeParagraph({150, 500, 1400, 540}, 3)}));
    const Kst::CPtr<CBusinessLetterDocumentModelInstance> instance =
        new CBusinessLetterDocumentModelInstance(Support::MakeContext(maker.Page.Ptr()), letter, 1024);
    std::vector<int> order;
    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    instance->GetFoundLayout().GetLeafBlocks(blocks);
    for (const Kst::CPtr<const CFoundBlock>& block : blocks) {
        for (int i = 0; i < 6; i++) {
            if (block->GetRect().IncludesRect(places[i]))
                order.push_back(i);
        }
    }
    EXPECT_EQ(order, (std::vector<int>{0, 1, 2, 3, 4, 5}));
}

// There is no head here: the body, the name and the seal must be enough for a letter.
TEST_F(BusinessLetterDocumentModelGenerator, KeepsTheSealAsAMark) {
    addBody();
    maker.AddLine(150, 1500, u"Tobias Lind, Director");
    maker.Options.Seals.Add(CSRect(900, 1420, 1140, 1660));
    const auto instance = generate();
    ASSERT_NE(instance, nullptr);
    ASSERT_EQ(instance->GetLetter().Seals.Size(), 1);
    EXPECT_TRUE(instance->GetLetter().Seals.First()->GetRect().Intersects({900, 1420, 1140, 1660}));
}

TEST_F(BusinessLetterDocumentModelGenerator, KeepsTheSignatureThatTouchesTheSeal) {
    addBody();
    maker.AddLine(150, 1500, u"Tobias Lind, Director");
    maker.Options.Seals.Add(CSRect(900, 1420, 1140, 1660));
    // Changed only after the other lines are drawn, so just the signature gets the large size.
    maker.TextSize = 100;
    // Begins at x = 1100, which is 40 pixels inside the right edge of the seal at 1140.
    const Kst::CRect signature = maker.AddLine(1100, 1560, u"Tlind");
    maker.Options.Signatures.Add(CSRect(signature));
    const auto instance = generate();
    ASSERT_NE(instance, nullptr);
    // The signature is kept in the same list as the seal, hence two.
    EXPECT_EQ(instance->GetLetter().Seals.Size(), 2);
    EXPECT_TRUE(std::ranges::any_of(getBlocks(*instance), [&](const CSRect& block) {
        // More than four fifths of the signature must lie in a single block, written without
        // division: of an area of 1000, more than 800.
        return 5 * IntersectRects(block, CSRect(signature)).Area() > 4 * signature.Area();
    }));
}

TEST_F(BusinessLetterDocumentModelGenerator, LeavesOtherPagesAlone) {
    addBody();
    EXPECT_EQ(generate(), nullptr); // nobody writes and nobody is written to
    addHead();
    // The page is the same in both calls, so only the probability decides: 203 is too low and 204
    // is enough.
    EXPECT_EQ(generate(203), nullptr);
    EXPECT_NE(generate(204), nullptr);
}
