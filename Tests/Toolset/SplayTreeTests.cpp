/*
 * Tests a tree in which nodes with equal keys are allowed and keep an order that depends on use: a
 * new node goes right behind the equal one last inserted or found. The tree links nodes that the
 * tests own, so these must stay at their addresses.
 */
#include <algorithm>
#include <gtest/gtest.h>
#include <memory>
#include <random>
#include <SplayTree.h>
#include <vector>

namespace {

struct CNode : CSplayTreeNode<CNode, int> {
    explicit CNode(int key) : Key(key) {}
    int GetKey() const { return Key; }

    int Key;
};

}

// Against a plain list in which the last use of each node is noted.
TEST(SplayTree, KeepsEqualNodesInTheOrderOfTheirUse) {
    struct CEntry {
        std::unique_ptr<CNode> Node;
        int LastUse;
    };
    CSplayTree<CNode, int> tree;
    std::vector<CEntry> list;
    // The fixed seed gives the same sequence on each run, so a failure can be repeated.
    std::mt19937 random(1);
    for (int time = 1; time < 3000; time++) {
        const int key = static_cast<int>(random() % 5);
        // The list stays sorted by key, and begin and end enclose the nodes equal to the key.
        const auto begin = std::find_if(list.begin(), list.end(), [&](const CEntry& e) { return e.Node->Key >= key; });
        const auto end = std::find_if(begin, list.end(), [&](const CEntry& e) { return e.Node->Key > key; });
        // About one round in four looks up a key instead, which counts as a use of the node found.
        if (random() % 4 == 0 && begin != end) {
            ASSERT_EQ(tree.FindFirstEqual(key), begin->Node.get());
            begin->LastUse = time;
            continue;
        }
        // With equal nodes a, b and a used last, the new one goes between them. If there is no
        // equal node, last is end and the new one goes there.
        const auto last =
            std::max_element(begin, end, [](const CEntry& a, const CEntry& b) { return a.LastUse < b.LastUse; });
        auto node = std::make_unique<CNode>(key);
        tree.Insert(node.get());
        list.insert(last == end ? end : last + 1, CEntry{std::move(node), time});
    }
    CNode* node = tree.FindFirstEqual(0);
    for (const CEntry& entry : list) {
        ASSERT_EQ(node, entry.Node.get());
        node = tree.GetNext(node);
    }
    EXPECT_EQ(node, nullptr);
}

// One walk over all of them for each new one would take minutes.
TEST(SplayTree, TakesManyEqualNodes) {
    CSplayTree<CNode, int> tree;
    std::vector<CNode> nodes(200'000, CNode(1));
    for (CNode& node : nodes)
        tree.Insert(&node);
    EXPECT_EQ(tree.FindFirstEqual(1), &nodes.front());
}
