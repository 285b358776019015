#pragma once

#include "PageAreaText.h"

namespace Folian::CompoundPageDocumentModelGenerator {

// Gives a new page area its objects and measures its text. The whole area finds them on the page; a part takes over those
// of its parent and cuts what crosses its border.
class CPageAreaFiller {
public:
    // The context must outlive the filler.
    explicit CPageAreaFiller(const CDocumentModelContext& context) : context(context) {}

    void Fill(CPageArea& area) const; // once

private:
    const CDocumentModelContext& context;

    void takeParentObjects(unsigned kinds, CPageArea& area) const;
    void takeParentTablesOrCharts(TPageAreaObjectType type, CPageArea& area) const;
    void cutObject(const CPageAreaObject& object, const CPageAreaClip& clip, CPageAreaObjects& parts) const;
};

}
