#include "Finders/Paragraphs/TextBlockPart.h"

namespace Folian::TextBlockBuilder {

CTextBlockPart::CTextBlockPart(CLineFragment* line) : CRectangularObject(line->GetRect()) {
    lines.Add(line);
}

CTextBlockPart::CTextBlockPart(const CTextBlockPart& first, const CTextBlockPart& second)
    : CRectangularObject(first.GetRect()) {
    lines.SetBufferSize(first.lines.Size() + second.lines.Size());
    lines.Append(first.lines);
    checkFlags(*second.lines.First());
    lines.Append(second.lines);
    CSRect rect = GetRect();
    rect.UnionRect(second.GetRect());
    SetRect(rect);
}

void CTextBlockPart::AddLine(CLineFragment* line) {
    checkFlags(*line);
    lines.Add(line);
    CSRect rect = GetRect();
    rect.UnionRect(line->GetRect());
    SetRect(rect);
}

void CTextBlockPart::checkFlags(const CLineFragment& line) const {
    Kst::Check(line.IsInverted() == lines.First()->IsInverted() && line.IsVertical() == lines.First()->IsVertical());
}

Kst::CPtr<CTextBlockPart> CMergedTextBlockCreator::CreateMergedObject(CTextBlockPart& a, CTextBlockPart& b) const {
    return new CTextBlockPart(a, b);
}

}
