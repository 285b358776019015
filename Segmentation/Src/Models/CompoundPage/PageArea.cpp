/*
 * Implements a node of the area tree and guards its rules: the analysis state belongs to leaves,
 * the details of a split to areas with parts, and asking the wrong kind of node fails a check.
 * Whether a node is a leaf follows from its children alone, so adding or deleting parts changes
 * which calls are allowed.
 */
#include "PageArea.h"

#include <Errors.h>

namespace Folian::CompoundPageDocumentModelGenerator {

// An empty region has no rectangle, which the container refuses.
CPageArea::CPageArea(const Image::IRegion* region, int resolution)
    : region(region), rect(this->region->GetBoundingRect()), objects(rect), resolution(resolution) {
}

CPageArea* CPageArea::GetRoot() {
    CPageArea* area = this;
    while (area->GetParent() != nullptr)
        area = area->GetParent();
    return area;
}

TPageAreaAnalysisState CPageArea::GetAnalysisState() const {
    Kst::Check(IsLeaf());
    return analysisState;
}
void CPageArea::SetAnalysisState(TPageAreaAnalysisState value) {
    Kst::Check(IsLeaf());
    analysisState = value;
}

bool CPageArea::IsSplitAccepted() const {
    Kst::Check(!IsLeaf());
    return isSplitAccepted;
}
void CPageArea::SetSplitAccepted(bool value) {
    Kst::Check(!IsLeaf());
    isSplitAccepted = value;
}
CQuality CPageArea::GetSplitQuality() const {
    Kst::Check(!IsLeaf() && splitQuality.IsDefined());
    return splitQuality;
}
void CPageArea::SetSplitQuality(CQuality value) {
    Kst::Check(!IsLeaf());
    splitQuality = value;
}
bool CPageArea::IsStrongSplit() const {
    Kst::Check(!IsLeaf());
    return isStrongSplit;
}
void CPageArea::SetStrongSplit(bool value) {
    Kst::Check(!IsLeaf());
    isStrongSplit = value;
}
bool CPageArea::IsVerticalSplit() const {
    Kst::Check(!IsLeaf());
    return isVerticalSplit;
}
void CPageArea::SetVerticalSplit(bool value) {
    Kst::Check(!IsLeaf());
    isVerticalSplit = value;
}

void CPageArea::DeleteChildren() {
    Kst::Check(!IsLeaf());
    CTree::DeleteChildren();
    // GetSplitQuality fails again until a new split sets its quality. The analysis state and the
    // reading are left as they were, so the caller sets the state afterwards.
    splitQuality = CQuality::UndefinedQuality;
    isStrongSplit = false;
    isVerticalSplit = false;
}

// An equal value passes. A caller that may have a higher one takes the minimum first, as
// updateQualityBound does.
void CPageArea::LowerUpperQuality(CQuality value) {
    Kst::Check(value <= upperQuality);
    upperQuality = value;
}

}
