#include "Models/Columns/ColumnRestrictions.h"
#include "Finders/TextColumns/TextColumnAnalyzer.h"
#include "Finders/TextColumns/TextColumnExtractor.h"
#include "Models/Framework/DocumentModelContext.h"
#include "Module/Settings.h"

namespace Folian {

void ApplyRestrictions(const CDocumentModelContext& context, CTextColumnExtractor& extractor) {
    extractor.SetTablesOfContentsAllowed(!context.HasAnalysisFlag(AF_ProhibitTablesOfContents));
    extractor.SetTablesAllowed(!context.HasAnalysisFlag(AF_ProhibitTables));
    extractor.SetTableDetectionAllowed(context.IsTableDetectionAllowed());
    extractor.SetPicturesAllowed(!context.HasAnalysisFlag(AF_ProhibitPictures));
    extractor.SetChartsAllowed(!context.HasAnalysisFlag(AF_ProhibitCharts));
    extractor.SetHiddenTextAllowed(!context.HasAnalysisFlag(AF_ProhibitHiddenText));
}

void ApplyRestrictions(const CDocumentModelContext& context, CTextColumnAnalyzer& analyzer) {
    const bool areChartsAllowed = !context.HasAnalysisFlag(AF_ProhibitCharts);
    analyzer.SetTablesOfContentsAllowed(!context.HasAnalysisFlag(AF_ProhibitTablesOfContents));
    analyzer.SetTablesAllowed(!context.HasAnalysisFlag(AF_ProhibitTables));
    analyzer.GetContext().TableDetectionAllowed = context.IsTableDetectionAllowed();
    analyzer.GetContext().AggressiveDetection = context.HasAnalysisFlag(AF_AggressiveTableExtraction);
    analyzer.SetPicturesAllowed(!context.HasAnalysisFlag(AF_ProhibitPictures));
    analyzer.SetKnownChartsAllowed(areChartsAllowed);
    analyzer.SetUnknownChartsAllowed(areChartsAllowed && GetShouldAllowUnknownChartsSetting());
    analyzer.GetContext().HiddenTextAllowed = !context.HasAnalysisFlag(AF_ProhibitHiddenText);
}

}
