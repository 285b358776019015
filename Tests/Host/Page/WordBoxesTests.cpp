#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <ObjectFactory.h>

namespace Folian {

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
    Kst::CreateObject<IPageBuilder>(u"Folian.PageBuilder")->FitWordBoxes(maker.CreateImage().Ptr(), description);
    for (std::size_t i = 0; i < description.Words.size(); i++) {
        EXPECT_EQ(description.Words[i].Rect.Top, maker.Description.Words[i].Rect.Top) << i;
        EXPECT_EQ(description.Words[i].Rect.Bottom, maker.Description.Words[i].Rect.Bottom) << i;
    }
}

}
