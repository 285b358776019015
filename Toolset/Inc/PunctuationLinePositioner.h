#pragma once

#include <Array.h>
#include <Object.h>
#include <Quality.h>

struct CSRect;

namespace Folian {

class CRasterObjectInfo;
struct CRasterCounters;
class CWordFragment;

// Small marks come out of recognition as words of their own, apart from their line: quotes above the letters, commas at
// their base, hyphens between. These functions tell how well such a word fits a line as a mark of it.
//
// The line is given by its band across the text, [start, end): from top to bottom for horizontal text, from left to
// right for vertical.

enum class TPunctuationMarkKind {
    Dot,
    LowStroke, // upright, at the end of the band
    Dash,
    HighStroke, // upright, at the start of the band
    Quote, // one or two upright strokes
    Colon,
    Other,
};

enum class TPunctuationPosition {
    Start, // above the letters of horizontal text
    End, // at their base or below
    Middle,
    Outside,
};

struct CPunctuationLinePosition {
    TPunctuationMarkKind Kind = TPunctuationMarkKind::Other;
    TPunctuationPosition Position = TPunctuationPosition::Outside;
    CQuality Quality = CQuality::WorstQuality;
};

// The place and kind that suit the word best. Marks of CJK text must lie close to the band.
CPunctuationLinePosition EstimatePunctuationLinePosition(
    int start, int end, const CWordFragment& word, bool isVertical, bool isCjk);

// A simpler measure for marks that have a kernel, as those of a text layer do: how far the kernel and the band are the
// same. False leaves the quality as it is: the word has no kernel, or the band is empty.
bool EstimateWordPositionByKernel(int start, int end, const CWordFragment& word, CQuality& quality);

// Shapes. A word without raster information has none.
bool IsDotShape(const CSRect& rect, const CRasterCounters& counters);
bool IsDotFragment(const CWordFragment& word);
bool IsColonShape(const CWordFragment& word);
bool IsDashShape(const CSRect& rect, const CRasterObjectInfo& info); // of horizontal text

// How sure it is that a word without text is a rule under the words of a line, and above something else of it.
CQuality CalculateUnderlineQuality(
    const CWordFragment& candidate, const Kst::CArray<Kst::CPtr<CWordFragment>>& words, const CSRect& lineRect);

}
