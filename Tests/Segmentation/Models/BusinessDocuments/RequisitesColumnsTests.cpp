#include "Models/BusinessDocuments/Requisites/RequisitesColumns.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include <gtest/gtest.h>

using namespace Folian;

// Two columns under a line over the whole width. The gap must lie in the middle half of the text.
TEST(RequisitesColumns, AreDividedInTheMiddle) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker(400, 200, 72).Build();
    const CDocumentModelContext context = Support::MakeContext(page.Ptr());
    const CRequisitesArea area(context);
    const struct {
        int GapLeft;
        CSRect Split; // begins two points under the line above
    } cases[] = {{180, {180, 23, 200, 200}}, {110, {110, 23, 130, 200}}, {70, {}}, {310, {}}};
    for (const auto& test : cases) {
        Kst::CArray<Kst::CPtr<CLineFragment>> fragments;
        CRequisitesArea::CLineRefs lines;
        for (const CSRect& rect :
            {CSRect(0, 10, 400, 20), CSRect(0, 50, test.GapLeft, 60), CSRect(test.GapLeft + 20, 50, 400, 62)}) {
            fragments.Add(new CLineFragment(Kst::CPtr<CWordFragment>(new CWordFragment(rect)).Ptr()));
            lines.Add(fragments.Last().Ptr());
        }
        const CColumnSplit split = FindColumnSplit(area, lines, {}, 200);
        EXPECT_EQ(split == nullptr ? CSRect() : split->GetRect(), test.Split) << test.GapLeft;
    }
}
