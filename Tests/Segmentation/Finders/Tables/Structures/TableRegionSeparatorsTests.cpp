/*
 * Sets two columns of text lines beside each other on a made-up page and checks that a white
 * separator is found between them at a gap of 20 but not at 16.
 */
#include "Finders/Tables/Structures/TableRegionSeparators.h"
#include "Support/PageMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>

using namespace Folian;

// Two columns of lines, near to each other. The words of the page stand nearer.
TEST(TableRegionSeparators, RunAlongNarrowGaps) {
    for (const int gap : {16, 20}) {
        Support::CPageMaker maker;
        const Kst::CPtr<CLineFragments> lines = new CLineFragments;
        for (int top = 200; top < 600; top += 60) {
            int left = 100;
            for (const char16_t* const text : {u"boats of harbour", u"boats and people"}) {
                const CSRect rect(maker.AddLine(left, top, text));
                left = rect.Right + gap;
                const Kst::CPtr<CWordFragment> word = new CWordFragment(rect);
                word->SetQuality(CQuality::BestQuality);
                lines->AddObject(new CLineFragment(word.Ptr()));
            }
        }
        // The region begins at 250, below the top of the first row at 200, so a separator found
        // must begin at the region's edge.
        const auto separators = FindTableRegionWhiteSeparators({0, 250, 1200, 800}, *maker.Build(), *lines);
        ASSERT_EQ(separators->Size(), gap == 20);
        for (const CWhiteSeparator* separator : *separators)
            EXPECT_EQ(separator->GetTop(), 250);
    }
}
