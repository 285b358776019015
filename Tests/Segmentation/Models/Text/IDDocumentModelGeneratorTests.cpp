/*
 * Checks the generator that reads special kinds of pages as separate lines, without building
 * larger blocks. A helper builds the page, takes the only instance and casts it to the type
 * expected for the analysis mode. The kind of the page has to be set beforehand, since pages of
 * other kinds are refused.
 */
#include "Models/Text/IDDocumentModelGenerator.h"
#include "Models/Text/TextExtractionInstance.h"
#include "Models/Text/TextOnlyDocumentModelInstance.h"
#include "Objects/Text/UnconstrainedText.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include "Support/Exceptions.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

// The caller names the instance type that fits the flags: the default is for plain reading, text
// extraction needs its own type.
template <class TInstance = CTextOnlyDocumentModelInstance>
Kst::CPtr<TInstance> read(const Support::CPageMaker& maker, unsigned flags = 0) {
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const Kst::CPtr<CDocumentModelGenerator> generator = new CIDDocumentModelGenerator;
    generator->EnsurePrepared(Support::MakeContext(page.Ptr(), 0, flags));
    const Kst::CPtr<CDocumentModelInstance> found = generator->GetNextInstance(0);
    EXPECT_EQ(generator->GetNextInstance(0), nullptr);
    return &Kst::ClassCast<TInstance>(found);
}

}

TEST(IDDocumentModelGenerator, EveryLineIsAText) {
    Support::CPageMaker maker;
    maker.Options.PageKind = 4;
    maker.AddColumn(100, 100, 600, 5);
    maker.AddVertWord(800, 300, u"vertical");
    // Five lines of the column and the vertical word give six texts. A copy of the first word at
    // the same place must not add a seventh.
    EXPECT_EQ(read(maker)->GetTexts().Size(), 6);

    // The same place, read twice
    maker.Description.Words.push_back(maker.Description.Words.front());
    EXPECT_EQ(read(maker)->GetTexts().Size(), 6);
}

TEST(IDDocumentModelGenerator, FacesBecomePictures) {
    Support::CPageMaker maker;
    maker.Options.PageKind = 3;
    maker.Options.Faces = {CSRect(100, 100, 400, 500)};
    // Plain reading returns no pictures even though the page has a face. Text extraction turns the
    // face into one, unless pictures are prohibited.
    EXPECT_EQ(read(maker)->GetNonTextObjects().Pictures.Size(), 0);
    const auto countPictures = [&maker](unsigned flags) {
        return read<CTextExtractionInstance>(maker, AF_TextExtractionAnalysis | flags)
            ->GetNonTextObjects()
            .Pictures.Size();
    };
    EXPECT_EQ(countPictures(0), 1);
    EXPECT_EQ(countPictures(AF_ProhibitPictures), 0);
}

TEST(IDDocumentModelGenerator, OtherPagesAreRefused) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
    const Kst::CPtr<CDocumentModelGenerator> generator = new CIDDocumentModelGenerator;
    // The default page kind is rejected already during preparation, before an instance is
    // requested.
    EXPECT_TRUE(Support::IsInternalError([&] { generator->EnsurePrepared(Support::MakeContext(page.Ptr())); }));
}
