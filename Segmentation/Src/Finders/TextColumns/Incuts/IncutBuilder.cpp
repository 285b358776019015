#include "Finders/TextColumns/Incuts/IncutBuilder.h"

#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

const CQuality MaxDoubtfulLineQuality = 895; // such a line may be something else

constexpr int MaxTextToNoise = 128;
constexpr int MuchMore = 4;
constexpr int ClearlyMore = 3;
const Kst::rational LargerGap(3, 2);

int getLongerSide(const CSRect& rect) {
    return std::max(rect.Width(), rect.Height());
}

// How much area of some objects lies left of one edge, and how much right of another.
struct CSideAreas {
    long long Left = 0;
    long long Right = 0;

    void Add(const CSRect& rect, int leftEdge, int rightEdge) {
        const long long height = rect.Height();
        Left += height * std::max(0, std::min<int>(rect.Right, leftEdge) - rect.Left);
        Right += height * std::max(0, rect.Right - std::max<int>(rect.Left, rightEdge));
    }
};

// The side that has more noise and less text than the other one. The widths are those of the column on both sides.
TIncutSide chooseSide(const CSideAreas& text, const CSideAreas& noise, long long leftWidth, long long rightWidth) {
    if (text.Left + text.Right > MaxTextToNoise * (noise.Left + noise.Right))
        return IS_None;
    if (text.Right > MuchMore * noise.Right && noise.Left > MuchMore * text.Left)
        return IS_Left;
    if (text.Left > MuchMore * noise.Left && noise.Right > MuchMore * text.Right)
        return IS_Right;

    if (text.Right * leftWidth > 2 * text.Left * rightWidth && noise.Left * rightWidth > 2 * noise.Right * leftWidth)
        return IS_Left;
    if (text.Left * rightWidth > 2 * text.Right * leftWidth && noise.Right * leftWidth > 2 * noise.Left * rightWidth)
        return IS_Right;

    const long long forRight = text.Left * noise.Right;
    const long long forLeft = noise.Left * text.Right;
    if (forRight != 0 && forLeft > ClearlyMore * forRight)
        return IS_Left;
    if (forLeft != 0 && forRight > ClearlyMore * forLeft)
        return IS_Right;
    if (forRight != 0) {
        const bool isRight = forLeft == 0 && text.Left > MuchMore * noise.Left && text.Left > MuchMore * text.Right;
        return isRight ? IS_Right : IS_None;
    }
    const bool isLeft = forLeft != 0 && text.Right > MuchMore * noise.Right && text.Right > MuchMore * text.Left;
    return isLeft ? IS_Left : IS_None;
}

}

CSideTexts FindSideTexts(const CIncutsSearch& search, const CSRect& rect) {
    const CSRect leftBand = search.GetLeftBand(rect);
    const CSRect rightBand = search.GetRightBand(rect);
    CSideTexts result;
    const auto add = [&](const CSRect& text) {
        if (text.Top < rect.Top || text.Bottom > rect.Bottom)
            return;
        result.Left.UnionRect(IntersectRects(text, leftBand));
        result.Right.UnionRect(IntersectRects(text, rightBand));
    };
    const auto addFragment = [&](const CWordFragment& fragment) {
        if (getLongerSide(fragment.GetRect()) >= search.LineHeight / 2)
            add(fragment.GetRect());
    };
    for (const Kst::CPtr<CLineDocumentModelObject>& line : search.Lines->Lines) {
        if (line->GetBaseLine() <= rect.Top)
            continue;
        if (line->GetUpperLine() >= rect.Bottom)
            break;
        for (const Kst::CPtr<CWordFragment>& fragment : line->GetFragments())
            addFragment(*fragment);
    }
    for (const Kst::CPtr<CDropCapDocumentModelObject>& dropCap : search.Lines->DropCaps)
        add(dropCap->GetRect());
    for (const Kst::CPtr<CWordFragment>& fragment : search.Lines->Fragments) {
        if (fragment->GetTop() >= rect.Bottom)
            break;
        addFragment(*fragment);
    }
    return result;
}

bool CIncutBuilder::Build(const CIncutCandidate& candidate, TIncutSource source, CTextColumnIncut& incut) const {
    const bool needsContent = source == IS_SeparatorBox || source == IS_VerticalSplit || source == IS_WhiteSeparator;
    if (needsContent && !hasContent(candidate))
        return false;
    if (search.Lines != nullptr && !hasTextBeside(candidate))
        return false;
    incut.AddSource(source);
    if (candidate.IsBox && search.HasPass(IS_SeparatorBox) && buildBox(candidate, incut))
        return true;
    return buildAtSide(candidate, candidate.Side, incut) || buildAtSide(candidate, findSideByText(candidate), incut) ||
        buildAtSide(candidate, findSideByGaps(candidate), incut);
}

// Whether the candidate holds something that is no text of the column: rows without lines, a drop capital, noise, or a
// doubtful line.
bool CIncutBuilder::hasContent(const CIncutCandidate& candidate) const {
    if (search.Lines == nullptr || candidate.IsBox)
        return true;
    const CSRect& rect = candidate.Rect;
    const CExtractedLines& lines = *search.Lines;
    const auto isInRows = [&rect](
                              const CShortInterval& rows) { return rows.Begin < rect.Bottom && rect.Top < rows.End; };
    const auto isOnCandidate = [&rect](const auto& object) { return DoRectsOverlap(object->GetRect(), rect); };
    if (std::ranges::any_of(lines.EmptyKernels, isInRows) || std::ranges::any_of(lines.DropCaps, isOnCandidate))
        return true;
    long long noiseArea = 0;
    for (const Kst::CPtr<CWordFragment>& fragment : lines.Fragments) {
        if (isOnCandidate(fragment))
            noiseArea += fragment->GetRect().Area();
    }
    const int point = ConvertPointsToPixels(1, search.ExtractedObjects.GetResolution());
    if (noiseArea > static_cast<long long>(search.LineHeight) * search.LineHeight + 1 + point)
        return true;
    return std::ranges::any_of(lines.Lines, [&rect](const Kst::CPtr<CLineDocumentModelObject>& line) {
        const CSRect& lineRect = line->GetRect();
        const bool isInside = lineRect.Left >= rect.Left && lineRect.Right <= rect.Right;
        return lineRect.Top >= rect.Top && lineRect.Bottom <= rect.Bottom && !isInside &&
            OverlapHorizontally(lineRect, rect) && line->GetQuality() <= MaxDoubtfulLineQuality;
    });
}

// Whether text stands beside the candidate: on one side at least for a box, on both for everything else.
bool CIncutBuilder::hasTextBeside(const CIncutCandidate& candidate) const {
    const CSRect& rect = candidate.Rect;
    if (rect.Left <= search.ColumnRect.Left || rect.Right >= search.ColumnRect.Right)
        return false;
    const CSideTexts texts = FindSideTexts(search, rect);
    const int minHeight = (search.SizeFactor * search.LineHeight).Round();
    const auto isHigh = [minHeight](const CSRect& text) { return text.Height() >= minHeight; };
    if (candidate.IsBox)
        return !(texts.Left.IsEmpty() && texts.Right.IsEmpty()) && (isHigh(texts.Left) || isHigh(texts.Right));
    return !texts.Left.IsEmpty() && !texts.Right.IsEmpty() && isHigh(texts.Left) && isHigh(texts.Right);
}

bool CIncutBuilder::isWidthAllowed(int width, int candidateWidth) const {
    return width - candidateWidth >= search.MinWidth && width <= search.MaxWidth &&
        width >= search.WidthRatio * candidateWidth;
}

// Whether one fragment makes up most of what stands in the rectangle and nearly fills its height.
bool CIncutBuilder::isSingleFragment(const CSRect& rect) const {
    auto fragments = search.ExtractedObjects.GetWordFragments().FindInRect(rect);
    long long area = 0;
    long long largestArea = 0;
    int height = 0;
    for (const CWordFragment* fragment : fragments) {
        const CSRect& fragmentRect = fragment->GetRect();
        if (!rect.IncludesRect(fragmentRect))
            continue;
        area += fragmentRect.Area();
        if (fragmentRect.Area() > largestArea) {
            largestArea = fragmentRect.Area();
            height = std::max(height, fragmentRect.Height());
        }
    }
    return largestArea > 2 * area / 3 + 1 && height >= 7 * rect.Height() / 8 - 1;
}

bool CIncutBuilder::buildBox(const CIncutCandidate& candidate, CTextColumnIncut& incut) const {
    incut.SetFromSeparatorBox(true); // also when it is built in another way
    const CSRect rect = IntersectRects(candidate.Rect, search.ColumnRect);
    if (rect.IsEmpty() || !isWidthAllowed(rect.Width(), 0))
        return false;
    TIncutSide side = IS_None;
    if (search.Lines != nullptr) {
        const CSideTexts texts = FindSideTexts(search, candidate.Rect);
        const long long muchText = static_cast<long long>(candidate.Rect.Height()) * search.LineHeight;
        if (texts.Left.Area() > muchText && texts.Right.Area() > muchText)
            return false;
        if (texts.Left.Area() < texts.Right.Area())
            side = IS_Left;
        else if (texts.Right.IsEmpty())
            side = IS_Right;
    }
    incut.SetRect(rect);
    incut.SetWidth(rect.Width());
    incut.SetLeft(side == IS_Left);
    incut.SetRight(side == IS_Right);
    return true;
}

// Makes an incut that reaches from the edge of the column over the candidate.
bool CIncutBuilder::buildAtSide(const CIncutCandidate& candidate, TIncutSide side, CTextColumnIncut& incut) const {
    if (side == IS_None)
        return false;
    const CSRect& column = search.ColumnRect;
    CSRect rect(column.Left, std::max(column.Top, candidate.Rect.Top), column.Right,
        std::min(column.Bottom, candidate.Rect.Bottom));
    if (side == IS_Left)
        rect.Right = candidate.Rect.Right;
    else
        rect.Left = candidate.Rect.Left;
    const int width = rect.Width();
    const int candidateWidth = candidate.Rect.Width();
    if (!isWidthAllowed(width, candidateWidth))
        return false;
    if (candidate.IsBar) {
        rect.UnionRect(candidate.Rect);
        if (candidate.TopLimit != -1)
            rect.Top = static_cast<short>(candidate.TopLimit);
        if (candidate.BottomLimit != -1)
            rect.Bottom = static_cast<short>(candidate.BottomLimit);
    }
    if (rect.IsEmpty())
        return false;
    incut.SetRect(rect);
    incut.SetWidth(width - candidateWidth);
    incut.SetLeft(side == IS_Left);
    incut.SetRight(side == IS_Right);
    incut.SetSingleObject(isSingleFragment(rect));
    return true;
}

bool CIncutBuilder::BuildAtEdge(const CSRect& objectRect, TIncutSide side, CTextColumnIncut& incut) const {
    const CSRect& column = search.ColumnRect;
    const CSRect rect(side == IS_Left ? column.Left : objectRect.Left, std::max(column.Top, objectRect.Top),
        side == IS_Left ? objectRect.Right : column.Right, std::min(column.Bottom, objectRect.Bottom));
    if (rect.IsEmpty() || rect.Width() < search.MinWidth || rect.Width() > search.MaxWidth)
        return false;
    incut.SetRect(rect);
    incut.SetWidth(rect.Width());
    incut.SetLeft(side == IS_Left);
    incut.SetRight(side == IS_Right);
    incut.SetSingleObject(isSingleFragment(rect));
    return true;
}

// The side with the noise, while the other one has the lines of the column.
TIncutSide CIncutBuilder::findSideByText(const CIncutCandidate& candidate) const {
    if (!search.HasPass(IS_NoiseCluster))
        return IS_None;
    Kst::Check(search.Lines != nullptr);
    const CSRect& rect = candidate.Rect;
    const CSRect& column = search.ColumnRect;
    CSideAreas text;
    CSideAreas noise;
    CSideAreas outside;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : search.Lines->Lines) {
        if (line->GetBaseLine() <= rect.Top)
            continue;
        if (line->GetUpperLine() >= rect.Bottom)
            break;
        text.Add(line->GetRect(), rect.Left, rect.Right);
        outside.Add(line->GetRect(), column.Left, column.Right);
    }
    for (const Kst::CPtr<CWordFragment>& fragment : search.Lines->Fragments) {
        if (fragment->GetBottom() <= rect.Top)
            continue;
        if (fragment->GetTop() >= rect.Bottom)
            break;
        noise.Add(fragment->GetRect(), rect.Left, rect.Right);
        outside.Add(fragment->GetRect(), column.Left, column.Right);
    }

    if ((outside.Left == 0) != (outside.Right == 0))
        return outside.Left == 0 ? IS_Right : IS_Left;
    return chooseSide(text, noise, rect.Left - column.Left, column.Right - rect.Right);
}

// The side that is set off from the text above and below it.
TIncutSide CIncutBuilder::findSideByGaps(const CIncutCandidate& candidate) const {
    if (!search.HasPass(IS_GapBalance))
        return IS_None;
    Kst::Check(search.Lines != nullptr);
    const CSRect& rect = candidate.Rect;
    const CSRect& column = search.ColumnRect;
    const CSRect leftBand(column.Left, column.Top, rect.Left, column.Bottom);
    const CSRect rightBand(rect.Right, column.Top, column.Right, column.Bottom);
    const int leftAbove = measureWhiteGap(leftBand, rect.Top);
    const int leftBelow = measureWhiteGap(leftBand, rect.Bottom);
    const int rightAbove = measureWhiteGap(rightBand, rect.Top);
    const int rightBelow = measureWhiteGap(rightBand, rect.Bottom);
    const int left = leftAbove + leftBelow;
    const int right = rightAbove + rightBelow;
    if ((left == 0) != (right == 0))
        return left == 0 ? IS_Right : IS_Left;
    if (leftAbove > LargerGap * rightAbove && leftBelow > LargerGap * rightBelow)
        return IS_Left;
    if (rightAbove > LargerGap * leftAbove && rightBelow > LargerGap * leftBelow)
        return IS_Right;
    if (left > MuchMore * right)
        return IS_Left;
    return right > MuchMore * left ? IS_Right : IS_None;
}

// The white around a height, between the text of the band above and below it; 0 at the ends of the band.
int CIncutBuilder::measureWhiteGap(const CSRect& band, int y) const {
    int above = band.Top;
    int below = band.Bottom;
    const auto add = [&](const CSRect& rect, int top, int bottom) {
        if (!DoRectsOverlap(rect, band))
            return;
        if (bottom <= y)
            above = std::max(above, bottom);
        if (top >= y)
            below = std::min(below, top);
    };
    for (const Kst::CPtr<CLineDocumentModelObject>& line : search.Lines->Lines)
        add(line->GetRect(), line->GetUpperLine(), line->GetBaseLine());
    for (const Kst::CPtr<CWordFragment>& fragment : search.Lines->Fragments)
        add(fragment->GetRect(), fragment->GetTop(), fragment->GetBottom());
    return above == band.Top || below == band.Bottom ? 0 : std::max(0, below - above);
}

}
