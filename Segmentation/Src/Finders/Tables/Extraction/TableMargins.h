#pragma once

#include "Finders/Tables/Extraction/FoundTable.h"
#include <functional>
#include <PageObjectsSource.h>
#include <SeparatorVariant.h>

namespace Folian::TablesExtractor {

// Tells whether something stands to the left or right of a table, up to the edges of the area. Rows of a page that go on
// beside it are hardly a table.
class CTableMargins {
public:
    // Both must outlive the margins.
    CTableMargins(const Image::IRegion& area, const Scrivo::IPageObjects& pageObjects);

    // The text height is the median of all tables found.
    bool AreFree(const CSRect& rect, int textHeight) const;

    // Appends the horizontal rules that cross a table, or run out of it.
    using CCollectRules = std::function<void(const CSRect& tableRect, Kst::CArray<CSeparatorVariant>& rules)>;
    // A table in a frame that holds all its rules stays whatever is beside it.
    void RemoveTablesWithNeighbours(int textHeight, const CCollectRules& collectRules, CFoundTables& tables) const;

private:
    const Image::IRegion& area;
    const CSRect areaRect;
    const Scrivo::IPageObjects& pageObjects;
    const IExtractedObjects& extractedObjects;
    const int usualTextHeight;
    const CQuality minSmallWordQuality;

    bool hasContent(const CSRect& strip, int textHeight) const;
    bool hasWords(const CSRect& strip, int textHeight, int size) const;
    bool hasRules(const CSRect& strip, int size) const;
    CSRect getTrustedRect(int textHeight) const;
};

}
