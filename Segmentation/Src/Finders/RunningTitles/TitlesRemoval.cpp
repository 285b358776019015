/*
 * Thins out a list of title hypotheses in three independent passes. The first drops titles below a
 * minimum quality and lowers the quality of single lines that seem to continue the same row, which
 * may bring these below the minimum in turn. The second drops lines that a thin rule continues.
 * Both give the lines back by taking them out of the shared set of used lines. The third sorts the
 * titles from the page edge inwards and drops inner ones that repeat the place of an outer one,
 * without touching that set.
 */
#include "Finders/RunningTitles/TitlesRemoval.h"
#include <algorithm>
#include <cstdlib>
#include <IntervalTools.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>

namespace Folian {

namespace {

constexpr CQuality MinTitleQuality = 512;
constexpr CQuality MinSameLineQuality = 128;
constexpr CQuality SameLineFactor = 992; // of a title that continues the row of a weak one
// In an area 1200 wide, line and rule may take up to 1000 together.
const Kst::rational MaxFieldWidth(5, 6); // of the area: line and rule together
constexpr CQuality MaxBoxShareDifference = 512;

bool isWithinColumns(const CSRect& inner, const CSRect& outer) {
    return outer.Left <= inner.Left && inner.Right <= outer.Right;
}

// Whether nothing parts the row of two titles.
CQuality calculateSameLineQuality(const CTitlesSearchData& data, const CSRect& a, const CSRect& b) {
    const int height = std::min(a.Height(), b.Height());
    const CSRect united = UniteRects(a, b);
    CQuality quality = CQuality::BestQuality;
    const auto passObstacle = [&](const CSRect& obstacle) {
        const int rows = GetCommonLength({obstacle.Top, obstacle.Bottom}, {united.Top, united.Bottom});
        quality = quality * FallingQuality(rows, {height / 4, height / 2 + 1});
        return quality >= MinSameLineQuality;
    };
    // A frame around both titles does not part them, nor does one that lies elsewhere; one that
    // holds a single title or cuts the row does.
    const auto passFrame = [&](const CSRect& frame) {
        return !DoRectsOverlap(frame, united) || (frame.IncludesRect(a) && frame.IncludesRect(b)) ||
            passObstacle(frame);
    };
    for (const CSRect& box : data.SeparatorsBoxes) {
        if (!passFrame(box))
            return CQuality::WorstQuality;
    }
    for (const CTableSplitLine& table : data.TableHypotheses) {
        if (!passFrame(table.Rect))
            return CQuality::WorstQuality;
    }
    auto rules = data.ExtractedObjects->GetVertBlackSeparators().FindInRect(united);
    for (const CBlackSeparator* rule : rules) {
        // A rule within the columns of both titles cannot stand between them.
        const bool isInBoth = isWithinColumns(rule->GetRect(), a) && isWithinColumns(rule->GetRect(), b);
        if (!isInBoth && !passObstacle(rule->GetRect()))
            return CQuality::WorstQuality;
    }
    return quality;
}

CQuality calculateLinesAlignmentQuality(const CLineFragment& a, const CLineFragment& b, int resolution) {
    // Kernels and base lines are used only if both lines have them (-1 means none), so that the
    // same measures are compared on both sides.
    const bool hasKernels = a.GetKernelHeight() != -1 && b.GetKernelHeight() != -1;
    const auto getHeight = [hasKernels](const CLineFragment& line) {
        return hasKernels ? line.GetKernelHeight() : line.GetRect().Height();
    };
    const auto getPosition = [hasKernels](const CLineFragment& line) {
        return hasKernels ? line.GetBaseLine() : line.GetBottom();
    };
    const int height = std::min(getHeight(a), getHeight(b));
    const int heightDifference = std::abs(getHeight(a) - getHeight(b));
    // With heights 20 and 23 the difference is 3, in a range from 1 to 6.
    const CQuality heightQuality = FallingQuality(heightDifference, {1, height / 4 + 1});
    const int tolerance = ConvertPointsToPixels(1, resolution) + 1;
    const int distance = std::abs(getPosition(a) - getPosition(b));
    return FallingQuality(distance, {tolerance, tolerance + height / 2}) * heightQuality;
}

void weakenRestOfRow(
    const CTitlesSearchData& data, const CHorzRunningTitleHypothesis& weak, CHorzRunningTitleHypothesis& title) {
    CQuality sameLineQuality = CQuality::WorstQuality;
    // The row test compares one line with one line, so titles of several lines do not count as the
    // rest of a row.
    if (weak.GetLines().Size() == 1 && title.GetLines().Size() == 1) {
        sameLineQuality = calculateSameLineQuality(data, title.GetRect(), weak.GetRect());
        if (sameLineQuality > CQuality::WorstQuality) {
            sameLineQuality = sameLineQuality *
                calculateLinesAlignmentQuality(
                    *title.GetLines().First(), *weak.GetLines().First(), data.ExtractedObjects->GetResolution());
        }
    }
    // The more surely both lines form one row, the smaller this value and the stronger the loss.
    const CQuality otherLineQuality = CQuality::BestQuality.GetValue() - sameLineQuality.GetValue();
    title.MultiplyQuality(otherLineQuality | SameLineFactor);
}

void removeTitle(CTitlesSearchData& data, CHorzRunningTitleHypotheses& titles, int index) {
    // The title is reached through the list, so its lines must be released before it is deleted.
    titles[index]->RemoveLinesFrom(data.UsedLines);
    titles.DeleteAt(index);
}

// Whether the rule begins or ends at the line, near its base.
bool isFieldRule(const CTitlesSearchData& data, const CLineFragment& line, const CSRect& rule) {
    const CSRect& rect = line.GetRect();
    // A rule may have at most a third of the line's height; a thicker one is no field to fill in.
    if (line.IsInverted() || 3 * rule.Height() > rect.Height() ||
        rect.Width() + rule.Width() > MaxFieldWidth * data.AreaRect.Width())
        return false;
    // For a line height of 30 the gap must be above -5 and below 45, so the rule may run slightly
    // into the line. The two calls cover a rule that ends before the line and one that begins
    // after it.
    const auto isClose = [height = rect.Height()](int gap) { return gap > -(height / 6) && gap < 3 * height / 2; };
    return isClose(rect.Left - rule.Right) || isClose(rule.Left - rect.Right);
}

bool hasFieldRule(const CTitlesSearchData& data, const CHorzRunningTitleHypothesis& title) {
    const IExtractedObjects& extractedObjects = *data.ExtractedObjects;
    for (const Kst::CPtr<CLineFragment>& line : title.GetLines()) {
        const int height = line->GetRect().Height();
        // The strip lies around the bottom of the line: for a height of 28 it goes from 8 pixels
        // above to 16 below.
        const int from = line->GetBottom() - 2 * height / 7;
        const int to = line->GetBottom() + 4 * height / 7;
        Kst::CFastArray<const CPageSeparator*, 16> rules;
        extractedObjects.GetHorzBlackSeparators().GetObjectsInHorzStrip(from, to, rules);
        extractedObjects.GetHorzDottedSeparators().GetObjectsInHorzStrip(from, to, rules);
        if (std::ranges::any_of(
                rules, [&](const CPageSeparator* rule) { return isFieldRule(data, *line, rule->GetRect()); }))
            return true;
    }
    return false;
}

// Whether two titles in different rows stand at the same place of the page.
bool areRelated(
    const CTitlesSearchData& data, const CHorzRunningTitleHypothesis& outer, const CHorzRunningTitleHypothesis& inner) {
    const CSRect& outerRect = outer.GetRect();
    const CSRect& innerRect = inner.GetRect();
    if (outer.IsInverted() != inner.IsInverted() || OverlapVertically(outerRect, innerRect))
        return false;
    if (isWithinColumns(innerRect, outerRect) || isWithinColumns(outerRect, innerRect))
        return true;
    const int outerShare = CalculateCoveredShare(outerRect, data.SeparatorsBoxes).Share.GetValue();
    const int innerShare = CalculateCoveredShare(innerRect, data.SeparatorsBoxes).Share.GetValue();
    if (std::abs(outerShare - innerShare) > MaxBoxShareDifference.GetValue())
        return true;
    CSRect nearRect = outerRect;
    // One and a half line heights of the outer title: 30 pixels for a height of 20.
    const int reach = 3 * outer.GetAverageLineHeight() / 2;
    nearRect.InflateRect(reach, reach);
    return DoRectsOverlap(innerRect, nearRect);
}

}

void DropWeakTitles(CTitlesSearchData& data, CHorzRunningTitleHypotheses& titles) {
    // A dropped title can weaken others that this pass has already visited at higher indices, so
    // passes repeat until one drops nothing. Each further pass follows a deletion, so the loop
    // ends.
    for (bool isAnyDropped = true; isAnyDropped;) {
        isAnyDropped = false;
        for (int i = titles.Size() - 1; i >= 0; i--) {
            if (titles[i]->GetQuality() >= MinTitleQuality)
                continue;
            for (const Kst::CPtr<CHorzRunningTitleHypothesis>& other : titles) {
                if (other != titles[i])
                    weakenRestOfRow(data, *titles[i], *other);
            }
            removeTitle(data, titles, i);
            isAnyDropped = true;
        }
    }
}

void DropFieldLines(CTitlesSearchData& data, CHorzRunningTitleHypotheses& titles) {
    for (int i = titles.Size() - 1; i >= 0; i--) {
        if (hasFieldRule(data, *titles[i]))
            removeTitle(data, titles, i);
    }
}

void DropStackedTitles(const CTitlesSearchData& data, bool areTop, CHorzRunningTitleHypotheses& titles) {
    // Puts the title nearest to the page edge first, so that titles[i] is the outer one of each
    // pair below.
    titles.QuickSort([areTop](const auto& a, const auto& b) {
        return areTop ? a->GetTop() < b->GetTop() : a->GetBottom() > b->GetBottom();
    });
    for (int i = 0; i < titles.Size(); i++) {
        for (int j = i + 1; j < titles.Size();) {
            // An inner title with fewer rows than the outer one stays. After a deletion j already
            // points to the next title. The lines of dropped titles remain in UsedLines, as the
            // data is constant here.
            if (areRelated(data, *titles[i], *titles[j]) && titles[j]->GetRowsCount() >= titles[i]->GetRowsCount())
                titles.DeleteAt(j);
            else
                j++;
        }
    }
}

}
