#include "Session/Mending/PhotosInCells.h"

#include "Session/Mending/TextMeasures.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Separators.h>
#include <TextExtents.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr int FrameMargin = 4; // points

// The sides of the picture and the rules from one side to the other, in their order.
Kst::CArray<int> findBounds(const CSRect& picture, const CBlackSeparators& separators, bool isVertical, int margin) {
    const CShortInterval length = GetExtentAlong(picture, isVertical);
    const CShortInterval room = GetExtentAlong(picture, !isVertical);
    Kst::CArray<int> bounds = {room.Begin};
    auto rules = separators.FindInRect(picture);
    for (const CBlackSeparator* rule : rules) {
        const CShortInterval ruleLength = GetExtentAlong(rule->GetRect(), isVertical);
        const int place = GetExtentAlong(rule->GetRect(), !isVertical).Begin;
        if (ruleLength.Begin <= length.Begin + margin && ruleLength.End >= length.End - margin &&
            place > room.Begin + margin && place < room.End - margin)
            bounds.Add(place);
    }
    bounds.QuickSort([](int a, int b) { return a < b; });
    bounds.Add(room.End);
    return bounds;
}

}

Kst::CArray<CSRect> FindPhotosInCells(const CSRect& picture, const IExtractedObjects& objects) {
    const int margin = ConvertPointsToPixels(FrameMargin, objects.GetResolution());
    const Kst::CArray<int> columns = findBounds(picture, objects.GetVertBlackSeparators(), true, margin);
    const Kst::CArray<int> rows = findBounds(picture, objects.GetHorzBlackSeparators(), false, margin);
    if (columns.Size() == 2 && rows.Size() == 2)
        return {}; // it is not divided
    Kst::CArray<CSRect> photos;
    bool hasText = false;
    for (int y = 1; y < rows.Size(); y++) {
        for (int x = 1; x < columns.Size(); x++) {
            const CSRect cell(columns[x - 1], rows[y - 1], columns[x], rows[y]);
            auto words = objects.GetWordFragments().FindInRect(cell);
            CSRect photo;
            for (const CWordFragment* word : words) {
                if (IsReadText(*word))
                    hasText = true;
                else
                    photo.UnionRect(word->GetRect());
            }
            if (photo.IsEmpty())
                continue;
            if (!cell.IncludesRect(photo) || 2 * photo.Area() < cell.Area())
                return {};
            photos.Add(photo);
        }
    }
    return hasText ? photos : Kst::CArray<CSRect>();
}

}
