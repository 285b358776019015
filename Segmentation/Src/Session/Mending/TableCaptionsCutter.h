#pragma once

#include <PageObjectsSource.h>
#include <PageRecognizer.h>

namespace Folian {

class CFoundLayout;
class CLineFragment;
class IFoundLayoutTranslatorSession;

// Leaves out of a table what stands above its rows and only names them: tabs on dark ground that end before it does, or
// a line far to the left of all rows, or a text with a number as "Table 3:".
class CTableCaptionsCutter {
public:
    // The session finds the cells of a table.
    CTableCaptionsCutter(
        Scrivo::IPageObjects* pageObjects, IPageRecognizer* recognizer, IFoundLayoutTranslatorSession* session);

    // Tells whether there are words now that belong to no block.
    bool Cut(CFoundLayout& foundLayout) const;

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<IPageRecognizer> recognizer;
    IFoundLayoutTranslatorSession* const session;

    CSRect findRowsBelowCaption(const CSRect& table) const;
    bool isNumbered(const CLineFragment& line) const;
};

}
