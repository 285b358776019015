/*
 * Grows partial instances of a page with line numbers, one step for each call of Expand. The steps
 * have a fixed order: the top, bottom and vertical cuts, the numbering column with its two
 * ratings, then the header, footer and main bands. Cuts branch into several successors, while
 * later steps give one at most. A step that returns true without adding a successor ends this
 * reading of the page. Successors are shallow copies, so a rating or area instance set through one
 * of them shows in the others that hold the same object.
 */
#include "Models/BusinessDocuments/LegalPreprinted/InstanceBuilder.h"

#include "Finders/Lines/ExtractedLines.h"
#include "Finders/Lines/LinesExtractor.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include <PageObjectsSource.h>
#include <Region.h>
#include <WordFragment.h>

namespace Folian::LegalPreprintedDocumentModelGenerator {

namespace {

constexpr int MinNumbersCount = 2;

// Cleared from the request for the main band. The numbered page is among them, so that band is not
// tried as another numbered page.
const unsigned ModelsOfWholePages = GetModelsMask(
    DM_LegalPreprintedModel, DM_TwoColumnsWithLineNumbersColumnBetweenModel, DM_InvertedModel, DM_TableOfContentsModel);

}

CInstanceBuilder::CInstanceBuilder(const CContext& context)
    : context(context), splitsFinder(context), qualityCalculator(context) {
    // Horizontal cuts depend on the analysed area alone and are found once. Vertical ones depend
    // on the band between two of them and are found in expandSplits.
    splitsFinder.FindHorizontalSplits(context.GetAnalysedAreaRect(), horizontalSplits);
}

void CInstanceBuilder::Expand(const CPartialInstance& instance, CSuccessors& successors) const {
    if (instance.IsComplete() || expandSplits(instance, successors) || expandNumberingColumn(instance, successors))
        return;
    // The main area comes last because getMainModels reads the instances of the other two. An area
    // that is finished answers false and lets the next one have its turn.
    for (const auto area : {&CPartialInstance::TopArea, &CPartialInstance::BottomArea, &CPartialInstance::MainArea}) {
        if (expandArea(instance, area, successors))
            return;
    }
}

bool CInstanceBuilder::expandSplits(const CPartialInstance& instance, CSuccessors& successors) const {
    const CSRect& areaRect = context.GetAnalysedAreaRect();
    if (instance.Splits[SP_Top] == nullptr) {
        for (const Kst::CPtr<CSplitPoint>& split : horizontalSplits)
            addWithSplit(instance, SP_Top, split, successors);
        addWithSplit(instance, SP_Top, createEdgeSplit(areaRect.Top), successors);
        return true;
    }
    const int top = instance.Splits[SP_Top]->GetBottom();
    if (instance.Splits[SP_Bottom] == nullptr) {
        // Relies on the cuts being sorted from top to bottom, as it stops at the first that is not
        // below the top cut. With cuts at 100, 900 and 1400 and a top cut ending at 120, it tries
        // 1400 and 900 and stops at 100.
        for (int i = horizontalSplits.Size() - 1; i >= 0 && horizontalSplits[i]->GetTop() > top; i--)
            addWithSplit(instance, SP_Bottom, horizontalSplits[i], successors);
        addWithSplit(instance, SP_Bottom, createEdgeSplit(areaRect.Bottom), successors);
        return true;
    }
    if (instance.Splits[SP_Vertical] != nullptr)
        return false;
    const CSRect band(areaRect.Left, top, areaRect.Right, instance.Splits[SP_Bottom]->GetTop());
    Kst::Check(!band.IsEmpty());
    CSplitPoints splits;
    splitsFinder.FindVerticalSplits(band, splits);
    for (const Kst::CPtr<CSplitPoint>& split : splits)
        addWithSplit(instance, SP_Vertical, split, successors);
    // Also true when no vertical cut was found: the page then has no successor and drops out.
    return true;
}

void CInstanceBuilder::addWithSplit(const CPartialInstance& instance, TSplitPlace place,
    const Kst::CPtr<CSplitPoint>& split, CSuccessors& successors) const {
    CPartialInstance successor = instance;
    // Has to be set before the rating, as the bands are made from the cuts of the successor. The
    // numbering band needs all three cuts, which is why the vertical one is chosen last.
    successor.Splits[place] = split;
    if (place == SP_Top)
        successor.TopSplitQuality = qualityCalculator.CalculateAreaTextHeightQuality(*createTopBand(successor));
    else if (place == SP_Bottom)
        successor.BottomSplitQuality = qualityCalculator.CalculateAreaTextHeightQuality(*createBottomBand(successor));
    else
        successor.NumberingWidthQuality =
            qualityCalculator.CalculateNumberingAreaWidthQuality(*createNumberingBand(successor));
    successors.Add(new CPartialInstance(successor));
}

// Makes the split of a page without header or footer.
Kst::CPtr<CSplitPoint> CInstanceBuilder::createEdgeSplit(int top) const {
    // The cut is one pixel high. At a top edge of 0 the header band runs from 0 to 0 and is empty,
    // while the numbering band begins at 1.
    const CSRect& areaRect = context.GetAnalysedAreaRect();
    return new CSplitPoint(false, CSRect(areaRect.Left, top, areaRect.Right, top + 1), SPK_WhiteGap);
}

bool CInstanceBuilder::expandNumberingColumn(const CPartialInstance& instance, CSuccessors& successors) const {
    if (instance.NumberingColumn == nullptr) {
        const Kst::CPtr<Image::IRegion> band = createNumberingBand(instance);
        if (const Kst::CPtr<CNumberingColumn> column = findNumberingColumn(*band)) {
            CPartialInstance successor = instance;
            successor.NumberingColumn = column;
            successor.OutsideWordsQuality = qualityCalculator.CalculateOutsideWordsQuality(*band, column->GetRect());
            successors.Add(new CPartialInstance(successor));
        }
        return true;
    }
    // The ratings are written into the shared column, not into a copy. Each takes a call of its
    // own, the lines before the recognition, so the caller can compare instances by quality in
    // between.
    CNumberingColumn& column = *instance.NumberingColumn;
    if (column.IsRated())
        return false;
    if (!column.LinesRating.IsDefined())
        column.LinesRating = qualityCalculator.CalculateColumnLinesQuality(column);
    else
        column.RecognizedQuality = qualityCalculator.CalculateColumnAnalysis(column);
    successors.Add(new CPartialInstance(instance));
    return true;
}

Kst::CPtr<CNumberingColumn> CInstanceBuilder::findNumberingColumn(const Image::IRegion& region) const {
    if (region.IsEmpty())
        return nullptr;
    CLinesExtractor extractor(&region, context.GetPageObjects());
    extractor.SetSkipLinesMerging(true);
    CExtractedLines result;
    extractor.Extract(result);
    return result.Lines.Size() < MinNumbersCount ? nullptr : new CNumberingColumn(result.Lines);
}

bool CInstanceBuilder::expandArea(
    const CPartialInstance& instance, Kst::CPtr<CPageArea> CPartialInstance::*area, CSuccessors& successors) const {
    const Kst::CPtr<CPageArea>& pageArea = instance.*area;
    if (pageArea == nullptr) {
        const bool isMain = area == &CPartialInstance::MainArea;
        const Kst::CPtr<Image::IRegion> band = isMain ? createMainBand(instance)
            : area == &CPartialInstance::TopArea      ? createTopBand(instance)
                                                      : createBottomBand(instance);
        if (isMain && band->IsEmpty())
            return true; // a rule at the right edge has no text beside it
        // The band is analysed like a page of its own. Area and models are changed in a copy,
        // which leaves the context of the builder as it was.
        CDocumentModelContext bandContext = context;
        bandContext.SetAnalysedArea(band.Ptr());
        bandContext.SetRequestedModels(isMain ? getMainModels(instance)
                : band->IsEmpty()             ? GetModelsMask(DM_EmptyPageModel) // no header or footer
                                              : GetModelsMask(DM_EmergencyModel));
        CPartialInstance successor = instance;
        successor.*area = new CPageArea(bandContext);
        successors.Add(new CPartialInstance(successor));
        return true;
    }
    // Nothing more will come. With an instance in hand the answer is false and Expand goes on to
    // the next area; without one it is true with no successor, which gives the page up.
    if (!pageArea->HasNextInstance())
        return pageArea->GetInstance() == nullptr;
    // An attempt that finds nothing still gives a successor, so the attempts go on until the
    // generator has no more to offer.
    pageArea->TakeNextInstance();
    successors.Add(new CPartialInstance(instance));
    return true;
}

// Answers the models for the main part. Running titles are none of it when the page has a header or footer, where they
// stand.
unsigned CInstanceBuilder::getMainModels(const CPartialInstance& instance) const {
    const unsigned models = context.GetRequestedModels() & ~ModelsOfWholePages;
    // Both areas must have an instance here, as the pointers are not tested; Expand sees to that
    // by its order.
    const bool hasTitles = !instance.BottomArea->GetInstance()->GetRegion().IsEmpty() ||
        !instance.TopArea->GetInstance()->GetRegion().IsEmpty();
    return hasTitles ? models & ~GetModelsMask(DM_RunningTitlesModel) : models;
}

Kst::CPtr<Image::IRegion> CInstanceBuilder::createBand(const CSRect& rect) const {
    // A copy, because IntersectRect changes the region and the analysed area belongs to the
    // context.
    const Kst::CPtr<Image::IRegion> region = context.GetAnalysedArea()->Copy();
    region->IntersectRect(rect);
    return region;
}

Kst::CPtr<Image::IRegion> CInstanceBuilder::createTopBand(const CPartialInstance& instance) const {
    const CSRect& rect = context.GetAnalysedAreaRect();
    // The bands leave out the cuts themselves: with a cut at 200-210 the header ends at 200 and
    // the numbers begin at 210.
    return createBand({rect.Left, rect.Top, rect.Right, instance.Splits[SP_Top]->GetTop()});
}

Kst::CPtr<Image::IRegion> CInstanceBuilder::createBottomBand(const CPartialInstance& instance) const {
    const CSRect& rect = context.GetAnalysedAreaRect();
    return createBand({rect.Left, instance.Splits[SP_Bottom]->GetBottom(), rect.Right, rect.Bottom});
}

Kst::CPtr<Image::IRegion> CInstanceBuilder::createNumberingBand(const CPartialInstance& instance) const {
    return createBand({context.GetAnalysedAreaRect().Left, instance.Splits[SP_Top]->GetBottom(),
        instance.Splits[SP_Vertical]->GetLeft(), instance.Splits[SP_Bottom]->GetTop()});
}

Kst::CPtr<Image::IRegion> CInstanceBuilder::createMainBand(const CPartialInstance& instance) const {
    return createBand({instance.Splits[SP_Vertical]->GetRight(), instance.Splits[SP_Top]->GetBottom(),
        context.GetAnalysedAreaRect().Right, instance.Splits[SP_Bottom]->GetTop()});
}

}
