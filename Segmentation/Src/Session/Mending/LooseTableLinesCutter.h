#pragma once

#include "Session/Mending/NewBlocks.h"
#include <PageObjectsSource.h>

namespace Folian {

class CFoundTableBlock;
class IFoundLayoutTranslatorSession;

// Leaves out of a table the text above or below its rows that stands farther from them than they do from each other: a
// sentence that names the table, a title of what follows. So is a bar on dark ground below them, or the foot of the
// page below its rule. What a title parts becomes two tables.
class CLooseTableLinesCutter {
public:
    // The session finds the cells of a table.
    CLooseTableLinesCutter(Scrivo::IPageObjects* pageObjects, IFoundLayoutTranslatorSession* session);

    // Tells whether there are words now that belong to no block.
    bool Cut(CFoundLayout& foundLayout) const;

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    IFoundLayoutTranslatorSession* const session;

    bool cutLooseText(CFoundTableBlock& table, bool isBelow, CFoundBlocks& newTables) const;
};

}
