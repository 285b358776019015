#pragma once

#include "FoundLayout/ContainerFiller.h"

namespace Folian {

class CIndependentCellsAgglomerate;
class CRequisitesDocumentModelObject;
class CTableDocumentModelObject;
class CTwinTablesDocumentModelObject;

// Blocks of what has rows and columns. A table grows a little where it has no drawn border. It must lie in the clip
// region.

void AddTableBlocks(
    const CContainerFiller& filler, const CTableDocumentModelObject& table, const Image::IRegion& clipRegion);
void AddTwinTablesBlocks(
    const CContainerFiller& filler, const CTwinTablesDocumentModelObject& tables, const Image::IRegion& clipRegion);
void AddCellsAgglomerateBlock(
    const CContainerFiller& filler, const CIndependentCellsAgglomerate& agglomerate, const Image::IRegion& clipRegion);
void AddRequisitesBlocks(
    const CContainerFiller& filler, const CRequisitesDocumentModelObject& requisites, const Image::IRegion& clipRegion);

// The rectangle grown to all sides as far as it stays in the region, which must contain it: by the margin, else by the
// largest of its half, quarter ... that fits.
CSRect GrowRectInsideRegion(const CSRect& rect, const Image::IRegion& region, int margin);

}
