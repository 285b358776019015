#include "Models/Columns/MultyColumnDocumentModelInstance.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include <PageObjectsSource.h>
#include <Rational.h>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

namespace {

using CColumns = Kst::CArray<Kst::CPtr<CTextColumnDocumentModelObject>>;

// The mean of the columns' measures by the amount of text.
class CTextMean {
public:
    void Add(int value, int weight) {
        sum += static_cast<long long>(value) * weight;
        totalWeight += weight;
    }
    int Get() const { return totalWeight == 0 ? -1 : Kst::rational(sum, totalWeight).RoundAwayFromZero(); }

private:
    long long sum = 0;
    long long totalWeight = 0;
};

// Where the text of an incut is read: before the columns, after them, or last when it stands beside column text.
enum TIncutPlace { IP_Above, IP_Below, IP_Elsewhere };

struct CPlacedIncut {
    const CIncutEntry* Entry;
    int Column; // the first one over or under it, -1 for none
    TIncutPlace Place;
};

int findColumnOver(const CColumns& columns, const CSRect& incutRect) {
    for (int i = 0; i < columns.Size(); i++) {
        if (OverlapHorizontally(columns[i]->GetRect(), incutRect))
            return i;
    }
    return -1;
}

TIncutPlace findPlace(const CColumns& columns, int firstColumn, const CSRect& incutRect) {
    for (int i = firstColumn; i != -1 && i < columns.Size(); i++) {
        const CSRect& columnRect = columns[i]->GetRect();
        if (!OverlapHorizontally(columnRect, incutRect))
            break;
        if (incutRect.Bottom <= columnRect.Top)
            return IP_Above;
        if (columnRect.Bottom <= incutRect.Top)
            return IP_Below;
    }
    return IP_Elsewhere;
}

}

CMultyColumnDocumentModelInstance::CMultyColumnDocumentModelInstance(
    const CDocumentModelContext& context, const CColumnSet& columnSet, CQuality quality, TParagraphAlignment alignment)
    : CDocumentModelInstance(context, quality), columnSet(columnSet), alignment(alignment) {
    measureText();
}

CMultyColumnDocumentModelInstance::~CMultyColumnDocumentModelInstance() = default;

void CMultyColumnDocumentModelInstance::measureText() {
    CTextMean kernelHeights;
    CTextMean interlineDistances;
    for (const Kst::CPtr<CTextColumnDocumentModelObject>& column : GetColumns()) {
        const int linesCount = column->GetRegularLinesCount();
        if (linesCount != 0)
            kernelHeights.Add(column->GetKernelHeight(), linesCount);
        const int gapsCount = linesCount - column->GetRegularParagraphsCount();
        if (gapsCount != 0)
            interlineDistances.Add(column->GetInterlineDistance(), gapsCount);
    }
    kernelHeight = kernelHeights.Get();
    interlineDistance = interlineDistances.Get();
}

void CMultyColumnDocumentModelInstance::CollectWrappedInstances(
    Kst::CArray<const CDocumentModelInstance*>& instances) const {
    if (GetUpperPart() != nullptr)
        instances.Add(GetUpperPart());
    for (const CIncutEntry& entry : GetIncuts())
        instances.Add(entry.Instance.Ptr());
    if (GetLowerPart() != nullptr)
        instances.Add(GetLowerPart());
}

void CMultyColumnDocumentModelInstance::GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const {
    for (const Kst::CPtr<CTextColumnDocumentModelObject>& column : GetColumns())
        objects.Add(column.Ptr());
    for (const CIncutEntry& entry : GetIncuts())
        entry.Instance->GetObjects(objects);
    for (const CDocumentModelInstance* part : {GetUpperPart(), GetLowerPart()}) {
        if (part != nullptr)
            part->GetObjects(objects);
    }
}

Kst::CPtr<const Image::IRegion> CMultyColumnDocumentModelInstance::CreateRegion() const {
    Kst::CArray<CSRect> columnRects;
    for (const Kst::CPtr<CTextColumnDocumentModelObject>& column : GetColumns())
        columnRects.Add(column->GetRect());
    const Kst::CPtr<Image::IRegion> region = CreateRegionFromRects(columnRects);

    Kst::CArray<const CDocumentModelInstance*> instances;
    CollectWrappedInstances(instances);
    for (const CDocumentModelInstance* instance : instances)
        region->Unite(instance->GetRegion());
    return region;
}

Kst::CPtr<CFoundLayout> CMultyColumnDocumentModelInstance::CreateFoundLayout() const {
    const CColumns& columns = GetColumns();
    Kst::CArray<CPlacedIncut> incuts;
    for (int i = GetIncuts().Size() - 1; i >= 0; i--) {
        const CIncutEntry& entry = GetIncuts()[i];
        const CSRect& rect = entry.Incut.GetRect();
        const int column = findColumnOver(columns, rect);
        incuts.Add({&entry, column, findPlace(columns, column, rect)});
    }
    incuts.QuickSort([](const CPlacedIncut& a, const CPlacedIncut& b) {
        return a.Column != b.Column ? a.Column < b.Column : a.Entry->Incut.GetRect().Top < b.Entry->Incut.GetRect().Top;
    });

    CFoundLayoutCreator creator(GetPageObjects()->GetExtractedObjects());
    const auto addIncuts = [&](TIncutPlace place) {
        for (const CPlacedIncut& incut : incuts) {
            if (incut.Place == place)
                creator.AddLayout(&incut.Entry->Instance->GetFoundLayout(), AM_AsOne);
        }
    };

    if (GetUpperPart() != nullptr)
        creator.AddLayout(&GetUpperPart()->GetFoundLayout(), AM_AsOne);
    addIncuts(IP_Above);
    for (const Kst::CPtr<CTextColumnDocumentModelObject>& column : columns)
        creator.AddDocumentModelObject(column.Ptr(), column->GetRegion());
    addIncuts(IP_Below);
    addIncuts(IP_Elsewhere);
    if (GetLowerPart() != nullptr)
        creator.AddLayout(&GetLowerPart()->GetFoundLayout(), AM_AsOne);
    return creator.GetLayout();
}

}
