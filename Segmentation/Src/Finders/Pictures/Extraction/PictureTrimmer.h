#pragma once

#include "Finders/Pictures/Extraction/PictureCandidate.h"
#include "Finders/Pictures/Extraction/PicturesArea.h"

namespace Folian {

// Fits candidates without a frame to what is no text in them, and candidates to the pictures of the source document.
class CPictureTrimmer {
public:
    // All must outlive the trimmer.
    CPictureTrimmer(const CPicturesArea& area, const CPicturesEvidence& evidence);

    // With `isRatedOnly` a candidate keeps its rectangle and loses quality instead.
    void TrimToCore(CPictureCandidate& candidate, bool isRatedOnly) const;
    // Lines that stick out a little are taken in.
    void WrapLines(CPictureCandidate& candidate, bool isRatedOnly) const;

    void AttachXPictures(CPictureCandidate& candidate) const;
    void FitToXPictures(CPictureCandidate& candidate) const;
    bool IsCoveredByXPictures(const CPictureCandidate& candidate) const;

private:
    const CPicturesArea& area;
    const CPicturesEvidence& evidence;
    const Kst::CArray<CSRect> drawnRects;

    using CLines = Kst::CArray<const CLineFragment*>;

    CLines collectLines(const CSRect& rect) const;
    bool isBigLine(const CSRect& line, const CSRect& rect) const;
    CQuality calculateLineQuality(const CLineFragment& line) const;
    CSRect findCore(const CSRect& rect, const CLines& lines) const;
    CSRect expandCore(const CSRect& rect, const CLines& lines, const CSRect& core) const;
    bool isDominatedByNonText(const CSRect& rect, const CLines& lines) const;
    CSRect uniteWithLines(const CSRect& rect, const CSRect* limit) const;
};

}
