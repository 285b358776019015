#include "Models/BusinessDocuments/Requisites/RequisitesColumns.h"

#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

namespace {

using CLineRefs = CRequisitesArea::CLineRefs;
using CSeals = CRequisitesArea::CSeals;

constexpr int MaxGapUnderText = 2; // text heights

CColumnSplit createWhiteSplit(const CSRect& rect) {
    return new CSplitPoint(true, {rect, SPK_WhiteGap});
}

// For each column of the area the bottom of the lowest object there. One that reaches the limit hides those above it.
template <class T>
void addLowestBottoms(const CSRect& area, const Kst::CArray<T>& objects, int limit, Kst::CArray<int>& profile) {
    Kst::CArray<bool> isDecided;
    isDecided.SetSize(profile.Size());
    for (int i = objects.Size() - 1; i >= 0; i--) {
        const int end = std::min(objects[i]->GetRight() - area.Left, area.Width());
        for (int x = std::max(objects[i]->GetLeft() - area.Left, 0); x < end; x++) {
            if (!isDecided[x] && objects[i]->GetBottom() < limit)
                profile[x] = std::max(profile[x], objects[i]->GetBottom());
            isDecided[x] = true;
        }
    }
}

// Measures the white from the main text to the first line of the column; -1 without either.
int calculateGapAbove(const CRequisitesContent& content, const CLineRefs& column) {
    if (column.IsEmpty() || (content.Lines.IsEmpty() && content.Rules.IsEmpty()))
        return -1;
    int gap = INT_MAX;
    if (!content.Lines.IsEmpty())
        gap = column.First()->GetTop() - content.Lines.Last()->GetBottom();
    if (!content.Rules.IsEmpty())
        gap = std::min(gap, column.First()->GetTop() - content.Rules.Last()->GetBottom());
    return gap;
}

// Whether the first line is nearer to the main text than to the next line of its column.
bool isPartOfText(const CRequisitesArea& area, int gap, const CLineRefs& column) {
    return gap != -1 && gap < MaxGapUnderText * area.GetTextHeight() &&
        (column.Size() == 1 || gap < column[1]->GetTop() - column[0]->GetBottom());
}
void giveFirstLineBack(CLineRefs& column, CLineRefs& lines) {
    const CLineFragment* const line = column.First();
    int place = lines.Size();
    while (place > 0 && lines[place - 1]->GetBottom() > line->GetBottom())
        place--;
    lines.InsertAt(line, place);
    column.DeleteAt(0);
}

void giveFirstLinesBack(const CRequisitesArea& area, CRequisitesContent& content) {
    const int textHeight = area.GetTextHeight();
    const int leftGap = calculateGapAbove(content, content.LeftLines);
    const int rightGap = calculateGapAbove(content, content.RightLines);
    if (isPartOfText(area, leftGap, content.LeftLines)) {
        if (textHeight / 2 < leftGap && std::abs(leftGap - rightGap) < textHeight / 4 + 1)
            return; // both columns begin below the text
        giveFirstLineBack(content.LeftLines, content.Lines);
    }
    if (isPartOfText(area, rightGap, content.RightLines))
        giveFirstLineBack(content.RightLines, content.Lines);
}

}

void CRequisitesContent::TakeColumns(const CSplitPoint& split) {
    SplitByColumns(Lines, split, LeftLines, RightLines);
    SplitByColumns(Rules, split, LeftRules, RightRules);
    RemoveIf(Lines, [this](const auto* line) { return LeftLines.Find(line) != -1 || RightLines.Find(line) != -1; });
    RemoveIf(Rules, [this](const auto* rule) { return LeftRules.Find(rule) != -1 || RightRules.Find(rule) != -1; });
}

CColumnSplit FindColumnSplit(
    const CRequisitesArea& area, const CLineRefs& lines, const CRequisitesRules& rules, int limit) {
    constexpr int Nothing = -1;
    Kst::CArray<int> profile;
    profile.SetSize(area.Rect.Width() + 1);
    std::fill(profile.begin(), profile.end(), Nothing);
    addLowestBottoms(area.Rect, lines, limit, profile);
    addLowestBottoms(area.Rect, rules, limit, profile);

    const int* const values = profile.GetPtr();
    const int first = FindFirstNotEqual(values, 0, profile.Size(), Nothing);
    const int last = FindLastNotEqual(values, 0, profile.Size(), Nothing);
    const int margin = (last - first) / 4;
    int leftPeak = 0;
    int valley = 0;
    int rightPeak = 0;
    if (first >= last || first + margin >= last - margin ||
        !FindDeepestValleyBesideMaximum(values, first + margin, last - margin, leftPeak, valley, rightPeak))
        return nullptr;
    const int depth = profile[valley];
    const int left = area.Rect.Left + 1 + FindLastNotEqual(values, leftPeak, valley, depth);
    const int right = area.Rect.Left + FindFirstNotEqual(values, valley, rightPeak, depth);
    const int top = depth == Nothing
        ? area.Rect.Top
        : std::min(depth + ConvertPointsToPixels(2, area.ExtractedObjects.GetResolution()) + 1, limit - 1);
    if (left >= right || top >= limit)
        return nullptr;
    const CColumnSplit split = createWhiteSplit({left, top, right, limit});
    split->SetPosition((left + right) / 2);
    return split;
}

CColumnSplit AdjustColumnsTop(
    const CRequisitesArea& area, const CSeals& seals, const CSplitPoint& split, CRequisitesContent& content) {
    giveFirstLinesBack(area, content);
    const auto getTop = [&area](const CLineRefs& column) {
        return column.IsEmpty() ? area.Rect.Bottom : column.First()->GetTop();
    };
    int top = std::min<int>(getTop(content.LeftLines), getTop(content.RightLines));
    const int textBottom =
        std::max<int>(content.Lines.IsEmpty() ? area.Rect.Top : content.Lines.Last()->GetBottom(), split.GetTop());
    for (const auto& seal : seals) {
        if (seal->GetTop() >= top || textBottom >= seal->GetBottom())
            continue;
        top = std::max(seal->GetTop(), textBottom);
        if (seal->GetTop() <= textBottom)
            break;
    }
    return ClipColumnSplit({split.GetLeft(), top, split.GetRight(), split.GetBottom()}, split);
}

CColumnSplit AlignColumns(const CColumnSplit& split, CRequisitesContent& content) {
    CLineRefs& left = content.LeftLines;
    CLineRefs& right = content.RightLines;
    int i = 0;
    int j = 0;
    while (true) {
        while (i < left.Size() && right[j]->GetTop() > left[i]->GetBottom())
            i++;
        if (i == left.Size())
            return split;
        if (left[i]->GetTop() <= right[j]->GetBottom())
            break;
        if (++j == right.Size())
            return split;
    }
    if (i == 0 && j == 0)
        return split;
    const auto giveBack = [&content](CLineRefs& column, int count) {
        for (int k = 0; k < count; k++)
            content.Lines.Add(column[k]);
        column.DeleteAt(0, count);
    };
    giveBack(left, i);
    giveBack(right, j);
    SortByBottom(content.Lines);
    return ClipColumnSplit(UniteRects(UniteRects(left), UniteRects(right)), *split);
}

CColumnSplit ClipColumnSplit(const CSRect& rect, const CSplitPoint& split) {
    Kst::CArray<CSplitPointPart> parts = split.GetParts();
    for (CSplitPointPart& part : parts) {
        if (rect.IncludesRect(part.Rect))
            continue;
        Kst::Check((part.Kind & ExplicitKinds) == 0);
        part.Rect.IntersectRect(rect);
    }
    return new CSplitPoint(true, parts);
}

CColumnSplit CreateSplitBetweenColumns(const CRequisitesArea& area, int top, int bottom,
    const CRequisitesContent& content, const CSeals& leftSeals, const CSeals& rightSeals) {
    const auto getRight = [&area](const auto& objects) {
        int right = area.Rect.Left;
        for (const auto& object : objects)
            right = std::max(right, object->GetRight());
        return right;
    };
    const auto getLeft = [&area](const auto& objects) {
        int left = area.Rect.Right;
        for (const auto& object : objects)
            left = std::min(left, object->GetLeft());
        return left;
    };
    const int linesEnd = getRight(content.LeftLines);
    const int linesBegin = getLeft(content.RightLines);
    const int sealsEnd = getRight(leftSeals);
    const int sealsBegin = getLeft(rightSeals);
    // Seals may reach over the gap between the lines, or the other way round.
    const CSRect gaps[] = {{std::max(linesEnd, sealsEnd), top, std::min(linesBegin, sealsBegin), bottom},
        {linesEnd, top, linesBegin, bottom}, {sealsEnd, top, sealsBegin, bottom}};
    for (const CSRect& gap : gaps) {
        if (!gap.IsEmpty() && gap.Left > area.Rect.Left && gap.Right < area.Rect.Right)
            return createWhiteSplit(gap);
    }
    return nullptr;
}

Kst::CPtr<Image::IRegion> CreateColumnRegion(const CRequisitesArea& area, const CSplitPoint& split, bool isLeft) {
    const Kst::CPtr<Image::IRegion> region =
        CreateRegion(isLeft ? Kst::CRect(area.Rect.Left, split.GetTop(), split.GetLeft(), split.GetBottom())
                            : Kst::CRect(split.GetRight(), split.GetTop(), area.Rect.Right, split.GetBottom()));
    region->Intersect(area.Region);
    return region;
}

}
