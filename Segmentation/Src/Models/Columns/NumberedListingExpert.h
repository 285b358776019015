#pragma once

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class IPageRecognizer;

// Tells whether numbers belong to the lines beside them, as in the listing of a program: close lines of unequal lengths
// or in a monospaced font. They are read with their lines. On preprinted paper and beside running text they are a column
// of their own.
class CNumberedListingExpert {
public:
    // The recognizer may be null.
    CNumberedListingExpert(Scrivo::IPageObjects* pageObjects, IPageRecognizer* recognizer)
        : pageObjects(pageObjects), recognizer(recognizer) {}

    bool IsListing(const Image::IRegion& numbersArea, const Image::IRegion& textArea) const;

private:
    Scrivo::IPageObjects* const pageObjects;
    IPageRecognizer* const recognizer;
};

}
