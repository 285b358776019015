/*
 * Scores the structures that compete for one table by passing their features to a regressor. What
 * depends on all competitors is prepared once: the pairwise votes are reduced to a penalty for
 * each structure and comparator, and amounts of money are searched for in the region. Then the
 * features of each structure are collected, with its penalties looked up by its index, so the
 * structures must keep their order throughout. The scores come back in that same order.
 */
#include "Finders/Tables/Quality/StructuresScoring.h"

#include "Finders/Tables/AccountingNumbersHypothesesFinder.h"
#include "Finders/Tables/Quality/StructureComparators.h"
#include "Finders/Tables/Quality/TableComparisonTools.h"
#include "Finders/Tables/Quality/TableFeatures.h"
#include "Finders/Tables/Quality/TableStructureQualityCalculator.h"
#include "Finders/Tables/TableStructuresComparator.h"
#include <algorithm>
#include <UnicodeStr.h>

namespace Folian {

namespace {

using CStructures = Kst::CArray<Kst::CPtr<CTableStructure>>;

constexpr int UnknownInterlineHeight = 12; // points

// Knows the features of all structures that compete for a table.
class CStructuresFeatures {
public:
    // Keeps a reference to the parameters, which must therefore outlive this object.
    CStructuresFeatures(const CTableStructuresGeneratorsCommonParams& params, const CStructures& structures)
        : params(params), context(params) {
        calculatePenalties(structures);
        // Without a recognizer the list stays empty, and the features of separated numbers are 0
        // for every structure.
        if (params.Recognizer != nullptr)
            CAccountingNumbersHypothesesFinder(
                params.Rect, params.Lines.Ptr(), params.PageObjects.Ptr(), params.Recognizer.Ptr())
                .Find(accountingNumbers);
    }

    // The index must be the position of the structure in the array given to the constructor,
    // because it selects the penalties. The set of features names what the regressor asks for.
    CObjectFeatures Calculate(const CTableStructure& structure, int index, const CFeaturesSet& featuresSet) const {
        CWantedFeatures features(featuresSet);
        for (const CPenalties& row : penalties)
            features.AddFeatureValue(row.Name, row.Values[index]);
        AddCommonTableFeatures(structure, *params.PageObjects, UnknownInterlineHeight, features);
        addQualities(structure, features);
        addModels(structure, features);
        addDigitCells(structure, features);
        addSeparatedNumbers(structure, features);
        addRegion(structure, features);
        return features.ToObjectFeatures();
    }

private:
    // How far each structure stands behind the best one by one comparator.
    struct CPenalties {
        const char16_t* Name;
        Kst::CArray<int> Values;
    };

    const CTableStructuresGeneratorsCommonParams& params;
    // Shared by all votes and by the ratings of digit cells, so that values remembered for a
    // structure serve again.
    const CTableStructuresComparisonContext context;
    Kst::CArray<CPenalties> penalties;
    Kst::CArray<CAccountingNumberHypothesis> accountingNumbers;

    // Builds each unordered pair once and lets every comparator with a penalty name vote on it.
    // Only numbers are kept afterwards, so the pairs can go at the end.
    void calculatePenalties(const CStructures& structures) {
        const int count = structures.Size();
        Kst::CArray<CTableStructuresPair> pairs; // they remember what several comparators measure
        // The larger index comes first, which gives the order (1,0), (2,0), (2,1), (3,0) and so
        // on. The formula below depends on it.
        for (int i = 0; i < count; i++) {
            for (int j = 0; j < i; j++)
                pairs.Add(CTableStructuresPair(structures[i].Ptr(), structures[j].Ptr()));
        }
        for (const CTableStructuresComparatorRow& comparator : GetTableStructuresComparators()) {
            // A comparator without a name for its penalty takes no part here.
            if (comparator.PenaltyFeature == nullptr)
                continue;
            penalties.Add({comparator.PenaltyFeature, CalculatePenalties(count, [&](int first, int second) {
                               // Finds the pair in the order built above: for 1 and 3 it is 3 * 2
                               // / 2 + 1 = 4. The two indices must differ, since 2 and 2 would
                               // give 3, the place of (3,0).
                               const int pair = std::max(first, second) * (std::max(first, second) - 1) / 2 +
                                   std::min(first, second);
                               const int vote = comparator.Vote({context, pairs[pair]});
                               // The stored pair has the larger index first, so the vote is
                               // reversed when the caller asks in the other order.
                               return first > second ? vote : -vote;
                           })});
        }
    }

    void addQualities(const CTableStructure& structure, CWantedFeatures& features) const {
        CTableQualityCalculatorParams qualityParams;
        qualityParams.AnalysisOptions = params.Options;
        qualityParams.IsDigitalPage = params.IsDigitalPage();
        qualityParams.LanguageKind = params.PageObjects->GetPageInfo()->GetLanguageKind();
        // One calculator serves all criteria of the structure.
        const CTableStructureQualityCalculator calculator(structure, qualityParams, params.WordHeight);
        for (int i = 0; i < TableStructureCriteriaCount; i++) {
            const auto criterion = static_cast<TTableStructureQualityCriterion>(i);
            // The quality is passed as a lambda, which leaves it to the receiver whether to
            // calculate it. It refers to locals of this step of the loop and must not be kept for
            // later.
            features.Add(
                Kst::CUnicodeString(CTableStructureQualityCalculator::GetCriterionName(criterion)) + u"Quality",
                [&] { return calculator.CalculateQuality(criterion).ToDouble(); });
        }
    }

    // Spreads each of the two enumerations over features of 0 or 1, as their numeric values have
    // no meaningful order for a regressor.
    void addModels(const CTableStructure& structure, CWantedFeatures& features) const {
        for (int i = 0; i < TableStructureModelsCount; i++) {
            const auto model = static_cast<TTableStructureModel>(i);
            features.AddFeatureValue(u"Is" + Kst::UnicodeStr(model) + u"Model", structure.GetModel() == model);
        }
        for (int i = THM_UnModeled; i < TableHeaderStructureModelsCount; i++) {
            const auto kind = static_cast<TTableHeaderStructureModel>(i);
            features.AddFeatureValue(
                u"Is" + GetTableHeaderStructureModelName(kind) + u"HeaderModel", structure.GetHeaderKind() == kind);
        }
    }

    // Fills two histograms over the same cells, one of them with the rating that asks the text of
    // the document.
    void addDigitCells(const CTableStructure& structure, CWantedFeatures& features) const {
        CBins cells(u"UnsplittedDigitsColumnsPenaltyHisto", 4, features);
        CBins documentCells(u"UnsplittedDigitsPDFColumnsPenaltyHisto", 4, features);
        // Three bounds make four bins: a quality of 300 lies between 256 and 512 and goes to the
        // third.
        const auto findBin = [](CQuality quality) { return FindBin(quality.GetValue(), {128, 256, 512}); };
        ForEachCell(structure, [&](const CTableCell& cell) {
            cells.Add([&] { return findBin(RateUnsplittedDigitsCell(context, cell)); });
            documentCells.Add([&] { return findBin(RateUnsplittedPDFDigitsCell(context, cell)); });
        });
        const int cellsCount = structure.GetCells().GetCellsCount();
        cells.AddFeatures(cellsCount, features);
        documentCells.AddFeatures(cellsCount, features);
    }

    // Amounts whose currency symbols the structure cuts off: likely ones, likelier ones, the likeliest.
    void addSeparatedNumbers(const CTableStructure& structure, CWantedFeatures& features) const {
        // The bins are cumulative: an amount of quality 800 counts in all three, one of 300 only
        // in the first.
        constexpr int MinQualities[] = {256, 512, 768};
        int counts[3] = {};
        for (const CAccountingNumberHypothesis& number : accountingNumbers) {
            const CSRect rect = number.GetUnitedRect();
            const CTableSplits& splits = structure.GetGrid().GetVertSplits();
            // A cut counts if it passes through the amount and is not covered by merged cells over
            // more than half of its height. For an amount 20 high at least 11 must be uncovered.
            // Several cuts through one amount still count once.
            const bool isCut = std::ranges::any_of(splits, [&rect](const CTableSplitPoint* split) {
                return rect.Left <= split->GetPosition() && split->GetPosition() < rect.Right &&
                    2 * split->GetUncoveredLength({rect.Top, rect.Bottom}) > rect.Height();
            });
            for (int i = 0; isCut && i < 3; i++)
                counts[i] += number.Quality >= MinQualities[i];
        }
        for (int i = 0; i < 3; i++)
            features.AddFeatureValue(MakeBinName(u"SeparatedAccountingNumbersHisto", i), counts[i]);
    }

    void addRegion(const CTableStructure& structure, CWantedFeatures& features) const {
        // The added 1 avoids division by zero for a region without cuts. It also keeps the ratio
        // below 1: three drawn cuts of three give 0.75.
        const auto getExplicitRatio = [](const CSplitPoints& splitPoints) {
            const auto count = std::ranges::count_if(splitPoints, &CSplitPoint::IsDrawn);
            return static_cast<double>(count) / (splitPoints.Size() + 1);
        };
        // Relates the rows to the number there would be if every candidate cut were used. With 4
        // candidates, 3 rows give 3 / 5.
        features.AddFeatureValue(u"NormalizedRowsCount",
            static_cast<double>(structure.GetRowsCount()) / (params.HorzSplitPoints.Size() + 1));
        features.AddFeatureValue(u"NormalizedColumnsCount",
            static_cast<double>(structure.GetColumnsCount()) / (params.VertSplitPoints.Size() + 1));
        // From here on the values describe the region and not the structure, so they are equal for
        // all competitors.
        features.AddFeatureValue(u"ExplicitQueryHorzSplitsRatio", getExplicitRatio(params.HorzSplitPoints));
        features.AddFeatureValue(u"ExplicitQueryVertSplitsRatio", getExplicitRatio(params.VertSplitPoints));
        features.AddFeatureValue(u"HasTextureRegions", params.HasTextureAreas);
    }
};

}

Kst::CArray<double> CalculateTableStructuresScores(
    const CTableStructuresGeneratorsCommonParams& params, const CStructures& structures, const IRegressor& regressor) {
    // Must be built from the complete list before the loop, because a penalty compares a structure
    // with all others.
    const CStructuresFeatures features(params, structures);
    Kst::CArray<double> scores;
    for (int i = 0; i < structures.Size(); i++)
        scores.Add(regressor.Regress(features.Calculate(*structures[i], i, regressor.GetDescription().FeaturesSet)));
    return scores;
}

}
