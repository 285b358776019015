/*
 * Covers named enumerations and settings, which are texts stored under a section and a key.
 * Setting objects with the same names share one stored text; typed ones convert it and fall back
 * to their default, and cached ones keep the first value they read. Because the store outlives the
 * objects, the fixture empties it around each test.
 */
#include "Support/Exceptions.h"
#include <gtest/gtest.h>
#include <Setup.h>

using Kst::CCacheSetup;
using Kst::CCacheSetupEnum;
using Kst::CEnum;
using Kst::CSetup;
using Kst::CSetupBase;
using Kst::CUnicodeString;

namespace {

enum TColour { C_Red, C_Green };

// Two names differ only in case. A search ignores case and finds the first, so any spelling of
// "red" gives C_Red, while 7 can still be turned into its name.
const CEnum<int> colourNames = {{C_Red, u"Red"}, {C_Green, u"Green"}, {7, u"red"}};

// This overload and ParseValue let CSetup<TColour> write and read names. They stay in the
// namespace of TColour, where argument-dependent lookup finds them from within a template.
CUnicodeString UnicodeStr(TColour colour) {
    return colourNames.GetName(colour);
}

// Leaves colour untouched when the text is no known name.
bool ParseValue(const CUnicodeString& text, TColour& colour) {
    int value = 0;
    if (!colourNames.FindValue(text, value))
        return false;
    colour = static_cast<TColour>(value);
    return true;
}

class Setups : public testing::Test {
protected:
    void SetUp() override { Kst::ClearSetups(); }
    void TearDown() override { Kst::ClearSetups(); }
};

}

TEST(Enum, FirstNameInAnyCase) {
    int value = -1;
    EXPECT_TRUE(colourNames.FindValue(u"RED", value));
    EXPECT_EQ(value, C_Red);
    EXPECT_FALSE(colourNames.FindValue(u"blue", value));
    // A failed search must not change the value passed in.
    EXPECT_EQ(value, C_Red);
    EXPECT_TRUE(colourNames.GetName(7) == u"red");
    EXPECT_TRUE(Support::Catch([] { colourNames.GetName(2); })->GetSource() == u"Enum");
}

TEST_F(Setups, SectionAndKeyNameTheTextExactly) {
    const CSetupBase setup(u"Reader", u"Depth");
    setup.SetString(u"5");
    EXPECT_TRUE(CSetupBase(u"Reader", u"Depth").GetString() == u"5");
    EXPECT_TRUE(CSetupBase(u"Reader", u"depth").GetString().IsEmpty());
    // The two names are not simply joined, or this pair would find the text of Reader and Depth.
    EXPECT_TRUE(CSetupBase(u"ReaderDepth", u"").GetString().IsEmpty());
    setup.SetString({});
    EXPECT_TRUE(setup.GetString().IsEmpty());
}

TEST_F(Setups, TextThatDoesNotConvertGivesTheDefault) {
    const CSetup<int> depth(u"Reader", u"Depth", 16);
    const CSetup<TColour> colour(u"Reader", u"Colour", C_Green);
    EXPECT_EQ(depth.GetValue(), 16);
    depth.SetValue(-3);
    EXPECT_EQ(depth.GetValue(), -3);
    depth.SetString(u"many");
    // Text that is no number gives the default 16, not the last good value -3.
    EXPECT_EQ(depth.GetValue(), 16);

    EXPECT_EQ(colour.GetValue(), C_Green);
    colour.SetValue(C_Red);
    EXPECT_TRUE(colour.GetString() == u"Red");
    EXPECT_EQ(colour.GetValue(), C_Red);

    const CSetup<CUnicodeString> name(u"Reader", u"Name", u"none");
    EXPECT_TRUE(name.GetValue() == u"none");
    name.SetValue(u" as it is ");
    EXPECT_TRUE(name.GetValue() == u" as it is ");
}

TEST_F(Setups, CachedSettingReadsOnce) {
    const CSetupBase text(u"Reader", u"IsFast");
    const CCacheSetup<bool> isFast(u"Reader", u"IsFast", false);
    text.SetString(u"true");
    EXPECT_TRUE(isFast.GetValue());
    text.SetString(u"false");
    // The first GetValue fixed the result, so a text written through another object goes unnoticed
    // until the caches are reset.
    EXPECT_TRUE(isFast.GetValue());
    Kst::ResetCachedSetups();
    EXPECT_FALSE(isFast.GetValue());

    // Setting through the cached object changes both the kept value and the stored text.
    isFast.SetValue(true);
    EXPECT_TRUE(isFast.GetValue());
    EXPECT_TRUE(text.GetString() == u"true");
    Kst::ClearSetups();
    // Clearing the store also drops the cached value; otherwise the true set above would remain.
    EXPECT_FALSE(isFast.GetValue());
}

TEST_F(Setups, CachedEnumerationUsesItsNames) {
    const CCacheSetupEnum colour(u"Reader", u"Colour", -1, colourNames);
    // The default needs no name of its own: -1 is not among colourNames.
    EXPECT_EQ(colour.GetValue(), -1);
    colour.SetValue(C_Green);
    EXPECT_TRUE(CSetupBase(u"Reader", u"Colour").GetString() == u"Green");

    CSetupBase(u"Reader", u"Colour").SetString(u"GREEN");
    // A fresh object has nothing cached and so has to convert the stored text, here in another
    // case.
    const CCacheSetupEnum second(u"Reader", u"Colour", -1, colourNames);
    EXPECT_EQ(second.GetValue(), C_Green);
    Kst::CArray<CCacheSetupEnum> settings; // settings may be kept in arrays
    settings.Add(second);
    EXPECT_EQ(settings[0].GetValue(), C_Green);
}

TEST_F(Setups, ReadUnderAHeapOutlivesIt) {
    Kst::CHeapManager heap;
    heap.Create(1 << 16);
    const CSetup<CUnicodeString> name(u"Reader", u"Name", u"none");
    {
        const Kst::CMemoryManagerSwitcher switcher(&heap);
        name.SetValue(u"kept");
        // The stored text must not come from the current heap, since it is read again after that
        // heap is destroyed.
        EXPECT_EQ(heap.GetBlockCount(), 0);
    }
    heap.Destroy(true);
    EXPECT_TRUE(name.GetValue() == u"kept");
}
