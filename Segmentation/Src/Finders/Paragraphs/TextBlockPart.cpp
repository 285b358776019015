/*
 * Holds the lines of a growing text block with their united rectangle and finds those that lie in
 * a given rectangle. Merging moves the lines of two parts into a new one. The index of places is
 * made only when a query on a larger part needs it, and has to follow every change of the lines.
 */
#include "Finders/Paragraphs/TextBlockPart.h"

#include <RectObjects.h>
#include <RectTools.h>
#include <utility>

namespace Folian::TextBlockBuilder {

CTextBlockPart::CTextBlockPart(CLineFragment* line) : CRectangularObject(line->GetRect()) {
    lines.Add(line);
}

CTextBlockPart::CTextBlockPart(CTextBlockPart&& first, CTextBlockPart&& second)
    : CRectangularObject(UniteRects(first.GetRect(), second.GetRect())), lines(std::move(first.lines)) {
    checkFlags(*second.lines.First());
    lines.Append(second.lines);
    // The index of the first part is kept and gets only the lines of the second one. Without it
    // none is made here, even if the second part has one.
    if (first.linesMap != nullptr) {
        linesMap = std::move(first.linesMap);
        for (const CLineFragment* line : second.lines)
            linesMap->AddObject(line);
    }
    second.lines.FreeBuffer();
    second.linesMap.Reset();
}

void CTextBlockPart::AddLine(CLineFragment* line) {
    checkFlags(*line);
    lines.Add(line);
    // The index lacks the new line, so it is dropped and the next query makes another.
    linesMap.Reset();
    SetRect(UniteRects(GetRect(), line->GetRect()));
}

void CTextBlockPart::checkFlags(const CLineFragment& line) const {
    Kst::Check(line.IsInverted() == lines.First()->IsInverted() && line.IsVertical() == lines.First()->IsVertical());
}

const CRectangularAreasMapBody& CTextBlockPart::getLinesMap() const {
    if (linesMap == nullptr) {
        linesMap.Reset(new CRectangularAreasMapBody(lines.Size()));
        for (const CLineFragment* line : lines)
            linesMap->AddObject(line);
    }
    return *linesMap;
}

void CTextBlockPart::GetLinesInRect(const CSRect& rect, Kst::CArray<CLineFragment*>& found) const {
    if (lines.Size() > MaxLinesWithoutMap) {
        CollectObjectsIntersectingRect(getLinesMap(), rect, found);
        return;
    }
    for (CLineFragment* line : lines) {
        if (DoRectsOverlap(line->GetRect(), rect))
            found.Add(line);
    }
}

Kst::CPtr<CTextBlockPart> CMergedTextBlockCreator::CreateMergedObject(CTextBlockPart& a, CTextBlockPart& b) const {
    return new CTextBlockPart(std::move(a), std::move(b));
}

}
