/*
 * Holds one page and the context made from it, builds readings of that page from blocks or from
 * column objects, and puts two of them before a comparator. Drawing goes into PageMaker and takes
 * effect with Build; readings are made from the Context that Build leaves behind. They get the
 * same quality of 900, so that a comparator has to find its reasons in their content.
 */
#pragma once

#include "FoundLayout/FoundTableBlock.h"
#include "Models/Columns/SingleColumnDocumentModelInstance.h"
#include "Models/Comparison/InstancesComparators.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include "Support/ColumnMaker.h"
#include "Support/TableMaker.h"
#include <gtest/gtest.h>

namespace Support {

// Makes different readings of one page and asks comparators which of two is better:
//
//     const auto text = readings.Make({readings.MakeText({100, 100, 900, 500})});
//     const auto table = readings.Make({readings.MakeTable({100, 100, 900, 500}, {300, 600}, {200})});
//     EXPECT_EQ(readings.Compare(Folian::CompareByTextBlockAsTablePart, *table, *text), 50);
class CReadingsMaker {
public:
    using CInstance = Kst::CPtr<Folian::CDocumentModelInstance>;
    using CBlock = Kst::CPtr<Folian::CFoundBlock>;

    CPageMaker PageMaker;
    CColumnMaker Objects;
    Folian::CDocumentModelContext Context;

    CReadingsMaker() { Build(); }
    // Replaces both the page and the context. Readings made earlier are not updated, so after a
    // change to PageMaker call this first and then make the readings to compare.
    void Build() { // after drawing
        Objects.Page = PageMaker.Build();
        Context = MakeContext(Objects.Page.Ptr());
    }

    // Each reading gets a layout of its own, but the blocks are shared by pointer, so one block
    // can serve in several readings. An empty list gives a reading that found nothing.
    CInstance Make(std::initializer_list<CBlock> blocks) const {
        const Kst::CPtr<CTestInstance> instance = new CTestInstance(Context, 900);
        instance->Layout = new Folian::CFoundLayout;
        for (const CBlock& block : blocks)
            instance->Layout->GetRoot()->AddBlock(block.Ptr());
        return instance;
    }
    Kst::CPtr<Folian::CTextColumnDocumentModelObject> MakeTextColumn(
        std::initializer_list<CColumnMaker::CObject> objects) const {
        const auto column = Objects.MakeColumn(objects);
        // The region is the full bounding rectangle of the column, gaps between its objects
        // included.
        column->SetRegion(Folian::CreateRegion(column->GetRect()).Ptr());
        return column;
    }
    CInstance MakeColumn(std::initializer_list<CColumnMaker::CObject> objects) const {
        return new Folian::CSingleColumnDocumentModelInstance(Context, MakeTextColumn(objects).Ptr(), {}, 900);
    }

    static CBlock MakeText(const CSRect& rect) {
        return new Folian::CFoundTextBlock(Folian::CreateRegion(Kst::CRect(rect)).Ptr());
    }
    // Its borders are drawn.
    static Kst::CPtr<Folian::CFoundTableBlock> MakeTable(
        const CSRect& rect, const std::vector<int>& columns, const std::vector<int>& rows) {
        const CTableMaker maker(rect);
        // The maker is built for the same rectangle, so that the splits fit the borders of the
        // table. An empty list gives no splits in that direction.
        const auto makeSplits = [&maker](bool areVertical, const std::vector<int>& positions) {
            Folian::CFoundTableBlock::CSplits splits;
            for (const int position : positions)
                splits.Add(maker.MakeSplitPoint(areVertical, position));
            return splits;
        };
        // The table has splits but no cells; a test that needs cells adds them to the result.
        const Kst::CPtr<Folian::CFoundTableBlock> table = new Folian::CFoundTableBlock(rect);
        table->SetVertSplits(makeSplits(true, columns));
        table->SetHorzSplits(makeSplits(false, rows));
        return table;
    }

    // Checks that the order of the two does not matter.
    template <class... TMode>
    int Compare(int (*compare)(const Folian::CInstancesComparison&, TMode...),
        const Folian::CDocumentModelInstance& first, const Folian::CDocumentModelInstance& second,
        std::type_identity_t<TMode>... mode) const {
        const Folian::CInstancesComparisonContext context = {Context};
        const Folian::CDocumentModelInstancesPair pair(&first, &second);
        // The mode is deduced from the signature of the comparator alone, so that a test may pass
        // values that merely convert to it.
        const int votes = compare({context, pair}, mode...);
        // Exchanging the two must only change the sign. A reading compared with itself therefore
        // passes with 0 votes alone. A failure here is reported but does not stop the test.
        EXPECT_EQ(compare({context, Folian::CDocumentModelInstancesPair(&second, &first)}, mode...), -votes);
        return votes;
    }
};

}
