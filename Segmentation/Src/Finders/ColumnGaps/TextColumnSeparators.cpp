// Rules, rows of dots and white gaps that cut the lines of a column. What has text on one side only cuts nothing.

#include "Finders/ColumnGaps/ColumnWhiteGaps.h"
#include "Finders/ColumnGaps/TextColumnQualityCalculator.h"
#include "Objects/ObjectParts.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include <algorithm>
#include <IntervalTools.h>
#include <LanguageKind.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

using CColumnDescription = CTextColumnQualityCalculator::CColumnDescription;

constexpr int MinWordWidth = 4; // points
constexpr int MaxWordGap = 5; // kernel heights
// Badness added for each cut line after the fourth.
const CQuality QualityOfFurtherLine = 256;

// On which sides of a separator the lines beside it have text.
struct CCrossedLines {
    // Each line is counted in one of the first three fields, and the two sums run over all lines
    // counted there.
    int LeftOnly = 0;
    int RightOnly = 0;
    int Both = 0;
    int OverlapsSum = 0;
    int KernelsSum = 0;

    // A line on one side and a line on the other are as bad as one that is cut.
    int CountCuts() const { return std::min(LeftOnly, RightOnly) + Both; }
    int CalculateMeanKernelHeight() const {
        // Divides by the number of lines, so it must be asked only when some were counted; the
        // callers do so for exactly one cut. Half the count is added to round to the nearest.
        const int count = LeftOnly + RightOnly + Both;
        return (KernelsSum + count / 2) / count;
    }
};

bool hasTextOnLeft(const CLineDocumentModelObject& line, const CSRect& separator, int minWidth) {
    if (line.GetLeft() >= separator.Right)
        return false;
    if (line.GetRight() <= separator.Left)
        return true;
    // The line spans the separator, so its words decide. They have to be sorted from left to
    // right, as the search stops at the first one beyond the separator.
    for (const Kst::CPtr<CWordFragment>& word : line.GetFragments()) {
        if (word->GetLeft() >= separator.Right)
            return false;
        // The word must be wide enough and start well before the separator, so a speck or a letter
        // that the separator grazes is no text. With a separator at 500 and a least width of 8, it
        // has to start left of 492.
        if (word->GetRect().Width() >= minWidth && word->GetLeft() < separator.Left - minWidth)
            return true;
    }
    return false;
}

bool hasTextOnRight(const CLineDocumentModelObject& line, const CSRect& separator, int minWidth) {
    if (line.GetRight() <= separator.Left)
        return false;
    if (line.GetLeft() >= separator.Right)
        return true;
    const auto& words = line.GetFragments();
    // From the right end, so the first word that lies wholly left of the separator ends the
    // search.
    for (int i = words.Size() - 1; i >= 0; i--) {
        if (words[i]->GetRight() <= separator.Left)
            return false;
        if (words[i]->GetRect().Width() >= minWidth && words[i]->GetRight() > separator.Right + minWidth)
            return true;
    }
    return false;
}

// Whether the separator passes the line, and does not only touch it with the end of a part.
bool isPassing(const CSRect& separator, const CRasterObjectInfo& parts, const CLineDocumentModelObject& line) {
    const CSRect& lineRect = line.GetRect();
    if (separator.Top < lineRect.Top && lineRect.Bottom < separator.Bottom)
        return true;
    // A separator that ends within the line still passes it if one of its parts sticks out above
    // or below. Parts lying entirely within the height of the line, such as a bar between words,
    // do not.
    const auto& components = parts.GetComponents();
    return std::ranges::any_of(components, [&lineRect](const Kst::CPtr<CRasterComponent>& component) {
        const CSRect& part = component->GetRect();
        return OverlapVertically(part, lineRect) && (part.Top < lineRect.Top || part.Bottom > lineRect.Bottom);
    });
}

// Counts the lines that the separator crosses. Its parts may be null.
CCrossedLines findCrossedLines(
    const CSRect& separator, const CRasterObjectInfo* parts, const CColumnDescription& column, int resolution) {
    CCrossedLines result;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : column.Lines) {
        // Relies on the lines being sorted from top to bottom.
        if (line->GetUpperLine() > separator.Bottom)
            break;
        if (line->GetBaseLine() < separator.Top || (parts != nullptr && !isPassing(separator, *parts, *line)))
            continue;
        // In small print the kernel height is the limit, so short words there are still seen.
        const int minWidth = std::min(ConvertPointsToPixels(MinWordWidth, resolution), line->GetKernelHeight());
        const bool isLeft = hasTextOnLeft(*line, separator, minWidth);
        const bool isRight = hasTextOnRight(*line, separator, minWidth);
        // Such a line has just small fragments near the separator; leaving it out keeps the sums
        // to lines that were counted.
        if (!isLeft && !isRight)
            continue;
        (isLeft && isRight ? result.Both : isLeft ? result.LeftOnly : result.RightOnly)++;
        result.KernelsSum += line->GetKernelHeight();
        // Height that the line and the separator share. It decides cases with a single cut, where
        // the count says too little.
        result.OverlapsSum += std::max(
            0, std::min<int>(line->GetBottom(), separator.Bottom) - std::max<int>(line->GetTop(), separator.Top));
    }
    return result;
}

CQuality calculateRuleBadness(const CCrossedLines& lines, CQuality ruleQuality, bool isCjk) {
    const int cutsCount = lines.CountCuts();
    // The worst quality stands for no badness at all, as the caller turns the value round.
    if (cutsCount == 0)
        return CQuality::WorstQuality;
    if (cutsCount == 1) {
        const int kernelHeight = lines.CalculateMeanKernelHeight();
        // One cut may be chance, so the rule has to run along enough text. With a kernel height of
        // 20 the shared height counts from 20 to 60 pixels, and for CJK text from 80 to 160, where
        // strokes of characters can look like rules.
        const CQualityRange<long long> range = {(isCjk ? 4 : 1) * kernelHeight, (isCjk ? 8 : 3) * kernelHeight};
        return RisingQuality(lines.OverlapsSum, range) * ruleQuality;
    }
    // Two cuts give a third of the rule's quality and three give two thirds.
    if (cutsCount <= 3)
        return CQuality(cutsCount - 1, 3) * ruleQuality;
    // Four cuts give the rule's own quality. Each further one adds 256, so from eight cuts the
    // rule is fully bad, however unsure it is itself.
    return std::min(QualityOfFurtherLine.GetValue() * (cutsCount - 4), 1024) | ruleQuality;
}

// How much of the rule is ink of handwriting or a seal.
CQuality calculateMarksCoverage(const CBlackSeparator& rule, const CColumnDescription& column) {
    const Kst::CPtr<Image::IRegion> marksRegion = CreateRegion();
    for (const Kst::CPtr<CDocumentModelObject>& mark : column.Marks) {
        if (mark->GetRect().Intersects(rule.GetRect()))
            marksRegion->Unite(GetMarkRegion(*mark));
    }
    // Without marks on the rule nothing is excused, and the area need not be measured.
    if (marksRegion->IsEmpty())
        return CQuality::WorstQuality;
    // A rule of free shape is measured by its own region, since its rectangle would hold much more
    // than its ink and make the covered share too small.
    const long long area = rule.HasFreeShape() ? rule.GetOwnRegion()->GetArea() : rule.GetRect().Area();
    return CQuality(GetObjectAreaInRegion(rule, *marksRegion), area);
}

// Whether the dots lead from one word to the next, as all of them lie in lines.
bool isLeader(const CDottedSeparator& dots, const CLineObjects& lines) {
    // Without the single dots it cannot be told whether they follow the lines, so the row is not
    // excused.
    if (dots.GetDots() == nullptr)
        return false;
    // Each dot is compared with the first line that shares some height with it, and must keep
    // within that line up to one pixel. A single dot between the lines is enough to make the row a
    // separator.
    return std::ranges::all_of(*dots.GetDots(), [&lines](const CRasterComponent* dot) {
        const auto line = std::ranges::find_if(lines, [dot](const Kst::CPtr<CLineDocumentModelObject>& other) {
            return OverlapVertically(other->GetRect(), dot->GetRect());
        });
        return line != lines.end() && (*line)->GetTop() - 1 <= dot->GetTop() &&
            dot->GetBottom() <= (*line)->GetBottom() + 1;
    });
}

CQuality calculateDotsBadness(const CCrossedLines& lines, CQuality dotsQuality) {
    const int cutsCount = lines.CountCuts();
    if (cutsCount == 1) {
        const int kernelHeight = lines.CalculateMeanKernelHeight();
        return RisingQuality(lines.OverlapsSum, {kernelHeight, 2 * kernelHeight});
    }
    // Two cuts give a third of the dots' quality, three give two thirds, and four or more give all
    // of it.
    return RisingQuality(cutsCount, {1, 4}) * dotsQuality;
}

CQuality calculateRulesQuality(const CColumnOnPage& column) {
    auto rules = column.Objects.GetVertBlackSeparators().FindInRect(column.Column.Rect);
    CQuality quality = CQuality::BestQuality;
    for (const CBlackSeparator* const rule : rules) {
        Kst::Check(rule->IsVertical());
        // The raster info may be null; then each line within the height of the rule counts as
        // passed.
        const CCrossedLines lines =
            findCrossedLines(rule->GetRect(), rule->GetRasterInfo(), column.Column, column.Resolution);
        const CQuality badness =
            calculateRuleBadness(lines, rule->GetQuality(), IsCjkLanguageKind(column.LanguageKind));
        // Handwriting or a seal that covers the rule excuses it: what was found as a rule is then
        // probably a stroke of the mark.
        quality = quality * (GetOppositeQuality(badness) | calculateMarksCoverage(*rule, column.Column));
    }
    return quality;
}

CQuality calculateDotsQuality(const CColumnOnPage& column) {
    auto rows = column.Objects.GetVertDottedSeparators().FindInRect(column.Column.Rect);
    CQuality quality = CQuality::BestQuality;
    for (const CDottedSeparator* const dots : rows) {
        Kst::Check(dots->IsVertical());
        const CCrossedLines lines = findCrossedLines(dots->GetRect(), nullptr, column.Column, column.Resolution);
        // The cuts are tested first, so the dots are compared with the lines only when there is
        // something to excuse.
        if (lines.CountCuts() > 0 && !isLeader(*dots, column.Column.Lines))
            quality = quality * GetOppositeQuality(calculateDotsBadness(lines, dots->GetQuality()));
    }
    return quality;
}

// Adds separators where no word of any line reaches and the page has no white separator yet.
void addWhiteBetweenWords(const CColumnOnPage& column, Kst::CArray<Kst::CPtr<CWhiteSeparator>>& separators) {
    const CColumnDescription& description = column.Column;
    // The height sets the least width of a gap; with -1 for an unknown one the distance for
    // merging would be negative.
    if (description.KernelHeight < 1)
        return;
    Kst::CArray<CShortInterval> intervals;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : description.Lines) {
        for (const Kst::CPtr<CWordFragment>& word : line->GetFragments()) {
            if (!word->GetRect().IsEmpty())
                intervals.Add({word->GetLeft(), word->GetRight()});
        }
    }
    // Words of all lines go into one list, so a single line running across closes a gap for the
    // whole column. With a kernel height of 20, words up to about 100 pixels apart are joined, and
    // just the wider gaps remain.
    MergeIntervals(intervals, MaxWordGap * description.KernelHeight);
    Kst::CArray<CShortInterval> gaps;
    GetIntervalGaps(intervals, gaps);
    Kst::CArray<const CWhiteSeparator*> knownSeparators;
    for (const CShortInterval& gap : gaps) {
        // Spans the full height of the column, as no word of any line reaches into the gap. The
        // check below thus also needs a column of some height.
        const CSRect rect(gap.Begin, description.Rect.Top, gap.End, description.Rect.Bottom);
        Kst::Check(!rect.IsEmpty());
        // Emptied for each gap, since the test below must tell of this gap alone.
        knownSeparators.DeleteAll();
        column.Objects.GetVertWhiteSeparators().GetObjectsIntersectingRect(rect, knownSeparators);
        if (knownSeparators.IsEmpty())
            separators.Add(new CWhiteSeparator(rect, true, CQuality::BestQuality));
    }
}

Kst::CArray<Kst::CPtr<CWhiteSeparator>> collectWhiteSeparators(const CColumnOnPage& column) {
    CSRect textRect = column.Column.Rect;
    // Lines may stick out of the rectangle of the column, and separators that cross just those
    // ends have to be found too.
    for (const Kst::CPtr<CLineDocumentModelObject>& line : column.Column.Lines)
        textRect.UnionRect(line->GetRect());
    auto pageSeparators = column.Objects.GetVertWhiteSeparators().FindInRect<CWhiteSeparator>(textRect);
    Kst::CArray<Kst::CPtr<CWhiteSeparator>> separators;
    for (CWhiteSeparator* const separator : pageSeparators)
        separators.Add(separator);
    // Looks for known separators among those of the page, so the extra ones, appended afterwards,
    // do not keep a gap from being added.
    addWhiteBetweenWords(column, separators);
    separators.Append(column.Column.ExtraWhiteSeparators);
    return separators;
}

}

CQuality CTextColumnQualityCalculator::CalculateColumnSeparatorsQuality(
    const CLineObjects& lines, const CTextColumnDocumentModelObject& column) const {
    CColumnDescription description;
    description.Lines = lines;
    description.Rect = column.GetRect();
    description.KernelHeight = column.GetKernelHeight();
    description.Alignment = column.GetPredominantAlignment();
    // Monospaced text has wide regular gaps by nature, so a column that is more likely monospaced
    // than not is taken to be one column.
    description.IsReliable = column.MonospaceQuality > 512;
    description.Marks = column.GetMarks();
    return CalculateSeparatorsQuality(description);
}

// Works from the description alone, so a caller without a finished column gets the same rating.
// Dots, rules and white gaps are rated apart and multiplied, so a strong separator of one kind is
// enough to lower the result. The lines must be sorted from top to bottom.
CQuality CTextColumnQualityCalculator::CalculateSeparatorsQuality(const CColumnDescription& description) const {
    const CColumnOnPage column(description, *pageObjects);
    const CQuality drawnQuality = calculateDotsQuality(column) * calculateRulesQuality(column);
    return drawnQuality * CalculateWhiteGapsQuality(column, collectWhiteSeparators(column));
}

}
