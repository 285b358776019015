/*
 * Checks the arrays of Kst: order, copies and moves, growth, reference counts and refused
 * arguments, and for CPointerArray the ownership of its elements. The typed tests run the same
 * steps on three array types, with letters as elements, so that a whole array can be compared as
 * one string. CWitness records destructions in a static log, which a test has to clear before it
 * starts, and CCounted shows through its reference count whether elements are copied and released
 * in step.
 */
#include "Support/Exceptions.h"
#include <Array.h>
#include <gtest/gtest.h>
#include <Object.h>
#include <string>

using Kst::CArray;
using Kst::CFastArray;
using Kst::CPointerArray;

namespace {

// Writes its letter down when it is destroyed.
struct CWitness {
    static inline std::string Log;
    char Letter;

    explicit CWitness(char letter) : Letter(letter) {}
    ~CWitness() { Log += Letter; }
};

class CCounted : public Kst::CFastObject {};

using CCountedPtr = Kst::CPtr<CCounted>;

// Empty elements add nothing to the text, so where they may occur the size has to be checked as
// well.
template <class TArray> std::string letters(const TArray& array) {
    std::string text;
    for (const auto& element : array)
        text += element;
    return text;
}

// Each element ends up as a string of one letter.
template <class TArray> TArray makeLetters(const char* text) {
    TArray array;
    for (; *text != 0; text++)
        array.Add(std::string(40, '.').replace(0, 40, 1, *text)); // not trivially copyable
    return array;
}

}

// Arrays with and without room inside behave alike, before and after they outgrow it.
template <class TArray> class ArrayKinds : public testing::Test {};
using TArrayKinds = testing::Types<CArray<std::string>, CFastArray<std::string, 4>, CFastArray<std::string, 64>>;
// The arrays reach at most 11 elements, which is too many for the room of 4 and fits the room of
// 64.
TYPED_TEST_SUITE(ArrayKinds, TArrayKinds);

TYPED_TEST(ArrayKinds, KeepsOrderThroughChanges) {
    TypeParam array = makeLetters<TypeParam>("abcdefgh");
    // Inserting at the size itself is allowed and appends.
    array.InsertAt("X", 0);
    array.InsertAt("Y", 4);
    array.InsertAt("Z", array.Size());
    EXPECT_EQ(letters(array), "XabcYdefghZ");
    // Takes out Y, then X, a and b, then Z. Deleting no elements at the very end is allowed and
    // changes nothing.
    array.DeleteAt(4);
    array.DeleteAt(0, 3);
    array.DeleteAt(array.Size(), 0);
    array.DeleteLast();
    EXPECT_EQ(letters(array), "cdefgh");
    EXPECT_EQ(array.Find("e"), 2);
    EXPECT_EQ(array.Find("a"), -1);
    // The argument lies in the array itself. It has to be copied before the elements are moved to
    // a larger buffer or shifted by one, or a wrong letter would be added.
    array.Add(array[0]);
    array.InsertAt(array[1], 0);
    EXPECT_EQ(letters(array), "dcdefghc");
    // Cuts down to two elements and adds two empty ones; the old letters must not come back.
    array.SetSize(2);
    array.SetSize(4);
    EXPECT_EQ(letters(array), "dc");
    EXPECT_EQ(array.Size(), 4);
}

TYPED_TEST(ArrayKinds, CopiesAndMoves) {
    // Nothing, what fits into the room of 4, and what does not.
    for (const char* const text : {"", "ab", "abcdefgh"}) {
        TypeParam array = makeLetters<TypeParam>(text);
        TypeParam copy = array;
        EXPECT_EQ(letters(copy), text);
        // Assigning an array to itself must keep its elements.
        const TypeParam& self = copy;
        copy = self;
        EXPECT_EQ(letters(copy), text);
        TypeParam moved = std::move(copy);
        EXPECT_EQ(letters(moved), text);
        // A moved array is left empty and can be used again, as Add shows below.
        EXPECT_TRUE(copy.IsEmpty());
        copy = makeLetters<TypeParam>("xyzxyz");
        copy = std::move(moved);
        EXPECT_EQ(letters(copy), text);
        EXPECT_TRUE(moved.IsEmpty());
        moved.Add("q");
        moved.Append(copy);
        EXPECT_EQ(letters(moved), std::string("q") + text);

        // As plain arrays.
        CArray<std::string> plain = std::move(static_cast<CArray<std::string>&>(array));
        // The array was moved through a reference to its plain type. Elements that lie inside the
        // array object cannot be taken over with a pointer, so they have to be moved one by one.
        EXPECT_EQ(letters(plain), text);
        EXPECT_TRUE(array.IsEmpty());
        array.Add("r");
        EXPECT_EQ(letters(array), "r");
        array = TypeParam(std::move(plain));
        EXPECT_EQ(letters(array), text);
        // Drops the elements too: afterwards the array holds just the new one.
        array.FreeBuffer();
        array.Add("s");
        EXPECT_EQ(letters(array), "s");
    }
}

TEST(Array, NewNumbersAreZero) {
    CArray<int> array{1, 2, 3};
    // The old numbers may still be in the memory that SetSize uses, so new elements have to be set
    // to zero.
    array.DeleteAll();
    array.SetSize(20);
    for (const int number : array)
        EXPECT_EQ(number, 0);
}

TEST(Array, GrowsByHalfAndReservesExactly) {
    CArray<int> array;
    // Adds up to the given size and counts how often the buffer changes its address; the first
    // allocation counts too. The array is kept from call to call, so the order of the checks
    // matters.
    const auto countMoves = [&array](int size) {
        int moves = 0;
        for (const int* buffer = array.GetPtr(); array.Size() < size; buffer = array.GetPtr()) {
            array.Add(0);
            moves += array.GetPtr() != buffer;
        }
        return moves;
    };
    // One move for each check fits buffers of 8, 16, 24 and 36: half as much again, but at least 8
    // more.
    EXPECT_EQ(countMoves(8), 1);
    EXPECT_EQ(countMoves(16), 1);
    EXPECT_EQ(countMoves(24), 1);
    EXPECT_EQ(countMoves(36), 1);
    // Room for 100 is made at once, so adding the rest moves nothing.
    array.SetBufferSize(100);
    EXPECT_EQ(countMoves(100), 0);
}

TEST(Array, SharesCountedElements) {
    const CCountedPtr object = new CCounted;
    CFastArray<CCountedPtr, 2> array;
    // Inserts in the middle while the array outgrows its room of 2. The nine elements and the
    // pointer above make ten references, so neither moving nor growing may add or lose one.
    for (int i = 0; i < 9; i++)
        array.InsertAt(object, i / 2);
    EXPECT_EQ(object->GetRefCount(), 10);
    array.DeleteAt(2, 3);
    EXPECT_EQ(object->GetRefCount(), 7);
    // Assigning an empty array releases the six that are left.
    array = CFastArray<CCountedPtr, 2>();
    EXPECT_EQ(object->GetRefCount(), 1);
}

TEST(Array, BadPlacesAreInternalErrors) {
    CArray<int> array{1, 2, 3};
    // Place 3 would be allowed, as it appends; 4 lies beyond the end.
    EXPECT_TRUE(Support::IsInternalError([&] { array.InsertAt(0, 4); }));
    EXPECT_TRUE(Support::IsInternalError([&] { array.InsertAt(0, -1); }));
    EXPECT_TRUE(Support::IsInternalError([&] { array.DeleteAt(3); }));
    EXPECT_TRUE(Support::IsInternalError([&] { array.DeleteAt(2, 2); }));
    EXPECT_TRUE(Support::IsInternalError([&] { array.DeleteAt(1, -1); }));
    EXPECT_TRUE(Support::IsInternalError([&] { array.SetSize(-1); }));
    EXPECT_TRUE(Support::IsInternalError([&] { array.SetBufferSize(-1); }));
    // An array cannot be appended to itself.
    EXPECT_TRUE(Support::IsInternalError([&] { array.Append(array); }));
    EXPECT_TRUE(Support::IsInternalError([] { CArray<int>().DeleteLast(); }));
    // The refused calls have left the array as it was in size.
    EXPECT_EQ(array.Size(), 3);
}

TEST(PointerArray, DeletesWhatItOwns) {
    CWitness::Log.clear();
    {
        CPointerArray<CWitness> array;
        for (char letter = 'a'; letter <= 'h'; letter++)
            array.Add(new CWitness(letter));
        // Hands the element over to the caller and closes the gap, without destroying it; Add
        // takes it back.
        CWitness* const detached = array.DetachAt(0); // bcdefgh
        array.Add(detached); // bcdefgha
        // DetachSlot leaves null in the place, so the later elements keep their numbers. The
        // destruction logged is that of the delete here.
        delete array.DetachSlot(1);
        EXPECT_EQ(array[1], nullptr);
        EXPECT_EQ(CWitness::Log, "c");
        // Putting in the pointer that is already there must not destroy it; another one destroys
        // the old element.
        array.ReplaceAt(2, array[2]);
        array.ReplaceAt(2, new CWitness('D'));
        EXPECT_EQ(CWitness::Log, "cd");
        // Takes out e and f, the last one first, as the log shows.
        array.DeleteAt(3, 2);
        EXPECT_EQ(CWitness::Log, "cdfe");
        array.SetSize(5); // b, null, D, g, h
        EXPECT_EQ(CWitness::Log, "cdfea");
        // New places hold null.
        array.SetSize(6);
        EXPECT_EQ(array.Last(), nullptr);

        CPointerArray<CWitness> other;
        other.Add(new CWitness('x'));
        // The pointers move over, nulls included: x and six more make seven. Nothing is destroyed,
        // here or in the move that follows.
        other.AppendAllFrom(array);
        EXPECT_TRUE(array.IsEmpty());
        EXPECT_EQ(other.Size(), 7);
        array = std::move(other);
        EXPECT_TRUE(other.IsEmpty());
        EXPECT_EQ(CWitness::Log, "cdfea");
    }
    // The array destroys the rest from its end to its start and passes over the nulls: h, g, D, b,
    // x.
    EXPECT_EQ(CWitness::Log, "cdfeahgDbx");
}
