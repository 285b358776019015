/*
 * Parts of document objects are reached by the type of the object: the rectangle of a picture,
 * screenshot or chart, and the structure of a table or of an agglomerate of cells. Each type is
 * cast to its own class, so a new one needs a case of its own here.
 */
#include "Session/ObjectParts.h"
#include "Charts/ChartDocumentModelObject.h"
#include "MultiColumn/IndependentCellsAgglomerate.h"
#include "Pictures/PictureDocumentModelObject.h"
#include "Pictures/ScreenshotDocumentModelObject.h"
#include "Tables/TableDocumentModelObject.h"

namespace Folian {

// For other types the rectangle is left as it was, so it may be used only after true.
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

// The structure is not handed over to the caller, who must not keep it longer than the object.
// Other types give null.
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

}
