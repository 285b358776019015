#pragma once

#include "Models/ComplexPictures/PictureFraming.h"
#include "Models/ComplexPictures/PictureRegionGrowth.h"
#include "Models/ComplexPictures/PictureRegionSeeding.h"

namespace Folian {

// Makes the full region of a picture from a rough outline: with its frame, without bays, and with all that belongs to it
// on the page.
class CPictureRegionCompletion {
public:
    explicit CPictureRegionCompletion(const CComplexPicturesPage& page);

    // The source may be the picture's own region.
    void Complete(const Image::IRegion& source, CPictureRegion& picture);

    const CPictureFraming& GetFraming() const { return framing; }

private:
    const CComplexPicturesPage& page;
    const CPictureFraming framing;
    const CPictureRegionSeeding seeding;
    CPictureRegionGrowth growth;

    bool growOnce(CPictureRegion& picture);
};

// Fills the bays of a picture's outline as far as nothing is in the way: blocks of the text areas and, if wanted, words
// beside the picture. Answers whether there were any. With `framing`, the picture also gets its frame.
bool FillPictureBays(const CComplexPicturesPage& page, bool areWordsObstacles, CPictureRegion& picture,
    const CPictureFraming* framing = nullptr);

}
