#pragma once

#include "FoundLayout/ContainerFiller.h"

namespace Folian {

class CTableOfContentsDocumentModelObject;

// What the lines or paragraphs of one text have in common.
struct CTextMetrics {
    CSRect Rect; // around all of them
    int Height = 0; // median kernel height
    int Gap = -1; // median gap between lines, -1 when there is none
};

// Where a text is cut across into sections, because much white or a rule lies between them. Each becomes a block. Rules
// under a line of the text do not cut it.

// Finds the indices of the first paragraph of each section, and the count of paragraphs at the end. They ascend; two equal
// ones mean an empty section. A section is either light on dark or dark on light, and either vertical or not.
Kst::CArray<int> FindParagraphSectionBoundaries(
    const CContainerFiller& filler, const CFoundLayoutCreator::CParagraphs& paragraphs, const CTextMetrics& metrics);

// Finds the rows of each section, from top to bottom. Edges of inverted zones between the lines cut a table of contents, too.
Kst::CArray<CShortInterval> FindTableOfContentsSections(
    const CContainerFiller& filler, const CTableOfContentsDocumentModelObject& contents, const CTextMetrics& metrics);

}
