/*
 * Creates the bound between two columns near a position x inside a rectangle. With fewer than two
 * words it is a straight line; otherwise a high black separator is followed, and failing that a
 * line is traced through the white, starting from a white separator or the widest gap. Each way
 * yields a region that makeBound cuts to its rows and builds into the bound. The result can be
 * null, for instance when the traced bound is too poor.
 */
#include "IntercolumnBoundCreator.h"

#include "CorridorTracer.h"
#include <algorithm>
#include <RectObjects.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr CQuality MaxBadQuality = 256;

// The pixels of a line through the points. Between two bends it crosses the whole white, so that no row is without
// pixels.
Kst::CPtr<Image::IRegion> createLineRegion(const Kst::CArray<CSPoint>& line) {
    Kst::CArray<Kst::CRect> rects;
    for (int i = 1; i < line.Size(); i++) {
        // The right side is exclusive, so a vertical piece is one pixel wide: from (40, 0) to (40,
        // 100) covers x 40-41, and on to (46, 130) covers 40-47.
        const auto [left, right] = std::minmax(line[i - 1].X, line[i].X);
        rects.Add(Kst::CRect(left, line[i - 1].Y, right + 1, line[i].Y));
    }
    return CreateRegionFromRects(rects);
}

// Fills rows without pixels like the row above them, and extends the region to the rows [top, bottom).
void fillRows(int top, int bottom, Image::IRegion& region) {
    const Kst::CRect rect = region.GetBoundingRect();
    // Spans a row from its first run to its last: runs 10-14 and 20-25 give 10-25. The row must
    // have a run, which the top row of the bounding rectangle of a region that is not empty has.
    const auto getSpan = [&region](int y) {
        const Image::CRleRun* run = region.GetRowRuns(y);
        const int begin = run->Start;
        while (run[1] != Image::RleRowEnd)
            run++;
        return Kst::CRect(begin, y, run->End, y + 1);
    };
    // Collected first and united at the end, because the loop still reads the rows of the region.
    Kst::CArray<Kst::CRect> rects;
    Kst::CRect span = getSpan(rect.Top);
    rects.Add(Kst::CRect(span.Left, top, span.Right, rect.Top));
    for (int y = rect.Top; y < rect.Bottom; y++) {
        if (*region.GetRowRuns(y) != Image::RleRowEnd)
            span = getSpan(y);
        else
            rects.Add(Kst::CRect(span.Left, y, span.Right, y + 1));
    }
    rects.Add(Kst::CRect(span.Left, rect.Bottom, span.Right, bottom));
    region.Unite(*CreateRegionFromRects(rects));
}

// Rates a white separator as a boundary: it should lie near x and be as high as the text.
CQuality scoreWhiteSeparator(const CWhiteSeparator& separator, int x, int textTop, int textBottom, int wordGap) {
    const CSRect& rect = separator.GetRect();
    const int textHeight = textBottom - textTop;
    // Nearness falls from 1 at the separator to 0 at three word gaps. With a word gap of 10 and a
    // separator that begins 12 to the right of x, it is 18/30. Within the separator both
    // differences are at most 0 and are clamped to 0.
    const int reach = 3 * wordGap;
    const int distance = std::clamp(std::max(rect.Left - x, x - rect.Right), 0, reach);
    const CQuality nearness(reach - distance, reach);
    return separator.GetQuality() * nearness | CQuality(std::min(rect.Height(), textHeight), textHeight);
}

}

CIntercolumnBoundCreator::CIntercolumnBoundCreator(int resolution, bool hasWideSpacing)
    : resolution(resolution), hasWideSpacing(hasWideSpacing) {
}

Kst::CPtrOwner<CIntercolumnsBound> CIntercolumnBoundCreator::CreateBound(int x, const CSRect& rect,
    const Kst::CArray<CWordFragment*>& words, const Kst::CArray<CWhiteSeparator*>& vertWhiteSeparators,
    const Kst::CArray<CBlackSeparator*>& vertBlackSeparators, const Kst::CArray<CSeparatorVariant>& horzSeparators,
    const CPageTextMeasures& measures) const {
    Kst::Check(measures.TextHeight >= 1 && measures.LineGap >= 1 && measures.WordGap >= 1);
    // The order of the words matters later: findBestWhiteSeparator takes the top of the text from
    // the first word and the bottom from the last.
    Kst::Check(rect.Left < x && x < rect.Right && IsSortedByPosition(words, true));
    const CSource source = {x, rect, words, vertWhiteSeparators, vertBlackSeparators, horzSeparators, measures};
    if (words.Size() < 2)
        return createStraightBound(source);
    Kst::CPtrOwner<CIntercolumnsBound> bound = createSeparatorBound(source);
    return bound ? std::move(bound) : createTracedBound(source);
}

// Makes a bound that goes straight down at x, or beside a single word that stands there.
Kst::CPtrOwner<CIntercolumnsBound> CIntercolumnBoundCreator::createStraightBound(const CSource& source) const {
    const CSRect& rect = source.Rect;
    int x = source.X;
    if (!source.Words.IsEmpty()) {
        const CSRect& word = source.Words[0]->GetRect();
        if (word.Left < x && x < word.Right) {
            // The line moves to the side with more room: in a rectangle 0-100 with a word at 20-60
            // and x at 40, 20 < 40 and x becomes 61. If the word fills that side up to the edge, x
            // stays.
            if (word.Left - rect.Left < rect.Right - word.Right)
                x = word.Right < rect.Right ? word.Right + 1 : x;
            else
                x = rect.Left < word.Left ? word.Left - 1 : x;
        }
    }
    return makeBound(source, *CreateRegion({x, rect.Top, x + 1, rect.Bottom}), false, rect.Top, rect.Bottom);
}

Kst::CPtrOwner<CIntercolumnsBound> CIntercolumnBoundCreator::createSeparatorBound(const CSource& source) const {
    const CBlackSeparator* highest = nullptr;
    for (const CBlackSeparator* const separator : source.VertBlackSeparators) {
        if (DoRectsOverlap(separator->GetRect(), source.Rect) &&
            (highest == nullptr || separator->GetRect().Height() > highest->GetRect().Height()))
            highest = separator;
    }
    // Too short a separator does not decide the bound; at a resolution of 300 it needs 300 rows.
    // Null sends CreateBound on to tracing.
    if (highest == nullptr || highest->GetRect().Height() < resolution)
        return {};
    const Kst::CPtr<Image::IRegion> region = collectSeparatorRegion(source, *highest);
    // Bars go in before the rows are filled, so that their own pixels, not copies of the row
    // above, shape the bound where they stand.
    addBars(source, *region);
    fillRows(source.Rect.Top, source.Rect.Bottom, *region);
    return makeBound(source, *region, true, source.Rect.Top, source.Rect.Bottom);
}

// Answers the region of the separator with those beside it, above and below.
Kst::CPtr<Image::IRegion> CIntercolumnBoundCreator::collectSeparatorRegion(
    const CSource& source, const CBlackSeparator& separator) const {
    const int reach = std::max(1, resolution / 40);
    // Can start empty, since the given separator is in the same list and the loop adds it too.
    const Kst::CPtr<Image::IRegion> region = CreateRegion();
    CSRect rect = separator.GetRect();
    for (const CBlackSeparator* const other : source.VertBlackSeparators) {
        const CSRect& otherRect = other->GetRect();
        // At a resolution of 300 the reach is 7: beside a separator at 100-104, one that begins at
        // 110 is taken, one at 111 is not. The range widens with each one taken.
        if (otherRect.Left - reach < rect.Right && rect.Left < otherRect.Right + reach) {
            region->Unite(*other->GetRegion());
            rect.UnionRect(otherRect);
        }
    }
    return region;
}

// Adds the pieces of the rule that were taken for letters.
void CIntercolumnBoundCreator::addBars(const CSource& source, Image::IRegion& region) const {
    const int maxWidth = std::max(2, resolution / 30);
    Kst::CRect rect = region.GetBoundingRect();
    for (const CWordFragment* const word : source.Words) {
        // A bar must be narrow and at least four times as high as wide: at a resolution of 300, 8
        // by 32 passes, 8 by 31 and anything wider than 10 do not.
        const Kst::CRect wordRect = word->GetRect();
        if (wordRect.Left >= rect.Right || rect.Left >= wordRect.Right || wordRect.Width() > maxWidth ||
            4 * wordRect.Width() > wordRect.Height())
            continue;
        // A copy, because cutting changes the region. A rule may lean, so the bar is compared with
        // the rule's position in nearby rows; where no part is near, the overlap with the whole
        // range is enough.
        const Kst::CPtr<Image::IRegion> nearPart = region.Copy();
        nearPart->IntersectRect({rect.Left, wordRect.Top - resolution, rect.Right, wordRect.Bottom + resolution});
        const Kst::CRect nearRect = nearPart->GetBoundingRect();
        if (nearPart->IsEmpty() || (wordRect.Left < nearRect.Right && nearRect.Left < wordRect.Right)) {
            region.Unite(*word->GetRegion());
            rect.UnionRect(wordRect);
        }
    }
}

Kst::CPtrOwner<CIntercolumnsBound> CIntercolumnBoundCreator::createTracedBound(const CSource& source) const {
    CCorridorTracer tracer(source.Rect, source.X, source.Words, source.Measures, hasWideSpacing);
    if (const CWhiteSeparator* const separator = findBestWhiteSeparator(source))
        tracer.TraceFromWhiteSeparator(*separator);
    else
        tracer.TraceFromWidestGap();

    const Kst::CPtr<Image::IRegion> corridor = createLineRegion(tracer.GetLine());
    Kst::CPtrOwner<CIntercolumnsBound> bound = makeBound(source, *corridor, false, tracer.GetTop(), tracer.GetBottom());
    // Here a poor result is dropped, unlike bounds from a black separator or a straight line,
    // which are not tested for quality.
    if (!bound || bound->GetQuality() <= MaxBadQuality)
        return {};
    return bound;
}

const CWhiteSeparator* CIntercolumnBoundCreator::findBestWhiteSeparator(const CSource& source) {
    const int textTop = source.Words.First()->GetTop();
    const int textBottom = source.Words.Last()->GetBottom();
    const CWhiteSeparator* best = nullptr;
    CQuality bestScore = CQuality::WorstQuality;
    for (const CWhiteSeparator* const separator : source.VertWhiteSeparators) {
        if (separator->GetLeft() > source.Rect.Right || separator->GetRight() < source.Rect.Left)
            continue;
        const CQuality score = scoreWhiteSeparator(*separator, source.X, textTop, textBottom, source.Measures.WordGap);
        // A separator whose score is no better than the worst quality is not taken, so null can
        // come back even when some lie in the rectangle; tracing then starts from the widest gap.
        if (score > bestScore) {
            best = separator;
            bestScore = score;
        }
    }
    return best;
}

// Makes a bound of the corridor in the rows [top, bottom). Null when nothing of it lies there.
Kst::CPtrOwner<CIntercolumnsBound> CIntercolumnBoundCreator::makeBound(
    const CSource& source, const Image::IRegion& corridor, bool isFromSeparator, int top, int bottom) {
    const Kst::CRect rect = corridor.GetBoundingRect();
    if (std::max(top, rect.Top) >= std::min(bottom, rect.Bottom))
        return {};
    Kst::CPtrOwner<CIntercolumnsBound> bound(new CIntercolumnsBound(corridor, isFromSeparator));
    // Rows are cut off but not added: a corridor in rows 20-90 with limits 0 and 80 keeps 20-80.
    if (bound->GetTop() < top)
        bound->SetTop(top);
    if (bottom < bound->GetBottom())
        bound->SetBottom(bottom);
    bound->Build(
        {source.Rect.Left, source.Rect.Right}, source.Words, source.VertWhiteSeparators, source.HorzSeparators);
    return bound;
}

}
