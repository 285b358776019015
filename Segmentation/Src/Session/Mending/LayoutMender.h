#pragma once

#include <AnalysisParams.h>
#include <PageObjectsSource.h>
#include <Region.h>

namespace Folian {

class CFoundLayout;
class IPageRecognizer;

// Mends what the best reading of a page left behind: words in no block, tables taken for text and text taken for tables,
// pictures in pieces or joined with others.
class CLayoutMender {
public:
    CLayoutMender(Scrivo::IPageObjects* pageObjects, const Image::IRegion* area, IPageRecognizer* recognizer,
        const IPageAnalysisParams* params);
    ~CLayoutMender();

    void Mend(CFoundLayout& foundLayout) const;

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<const Image::IRegion> area;
    const Kst::CPtr<IPageRecognizer> recognizer;
    const Kst::CPtr<const IPageAnalysisParams> params;
};

}
