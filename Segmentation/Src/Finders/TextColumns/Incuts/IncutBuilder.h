#pragma once

#include "Finders/TextColumns/Incuts/IncutsSearch.h"

namespace Folian {

// The text beside something, as far as it lies in the same rows of the column.
struct CSideTexts {
    CSRect Left;
    CSRect Right;
};
CSideTexts FindSideTexts(const CIncutsSearch& search, const CSRect& rect);

// Makes incuts of candidates. What belongs to the incut and what to the column is told by the text beside the
// candidate, by the text outside the column, and by the white at its ends. The operations answer false for what is no incut.
class CIncutBuilder {
public:
    explicit CIncutBuilder(const CIncutsSearch& search) : search(search) {}

    bool Build(const CIncutCandidate& candidate, TIncutSource source, CTextColumnIncut& incut) const;
    // Makes an incut that reaches from the edge of the column over the whole object.
    bool BuildAtEdge(const CSRect& objectRect, TIncutSide side, CTextColumnIncut& incut) const;

private:
    const CIncutsSearch& search;

    bool hasContent(const CIncutCandidate& candidate) const;
    bool hasTextBeside(const CIncutCandidate& candidate) const;
    bool isWidthAllowed(int width, int candidateWidth) const;
    bool isSingleFragment(const CSRect& rect) const;

    bool buildBox(const CIncutCandidate& candidate, CTextColumnIncut& incut) const;
    bool buildAtSide(const CIncutCandidate& candidate, TIncutSide side, CTextColumnIncut& incut) const;
    TIncutSide findSideByText(const CIncutCandidate& candidate) const;
    TIncutSide findSideByGaps(const CIncutCandidate& candidate) const;
    int measureWhiteGap(const CSRect& band, int y) const;
};

}
