#pragma once

#include "Finders/Lines/UnderlineExpert.h"
#include "Finders/Separators/SeparatorsConglomeratesSet.h"
#include "Models/Framework/DocumentModelContext.h"
#include "PageSimpleSplit.h"
#include <ExtractedObjects.h>
#include <FeaturesTable.h>

namespace Folian::CompoundPageDocumentModelGenerator {

// What the features of all splits of a page area share.
struct CPageSplitFeaturesContext {
    // Both must outlive the features.
    CPageSplitFeaturesContext(const CDocumentModelContext& context, const CPageArea& area);

    const CDocumentModelContext& Context;
    const CPageArea& Area;
    Scrivo::IPageObjects& Page;
    IExtractedObjects& ExtractedObjects;
    const int Resolution; // dots per inch
    const bool IsDigitalPage;
    const CUnderlineExpert UnderlineExpert;

    // Groups of separators that cross: with edges between shades, without, and those that need only one crossing.
    Kst::CPointerArray<CSeparatorsConglomeratesSet> AllConglomerates;
    Kst::CPointerArray<CSeparatorsConglomeratesSet> Conglomerates;
    Kst::CPointerArray<CSeparatorsConglomeratesSet> WeakConglomerates;

    CSRect WordsRect; // around the words that are hardly dirt
    CSRect ContentRect;
    Kst::CArray<const CAdditionalTextBlock*> TextBlocks;
};

// A split with its area. The group of the features is `PageSplitFeaturesGroup`; they are 0 for splits that they say
// nothing about.
struct CPageSplitInContext {
    const CPageSplitFeaturesContext& Context;
    const CPageSplit& Split;
};
constexpr const char16_t* PageSplitFeaturesGroup = u"CompoundPageSplitFeatures";
using CPageSplitFeatures = CFeaturesTable<double, CPageSplitInContext>;

// The classifiers of splits learned digital pages apart from scans.
inline const char16_t* GetSplitClassifiersGroup(const CDocumentModelContext& context) {
    return context.IsDigitalPage() ? u"Folian.Compound_X" : u"Folian.Compound";
}

// Makes a feature of a function that only knows straight splits, or only those of one orientation.
enum TStraightSplits { SS_Horizontal = 1, SS_Vertical = 2, SS_Any = 3 };
template <double (*Calculate)(const CPageSplitFeaturesContext&, const CPageSimpleSplit&),
    TStraightSplits splits = SS_Any>
double OfStraightSplit(const CPageSplitInContext& calculator) {
    if (calculator.Split.GetType() != PST_Simple)
        return 0;
    const CPageSimpleSplit& split = calculator.Split.AsSimpleSplit();
    return (splits & (split.IsVertical() ? SS_Vertical : SS_Horizontal)) != 0 ? Calculate(calculator.Context, split)
                                                                              : 0;
}

// How much farther the content reaches on one side of a vertical split than on the other: 3 for three times as far, 0 when
// there is none on a side.
double CalculateDisproportion(const CPageSplitFeaturesContext& context, const CPageSimpleSplit& split);

constexpr double ToFeature(CQuality quality) {
    return quality.GetValue() / 1024.0;
}

inline CShortInterval GetExtent(const CSRect& rect, bool isHorizontal) {
    if (rect.IsEmpty())
        return {};
    return isHorizontal ? CShortInterval(rect.Left, rect.Right) : CShortInterval(rect.Top, rect.Bottom);
}

}
