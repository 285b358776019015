#pragma once

#include <Array.h>
#include <Quality.h>

namespace Image {
class IRegion;
}

namespace Folian {

class CRxycBlock;
class CRxycPage;

// Keeps chosen blocks whole.
class CRxycBlockDivisionRule {
public:
    virtual ~CRxycBlockDivisionRule() = default;
    virtual bool IsDivisionAllowed(const CRxycBlock& block) const = 0;
};

// Blocks of a page that together make up an area, see `CRxycPage::CreateCoverage`. Lives no longer than the page.
class CRxycCoverage {
public:
    explicit CRxycCoverage(CRxycPage& page) : page(page) {}
    CRxycCoverage(const CRxycCoverage&) = delete;
    CRxycCoverage& operator=(const CRxycCoverage&) = delete;

    CRxycPage& GetPage() const { return page; }
    const Kst::CArray<CRxycBlock*>& GetBlocks() const { return blocks; }

    // From the root block of the page. A block at the border of a region is left out when it has no children inside.
    void BuildFromBlock(CRxycBlock& root, CQuality minQuality, const CRxycBlockDivisionRule* rule);
    void BuildInRegion(
        CRxycBlock& root, const Image::IRegion& region, CQuality minQuality, const CRxycBlockDivisionRule* rule);

    void RemoveBlock(int index);
    void ReplaceByChildren(int index); // they go to the end

private:
    CRxycPage& page;
    Kst::CArray<CRxycBlock*> blocks;

    void refine(CQuality minQuality, const CRxycBlockDivisionRule* rule);
};

}
