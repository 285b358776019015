/*
 * Checks how a screenshot object turns its evidence, such as frame, header, text height, levels,
 * inner lines and buttons, into one quality, and when its results may be read. A test takes an
 * object with strong evidence from make, weakens or adds a piece, and reads the outcome through
 * getQuality. Setters leave the calculated results stale, so UpdateProperties has to run between a
 * change and the next reading. The frame and the line maker with its page are constants shared by
 * the tests.
 */
#include "Objects/Pictures/ScreenshotDocumentModelObject.h"
#include "Objects/Text/Caption.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include "Segmentation/Objects/Text/LineMaker.h"
#include "Support/Exceptions.h"
#include "Support/FakeDocumentImage.h"
#include <gtest/gtest.h>
#include <TextLayer.h>

using namespace Folian;

namespace {

const CSRect Frame(20, 20, 180, 120);
const Support::CLineMaker maker;

// A window with a sure header and text; the levels decide.
Kst::CPtr<CScreenshotDocumentModelObject> make(int contentLevel, CQuality controlsQuality = 1024) {
    const auto screenshot = CScreenshotDocumentModelObject::Create(Frame, maker.Page.Ptr());
    screenshot->SetBoxQuality(1024);
    screenshot->SetHeader(10, true, 1024, controlsQuality);
    screenshot->SetHeaderRect({20, 20, 180, 30});
    screenshot->SetTextHeight(8, 1024);
    // The second level is 0, so contentLevel is also the difference between the two levels.
    screenshot->SetLevels(static_cast<unsigned char>(contentLevel), 0);
    return screenshot;
}

int getQuality(CScreenshotDocumentModelObject& screenshot) {
    // GetQuality raises an internal error on stale results, so the calculation comes first.
    screenshot.UpdateProperties();
    return screenshot.GetQuality().ToInt();
}

Kst::CPtr<CWordFragment> makePictureWord(const CSRect& rect, Sidelo::IDocumentImage* image) {
    const Kst::CPtr<CWordFragment> word = maker.MakeWord(rect);
    const Kst::CPtr<CXObjectInfo> info = new CXObjectInfo;
    info->AddItem(new CXRasterImageObjectInfo(image));
    word->SetXObjectInfo(info.Ptr());
    return word;
}

}

// Two qualities a and b out of 1024 combine to a + b - a * b / 1024, the quotient truncated: 896
// and 563 give 1459 - 492 = 967, and 512 and 204 give 716 - 102 = 614.
TEST(ScreenshotDocumentModelObject, RatesTheEvidence) {
    // 896 for a difference of 10 levels, and 563 in any case.
    EXPECT_EQ(getQuality(*make(10)), 967);
    EXPECT_EQ(getQuality(*make(3)), 563);

    const auto withoutHeader = make(11, 0);
    withoutHeader->SetHeader(0, false, 1024, 0);
    withoutHeader->SetHeaderRect({});
    EXPECT_EQ(getQuality(*withoutHeader), 614); // 512 and 204 together

    const auto withoutText = make(11, 0);
    withoutText->SetTextHeight(8, 512);
    EXPECT_EQ(getQuality(*withoutText), 512);
    const auto withoutFrame = make(11);
    withoutFrame->SetBoxQuality(0);
    EXPECT_EQ(getQuality(*withoutFrame), 128);
    // The line starts at 0, left of the frame at 20, so it lifts the quality from 128 to 352 and
    // also widens the rectangle of the object.
    withoutFrame->AddInnerObject(maker.MakeLine({0, 40, 50, 50}).Ptr());
    EXPECT_EQ(getQuality(*withoutFrame), 352);
    EXPECT_EQ(withoutFrame->GetRect().Left, 0);
    withoutFrame->SetButtons({{30, 30, 40, 40}});
    EXPECT_EQ(getQuality(*withoutFrame), 352);
    // One button left the quality at 352; it takes the second to raise it.
    withoutFrame->SetButtons({{30, 30, 40, 40}, {50, 30, 60, 40}});
    EXPECT_EQ(getQuality(*withoutFrame), 554);

    const auto tooSmall = make(11);
    // The frame is 160 wide and 100 high, so 321 is one more than twice its longer side.
    tooSmall->SetTextHeight(321, 1024); // half of the longer side
    EXPECT_EQ(getQuality(*tooSmall), 512);
}

TEST(ScreenshotDocumentModelObject, MustBeCalculatedAfterEveryChange) {
    const auto screenshot = make(10, 512);
    EXPECT_TRUE(Support::IsInternalError([&] { screenshot->GetScreenshotRect(); }));
    screenshot->UpdateProperties();
    EXPECT_FALSE(screenshot->HasConfidentHeader());
    screenshot->SetCaption(
        new CCaption(
            CParagraphDocumentModelObject::CreateFromLine(maker.MakeLine({30, 130, 90, 140}).Ptr(), PA_Left).Ptr()),
        1);
    EXPECT_TRUE(Support::IsInternalError([&] { screenshot->GetQuality(); }));
    screenshot->UpdateProperties();
    // The caption below the frame extends the rectangle from 120 to 140 but not the extended
    // rectangle.
    EXPECT_EQ(screenshot->GetRect(), CSRect(20, 20, 180, 140));
    EXPECT_EQ(screenshot->GetExtendedRect(), Frame);
    // This rectangle is 11 high while SetHeader was given 10. The setter accepts it, and the
    // mismatch comes out in UpdateProperties.
    screenshot->SetHeaderRect({20, 20, 180, 31});
    EXPECT_TRUE(Support::IsInternalError([&] { screenshot->UpdateProperties(); }));
}

TEST(ScreenshotDocumentModelObject, KeepsThePictureWordInsideTheFrame) {
    const Kst::CPtr<Support::CFakeDocumentImage> image = new Support::CFakeDocumentImage;
    for (const bool isInside : {true, false}) {
        const auto screenshot = make(9);
        // A right edge of 180 equals that of the frame and still counts as inside; at 181 the word
        // is dropped, while the quality and the extended rectangle stay the same.
        const Kst::CPtr<CWordFragment> word = makePictureWord({20, 20, isInside ? 180 : 181, 120}, image.Ptr());
        screenshot->SetDocumentImage(word.Ptr(), image.Ptr(), {10, 10, 190, 120});
        EXPECT_EQ(getQuality(*screenshot), 1024);
        EXPECT_EQ(screenshot->GetPictureWord(), isInside ? word.Ptr() : nullptr);
        EXPECT_EQ(screenshot->GetExtendedRect(), CSRect(10, 10, 190, 120));
    }
    const auto screenshot = make(9);
    // The word carries a different image object from the one passed along with it.
    const Kst::CPtr<CWordFragment> word = makePictureWord({20, 20, 30, 30}, new Support::CFakeDocumentImage);
    EXPECT_TRUE(Support::IsInternalError([&] { screenshot->SetDocumentImage(word.Ptr(), image.Ptr(), {}); }));
}
