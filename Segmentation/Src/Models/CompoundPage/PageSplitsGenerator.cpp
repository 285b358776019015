/*
 * Clears the list first and then runs three generators on the same area in a fixed order; the mask
 * of kinds reaches just the straight cuts.
 */
#include "PageSplitsGenerator.h"

#include "BoxesSplitsGenerator.h"
#include "SeparatorFramesSplitGenerator.h"
#include "SimpleSplitsGenerator.h"

namespace Folian::CompoundPageDocumentModelGenerator {

void CPageSplitsGenerator::Generate(Kst::CPointerArray<CPageSplit>& splits) const {
    splits.DeleteAll();
    CSimpleSplitsGenerator(context, area, kinds).Generate(splits);
    CBoxesSplitsGenerator(context, area).Generate(splits);
    CSeparatorFramesSplitGenerator(context, area).Generate(splits);
}

}
