#include "Finders/TextColumns/ColumnIncuts.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

template <class TGetRect>
Kst::CPtr<Image::IRegion> cutOut(
    const Image::IRegion& area, const Kst::CArray<CTextColumnIncut>& incuts, TGetRect getRect) {
    const Kst::CPtr<Image::IRegion> result = area.Copy();
    for (const CTextColumnIncut& incut : incuts) {
        if (incut.HasOwnRegion())
            result->SubtractRegion(*incut.GetRegion());
        else
            result->SubtractRect(getRect(incut));
    }
    return result;
}

CSRect stretchToEdge(const CTextColumnIncut& incut, const CSRect& areaRect) {
    CSRect rect = incut.GetRect();
    if (incut.IsLeft())
        rect.Left = std::min(rect.Left, areaRect.Left);
    if (incut.IsRight())
        rect.Right = std::max(rect.Right, areaRect.Right);
    return rect;
}

template <class TObject>
void uniteObjectsInside(const CRectangularObjectsContainer<TObject>& objects, const CSRect& rect,
    const Image::IRegion& area, CSRect& content) {
    Kst::CArray<const TObject*> candidates;
    objects.GetObjectsIntersectingRect(rect, candidates);
    for (const TObject* object : candidates) {
        if (rect.IncludesRect(object->GetRect()) && IsObjectInsideRegion(*object, area))
            content.UnionRect(object->GetRect());
    }
}

CSRect getContentRect(const CSRect& rect, const Image::IRegion& area, const IExtractedObjects& extractedObjects) {
    CSRect content;
    uniteObjectsInside(extractedObjects.GetHorzBlackSeparators(), rect, area, content);
    uniteObjectsInside(extractedObjects.GetVertBlackSeparators(), rect, area, content);
    uniteObjectsInside(extractedObjects.GetHorzDottedSeparators(), rect, area, content);
    uniteObjectsInside(extractedObjects.GetVertDottedSeparators(), rect, area, content);
    uniteObjectsInside(extractedObjects.GetWordFragments(), rect, area, content);
    return content;
}

}

Kst::CPtr<Image::IRegion> CutOutIncuts(const Image::IRegion& area, const Kst::CArray<CTextColumnIncut>& incuts) {
    const CSRect areaRect(area.GetBoundingRect());
    return cutOut(area, incuts, [&areaRect](const CTextColumnIncut& incut) { return stretchToEdge(incut, areaRect); });
}

Kst::CPtr<Image::IRegion> CreateColumnRegion(const Image::IRegion& area, const Kst::CArray<CTextColumnIncut>& incuts,
    const IExtractedObjects& extractedObjects) {
    const CSRect areaRect(area.GetBoundingRect());
    return cutOut(area, incuts, [&](const CTextColumnIncut& incut) {
        const CSRect rect = stretchToEdge(incut, areaRect);
        const CSRect content = getContentRect(rect, area, extractedObjects);
        if (content.IsEmpty())
            return rect;
        // The halves are rounded outward.
        return CSRect(incut.IsLeft() ? rect.Left : (content.Left + rect.Left) >> 1, (content.Top + rect.Top) >> 1,
            incut.IsRight() ? rect.Right : (content.Right + rect.Right + 1) >> 1,
            (content.Bottom + rect.Bottom + 1) >> 1);
    });
}

void AddIncutIntervals(const Kst::CArray<CTextColumnIncut>& incuts, const Kst::CArray<CShortInterval>& leftIntervals,
    const Kst::CArray<CShortInterval>& rightIntervals, CTextColumnDocumentModelObject& column) {
    for (const CShortInterval& interval : leftIntervals)
        column.AddLeftIncutInterval(interval);
    for (const CShortInterval& interval : rightIntervals)
        column.AddRightIncutInterval(interval);
    for (const CTextColumnIncut& incut : incuts) {
        const CShortInterval rows(incut.GetRect().Top, incut.GetRect().Bottom);
        if (!incut.IsRight())
            column.AddLeftIncutInterval(rows);
        if (!incut.IsLeft())
            column.AddRightIncutInterval(rows);
    }
}

void RemoveForeignIncuts(const CTextColumnDocumentModelObject& column, Kst::CArray<CTextColumnIncut>& incuts) {
    const auto isReplaced = [&column](const CTextColumnIncut& incut) {
        return std::ranges::any_of(column.GetObjects(), [&incut](const Kst::CPtr<CDocumentModelObject>& object) {
            return object->GetType() != MOT_Paragraph && object->GetType() != MOT_TableOfContents &&
                DoRectsOverlap(object->GetRect(), incut.GetRect());
        });
    };
    RemoveIf(incuts,
        [&](const auto& incut) { return !DoRectsOverlap(incut.GetRect(), column.GetRect()) || isReplaced(incut); });
}

}
