/*
 * Checks that the kernel of a page covers its body text and leaves out scraps, pictures and
 * doubtful notes. Pages are drawn with `CPageMaker`; `CFoundKernel` builds one, runs the extractor
 * on an area of it and keeps the kernel with the lines found on the way. `expectKernel` then
 * compares the kernel with the rect of the drawn text.
 */
#include "Finders/Shadows/ShadowTextKernelExtractor.h"
#include "Support/PageMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

// Along the lines the kernel is smoothed: it reaches beyond the text by up to half a text height.
void expectKernel(const CShadowTextKernel& kernel, const CSRect& text) {
    // Together with the limits below, this allows the kernel to be too wide by a little but not to
    // cut off any text.
    EXPECT_TRUE(kernel.Rect.IncludesRect(text));
    EXPECT_EQ(kernel.Rect.Top, text.Top);
    EXPECT_EQ(kernel.Rect.Bottom, text.Bottom);
    EXPECT_LE(text.Left - kernel.Rect.Left, kernel.TextHeight / 2);
    EXPECT_LE(kernel.Rect.Right - text.Right, kernel.TextHeight / 2);
}

struct CFoundKernel {
    explicit CFoundKernel(const Support::CPageMaker& maker, const Kst::CRect& area = {0, 0, 1600, 1200})
        : Page(maker.Build()) {
        const Kst::CPtr<Image::IRegion> region = CreateRegion(area);
        const CShadowTextKernelExtractor extractor(
            *region, 0, false, *Page->GetExtractedObjects(), *Page->GetPageInfo());
        Kernel = extractor.Extract(HorizontalLines, VerticalLines);
    }

    // Kept beside the results because the objects of the kernel are pointers to word fragments of
    // this page.
    Kst::CPtr<Scrivo::IPageObjects> Page;
    Kst::CPtr<CLineFragments> HorizontalLines;
    Kst::CPtr<CLineFragments> VerticalLines;
    Kst::CPtrOwner<CShadowTextKernel> Kernel;
};

}

TEST(ShadowTextKernelExtractor, FindsTheBodyOfThePage) {
    Support::CPageMaker maker;
    const Kst::CRect text = maker.AddColumn(300, 200, 1300, 14);
    const CFoundKernel found(maker);
    expectKernel(*found.Kernel, CSRect(text));
    // Nothing but the column is on the page, so the kernel has to hold all its word fragments.
    EXPECT_EQ(found.Kernel->Objects.Size(), found.Page->GetExtractedObjects()->GetWordFragments().Size());
    EXPECT_EQ(found.HorizontalLines->Size(), 14);
    EXPECT_TRUE(found.VerticalLines->IsEmpty());
    EXPECT_EQ(found.Kernel->TextHeight, (*found.HorizontalLines)[0]->GetRect().Height());
}

TEST(ShadowTextKernelExtractor, HoldsAllColumns) {
    Support::CPageMaker maker;
    // The columns are 100 pixels apart. One kernel must span both and the gap between them, not
    // just the better one.
    const Kst::CRect left = maker.AddColumn(200, 200, 750, 14);
    const Kst::CRect right = maker.AddColumn(850, 200, 1400, 14);
    expectKernel(*CFoundKernel(maker).Kernel, CSRect(left.Left, left.Top, right.Right, right.Bottom));
}

TEST(ShadowTextKernelExtractor, LeavesTheCutTextOfAnotherPageOut) {
    Support::CPageMaker maker;
    const Kst::CRect text = maker.AddColumn(400, 200, 1400, 14);
    // Two letters per line at the very left, as many lines as the column has. The kernel must
    // still begin near x 400, not at 5.
    for (int i = 0; i < 14; i++)
        maker.AddLine(5, 250 + i * maker.GetLineStep(), u"nd");
    expectKernel(*CFoundKernel(maker).Kernel, CSRect(text));
}

TEST(ShadowTextKernelExtractor, FindsNoKernelWithoutText) {
    Support::CPageMaker maker;
    maker.AddPicture({300, 300, 900, 800});
    const CFoundKernel found(maker);
    // Without text there is still a kernel object, but an empty one, with -1 as its text height.
    // Callers have to check for that before they calculate with the height.
    EXPECT_TRUE(found.Kernel->Rect.IsEmpty());
    EXPECT_TRUE(found.Kernel->Objects.IsEmpty());
    EXPECT_EQ(found.Kernel->TextHeight, -1);
}

TEST(ShadowTextKernelExtractor, HoldsNotesThatStandOneBelowTheOther) {
    const struct {
        const char16_t* Note;
        // The cases stand around the limits: five letters are held where four are not, a
        // confidence of 60 where 50 is not, and six lines where four are not. With eight letters
        // two lines will do, but one won't.
        int Count;
        int Confidence;
        bool IsHeld;
    } cases[] = {
        {u"nnnn", 14, 90, false},
        {u"nnnnn", 14, 90, true}, // about twice as long as text is high
        {u"nnnnn", 14, 60, true},
        {u"nnnnn", 14, 50, false}, // too doubtful
        {u"nnnnn", 6, 90, true},
        {u"nnnnn", 4, 90, false}, // too few; longer ones may be fewer
        {u"nnnnnnnn", 2, 90, true},
        {u"nnnnnnnn", 1, 90, false},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        maker.AddColumn(500, 200, 1400, 14);
        // Marks where the notes begin, so that only their confidence is changed and the column
        // stays sure. The change has to come before `CFoundKernel` builds the page.
        const std::size_t textSize = maker.Description.Words.size();
        for (int i = 0; i < test.Count; i++)
            maker.AddLine(150, 250 + i * maker.GetLineStep(), test.Note);
        for (std::size_t i = textSize; i < maker.Description.Words.size(); i++)
            maker.Description.Words[i].Confidence = test.Confidence;
        // The notes begin at 150 and the column at 500, so a left border below 400 means that the
        // notes are in the kernel.
        EXPECT_EQ(CFoundKernel(maker).Kernel->Rect.Left < 400, test.IsHeld) << &test - cases;
    }
}
