/*
 * Gathers the lines of a running title and closes them into one sorted, measured whole. Lines may
 * be added in any order, and each one reopens the title; completing it checks their flags, sorts
 * them and grows the rectangle. Until then neither the lines nor the parts can be read.
 */
#include "Objects/Text/RunningTitleDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"

namespace Folian {

CRunningTitleDocumentModelObject::CRunningTitleDocumentModelObject(Scrivo::IPageObjects* pageObjects)
    : CDocumentModelObject(MOT_RunningTitle, pageObjects) {
}

CRunningTitleDocumentModelObject::~CRunningTitleDocumentModelObject() = default;

Kst::CPtr<CRunningTitleDocumentModelObject> CRunningTitleDocumentModelObject::Create(
    Scrivo::IPageObjects* pageObjects) {
    return new CRunningTitleDocumentModelObject(pageObjects);
}

void CRunningTitleDocumentModelObject::AddLine(CLineDocumentModelObject* line) {
    Kst::Check(line != nullptr);
    lines.Add(line);
    isComplete = false;
}

void CRunningTitleDocumentModelObject::Complete() {
    // Setting a flag later does not reopen the title, so both flags must be final here.
    for (const Kst::CPtr<CLineDocumentModelObject>& line : lines)
        Kst::Check(line->IsInverted() == isInverted && line->IsVertical() == isVertical);
    SortLinesByBaseLine(lines);
    CSRect rect = GetRect();
    rect.UnionRect(CSRect()); // an empty one becomes zero
    for (const Kst::CPtr<CLineDocumentModelObject>& line : lines)
        rect.UnionRect(line->GetRect());
    SetRect(rect);
    isComplete = true;
}

const CLineObjects& CRunningTitleDocumentModelObject::GetLines() const {
    Kst::Check(isComplete);
    return lines;
}

void CRunningTitleDocumentModelObject::CollectParts(Kst::CArray<const CDocumentModelObject*>& parts) const {
    // Goes through `GetLines`, so an incomplete title fails its check here too.
    for (const Kst::CPtr<CLineDocumentModelObject>& line : GetLines())
        parts.Add(line.Ptr());
}

}
