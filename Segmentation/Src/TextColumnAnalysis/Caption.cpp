#include "TextColumnAnalysis/Caption.h"
#include "Lines/LineDocumentModelObject.h"
#include "Lines/LineMeasures.h"
#include "Paragraphs/ParagraphDocumentModelObject.h"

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
