/*
 * Checks two opposite judgements about a window found in a screenshot: a sure window must not be
 * broken up into texts, and a weak one around text is taken for false. The window stands in a
 * column with a line of text below it, and the readings against it have blocks or text inside the
 * same frame. Each case changes a few properties of a window that is sure by default, to show
 * which of them the votes depend on.
 */
#include "FoundLayout/FoundPictureBlock.h"
#include "Models/Comparison/ScreenshotComparators.h"
#include "Objects/Pictures/ScreenshotDocumentModelObject.h"
#include "Segmentation/Models/Comparison/ReadingsMaker.h"

using namespace Folian;

namespace {

const CSRect Frame(100, 100, 900, 500);

// The defaults describe a sure window, so a case names only what differs. Designated initializers
// have to follow the order of these fields.
struct CWindow {
    int ContentLevel = 11;
    int TextQuality = 1024;
    int BoxQuality = 1024;
    int ControlsQuality = 1024;
    int HeaderHeight = 30;
    int ButtonsCount = 0;
};

class ScreenshotComparators : public testing::Test {
protected:
    Support::CReadingsMaker readings;

    // A column with a window, a line of text below it.
    Support::CReadingsMaker::CInstance makeWindow(const CWindow& window) const {
        const auto screenshot = CScreenshotDocumentModelObject::Create(Frame, readings.Objects.Page.Ptr());
        screenshot->SetBoxQuality(window.BoxQuality);
        screenshot->SetHeader(window.HeaderHeight, true, 1024, window.ControlsQuality);
        screenshot->SetHeaderRect({Frame.Left, Frame.Top, Frame.Right, Frame.Top + window.HeaderHeight});
        screenshot->SetTextHeight(20, window.TextQuality);
        screenshot->SetLevels(static_cast<unsigned char>(window.ContentLevel), 0);
        Kst::CArray<CSRect> buttons;
        // Only the number of buttons is set; their rectangles keep their default values.
        buttons.SetSize(window.ButtonsCount);
        screenshot->SetButtons(std::move(buttons));
        // Comes after all the setters, so that what is derived from them matches the window of the
        // case.
        screenshot->UpdateProperties();
        // The line lies 100 pixels below the frame and belongs to the column, not to the window.
        return readings.MakeColumn({screenshot, readings.Objects.MakeParagraph({100, 600, 900, 610}, 1)});
    }
    static Support::CReadingsMaker::CBlock makePicture(const CSRect& rect) {
        return new CFoundPictureBlock(CreateRegion(Kst::CRect(rect)).Ptr(), Scrivo::PIK_Picture);
    }
};

}

TEST_F(ScreenshotComparators, SureWindowsMustNotBeBrokenUp) {
    const auto brokenUp =
        readings.Make({readings.MakeText({120, 150, 400, 400}), readings.MakeText({500, 150, 800, 400})});
    // The votes are 30 scaled by the quality: 30 * 756 / 1024 = 22.1 gives 22. At 756 this needs a
    // button, and without one there are no votes. Controls of 512, content of level 9 or a missing
    // header also take them away from a window that is otherwise sure.
    const struct {
        CWindow Window;
        int Votes;
    } cases[] = {
        {{}, 30},
        {{.TextQuality = 500, .ControlsQuality = 513}, 0}, // its quality is 756
        {{.TextQuality = 500, .ControlsQuality = 513, .ButtonsCount = 1}, 22},
        {{.ControlsQuality = 512}, 0},
        {{.ContentLevel = 9}, 0},
        {{.HeaderHeight = 0}, 0},
    };
    for (const auto& test : cases)
        EXPECT_EQ(readings.Compare(CompareByScreenshots, *makeWindow(test.Window), *brokenUp), test.Votes);

    const auto window = makeWindow({});
    // The first block holds the whole frame, so the window is kept in one piece, although another
    // block lies inside it.
    const auto whole = readings.Make({readings.MakeText({50, 50, 950, 950}), readings.MakeText({120, 150, 400, 400})});
    EXPECT_EQ(readings.Compare(CompareByScreenshots, *window, *whole), 0);
    // A picture inside the frame splits no text, so it does not count as breaking up the window.
    EXPECT_EQ(readings.Compare(CompareByScreenshots, *window, *readings.Make({makePicture({120, 150, 400, 400})})), 0);
    // A column that reads its texts breaks up any window.
    const auto column = readings.MakeColumn({readings.Objects.MakeParagraph({120, 150, 400, 160}, 1)});
    // Here level 0 is enough for votes, while against blocks even level 9 gives none.
    EXPECT_EQ(readings.Compare(CompareByScreenshots, *makeWindow({.ContentLevel = 0}), *column), 16);
}

// The text comes first in these comparisons, so positive votes speak against the window. They need
// a low level of content, no button and a box quality that is not too low: 511 already ends them.
TEST_F(ScreenshotComparators, WeakWindowsAroundTextAreFalse) {
    const auto text = readings.Make({readings.MakeText({120, 150, 400, 400})});
    const struct {
        CWindow Window;
        int Votes;
    } cases[] = {
        {{.ContentLevel = 4, .TextQuality = 800}, 38}, // 800 pixels, 10 for a line
        {{.ContentLevel = 5, .TextQuality = 700}, 0},
        {{.ContentLevel = 4, .TextQuality = 800, .ButtonsCount = 1}, 0},
        {{.ContentLevel = 4, .TextQuality = 800, .BoxQuality = 511}, 0},
    };
    for (const auto& test : cases) {
        const auto window = makeWindow(test.Window);
        EXPECT_EQ(readings.Compare(CompareByFalseScreenshotOnSeparatorsBoxWithText, *text, *window), test.Votes);
    }
    // The picture lies in the frame as well, below the text. With it the other reading holds more
    // than text, and the window is no longer held to be false.
    const auto picture = readings.Make({readings.MakeText({120, 150, 400, 400}), makePicture({120, 410, 400, 450})});
    EXPECT_EQ(readings.Compare(CompareByFalseScreenshotOnSeparatorsBoxWithText, *picture,
                  *makeWindow({.ContentLevel = 4, .TextQuality = 800})),
        0);
}
