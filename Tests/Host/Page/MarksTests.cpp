#include "Support/PageMaker.h"
#include <cmath>
#include <ExtractedObjects.h>
#include <functional>
#include <gtest/gtest.h>
#include <numbers>
#include <ProbabilityImage.h>
#include <Region.h>
#include <WordFragment.h>

using namespace Folian;
using Support::CPageMaker;

namespace {

constexpr int SealX = 700;
constexpr int SealY = 900;
constexpr int SealRadius = 170;

void drawStroke(CPageMaker& maker, double x, double y, double toX, double toY, int width) {
    const int count = static_cast<int>(std::max(std::abs(toX - x), std::abs(toY - y))) + 1;
    for (int i = 0; i <= count; i++) {
        const int left = static_cast<int>(x + (toX - x) * i / count);
        const int top = static_cast<int>(y + (toY - y) * i / count);
        maker.AddBlackRect({left, top, left + width, top + width});
    }
}

// From `begin` to `end`, parts of a full circle.
void drawRing(CPageMaker& maker, double begin = 0, double end = 1) {
    constexpr int StepsCount = 120;
    const auto getX = [](double turn) { return SealX + SealRadius * std::cos(2 * std::numbers::pi * turn); };
    const auto getY = [](double turn) { return SealY + SealRadius * std::sin(2 * std::numbers::pi * turn); };
    for (int i = 0; i < StepsCount; i++) {
        const double turn = begin + (end - begin) * i / StepsCount;
        const double next = begin + (end - begin) * (i + 1) / StepsCount;
        drawStroke(maker, getX(turn), getY(turn), getX(next), getY(next), 5);
    }
}

void drawLettersInRing(CPageMaker& maker, int count) {
    for (int i = 0; i < count; i++) {
        const double angle = 2 * std::numbers::pi * i / 16;
        const int x = SealX + static_cast<int>(0.78 * SealRadius * std::cos(angle));
        const int y = SealY + static_cast<int>(0.78 * SealRadius * std::sin(angle));
        maker.AddBlackRect({x - 10, y - 10, x + 10, y + 10});
    }
}

// Up and down, and back to the beginning.
void drawScribble(CPageMaker& maker, int left, int top, int strokesCount, int width = 4) {
    constexpr int Step = 25;
    constexpr int Height = 120;
    for (int i = 0; i < strokesCount; i++) {
        const int x = left + i * Step;
        drawStroke(maker, x, top + (i % 2) * Height, x + Step, top + (1 - i % 2) * Height, width);
    }
    drawStroke(maker, left, top + Height, left + strokesCount * Step, top + Height / 2, width);
}

struct CMarks {
    CSRect Seals;
    std::vector<CSRect> Signatures;
};

CMarks findMarks(const CPageMaker& maker) {
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const IExtractedObjects& objects = *page->GetExtractedObjects();
    CMarks marks{CSRect(objects.GetProbabilityImage(PIT_Seal)->Binarize(128, nullptr)->GetBoundingRect()), {}};
    for (const CWordFragment* word : objects.GetHandwritingWords()) {
        EXPECT_TRUE(word->IsSignature());
        marks.Signatures.push_back(word->GetRect());
    }
    return marks;
}

}

TEST(Marks, SealsAreRingsWithLettersAlongThem) {
    const struct {
        const char* Name;
        std::function<void(CPageMaker&)> Draw;
        bool IsFound;
    } cases[] = {
        {"seal",
            [](auto& maker) {
                drawRing(maker);
                drawLettersInRing(maker, 16);
            },
            true},
        {"seal under a signature",
            [](auto& maker) {
                drawRing(maker);
                drawLettersInRing(maker, 16);
                drawScribble(maker, SealX - 100, SealY - 200, 16);
            },
            true},
        {"ring without letters", [](auto& maker) { drawRing(maker); }, false},
        {"letters at one side",
            [](auto& maker) {
                drawRing(maker);
                drawLettersInRing(maker, 6);
            },
            false},
        {"open ring",
            [](auto& maker) {
                drawRing(maker, 0, 0.8);
                drawLettersInRing(maker, 16);
            },
            false},
    };
    for (const auto& test : cases) {
        CPageMaker maker;
        maker.AddColumn(150, 150, 1450, 6);
        test.Draw(maker);
        const CSRect seal = findMarks(maker).Seals;
        ASSERT_EQ(!seal.IsEmpty(), test.IsFound) << test.Name;
        if (test.IsFound) {
            EXPECT_NEAR(seal.Left, SealX - SealRadius, 16) << test.Name;
            EXPECT_NEAR(seal.Bottom, SealY + SealRadius, 16) << test.Name;
        }
    }
}

TEST(Marks, SignaturesAreScribblesOfAThinPenBelowText) {
    const struct {
        const char* Name;
        int LinesCount;
        int StrokesCount;
        int Width;
        bool IsFound;
    } cases[] = {
        {"signature", 6, 16, 4, true},
        {"logo above the text", 0, 16, 4, false},
        {"thick strokes", 6, 16, 14, false},
        {"letter", 6, 2, 4, false},
        {"long curve", 6, 44, 4, false},
    };
    for (const auto& test : cases) {
        CPageMaker maker;
        if (test.LinesCount > 0)
            maker.AddColumn(150, 150, 1450, test.LinesCount);
        drawScribble(maker, 300, 800, test.StrokesCount, test.Width);
        maker.AddColumn(150, 1000, 1450, 3);
        const std::vector<CSRect> signatures = findMarks(maker).Signatures;
        ASSERT_EQ(signatures.size(), test.IsFound ? 1 : 0) << test.Name;
        if (test.IsFound) {
            EXPECT_NEAR(signatures[0].Left, 300, 8) << test.Name;
        }
    }
}
