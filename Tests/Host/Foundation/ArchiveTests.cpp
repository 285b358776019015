/*
 * Checks the byte format of CArchive and how it meets bad data. One Serialize call works both
 * ways: an archive made with just a name stores, and one made over bytes loads, so the tests store
 * values, look at the bytes and load them again. CChain, a linked list registered under a class
 * name, stands for nested objects. getLoadError loads given bytes and returns the text of the
 * exception, which the tests compare with the expected one.
 */
#include "Support/Exceptions.h"
#include <Archive.h>
#include <gtest/gtest.h>
#include <ObjectFactory.h>
#include <vector>

using namespace Kst;

namespace {

using TBytes = std::vector<unsigned char>;

TBytes getBytes(const CArchive& archive) {
    return {archive.GetData().begin(), archive.GetData().end()};
}

// Each link stores its number and then the next link within its own Serialize, so a chain of n
// links nests n deep, plus the null at its end.
class CChain : public IObject {
public:
    int Number = 0;
    CPtr<IObject> Next;

    void Serialize(CArchive& archive) override {
        archive.SerializeSmallValue(Number);
        archive.SerializeObject(Next);
    }
};

// Loading finds the class by this name. It has ten characters, which the size test counts on, and
// the nesting test writes it by hand.
const CClassRegistrar<CChain> chainRegistrar(u"Test.Chain");

// Builds from the end: the last link has number 0 and the first length - 1. A length of 0 gives
// null.
CPtr<IObject> createChain(int length) {
    CPtr<IObject> first;
    for (int i = 0; i < length; i++) {
        CChain* const link = new CChain;
        link->Number = i;
        link->Next = first;
        first = link;
    }
    return first;
}

// What loading the bytes reports, empty when nothing.
template <class TAction> CUnicodeString getLoadError(const TBytes& bytes, TAction load) {
    // The archive takes its name from here, and that name turns up in the error text.
    CArchive archive(u"file", bytes.data(), static_cast<int>(bytes.size()));
    const auto exception = Support::Catch<CCheckException>([&] { load(archive); });
    return exception != nullptr ? exception->GetText() : CUnicodeString();
}

}

TEST(Archive, SmallValuesAndVersions) {
    // Values from 0 to 254 take one byte. Others take the byte 255 and then four bytes, lowest
    // first; 255 itself needs the long form because its single byte is the mark.
    const struct {
        int Value;
        TBytes Bytes;
    } cases[] = {
        {0, {0}},
        {254, {254}},
        {255, {255, 255, 0, 0, 0}},
        {-1, {255, 255, 255, 255, 255}},
        {0x12345678, {255, 0x78, 0x56, 0x34, 0x12}},
    };
    for (const auto& [value, bytes] : cases) {
        CArchive storing(u"file");
        // Storing returns the version it was given; loading returns the stored one, whatever the
        // argument.
        EXPECT_EQ(storing.SerializeVersion(value), value);
        EXPECT_EQ(getBytes(storing), bytes);
        CArchive loading(u"file", bytes.data(), static_cast<int>(bytes.size()));
        EXPECT_EQ(loading.SerializeVersion(77), value);
    }
}

TEST(Archive, ValuesComeBackAsTheyWere) {
    CArchive storing(u"file");
    int number = -2;
    double fraction = -0.1;
    CUnicodeString text = u"a\u0436";
    CUnicodeString empty;
    storing.SerializeInt(number);
    storing.SerializeDouble(fraction);
    storing.SerializeString(text);
    storing.SerializeString(empty);
    const TBytes bytes = getBytes(storing);
    // The int takes four bytes and the double eight, both lowest byte first. A string is its
    // length as a small value and two bytes a character, so the empty one is a single 0.
    EXPECT_EQ(
        bytes, TBytes({0xFE, 0xFF, 0xFF, 0xFF, 0x9A, 0x99, 0x99, 0x99, 0x99, 0x99, 0xB9, 0xBF, 2, 'a', 0, 0x36, 4, 0}));

    CArchive loading(u"file", bytes.data(), static_cast<int>(bytes.size()));
    // Other values first, so that a load which does nothing is noticed; the old text must be
    // replaced by the empty one.
    number = 0;
    fraction = 0;
    text = {};
    empty = u"old";
    loading.SerializeInt(number);
    loading.SerializeDouble(fraction);
    loading.SerializeString(text);
    loading.SerializeString(empty);
    EXPECT_EQ(number, -2);
    EXPECT_EQ(fraction, -0.1);
    EXPECT_EQ(text, u"a\u0436");
    EXPECT_EQ(empty, u"");
}

TEST(Archive, ObjectsAreStoredWithTheirClass) {
    CPtr<IObject> chain = createChain(2);
    CArchive storing(u"file");
    storing.SerializeObject(chain);
    const TBytes bytes = getBytes(storing);
    // A link takes one byte for the length of the class name, 20 for its ten characters and one
    // for the number. The null at the end adds a single byte: 2 * 22 + 1 = 45.
    EXPECT_EQ(bytes.size(), 2 * (1 + 2 * 10 + 1) + 1u);
    EXPECT_EQ(getLoadError(bytes, [&](CArchive& archive) { archive.SerializeObject(chain); }), u"");
    const CChain& first = ClassCast<CChain>(chain);
    const CChain& second = ClassCast<CChain>(first.Next);
    EXPECT_EQ(first.Number, 1);
    EXPECT_EQ(second.Number, 0);
    EXPECT_TRUE(second.Next == nullptr);
}

TEST(Archive, BadDataIsReportedWithTheArchivesName) {
    const auto loadInt = [](CArchive& archive) { archive.ReadInt(); };
    const auto loadSmall = [](CArchive& archive) { archive.ReadSmallValue(); };
    const auto loadString = [](CArchive& archive) {
        CUnicodeString text;
        archive.SerializeString(text);
    };
    const auto loadObject = [](CArchive& archive) {
        CPtr<IObject> object;
        archive.SerializeObject(object);
    };
    const CUnicodeString error = u"ERR_BAD_ARCHIVE: file";
    // In turn: three bytes of four, no byte at all, a long form cut short, a string that lacks
    // half a character, and a length of -1. The next length is 40000000 hex, and doubled to bytes
    // it no longer fits an int. The last names a class that is not registered.
    EXPECT_EQ(getLoadError({1, 0, 0}, loadInt), error);
    EXPECT_EQ(getLoadError({}, loadSmall), error);
    EXPECT_EQ(getLoadError({255, 1}, loadSmall), error);
    EXPECT_EQ(getLoadError({2, 'a', 0, 'b'}, loadString), error);
    EXPECT_EQ(getLoadError({255, 255, 255, 255, 255}, loadString), error);
    EXPECT_EQ(getLoadError({255, 0, 0, 0, 0x40, 'a', 0}, loadString), error);
    EXPECT_EQ(getLoadError({1, 'X', 0}, loadObject), error);
}

TEST(Archive, NestingIsLimited) {
    // The empty end of the chain counts too.
    for (const int length : {99, 100}) {
        CPtr<IObject> chain = createChain(length);
        CArchive archive(u"deep");
        const auto exception = Support::Catch<CCheckException>([&] { archive.SerializeObject(chain); });
        EXPECT_EQ(exception != nullptr, length == 100);
    }
    // Storing refuses a chain this deep, so its bytes are joined from single links, each written
    // by its own archive: the class name, then the number 0. The next link follows where its Next
    // is read.
    TBytes bytes;
    for (int i = 0; i < 200; i++) {
        CArchive archive(u"link");
        CUnicodeString name = u"Test.Chain";
        archive.SerializeString(name);
        archive.WriteSmallValue(0);
        bytes.insert(bytes.end(), archive.GetData().begin(), archive.GetData().end());
    }
    CPtr<IObject> chain;
    EXPECT_EQ(
        getLoadError(bytes, [&](CArchive& archive) { archive.SerializeObject(chain); }), u"ERR_BAD_ARCHIVE: file");
}

TEST(Archive, WrongDirectionIsAnInternalError) {
    const unsigned char byte = 1;
    CArchive loading(u"file", &byte, 1);
    CArchive storing(u"file");
    // Using an archive the wrong way round is a mistake in the program, so it gives an internal
    // error and not the one for bad files.
    EXPECT_TRUE(Support::IsInternalError([&] { loading.WriteSmallValue(1); }));
    EXPECT_TRUE(Support::IsInternalError([&] { storing.ReadSmallValue(); }));
}
