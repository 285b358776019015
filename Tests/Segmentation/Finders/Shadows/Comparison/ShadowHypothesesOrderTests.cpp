#include "Finders/Shadows/Comparison/ShadowHypothesesOrder.h"
#include <gtest/gtest.h>

#include <set>
#include <vector>

using namespace Folian;

namespace {

struct CCase {
    std::vector<int> Qualities; // equal tens are no real choice beside each other
    int MaxCount;
    std::vector<int> Order; // the wanted ones
    int Questions;
};

}

TEST(ShadowHypothesesOrder, PutsTheBestFirstWithFewQuestions) {
    const CCase cases[] = {
        {{50, 30, 40, 10}, -1, {50, 40, 30, 10}, 4},
        {{10, 20, 30, 40}, -1, {40, 30, 20, 10}, 6},
        {{20, 50, 30, 60, 40}, 1, {60}, 4}, // each newcomer meets the leader alone
        {{20, 50, 30, 60, 40}, 2, {60, 50}, 6},
        {{41, 42, 30, 10}, -1, {42, 30, 10, 41}, 3}, // the worse twin is not asked about again
        {{41, 42}, 2, {42, 41}, 1}, // but it is there when nothing else is
        {{}, 3, {}, 0},
    };
    for (const CCase& test : cases) {
        const std::vector<int>& qualities = test.Qualities;
        int questions = 0;
        const Kst::CArray<int> order = OrderShadowHypotheses(
            static_cast<int>(qualities.size()), test.MaxCount,
            [&](int i, int j) {
                questions++;
                return qualities[i] > qualities[j];
            },
            [&](int i, int j) { return qualities[i] / 10 == qualities[j] / 10; });
        EXPECT_EQ(std::set<int>(order.begin(), order.end()).size(), qualities.size());
        std::vector<int> best;
        for (std::size_t i = 0; i < test.Order.size(); i++)
            best.push_back(qualities[order[static_cast<int>(i)]]);
        EXPECT_EQ(best, test.Order);
        EXPECT_EQ(questions, test.Questions);
    }
}
