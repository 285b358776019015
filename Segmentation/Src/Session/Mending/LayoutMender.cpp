#include "Session/Mending/LayoutMender.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutTranslator.h"
#include "Session/Mending/FalseTablesMender.h"
#include "Session/Mending/ListingNumbersJoiner.h"
#include "Session/Mending/LooseTableLinesCutter.h"
#include "Session/Mending/LostTablesAdder.h"
#include "Session/Mending/LostWordsAdder.h"
#include "Session/Mending/PicturesMender.h"
#include "Session/Mending/TableCaptionsCutter.h"
#include "Session/Mending/TableExtender.h"
#include "Session/Mending/TablesInText.h"
#include "Session/Mending/TypedTextJoiner.h"
#include <PageRecognizer.h>

namespace Folian {

namespace {

Kst::CArray<CSRect> collectTables(const CFoundLayout& layout) {
    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    layout.GetLeafBlocks(blocks);
    Kst::CArray<CSRect> tables;
    for (const Kst::CPtr<const CFoundBlock>& block : blocks) {
        if (block->GetType() == FBT_Table)
            tables.Add(block->GetRect());
    }
    return tables;
}

}

CLayoutMender::CLayoutMender(Scrivo::IPageObjects* pageObjects, const Image::IRegion* area, IPageRecognizer* recognizer,
    const IPageAnalysisParams* params, IFoundLayoutTranslatorSession* session)
    : pageObjects(pageObjects), area(area), recognizer(recognizer), params(params), session(session) {
}

CLayoutMender::~CLayoutMender() = default;

void CLayoutMender::Mend(CFoundLayout& foundLayout) const {
    CLostWordsAdder adder(pageObjects.Ptr(), area.Ptr());
    adder.IsTextOnPicturesKept = !params->GetProhibitHiddenTextDetection();
    adder.AddLostWords(foundLayout);
    if (!params->GetProhibitTableDetection())
        CLostTablesAdder(pageObjects.Ptr(), area.Ptr()).AddLostTables(foundLayout);
    if (CTableCaptionsCutter(pageObjects.Ptr(), recognizer.Ptr(), session).Cut(foundLayout))
        adder.AddLostWords(foundLayout);
    const CFalseTablesMender falseTablesMender(pageObjects.Ptr(), recognizer.Ptr());
    const Kst::CArray<CSRect> tables = collectTables(foundLayout);
    falseTablesMender.Mend(foundLayout);
    if (!params->GetProhibitTableDetection()) { // a false table may have hidden one
        CLostTablesAdder(pageObjects.Ptr(), area.Ptr()).AddLostTables(foundLayout, tables);
        falseTablesMender.Mend(foundLayout);
    }
    if (CLooseTableLinesCutter(pageObjects.Ptr(), session).Cut(foundLayout)) {
        adder.AddLostWords(foundLayout);
        falseTablesMender.Mend(foundLayout); // what is left may be a list
    }
    CTableExtender(pageObjects.Ptr(), session).Extend(foundLayout);
    CListingNumbersJoiner(pageObjects.Ptr(), recognizer.Ptr()).Join(foundLayout);
    CTypedTextJoiner(pageObjects.Ptr(), recognizer.Ptr()).Join(foundLayout);
    if (!params->GetProhibitTableDetection()) {
        AddArgumentTables(*pageObjects, recognizer.Ptr(), foundLayout);
        AddNamedTexts(*pageObjects, recognizer.Ptr(), foundLayout);
        AddKindsWithNames(*pageObjects, foundLayout);
        AddSpacedFields(*pageObjects, recognizer.Ptr(), foundLayout);
        if (AddTablesBelowCentredTitles(*pageObjects, foundLayout))
            adder.AddLostWords(foundLayout);
        AddTablesBelowTabs(*pageObjects, foundLayout);
    }
    if (!params->GetProhibitPictureDetection()) {
        CPicturesMender(pageObjects.Ptr(), area.Ptr()).Mend(foundLayout);
        adder.AddLostWords(foundLayout); // those of pictures that were none
    }
}

}
