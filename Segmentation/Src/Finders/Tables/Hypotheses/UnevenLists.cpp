#include "Finders/Tables/Hypotheses/UnevenLists.h"

#include <algorithm>
#include <Rational.h>
#include <RectTools.h>

namespace Folian {

namespace {

constexpr int MinNamedTexts = 2;
constexpr int MinEvenRows = 5;
constexpr int MinPartedRows = 3;
// In line heights
constexpr int MinTextDistance = 3; // of one text at least
constexpr int MaxWhite = 2;
constexpr int MaxLineHeight = 4;
constexpr int MinWidth = 2; // of names and texts; numbers belong to the lines of a text
const Kst::rational MinRowsDistance(7, 4); // of names that don't all have a text

class CUnevenListsSearch {
public:
    CUnevenListsSearch(const Kst::CArray<CSRect>& lines, int lineHeight)
        : lines(lines), lineHeight(lineHeight), tolerance(lineHeight / 2) {}

    void Find(Kst::CArray<CUnevenList>& lists) const {
        Kst::CArray<CUnevenList> known;
        for (int i = 0; i < lines.Size(); i++) {
            const CSRect& name = lines[i];
            const CSRect text = findTextBeside(name);
            const auto isKnown = [&](const CUnevenList& list) {
                return list.Rect.IncludesRect(name) && std::abs(list.TextsLeft - text.Left) <= tolerance;
            };
            if (text.IsEmpty() || std::any_of(known.begin(), known.end(), isKnown))
                continue;
            CUnevenList list = {UniteRects(name, text), text.Left};
            grow(name.Left, i, 1, list);
            grow(name.Left, i, -1, list);
            known.Add(list);
            if (isUneven(list))
                lists.Add(list);
        }
    }

private:
    const Kst::CArray<CSRect>& lines;
    const int lineHeight;
    const int tolerance;

    template <class TFunction> void forEachLine(int top, int bottom, const TFunction& function) const {
        const auto first = std::partition_point(lines.begin(), lines.end(),
            [&](const CSRect& line) { return line.Top < top - MaxLineHeight * lineHeight; });
        for (auto line = first; line != lines.end() && line->Top < bottom; ++line) {
            if (line->Bottom > top)
                function(*line);
        }
    }

    bool areLevel(const CSRect& a, const CSRect& b) const { return 2 * GetCommonHeight(a, b) >= lineHeight; }

    // The next one on its line, behind much white; empty: none.
    CSRect findTextBeside(const CSRect& name) const {
        CSRect text;
        forEachLine(name.Top, name.Bottom, [&](const CSRect& line) {
            if (line.Left >= name.Right && areLevel(name, line) && (text.IsEmpty() || line.Left < text.Left))
                text = line;
        });
        return text.Left - name.Right >= MinTextDistance * lineHeight ? text : CSRect();
    }

    // Up or down to the next line that is neither a name nor a text, or to much white.
    void grow(int namesLeft, int begin, int step, CUnevenList& list) const {
        for (int i = begin + step; i >= 0 && i < lines.Size(); i += step) {
            const CSRect& line = lines[i];
            if (list.Rect.IncludesRect(line) || line.Right <= namesLeft - tolerance)
                continue;
            const bool isName =
                std::abs(line.Left - namesLeft) <= tolerance && line.Right <= list.TextsLeft - lineHeight;
            const bool isText = std::abs(line.Left - list.TextsLeft) <= tolerance || isBehindText(line, list.TextsLeft);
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
            if (list.Rect.IncludesRect(line) && !isBehindText(line, list.TextsLeft))
                (line.Left < list.TextsLeft - tolerance ? names : texts).Add(line);
        });
        int namedCount = 0;
        int partedCount = 0; // from the text above
        int bottom = list.Rect.Top;
        for (const CSRect& text : texts) {
            const bool isNamed =
                std::any_of(names.begin(), names.end(), [&](const CSRect& name) { return areLevel(name, text); });
            namedCount += isNamed;
            partedCount += !isNamed && 4 * (text.Top - bottom) >= 3 * lineHeight;
            bottom = text.Bottom;
        }
        if (namedCount == names.Size() && partedCount >= std::max(MinNamedTexts, namedCount))
            return names.Size() + partedCount >= MinPartedRows;
        return namedCount == texts.Size() && namedCount < names.Size() && namedCount >= MinNamedTexts &&
            names.Size() >= MinEvenRows &&
            AreEvenlySpaced(names, (MinRowsDistance * lineHeight).Round(), lineHeight / 3) && areWide(names) &&
            areWide(texts);
    }

    bool areWide(const Kst::CArray<CSRect>& rects) const {
        return std::any_of(
            rects.begin(), rects.end(), [this](const CSRect& rect) { return rect.Width() > MinWidth * lineHeight; });
    }
};

}

void FindUnevenLists(const Kst::CArray<CSRect>& lines, int lineHeight, Kst::CArray<CUnevenList>& lists) {
    CUnevenListsSearch(lines, lineHeight).Find(lists);
}

bool AreEvenlySpaced(const Kst::CArray<CSRect>& rects, int minDistance, int tolerance) {
    int least = SHRT_MAX;
    int most = 0;
    for (int i = 1; i < rects.Size(); i++) {
        const int distance = (rects[i].Top + rects[i].Bottom - rects[i - 1].Top - rects[i - 1].Bottom) / 2;
        least = std::min(least, distance);
        most = std::max(most, distance);
    }
    return least >= minDistance && most - least <= tolerance;
}

}
