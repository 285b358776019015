#include "Finders/Lines/WhiteChannels.h"
#include "Finders/Lines/ExtractedLines.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <BitSet.h>
#include <HashTable.h>
#include <Histogram.h>
#include <IntervalTools.h>
#include <Rational.h>
#include <RectangularAreasMap.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <WordFragment.h>

#include <algorithm>

namespace Folian {

namespace {

// How wide a channel, and the widest of its gaps, must be. The more lines it has, the narrower it may be.
struct CWidthLimits {
    Kst::rational Channel; // in median kernel heights
    Kst::rational Gap; // in kernel heights of its line
};

CWidthLimits getWidthLimits(int linesCount) {
    using Kst::rational;
    static constexpr CWidthLimits Limits[] = {{4, 4}, {rational(3, 2), 2}, {1, rational(3, 2)},
        {rational(1, 2), rational(1, 2)}, {rational(1, 2), rational(1, 2)}, {rational(1, 4), rational(1, 4)}};
    return Limits[std::min<int>(linesCount, std::size(Limits)) - 1];
}

template <class T> Kst::CPtrOwner<CRectangularAreasMapBody> createMap(const Kst::CArray<Kst::CPtr<T>>& objects) {
    Kst::CPtrOwner<CRectangularAreasMapBody> map(new CRectangularAreasMapBody);
    map->SetEstimatedObjectsCount(objects.Size());
    for (const Kst::CPtr<T>& object : objects)
        map->AddObject(object.Ptr());
    return map;
}

// The gaps that a vertical line crosses while it sweeps over the page, by line.
class CCrossedGaps {
public:
    void Add(const CLineGap* gap) { gaps.InsertAt(gap, findPlace(gap->LineIndex + 1)); }
    void Remove(const CLineGap* gap) {
        const int index = findPlace(gap->LineIndex);
        Kst::Check(index < gaps.Size() && gaps[index] == gap);
        gaps.DeleteAt(index);
    }
    const Kst::CArray<const CLineGap*>& Get() const { return gaps; }

private:
    Kst::CArray<const CLineGap*> gaps;

    int findPlace(int lineIndex) const {
        return static_cast<int>(std::lower_bound(gaps.begin(), gaps.end(), lineIndex,
                                    [](const CLineGap* gap, int index) { return gap->LineIndex < index; }) -
            gaps.begin());
    }
};

struct CGapEvent {
    int X;
    const CLineGap* Gap;
    bool IsStart;
};

// Whether the gaps of one channel are a part of those of the other.
bool isChannelContained(const CWhiteChannel& larger, const CWhiteChannel& smaller) {
    const auto begin = std::ranges::find(larger.Gaps, smaller.Gaps.First());
    return smaller.IsInRowsOf(larger) && larger.Gaps.end() - begin >= smaller.Gaps.Size() &&
        std::equal(smaller.Gaps.begin(), smaller.Gaps.end(), begin);
}

}

bool CutObstacleFromInterval(const CShortInterval& obstacle, CShortInterval& interval) {
    Kst::Check(!interval.IsEmpty());
    if (obstacle.IsEmpty())
        return true;
    const int leftRest = obstacle.Begin - interval.Begin;
    const int rightRest = interval.End - obstacle.End;
    if (leftRest <= 0 && rightRest <= 0)
        return false;
    if (leftRest >= 0 && rightRest >= 0) {
        if (5 * obstacle.Length() < interval.Length())
            return true;
        if (leftRest > rightRest)
            interval.End = obstacle.Begin;
        else
            interval.Begin = obstacle.End;
    } else if (leftRest < 0) {
        interval.Begin = std::max(interval.Begin, obstacle.End);
    } else {
        interval.End = std::min(interval.End, obstacle.Begin);
    }
    return true;
}

CWhiteChannel::CWhiteChannel(const CLineGap& gap)
    : Rect(gap.Interval.Begin, gap.Line->GetTop(), gap.Interval.End, gap.Line->GetBottom()) {
    Kst::Check(!Rect.IsEmpty());
    Gaps.Add(&gap);
}

CWhiteChannelsFinder::CWhiteChannelsFinder(const CExtractedLines& extractedLines)
    : extractedLines(extractedLines),
      fragmentsMap(createMap(extractedLines.Fragments)),
      dropCapsMap(createMap(extractedLines.DropCaps)) {
    collectLineGaps();
    findChannels();
    removeContainedChannels();
    channels.QuickSort([](const CWhiteChannel* a, const CWhiteChannel* b) {
        return a->Gaps.Size() != b->Gaps.Size() ? a->Gaps.Size() > b->Gaps.Size() : a->Rect.Width() > b->Rect.Width();
    });
}

CWhiteChannelsFinder::~CWhiteChannelsFinder() = default;

void CWhiteChannelsFinder::collectLineGaps() {
    for (int i = 0; i < extractedLines.Lines.Size(); i++) {
        const CLineDocumentModelObject& line = *extractedLines.Lines[i];
        if (line.GetKernelHeight() <= 0)
            continue; // there is nothing to measure its gaps by
        Kst::CFastArray<CShortInterval, 64> pieces;
        for (const Kst::CPtr<CWordFragment>& fragment : line.GetFragments())
            pieces.Add({fragment->GetLeft(), fragment->GetRight()});
        MergeIntervals(pieces, 0);
        for (int k = 1; k < pieces.Size(); k++)
            gaps.Add({{pieces[k - 1].End, pieces[k].Begin}, &line, i});
    }
}

void CWhiteChannelsFinder::findChannels() {
    Kst::CArray<CGapEvent> events;
    events.SetBufferSize(2 * gaps.Size());
    for (const CLineGap& gap : gaps) {
        events.Add({gap.Interval.Begin, &gap, true});
        events.Add({gap.Interval.End, &gap, false});
    }
    events.QuickSort([](const CGapEvent& a, const CGapEvent& b) { return a.X < b.X; });

    Kst::CHashTable<CSRect> seenRects;
    const auto addChannel = [&](Kst::CPtrOwner<CWhiteChannel> channel) {
        if (seenRects.Add(channel->Rect) && isChannelAcceptable(*channel))
            channels.Add(channel.Detach());
    };
    CCrossedGaps crossedGaps;
    for (int i = 0; i < events.Size(); i++) {
        if (events[i].IsStart)
            crossedGaps.Add(events[i].Gap);
        else
            crossedGaps.Remove(events[i].Gap);
        const bool isLastAtPosition = i + 1 == events.Size() || events[i + 1].X > events[i].X;
        if (!isLastAtPosition || crossedGaps.Get().IsEmpty())
            continue;
        Kst::CPtrOwner<CWhiteChannel> channel;
        for (const CLineGap* gap : crossedGaps.Get()) {
            if (channel != nullptr && tryExtendChannel(*channel, *gap))
                continue;
            if (channel != nullptr)
                addChannel(std::move(channel));
            channel.Reset(new CWhiteChannel(*gap));
        }
        addChannel(std::move(channel));
    }
}

// Leads the channel down to the gap of a lower line, if there is a white way.
bool CWhiteChannelsFinder::tryExtendChannel(CWhiteChannel& channel, const CLineGap& gap) const {
    const CLineGap& lastGap = *channel.Gaps.Last();
    Kst::Check(lastGap.LineIndex < gap.LineIndex);
    CShortInterval interval(
        std::max(channel.Rect.Left, gap.Interval.Begin), std::min(channel.Rect.Right, gap.Interval.End));
    if (interval.IsEmpty())
        return false;
    for (int i = lastGap.LineIndex + 1; i < gap.LineIndex; i++) {
        const CLineDocumentModelObject& line = *extractedLines.Lines[i];
        if (!CutObstacleFromInterval({line.GetLeft(), line.GetRight()}, interval))
            return false;
    }
    if (!narrowByObstacles({interval.Begin, lastGap.Line->GetBottom(), interval.End, gap.Line->GetTop()}, interval))
        return false;
    channel.Rect = CSRect(interval.Begin, channel.Rect.Top, interval.End, gap.Line->GetBottom());
    Kst::Check(!channel.Rect.IsEmpty());
    channel.Gaps.Add(&gap);
    return true;
}

// Narrows the interval to what words and drop capitals between two lines leave free. False when that is nothing.
bool CWhiteChannelsFinder::narrowByObstacles(const CSRect& band, CShortInterval& interval) const {
    if (band.IsEmpty())
        return true;
    Kst::CFastArray<const CWordFragment*, 16> fragments;
    CollectObjectsIntersectingRect(*fragmentsMap, band, fragments);
    Kst::CFastArray<const CDropCapDocumentModelObject*, 16> dropCaps;
    CollectObjectsIntersectingRect(*dropCapsMap, band, dropCaps);
    const auto cutRect = [&interval](const CSRect& rect) {
        return CutObstacleFromInterval({rect.Left, rect.Right}, interval);
    };
    for (const CWordFragment* fragment : fragments) {
        if (!fragment->HasFreeShape() && !cutRect(fragment->GetRect()))
            return false;
    }
    for (const CDropCapDocumentModelObject* dropCap : dropCaps) {
        if (!cutRect(dropCap->GetRect()))
            return false;
    }
    for (const CWordFragment* fragment : fragments) {
        if (!fragment->HasFreeShape())
            continue;
        const Kst::CPtr<Image::IRegion> obstacle = CreateRegion(band);
        obstacle->Intersect(*fragment->GetOwnRegion());
        if (!cutRect(CSRect(obstacle->GetBoundingRect())))
            return false;
    }
    return true;
}

bool CWhiteChannelsFinder::isChannelAcceptable(const CWhiteChannel& channel) const {
    Kst::CFastArray<int, 32> kernelHeights;
    Kst::rational largestGap;
    for (const CLineGap* gap : channel.Gaps) {
        kernelHeights.Add(gap->Line->GetKernelHeight());
        largestGap = std::max(largestGap, Kst::rational(gap->Interval.Length(), gap->Line->GetKernelHeight()));
    }
    const CWidthLimits limits = getWidthLimits(channel.Gaps.Size());
    return channel.Rect.Width() >= limits.Channel * CalculateMedian(kernelHeights) && largestGap >= limits.Gap &&
        (channel.Gaps.Size() > 1 || !isWordSpace(*channel.Gaps.First()));
}

// Whether the gap is a wide space in a block of text, where the lines above and below run through.
bool CWhiteChannelsFinder::isWordSpace(const CLineGap& gap) const {
    if (gap.LineIndex == 0 || gap.LineIndex + 1 == extractedLines.Lines.Size())
        return false;
    const CSRect& rect = gap.Line->GetRect();
    const auto runsThrough = [&](int lineIndex) {
        const CSRect& neighbour = extractedLines.Lines[lineIndex]->GetRect();
        return 3 * CalculateVertGap(neighbour, rect) < 2 * rect.Height() && !neighbour.IsEmpty() &&
            neighbour.Left < gap.Interval.End && gap.Interval.Begin < neighbour.Right;
    };
    return runsThrough(gap.LineIndex - 1) && runsThrough(gap.LineIndex + 1);
}

void CWhiteChannelsFinder::removeContainedChannels() {
    channels.QuickSort([](const CWhiteChannel* a, const CWhiteChannel* b) { return a->Gaps.Size() > b->Gaps.Size(); });
    Kst::CArray<Kst::CFastArray<int, 4>> channelsOfGaps;
    channelsOfGaps.SetSize(gaps.Size());
    const auto getChannels = [&](const CLineGap* gap) -> Kst::CArray<int>& {
        return channelsOfGaps[static_cast<int>(gap - gaps.begin())];
    };
    for (int i = 0; i < channels.Size(); i++) {
        for (const CLineGap* gap : channels[i]->Gaps)
            getChannels(gap).Add(i);
    }

    Kst::CDynamicBitSet contained;
    for (int i = 0; i < channels.Size() && channels[i]->Gaps.Size() > 1; i++) {
        if (contained.Has(i))
            continue;
        for (const CLineGap* gap : channels[i]->Gaps) {
            for (const int other : getChannels(gap)) {
                if (other != i && !contained.Has(other) && isChannelContained(*channels[i], *channels[other]))
                    contained.Include(other);
            }
        }
    }
    for (int i = channels.Size() - 1; i >= 0; i--) {
        if (contained.Has(i))
            channels.DeleteAt(i);
    }
}

}
