#pragma once

#include "Models/BusinessDocuments/Letter/BusinessLetter.h"

namespace Folian {

// How well a page fits the picture of a letter, seen from four sides.

// The body begins in the upper part, and what stands around it is little and keeps its distance.
CQuality CalculateLetterLayoutQuality(const CDocumentModelContext& context, const CBusinessLetter& letter);

// No text of the page is left out.
CQuality CalculateLetterTextQuality(const CDocumentModelContext& context, const CBusinessLetter& letter);

// The body is columns of good text, and the other texts are no parts of it.
CQuality CalculateLetterColumnsQuality(const CDocumentModelContext& context, const CBusinessLetter& letter);

// No rules run on beyond the text beside them, or stand in groups as in a table.
CQuality CalculateLetterSeparatorsQuality(const CDocumentModelContext& context, const CBusinessLetter& letter);

}
