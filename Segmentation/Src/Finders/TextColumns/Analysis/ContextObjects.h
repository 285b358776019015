#pragma once

#include "Finders/Lines/ExtractedLines.h"
#include "Objects/Tables/TableSplitLine.h"
#include <CoordinatesConverters.h>
#include <optional>
#include <Quality.h>
#include <SeparatorsBox.h>

namespace Image {
class IImage;
}

namespace Folian {

class CChartDocumentModelObject;
class CIndependentCellsAgglomerate;
class CLineFragments;
class CParagraphDocumentModelObject;
class CTableOfContentsDocumentModelObject;
class CWhiteSeparators;

namespace TextColumnAnalysis {

class CContext;

// The things in the area of an analysis. Each kind is looked for when it is asked for the first time.
class CContextObjects {
public:
    explicit CContextObjects(const CContext& context);
    ~CContextObjects();

    CQuality MonospaceQuality; // of the area's text, undefined when there is no telling

    const CExtractedLines& GetInitialLines();
    void SetInitialLines(const CExtractedLines& lines);
    int GetMedianKernelHeight(); // of the lines, at least 1

    CLineFragments& GetLinesForTableAnalysis();
    CWhiteSeparators& GetWhiteSeparators();
    const Kst::CArray<CSeparatorsBox>& GetSeparatorsBoxes(); // none lies in another, large ones first
    const Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>& GetParagraphs();
    const Kst::CArray<Kst::CPtr<CTableOfContentsDocumentModelObject>>& GetTablesOfContents();

    // These serve the readings of strips as other things than text.
    const Kst::CArray<CTableSplitLine>& GetTableHypotheses(); // where tables may be
    const Kst::CArray<Kst::CPtr<CChartDocumentModelObject>>& GetCharts();
    const Kst::CArray<Kst::CPtr<CIndependentCellsAgglomerate>>& GetIndependentCellsAgglomerates();
    const Kst::CArray<int>& GetTableHistogram(); // pixels of probable tables in each row of the area
    // The changes of brightness in the area as a gray image of limited resolution, and the way from the page to it.
    Image::IImage& GetAreaImage();
    const Image::ICompoundCoordinatesConverter& GetAreaImageConverter();

private:
    const CContext& context;
    std::optional<CExtractedLines> initialLines;
    int medianKernelHeight = -1;
    Kst::CPtr<CLineFragments> linesForTableAnalysis;
    Kst::CPtr<CWhiteSeparators> whiteSeparators;
    std::optional<Kst::CArray<CSeparatorsBox>> separatorsBoxes;
    std::optional<Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>> paragraphs;
    std::optional<Kst::CArray<Kst::CPtr<CTableOfContentsDocumentModelObject>>> tablesOfContents;
    std::optional<Kst::CArray<CTableSplitLine>> tableHypotheses;
    std::optional<Kst::CArray<Kst::CPtr<CChartDocumentModelObject>>> charts;
    std::optional<Kst::CArray<Kst::CPtr<CIndependentCellsAgglomerate>>> agglomerates;
    std::optional<Kst::CArray<int>> tableHistogram;
    Kst::CPtr<Image::IImage> areaImage;
    Kst::CPtr<Image::ICompoundCoordinatesConverter> areaImageConverter;

    CExtractedLines extractInitialLines() const;
    Kst::CPtr<CWhiteSeparators> findWhiteSeparators();
    Kst::CArray<CSeparatorsBox> findSeparatorsBoxes() const;
    Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>> buildParagraphs();
    Kst::CArray<Kst::CPtr<CTableOfContentsDocumentModelObject>> extractTablesOfContents();
    Kst::CArray<CTableSplitLine> findTableHypotheses() const;
    Kst::CArray<Kst::CPtr<CChartDocumentModelObject>> extractCharts() const;
    void buildAreaImage();
};

}

}
