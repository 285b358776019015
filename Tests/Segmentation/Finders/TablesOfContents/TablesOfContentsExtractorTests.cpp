#include "ContentsMaker.h"
#include "Finders/Lines/ExtractedLines.h"
#include "Finders/Lines/LinesExtractor.h"
#include "Finders/TablesOfContents/TablesOfContentsExtractor.h"
#include "Objects/Text/Caption.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/TableOfContentsDocumentModelObject.h"
#include <functional>
#include <gtest/gtest.h>
#include <RegionTools.h>
#include <Separators.h>
#include <WordFragment.h>

using namespace Folian;

namespace {

void withExtractor(const Support::CPageMaker& maker, const std::function<void(CTablesOfContentsExtractor&)>& action) {
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const Kst::CPtr<Image::IRegion> area = CreateRegion(Kst::CRect(0, 0, 1200, 1600));
    CExtractedLines lines;
    CLinesExtractor(area.Ptr(), page.Ptr()).Extract(lines);
    CTablesOfContentsExtractor extractor(
        area.Ptr(), page.Ptr(), nullptr, lines.Lines, lines.EmptyKernels, false, false);
    action(extractor);
}

struct CExtraction {
    CTablesOfContentsExtractor::CTables Tables;
    Kst::CArray<Kst::CPtr<CWhiteSeparator>> Separators;

    explicit CExtraction(const Support::CPageMaker& maker) {
        withExtractor(maker, [this](CTablesOfContentsExtractor& extractor) { extractor.Extract(Tables, Separators); });
    }
};

Kst::CPtr<CTableOfContentsDocumentModelObject> extractSingle(const Support::CPageMaker& maker) {
    Kst::CPtr<CTableOfContentsDocumentModelObject> table;
    withExtractor(maker, [&table](CTablesOfContentsExtractor& extractor) { table = extractor.ExtractSingle(); });
    return table;
}

}

TEST(TablesOfContentsExtractor, JoinsTitlesWithTheirNumbers) {
    for (const bool hasLeaders : {false, true}) {
        Support::CPageMaker maker(1200, 1600);
        Support::AddContents(maker, 100, 1000, 200, 12, hasLeaders);
        const Kst::CPtr<CTableOfContentsDocumentModelObject> table = extractSingle(maker);
        ASSERT_TRUE(table != nullptr) << hasLeaders;
        EXPECT_EQ(table->GetEntries().Size(), 12);
        EXPECT_TRUE(table->GetOtherLines().IsEmpty());
        for (const CTableOfContentsDocumentModelObject::CEntry& entry : table->GetEntries()) {
            EXPECT_EQ(entry.GetTitleLine().GetLeft(), 100);
            EXPECT_EQ(entry.GetNumberLine().GetLeft(), 960);
            EXPECT_EQ(entry.GetLeader().IsDotted(), hasLeaders);
        }
        EXPECT_GT(table->GetQuality(), hasLeaders ? 900 : 700);
    }
}

TEST(TablesOfContentsExtractor, FindsContentsBetweenText) {
    Support::CPageMaker maker(1200, 1600);
    maker.AddColumn(100, 100, 1000, 5);
    Support::AddContents(maker, 100, 1000, 500, 10, false);
    maker.AddColumn(100, 1100, 1000, 5);
    const CExtraction extraction(maker);
    ASSERT_EQ(extraction.Tables.Size(), 1);
    EXPECT_EQ(extraction.Tables.First()->GetEntries().Size(), 10);
    EXPECT_EQ(extraction.Tables.First()->GetContentRect().Top, 471);
    ASSERT_EQ(extraction.Separators.Size(), 1);
    EXPECT_TRUE(extraction.Separators.First()->IsVertical());
}

TEST(TablesOfContentsExtractor, AHeadingThatStandsApartIsACaption) {
    Support::CPageMaker maker(1200, 1600);
    maker.AddLine(100, 200, u"Contents");
    Support::AddContents(maker, 100, 1000, 400, 10, true);
    const Kst::CPtr<CTableOfContentsDocumentModelObject> table = extractSingle(maker);
    ASSERT_TRUE(table != nullptr);
    EXPECT_EQ(table->GetEntries().Size(), 10);
    EXPECT_TRUE(table->GetOtherLines().IsEmpty());
    ASSERT_TRUE(table->HasCaption(0));
    EXPECT_EQ(table->GetCaption(0).GetRect().Top, 171);
    EXPECT_FALSE(table->HasCaption(1));
}

TEST(TablesOfContentsExtractor, LeavesTablesAndColumnsAlone) {
    const auto addContents = [](Support::CPageMaker& page) { Support::AddContents(page, 100, 1000, 200, 12, false); };
    const struct {
        const char* Name;
        std::function<void(Support::CPageMaker&)> Draw;
    } cases[] = {
        {"a rule before the numbers",
            [&](auto& page) {
                addContents(page);
                page.AddVertRule(900, 160, 800);
            }},
        {"one more column of numbers",
            [&](auto& page) {
                addContents(page);
                for (int i = 0; i < 12; i++)
                    page.AddLine(700, 200 + i * page.GetLineStep(), u"317");
            }},
        {"two columns of text",
            [](auto& page) {
                page.AddColumn(100, 180, 540, 12);
                page.AddColumn(660, 180, 1100, 12);
            }},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker(1200, 1600);
        test.Draw(maker);
        EXPECT_TRUE(CExtraction(maker).Tables.IsEmpty()) << test.Name;
        EXPECT_TRUE(extractSingle(maker) == nullptr) << test.Name;
    }
}

TEST(TablesOfContentsExtractor, FindsNothingOnAnEmptyPage) {
    Support::CPageMaker maker(1200, 1600);
    const CExtraction extraction(maker);
    EXPECT_TRUE(extraction.Tables.IsEmpty() && extraction.Separators.IsEmpty());
    EXPECT_TRUE(extractSingle(maker) == nullptr);
}
