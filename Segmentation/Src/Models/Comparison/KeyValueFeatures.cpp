// What the ranking knows of the tables of a form.

#include "Models/Comparison/InstanceFeatures.h"
#include "Models/Framework/DocumentModelContext.h"
#include "Models/Framework/ModelInstances.h"
#include "Models/KeyValue/KeyValuePageInstance.h"
#include "Objects/Tables/SplitPointTools.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>

namespace Folian {

namespace {

using CTables = Kst::CArray<const CTableStructure*>;

// The share of a table's width that addRowSplitsFeatures passes to CoversInterval, kept as an
// exact fraction.
const Kst::rational MinExplicitShare(2, 3);

// A form's table has one vertical split, with the keys before it and the values after it. The
// check stops on any other grid, so each caller here must pass tables with exactly two columns.
const CTableSplitPoint& getKeyValueSplit(const CTableStructure& table) {
    Kst::Check(table.GetGrid().GetVertSplits().Size() == 1);
    return *table.GetGrid().GetVertSplits()[0];
}

// Whether a value begins in the rows of its key, give or take two lines.
CQuality rateValueTop(int valueTop, const CSRect& key, int textHeight) {
    // With a text height of 20 and a key from 100 to 140, the rising ramp runs from 60 to 80 and
    // the falling one from 140 to 180. A value that begins at 110 lies between them and fits; one
    // that begins at 200 lies beyond both.
    const int top = key.Top - 2 * textHeight;
    const int middle = (key.Top + key.Bottom) / 2 + textHeight;
    return RisingQuality(valueTop, {top, top + textHeight}) *
        FallingQuality(valueTop, {middle, key.Bottom + 2 * textHeight});
}

// Gives every pair of a key and its value the same weight of 1, so that tables count by the number
// of their filled rows.
CQuality calculateRowsCorrelation(const CTables& tables) {
    Kst::CArray<CQualityPerPiece> pieces;
    for (const CTableStructure* table : tables) {
        // The tolerances of rateValueTop are multiples of the text height, so a table without one
        // cannot be rated.
        if (table->GetTextHeight() == -1)
            continue;
        for (const CTableCell* key : getKeyValueSplit(*table).GetSegments().CellsBefore) {
            if (key->GetRect().IsEmpty())
                continue;
            const CSRect& value = table->GetCells().GetSingleNeighbour(*key, TCS_Right).GetContentRect();
            // A value left blank says nothing about alignment and must not lower the result.
            if (!value.IsEmpty())
                pieces.Add({rateValueTop(value.Top, key->GetContentRect(), table->GetTextHeight()), 1});
        }
    }
    return CQuality::CombineQualities(pieces);
}

// A single key of two lines is enough to fail the whole table. Keys without a line pass, as the
// feature is also meant for empty ones.
bool hasShortKeys(const CTableStructure& table) {
    const Kst::CArray<const CTableCell*>& keys = getKeyValueSplit(table).GetSegments().CellsBefore;
    return std::ranges::all_of(keys, [](const CTableCell* key) { return key->GetLinesInfo().LinesCount <= 1; });
}

// Pools the horizontal splits of all the tables, so a table with many rows has more influence than
// one with few.
void addRowSplitsFeatures(const CTables& tables, int resolution, CTempObjectFeatures& features) {
    Kst::CArray<int> heights;
    int explicitCount = 0;
    for (const CTableStructure* table : tables) {
        for (const CTableSplitPoint* split : table->GetGrid().GetHorzSplits()) {
            heights.Add(split->GetSplitPoint().GetRect().Height());
            // The truth value is added as 0 or 1.
            explicitCount += split->GetSplitPoint().CoversInterval(
                table->GetLeft(), table->GetRight(), MinExplicitShare, ExplicitKinds);
        }
    }
    const int count = heights.Size();
    // A value of -1 means that there are no row splits at all, while 0 means that there are some
    // but none is explicit. With 3 explicit ones out of 4 the feature is 0.75.
    features.AddFeatureValue(
        u"KeyValue.TablesExplicitHorzSplitsRatio", count == 0 ? -1 : static_cast<double>(explicitCount) / count);
    // Given in points, so that scans of different resolutions can be compared.
    features.AddFeatureValue(u"KeyValue.MedianTablesHorzSplitsHeight",
        count == 0 ? -1 : ConvertPixelsToPoints(CalculateMedian(heights), resolution).ToDouble());
}

// The explicit lengths and the heights are summed before they are divided, so tall tables weigh
// more: 300 of 400 pixels in one table and 0 of 100 in another give 0.6.
void addKeyValueSplitsFeatures(const CTables& tables, int resolution, CTempObjectFeatures& features) {
    int explicitLength = 0;
    int length = 0;
    Kst::CArray<CWeightedValue> widths;
    for (const CTableStructure* table : tables) {
        const CSplitPoint& split = getKeyValueSplit(*table).GetSplitPoint();
        explicitLength += GetSplitPointLengthByKinds(split, ExplicitKinds);
        length += table->GetRect().Height();
        // Weighted by rows, so that a long table outweighs several short ones in the median.
        widths.Add({split.GetRect().Width(), table->GetRowsCount()});
    }
    features.AddFeatureValue(
        u"KeyValue.VertSplitExplicitPartRatio", tables.IsEmpty() ? -1 : static_cast<double>(explicitLength) / length);
    features.AddFeatureValue(u"KeyValue.MedianVertSplitWidth",
        tables.IsEmpty() ? -1 : ConvertPixelsToPoints(CalculateWeightedMedian(widths), resolution).ToDouble());
}

}

// Gathers the tables of all the forms in the instance into one list. An instance without forms
// still gets every feature, with the fallback values, so the set of names stays the same.
void AddKeyValueFeatures(
    const CDocumentModelContext& context, const CDocumentModelInstance& instance, CTempObjectFeatures& features) {
    Kst::CArray<const CKeyValuePageInstance*> forms;
    CollectModelInstances(instance, forms);
    CTables tables;
    for (const CKeyValuePageInstance* form : forms)
        form->GetTableStructures(tables);
    const int resolution = context.GetPageObjects()->GetExtractedObjects()->GetResolution();

    // The last argument is what an empty total yields. It differs by feature: 0 for the tables
    // with short keys, -1 for the forms with incuts.
    const auto getShare = [](auto count, int total, double unknown) {
        return total == 0 ? unknown : static_cast<double>(count) / total;
    };
    features.AddFeatureValue(u"KeyValue.KeyValueTablesCount", tables.Size());
    features.AddFeatureValue(u"KeyValue.EmptyOrSingleLineKeyTablesRatio",
        getShare(std::ranges::count_if(tables, [](const CTableStructure* table) { return hasShortKeys(*table); }),
            tables.Size(), 0));
    features.AddFeatureValue(u"KeyValue.CorrelatedKeyAndValueRowsQuality",
        tables.IsEmpty() ? -1 : calculateRowsCorrelation(tables).ToDouble());
    // Counted over forms and not over tables, because incuts belong to the form.
    features.AddFeatureValue(u"KeyValue.WithIncutsRatio",
        getShare(std::ranges::count_if(
                     forms, [](const CKeyValuePageInstance* form) { return !form->GetIncuts().IsEmpty(); }),
            forms.Size(), -1));
    addRowSplitsFeatures(tables, resolution, features);
    addKeyValueSplitsFeatures(tables, resolution, features);
}

}
