#include "Finders/Tables/Structures/TableColumnCuts.h"

#include "Finders/Tables/Structures/TableSplitPointsFilter.h"
#include "Finders/Tables/Structures/TableStructureMaker.h"
#include "Objects/Tables/TableTools.h"
#include <algorithm>
#include <ArrayTools.h>
#include <climits>
#include <RectTools.h>

namespace Folian {

namespace {

const CQuality UsualGapQuality = 768;
constexpr int MinSignsCount = 3;
constexpr int MinAlignedWordsCount = 4;
constexpr int MaxSpaceLineHeights = 3; // to the text before aligned words

bool isWithin(const CSplitPoint& splitPoint, const CSRect& tableRect) {
    return splitPoint.GetTop() >= tableRect.Top && splitPoint.GetBottom() <= tableRect.Bottom;
}

bool areSideBySide(const CSRect& left, const CSRect& right) {
    return 2 * GetCommonHeight(left, right) > std::min(left.Height(), right.Height());
}

int findTextEndBefore(const CSRect& word, const Kst::CArray<CSRect>& words) {
    int end = INT_MIN;
    for (const CSRect& other : words) {
        if (other.Left < word.Left && areSideBySide(other, word))
            end = std::max<int>(end, other.Right);
    }
    return end;
}

int getMinGapWidth(const CSplitPoints& splitPoints, int lineHeight, bool useUpperMedian) {
    Kst::CFastArray<int, 64> widths;
    for (const Kst::CPtr<CSplitPoint>& splitPoint : splitPoints) {
        if (splitPoint->GetPartKinds() == SPK_WhiteGap)
            widths.Add(splitPoint->GetRect().Width());
    }
    if (widths.IsEmpty())
        return lineHeight;
    widths.QuickSort();
    const int median = widths[useUpperMedian ? widths.Size() / 2 : (widths.Size() - 1) / 2];
    return std::max(median / 4, lineHeight / 2);
}

}

int CountTouchingCuts(const CSplitPoint& splitPoint, const CSplitPoints& splitPoints) {
    return splitPoint.IsVertical() ? CountObjectsInColumnStrip(splitPoint, splitPoints, 1)
                                   : CountObjectsInRowStrip(splitPoint, splitPoints, 1);
}

CQuality CalculateMinGapQuality(const CSplitPoints& splitPoints) {
    Kst::CFastArray<CQualityPerPiece, 64> qualities;
    for (const Kst::CPtr<CSplitPoint>& splitPoint : splitPoints) {
        if (splitPoint->GetPartKinds() == SPK_WhiteGap)
            qualities.Add({splitPoint->GetQuality(), 1});
    }
    if (qualities.IsEmpty())
        return CQuality::WorstQuality;
    return splitPoints.Size() < 4 * qualities.Size() ? CQuality::CombineQualities(qualities) * UsualGapQuality
                                                     : UsualGapQuality;
}

void ReturnTouchingCuts(CSplitPoints& removed, CSplitPoints& splitPoints, int lineHeight) {
    CSplitPoints returned;
    for (int i = removed.Size() - 1; i >= 0; i--) {
        if (CountTouchingCuts(*removed[i], splitPoints) != 1)
            continue;
        returned.Add(removed[i]);
        removed.DeleteAt(i);
    }
    if (!returned.IsEmpty()) {
        splitPoints.Append(returned);
        NormalizeTableCuts(splitPoints, lineHeight);
    }
}

CSplitPoints SelectUsualColumnCuts(const CSplitPoints& splitPoints, const CSRect& tableRect) {
    CSplitPoints usual = splitPoints;
    RemoveIf(usual, [&tableRect](const Kst::CPtr<CSplitPoint>& splitPoint) {
        return CTableSplitPointsFilter::IsWeakSplitPoint(*splitPoint, true) ||
            ((splitPoint->GetPartKinds() & SPK_WhiteRect) != 0 && isWithin(*splitPoint, tableRect));
    });
    return usual;
}

CSplitPoints SelectDrawnColumnCuts(const CSplitPoints& splitPoints, bool isCjkPage) {
    CSplitPoints drawn;
    CSplitPoints gaps;
    SeparateExplicitSplitPoints(splitPoints, drawn, gaps);
    const int minCount = isCjkPage ? 0 : splitPoints.Size() / 4;
    return drawn.Size() > minCount && !gaps.IsEmpty() ? drawn : CSplitPoints();
}

bool IsCutBeforeSigns(const CSplitPoint& splitPoint, const CLineFragments& lines, int lineHeight) {
    const CSRect& gap = splitPoint.GetRect();
    Kst::CFastArray<const CLineFragment*, 64> neighbours;
    lines.GetObjectsIntersectingRect({gap.Left - lineHeight, gap.Top, gap.Right + lineHeight, gap.Bottom}, neighbours);
    int signsCount = 0;
    for (const CLineFragment* line : neighbours) {
        const bool isBehind = line->GetLeft() >= splitPoint.GetPosition();
        if (line->IsInverted() != isBehind)
            return false;
        signsCount += isBehind;
    }
    return signsCount >= MinSignsCount && signsCount < neighbours.Size();
}

bool IsCutBeforeAlignedWords(
    const CSplitPoint& splitPoint, const CSRect& tableRect, const CLineFragments& lines, int lineHeight) {
    const int position = splitPoint.GetPosition();
    const int tolerance = std::max(lineHeight / 10, 2);
    auto tableLines = lines.FindInRect<CLineFragment>(tableRect);
    Kst::CFastArray<CSRect, 256> words;
    for (const CLineFragment* line : tableLines) {
        for (const Kst::CPtr<CWordFragment>& word : line->GetWordFragments()) {
            const CSRect& rect = word->GetRect();
            if (rect.Left + tolerance < position && position < rect.Right - tolerance)
                return false;
            words.Add(rect);
        }
    }

    const int maxSpace = MaxSpaceLineHeights * lineHeight;
    Kst::CFastArray<int, 64> begins;
    Kst::CFastArray<int, 64> ends;
    for (const CSRect& word : words) {
        if (word.Left < position - tolerance || word.Left > position + maxSpace)
            continue;
        const int end = findTextEndBefore(word, words);
        if (end > position + tolerance || end < word.Left - maxSpace)
            continue;
        begins.Add(word.Left);
        ends.Add(end);
    }
    if (begins.Size() < MinAlignedWordsCount)
        return false;
    const auto [firstBegin, lastBegin] = std::minmax_element(begins.begin(), begins.end());
    const auto [firstEnd, lastEnd] = std::minmax_element(ends.begin(), ends.end());
    return *lastBegin - *firstBegin <= tolerance && *lastEnd - *firstEnd >= lineHeight / 2;
}

CSplitPoints SelectStrongColumnCuts(const CSplitPoints& splitPoints, const CSRect& tableRect,
    const CLineFragments& lines, int lineHeight, bool useUpperMedian) {
    CSplitPoints strong = splitPoints;
    CSplitPoints removed;
    const auto removeIf = [&](const auto& predicate) {
        for (int i = strong.Size() - 1; i >= 0; i--) {
            if (!predicate(*strong[i]))
                continue;
            removed.Add(strong[i]);
            strong.DeleteAt(i);
        }
    };
    removeIf([&tableRect](const CSplitPoint& splitPoint) {
        return (splitPoint.GetPartKinds() == SPK_WhiteRect && isWithin(splitPoint, tableRect)) ||
            CTableSplitPointsFilter::IsWeakSplitPoint(splitPoint, true);
    });
    const int minWidth = getMinGapWidth(strong, lineHeight, useUpperMedian);
    const CQuality minQuality = CalculateMinGapQuality(strong);
    bool isAnyGapLeft = false;
    removeIf([&](const CSplitPoint& splitPoint) {
        if (splitPoint.GetPartKinds() != SPK_WhiteGap)
            return false;
        const bool isStrong = (splitPoint.GetRect().Width() >= minWidth && splitPoint.GetQuality() >= minQuality) ||
            IsCutBeforeSigns(splitPoint, lines, lineHeight) ||
            IsCutBeforeAlignedWords(splitPoint, tableRect, lines, lineHeight);
        isAnyGapLeft |= isStrong;
        return !isStrong;
    });
    ReturnTouchingCuts(removed, strong, lineHeight);
    return isAnyGapLeft && !removed.IsEmpty() ? strong : CSplitPoints();
}

CSplitPoints SelectColumnCutsOfHeader(const CSplitPoints& splitPoints, const CTableHeaderStructure& header) {
    CSplitPoints shown = splitPoints;
    RemoveIf(shown, [&header](const Kst::CPtr<CSplitPoint>& splitPoint) {
        const bool isSureRule =
            (splitPoint->GetPartKinds() & SPK_BlackSeparator) != 0 && splitPoint->GetQuality() == CQuality::BestQuality;
        return !isSureRule && header.IsSplitPointHidden(splitPoint.Ptr());
    });
    return shown;
}

}
