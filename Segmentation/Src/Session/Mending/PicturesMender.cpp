#include "Session/Mending/PicturesMender.h"

#include "FoundLayout/FoundLayout.h"
#include "Session/Mending/JoinedPicturesSplitter.h"
#include "Session/Mending/NewBlocks.h"
#include "Session/Mending/WholeDrawingsFinder.h"
#include <PageObjectsSource.h>

namespace Folian {

CPicturesMender::CPicturesMender(Scrivo::IPageObjects* pageObjects) : pageObjects(pageObjects) {
}

CPicturesMender::~CPicturesMender() = default;

void CPicturesMender::Mend(CFoundLayout& foundLayout) const {
    CFoundBlocks oldBlocks;
    foundLayout.GetLeafBlocksForChange(oldBlocks);
    CFoundBlocks blocks = oldBlocks;
    CWholeDrawingsFinder(pageObjects.Ptr()).Complete(blocks);
    CJoinedPicturesSplitter(pageObjects.Ptr()).Split(blocks);
    ReplaceBlocks(oldBlocks, blocks, foundLayout);
}

}
