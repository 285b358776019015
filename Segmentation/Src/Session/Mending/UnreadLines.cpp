/*
 * Two tests tell whether a rectangle holds text that was missed and not a picture. Both project
 * the marks that lie mostly inside on the vertical axis and merge them into lines. AreLinesOfList
 * takes ink and read words together, and then judges the spacing, the heights and how many lines
 * were read in part. AreRestsOfLines takes raster components alone, and asks of each line that its
 * marks stand like letters, and of half the lines that a read word is beside them. Nothing is kept
 * between calls.
 */
#include "Session/Mending/UnreadLines.h"

#include "Session/Mending/MendingMeasures.h"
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
// With a median line height of 20 pixels a mark is wide from 120 pixels on.
constexpr int MinWideMark = 6; // line heights

// Around a distance of 40 a step of 50 still passes, as 4 * 10 is not above 40, and one of 51 does
// not.
constexpr int MaxUnevenness = 4; // one part in so many of the distance between lines
const Kst::rational MaxLineHeight(3, 4); // of the distance

constexpr int MinLettersCount = 3;
constexpr int MaxLetterWidth = 3; // line heights; some touch each other
const Kst::rational MaxLetterHeight(2, 1); // words
constexpr int MaxBaseLineError = 8; // one part in so many of the line height

// Collects the letters and rules that no word holds.
Kst::CArray<CSRect> collectInk(const CSRect& rect, const IExtractedObjects& objects) {
    Kst::CArray<CSRect> ink;
    for (const CRasterComponent* component : CollectComponents(rect, objects))
        ink.Add(component->GetRect());
    for (const CBlackSeparators* separators : {&objects.GetHorzBlackSeparators(), &objects.GetVertBlackSeparators()}) {
        auto rules = separators->FindInRect(rect);
        for (const CBlackSeparator* rule : rules)
            ink.Add(rule->GetRect());
    }
    return ink;
}

// Finds the rows of ink and words, as far as these lie inside for the greater part. Rows as low as dashes and dots are
// no lines.
Kst::CArray<CShortInterval> findLines(const CSRect& rect, const IExtractedObjects& objects) {
    Kst::CArray<CShortInterval> lines;
    // A mark that lies just half inside is left out, and so is one without area, since the
    // comparison is strict.
    const auto addLine = [&](const CSRect& mark) {
        if (2 * IntersectRects(mark, rect).Area() > mark.Area())
            lines.Add({mark.Top, mark.Bottom});
    };
    for (const CSRect& mark : collectInk(rect, objects))
        addLine(mark);
    auto words = objects.GetWordFragments().FindInRect(rect);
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
        // With a median of 20 a line of 9 goes, as 18 is less than 20, and one of 10 stays.
        RemoveIf(lines, [height](const CShortInterval& line) { return 2 * line.Length() < height; });
    }
    return lines;
}

// Whether the marks of a line are letters: most stand on one base line, and none is much wider than high.
bool areLetters(const Kst::CArray<CSRect>& marks, const CShortInterval& line) {
    Kst::CArray<int> feet;
    for (const CSRect& mark : marks) {
        if (mark.Width() > MaxLetterWidth * line.Length())
            return false;
        // Marks below a third of the line height, such as dots and dashes, have no say about the
        // base line.
        if (3 * mark.Height() >= line.Length())
            feet.Add(mark.Bottom);
    }
    if (feet.Size() < MinLettersCount)
        return false;
    const int baseLine = CalculateMedian(feet);
    const auto standing = std::ranges::count_if(
        feet, [&](int foot) { return MaxBaseLineError * std::abs(foot - baseLine) <= line.Length(); });
    return 3 * standing >= 2 * feet.Size();
}

// Whether a word that is not much lower than the letters was read close to them.
bool hasWordBeside(const CSRect& letters, const IExtractedObjects& objects) {
    // The rectangle grows by the height of the letters to the left and right only, since the word
    // must belong to the same line.
    const CSRect surroundings = InflatedRect(letters, letters.Height(), 0);
    return objects.GetWordFragments().GetMap().HasAreaInRect(surroundings, [&letters](const CRectangularArea& area) {
        const CSRect& word = area.GetRect();
        // Letters 40 pixels high go with a word of 20 but not with one of 19. The word must also
        // share half of its own height with them, so one that only grazes the line does not count.
        return IsReadText(static_cast<const CWordFragment&>(area)) &&
            letters.Height() <= MaxLetterHeight * word.Height() && 2 * GetCommonHeight(word, letters) >= word.Height();
    });
}

bool isRead(const CShortInterval& line, const CSRect& rect, const IExtractedObjects& objects) {
    // Some text anywhere across the width of the rectangle is enough.
    return GetTextArea({rect.Left, line.Begin, rect.Right, line.End}, objects) > 0;
}

}

bool AreLinesOfList(const CSRect& rect, const IExtractedObjects& objects) {
    const Kst::CArray<CShortInterval> lines = findLines(rect, objects);
    // From here on there are at least two distances, so neither median below is taken of an empty
    // array.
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
    // Single steps may differ, as where a list has a gap between its groups: of 8 distances 2 may
    // be uneven, but not 3.
    const auto unevenCount = std::ranges::count_if(
        distances, [distance](int other) { return MaxUnevenness * std::abs(other - distance) > distance; });
    // The intervals no longer tell the width of their marks, so the ink is collected again. Unlike
    // in findLines, marks that lie mostly outside are kept here, and each counts with its full
    // width.
    const Kst::CArray<CSRect> ink = collectInk(rect, objects);
    const auto wideCount =
        std::ranges::count_if(ink, [height](const CSRect& mark) { return mark.Width() >= MinWideMark * height; });
    if (height > MaxLineHeight * distance || 4 * unevenCount > distances.Size() || wideCount > MaxWideMarks)
        return false;

    const auto readCount =
        std::ranges::count_if(lines, [&](const CShortInterval& line) { return isRead(line, rect, objects); });
    return 2 * readCount >= lines.Size();
}

bool AreRestsOfLines(const CSRect& rect, const IExtractedObjects& objects) {
    Kst::CArray<CSRect> marks;
    Kst::CArray<CShortInterval> lines;
    for (const CRasterComponent* component : CollectComponents(rect, objects)) {
        const CSRect& mark = component->GetRect();
        if (2 * IntersectRects(mark, rect).Area() <= mark.Area())
            continue;
        marks.Add(mark);
        lines.Add({mark.Top, mark.Bottom});
    }
    MergeIntervals(lines, 0);
    int highest = 0;
    for (const CShortInterval& line : lines)
        highest = std::max<int>(highest, line.Length());
    // Measured by the highest line and not by the median: with a highest one of 30 a line of 9
    // goes and one of 10 stays. The marks of a dropped line remain in the array, but no interval
    // that is left encloses them.
    RemoveIf(lines, [highest](const CShortInterval& line) { return 3 * line.Length() < highest; });
    int besideCount = 0;
    for (const CShortInterval& line : lines) {
        Kst::CArray<CSRect> letters;
        CSRect extent;
        for (const CSRect& mark : marks) {
            // Every mark went into one of the merged intervals, so enclosure is enough to find its
            // line again.
            if (line.Begin <= mark.Top && mark.Bottom <= line.End) {
                letters.Add(mark);
                extent.UnionRect(mark);
            }
        }
        // One line that does not look like letters turns down the whole rectangle, while a word
        // beside is asked of only half the lines.
        if (!areLetters(letters, line))
            return false;
        if (hasWordBeside(extent, objects))
            besideCount++;
    }
    // Without any line the second condition would hold as 0 >= 0, so emptiness is tested first.
    return !lines.IsEmpty() && 2 * besideCount >= lines.Size();
}

}
