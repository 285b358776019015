#include "Session/PictureSurroundings.h"

#include "Session/TextMeasures.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <limits>
#include <PageAreas.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr int MinTextGap = 18; // points
constexpr int MaxRuleToMarks = 2; // lengths

// The parts that lie in the picture. What lies around it is its ground.
template <class TObjects> Kst::CArray<CSRect> collectParts(const TObjects& objects, const CSRect& picture) {
    Kst::CArray<const CRectangularArea*> found;
    objects.GetObjectsIntersectingRect(picture, found);
    Kst::CArray<CSRect> parts;
    for (const CRectangularArea* part : found) {
        if (!part->GetRect().IncludesRect(picture))
            parts.Add(IntersectRects(part->GetRect(), picture));
    }
    return parts;
}

}

CSRect CutTextOff(const CSRect& picture, const IExtractedObjects& objects) {
    CSRect drawing;
    Kst::CArray<const CWordFragment*> words;
    objects.GetWordFragments().GetObjectsIntersectingRect(picture, words);
    Kst::CArray<CSRect> texts;
    for (const CWordFragment* word : words) {
        if (IsReadText(*word))
            texts.Add(IntersectRects(word->GetRect(), picture));
        else
            drawing.UnionRect(IntersectRects(word->GetRect(), picture));
    }
    for (const CSRect& part : collectParts(objects.GetInvertedZones(), picture))
        drawing.UnionRect(part);
    for (const CSRect& part : collectParts(objects.GetExtraRasterComponents(), picture))
        drawing.UnionRect(part);
    const CSRect marks = drawing;
    for (const CSRect& rule : collectParts(objects.GetHorzBlackSeparators(), picture)) {
        if (marks.IsEmpty() || rule.Width() <= MaxRuleToMarks * marks.Width())
            drawing.UnionRect(rule);
    }
    for (const CSRect& rule : collectParts(objects.GetVertBlackSeparators(), picture)) {
        if (marks.IsEmpty() || rule.Height() <= MaxRuleToMarks * marks.Height())
            drawing.UnionRect(rule);
    }
    if (drawing.IsEmpty())
        return picture;

    // To the next text beyond each side of the drawing.
    struct CSide {
        short CSRect::*Side;
        int Room;
        int Size;
        int Distance = std::numeric_limits<int>::max();
    };
    CSide sides[] = {
        {&CSRect::Left, drawing.Left - picture.Left, drawing.Width()},
        {&CSRect::Right, picture.Right - drawing.Right, drawing.Width()},
        {&CSRect::Top, drawing.Top - picture.Top, drawing.Height()},
        {&CSRect::Bottom, picture.Bottom - drawing.Bottom, drawing.Height()},
    };
    for (const CSRect& text : texts) {
        const int distances[] = {
            drawing.Left - text.Right, text.Left - drawing.Right, drawing.Top - text.Bottom, text.Top - drawing.Bottom};
        for (int i = 0; i < 4; i++) {
            if (distances[i] >= 0)
                sides[i].Distance = std::min(sides[i].Distance, distances[i]);
        }
    }
    const int minGap = ConvertPointsToPixels(MinTextGap, objects.GetResolution());
    CSRect result = picture;
    for (const CSide& side : sides) {
        if (side.Distance == std::numeric_limits<int>::max())
            continue;
        if (side.Room > side.Size)
            return drawing; // which stands among the text of the page
        if (side.Distance >= minGap)
            result.*side.Side = drawing.*side.Side;
    }
    return result;
}

}
