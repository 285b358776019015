#pragma once

#include <Array.h>
#include <Object.h>
#include <Quality.h>
#include <Rect.h>

namespace Folian {

class CLineDocumentModelObject;
class CParagraphDocumentModelObject;

// A few paragraphs beside a table, picture or the like that belong to it. Only the quality of a caption ever changes.
class CCaption {
public:
    // The paragraphs must be calculated, and there must be one.
    explicit CCaption(const Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>& paragraphs);
    explicit CCaption(CParagraphDocumentModelObject* paragraph);
    CCaption(const CCaption& other);
    CCaption& operator=(const CCaption&) = delete;
    ~CCaption();

    const CSRect& GetRect() const { return rect; }
    const Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>& GetParagraphs() const { return paragraphs; }
    const Kst::CArray<Kst::CPtr<CLineDocumentModelObject>>& GetLines() const { return lines; } // by base line

    // Medians over the lines, -1 when there are too few.
    int GetKernelHeight() const { return kernelHeight; }
    int GetInterlineDistance() const { return interlineDistance; }

    CQuality GetQuality() const { return quality; } // at first the best
    void SetQuality(CQuality value) { quality = value; }

private:
    CSRect rect;
    Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>> paragraphs;
    CQuality quality = CQuality::BestQuality;
    Kst::CArray<Kst::CPtr<CLineDocumentModelObject>> lines;
    int kernelHeight = -1;
    int interlineDistance = -1;

    void calculate();
};

}
