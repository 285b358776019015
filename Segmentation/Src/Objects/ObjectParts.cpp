/*
 * Gives callers that hold only the base class access to what some kinds of objects share: the
 * rectangle without captions, the table structure, the update after a change of captions and the
 * region of a mark. Each function chooses a class by the type of the object and then casts to it,
 * so type and class must agree.
 */
#include "Objects/ObjectParts.h"
#include "Objects/Charts/ChartDocumentModelObject.h"
#include "Objects/Marks/HandwrittenMarkDocumentModelObject.h"
#include "Objects/Marks/SealSignatureDocumentModelObject.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include "Objects/Pictures/ScreenshotDocumentModelObject.h"
#include "Objects/Tables/IndependentCellsAgglomerate.h"
#include "Objects/Tables/TableDocumentModelObject.h"

namespace Folian {

bool GetObjectRectWithoutCaptions(const CDocumentModelObject& object, CSRect& rect) {
    switch (object.GetType()) {
    case MOT_Picture:
        rect = Kst::ClassCast<const CPictureDocumentModelObject>(&object).GetPictureRect().Rect;
        return true;
    case MOT_Screenshot:
        rect = Kst::ClassCast<const CScreenshotDocumentModelObject>(&object).GetScreenshotRect();
        return true;
    case MOT_Chart:
        rect = Kst::ClassCast<const CChartDocumentModelObject>(&object).GetChartRect();
        return true;
    default:
        return false;
    }
}

// The structure stays with the object, so the pointer must not be kept beyond the life of that
// object.
const CTableStructure* GetObjectTableStructure(const CDocumentModelObject& object) {
    switch (object.GetType()) {
    case MOT_Table:
        return Kst::ClassCast<const CTableDocumentModelObject>(&object).GetTableInfo().Structure.Ptr();
    case MOT_IndependentCellsAgglomerate:
        return &Kst::ClassCast<const CIndependentCellsAgglomerate>(&object).GetTableStructure();
    default:
        return nullptr;
    }
}

void UpdateCaptionedObject(CDocumentModelObject& object) {
    switch (object.GetType()) {
    case MOT_Table:
        Kst::ClassCast<CTableDocumentModelObject>(&object).CalculateTableInfo();
        break;
    case MOT_Picture:
        // A new caption also makes the quality of a picture outdated, and this call computes it
        // again.
        Kst::ClassCast<CPictureDocumentModelObject>(&object).UpdateRect();
        break;
    case MOT_Screenshot:
        Kst::ClassCast<CScreenshotDocumentModelObject>(&object).UpdateProperties();
        break;
    default:
        // Whatever is not handled above is taken for a chart, so another kind of captioned object
        // needs a case of its own.
        Kst::ClassCast<CChartDocumentModelObject>(&object).UpdateRect();
    }
}

const Image::IRegion& GetMarkRegion(const CDocumentModelObject& mark) {
    // Only handwriting is recognized by its type, and the rest is cast to a seal or signature. A
    // new kind of mark needs its own branch.
    return mark.GetType() == MOT_HandwrittenMark
        ? *Kst::ClassCast<const CHandwrittenMarkDocumentModelObject>(&mark).GetRegion()
        : *Kst::ClassCast<const CSealSignatureDocumentModelObject>(&mark).GetRegion();
}

}
