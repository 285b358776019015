#include "Session/Mending/PictureSurroundings.h"

#include "Session/Mending/TextMeasures.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <limits>
#include <PageAreas.h>
#include <RasterInfo.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// Points.
constexpr int MinTextGap = 18;
constexpr int MinGapBetweenTexts = 14;
constexpr int MaxOverlap = 1;
constexpr int MinLogoSide = 12;
constexpr int MinLetterSize = 3;
constexpr int MaxLetterSize = 14;

constexpr int MinLettersCount = 4;
constexpr int MaxWordsBesideLogo = 5; // a chart has more labels
const Kst::rational MinLogoFill(3, 4);
constexpr int MaxRuleToMarks = 2; // lengths

// The parts that lie in the picture. What lies around it is its ground.
template <class TObjects> Kst::CArray<CSRect> collectParts(const TObjects& objects, const CSRect& picture) {
    auto found = objects.FindInRect(picture);
    Kst::CArray<CSRect> parts;
    for (const CRectangularArea* part : found) {
        if (!part->GetRect().IncludesRect(picture))
            parts.Add(IntersectRects(part->GetRect(), picture));
    }
    return parts;
}

Kst::CArray<CSRect> collectTexts(const CSRect& picture, const IExtractedObjects& objects) {
    auto words = objects.GetWordFragments().FindInRect(picture);
    Kst::CArray<CSRect> texts;
    for (const CWordFragment* word : words) {
        if (IsReadText(*word))
            texts.Add(IntersectRects(word->GetRect(), picture));
    }
    return texts;
}

// The marks in the picture with their rules. Empty when there are none.
CSRect findDrawing(const CSRect& picture, const IExtractedObjects& objects) {
    CSRect drawing;
    auto words = objects.GetWordFragments().FindInRect(picture);
    for (const CWordFragment* word : words) {
        if (!IsReadText(*word))
            drawing.UnionRect(IntersectRects(word->GetRect(), picture));
    }
    for (const CSRect& part : collectParts(objects.GetInvertedZones(), picture))
        drawing.UnionRect(part);
    for (const CSRect& part : collectParts(objects.GetExtraRasterComponents(), picture))
        drawing.UnionRect(part);
    const CSRect marks = drawing;
    for (const CSRect& rule : collectParts(objects.GetHorzBlackSeparators(), picture)) {
        if ((marks.IsEmpty() || rule.Width() <= MaxRuleToMarks * marks.Width()) && !IsUnderline(rule, objects))
            drawing.UnionRect(rule);
    }
    for (const CSRect& rule : collectParts(objects.GetVertBlackSeparators(), picture)) {
        if (marks.IsEmpty() || rule.Height() <= MaxRuleToMarks * marks.Height())
            drawing.UnionRect(rule);
    }
    return drawing;
}

}

CSRect CutForeignTextOff(const CSRect& picture, const IExtractedObjects& objects) {
    const CSRect drawing = findDrawing(picture, objects);
    const Kst::CArray<CSRect> texts = collectTexts(picture, objects);
    CSRect inside = drawing; // which the texts may touch
    const int maxOverlap = ConvertPointsToPixels(MaxOverlap, objects.GetResolution());
    inside.InflateRect(-maxOverlap, -maxOverlap);
    if (drawing.IsEmpty() || texts.IsEmpty() ||
        std::ranges::any_of(texts, [&inside](const CSRect& text) { return text.Intersects(inside); }))
        return picture;
    const bool isLogo = objects.GetWordFragments().GetMap().HasAreaInRect(drawing, [&](const CRectangularArea& area) {
        return !IsReadText(static_cast<const CWordFragment&>(area)) && drawing.IncludesRect(area.GetRect()) &&
            MinLogoFill * drawing.Area() <= area.GetRect().Area();
    });
    if (isLogo && texts.Size() <= MaxWordsBesideLogo &&
        std::min(drawing.Width(), drawing.Height()) >= ConvertPointsToPixels(MinLogoSide, objects.GetResolution()))
        return drawing;
    const int minSize = ConvertPointsToPixels(MinLetterSize, objects.GetResolution());
    const int maxSize = ConvertPointsToPixels(MaxLetterSize, objects.GetResolution());
    const Kst::CArray<const CRasterComponent*> components = CollectComponents(drawing, objects);
    const auto lettersCount = std::ranges::count_if(components, [minSize, maxSize](const CRasterComponent* component) {
        const CSRect& rect = component->GetRect();
        return rect.Height() >= minSize && std::max(rect.Width(), rect.Height()) <= maxSize;
    });
    return lettersCount >= MinLettersCount ? drawing : picture;
}

CSRect CutTextOff(const CSRect& wholePicture, const IExtractedObjects& objects) {
    const CSRect picture = CutForeignTextOff(wholePicture, objects);
    const CSRect drawing = findDrawing(picture, objects);
    if (drawing.IsEmpty())
        return picture;
    const Kst::CArray<CSRect> texts = collectTexts(picture, objects);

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

bool HaveOwnTexts(
    const CSRect& left, const CSRect& right, const CShortInterval& rows, const IExtractedObjects& objects) {
    const int margin = ConvertPointsToPixels(MinGapBetweenTexts, objects.GetResolution());
    const CSRect& page = objects.GetPageRect();
    Kst::CArray<CShortInterval> texts;
    for (const CSRect& word : collectTexts({page.Left, rows.Begin, page.Right, rows.End}, objects))
        texts.Add({word.Left, word.Right});
    MergeIntervals(texts, margin);
    const auto hasText = [&](const CSRect& picture, const CSRect& other) {
        return std::ranges::any_of(texts, [&](const CShortInterval& text) {
            return GetCommonLength(text, {picture.Left - margin, picture.Right}) > 0 &&
                GetCommonLength(text, {other.Left, other.Right}) <= 0;
        });
    };
    return hasText(left, right) && hasText(right, left);
}

}
