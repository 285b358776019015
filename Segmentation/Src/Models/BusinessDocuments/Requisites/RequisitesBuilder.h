#pragma once

#include "Models/BusinessDocuments/Requisites/RequisitesColumns.h"
#include "Objects/Tables/RequisitesDocumentModelObject.h"

namespace Folian {

// Makes the requisites object of the columns that were found, with lines that are extracted anew.
class CRequisitesBuilder {
public:
    using CRequisites = Kst::CPtr<CRequisitesDocumentModelObject>;
    using CSeals = CRequisitesArea::CSeals;

    CRequisitesBuilder(const CRequisitesArea& area, const CSeals& seals) : area(area), seals(seals) {}

    // These may be null.
    CRequisites Create(const CSplitPoint& split);
    // Few rows with seals, which count as parts of the columns. A title in the middle above them becomes the caption.
    CRequisites CreateCompact(const CSRect& textRect, const CSplitPoint& split, CRequisitesContent& content);
    // The split point is drawn; the rectangle is the inside of the frame.
    CRequisites CreateFramed(const CSRect& frame, const CSRect& innerRect, const CSRect& columnRule);

    // The last row above the requisites, when it stands in the middle and apart from other text.
    void AttachCaptionAbove(
        const CRequisitesContent& content, const CSRect& textRect, CRequisitesDocumentModelObject& requisites) const;

    // Words that no line holds.
    const Kst::CArray<Kst::CPtr<CWordFragment>>& GetFreeWords() const { return freeWords; }

private:
    const CRequisitesArea& area;
    const CSeals& seals;
    Kst::CArray<Kst::CPtr<CWordFragment>> freeWords;

    CLineObjects extractLines(const Image::IRegion& region);
    CRequisites create(const CSRect& leftRect, const CSRect& rightRect, const CSplitPoint& split, CLineObjects&& left,
        CLineObjects&& right) const;
    CSRect takeTitle(const CSRect& textRect, CRequisitesContent& content) const;
    CSRect findLastRowAbove(const CRequisitesArea::CLineRefs& lines, const CSRect& rect) const;
    bool isCentredOver(const CSRect& title, const CSRect& textRect) const;
    void setCaption(const CSRect& rect, CRequisitesDocumentModelObject& requisites) const;
};

}
