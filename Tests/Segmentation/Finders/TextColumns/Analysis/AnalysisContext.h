#pragma once

#include "Finders/PageCuts/RxycPage.h"
#include "Finders/TextColumns/Analysis/ContextObjects.h"
#include "Finders/TextColumns/Context.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include "Support/FakeRecognizer.h"
#include "Support/PageMaker.h"
#include <ExtractedObjects.h>
#include <RegionTools.h>

namespace Support {

// What an analysis of text columns works on, made of a drawn page:
//
//     maker.AddColumn(100, 100, 700, 8);
//     const Support::CAnalysisContext context(maker);
//     CSplitPointsFinder(context.Context).FindSplitPoints(splitPoints);
class CAnalysisContext {
public:
    // Without an area the whole page is analysed.
    explicit CAnalysisContext(const CPageMaker& maker, const Image::IRegion* region = nullptr)
        : Page(maker.Build()),
          Area(region != nullptr ? Kst::CPtr<const Image::IRegion>(region)
                                 : Folian::CreateRegion(Page->GetExtractedObjects()->GetPageRect())),
          Context(Area.Ptr(), createRxycPage().Ptr(), Page.Ptr(), createRecognizer().Ptr(), false, false, false) {}

    const Kst::CPtr<Scrivo::IPageObjects> Page;
    const Kst::CPtr<const Image::IRegion> Area;
    Folian::TextColumnAnalysis::CContext Context;

private:
    // It reads nothing.
    static Kst::CPtr<Folian::IPageRecognizer> createRecognizer() {
        const Kst::CPtr<CFakeRecognizer> recognizer = new CFakeRecognizer;
        recognizer->Text = new Folian::CRecognizedText;
        return recognizer;
    }
    Kst::CPtr<Folian::CRxycPage> createRxycPage() const {
        return new Folian::CRxycPage(Area.Ptr(), Page->GetExtractedObjects(), Page->GetPageInfo(), {}, true);
    }
};

}
