#include "Finders/Marks/HandwrittenMarksExtractor.h"
#include "Finders/Marks/HandwrittenTextBuilder.h"
#include "Finders/Marks/HandwrittenTextFinder.h"
#include "Objects/Marks/HandwrittenMarkDocumentModelObject.h"
#include "Support/PageMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <ObjectFactory.h>
#include <RegionTools.h>
#include <WordFragment.h>

using namespace Folian;

namespace {

// Judges all alike. The numbers stand for the two classifiers.
template <int index> class CHandwritingClassifier : public IClassifier {
public:
    static inline int Quality = 1024;

    CHandwritingClassifier() { description.Targets = CClassificationTargets({Kst::UnicodeStr(PO_Handwriting)}); }
    int Classify(const CObjectFeatures&) const override { return 0; }
    CQuality GetTargetQuality(const CObjectFeatures&, int) const override { return Quality; }
    const CModelDescription& GetDescription() const override { return description; }

private:
    CModelDescription description;
};

class HandwrittenTextFinder : public testing::Test {
protected:
    Support::CPageMaker maker{1200, 800};
    Kst::CRect searchArea{0, 0, 1200, 800};
    Kst::CRect excludedArea{};
    Kst::CRect note; // two words
    bool isMarksMode = false;

    HandwrittenTextFinder() {
        setQualities(1024, 1024);
        maker.TextSize = 40;
        note = maker.AddLine(300, 400, u"llama mill");
        maker.Options.Handwriting.Add(CSRect(note));
    }

    static void setQualities(int text, int picture) {
        CHandwritingClassifier<0>::Quality = text;
        CHandwritingClassifier<1>::Quality = picture;
    }
    int countTexts(int textHeight = 20) const {
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        CHandwrittenTextFinder finder(
            *page->GetExtractedObjects(), CreateRegion(searchArea).Ptr(), CreateRegion(excludedArea).Ptr(), textHeight);
        finder.MarksMode = isMarksMode;
        Kst::CList<CHandwrittenText> texts;
        finder.Find(texts);
        if (texts.Size() == 1) {
            EXPECT_EQ(texts.GetFirst()->GetRect(), CSRect(note));
        }
        return texts.Size();
    }

private:
    const Kst::CClassRegistrar<CHandwritingClassifier<0>> textRegistrar{
        u"Folian.Model.Folian.Handwrite.HandwritingVsText"};
    const Kst::CClassRegistrar<CHandwritingClassifier<1>> pictureRegistrar{
        u"Folian.Model.Folian.Handwrite.HandwritingVsPicture"};
};

CHandwrittenText* addText(Kst::CList<CHandwrittenText>& texts, const CSRect& rect, bool isCandidate) {
    const Kst::CPtr<CWordFragment> word = new CWordFragment(rect);
    const Kst::CPtr<CRasterObjectInfo> info = new CRasterObjectInfo;
    const Kst::CPtr<CRasterComponent> component = new CRasterComponent(rect);
    component->BlackPixels = 7;
    info->AddComponent(component.Ptr());
    word->SetRasterInfo(info.Ptr());
    CHandwrittenText* const text = new CHandwrittenText(*word, isCandidate);
    texts.Append(text);
    return text;
}

}

TEST(HandwrittenTextBuilder, MergesWhatIsNear) {
    const CSRect seed(100, 100, 110, 110);
    const struct {
        CSRect Other;
        bool FirstPass;
        bool SecondPass; // up to 2 * 20 / 3 = 13 pixels away, and 3 up or down
    } cases[] = {
        {{119, 100, 129, 110}, true, true}, {{122, 100, 132, 110}, false, true}, {{123, 100, 133, 110}, false, false},
        {{81, 100, 91, 110}, true, true}, {{80, 100, 90, 110}, false, true}, {{100, 110, 110, 120}, true, true},
        {{100, 112, 110, 122}, false, true}, {{100, 113, 110, 123}, false, false}, {{100, 88, 110, 98}, false, true},
        {{119, 100, 120, 101}, true, false}, // small ones reach less far
    };
    for (const auto& test : cases) {
        for (const bool isSecondPass : {false, true}) {
            Kst::CList<CHandwrittenText> texts;
            addText(texts, seed, true);
            addText(texts, test.Other, false);
            // 10 in the first pass; in the second 12 / 4 = 3 between the rows
            CHandwrittenTextBuilder(isSecondPass ? 12 : 10, false, isSecondPass).Build(texts);
            EXPECT_EQ(texts.Size() == 1, isSecondPass ? test.SecondPass : test.FirstPass)
                << test.Other.Left << " " << test.Other.Top << " " << isSecondPass;
        }
    }
}

TEST(HandwrittenTextBuilder, GrownTextsReachFarther) {
    Kst::CList<CHandwrittenText> texts;
    addText(texts, {100, 101, 110, 111}, true)->TextQuality = 900;
    addText(texts, {85, 100, 95, 110}, false);
    addText(texts, {70, 102, 80, 112}, false); // only beside the one before it
    addText(texts, {300, 100, 310, 110}, false);
    CHandwrittenTextBuilder(10, true, false).Build(texts);
    ASSERT_EQ(texts.Size(), 2);
    const CHandwrittenText& text = *texts.GetLast(); // they are sorted by top
    EXPECT_TRUE(text.IsWordCandidate);
    EXPECT_EQ(text.GetRect(), CSRect(70, 100, 110, 112));
    EXPECT_FALSE(text.TextQuality.IsDefined());
    EXPECT_EQ(text.RasterInfo->BlackPixels, 21);
    EXPECT_EQ(text.WordFragments.Size(), 3);
    EXPECT_TRUE(text.Region->IsConnected());
}

TEST_F(HandwrittenTextFinder, JoinsTheWordsOfANote) {
    EXPECT_EQ(countTexts(), 1);
}

TEST_F(HandwrittenTextFinder, BelievesTheClassifiers) {
    const struct {
        int Text;
        int Picture;
        bool IsMarksMode;
        int Count;
    } cases[] = {
        {682, 512, false, 1}, {681, 512, false, 0}, {682, 511, false, 0}, {512, 512, true, 1}, {511, 512, true, 0}};
    for (const auto& test : cases) {
        setQualities(test.Text, test.Picture);
        isMarksMode = test.IsMarksMode;
        EXPECT_EQ(countTexts(), test.Count) << test.Text << " " << test.Picture;
    }
}

TEST_F(HandwrittenTextFinder, KeepsToItsArea) {
    excludedArea = {note.Left - 20, note.Top - 20, note.Right + 20, note.Bottom + 20};
    EXPECT_EQ(countTexts(), 0);
    excludedArea = {};
    searchArea = {0, 0, 1200, note.Top + 10};
    EXPECT_EQ(countTexts(), 0);
}

TEST_F(HandwrittenTextFinder, DropsSmallTextsUnlessMarksAreSought) {
    const int height = note.Height();
    const int textHeight = 2 * height / 3 + 2; // one and a half of it is more than the note's height
    EXPECT_EQ(countTexts(textHeight), 0);
    isMarksMode = true;
    EXPECT_EQ(countTexts(textHeight), 1);
}

// Through the gap between the words.
TEST_F(HandwrittenTextFinder, DropsTextsInAGridUnlessMarksAreSought) {
    maker.AddVertRule(441, 200, 600);
    EXPECT_EQ(countTexts(), 1);
    maker.AddVertRule(453, 200, 600);
    EXPECT_EQ(countTexts(), 0);
    isMarksMode = true;
    EXPECT_EQ(countTexts(), 1);
}

// Recognizers tell of rules that are not there.
TEST_F(HandwrittenTextFinder, PassesOverRulesWithoutInk) {
    maker.Description.Separators.push_back({.Rect = {800, note.Top - 10, 803, note.Bottom + 10}, .IsVertical = true});
    maker.Description.Separators.push_back({.Rect = {800, note.Top + 5, 1000, note.Top + 60}});
    EXPECT_EQ(countTexts(), 1);
}

TEST_F(HandwrittenTextFinder, NeedsAProbablePlace) {
    maker.Options.Handwriting.DeleteAll();
    EXPECT_EQ(countTexts(), 0);
}

TEST_F(HandwrittenTextFinder, MakesMarks) {
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    for (const bool isHandwritingSought : {false, true}) {
        CHandwrittenMarksExtractor extractor(CreateRegion(searchArea).Ptr(), page.Ptr());
        extractor.FindHandwriting = isHandwritingSought;
        Kst::CArray<Kst::CPtr<CHandwrittenMarkDocumentModelObject>> marks;
        extractor.Extract(CreateRegion().Ptr(), marks);
        // The note itself gives the text height, so it is small.
        ASSERT_EQ(marks.Size(), isHandwritingSought ? 1 : 0);
        if (isHandwritingSought) {
            // Words have the shape of their letters.
            EXPECT_TRUE(CSRect(note).IncludesRect(marks.First()->GetRect()));
            EXPECT_GT(marks.First()->GetRect().Width(), 9 * note.Width() / 10);
            EXPECT_EQ(marks.First()->GetKind(), HMK_HandwrittenText);
        }
    }
}

TEST_F(HandwrittenTextFinder, NeedsNoPrintBesideTheNote) {
    for (Scrivo::CDescribedWord& word : maker.Description.Words)
        word.Confidence = 0;
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    CHandwrittenMarksExtractor extractor(CreateRegion(searchArea).Ptr(), page.Ptr());
    extractor.FindHandwriting = true;
    Kst::CArray<Kst::CPtr<CHandwrittenMarkDocumentModelObject>> marks;
    extractor.Extract(CreateRegion().Ptr(), marks);
    EXPECT_EQ(marks.Size(), 1);
}
