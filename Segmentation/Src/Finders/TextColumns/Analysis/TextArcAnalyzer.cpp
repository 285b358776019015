#include "Finders/TextColumns/Analysis/TextArcAnalyzer.h"
#include "Finders/ColumnGaps/TextColumnQualityCalculator.h"
#include "Finders/Marks/HandwrittenMarksExtractor.h"
#include "Finders/Marks/HandwrittenMarksResolver.h"
#include "Finders/Paragraphs/ParagraphsBuilder.h"
#include "Finders/TextColumns/Analysis/ApriorQualityCalculator.h"
#include "Finders/TextColumns/Analysis/ArcAnalysisResult.h"
#include "Finders/TextColumns/Analysis/ContextObjects.h"
#include "Finders/TextColumns/TypicalKernelHeight.h"
#include "Objects/Marks/HandwrittenMarkDocumentModelObject.h"
#include "Objects/Text/AlignmentCalculator.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <LanguageKind.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian::TextColumnAnalysis {

namespace {

constexpr CQuality HalfQuality = 512;
constexpr CQuality MinFragmentsQuality = 341;
constexpr CQuality MaxDoubtfulLineQuality = 768;

CLineObjects getLines(const Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>& paragraphs) {
    CLineObjects lines;
    for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : paragraphs)
        lines.Append(paragraph->GetLines());
    return lines;
}

}

CTextArcAnalyzer::CTextArcAnalyzer(const CArcsServices& services) : CCompetingArcAnalyzer(services) {
}

CTextArcAnalyzer::~CTextArcAnalyzer() = default;

void CTextArcAnalyzer::doAnalyze() {
    contentRegion = &getServices().AprioriQualities.GetContentRegion(getStrip());
    quality = getAprioriQuality(AQK_NoPictureWords, *contentRegion) *
        getAprioriQuality(AQK_NoInnerVerticalSeparator, *contentRegion);
}

Kst::CPtr<CArcAnalysisResult> CTextArcAnalyzer::createResult() {
    setExhausted();
    CExtractedLines lines = getStripLines();
    const CLineObjects stripLines = lines.Lines;
    CParagraphsBuilder builder(getContext().PageObjects.Ptr(), lines);
    builder.ArePlainClusters = getContext().ArePlainClusters;
    builder.KeepWeakParagraphs = true;
    CParagraphs paragraphs;
    CDropCaps releasedDropCaps;
    builder.Build(paragraphs, releasedDropCaps);
    if (paragraphs.IsEmpty())
        return nullptr;
    addHandwriting(stripLines, paragraphs);

    Kst::CArray<CQualityPerPiece> qualities;
    for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : paragraphs)
        qualities.Add({paragraph->GetQuality(), paragraph->GetRect().Height()});
    const CQuality textQuality = calculateFragmentsQuality() * calculateEmptyKernelsQuality() *
        CQuality::CombineGeometricQualities(qualities) * calculateColumnQuality(paragraphs);
    const CQuality resultQuality = std::min(quality, textQuality);
    cutOffPlainStrip(resultQuality);
    return new CParagraphsArcAnalysisResult(paragraphs, resultQuality);
}

// Adds paragraphs of handwriting, which is looked for beside the printed lines.
void CTextArcAnalyzer::addHandwriting(const CLineObjects& stripLines, const CParagraphs& paragraphs) const {
    const CContext& context = getContext();
    const TLanguageKind languageKind = context.PageObjects->GetPageInfo()->GetLanguageKind();
    if (!context.FindHandwriting || IsReadInWholeLinesOnly(languageKind))
        return;
    Kst::CArray<CSRect> printedRects;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : stripLines) {
        if (line->GetQuality() > MaxDoubtfulLineQuality && line->GetRect().Width() > line->GetKernelHeight())
            printedRects.Add(line->GetRect());
    }
    CHandwrittenMarksExtractor extractor(&context.GetRegion(), context.PageObjects.Ptr());
    extractor.FindHandwriting = context.FindHandwriting;
    extractor.UseNetwork = context.UseHandwritingNetwork;
    Kst::CArray<Kst::CPtr<CHandwrittenMarkDocumentModelObject>> marks;
    extractor.Extract(CreateRegionFromRects(printedRects).Ptr(), marks);

    const int resolution = context.PageObjects->GetExtractedObjects()->GetResolution();
    const CHandwrittenMarksResolver resolver(
        CalculateTypicalKernelHeight(paragraphs, resolution), languageKind, resolution);
    resolver.ResolveInParagraphs(marks, paragraphs);
}

// How little of the strip are rows where a line was expected and none stands.
CQuality CTextArcAnalyzer::calculateEmptyKernelsQuality() const {
    CContextObjects& objects = getContext().GetObjects();
    const Kst::CRect contentRect = contentRegion->GetBoundingRect();
    const CShortInterval contentRows(contentRect.Top, contentRect.Bottom);
    CQuality result = CQuality::BestQuality;
    for (const CShortInterval& kernel : objects.GetInitialLines().EmptyKernels) {
        result =
            result * FallingQuality(GetCommonLength(kernel, contentRows), {0, 2 * objects.GetMedianKernelHeight()});
    }
    return result | HalfQuality;
}

// How few words fit into no line, against a third of the place.
CQuality CTextArcAnalyzer::calculateFragmentsQuality() const {
    const CSRect contentRect(contentRegion->GetBoundingRect());
    long long area = 0;
    for (const Kst::CPtr<CWordFragment>& fragment : getContext().GetObjects().GetInitialLines().Fragments) {
        if (contentRect.IncludesRect(fragment->GetRect()) && IsObjectInsideRegion(*fragment, *contentRegion))
            area += fragment->GetRect().Area();
    }
    const long long maxArea = contentRegion->GetArea() / 3;
    const CQuality result = area < 1 ? CQuality::BestQuality
        : area < maxArea             ? CQuality(maxArea - area, maxArea)
                                     : CQuality::WorstQuality;
    return std::max(result, MinFragmentsQuality);
}

CQuality CTextArcAnalyzer::calculateColumnQuality(const CParagraphs& paragraphs) const {
    CContextObjects& objects = getContext().GetObjects();
    Kst::CArray<Kst::CPtr<CDocumentModelObject>> paragraphObjects;
    for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : paragraphs)
        paragraphObjects.Add(paragraph);
    CTextColumnQualityCalculator::CColumnDescription column;
    column.Lines = getLines(paragraphs);
    column.Rect = getStripRect();
    column.KernelHeight = objects.GetMedianKernelHeight();
    column.Alignment = SelectPredominantAlignment(paragraphObjects);
    auto separators = objects.GetWhiteSeparators().FindInRect<CWhiteSeparator>(column.Rect);
    for (CWhiteSeparator* separator : separators) {
        if (separator->IsVertical() && getStrip().IntersectsRect(separator->GetRect()))
            column.ExtraWhiteSeparators.Add(separator);
    }
    return CTextColumnQualityCalculator(getContext().PageObjects.Ptr(), getContext().IsRotatedImage)
        .CalculateSeparatorsQuality(column);
}

}
