#include "Objects/Text/DropCapDocumentModelObject.h"
#include <RectTools.h>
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
    SetRect(UniteRects(GetRect(), fragment->GetRect()));
}

const Kst::CArray<Kst::CPtr<CWordFragment>>& CDropCapDocumentModelObject::GetFragments() const {
    Kst::Check(isFinished);
    return fragments;
}

}
