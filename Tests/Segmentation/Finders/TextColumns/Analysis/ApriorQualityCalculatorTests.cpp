#include "AnalysisContext.h"
#include "Finders/TextColumns/Analysis/ApriorQualityCalculator.h"
#include <gtest/gtest.h>

using namespace Folian;
using namespace Folian::TextColumnAnalysis;

namespace {

CQuality rate(const Support::CPageMaker& maker, TApriorQualityKind kind, const Kst::CRect& strip) {
    const Support::CAnalysisContext context(maker);
    return CApriorQualityCalculator(context.Context).CalculateQuality(kind, *CreateRegion(strip));
}

}

TEST(ApriorQualityCalculator, EmptyStripIsNothing) {
    const int qualities[] = {1024, 512, 1024, 1024, 512, 1024, 1024};
    for (int kind = AQK_NoInnerWhiteGap; kind <= AQK_NoJustifiedParagraphs; kind++)
        EXPECT_EQ(rate(Support::CPageMaker(), TApriorQualityKind(kind), {0, 0, 800, 400}), qualities[kind]) << kind;
}

TEST(ApriorQualityCalculator, SeparatorsCountInTheMiddle) {
    struct CCase {
        int Left; // of a rule through a strip of 800 x 400 pixels
        int Height;
        int NoSeparator;
        int HasSeparator;
    };
    for (const CCase& i : {CCase{399, 400, 512, 1024}, {199, 400, 512, 1024}, {149, 400, 768, 896},
             {99, 400, 1024, 768}, {649, 400, 768, 896}, {399, 200, 512, 768}, {399, 100, 1024, 512}}) {
        Support::CPageMaker maker;
        maker.AddVertRule(i.Left, 0, i.Height, 2);
        const Kst::CRect strip(0, 0, 800, 400);
        EXPECT_EQ(rate(maker, AQK_NoInnerVerticalSeparator, strip), i.NoSeparator) << i.Left << " " << i.Height;
        EXPECT_EQ(rate(maker, AQK_InnerVerticalSeparator, strip), i.HasSeparator) << i.Left << " " << i.Height;
    }
}

TEST(ApriorQualityCalculator, WhiteGapsCountInTheMiddle) {
    // The kernels are 19 pixels high: full weight from 38 white pixels on.
    for (const auto& [top, height, quality] : {std::tuple(180, 38, 768), {180, 19, 896}, {30, 38, 896}}) {
        Support::CPageMaker maker;
        const int upper = maker.AddLine(10, top, u"nnnn mmmm").Bottom;
        const int lower = maker.AddLine(10, upper + height + 20, u"nnnn mmmm").Top;
        ASSERT_EQ(lower - upper, height);
        // The middle of the strip, or an eighth of its height from the edge.
        const int middle = (upper + lower) / 2;
        const Kst::CRect strip =
            top == 30 ? Kst::CRect(0, middle - 50, 800, middle + 350) : Kst::CRect(0, middle - 200, 800, middle + 200);
        EXPECT_NEAR(rate(maker, AQK_NoInnerWhiteGap, strip).GetValue(), quality, 3) << top << " " << height;
    }
}

TEST(ApriorQualityCalculator, TellsTextFromPictures) {
    Support::CPageMaker text;
    text.AddColumn(100, 100, 700, 8);
    const Kst::CRect strip(50, 50, 750, 550);
    EXPECT_EQ(rate(text, AQK_NoPictureWords, strip), 1024);
    EXPECT_EQ(rate(text, AQK_NotMostlyText, strip), 0);
    EXPECT_LT(rate(text, AQK_NoJustifiedParagraphs, strip), 512);

    Support::CPageMaker box;
    box.AddGrid({100, 700}, {100, 500});
    EXPECT_GT(rate(box, AQK_ChartMarks, strip), 1000);
    EXPECT_EQ(rate(box, AQK_NotMostlyText, strip), 1024);
}

TEST(ApriorQualityCalculator, ContentRegionKeepsTheShapeOfTheStrip) {
    Support::CPageMaker maker;
    const Kst::CRect first = maker.AddLine(100, 200, u"Some words");
    maker.AddLine(100, 400, u"outside");
    const Support::CAnalysisContext context(maker);
    const Kst::CPtr<Image::IRegion> strip = CreateRegion(Kst::CRect(0, 0, 800, 300));
    strip->SubtractRect({0, 0, 800, first.Top + 5}); // cuts the words
    CApriorQualityCalculator calculator(context.Context);
    EXPECT_TRUE(calculator.GetContentRegion(*strip).IsEmpty());
    strip->SetRect({0, 0, 800, 300});
    EXPECT_EQ(calculator.GetContentRegion(*strip).GetBoundingRect(), first);
}
