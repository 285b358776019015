#include "FoundLayout/FoundLayoutCreator.h"
#include "FoundLayout/ContainerFiller.h"
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundTextBlock.h"
#include "FoundLayout/ParagraphBlocks.h"
#include "FoundLayout/PictureBlocks.h"
#include "FoundLayout/TableBlocks.h"
#include "FoundLayout/TextBlocks.h"
#include "Objects/Charts/ChartDocumentModelObject.h"
#include "Objects/Marks/CheckmarkDocumentModelObject.h"
#include "Objects/Marks/HandwrittenMarkDocumentModelObject.h"
#include "Objects/Marks/SealSignatureDocumentModelObject.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include "Objects/Pictures/ScreenshotDocumentModelObject.h"
#include "Objects/Tables/IndependentCellsAgglomerate.h"
#include "Objects/Tables/RequisitesDocumentModelObject.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Objects/Tables/TwinTablesDocumentModelObject.h"
#include "Objects/Text/RunningTitleDocumentModelObject.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include "Objects/Text/UnconstrainedText.h"
#include <ExtractedObjects.h>
#include <Region.h>

namespace Folian {

namespace {

using CParagraphs = CFoundLayoutCreator::CParagraphs;

void addObjectBlocks(const CContainerFiller& filler, CDocumentModelObject& object, const Image::IRegion& clipRegion);

// Adds the objects of a column in their order. Paragraphs that follow each other become one text.
void addColumnObjects(const CContainerFiller& filler, const Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects,
    const Image::IRegion& clipRegion) {
    CParagraphs paragraphs;
    const auto addText = [&] {
        if (!paragraphs.IsEmpty())
            AddParagraphBlocks(filler, paragraphs, clipRegion, FTK_Text);
        paragraphs.DeleteAll();
    };
    for (const Kst::CPtr<CDocumentModelObject>& object : objects) {
        if (object->GetType() == MOT_Paragraph) {
            paragraphs.Add(&Kst::ClassCast<CParagraphDocumentModelObject>(object));
        } else {
            addText();
            addObjectBlocks(filler, *object, clipRegion);
        }
    }
    addText();
}

void addColumnBlocks(
    const CContainerFiller& filler, const CTextColumnDocumentModelObject& column, const Image::IRegion& clipRegion) {
    addColumnObjects(filler, column.GetObjects(), clipRegion);
    addColumnObjects(filler, column.GetMarks(), clipRegion);
}

void addObjectBlocks(const CContainerFiller& filler, CDocumentModelObject& object, const Image::IRegion& clipRegion) {
    const auto add = [&]<class T>(void (*addBlocks)(const CContainerFiller&, const T&, const Image::IRegion&)) {
        addBlocks(filler, Kst::ClassCast<T>(&object), clipRegion);
    };
    switch (object.GetType()) {
    case MOT_RunningTitle:
        return add(AddRunningTitleBlocks);
    case MOT_Paragraph:
        return addColumnObjects(filler, {&object}, clipRegion);
    case MOT_TextColumn:
        return add(addColumnBlocks);
    case MOT_Table:
        return add(AddTableBlocks);
    case MOT_TableOfContents:
        return add(AddTableOfContentsBlocks);
    case MOT_Picture:
        return add(AddPictureBlocks);
    case MOT_Screenshot:
        return add(AddScreenshotBlocks);
    case MOT_Chart:
        return add(AddChartBlocks);
    case MOT_UnconstrainedText:
        return add(AddUnconstrainedTextBlocks);
    case MOT_IndependentCellsAgglomerate:
        return add(AddCellsAgglomerateBlock);
    case MOT_HandwrittenMark:
        return add(AddHandwrittenMarkBlocks);
    case MOT_TwinTables:
        return add(AddTwinTablesBlocks);
    case MOT_Requisites:
        return add(AddRequisitesBlocks);
    case MOT_SealSignature:
        return add(AddSealSignatureBlocks);
    case MOT_Checkmark:
        return add(AddCheckmarkBlocks);
    default:
        Kst::GenerateInternalError(std::source_location::current());
    }
}

}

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

void CFoundLayoutCreator::AddDocumentModelObject(CDocumentModelObject* object, const Image::IRegion* clipRegion) {
    Kst::Check(object != nullptr && clipRegion != nullptr);
    addTogether([&](const CContainerFiller& filler) { addObjectBlocks(filler, *object, *clipRegion); });
}

void CFoundLayoutCreator::AddParagraphs(
    const CParagraphs& paragraphs, const Image::IRegion* clipRegion, const CRegions& obstacles, int kind) {
    Kst::Check(!paragraphs.IsEmpty() && clipRegion != nullptr);
    addTogether(
        [&](const CContainerFiller& filler) { AddParagraphBlocks(filler, paragraphs, *clipRegion, kind, obstacles); });
}

void CFoundLayoutCreator::AddTextRegion(const Image::IRegion* region, const Image::IRegion* clipRegion, int inverted,
    int kind, bool modeFlag, bool isFromTextExtraction, const std::optional<unsigned char>& optionalFlag) {
    Kst::Check(region != nullptr && clipRegion != nullptr);
    CTextAttributes attributes;
    attributes.Kind = kind;
    attributes.Inverted = inverted;
    attributes.ModeFlag = modeFlag;
    attributes.IsFromTextExtraction = isFromTextExtraction;
    attributes.OptionalFlag = optionalFlag;
    addTogether([&](const CContainerFiller& filler) { AddRegionTextBlocks(filler, *region, *clipRegion, attributes); });
}

// Puts all blocks that `addBlocks` makes into one container.
template <class TAddBlocks> void CFoundLayoutCreator::addTogether(const TAddBlocks& addBlocks) {
    const CContainerFiller root(extractedObjects.Ptr(), layout->GetRoot());
    const CContainerFiller body = root.CreateInner();
    addBlocks(body);
    root.Attach(body);
}

}
