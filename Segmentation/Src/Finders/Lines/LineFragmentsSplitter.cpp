// Each cut makes two parts, which are looked at again. First the widest gap is tried: it must be wide for the letters and
// stand out among the others. Then come the gaps near the ends, where marks, badly read words or words that reach out of
// the rows of the others are cut off. At last the letters at an end may stand on an upper and a base line of their own,
// which tells two lines apart even without a wide gap.

#include "Finders/Lines/LineFragmentsSplitter.h"
#include <algorithm>
#include <Histogram.h>
#include <IntervalTools.h>
#include <LineFragment.h>
#include <RectTools.h>
#include <Rounding.h>

#include <cstdlib>
#include <span>
#include <utility>

namespace Folian {

namespace {

using CWordPointers = Kst::CFastArray<CWordFragment*, 32>;
using CGaps = Kst::CFastArray<CShortInterval, 32>;
using CNumbers = Kst::CFastArray<int, 64>;

constexpr int MinGap = 3;
constexpr int LineTolerance = 1; // of letters that stand on the same line

struct CKernelLines {
    int Upper = 0;
    int Base = 0;

    int Height() const { return Base - Upper; }
};

struct CParts {
    Kst::CPtr<CLineFragment> First;
    Kst::CPtr<CLineFragment> Second;

    explicit operator bool() const { return First.Ptr() != nullptr; }
};

int getMiddle(const CShortInterval& interval) {
    return (interval.Begin + interval.End) / 2;
}

// The letters of a word without its dots and accents.
template <class Visitor> void visitTallComponents(const CWordFragment& word, Visitor visit) {
    const CRasterObjectInfo* const rasterInfo = word.GetRasterInfo();
    if (rasterInfo == nullptr)
        return;
    for (const Kst::CPtr<CRasterComponent>& component : rasterInfo->GetComponents()) {
        if (4 * component->GetRect().Height() >= word.GetRect().Height())
            visit(component->GetRect());
    }
}

CKernelLines getEdges(const CSRect& rect) {
    return {rect.Top, rect.Bottom};
}

// Where the letters of words begin and end. The words come one by one.
class CLetterEdges {
public:
    void Add(const CWordFragment& word) {
        if (word.GetRasterInfo() == nullptr)
            add(word.GetRect());
        visitTallComponents(word, [&](const CSRect& rect) {
            if (4 * rect.Height() > word.GetRect().Height())
                add(rect);
        });
    }

    // The rectangle is that of the words.
    CKernelLines CalculateKernelLines(const CSRect& rect) const {
        if (tops.IsEmpty())
            return getEdges(rect);
        const CKernelLines lines = {
            GetQuantileOfSorted(tops, Kst::rational(2, 3)), GetQuantileOfSorted(bottoms, Kst::rational(1, 3))};
        return 4 * lines.Height() < rect.Height() ? getEdges(rect) : lines;
    }

private:
    // Both are sorted.
    CNumbers tops;
    CNumbers bottoms;

    void add(const CSRect& rect) {
        insert(rect.Top, tops);
        insert(rect.Bottom, bottoms);
    }
    static void insert(int value, CNumbers& values) {
        values.InsertAt(
            value, static_cast<int>(std::upper_bound(values.begin(), values.end(), value) - values.begin()));
    }
};

CKernelLines calculateKernelLinesByQuantiles(const CLineFragment& fragment) {
    CLetterEdges letters;
    for (const Kst::CPtr<CWordFragment>& word : fragment.GetWordFragments())
        letters.Add(*word);
    return letters.CalculateKernelLines(fragment.GetRect());
}

// The row near which most letters begin; -1 when no two do.
int findCommonTop(const CLineFragment& fragment) {
    const CSRect& rect = fragment.GetRect();
    Kst::CArray<int> counts;
    counts.SetSize(rect.Height());
    for (const Kst::CPtr<CWordFragment>& word : fragment.GetWordFragments()) {
        visitTallComponents(*word, [&](const CSRect& component) {
            if (component.Top >= rect.Top && component.Top < rect.Bottom)
                counts[component.Top - rect.Top]++;
        });
    }

    int bestRow = -1;
    int bestCount = 1;
    for (int row = 0; row < counts.Size(); row++) {
        int count = 0;
        for (int i = std::max(row - LineTolerance, 0); i <= std::min(row + LineTolerance, counts.Size() - 1); i++)
            count += counts[i];
        if (count > bestCount) {
            bestRow = row;
            bestCount = count;
        }
    }
    return bestRow == -1 ? -1 : rect.Top + bestRow;
}

CKernelLines calculateKernelLinesByHistogram(const CLineFragment& fragment) {
    const int upper = findCommonTop(fragment);
    if (upper == -1)
        return getEdges(fragment.GetRect());
    CNumbers bottoms;
    for (const Kst::CPtr<CWordFragment>& word : fragment.GetWordFragments()) {
        if (word->GetRasterInfo() == nullptr)
            continue;
        for (const Kst::CPtr<CRasterComponent>& component : word->GetRasterInfo()->GetComponents()) {
            if (std::abs(component->GetTop() - upper) <= LineTolerance)
                bottoms.Add(component->GetBottom());
        }
    }
    const int base = CalculateQuantile(bottoms, Kst::rational(1, 3));
    return base > upper ? CKernelLines{upper, base} : getEdges(fragment.GetRect());
}

bool areKernelLinesDifferent(const CKernelLines& a, const CKernelLines& b, int tolerance) {
    Kst::Check(a.Height() > 0 && b.Height() > 0);
    const int upperShift = std::abs(a.Upper - b.Upper);
    const int baseShift = std::abs(a.Base - b.Base);
    const bool isNested =
        (a.Upper <= b.Upper && b.Base <= a.Base) || (b.Upper <= a.Upper && a.Base <= b.Base); // also when one is equal
    if (isNested || std::max(upperShift, baseShift) < tolerance || upperShift + baseShift < 2 * tolerance)
        return false;
    const int overlap = std::max(std::min(a.Base, b.Base) - std::max(a.Upper, b.Upper), 0);
    return 4 * overlap <= 3 * (std::max(a.Base, b.Base) - std::min(a.Upper, b.Upper));
}

void findGaps(const CLineFragment& fragment, CGaps& gaps) {
    CGaps extents;
    for (const Kst::CPtr<CWordFragment>& word : fragment.GetWordFragments())
        extents.Add({word->GetLeft(), word->GetRight()});
    MergeIntervals(extents, 0);
    for (int i = 1; i < extents.Size(); i++) {
        const CShortInterval gap(extents[i - 1].End, extents[i].Begin);
        if (gap.Length() >= MinGap)
            gaps.Add(gap);
    }
}

CParts splitAtGap(const CLineFragment& fragment, const CShortInterval& gap) {
    CParts parts;
    fragment.SplitAtPosition(getMiddle(gap), parts.First, parts.Second);
    Kst::Check(parts.First && parts.Second);
    return parts;
}

void getSortedWidths(const CGaps& gaps, CNumbers& widths) {
    for (const CShortInterval& gap : gaps)
        widths.Add(gap.Length());
    widths.QuickSort();
}

// Whether a gap is clearly wider than the next smaller one.
bool standsOut(int width, int otherWidth) {
    return 115 * otherWidth < 100 * width;
}

// A gap that is wide for the letters, or at least for the other gaps.
const CShortInterval* findWidestGap(const CGaps& gaps, int kernelHeight) {
    if (gaps.IsEmpty())
        return nullptr;
    const CShortInterval* const widest = std::ranges::max_element(
        gaps, [](const CShortInterval& a, const CShortInterval& b) { return a.Length() < b.Length(); });
    const int width = widest->Length();
    if (width > 3 * kernelHeight)
        return widest;
    if (2 * width <= 3 * kernelHeight)
        return nullptr;
    CNumbers widths;
    getSortedWidths(gaps, widths);
    const bool isClear =
        widths.Size() == 1 || standsOut(width, widths[widths.Size() - 2]) || 2 * GetMedianOfSorted(widths) < width;
    return isClear ? widest : nullptr;
}

// The words between a gap and the end of the fragment, and the others.
class CEndPart {
public:
    CEndPart(const CLineFragment& fragment, const CShortInterval& gap, bool isLeft)
        : distance(isLeft ? gap.Begin - fragment.GetLeft() : fragment.GetRight() - gap.End) {
        const int middle = getMiddle(gap);
        for (const Kst::CPtr<CWordFragment>& word : fragment.GetWordFragments())
            ((word->GetRight() < middle) == isLeft ? endWords : mainWords).Add(word.Ptr());
        Kst::Check(!endWords.IsEmpty() && !mainWords.IsEmpty());
    }

    // Made of marks or of doubtful words.
    bool IsDistinct(int kernelHeight) const {
        long long area = 0;
        long long marksArea = 0;
        long long poorArea = 0;
        for (const CWordFragment* word : endWords) {
            const long long wordArea = word->GetRect().Area();
            area += wordArea;
            if (word->GetSecondQuality() >= 512)
                marksArea += wordArea;
            else if (word->GetQuality() < 409)
                poorArea += wordArea;
        }
        return 3 * marksArea > area || (3 * poorArea > area && 2 * distance < 3 * kernelHeight);
    }

    // How the end part reaches over the rows of the others.
    struct CProtrusion {
        bool IsAny = false;
        bool IsLarge = false;
        bool IsTwoSided = false;
    };
    CProtrusion GetProtrusion() const {
        const CShortInterval endExtent = getVertExtent(endWords);
        const CShortInterval mainExtent = getVertExtent(mainWords);
        const int above = std::max(mainExtent.Begin - endExtent.Begin, 0);
        const int below = std::max(endExtent.End - mainExtent.End, 0);
        return {above + below > 0, 5 * (above + below) > mainExtent.Length(), above > 0 && below > 0};
    }

private:
    const int distance; // of the gap from the end of the fragment
    CWordPointers endWords;
    CWordPointers mainWords;

    static CShortInterval getVertExtent(const CWordPointers& words) {
        const CSRect rect = UniteRects(words);
        Kst::Check(!rect.IsEmpty());
        return {rect.Top, rect.Bottom};
    }
};

bool isWidestOfSeveral(const CShortInterval& gap, const CGaps& gaps) {
    if (gaps.Size() < 3)
        return false;
    CNumbers widths;
    getSortedWidths(gaps, widths);
    const int secondWidth = widths[widths.Size() - 2];
    return gap.Length() == widths.Last() && secondWidth < gap.Length() &&
        (gaps.Size() > 5 || standsOut(gap.Length(), secondWidth));
}

bool isEndSeparate(
    const CLineFragment& fragment, const CShortInterval& gap, const CGaps& gaps, int kernelHeight, bool isLeft) {
    const int distance = isLeft ? gap.Begin - fragment.GetLeft() : fragment.GetRight() - gap.End;
    if (5 * gap.Length() < 2 * kernelHeight && 2 * distance <= kernelHeight)
        return false;
    const CEndPart end(fragment, gap, isLeft);
    const bool isDistinct = end.IsDistinct(kernelHeight);
    if (isDistinct && (2 * gap.Length() > 3 * kernelHeight || isWidestOfSeveral(gap, gaps)))
        return true;

    const CEndPart::CProtrusion protrusion = end.GetProtrusion();
    if (!protrusion.IsAny)
        return false;
    const bool isClear = protrusion.IsLarge || protrusion.IsTwoSided;
    const int width = fragment.GetRect().Width();
    if (isDistinct)
        return width > 10 * kernelHeight || isClear;
    if (distance > 2 * kernelHeight && !protrusion.IsLarge)
        return false;
    return width > 20 * kernelHeight || (width > 10 * kernelHeight && isClear);
}

// Looks at the gaps near the ends of the fragment, from outside to inside.
const CShortInterval* findGapNearEnds(const CLineFragment& fragment, const CGaps& gaps, int kernelHeight) {
    const auto isNearEnd = [&](int distance) {
        return distance < 4 * kernelHeight && 4 * distance < fragment.GetRect().Width();
    };
    for (const CShortInterval& gap : gaps) {
        if (!isNearEnd(gap.Begin - fragment.GetLeft()))
            break;
        if (isEndSeparate(fragment, gap, gaps, kernelHeight, true))
            return &gap;
    }
    for (int i = gaps.Size() - 1; i >= 0 && isNearEnd(fragment.GetRight() - gaps[i].End); i--) {
        if (isEndSeparate(fragment, gaps[i], gaps, kernelHeight, false))
            return &gaps[i];
    }
    return nullptr;
}

// Whether at least three letters stand on each of the lines.
bool areKernelLinesConfirmed(std::span<const CWordFragment* const> words, const CKernelLines& lines) {
    int upperCount = 0;
    int baseCount = 0;
    for (const CWordFragment* word : words) {
        visitTallComponents(*word, [&](const CSRect& rect) {
            upperCount += std::abs(rect.Top - lines.Upper) <= LineTolerance;
            baseCount += std::abs(rect.Bottom - lines.Base) <= LineTolerance;
        });
    }
    return upperCount >= 3 && baseCount >= 3;
}

// The shortest row of words at an end of the fragment that stands on lines of its own; empty when there is none.
CShortInterval findEndPartWithOwnLines(
    const CLineFragment& fragment, const CKernelLines& lines, int tolerance, bool isLeft) {
    CWordPointers words;
    for (const Kst::CPtr<CWordFragment>& word : fragment.GetWordFragments())
        words.Add(word.Ptr());
    words.QuickSort([isLeft](const CWordFragment* a, const CWordFragment* b) {
        return isLeft ? a->GetLeft() < b->GetLeft() : a->GetRight() > b->GetRight();
    });

    CSRect part;
    CLetterEdges letters;
    for (int i = 0; i + 1 < words.Size(); i++) {
        part.UnionRect(words[i]->GetRect());
        letters.Add(*words[i]);
        if (part.Width() < 7 * lines.Height())
            continue;
        if (part.Left <= fragment.GetLeft() && part.Right >= fragment.GetRight())
            break;
        const CKernelLines partLines = letters.CalculateKernelLines(part);
        if (areKernelLinesDifferent(lines, partLines, tolerance) &&
            areKernelLinesConfirmed({words.begin(), words.begin() + i + 1}, partLines))
            return {part.Left, part.Right};
    }
    return {};
}

// The cut that leaves the smallest rectangles.
CParts splitAtBestGap(const CLineFragment& fragment, const CGaps& gaps) {
    CParts bestParts;
    long long bestArea = 0;
    for (const CShortInterval& gap : gaps) {
        CParts parts = splitAtGap(fragment, gap);
        const long long area = parts.First->GetRect().Area() + parts.Second->GetRect().Area();
        if (!bestParts || area < bestArea) {
            bestParts = std::move(parts);
            bestArea = area;
        }
    }
    return bestParts;
}

// Parts words that stand on lines of their own from an end of the fragment. They come second.
CParts splitOffEndWithOwnLines(const CLineFragment& fragment, const CGaps& gaps, int tolerance) {
    const CKernelLines lines = calculateKernelLinesByHistogram(fragment);
    Kst::Check(lines.Height() > 0);
    const CShortInterval left = findEndPartWithOwnLines(fragment, lines, tolerance, true);
    const CShortInterval right = findEndPartWithOwnLines(fragment, lines, tolerance, false);
    const CShortInterval& span = right.IsEmpty() || (!left.IsEmpty() && left.Length() < right.Length()) ? left : right;
    if (span.IsEmpty())
        return {};

    CParts parts = splitAtBestGap(fragment, gaps);
    const auto holdsSpan = [&span](const CLineFragment& part) {
        return part.GetLeft() <= span.Begin && span.End <= part.GetRight();
    };
    if (holdsSpan(*parts.First))
        std::swap(parts.First, parts.Second);
    else if (!holdsSpan(*parts.Second))
        return {};

    const int restWidth = parts.First->GetRect().Width();
    if (restWidth < 7 * lines.Height() || parts.Second->GetRect().Width() > 2 * restWidth)
        return {};
    const CKernelLines restLines = calculateKernelLinesByHistogram(*parts.First);
    const bool isRestOnLines = std::abs(restLines.Upper - lines.Upper) <= LineTolerance &&
        std::abs(restLines.Base - lines.Base) <= LineTolerance;
    if (!isRestOnLines || !areKernelLinesDifferent(lines, calculateKernelLinesByHistogram(*parts.Second), tolerance))
        return {};
    return parts;
}

CParts trySplit(const CLineFragment& fragment, int tolerance) {
    if (fragment.IsVertical() || fragment.GetWordFragments().Size() < 2 || fragment.GetTextQuality() < 256)
        return {};
    const int kernelHeight = calculateKernelLinesByQuantiles(fragment).Height();
    Kst::Check(kernelHeight > 0);
    CGaps gaps;
    findGaps(fragment, gaps);
    if (gaps.IsEmpty())
        return {};
    const CShortInterval* gap = findWidestGap(gaps, kernelHeight);
    if (gap == nullptr)
        gap = findGapNearEnds(fragment, gaps, kernelHeight);
    return gap != nullptr ? splitAtGap(fragment, *gap) : splitOffEndWithOwnLines(fragment, gaps, tolerance);
}

void splitFragment(CLineFragment* fragment, int tolerance, CLineFragmentsSplitter::CFragments& result) {
    if (const CParts parts = trySplit(*fragment, tolerance)) {
        splitFragment(parts.First.Ptr(), tolerance, result);
        splitFragment(parts.Second.Ptr(), tolerance, result);
    } else {
        result.Add(fragment);
    }
}

}

CLineFragmentsSplitter::CLineFragmentsSplitter(const CFragments& fragments, int resolution)
    : fragments(fragments), kernelTolerance(std::max(Round(resolution / 100.0), 2)) {
}

void CLineFragmentsSplitter::Split(CFragments& result) const {
    Kst::Check(result.IsEmpty());
    for (const Kst::CPtr<CLineFragment>& fragment : fragments)
        splitFragment(fragment.Ptr(), kernelTolerance, result);
}

}
