/*
 * Exercises containers whose links live inside the elements: an owning list, an owning tree, a
 * graph that owns its arcs, and objects that enter a list or map by being constructed. Elements
 * derived from CAlive keep a shared count, and the tests of the owning containers close an inner
 * block before expecting zero, so a leak or a double deletion shows there. Misuse, such as passing
 * an element that belongs to another owner, must raise an internal error and leave the structure
 * as it was.
 */
#include "Support/Exceptions.h"
#include <gtest/gtest.h>
#include <LdGraph.h>
#include <List.h>
#include <SelfRegister.h>
#include <string>
#include <Tree.h>

namespace {

int aliveCount = 0;

// Copying would bypass this constructor and upset the count, so derived objects are always built
// afresh.
struct CAlive {
    CAlive() { aliveCount++; }
    ~CAlive() { aliveCount--; }
};

// The links are not at the start of the object.
struct CSpot : CAlive, Kst::CListNode<CSpot> {
    char Letter;
    explicit CSpot(char letter) : Letter(letter) {}
};

// Walks the list both ways and compares the results, so a wrong backward link is noticed even when
// the forward order is right.
std::string text(const Kst::CList<CSpot>& list) {
    std::string result;
    for (const CSpot* spot = list.GetFirst(); spot != nullptr; spot = list.GetNext(spot))
        result += spot->Letter;
    std::string backward;
    for (const CSpot* spot = list.GetLast(); spot != nullptr; spot = list.GetPrev(spot))
        backward += spot->Letter;
    EXPECT_EQ(result, std::string(backward.rbegin(), backward.rend()));
    EXPECT_EQ(list.Size(), static_cast<int>(result.size()));
    return result;
}

struct CArea : CAlive, Kst::CTree<CArea> {};

struct CArc : CAlive {
    int From, To;
    CArc(int from, int to) : From(from), To(to) {}
};

struct CRule : Gavrel::CSelfRegisterListNode<CRule> {};

// The map is a local static, so it is built at the first call, even if that comes from the
// constructor of a static object.
struct CPlugin : Gavrel::CSelfRegisterMapItem<int, CPlugin> {
    explicit CPlugin(int key) : CSelfRegisterMapItem(key) {}
    static const Kst::CMap<int, const CPlugin*>& GetMap() {
        static Kst::CMap<int, const CPlugin*> map;
        return map;
    }
};

}

TEST(List, OwnsItsNodes) {
    {
        Kst::CList<CSpot> list;
        CSpot* const b = new CSpot('b');
        list.Append(b);
        list.InsertBefore(new CSpot('a'), b);
        list.InsertAfter(new CSpot('d'), b);
        // Inserted after b later than d was, so c stands between them.
        list.InsertAfter(new CSpot('c'), b);
        EXPECT_EQ(text(list), "abcd");

        Kst::CList<CSpot> other;
        other.AppendAllFrom(list);
        EXPECT_EQ(text(list), "");
        // b now belongs to the other list, so this one must refuse to add it, step from it or
        // detach it.
        EXPECT_TRUE(Support::IsInternalError([&] { list.Append(b); }));
        EXPECT_TRUE(Support::IsInternalError([&] { list.GetNext(b); }));
        EXPECT_TRUE(Support::IsInternalError([&] { list.Detach(b); }));
        EXPECT_TRUE(Support::IsInternalError([&] { other.AppendAllFrom(other); }));
        // Detach hands the node back to the caller, who passes it on: b comes first here, then the
        // remaining a, c, d.
        list.Append(other.Detach(b));
        list.AppendAllFrom(other);
        EXPECT_EQ(text(list), "bacd");
        // A node deleted directly takes itself out of its list.
        delete b;
        delete list.GetLast();
        EXPECT_EQ(text(list), "ac");
        CSpot* const first = list.GetFirst();
        CSpot* const second = list.GetLast();
        // Gives the nodes up without deleting them. Their addresses had to be read before, since
        // the list no longer leads to them; the other list then becomes the owner.
        list.DetachAll();
        other.Append(second);
        other.Append(first);
        EXPECT_EQ(text(other), "ca");
        EXPECT_EQ(aliveCount, 2);
    }
    EXPECT_EQ(aliveCount, 0);
}

TEST(Tree, OwnsItsSubtree) {
    {
        CArea root;
        CArea* const areas[] = {new CArea, new CArea, new CArea};
        for (CArea* area : areas) {
            root.AppendChild(area);
            area->AppendChild(new CArea);
        }
        EXPECT_EQ(root.GetFirstChild()->GetNextSibling(), areas[1]);
        // An area that has a parent must be detached before it can be appended elsewhere.
        EXPECT_TRUE(Support::IsInternalError([&] { root.AppendChild(areas[0]); }));
        areas[0]->Detach();
        areas[2]->AppendChild(areas[0]);
        EXPECT_EQ(areas[0]->GetParent(), areas[2]);
        EXPECT_EQ(root.GetFirstChild(), areas[1]);
        // The root, three children and one grandchild under each of them: 1 + 3 + 3.
        EXPECT_EQ(aliveCount, 7);
        // Takes along its own child, areas[0] and the child of areas[0], four objects in all, and
        // unlinks itself from the root.
        delete areas[2];
        EXPECT_EQ(aliveCount, 3);
        EXPECT_EQ(root.GetLastChild(), areas[1]);
        EXPECT_EQ(areas[1]->GetNextSibling(), nullptr);
    }
    EXPECT_EQ(aliveCount, 0);
}

TEST(LdGraph, ListsArcsInOrder) {
    {
        Tovik::CLdGraph<CArc> graph(4);
        CArc* const arcs[] = {new CArc(0, 3), new CArc(0, 1), new CArc(1, 3)};
        for (CArc* arc : arcs)
            graph.InsertArc(arc);
        ASSERT_EQ(graph.GetOutgoingArcs(0).Size(), 2);
        EXPECT_EQ(graph.GetOutgoingArcs(0)[1], arcs[1]);
        ASSERT_EQ(graph.GetIncomingArcs(3).Size(), 2);
        EXPECT_EQ(graph.GetIncomingArcs(3)[1], arcs[2]);
        EXPECT_TRUE(graph.GetOutgoingArcs(2).IsEmpty());
        // An arc must lead from a lower to a higher vertex, both within 0 to 3. The pairs break
        // this in turn: a loop, a step back, a start below the range and an end past it. The graph
        // must not keep the arc, which lives on the stack.
        for (const auto& [from, to] : {std::pair(1, 1), {2, 1}, {-1, 2}, {1, 4}}) {
            CArc bad(from, to);
            EXPECT_TRUE(Support::IsInternalError([&] { graph.InsertArc(&bad); }));
        }
    }
    EXPECT_EQ(aliveCount, 0);
}

TEST(SelfRegister, ListsLivingObjects) {
    CRule first;
    {
        CRule second;
        CRule third;
        // The newest object stands at the head, and leaving the block takes the two newer ones out
        // again.
        EXPECT_EQ(CRule::GetFirst(), &third);
        EXPECT_EQ(third.GetNext(), &second);
        EXPECT_EQ(second.GetNext(), &first);
    }
    EXPECT_EQ(CRule::GetFirst(), &first);
    EXPECT_EQ(first.GetNext(), nullptr);
}

TEST(SelfRegister, FindsLivingObjectsByKey) {
    const CPlugin one(1);
    {
        const CPlugin two(2);
        EXPECT_EQ(CPlugin::GetMap().Get(2), &two);
        // Within a static part a second object with a used key is recorded as an error instead of
        // being thrown. Tracing is muted meanwhile.
        Kst::BeginStaticPart();
        Kst::SetTraceFunction([](const Kst::CUnicodeString&) {});
        {
            const CPlugin copy(1);
            EXPECT_TRUE(Kst::HasStaticPartError());
        }
        Kst::SetTraceFunction(nullptr);
        Kst::EndStaticPart();
    }
    // The end of the rejected copy must not remove the entry of the object that was there first.
    EXPECT_EQ(CPlugin::GetMap().Get(1), &one);
    EXPECT_EQ(CPlugin::GetMap().Size(), 1);
}
