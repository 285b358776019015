#pragma once

#include "Finders/Shadows/Comparison/ShadowHypothesesPair.h"
#include <optional>
#include <PageRecognizer.h>
#include <QualityRamps.h>

namespace Folian {

// A text line at the side of a page may be text that a hypothesis loses, or noise that was taken for some. Several
// comparisons ask the same questions about it, each with limits of its own.

// Does the same as `CalculateInkQuality`, but lets thick strokes pass without a test.
CQuality CalculateLineInkQuality(
    const CLineFragment& line, const IExtractedObjects& extractedObjects, const CQualityRange<Kst::rational>& range);

// Does the line lie in one of the regions, or in something that surely is a picture?
bool IsLineInPicture(const CSRect& line, const Kst::CArray<Kst::CPtr<Image::IRegion>>& regions,
    const Kst::CArray<CPictureLikeObject>& pictures);

// Separators that run through a line speak against it, by the share of their thickness that lies inside.
CQuality CalculateSeparatorOutsideLineQuality(const CSRect& line, const CSRect& separator, bool isVertical);
CQuality CalculateBlackSeparatorsQuality(const CLineFragment& line, const IExtractedObjects& extractedObjects);

// What the recognizer reads in place of the line; nothing unless it is exactly one line. Ask only where lines can be
// read again. The rotation is 0 for a horizontal line.
bool CanReadLinesAgain(const CComparatorsCommonData& data);
std::optional<CRecognizedLine> ReadLineAgain(
    const CLineFragment& line, int rotation, const CComparatorsCommonData& data);

// How sure a word was read.
struct CReadWordRates {
    CQuality FirstVariant; // factors of the variants 1 and 2
    CQuality SecondVariant;
    CQualityRange<Kst::rational> Confidences;
};
CQuality RateReadWord(const CRecognizedWordVariant& word, const CReadWordRates& rates);

// The same for the text of a line. Strokes are easily taken for the letter I, so this one does not count.
struct CReadLine {
    CQuality Quality = CQuality::WorstQuality;
    int CharactersCount = 0;
};
CReadLine RateReadLine(const CRecognizedLine& line, const CReadWordRates& rates);

}
