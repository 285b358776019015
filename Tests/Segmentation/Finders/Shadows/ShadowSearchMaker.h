/*
 * Extends the scene to a search that is already under way: `Context` holds the objects to decide
 * on and `Result` the document and the statuses. The Put methods create an object, add it to the
 * matching collection of the context and set its status in one step. Words that come from
 * `AddLine` are only in the scene, so a test has to add them to the context and give them a status
 * itself.
 */
#pragma once

#include "Segmentation/Finders/Shadows/ShadowSceneMaker.h"

namespace Support {

// A search whose inner areas, statuses and document are set by hand, on a page of 1000 x 1400 pixels and 300 dpi. The
// text height is 20 pixels.
class CShadowSearch : public CShadowScene {
public:
    explicit CShadowSearch(const CSRect& document) {
        Context.WordFragments = new Folian::CWordFragments;
        Context.BlackSeparators = new Folian::CBlackSeparators;
        Context.DottedSeparators = new Folian::CDottedSeparators;
        Context.InvertedZones = new Folian::CInvertedZones;
        // The lines are shared with the scene, so those added later by `AddLine` show up here as
        // well.
        Context.HorizontalTextLines = ContextObjects.HorizontalLines;
        Context.VerticalTextLines = ContextObjects.VerticalLines;
        Context.TextHeight = ContextObjects.TextHeight;
        // Points into this very object; a copy of the search would still refer to the original.
        Context.WordRegionRects = &ContextObjects.WordRegionRects;
        Result.Rect = document;
    }

    Folian::CShadowSearchContext Context;
    Folian::CShadowFinderResult Result;

    Folian::CWordFragment* PutWord(
        const CSRect& rect, int quality, Folian::TShadowObjectStatus status = Folian::SOS_Undecided) {
        return put(*Context.WordFragments, AddWord(rect, quality), status);
    }
    void PutBlackSeparator(const CSRect& rect, Folian::TShadowObjectStatus status) {
        put(*Context.BlackSeparators, AddSeparator(rect), status);
    }
    void PutDottedSeparator(const CSRect& rect, Folian::TShadowObjectStatus status) {
        // Unlike the other kinds, a dotted separator is not entered in `AreaObjects`, nor does the
        // scene own it.
        put(*Context.DottedSeparators, new Folian::CDottedSeparator(rect, rect.Height() > rect.Width()), status);
    }
    void PutInvertedZone(const CSRect& rect, Folian::TShadowObjectStatus status) {
        put(*Context.InvertedZones, AddInvertedZone(rect), status);
    }

private:
    template <class TObjects, class T>
    T* put(TObjects& objects, const Kst::CPtr<T>& object, Folian::TShadowObjectStatus status) {
        objects.AddObject(object.Ptr());
        Result.Statuses.Set(object.Ptr(), status);
        return object.Ptr();
    }
    // Wraps a plain pointer, for which the overload above can't be deduced, and passes it on. The
    // temporary holds the object until the collection has it.
    template <class TObjects, class T> T* put(TObjects& objects, T* object, Folian::TShadowObjectStatus status) {
        return put(objects, Kst::CPtr<T>(object), status);
    }
};

}
