#pragma once

#include "FoundLayout/ContainerFiller.h"

namespace Folian {

class CIndependentCellsAgglomerate;
class CRequisitesDocumentModelObject;
class CTableDocumentModelObject;
class CTwinTablesDocumentModelObject;

// Blocks of what has rows and columns. A table grows a little where it has no drawn border, but not out of the clip
// region. One that sticks out of it anyway is not cut, as its rows and columns would be.

void AddTableBlocks(
    const CContainerFiller& filler, const CTableDocumentModelObject& table, const Image::IRegion& clipRegion);
void AddTwinTablesBlocks(
    const CContainerFiller& filler, const CTwinTablesDocumentModelObject& tables, const Image::IRegion& clipRegion);
void AddCellsAgglomerateBlock(
    const CContainerFiller& filler, const CIndependentCellsAgglomerate& agglomerate, const Image::IRegion& clipRegion);
void AddRequisitesBlocks(
    const CContainerFiller& filler, const CRequisitesDocumentModelObject& requisites, const Image::IRegion& clipRegion);

// Grows the rectangle to all sides as far as it stays in the region: by the margin, else by the largest of its half,
// quarter ... that fits. A rectangle that the region does not contain stays as it is.
CSRect GrowRectInsideRegion(const CSRect& rect, const Image::IRegion& region, int margin);

}
