#include "Finders/Charts/Bars/AxisScaleFinder.h"

#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <ObjectFactory.h>
#include <ObjectsExtraction.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <Region.h>
#include <RegionTools.h>
#include <Rounding.h>

// The titles of value axes, see the header.
namespace Folian {

namespace {

const CQuality MinTurnedLineQuality = 460;
const CQuality MinLineQuality = 512;
constexpr int MaxTitleRows = 3;

// Whether the line is a piece of a turned title. Such text was read as lines that are higher than wide: the worse the
// text, the higher they must be.
bool isTurnedLine(const CLineFragment& line) {
    constexpr int Steps = 5;
    const CSRect& rect = line.GetRect();
    const CQuality quality = line.GetTextQuality();
    if (rect.IsEmpty() || quality < MinTurnedLineQuality)
        return false;
    const int badness = 1024 - std::clamp((quality.GetValue() - 512) * 1024 / 512, 0, 1024);
    return rect.Height() / rect.Width() >= DivideRounded(badness * (Steps - 1), 1024) + 1;
}

}

bool CAxisScaleFinder::FindTitleBesideLabels(const CAxisHypothesis& axis, CChartAxisText& title) const {
    if (!axis.IsValueAxis || !axis.IsVertical())
        return false;
    const CSRect& labelsRect = axis.Labels.Rect;
    const int depth = 4 * textHeight;
    const bool isLeft = axis.IsLowSide();
    const CSRect strip = IntersectRects(ReplaceExtentAcross(InflatedRect(labelsRect, 0, depth), true,
                                            isLeft ? labelsRect.Left - depth : labelsRect.Right - textHeight,
                                            isLeft ? labelsRect.Left + textHeight : labelsRect.Right + depth),
        areaRect);
    const Kst::CPtr<CLineFragments> extractedLines = extractLines(strip);
    if (extractedLines == nullptr)
        return false;
    const auto isNoTitle = [](const CLineFragment* line) { return !isTurnedLine(*line); };
    CLines stripLines;
    extractedLines->GetObjectsIntersectingRect(strip, stripLines);
    RemoveIf(stripLines,
        [&](const CLineFragment* line) { return !area->IntersectsRect(line->GetRect()) || isNoTitle(line); });
    CShortInterval column;
    if (stripLines.IsEmpty() || !findTitleColumn(axis, strip, stripLines, column))
        return false;

    title.Clear();
    CLines columnLines;
    extractedLines->GetObjectsInVertStrip(column.Begin, column.End, columnLines);
    RemoveIf(columnLines, isNoTitle);
    for (CLineFragment* line : columnLines) {
        const CSRect& rect = line->GetRect();
        const bool isWithinLabels = labelsRect.Left <= rect.Left && rect.Right <= labelsRect.Right;
        if (OverlapVertically(rect, labelsRect) && !isWithinLabels &&
            GetCommonLengthAcross(rect, labelsRect, true) < textHeight &&
            (!axis.HasLine || GetCommonLength(GetExtentAlong(rect, true), axis.VertExtent) > 0))
            title.AddLine(line);
    }
    return !title.Rect.IsEmpty();
}

// Extracts the lines of the rectangle anew, as the lines of the area do not tell turned text.
Kst::CPtr<CLineFragments> CAxisScaleFinder::extractLines(const CSRect& rect) const {
    CWords words;
    objects->GetObjectsInRegion(*CreateRegion(rect), words);
    RemoveIf(words, [&rect](const CWordFragment* word) { return !rect.Intersects(word->GetRect()); });
    if (words.IsEmpty())
        return nullptr;
    const auto extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    Scrivo::IPageInfo* const pageInfo = pageObjects->GetPageInfo();
    const Kst::CPtr<ILinesExtractionParams> params = extraction->CreateParameters(pageInfo->GetLanguageKind());
    params->SetRatioA(1);
    return extraction->CreateSession(pageInfo)->BuildLines(
        words, {}, pageObjects->GetExtractedObjects(), params.Ptr(), nullptr);
}

// Finds the column of the title, which goes from the labels outward, up to a wide gap or a separator.
bool CAxisScaleFinder::findTitleColumn(
    const CAxisHypothesis& axis, const CSRect& strip, const CLines& list, CShortInterval& column) const {
    const bool isLeft = axis.IsLowSide();
    CIntervals columns;
    for (const CLineFragment* line : list)
        columns.Add(GetExtentAcross(line->GetRect(), true));
    MergeIntervals(columns, 0);
    if (isLeft)
        std::reverse(columns.begin(), columns.end());

    const int maxGap = isDigitalPage ? textHeight : 2 * textHeight;
    column = {};
    CShortInterval previous = GetExtentAcross(axis.Labels.Rect, true);
    for (const CShortInterval& next : columns) {
        const int gap = CalculateGap(previous.Begin, previous.End, next.Begin, next.End);
        if (!column.IsEmpty() && gap > maxGap)
            break;
        const CSRect between = isLeft ? CSRect(next.End, strip.Top, previous.Begin, strip.Bottom)
                                      : CSRect(previous.End, strip.Top, next.Begin, strip.Bottom);
        Kst::CArray<CSeparatorVariant> separators;
        if (!between.IsEmpty())
            CollectBarSeparators(*objects, between, true, true, separators);
        if (!separators.IsEmpty())
            break;
        column = UniteIntervals(column, next);
        previous = next;
    }
    return !column.IsEmpty();
}

bool CAxisScaleFinder::FindTitleAboveAxis(const CAxisHypothesis& axis, CChartAxisText& title) const {
    if (!axis.IsValueAxis || !axis.IsVertical() || lines == nullptr)
        return false;
    const CSRect& labelsRect = axis.Labels.Rect;
    const CSRect axisRect = axis.HasLine
        ? axis.GetRect()
        : CSRect(axis.HorzExtent.Begin, labelsRect.Top, axis.HorzExtent.End, labelsRect.Bottom);
    const int top = std::min(axisRect.Top, labelsRect.Top);
    const int left = std::min(labelsRect.Left, axisRect.Left);
    const int right = std::max(labelsRect.Right, axisRect.Right);
    CIntervals rows;
    findTextRows(axis, {left, std::max(top - 10 * textHeight, -32768), right, top}, rows);
    if (rows.IsEmpty())
        return false;
    const CShortInterval row = *std::ranges::max_element(
        rows, [](const CShortInterval& a, const CShortInterval& b) { return a.Begin < b.Begin; });
    if (top - row.End > 4 * textHeight)
        return false;

    CLines found;
    lines->GetObjectsIntersectingRect({left, row.Begin, right, row.End}, found);
    RemoveIf(found,
        [](const CLineFragment* line) { return line->GetRect().IsEmpty() || line->GetTextQuality() < MinLineQuality; });
    if (found.IsEmpty() || std::ranges::any_of(found, [](const CLineFragment* line) { return line->IsInverted(); }))
        return false;

    // From the lowest one up, without a gap of nearly two lines.
    found.QuickSort([](const CLineFragment* a, const CLineFragment* b) { return a->GetBottom() > b->GetBottom(); });
    const int height = found[0]->GetRect().Height();
    for (int i = 1; i < found.Size(); i++) {
        if (10 * CalculateVertGap(found[i - 1]->GetRect(), found[i]->GetRect()) > 18 * height) {
            found.SetSize(i);
            break;
        }
    }
    if (isTitleSeparated(found, labelsRect) || !isTitlePlace(axis, axisRect, UniteRects(found)))
        return false;

    CIntervals textRows;
    projectLines(found, isDigitalPage, textRows);
    if (textRows.Size() > MaxTitleRows)
        return false;
    SortRectObjectsByTop(found);
    for (CLineFragment* line : found)
        title.AddLine(line);
    return true;
}

// Does a rule run between the title and the labels, or between two of its lines? They come from the lowest one up.
bool CAxisScaleFinder::isTitleSeparated(const CLines& list, const CSRect& labelsRect) const {
    const int maxLength = ConvertPointsToPixels(7, resolution);
    CSRect lower = labelsRect;
    for (const CLineFragment* line : list) {
        const CSRect upper = isDigitalPage ? line->CalculateRoughKernelRect() : line->GetRect();
        const CSRect between(
            std::min(upper.Left, lower.Left), line->GetBottom(), std::max(upper.Right, lower.Right), lower.Top);
        lower = ReplaceExtentAlong(upper, true, line->GetTop(), line->GetBottom());
        if (between.IsEmpty())
            continue;
        Kst::CArray<CSeparatorVariant> separators;
        CollectBarSeparators(*objects, between, false, true, separators);
        if (separators.IsEmpty())
            continue;
        CIntervals rules;
        for (const CSeparatorVariant& separator : separators)
            rules.Add(GetExtentAcross(separator.GetRect(), true));
        MergeIntervals(rules, ConvertPointsToPixels(1, resolution));
        if (std::ranges::any_of(rules, [maxLength](const CShortInterval& rule) { return rule.Length() > maxLength; }))
            return true;
    }
    return false;
}

// Whether a title may stand there: not far beyond the labels and the axis, nor over the whole frame.
bool CAxisScaleFinder::isTitlePlace(
    const CAxisHypothesis& axis, const CSRect& axisRect, const CSRect& titleRect) const {
    const CSRect& labelsRect = axis.Labels.Rect;
    const int outside = axis.IsLowSide() ? labelsRect.Left - titleRect.Left : titleRect.Right - labelsRect.Right;
    const int inside = axis.IsLowSide() ? titleRect.Right - axisRect.Right : axisRect.Left - titleRect.Left;
    const CSRect& frame = chart.GetFrame().Box.Rect;
    const bool isOverWholeFrame =
        chart.HasFrame() && titleRect.Left <= frame.Left - textHeight && titleRect.Right >= frame.Right + textHeight;
    return outside < 4 * textHeight && inside < 18 * textHeight && !isOverWholeFrame;
}

}
