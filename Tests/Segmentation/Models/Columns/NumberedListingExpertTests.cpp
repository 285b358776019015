#include "Models/Columns/NumberedListingExpert.h"
#include "Session/AnalysisCaches.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <ObjectFactory.h>
#include <PageBuilder.h>
#include <PageRecognizer.h>
#include <Region.h>
#include <RegionTools.h>
#include <UnicodeStr.h>

using namespace Folian;

namespace {

struct CNumberedText {
    int Pitch = 44;
    int LongLinesCount = 6; // of twelve
    int WordsCount = 3; // in the place of numbers
    bool HasSecondRows = false; // most lines
    bool IsOldStyle = false; // every other number reaches below its line
    const char16_t* Letters = u"still winter";
};

bool isListing(const CNumberedText& text) {
    constexpr int LinesCount = 12;
    const CAnalysisCachesScope cachesScope;
    Support::CPageMaker maker;
    for (int i = 0; i < LinesCount; i++) {
        const int baseLine = 100 + text.Pitch * i;
        if (!text.HasSecondRows || i < 3 || i % 2 == 0) {
            Kst::CRect number =
                maker.AddLine(100, baseLine, i < text.WordsCount ? u"see" : Kst::UnicodeStr(i + 7).Ptr());
            if (text.IsOldStyle && i % 2 == 1) {
                number.UnionRect(maker.AddBlackRect({number.Left, baseLine, number.Left + 4, baseLine + 8}));
                maker.Description.Words.back().Rect = number;
            }
        }
        const int right = maker.AddLine(200, baseLine, text.Letters).Right;
        if (i < text.LongLinesCount)
            maker.AddLine(right + maker.GetWordSpace(), baseLine, text.Letters);
    }
    const auto page = maker.Build();
    const auto recognizer = Kst::CreateObject<IPageBuilder>(u"Folian.PageBuilder")->CreateRecognizer(page.Ptr());
    return CNumberedListingExpert(page.Ptr(), recognizer.Ptr())
        .IsListing(*CreateRegion({90, 0, 180, 1200}), *CreateRegion({190, 0, 1600, 1200}));
}

}

TEST(NumberedListingExpert, LinesOfListingsAreCloseAndOfUnequalLengths) {
    EXPECT_TRUE(isListing({}));
    EXPECT_TRUE(isListing({.Pitch = 50}));
    EXPECT_FALSE(isListing({.Pitch = 52}));
    EXPECT_FALSE(isListing({.Pitch = 52, .IsOldStyle = true}));
    EXPECT_TRUE(isListing({.WordsCount = 1, .HasSecondRows = true}));
    EXPECT_FALSE(isListing({.LongLinesCount = 7}));
    EXPECT_TRUE(isListing({.LongLinesCount = 12, .Letters = u"hhhhhhhhhhhhhhhh"})); // letters of one width
    EXPECT_FALSE(isListing({.WordsCount = 4}));
}

TEST(NumberedListingExpert, NumbersThatNobodyReadsAreNone) {
    Support::CPageMaker maker;
    for (int i = 0; i < 5; i++) {
        maker.AddLine(100, 100 + 44 * i, u"12");
        maker.AddLine(200, 100 + 44 * i, i > 1 ? u"still" : u"still winter in the hills");
    }
    EXPECT_FALSE(CNumberedListingExpert(maker.Build().Ptr(), nullptr)
                     .IsListing(*CreateRegion({90, 0, 180, 1200}), *CreateRegion({190, 0, 1600, 1200})));
}
