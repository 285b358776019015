#pragma once

#include "Finders/TextColumns/Incuts/IncutsSearch.h"
#include <SeparatorVariant.h>

namespace Folian {

// Finds vertical separators with text on both sides that cut a part off a column: a rule, a row of dots, the edge of a
// shaded area, a white gap. Bars at its ends tell on which side that part lies, and how far it goes.
class CSeparatorCandidatesFinder {
public:
    explicit CSeparatorCandidatesFinder(const CIncutsSearch& search) : search(search) {}

    CIncutCandidates Find(TSeparatorKind kind) const;

private:
    // A separator with the horizontal ones that meet it, which all run to one side.
    struct CFrame {
        CSeparatorVariant Separator;
        CSeparatorVariant TopBar; // these may be empty
        CSeparatorVariant BottomBar;
        TIncutSide Side = IS_None;
    };
    // How much text stands on each side of a line through some rows.
    struct CTextWeights {
        long long Left = 0;
        long long Right = 0;
    };
    using CSeparators = Kst::CArray<CSeparatorVariant>;

    const CIncutsSearch& search;

    CSeparators collectSeparators(TSeparatorKind kind) const;
    bool isRejected(const CSeparatorVariant& separator) const;
    bool isBesideNoise(const CSeparatorVariant& separator) const;
    bool isEdgeOfShadedArea(const CSeparatorVariant& separator) const;
    bool isBetweenTexts(const CSeparatorVariant& separator) const;
    CTextWeights weighTexts(const CShortInterval& rows, int x) const;
    int countTextRows(const CShortInterval& rows, int x, TIncutSide side) const;

    bool findBars(TSeparatorKind kind, CFrame& frame) const;
    bool hasTextBehindBars(const CFrame& frame) const;
    CIncutCandidate createCandidate(const CFrame& frame) const;
    int getLimit(const CFrame& frame, bool isTop) const;
    CSeparatorVariant findEndBar(const CFrame& frame, const CShortInterval& zone, bool isTop) const;
    int findWhiteRow(const CSRect& rect, bool isTop) const;
};

}
