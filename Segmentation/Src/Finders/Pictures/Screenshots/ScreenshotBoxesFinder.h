#pragma once

#include <SeparatorsBox.h>

namespace Folian {

class CScreenshotButtonsFinder;
class CScreenshotOutlines;
class CScreenshotsArea;

struct CScreenshotBoxes {
    Kst::CArray<CSeparatorsBox> Closed;
    Kst::CArray<CSeparatorsBox> Open; // covered only in part, but with a button inside
};

// Finds what may be the frames of windows: boxes of rules and edges, and large marks with such an outline.
class CScreenshotBoxesFinder {
public:
    CScreenshotBoxesFinder(const CScreenshotsArea& area, const CScreenshotOutlines& outlines);

    CScreenshotBoxes Find() const;

private:
    using CBoxes = Kst::CArray<CSeparatorsBox>;

    const CScreenshotsArea& area;
    const CScreenshotOutlines& outlines;

    void buildSeparatorsBoxes(CBoxes& boxes) const;
    void buildBoxesOfMarks(CBoxes& boxes) const;
    void removeOpenBoxesWithoutButtons(const CBoxes& closedBoxes, CBoxes& boxes) const;
    void removeBoxesOfWrongSize(CBoxes& boxes) const;
};

}
