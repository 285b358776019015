#pragma once

#include <AnalysisParams.h>
#include <PageObjectsSource.h>
#include <Region.h>

namespace Folian {

class CFoundLayout;
class IFoundLayoutTranslatorSession;
class IPageRecognizer;

// Mends what the best reading of a page left behind: words in no block, tables taken for text and text taken for tables,
// rows outside of their table, pictures in pieces.
class CLayoutMender {
public:
    // The session finds the cells of a table.
    CLayoutMender(Scrivo::IPageObjects* pageObjects, const Image::IRegion* area, IPageRecognizer* recognizer,
        const IPageAnalysisParams* params, IFoundLayoutTranslatorSession* session);
    ~CLayoutMender();

    void Mend(CFoundLayout& foundLayout) const;

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<const Image::IRegion> area;
    const Kst::CPtr<IPageRecognizer> recognizer;
    const Kst::CPtr<const IPageAnalysisParams> params;
    IFoundLayoutTranslatorSession* const session;
};

}
