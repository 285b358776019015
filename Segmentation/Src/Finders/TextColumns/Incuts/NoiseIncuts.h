#pragma once

#include "Finders/TextColumns/Incuts/IncutBuilder.h"

namespace Folian {

class CWordFragment;

// Finds the incuts among what no text line holds: pictures, logos, large initials. Such fragments are joined to groups.
// What can be told apart in a group becomes an incut of its own, else the group does, unless text runs through it.
class CNoiseIncutsFinder {
public:
    // `cutsAtObjects`: pictures of the source document must show most of themselves beside its text.
    CNoiseIncutsFinder(const CIncutsSearch& search, bool cutsAtObjects);

    void Find(Kst::CArray<CTextColumnIncut>& incuts) const; // appends

private:
    using CRects = Kst::CArray<CSRect>;
    using CFlags = Kst::CArray<bool>;
    struct CFragments;

    const CIncutsSearch& search;
    const CIncutBuilder builder;
    const bool cutsAtObjects;
    const int resolution;

    CRects findGroups() const;
    bool isSelected(const CWordFragment& fragment) const;
    static void uniteOverlapping(const CFragments& fragments, CFlags& isUsed, CRects& groups);
    bool growGroup(const CFragments& fragments, bool isDown, CFlags& isUsed, int index, CRects& groups) const;
    bool canJoin(const CSRect& rect, int index, const CRects& groups) const;
    bool isCrossedByLine(const CSRect& group) const;

    void findObjectIncuts(const CRects& groups, Kst::CArray<CTextColumnIncut>& incuts) const;
    bool buildObjectIncut(const CSRect& objectRect, CTextColumnIncut& incut) const;
    void cutLinesOut(const CSRect& objectRect, CTextColumnIncut& incut) const;
    bool isFreeOfText(const CTextColumnIncut& incut) const;

    void findRasterImageIncuts(const CRects& groups, Kst::CArray<CTextColumnIncut>& incuts) const;
    bool buildRasterImageIncut(const CSRect& objectRect, CTextColumnIncut& incut) const;
    bool trim(const CSRect& obstacle, bool isLeft, CSRect& rect) const;

    bool isPartOfText(const CSRect& objectRect) const;
    bool buildGroupIncut(const CSRect& group, CTextColumnIncut& incut) const;
    CSRect widenToText(const CSRect& rect) const;
    CSRect addNeighbours(CSRect rect) const;
    TIncutSide findSide(const CSRect& rect) const;
};

}
