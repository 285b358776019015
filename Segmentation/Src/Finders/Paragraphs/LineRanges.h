#pragma once

#include "Finders/Paragraphs/ParagraphsContext.h"

namespace Folian {

struct CExtractedLines;
struct CLinesStatistics;

struct CLineRange {
    int First = 0;
    int Count = 0;

    int GetEnd() const { return First + Count; }
    bool operator==(const CLineRange&) const = default;
};

// Cuts the lines where a paragraph surely ends: at a rule, a change of inversion, spacing or letter size, a drop
// capital, or where lines stand side by side. Drop capitals that can belong to no paragraph move from the source to
// `releasedDropCaps`.
Kst::CArray<CLineRange> BuildLineRanges(const CParagraphsContext& context, const CLinesStatistics& statistics,
    CExtractedLines& source, CDropCaps& releasedDropCaps);

}
