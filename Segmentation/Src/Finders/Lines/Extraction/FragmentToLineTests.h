#pragma once

#include "Finders/Lines/Extraction/LineRecord.h"

namespace Folian {

class CLinesExtractionContext;

// Questions whether a fragment belongs to a line.

// Whether the fragment fits the kernel and continues the line sideways. `ignoreGap` asks for the kernel only.
bool CanJoinLine(const CLinesExtractionContext& context, const CLineDocumentModelObject& line,
    const CWordFragment& fragment, bool ignoreGap);

// Whether the fragment is a mark above or below a word of the line.
bool IsFragmentOfRecord(
    const CLinesExtractionContext& context, const CWordFragment& fragment, const CLineRecord& record);

// How well it fits the line as a small mark, such as punctuation. It is none below `MinMarkFit`.
constexpr CQuality MinMarkFit = 341;
CQuality CalculateMarkFit(
    const CLinesExtractionContext& context, const CWordFragment& fragment, const CLineRecord& record);

// Whether no other fragment stands between them. Words of a text layer always are free.
bool IsWayToLineFree(const CLinesExtractionContext& context, const CWordFragment& fragment, const CLineRecord& record);

}
