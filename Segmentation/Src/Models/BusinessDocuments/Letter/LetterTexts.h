#pragma once

#include "Models/BusinessDocuments/Letter/BusinessLetter.h"
#include "Objects/Text/AdditionalTextBlock.h"

namespace Folian {

// The texts around the body of a letter: address, references, greeting, names. First they are blocks of what stands
// outside the body, then the paragraphs of those that are text indeed and stand above or below the body.
void BuildLetterTextBlocks(const CDocumentModelContext& context, const CBusinessLetter& letter,
    Kst::CPointerArray<CAdditionalTextBlock>& blocks);
void BuildLetterParagraphs(const CDocumentModelContext& context, const Kst::CPointerArray<CAdditionalTextBlock>& blocks,
    CBusinessLetter& letter);

}
