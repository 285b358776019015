/*
 * Keeps a column of at least two horizontal lines sorted by base line, takes its rectangle from
 * the region, and works out the median gap between neighbouring lines on first request.
 */
#include "Objects/Text/NumberingColumnDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <Histogram.h>
#include <RectTools.h>
#include <Region.h>

namespace Folian {

CNumberingColumnDocumentModelObject::CNumberingColumnDocumentModelObject(Image::IRegion* region,
    const CLineObjects& lines, const CRecognizedColumnQuality& recognizedQuality, CQuality quality,
    Scrivo::IPageObjects* pageObjects)
    : CDocumentModelObject(MOT_NumberingColumn, pageObjects),
      region(region),
      lines(lines),
      quality(quality),
      recognizedQuality(recognizedQuality) {
    Kst::Check(region != nullptr && lines.Size() >= 2);
    SetRect(CSRect(region->GetBoundingRect()));
    // The parameter hides the member, so `this` is needed to sort the own copy; the gaps rely on
    // that order.
    SortLinesByBaseLine(this->lines);
    for (const Kst::CPtr<CLineDocumentModelObject>& line : lines)
        Kst::Check(!line->IsVertical());
}

CNumberingColumnDocumentModelObject::~CNumberingColumnDocumentModelObject() = default;

Image::IRegion* CNumberingColumnDocumentModelObject::GetRegion() const {
    return region.Ptr();
}

int CNumberingColumnDocumentModelObject::GetMedianLineGap() const {
    // Gaps are at least 0, so -1 can mark a value not yet calculated. Gaps of 30, 30 and 80 give
    // 30: one skipped number does not shift the result.
    if (medianLineGap == -1) {
        Kst::CArray<int> gaps;
        for (int i = 1; i < lines.Size(); i++)
            gaps.Add(CalculateVertGap(lines[i - 1]->GetRect(), lines[i]->GetRect()));
        medianLineGap = CalculateMedian(gaps);
    }
    return medianLineGap;
}

void CNumberingColumnDocumentModelObject::CollectParts(Kst::CArray<const CDocumentModelObject*>& parts) const {
    for (const Kst::CPtr<CLineDocumentModelObject>& line : lines)
        parts.Add(line.Ptr());
}

}
