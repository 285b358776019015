#include "Objects/Text/Caption.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/LineMeasures.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"

namespace Folian {

CCaption::CCaption(const Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>& paragraphs) : paragraphs(paragraphs) {
    calculate();
}

CCaption::CCaption(CParagraphDocumentModelObject* paragraph) {
    Kst::Check(paragraph != nullptr);
    paragraphs.Add(paragraph);
    calculate();
}

CCaption::CCaption(const CCaption& other) = default;

CCaption::~CCaption() = default;

void CCaption::calculate() {
    Kst::Check(!paragraphs.IsEmpty());
    for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : paragraphs) {
        rect.UnionRect(paragraph->GetRect());
        lines.Append(paragraph->GetLines());
    }
    SortLinesByBaseLine(lines);
    kernelHeight = CalculateMedianKernelHeight(lines);
    interlineDistance = CalculateMedianInterlineDistance(lines);
}

}
