#pragma once

#include <DebugInfoLogger.h>
#include <PageObjectsSource.h>

namespace Folian {

class CFoundLayout;
class CFoundTableBlock;
class CLineFragment;
class IFoundLayoutTranslatorSession;

// Takes a title into the table without rules below it when nothing but a rule stands between them: it is the first row.
class CTableTitlesJoiner : private CDebugInfoLogger {
public:
    // The session finds the cells of a table.
    CTableTitlesJoiner(Scrivo::IPageObjects* pageObjects, IFoundLayoutTranslatorSession* session);

    void Join(CFoundLayout& foundLayout) const;

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    IFoundLayoutTranslatorSession* const session;

    const CLineFragment* findTitle(const CFoundTableBlock& table) const;
    bool canBePartOf(const CFoundTableBlock& table, const CSRect& newRect) const;
};

}
