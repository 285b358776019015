#pragma once

#include <AbstractObjectBuilder.h>
#include <MemoryManagers.h>
#include <Object.h>
#include <PageAreas.h>

namespace Folian {

class IExtractedObjects;

// A piece of a picture: its rectangle and, if it has one, its region.
class CPictureFragmentAllocatedOnBlockManager
    : public CInvertedZone,
      public CAllocatedOnBlockManager<CPictureFragmentAllocatedOnBlockManager> {};

class CPictureFragmentListNode : public Kst::CListNode<CPictureFragmentListNode>,
                                 public CAllocatedOnBlockManager<CPictureFragmentListNode> {
public:
    const Kst::CPtr<CPictureFragmentAllocatedOnBlockManager> Fragment = new CPictureFragmentAllocatedOnBlockManager;
};
using CPictureFragmentsList = Kst::CList<CPictureFragmentListNode>;

// Joins specks that lie close together, such as the raster of a halftone, to larger patches. No patch reaches across an
// edge between two shades. There may be thousands of specks, so take them from pools:
//
//     Kst::CBlockManager nodes(sizeof(CPictureFragmentListNode));
//     const Kst::CBlockManagerSwitcher<CPictureFragmentListNode> nodesSwitcher(nodes);
//     ... the same for the fragments, then the list
//     CPictureFragmentsList list;
//     list.Append(CreatePictureFragmentNode().Detach()); // and set its fragment's rectangle
//     CGradientComponentsBuilder(extractedObjects, maxFragmentSize, maxGap).Build(list);
class CGradientComponentsBuilder : public CAbstractObjectBuilder<CPictureFragmentListNode> {
public:
    // Fragments join that are smaller than the size and less than the gap apart. Both are pixels, at least 1.
    CGradientComponentsBuilder(const IExtractedObjects* extractedObjects, int maxFragmentSize, int maxGap);

protected:
    void SortObjects(CPictureFragmentsList& newList) override;
    bool CanStartMerging(const CPictureFragmentListNode& node) const override;
    bool TryMerge(CPictureFragmentListNode& node, CPictureFragmentListNode* other) override;
    bool CanFollow(const CPictureFragmentListNode& node, const CPictureFragmentListNode& next) const override;
    bool CanPrecede(const CPictureFragmentListNode&, const CPictureFragmentListNode&) const override { return true; }

private:
    const IExtractedObjects* const extractedObjects;
    const int maxFragmentSize;
    const int maxGap;
    CPictureFragmentsList* list = nullptr; // the one that is being built

    bool canMerge(const CInvertedZone& fragment, const CInvertedZone& other) const;
};

Kst::CPtrOwner<CPictureFragmentListNode> CreatePictureFragmentNode();

}
