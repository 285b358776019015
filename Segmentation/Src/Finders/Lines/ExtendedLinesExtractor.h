#pragma once

#include <Array.h>
#include <HashTable.h>
#include <Object.h>
#include <Rect.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

struct CChannelSide;
struct CExtractedLines;
struct CWhiteChannel;

// Extracts text lines as `CLinesExtractor` does and then corrects those that run across the white channel between two
// columns: the lines of one column stay, and the words of the other one become free.
class CExtendedLinesExtractor {
public:
    using CBands = Kst::CArray<CShortInterval>;

    // See `CLinesExtractor`.
    CExtendedLinesExtractor(const Image::IRegion* region, Scrivo::IPageObjects* pageObjects, const CBands* barrierBands,
        bool isInverted, bool isImageRotated, bool isImageMirrored);
    ~CExtendedLinesExtractor();

    void SetSkipLinesMerging(bool value) { skipLinesMerging = value; }
    void SetSkipUnderlinesJoining(bool value) { skipUnderlinesJoining = value; }

    // The result must be empty.
    void Extract(CExtractedLines& result) const;

private:
    using CTriedChannels = Kst::CHashTable<CSRect>;

    const Kst::CPtr<const Image::IRegion> region;
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const CBands* const barrierBands;
    const bool isInverted;
    const bool isImageRotated;
    const bool isImageMirrored;
    bool skipLinesMerging = false;
    bool skipUnderlinesJoining = false;

    void splitAtChannels(CExtractedLines& lines) const;
    CSRect splitAtNextChannel(CTriedChannels& triedChannels, CExtractedLines& lines) const;
    bool trySplitAtChannel(const CWhiteChannel& channel, CExtractedLines& lines, bool& isMiddleChannel) const;
    CChannelSide extractSide(const CExtractedLines& lines, const CSRect& rect) const;
};

}
