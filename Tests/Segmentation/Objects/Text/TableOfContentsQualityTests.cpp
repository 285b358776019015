/*
 * Checks the quality a table of contents gives itself for different mixtures of entries, leaders
 * and other lines. CContentsMaker lays out rows from the top down in the order of the calls, and
 * GetQuality then calculates and reads the result. The calls are chained on a temporary that lives
 * to the end of its expression, so each check starts from an empty table.
 */
#include "Objects/Text/TableOfContentsDocumentModelObject.h"
#include "Segmentation/Objects/Text/LineMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>
#include <vector>

using namespace Folian;

namespace {

// A title from 0 to 300 and a number from 500 in each row.
class CContentsMaker {
public:
    CContentsMaker& AddEntries(
        int count, int leadersCount, int numberWidth = 20, const std::vector<CShortInterval>& titleWords = {{0, 300}}) {
        // top is a member, so rows go on where the last call stopped. They are 20 high with a
        // white of 10.
        for (int i = 0; i < count; i++, top += 30) {
            const auto title = CLineDocumentModelObject::Create(maker.Page.Ptr());
            title->SetBaseLines(top, top + 20);
            for (const CShortInterval& word : titleWords)
                title->AddFragment(maker.MakeWord({word.Begin, top, word.End, top + 20}).Ptr());
            title->Calculate(maker.PageInfo.Ptr(), false, false);
            const auto number = maker.MakeLine(CSRect(500, top, 500 + numberWidth, top + 20));
            // The first leadersCount entries get a leader. They share one object, so its rectangle
            // stays at y 5 to 8 whatever the row.
            contents->AddEntry({title.Ptr(), number.Ptr(), i < leadersCount ? &leader : CSeparatorVariant()});
        }
        return *this;
    }
    CContentsMaker& AddOtherLines(int count, int left = 0) {
        for (int i = 0; i < count; i++, top += 30)
            contents->AddLine(maker.MakeLine(CSRect(left, top, left + 300, top + 20)).Ptr());
        return *this;
    }
    int GetQuality() const {
        // Runs after the last row is added. The area is larger than any layout in these tests, so
        // it cuts nothing off.
        contents->Calculate(*CreateRegion({0, 0, 2000, 2000}));
        return contents->GetQuality().GetValue();
    }

private:
    // Declared before contents, which needs its page: members are initialised in the order of
    // declaration.
    const Support::CLineMaker maker;
    const Kst::CPtr<CTableOfContentsDocumentModelObject> contents =
        CTableOfContentsDocumentModelObject::Create(maker.Page.Ptr());
    const CDottedSeparator leader{{310, 5, 490, 8}, false};
    int top = 0;
};

}

TEST(TableOfContentsQuality, WantsLeadersOrShortNumbers) {
    EXPECT_EQ(CContentsMaker().AddEntries(5, 5).GetQuality(), 1024);
    // Fewer than half of the entries have a leader, which is still enough.
    EXPECT_EQ(CContentsMaker().AddEntries(9, 4).GetQuality(), 1024);
    EXPECT_EQ(CContentsMaker().AddEntries(5, 0).GetQuality(), 768);
    EXPECT_EQ(CContentsMaker().AddEntries(1, 1).GetQuality(), 512); // too few to be sure
    EXPECT_EQ(CContentsMaker().AddEntries(1, 0).GetQuality(), 0);
    EXPECT_EQ(CContentsMaker().AddEntries(5, 0, 200).GetQuality(), 0); // two columns of text
    // The title falls apart into words with gaps of 90 and 60, several times the height of the
    // line.
    EXPECT_EQ(CContentsMaker().AddEntries(5, 0, 20, {{0, 60}, {150, 200}, {260, 300}}).GetQuality(), 0); // a table
}

TEST(TableOfContentsQuality, HasFewOtherLines) {
    EXPECT_EQ(CContentsMaker().AddOtherLines(1).GetQuality(), 0);
    EXPECT_EQ(CContentsMaker().AddEntries(5, 5).AddOtherLines(1).GetQuality(), 1000); // 998, and well aligned
    EXPECT_EQ(CContentsMaker().AddEntries(5, 5).AddOtherLines(21).GetQuality(), 0);
    EXPECT_EQ(CContentsMaker().AddEntries(3, 3).AddOtherLines(9).AddEntries(3, 3).GetQuality(), 0); // in one place
    // The other line begins at 600, while the numbers end at 520. It costs more than the same line
    // at x 0, which left 1000.
    EXPECT_LT(CContentsMaker().AddEntries(5, 5).AddOtherLines(1, 600).GetQuality(), 950); // beside the entries
}
