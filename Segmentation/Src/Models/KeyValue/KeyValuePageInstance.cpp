/*
 * Holds a page that was read as a form and hands it on as objects, as a layout and as a region.
 * The constructor turns paragraphs and table structures into one list of objects sorted by top,
 * and the other methods read from that list. The incuts stay apart with instances of their own:
 * they add to the objects, the layout and the region, but not to the tables or the kernel height.
 */
#include "Models/KeyValue/KeyValuePageInstance.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include <AnalysisParams.h>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <PageObjectsSource.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

CKeyValuePageInstance::CKeyValuePageInstance(const CDocumentModelContext& context,
    const Kst::CArray<CIncutEntry>& incuts, const Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>& paragraphs,
    const Kst::CArray<Kst::CPtr<CTableStructure>>& tables, CQuality quality)
    : CDocumentModelInstance(context, quality), incuts(incuts) {
    // Later methods use the tables and the incut instances without asking again whether they are
    // there.
    Kst::Check(!tables.IsEmpty());
    for (const CIncutEntry& incut : incuts)
        Kst::Check(incut.Instance != nullptr);

    for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : paragraphs)
        objects.Add(paragraph.Ptr());
    for (const Kst::CPtr<CTableStructure>& structure : tables) {
        const Kst::CPtr<CTableDocumentModelObject> table =
            CTableDocumentModelObject::Create(structure.Ptr(), structure->GetQualityRef(), false, GetPageObjects());
        table->CalculateTableInfo();
        objects.Add(table.Ptr());
    }
    // GetTableStructures relies on this order to give the tables from top to bottom.
    SortRectObjectsByTop(objects);
}

CKeyValuePageInstance::~CKeyValuePageInstance() = default;

void CKeyValuePageInstance::GetTableStructures(Kst::CArray<const CTableStructure*>& structures) const {
    for (const Kst::CPtr<CDocumentModelObject>& object : objects) {
        if (object->GetType() == MOT_Table)
            structures.Add(Kst::ClassCast<CTableDocumentModelObject>(object).GetTableInfo().Structure.Ptr());
    }
}

int CKeyValuePageInstance::GetKernelHeight() const {
    Kst::CArray<const CTableStructure*> structures;
    GetTableStructures(structures);
    Kst::CArray<CWeightedValue> heights;
    // Each height weighs as much as its table has rows. A table with height 20 and 3 rows beside
    // one with height 30 and 10 rows gives 30.
    for (const CTableStructure* structure : structures)
        heights.Add({structure->GetTextHeight(), structure->GetRowsCount()});
    return CalculateWeightedMedian(heights);
}

// The objects of the incuts follow after all of the page's own, so the result as a whole is not
// sorted by top.
void CKeyValuePageInstance::GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& result) const {
    for (const Kst::CPtr<CDocumentModelObject>& object : objects)
        result.Add(object);
    for (const CIncutEntry& incut : incuts)
        incut.Instance->GetObjects(result);
}

Kst::CPtr<CFoundLayout> CKeyValuePageInstance::CreateFoundLayout() const {
    CFoundLayoutCreator creator(GetPageObjects()->GetExtractedObjects());
    for (const Kst::CPtr<CDocumentModelObject>& object : objects)
        creator.AddDocumentModelObject(object.Ptr(), GetAnalysedArea());
    for (const CIncutEntry& incut : incuts)
        creator.AddLayout(&incut.Instance->GetFoundLayout(), AM_EachBlock);
    return creator.GetLayout();
}

// The rectangle around everything may also cover places outside of the analysed area, and the
// intersection takes these away.
Kst::CPtr<const Image::IRegion> CKeyValuePageInstance::CreateRegion() const {
    CSRect rect = UniteRects(objects);
    for (const CIncutEntry& incut : incuts)
        rect.UnionRect(CSRect(incut.Instance->GetRegion().GetBoundingRect()));
    // The namespace must be named, as the method itself hides the free function of the same name.
    return IntersectRegions(*Folian::CreateRegion(rect), *GetAnalysedArea());
}

}
