#pragma once

#include "Finders/PageCuts/RxycBlock.h"
#include "Finders/PageCuts/RxycPage.h"
#include "Models/Columns/MultyColumn/ColumnsArea.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include <PageObjectsSource.h>

namespace Support {

inline Folian::CDocumentModelContext MakeContextWithPageCuts(Scrivo::IPageObjects* page) {
    Folian::CDocumentModelContext context = MakeContext(page);
    const Kst::CPtr<Folian::CRxycPage> rxycPage =
        new Folian::CRxycPage(context.GetAnalysedArea(), page->GetExtractedObjects(), page->GetPageInfo(), {}, true);
    context.SetRxycPage(rxycPage.Ptr());
    return context;
}

// A page as the ways to several columns see it. It is prepared, or the test sets what it needs.
struct CTestArea {
    explicit CTestArea(const CPageMaker& maker)
        : Page(maker.Build()), Context(MakeContextWithPageCuts(Page.Ptr())), Area(Context) {}

    const Kst::CPtr<Scrivo::IPageObjects> Page;
    const Folian::CDocumentModelContext Context;
    Folian::CColumnsArea Area;
};

// Columns of equal width between x = 100 and x = 1500, 40 pixels apart.
inline void AddEvenColumns(CPageMaker& maker, int count, int top = 100, int linesCount = 20) {
    for (int i = 0; i < count; i++)
        maker.AddColumn(100 + i * 1440 / count, top, 60 + (i + 1) * 1440 / count, linesCount);
}

}
