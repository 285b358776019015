#pragma once

#include "Finders/Tables/Extraction/FoundTable.h"
#include "Finders/Tables/TableQualityCalculator.h"
#include "Finders/Tables/TablesQualityEstimator.h"
#include "Objects/Tables/TableColumnInfo.h"
#include <PageObjectsSource.h>

#include <optional>

namespace Folian {

class IPageRecognizer;

namespace TablesExtractor {

struct CExtractionModes {
    unsigned Options = 0; // of the table analysis
    bool IsTextExtraction = false;
    bool SeparatorTablesOnly = false;
    bool SecondaryThresholds = false;
    bool AggressiveDetection = false;

    CQuality GetMinQuality() const { return SecondaryThresholds ? 341 : 512; }
};

// Finds out whether places of an area are tables, and how good ones. The area must outlive the analyzer, the modes are
// those at the first analysis.
class CFoundTablesAnalyzer {
public:
    CFoundTablesAnalyzer(const Image::IRegion& area, Scrivo::IPageObjects* pageObjects, IPageRecognizer* recognizer,
        const CExtractionModes& modes);
    ~CFoundTablesAnalyzer();

    const Image::IRegion& GetArea() const { return area; }
    Scrivo::IPageObjects& GetPageObjects() const { return *pageObjects; }
    const CExtractionModes& GetModes() const { return modes; }
    const IExtractedObjects& GetExtractedObjects() const { return *pageObjects->GetExtractedObjects(); }
    const CLineFragments& GetLines(); // for table analysis
    int GetCreatedCount() const { return createdCount; } // tables inside the area, good or not

    // Adds the table, unless it leaves the area or is too bad. Without a structure the place counts as one cell.
    void AddTable(const CSRect& rect, unsigned kind, CFoundTables& tables);
    // The same for a place to which the table was extended, to the sides or up and down. None that is close to an
    // analysed one is analysed again.
    void AddNearbyTable(const CSRect& rect, const CFoundTable& source, bool isHorizontal, CFoundTables& tables);
    // Also adds the table, but tells whether there is a structure inside the area, however bad.
    bool TryTable(const CSRect& rect, unsigned kind, CFoundTables& tables);

    void SetAnalysedRects(const CFoundTables& tables);
    bool IsAnalysed(const CSRect& rect, int maxDistanceX, int maxDistanceY) const;
    void AddAnalysedRect(const CSRect& rect) { analysedRects.Add(rect); }

private:
    class CStopper;

    const Image::IRegion& area;
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<IPageRecognizer> recognizer;
    const CExtractionModes modes;
    int createdCount = 0;
    Kst::CArray<CSRect> analysedRects;
    // Found when first needed.
    CTableQualityCalculatorParams qualityParams;
    Kst::CPtrOwner<CTablesQualityEstimator> estimator;
    Kst::CArray<CTableColumnInfo> columns;

    void prepare();
    Kst::CPtr<CTableStructure> analyze(const CSRect& rect, bool mustSucceed);
    void addStructure(const Kst::CPtr<CTableStructure>& structure, unsigned kind, CFoundTables& tables);
    bool isInArea(const CTableStructure& structure) const;
    CQuality calculateRuleQuality(const CTableStructure& structure) const;
    CQuality calculateStickingOutQuality(const CTableStructure& structure) const;
};

// These keep the order of the tables that stay.
void RemoveTablesBelowQuality(CFoundTables& tables, CQuality minQuality);
void RemoveTablesBelowFinalQuality(CFoundTables& tables, CQuality minQuality);
void SortTablesByFinalQuality(CFoundTables& tables); // best first

// The tables count by their sizes. There must be at least one.
int CalculateMedianTextHeight(const CFoundTables& tables, int resolution);

}

}
