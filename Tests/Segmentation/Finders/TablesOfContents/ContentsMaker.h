#pragma once

#include "Support/PageMaker.h"
#include <string>

namespace Support {

// Draws entries of a table of contents, one below the other. Answers the base line of the next one.
inline int AddContents(CPageMaker& maker, int left, int right, int baseLine, int count, bool hasLeaders) {
    constexpr const char16_t* Titles[] = {
        u"Harbour and town", u"The quiet valley", u"Bridges", u"How engines work", u"Maps of the coast"};
    for (int i = 0; i < count; i++, baseLine += maker.GetLineStep()) {
        const Kst::CRect title = maker.AddLine(left, baseLine, Titles[i % 5]);
        const char16_t number[] = {static_cast<char16_t>(u'1' + i / 9), static_cast<char16_t>(u'1' + i % 9), 0};
        const int numberLeft = right - 2 * maker.TextSize;
        maker.AddLine(numberLeft, baseLine, number);
        if (hasLeaders) {
            const int dotStep = maker.AddLine(0, -100, u"..").Width() - maker.AddLine(0, -100, u".").Width();
            maker.Description.Words.resize(maker.Description.Words.size() - 2);
            const int dotsLeft = title.Right + maker.TextSize;
            const std::u16string dots((numberLeft - maker.TextSize - dotsLeft) / dotStep, u'.');
            maker.AddLine(dotsLeft, baseLine, dots.c_str());
        }
    }
    return baseLine;
}

}
