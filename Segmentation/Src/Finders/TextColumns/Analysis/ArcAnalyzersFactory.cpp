/*
 * Maps each kind of strip reading to the class that performs it. The function keeps no state and
 * only passes the services on, so every call gives a fresh analyzer that has yet to be given its
 * strip. Its signature fits the `CreateAnalyzer` pointer in `CArcsServices`.
 */
#include "Finders/TextColumns/Analysis/ArcAnalyzersFactory.h"
#include "Finders/TextColumns/Analysis/CaptionedObjectArcAnalyzer.h"
#include "Finders/TextColumns/Analysis/EmptyArcAnalyzer.h"
#include "Finders/TextColumns/Analysis/KnownChartArcAnalyzer.h"
#include "Finders/TextColumns/Analysis/PictureArcAnalyzers.h"
#include "Finders/TextColumns/Analysis/TableArcAnalyzer.h"
#include "Finders/TextColumns/Analysis/TableOfContentsArcAnalyzer.h"
#include "Finders/TextColumns/Analysis/TextArcAnalyzer.h"
#include "Finders/TextColumns/Analysis/UnknownChartArcAnalyzer.h"

namespace Folian::TextColumnAnalysis {

// The caller owns the returned object and must delete it or put it into an owner.
CCompetingArcAnalyzer* CreateCompetingArcAnalyzer(TArcAnalyzerType kind, const CArcsServices& services) {
    switch (kind) {
    case AAT_Text:
        return new CTextArcAnalyzer(services);
    case AAT_Table:
        return new CTableArcAnalyzer(services);
    case AAT_KnownChart:
        return new CKnownChartArcAnalyzer(services);
    case AAT_UnknownChart:
        return new CUnknownChartArcAnalyzer(services);
    case AAT_Picture:
        return new CPictureArcAnalyzer(services);
    case AAT_Screenshot:
        return new CScreenshotArcAnalyzer(services);
    case AAT_IndependentCellsAgglomerate:
        return new CIndependentCellsAgglomerateArcAnalyzer(services);
    case AAT_TableOfContents:
        return new CTableOfContentsArcAnalyzer(services);
    case AAT_CaptionedObject:
        return new CCaptionedObjectArcAnalyzer(services);
    case AAT_Empty:
        return new CEmptyArcAnalyzer(services);
    // `AAT_Or` ends here as well, since it has no case above. A new kind needs its own case, or
    // asking for it raises an internal error.
    default:
        Kst::GenerateInternalError(std::source_location::current());
    }
}

}
