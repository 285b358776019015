/*
 * Analyzes an area as a text column and hands out the possible readings of it, the best first.
 * Analyze cuts the incuts out, finds split points and builds a graph whose paths are candidate
 * columns. The work then goes on in small steps: each step follows a path, sorts what was found or
 * hands one column out. A state variable guards this order, so the setters must be called before
 * Analyze, and columns can be asked for only after it.
 */
#include "Finders/TextColumns/TextColumnAnalyzer.h"
#include "Finders/ColumnGaps/TextColumnQualityCalculator.h"
#include "Finders/Lines/ExtractedLines.h"
#include "Finders/Paragraphs/MonospaceClassifier.h"
#include "Finders/TextColumns/Analysis/ApriorQualityCalculator.h"
#include "Finders/TextColumns/Analysis/ArcAnalyzersFactory.h"
#include "Finders/TextColumns/Analysis/ColumnsComparator.h"
#include "Finders/TextColumns/Analysis/ContextObjects.h"
#include "Finders/TextColumns/Analysis/CutOffIntervalsManager.h"
#include "Finders/TextColumns/Analysis/LinearDivisionGraphBuilder.h"
#include "Finders/TextColumns/Analysis/PathesGenerator.h"
#include "Finders/TextColumns/Analysis/SplitPointsFinder.h"
#include "Finders/TextColumns/ColumnIncuts.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include <algorithm>
#include <PageObjectsSource.h>
#include <RectObjects.h>
#include <Region.h>

namespace Folian {

using namespace TextColumnAnalysis;

namespace {

// When this many columns are kept the search ends, even if good paths remain.
constexpr int MaxColumns = 20;
// One bit for each kind of arc. No setter touches these three, while the other kinds stay off
// until a setter turns them on.
constexpr unsigned AlwaysAllowedKinds = 1u << AAT_Text | 1u << AAT_CaptionedObject | 1u << AAT_Empty;

// Whether no two parts have rows in common.
bool isRegionVerticallyStacked(const Image::IRegion& region) {
    Kst::CArray<Kst::CPtr<Image::IRegion>> parts;
    region.GetComponents(parts, false);
    Kst::CArray<CSRect> rects;
    for (const Kst::CPtr<Image::IRegion>& part : parts)
        rects.Add(CSRect(part->GetBoundingRect()));
    SortRectsByTop(rects);
    // Sorted by top, it is enough to compare neighbours. Parts at 0 to 100 and 100 to 180 pass, as
    // touching is no overlap, but a second part that begins at 90 fails.
    for (int i = 1; i < rects.Size(); i++) {
        if (rects[i].Top < rects[i - 1].Bottom)
            return false;
    }
    return true;
}

}

// The parts of a running analysis. Each refers to those before it.
struct CTextColumnAnalyzer::CSearch {
    explicit CSearch(const CContext& context) : AprioriQualities(context) {}

    // Members are destroyed in reverse order, so the path generator goes before the graph it was
    // built on. Keep the order when adding a member.
    CApriorQualityCalculator AprioriQualities;
    CCutOffIntervalsManager CutOffIntervals;
    Kst::CPointerArray<CSplitPoint> SplitPoints;
    Kst::CPtrOwner<CLinearDivisionGraph> Graph;
    Kst::CPtrOwner<CPathesGenerator> Pathes;
};

CTextColumnAnalyzer::CTextColumnAnalyzer(const Image::IRegion* area, CRxycPage* rxycPage,
    Scrivo::IPageObjects* pageObjects, IPageRecognizer* recognizer, bool isRotatedImage, bool isVerticallyMirroredImage,
    bool isAccurate)
    : area(area),
      context(area, rxycPage, pageObjects, recognizer, isRotatedImage, isVerticallyMirroredImage, isAccurate),
      allowedKinds(AlwaysAllowedKinds) {
}

// Defined here because CSearch is complete only in this file, and its owner needs the full type to
// delete it.
CTextColumnAnalyzer::~CTextColumnAnalyzer() = default;

// Turns all the given bits on or off together. Analyze passes the mask on to the context, so a
// later change would have no effect and is refused.
void CTextColumnAnalyzer::setKindsAllowed(unsigned kinds, bool value) {
    Kst::Check(state == S_New);
    allowedKinds = value ? allowedKinds | kinds : allowedKinds & ~kinds;
}
void CTextColumnAnalyzer::SetTablesOfContentsAllowed(bool value) {
    setKindsAllowed(1u << AAT_TableOfContents, value);
}
void CTextColumnAnalyzer::SetTablesAllowed(bool value) {
    setKindsAllowed(1u << AAT_Table | 1u << AAT_IndependentCellsAgglomerate, value);
}
void CTextColumnAnalyzer::SetPicturesAllowed(bool value) {
    setKindsAllowed(1u << AAT_Picture | 1u << AAT_Screenshot, value);
}
void CTextColumnAnalyzer::SetKnownChartsAllowed(bool value) {
    setKindsAllowed(1u << AAT_KnownChart, value);
}
void CTextColumnAnalyzer::SetUnknownChartsAllowed(bool value) {
    setKindsAllowed(1u << AAT_UnknownChart, value);
}
void CTextColumnAnalyzer::SetKeepOnlyBestColumn(bool value) {
    Kst::Check(state == S_New);
    isOnlyBestKept = value;
}
void CTextColumnAnalyzer::SetMinQuality(CQuality value) {
    Kst::Check(state == S_New);
    minQuality = value;
}
void CTextColumnAnalyzer::SetIncuts(const Kst::CArray<CTextColumnIncut>& value) {
    Kst::Check(state == S_New);
    incuts = value;
}
void CTextColumnAnalyzer::SetLeftIncutIntervals(const Kst::CArray<CShortInterval>& value) {
    Kst::Check(state == S_New);
    leftIncutIntervals = value;
}
void CTextColumnAnalyzer::SetRightIncutIntervals(const Kst::CArray<CShortInterval>& value) {
    Kst::Check(state == S_New);
    rightIncutIntervals = value;
}
void CTextColumnAnalyzer::SetInitialLines(const CExtractedLines& lines) {
    Kst::Check(state == S_New);
    context.GetObjects().SetInitialLines(lines);
}

void CTextColumnAnalyzer::Analyze() {
    Kst::Check(state == S_New);
    // Set first, so that the early returns below leave a finished analyzer without columns, for
    // which GetBestRemainingQuality answers the worst quality.
    state = S_Finished;
    const Kst::CPtr<Image::IRegion> region = CutOutIncuts(*area, incuts);
    if (!isRegionVerticallyStacked(*region))
        return;
    context.SetRegion(region.Ptr());
    // Can only take kinds away: what the context has ruled out stays so, whatever the setters
    // allowed.
    context.AllowedKinds &= allowedKinds;
    CContextObjects& objects = context.GetObjects();
    objects.MonospaceQuality =
        CMonospaceClassifier(context.PageObjects.Ptr(), objects.GetInitialLines().Lines).CalculateQuality();

    // Built step by step, since the graph needs the split points and the services, and the path
    // generator needs the graph.
    search.Reset(new CSearch(context));
    CSplitPointsFinder(context).FindSplitPoints(search->SplitPoints);
    if (search->SplitPoints.IsEmpty())
        return;
    const CArcsServices services{
        context, search->AprioriQualities, search->CutOffIntervals, CreateCompetingArcAnalyzer};
    search->Graph = CLinearDivisionGraphBuilder(services, search->SplitPoints).BuildGraph();
    search->Pathes.Reset(new CPathesGenerator(context.IsAccurate, *search->Graph));
    state = S_Searching;
}

// An upper bound for what may still come: the best column found so far or, during the search, what
// the next path could reach at most. The worst quality means that nothing is left.
CQuality CTextColumnAnalyzer::GetBestRemainingQuality() const {
    Kst::Check(state != S_New);
    CQuality quality = state == S_Searching ? search->Pathes->GetNextUpperQuality() : CQuality::WorstQuality;
    for (const Kst::CPtr<CTextColumnDocumentModelObject>& column : columns)
        quality = std::max(quality, column->GetQuality());
    return quality;
}

// False does not mean the end, as the steps may just have run out; GetBestRemainingQuality tells
// the two apart. Even after the last path it takes one step to sort and another to hand out the
// first column.
bool CTextColumnAnalyzer::GenerateColumns(int maxSteps, CGeneratedColumn& column) {
    Kst::Check(maxSteps >= 1);
    for (int i = 0; i < maxSteps && GetBestRemainingQuality() > CQuality::WorstQuality; i++) {
        if (GenerateNextColumn(column))
            return true;
    }
    return false;
}

// Does one step and answers true only if it filled the result. Calling it before Analyze or after
// the end is an internal error.
bool CTextColumnAnalyzer::GenerateNextColumn(CGeneratedColumn& result) {
    switch (state) {
    case S_Searching:
        findNextColumn();
        return false;
    case S_Sorting:
        sortColumns();
        state = S_HandingOut;
        return false;
    case S_HandingOut:
        break;
    default:
        Kst::GenerateInternalError(std::source_location::current());
    }
    if (columns.IsEmpty()) {
        state = S_Finished;
        return false;
    }
    result.Column = columns.First();
    columns.DeleteAt(0);
    // The column gets its own copy of the incuts, from which the foreign ones are removed; the
    // full list is kept for the columns still to come. The region is then made anew from the area,
    // as the one set in createColumn had all incuts cut out.
    result.Incuts = incuts;
    RemoveForeignIncuts(*result.Column, result.Incuts);
    result.Column->SetRegion(
        CreateColumnRegion(*area, result.Incuts, *context.PageObjects->GetExtractedObjects()).Ptr());
    return true;
}

void CTextColumnAnalyzer::findNextColumn() {
    CPathesGenerator::CPath path;
    // A path that is too poor, or that gives no column, still uses up this step.
    if (search->Pathes->GenerateNextPath(path) && path.Quality >= minQuality) {
        Kst::CArray<Kst::CPtr<CDocumentModelObject>> objects;
        for (const Kst::CPtr<CArcAnalysisResult>& result : path.Results)
            result->CollectObjects(objects);
        if (const Kst::CPtr<CTextColumnDocumentModelObject> column = createColumn(objects, path.Quality))
            columns.Add(column);
    }
    // The search ends when no path is left, when the next one cannot reach the least quality, or
    // when enough columns are kept.
    const CQuality nextQuality = search->Pathes->GetNextUpperQuality();
    if (nextQuality == CQuality::WorstQuality || nextQuality < minQuality || columns.Size() == MaxColumns)
        state = S_Sorting;
}

// Makes a column of the objects. Null when nothing is left of it, or when it is not good enough.
Kst::CPtr<CTextColumnDocumentModelObject> CTextColumnAnalyzer::createColumn(
    const Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects, CQuality maxQuality) {
    Scrivo::IPageObjects* const pageObjects = context.PageObjects.Ptr();
    const Kst::CPtr<CTextColumnDocumentModelObject> column = CTextColumnDocumentModelObject::Create(pageObjects);
    column->SetRegion(context.GetRegion().Copy().Ptr());
    for (const Kst::CPtr<CDocumentModelObject>& object : objects)
        column->AddObject(object.Ptr());
    // Stray paragraphs are removed before the column is finalized, and only then can it be seen
    // whether anything is left.
    AddIncutIntervals(incuts, leftIncutIntervals, rightIncutIntervals, *column);
    column->RemoveStrayParagraphs(
        *pageObjects->GetExtractedObjects(), *pageObjects->GetPageInfo(), context.IsRotatedImage);
    column->MonospaceQuality = context.GetObjects().MonospaceQuality;
    column->Finalize();
    if (column->GetObjects().IsEmpty())
        return nullptr;

    const CTextColumnQualityCalculator calculator(pageObjects, context.IsRotatedImage);
    // The quality of the path is a cap, so that a column cannot turn out better than its path
    // promised. With 0.8 for the path and 0.9 * 0.95 = 0.855 measured, 0.8 counts.
    const CQuality quality = std::min(
        maxQuality, calculator.CalculateColumnQuality(*column) * calculator.CalculateObjectsOverlapQuality(*column));
    if (quality < minQuality)
        return nullptr;
    column->SetQuality(quality);
    return column;
}

// Sorts the columns, the best first. "Better" is no order, so that it matters which columns are compared.
void CTextColumnAnalyzer::sortColumns() {
    const CColumnsComparator comparator(context);
    Kst::CPointerArray<CMeasuredColumn> sorted;
    for (const Kst::CPtr<CTextColumnDocumentModelObject>& column : columns) {
        // Each column starts at the end and moves forward past those it beats, stopping at the
        // first it does not. If C beats B but not A, then A, B becomes A, C, B, and C is not
        // compared with what stands before A.
        int position = sorted.Size();
        Kst::CPtrOwner<CMeasuredColumn> measured(new CMeasuredColumn(context, column));
        while (position > 0 && comparator.IsFirstBetter({*measured, *sorted[position - 1]}))
            position--;
        // Here the list holds one column at most. A newcomer that does not beat it is dropped,
        // otherwise it takes its place, so the earlier one stays when neither is better.
        if (isOnlyBestKept && !sorted.IsEmpty()) {
            if (position > 0)
                continue;
            sorted.DeleteAll();
        }
        sorted.InsertAt(measured.Detach(), position);
    }
    // The measured columns still hold the columns, so the list can be emptied and filled again in
    // the new order.
    columns.DeleteAll();
    for (const CMeasuredColumn* column : sorted)
        columns.Add(column->Column);
}

}
