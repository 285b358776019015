#include "Objects/Text/DropCapDocumentModelObject.h"
#include <WordFragment.h>

namespace Folian {

CDropCapDocumentModelObject::CDropCapDocumentModelObject(Scrivo::IPageObjects* pageObjects)
    : CDocumentModelObject(MOT_DropCap, pageObjects) {
}

CDropCapDocumentModelObject::~CDropCapDocumentModelObject() = default;

Kst::CPtr<CDropCapDocumentModelObject> CDropCapDocumentModelObject::Create(Scrivo::IPageObjects* pageObjects) {
    return new CDropCapDocumentModelObject(pageObjects);
}

void CDropCapDocumentModelObject::AddFragment(CWordFragment* fragment) {
    Kst::Check(fragment != nullptr);
    fragments.Add(fragment);
    CSRect rect = GetRect();
    rect.UnionRect(fragment->GetRect());
    SetRect(rect);
}

const Kst::CArray<Kst::CPtr<CWordFragment>>& CDropCapDocumentModelObject::GetFragments() const {
    Kst::Check(isFinished);
    return fragments;
}

}
