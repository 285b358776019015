#pragma once

#include "Finders/ColumnGaps/TextColumnQualityCalculator.h"
#include <ExtractedObjects.h>

namespace Folian {

// A column with what is known of its page. The lines of the column are sorted from top to bottom.
struct CColumnOnPage {
    CColumnOnPage(const CTextColumnQualityCalculator::CColumnDescription& column, const Scrivo::IPageObjects& page);

    const CTextColumnQualityCalculator::CColumnDescription& Column;
    const IExtractedObjects& Objects;
    const int Resolution;
    const TLanguageKind LanguageKind;
    const bool IsDigitalPage;
    const bool IsSynthetic; // never printed: spaces are as wide as they were set
};

// White that runs down through lines of the column.
struct CWhiteGap {
    const CWhiteSeparator& Separator;
    int FirstLine; // of those that it cuts
    int LastLine;
    int KernelHeight; // of the column's text

    int GetCentre() const { return (Separator.GetLeft() + Separator.GetRight()) / 2; }
    int GetLinesCount() const { return LastLine - FirstLine + 1; }
    bool IsSpannedBy(const CLineDocumentModelObject& line) const {
        return line.GetLeft() <= Separator.GetLeft() && Separator.GetRight() <= line.GetRight();
    }
};

// Vertical white that divides the words of many lines speaks of two columns. `BestQuality` when there is none.
CQuality CalculateWhiteGapsQuality(
    const CColumnOnPage& column, const Kst::CArray<Kst::CPtr<CWhiteSeparator>>& separators);

// How surely the gap lies between two columns and not between words; `WorstQuality` when it does no harm.
CQuality CalculateGapStrength(const CColumnOnPage& column, const CWhiteGap& gap);
// Whether there is enough text on both sides for two columns. The height is typical for the lines of the gap.
CQuality CalculateGapSidesQuality(const CColumnOnPage& column, const CWhiteGap& gap, int lineHeight);
// Whether the text beside the gap keeps to straight edges.
CQuality CalculateGapEdgesQuality(const CColumnOnPage& column, const CWhiteGap& gap);

}
