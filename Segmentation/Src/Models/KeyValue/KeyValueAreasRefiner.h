#pragma once

#include "Models/KeyValue/KeyValueAreasFinder.h"

namespace Folian {

// Corrects the tables of a form: cuts them where rules, white space or incuts divide them, and releases what is no row of
// a key and its value.
class CKeyValueAreasRefiner {
public:
    CKeyValueAreasRefiner(const CKeyValuePage& page, CKeyValueTablesMaker& tablesMaker)
        : page(page), tablesMaker(tablesMaker) {}

    void Refine(CKeyValueAreas& areas);

private:
    // What a table becomes: smaller tables, and text that does not belong to one.
    struct CDivision {
        CRects Tables;
        CRects Texts;

        bool IsEmpty() const { return Tables.IsEmpty() && Texts.IsEmpty(); }
    };

    const CKeyValuePage& page;
    CKeyValueTablesMaker& tablesMaker;
    CRects releasedTexts;

    // Each pass divides a table or, when it answers false, leaves it as it is.
    template <class TPass> void apply(TPass pass, CRects& tables);
    bool splitAtRules(const CSRect& table, CDivision& division) const;
    bool splitAtTallGaps(const CSRect& table, CDivision& division) const;
    bool cutAroundIncut(const CSRect& table, const CTextColumnIncut& incut, CDivision& division) const;
    bool splitAtKeysWithoutValues(const CSRect& table, CDivision& division) const;
    bool cutOffNarrowFirstLine(const CSRect& table, CDivision& division) const;
    bool splitAtUnkeyedValueLines(const CSRect& table, CDivision& division) const;
    bool releaseRunningTextLines(const CSRect& table, CDivision& division) const;
    bool splitByStructureRows(const CSRect& table, CDivision& division) const;

    void cutBetweenRules(int from, int to, int& cursor, CDivision& division) const;
    CSRect clipBesideIncut(const CSRect& rect, const CTextColumnIncut& incut) const;
    bool isRuleNear(int top, int bottom) const;
    int findGapWidth(const CSRect& rows, int mergeDistance) const;
    void addChunk(const CSRect& chunk, CDivision& division) const;
    bool isLeadByMark(int top, int bottom) const;
    bool finish(const CSRect& table, int cursor, CDivision& division) const;
};

}
