#pragma once

#include <Array.h>
#include <Quality.h>
#include <Rational.h>
#include <Rect.h>

namespace Folian {

class CLineDocumentModelObject;

// The rows that a line covers: its kernel, or all of a short line, of which the kernel is not sure.
CShortInterval GetLineBand(const CLineDocumentModelObject& line);
// The rows of a line with its ascenders and descenders.
CShortInterval GetLineInkExtent(const CLineDocumentModelObject& line);

// Judges whether two parts on the same row make one line. Then they have a common kernel, and their letters reach out of
// it as far as in other lines.
class CLineProfileStatistics {
public:
    // The lines tell what is usual.
    CLineProfileStatistics(const Kst::CArray<const CLineDocumentModelObject*>& lines, int resolution);

    CQuality CalculateJoinQuality(
        const CLineDocumentModelObject& a, const CLineDocumentModelObject& b, bool useProfile) const;

private:
    const int resolution;
    Kst::CFastArray<Kst::rational, 64> ratios; // of ascenders and descenders to the kernel, ascending

    CQuality calculateRatioQuality(const Kst::rational& ratio, const Kst::rational& ownRatio, bool useProfile) const;
};

}
