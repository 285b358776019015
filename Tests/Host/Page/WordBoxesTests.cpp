#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <ObjectFactory.h>

namespace Folian {

namespace {

Scrivo::CPageDescription fitWordBoxes(const Support::CPageMaker& maker, Scrivo::CPageDescription description) {
    Kst::CreateObject<IPageBuilder>(u"Folian.PageBuilder")->FitWordBoxes(maker.CreateImage().Ptr(), description);
    return description;
}

}

TEST(WordBoxes, AreAsHighAsTheirLetters) {
    // Narrow lines, so that the boxes reach over the dots and tails of their neighbours.
    Support::CPageMaker maker(1000, 400);
    maker.AddLine(100, 100, u"many joints, with jumping");
    maker.AddLine(100, 146, u"initial digits, and just");
    maker.AddLine(100, 192, u"quality, ink.");
    Scrivo::CPageDescription description = maker.Description;
    for (Scrivo::CDescribedWord& word : description.Words) {
        word.Rect.Top -= 16;
        word.Rect.Bottom += 16;
    }
    description = fitWordBoxes(maker, description);
    for (std::size_t i = 0; i < description.Words.size(); i++) {
        EXPECT_EQ(description.Words[i].Rect.Top, maker.Description.Words[i].Rect.Top) << i;
        EXPECT_EQ(description.Words[i].Rect.Bottom, maker.Description.Words[i].Rect.Bottom) << i;
        EXPECT_EQ(description.Words[i].GivenRect.Bottom, maker.Description.Words[i].Rect.Bottom + 16) << i;
    }
}

TEST(WordBoxes, HoldAllPartsOfMarks) {
    Support::CPageMaker maker(1000, 400);
    maker.AddLine(100, 100, u"some words beside marks");
    const struct {
        const char16_t* Text;
        std::vector<Kst::CRect> Parts;
        Kst::CRect Box;
        Kst::CRect Font = {}; // what the recognizer boxes beside the parts
    } cases[] = {
        {u"=", {{600, 88, 624, 90}, {600, 97, 624, 99}}, {600, 88, 624, 99}},
        {u":", {{650, 80, 655, 85}, {650, 95, 655, 100}}, {650, 80, 655, 100}},
        {u"\u2013", {{700, 90, 724, 91}}, {700, 88, 724, 93}}, // no thinner than a speck
        {u"\u4E8C", {{753, 70, 777, 73}, {750, 89, 780, 92}}, {750, 70, 780, 92}},
        {u"^", {{840, 100, 852, 107}}, {832, 100, 860, 107}, {832, 80, 860, 125}},
        {u"edge", {{997, 80, 1000, 100}}, {995, 80, 1000, 100}}, // most of it lies outside the image
    };
    for (const auto& test : cases) {
        Kst::CRect box = test.Font;
        for (const Kst::CRect& part : test.Parts)
            box.UnionRect(maker.AddBlackRect(part));
        maker.Description.Words.push_back({box, test.Text});
    }
    const Scrivo::CPageDescription description = fitWordBoxes(maker, maker.Description);
    for (std::size_t i = 0; i < std::size(cases); i++)
        EXPECT_EQ(description.Words[description.Words.size() - std::size(cases) + i].Rect, cases[i].Box) << i;
}

}
