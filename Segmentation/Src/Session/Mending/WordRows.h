#pragma once

#include "Session/Mending/NewBlocks.h"
#include <ExtractedObjects.h>
#include <Rect.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

// The words of one height, from left to right.
struct CWordRow {
    CSRect Rect;
    Kst::CArray<CSRect> Words;

    void Add(const CWordRow& row);
};

// The lines of the page from top to bottom, however far the words of one stand apart.
Kst::CArray<CWordRow> FindWordLines(const CWordFragments& pageWords);

// A table with these rows, whose columns are parted by the gaps, which are in their order.
Kst::CPtr<CFoundBlock> MakeTableOfWords(
    const Kst::CArray<CWordRow>& rows, const Kst::CArray<CShortInterval>& columnGaps);

// Takes them out of the texts of the layout, but for those that something else meets.
void TakeTablesFromTexts(const CFoundBlocks& tables, const Scrivo::IPageObjects& page, CFoundLayout& layout);

}
