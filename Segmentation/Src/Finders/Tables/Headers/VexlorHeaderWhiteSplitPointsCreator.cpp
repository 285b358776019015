#include "Finders/Tables/Headers/VexlorHeaderWhiteSplitPointsCreator.h"

#include <algorithm>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <RectTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr CQuality MinTextQuality = 614;
constexpr int MaxReach = 3; // line heights

bool hasPart(const Kst::CArray<CSplitPointPart>& parts, const CSRect& rect) {
    return std::ranges::any_of(parts, [&rect](const CSplitPointPart& part) { return part.Rect == rect; });
}

// How far text is looked for, when the next part of the cut lies behind a gap (-1: there is none).
int getReach(int lineHeight, int gap) {
    return gap > 1 ? std::min(gap - 1, MaxReach * lineHeight) : MaxReach * lineHeight;
}

}

void CVexlorHeaderWhiteSplitPointsCreator::Create(CSplitPoints& splitPoints) const {
    const CVexlorHeaderParts headerParts = FindVexlorHeaderParts(area);
    const CSplitPoints& crossing = area.GetCrossingSplitPoints();
    for (int i = 0; i < crossing.Size(); i++) {
        const Kst::CArray<CSplitPointPart> parts = GetDrawnPartsByDepth(area, *crossing[i]);
        const auto getGapAfter = [&](int index) {
            if (index < 0 || index + 1 >= parts.Size())
                return -1;
            const CShortInterval part = area.GetDepth(parts[index].Rect);
            const CShortInterval next = area.GetDepth(parts[index + 1].Rect);
            return CalculateGap(part.Begin, part.End, next.Begin, next.End);
        };
        for (int j = 0; j < parts.Size(); j++) {
            const CSRect& part = parts[j].Rect;
            const bool isCrossed = hasPart(headerParts.Crossed, part);
            const bool isFree = !isCrossed && hasPart(headerParts.Free, part);
            if (isCrossed || isFree)
                addSplitPointBefore(part, i, getGapAfter(j - 1), isCrossed, splitPoints);
            if (isFree)
                addSplitPointAfter(part, i, getGapAfter(j), splitPoints);
        }
    }
}

void CVexlorHeaderWhiteSplitPointsCreator::addSplitPointBefore(
    const CSRect& part, int index, int gap, bool isCrossed, CSplitPoints& splitPoints) const {
    const int height = area.LineHeight;
    const int start = area.GetDepth(part).Begin;
    const int minDepth = area.GetDepth(area.Rect).Begin + height / 2;
    if (!area.IsTop && isCrossed) {
        const CShortInterval whiteGap = FindGapBeforeText(part, index);
        const CShortInterval depth(std::max<int>(whiteGap.Begin, minDepth), whiteGap.End);
        if (!whiteGap.IsEmpty() && !depth.IsEmpty()) {
            addSplitPoint(depth, splitPoints);
            return;
        }
    }
    const CSRect text = findText({start - getReach(height, gap), start}, index);
    const int textEnd = text.IsEmpty() ? start - height / 2 : std::min<int>(area.GetDepth(text).End, start - 1);
    addSplitPoint({std::max(minDepth, textEnd), start}, splitPoints);
}

void CVexlorHeaderWhiteSplitPointsCreator::addSplitPointAfter(
    const CSRect& part, int index, int gap, CSplitPoints& splitPoints) const {
    const int height = area.LineHeight;
    const int end = area.GetDepth(part).End;
    const CSRect text = findText({end, end + getReach(height, gap)}, index);
    const int textStart = text.IsEmpty() ? end + height / 2 : std::max<int>(area.GetDepth(text).Begin, end + 1);
    addSplitPoint({end, std::min(textStart, area.GetDepth(area.Rect).End - height / 2)}, splitPoints);
}

// Adds a white cut over the whole width of the header.
void CVexlorHeaderWhiteSplitPointsCreator::addSplitPoint(const CShortInterval& depth, CSplitPoints& splitPoints) const {
    if (!depth.IsEmpty())
        splitPoints.Add(new CSplitPoint(!area.IsTop, area.MakeRect(depth, area.GetWidth(area.Rect)), SPK_WhiteGap));
}

// Answers the rectangle around the words between the cuts before and after this one.
CSRect CVexlorHeaderWhiteSplitPointsCreator::findText(const CShortInterval& depth, int index) const {
    const CSplitPoints& crossing = area.GetCrossingSplitPoints();
    CShortInterval width = area.GetWidth(area.Rect);
    if (index > 0)
        width.Begin = static_cast<short>(crossing[index - 1]->GetPosition());
    if (index + 1 < crossing.Size())
        width.End = static_cast<short>(crossing[index + 1]->GetPosition());
    CSRect text;
    const CSRect band = IntersectRects(area.MakeRect(depth, width), area.Rect);
    if (band.IsEmpty())
        return text;
    auto words = extractedObjects.GetWordFragments().FindInRect(band);
    for (const CWordFragment* word : words)
        text.UnionRect(word->GetRect());
    return text;
}

CShortInterval CVexlorHeaderWhiteSplitPointsCreator::FindGapBeforeText(const CSRect& part, int index) const {
    Kst::Check(!area.IsTop && index >= 0 && index < area.HorzSplitPoints.Size());
    const CSplitPoint* const above = findRuleBeside(part, index, -1);
    const CSplitPoint* const below = findRuleBeside(part, index, 1);
    if (above == nullptr || below == nullptr)
        return {};
    Kst::CFastArray<const CLineFragment*, 32> lines;
    area.Lines.GetObjectsInHorzStrip(above->GetPosition(), below->GetPosition(), lines);
    Kst::CFastArray<CShortInterval, 32> texts;
    for (const CLineFragment* line : lines) {
        const CSRect& rect = line->GetRect();
        const int centre = (rect.Top + rect.Bottom) / 2;
        if (!rect.IsEmpty() && line->GetTextQuality() >= MinTextQuality && above->GetPosition() < centre &&
            centre < below->GetPosition())
            texts.Add({rect.Left, rect.Right});
    }
    MergeIntervals(texts, area.LineHeight);
    const CShortInterval* const text = std::ranges::find_if(texts,
        [&part](const CShortInterval& interval) { return interval.Begin <= part.Left && part.Left < interval.End; });
    if (text == texts.end())
        return {};
    const int begin = text == texts.begin() ? text->Begin - std::max(area.LineHeight / 2, 1) : text[-1].End;
    const CShortInterval gap(begin, text->Begin);
    const bool isRuled = std::ranges::any_of(area.VertSplitPoints, [&](const Kst::CPtr<CSplitPoint>& splitPoint) {
        return gap.End <= splitPoint->GetPosition() && splitPoint->GetPosition() < part.Left &&
            2 * GetSplitPointLengthByKindsInInterval(*splitPoint, ExplicitKinds, {part.Top, part.Bottom}) >
            part.Height();
    });
    return isRuled ? CShortInterval() : gap;
}

// The next horizontal cut in this direction that is drawn right before the part.
const CSplitPoint* CVexlorHeaderWhiteSplitPointsCreator::findRuleBeside(const CSRect& part, int index, int step) const {
    const CShortInterval columns(part.Left - 2 * area.LineHeight, part.Left);
    for (int i = index + step; i >= 0 && i < area.HorzSplitPoints.Size(); i += step) {
        const CSplitPoint& splitPoint = *area.HorzSplitPoints[i];
        if (GetSplitPointLengthByKindsInInterval(splitPoint, ExplicitKinds, columns) > area.LineHeight)
            return &splitPoint;
    }
    return nullptr;
}

}
