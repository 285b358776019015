/*
 * Checks the finder of white channels, the statistics that rate whether two parts belong to one
 * line, and the extractor that works on a whole page region. CChannelLines builds lines by hand
 * and turns the channels found into one short text, so that a single comparison covers their
 * place, width and length. The extractor tests draw a page, run the extractor on it and then look
 * at the lines and free fragments that come out. Two of them also run the plain extraction on the
 * same page first.
 */
#include "Finders/Lines/ExtendedLinesExtractor.h"
#include "Finders/Lines/LineProfileStatistics.h"
#include "Finders/Lines/WhiteChannels.h"
#include "Segmentation/Finders/Lines/LinesExtraction.h"
#include "Segmentation/Objects/Text/LineMaker.h"

namespace Folian {

namespace {

// Lines 20 pixels high with 10 pixels between them, and free fragments.
class CChannelLines {
public:
    Support::CLineMaker Maker;
    CExtractedLines Lines;

    // The place follows from the number of lines so far: the first gets rows 100 to 120, the
    // second 130 to 150. The rows of a mark must be chosen to match, such as 122 to 128 for the
    // white between these two.
    void AddLine(std::initializer_list<CShortInterval> words) {
        const int top = 100 + 30 * Lines.Lines.Size();
        const Kst::CPtr<CLineDocumentModelObject> line = CLineDocumentModelObject::Create(Maker.Page.Ptr());
        line->SetBaseLines(top, top + 20);
        for (const CShortInterval& word : words)
            line->AddFragment(Maker.MakeWord({word.Begin, top, word.End, top + 20}).Ptr());
        line->Calculate(Maker.PageInfo.Ptr(), false, false);
        Lines.Lines.Add(line);
    }

    void AddMark(const CSRect& rect) { Lines.Fragments.Add(Maker.MakeWord(rect)); }

    // "400-440 x4" is a channel through four lines.
    std::string FindChannels() const {
        std::string text;
        // A new finder for each call, so that a test can add lines or marks and ask again.
        const CWhiteChannelsFinder finder(Lines);
        for (const CWhiteChannel* channel : finder.GetChannels()) {
            text += (text.empty() ? "" : ", ") + std::to_string(channel->Rect.Left) + "-" +
                std::to_string(channel->Rect.Right) + " x" + std::to_string(channel->Gaps.Size());
        }
        return text;
    }
};

}

TEST(WhiteChannels, RunThroughGapsOfSuccessiveLines) {
    CChannelLines lines;
    lines.AddLine({{0, 400}, {440, 800}});
    lines.AddLine({{0, 390}, {430, 800}});
    // The gaps 400-440, 390-430 and 380-450 have 400-430 in common. The space 100-105 is too
    // narrow to give a channel.
    lines.AddLine({{0, 100}, {105, 380}, {450, 800}});
    EXPECT_EQ(lines.FindChannels(), "400-430 x3");
    lines.AddLine({{0, 800}});
    // This gap lies in the same place, but it neither lengthens the channel above nor begins one
    // of its own.
    lines.AddLine({{0, 395}, {445, 800}});
    EXPECT_EQ(lines.FindChannels(), "400-430 x3"); // a line without a gap ends the channel
}

TEST(WhiteChannels, GetNarrowerBesideMarks) {
    CChannelLines lines;
    for (int i = 0; i < 4; i++)
        lines.AddLine({{0, 400}, {460, 800}});
    EXPECT_EQ(lines.FindChannels(), "400-460 x4");
    lines.AddMark({410, 122, 420, 128}); // small
    EXPECT_EQ(lines.FindChannels(), "400-460 x4");
    // Reaches over the left edge of the channel and takes 400 to 430 away, which leaves 430-460
    // through all four lines.
    lines.AddMark({390, 122, 430, 128});
    EXPECT_EQ(lines.FindChannels(), "430-460 x4");
    // Lies between the third line and the fourth over the whole width, so the channel ends after
    // three lines.
    lines.AddMark({390, 182, 460, 188});
    EXPECT_EQ(lines.FindChannels(), "430-460 x3");
}

TEST(WhiteChannels, WordSpacesAreNone) {
    CChannelLines lines;
    lines.AddLine({{0, 400}, {500, 800}});
    EXPECT_EQ(lines.FindChannels(), "400-500 x1");
    lines.AddLine({{0, 800}});
    // A gap of 110 pixels counts as a channel as long as no line follows below.
    lines.AddLine({{0, 200}, {310, 800}});
    EXPECT_EQ(lines.FindChannels(), "200-310 x1, 400-500 x1");
    lines.AddLine({{0, 800}}); // now the space has text above and below
    // The gap 400-500 stays, because no line stands above the first one.
    EXPECT_EQ(lines.FindChannels(), "400-500 x1");
}

// The left and right parts share the kernel [100, 120). The shifted one is the right part ten
// pixels lower, which is half the height of the kernel.
TEST(LineProfileStatistics, JoinsPartsOfOneLine) {
    const Support::CLineMaker maker;
    const Kst::CPtr<CLineDocumentModelObject> left = maker.MakeLine({{0, 92, 200, 126}}, 100, 120);
    const Kst::CPtr<CLineDocumentModelObject> right = maker.MakeLine({{300, 92, 600, 126}}, 100, 120);
    const Kst::CPtr<CLineDocumentModelObject> shifted = maker.MakeLine({{300, 102, 600, 136}}, 110, 130);
    const CLineProfileStatistics noProfile({}, 300);
    const CLineProfileStatistics profile({left.Ptr(), right.Ptr(), shifted.Ptr()}, 300);
    EXPECT_EQ(noProfile.CalculateJoinQuality(*left, *right, false), CQuality::BestQuality);
    EXPECT_EQ(profile.CalculateJoinQuality(*left, *right, true), CQuality::BestQuality);
    const CQuality shiftedQuality = noProfile.CalculateJoinQuality(*left, *shifted, false);
    EXPECT_LT(shiftedQuality, 512);
    // The same shift weighs more once there is a profile to compare it with.
    EXPECT_LT(profile.CalculateJoinQuality(*left, *shifted, true), shiftedQuality);
}

TEST(ExtendedLinesExtractor, KeepsOneOfTwoColumnsInJoinedLines) {
    // The right column stands a little lower, so that its lines are still taken for parts of the left ones.
    Support::CPageMaker maker;
    maker.AddColumn(100, 100, 700, 8);
    maker.AddColumn(760, 108, 1400, 8);
    // Nothing stands beside this column, so its four lines have no neighbour to be joined with.
    maker.AddColumn(100, 600, 700, 4);
    Support::CLinesExtraction plain(maker.Build(), {0, 0, 1600, 1200});
    plain.Extract();
    const CExtendedLinesExtractor extractor(
        CreateRegion(plain.Rect).Ptr(), plain.Page.Ptr(), nullptr, false, false, false);
    // Shares the page with the first extraction but gets its result from the extractor, so that
    // the check for lost words runs against the same page.
    Support::CLinesExtraction extended(plain.Page, plain.Rect);
    extractor.Extract(extended.Result);
    extended.ExpectNoWordLost();
    for (const Kst::CPtr<CLineDocumentModelObject>& line : extended.Result.Lines)
        EXPECT_FALSE(line->GetLeft() < 700 && line->GetRight() > 760);
    // Of the 20 lines drawn, 8 of one upper column and the 4 below remain. The words of the other
    // column must still be somewhere in the result, since none may be lost.
    EXPECT_EQ(extended.Result.Lines.Size(), 12);
}

TEST(ExtendedLinesExtractor, PartsUnderlinedLines) {
    Support::CPageMaker maker;
    for (int i = 0; i < 8; i++) {
        const int baseLine = 130 + i * maker.GetLineStep();
        const Kst::CRect left = maker.AddLine(100, baseLine, u"We have seen more such cases since then");
        maker.AddHorzRule(left.Left, baseLine + 5, left.Right);
        // The right part begins 60 pixels behind the underline and stands 8 pixels lower than the
        // left one.
        maker.AddLine(left.Right + 60, baseLine + 8, u"and there is no end to them as we can see");
    }
    Support::CLinesExtraction extraction(maker.Build(), {0, 0, 1600, 1200});
    CExtendedLinesExtractor(CreateRegion(extraction.Rect).Ptr(), extraction.Page.Ptr(), nullptr, false, false, false)
        .Extract(extraction.Result);
    extraction.ExpectNoWordLost();
    // The right part has 11 words in each of the 8 rows, and these become free, while the words
    // above the underline stay in their lines.
    EXPECT_EQ(extraction.Result.Fragments.Size(), 8 * 11); // words, and no underlines
}

TEST(ExtendedLinesExtractor, LeavesPlainTextAlone) {
    Support::CPageMaker maker;
    maker.AddColumn(100, 100, 1400, 10, false);
    Support::CLinesExtraction plain(maker.Build(), {0, 0, 1600, 1200});
    plain.Extract();
    CExtractedLines lines;
    CExtendedLinesExtractor(CreateRegion(plain.Rect).Ptr(), plain.Page.Ptr(), nullptr, false, false, false)
        .Extract(lines);
    // The loop below indexes both results up to this count, so a wrong count must stop the test
    // here.
    ASSERT_EQ(lines.Lines.Size(), 10);
    for (int i = 0; i < 10; i++)
        EXPECT_EQ(lines.Lines[i]->GetRect(), plain.Result.Lines[i]->GetRect());
}

}
