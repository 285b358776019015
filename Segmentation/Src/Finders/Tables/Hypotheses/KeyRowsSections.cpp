#include "Finders/Tables/Hypotheses/KeyRowsSections.h"

#include <algorithm>
#include <ArrayTools.h>
#include <climits>
#include <RectTools.h>

namespace Folian {

namespace {

// In line heights
constexpr int MaxHeadingDistance = 2; // of its text to the rule, and of the rule to the table
const Kst::rational MaxSectionIndent(5, 2);

class CSectionsSearch : private CKeyRowsArea {
public:
    CSectionsSearch(const CKeyRowsArea& area, Kst::CArray<CKeyRowsTable>& tables)
        : CKeyRowsArea(area), tables(tables) {}

    // Adds texts that are indented below a heading with a rule, up to the next text that begins where the rule does.
    // Some have no names. A remark on them may stand before the first one.
    void AddBelowHeadings() {
        for (const CSRect& heading : headings) {
            CSRect section = heading;
            int textsLeft = SHRT_MAX;
            bool isApart = true;
            for (const CSRect& line : lines) {
                if (line.Top < heading.Bottom - lineHeight / 4 || line.Right <= heading.Left ||
                    line.Left >= heading.Right)
                    continue;
                if (section == heading && isRemark(line, heading)) {
                    section.UnionRect(line);
                    continue;
                }
                if (line.Left < heading.Left + lineHeight / 4 || line.Top - section.Bottom > 2 * lineHeight) {
                    isApart = std::abs(line.Left - heading.Left) <= lineHeight / 4 || isRuleBetween(section, line.Top);
                    break;
                }
                textsLeft = std::min<int>(textsLeft, line.Left);
                section.UnionRect(line);
            }
            if (isApart && textsLeft - heading.Left <= MaxSectionIndent * lineHeight) {
                addLastMark(section);
                tables.Add({section, textsLeft});
            }
        }
    }

private:
    Kst::CArray<CKeyRowsTable>& tables;

    // A short line that begins where the heading does, close below it and with an indented one close to it.
    bool isRemark(const CSRect& text, const CSRect& heading) const {
        if (std::abs(text.Left - heading.Left) >= lineHeight / 4 || text.Top - heading.Bottom > 2 * lineHeight ||
            2 * text.Width() > heading.Width())
            return false;
        const auto next = std::ranges::find_if(lines, [&](const CSRect& line) {
            return line.Top >= text.Bottom - lineHeight / 4 && line.Right > heading.Left && line.Left < heading.Right;
        });
        return next != lines.end() && next->Left >= heading.Left + lineHeight / 4 &&
            next->Top - text.Bottom <= 2 * lineHeight;
    }

    // Whether a rule of the whole width follows, as above the foot of a page.
    bool isRuleBetween(const CSRect& section, int bottom) const {
        return std::ranges::any_of(search.Separators, [&](const CSeparatorVariant& separator) {
            const CSRect& rule = separator.GetRect();
            return !separator.IsVertical() && rule.Top >= section.Bottom && rule.Bottom <= bottom &&
                rule.Left < section.Left && rule.Right > section.Right;
        });
    }

    // Takes in a last mark that is no text, as a bracket that closes what stands above.
    void addLastMark(CSRect& section) const {
        Kst::CFastArray<CLineFragment*, 16> below;
        search.Lines.GetObjectsIntersectingRect(
            {section.Left, section.Bottom, section.Right, section.Bottom + 2 * lineHeight}, below);
        RemoveIf(below, [&](const CLineFragment* line) { return line->GetRect().Top < section.Bottom; });
        if (below.Size() == 1 && below.First()->GetRect().Width() <= lineHeight)
            section.UnionRect(below.First()->GetRect());
    }
};

}

void FindKeyRowsHeadings(const CTableHypothesesSearch& search, CLineRects& headings) {
    const int lineHeight = search.LineHeight;
    for (const CSeparatorVariant& separator : search.Separators) {
        const CSRect& rule = separator.GetRect();
        if (separator.IsVertical())
            continue;
        Kst::CFastArray<CLineFragment*, 16> above;
        search.Lines.GetObjectsIntersectingRect(
            {rule.Left, rule.Top - (MaxHeadingDistance + 3) * lineHeight, rule.Right, rule.Top}, above);
        CSRect heading;
        for (const CLineFragment* line : above) {
            if (line->GetRect().Bottom > heading.Bottom)
                heading = line->GetRect();
        }
        const auto isNear = [&heading](const CLineFragment* line) {
            return line->GetRect() != heading && line->GetRect().Bottom > heading.Top - heading.Height();
        };
        if (!heading.IsEmpty() && heading.Bottom >= rule.Top - MaxHeadingDistance * lineHeight &&
            std::abs(heading.Left - rule.Left) <= lineHeight && 4 * heading.Width() <= 3 * rule.Width() &&
            std::ranges::none_of(above, isNear))
            headings.Add(UniteRects(heading, rule));
    }
}

void FindKeyRowsSections(const CKeyRowsArea& area, Kst::CArray<CKeyRowsTable>& tables) {
    CSectionsSearch(area, tables).AddBelowHeadings();
}

}
