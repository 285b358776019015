#include "Finders/Lines/MixedInversionLinesExtractor.h"
#include "Finders/PageCuts/RxycPage.h"
#include "LinesExtraction.h"

using namespace Folian;
using Support::CPageMaker;

namespace {

class CMixedExtraction {
public:
    CExtractedLines Result;

    explicit CMixedExtraction(const CPageMaker& maker, bool isRxycPageKnown = true, bool isExtended = false)
        : page(maker.Build()) {
        const Kst::CPtr<Image::IRegion> region = CreateRegion(page->GetImageRect());
        const Kst::CPtr<CRxycPage> rxycPage =
            new CRxycPage(region.Ptr(), page->GetExtractedObjects(), page->GetPageInfo(), {}, true);
        CMixedInversionLinesExtractor extractor(
            region.Ptr(), page.Ptr(), isRxycPageKnown ? rxycPage.Ptr() : nullptr, false, false);
        extractor.SetExtendedExtraction(isExtended);
        extractor.Extract(Result);
        ExpectEveryWordOnce();
    }

    int CountInvertedLines() const {
        int count = 0;
        for (const Kst::CPtr<CLineDocumentModelObject>& line : Result.Lines)
            count += line->IsInverted();
        return count;
    }

private:
    const Kst::CPtr<Scrivo::IPageObjects> page;

    void ExpectEveryWordOnce() const {
        std::map<const CWordFragment*, int> counts;
        for (const Kst::CPtr<CLineDocumentModelObject>& line : Result.Lines) {
            for (const Kst::CPtr<CWordFragment>& word : line->GetFragments())
                counts[word.Ptr()]++;
        }
        for (const Kst::CPtr<CWordFragment>& word : Result.Fragments)
            counts[word.Ptr()]++;
        for (const CWordFragment* word : page->GetExtractedObjects()->GetWordFragments()) {
            if (word->GetQuality() > CQuality::WorstQuality) {
                EXPECT_EQ(counts[word], 1) << word->GetLeft() << ' ' << word->GetTop();
            }
        }
    }
};

}

TEST(MixedInversionLinesExtractor, FindsLightHeadingsBetweenDarkText) {
    CPageMaker maker;
    maker.AddColumn(100, 100, 1400, 4);
    maker.AddDarkArea({80, 350, 1420, 420});
    maker.AddLine(100, 395, u"A heading in light letters");
    maker.AddColumn(100, 450, 1400, 4);
    const CMixedExtraction extraction(maker);
    EXPECT_EQ(extraction.Result.Lines.Size(), 9);
    EXPECT_EQ(extraction.CountInvertedLines(), 1);
    EXPECT_TRUE(extraction.Result.Lines[4]->IsInverted());
    EXPECT_TRUE(extraction.Result.Fragments.IsEmpty());

    const CMixedExtraction withoutBands(maker, false);
    EXPECT_EQ(withoutBands.Result.Lines.Size(), 8);
    EXPECT_EQ(withoutBands.Result.Fragments.Size(), 5);
}

TEST(MixedInversionLinesExtractor, KeepsDarkTextBesideLightText) {
    CPageMaker maker;
    maker.AddColumn(100, 100, 1400, 4);
    maker.AddDarkArea({80, 350, 700, 420});
    maker.AddLine(100, 395, u"A heading in light letters");
    maker.AddLine(800, 395, u"with a note beside it");
    maker.AddColumn(100, 450, 1400, 4);
    const CMixedExtraction extraction(maker);
    EXPECT_EQ(extraction.Result.Lines.Size(), 9);
    EXPECT_EQ(extraction.Result.Fragments.Size(), 5);
}

TEST(MixedInversionLinesExtractor, PassesOverDarkAreasWithoutText) {
    CPageMaker maker;
    maker.AddColumn(100, 100, 1400, 4);
    maker.AddDarkArea({80, 350, 700, 420});
    maker.Description.InvertedZones.push_back({80, 350, 700, 420});
    maker.AddColumn(100, 450, 1400, 4);
    EXPECT_EQ(CMixedExtraction(maker).Result.Lines.Size(), 8);
}

TEST(MixedInversionLinesExtractor, PartsJoinedColumnsOnRequest) {
    CPageMaker maker;
    maker.AddColumn(100, 100, 700, 8);
    maker.AddColumn(760, 108, 1400, 8);
    maker.AddDarkArea({80, 550, 1420, 620});
    maker.AddLine(100, 595, u"A heading in light letters");
    maker.AddColumn(100, 650, 700, 4);
    const auto countJoinedLines = [](const CMixedExtraction& extraction) {
        return std::count_if(extraction.Result.Lines.begin(), extraction.Result.Lines.end(),
            [](const Kst::CPtr<CLineDocumentModelObject>& line) {
                return line->GetLeft() < 700 && line->GetRight() > 760;
            });
    };
    EXPECT_GT(countJoinedLines(CMixedExtraction(maker)), 0);
    const CMixedExtraction extended(maker, true, true);
    EXPECT_EQ(countJoinedLines(extended), 0);
    EXPECT_EQ(extended.CountInvertedLines(), 1);
    EXPECT_EQ(extended.Result.Lines.Size(), 13);
}
