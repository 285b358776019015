#include "Session/FalseTablesMender.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include "FoundLayout/FoundTableBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Session/ListsSideBySide.h"
#include "Session/NewBlocks.h"
#include <ExtractedObjects.h>
#include <ObjectFactory.h>
#include <PageObjectsSource.h>
#include <PageServices.h>
#include <RegionTools.h>

namespace Folian {

CFalseTablesMender::CFalseTablesMender(Scrivo::IPageObjects* pageObjects)
    : pageObjects(pageObjects),
      pageServices(Kst::CreateObject<IPageServices>(u"Folian.PageServices")->CreateSession()) {
}

CFalseTablesMender::~CFalseTablesMender() = default;

void CFalseTablesMender::Mend(CFoundLayout& foundLayout) const {
    IExtractedObjects* const objects = pageObjects->GetExtractedObjects();
    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    foundLayout.GetLeafBlocks(blocks);
    CFoundLayoutCreator creator(objects);
    Kst::CArray<const CFoundBlock*> falseTables;
    for (const Kst::CPtr<const CFoundBlock>& block : blocks) {
        if (block->GetType() != FBT_Table)
            continue;
        const auto& table = Kst::ClassCast<const CFoundTableBlock>(block);
        if (!AreListsSideBySide(table, objects->GetLineFragments()))
            continue;
        falseTables.Add(&table);
        for (const CSRect& column : GetColumns(table)) {
            const Kst::CPtr<Image::IRegion> region = CreateRegion(column);
            creator.AddTextRegion(
                region.Ptr(), region.Ptr(), pageServices->DetectRegionInversion(*region, objects), FTK_Text);
        }
    }
    if (falseTables.IsEmpty())
        return;
    CFoundBlocks texts;
    creator.GetLayout()->GetLeafBlocksForChange(texts);
    PlaceNewBlocks(texts, foundLayout);
    RemoveBlocks(falseTables, foundLayout);
}

}
