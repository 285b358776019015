#pragma once

#include <Array.h>
#include <Object.h>
#include <Rect.h>

namespace Folian {

class CLineDocumentModelObject;
class CRectangularAreasMapBody;
struct CExtractedLines;

// The white between two pieces of a line.
struct CLineGap {
    CShortInterval Interval;
    const CLineDocumentModelObject* Line;
    int LineIndex;
};

// A vertical strip of white that runs through gaps of consecutive lines, as where two columns were taken for one. It
// reaches from the top of its first line to the bottom of its last one.
struct CWhiteChannel {
    CSRect Rect;
    Kst::CFastArray<const CLineGap*, 8> Gaps; // from top to bottom, one for each line

    explicit CWhiteChannel(const CLineGap& gap);

    bool IsInRowsOf(const CWhiteChannel& other) const {
        return other.Rect.Top <= Rect.Top && Rect.Bottom <= other.Rect.Bottom;
    }
};

// Finds the channels that are wide enough for the number of their lines. Lines, free fragments and drop capitals must
// stay as they are while the channels are used.
class CWhiteChannelsFinder {
public:
    explicit CWhiteChannelsFinder(const CExtractedLines& extractedLines);
    ~CWhiteChannelsFinder();

    // The most promising first: with most gaps, then the widest.
    const Kst::CPointerArray<CWhiteChannel>& GetChannels() const { return channels; }

private:
    const CExtractedLines& extractedLines;
    Kst::CPtrOwner<CRectangularAreasMapBody> fragmentsMap;
    Kst::CPtrOwner<CRectangularAreasMapBody> dropCapsMap;
    Kst::CArray<CLineGap> gaps;
    Kst::CPointerArray<CWhiteChannel> channels;

    void collectLineGaps();
    void findChannels();
    bool tryExtendChannel(CWhiteChannel& channel, const CLineGap& gap) const;
    bool narrowByObstacles(const CSRect& band, CShortInterval& interval) const;
    bool isChannelAcceptable(const CWhiteChannel& channel) const;
    bool isWordSpace(const CLineGap& gap) const;
    void removeContainedChannels();
};

// Leaves of an interval its larger part beside the obstacle; a small obstacle inside does not count. False when nothing
// is left.
bool CutObstacleFromInterval(const CShortInterval& obstacle, CShortInterval& interval);

}
