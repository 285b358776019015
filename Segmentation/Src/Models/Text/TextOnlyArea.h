#pragma once

#include "Models/Framework/DocumentModelContext.h"
#include <ObjectsExtraction.h>
#include <Quality.h>

namespace Folian {

class CCheckmark;
class CRegionObject;

// A line is text when it is surely read, or well enough for a line that is not too low.
struct CTextLineThresholds {
    CQuality Sure;
    CQuality Doubtful;
};

// The analysed area for the models that read a page without looking for its layout: what lies in it, and the text lines
// of its words.
class CTextOnlyArea {
public:
    using CWordRefs = Kst::CArray<Kst::CPtr<CWordFragment>>;
    using CLineRefs = Kst::CArray<Kst::CPtr<CLineFragment>>;

    // The context must outlive the area. Text lower than the points, and than 8 pixels, is small.
    explicit CTextOnlyArea(const CDocumentModelContext& context, int minTextPoints = 2);

    // Whether the object lies in the area, by its shape.
    bool Contains(const CRegionObject& object) const;
    bool IsMostlyInsideArea(const CRegionObject& object) const; // by more than four fifths
    bool Meets(const CRegionObject& object) const;

    // The sure checkmarks. Unless the analysis is thorough, those that a word was read in are none.
    Kst::CArray<CCheckmark*> FindCheckmarks(const CWordRefs& words) const;

    int GetMinTextHeight() const { return minTextHeight; } // pixels

    // Append what separates text whatever the words say, and the edges between two shades that no sure word covers.
    void AddDottedSeparators(CAreas& obstacles) const;
    void AddGradientSeparators(CAreas& obstacles) const;
    // Appends the better separators, or all when the page vouches for them.
    void AddBlackSeparators(bool areAllTrusted, CAreas& obstacles) const;

    Kst::CPtr<ILinesExtractionParams> CreateLinesParams() const;
    // Parameters for all text of a page. The gap between words is in text heights; other languages have their own.
    Kst::CPtr<ILinesExtractionParams> CreateAllTextLinesParams(const Kst::rational& maxWordGap) const;
    Kst::CPtr<CLineFragments> BuildLines(
        const CWordRefs& words, const CAreas& obstacles, ILinesExtractionParams& params) const;
    bool IsTextLine(const CLineFragment& line, const CTextLineThresholds& thresholds) const;
    void CalculateKernels(const CLineRefs& lines) const;
    // The lines that are text, with their kernels. On an area that was turned all of them are horizontal.
    CLineRefs ExtractTextLines(const CWordRefs& words, const CAreas& obstacles, ILinesExtractionParams& params,
        const CTextLineThresholds& thresholds) const;
    // The median height of the lines across the text; they count by their length. Without lines it is the height of the
    // smallest text.
    int CalculateMedianLineHeight(const CLineRefs& lines) const;

private:
    const CDocumentModelContext& context;
    IExtractedObjects& extractedObjects;
    const CSRect& rect;
    const int minTextHeight;
};

}
