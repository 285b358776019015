/*
 * Keeps the type and the page objects that document model objects have in common; a class without
 * parts can leave CollectParts as it is, which appends nothing.
 */
#include "Objects/DocumentModelObject.h"
#include <PageObjectsSource.h>

namespace Folian {

CDocumentModelObject::CDocumentModelObject(TDocumentModelObjectType type, Scrivo::IPageObjects* pageObjects)
    : type(type), pageObjects(pageObjects) {
    Kst::Check(pageObjects != nullptr);
}

CDocumentModelObject::~CDocumentModelObject() = default;

Scrivo::IPageObjects* CDocumentModelObject::GetPageObjects() const {
    return pageObjects.Ptr();
}

void CDocumentModelObject::CollectParts(Kst::CArray<const CDocumentModelObject*>&) const {
}

}
