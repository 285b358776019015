/*
 * Extracts text lines and then splits those that cross a white channel. Each candidate channel has
 * its two sides extracted again on their own; if a side is good and a split is decided, one side
 * is kept in place of the old lines. After each split the channels are searched anew, until none
 * splits or the limit is reached. Channels that failed are remembered by their rectangles across
 * these rounds, except near rows that have changed.
 */
#include "Finders/Lines/ExtendedLinesExtractor.h"
#include "Finders/Lines/ChannelSide.h"
#include "Finders/Lines/ChannelSplitDecision.h"
#include "Finders/Lines/LinesExtractor.h"
#include "Finders/Lines/WhiteChannels.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <ExtractedObjects.h>
#include <LanguageKind.h>
#include <PageObjectsSource.h>
#include <RectTools.h>
#include <RegionTools.h>

#include "Objects/Text/DropCapDocumentModelObject.h"
#include <algorithm>
#include <ArrayTools.h>
#include <climits>
#include <WordFragment.h>

namespace Folian {

namespace {

using CLines = Kst::CArray<Kst::CPtr<CLineDocumentModelObject>>;

// Both indexes are inclusive, and the range must not be empty.
CSRect uniteLineRects(const CLines& lines, int first, int last) {
    Kst::Check(first >= 0 && first <= last && last < lines.Size());
    CSRect rect;
    for (int i = first; i <= last; i++)
        rect.UnionRect(lines[i]->GetRect());
    return rect;
}

// Whether the channel runs through the middle three fifths of the lines.
bool runsThroughMiddle(const CSRect& channel, const CSRect& lines) {
    const int distance = (channel.Left + channel.Right) / 2 - lines.Left;
    return 5 * distance >= lines.Width() && 5 * distance <= 4 * lines.Width();
}

// The distance to the nearest of the lines that have columns in common with this one; -1 when none has.
int getDistance(const CLineDocumentModelObject& line, const CLines& lines, int first, int last) {
    // Also the mark for "none found". An empty range, as above the first line, therefore gives -1.
    int distance = INT_MAX;
    for (int i = first; i <= last; i++) {
        if (OverlapHorizontally(line.GetRect(), lines[i]->GetRect()))
            distance = std::min(distance, CalculateVertGap(line.GetRect(), lines[i]->GetRect()));
    }
    return distance == INT_MAX ? -1 : distance;
}

// How far the lines of a side are from the text above and below; -1 when there is none.
int getDistanceToText(const CLines& sideLines, const CLines& lines, int first, int last) {
    // Needs at least one line on the side. Only its outermost lines are measured, against the
    // lines outside the split range: 10 above and 14 below give 24.
    const int above = getDistance(*sideLines.First(), lines, 0, first - 1);
    const int below = getDistance(*sideLines.Last(), lines, last + 1, lines.Size() - 1);
    return above == -1 ? below : below == -1 ? above : above + below;
}

// Whether to keep the left side of the split lines: it continues the text around them, or else it is the wider one.
bool mustKeepLeftSide(const CLines& left, const CLines& right, const CLines& lines, int first, int last) {
    // An empty side is never preferred; if both are empty, the answer is the right one.
    if (left.IsEmpty() || right.IsEmpty())
        return !left.IsEmpty();
    const int leftDistance = getDistanceToText(left, lines, first, last);
    const int rightDistance = getDistanceToText(right, lines, first, last);
    // A side without any text around it loses to one that has some; otherwise the smaller distance
    // wins. Equal distances, also when both are -1, leave the decision to the width.
    if (leftDistance != rightDistance)
        return rightDistance == -1 || (leftDistance != -1 && leftDistance < rightDistance);
    return uniteLineRects(left, 0, left.Size() - 1).Width() > uniteLineRects(right, 0, right.Size() - 1).Width();
}

}

CExtendedLinesExtractor::CExtendedLinesExtractor(const Image::IRegion* region, Scrivo::IPageObjects* pageObjects,
    const CBands* barrierBands, bool isInverted, bool isImageRotated, bool isImageMirrored)
    : region(region),
      pageObjects(pageObjects),
      barrierBands(barrierBands),
      isInverted(isInverted),
      isImageRotated(isImageRotated),
      isImageMirrored(isImageMirrored) {
    Kst::Check(!this->region->IsEmpty());
}

// Defined here because the header only declares the classes that the pointer members refer to.
CExtendedLinesExtractor::~CExtendedLinesExtractor() = default;

void CExtendedLinesExtractor::Extract(CExtractedLines& result) const {
    Kst::Check(result.Lines.IsEmpty() && result.DropCaps.IsEmpty() && result.EmptyKernels.IsEmpty() &&
        result.Fragments.IsEmpty());
    CLinesExtractor extractor(
        region.Ptr(), pageObjects.Ptr(), barrierBands, isInverted, isImageRotated, isImageMirrored);
    // Both settings must be passed on before extracting, here and in extractSide, so that a side
    // is read by the same rules as the whole region.
    extractor.SetSkipLinesMerging(skipLinesMerging);
    extractor.SetSkipUnderlinesJoining(skipUnderlinesJoining);
    extractor.Extract(result);
    // For CJK languages the lines stay as first extracted.
    if (!IsCjkLanguageKind(pageObjects->GetPageInfo()->GetLanguageKind()))
        splitAtChannels(result);
}

void CExtendedLinesExtractor::splitAtChannels(CExtractedLines& lines) const {
    // Freed words can get into lines again, so the number of splits needs a limit.
    const int maxSplitsCount = lines.Lines.Size() + lines.Fragments.Size();
    // Rectangles are kept instead of channels, because every round works with a new finder.
    CTriedChannels triedChannels;
    for (int i = 0; i < maxSplitsCount; i++) {
        const CSRect splitRect = splitAtNextChannel(triedChannels, lines);
        if (splitRect.IsEmpty())
            return;
        // Where lines have changed, another try may succeed.
        CTriedChannels otherChannels;
        for (const CSRect& rect : triedChannels) {
            if (!OverlapVertically(rect, splitRect))
                otherChannels.Add(rect);
        }
        triedChannels = std::move(otherChannels);
    }
}

// Answers the rectangle of the channel, or an empty one when none splits lines.
CSRect CExtendedLinesExtractor::splitAtNextChannel(CTriedChannels& triedChannels, CExtractedLines& lines) const {
    // Made anew for each round: the gaps of a channel refer to lines by index, and these indexes
    // do not survive a split.
    const CWhiteChannelsFinder finder(lines);
    Kst::CArray<const CWhiteChannel*> channels;
    for (const CWhiteChannel* channel : finder.GetChannels()) {
        if (!triedChannels.Has(channel->Rect))
            channels.Add(channel);
    }
    while (!channels.IsEmpty()) {
        const CWhiteChannel& channel = *channels.First();
        bool isMiddleChannel = false;
        if (trySplitAtChannel(channel, lines, isMiddleChannel))
            return channel.Rect;
        // The reference goes to the channel itself and not to its place in the array, so it can
        // still be used after the deletion below.
        triedChannels.Add(channel.Rect);
        channels.DeleteAt(0);
        if (!isMiddleChannel)
            continue;
        // These lines are no columns, so no shorter channel can part them.
        RemoveIf(channels, [&](const auto& otherChannel) { return otherChannel->IsInRowsOf(channel); });
    }
    return {};
}

// The lines change only when the answer is true. The flag is set only if a side was good and the
// split was still refused; with two bad sides it stays false, and shorter channels in these rows
// get their turn.
bool CExtendedLinesExtractor::trySplitAtChannel(
    const CWhiteChannel& channel, CExtractedLines& lines, bool& isMiddleChannel) const {
    const int channelFirst = channel.Gaps.First()->LineIndex;
    const int channelLast = channel.Gaps.Last()->LineIndex;
    // Covers all lines along the channel. The sides reach from its edges to the channel: with
    // lines from 0 to 500 and a channel from 240 to 260 they are 0 to 240 and 260 to 500, so the
    // channel belongs to neither.
    const CSRect rect = uniteLineRects(lines.Lines, channelFirst, channelLast);
    const auto extractLeftSide = [&](const CSRect& rows) {
        return extractSide(lines, {rect.Left, rows.Top, channel.Rect.Left, rows.Bottom});
    };
    const auto extractRightSide = [&](const CSRect& rows) {
        return extractSide(lines, {channel.Rect.Right, rows.Top, rect.Right, rows.Bottom});
    };
    CChannelSide left = extractLeftSide(rect);
    CChannelSide right = extractRightSide(rect);
    const bool isLeftGood = left.IsGood(lines);
    const bool isRightGood = right.IsGood(lines);
    // One good side is enough, since only one side is kept.
    if (!isLeftGood && !isRightGood)
        return false;

    int first = -1;
    int last = -1;
    const int resolution = pageObjects->GetExtractedObjects()->GetResolution();
    if (!DecideSplit(channel, left.NewLines, right.NewLines, resolution, first, last)) {
        isMiddleChannel = runsThroughMiddle(channel.Rect, rect);
        return false;
    }
    Kst::Check(channelFirst <= first && last <= channelLast);
    // The decision may cover only some of the rows. The sides must then be extracted again, or
    // lines outside these rows would be replaced as well. Which side is good is still judged by
    // the full rows.
    if (first != channelFirst || last != channelLast) {
        const CSRect rows = uniteLineRects(lines.Lines, first, last);
        left = extractLeftSide(rows);
        right = extractRightSide(rows);
    }
    // If the left side is not good, the right one must be, by the test above. Only two good sides
    // need the comparison.
    const bool isLeftKept = isLeftGood &&
        (!isRightGood || mustKeepLeftSide(left.NewLines.Lines, right.NewLines.Lines, lines.Lines, first, last));
    ReplaceLinesByChannelSide(lines, isLeftKept ? left : right, isLeftKept ? right : left);
    return true;
}

// Reads one side of a channel without touching the given lines, so the caller can drop the result.
CChannelSide CExtendedLinesExtractor::extractSide(const CExtractedLines& lines, const CSRect& rect) const {
    CChannelSide side(lines, rect);
    const Kst::CPtr<Image::IRegion> sideRegion = CreateRegion(rect);
    // The region need not be a rectangle, so the side may reach beyond it.
    sideRegion->Intersect(*region);
    if (sideRegion->IsEmpty()) {
        // Nothing can be extracted here, but the words are handed on as free fragments, or they
        // would be lost if the split goes ahead.
        side.NewLines.Fragments.Append(side.Fragments);
        return side;
    }
    CLinesExtractor extractor(
        sideRegion.Ptr(), pageObjects.Ptr(), barrierBands, isInverted, isImageRotated, isImageMirrored, side.Fragments);
    extractor.SetSkipLinesMerging(skipLinesMerging);
    extractor.SetSkipUnderlinesJoining(skipUnderlinesJoining);
    extractor.Extract(side.NewLines);
    return side;
}

}
