#include "Models/SpecialPages/TwinTablesModelInstance.h"
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include "Models/Framework/DocumentModelContext.h"
#include <PageObjectsSource.h>
#include <RegionTools.h>

namespace Folian {

CTwinTablesModelInstance::CTwinTablesModelInstance(const CDocumentModelContext& context,
    CTwinTablesDocumentModelObject* twinTables, const CParagraphs& paragraphsAbove, const CParagraphs& paragraphsBelow,
    CQuality quality)
    : CDocumentModelInstance(context, quality),
      twinTables(twinTables),
      paragraphsAbove(paragraphsAbove),
      paragraphsBelow(paragraphsBelow) {
    Kst::Check(twinTables != nullptr);
}

CTwinTablesModelInstance::~CTwinTablesModelInstance() = default;

void CTwinTablesModelInstance::GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const {
    objects.Add(twinTables.Ptr());
    for (const CParagraphs* paragraphs : {&paragraphsAbove, &paragraphsBelow}) {
        for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : *paragraphs)
            objects.Add(paragraph.Ptr());
    }
}

Kst::CPtr<CFoundLayout> CTwinTablesModelInstance::CreateFoundLayout() const {
    CFoundLayoutCreator creator(GetPageObjects()->GetExtractedObjects());
    for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : paragraphsAbove)
        creator.AddDocumentModelObject(paragraph.Ptr(), GetAnalysedArea());
    creator.AddDocumentModelObject(twinTables.Ptr(), GetAnalysedArea());
    for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : paragraphsBelow)
        creator.AddDocumentModelObject(paragraph.Ptr(), GetAnalysedArea());
    return creator.GetLayout();
}

Kst::CPtr<const Image::IRegion> CTwinTablesModelInstance::CreateRegion() const {
    CSRect rect = twinTables->GetRect();
    for (const CParagraphs* paragraphs : {&paragraphsAbove, &paragraphsBelow}) {
        for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : *paragraphs)
            rect.UnionRect(paragraph->GetRect());
    }
    return IntersectRegions(*Folian::CreateRegion(rect), *GetAnalysedArea());
}

}
