/*
 * Checks that a separated object built from a word takes the word's own rectangle or its rough
 * kernel rectangle, as the flag asks, and that a null word raises an internal error.
 */
#include <SeparatedObject.h>

#include <gtest/gtest.h>
#include <WordFragment.h>

#include "Support/Exceptions.h"

using namespace Folian;

TEST(SeparatedObject, TakesKernelOnlyWhenAsked) {
    CWordFragment word(CSRect(10, 10, 60, 40));
    word.SetKernelLines(18, 32);
    // If the two rectangles were equal, the checks below could not tell the two values of the flag
    // apart.
    ASSERT_NE(word.CalculateRoughKernelRect(), word.GetRect());
    const CSeparatedObject object(&word, false);
    EXPECT_EQ(object.GetRect(), word.GetRect());
    EXPECT_EQ(object.GetWord(), &word);
    EXPECT_EQ(object.GetLine(), nullptr);
    EXPECT_EQ(CSeparatedObject(&word, true).GetRect(), word.CalculateRoughKernelRect());

    EXPECT_TRUE(Support::IsInternalError([] { CSeparatedObject(static_cast<const CWordFragment*>(nullptr), false); }));
}
