#pragma once

#include "Objects/Tables/TableStructure.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include <PageObjectsSource.h>

namespace Folian {

// How well tables of keys and values explain a form: the keys stand in their first column, the values in the second one.
class CKeyValueTableQualityCalculator {
public:
    using CTables = Kst::CArray<Kst::CPtr<CTableStructure>>;
    using CParagraphs = Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>;

    // The paragraphs stand around the tables. The gap is the white column between keys and values. The lines are those
    // for table analysis. All of them must outlive the calculator.
    CKeyValueTableQualityCalculator(Scrivo::IPageObjects* pageObjects, const Image::IRegion* analysedArea,
        const CParagraphs& paragraphs, const CSRect& gap, int lineHeight, const CLineFragments& lines);
    ~CKeyValueTableQualityCalculator();

    // Rates all tables of a page together.
    CQuality CalculateQuality(const CTables& tables) const;

    // Whether the lines of each key have their left or their right edges in common.
    static CQuality CalculateKeyCellsAlignmentQuality(const CTableStructure& table);

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<IExtractedObjects> extractedObjects;
    const Kst::CPtr<const Image::IRegion> analysedArea;
    const CParagraphs& paragraphs;
    const CSRect gap;
    const int lineHeight;
    const CLineFragments& lines;
    const bool isDigitalPage;

    // Criteria for one table.
    CQuality calculateEmptyValuesQuality(const CTableStructure& table) const;
    CQuality calculateEmptyKeysQuality(const CTableStructure& table) const;
    CQuality calculateKeyBelowValueQuality(const CTableStructure& table) const;
    CQuality calculateKeyValueStylesQuality(const CTableStructure& table) const;
    CQuality calculateSingleRowKeyLinesQuality(const CTableStructure& table) const;
    CQuality calculateSingleRowLinesBalanceQuality(const CTableStructure& table) const;
    CQuality calculateKeyCellsAlignmentFactor(const CTableStructure& table) const;
    CQuality calculateKeyGapWordsQuality(const CTableStructure& table) const;
    CQuality calculateGapSeparatorsQuality(const CTableStructure& table) const;
    CQuality calculateCutValuesQuality(const CTableStructure& table) const;

    // Criteria for the page.
    CQuality calculateStructuresQuality(const CTables& tables) const;
    CQuality calculateUnderlinedGapQuality(const CTables& tables) const;
    CQuality calculateSeparatorsBoxesQuality(const CTables& tables) const;
    CQuality calculateWhiteGapQuality(const CTables& tables) const;

    bool isBelowParagraph(const CTableCell& cell) const;
    bool isMarkInGap(const CTableCell& key) const;
    CSRect widenGap(const CTables& tables) const;
    bool hasCellBeyondBox(const CTableStructure& table, const CSRect& box) const;
    int measureTextAlongGap(const CSRect& whiteGap, const CTables& tables) const;
};

}
