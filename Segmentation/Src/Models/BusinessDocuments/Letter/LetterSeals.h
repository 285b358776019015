#pragma once

#include "Models/BusinessDocuments/Letter/BusinessLetter.h"
#include "Objects/Marks/HandwrittenMarkDocumentModelObject.h"

namespace Folian {

using CHandwrittenMarkObjects = Kst::CArray<Kst::CPtr<CHandwrittenMarkDocumentModelObject>>;

// Seals and signatures of the page. Where handwriting is searched, the marks get what is neither.
void FindLetterSeals(const CDocumentModelContext& context, CBusinessLetter& letter, CHandwrittenMarkObjects& marks);

// Makes one of neighbours that no paragraph separates, takes away what stands inside another one and what is small, and
// the paragraphs that were read on seals and signatures.
void TidyLetterSeals(CBusinessLetter& letter);

}
