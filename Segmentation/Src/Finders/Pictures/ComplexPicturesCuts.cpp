// Where an area can be cut between its pictures.

#include "Finders/PageCuts/RxycBlock.h"
#include "Finders/PageCuts/RxycCoverage.h"
#include "Finders/Pictures/ComplexPicturesSeedsCreator.h"
#include <algorithm>
#include <ArrayTools.h>
#include <Histogram.h>
#include <ImageWrapper.h>
#include <IntervalTools.h>
#include <Page.h>
#include <PageObjects.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Region.h>
#include <RegionTools.h>
#include <RleRows.h>
#include <TextExtents.h>

namespace Folian {

namespace {

// A strip has to be longer than this, not just as long, so at low resolutions the shortest cut is
// 4 pixels.
constexpr int MinCutLength = 3; // pixels, and at least a point
constexpr int MaxSpeckSize = 3; // pixels

// Both sides count, so a mark of 3 by 3 pixels is a speck while one of 2 by 10 is not.
bool isSpeck(const CSRect& rect) {
    return rect.Width() <= MaxSpeckSize && rect.Height() <= MaxSpeckSize;
}

// An empty overlap is refused first: for a picture of a single pixel half of the size rounds down
// to zero, and the other tests could pass without a common part.
bool isMostlyInside(const CWordFragment& picture, const Image::IRegion& area, const CSRect& areaRect) {
    const CSRect& rect = picture.GetRect();
    const CSRect common = IntersectRects(rect, areaRect);
    return !common.IsEmpty() && GetObjectAreaInRegion(picture, area) >= rect.Area() / 2 &&
        common.Height() >= rect.Height() / 2 && common.Width() >= rect.Width() / 2;
}

// Calls `action(begin, end)` for the common parts of two rows.
template <class TAction>
void forEachCommonRun(const Image::CRleRun* a, const Image::CRleRun* b, const TAction& action) {
    // Both rows are sorted and closed by an end mark. The run that ends first can meet nothing
    // more in the other row, so it is the one to advance. With [0, 10) and [20, 30) against [5,
    // 25), the action gets [5, 10) and then [20, 25).
    while (!IsRleRowEnd(*a) && !IsRleRowEnd(*b)) {
        const int begin = std::max(a->Start, b->Start);
        const int end = std::min(a->End, b->End);
        if (begin < end)
            action(begin, end);
        if (a->End < b->End)
            a++;
        else
            b++;
    }
}

}

// Whether something stands in a row of the area.
class CComplexPicturesSeedsCreator::CRowTest {
public:
    // Marks the rows of [from, to) that obstacles and words touch; black pixels are only looked up
    // later, row by row. The range must not be empty, and the test must not outlive the creator,
    // whose area it refers to.
    CRowTest(const CComplexPicturesSeedsCreator& creator, int from, int to, const CRects& obstacles)
        : area(*creator.area), from(from) {
        isOccupied.SetSize(to - from);
        const auto occupy = [&](const CSRect& rect) {
            // The bounding rectangle alone is not enough for an area that is not rectangular: an
            // object standing in a notch of it blocks nothing.
            if (rect.IsEmpty() || !DoRectsOverlap(rect, creator.areaRect) || !area.IntersectsRect(rect))
                return;
            // The bottom row is marked too although rectangles end before it. An object from 10 to
            // 20 blocks rows 10 to 20, and a free strip below it starts at 21.
            for (int y = std::max<int>(rect.Top, from); y <= rect.Bottom && y < to; y++)
                isOccupied[y - from] = true;
        };
        for (const CSRect& obstacle : obstacles)
            occupy(obstacle);
        auto words = creator.extractedObjects->GetWordFragments().FindInRect(
            CSRect(creator.areaRect.Left, from, creator.areaRect.Right, to));
        for (const CWordFragment* word : words) {
            if (!isSpeck(word->GetRect()))
                occupy(word->GetRect());
        }
        if (creator.extractedObjects->GetImage() != nullptr)
            reader = GetRleImageReader(*creator.extractedObjects->GetImage()->GetImage());
    }

    // `y` must lie in [from, to). The image is read only for rows that no object has blocked, and
    // only black runs within the area's own runs count, so ink beside an irregular area does not
    // matter.
    bool IsRowFree(int y) const {
        if (isOccupied[y - from])
            return false;
        bool isBlack = false;
        if (reader != nullptr) {
            forEachCommonRun(reader->GetRow(y), area.GetRowRuns(y), [&isBlack](int, int) { isBlack = true; });
            reader->ReleaseRow(y);
        }
        return !isBlack;
    }

private:
    const Image::IRegion& area;
    const int from;
    Kst::CArray<bool> isOccupied;
    Kst::CPtr<Image::IRLEImageReader> reader;
};

// The block must reach beyond the strip both above and below and share columns with it. Its line
// gap then decides: with a gap of 12 a strip 10 pixels high is inside the text, while one 20 high
// separates something. A gap of -1 sets no limit on the height.
bool CComplexPicturesSeedsCreator::IsStripInsideText(const CSRect& strip, const CRxycCoverage& coverage) {
    Kst::Check(!strip.IsEmpty());
    return std::ranges::any_of(coverage.GetBlocks(), [&strip](const CRxycBlock* block) {
        const CSRect& text = block->GetContentRect();
        return !text.IsEmpty() && OverlapHorizontally(text, strip) && text.Top < strip.Top &&
            strip.Bottom < text.Bottom && (block->GetLineGap() == -1 || block->GetLineGap() >= strip.Height());
    });
}

int CComplexPicturesSeedsCreator::getMinCutLength() const {
    // At 72 dpi a point is one pixel and the fixed minimum prevails; at 600 dpi the point does,
    // with about 8 pixels.
    return std::max(MinCutLength, ConvertPointsToPixels(1, extractedObjects->GetResolution()));
}

// Finds the first free strip in the rows [from, to), seen from above or from below.
CComplexPicturesSeedsCreator::CCut CComplexPicturesSeedsCreator::findHorizontalCut(
    int from, int to, const CRects& obstacles, bool isDownward, bool isFirstCut, const CRxycCoverage& coverage) const {
    if (from >= to)
        return {};
    const CRowTest test(*this, from, to, obstacles);
    const int minLength = getMinCutLength();
    int freeCount = 0;
    // There is one step more than there are rows, so that a strip reaching the far end is closed
    // as well. In that step `y` is outside the range, and the check on `i` keeps it from being
    // tested.
    for (int i = 0; i <= to - from; i++) {
        const int y = isDownward ? from + i : to - 1 - i;
        if (i < to - from && test.IsRowFree(y)) {
            freeCount++;
            continue;
        }
        // `y` is the row that ended the strip, so the free rows lie before it on the way down and
        // after it on the way up. If rows 103 to 109 of [100, 110) are free, both directions give
        // [103, 110).
        const CShortInterval strip =
            isDownward ? CShortInterval(y - freeCount, y) : CShortInterval(y + 1, y + 1 + freeCount);
        freeCount = 0;
        // A strip that is too short or runs between lines of text does not end the search; the
        // next one is tried. The first cut skips the text test.
        if (strip.Length() > minLength &&
            (isFirstCut || !IsStripInsideText(CSRect(areaRect.Left, strip.Begin, areaRect.Right, strip.End), coverage)))
            return narrowByPictures(strip, false);
    }
    return {};
}

// Pictures that share rows are merged into one span, then each gap is searched outwards from the
// pictures: up from the first, down from the last, and from both ends between two. The cuts come
// out from top to bottom.
void CComplexPicturesSeedsCreator::FindHorizontalCuts(const CRects& pictures, const CRects& obstacles, bool isFirstCut,
    const CRxycCoverage& coverage, CCuts& cuts) const {
    Kst::Check(cuts.IsEmpty());
    Kst::CArray<CShortInterval> spans;
    for (const CSRect& picture : pictures)
        spans.Add({picture.Top, picture.Bottom});
    if (spans.IsEmpty())
        return;
    MergeIntervals(spans, 0);
    const auto find = [&](int from, int to, bool isDownward) {
        return findHorizontalCut(from, to, obstacles, isDownward, isFirstCut, coverage);
    };
    // Above the first and below the last picture, a cut that had to cross a source picture is
    // dropped at once. Between two pictures it stays in the list, and takeCuts decides.
    const auto isOuterCutGood = [this](const CCut& cut) {
        return !cut.Interval.IsEmpty() && (cut.IsClean || cutsMayCrossPictures);
    };
    Kst::CArray<CCut> found;
    const CCut above = find(areaRect.Top, spans.First().Begin, false);
    if (isOuterCutGood(above))
        found.Add(above);
    for (int i = 1; i < spans.Size(); i++) {
        const int from = spans[i - 1].End + 1;
        const int to = spans[i].Begin;
        Kst::Check(areaRect.Top <= from && to <= areaRect.Bottom);
        // Two cuts free whatever stands in the gap from both pictures. With pictures at rows 0 to
        // 100 and 200 to 300 and text at 120 to 180, they are [101, 120) and [181, 200).
        const CCut first = find(from, to, true);
        if (first.Interval.IsEmpty())
            continue;
        found.Add(first);
        const CCut last = find(from, to, false);
        // When the gap has a single usable strip, both searches return the same interval, and it
        // must be added only once.
        if (!last.Interval.IsEmpty() && last.Interval != first.Interval) {
            Kst::Check(first.Interval.End <= last.Interval.Begin);
            found.Add(last);
        }
    }
    const CCut below = find(spans.Last().End, areaRect.Bottom, true);
    if (isOuterCutGood(below))
        found.Add(below);
    takeCuts(found, cuts);
}

// Unlike the horizontal search, this collects the free strips of the whole width at once and then
// picks those beside pictures. Text blocks are not consulted.
void CComplexPicturesSeedsCreator::FindVerticalCuts(
    const CRects& pictures, const CRects& obstacles, CCuts& cuts) const {
    Kst::Check(cuts.IsEmpty());
    if (pictures.IsEmpty())
        return;
    Kst::CArray<int> columns;
    countOccupiedColumns(pictures, obstacles, columns);
    Kst::CArray<CShortInterval> strips;
    FindZeroRuns(columns.GetPtr(), 0, columns.Size(), strips);
    const int minLength = getMinCutLength();
    // Short strips must go before neighbours are compared below, or one of them could pass for the
    // strip next to a picture and push out a usable one.
    RemoveIf(strips, [minLength](const CShortInterval& strip) { return strip.Length() <= minLength; });

    Kst::CArray<CShortInterval> spans;
    for (const CSRect& picture : pictures)
        spans.Add({picture.Left, picture.Right});
    MergeIntervals(spans, 0);

    // Of the strips between two pictures only those next to them are wanted.
    Kst::CArray<CCut> found;
    // Strips with the same count lie in the same gap. Of three strips between two pictures all
    // have the count 1: the first differs from its predecessor, the last from its successor, and
    // the middle one is left out.
    const auto countSpansBefore = [&](int index) {
        const int x = areaRect.Left + strips[index].Begin;
        return static_cast<int>(
            std::ranges::count_if(spans, [x](const CShortInterval& span) { return span.Begin < x; }));
    };
    for (int i = 0; i < strips.Size(); i++) {
        const int place = countSpansBefore(i);
        const bool isNextToLeft = place > 0 && (i == 0 || countSpansBefore(i - 1) != place);
        const bool isNextToRight = place < spans.Size() && (i + 1 == strips.Size() || countSpansBefore(i + 1) != place);
        if (isNextToLeft || isNextToRight)
            found.Add(
                narrowByPictures(CShortInterval(areaRect.Left + strips[i].Begin, areaRect.Left + strips[i].End), true));
    }
    takeCuts(found, cuts);
}

// Tells for each column of the area how much stands in it.
void CComplexPicturesSeedsCreator::countOccupiedColumns(
    const CRects& pictures, const CRects& obstacles, Kst::CArray<int>& columns) const {
    // Each object adds 1 where it begins and takes 1 away where it ends, and a running sum gives
    // the counts. An object on columns 3 to 5 changes places 3 and 6. The extra place takes the
    // ends at the right edge.
    columns.SetSize(areaRect.Width() + 1);
    const auto add = [&](int from, int to) {
        from = std::max<int>(from, areaRect.Left);
        to = std::min<int>(to, areaRect.Right);
        if (from < to) {
            columns[from - areaRect.Left]++;
            columns[to - areaRect.Left]--;
        }
    };
    const auto addObject = [&](const CSRect& object) {
        const CSRect rect = IntersectRects(object, areaRect);
        if (area->IsRectangular()) {
            add(rect.Left, rect.Right);
            return;
        }
        // The object's width becomes a row with one run, so that it can be compared with the runs
        // of the area.
        const Image::CRleRun row[] = {{rect.Left, rect.Right}, Image::RleRowEnd};
        for (int y = rect.Top; y < rect.Bottom; y++) {
            bool isFull = false;
            forEachCommonRun(area->GetRowRuns(y), row, [&](int from, int to) {
                add(from, to);
                isFull |= from == rect.Left && to == rect.Right;
            });
            // Only zero or not zero matters to the caller. Once a row has covered the full width,
            // further rows can occupy no new column.
            if (isFull)
                break;
        }
    };
    // Pictures block their full width whatever the shape of the area, so no free strip can overlap
    // a picture's span.
    for (const CSRect& picture : pictures)
        add(picture.Left, picture.Right);
    auto words = extractedObjects->GetWordFragments().FindInRect(areaRect);
    for (const CWordFragment* word : words) {
        if (!isSpeck(word->GetRect()))
            addObject(word->GetRect());
    }
    for (const CSRect& obstacle : obstacles)
        addObject(obstacle);
    if (extractedObjects->GetImage() != nullptr) {
        const Kst::CPtr<Image::IRLEImageReader> reader = GetRleImageReader(*extractedObjects->GetImage()->GetImage());
        for (int y = areaRect.Top; y < areaRect.Bottom; y++) {
            forEachCommonRun(reader->GetRow(y), area->GetRowRuns(y), add);
            reader->ReleaseRow(y);
        }
    }
    AccumulateInPlace(columns.GetPtr(), 0, columns.Size());
    columns.DeleteLast();
}

// Leaves only that part of a free strip which lies beside the pictures of the source document. They have white parts,
// too.
CComplexPicturesSeedsCreator::CCut CComplexPicturesSeedsCreator::narrowByPictures(
    const CShortInterval& strip, bool isVertical) const {
    const CSRect rect = isVertical ? CSRect(strip.Begin, areaRect.Top, strip.End, areaRect.Bottom)
                                   : CSRect(areaRect.Left, strip.Begin, areaRect.Right, strip.End);
    auto pictures = extractedObjects->GetTextLayerWords().FindInRect(rect);
    CShortInterval rest = strip;
    for (const CWordFragment* picture : pictures) {
        if (!isMostlyInside(*picture, *area, areaRect))
            continue;
        const CSRect& pictureRect = picture->GetRect();
        const CShortInterval span = isVertical ? CShortInterval(pictureRect.Left, pictureRect.Right)
                                               : CShortInterval(pictureRect.Top, pictureRect.Bottom);
        // The picture covers all that is left, so it cannot be avoided. The whole strip is
        // returned, not the remainder, and marked as crossing.
        if (span.Begin <= rest.Begin && rest.End <= span.End)
            return {strip, false};
        // A picture that reaches in from one side cuts that side off with a pixel to spare: [100,
        // 140) and a picture from 50 to 110 leave [111, 140). Taking the maximum keeps an earlier,
        // stronger narrowing.
        if (span.Begin < rest.Begin)
            rest.Begin = std::max<short>(rest.Begin, span.End + 1);
        else if (span.End > rest.End)
            rest.End = std::min<short>(rest.End, span.Begin - 1);
    }
    return rest.IsEmpty() ? CCut{strip, false} : CCut{rest, true};
}

// One clean cut is enough to drop all the others, unless cuts may cross pictures. The order of the
// cuts is kept.
void CComplexPicturesSeedsCreator::takeCuts(const Kst::CArray<CCut>& found, CCuts& cuts) const {
    const bool hasClean = std::ranges::any_of(found, [](const CCut& cut) { return cut.IsClean; });
    for (const CCut& cut : found) {
        if (cut.IsClean || !hasClean || cutsMayCrossPictures)
            cuts.Add(cut.Interval);
    }
}

}
