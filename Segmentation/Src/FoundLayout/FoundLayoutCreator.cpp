#include "FoundLayout/FoundLayoutCreator.h"
#include "FoundLayout/ContainerFiller.h"
#include "FoundLayout/FoundLayout.h"
#include <ExtractedObjects.h>

namespace Folian {

CFoundLayoutCreator::CFoundLayoutCreator(IExtractedObjects* extractedObjects)
    : extractedObjects(extractedObjects), layout(new CFoundLayout) {
}

CFoundLayoutCreator::~CFoundLayoutCreator() = default;

void CFoundLayoutCreator::AddBlock(CFoundBlock* block) {
    layout->GetRoot()->AddBlock(block);
}

void CFoundLayoutCreator::AddLayout(const CFoundLayout* addedLayout, TAttachMode mode) {
    Kst::Check(addedLayout != nullptr);
    AttachBlocks(addedLayout->GetRoot(), mode, layout->GetRoot());
}

}
