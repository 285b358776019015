#pragma once

#include <Rect.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CFoundLayout;
class IPageRecognizer;

// Wide gaps and empty lines make several blocks of a program with numbered lines, even tables, and one or more of its
// numbers. They become one block again, so that each number is read with its line.
class CListingNumbersJoiner {
public:
    // Both must outlive it; the recognizer may be null.
    CListingNumbersJoiner(Scrivo::IPageObjects* pageObjects, IPageRecognizer* recognizer)
        : pageObjects(pageObjects), recognizer(recognizer) {}

    void Join(CFoundLayout& foundLayout) const;

private:
    Scrivo::IPageObjects* const pageObjects;
    IPageRecognizer* const recognizer;

    bool isListing(const CSRect& numbers, const CSRect& whole) const;
};

}
