#include "Finders/Tables/IndependentCellsAgglomeratesExtractor.h"
#include "Objects/Tables/IndependentCellsAgglomerate.h"
#include "Objects/Tables/TableStructure.h"
#include "Support/FakeRecognizer.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <Region.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

Kst::CArray<Kst::CPtr<CIndependentCellsAgglomerate>> extract(const Support::CPageMaker& maker, const CSRect& area) {
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const Kst::CPtr<IPageRecognizer> recognizer = new Support::CFakeRecognizer;
    Kst::CArray<Kst::CPtr<CIndependentCellsAgglomerate>> found;
    CIndependentCellsAgglomeratesExtractor(
        CreateRegionFromRects(Kst::CArray<CSRect>{area}).Ptr(), page.Ptr(), recognizer.Ptr())
        .Extract(found);
    return found;
}

}

TEST(IndependentCellsAgglomeratesExtractor, FindsFramedCellsInItsArea) {
    Support::CPageMaker maker;
    maker.AddGrid({100, 500, 900}, {100, 300, 500});
    for (const int x : {130, 530}) {
        for (const int y : {160, 360})
            maker.AddColumn(x, y, x + 320, 2);
    }
    const auto found = extract(maker, {0, 0, 1600, 1200});
    ASSERT_EQ(found.Size(), 1);
    EXPECT_EQ(found[0]->GetTableStructure().GetCells().GetCellsCount(), 4);
    EXPECT_GT(found[0]->GetQuality(), CQuality(512));
    EXPECT_TRUE(extract(maker, {0, 0, 800, 1200}).IsEmpty()); // the box sticks out
}

TEST(IndependentCellsAgglomeratesExtractor, LeavesOutASingleColumn) {
    Support::CPageMaker maker;
    maker.AddGrid({100, 900}, {100, 300, 500});
    maker.AddColumn(130, 160, 850, 2);
    maker.AddColumn(130, 360, 850, 2);
    EXPECT_TRUE(extract(maker, {0, 0, 1600, 1200}).IsEmpty());
}
