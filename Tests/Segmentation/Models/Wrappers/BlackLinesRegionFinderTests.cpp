#include "Models/Wrappers/BlackLinesRegionFinder.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <Region.h>
#include <RegionTools.h>

using namespace Folian;

TEST(PrinterBlackLinesRegionFinder, TakesLinesBetweenWordsWithoutLetters) {
    const struct {
        int RightTextLeft;
        bool IsMarked; // as a line of the printer
        bool IsFound;
    } cases[] = {{815, true, true}, {815, false, false}, {840, true, false}}; // at most 5 points from the line
    for (const auto& test : cases) {
        Support::CPageMaker maker(1200, 1600);
        maker.AddColumn(100, 100, 788, 6);
        maker.AddColumn(test.RightTextLeft, 100, 1100, 6);
        maker.AddVertRule(800, 60, 600);
        maker.AddBlackRect({795, 500, 800, 510}); // a letter that touches the line
        if (test.IsMarked)
            maker.Options.PrinterLines.Add(CSRect(784, 48, 816, 608));
        const Kst::CPtr<Image::IRegion> expected = CreateRegion();
        if (test.IsFound) {
            expected->Unite(*CreateRegion({800, 60, 803, 500}));
            expected->Unite(*CreateRegion({800, 510, 803, 600}));
        }
        const Kst::CPtr<Image::IRegion> region = CPrinterBlackLinesRegionFinder(maker.Build().Ptr(), false).Find();
        EXPECT_TRUE(region->Equals(*expected)) << &test - cases;
    }
}
