#include "Finders/Lines/LineDocumentModelObjectConverter.h"
#include "Segmentation/Finders/Lines/LinesExtraction.h"
#include "Support/Exceptions.h"

namespace Folian {

TEST(LineDocumentModelObjectConverter, TurnsLinesWithTheirKernelsAndQualities) {
    Support::CPageMaker maker(800, 400);
    maker.AddLine(100, 200, u"some words of running text");
    Support::CLinesExtraction extraction(maker.Build(), {0, 0, 800, 400});
    ASSERT_EQ(extraction.Extract().Lines.Size(), 1);
    const CLineDocumentModelObject& line = *extraction.Result.Lines[0];

    // The copy is turned clockwise: what was above is on the right.
    const Kst::CPtr<Scrivo::IPageObjects> page = extraction.Page;
    const Kst::CPtr<Scrivo::IPageObjects> turnedPage =
        page->CreateTurnedCopy(*page->GetRegion(), 1, 0, false, false, false);
    const CLineDocumentModelObjectConverter converter(turnedPage.Ptr(), page.Ptr());
    const Kst::CPtr<CLineDocumentModelObject> turnedLine = converter.ConvertLine(line, true);

    EXPECT_TRUE(turnedLine->IsVertical());
    EXPECT_TRUE(turnedLine->IsInverted());
    const CSRect& rect = line.GetRect();
    EXPECT_EQ(turnedLine->GetRect(), CSRect(400 - rect.Bottom, rect.Left, 400 - rect.Top, rect.Right));
    EXPECT_EQ(turnedLine->GetUpperLine(), 400 - line.GetBaseLine());
    EXPECT_EQ(turnedLine->GetBaseLine(), 400 - line.GetUpperLine());
    EXPECT_EQ(turnedLine->GetQuality(), line.GetQuality());
    EXPECT_EQ(turnedLine->GetFragments().Size(), 5);
}

TEST(LineDocumentModelObjectConverter, BringsWordsThereAndBack) {
    Support::CPageMaker maker(800, 400);
    maker.AddLine(100, 200, u"paper");
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const Kst::CPtr<Scrivo::IPageObjects> turnedPage =
        page->CreateTurnedCopy(*page->GetRegion(), 2, 0, false, false, false);
    CWordFragment& word = *page->GetExtractedObjects()->GetWordFragments()[0];
    const Kst::CPtr<CWordFragment> turnedWord =
        CLineDocumentModelObjectConverter(turnedPage.Ptr(), page.Ptr()).ConvertWordFragment(word, false);
    EXPECT_NE(turnedWord->GetRect(), word.GetRect());
    EXPECT_EQ(turnedWord->GetRasterInfo()->RowRuns, word.GetRasterInfo()->ColumnRuns);

    const Kst::CPtr<CWordFragment> sameWord =
        CLineDocumentModelObjectConverter(page.Ptr(), turnedPage.Ptr()).ConvertWordFragment(*turnedWord, false);
    EXPECT_FALSE(sameWord->IsVertical());
    EXPECT_EQ(sameWord->GetRect(), word.GetRect());
    EXPECT_EQ(sameWord->GetKernelRect(), word.GetKernelRect());
    EXPECT_EQ(sameWord->GetRasterInfo()->GetComponents().Last()->GetRect(),
        word.GetRasterInfo()->GetComponents().Last()->GetRect());

    EXPECT_TRUE(Support::IsInternalError([&] { CLineDocumentModelObjectConverter(page.Ptr(), page.Ptr()); }));
}

}
