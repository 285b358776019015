#include "Finders/Tables/TablesExtractor.h"

#include "Finders/Tables/Extraction/HypothesesComparator.h"
#include "Finders/Tables/Extraction/TableGrower.h"
#include "Finders/Tables/Extraction/TablesExtractorCache.h"
#include "Finders/Tables/Extraction/TableVerticalSplitter.h"
#include "Finders/Tables/TableHypothesesFinder.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <PageRecognizer.h>
#include <RectTools.h>
#include <Region.h>
#include <Separators.h>
#include <TableHypothesesFinderParams.h>
#include <utility>

namespace Folian {

using namespace TablesExtractor;

namespace {

constexpr int MaxUsualCreatedCount = 64;
const CQuality MinQuality = 512;
const CQuality MinOutputQuality = 256;

constinit thread_local CTablesExtractorCache* cache = nullptr;

// Looks for better tables around those that were found, and keeps the best of all.
class CTablesChooser {
public:
    explicit CTablesChooser(CFoundTablesAnalyzer& analyzer)
        : analyzer(analyzer),
          comparator(&analyzer.GetPageObjects(), CSRect(analyzer.GetArea().GetBoundingRect())),
          resolver(analyzer, comparator),
          margins(analyzer.GetArea(), analyzer.GetPageObjects()),
          grower(analyzer, resolver, margins),
          extender(analyzer) {
        comparator.UseSecondaryThresholds = analyzer.GetModes().SecondaryThresholds;
    }

    void Choose(CFoundTables& tables) {
        const bool isSecondary = analyzer.GetModes().SecondaryThresholds;
        SortTablesByFinalQuality(tables);
        isSecondary ? growBySecondaryThresholds(tables) : grow(tables);
        RemoveTablesBelowFinalQuality(tables, MinQuality);
        resolver.Resolve(tables);
        if (isSecondary)
            cutApart(tables);
    }

private:
    CFoundTablesAnalyzer& analyzer;
    CHypothesesComparator comparator;
    const COverlapsResolver resolver;
    const CTableMargins margins;
    CTableGrower grower;
    CSeparatorsExtender extender;

    void grow(CFoundTables& tables) {
        extendToSeparators(tables, tables);
        resolver.Resolve(tables);
        if (analyzer.GetModes().SeparatorTablesOnly)
            return;
        CFoundTables grown;
        for (const CFoundTable& table : tables)
            grower.Grow(table, grown);
        RemoveIf(grown, [this](const CFoundTable& table) {
            return table.Quality < MinQuality || !analyzer.GetArea().ContainsRect(table.Structure->GetContentRect());
        });
        tables.Append(grown);
        extendToSeparators(grown, tables);
    }

    void extendToSeparators(const CFoundTables& source, CFoundTables& tables) {
        CFoundTables extended;
        for (const CFoundTable& table : source)
            extender.Extend(table, extended);
        KeepTablesInArea(analyzer.GetArea(), extended);
        tables.Append(extended);
    }

    void growBySecondaryThresholds(CFoundTables& tables) {
        CFoundTables wider;
        grower.Widen(tables, wider);
        tables.Append(wider);
        removeNeighboured(tables);
        resolver.Resolve(tables);
        RemoveTablesBelowQuality(tables, MinQuality);
        resolver.Resolve(tables);

        CFoundTables taller;
        grower.ExtendVertically(tables, taller);
        removeNeighboured(taller);
        tables.Append(taller);
        resolver.Resolve(tables);

        CFoundTables extended;
        for (const CFoundTable& table : tables)
            extender.ExtendVerticallyToWhiteSeparators(table, extended);
        RemoveTablesBelowQuality(extended, MinQuality);
        KeepTablesInArea(analyzer.GetArea(), extended);
        tables.Append(extended);
    }

    // Text goes on beside them.
    void removeNeighboured(CFoundTables& tables) const {
        if (tables.IsEmpty())
            return;
        margins.RemoveTablesWithNeighbours(
            CalculateMedianTextHeight(tables, analyzer.GetExtractedObjects().GetResolution()),
            [this](const CSRect& rect, Kst::CArray<CSeparatorVariant>& rules) {
                extender.CollectCrossingSeparators(rect, false, rules);
            },
            tables);
    }

    // The parts of a table that is two may be two themselves.
    void cutApart(CFoundTables& tables) const {
        const auto addPart = [this](const CSRect& rect, unsigned kind, CFoundTables& parts) {
            analyzer.TryTable(rect, kind, parts);
        };
        for (int i = 0; i < tables.Size();) {
            const CFoundTable table = tables[i];
            if (AddTableParts(analyzer.GetArea(), analyzer.GetPageObjects(), table, addPart, tables))
                tables.DeleteAt(i);
            else
                i++;
        }
    }
};

Kst::CPtr<CTableDocumentModelObject> createTable(
    const CTablesExtractorCache::CTable& table, Scrivo::IPageObjects& pageObjects) {
    const Kst::CPtr<CTableDocumentModelObject> result =
        CTableDocumentModelObject::Create(table.Structure.Ptr(), table.Quality, true, &pageObjects);
    result->CalculateTableInfo();
    return result;
}

}

CTablesExtractor::CTablesExtractor(const Image::IRegion* area, Scrivo::IPageObjects* pageObjects,
    IPageRecognizer* recognizer, unsigned options, bool isTextExtraction)
    : area(area),
      pageObjects(pageObjects),
      recognizer(recognizer),
      modes{.Options = options, .IsTextExtraction = isTextExtraction} {
    Kst::Check(area != nullptr);
}

CTablesExtractor::~CTablesExtractor() = default;

void CTablesExtractor::CreateCache() {
    Kst::Check(cache == nullptr);
    cache = new CTablesExtractorCache;
}

void CTablesExtractor::DestroyCache() {
    Kst::Check(cache != nullptr);
    delete std::exchange(cache, nullptr);
}

void CTablesExtractor::GetRememberedTables(
    Scrivo::IPageObjects& pageObjects, CQuality minQuality, Kst::CArray<Kst::CPtr<CTableDocumentModelObject>>& tables) {
    tables.DeleteAll();
    if (cache == nullptr)
        return;
    CTablesExtractorCache::CTables found;
    cache->GetAllTables(pageObjects, found);
    RemoveIf(found, [minQuality](const CTablesExtractorCache::CTable& table) { return table.Quality < minQuality; });
    std::stable_sort(found.begin(), found.end(), [](const auto& a, const auto& b) { return a.Quality > b.Quality; });
    for (const CTablesExtractorCache::CTable& table : found)
        tables.Add(createTable(table, pageObjects));
}

void CTablesExtractor::AddWhiteSeparators(const Kst::CArray<Kst::CPtr<CWhiteSeparator>>& separators) {
    whiteSeparators.Append(separators);
}

void CTablesExtractor::Extract(Kst::CArray<Kst::CPtr<CTableDocumentModelObject>>& tables) {
    tables.DeleteAll();
    CTablesExtractorCache::CTables found;
    if (cache == nullptr || !cache->Find(*area, *pageObjects, modes, found)) {
        CFoundTables foundTables;
        findTables(foundTables);
        for (const CFoundTable& table : foundTables)
            found.Add({table.Structure, table.FinalQuality});
        if (cache != nullptr)
            cache->Add(*area, *pageObjects, modes, found);
    }
    for (const CTablesExtractorCache::CTable& table : found)
        tables.Add(createTable(table, *pageObjects));
}

void CTablesExtractor::findTables(CFoundTables& tables) const {
    Kst::CArray<CTableSplitLine> hypotheses;
    findHypotheses(hypotheses);
    CFoundTablesAnalyzer analyzer(*area, pageObjects.Ptr(), recognizer.Ptr(), modes);
    for (const CTableSplitLine& hypothesis : hypotheses)
        analyzer.AddTable(hypothesis.Rect, hypothesis.Kind, tables);
    if (cache != nullptr && analyzer.GetCreatedCount() > MaxUsualCreatedCount)
        cache->SetHeavy();
    if (tables.IsEmpty())
        return;
    analyzer.SetAnalysedRects(tables);
    CTablesChooser(analyzer).Choose(tables);
    RemoveTablesBelowFinalQuality(tables, MinOutputQuality);
}

void CTablesExtractor::findHypotheses(Kst::CArray<CTableSplitLine>& hypotheses) const {
    CTableHypothesesFinder finder(area.Ptr(), pageObjects.Ptr());
    ITableHypothesesFinderParams& params = finder.GetParams();
    if (modes.IsTextExtraction) {
        params.SetSkipTextColumns(true);
        params.SetSkipWhiteRects(true);
        params.SetWhiteSeparatorsAlways(true);
    }
    params.SetSeparatorTablesOnly(modes.SeparatorTablesOnly);
    params.SetUseTextLayout(modes.SecondaryThresholds);
    finder.AddWhiteSeparators(whiteSeparators);
    Kst::CArray<CTableColumnInfo> columns;
    CTableHypothesesFinder::BuildAreaTableColumns(area.Ptr(), pageObjects.Ptr(), modes.SecondaryThresholds, columns);
    finder.AddTableColumns(columns);
    finder.FindHypotheses(hypotheses);

    const CSRect areaRect(area->GetBoundingRect());
    for (CTableSplitLine& hypothesis : hypotheses) {
        if (hypothesis.Kind != THK_Grid)
            hypothesis.Rect = IntersectRects(hypothesis.Rect, areaRect);
    }
    RemoveIf(hypotheses, [&](const CTableSplitLine& hypothesis) {
        return hypothesis.Rect.IsEmpty() || !areaRect.IncludesRect(hypothesis.Rect) ||
            !area->ContainsRect(hypothesis.Rect);
    });
}

}
