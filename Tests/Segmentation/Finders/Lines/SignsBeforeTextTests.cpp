#include "Finders/Lines/SignsBeforeText.h"

#include <gtest/gtest.h>

namespace Folian {

namespace {

Kst::CPtr<CWordFragment> makeWord(const CSRect& rect, bool isInverted, CQuality secondQuality = 0) {
    const Kst::CPtr<CWordFragment> word = new CWordFragment(rect);
    word->SetInverted(isInverted);
    word->SetSecondQuality(secondQuality);
    return word;
}

Kst::CPtr<CLineFragments> joinWords(
    const std::vector<Kst::CPtr<CWordFragment>>& words, const CInvertedZones& zones = CInvertedZones()) {
    CLineFragments lines;
    for (const Kst::CPtr<CWordFragment>& word : words)
        lines.AddObject(new CLineFragment(word.Ptr()));
    return JoinSignsWithText(lines, zones);
}

}

TEST(SignsBeforeText, StandDirectlyBeforeIt) {
    const struct {
        CSRect Sign;
        bool IsSignInverted;
        bool IsTextInverted;
        bool IsJoined;
    } cases[] = {
        {{100, 100, 130, 140}, true, false, true}, {{100, 100, 130, 140}, false, false, false}, // a letter like others
        {{100, 100, 130, 140}, true, true, false}, // text on the same ground
        {{70, 100, 130, 140}, true, false, true}, {{69, 100, 130, 140}, true, false, false}, // a word
        {{99, 100, 129, 140}, true, false, false}, // far away
        {{100, 60, 130, 100}, true, false, false}, // above the text
    };
    CInvertedZones zones;
    zones.AddObject(new CInvertedZone(CSRect(50, 50, 450, 150)));
    for (const auto& item : cases) {
        const Kst::CPtr<CLineFragments> lines = joinWords(
            {makeWord({200, 100, 400, 135}, item.IsTextInverted), makeWord(item.Sign, item.IsSignInverted)}, zones);
        ASSERT_EQ(lines->Size(), item.IsJoined ? 1 : 2) << item.Sign.Left;
        EXPECT_EQ((*lines)[0]->GetLeft(), item.IsJoined ? item.Sign.Left : 200);
    }
}

TEST(SignsBeforeText, TakeTheMarkBeforeThem) {
    const Kst::CPtr<CWordFragment> mark = makeWord({40, 110, 60, 130}, false, 512);
    const Kst::CPtr<CWordFragment> text = makeWord({150, 100, 400, 135}, false);
    const Kst::CPtr<CLineFragments> lines = joinWords({mark, text, makeWord({90, 100, 120, 140}, true)});
    ASSERT_EQ(lines->Size(), 1);
    const Kst::CArray<Kst::CPtr<CWordFragment>>& words = (*lines)[0]->GetWordFragments();
    ASSERT_EQ(words.Size(), 3);
    EXPECT_EQ(words.First(), mark);
    EXPECT_EQ(words.Last(), text);
    EXPECT_EQ(joinWords({mark, makeWord({90, 100, 400, 135}, false)})->Size(), 2);
    EXPECT_EQ(
        joinWords({makeWord({40, 110, 60, 130}, false, 511), text, makeWord({90, 100, 120, 140}, true)})->Size(), 2);
}

// Signs side by side are one text, but not the titles of columns on one dark ground.
TEST(SignsBeforeText, StandSideBySide) {
    const std::vector<Kst::CPtr<CWordFragment>> words = {
        makeWord({100, 100, 170, 120}, true), makeWord({210, 100, 280, 120}, true)};
    CInvertedZones zones;
    zones.AddObject(new CInvertedZone(CSRect(90, 90, 180, 130)));
    zones.AddObject(new CInvertedZone(CSRect(200, 90, 290, 130)));
    const Kst::CPtr<CLineFragments> lines = joinWords(words, zones);
    ASSERT_EQ(lines->Size(), 1);
    EXPECT_TRUE((*lines)[0]->IsInverted());
    zones.AddObject(new CInvertedZone(CSRect(90, 90, 290, 130)));
    EXPECT_EQ(joinWords(words, zones)->Size(), 2);
}

}
