#pragma once

#include <Array.h>
#include <Object.h>

namespace Folian {

class CParagraphDocumentModelObject;
class CRectangularArea;

// Finds the paragraphs above and below a picture, table or chart that are its captions.
class CCaptionsFinder {
public:
    using CParagraphs = Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>;

    CCaptionsFinder(const CRectangularArea& object, const CParagraphs& paragraphs, int textHeight, int resolution);

    void FindCaptions(const CParagraphs& candidates, CParagraphs& above, CParagraphs& below) const;

    // The paragraphs that may be a caption of any of the objects.
    static void SelectCaptionCandidates(
        const Kst::CArray<const CRectangularArea*>& objects, const CParagraphs& paragraphs, CParagraphs& candidates);
};

}
