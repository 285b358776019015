#pragma once

#include "Models/Framework/DocumentModelContext.h"
#include "PageArea.h"

namespace Folian::CompoundPageDocumentModelGenerator {

// The text of page areas. What is made is appended to the objects.

using CPageAreaObjects = Kst::CPointerArray<CPageAreaObject>;

// A line of one word, with the kernel of that.
Kst::CPtr<CLineFragment> CreateOneWordLine(CWordFragment& word, bool isCjkPage);

// The words in the area joined to lines.
void CollectAreaLines(const CDocumentModelContext& context, const CPageAreaClip& clip, CPageAreaObjects& objects);
// The lines of the area joined to blocks.
void CollectAreaTextBlocks(const CDocumentModelContext& context, const CPageArea& area, CPageAreaObjects& objects);

// What a part of the area gets of a line or block that crosses its border.
void CutLine(const CLineFragment& line, bool isCjkPage, const CPageAreaClip& clip, CPageAreaObjects& objects);
void CutTextBlock(const CAdditionalTextBlock& block, const CPageAreaClip& clip, CPageAreaObjects& objects);

// Sets the text height and the line spacing, which must be unknown.
void MeasureAreaText(const CDocumentModelContext& context, CPageArea& area);

}
