/*
 * Declares the measurements by which a reading of a numbered page is rated: text height, width of
 * the number band, words left outside a column, and the column's own lines. The public methods are
 * const and answer with a quality, so they can be asked in whatever order suits the caller; the
 * private helpers look up the words of a region.
 */
#pragma once

#include "Models/BusinessDocuments/LegalPreprinted/LegalPreprintedContext.h"
#include "Models/BusinessDocuments/LegalPreprinted/PartialInstance.h"
#include "Models/Columns/LineNumbersColumnQualityCalculator.h"

namespace Folian {
class CWordFragment;
}

namespace Folian::LegalPreprintedDocumentModelGenerator {

// Measures the pieces of a numbered page. The regions are bands of the analysed area.
class CPartialInstanceQualityCalculator {
public:
    explicit CPartialInstanceQualityCalculator(const CContext& context);

    CQuality CalculateAreaTextHeightQuality(const Image::IRegion& region) const; // headers and footers are low
    CQuality CalculateNumberingAreaWidthQuality(const Image::IRegion& region) const; // numbers are narrow
    CQuality CalculateOutsideWordsQuality(const Image::IRegion& region, const CSRect& columnRect) const;
    CQuality CalculateColumnLinesQuality(const CNumberingColumn& column) const;
    CRecognizedColumnQuality CalculateColumnAnalysis(const CNumberingColumn& column) const;

private:
    // Held by value and const, so a calculator can't be assigned to.
    const CContext context;
    CLineNumbersColumnQualityCalculator numbersCalculator;

    bool hasHighText(const Image::IRegion& region, int maxHeight) const;
    Kst::CArray<const CWordFragment*> collectWords(const Image::IRegion& region) const;
    CSRect collectWordsRect(const Image::IRegion& region) const;
};

}
