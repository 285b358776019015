/*
 * Removes rows that were taken for kernel lines but are no text lines. Three functions work on the
 * same `CKernelLines`: one compares a line with its neighbours, one measures its height against
 * the resolution, and one looks at the word fragments in its rows. For one language kind the first
 * also looks for rows of marks, guided by the heights of the lines it has kept. Candidates are
 * gathered first and removed together, so lines are judged while their links are still whole.
 */
#include "Finders/Lines/Extraction/KernelLines.h"
#include <algorithm>
#include <Histogram.h>
#include <LanguageKind.h>
#include <QualityRamps.h>
#include <Rational.h>
#include <RectTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

using CLinesList = Kst::CArray<CKernelLine*>;

const Kst::rational CommonShare(2, 3);

// Whether the line is no text line: it stands beside a clearly stronger neighbour and is hardly separated from it.
bool isSpuriousLine(const CKernelSeeds& seeds, const CKernelLine& line, const CKernelLine& neighbour,
    const CKernelInterline& interline) {
    constexpr CQuality MinSeparation = 808;
    constexpr CQuality MinSeparationOfTallScript = 460;
    // The neighbour is clearly stronger with 1.5 times the black or 2.5 times the peak. For a line
    // with `MaxBlack` 100 and `Peak` 10, either 150 or 25 is enough to go on.
    if (2 * neighbour.MaxBlack < 3 * line.MaxBlack && 2 * neighbour.Peak < 5 * line.Peak)
        return false;
    // Either 1.2 times the height or six times the peak is enough for this kind.
    if (seeds.LanguageKind == LGK_StackedLetters) {
        if (5 * neighbour.GetHeight() < 6 * line.GetHeight() && neighbour.Peak < 6 * line.Peak)
            return false;
    } else if (seeds.LanguageKind != LGK_Arabic &&
        5 * neighbour.GetHeight() < 6 * (line.GetHeight() + interline.GetGap())) {
        // The neighbour must be 1.2 times as high as line and gap together: 18 for a line of 10
        // rows and a gap of 5. Arabic skips the test of heights.
        return false;
    }
    return CalculateSeparationQuality(seeds, interline) <
        (seeds.IsTallScript ? MinSeparationOfTallScript : MinSeparation);
}

// One neighbour is enough to condemn the line. A lone line has no interlines and is kept.
bool isSpuriousLine(const CKernelSeeds& seeds, const CKernelLine& line) {
    return (line.Above != nullptr && isSpuriousLine(seeds, line, *line.Above->Upper, *line.Above)) ||
        (line.Below != nullptr && isSpuriousLine(seeds, line, *line.Below->Lower, *line.Below));
}

// The factor must hold for all three measures. With 3/2 and `MaxBlack` 40 in `a`, `b` needs more
// than 60.
bool isWeakerLine(const CKernelLine& a, const CKernelLine& b, const Kst::rational& factor) {
    const auto getDensity = [](const CKernelLine& line) {
        return line.GetHeight() == 0 ? 0 : line.BlackSum / line.GetHeight();
    };
    return factor * a.MaxBlack < b.MaxBlack && factor * a.Peak < b.Peak && factor * getDensity(a) < getDensity(b);
}

// Languages of kind 7 have rows of small marks between their text lines. This finds those that are left.
class CMarkLinesFinder {
public:
    // `textHeight`: of the lines that are not spurious.
    CMarkLinesFinder(const CKernelLines& lines, int textHeight);

    // Adds to the removed lines, which are sorted from top to bottom. Marks lie directly beside a text line; with
    // `areBesideRemoved` they lie above removed marks.
    void Find(CLinesList& removed, bool areBesideRemoved) const;

private:
    const CKernelLines& lines;
    // Greatest height of a row of marks: 15 for a text height of 20. In `isBesideTextLine` the
    // neighbour that owns the marks must be higher than this.
    const int maxHeight;
    Kst::CArray<int> gaps; // sorted

    bool isAboveRemovedMarks(const CKernelLine& line, const CKernelLine* nextRemoved) const;
    bool isBesideTextLine(const CKernelLine& line, const CKernelLine* nextRemoved, const CKernelLine* previousRemoved,
        const CKernelLine* previousFound) const;
    bool canBeMarkLineOf(const CKernelLine& marks, const CKernelLine& line) const;
    bool isMarkLineOf(const CKernelLine& marks, const CKernelLine& line, int gap) const;
    bool isLowerHalfMarkLineOf(const CKernelLine& marks, const CKernelLine& line, int gap) const;
    bool isDistantMarkLineOf(const CKernelLine& marks, const CKernelLine& line, int gap) const;
    CQuality calculateTextQuality(const CKernelLine& line) const;
    bool isSmallGap(int gap) const;
};

const Kst::rational WeakFactor(3, 2);
const Kst::rational MuchWeakerFactor(4);

CMarkLinesFinder::CMarkLinesFinder(const CKernelLines& lines, int textHeight)
    : lines(lines), maxHeight(3 * textHeight / 4) {
    for (const CKernelLine* line : lines.GetLines()) {
        if (line->Below != nullptr)
            gaps.Add(line->Below->GetGap());
    }
    gaps.QuickSort();
}

// Walks the lines and the removed ones side by side, which works only if both run from top to
// bottom. The result is in the same order and can be passed in again. `removed` is replaced only
// at the end, so one call with `areBesideRemoved` adds at most one row above each removed one.
void CMarkLinesFinder::Find(CLinesList& removed, bool areBesideRemoved) const {
    CLinesList result;
    const CKernelLine* previousFound = nullptr;
    int next = 0;
    for (CKernelLine* line : lines.GetLines()) {
        const CKernelLine* const nextRemoved = next < removed.Size() ? removed[next] : nullptr;
        if (line == nextRemoved) {
            result.Add(line);
            next++;
            continue;
        }
        const CKernelLine* const previousRemoved = next > 0 ? removed[next - 1] : nullptr;
        if (areBesideRemoved ? isAboveRemovedMarks(*line, nextRemoved)
                             : isBesideTextLine(*line, nextRemoved, previousRemoved, previousFound)) {
            result.Add(line);
            previousFound = line;
        }
    }
    removed = std::move(result);
}

// The next line down must be a removed row of marks, and the one after it the text line. Both rows
// are tested against that text line, the upper one with its gap to the lower row.
bool CMarkLinesFinder::isAboveRemovedMarks(const CKernelLine& line, const CKernelLine* nextRemoved) const {
    if (line.GetHeight() > maxHeight || line.Below == nullptr)
        return false;
    const CKernelLine& marks = *line.Below->Lower;
    if (&marks != nextRemoved || marks.GetHeight() > maxHeight || marks.Below == nullptr)
        return false;
    const CKernelLine& textLine = *marks.Below->Lower;
    return isMarkLineOf(marks, textLine, marks.Below->GetGap()) && isMarkLineOf(line, textLine, line.Below->GetGap());
}

bool CMarkLinesFinder::isBesideTextLine(const CKernelLine& line, const CKernelLine* nextRemoved,
    const CKernelLine* previousRemoved, const CKernelLine* previousFound) const {
    // Twice the limit passes here because the marks of two lines may have run together. With a
    // `maxHeight` of 15, rows of 16 to 30 can only be accepted as marks of the line below.
    if (line.GetHeight() > 2 * maxHeight)
        return false;
    if (line.Below != nullptr) {
        const CKernelLine& lower = *line.Below->Lower;
        const int gap = line.Below->GetGap();
        if (&lower != nextRemoved && lower.GetHeight() > maxHeight &&
            (isMarkLineOf(line, lower, gap) || isLowerHalfMarkLineOf(line, lower, gap) ||
                isDistantMarkLineOf(line, lower, gap)))
            return true;
    }
    if (line.GetHeight() > maxHeight || line.Above == nullptr)
        return false;
    const CKernelLine& upper = *line.Above->Upper;
    // A line that is itself removed or was just found to be marks cannot own marks.
    return &upper != previousRemoved && &upper != previousFound && upper.GetHeight() > maxHeight &&
        isMarkLineOf(line, upper, line.Above->GetGap());
}

// Whether the rows may be the marks of the line by their strength and by how much of both is text.
bool CMarkLinesFinder::canBeMarkLineOf(const CKernelLine& marks, const CKernelLine& line) const {
    constexpr CQuality MaxMarksQuality = 819;
    constexpr CQuality MinLineQuality = 204;
    constexpr int MaxAdvantage = 300;
    if (!isWeakerLine(marks, line, WeakFactor))
        return false;
    const CQuality marksQuality = calculateTextQuality(marks);
    const CQuality lineQuality = calculateTextQuality(line);
    // Keeps out rows that read much better than the line they would belong to: 600 against 300
    // still passes, 600 against 299 does not.
    return marksQuality <= MaxMarksQuality && lineQuality >= MinLineQuality &&
        marksQuality.ToInt() - lineQuality.ToInt() <= MaxAdvantage;
}

// Whether the rows are the marks of the line: also by their height and by the gap between them.
bool CMarkLinesFinder::isMarkLineOf(const CKernelLine& marks, const CKernelLine& line, int gap) const {
    constexpr CQuality MinFit = 257;
    if (!canBeMarkLineOf(marks, line))
        return false;
    const int height = marks.GetHeight();
    const int lineHeight = line.GetHeight();
    return FallingQuality(height, {lineHeight / 4, lineHeight}) *
        FallingQuality(gap, {std::min(3 * height / 2, lineHeight / 4), std::min(3 * height, lineHeight / 2)}) >=
        MinFit;
}

// Whether at least the lower half holds the marks of the line; the upper half may belong to the marks of another one.
bool CMarkLinesFinder::isLowerHalfMarkLineOf(const CKernelLine& marks, const CKernelLine& line, int gap) const {
    // Works on a copy, so the line in the list keeps its rows. Only `Upper` moves: rows 100 to 130
    // become 115 to 130, while peak and ink stay those of the whole row.
    CKernelLine lowerHalf = marks;
    lowerHalf.Upper += marks.GetHeight() / 2;
    return canBeMarkLineOf(marks, line) && isMarkLineOf(lowerHalf, line, gap) &&
        isWeakerLine(marks, line, MuchWeakerFactor) && gap <= marks.GetHeight() && 3 * gap <= line.GetHeight() &&
        isSmallGap(gap);
}

// Marks may stand farther away when they and the gap take up the height of a line.
bool CMarkLinesFinder::isDistantMarkLineOf(const CKernelLine& marks, const CKernelLine& line, int gap) const {
    const int excess = (gap - marks.GetHeight()) / 2;
    if (!isMarkLineOf(marks, line, std::max(gap / 3, excess)))
        return false;
    const int reach = marks.GetHeight() + gap;
    return reach <= 2 * line.GetHeight() && line.GetHeight() <= 2 * reach && 3 * excess <= line.GetHeight() &&
        isWeakerLine(marks, line, MuchWeakerFactor) && isSmallGap(excess);
}

// The quality of the fragments that mostly lie in the line.
CQuality CMarkLinesFinder::calculateTextQuality(const CKernelLine& line) const {
    const CKernelSeeds& seeds = lines.Seeds;
    const int upper = seeds.Rect.Top + line.Upper;
    const int base = seeds.Rect.Top + line.Base;
    Kst::CFastArray<CWordFragment*, 64> fragments;
    seeds.GetFragmentsInRows(line.Upper, line.Base, fragments);
    Kst::CFastArray<CQualityPerPiece, 64> pieces;
    for (const CWordFragment* fragment : fragments) {
        const CSRect& rect = fragment->GetRect();
        if (rect.IsEmpty() || upper - rect.Top > base - upper || rect.Bottom - base > base - upper)
            continue;
        const int rows = std::min<int>(base, rect.Bottom) - std::max<int>(upper, rect.Top);
        pieces.Add({fragment->GetQuality(), static_cast<long long>(rows) * rect.Width()});
    }
    return CQuality::CombineQualities(pieces);
}

bool CMarkLinesFinder::isSmallGap(int gap) const {
    const Kst::rational MaxRank(2, 5);
    // With a usual gap of 30 the first condition allows up to 10. The rank also demands that the
    // gap is among the smaller ones of these lines.
    return 3 * gap <= GetQuantileOfSorted(gaps, CommonShare) && GetPercentileRankOfSorted(gaps, gap) <= MaxRank;
}

// Whether the fragments in the rows are parts of other lines: not one good fragment, and most lie there with a small
// part only.
bool isNoiseLine(const CKernelSeeds& seeds, const CKernelLine& line, CQuality maxNoiseQuality) {
    constexpr CQuality MaxPartSecondQuality = 511;
    const int half = line.GetHeight() / 2;
    Kst::CFastArray<CWordFragment*, 64> fragments;
    seeds.GetFragmentsInRows(line.Upper - half - 1, line.Base + half + 1, fragments);
    int count = 0;
    int width = 0;
    int partsCount = 0;
    int partsWidth = 0;
    for (const CWordFragment* fragment : fragments) {
        const CSRect& rect = fragment->GetRect();
        const int rows =
            std::min(line.Base, rect.Bottom - seeds.Rect.Top) - std::max(line.Upper, rect.Top - seeds.Rect.Top);
        // Drops fragments that have a third or less of their height in the line, and also those
        // that miss it, as `rows` is then zero or negative.
        if (rect.Height() >= 3 * rows)
            continue;
        if (fragment->GetQuality() > maxNoiseQuality)
            return false;
        count++;
        width += rect.Width();
        if (2 * rows < line.GetHeight() && fragment->GetSecondQuality() <= MaxPartSecondQuality) {
            partsCount++;
            partsWidth += rect.Width();
        }
    }
    // Needs at least four fragments and more than four fifths of them as parts: with 4 or 5 all of
    // them, with 6 five. Rows without fragments are thus no noise.
    return count > 3 && 5 * partsCount > 4 * count && 2 * partsWidth > width;
}

template <class TPredicate> void removeIf(CKernelLines& lines, const TPredicate& isFalse) {
    CLinesList removed;
    for (CKernelLine* line : lines.GetLines()) {
        if (isFalse(*line))
            removed.Add(line);
    }
    lines.Remove(removed);
}

}

void RemoveSpuriousKernelLines(CKernelLines& lines) {
    CLinesList removed;
    Kst::CArray<int> heights;
    for (CKernelLine* line : lines.GetLines()) {
        if (isSpuriousLine(lines.Seeds, *line))
            removed.Add(line);
        else
            heights.Add(line->GetHeight());
    }
    if (lines.Seeds.LanguageKind == LGK_RowsOfMarks && !lines.GetLines().IsEmpty()) {
        // The finder follows the links between lines, so nothing is removed before both searches
        // are done. The second search builds on the rows that the first has added.
        const CMarkLinesFinder finder(lines, CalculateQuantile(heights, CommonShare));
        finder.Find(removed, false);
        finder.Find(removed, true);
    }
    lines.Remove(removed);
}

void RemoveThinKernelLines(CKernelLines& lines, bool areSmallHeightsUsual) {
    // The limit stays a fraction: at a resolution of 300 it is 8.33 or 6.25, so heights of 8 or 6
    // go, and 9 or 7 stay.
    const Kst::rational minHeight =
        (areSmallHeightsUsual ? Kst::rational(1, 48) : Kst::rational(1, 36)) * lines.Seeds.Resolution;
    removeIf(lines, [&minHeight](const CKernelLine& line) { return line.GetHeight() < minHeight; });
}

void RemoveNoiseKernelLines(CKernelLines& lines) {
    constexpr CQuality MaxNoiseQuality = 334;
    constexpr CQuality MaxNoiseQualityOfIntricateLetters = 716;
    // One fragment above the limit saves the line, so a higher limit lets more lines be removed.
    const CQuality limit =
        HasIntricateLetters(lines.Seeds.LanguageKind) ? MaxNoiseQualityOfIntricateLetters : MaxNoiseQuality;
    removeIf(lines, [&](const CKernelLine& line) { return isNoiseLine(lines.Seeds, line, limit); });
}

}
