#pragma once

#include <Classification.h>
#include <Comparators.h>
#include <initializer_list>
#include <ObjectFactory.h>
#include <span>
#include <UnicodeStr.h>

namespace Folian {

// Registers the features of a group for as long as the module is loaded, and calculates them:
//
//     const CFeaturesTable<double, CLinesPair> features(u"LinesPair", {{u"Gap", calculateGap}, {u"Slant", ...}});
//     ...
//     const CObjectFeatures values = CalculateFeatures<double>(classifier->GetDescription().FeaturesSet, linesPair);
//
// TValue is `double`, or `char` for features that are votes of -100 to 100.
template <class TValue, class TCalculator> class CFeaturesTable {
public:
    struct CFeature {
        const char16_t* Name;
        TValue (*Calculate)(const TCalculator&);
    };

    CFeaturesTable(const char16_t* group, std::initializer_list<CFeature> features) {
        for (const CFeature& feature : features)
            add(group, feature);
    }

    // The comparators of a family that have a name as features of a pair. TCalculator is their comparison.
    template <class TContext, class TPair>
    CFeaturesTable(const char16_t* group, std::span<const CComparatorRow<TContext, TPair>> comparators) {
        for (const CComparatorRow<TContext, TPair>& comparator : comparators) {
            if (comparator.PairFeature != nullptr)
                add(group, {comparator.PairFeature, comparator.Vote});
        }
    }

private:
    Kst::CPointerArray<CFeatureInfo> infos;

    void add(const char16_t* group, const CFeature& feature) {
        constexpr auto type = std::is_same_v<TValue, double> ? CFeatureInfo::VT_Double : CFeatureInfo::VT_SignedByte;
        infos.Add(new CFeatureInfo(group, feature.Name, feature.Name, type,
            new CFeatureInfo::CCalculateFunction<TValue, TCalculator>(feature.Calculate)));
    }
};

// The values of a set of features, in its order.
template <class TValue, class TCalculator>
CObjectFeatures CalculateFeatures(const CFeaturesSet& set, const TCalculator& calculator) {
    const Kst::CPtr<ISimpleFeaturesValues<TValue>> values = Kst::CreateObject<ISimpleFeaturesValues<TValue>>(
        std::is_same_v<TValue, double> ? u"Folian.DoubleSimpleFeaturesValues" : u"Folian.CharSimpleFeaturesValues");
    values->SetSize(set.Size());
    for (int i = 0; i < set.Size(); i++)
        values->GetBuffer()[i] = set.GetFeatureInfo(i).template Calculate<TValue>(calculator);
    return CObjectFeatures(Kst::CPtr<IFeaturesValues>(values), set);
}

// Tells how sure a classifier of pairs is that the first of two candidates is better. The pair is shown from both
// sides: votes of the exchanged pair are the opposite ones.
template <class TComparison> CQuality ComparePairByVotes(const IClassifier& classifier, const TComparison& comparison) {
    const CFeaturesSet& set = classifier.GetDescription().FeaturesSet;
    const CObjectFeatures votes = CalculateFeatures<char>(set, comparison);
    const auto oppositeVotes = Kst::CreateObject<ISimpleFeaturesValues<char>>(u"Folian.CharSimpleFeaturesValues");
    oppositeVotes->SetSize(set.Size());
    for (int i = 0; i < set.Size(); i++)
        oppositeVotes->GetBuffer()[i] = static_cast<char>(-votes.GetValues()->GetAsDouble(i));
    const auto getQuality = [&classifier](const CObjectFeatures& features, TPairClassificationTarget target) {
        return classifier.GetTargetQuality(features, classifier.GetTargetIndexAssociatedWith(Kst::UnicodeStr(target)));
    };
    return CQuality::CombineQualities(getQuality(votes, PCT_FirstBetter), 1,
        getQuality(CObjectFeatures(Kst::CPtr<IFeaturesValues>(oppositeVotes), set), PCT_SecondBetter), 1);
}

}
