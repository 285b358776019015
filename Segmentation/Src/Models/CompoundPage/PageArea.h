#pragma once

#include "Models/Framework/DocumentModelInstance.h"
#include "PageAreaObjectsContainer.h"
#include <Quality.h>
#include <Tree.h>

namespace Folian::CompoundPageDocumentModelGenerator {

enum TPageAreaAnalysisState { PAAS_NotAnalysed, PAAS_Analysed, PAAS_Completed };

// An area of a page that is read part by part. The root is the whole page; a split gives an area its parts as children,
// and each leaf is read by the ordinary models. What tells of a leaf or of a split alone may be asked of nothing else.
class CPageArea : public Kst::CTree<CPageArea> {
public:
    CPageArea(const Image::IRegion* region, int resolution);

    const Image::IRegion& GetRegion() const { return *region; }
    const CSRect& GetRect() const { return rect; }
    int GetResolution() const { return resolution; }
    CPageArea* GetRoot();
    const CPageArea* GetRoot() const { return const_cast<CPageArea*>(this)->GetRoot(); }
    bool IsLeaf() const { return GetFirstChild() == nullptr; }

    const CPageAreaObjectsContainer& GetObjectsContainer() const { return objects; }
    void AddObject(Kst::CPtrOwner<CPageAreaObject> object) { objects.Add(std::move(object)); }

    // Pixels; -1 until the area is filled.
    int GetTextHeight() const { return textHeight; }
    void SetTextHeight(int value) { textHeight = value; }
    int GetLineSpacing() const { return lineSpacing; }
    void SetLineSpacing(int value) { lineSpacing = value; }

    // The best reading so far, or null.
    CDocumentModelInstance* GetModelInstance() const { return instance.Ptr(); }
    void SetModelInstance(CDocumentModelInstance* newInstance) { instance = newInstance; }

    // Only a leaf has this.
    TPageAreaAnalysisState GetAnalysisState() const;
    void SetAnalysisState(TPageAreaAnalysisState value);

    // Only a split area has these.
    bool IsSplitAccepted() const;
    void SetSplitAccepted(bool value);
    CQuality GetSplitQuality() const; // must be set
    void SetSplitQuality(CQuality value);
    bool IsStrongSplit() const;
    void SetStrongSplit(bool value);
    bool IsVerticalSplit() const;
    void SetVerticalSplit(bool value);
    void DeleteChildren(); // makes it a leaf again

    // What the subtree can reach at best. It never rises.
    CQuality GetUpperQuality() const { return upperQuality; }
    void LowerUpperQuality(CQuality value);
    CQuality GetEstimatedQuality() const { return estimatedQuality; }
    void SetEstimatedQuality(CQuality value) { estimatedQuality = value; }

    bool HasStrongCandidate() const { return hasStrongCandidate; }
    void SetStrongCandidate(bool value) { hasStrongCandidate = value; }

private:
    bool hasStrongCandidate = false;
    const Kst::CPtr<const Image::IRegion> region;
    const CSRect rect;
    Kst::CPtr<CDocumentModelInstance> instance;
    TPageAreaAnalysisState analysisState = PAAS_NotAnalysed;
    bool isSplitAccepted = false;
    CQuality splitQuality;
    bool isStrongSplit = false;
    bool isVerticalSplit = false;
    CQuality upperQuality = CQuality::BestQuality;
    CQuality estimatedQuality;
    int textHeight = -1;
    int lineSpacing = -1;
    CPageAreaObjectsContainer objects;
    const int resolution; // dots per inch
};

}
