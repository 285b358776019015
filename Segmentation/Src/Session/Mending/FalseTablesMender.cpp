#include "Session/Mending/FalseTablesMender.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include "FoundLayout/FoundTableBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Session/Mending/NewBlocks.h"
#include "Session/Mending/TypedText.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <ObjectFactory.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <PageServices.h>
#include <RecognizerTools.h>
#include <RegionTools.h>
#include <TextOrientation.h>

namespace Folian {

namespace {

bool hasVertRules(const CFoundTableBlock& table) {
    for (int i = 0; i < table.GetVertSplitsCount(); i++) {
        if ((table.GetVertSplit(i)->GetPartKinds() & (SPK_BlackSeparator | SPK_DottedSeparator)) != 0)
            return true;
    }
    return false;
}

}

CFalseTablesMender::CFalseTablesMender(Scrivo::IPageObjects* pageObjects, IPageRecognizer* recognizer)
    : pageObjects(pageObjects), recognizer(recognizer) {
}

CFalseTablesMender::~CFalseTablesMender() = default;

bool CFalseTablesMender::isTypedText(const CFoundTableBlock& table, bool isInverted) const {
    if (hasVertRules(table))
        return false;
    const Kst::CPtr<CRecognizedText> text = recognizer->Recognize(
        GetRecognitionRect(table.GetRect(), *pageObjects, *recognizer), isInverted, Scrivo::RT_None, 0);
    return text != nullptr &&
        IsTypedOnPrintedPage(*text, table.GetRect(), pageObjects->GetExtractedObjects()->GetLineFragments());
}

void CFalseTablesMender::Mend(CFoundLayout& foundLayout) const {
    if (recognizer == nullptr || !recognizer->IsAvailable())
        return;
    IExtractedObjects* const objects = pageObjects->GetExtractedObjects();
    const auto pageServices = Kst::CreateObject<IPageServices>(u"Folian.PageServices")->CreateSession();
    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    foundLayout.GetLeafBlocks(blocks);
    CFoundLayoutCreator creator(objects);
    Kst::CArray<const CFoundBlock*> falseTables;
    for (const Kst::CPtr<const CFoundBlock>& block : blocks) {
        if (block->GetType() != FBT_Table)
            continue;
        const Kst::CPtr<Image::IRegion> region = CreateRegion(block->GetRect());
        const int inversion = pageServices->DetectRegionInversion(*region, objects);
        if (!isTypedText(Kst::ClassCast<const CFoundTableBlock>(block), inversion == 1))
            continue;
        falseTables.Add(block.Ptr());
        creator.AddTextRegion(region.Ptr(), region.Ptr(), inversion, FTK_Text);
    }
    if (falseTables.IsEmpty())
        return;
    CFoundBlocks texts;
    creator.GetLayout()->GetLeafBlocksForChange(texts);
    PlaceNewBlocks(texts, foundLayout);
    RemoveBlocks(falseTables, foundLayout);
}

}
