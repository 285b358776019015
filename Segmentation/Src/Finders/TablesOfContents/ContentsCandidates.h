#pragma once

#include "Finders/TablesOfContents/ContentsGroupsFinder.h"
#include "Objects/Text/LineMeasures.h"
#include <Quality.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CRxycPage;
class CWordFragment;
class IExtractedObjects;

// Where tables of contents are looked for, and how lines are extracted there.
struct CContentsArea {
    const Image::IRegion& Region;
    Scrivo::IPageObjects& PageObjects;
    CRxycPage* RxycPage; // or null
    bool IsRotatedImage;
    bool IsVerticallyMirroredImage;
};

// The lines that would be a table of contents around a gap.
struct CContentsCandidate {
    CSRect Rect;
    CLineObjects LeftLines;
    CLineObjects RightLines;
    CLineObjects MiddleLines; // these cross the gap, or are light among dark ones; by top and left

    CQuality StructureQuality;
    CQuality WhiteSeparatorsQuality;
    CQuality TextColumnQuality;
    CQuality GapEmptinessQuality;

    CQuality GetQuality() const {
        return StructureQuality * WhiteSeparatorsQuality * TextColumnQuality * GapEmptinessQuality;
    }
};

// Reads the lines of groups anew, on each side of the gap alone, and tells how well they look like titles and their page
// numbers.
class CContentsCandidatesBuilder {
public:
    using CCandidates = Kst::CPointerArray<CContentsCandidate>;

    CContentsCandidatesBuilder(const CContentsArea& area, const CContentsLines& lines);

    // Appends the likely ones, the best first.
    void Build(const CContentsGroupsFinder::CGroups& groups, CCandidates& candidates) const;

private:
    using CFragments = Kst::CArray<Kst::CPtr<CWordFragment>>;

    const CContentsArea& area;
    const CContentsLines& lines;
    const IExtractedObjects& extractedObjects;

    Kst::CPtrOwner<CContentsCandidate> buildCandidate(const CContentsGroup& group) const;
    bool sortLines(const CContentsGroup& group, CSRect& rect, CLineObjects& crossingLines) const;
    bool extractSideLines(const CSRect& side, CLineObjects& sideLines, CFragments& lostWords) const;
    bool extractMiddleLines(const CLineObjects& crossingLines, CLineObjects& middleLines, CFragments& lostWords) const;
    bool crossesByLeader(const CLineDocumentModelObject& line, const CShortInterval& column) const;
    CQuality calculateWhiteSeparatorsQuality(const CContentsCandidate& candidate) const;
    CQuality calculateGapEmptinessQuality(const CContentsCandidate& candidate) const;
};

}
