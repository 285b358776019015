/*
 * Checks queries for rectangular objects by area, strip or point, and sorting them by position.
 * getIndices() translates the objects found into their places in the original collection, so that
 * results compare as plain numbers. Sorting is tried on arrays and on a linked list.
 */
#include <RectObjects.h>

#include <gtest/gtest.h>
#include <vector>
#include <WordFragment.h>

using namespace Folian;

namespace {

Kst::CPtr<CWordFragments> makeWords(const std::vector<CSRect>& rects) {
    Kst::CPtr<CWordFragments> words = new CWordFragments;
    for (const CSRect& rect : rects)
        words->AddObject(new CWordFragment(rect));
    return words;
}

template <class TPointer> std::vector<int> getIndices(const CWordFragments& words, const Kst::CArray<TPointer>& found) {
    std::vector<int> indices;
    for (const TPointer& word : found) {
        for (int i = 0; i < words.Size(); i++) {
            // Compares addresses, not rectangles, and works for plain and counted pointers alike.
            // The order of the objects found is kept.
            if (&*word == words[i])
                indices.push_back(i);
        }
    }
    return indices;
}

}

TEST(RectObjects, FindsObjectsOfMap) {
    const Kst::CPtr<CWordFragments> words =
        makeWords({CSRect(10, 10, 20, 20), CSRect(50, 10, 60, 20), CSRect(15, 15, 60, 30)});
    const CRectangularAreasMapBody& map = words->GetMap();

    Kst::CArray<CWordFragment*> found;
    CollectObjectsIntersectingRect(map, CSRect(16, 0, 16, 40), found); // no width, yet inside two of them
    // The results are added to those of the call before, so the third object appears twice.
    CollectObjectsIntersectingRect(*words, CSRect(20, 0, 50, 40), found); // touches the first two
    EXPECT_EQ(getIndices(*words, found), (std::vector<int>{0, 2, 2}));
    Kst::CArray<Kst::CPtr<CWordFragment>> references;
    CollectObjectRefsIntersectingRect(map, CSRect(0, 0, 60, 12), references);
    EXPECT_EQ(getIndices(*words, references), (std::vector<int>{0, 1}));

    Kst::CArray<const CWordFragment*> inStrips;
    // Only the third object reaches below 20, where the first two end.
    GetObjectsInHorzStrip(map, 20, 40, inStrips);
    // The first object starts at 10. The third starts at 15, where the strip ends, and is left
    // out.
    GetObjectsInVertStrip(map, 0, 15, inStrips);
    // The third object starts at 15, so a point on its upper edge belongs to it.
    GetObjectsAtPoint(map, CSPoint(59, 15), inStrips);
    EXPECT_EQ(getIndices(*words, inStrips), (std::vector<int>{2, 0, 1, 2}));

    EXPECT_TRUE(HasObjectIntersectingRect(map, CSRect(0, 0, 11, 11)));
    // Ends at 10, exactly where the first object begins, and touching is not enough.
    EXPECT_FALSE(HasObjectIntersectingRect(map, CSRect(0, 0, 10, 11)));
    // A rectangle equal to an object counts as contained in it.
    EXPECT_TRUE(HasObjectContainingRect(map, CSRect(10, 10, 20, 20)));
    EXPECT_FALSE(HasObjectContainingRect(map, CSRect(10, 10, 21, 20)));
}

TEST(RectObjects, SortsByPosition) {
    const Kst::CPtr<CWordFragments> words =
        makeWords({CSRect(30, 10, 40, 20), CSRect(10, 10, 20, 20), CSRect(10, 5, 20, 20)});
    Kst::CArray<CWordFragment*> sorted = {(*words)[0], (*words)[1], (*words)[2]};
    SortRectObjectsByPosition(sorted, true);
    // The top of 5 comes first, and the two tops of 10 are then ordered by their lefts, 10 before
    // 30.
    EXPECT_EQ(getIndices(*words, sorted), (std::vector<int>{2, 1, 0}));
    EXPECT_TRUE(IsSortedByPosition(sorted, true));
    std::swap(sorted[1], sorted[2]); // equal tops, descending lefts
    EXPECT_FALSE(IsSortedByPosition(sorted, true));
    // This looser check compares only the tops, so the order of equal ones does not matter to it.
    EXPECT_TRUE(AreObjectsSortedByPosition(sorted, true));
    // The lefts now run 10, 30, 10.
    EXPECT_FALSE(AreObjectsSortedByPosition(sorted, false));

    SortRectObjectsByPosition(sorted, false);
    EXPECT_EQ(getIndices(*words, sorted), (std::vector<int>{2, 1, 0}));
    std::swap(sorted[0], sorted[1]); // equal lefts, descending tops
    EXPECT_FALSE(IsSortedByPosition(sorted, false));
    EXPECT_TRUE(AreObjectsSortedByPosition(sorted, false));
    // The tops now run 10, 5, 10.
    EXPECT_FALSE(AreObjectsSortedByPosition(sorted, true));
}

TEST(RectObjects, SortLists) {
    struct CNode : Kst::CListNode<CNode>, CRectangularArea {
        CNode(int left, int top) : CRectangularArea(CSRect(left, top, left + 5, top + 5)) {}
    };
    Kst::CList<CNode> list;
    for (int i = 0; i < 300; i++)
        list.Append(new CNode(i % 7, i * 37 % 300 / 3));
    for (const bool isByTop : {true, false}) {
        SortRectListByPosition(list, isByTop);
        EXPECT_EQ(list.Size(), 300);
        // Asks that no node belongs before its predecessor, so nodes of equal position are allowed
        // in either order.
        for (CNode* node = list.GetFirst(); list.GetNext(node) != nullptr; node = list.GetNext(node))
            EXPECT_FALSE(IsBeforeByPosition(list.GetNext(node), node, isByTop));
    }
}
