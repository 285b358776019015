#pragma once

#include <Quality.h>
#include <SeparatorsBox.h>

namespace Folian {

class CScreenshotsArea;

// What speaks for a frame being a window besides its header: a full outline, text as programs show it, and a background
// darker than the paper.

// How completely separators cover the sides of the box.
CQuality CalculateBoxSidesQuality(const CSeparatorsBox& box);

struct CScreenshotText {
    int Height; // typical height of the lines, in pixels
    CQuality Quality; // how much it is text of a window
};
// The box is the frame; with a document image its words inside count against the text.
CScreenshotText MeasureScreenshotText(const CScreenshotsArea& area, const CSRect& screenshot, int headerBottom,
    const CSeparatorsBox& box, bool isDocumentImage);

// The grey level of the background below the header; 0 for white.
unsigned char MeasureScreenshotLevel(const CScreenshotsArea& area, const CSRect& screenshot, int headerBottom);

// For the length of an analysis, in its thread. Areas that overlap have mostly the same frames.
void CreateScreenshotLevelsCache();
void DestroyScreenshotLevelsCache();

}
