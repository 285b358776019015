#pragma once

#include "FoundLayout/ContainerFiller.h"

namespace Folian {

class CChartDocumentModelObject;
class CCheckmarkDocumentModelObject;
class CHandwrittenMarkDocumentModelObject;
class CPictureDocumentModelObject;
class CScreenshotDocumentModelObject;
class CSealSignatureDocumentModelObject;

// A block for each connected piece of the object, as far as it lies in the clip region; behind them the texts inside the
// object.

void AddPictureBlocks(
    const CContainerFiller& filler, const CPictureDocumentModelObject& picture, const Image::IRegion& clipRegion);
void AddScreenshotBlocks(
    const CContainerFiller& filler, const CScreenshotDocumentModelObject& screenshot, const Image::IRegion& clipRegion);
void AddChartBlocks(
    const CContainerFiller& filler, const CChartDocumentModelObject& chart, const Image::IRegion& clipRegion);

void AddHandwrittenMarkBlocks(
    const CContainerFiller& filler, const CHandwrittenMarkDocumentModelObject& mark, const Image::IRegion& clipRegion);
void AddSealSignatureBlocks(
    const CContainerFiller& filler, const CSealSignatureDocumentModelObject& seal, const Image::IRegion& clipRegion);
void AddCheckmarkBlocks(
    const CContainerFiller& filler, const CCheckmarkDocumentModelObject& checkmark, const Image::IRegion& clipRegion);

}
