/*
 * Gathers blocks in a container and joins containers to each other. An inner filler starts with an
 * empty container and shares the extracted objects. Once it is filled, Attach puts its blocks into
 * the outer one by way of AttachBlocks.
 */
#include "FoundLayout/ContainerFiller.h"
#include <ExtractedObjects.h>
#include <RecognizerTools.h>

namespace Folian {

namespace {

constexpr Kst::rational Margin(3, 2); // points

}

CContainerFiller::CContainerFiller(IExtractedObjects* extractedObjects, CFoundContainerBlock* container)
    : extractedObjects(extractedObjects), container(container) {
    Kst::Check(extractedObjects != nullptr && container != nullptr);
}

CContainerFiller::~CContainerFiller() = default;

int CContainerFiller::GetResolution() const {
    return extractedObjects->GetResolution();
}

int CContainerFiller::GetMargin() const {
    // At 300 dpi, 1.5 points are 6.25 pixels before they become a whole number.
    return ConvertPointsToPixels(Margin, GetResolution());
}

CContainerFiller CContainerFiller::CreateInner() const {
    return CContainerFiller(extractedObjects.Ptr(), new CFoundContainerBlock);
}

void CContainerFiller::Attach(const CContainerFiller& inner) const {
    AttachBlocks(inner.container.Ptr(), AM_AsOne, container.Ptr());
}

void AttachBlocks(CFoundContainerBlock* container, TAttachMode mode, CFoundContainerBlock* destination) {
    Kst::Check(container != nullptr && destination != nullptr);
    const Kst::CArray<Kst::CPtr<CFoundBlock>>& blocks = container->GetBlocks();
    switch (mode) {
    case AM_AsOne:
        // A single block goes in without its container, so the tree gets no needless level. An
        // empty container adds nothing.
        if (blocks.Size() > 1)
            destination->AddBlock(container);
        else if (!blocks.IsEmpty())
            destination->AddBlock(blocks[0].Ptr());
        return;
    case AM_EachBlock:
        for (const Kst::CPtr<CFoundBlock>& block : blocks)
            destination->AddBlock(block.Ptr());
        return;
    case AM_WithContainer:
        destination->AddBlock(container);
        return;
    }
    // Each mode above returns, so only a value without a case gets here.
    Kst::GenerateInternalError(std::source_location::current());
}

}
