/*
 * Rates a partly understood page by the product of the factors known so far and tells when it is
 * fully understood. Unknown factors are left out, so instances at different steps can be compared.
 */
#include "Models/BusinessDocuments/LegalPreprinted/PartialInstance.h"

#include <algorithm>
#include <RectTools.h>

namespace Folian::LegalPreprintedDocumentModelGenerator {

namespace {

// Undefined factors are skipped; when none is defined the answer is BestQuality.
CQuality multiplyDefined(std::initializer_list<CQuality> factors) {
    CQuality quality = CQuality::BestQuality;
    for (const CQuality factor : factors) {
        if (factor.IsDefined())
            quality = quality * factor;
    }
    return quality;
}

}

CNumberingColumn::CNumberingColumn(const CLineObjects& lines) : CRectangularObject(UniteRects(lines)), Lines(lines) {
    // Set explicitly, since IsRated takes a defined value for a finished recognition.
    RecognizedQuality.Quality = CQuality::UndefinedQuality;
}

CQuality CNumberingColumn::GetQuality() const {
    return multiplyDefined({LinesRating, RecognizedQuality.Quality});
}

CQuality CPartialInstance::GetQuality() const {
    CQuality quality = CQuality::BestQuality;
    for (const Kst::CPtr<CSplitPoint>& split : Splits) {
        if (split != nullptr)
            quality = quality * split->GetQuality();
    }
    quality = quality * multiplyDefined({TopSplitQuality, BottomSplitQuality, NumberingWidthQuality});
    if (NumberingColumn != nullptr)
        quality = quality * NumberingColumn->GetQuality();
    return quality * multiplyDefined({OutsideWordsQuality});
}

bool CPartialInstance::IsComplete() const {
    // An area that exists but has found no instance yet does not count as read.
    const auto isRead = [](const Kst::CPtr<CPageArea>& area) {
        return area != nullptr && area->GetInstance() != nullptr;
    };
    return std::all_of(std::begin(Splits), std::end(Splits), [](const auto& split) { return split != nullptr; }) &&
        NumberingColumn != nullptr && NumberingColumn->IsRated() && isRead(TopArea) && isRead(BottomArea) &&
        isRead(MainArea);
}

}
