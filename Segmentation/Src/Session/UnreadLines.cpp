#include "Session/UnreadLines.h"

#include "Session/TextMeasures.h"
#include <algorithm>
#include <ArrayTools.h>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <IntervalTools.h>
#include <RasterInfo.h>
#include <RectTools.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr int MinLinesCount = 3;
constexpr int MaxWideMarks = 1; // the bar of the chosen line
constexpr int MinWideMark = 6; // line heights

// One part in so many of the distance between lines.
constexpr int MaxUnevenness = 4;
constexpr int MaxDistanceError = 8;

const Kst::rational MaxLineHeight(3, 4); // of the distance

// Letters and rules.
Kst::CArray<CSRect> collectInk(const CSRect& rect, const IExtractedObjects& objects) {
    Kst::CArray<CSRect> ink;
    for (const CRasterComponent* component : CollectComponents(rect, objects))
        ink.Add(component->GetRect());
    for (const CBlackSeparators* separators : {&objects.GetHorzBlackSeparators(), &objects.GetVertBlackSeparators()}) {
        Kst::CArray<const CBlackSeparator*> rules;
        separators->GetObjectsIntersectingRect(rect, rules);
        for (const CBlackSeparator* rule : rules)
            ink.Add(rule->GetRect());
    }
    return ink;
}

// Of ink and words that stand inside for the greater part. Dashes and dots are none.
Kst::CArray<CShortInterval> findLines(const CSRect& rect, const IExtractedObjects& objects) {
    Kst::CArray<CShortInterval> lines;
    const auto addLine = [&](const CSRect& mark) {
        if (2 * IntersectRects(mark, rect).Area() > mark.Area())
            lines.Add({mark.Top, mark.Bottom});
    };
    for (const CSRect& mark : collectInk(rect, objects))
        addLine(mark);
    Kst::CArray<const CWordFragment*> words;
    objects.GetWordFragments().GetObjectsIntersectingRect(rect, words);
    for (const CWordFragment* word : words) {
        if (IsReadText(*word))
            addLine(word->GetRect());
    }
    MergeIntervals(lines, 0);
    if (!lines.IsEmpty()) {
        Kst::CArray<int> heights;
        for (const CShortInterval& line : lines)
            heights.Add(line.Length());
        const int height = CalculateMedian(heights);
        RemoveIf(lines, [height](const CShortInterval& line) { return 2 * line.Length() < height; });
    }
    return lines;
}

bool isRead(const CShortInterval& line, const CSRect& rect, const IExtractedObjects& objects) {
    return GetTextArea({rect.Left, line.Begin, rect.Right, line.End}, objects) > 0;
}

}

bool AreLinesOfList(const CSRect& rect, const IExtractedObjects& objects) {
    const Kst::CArray<CShortInterval> lines = findLines(rect, objects);
    if (lines.Size() < MinLinesCount)
        return false;
    Kst::CArray<int> distances;
    Kst::CArray<int> heights;
    for (int i = 0; i < lines.Size(); i++) {
        heights.Add(lines[i].Length());
        if (i > 0)
            distances.Add(lines[i].Begin - lines[i - 1].Begin);
    }
    const int height = CalculateMedian(heights);
    const int distance = CalculateMedian(distances);
    const auto isAtDistance = [distance](int other, int precision) {
        return precision * std::abs(other - distance) <= distance;
    };
    const auto unevenCount = std::count_if(
        distances.begin(), distances.end(), [&](int other) { return !isAtDistance(other, MaxUnevenness); });
    const Kst::CArray<CSRect> ink = collectInk(rect, objects);
    const auto wideCount = std::count_if(
        ink.begin(), ink.end(), [height](const CSRect& mark) { return mark.Width() >= MinWideMark * height; });
    if (height > MaxLineHeight * distance || 4 * unevenCount > distances.Size() || wideCount > MaxWideMarks)
        return false;

    const auto readCount = std::count_if(
        lines.begin(), lines.end(), [&](const CShortInterval& line) { return isRead(line, rect, objects); });
    const Kst::CArray<CShortInterval> above =
        findLines({rect.Left, rect.Top - 2 * distance, rect.Right, rect.Top}, objects);
    const Kst::CArray<CShortInterval> below =
        findLines({rect.Left, rect.Bottom, rect.Right, rect.Bottom + 2 * distance}, objects);
    return 2 * readCount >= lines.Size() ||
        (!above.IsEmpty() && isAtDistance(lines.First().Begin - above.Last().Begin, MaxDistanceError)) ||
        (!below.IsEmpty() && isAtDistance(below.First().Begin - lines.Last().Begin, MaxDistanceError));
}

}
