#pragma once

#include "FoundLayout/ContainerFiller.h"

namespace Folian {

class CRunningTitleDocumentModelObject;
class CTableOfContentsDocumentModelObject;
class ICaptionedDocumentModelObject;

// Blocks of what consists of text lines. A text is cut into sections, and each becomes a block that follows the outline
// of its lines and keeps out of the obstacles.

void AddParagraphBlocks(const CContainerFiller& filler, const CFoundLayoutCreator::CParagraphs& paragraphs,
    const Image::IRegion& clipRegion, int kind, const CFoundLayoutCreator::CRegions& obstacles = {});

void AddCaptionBlocks(const CContainerFiller& filler, const ICaptionedDocumentModelObject& object,
    const Image::IRegion& clipRegion, const CFoundLayoutCreator::CRegions& obstacles = {});

void AddRunningTitleBlocks(
    const CContainerFiller& filler, const CRunningTitleDocumentModelObject& title, const Image::IRegion& clipRegion);

void AddTableOfContentsBlocks(const CContainerFiller& filler, const CTableOfContentsDocumentModelObject& contents,
    const Image::IRegion& clipRegion);

}
