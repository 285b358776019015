/*
 * Turns the vertical separators of one kind into candidates for cutting a part off a text column.
 * A separator is first tested on its own, by its quality and by the noise, shading or text beside
 * it. Then the horizontal rules that meet it are gathered in a frame, which fixes the side of the
 * cut and may still rule the separator out. A frame that passes yields the rect, the side and the
 * rows where the cut may end. Bars have to be found before the limits, since a limit is looked for
 * behind the bar at that end.
 */
#include "Finders/TextColumns/Incuts/SeparatorCandidates.h"

#include <algorithm>
#include <cmath>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

const CQuality MinSeparatorQuality = 512;
const CQuality MinWordQuality = 512;
const CQuality MaxMarkQuality = 204;

// Asked of a side whose text weighs less than one full line of the column.
constexpr int MinTextRows = 2;
constexpr int MinBarLength = 6; // thicknesses of what it meets, or half line heights for one further away
// With a thickness of 4 a bar may be up to 12 away from the separator.
constexpr int MaxBarDistance = 3; // thicknesses

// The sum keeps the half that a division would lose, so it must be compared with another sum or
// with 2 * x. A word from 10 to 15 gives 25 and so lies to the right of x = 12, for which 24 is
// compared.
int getMiddleTimesTwo(int begin, int end) {
    return begin + end;
}

// Answers the area of the word. Text that was read badly counts for less.
long long weighWord(const CWordFragment& word) {
    // One part in 32 counts whatever the quality, the rest in proportion to it. Of an area of
    // 3200, 100 is sure and 3100 is scaled.
    const long long area = word.GetRect().Area();
    const long long sureArea = area / 32;
    return sureArea + word.GetQuality().Scale(area - sureArea);
}

// The thickness of a separator, rounded: its black pixels by their runs.
int getTolerance(int blackPixels, int runs) {
    // 300 black pixels in 100 runs give 3. Without runs the answer is 0, so that nothing is
    // divided by zero and no margin is added.
    return runs > 0 ? Round(static_cast<double>(blackPixels) / runs) : 0;
}

}

CIncutCandidates CSeparatorCandidatesFinder::Find(TSeparatorKind kind) const {
    const CSeparators separators = collectSeparators(kind);
    CIncutCandidates candidates;
    for (int i = separators.Size() - 1; i >= 0; i--) {
        CFrame frame;
        frame.Separator = separators[i];
        // Both calls of findBars fill the same frame, so a black bar on one side and a dotted bar
        // on the other rule the separator out. hasTextBehindBars needs the side and the bars they
        // leave there.
        if (!isRejected(separators[i]) && findBars(SK_Black, frame) && findBars(SK_Dotted, frame) &&
            !hasTextBehindBars(frame))
            candidates.Add(createCandidate(frame));
    }
    return candidates;
}

CSeparatorCandidatesFinder::CSeparators CSeparatorCandidatesFinder::collectSeparators(TSeparatorKind kind) const {
    CSeparators separators;
    CollectSeparatorVariantsOfSecondSet(search.ExtractedObjects, search.ColumnRect, {kind}, separators);
    // Goes backwards, so that a deletion does not move the entries still to be tested.
    for (int i = separators.Size() - 1; i >= 0; i--) {
        const CSeparatorVariant& separator = separators[i];
        // The separators were collected by the bounding rect of the column, which may hold more
        // than the column itself. A black one is tested as an object, the others by their rects.
        const bool isInColumn = kind == SK_Black
            ? DoesObjectIntersectRegion(*separator.GetBlackSeparator(), search.Column)
            : search.Column.IntersectsRect(separator.GetRect());
        if (!isInColumn)
            separators.DeleteAt(i);
    }
    return separators;
}

// The order of the tests matters. Noise beside the separator lets it through before its quality is
// asked for, and the edge of a shaded area lets a gradient through without text on both sides.
// Each later test sees just what the earlier ones left undecided.
bool CSeparatorCandidatesFinder::isRejected(const CSeparatorVariant& separator) const {
    if (search.Lines != nullptr && !separator.IsGradient() && isBesideNoise(separator))
        return false;
    if (separator.GetQuality() < MinSeparatorQuality)
        return true;
    if (separator.IsGradient() && isEdgeOfShadedArea(separator))
        return false;
    if (!isBetweenTexts(separator))
        return true;
    // Dots too far apart make no line. With a line height of 20 a period of 31 still passes and 32
    // does not.
    return separator.IsDotted() && separator.GetDottedSeparator()->CalculateDotPeriod() > 3 * search.LineHeight / 2 + 1;
}

// Whether there is noise on one side of the separator alone, the one that is not much wider: a picture beside the text.
bool CSeparatorCandidatesFinder::isBesideNoise(const CSeparatorVariant& separator) const {
    // Relies on search.Lines, which the caller has checked for null.
    bool isAnyLeft = false;
    bool isAnyRight = false;
    for (const Kst::CPtr<CWordFragment>& fragment : search.Lines->Fragments) {
        const CSRect& rect = fragment->GetRect();
        const long long minArea = static_cast<long long>(search.LineHeight) * search.LineHeight;
        // Specks and thin strokes do not count, nor does anything that sticks out above or below
        // the separator. With a line height of 20 a fragment needs an area of 400 and a shorter
        // side of 10.
        if (rect.Area() < minArea || std::min(rect.Width(), rect.Height()) < search.LineHeight / 2 ||
            rect.Top < separator.GetTop() || rect.Bottom > separator.GetBottom())
            continue;
        // A fragment that reaches across the separator sets both flags, and the answer is then
        // false.
        isAnyLeft |= rect.Left < separator.GetRight();
        isAnyRight |= rect.Right > separator.GetLeft();
    }
    if (isAnyLeft == isAnyRight)
        return false;
    const int leftWidth = separator.GetLeft() - search.ColumnRect.Left;
    const int rightWidth = search.ColumnRect.Right - separator.GetRight();
    // The side with the noise must be less than one and a half times as wide as the other. Against
    // 100 on the other side, 140 passes (280 < 300) and 150 does not.
    return isAnyLeft ? 2 * leftWidth < 3 * rightWidth : 2 * rightWidth < 3 * leftWidth;
}

// Whether the text on exactly one side stands in a single shaded area that ends at the separator.
bool CSeparatorCandidatesFinder::isEdgeOfShadedArea(const CSeparatorVariant& separator) const {
    const CRectangularObjects& shadedAreas = search.ExtractedObjects.GetImageAreas();
    if (shadedAreas.IsEmpty() || search.Column.IsEmpty())
        return false;
    // A band counts as shaded when the rect around its words meets exactly one shaded area, and
    // that area does not run past the separator on both sides. An area that does so has no edge
    // here.
    const auto isShaded = [&](const CSRect& band) {
        const Kst::CPtr<Image::IRegion> region = search.Column.Copy();
        region->IntersectRect(band);
        auto words = search.ExtractedObjects.GetWordFragments().FindInRect(CSRect(region->GetBoundingRect()));
        auto areas = shadedAreas.FindInRect(UniteRects(words));
        return areas.Size() == 1 &&
            !(separator.GetLeft() > areas.First()->GetLeft() && separator.GetRight() < areas.First()->GetRight());
    };
    return isShaded(search.GetLeftBand(separator.GetRect())) != isShaded(search.GetRightBand(separator.GetRect()));
}

// The heavier side needs a third of a full line, and each side needs either a full line or enough
// separate rows. In a column 600 wide with a line height of 20 a full line weighs 12000, so one
// side must reach 4000. A side below 12000 can still pass with two rows.
bool CSeparatorCandidatesFinder::isBetweenTexts(const CSeparatorVariant& separator) const {
    const CShortInterval rows(separator.GetTop(), separator.GetBottom());
    const Kst::CPtr<Image::IRegion> region = search.Column.Copy();
    // Only the rows of the separator count, as the column may be narrower there than its bounding
    // rect.
    region->IntersectRect({search.ColumnRect.Left, rows.Begin, search.ColumnRect.Right, rows.End});
    const long long lineArea = static_cast<long long>(region->GetBoundingRect().Width()) * search.LineHeight;
    const int x = separator.GetCenterX();
    const CTextWeights weights = weighTexts(rows, x);
    return std::max(weights.Left, weights.Right) >= lineArea / 3 &&
        (weights.Left >= lineArea || countTextRows(rows, x, IS_Left) >= MinTextRows) &&
        (weights.Right >= lineArea || countTextRows(rows, x, IS_Right) >= MinTextRows);
}

CSeparatorCandidatesFinder::CTextWeights CSeparatorCandidatesFinder::weighTexts(
    const CShortInterval& rows, int x) const {
    Kst::CFastArray<const CWordFragment*, 256> words;
    search.ExtractedObjects.GetWordFragments().GetObjectsInHorzStrip(rows.Begin, rows.End, words);
    CTextWeights weights;
    for (const CWordFragment* word : words) {
        const CSRect& rect = word->GetRect();
        // Words that begin above the rows are left out, while those that begin inside and end
        // below still count.
        if (rect.Top < rows.Begin || !search.Column.ContainsRect(rect))
            continue;
        // A word goes as a whole to the side of its middle. One centred exactly on x goes to
        // neither.
        const int middle = getMiddleTimesTwo(rect.Left, rect.Right);
        if (middle < 2 * x)
            weights.Left += weighWord(*word);
        else if (middle > 2 * x)
            weights.Right += weighWord(*word);
    }
    return weights;
}

// Counts rows of surely read words on one side. Words no wider than one and a half times their
// height are passed over, as are those whose second quality is too high.
int CSeparatorCandidatesFinder::countTextRows(const CShortInterval& rows, int x, TIncutSide side) const {
    Kst::CFastArray<const CWordFragment*, 256> words;
    search.ExtractedObjects.GetWordFragments().GetObjectsInHorzStrip(rows.Begin, rows.End, words);
    Kst::CArray<CShortInterval> textRows;
    for (const CWordFragment* word : words) {
        const CSRect& rect = word->GetRect();
        const int middle = getMiddleTimesTwo(rect.Left, rect.Right);
        if (rect.Top < rows.Begin || !search.Column.ContainsRect(rect) ||
            (side == IS_Left ? middle >= 2 * x : middle <= 2 * x) || word->GetQuality() < MinWordQuality ||
            word->GetSecondQuality() > MaxMarkQuality || 2 * rect.Width() <= 3 * rect.Height())
            continue;
        // Just the middle third of a word stands for its row, so that lines which touch or overlap
        // a little stay apart. Words at 100 to 130 and 125 to 155 give 110 to 120 and 135 to 145,
        // which are two rows.
        const CShortInterval row(rect.Top + rect.Height() / 3, rect.Bottom - rect.Height() / 3);
        if (!row.IsEmpty())
            textRows.Add(row);
    }
    MergeIntervals(textRows, 0);
    return textRows.Size();
}

// Completes a frame by the horizontal rules that run from its separator. False when a separator crosses that of the
// frame, or when bars run to both sides.
bool CSeparatorCandidatesFinder::findBars(TSeparatorKind kind, CFrame& frame) const {
    const CSRect& rect = frame.Separator.GetRect();
    const int width = rect.Width();
    CSRect nearRect = rect;
    if (frame.Separator.IsBlack()) {
        // A black separator is searched with a margin, so that a bar which stops just short of it
        // is found too. Without raster information, or for another kind, the bare rect is used.
        if (const CRasterObjectInfo* const info = frame.Separator.GetBlackSeparator()->GetRasterInfo()) {
            nearRect.InflateRect(MaxBarDistance * getTolerance(info->BlackPixels, info->RowRuns),
                MaxBarDistance * getTolerance(info->BlackPixels, info->ColumnRuns));
        }
    }
    CSeparators bars;
    CollectSeparatorVariantsOfFirstSet(
        search.ExtractedObjects, nearRect, kind == SK_Black, kind == SK_Dotted, false, bars);
    for (const CSeparatorVariant& bar : bars) {
        const CSRect& barRect = bar.GetRect();
        const int thickness = barRect.Height();
        // True when the bar sticks out by more than the separator's width on the left and on the
        // right. The second term is doubled because it is measured from the right edge and so
        // includes that width.
        const bool goesOnBothSides = barRect.Right - rect.Right > width && rect.Right - barRect.Left > 2 * width;
        const bool isInTheMiddle =
            barRect.Bottom - rect.Top > 2 * thickness && rect.Bottom - barRect.Top > 2 * thickness;
        // One unfit bar rules out the whole frame, not just itself. A separator 4 wide needs bars
        // at least 24 long, and a bar 3 thick needs a separator at least 18 high.
        if (goesOnBothSides || isInTheMiddle || barRect.Width() < MinBarLength * width ||
            rect.Height() < MinBarLength * thickness)
            return false;

        const bool isLeft = getMiddleTimesTwo(barRect.Left, barRect.Right) < getMiddleTimesTwo(rect.Left, rect.Right);
        const TIncutSide side = isLeft ? IS_Left : IS_Right;
        // The side outlives the call, so this also compares with bars of the kind searched before.
        if (frame.Side != IS_None && frame.Side != side)
            return false;
        frame.Side = side;
        const int middle = getMiddleTimesTwo(barRect.Top, barRect.Bottom);
        // The bar belongs to the nearer end, and of several at one end the widest is kept.
        const bool isTop = std::abs(middle - 2 * rect.Top) < std::abs(middle - 2 * rect.Bottom);
        CSeparatorVariant& place = isTop ? frame.TopBar : frame.BottomBar;
        if (place.IsEmpty() || barRect.Width() > place.GetWidth())
            place = bar;
    }
    return true;
}

// Whether there is text behind the bars of the frame, which reach as far as its text.
bool CSeparatorCandidatesFinder::hasTextBehindBars(const CFrame& frame) const {
    if (frame.Side == IS_None)
        return false;
    const int centre = frame.Separator.GetCenterX();
    // Moves out to the farthest reach of the two bars on their side. If it stays at the centre, no
    // bar reaches beyond it and there is nothing to test.
    int end = centre;
    for (const CSeparatorVariant& bar : {frame.TopBar, frame.BottomBar}) {
        if (!bar.IsEmpty())
            end = frame.Side == IS_Left ? std::min(end, bar.GetLeft()) : std::max(end, bar.GetRight());
    }
    if (end == centre)
        return false;
    // The words are split at the end of the bars instead of at the separator, so any weight on
    // that side is text the bars do not cover.
    const CTextWeights weights = weighTexts({frame.Separator.GetTop(), frame.Separator.GetBottom()}, end);
    return (frame.Side == IS_Left ? weights.Left : weights.Right) > 0;
}

CIncutCandidate CSeparatorCandidatesFinder::createCandidate(const CFrame& frame) const {
    CIncutCandidate candidate;
    candidate.Rect = frame.Separator.GetRect();
    if (frame.Separator.IsWhite()) { // its middle third
        // A gap 30 wide loses 10 on each side and keeps 10.
        const int width = candidate.Rect.Width();
        candidate.Rect.DeflateRect((width - (width - 1) / 3) / 2, 0);
    } else if (frame.Separator.IsDotted()) {
        candidate.Rect.InflateRect(0, search.LineHeight / 2);
    }
    candidate.Side = frame.Side;
    candidate.IsBar = frame.Separator.IsBlack() || frame.Separator.IsDotted();
    // Without bars the side is unknown, so no limits are set here.
    if (frame.Side != IS_None) {
        candidate.TopLimit = getLimit(frame, true);
        candidate.BottomLimit = getLimit(frame, false);
    }
    return candidate;
}

// White space near the end of the frame, or behind the bar there; -1 for none.
int CSeparatorCandidatesFinder::getLimit(const CFrame& frame, bool isTop) const {
    const CSRect& rect = frame.Separator.GetRect();
    const CSRect& column = search.ColumnRect;
    const int lineHeight = search.LineHeight;
    const CShortInterval zone =
        frame.Side == IS_Left ? CShortInterval(column.Left, rect.Left) : CShortInterval(rect.Right, column.Right);
    const CSeparatorVariant bar = findEndBar(frame, zone, isTop);
    // Without a bar the window reaches three lines outwards and two inwards from the end of the
    // separator. With a line height of 20 and a top at 500 that is 440 to 540.
    int top = isTop ? rect.Top - 3 * lineHeight : rect.Bottom - 2 * lineHeight;
    int bottom = isTop ? rect.Top + 2 * lineHeight : rect.Bottom + 3 * lineHeight;
    if (!bar.IsEmpty() && isTop) {
        // With a bar the search stays behind it, within three lines. The bar is clamped to the
        // column first, and the extra row keeps the window from being empty.
        const int end = std::max<int>(bar.GetTop(), column.Top);
        top = std::min(end, bar.GetTop() - 3 * lineHeight);
        bottom = end + 1;
    } else if (!bar.IsEmpty()) {
        const int end = std::min<int>(bar.GetBottom(), column.Bottom);
        top = end - 1;
        bottom = std::max(end, bar.GetBottom() + 3 * lineHeight);
    }
    return zone.IsEmpty() || top >= bottom ? -1 : findWhiteRow(CSRect(zone.Begin, top, zone.End, bottom), isTop);
}

// Answers the bar at an end of the frame: its own, else a long one near the end of the separator.
CSeparatorVariant CSeparatorCandidatesFinder::findEndBar(
    const CFrame& frame, const CShortInterval& zone, bool isTop) const {
    const CSeparatorVariant& ownBar = isTop ? frame.TopBar : frame.BottomBar;
    if (!ownBar.IsEmpty())
        return ownBar;
    // The window reaches three separator widths outwards, but not past the column, and about one
    // line inwards.
    const CSRect& rect = frame.Separator.GetRect();
    const int distance = MaxBarDistance * rect.Width();
    const int depth = search.LineHeight / 2 * 2;
    const int minLength = MinBarLength * (search.LineHeight / 2);
    const int top = isTop ? std::max<int>(search.ColumnRect.Top, rect.Top - distance) : rect.Bottom - depth;
    const int bottom = isTop ? rect.Top + depth : std::min<int>(search.ColumnRect.Bottom, rect.Bottom + distance);
    if (zone.IsEmpty() || top >= bottom)
        return {};
    CSeparators separators;
    CollectSeparatorVariantsOfFirstSet(
        search.ExtractedObjects, CSRect(zone.Begin, top, zone.End, bottom), {SK_Black, SK_Dotted}, separators);
    for (const CSeparatorVariant& separator : separators) {
        const int width = separator.GetWidth();
        // The bar must lie wholly within the window rows, and enough of it within the zone. With a
        // line height of 20 the least length is 60, and a bar 75 long needs an overlap of more
        // than 50. The first that fits is taken, not the longest.
        const int overlap = GetCommonLength(zone, {separator.GetLeft(), separator.GetRight()});
        if (width >= minLength && separator.GetTop() >= top && separator.GetBottom() <= bottom &&
            overlap > std::min(minLength, 2 * width / 3))
            return separator;
    }
    return {};
}

// The middle of the longest run of rows without words. Of equal runs that nearest to the inside of the frame counts.
int CSeparatorCandidatesFinder::findWhiteRow(const CSRect& rect, bool isTop) const {
    auto words = search.ExtractedObjects.GetWordFragments().FindInRect(rect);
    // One entry more than there are rows, since a word that ends at the bottom of the rect is
    // closed there.
    const int count = rect.Height() + 1;
    Kst::CFastArray<int, 256> coverage;
    coverage.SetSize(count);
    // Each word adds one at its top and takes one away at its bottom, clamped to the rect. The
    // running sum then tells how many words cover a row, and zero means white.
    for (const CWordFragment* word : words) {
        coverage[std::max<int>(word->GetTop(), rect.Top) - rect.Top]++;
        coverage[std::min<int>(word->GetBottom(), rect.Bottom) - rect.Top]--;
    }
    for (int i = 1; i < count; i++)
        coverage[i] += coverage[i - 1];

    int bestLength = 0;
    int reference = 0;
    if (isTop) {
        for (int start = 0; start < count - 1;) {
            int end = start;
            while (end < count - 1 && coverage[end] == 0)
                end++;
            // Equal runs replace earlier ones, so the lowest wins. In a window from 440 to 540
            // with a word at 460 to 470, the lower run of 70 rows begins at 470 and gives 505. If
            // no row is white, runs of length zero count and the last row is answered.
            if (end - start >= bestLength) {
                bestLength = end - start;
                reference = start;
            }
            start = end + 1;
        }
    } else {
        for (int end = count - 1; end > 0;) {
            int start = end - 1;
            while (start >= 0 && coverage[start] == 0)
                start--;
            if (end - start >= bestLength) {
                bestLength = end - start;
                reference = start - 1;
            }
            end = start - 1;
        }
    }
    return rect.Top + reference + bestLength / 2;
}

}
