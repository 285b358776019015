#pragma once

#include "Models/Framework/DocumentModelContext.h"
#include "Objects/Marks/SealSignatureDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"

namespace Folian {

// What is known of a letter. Its body is running text; everything else stands around it.
struct CBusinessLetter {
    int TextHeight = -1; // of the body's kernels, in pixels; the measure of everything
    CQuality BlackDensity; // share of black in the body's words
    Kst::CArray<CSRect> BodyRects; // by top

    Kst::CArray<Kst::CPtr<CTextColumnDocumentModelObject>> Columns; // of the body, by top
    Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>> Paragraphs; // outside the body
    CSealObjects Seals; // and signatures
};

}
