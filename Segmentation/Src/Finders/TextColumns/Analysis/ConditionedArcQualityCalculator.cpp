#include "Finders/TextColumns/Analysis/ConditionedArcQualityCalculator.h"
#include "Finders/TextColumns/Analysis/ArcAnalysisResult.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Objects/Tables/TableStructure.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include <algorithm>
#include <IntervalTools.h>
#include <QualityRamps.h>

namespace Folian::TextColumnAnalysis {

namespace {

constexpr CQuality HalfQuality = 512;

// The table or the like that the whole strip is; null for another strip.
const CDocumentModelObject* getObject(const CArcAnalysisResult& result, TDocumentModelObjectType type) {
    const auto* const single = dynamic_cast<const CSingleObjectArcAnalysisResult*>(&result);
    return single != nullptr && single->GetObject().GetType() == type ? &single->GetObject() : nullptr;
}
const CTableDocumentModelObject* getTable(const CArcAnalysisResult& result) {
    return static_cast<const CTableDocumentModelObject*>(getObject(result, MOT_Table));
}

const CTableGridStructure& getGrid(const CTableDocumentModelObject& table) {
    return table.GetTableInfo().Structure->GetGrid();
}

CQuality rateTables(const CTableDocumentModelObject& table, const CTableDocumentModelObject& tableAbove) {
    if (tableAbove.HasCaption(1) || table.HasCaption(0))
        return CQuality::BestQuality;
    return getGrid(table).IsBoundExplicit() && getGrid(tableAbove).IsBoundExplicit() ? CQuality::BestQuality
                                                                                     : HalfQuality;
}

// Rates text above or below a table. The border is the one away from the text.
CQuality rateTextBesideTable(const CParagraphsArcAnalysisResult& text, const CTableDocumentModelObject& table,
    const CTableSplitPoint* farBorder) {
    if (IsDrawn(farBorder))
        return CQuality::BestQuality;
    Kst::CArray<CShortInterval> words;
    for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : text.GetParagraphs()) {
        for (const Kst::CPtr<CLineDocumentModelObject>& line : paragraph->GetLines())
            words.Add({line->GetLeft(), line->GetRight()});
    }
    RemoveEmptyIntervals(words);
    MergeIntervals(words, 0);
    Kst::CArray<CShortInterval> gaps;
    GetIntervalGaps(words, gaps);
    const Kst::CPointerArray<CTableSplitPoint>& splits = getGrid(table).GetVertSplits();
    const int splitsInGaps = static_cast<int>(std::ranges::count_if(splits, [&gaps](const CTableSplitPoint* split) {
        const CSRect& rect = split->GetSplitPoint().GetRect();
        return IntersectsSortedIntervals(gaps, {rect.Left, rect.Right});
    }));
    const CQuality continuation = RisingQuality(splitsInGaps, {2, 5}) * RisingQuality(splitsInGaps, {0, splits.Size()});
    return CQuality(1024 - continuation.GetValue()) | HalfQuality;
}

}

CQuality CalculateConditionedArcQuality(const CArcAnalysisResult& result, const CArcAnalysisResult& resultAbove) {
    const CTableDocumentModelObject* const table = getTable(result);
    const CTableDocumentModelObject* const tableAbove = getTable(resultAbove);
    if (table != nullptr && tableAbove != nullptr)
        return rateTables(*table, *tableAbove);
    const auto* const text = dynamic_cast<const CParagraphsArcAnalysisResult*>(&result);
    const auto* const textAbove = dynamic_cast<const CParagraphsArcAnalysisResult*>(&resultAbove);
    if (table != nullptr && textAbove != nullptr)
        return rateTextBesideTable(*textAbove, *table, getGrid(*table).GetBottomBorder());
    if (tableAbove != nullptr && text != nullptr)
        return rateTextBesideTable(*text, *tableAbove, getGrid(*tableAbove).GetTopBorder());
    const bool areTablesOfContents =
        getObject(result, MOT_TableOfContents) != nullptr && getObject(resultAbove, MOT_TableOfContents) != nullptr;
    return areTablesOfContents ? HalfQuality : CQuality::BestQuality;
}

}
