#pragma once

#include <Array.h>
#include <Object.h>
#include <Rect.h>

namespace Folian {

class CParagraphDocumentModelObject;
class CRectangularArea;

// Finds the paragraphs above and below a picture, table or chart that are its captions: at most three lines, near the
// object, about as wide and set apart from other text.
class CCaptionsFinder {
public:
    using CParagraphs = Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>;

    // The paragraphs are all that are free, whether they are candidates or not.
    CCaptionsFinder(const CRectangularArea& object, const CParagraphs& paragraphs, int textHeight);

    // Each caption from top to bottom.
    void FindCaptions(const CParagraphs& candidates, CParagraphs& above, CParagraphs& below) const;

    // The paragraphs that may be a caption of any of the objects.
    static void SelectCaptionCandidates(
        const Kst::CArray<const CRectangularArea*>& objects, const CParagraphs& paragraphs, CParagraphs& candidates);

private:
    const CSRect objectRect;
    const CParagraphs& paragraphs;
    const int textHeight;

    bool canHaveTopCaption() const;
    bool canHaveBottomCaption() const;
    void findTopCaption(const CParagraphs& candidates, CParagraphs& caption) const;
    void findBottomCaption(const CParagraphs& candidates, CParagraphs& caption) const;
    bool fitsCaption(const CParagraphDocumentModelObject& paragraph) const;
    template <class TGetGap>
    int countCaptionParagraphs(const CParagraphs& nearestFirst, int maxDistance, const TGetGap& getGap) const;
};

}
