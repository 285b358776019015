/*
 * Works on a tree of page areas, one small step per call, and yields at most one instance, made
 * from the readings of the leaves. A first pass reads each unread leaf, which may split it into
 * parts. A second pass gives the open leaves an emergency reading and accepts or undoes the splits
 * from the inside out. Both passes go on from lastArea, which must point into the living tree.
 * After a step the quality bounds are renewed up to the root, and the next step first drops a
 * split that has fallen behind its area.
 */
#include "CompoundPageDocumentModelGenerator.h"

#include "CompoundPageDocumentModelInstance.h"
#include "Finders/PageCuts/RxycCoverage.h"
#include "Finders/PageCuts/RxycPage.h"
#include "Models/Framework/ModelGeneratorMaker.h"
#include "PageAreaAnalyzer.h"
#include "PageAreaFiller.h"
#include "PageAreaReader.h"
#include <algorithm>
#include <Errors.h>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>

namespace Folian {

using namespace CompoundPageDocumentModelGenerator;

namespace {

const CModelGeneratorMaker maker(DM_CompoundPageModel,
    [](const CModelGeneratorParams&) -> CDocumentModelGenerator* { return new CCompoundPageDocumentModelGenerator; });

constexpr CQuality MinBlockQuality = 768; // of the page as cut recursively
constexpr CQuality MinReadingQuality = 512; // is credited to every area that was read
constexpr CQuality MinSplitGain = 102;

// The next area in pre-order, or null. Nothing is left to do in an accepted split.
CPageArea* getNextArea(CPageArea* area) {
    // An accepted split is passed over whole. Otherwise, with A split into a1 and a2 and followed
    // by B, the order is A, a1, a2, B: from a2 the loop climbs to A, whose next sibling is B.
    if (!area->IsLeaf() && !area->IsSplitAccepted())
        return area->GetFirstChild();
    while (area != nullptr && area->GetNextSibling() == nullptr)
        area = area->GetParent();
    return area == nullptr ? nullptr : area->GetNextSibling();
}

// The first leaf in that state from the given area on, or null.
CPageArea* findLeaf(CPageArea* area, TPageAreaAnalysisState state) {
    // The given area is tested first. IsLeaf has to be asked before the state, which
    // GetAnalysisState refuses to tell of a split.
    while (area != nullptr && (!area->IsLeaf() || area->GetAnalysisState() != state))
        area = getNextArea(area);
    return area;
}

// What the area is worth without its parts.
CQuality getOwnQuality(const CPageArea& area) {
    const CDocumentModelInstance* const instance = area.GetModelInstance();
    // A raw quality of 400 counts as 512 here, and so does no reading at all; 700 stays 700.
    return instance == nullptr ? MinReadingQuality : std::max(instance->GetRawQuality(), MinReadingQuality);
}

// The quality of a part comes from getQuality, so one formula serves both for what is promised and
// for what is reached.
template <class TGetQuality> CQuality combineParts(const CPageArea& area, TGetQuality getQuality) {
    Kst::CArray<CQualityPerPiece> pieces;
    for (const CPageArea* part = area.GetFirstChild(); part != nullptr; part = part->GetNextSibling())
        pieces.Add({getQuality(*part), part->GetRegion().GetArea()});
    return area.GetSplitQuality() * CQuality::CombineQualities(pieces);
}

CQuality calculateQuality(const CPageArea& area) {
    if (!area.IsLeaf())
        return combineParts(area, calculateQuality);
    Kst::Check(area.GetAnalysisState() == PAAS_Completed && area.GetModelInstance() != nullptr);
    return area.GetModelInstance()->GetRawQuality();
}

void updateQualityBound(CPageArea& area) {
    if (area.IsLeaf()) {
        if (area.GetModelInstance() == nullptr || area.GetAnalysisState() == PAAS_NotAnalysed)
            return;
        area.SetEstimatedQuality(
            area.GetAnalysisState() == PAAS_Completed ? area.GetModelInstance()->GetRawQuality() : getOwnQuality(area));
        return;
    }
    area.SetEstimatedQuality(combineParts(area, [](const CPageArea& part) { return part.GetUpperQuality(); }));
    // While the split is open the area may still end up in one piece, so its own quality counts
    // too: parts worth 700 and an area worth 750 lower a bound of 900 to 750. Once the split is
    // accepted, the result is 700. The outer minimum is needed because LowerUpperQuality refuses a
    // higher value.
    const CQuality alternative = area.IsSplitAccepted() ? CQuality::WorstQuality : getOwnQuality(area);
    area.LowerUpperQuality(std::min(area.GetUpperQuality(), std::max(area.GetEstimatedQuality(), alternative)));
}

// Updates an area that has changed, its new parts, and the areas that it is a part of.
void updateQualityBounds(CPageArea& changedArea) {
    // Parts come before the area and the area before its parents, because each bound is computed
    // from those one level below.
    for (CPageArea* part = changedArea.GetFirstChild(); part != nullptr; part = part->GetNextSibling())
        updateQualityBound(*part);
    for (CPageArea* area = &changedArea; area != nullptr; area = area->GetParent())
        updateQualityBound(*area);
}

// A leaf must be ruled out first, as it may not be asked about a split. A strong or accepted split
// does not count as worse, though it still goes when an area around it is dropped.
bool isWorseThanItsArea(const CPageArea& area) {
    return !area.IsLeaf() && !area.IsSplitAccepted() && !area.IsStrongSplit() &&
        area.GetEstimatedQuality().IsDefined() && getOwnQuality(area) > area.GetEstimatedQuality();
}

// Finds the largest area from the given one outwards whose parts promise less than the area as a whole; null when there
// is none.
CPageArea* findWorseThanItsArea(CPageArea* area) {
    CPageArea* largest = nullptr;
    // The walk does not end at the first match: the outermost one wins, as deleting its parts
    // removes the smaller candidates too.
    for (; area != nullptr; area = area->GetParent()) {
        if (isWorseThanItsArea(*area))
            largest = area;
    }
    return largest;
}

// Holds when each part is a completed leaf or an accepted split, so that finishSplit can put the
// readings together. A part that is itself an open split has to be finished first.
bool isSplitDone(const CPageArea& area) {
    if (area.IsLeaf() || area.IsSplitAccepted())
        return false;
    for (const CPageArea* part = area.GetFirstChild(); part != nullptr; part = part->GetNextSibling()) {
        if (part->IsLeaf() ? part->GetAnalysisState() != PAAS_Completed : !part->IsSplitAccepted())
            return false;
    }
    return true;
}

bool isEmergencyReading(const CDocumentModelInstance* reading) {
    return reading->GetModel() == DM_TextOnlyModel || reading->GetModel() == DM_EmergencyModel;
}

// Whether no ordinary model reads any of the parts. The area is better left in one piece then: it was no use to split
// it.
bool isReadInEmergencyOnly(const CCompoundPageDocumentModelInstance& parts) {
    Kst::CArray<const CDocumentModelInstance*> readings;
    parts.CollectWrappedInstances(readings);
    return std::ranges::all_of(readings, isEmergencyReading);
}

// Reads those parts anew that only the emergency model could read, once all parts are certain.
void readLeavesAnew(const CPageAreaReader& reader, CPageArea& area) {
    if (area.IsLeaf() && isEmergencyReading(area.GetModelInstance()))
        reader.ReadAnew(area);
    for (CPageArea* part = area.GetFirstChild(); part != nullptr; part = part->GetNextSibling())
        readLeavesAnew(reader, *part);
}

void collectReadings(const CPageArea& area, CCompoundPageDocumentModelInstance::CInstances& instances) {
    if (area.IsLeaf())
        instances.Add(Kst::CPtr<CDocumentModelInstance>(area.GetModelInstance()));
    for (const CPageArea* part = area.GetFirstChild(); part != nullptr; part = part->GetNextSibling())
        collectReadings(*part, instances);
}

}

CCompoundPageDocumentModelGenerator::CCompoundPageDocumentModelGenerator() = default;
CCompoundPageDocumentModelGenerator::~CCompoundPageDocumentModelGenerator() = default;

TCompoundPageSplit CCompoundPageDocumentModelGenerator::GetSplitKind() const {
    if (root == nullptr || root->IsLeaf())
        return CPS_None;
    return root->IsStrongSplit() ? CPS_Strong : CPS_Weak;
}

int CCompoundPageDocumentModelGenerator::GetPriority() const {
    return isStarted ? PriorityFromQuality(MinReadingQuality) + 1 : CDocumentModelGenerator::GetPriority();
}
bool CCompoundPageDocumentModelGenerator::IsInstanceAcceptable(const CDocumentModelInstance&) const {
    return true;
}

void CCompoundPageDocumentModelGenerator::DoPrepare() {
    coverage = GetContext().GetRxycPage()->CreateCoverage(*GetContext().GetAnalysedArea(), MinBlockQuality, nullptr);
}

CQuality CCompoundPageDocumentModelGenerator::DoGetNextInstanceUpperQuality() const {
    return root == nullptr ? CQuality::BestQuality : root->GetUpperQuality();
}

// Drops the whole tree, so lastArea must not be used afterwards, and an instance has to be built
// before, since its readings are collected from the tree.
void CCompoundPageDocumentModelGenerator::stop() {
    SetStopped();
    root.Reset();
}

Kst::CPtr<CDocumentModelInstance> CCompoundPageDocumentModelGenerator::DoGenerateNextInstance() {
    // The first call only makes GetPriority switch to its fixed value; the tree is built in the
    // second.
    if (!isStarted) {
        isStarted = true;
        return nullptr;
    }
    if (root == nullptr) {
        root.Reset(new CPageArea(
            GetContext().GetAnalysedArea(), GetContext().GetPageObjects()->GetExtractedObjects()->GetResolution()));
        CPageAreaFiller(GetContext()).Fill(*root);
        lastArea = root.Ptr();
        return nullptr;
    }
    CPageArea* const changedArea = processNextArea();
    if (changedArea == nullptr) {
        stop();
        return nullptr;
    }
    lastArea = changedArea;
    // Carries the change up to the root, whose upper quality is what DoGetNextInstanceUpperQuality
    // reports.
    updateQualityBounds(*changedArea);
    if (root->IsLeaf()) {
        if (root->GetAnalysisState() != PAAS_NotAnalysed)
            stop(); // the other models read it as a whole
        return nullptr;
    }
    if (!root->IsSplitAccepted())
        return nullptr;
    // Has to precede createInstance, which collects the readings that the leaves hold at that
    // moment.
    readLeavesAnew(CPageAreaReader(GetContext(), *coverage), *root);
    const Kst::CPtr<CDocumentModelInstance> instance = createInstance(*root);
    isInstanceCreated = true;
    stop();
    return instance;
}

CPageArea* CCompoundPageDocumentModelGenerator::processNextArea() {
    const CPageAreaReader reader(GetContext(), *coverage);
    if (CPageArea* const area = findWorseThanItsArea(lastArea)) {
        // The returned area becomes lastArea, so that no pointer into the deleted parts remains.
        // Marked as analysed, it keeps its reading and waits for the second pass.
        area->DeleteChildren();
        area->SetAnalysisState(PAAS_Analysed);
        return area;
    }
    if (!areAllRead) {
        if (CPageArea* const area = findLeaf(lastArea, PAAS_NotAnalysed)) {
            reader.Read(*area);
            for (CPageArea* part = area->GetFirstChild(); part != nullptr; part = part->GetNextSibling())
                CPageAreaFiller(GetContext()).Fill(*part);
            return area;
        }
        areAllRead = true;
        lastArea = root.Ptr();
    }
    // Checked before looking for another leaf: once the last part of a split is completed, the
    // next step judges that split, and its outcome may in turn finish the split around it.
    CPageArea* const split = lastArea->GetParent();
    if (split != nullptr && isSplitDone(*split))
        return finishSplit(*split) ? split : nullptr;
    CPageArea* const area = findLeaf(lastArea, PAAS_Analysed);
    // The root cannot turn up here: as an analysed leaf it would already have stopped the
    // generator.
    Kst::Check(area != nullptr && area != root.Ptr());
    reader.ReadInEmergency(*area);
    if (area->GetModelInstance() == nullptr)
        return nullptr;
    area->SetAnalysisState(PAAS_Completed);
    return area;
}

// Whether the parts read better than the area, so that the split is accepted.
bool CCompoundPageDocumentModelGenerator::finishSplit(CPageArea& area) {
    if (area.IsStrongSplit()) {
        area.SetSplitAccepted(true);
        return true;
    }
    const Kst::CPtr<CCompoundPageDocumentModelInstance> parts = createInstance(area);
    const CDocumentModelInstance* const instance = area.GetModelInstance();
    // These two models do not forbid the split; they only rule out accepting it on quality alone,
    // so that the ranking below has to decide.
    const bool isSurelyOneArea = instance != nullptr &&
        (instance->GetModel() == DM_KeyValueModel || instance->GetModel() == DM_SingleColumnModel);
    if (!isSurelyOneArea && parts->GetRawQuality() > (getOwnQuality(area) | MinSplitGain)) {
        area.SetSplitAccepted(true);
        return true;
    }
    // The area needs a reading of its own to be compared or kept in one piece; without one the
    // generator gives up.
    CPageAreaReader(GetContext(), *coverage).ReadInEmergency(area);
    if (area.GetModelInstance() == nullptr)
        return false;
    if (!isReadInEmergencyOnly(*parts) &&
        CPageAreaAnalyzer(GetContext()).IsSecondBetter(area.GetRegion(), *area.GetModelInstance(), *parts)) {
        area.SetSplitAccepted(true);
        return true;
    }
    area.DeleteChildren();
    area.SetAnalysisState(PAAS_Completed);
    return true;
}

Kst::CPtr<CCompoundPageDocumentModelInstance> CCompoundPageDocumentModelGenerator::createInstance(
    CPageArea& area) const {
    CCompoundPageDocumentModelInstance::CInstances instances;
    collectReadings(area, instances);
    CDocumentModelContext areaContext = GetContext();
    areaContext.SetAnalysedArea(&area.GetRegion());
    // What was read anew may have become better than was ever promised.
    return new CCompoundPageDocumentModelInstance(
        areaContext, instances, std::min(calculateQuality(area), area.GetUpperQuality()));
}

}
