#include "Support/Exceptions.h"
#include "Support/PageMaker.h"
#include <Blocks.h>
#include <CoordinatesConverters.h>
#include <Images.h>
#include <ObjectFactory.h>
#include <Page.h>
#include <PageObjects.h>
#include <Region.h>

#include <gtest/gtest.h>

using namespace Folian;
using Support::CPageMaker;

namespace {

Kst::CPtr<IPageServicesSession> createSession() {
    return Kst::CreateObject<IPageServices>(u"Folian.PageServices")->CreateSession();
}

Kst::CPtr<Image::IRegion> createRegion(const Kst::CRect& rect) {
    const auto region = Kst::CreateObject<Image::IRegion>(u"Image.Region");
    region->SetRect(rect);
    return region;
}

std::string getText(const CRecognizedText& text) {
    std::string result;
    for (const CRecognizedLine& line : text.Lines) {
        result += result.empty() ? "" : "/";
        for (const CRecognizedWord& word : line.Words)
            result += Kst::CUtfConverter::ToUtf8(word.Variants[0].Text) + " ";
    }
    return result;
}

}

TEST(PageServices, DetectInversion) {
    CPageMaker maker;
    maker.AddDarkArea({100, 100, 700, 200});
    maker.AddLine(150, 160, u"light");
    maker.AddLine(150, 300, u"dark");
    maker.AddDarkArea({800, 100, 1000, 200}); // without text
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const Kst::CPtr<IPageServicesSession> session = createSession();
    const auto detect = [&](const Kst::CRect& rect) {
        return session->DetectRegionInversion(*createRegion(rect), page->GetExtractedObjects());
    };
    EXPECT_EQ(detect({100, 100, 700, 200}), 1);
    EXPECT_EQ(detect({100, 250, 700, 400}), 0);
    EXPECT_EQ(detect({820, 120, 900, 150}), 1);
    EXPECT_EQ(detect({0, 0, 0, 0}), 0);

    CWords words;
    for (CWordFragment* word : page->GetExtractedObjects()->GetWordFragments())
        words.Add(word);
    CWordFragment outside(CSRect(3000, 3000, 3100, 3100));
    words.Add(&outside);
    Kst::CArray<int> inversions;
    inversions.Add(7);
    session->DetectWordsInversion(page.Ptr(), words, inversions);
    ASSERT_EQ(inversions.Size(), words.Size());
    EXPECT_EQ(inversions[0], 1);
    EXPECT_EQ(inversions[1], 0);
    EXPECT_EQ(inversions.Last(), -1);
}

TEST(PageServices, FillInTheCellsOfATable) {
    CPageMaker maker;
    maker.AddLine(120, 160, u"plain");
    maker.AddDarkArea({400, 100, 700, 200});
    maker.AddLine(420, 160, u"dark");
    maker.Description.Words[0].Rotation = Scrivo::RT_UpsideDown;
    maker.Description.Words[1].IsVerticalWriting = true;
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const auto table = Kst::CreateObject<Scrivo::ITableBlock>(u"Scrivo.TableBlock");
    table->SetRegion(createRegion({100, 100, 700, 200}).Ptr());
    table->AddColumnSeparator(400);
    const auto getCell = [&table](int column) {
        return Kst::InterfaceCast<Scrivo::ITextBlock>(table->GetCell(column, 0)->GetContent());
    };
    for (const int column : {0, 1}) {
        getCell(column)->GetAnalysisParams()->SetDetectInversion(true);
        getCell(column)->GetAnalysisParams()->SetDetectOrientation(true);
    }
    createSession()->DetectCellsInversion(page.Ptr(), table.Ptr());
    createSession()->DetectCellsOrientation(page.Ptr(), nullptr, nullptr, nullptr, table.Ptr());
    for (const int column : {0, 1}) {
        EXPECT_EQ(getCell(column)->GetInversion(), column);
        EXPECT_FALSE(getCell(column)->GetAnalysisParams()->GetDetectInversion());
        EXPECT_FALSE(getCell(column)->GetAnalysisParams()->GetDetectOrientation());
        EXPECT_EQ(getCell(column)->GetTextOrientation()->GetTextDirection(), column);
    }
    EXPECT_EQ(getCell(0)->GetTextOrientation()->GetOrientation()->GetRotation(), Scrivo::RT_UpsideDown);
    EXPECT_EQ(getCell(1)->GetTextOrientation()->GetOrientation()->GetRotation(), Scrivo::RT_None);
}

TEST(PageServices, DivideADoublePage) {
    CPageMaker maker;
    const Kst::CPtr<IPageServicesSession> session = createSession();
    EXPECT_EQ(session->DetectDoublePageSplit(maker.Build().Ptr(), nullptr, nullptr), nullptr);
    maker.Options.GutterLeft = 780;
    maker.Options.GutterRight = 820;
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const Kst::CPtr<IDoublePageSplit> split = session->DetectDoublePageSplit(page.Ptr(), nullptr, nullptr);
    ASSERT_NE(split, nullptr);
    Kst::CRect first;
    Kst::CRect second;
    session->DividePage(split.Ptr(), {100, 10, 1500, 1000}, first, second);
    EXPECT_EQ(first, Kst::CRect(100, 10, 800, 1000));
    EXPECT_EQ(second, Kst::CRect(800, 10, 1500, 1000));
    session->DividePage(split.Ptr(), {100, 10, 700, 1000}, first, second);
    EXPECT_EQ(second, Kst::CRect());
    const Kst::CPtr<Scrivo::IPageObjects> copy = page->CreateTurnedCopy(*page->GetRegion(), 0, 0, false, false, false);
    EXPECT_EQ(session->DetectDoublePageSplit(copy.Ptr(), nullptr, nullptr), nullptr);
}

TEST(PageServices, CutTheImage) {
    CPageMaker maker;
    maker.AddBlackRect({100, 100, 110, 110});
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const auto session = Kst::InterfaceCast<IPageServicesSessionPrivate>(createSession());
    const auto converter =
        Kst::CreateObject<Image::ICompoundCoordinatesConverter>(u"Image.CompoundCoordinatesConverter");
    const Kst::CPtr<Image::IImage> image = session->CutImage({90, 95, 5000, 120}, page.Ptr(), converter.Ptr());
    EXPECT_EQ(image->GetFormat(), Image::IF_Gray);
    EXPECT_EQ(image->GetImageInfo()->GetWidth(), 1510);
    EXPECT_EQ(Kst::InterfaceCast<Image::IGrayImageReader>(image->GetReader())->GetRow(5)[10], 255);
    Kst::CPoint point = {100, 100};
    converter->ConvertPoint(point);
    EXPECT_EQ(point, (Kst::CPoint{10, 5}));
    EXPECT_TRUE(Support::IsInternalError([&] { session->CutImage({1600, 0, 1700, 10}, page.Ptr(), nullptr); }));
}

TEST(PageRecognizer, ReadsTheDescribedWords) {
    CPageMaker maker;
    maker.AddLine(100, 200, u"first line");
    maker.AddLine(100, 300, u"42 --");
    maker.Description.Words[1].Confidence = -1;
    maker.AddVertWord(1000, 100, u"\u6587\u5B57");
    maker.AddVertWord(900, 100, u"\u5217");
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const Kst::CPtr<IPageRecognizer> recognizer =
        Kst::CreateObject<IPageBuilder>(u"Folian.PageBuilder")->CreateRecognizer(page.Ptr());
    EXPECT_TRUE(recognizer->IsAvailable());
    const CSRect all(0, 0, 1600, 1200);
    EXPECT_EQ(getText(*recognizer->Recognize(all, false, 0, 0)), "first line /42 -- ");
    EXPECT_EQ(getText(*recognizer->Recognize(all, false, 2, 0)), "\u6587\u5B57 /\u5217 "); // from right to left
    EXPECT_EQ(getText(*recognizer->Recognize(all, true, 0, 0)), "");
    EXPECT_EQ(getText(*recognizer->Recognize({90, 150, 170, 250}, false, 0, 0)), "first ");

    const Kst::CPtr<CRecognizedText> text = recognizer->Recognize(all, false, 0, 0);
    const CRecognizedWordVariant& word = text->Lines[0].Words[0].Variants[0]; // confidence 95
    EXPECT_EQ(word.Confidence, Kst::rational(9, 10));
    EXPECT_EQ(word.Characters[4].Char, u't');
    EXPECT_EQ(word.Characters[4].Confidence, 52);
    EXPECT_EQ(word.Scores[2], 1);
    EXPECT_EQ(word.Kind, 1);
    EXPECT_EQ(text->Lines[0].Words[1].Variants[0].Ratio, Kst::rational(9, 10));
    EXPECT_EQ(text->Lines[1].Words[0].Variants[0].Kind, 4);
    EXPECT_EQ(text->Lines[1].Words[1].Variants[0].Kind, 14);

    Kst::CArray<CRecognitionVariant> variants;
    recognizer->RecognizeVariants({90, 150, 170, 250}, false, 0, variants);
    ASSERT_EQ(variants.Size(), 1);
    EXPECT_EQ(variants[0].Interpretations[0], u"first");
    recognizer->RecognizeVariants(all, false, 0, variants);
    EXPECT_TRUE(variants.IsEmpty());

    const Kst::CUnicodeSet& alphabet = recognizer->GetLanguages().Languages[0].Alphabet;
    for (const char16_t character : {u'Z', u'0', u'-', u'\u6587'})
        EXPECT_TRUE(alphabet.Has(character));
    EXPECT_FALSE(alphabet.Has(u'+'));
    EXPECT_TRUE(Support::IsInternalError([&] { recognizer->Recognize({}, false, 0, 0); }));
}
