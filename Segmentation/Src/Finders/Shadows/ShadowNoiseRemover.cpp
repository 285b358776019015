// Columns and rows take turns. Beside the inner rectangle of the search each possible edge of the document is judged by
// the noise that it would cut away and the text that it would keep. The best place is then moved to the border of a
// stretch of objects, and on to the text next to it.

#include "Finders/Shadows/ShadowNoiseRemover.h"

#include <algorithm>
#include <Histogram.h>
#include <IntervalTools.h>
#include <LanguageKind.h>
#include <PageObjectsSource.h>

namespace Folian {

namespace {

// In text heights.
const Kst::rational MaxUndividedLength = Kst::rational::FromDouble(2.684272255070149);
// For a text height of 30, a place needs a text weight of 46 to count as text and a total of 6 to
// count as occupied.
const Kst::rational TextLevel = Kst::rational::FromDouble(1.5218816818622962);
const Kst::rational InkLevel = Kst::rational::FromDouble(0.1913514794311059);

// With a text weight of 1000, a noise weight of 221 is too much and 220 is not; without text any
// noise is.
const Kst::rational MaxNoiseToText = Kst::rational::FromDouble(0.22093217598777787);

CShortInterval getInterval(const CSRect& rect, bool isByRows) {
    if (rect.IsEmpty())
        return {};
    return isByRows ? CShortInterval(rect.Top, rect.Bottom) : CShortInterval(rect.Left, rect.Right);
}

}

// The state of one RemoveNoise call. MoveEdges sets the axis, the profiles, the inner interval and
// the segments anew for each pass, and the other methods read them.
class CShadowNoiseRemover::CRun {
public:
    CRun(const Scrivo::IPageObjects& pageObjects, const CShadowSearchContext& context, CShadowFinderResult& result)
        : profilesBuilder(pageObjects, context, result),
          context(context),
          result(result),
          textWeight(IsCjkLanguageKind(pageObjects.GetPageInfo()->GetLanguageKind()) ? 10 : 8) {}

    // False: no edge has moved.
    bool MoveEdges(bool isByRows);

private:
    const CShadowNoiseProfilesBuilder profilesBuilder;
    const CShadowSearchContext& context;
    CShadowFinderResult& result;
    const int textWeight; // against noise

    // Of the present axis.
    bool isByRows = false;
    CShadowNoiseProfiles profiles;
    CShortInterval inner;
    Kst::CArray<CShortInterval> segments;

    void buildSegments();
    void addOccupiedRuns(int begin, int end);
    void divideRun(int begin, int end);

    int findEdge(bool isStart) const; // -1: there is no margin
    int findBestCut(const CShortInterval& margin, bool isStart) const;
    int findSegment(int position, bool isStart) const; // -1: there is none
    int moveToSegment(int position, bool isStart) const;
    int snapToText(int position, bool isStart) const;
    bool isBesideInner(const CShortInterval& segment) const;
    bool isNoiseColumns(const CShortInterval& segment) const;
    bool isNoiseRows(const CShortInterval& segment) const;
};

CShadowNoiseRemover::CShadowNoiseRemover(const Scrivo::IPageObjects& pageObjects) : pageObjects(pageObjects) {
}

void CShadowNoiseRemover::RemoveNoise(const CShadowSearchContext& context, CShadowFinderResult& result) const {
    CRun run(pageObjects, context, result);
    run.MoveEdges(false); // the rows are looked at in any case
    bool isByRows = true;
    // A pass that moves nothing ends the loop. Any other pass takes at least one row or column
    // from the document, so the loop cannot run forever.
    while (!result.Rect.IsEmpty() && run.MoveEdges(isByRows))
        isByRows = !isByRows;
}

bool CShadowNoiseRemover::CRun::MoveEdges(bool byRows) {
    isByRows = byRows;
    profilesBuilder.Build(isByRows, isByRows, result.Rect, profiles);
    inner = getInterval(profilesBuilder.GetInnerRect(), isByRows);
    buildSegments();

    short& start = isByRows ? result.Rect.Top : result.Rect.Left;
    short& end = isByRows ? result.Rect.Bottom : result.Rect.Right;
    // Both edges are found before either is written, because findEdge reads the rectangle that
    // start and end refer to, and the profiles were built for it.
    const int foundStart = findEdge(true);
    const int foundEnd = findEdge(false);
    const int newStart = foundStart == -1 ? start : foundStart;
    const int newEnd = foundEnd == -1 ? end : foundEnd;
    const bool isMoved = newStart > start || newEnd < end;
    if (isMoved) {
        start = static_cast<short>(newStart);
        end = static_cast<short>(newEnd);
    }
    return isMoved;
}

// Builds the segments: stretches of objects between the inner areas, and these themselves.
void CShadowNoiseRemover::CRun::buildSegments() {
    Kst::CArray<CShortInterval> innerIntervals;
    for (const CSRect& area : context.InnerAreas) {
        if (area.IsEmpty())
            continue;
        // An edge that had cut into an inner area would fail here in the next pass.
        Kst::Check(result.Rect.IncludesRect(area));
        innerIntervals.Add(getInterval(area, isByRows));
    }
    MergeIntervals(innerIntervals, 0);

    const CShortInterval document = getInterval(result.Rect, isByRows);
    segments.DeleteAll();
    int position = document.Begin;
    // With a document from 0 to 1000 and inner areas at 100 to 400 and 600 to 900, runs are sought
    // in 0 to 100, 400 to 600 and 900 to 1000. The segments come out in ascending order, which
    // findSegment needs.
    for (const CShortInterval& interval : innerIntervals) {
        addOccupiedRuns(position, interval.Begin);
        segments.Add(interval);
        position = interval.End;
    }
    addOccupiedRuns(position, document.End);
}

void CShadowNoiseRemover::CRun::addOccupiedRuns(int begin, int end) {
    const int minInk = std::min((TextLevel * context.TextHeight).Round(), (InkLevel * context.TextHeight).Round());
    const int maxLength = (MaxUndividedLength * context.TextHeight).Round();
    const int* const sum = profiles.Sum.GetPtr();
    while (begin < end) {
        const int runBegin = FindFirstNotLess(sum, begin, end, minInk);
        if (runBegin == end)
            return;
        const int runEnd = FindFirstNotGreater(sum, runBegin, end, minInk - 1);
        if (runEnd - runBegin <= maxLength)
            segments.Add(CShortInterval(runBegin, runEnd));
        else
            divideRun(runBegin, runEnd);
        begin = runEnd;
    }
}

// Divides a run into parts with and without text.
void CShadowNoiseRemover::CRun::divideRun(int begin, int end) {
    const int minText = (TextLevel * context.TextHeight).Round();
    const int* const text = profiles.Text.GetPtr();
    while (begin < end) {
        int next = FindFirstNotLess(text, begin, end, minText);
        if (next == begin)
            next = FindFirstNotGreater(text, begin, end, minText - 1);
        // A part is at least one text height long unless the run ends sooner, so small gaps do not
        // split it. With a height of 30 and text at 50 to 60 in a run from 0 to 200, the parts are
        // 0 to 50, 50 to 80 and 80 to 200.
        next = std::min(std::max(next, begin + context.TextHeight), end);
        segments.Add(CShortInterval(begin, next));
        begin = next;
    }
}

int CShadowNoiseRemover::CRun::findEdge(bool isStart) const {
    const CShortInterval document = getInterval(result.Rect, isByRows);
    const CShortInterval margin =
        isStart ? CShortInterval(document.Begin, inner.Begin) : CShortInterval(inner.End, document.End);
    if (margin.IsEmpty())
        return -1;
    // A bare margin offers nothing to weigh, so the edge goes straight to the inner rectangle.
    if (CalculateSum(profiles.Text.GetPtr(), margin.Begin, margin.End) == 0 &&
        CalculateSum(profiles.Noise.GetPtr(), margin.Begin, margin.End) == 0)
        return isStart ? inner.Begin : inner.End;
    return snapToText(moveToSegment(findBestCut(margin, isStart), isStart), isStart);
}

// The middle of the places that have the most noise and the least text on the side that is cut away.
int CShadowNoiseRemover::CRun::findBestCut(const CShortInterval& margin, bool isStart) const {
    const auto getValue = [&](int position) {
        return profiles.Noise[position] - static_cast<long long>(textWeight) * profiles.Text[position];
    };
    // The score of a place is twice the sum up to it, and a constant.
    long long sum = 0;
    long long bestSum = 0;
    int first = margin.Begin;
    int last = margin.Begin;
    bool isPlateau = true;
    for (int position = margin.Begin + 1; position < margin.End; position++) {
        // For the end, what is cut away lies behind the place, so the sign turns round.
        sum += isStart ? getValue(position) : -getValue(position);
        if (sum > bestSum) {
            bestSum = sum;
            first = last = position;
            isPlateau = true;
        } else if (sum == bestSum && isPlateau) {
            last = position;
        } else {
            isPlateau = false;
        }
    }
    // With noise of 10 in the columns 100 to 109, nothing up to 139 and text from 140, the start
    // has its best places from 109 to 139, and 100 + (9 + 40) / 2 gives 124.
    return margin.Begin + (first - margin.Begin + last + 1 - margin.Begin) / 2;
}

int CShadowNoiseRemover::CRun::findSegment(int position, bool isStart) const {
    int lastBegun = -1;
    int firstOpen = -1;
    for (int i = 0; i < segments.Size(); i++) {
        if (segments[i].Begin <= position)
            lastBegun = i;
        if (firstOpen == -1 && segments[i].End > position)
            firstOpen = i;
    }
    // Inside a segment both indexes agree. In a gap the outer neighbour is taken: between segments
    // at 0 to 40 and 100 to 160, position 70 gives the first for the start and the second for the
    // end.
    if (isStart)
        return lastBegun != -1 ? lastBegun : firstOpen;
    return firstOpen != -1 ? firstOpen : lastBegun;
}

int CShadowNoiseRemover::CRun::moveToSegment(int position, bool isStart) const {
    int index = findSegment(position, isStart);
    if (index == -1)
        return position;
    // Noise is cut off and anything else is kept: the start goes to the end of a noise segment or
    // to the beginning of another, and the end does the reverse.
    if (!isByRows)
        return isNoiseColumns(segments[index]) == isStart ? segments[index].End : segments[index].Begin;

    // Rows of text may follow each other up to the next noise.
    const int step = isStart ? -1 : 1;
    // Goes outwards from the found segment and stops at the inner side of the first noise. If
    // there is none, the outermost segment stays in the document.
    for (; index >= 0 && index < segments.Size(); index += step) {
        if (isNoiseRows(segments[index]))
            return isStart ? segments[index].End : segments[index].Begin;
    }
    return isStart ? segments.First().Begin : segments.Last().End;
}

int CShadowNoiseRemover::CRun::snapToText(int position, bool isStart) const {
    const int* const text = profiles.Text.GetPtr();
    // Moves inwards over places without text, at most to the inner rectangle: from 124 to 140 if
    // text starts there. A position already at or within the inner rectangle is left alone.
    if (isStart)
        return position < inner.Begin ? FindFirstNotEqual(text, position, inner.Begin, 0) : position;
    return position > inner.End ? FindLastNotEqual(text, inner.End, position, 0) + 1 : position;
}

bool CShadowNoiseRemover::CRun::isBesideInner(const CShortInterval& segment) const {
    // Segments within the span of the inner rectangle, gaps between inner areas included, cannot
    // be noise.
    return !segment.IsEmpty() && (segment.Begin < inner.Begin || segment.End > inner.End);
}

bool CShadowNoiseRemover::CRun::isNoiseColumns(const CShortInterval& segment) const {
    if (!isBesideInner(segment))
        return false;
    const long long noise = CalculateSum(profiles.Noise.GetPtr(), segment.Begin, segment.End);
    const long long text = CalculateSum(profiles.Text.GetPtr(), segment.Begin, segment.End);
    return noise > MaxNoiseToText * text;
}

// Whether the rows are noise: they have clearly more noise than text, or both in the same columns.
bool CShadowNoiseRemover::CRun::isNoiseRows(const CShortInterval& segment) const {
    if (!isBesideInner(segment))
        return false;
    const CSRect& innerRect = profilesBuilder.GetInnerRect();
    CShadowNoiseProfiles band;
    // Profiles the rows of the segment by columns, within the inner columns, to see whether noise
    // and text share columns. A separate object is used because `profiles` still serves the pass.
    profilesBuilder.Build(false, true, CSRect(innerRect.Left, segment.Begin, innerRect.Right, segment.End), band);
    long long noise = 0;
    long long text = 0;
    long long common = 0;
    long long textSquares = 0;
    for (int i = 0; i < band.Text.Size(); i++) {
        noise += band.Noise[i];
        text += band.Text[i];
        common += static_cast<long long>(band.Noise[i]) * band.Text[i];
        textSquares += static_cast<long long>(band.Text[i]) * band.Text[i];
    }
    // Falls evenly from best at half as much noise as text to worst at five times as much. With
    // text 100 and noise 250 it is 250 / 450, or about 0.56.
    const CQuality amount = noise <= text / 2 ? CQuality::BestQuality
        : noise >= 5 * text                   ? CQuality::WorstQuality
                                              : CQuality(5 * text - noise, 5 * text - text / 2);
    // Text of 10 and noise of 5 in the same ten columns give 500 against 1000, so a half.
    const CQuality separation = common <= 0 ? CQuality::BestQuality
        : common >= textSquares             ? CQuality::WorstQuality
                                            : CQuality(textSquares - common, textSquares);
    // The limit is half of the full 1024. The 0.56 above passes alone, but together with a
    // separation of a half it drops to 0.28 and the rows are noise.
    return amount * separation < 512;
}

}
