#pragma once

#include "PageAreaObjectRequest.h"
#include <Array.h>
#include <RectangularAreasMap.h>

namespace Folian::CompoundPageDocumentModelGenerator {

// The objects of a page area, by kind. Answers list them by kind and then in the order of adding; they belong to the
// container. The array of an answer must be empty.
class CPageAreaObjectsContainer {
public:
    explicit CPageAreaObjectsContainer(const CSRect& rect);
    CPageAreaObjectsContainer(const CPageAreaObjectsContainer&) = delete;
    CPageAreaObjectsContainer& operator=(const CPageAreaObjectsContainer&) = delete;

    const CSRect& GetRect() const { return rect; }
    void Add(Kst::CPtrOwner<CPageAreaObject> object);

    void GetObjects(const CPageAreaObjectRequest& request, Kst::CArray<const CPageAreaObject*>& found) const;

    void GetLineFragments(const CSRect& where, Kst::CArray<const CLineFragment*>& found) const;
    void GetTables(const CSRect& where, Kst::CArray<const CTableDocumentModelObject*>& found) const;
    void GetCharts(const CSRect& where, Kst::CArray<const CChartDocumentModelObject*>& found) const;
    void GetPictures(const CSRect& where, Kst::CArray<const CPictureDocumentModelObject*>& found) const;
    void GetSeparatorsBoxes(const CSRect& where, Kst::CArray<const CSeparatorsBox*>& found) const;
    void GetRectangularObjects(const CSRect& where, Kst::CArray<const CRectangularObject*>& found) const;
    void GetInvertedZones(const CSRect& where, Kst::CArray<const CInvertedZone*>& found) const;
    void GetSeparators(const CSRect& where, Kst::CArray<const CSeparatorVariant*>& found) const;
    void GetAdditionalTextBlocks(const CSRect& where, Kst::CArray<const CAdditionalTextBlock*>& found) const;

private:
    struct CKind {
        Kst::CPointerArray<CPageAreaObject> Objects;
        Kst::CPtrOwner<CRectangularAreasMapBody> Map; // only of many objects
    };

    const CSRect rect;
    mutable CKind kinds[PAOT_Count];
    mutable bool areMapsBuilt = false;

    void buildMaps() const;
    template <class TPageAreaObject, class T>
    void getObjectsOfKind(TPageAreaObjectType type, const CSRect& where, Kst::CArray<const T*>& found) const;
};

}
