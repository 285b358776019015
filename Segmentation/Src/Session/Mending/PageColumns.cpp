#include "Session/Mending/PageColumns.h"

#include "FoundLayout/FoundTableBlock.h"
#include "Session/Mending/FoundTableTools.h"
#include "Session/Mending/TextMeasures.h"
#include <algorithm>
#include <climits>
#include <cstdlib>
#include <Rational.h>
#include <RectTools.h>
#include <Region.h>

namespace Folian {

namespace {

// Of the lines beyond the table.
constexpr int MinListLines = 4;
constexpr int MinTextLines = 10;
const Kst::rational MaxRowsPart(3, 4); // of the menu, with a line of the text beside them

// In kernel heights.
constexpr int MaxListStep = 4;
constexpr int MaxFirstShift = 2; // between the last line of the table and the next one
constexpr int MaxTextIndent = 4;

constexpr int MaxStepChange = 8; // one part in so many of the step

using CLines = Kst::CArray<const CLineFragment*>;

// The distance between the left edges, the right edges or the middles, whichever is least.
int measureShift(const CSRect& a, const CSRect& b) {
    return std::min(
        {std::abs(a.Left - b.Left), std::abs(a.Right - b.Right), std::abs(a.Left + a.Right - b.Left - b.Right) / 2});
}

// The lines of a column of the page, each way from the table on.
struct CPageColumn {
    CLines Above;
    CLines Inside;
    CLines Below;
};

// Two columns of the page, as far as no line crosses the white between them.
class CPageColumnsPair {
public:
    CPageColumnsPair(const CSRect& table, int position, const CLineFragments& pageLines) {
        CLines lines;
        pageLines.GetObjectsIntersectingRect(table, lines);
        kernelHeight = GetKernelHeight(lines);
        lines.DeleteAll();
        pageLines.GetObjectsIntersectingRect(
            CSRect(table.Left - MaxTextIndent * kernelHeight, 0, table.Right, SHRT_MAX), lines);
        lines.QuickSort([](const CLineFragment* a, const CLineFragment* b) { return GetBase(*a) < GetBase(*b); });
        for (const CLineFragment* line : lines) {
            const CSRect& rect = line->GetRect();
            const int middle = (rect.Top + rect.Bottom) / 2;
            CPageColumn& column = rect.Right <= position ? left : right;
            const bool isCrossing = rect.Left < position && rect.Right > position;
            if (isCrossing && middle >= table.Bottom)
                break;
            if (isCrossing && middle < table.Top) {
                left.Above.DeleteAll();
                right.Above.DeleteAll();
            }
            if (!isCrossing)
                (middle < table.Top ? column.Above : middle < table.Bottom ? column.Inside : column.Below).Add(line);
        }
        std::reverse(left.Above.begin(), left.Above.end());
        std::reverse(right.Above.begin(), right.Above.end());
    }

    bool IsListBesideText() const {
        const auto [fewer, more] = std::minmax({countListLines(left), countListLines(right)});
        return more >= MinListLines && fewer <= 1;
    }

    bool IsTextBesideMenu() const { return countLoneLines(right, left) >= MinTextLines && !areRows(left, right); }

private:
    int kernelHeight = 0;
    CPageColumn left;
    CPageColumn right;

    // Lines that go on from the table in even steps.
    int countListLines(const CPageColumn& column) const {
        return column.Inside.IsEmpty() ? 0
                                       : countListLines(*column.Inside.First(), column.Above) +
                countListLines(*column.Inside.Last(), column.Below);
    }

    int countListLines(const CLineFragment& start, const CLines& lines) const {
        const CLineFragment* last = &start;
        int step = 0;
        int count = 0;
        for (const CLineFragment* line : lines) {
            const int distance = std::abs(GetBase(*line) - GetBase(*last));
            if (count == 0)
                step = distance;
            const int maxShift = count == 0 ? MaxFirstShift * kernelHeight : kernelHeight / 2;
            if (step > MaxListStep * kernelHeight || MaxStepChange * std::abs(distance - step) > step ||
                measureShift(line->GetRect(), last->GetRect()) > maxShift)
                break;
            count++;
            last = line;
        }
        return count;
    }

    // Lines along the edge of the column without one beside them in the other column.
    int countLoneLines(const CPageColumn& column, const CPageColumn& other) const {
        int edge = SHRT_MAX;
        for (const CLineFragment* line : column.Inside)
            edge = std::min<int>(edge, line->GetRect().Left);
        const auto count = [&](const CLines& lines, const CLines& others) {
            return std::ranges::count_if(lines, [&](const CLineFragment* line) {
                const int indent = line->GetRect().Left - edge;
                return indent >= -kernelHeight && indent <= MaxTextIndent * kernelHeight && !hasPartner(*line, others);
            });
        };
        return static_cast<int>(count(column.Above, other.Above) + count(column.Below, other.Below));
    }

    bool areRows(const CPageColumn& column, const CPageColumn& other) const {
        const auto count = [&](const CLines& lines, const CLines& others) {
            return std::ranges::count_if(lines, [&](const CLineFragment* line) { return hasPartner(*line, others); });
        };
        const auto rowsCount = count(column.Above, other.Above) + count(column.Below, other.Below);
        return rowsCount > MaxRowsPart * (column.Above.Size() + column.Below.Size());
    }

    bool hasPartner(const CLineFragment& line, const CLines& others) const {
        return std::ranges::any_of(others,
            [&](const CLineFragment* other) { return 3 * std::abs(GetBase(*other) - GetBase(line)) < kernelHeight; });
    }
};

}

bool ArePiecesOfPageColumns(const CFoundTableBlock& table, const CLineFragments& pageLines) {
    if (table.GetVertSplitsCount() != 1 || HasRules(table))
        return false;
    const CPageColumnsPair columns(table.GetRect(), table.GetVertSplitPosition(0), pageLines);
    return columns.IsListBesideText() || columns.IsTextBesideMenu();
}

bool AreMenusAtFoot(const CFoundTableBlock& table, const CLineFragments& pageLines) {
    if (HasRules(table))
        return false;
    const CSRect& rect = table.GetRect();
    int darkCount = 0;
    for (const CLineFragment* line : pageLines) {
        darkCount += line->IsInverted();
        if (!line->IsInverted() && line->GetRect().Bottom > rect.Top)
            return false;
    }
    return 2 * darkCount < pageLines.Size();
}

}
