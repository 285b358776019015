#include "Finders/Marks/DnnBasedHandwrittenMarkExtractor.h"

#include "Module/TaskOptions.h"
#include "Objects/Marks/HandwrittenMarkDocumentModelObject.h"
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

const CTaskOption<bool> areSignaturesBackwardCompatible(
    u"FL.Segmentation.BackwardCompatibleDnnDetectedSignatures", false);

THandwrittenMarkKind getKind(const CWordFragment& word) {
    if (!word.IsSignature())
        return HMK_HandwrittenText;
    return areSignaturesBackwardCompatible.GetValue() ? HMK_BackwardCompatibleSignature : HMK_Signature;
}

// Whether at least three quarters of the word's pixels lie in the area.
bool areThreeQuartersInside(const CWordFragment& word, const Image::IRegion& area) {
    const long long size = word.HasFreeShape() ? word.GetOwnRegion()->GetArea() : word.GetRect().Area();
    return GetObjectAreaInRegion(word, area) >= 3 * size / 4;
}

}

CDnnBasedHandwrittenMarkExtractor::CDnnBasedHandwrittenMarkExtractor(Scrivo::IPageObjects* pageObjects)
    : pageObjects(pageObjects) {
}

CDnnBasedHandwrittenMarkExtractor::~CDnnBasedHandwrittenMarkExtractor() = default;

void CDnnBasedHandwrittenMarkExtractor::Extract(
    const Image::IRegion* area, Kst::CArray<Kst::CPtr<CHandwrittenMarkDocumentModelObject>>& marks) {
    Kst::Check(area != nullptr);
    marks.DeleteAll();
    auto words = pageObjects->GetExtractedObjects()->GetHandwritingWords().FindInRect(CSRect(area->GetBoundingRect()));
    for (const CWordFragment* word : words) {
        if (!areThreeQuartersInside(*word, *area))
            continue;
        const Kst::CPtr<Image::IRegion> region = IntersectRegions(*word->GetRegion(), *area);
        if (region->IsEmpty())
            continue;
        const Kst::CPtr<CHandwrittenMarkDocumentModelObject> mark = new CHandwrittenMarkDocumentModelObject(
            region.Ptr(), word->GetQuality(), word->GetQuality(), pageObjects.Ptr());
        mark->SetKind(getKind(*word));
        marks.Add(mark);
    }
}

}
