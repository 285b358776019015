/*
 * Finds lists in which names on the left and texts on the right don't pair up row by row. Each
 * line with another one far to its right starts a list, which grows line by line, down and then
 * up, until something else or much white comes. The rows of the result are then judged. Growing
 * goes by index, so the lines must be sorted by their tops. If names at one left edge give no
 * uneven list, the same start is tried again with indented names.
 */
#include "Finders/Tables/Hypotheses/UnevenLists.h"

#include "Finders/Tables/Hypotheses/AlignedTexts.h"
#include <algorithm>
#include <Rational.h>
#include <RectTools.h>

namespace Folian {

namespace {

constexpr int MinPartedTexts = 2;
constexpr int MinEvenRows = 5;
constexpr int MinPartedRows = 3;
// In line heights
constexpr int MinTextDistance = 3; // of one text at least
constexpr int MaxWhite = 2;
constexpr int MaxIndent = 4; // of names in a tree
constexpr int MinWidth = 2; // of names and texts; numbers belong to the lines of a text
const Kst::rational MinRowsDistance(7, 4); // of names that don't all have a text

// Whether the texts stand one below the other, at one distance from each to the next, which is at least the given one.
// It may be wider where a text of several lines stands beside.
bool areEvenlySpaced(
    const Kst::CArray<CSRect>& names, const Kst::CArray<CSRect>& texts, int minDistance, int tolerance) {
    // Distances go from middle to middle. One with a text between counts only for the least, so it
    // can be wide but not too narrow. With a line height of 20 the caller asks for 35 and a
    // tolerance of 6: distances of 40 and 46 pass, 40 and 47 don't.
    int least = SHRT_MAX;
    int most = 0;
    for (int i = 1; i < names.Size(); i++) {
        const CSRect& above = names[i - 1];
        const bool isTextBetween = std::ranges::any_of(texts, [&](const CSRect& text) {
            return text.Bottom > above.Bottom + minDistance / 2 && text.Top < names[i].Top - minDistance / 4;
        });
        const int distance = (names[i].Top + names[i].Bottom - above.Top - above.Bottom) / 2;
        least = std::min(least, distance);
        if (!isTextBetween)
            most = std::max(most, distance);
    }
    return least >= minDistance && most - least <= tolerance;
}

class CUnevenListsSearch {
public:
    CUnevenListsSearch(const Kst::CArray<CSRect>& lines, int lineHeight)
        : lines(lines), lineHeight(lineHeight), tolerance(lineHeight / 2) {}

    void Find(Kst::CArray<CUnevenList>& lists) const {
        Kst::CArray<CUnevenList> known;
        for (int i = 0; i < lines.Size(); i++) {
            const CSRect& name = lines[i];
            const CSRect text = findTextBeside(name);
            // Lists that failed are known too, so their other names don't start the same search
            // again. The text edge is compared because one line may be a name for different texts.
            const auto isKnown = [&](const CUnevenList& list) {
                return list.Rect.IncludesRect(name) && std::abs(list.TextsLeft - text.Left) <= tolerance;
            };
            if (text.IsEmpty() || std::ranges::any_of(known, isKnown))
                continue;
            CUnevenList list = {UniteRects(name, text), text.Left};
            grow(i, tolerance, list);
            known.Add(list);
            if (isUneven(list)) {
                lists.Add(list);
                continue;
            }
            // Starts again from the first pair, not from the grown list.
            CUnevenList tree = {UniteRects(name, text), text.Left};
            grow(i, MaxIndent * lineHeight, tree);
            // Nothing new was reached, so the verdict would be the same.
            if (tree.Rect == list.Rect)
                continue;
            known.Add(tree);
            if (isUneven(tree))
                lists.Add(tree);
        }
    }

private:
    const Kst::CArray<CSRect>& lines;
    const int lineHeight;
    const int tolerance;

    template <class TFunction> void forEachLine(int top, int bottom, const TFunction& function) const {
        ForEachTextBetween(lines, top, bottom, lineHeight, function);
    }

    bool areLevel(const CSRect& a, const CSRect& b) const { return 2 * GetCommonHeight(a, b) >= lineHeight; }

    // The next one on its line, behind much white; empty: none.
    CSRect findTextBeside(const CSRect& name) const {
        CSRect text;
        forEachLine(name.Top, name.Bottom, [&](const CSRect& line) {
            // Only the nearest line counts. With a line height of 20, a name that ends at 100 and
            // has lines at 150 and 300 beside it gets none, since 50 is less than the 60 needed.
            if (line.Left >= name.Right && areLevel(name, line) && (text.IsEmpty() || line.Left < text.Left))
                text = line;
        });
        return text.Left - name.Right >= MinTextDistance * lineHeight ? text : CSRect();
    }

    void grow(int first, int maxIndent, CUnevenList& list) const {
        grow(first, 1, maxIndent, list);
        grow(first, -1, maxIndent, list);
    }

    // Extends the list up or down to the next line that is neither a name nor a text, or to much white.
    void grow(int begin, int step, int maxIndent, CUnevenList& list) const {
        const int namesLeft = lines[begin].Left;
        for (int i = begin + step; i >= 0 && i < lines.Size(); i += step) {
            const CSRect& line = lines[i];
            // Lines already covered, such as the first text, and those wholly to the left of the
            // names neither extend the list nor end it.
            if (list.Rect.IncludesRect(line) || line.Right <= namesLeft - maxIndent)
                continue;
            const bool isName =
                std::abs(line.Left - namesLeft) <= maxIndent && line.Right <= list.TextsLeft - lineHeight;
            const bool isText = std::abs(line.Left - list.TextsLeft) <= tolerance || isBehindText(line, list.TextsLeft);
            // Measured from the whole list, not from the last line. It is negative for a line
            // beside it, which then passes.
            const int white = step > 0 ? line.Top - list.Rect.Bottom : list.Rect.Top - line.Bottom;
            if ((!isName && !isText) || white > MaxWhite * lineHeight)
                break;
            list.Rect.UnionRect(line);
        }
    }

    // A part of it that a wide space cuts off.
    bool isBehindText(const CSRect& line, int textsLeft) const {
        bool isBehind = false;
        forEachLine(line.Top, line.Bottom, [&](const CSRect& text) {
            // A third piece is found as well, since the second one itself lies right of the edge
            // of the texts.
            isBehind = isBehind ||
                (text.Left >= textsLeft - tolerance && text.Right <= line.Left &&
                    line.Left - text.Right <= lineHeight && areLevel(text, line));
        });
        return isBehind;
    }

    bool isUneven(const CUnevenList& list) const {
        Kst::CArray<CSRect> names;
        Kst::CArray<CSRect> texts;
        forEachLine(list.Rect.Top, list.Rect.Bottom, [&](const CSRect& line) {
            // Further pieces of a text are left out, or one row would count as several texts.
            if (list.Rect.IncludesRect(line) && !isBehindText(line, list.TextsLeft))
                (line.Left < list.TextsLeft - tolerance ? names : texts).Add(line);
        });
        // Counts texts beside a name, not names.
        int namedCount = 0;
        int partedCount = 0; // from the text above
        int bottom = list.Rect.Top;
        for (const CSRect& text : texts) {
            const bool isNamed = std::ranges::any_of(names, [&](const CSRect& name) { return areLevel(name, text); });
            namedCount += isNamed;
            // A text without a name is parted if at least three quarters of a line height are free
            // above it; otherwise it continues the text above. One at the very top of the list is
            // not parted.
            partedCount += !isNamed && 4 * (text.Top - bottom) >= 3 * lineHeight;
            bottom = text.Bottom;
        }
        // Each name has a text, and parted texts are at least as many: one name needs two of them,
        // three names need three.
        if (namedCount == names.Size() && partedCount >= std::max(MinPartedTexts, namedCount))
            return names.Size() + partedCount >= MinPartedRows;
        // The other form: some names lack a text, and no text stands apart without a name. That is
        // weaker evidence, so five evenly spaced names are asked for.
        return partedCount == 0 && namedCount < names.Size() && namedCount > 0 && names.Size() >= MinEvenRows &&
            areEvenlySpaced(names, texts, (MinRowsDistance * lineHeight).Round(), lineHeight / 3) && areWide(names) &&
            areWide(texts);
    }

    bool areWide(const Kst::CArray<CSRect>& rects) const {
        // One wide rectangle is enough; a column of nothing but short numbers or marks fails.
        return std::ranges::any_of(rects, [this](const CSRect& rect) { return rect.Width() > MinWidth * lineHeight; });
    }
};

}

void FindUnevenLists(const Kst::CArray<CSRect>& lines, int lineHeight, Kst::CArray<CUnevenList>& lists) {
    CUnevenListsSearch(lines, lineHeight).Find(lists);
}

}
