#include "Finders/RunningTitles/RunningTitleHypothesesFinder.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/RunningTitleDocumentModelObject.h"
#include "Support/PageMaker.h"
#include <functional>
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

using CTitles = CHorzRunningTitleHypotheses;

class CFinding {
public:
    CTitles Top;
    CTitles Bottom;

    explicit CFinding(const Support::CPageMaker& maker)
        : page(maker.Build()),
          finder(CreateRegion(page->GetImageRect()).Ptr(), &page->GetExtractedObjects()->GetLineFragments(), {},
              page.Ptr()) {
        finder.Find(Top, Bottom);
    }

    // Gives the titles the objects that others make, and answers what is left of the page.
    Kst::CPtr<Image::IRegion> GetBody() {
        for (const CTitles* titles : {&Top, &Bottom}) {
            for (const Kst::CPtr<CHorzRunningTitleHypothesis>& title : *titles) {
                const auto line = CLineDocumentModelObject::Create(page.Ptr());
                line->SetRect(title->GetRect());
                line->SetBaseLines(title->GetTop(), title->GetBottom());
                const auto object = CRunningTitleDocumentModelObject::Create(page.Ptr());
                object->AddLine(line.Ptr());
                object->Complete();
                title->SetObject(object.Ptr());
            }
        }
        return finder.CreateRegionWithoutTitles(Top, Bottom);
    }

private:
    const Kst::CPtr<Scrivo::IPageObjects> page;
    CRunningTitleHypothesesFinder finder;
};

// A page of a book: text between 300 and 1850.
Support::CPageMaker makeBookPage() {
    Support::CPageMaker maker(1600, 2200);
    maker.AddColumn(200, 300, 1400, 32);
    return maker;
}

std::vector<CSRect> getRects(const CTitles& titles) {
    std::vector<CSRect> rects;
    for (const auto& title : titles)
        rects.push_back(title->GetRect());
    return rects;
}

}

TEST(RunningTitleHypothesesFinder, FindsTitlesThatStandApart) {
    const struct {
        std::function<Kst::CRect(Support::CPageMaker&)> DrawTop;
        bool IsFound;
    } cases[] = {
        {[](auto& maker) { return maker.AddLine(600, 150, u"chapter one"); }, true},
        // Close to the text.
        {[](auto& maker) { return maker.AddLine(600, 298, u"chapter one"); }, false},
        // A field of a form.
        {[](auto& maker) {
             const Kst::CRect rect = maker.AddLine(600, 150, u"your name");
             maker.AddHorzRule(rect.Right + 10, 152, 1100, 2);
             return rect;
         },
            false},
        {[](auto& maker) {
             maker.AddHorzRule(200, 170, 1400, 2);
             return maker.AddLine(600, 150, u"chapter one");
         },
            true},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker = makeBookPage();
        const CSRect rect(test.DrawTop(maker));
        const CFinding finding(maker);
        const bool isFound = finding.Top.Size() == 1 && finding.Top.First()->GetRect() == rect &&
            finding.Top.First()->GetQuality() >= 512;
        EXPECT_EQ(isFound, test.IsFound) << &test - cases;
    }
}

TEST(RunningTitleHypothesesFinder, JoinsTheWordsOfARowButNotItsTitles) {
    Support::CPageMaker maker = makeBookPage();
    const CSRect name(maker.AddLine(200, 150, u"the name of the chapter"));
    const CSRect number(maker.AddLine(1350, 150, u"17"));
    const CSRect footer(maker.AddLine(700, 2000, u"page"));
    const CSRect rest(maker.AddLine(footer.Right + 50, 2000, u"twelve")); // too far for a line of text
    const CFinding finding(maker);
    EXPECT_EQ(getRects(finding.Top), std::vector<CSRect>({name, number}));
    EXPECT_EQ(getRects(finding.Bottom),
        std::vector<CSRect>({CSRect(footer.Left, std::min(footer.Top, rest.Top), rest.Right, footer.Bottom)}));
}

TEST(RunningTitleHypothesesFinder, TopsOfColumnsAreNoTitles) {
    Support::CPageMaker maker(1600, 2200);
    for (int row = 0; row < 12; row++) {
        for (const int left : {200, 700, 1200})
            maker.AddLine(left, 200 + 120 * row, u"entry one");
    }
    const CFinding finding(maker);
    EXPECT_TRUE(finding.Top.IsEmpty());
}

TEST(RunningTitleHypothesesFinder, ALineCloseBelowOthersIsNoTitleOnTheLongestPageEither) {
    for (const int height : {2200, 32767}) {
        for (const int gap : {5, 100}) {
            Support::CPageMaker maker(500, height);
            maker.TextSize = 12;
            const Kst::CRect last = maker.AddLine(100, height - 4, u"xxxxxx xxxxx");
            maker.TextSize = 30;
            maker.AddLine(100, last.Top - gap, u"xxxxxx xxxxx");
            EXPECT_EQ(CFinding(maker).Bottom.Size(), gap == 100) << height;
        }
    }
}

TEST(RunningTitleHypothesesFinder, TheBodyEndsAtTheTitles) {
    Support::CPageMaker maker = makeBookPage();
    const Kst::CRect header = maker.AddLine(600, 150, u"chapter one");
    const Kst::CRect footer = maker.AddLine(780, 2000, u"17");
    EXPECT_EQ(CFinding(maker).GetBody()->GetBoundingRect(), Kst::CRect(0, header.Bottom, 1600, footer.Top));
    // A long rule below the header belongs to it.
    const Kst::CRect rule = maker.AddHorzRule(200, 180, 1400);
    EXPECT_EQ(CFinding(maker).GetBody()->GetBoundingRect(), Kst::CRect(0, rule.Bottom, 1600, footer.Top));
}

TEST(RunningTitleHypothesesFinder, TextBesideATitleStaysInTheBody) {
    Support::CPageMaker maker(1600, 2200);
    maker.AddColumn(200, 100, 900, 40);
    const Kst::CRect number = maker.AddLine(1300, 130, u"17");
    CFinding finding(maker);
    ASSERT_EQ(finding.Top.Size(), 2); // the first lines of the text may be a title as well
    finding.Top.DeleteAt(0);
    ASSERT_EQ(getRects(finding.Top), std::vector<CSRect>({CSRect(number)}));
    const Kst::CPtr<Image::IRegion> body = finding.GetBody();
    EXPECT_TRUE(body->ContainsRect({200, 100, 900, 200}));
    EXPECT_FALSE(body->IntersectsRect({number.Left, 0, 1600, number.Bottom}));
}

TEST(RunningTitleHypothesesFinder, SizeCostsAQuarterAtMost) {
    EXPECT_EQ(CalculateTitleSizeQuality({0, 0, 10, 4}, 10, 30), 1024);
    EXPECT_EQ(CalculateTitleSizeQuality({0, 0, 4, 20}, 10, 30), 896);
    EXPECT_EQ(CalculateTitleSizeQuality({0, 0, 40, 40}, 10, 30), 768);
}
