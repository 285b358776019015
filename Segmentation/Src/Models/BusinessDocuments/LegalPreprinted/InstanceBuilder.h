#pragma once

#include "Models/BusinessDocuments/LegalPreprinted/PartialInstanceQualityCalculator.h"
#include "Models/BusinessDocuments/LegalPreprinted/SplitsFinder.h"

namespace Folian::LegalPreprintedDocumentModelGenerator {

// Takes the next step towards a numbered page: the cuts below the header, above the footer and left of the text, the
// numbers, then the instances of the three bands.
class CInstanceBuilder {
public:
    using CSuccessors = Kst::CPointerArray<CPartialInstance>;

    explicit CInstanceBuilder(const CContext& context);

    // Appends an instance for each way to go on: none when the page cannot be understood so. Those that follow share
    // the numbers and areas with the given instance, which must not be used any more.
    void Expand(const CPartialInstance& instance, CSuccessors& successors) const;

private:
    const CContext context;
    const CSplitsFinder splitsFinder;
    const CPartialInstanceQualityCalculator qualityCalculator;
    CSplitPoints horizontalSplits;

    // False: there is nothing left to do in this step.
    bool expandSplits(const CPartialInstance& instance, CSuccessors& successors) const;
    bool expandNumberingColumn(const CPartialInstance& instance, CSuccessors& successors) const;
    bool expandArea(
        const CPartialInstance& instance, Kst::CPtr<CPageArea> CPartialInstance::*area, CSuccessors& successors) const;

    void addWithSplit(const CPartialInstance& instance, TSplitPlace place, const Kst::CPtr<CSplitPoint>& split,
        CSuccessors& successors) const;
    Kst::CPtr<CSplitPoint> createEdgeSplit(int top) const;
    Kst::CPtr<CNumberingColumn> findNumberingColumn(const Image::IRegion& region) const;
    unsigned getMainModels(const CPartialInstance& instance) const;

    Kst::CPtr<Image::IRegion> createBand(const CSRect& rect) const;
    Kst::CPtr<Image::IRegion> createTopBand(const CPartialInstance& instance) const;
    Kst::CPtr<Image::IRegion> createBottomBand(const CPartialInstance& instance) const;
    Kst::CPtr<Image::IRegion> createNumberingBand(const CPartialInstance& instance) const;
    Kst::CPtr<Image::IRegion> createMainBand(const CPartialInstance& instance) const;
};

}
