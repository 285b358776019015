/*
 * Presents a numbered page as one instance made of four pieces: the number column and the
 * instances of header, footer and main text. Questions about the pieces are passed on to them and
 * the answers gathered in one order, top, bottom, main, with the numbers handled ahead of them
 * where they take part.
 */
#include "Models/BusinessDocuments/LegalPreprintedDocumentModelInstance.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include "FoundLayout/FoundTextBlock.h"
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <RegionTools.h>
#include <TextOrientation.h>

namespace Folian {

CLegalPreprintedDocumentModelInstance::CLegalPreprintedDocumentModelInstance(const CDocumentModelContext& context,
    const Kst::CPtr<CNumberingColumnDocumentModelObject>& numberingColumn, const CPart& top, const CPart& bottom,
    const CPart& main, CQuality quality)
    : CDocumentModelInstance(context, quality), numberingColumn(numberingColumn), top(top), bottom(bottom), main(main) {
    // The other methods dereference these pointers without a test, so a missing piece has to be
    // caught here.
    Kst::Check(numberingColumn != nullptr && top != nullptr && bottom != nullptr && main != nullptr);
}

CLegalPreprintedDocumentModelInstance::~CLegalPreprintedDocumentModelInstance() = default;

Kst::CPtr<Scrivo::ITextOrientation> CLegalPreprintedDocumentModelInstance::GetTextOrientation() const {
    return main->GetTextOrientation();
}

void CLegalPreprintedDocumentModelInstance::CollectWrappedInstances(
    Kst::CArray<const CDocumentModelInstance*>& instances) const {
    // The pointers are borrowed: this instance holds the parts, and the caller mustn't keep them
    // longer than it lives.
    for (const CPart& part : {top, bottom, main})
        instances.Add(part.Ptr());
}

void CLegalPreprintedDocumentModelInstance::GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const {
    objects.Add(numberingColumn);
    for (const CPart& part : {top, bottom, main})
        part->GetObjects(objects);
}

Kst::CPtr<CFoundLayout> CLegalPreprintedDocumentModelInstance::CreateFoundLayout() const {
    IExtractedObjects* const extractedObjects = GetPageObjects()->GetExtractedObjects();
    // The numbers get a layout of their own, which is then added as one unit, whereas the parts
    // below are added block by block.
    CFoundLayoutCreator numbersCreator(extractedObjects);
    numbersCreator.AddTextRegion(numberingColumn->GetRegion(), GetAnalysedArea(), 0, FTK_NotAnalysed);
    CFoundLayoutCreator creator(extractedObjects);
    creator.AddLayout(numbersCreator.GetLayout().Ptr(), AM_AsOne);
    for (const CPart& part : {top, bottom, main})
        creator.AddLayout(&part->GetFoundLayout(), AM_EachBlock);
    return creator.GetLayout();
}

Kst::CPtr<const Image::IRegion> CLegalPreprintedDocumentModelInstance::CreateRegion() const {
    // The qualifier is needed: inside the class the plain name means this very method, not the
    // free function that makes an empty region.
    const Kst::CPtr<Image::IRegion> region = Folian::CreateRegion();
    region->Unite(*numberingColumn->GetRegion());
    for (const CPart& part : {top, bottom, main})
        region->Unite(part->GetRegion());
    return region;
}

}
