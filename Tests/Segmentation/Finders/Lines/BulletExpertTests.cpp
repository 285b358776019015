/*
 * Checks how CBulletExpert tells list bullets from other marks, with a text height of 20. It rates
 * a column of dots by the dots' sizes, by the words beside them and by the distance to a neighbour
 * on the left; it judges a single word by its size and two qualities; and it searches a region of
 * a page for bullets. The first tests pass hand-made words and separators to the expert, while the
 * last lets it find words or separators on a built page.
 */
#include "Finders/Lines/BulletExpert.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <RasterInfo.h>
#include <Separators.h>
#include <vector>
#include <WordFragment.h>

using namespace Folian;

namespace {

constexpr int TextHeight = 20;

Kst::CPtr<CWordFragments> makeWords(const std::vector<CSRect>& rects) {
    const Kst::CPtr<CWordFragments> words = new CWordFragments;
    for (const CSRect& rect : rects)
        words->AddObject(new CWordFragment(rect));
    return words;
}

// The dots may stick out at the sides of the separator.
Kst::CPtr<CDottedSeparator> makeDots(const std::vector<CSRect>& rects, bool isVertical = true, int distance = 0) {
    // The separator covers the union of its dots, narrowed by `distance` on the left and right: a
    // dot from 100 to 110 with distance 1 gives a separator from 101 to 109.
    CSRect rect;
    const Kst::CPtr<CRasterComponents> dots = new CRasterComponents;
    for (const CSRect& dot : rects) {
        dots->AddObject(new CRasterComponent(dot));
        rect.UnionRect(dot);
    }
    rect.InflateRect(-distance, 0);
    const Kst::CPtr<CDottedSeparator> separator = new CDottedSeparator(rect, isVertical);
    separator->SetDots(dots.Ptr());
    return separator;
}

CSRect makeDot(int left, int top, int width = 10) {
    return {left, top, left + width, top + 10};
}

}

TEST(BulletExpert, RatesColumnsOfDots) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker(600, 300).Build();
    const CBulletExpert expert(page->GetExtractedObjects(), TextHeight);
    // Three words start where the line does, at 140. The fourth, at 250, is only there for the dot
    // at 95 in "the text begins too late".
    const Kst::CPtr<CWordFragments> words =
        makeWords({{140, 0, 200, 20}, {140, 30, 200, 50}, {140, 60, 200, 80}, {250, 90, 300, 110}});
    const CSRect line(140, 0, 400, 80);

    struct CCase {
        const char* Name;
        std::vector<CSRect> Dots;
        CSRect Neighbour;
        CQuality Quality;
    };
    // Qualities go up to 1024. In the last two cases the dots end 30 before the line. A neighbour
    // that ends at 80 is only 20 away from them, so the quality falls to 614, or 0.6 of the best;
    // one that ends at 40 is 60 away and leaves 921, or 0.9.
    const CCase cases[] = {
        {"a dot for each line", {makeDot(100, 5), makeDot(100, 35), makeDot(100, 65)}, {}, 1024},
        {"one is wider", {makeDot(100, 5), makeDot(100, 35, 14), makeDot(100, 65)}, {}, 341}, // (5 - 4) / (5 - 2)
        {"one is twice as wide", {makeDot(100, 5), makeDot(100, 35, 20), makeDot(100, 65)}, {}, 0},
        {"two beside one line", {makeDot(100, 0), makeDot(100, 10), makeDot(100, 35)}, {}, 0},
        {"one between the lines", {makeDot(100, 5), makeDot(100, 20), makeDot(100, 35)}, {}, 0},
        {"the text begins too late", {makeDot(100, 5), makeDot(100, 95)}, {}, 0},
        {"over the line", {makeDot(135, 5), makeDot(135, 35)}, {}, 0},
        {"near to the neighbour", {makeDot(100, 5), makeDot(100, 35)}, {0, 0, 80, 80}, 614},
        {"nearer to the line, without white space", {makeDot(100, 5), makeDot(100, 35)}, {0, 0, 40, 80}, 921},
    };
    for (const CCase& data : cases)
        EXPECT_EQ(expert.CalculateBulletQuality(*makeDots(data.Dots), data.Neighbour, *words, line), data.Quality)
            << data.Name;
    // The dots that rate 1024 in the first case rate 0 as soon as their separator is horizontal.
    EXPECT_EQ(expert.CalculateBulletQuality(*makeDots(cases[0].Dots, false), {}, *words, line), CQuality(0));
}

TEST(BulletExpert, RatesDotsThatStickOutOfTheirSeparator) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker(600, 300).Build();
    const CBulletExpert expert(page->GetExtractedObjects(), TextHeight);
    const Kst::CPtr<CWordFragments> words = makeWords({{109, 0, 200, 20}, {109, 30, 200, 50}});
    // The neighbour ends at 101 and the words begin at 109, so both just touch the separator while
    // the dots reach 1 into each. That must not count as an overlap, which would give 0 as in
    // "over the line".
    const Kst::CPtr<CDottedSeparator> dots = makeDots({makeDot(100, 5), makeDot(100, 35)}, true, 1);
    EXPECT_EQ(expert.CalculateBulletQuality(*dots, {0, 0, 101, 80}, *words, {109, 0, 400, 80}), CQuality(614));
}

TEST(BulletExpert, KnowsBulletsByTheirSizeAndQualities) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker(600, 300).Build();
    const CBulletExpert expert(page->GetExtractedObjects(), TextHeight);
    struct CCase {
        CSRect Rect;
        int Quality;
        int SecondQuality;
        bool IsBullet;
    };
    // The first row lies on all four limits at once: width 20, height 7, quality 341 and second
    // quality 716. Each other row moves one value a single step beyond its limit, which is enough
    // to refuse the word.
    const CCase cases[] = {
        {{0, 0, 20, 7}, 341, 716, true},
        {{0, 0, 21, 7}, 341, 716, false},
        {{0, 0, 20, 6}, 341, 716, false},
        {{0, 0, 20, 7}, 342, 716, false},
        {{0, 0, 20, 7}, 341, 715, false},
    };
    for (const CCase& data : cases) {
        CWordFragment word(data.Rect);
        word.SetQuality(data.Quality);
        word.SetSecondQuality(data.SecondQuality);
        EXPECT_EQ(expert.IsBulletLikeWord(word), data.IsBullet);
    }
}

TEST(BulletExpert, FindsTheBulletsOfAList) {
    // On the page the bullets are badly read words or the dots of a separator.
    for (const bool areWords : {true, false}) {
        Support::CPageMaker maker(800, 500);
        std::vector<Kst::CRect> bullets;
        for (int i = 0; i < 5; i++) {
            const int baseLine = 100 + i * maker.GetLineStep();
            maker.AddLine(150, baseLine, u"entry of a list");
            bullets.push_back(maker.AddBlackRect({110, baseLine - 15, 122, baseLine - 3}));
            if (areWords)
                maker.Description.Words.push_back({bullets.back(), u"*", 10});
        }
        // One separator spans the whole column, from the top of the first bullet to the bottom of
        // the last, so the expert has to find the single bullets inside it.
        if (!areWords)
            maker.Description.Separators.push_back({{110, bullets[0].Top, 122, bullets[4].Bottom}, true, true});
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        const CBulletExpert expert(page->GetExtractedObjects(), TextHeight);

        Kst::CArray<CSRect> marks;
        // An entry left over from before must not survive: the size of 5 below holds only if the
        // search empties the array first.
        marks.Add({});
        expert.FindBulletMarks({105, 50, 700, 400}, marks);
        ASSERT_EQ(marks.Size(), 5);
        for (int i = 0; i < 5; i++)
            EXPECT_EQ(Kst::CRect(marks[i]), bullets[i]);
        // The number is the least count of bullets wanted: the five on the page satisfy 5 but not
        // 6.
        EXPECT_TRUE(expert.HasBulletColumn({105, 50, 700, 400}, 5));
        EXPECT_FALSE(expert.HasBulletColumn({105, 50, 700, 400}, 6));
        // This region starts at 145, to the right of the bullets, which end at 122. The five marks
        // of the previous call have to go even though nothing new is found.
        expert.FindBulletMarks({145, 50, 700, 400}, marks);
        EXPECT_TRUE(marks.IsEmpty());
    }
}
