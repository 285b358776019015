/*
 * Takes from a page the facts on which the rating of its tables depends; the lines and the
 * remaining options are left as they are.
 */
#include "Finders/Tables/TableQualityCalculator.h"

#include <PageKind.h>

namespace Folian {

void CTableQualityCalculatorParams::SetPage(Scrivo::IPageObjects* pageObjects) {
    const Scrivo::IPageInfo& pageInfo = *pageObjects->GetPageInfo();
    PageObjects = pageObjects;
    // Qualified, since the field hides the function of the same name.
    IsDigitalPage = Folian::IsDigitalPage(pageInfo);
    IsSourceImagePhoto = pageObjects->IsSourceImagePhoto();
    HasTextLayer = pageObjects->GetTextLayer() != nullptr;
    LanguageKind = pageInfo.GetLanguageKind();
}

IExtractedObjects* CTableQualityCalculatorParams::GetExtractedObjects() const {
    Kst::Check(PageObjects != nullptr);
    return PageObjects->GetExtractedObjects();
}

}
