/*
 * Checks what a line gains from its sides: bullets and a lone drawing before it, and words that
 * follow one another after it. The passes extend the records in place, so the tests count
 * fragments afterwards. The dots of bullets must be on the page before the maker builds it,
 * whereas drawings and words are added as free fragments later.
 */
#include "Finders/Lines/Extraction/LineNeighbours.h"
#include "LineRecordsMaker.h"
#include <gtest/gtest.h>

using namespace Folian;
using Support::CLineRecordsMaker;

TEST(LineNeighbours, JoinBulletsThatLookLikeColumnOfDots) {
    // The dots are 8 pixels high, and the lines 20 pixels.
    const struct {
        const char* Name;
        std::vector<int> Dots; // tops
        // Only lines in the rows of the dots matter. With dots from 66 to 114, the lines at 20 and
        // 140 may begin left of them. A line at 60 that begins at 10 has a dot inside it, and then
        // no dot of the column is joined.
        std::vector<CSRect> Lines;
        bool AreBullets;
    } cases[] = {
        {"one for each line", {26, 66, 106}, {{40, 20, 200, 40}, {40, 60, 200, 80}, {40, 100, 200, 120}}, true},
        {"a line without", {26, 106}, {{40, 20, 200, 40}, {40, 60, 200, 80}, {40, 100, 200, 120}}, true},
        {"lines above and below", {66, 106},
            {{10, 20, 200, 40}, {40, 60, 200, 80}, {40, 100, 200, 120}, {10, 140, 200, 160}}, true},
        {"between lines", {26, 76, 106}, {{40, 20, 200, 40}, {40, 60, 200, 80}, {40, 100, 200, 120}}, false},
        {"within a line", {26, 66, 106}, {{40, 20, 200, 40}, {10, 60, 200, 80}, {40, 100, 200, 120}}, false},
        {"too few lines", {26, 66, 106}, {{40, 20, 200, 40}, {40, 60, 200, 80}}, false},
    };
    for (const auto& test : cases) {
        Support::CPageMaker page(400, 200);
        for (const int top : test.Dots)
            page.AddBlackRect({20, top, 28, top + 8});
        // The dots are also described as one dotted vertical separator, from the top of the first
        // to the bottom of the last.
        Scrivo::CDescribedSeparator dots;
        dots.Rect = {20, test.Dots.front(), 28, test.Dots.back() + 8};
        dots.IsVertical = true;
        dots.IsDotted = true;
        page.Description.Separators.push_back(dots);
        CLineRecordsMaker maker(page);
        // The lowest line is added first, so the pass gets records that are not in order from top
        // to bottom. The index has to be signed, or i >= 0 would never end the loop.
        for (int i = static_cast<int>(test.Lines.size()) - 1; i >= 0; i--)
            maker.AddLine(test.Lines[i].Top, test.Lines[i].Bottom, {test.Lines[i]});
        JoinBulletDots(maker.Context, maker.Records);
        int bulletsCount = 0;
        for (const CLineRecord* record : maker.Records) {
            if (record->Fragments.Size() == 2) {
                bulletsCount++;
                EXPECT_EQ(record->GetRect().Left, 20);
            }
        }
        EXPECT_EQ(bulletsCount, test.AreBullets ? static_cast<int>(test.Dots.size()) : 0) << test.Name;
    }
}

TEST(LineNeighbours, JoinLoneDrawingBeforeLineOfDigitalPage) {
    // The distance is measured from the left edge of the drawing: 100 - 30 = 70 is within four
    // kernel heights, 80, but 100 - 19 = 81 is not. A second drawing prevents the join if it lies
    // within the rows of the kernel, while one that reaches down to 125 does not count.
    const struct {
        bool IsDigital;
        std::vector<CSRect> Drawings;
        bool IsJoined;
    } cases[] = {
        {true, {{30, 105, 40, 115}}, true}, {false, {{30, 105, 40, 115}}, false},
        {true, {{30, 105, 40, 115}, {50, 105, 60, 115}}, false},
        {true, {{30, 105, 40, 115}, {50, 105, 60, 125}}, true}, // the second one sticks out
        {true, {{19, 105, 40, 115}}, false}, // more than four heights away
    };
    for (const auto& test : cases) {
        CLineRecordsMaker maker(CLineRecordsMaker::MakePage(0, test.IsDigital));
        const CLineRecord& record = maker.AddLine(100, 120, {{100, 100, 200, 120}});
        for (const CSRect& rect : test.Drawings) {
            const Kst::CPtr<CXObjectInfo> info = new CXObjectInfo;
            info->AddItem(new CXVectorImageObjectInfo(rect, 0));
            maker.AddWord(rect, CQuality::WorstQuality)->SetXObjectInfo(info.Ptr());
        }
        JoinLeadingVectorImages(maker.Context, maker.Records);
        EXPECT_EQ(record.Fragments.Size() == 2, test.IsJoined);
    }
}

TEST(LineNeighbours, CaptureWordsOneAfterAnother) {
    // The kernel is 20 pixels high, so gaps may be 60.
    const struct {
        int LanguageKind;
        std::vector<CSRect> Words;
        int Quality;
        int CapturedCount;
    } cases[] = {
        {0, {{110, 100, 140, 120}, {200, 100, 230, 120}, {291, 100, 320, 120}}, 512, 2},
        {0, {{110, 100, 140, 120}}, 511, 0}, {0, {{110, 90, 113, 106}}, 512, 0}, // a thin stroke
        {0, {{110, 90, 114, 110}}, 512, 1}, {0, {{110, 80, 140, 120}}, 512, 0}, // tall and without pixels
        {0, {{110, 110, 140, 122}}, 512, 1}, // 10 rows in common with the word
        {0, {{110, 114, 140, 126}}, 512, 0}, // 6 rows
    };
    // In the first case the word at 200 is 100 pixels from the first word of the line, so it is
    // reached only through the one that ends at 140: 200 - 140 = 60. The third word, 291 - 230 =
    // 61 pixels further, is too far.
    for (const auto& test : cases) {
        CLineRecordsMaker maker(CLineRecordsMaker::MakePage(test.LanguageKind, false));
        CLineRecord& record = maker.AddLine(100, 120, {{10, 100, 100, 120}});
        for (const CSRect& word : test.Words)
            maker.AddWord(word, test.Quality);
        CaptureNeighbourFragments(maker.Context, record);
        EXPECT_EQ(record.Fragments.Size(), 1 + test.CapturedCount) << test.Words.front().Top;
    }
}

TEST(LineNeighbours, CaptureTallWordsOfSmallPieces) {
    for (const int languageKind : {0, 5}) {
        for (const int pieceHeight : {39, 40}) {
            CLineRecordsMaker maker(CLineRecordsMaker::MakePage(languageKind, false));
            CLineRecord& record = maker.AddLine(100, 120, {{10, 100, 100, 120}});
            // The raster piece gets its height here, and SetRect then makes the word 40 rows high
            // in both runs. So the piece decides: 39 rows are less than two kernel heights, 40 are
            // not. With kind 5 both are refused.
            const Kst::CPtr<CWordFragment> word = maker.AddDot({110, 90, 140, 90 + pieceHeight});
            word->SetRect({110, 90, 140, 130});
            word->SetQuality(CQuality::BestQuality);
            CaptureNeighbourFragments(maker.Context, record);
            EXPECT_EQ(record.Fragments.Size(), languageKind == 0 && pieceHeight == 39 ? 2 : 1);
        }
    }
}
