/*
 * Gives an area the objects that lie in it and then measures its text. The root has them built
 * from the page; a part takes them from its parent, copying what lies inside and cutting what
 * crosses the border. So the parent must have been filled first. Tables and charts are the
 * exception: they are copied whole or looked for anew.
 */
#include "PageAreaFiller.h"

#include "Models/Framework/BusinessDocument.h"
#include "PageAreaObjectsBuilder.h"
#include <algorithm>
#include <Errors.h>
#include <LanguageKind.h>
#include <MixinOptionGuard.h>
#include <PageObjectsSource.h>
#include <RegionTools.h>

namespace Folian::CompoundPageDocumentModelGenerator {

namespace {

constexpr unsigned AllKinds = (1u << PAOT_Count) - 1;

// The rectangles are compared first, but they do not settle it, as an area need not be
// rectangular: an object can lie in the notch of an L-shaped part.
bool meetsArea(const CPageAreaClip& clip, const CPageAreaObject& object) {
    return object.GetRect().Intersects(clip.GetRect()) &&
        (object.IsRectangular() ? clip.GetRegion().IntersectsRect(object.GetRect())
                                : clip.GetRegion().Intersects(*object.GetRegion()));
}
bool liesInArea(const CPageAreaClip& clip, const CPageAreaObject& object) {
    return clip.GetRect().IncludesRect(object.GetRect()) &&
        (object.IsRectangular() ? clip.GetRegion().ContainsRect(object.GetRect())
                                : clip.GetRegion().ContainsRegion(*object.GetRegion()));
}

template <class TPageAreaObject>
void cutTo(const CPageAreaClip& clip, const CPageAreaObject& object, CPageAreaObjects& parts) {
    // The cast is unchecked, so TPageAreaObject must match the type of the object, as the cases of
    // cutObject ensure.
    const auto& held = static_cast<const TPageAreaObject&>(object);
    if constexpr (std::is_same_v<TPageAreaObject, CPageAreaSeparator>)
        parts.Add(new TPageAreaObject(clip, *held.GetObject()));
    else
        parts.Add(new TPageAreaObject(clip, held.GetObject()));
}

}

void CPageAreaFiller::Fill(CPageArea& area) const {
    const bool hidesWords = context.IsAccurateModeForLanguage() && IsBusinessDocument(context.GetPageObjects());
    // Has to live to the end of the method, so that it covers building the objects as well as
    // measuring the text.
    const CMixinOptionGuard guard(context.GetPageObjects()->GetExtractedObjects(), hidesWords);
    if (area.GetParent() == nullptr) {
        Kst::Check(area.IsLeaf());
        CPageAreaObjectsBuilder(context).Build(AllKinds, area);
    } else {
        // Tables and charts are masked out because cutObject has no case for them and would fail
        // its check.
        takeParentObjects(AllKinds & ~(1u << PAOT_Table | 1u << PAOT_Chart), area);
        takeParentTablesOrCharts(PAOT_Table, area);
        takeParentTablesOrCharts(PAOT_Chart, area);
    }
    MeasureAreaText(context, area);
}

void CPageAreaFiller::takeParentObjects(unsigned kinds, CPageArea& area) const {
    const CPageAreaClip clip(area.GetRegion());
    Kst::CArray<const CPageAreaObject*> objects;
    area.GetParent()->GetObjectsContainer().GetObjects(CPageAreaObjectRequest(kinds, area.GetRect()), objects);
    for (const CPageAreaObject* object : objects) {
        if (!meetsArea(clip, *object))
            continue;
        CPageAreaObjects parts;
        if (liesInArea(clip, *object))
            parts.Add(object->Clone());
        else
            cutObject(*object, clip, parts);
        // Cutting may leave several parts or none. Each is detached from the list, as the area
        // becomes its owner.
        for (int i = 0; i < parts.Size(); i++)
            area.AddObject(Kst::CPtrOwner<CPageAreaObject>(parts.DetachSlot(i)));
    }
}

// Takes the tables, or charts, of the larger area. None is ever cut: when one would be, the part looks for its own.
void CPageAreaFiller::takeParentTablesOrCharts(TPageAreaObjectType type, CPageArea& area) const {
    const CPageAreaClip clip(area.GetRegion());
    Kst::CArray<const CPageAreaObject*> objects;
    area.GetParent()->GetObjectsContainer().GetObjects(CPageAreaObjectRequest(1u << type, area.GetRect()), objects);
    // One crossing table is enough: with two inside and one on the border, none of the three is
    // copied and the whole kind is built anew. Returning then keeps the two from being added
    // twice.
    if (std::ranges::any_of(objects, [&clip](const CPageAreaObject* object) {
            return meetsArea(clip, *object) && !liesInArea(clip, *object);
        })) {
        CPageAreaObjectsBuilder(context).Build(1u << type, area);
        return;
    }
    for (const CPageAreaObject* object : objects) {
        if (meetsArea(clip, *object))
            area.AddObject(Kst::CPtrOwner<CPageAreaObject>(object->Clone()));
    }
}

void CPageAreaFiller::cutObject(
    const CPageAreaObject& object, const CPageAreaClip& clip, CPageAreaObjects& parts) const {
    switch (object.GetType()) {
    case PAOT_LineFragment:
        CutLine(*static_cast<const CPageAreaLine&>(object).GetObject(), context.IsCjkLanguagePage(), clip, parts);
        break;
    case PAOT_Picture:
        cutTo<CPageAreaPicture>(clip, object, parts);
        break;
    case PAOT_RectangularObject:
        cutTo<CPageAreaRectangularObject>(clip, object, parts);
        break;
    case PAOT_InvertedZone:
        cutTo<CPageAreaInvertedZone>(clip, object, parts);
        break;
    case PAOT_TextureArea:
        cutTo<CPageAreaTexture>(clip, object, parts);
        break;
    case PAOT_RasterComponent:
        cutTo<CPageAreaRasterComponent>(clip, object, parts);
        break;
    case PAOT_Separator:
        cutTo<CPageAreaSeparator>(clip, object, parts);
        break;
    // On a digital page an object that covers less than the whole part adds nothing.
    case PAOT_WordFragment:
        // On a digital page a picture only counts as the background of the whole part.
        if (!context.IsDigitalPage() || object.GetRegion()->ContainsRegion(clip.GetRegion()))
            cutTo<CPageAreaWord>(clip, object, parts);
        break;
    case PAOT_SeparatorsBox: {
        // The box itself is not cut; boxes are collected anew where its inside overlaps the part.
        // With an inside from 100 to 500 and a part from 0 to 300, that is 100 to 300.
        const CSRect inside = static_cast<const CPageAreaSeparatorsBox&>(object).GetObject()->GetInnerRect();
        CPageAreaObjectsBuilder(context).CollectBoxes(
            *IntersectRegions(*CreateRegion(inside), clip.GetRegion()), parts);
        break;
    }
    case PAOT_AdditionalTextBlock:
        CutTextBlock(*static_cast<const CPageAreaTextBlock&>(object).GetObject(), clip, parts);
        break;
    default:
        Kst::Check(false);
    }
}

}
