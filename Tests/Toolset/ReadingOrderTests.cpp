/*
 * Checks the reading order of rectangles on small pages drawn as text. Each letter becomes one
 * rectangle, and the letters in the order found must come out alphabetically.
 */
#include <gtest/gtest.h>
#include <ReadingOrder.h>

#include <string>
#include <vector>

using namespace Folian;

TEST(ReadingOrder, GoesDownColumnsBetweenWhatRunsAcross) {
    // A rectangle for each letter, named in the order in which it is read.
    const std::vector<std::vector<std::string>> pages = {
        {"a", "b", "c"},
        {"a c", "a c", "b d"},
        {"aaa", "b c", "ddd", "e g", "f g"},
        {"  b", "a b", "a b"}, // a low beginning does not matter
        {"a  ", "a  ", "  b"},
        {"a  ", "bbb", "  c"}, // but what comes between does
        {"a d", "b d", "c e"},
        {},
    };
    for (const std::vector<std::string>& page : pages) {
        Kst::CArray<CSRect> rects;
        std::string letters;
        // Going backwards hands over the rectangles in the reverse of the expected order, so
        // returning the input order fails on pages with several letters.
        for (char letter = 'g'; letter >= 'a'; letter--) {
            CSRect rect;
            for (int y = 0; y < std::ssize(page); y++) {
                for (int x = 0; x < std::ssize(page[y]); x++) {
                    // A letter covers the bounding box of its cells of 10 by 10, so "aaa" becomes
                    // one rectangle 30 wide.
                    if (page[y][x] == letter)
                        rect.UnionRect(CSRect(10 * x, 10 * y, 10 * x + 10, 10 * y + 10));
                }
            }
            if (!rect.IsEmpty()) {
                // Both containers grow together, so an index into the rectangles also finds the
                // letter.
                rects.Add(rect);
                letters += letter;
            }
        }
        std::string order;
        for (const int index : FindReadingOrder(rects))
            order += letters[index];
        EXPECT_EQ(order, std::string(letters.rbegin(), letters.rend()));
    }
}
