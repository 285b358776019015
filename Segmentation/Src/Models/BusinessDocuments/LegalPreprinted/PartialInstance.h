#pragma once

#include "Models/BusinessDocuments/LegalPreprinted/LegalPageArea.h"
#include "Objects/Tables/SplitPoint.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/LineMeasures.h"
#include "Objects/Text/RecognizedColumnQuality.h"

namespace Folian::LegalPreprintedDocumentModelGenerator {

// What may be the line numbers of the page. The rectangle holds the lines.
class CNumberingColumn : public CRectangularObject {
public:
    explicit CNumberingColumn(const CLineObjects& lines);

    const CLineObjects Lines;
    CQuality LinesRating; // undefined until it is known
    CRecognizedColumnQuality RecognizedQuality; // the same

    CQuality GetQuality() const; // of what is known
    bool IsRated() const { return LinesRating.IsDefined() && RecognizedQuality.Quality.IsDefined(); }
};

enum TSplitPlace { SP_Vertical, SP_Top, SP_Bottom, SP_Count };

// A numbered page as far as it is understood. What is not known yet is null or undefined. Copies share what they hold.
struct CPartialInstance {
    Kst::CPtr<CSplitPoint> Splits[SP_Count]; // left of the text, below the header, above the footer
    CQuality TopSplitQuality;
    CQuality BottomSplitQuality;
    CQuality NumberingWidthQuality;
    Kst::CPtr<CNumberingColumn> NumberingColumn;
    CQuality OutsideWordsQuality; // of the words beside the numbers
    Kst::CPtr<CPageArea> TopArea;
    Kst::CPtr<CPageArea> BottomArea;
    Kst::CPtr<CPageArea> MainArea;

    CQuality GetQuality() const; // of what is known, without the areas
    bool IsComplete() const;
};

struct CPartialInstancesComparer {
    bool operator()(const CPartialInstance* a, const CPartialInstance* b) const {
        return a->GetQuality() > b->GetQuality();
    }
};

}
