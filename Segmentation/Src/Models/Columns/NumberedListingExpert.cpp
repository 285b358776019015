#include "Models/Columns/NumberedListingExpert.h"

#include "Finders/Lines/ExtractedLines.h"
#include "Finders/Lines/LinesExtractor.h"
#include "Finders/Paragraphs/MonospaceClassifier.h"
#include "Models/Columns/LineNumbersColumnQualityCalculator.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <Rational.h>
#include <RectTools.h>
#include <Region.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr int MinLinesCount = 3;
constexpr CQuality MinMonospaceQuality = 512;
const Kst::rational MaxPitchToLineHeight(7, 4); // what lawyers and proofreaders number has more white between its lines
const Kst::rational MinNumbersShare(3, 4);
const Kst::rational MaxLongLinesShare(1, 2);
const Kst::rational MinLongLine(3, 4); // of the text's width

CLineObjects extractLines(const Image::IRegion& area, Scrivo::IPageObjects* pageObjects) {
    if (area.IsEmpty())
        return {};
    CLinesExtractor extractor(&area, pageObjects);
    extractor.SetSkipLinesMerging(true);
    CExtractedLines result;
    extractor.Extract(result);
    return result.Lines;
}

int getQuantile(Kst::CArray<int>& values, const Kst::rational& share) {
    values.QuickSort();
    return values[(share * (values.Size() - 1)).Round()];
}

// Calculates the distance from one number to the next, by their upper or lower edges: some old-style figures reach
// above or below the others. Where lines go on in a second row, their numbers are farther apart.
int calculatePitch(const CLineObjects& lines) {
    Kst::CFastArray<int, 64> pitches;
    for (int i = 1; i < lines.Size(); i++)
        pitches.Add(
            std::max(lines[i]->GetTop() - lines[i - 1]->GetTop(), lines[i]->GetBottom() - lines[i - 1]->GetBottom()));
    return getQuantile(pitches, Kst::rational(1, 4));
}

// Calculates the height of lines with letters that reach up and down; there may be few.
int calculateHeight(const CLineObjects& lines) {
    Kst::CFastArray<int, 64> heights;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : lines)
        heights.Add(line->GetRect().Height());
    return getQuantile(heights, Kst::rational(3, 4));
}

// Whether most lines are long, as running text fills them.
bool areMostLinesLong(const CLineObjects& lines) {
    const CSRect rect = UniteRects(lines);
    const auto longCount = std::ranges::count_if(lines, [&](const Kst::CPtr<CLineDocumentModelObject>& line) {
        return line->GetRight() - rect.Left >= MinLongLine * rect.Width();
    });
    return static_cast<int>(longCount) > MaxLongLinesShare * lines.Size();
}

}

bool CNumberedListingExpert::IsListing(const Image::IRegion& numbersArea, const Image::IRegion& textArea) const {
    const CLineObjects numbers = extractLines(numbersArea, pageObjects);
    if (numbers.Size() < MinLinesCount)
        return false;
    const CLineObjects text = extractLines(textArea, pageObjects);
    if (text.Size() < MinLinesCount || calculatePitch(numbers) > MaxPitchToLineHeight * calculateHeight(text))
        return false;
    const CLineNumbersColumnQualityCalculator numbersCalculator(pageObjects, recognizer);
    return numbersCalculator.CalculateRecognizedQuality(UniteRects(numbers)).NumberLines >=
        MinNumbersShare * numbers.Size() &&
        (!areMostLinesLong(text) || CMonospaceClassifier(pageObjects, text).CalculateQuality() > MinMonospaceQuality);
}

}
