/*
 * Checks which black lines are returned as a region when the page options mark them as lines of
 * the printer. Both tests draw a line with text near it, build the page, set the qualities of the
 * words and then run the finder. The first case of each table is found, and the others change one
 * value of it to show where the limit lies.
 */
#include "Models/Wrappers/BlackLinesRegionFinder.h"
#include "Support/PageMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <Region.h>
#include <RegionTools.h>
#include <WordFragment.h>

using namespace Folian;

TEST(PrinterBlackLinesRegionFinder, TakesLinesBetweenWordsWithoutLetters) {
    const struct {
        int RightTextLeft;
        int RightTextQuality;
        bool IsMarked; // as a line of the printer
        bool IsFound;
    } cases[] = {{815, 410, true, true}, {815, 409, true, false}, {815, 410, false, false},
        {840, 410, true, false}}; // at most 5 points from the line
    for (const auto& test : cases) {
        Support::CPageMaker maker(1200, 1600);
        maker.AddColumn(100, 100, 788, 6);
        maker.AddColumn(test.RightTextLeft, 100, 1100, 6);
        maker.AddVertRule(800, 60, 600);
        // The finder has to leave out the rows of this letter, 500 to 510, so the expected region
        // consists of two pieces of the line.
        maker.AddBlackRect({795, 500, 800, 510}); // a letter that touches the line
        if (test.IsMarked)
            maker.Options.PrinterLines.Add(CSRect(784, 48, 816, 608));
        // Gets no rectangles when the line must not be found, so the comparison then asks for an
        // empty result.
        const Kst::CPtr<Image::IRegion> expected = CreateRegion();
        if (test.IsFound) {
            expected->Unite(*CreateRegion({800, 60, 803, 500}));
            expected->Unite(*CreateRegion({800, 510, 803, 600}));
        }
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        // The words exist only after Build(), so their quality is set here, before the finder
        // runs. The left column ends at 788, so the test on the left edge picks the right column
        // alone.
        for (CWordFragment* word : page->GetExtractedObjects()->GetWordFragments()) {
            if (word->GetLeft() > 800)
                word->SetQuality(test.RightTextQuality);
        }
        const Kst::CPtr<Image::IRegion> region = CPrinterBlackLinesRegionFinder(page.Ptr(), false).Find();
        EXPECT_TRUE(region->Equals(*expected)) << &test - cases;
    }
}

// A line that was read as a word, with text at its right only.
TEST(PrinterBlackLinesRegionFinder, TakesLinesThatWereReadAsWords) {
    const struct {
        int Quality;
        int SecondQuality;
        int TextQuality;
        int TextDistance;
        bool IsFound;
    } cases[] = {{716, 512, 717, 7, true}, {717, 512, 717, 7, false}, {716, 513, 717, 7, false},
        {716, 512, 716, 7, false}, {716, 512, 717, 8, false}};
    for (const auto& test : cases) {
        Support::CPageMaker maker(1200, 1600);
        const Kst::CRect line = maker.AddBlackRect({800, 100, 803, 600});
        // The same box is both ink and a word, as if the line had been read as a letter.
        maker.Description.Words.push_back({line, u"l", 60});
        maker.AddLine(line.Right + test.TextDistance, 300, u"some words");
        maker.Options.PrinterLines.Add(CSRect(784, 48, 816, 608));
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        for (CWordFragment* word : page->GetExtractedObjects()->GetWordFragments()) {
            // The text starts at 803 + 7 = 810 or further right, so the left edge is enough to
            // tell the line from it.
            const bool isLine = word->GetLeft() == line.Left;
            word->SetQuality(isLine ? test.Quality : test.TextQuality);
            word->SetSecondQuality(isLine ? test.SecondQuality : 0);
        }
        EXPECT_EQ(CPrinterBlackLinesRegionFinder(page.Ptr(), false).Find()->IsEmpty(), !test.IsFound) << &test - cases;
    }
}
