#include <PunctuationLinePositioner.h>

#include <FuzzyInterval.h>
#include <IntervalTools.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <TextExtents.h>
#include <WordFragment.h>

#include <algorithm>
#include <climits>

namespace Folian {

namespace {

using CFuzzyInterval = CFuzzyIntervalBase<int>;

CFuzzyInterval shift(const CFuzzyInterval& interval, int distance) {
    return {interval.SupportBegin + distance, interval.CoreBegin + distance, interval.CoreEnd + distance,
        interval.SupportEnd + distance};
}

// A mark as the line sees it. The runs are counts of black runs: those across the text are as many as a filled mark
// is thick, those along it as many as it is long.
struct CShape {
    int Thickness;
    int Length;
    int BlackPixels;
    int RunsAcross;
    int RunsAlong;

    CShape(const CSRect& rect, const CRasterCounters& counters, bool isVertical)
        : Thickness(GetExtentAcross(rect, isVertical).Length()),
          Length(GetExtentAlong(rect, isVertical).Length()),
          BlackPixels(counters.BlackPixels),
          RunsAcross(isVertical ? counters.ColumnRuns : counters.RowRuns),
          RunsAlong(isVertical ? counters.RowRuns : counters.ColumnRuns) {}

    long long GetArea() const { return static_cast<long long>(Thickness) * Length; }

    bool IsUprightStroke() const {
        return Thickness <= 6 * Length && 13 * Length <= 18 * Thickness && 3 * GetArea() <= 10LL * BlackPixels &&
            4 * Thickness <= 5 * RunsAcross && 5 * RunsAcross <= 7 * Thickness && RunsAlong <= 2 * Length;
    }

    bool IsDash() const {
        return 3 * Thickness <= 2 * Length && GetArea() <= 2LL * BlackPixels && RunsAcross < 4 * Thickness &&
            9 * Length <= 10 * RunsAlong && 10 * RunsAlong <= 11 * Length;
    }
};

bool isQuote(const CSRect& rect, const CRasterObjectInfo& info, bool isVertical) {
    const CShape shape(rect, info, isVertical);
    if (shape.Thickness > 2 * shape.Length || shape.Thickness < shape.Length / 2 || info.Holes > 0 ||
        5 * shape.RunsAlong > 6 * shape.Length + 1 || 5 * shape.Length > 6 * shape.RunsAlong + 1)
        return false;
    const Kst::CArray<Kst::CPtr<CRasterComponent>>& strokes = info.GetComponents();
    return (strokes.Size() == 1 || strokes.Size() == 2) &&
        std::ranges::all_of(strokes, [&](auto& s) { return CShape(s->GetRect(), *s, isVertical).IsUprightStroke(); });
}

// Estimates a word's place in one line. Each kind of mark is rated by its thickness and by the places of its edges
// across the text; a kind replaces another one only when it fits better.
class CLinePositioner {
public:
    CLinePositioner(int start, int end, const CWordFragment& word, bool isVertical)
        : start(start),
          end(end),
          height(end - start),
          word(word),
          info(word.GetRasterInfo()),
          isVertical(isVertical),
          top(GetExtentAcross(word.GetRect(), isVertical).Begin),
          bottom(GetExtentAcross(word.GetRect(), isVertical).End),
          thickness(bottom - top) {}

    CPunctuationLinePosition EstimateAtStart() const {
        const CFuzzyInterval topPlace = getStartPlace();
        const CQuality topQuality = topPlace.CalculateQuality(top);
        const CPunctuationLinePosition dot = estimateDotAtStart();
        if (topQuality == CQuality::WorstQuality)
            return dot;
        CPunctuationLinePosition best = estimateStrokes(
            TPunctuationPosition::Start, TPunctuationMarkKind::HighStroke, topQuality, shift(topPlace, height / 2));
        if (dot.Quality > best.Quality)
            return dot;
        useFallback(best, topQuality);
        return best;
    }

    CPunctuationLinePosition EstimateAtEnd() const {
        const CFuzzyInterval topPlace(
            end - 2 * height / 3 - height / 4, end - height / 3, end + height / 4, end + height / 2);
        const CQuality topQuality = topPlace.CalculateQuality(top);
        if (topQuality == CQuality::WorstQuality)
            return {TPunctuationMarkKind::Other, TPunctuationPosition::End};
        CPunctuationLinePosition best = estimateStrokes(
            TPunctuationPosition::End, TPunctuationMarkKind::LowStroke, topQuality, shift(topPlace, height / 2));
        if (IsDotFragment(word)) {
            improve(best, TPunctuationMarkKind::Dot,
                rateDotThickness() * topQuality * shift(topPlace, height / 4).CalculateQuality(bottom));
        }
        useFallback(best, topQuality);
        return best;
    }

    CPunctuationLinePosition EstimateInside() const {
        const CFuzzyInterval middlePlace(start - height / 4, start + height / 3, end - height / 3, end + height / 4);
        const CQuality middleQuality = middlePlace.CalculateQuality((top + bottom) / 2);
        CPunctuationLinePosition best{TPunctuationMarkKind::Other, TPunctuationPosition::Middle};
        if (middleQuality == CQuality::WorstQuality)
            return best;
        if (info != nullptr && CShape(word.GetRect(), *info, isVertical).IsDash()) {
            const int length = GetExtentAlong(word.GetRect(), isVertical).Length();
            improve(best, TPunctuationMarkKind::Dash,
                rateThickness(height / 20, height / 4, height / 3) * middleQuality *
                    RisingQuality(length, {-thickness, 4 * thickness}));
        }
        if (IsDotFragment(word)) {
            improve(
                best, TPunctuationMarkKind::Dot, rateThickness(height / 10, height, 11 * height / 10) * middleQuality);
        }
        if (IsColonShape(word)) {
            improve(best, TPunctuationMarkKind::Colon,
                rateThickness(height / 3, height, 3 * height / 2 + 1) * middleQuality);
        }
        useFallback(best, middleQuality);
        return best;
    }

private:
    const int start;
    const int end;
    const int height; // of the band
    const CWordFragment& word;
    const CRasterObjectInfo* const info;
    const bool isVertical;
    const int top; // top and bottom are those of a horizontal line
    const int bottom;
    const int thickness;

    // Where a mark above the letters begins.
    CFuzzyInterval getStartPlace() const {
        return {start - 3 * height / 2, start - height, start - height / 4, start + height / 4};
    }

    CQuality rateThickness(int coreBegin, int coreEnd, int supportEnd) const {
        return CFuzzyInterval(0, coreBegin, coreEnd, supportEnd).CalculateQuality(thickness);
    }
    CQuality rateDotThickness() const { return rateThickness(height / 10, height / 3, height / 2); }

    static void improve(CPunctuationLinePosition& best, TPunctuationMarkKind kind, CQuality quality) {
        if (quality > best.Quality) {
            best.Kind = kind;
            best.Quality = quality;
        }
    }

    CPunctuationLinePosition estimateStrokes(TPunctuationPosition position, TPunctuationMarkKind strokeKind,
        CQuality topQuality, const CFuzzyInterval& bottomPlace) const {
        CPunctuationLinePosition best{TPunctuationMarkKind::Other, position};
        if (info == nullptr)
            return best;
        const CQuality quality =
            rateThickness(height / 4, 3 * height / 4, height) * topQuality * bottomPlace.CalculateQuality(bottom);
        if (CShape(word.GetRect(), *info, isVertical).IsUprightStroke())
            improve(best, strokeKind, quality);
        if (isQuote(word.GetRect(), *info, isVertical))
            improve(best, TPunctuationMarkKind::Quote, quality);
        return best;
    }

    // Dots of letters lie closer to the band than quotes do.
    CPunctuationLinePosition estimateDotAtStart() const {
        if (!IsDotFragment(word))
            return {TPunctuationMarkKind::Other, TPunctuationPosition::Start};
        const CFuzzyInterval topPlace = shift(getStartPlace(), 3 * height / 4);
        const CFuzzyInterval bottomPlace = shift(topPlace, height / 4);
        return {TPunctuationMarkKind::Dot, TPunctuationPosition::Start,
            topPlace.CalculateQuality(top) * bottomPlace.CalculateQuality(bottom) * rateDotThickness()};
    }

    // A mark of no known shape may still be one when it is small and meets the band.
    void useFallback(CPunctuationLinePosition& best, CQuality placeQuality) const {
        const bool isPossible = 10 * thickness >= height && thickness <= height && top < end && bottom >= start;
        if (best.Quality == CQuality::WorstQuality && isPossible)
            best.Quality = CQuality(word.GetSecondQuality().ToInt() >> 1) * placeQuality;
    }
};

CQuality calculateUnderlineShapeQuality(const CWordFragment& candidate, const CSRect& lineRect) {
    const CSRect& rect = candidate.GetRect();
    const bool isVertical = candidate.IsVertical();
    const CShortInterval across = GetExtentAcross(rect, isVertical);
    const CShortInterval along = GetExtentAlong(rect, isVertical);
    const CShortInterval lineAcross = GetExtentAcross(lineRect, isVertical);
    const CShortInterval lineAlong = GetExtentAlong(lineRect, isVertical);
    const CRasterObjectInfo* const info = candidate.GetRasterInfo();
    const int thinSide = std::min(rect.Width(), rect.Height());
    if (thinSide < 1 || along.Length() < 3 * across.Length() || (info != nullptr && info->Holes > 0) ||
        candidate.GetQuality() != CQuality::WorstQuality || along.Begin < lineAlong.Begin ||
        along.End > lineAlong.End || across.Begin < lineAcross.End)
        return CQuality::WorstQuality;

    const int height = lineAcross.Length();
    const CQuality aspectQuality = RisingQuality(std::max(rect.Width(), rect.Height()) / thinSide, {2, 5});
    const CQuality thicknessQuality = FallingQuality(across.Length(), {height / 10, height / 3});
    const CQuality distanceQuality = FallingQuality(across.Begin - lineAcross.End, {height / 5, height / 2});
    return aspectQuality * (thicknessQuality * distanceQuality);
}

CQuality calculateUnderlineNeighbourhoodQuality(
    const CWordFragment& candidate, const Kst::CArray<Kst::CPtr<CWordFragment>>& words, const CSRect& lineRect) {
    const bool isVertical = candidate.IsVertical();
    const CShortInterval across = GetExtentAcross(candidate.GetRect(), isVertical);
    const CShortInterval along = GetExtentAlong(candidate.GetRect(), isVertical);
    int covered = 0;
    int gapAbove = INT_MAX;
    int gapBelow = INT_MAX;
    for (const Kst::CPtr<CWordFragment>& word : words) {
        const CShortInterval wordAcross = GetExtentAcross(word->GetRect(), isVertical);
        const CShortInterval wordAlong = GetExtentAlong(word->GetRect(), isVertical);
        covered += GetCommonLength(along, wordAlong);
        const bool isAbove = (wordAcross.Begin + wordAcross.End) / 2 < (across.Begin + across.End) / 2;
        int& gap = isAbove ? gapAbove : gapBelow;
        gap = std::min(gap, CalculateGap(across.Begin, across.End, wordAcross.Begin, wordAcross.End));
    }
    const int length = along.Length();
    const int height = GetExtentAcross(lineRect, isVertical).Length();
    return FallingQuality(covered, {length / 5, length}) * FallingQuality(gapAbove, {0, height}) *
        FallingQuality(gapBelow, {0, height});
}

}

CPunctuationLinePosition EstimatePunctuationLinePosition(
    int start, int end, const CWordFragment& word, bool isVertical, bool isCjk) {
    const int height = end - start;
    const int marginBefore = std::max(1, isCjk ? height / 8 : 3 * height / 2);
    const int marginAfter = std::max(1, isCjk ? height / 8 : (height + 3) / 4);
    const int wordStart = GetExtentAcross(word.GetRect(), isVertical).Begin;
    if (wordStart < start - marginBefore || wordStart > end + marginAfter)
        return {};

    const CLinePositioner positioner(start, end, word, isVertical);
    CPunctuationLinePosition best = positioner.EstimateAtStart();
    for (const CPunctuationLinePosition& other : {positioner.EstimateAtEnd(), positioner.EstimateInside()}) {
        if (other.Quality > best.Quality)
            best = other;
    }
    return best;
}

bool EstimateWordPositionByKernel(int start, int end, const CWordFragment& word, CQuality& quality) {
    const int upper = word.GetUpperLine();
    const int base = word.GetBaseLine();
    if (word.GetKernelHeight() == -1 || start >= end || upper >= base)
        return false;
    const int overlap = std::max(0, std::min(end, base) - std::max(start, upper));
    quality = std::max(CQuality(overlap, base - upper), CQuality(overlap, end - start)) * word.GetSecondQuality();
    return true;
}

bool IsDotShape(const CSRect& rect, const CRasterCounters& counters) {
    const int width = rect.Width();
    const int height = rect.Height();
    if (width <= 2 || height <= 2) {
        if (height > 2 * width || width > 2 * height)
            return false;
    } else if (width < 4 || height < 4) {
        if (5 * width < 3 * height || 5 * height < 3 * width)
            return false;
    }
    return 2 * width < 3 * height && 2 * height < 3 * width && rect.Area() <= 2LL * counters.BlackPixels &&
        4 * height <= 5 * counters.RowRuns && 5 * counters.RowRuns <= 8 * height &&
        5 * counters.ColumnRuns <= 8 * width;
}

bool IsDotFragment(const CWordFragment& word) {
    return word.GetRasterInfo() != nullptr && IsDotShape(word.GetRect(), *word.GetRasterInfo());
}

bool IsColonShape(const CWordFragment& word) {
    const CRasterObjectInfo* const info = word.GetRasterInfo();
    const int width = word.GetRect().Width();
    const int height = word.GetRect().Height();
    if (info == nullptr || height < 2 * width || info->Holes > 0 || 5 * info->ColumnRuns > 12 * width + 1 ||
        10 * width > 6 * info->ColumnRuns + 1 || info->GetComponents().Size() != 2)
        return false;
    const auto areAlike = [](int a, int b) { return 5 * a <= 6 * b + 1 && 5 * b <= 6 * a + 1; };
    return std::ranges::all_of(info->GetComponents(), [&](auto& dot) {
        return areAlike(dot->GetRect().Width(), dot->GetRect().Height()) && areAlike(dot->GetRect().Width(), width);
    });
}

bool IsDashShape(const CSRect& rect, const CRasterObjectInfo& info) {
    return CShape(rect, info, false).IsDash();
}

CQuality CalculateUnderlineQuality(
    const CWordFragment& candidate, const Kst::CArray<Kst::CPtr<CWordFragment>>& words, const CSRect& lineRect) {
    const CQuality quality = calculateUnderlineShapeQuality(candidate, lineRect);
    if (quality == CQuality::WorstQuality)
        return quality;
    return quality * calculateUnderlineNeighbourhoodQuality(candidate, words, lineRect);
}

}
