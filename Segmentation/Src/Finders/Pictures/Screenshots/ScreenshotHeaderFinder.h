#pragma once

#include <FuzzyInterval.h>
#include <optional>
#include <Rect.h>

namespace Folian {

class CBlackSeparator;
class CGradientSeparator;
class CInvertedZone;
class CScreenshotsArea;

// Finds the title strip of a window at the top of its frame: an inverted zone, or what a rule or an edge closes off.
class CScreenshotHeaderFinder {
public:
    struct CZoneHeader {
        const CInvertedZone* Zone = nullptr;
        CQuality Quality;
    };
    struct CSeparatorHeader {
        int Bottom;
        CQuality Quality;
        bool IsFilled; // a dark band
    };

    explicit CScreenshotHeaderFinder(const CScreenshotsArea& area);

    CZoneHeader FindZoneInBox(const CSRect& box) const;
    const CInvertedZone* FindZoneAboveBox(const CSRect& box) const; // or null
    std::optional<CSeparatorHeader> FindBySeparators(const CSRect& box) const;

    CQuality RateHeight(int height) const { return heights.CalculateQuality(height); }
    // How much the right end of the strip looks like the marks that close a window. In a dark band they are light.
    CQuality RateControls(const CSRect& header, bool isFilled) const;
    CQuality RateTextCoverage(const CSRect& header) const;

private:
    const CScreenshotsArea& area;
    const CFuzzyIntervalBase<int> heights;

    CQuality rateZone(const CSRect& box, const CSRect& zone) const;
    CQuality rateBlackSeparator(const CSRect& box, const CBlackSeparator& separator, bool& isFilled) const;
    CQuality rateEdge(const CSRect& box, const CGradientSeparator& edge) const;
    int findBottom(const CSRect& box, const CBlackSeparator& separator) const;
    long long countBadlyReadInk(const CSRect& header) const;
    Kst::CArray<int> getMarksProfile(const CSRect& header, bool isFilled) const;
};

}
