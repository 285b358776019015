#pragma once

#include "Finders/Tables/Headers/VexlorHeaderBorder.h"
#include <Object.h>

namespace Folian {

class IExtractedObjects;

// In a header closed off by a border, a heading often stands above or beside its subdivisions with nothing but white
// between them. This makes cuts of that white: where a rule begins inside the header, between it and the next text.
class CVexlorHeaderWhiteSplitPointsCreator {
public:
    CVexlorHeaderWhiteSplitPointsCreator(const CVexlorHeaderArea& area, const IExtractedObjects& extractedObjects)
        : area(area), extractedObjects(extractedObjects) {}

    void Create(CSplitPoints& splitPoints) const; // appends cuts in the direction of the border

    // Left headers only: the white before the text that a part of a horizontal cut begins in. The index is that of the
    // cut. Empty when there is none or when a rule already stands there.
    CShortInterval FindGapBeforeText(const CSRect& part, int index) const;

private:
    const CVexlorHeaderArea area;
    const IExtractedObjects& extractedObjects;

    void addSplitPointBefore(const CSRect& part, int index, int gap, bool isCrossed, CSplitPoints& splitPoints) const;
    void addSplitPointAfter(const CSRect& part, int index, int gap, CSplitPoints& splitPoints) const;
    void addSplitPoint(const CShortInterval& depth, CSplitPoints& splitPoints) const;
    CSRect findText(const CShortInterval& depth, int index) const;
    const CSplitPoint* findRuleBeside(const CSRect& part, int index, int step) const;
};

}
