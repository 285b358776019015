#pragma once

#include <Array.h>
#include <PageInfo.h>
#include <Quality.h>
#include <Rect.h>
#include <Region.h>

namespace Folian {

class CLineFragment;
class CLineFragments;
class CWordFragment;

// Where the body of the text lies, as a first guess: the words are projected along the lines and then across them, and
// strips of little or doubtful text at the ends are left out.
class CTextKernelBandFinder {
public:
    struct CParams {
        const Image::IRegion& Area;
        const CSRect InnerPageRect; // the page without what may be a shadow of its edge
        const int Resolution;
        const TLanguageKind LanguageKind;
        const Kst::CArray<CWordFragment*>& Words;
        const bool IsFacingPage; // a narrow strip of cut lines
    };
    explicit CTextKernelBandFinder(const CParams& params);

    // All sides are 0 when there is no text. The text height is -1 when unknown.
    CSRect Find(const CLineFragments& horizontalLines, const CLineFragments& verticalLines, int textHeight) const;

private:
    struct CStrip;
    using CStrips = Kst::CArray<CStrip>;
    struct CText;

    const CParams params;
    const CSRect areaRect;

    CSRect findOfOrientation(const CText& text, long long& weight) const;
    bool findBand(const CText& text, CShortInterval& band) const;
    bool findCrossBand(const CText& text, const CSRect& probe, CShortInterval& band, long long& weight) const;
    bool isInRect(const CWordFragment& word, const CSRect& rect) const;
    bool hasSureWord(const CLineFragment& line) const;
    void findTextIntervals(const CText& text, Kst::CArray<CShortInterval>& intervals) const;
    void findCrossIntervals(const CText& text, const CSRect& probe, Kst::CArray<CShortInterval>& intervals) const;
    void findProfileRuns(const Kst::CArray<int>& profile, int shift, Kst::CArray<CShortInterval>& runs) const;
    void scoreStrips(const CText& text, const CSRect& place, bool isAlongX, int minWordSize, CStrips& strips) const;
    CQuality scoreStrip(const CText& text, const CSRect& rect, const Kst::CArray<const CWordFragment*>& words,
        int minWordSize, bool isInverted, CQuality baseQuality, long long& weight) const;
};

}
