// An area laid out as text columns, without the competition of document models.

#include "Finders/ColumnGaps/TextColumnQualityCalculator.h"
#include "Finders/PageCuts/RxycPage.h"
#include "Finders/TextColumns/TextColumnAnalyzer.h"
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutConverter.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include "Models/Framework/DocumentModelContext.h"
#include "Module/Settings.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include "Objects/Text/TextColumnIncut.h"
#include "Session/SegmentationSession.h"
#include <LanguageKind.h>
#include <ObjectFactory.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <PageServices.h>
#include <Region.h>
#include <TextOrientation.h>

namespace Folian {

namespace {

class CConverterCallback : public CFoundLayoutConverterCallback {
public:
    bool CanConvertTable(const CFoundTableBlock&) override { return true; }
};

// Answers the analyzer's own quality, lowered for the text of the area that the column leaves out.
CQuality RecheckColumnQuality(
    Scrivo::IPageObjects* page, const Image::IRegion& area, const Kst::CPtr<CTextColumnDocumentModelObject>& column) {
    const CTextColumnQualityCalculator calculator(page, false);
    const Kst::CPtr<Image::IRegion> columnRegion = calculator.CreateColumnsRegion(column->GetTextLines(), {column});
    return column->GetQuality() *
        calculator.CalculateLostTextQuality(area, *columnRegion, column->GetKernelHeight(), true);
}

}

Kst::CPtr<CFoundLayout> CSegmentationSession::AnalyzeTextColumns(
    Image::IRegion& area, bool fallBackToModels, CQuality threshold, IAnalysisCallback* callback) const {
    CFoundLayouts layouts;
    FindTextColumnLayouts(area, 1, threshold, layouts);
    Kst::Check(layouts.Size() <= 1);
    if (!layouts.IsEmpty())
        return layouts.First();
    return fallBackToModels ? GenerateFoundLayout(area, callback) : Kst::CPtr(new CFoundLayout);
}

// Finds layouts of the area as text columns. Pages of languages written from right to left are analysed mirrored.
void CSegmentationSession::FindTextColumnLayouts(
    const Image::IRegion& area, int maxColumns, CQuality threshold, CFoundLayouts& layouts) const {
    if (!IsRtlLanguageKind(pageObjects->GetPageInfo()->GetLanguageKind())) {
        ExtractTextColumnLayouts(area, pageObjects.Ptr(), recognizer.Ptr(), maxColumns, threshold, layouts);
        return;
    }
    const Kst::CPtr<Image::IRegion> pageRegion = pageObjects->GetRegion();
    pageObjects->ConvertRegionToImage(*pageRegion);
    pageRegion->IntersectRect(pageObjects->GetImageRect());
    const Kst::CPtr<Scrivo::IPageObjects> mirroredPage =
        pageObjects->CreateTurnedCopy(*pageRegion, Scrivo::RT_None, 0, false, true, false);
    const Kst::CPtr<IPageServicesSession> pageServices =
        Kst::CreateObject<IPageServices>(u"Folian.PageServices")->CreateSession();
    const Kst::CPtr<IPageRecognizer> mirroredRecognizer = mirroredPage->CreateRecognizer(
        pageServices.Ptr(), recognizer->GetHandwritingSource(), recognizer->GetImageContext());
    const Kst::CPtr<const Image::IRegion> mirroredArea =
        ConvertRegionBetweenPages(area, pageObjects.Ptr(), mirroredPage.Ptr());
    ExtractTextColumnLayouts(
        *mirroredArea, mirroredPage.Ptr(), mirroredRecognizer.Ptr(), maxColumns, threshold, layouts);

    CFoundLayoutConverter converter(mirroredPage.Ptr(), pageObjects.Ptr());
    converter.SetMirrored(true);
    CConverterCallback callback;
    for (Kst::CPtr<CFoundLayout>& layout : layouts) {
        layout = converter.Convert(*mirroredArea, *layout, callback);
        Kst::Check(layout != nullptr);
    }
}

// Appends the layouts.
void CSegmentationSession::ExtractTextColumnLayouts(const Image::IRegion& area, Scrivo::IPageObjects* page,
    IPageRecognizer* pageRecognizer, int maxColumns, CQuality threshold, CFoundLayouts& layouts) const {
    const unsigned flags = CalculateSessionAnalysisFlags();
    const auto isAllowed = [flags](TAnalysisFlag prohibition) { return (flags & prohibition) == 0; };
    const Kst::CPtr<CRxycPage> rxycPage =
        new CRxycPage(&area, page->GetExtractedObjects(), page->GetPageInfo(), {}, true);
    const bool isMirrored = pageObjects != page;
    CTextColumnAnalyzer analyzer(
        &area, rxycPage.Ptr(), page, pageRecognizer, false, isMirrored, (flags & AF_ThoroughMode) != 0);
    analyzer.SetKeepOnlyBestColumn(maxColumns == 1);
    analyzer.SetTablesOfContentsAllowed(isAllowed(AF_ProhibitTablesOfContents));
    analyzer.SetTablesAllowed(isAllowed(AF_ProhibitTables));
    analyzer.GetContext().TableDetectionAllowed = isAllowed(AF_ProhibitWhiteTables);
    analyzer.SetPicturesAllowed(isAllowed(AF_ProhibitPictures));
    analyzer.SetKnownChartsAllowed(isAllowed(AF_ProhibitCharts));
    analyzer.SetUnknownChartsAllowed(GetShouldAllowUnknownChartsSetting() && isAllowed(AF_ProhibitCharts));
    analyzer.GetContext().HiddenTextAllowed = isAllowed(AF_ProhibitHiddenText);
    analyzer.GetContext().AggressiveDetection = (flags & AF_AggressiveTableExtraction) != 0;
    analyzer.Analyze();

    Kst::CArray<Kst::CPtr<CTextColumnDocumentModelObject>> columns;
    while (analyzer.GetBestRemainingQuality() > CQuality::WorstQuality && columns.Size() < maxColumns) {
        CTextColumnAnalyzer::CGeneratedColumn generated;
        if (analyzer.GenerateNextColumn(generated) && generated.Column->GetQuality() > threshold)
            columns.Add(generated.Column);
    }
    for (const Kst::CPtr<CTextColumnDocumentModelObject>& column : columns) {
        if (threshold > CQuality::WorstQuality && RecheckColumnQuality(page, area, column) < threshold)
            continue;
        CFoundLayoutCreator creator(page->GetExtractedObjects());
        creator.AddDocumentModelObject(column.Ptr(), column->GetRegion());
        layouts.Add(creator.GetLayout());
    }
}

}
