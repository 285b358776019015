#pragma once

#include "Models/ComplexPictures/ComplexPicturesPage.h"
#include <HashTable.h>

namespace Folian {

// Tells which badly read words run along the margin of the page and nowhere else: text of another page, or the shadow
// of the binding, that is no part of a picture. Each word is judged once.
class CMarginTexts {
public:
    explicit CMarginTexts(const CComplexPicturesPage& page) : page(page) {}

    bool IsMarginText(const CWordFragment& word);

private:
    const CComplexPicturesPage& page;
    Kst::CHashTable<const CWordFragment*> marginTexts;
    Kst::CHashTable<const CWordFragment*> otherWords;

    bool isAtMargin(const CWordFragment& word, int marginWidth, int marginHeight) const;
};

}
