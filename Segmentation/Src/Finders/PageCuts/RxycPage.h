#pragma once

#include <Array.h>
#include <Object.h>
#include <RectangularArea.h>
#include <SeparatorsBox.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageInfo;
}

namespace Folian {

class CRxycBlock;
class CRxycBlockDivisionRule;
class CRxycCoverage;
class CSplitPoint;
class CWordFragments;
class IExtractedObjects;

// Boxes are framed by separators that nearly meet, or by separators further apart.
enum TSeparatorsBoxKind : int { SBK_Tight = 0, SBK_Loose = 1 };

// A part of a page, cut into blocks again and again: by its separators, its white space and its light text on dark. The
// document models of an analysis share it and ask for the blocks of an area:
//
//     const Kst::CPtrOwner<CRxycCoverage> coverage = page.CreateCoverage(*area, CQuality::WorstQuality, nullptr);
//     for (const CRxycBlock* block : coverage->GetBlocks())
//
// It is cut when a coverage is asked for the first time.
class CRxycPage : public CRectangularObject {
public:
    // The page begins as one block around all text of the area, inverted zones and the further rectangles.
    CRxycPage(const Image::IRegion* analysedArea, IExtractedObjects* extractedObjects, Scrivo::IPageInfo* pageInfo,
        const Kst::CArray<CSRect>& furtherRects, bool isHorizontalTextOnly);
    ~CRxycPage() override;

    const Image::IRegion& GetAnalysedArea() const { return *analysedArea; }
    IExtractedObjects& GetExtractedObjects() const { return *extractedObjects; }
    Scrivo::IPageInfo& GetPageInfo() const { return *pageInfo; }
    bool IsHorizontalTextOnly() const { return isHorizontalTextOnly; }
    CRxycBlock& GetRootBlock() const { return *rootBlock; }

    void Split(); // once

    // The blocks of a region, or of the whole page, cut as long as the cuts have this quality and the rule, which may be
    // null, allows it.
    Kst::CPtrOwner<CRxycCoverage> CreateCoverage(
        const Image::IRegion& region, CQuality minQuality, const CRxycBlockDivisionRule* rule);
    Kst::CPtrOwner<CRxycCoverage> CreateWholeCoverage(CQuality minQuality, const CRxycBlockDivisionRule* rule);
    // The same for Chinese, Japanese or Korean text, cut by its direction; see `CCjkRxycSplitter`.
    Kst::CPtrOwner<CRxycCoverage> CreateCjkCoverage(const CWordFragments* words,
        const Kst::CArray<CSRect>& protectedRects, const Kst::CArray<CSRect>& boxRects,
        const Kst::CArray<Kst::CPtr<Image::IRegion>>& pictureRegions, const CRxycBlockDivisionRule* rule);

    // Whether the region begins or ends within a block and holds no other: its coverage is empty, though it has text.
    bool IsPartOfBlock(const Image::IRegion& region);

    // All cuts of the tree.
    const Kst::CArray<Kst::CPtr<CSplitPoint>>& GetCuts() const { return cuts; }
    void AddCuts(const Kst::CArray<Kst::CPtr<CSplitPoint>>& newCuts);

    // In frame mode a box of the kind, a `TSeparatorsBoxKind`, is found when its inside meets the region, otherwise when
    // its frame lies in the region. `boxes` must be empty. Boxes that partly overlap are left out.
    void GetSeparatorsBoxes(
        const Image::IRegion& region, int kind, bool isFrameMode, Kst::CArray<CSeparatorsBox>& boxes);
    // Boxes inside the region are looked for once more, without regard to the separators outside.
    void AddPendingArea(const Image::IRegion* region);

private:
    const Kst::CPtr<const Image::IRegion> analysedArea;
    const Kst::CPtr<IExtractedObjects> extractedObjects;
    const Kst::CPtr<Scrivo::IPageInfo> pageInfo;
    const bool isHorizontalTextOnly;
    bool isSplit = false;
    Kst::CPtrOwner<CRxycBlock> rootBlock;
    Kst::CArray<Kst::CPtr<CSplitPoint>> cuts;
    Kst::CArray<CSeparatorsBox> separatorsBoxes[2]; // by kind
    Kst::CArray<Kst::CPtr<const Image::IRegion>> pendingAreas; // whose boxes were not built yet

    void buildRootBlock(const Kst::CArray<CSRect>& furtherRects);
    void addRootWords(const CWordFragments& words);
    void buildSeparatorsBoxes(const Image::IRegion& area);
    void replaceSeparatorsBoxes(const Image::IRegion& area, int kind, const Kst::CArray<CSeparatorsBox>& newBoxes);
};

}
