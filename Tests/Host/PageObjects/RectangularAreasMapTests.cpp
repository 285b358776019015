/*
 * Tests the map that finds areas by position, together with the index sets, container and
 * iterators used with it. Random rectangles go both into the map and into a plain list, and the
 * map's answers must equal those of a linear scan over the list. Results are compared as ascending
 * indexes, which the map gives out in order of adding and does not use again after a deletion.
 * Smaller tests then cover the limits of short coordinates, repeated areas and changes made to
 * list and map separately.
 */
#include <gtest/gtest.h>
#include <PageObjects.h>

#include <algorithm>
#include <random>
#include <set>
#include <vector>

namespace Folian {
namespace {

// Walks the set until a negative index ends the search, and checks on the way that Count agrees
// with what the walk found.
std::vector<int> toVector(const CObjectsSet& set) {
    std::vector<int> result;
    for (int index = set.FindFirst(); index >= 0; index = set.FindNext(index))
        result.push_back(index);
    EXPECT_EQ(set.Count(), static_cast<int>(result.size()));
    return result;
}

class CRandomRects {
public:
    // A fixed seed makes a failing case repeatable.
    explicit CRandomRects(int seed) : random(seed) {}

    int GetNumber(int from, int to) { return std::uniform_int_distribution(from, to)(random); }

    // Mostly like words, some as large as a page, some empty or inverted.
    CSRect GetRect() {
        // The limit is a power of two from 1 to 8192, so small sizes come up as often as large
        // ones. Right and bottom stay at or below 4000 + 8192 = 12192, which fits in a short.
        const int maxSize = 1 << GetNumber(0, 13);
        const int left = GetNumber(-500, 4000);
        const int top = GetNumber(-500, 4000);
        // One rectangle in ten may get a size from -20 up, which is where the empty and inverted
        // ones come from.
        const int minSize = GetNumber(0, 9) == 0 ? -20 : 1;
        return {short(left), short(top), short(left + GetNumber(minSize, maxSize)),
            short(top + GetNumber(minSize, maxSize))};
    }

private:
    std::mt19937 random;
};

// The slow counterpart of UniteAreasInside: an area counts only if it lies wholly within rect, and
// one that is cut by its edge adds nothing. Null entries stand for deleted areas.
CSRect uniteAreasInside(const std::vector<const CRectangularArea*>& areas, const CSRect& rect) {
    CSRect result;
    for (const CRectangularArea* area : areas)
        if (area != nullptr && rect.Intersects(area->GetRect()) && rect.IncludesRect(area->GetRect()))
            result.UnionRect(area->GetRect());
    return result;
}

TEST(RectangularAreasMap, AnswersLikeATestOfEveryRectangle) {
    for (const int count : {1, 20, 300, 3000}) {
        CRandomRects random(count);
        // The vector gets its full size here and does not grow later, as the map and byIndex keep
        // pointers to its elements.
        std::vector<CRectangularArea> areas(count);
        CRectangularAreasMapBody map;
        // Mirrors the map: slot i holds the area that got index i, or null once it is deleted.
        std::vector<const CRectangularArea*> byIndex;
        const auto add = [&](const CRectangularArea& area) {
            EXPECT_EQ(map.AddObject(&area), static_cast<int>(byIndex.size()));
            byIndex.push_back(&area);
        };
        for (CRectangularArea& area : areas) {
            area.SetRect(random.GetRect());
            add(area);
        }
        // Some move, some go, some come twice.
        for (int i = 0; i < count / 4; i++) {
            CRectangularArea& area = areas[random.GetNumber(0, count - 1)];
            // The search gives the first slot with this area, matching the map, which deletes the
            // lowest index. The area may already be gone, and then neither side changes.
            const auto old = std::find(byIndex.begin(), byIndex.end(), &area);
            map.DeleteObject(&area);
            if (old != byIndex.end())
                *old = nullptr;
            // An area gets a new rectangle only when no copy of it is left in the map, so that
            // nothing moves while the map still lists it.
            if (std::find(byIndex.begin(), byIndex.end(), &area) == byIndex.end())
                area.SetRect(random.GetRect());
            // By i % 4 the area comes back not at all, not at all, once or twice.
            for (int copies = i % 4; copies > 1; copies--)
                add(area);
        }

        const auto find = [&](auto condition) {
            std::vector<int> result;
            for (int i = 0; i < static_cast<int>(byIndex.size()); i++)
                if (byIndex[i] != nullptr && condition(byIndex[i]->GetRect()))
                    result.push_back(i);
            return result;
        };
        for (int i = 0; i < 300; i++) {
            const CSRect q = random.GetRect();
            // Touching edges do not overlap, but an empty area strictly inside does: with r from 5
            // to 5 and q from 0 to 10, both 5 < 10 and 0 < 5 hold. The map has to agree on such
            // cases too.
            const auto overlapsX = [&](const CSRect& r) { return r.Left < q.Right && q.Left < r.Right; };
            const auto overlapsY = [&](const CSRect& r) { return r.Top < q.Bottom && q.Top < r.Bottom; };
            ASSERT_EQ(toVector(map.GetNearbyRectObjectsSet(q)),
                find([&](const CSRect& r) { return overlapsX(r) && overlapsY(r); }));
            const auto isEven = [](const CRectangularArea& area) { return area.GetLeft() % 2 == 0; };
            // isEven takes an area, so in the scan each rectangle is converted to a temporary one.
            ASSERT_EQ(map.HasAreaInRect(q, isEven),
                !find([&](const CSRect& r) { return overlapsX(r) && overlapsY(r) && isEven(r); }).empty());
            ASSERT_EQ(map.UniteAreasInside(q), uniteAreasInside(byIndex, q));
            ASSERT_EQ(toVector(map.GetNearbyVertStripObjectsSet(q.Left, q.Right)), find(overlapsX));
            ASSERT_EQ(toVector(map.GetNearbyHorzStripObjectsSet(q.Top, q.Bottom)), find(overlapsY));
            // A point needs its own test, with left and top included and right and bottom not; an
            // empty area therefore holds no point.
            ASSERT_EQ(toVector(map.GetNearbyPointObjectsSet({q.Left, q.Top})), find([&](const CSRect& r) {
                return r.Left <= q.Left && q.Left < r.Right && r.Top <= q.Top && q.Top < r.Bottom;
            }));
        }
        CSRect united = {};
        for (const CRectangularArea* area : byIndex)
            if (area != nullptr)
                united.UnionRect(area->GetRect());
        EXPECT_EQ(map.GetObjectsRect(), united);
    }
}

TEST(RectangularAreasMap, KnowsTheRectangleOfWhatIsLeft) {
    CRandomRects random(7);
    std::vector<CRectangularArea> areas(100);
    for (CRectangularArea& area : areas)
        area.SetRect(random.GetRect());
    // The empty ones are deleted first.
    std::partition(areas.begin(), areas.end(), [](const auto& area) { return !area.GetRect().IsEmpty(); });
    // Filled only after the partition, which swaps elements and would change the areas behind the
    // stored pointers.
    CRectangularAreasMapBody map;
    for (const CRectangularArea& area : areas)
        map.AddObject(&area);
    while (!areas.empty()) {
        // The area must leave the map before pop_back destroys it. Removing from the back does not
        // move the other elements, so their pointers stay valid.
        map.DeleteObject(&areas.back());
        areas.pop_back();
        CSRect united;
        std::vector<const CRectangularArea*> left;
        for (const CRectangularArea& area : areas) {
            united.UnionRect(area.GetRect());
            left.push_back(&area);
        }
        // The rectangle must shrink as areas go, and after the last one it equals a default
        // CSRect.
        ASSERT_EQ(map.GetObjectsRect(), united) << areas.size();
        for (int i = 0; i < 30; i++) {
            const CSRect rect = random.GetRect();
            ASSERT_EQ(map.UniteAreasInside(rect), uniteAreasInside(left, rect)) << areas.size();
        }
    }
}

TEST(RectangularAreasMap, ReachesTheEndsOfTheCoordinates) {
    const CRectangularArea corner(CSRect{32766, 32766, 32767, 32767});
    const CRectangularArea all(CSRect{-32768, -32768, 32767, 32767});
    CRectangularAreasMapBody map;
    map.AddObject(&corner);
    map.AddObject(&all);
    std::vector<CRectangularArea> others(500, CSRect{0, 0, 10, 10}); // so many that the cells are used
    for (const CRectangularArea& area : others)
        map.AddObject(&area);
    EXPECT_EQ(toVector(map.GetNearbyPointObjectsSet({32766, 32766})), (std::vector<int>{0, 1}));
    EXPECT_EQ(toVector(map.GetNearbyPointObjectsSet({-32768, -32768})), (std::vector<int>{1}));
    // 32767 is the excluded right and bottom edge of both large areas, so no area holds this
    // point, though 32766 lies in two.
    EXPECT_EQ(toVector(map.GetNearbyPointObjectsSet({32767, 32767})), (std::vector<int>{}));
}

TEST(RectangularAreasMap, DeletesTheLowestIndexOfAnArea) {
    const CRectangularArea area(CSRect{0, 0, 10, 10});
    const CRectangularArea stranger(CSRect{0, 0, 10, 10});
    CRectangularAreasMapBody map;
    for (int i = 0; i < 3; i++)
        map.AddObject(&area);
    // Areas are told apart by address, not by rectangle: the stranger has equal coordinates but
    // was not added, so nothing is deleted.
    map.DeleteObject(&stranger);
    map.DeleteObject(&area);
    EXPECT_EQ(toVector(map.GetNearbyRectObjectsSet({0, 0, 5, 5})), (std::vector<int>{1, 2}));
    EXPECT_EQ(map.GetObjects()[0], nullptr);
    // Slot 0 stays null and is not filled again; the area gets the next index, 3. That leaves
    // copies 1, 2 and 3 for the loop below.
    EXPECT_EQ(map.AddObject(&area), 3);
    for (int i = 0; i < 3; i++) {
        EXPECT_FALSE(map.IsEmpty());
        map.DeleteObject(&area);
    }
    EXPECT_TRUE(map.IsEmpty());
    EXPECT_EQ(map.GetObjectsRect(), CSRect());
}

TEST(ObjectsSet, HoldsWhatWasIncludedAndUnited) {
    std::mt19937 random(7);
    std::set<int> expected[2];
    CObjectsSet sets[2];
    for (int i = 0; i < 2; i++)
        for (int j = 0; j < 200; j++) {
            const int index = std::uniform_int_distribution(0, 5000)(random);
            sets[i].Include(index);
            expected[i].insert(index);
            if (j % 50 == 0)
                sets[i].FindNext(index); // moves the place that the next search begins at
        }
    CObjectsSet united = sets[0];
    united.UniteWith(sets[1]);
    // sets[0] is compared after its copy was united with sets[1], which shows that the copy does
    // not share its contents. expected[0] may only be extended after this.
    EXPECT_EQ(toVector(sets[0]), std::vector<int>(expected[0].begin(), expected[0].end()));
    expected[0].insert(expected[1].begin(), expected[1].end());
    EXPECT_EQ(toVector(united), std::vector<int>(expected[0].begin(), expected[0].end()));
    // FindNext looks strictly beyond the given index, like upper_bound. The starting points jump
    // back and forth, so an answer must not depend on the search before it.
    for (const int from : {4000, 10, 2500, 127, 128})
        EXPECT_EQ(united.FindNext(from), *expected[0].upper_bound(from));
    EXPECT_EQ(CObjectsSet().FindFirst(), -1);
}

TEST(RectangularObjectsContainer, ListAndMapChangeApart) {
    CFaces faces;
    for (short x = 0; x < 3; x++)
        faces.AddObject(new CFace(CSRect{short(x * 10), 0, short(x * 10 + 8), 8}));
    // The middle one is cut in two.
    const Kst::CPtr<CFace> whole = faces[1];
    const Kst::CPtr<CFace> left = new CFace(CSRect{10, 0, 12, 8});
    const Kst::CPtr<CFace> right = new CFace(CSRect{14, 0, 18, 8});
    // ReplaceObject and AppendObject change only the list here, so the map is brought up to date
    // by hand. The pointer in whole keeps the old face alive until the map has dropped it.
    faces.ReplaceObject(1, left.Ptr());
    faces.AppendObject(right.Ptr());
    faces.GetMap().DeleteObject(whole.Ptr());
    faces.GetMap().AddObject(left.Ptr());
    faces.GetMap().AddObject(right.Ptr());

    // Only the local pointer is left, so neither the list nor the map still holds a reference.
    EXPECT_EQ(whole->GetRefCount(), 1);
    EXPECT_EQ(faces.Size(), 4);
    Kst::CArray<CFace*> found;
    faces.GetObjectsInVertStrip(0, 100, found);
    ASSERT_EQ(found.Size(), 4);
    // Strip results follow the order of the map, not of the list: the first face, the third, then
    // left and right, which were added last. So found[1] is faces[2].
    EXPECT_EQ(found[1], faces[2]);
    EXPECT_EQ(found[3], faces[3]);
    Kst::CArray<const CFace*> atPoint;
    faces.GetObjectsAtPoint(17, 7, atPoint);
    // Point 12 is the excluded right edge of left and lies before right begins at 14, so nothing
    // is found. The result of the first call stays, as the call adds to the array.
    faces.GetObjectsAtPoint(12, 7, atPoint);
    ASSERT_EQ(atPoint.Size(), 1);
    EXPECT_EQ(atPoint[0], right.Ptr());
}

TEST(RectangularAreaIterators, GiveTheAreasOfEachInterval) {
    CRandomRects random(3);
    std::vector<CRectangularArea> areas(200);
    Kst::CArray<const CRectangularArea*> list;
    for (CRectangularArea& area : areas) {
        area.SetRect(random.GetRect());
        list.Add(&area);
    }
    CRectangularAreaHorzIterator horizontal(list);
    CRectangularAreaVertIterator vertical(list);
    for (int i = 0; i < 400; i++) {
        // The begins run from -600 to 4375 in steps of 25, and at i = 200 they jump back, so the
        // iterators must also cope with going backwards. Intervals may be empty or overlap the
        // next one.
        const int begin = -600 + i % 200 * 25; // starts anew in the middle
        const int end = begin + random.GetNumber(0, 100);
        Kst::CArray<const CRectangularArea*> found;
        std::vector<const CRectangularArea*> expected[2];
        for (const CRectangularArea& area : areas) {
            if (area.GetLeft() < end && begin < area.GetRight())
                expected[0].push_back(&area);
            if (area.GetTop() < end && begin < area.GetBottom())
                expected[1].push_back(&area);
        }
        horizontal.GetAreas(begin, end, found);
        ASSERT_EQ(std::vector(found.begin(), found.end()), expected[0]);
        // The same array is passed again without clearing, so GetAreas has to replace its
        // contents. Areas are expected in the order of the list, not by position.
        vertical.GetAreas(begin, end, found);
        ASSERT_EQ(std::vector(found.begin(), found.end()), expected[1]);
    }
}

}
}
