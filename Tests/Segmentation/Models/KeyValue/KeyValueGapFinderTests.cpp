/*
 * Checks how CKeyValueGapFinder finds the empty strip between keys and values from the amount of
 * text in each pixel column. Each case builds such a profile from three flat parts and compares
 * the quality and the place of the gap.
 */
#include "Models/KeyValue/KeyValueGapFinder.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include <gtest/gtest.h>

using namespace Folian;

// Lines are 8 pixels high, so the gap takes 6 columns.
TEST(KeyValueGapFinder, FindsADeepWideValleyWithinTheArea) {
    constexpr int NoGap = -1;
    // A gap needs more than 6 columns, so 7 pass, and at least 8 columns of keys to its left,
    // which is one line height. With keys of 10, a valley of 7 has full quality, 8 gives 409,
    // about two fifths of 1024, and 9 is no gap.
    const struct {
        const char* Name;
        int Columns[3]; // of keys, gap and values
        int Amounts[3]; // of text in each column of them
        int Quality;
    } cases[] = {
        {"clear", {20, 20, 30}, {10, 0, 20}, 1024},
        {"wide enough", {20, 7, 30}, {10, 0, 20}, 1024},
        {"too narrow", {20, 6, 30}, {10, 0, 20}, NoGap},
        {"a step in from the edge", {8, 20, 30}, {10, 0, 20}, 1024},
        {"at the edge", {7, 20, 30}, {10, 0, 20}, NoGap},
        {"deep enough below the keys", {20, 20, 30}, {10, 7, 20}, 1024},
        {"less deep", {20, 20, 30}, {10, 8, 20}, 409},
        {"flat", {20, 20, 30}, {10, 9, 20}, NoGap},
        {"with some text in it", {20, 20, 30}, {100, 33, 200}, 1024},
        {"with much text in it", {20, 20, 30}, {100, 74, 200}, NoGap},
    };
    const auto pageObjects = Support::CPageMaker(400, 400).Build();
    const CDocumentModelContext context = Support::MakeContext(pageObjects.Ptr());
    for (const auto& test : cases) {
        Kst::CArray<int> columns;
        for (int part = 0; part < 3; part++) {
            for (int i = 0; i < test.Columns[part]; i++)
                columns.Add(test.Amounts[part]);
        }
        CKeyValuePage page(context);
        // The area begins at 100, while the profile counts from 0, so a gap after 20 columns of
        // keys is expected at 120 on the page.
        page.AreaRect = CSRect(100, 0, 100 + columns.Size(), 200);
        page.LineHeight = 8;
        page.Lines = new CLineFragments;
        CKeyValueGap gap;
        const bool isFound = CKeyValueGapFinder(page, columns).Find(gap);
        // Folds both answers into one number: -1 stands for no gap, and no quality expected here
        // is negative.
        EXPECT_EQ(isFound ? gap.Quality.GetValue() : NoGap, test.Quality) << test.Name;
        if (isFound) {
            EXPECT_TRUE(gap.IsOnlyOne) << test.Name;
            EXPECT_NEAR(gap.Rect.Left, 100 + test.Columns[0], 1) << test.Name;
            // Measured from the left edge that was found, so it may be off by one more than that
            // edge.
            EXPECT_NEAR(gap.Rect.Right, gap.Rect.Left + test.Columns[1], 2) << test.Name;
        }
    }
}
