#pragma once

#include "Finders/Pictures/Screenshots/ScreenshotBoxesFinder.h"
#include "Finders/Pictures/Screenshots/ScreenshotHeaderFinder.h"
#include <Object.h>
#include <WordFragment.h>

namespace Sidelo {
class IDocumentImage;
}

namespace Folian {

class CScreenshotDocumentModelObject;

// Makes screenshots of the frames that have a header and hold the right kind of text, and of the images of the source
// document that show such a frame.
class CScreenshotCandidatesFinder {
public:
    using CScreenshots = Kst::CArray<Kst::CPtr<CScreenshotDocumentModelObject>>;

    CScreenshotCandidatesFinder(
        const CScreenshotsArea& area, const CScreenshotOutlines& outlines, CScreenshotBoxes& boxes);

    void Find(CScreenshots& screenshots); // appends

private:
    using CScreenshotRef = Kst::CPtr<CScreenshotDocumentModelObject>;

    // The frame that an image of the source document shows.
    struct CMatch {
        int BoxIndex = -1;
        Sidelo::IDocumentImage* Image = nullptr;
        const CInvertedZone* HeaderZone = nullptr;
    };
    struct CHeader {
        CSRect Rect;
        CQuality Quality;
        bool IsFound = false; // as a band of its own colour
        bool HasZone = false;
    };

    const CScreenshotsArea& area;
    const CScreenshotOutlines& outlines;
    CScreenshotBoxes& boxes;
    const CScreenshotHeaderFinder headerFinder;
    const bool hasTextLayer;
    bool areBoxesSearched;

    void buildFromPictureWords(CScreenshots& screenshots);
    CScreenshotRef buildFromPictureWord(CWordFragment& word);
    CScreenshotRef buildFromBox(const CSeparatorsBox& box) const;
    CScreenshotRef build(const CSRect& frame, const CSeparatorsBox& box, const CHeader& header,
        CWordFragment* pictureWord, Sidelo::IDocumentImage* image) const;

    CMatch matchImageToBox(const CWordFragment& word);
    bool buildBoxAroundRect(const CSRect& rect, CSeparatorsBox& box) const;
    bool buildLooseBox(const CSRect& rect, CSeparatorsBox& box) const;
    void findVerticalSide(const CSRect& strip, CSeparatorsBoxSide& side) const;
    void findHorizontalSide(const CSRect& strip, bool isAtTop, CSeparatorsBoxSide& side) const;

    CSRect getImageRect(const Sidelo::IDocumentImage& image) const;
    CQuality rateBody(int height, int headerHeight) const;
    bool hasCoveringWord(const CSRect& box) const;
    bool isSameRect(const CSRect& a, const CSRect& b) const;
};

}
