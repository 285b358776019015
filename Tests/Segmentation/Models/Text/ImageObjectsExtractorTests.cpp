#include "Models/Framework/DocumentModelContext.h"
#include "Models/Text/DetectedObjectsCache.h"
#include "Models/Text/ImageObjectsExtractor.h"
#include "Support/Exceptions.h"
#include "Support/PageMaker.h"
#include "Support/PageProxy.h"
#include <DetectedObjects.h>
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <ObjectFactory.h>
#include <Polygon.h>
#include <RegionTools.h>
#include <vector>
#include <WordFragment.h>

using namespace Folian;

namespace {

// A detected text with fixed guide lines and confidence, so that the lines and the quality of the
// resulting word can be foreseen.
class CTestText : public Image::IDetectedTextObject {
public:
    explicit CTestText(const Kst::CRect& rect, bool isVertical = false)
        : rect(rect), isVertical(isVertical), outline({{rect.Left, rect.Top}, {rect.Right - 1, rect.Bottom - 1}}) {}

    const Gavrel::Geometry::CPolygon& GetOutline() const override { return outline; }
    double GetConfidence() const override { return 0.75; }
    Kst::CPtr<IDetectedObject> GetListElement() override { return this; }
    std::optional<bool> IsVertical() const override { return isVertical; }
    Image::CGuideLine GetFirstGuideLine() const override {
        // Slightly inclined, so that a test can see that the base line is taken from both ends.
        return {{rect.Left, rect.Bottom - 4}, {rect.Right, rect.Bottom - 5}};
    }
    Image::CGuideLine GetSecondGuideLine() const override {
        return {{rect.Left, rect.Top + 5}, {rect.Right, rect.Top + 5}};
    }

private:
    const Kst::CRect rect;
    const bool isVertical;
    const Gavrel::Geometry::CPolygon outline;
};

// A page on whose image texts were detected.
class CTestPage : public Support::CPageProxy {
public:
    // The list is created by the initializer of its member, which runs before this body fills it.
    CTestPage(const Kst::CPtr<IPageObjects>& page, const std::vector<Kst::CPtr<CTestText>>& texts) : CPageProxy(page) {
        for (const Kst::CPtr<CTestText>& text : texts)
            detectedObjects->AddObject(text.Ptr());
    }

    Image::IDetectedObjects* GetDetectedObjects() const override { return detectedObjects.Ptr(); }

private:
    const Kst::CPtr<Image::IDetectedObjects> detectedObjects =
        Kst::CreateObject<Image::IDetectedObjects>(u"Image.Analysis.DetectedObjects");
};

class ImageObjectsExtractor : public testing::Test {
protected:
    // Googletest makes a new fixture for each test, so every test starts with an empty cache. A
    // cache left behind by another test would make this call fail.
    ImageObjectsExtractor() { CreateDetectedObjectsCache(); }
    ~ImageObjectsExtractor() override { DestroyDetectedObjectsCache(); }

    std::vector<CSRect> extract(const std::vector<Kst::CPtr<CTestText>>& texts, unsigned directions = TD_Horizontal) {
        CDocumentModelContext context;
        context.SetPageObjects(new CTestPage(maker.Build(), texts));
        // Narrower than the page, which is 800 pixels wide, so that texts can cross the border of
        // the area at x = 600.
        context.SetAnalysedArea(CreateRegion({0, 0, 600, 400}).Ptr());
        // The words are kept in the fixture, as the tests look at more than the returned
        // rectangles.
        words = CImageObjectsExtractor(context).ExtractWordFragments(directions);
        std::vector<CSRect> rects;
        for (const Kst::CPtr<CWordFragment>& word : words)
            rects.push_back(word->GetRect());
        return rects;
    }

    Support::CPageMaker maker{800, 400};
    CImageObjectsExtractor::CWordRefs words;
};

}

TEST_F(ImageObjectsExtractor, TakesTextsThatThePageHasMissed) {
    const Kst::CRect pageWord = maker.AddLine(100, 300, u"read");
    maker.Description.Words.back().Confidence = 90;
    const Kst::CPtr<CTestText> text = new CTestText({100, 100, 200, 130});
    const Kst::CPtr<CTestText> vertical = new CTestText({300, 50, 330, 110}, true);
    // The last text lies almost wholly to the left of the page, with one pixel column inside, and
    // is not expected in any result.
    std::vector<Kst::CPtr<CTestText>> texts = {text, vertical, new CTestText({-50, 0, 1, 10})};
    EXPECT_TRUE(extract(texts).empty()); // too few beside a word that was not detected
    for (int i = 0; i < 7; i++)
        texts.push_back(new CTestText({400, 20 + 40 * i, 500, 50 + 40 * i}));
    // One text from the start, the seven added ones and the word of the page make nine. The
    // vertical text is not asked for and the one at the edge is dropped.
    ASSERT_EQ(extract(texts).size(), 9u); // the horizontal texts and the word
    EXPECT_EQ(words[0]->GetRect(), CSRect(100, 100, 200, 130));
    EXPECT_EQ(words[0]->GetUpperLine(), 105);
    EXPECT_EQ(words[0]->GetBaseLine(), 126); // the mean of 126 and 125
    // The confidence of 0.75 on a scale of 1024.
    EXPECT_EQ(words[0]->GetQuality(), CQuality(768));
    EXPECT_EQ(Kst::CRect(words[8]->GetRect()), pageWord);

    extract(texts, TD_Horizontal | TD_Vertical);
    ASSERT_EQ(words.Size(), 10);
    EXPECT_TRUE(words[1]->IsVertical());
    EXPECT_EQ(extract(texts, TD_Vertical), (std::vector<CSRect>{{300, 50, 330, 110}, CSRect(pageWord)}));
    // The same text was marked as vertical when both directions were requested. With vertical text
    // alone the mark is not set.
    EXPECT_FALSE(words[0]->IsVertical());
}

TEST_F(ImageObjectsExtractor, LeavesThePageItsOwnWords) {
    const Kst::CRect word = maker.AddLine(100, 300, u"read");
    EXPECT_TRUE(extract({}).empty());
    // A detected text at the place of a known word brings nothing new, so the result stays empty.
    EXPECT_TRUE(extract({new CTestText(word)}).empty());
}

TEST_F(ImageObjectsExtractor, ReplacesTextsAtTheBorderByWordsOfThePage) {
    const Kst::CRect inside = maker.AddLine(550, 300, u"ab");
    const Kst::CRect outside = maker.AddLine(610, 300, u"ab");
    // Makes sure of the layout the test relies on: one word ends within the area, the other starts
    // beyond it, and both end before the detected text does.
    ASSERT_TRUE(inside.Right < 600 && outside.Right < 700);
    std::vector<Kst::CPtr<CTestText>> texts = {
        new CTestText({540, 270, 700, 310}), new CTestText({100, 100, 200, 130})};
    // The text from 540 to 700 crosses the border at 600 and is not taken as a whole. The word of
    // the page beneath it that lies in the area takes its place, after the detected text that was
    // kept.
    EXPECT_EQ(extract(texts), (std::vector<CSRect>{{100, 100, 200, 130}, CSRect(inside)}));
}

// Does without the fixture, because it needs the state before the cache is created.
TEST(DetectedObjectsCache, KeepsEachPageApart) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker(200, 200).Build();
    const Kst::CPtr<Scrivo::IPageObjects> otherPage = Support::CPageMaker(200, 200).Build();
    const Kst::CPtr<CTestPage> first = new CTestPage(page, {new CTestText({0, 0, 10, 10})});
    EXPECT_TRUE(Support::IsInternalError([&] { GetDetectedTexts(*first); }));
    CreateDetectedObjectsCache();
    EXPECT_TRUE(Support::IsInternalError([] { CreateDetectedObjectsCache(); }));
    EXPECT_EQ(GetDetectedTexts(*first).Objects.Size(), 1);
    EXPECT_EQ(GetDetectedTexts(*otherPage).Objects.Size(), 0);
    // The copy is made from the page inside the proxy and not from the proxy itself. Both still
    // have to lead to the same entry, which the comparison of addresses shows.
    const auto turned = page->CreateTurnedCopy(*page->GetRegion(), 1, 0, false, false, false);
    EXPECT_EQ(&GetDetectedTexts(*turned), &GetDetectedTexts(*first));
    // Has to be done here, or the cache would still exist when a later fixture tries to create it.
    DestroyDetectedObjectsCache();
    EXPECT_TRUE(Support::IsInternalError([] { DestroyDetectedObjectsCache(); }));
}
