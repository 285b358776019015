#pragma once

#include "FoundLayout/FoundBlock.h"
#include "FoundLayout/FoundLayoutCreator.h"

namespace Folian {

// Where the blocks of an object go, and the page that they are on. Everything that makes blocks for a layout writes to
// one of these.
class CContainerFiller {
public:
    // Neither may be null.
    CContainerFiller(IExtractedObjects* extractedObjects, CFoundContainerBlock* container);
    ~CContainerFiller();

    const IExtractedObjects& GetExtractedObjects() const { return *extractedObjects; }
    int GetResolution() const;
    int GetMargin() const; // by how many pixels blocks grow around what is in them

    void AddBlock(CFoundBlock* block) const { container->AddBlock(block); }
    const Kst::CArray<Kst::CPtr<CFoundBlock>>& GetBlocks() const { return container->GetBlocks(); }

    // Creates a filler for blocks that belong together. `Attach` brings them here.
    CContainerFiller CreateInner() const;
    void Attach(const CContainerFiller& inner) const;

private:
    Kst::CPtr<IExtractedObjects> extractedObjects;
    Kst::CPtr<CFoundContainerBlock> container;
};

// Adds the blocks of a container to another one.
void AttachBlocks(CFoundContainerBlock* container, TAttachMode mode, CFoundContainerBlock* destination);

}
