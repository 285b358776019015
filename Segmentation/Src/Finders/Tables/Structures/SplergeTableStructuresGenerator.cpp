#include "Finders/Tables/Structures/SplergeTableStructuresGenerator.h"

#include "Finders/Tables/HorzTableSplitPointsExtractor.h"
#include "Finders/Tables/TableHypothesesFinder.h"
#include "Finders/Tables/VertTableSplitPointsExtractor.h"

namespace Folian {

void CSPLERGETableStructuresGenerator::Generate(CTableStructures& structures) const {
    if (params.AnalysisLevel != 2 || params.LineHeight == -1)
        return;
    CTableAnalysisProbabilityImagesExtractor images(params.Rect, params.PageObjects.Ptr());
    CTableStructuresGeneratorsCommonParams ownParams = params;
    findRowCuts(images, ownParams.HorzSplitPoints);
    findColumnCuts(images, ownParams.VertSplitPoints);
    const CFilteredTableCuts cuts = FilterTableCuts(ownParams);
    Kst::CArray<CTableHeaderStructureHypothesis> headers;
    FindTableHeaders(params, cuts.Rows, cuts.Columns, headers);
    const auto add = [&](const CTableHeaderStructure& header) {
        const Kst::CPtr<CTableStructure> structure =
            MakeSingleLineTableStructure(params, TSM_SPLERGE, cuts.Borders, header, cuts.Rows, cuts.Columns);
        if (structure != nullptr)
            structures.Add(structure);
    };
    for (const CTableHeaderStructureHypothesis& header : headers)
        add(*header.Structure);
    add(CTableHeaderStructure());
}

void CSPLERGETableStructuresGenerator::findRowCuts(
    CTableAnalysisProbabilityImagesExtractor& images, CSplitPoints& splitPoints) const {
    IExtractedObjects* const extractedObjects = params.PageObjects->GetExtractedObjects();
    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariantsOfFirstSet(*extractedObjects, params.Rect, {SK_Black, SK_Dotted, SK_Gradient}, separators);
    CHorzTableSplitPointsExtractor extractor(params.Rect, extractedObjects, params.Lines.Ptr(), separators,
        params.LineHeight, params.AnalysisLevel, params.IsDigitalPage());
    extractor.SkipInvertedZones = true;
    extractor.SetProbabilityImage(images.GetProbabilityImage(TPI_BinaryHorzSplitPoints));
    extractor.Extract(splitPoints);
}

void CSPLERGETableStructuresGenerator::findColumnCuts(
    CTableAnalysisProbabilityImagesExtractor& images, CSplitPoints& splitPoints) const {
    IExtractedObjects* const extractedObjects = params.PageObjects->GetExtractedObjects();
    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariantsOfSecondSet(*extractedObjects, params.Rect, {SK_Black, SK_Dotted, SK_Gradient}, separators);
    Kst::CArray<CTableColumnInfo> columns;
    CTableHypothesesFinder::BuildTableColumns(extractedObjects, params.PageObjects->GetPageInfo()->GetLanguageKind(),
        *params.Lines, false, params.IsDigitalPage(), columns);
    CVertTableSplitPointsExtractor extractor(params.Rect, params.PageObjects.Ptr(), params.Lines.Ptr(), separators,
        params.LineHeight, params.WordHeight, columns);
    extractor.SkipInvertedZones = true;
    extractor.SetProbabilityImages(
        images.GetProbabilityImage(TPI_VertSplitPoints), images.GetProbabilityImage(TPI_BinaryVertSplitPoints));
    extractor.Extract(splitPoints);
}

}
