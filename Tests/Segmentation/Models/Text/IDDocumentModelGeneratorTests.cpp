#include "Models/Text/IDDocumentModelGenerator.h"
#include "Models/Text/TextOnlyDocumentModelInstance.h"
#include "Objects/Text/UnconstrainedText.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include "Support/Exceptions.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

Kst::CPtr<CTextOnlyDocumentModelInstance> read(const Support::CPageMaker& maker, unsigned flags = 0) {
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const Kst::CPtr<CDocumentModelGenerator> generator = new CIDDocumentModelGenerator;
    generator->EnsurePrepared(Support::MakeContext(page.Ptr(), 0, flags));
    const Kst::CPtr<CDocumentModelInstance> found = generator->GetNextInstance(0);
    EXPECT_EQ(generator->GetNextInstance(0), nullptr);
    return &Kst::ClassCast<CTextOnlyDocumentModelInstance>(found);
}

}

TEST(IDDocumentModelGenerator, EveryLineIsAText) {
    Support::CPageMaker maker;
    maker.Options.PageKind = 4;
    maker.AddColumn(100, 100, 600, 5);
    maker.AddVertWord(800, 300, u"vertical");
    EXPECT_EQ(read(maker)->GetTexts().Size(), 6);

    // The same place, read twice
    maker.Description.Words.push_back(maker.Description.Words.front());
    EXPECT_EQ(read(maker)->GetTexts().Size(), 6);
}

TEST(IDDocumentModelGenerator, FacesBecomePictures) {
    Support::CPageMaker maker;
    maker.Options.PageKind = 3;
    maker.Options.Faces = {CSRect(100, 100, 400, 500)};
    EXPECT_EQ(read(maker)->GetNonTextObjects().Pictures.Size(), 0);
    EXPECT_EQ(read(maker, AF_TextExtractionAnalysis)->GetNonTextObjects().Pictures.Size(), 1);
    EXPECT_EQ(read(maker, AF_TextExtractionAnalysis | AF_ProhibitPictures)->GetNonTextObjects().Pictures.Size(), 0);
}

TEST(IDDocumentModelGenerator, OtherPagesAreRefused) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
    const Kst::CPtr<CDocumentModelGenerator> generator = new CIDDocumentModelGenerator;
    EXPECT_TRUE(Support::IsInternalError([&] { generator->EnsurePrepared(Support::MakeContext(page.Ptr())); }));
}
