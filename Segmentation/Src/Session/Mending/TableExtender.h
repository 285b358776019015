#pragma once

#include <Array.h>
#include <PageObjectsSource.h>

namespace Folian {

class CFoundBlock;
class CFoundLayout;
class CFoundTableBlock;
class CLineFragment;
class IFoundLayoutTranslatorSession;

// Takes a title into the table without rules below it when nothing but a rule stands between them: it is the first row.
// Rows that were left above or below the table follow it too, and columns that were left beside it.
class CTableExtender {
public:
    // The session finds the cells of a table.
    CTableExtender(Scrivo::IPageObjects* pageObjects, IFoundLayoutTranslatorSession* session);

    void Extend(CFoundLayout& foundLayout) const;

private:
    using CBlocks = Kst::CArray<const CFoundBlock*>;

    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    IFoundLayoutTranslatorSession* const session;

    const CLineFragment* findTitle(const CFoundTableBlock& table) const;
    CSRect addTitle(const CFoundTableBlock& table) const;
    CSRect addRows(const CFoundTableBlock& table, bool areBelow) const;
    CSRect addColumns(const CFoundTableBlock& table, const CSRect& page, bool areAfter) const;
    void grow(CFoundTableBlock& table, const CSRect& rect, const Kst::CArray<Kst::CPtr<CFoundBlock>>& blocks,
        CBlocks& emptyBlocks) const;
};

}
