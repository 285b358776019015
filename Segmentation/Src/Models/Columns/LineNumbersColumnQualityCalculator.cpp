/*
 * Rates a strip of the page as line numbers in two separate ways. The first measures the extracted
 * lines and multiplies the rates for gap, rhythm, separators and alignment, so that one poor rate
 * pulls down the whole. The second has the strip recognized, sorts each line of text into a kind
 * and rates how many of them are numbers and whether these ascend. Digital pages are treated apart
 * in both, since the gap between lines is not rated there and the share of numbers is rated by
 * another rule. Medians taken over all lines serve as the norm, so the lines must come in order
 * from top to bottom.
 */
#include "Models/Columns/LineNumbersColumnQualityCalculator.h"

#include "Finders/Lines/ExtractedLines.h"
#include "Finders/Lines/LinesExtractor.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <IntervalTools.h>
#include <PageKind.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RegionTools.h>
#include <Separators.h>
#include <Unicode.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr int MinLinesCount = 3;
constexpr int MaxSeparatorsCount = 5;
constexpr int NumbersStep = 5;
constexpr char16_t IgnoredMark = u'*';
const CQuality MinSeparatorsQuality = 512;

// Values that look back to the line before need `first` = 1. There must be more than `first`
// lines, or the median has nothing to work on.
template <class TGetValue> int calculateMedian(const CLineObjects& lines, int first, TGetValue getValue) {
    Kst::CFastArray<int, 64> values;
    for (int i = first; i < lines.Size(); i++)
        values.Add(getValue(i));
    return CalculateMedian(values);
}

// How far the lines are from a common place at most.
template <class TGetPlace> int calculateDeviation(const CLineObjects& lines, TGetPlace getPlace) {
    const int median = calculateMedian(lines, 0, [&](int i) { return getPlace(lines[i]->GetRect()); });
    int deviation = 0;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : lines)
        deviation = std::max(deviation, std::abs(getPlace(line->GetRect()) - median));
    return deviation;
}

// It is enough that the lines share one place: the left edge, the right edge or the middle.
// Numbers 9 and 10 set flush right differ on the left, but their deviation on the right is 0. The
// farthest line decides: with a height of 20, a deviation of 30 is halfway to the limit of 60.
CQuality calculateAlignmentQuality(const CLineObjects& lines, int lineHeight) {
    const int deviation = std::min({calculateDeviation(lines, [](const CSRect& rect) { return int(rect.Left); }),
        calculateDeviation(lines, [](const CSRect& rect) { return int(rect.Right); }),
        calculateDeviation(lines, [](const CSRect& rect) { return (rect.Left + rect.Right) / 2; })});
    return FallingQuality(deviation, {0, 3 * lineHeight});
}

template <class TSeparators>
int countSeparators(const TSeparators& separators, const CSRect& rect, int minCommonWidth) {
    auto found = separators.FindInRect(rect);
    return static_cast<int>(std::ranges::count_if(found, [&](const CPageSeparator* separator) {
        // A separator must lie within the height of the strip, but may reach out of it sideways,
        // as a long rule does. It counts when it shares enough width with the strip.
        const CSRect& other = separator->GetRect();
        return rect.Top <= other.Top && other.Bottom <= rect.Bottom &&
            GetCommonLength({rect.Left, rect.Right}, {other.Left, other.Right}) > minCommonWidth;
    }));
}

constexpr bool isBetween(int value, int low, int high) {
    return low <= value && value <= high;
}

}

// Medians. The pitch leads from one lower edge to the next, the gap from there to the next upper edge.
struct CLineNumbersColumnQualityCalculator::CLinesMeasures {
    // With one line from 100 to 120 and the next from 130 to 150, the height is 20, the pitch 30
    // and the gap 10. Pitch and gap start at the second line, hence the need for two lines.
    explicit CLinesMeasures(const CLineObjects& lines)
        : Height(calculateMedian(lines, 0, [&](int i) { return lines[i]->GetRect().Height(); })),
          Pitch(calculateMedian(lines, 1, [&](int i) { return lines[i]->GetBottom() - lines[i - 1]->GetBottom(); })),
          Gap(calculateMedian(lines, 1, [&](int i) { return lines[i]->GetTop() - lines[i - 1]->GetBottom(); })) {}

    int Height;
    int Pitch;
    int Gap;
};

bool CLineNumbersColumnQualityCalculator::isDigitalPage() const {
    return IsDigitalPage(*pageObjects->GetPageInfo());
}

CQuality CLineNumbersColumnQualityCalculator::CalculateQuality(const CSRect& rect) const {
    // The test for an empty rectangle comes first here too, so that no lines are extracted for it.
    return rect.IsEmpty() ? CQuality::BestQuality : CalculateQuality(rect, extractLines(rect));
}

CQuality CLineNumbersColumnQualityCalculator::CalculateQuality(const CSRect& rect, const CLineObjects& lines) const {
    if (rect.IsEmpty())
        return CQuality::BestQuality;
    if (lines.Size() < MinLinesCount)
        return CQuality::WorstQuality;
    const CLinesMeasures measures(lines);
    const int height = measures.Height;
    // Numbers of text that is set wide have clear space between them. With a height of 24 the rate
    // rises from a gap of 2 to one of 9.
    CQuality quality =
        isDigitalPage() ? CQuality::BestQuality : RisingQuality(measures.Gap, {height / 8 - 1, height / 3 + 1});
    if (CheckRhythm)
        quality = quality * calculateRhythmQuality(lines, measures);
    if (CheckSeparators)
        quality = quality * calculateSeparatorsQuality(rect, height);
    return quality * calculateAlignmentQuality(lines, height);
}

CQuality CLineNumbersColumnQualityCalculator::CalculateRhythmQuality(const CLineObjects& lines) const {
    return calculateRhythmQuality(lines, CLinesMeasures(lines));
}

CLineObjects CLineNumbersColumnQualityCalculator::extractLines(const CSRect& rect) const {
    CLinesExtractor extractor(CreateRegion(rect).Ptr(), pageObjects);
    // Pitch and gap are taken between entries that follow each other, so the lines are left
    // unmerged.
    extractor.SetSkipLinesMerging(true);
    CExtractedLines result;
    extractor.Extract(result);
    return result.Lines;
}

// Counts faults of height and pitch, up to seven a line. A number that is missing is no fault of those around it.
CQuality CLineNumbersColumnQualityCalculator::calculateRhythmQuality(
    const CLineObjects& lines, const CLinesMeasures& measures) const {
    const int height = measures.Height;
    const int pitch = measures.Pitch;
    // A negative median means that the lines do not run down the page, and the bounds below would
    // be of no use.
    if (pitch < 0)
        return CQuality::WorstQuality;
    // A pitch of 40 allows 35 to 45, or 30 to 45 on a digital page.
    const int minPitch = isDigitalPage() ? 3 * pitch / 4 : 7 * pitch / 8;
    const int maxPitch = 9 * pitch / 8;
    int faults = 0;
    for (int i = 0; i < lines.Size(); i++) {
        const bool isInner = i > 0 && i < lines.Size() - 1;
        // The lines above and below are a normal pitch apart, so this one stands in between. With
        // a pitch of 40 and lower edges at 100, 115 and 140, the line at 115 gets one fault and
        // its height and pitch are not looked at.
        if (isInner && isBetween(lines[i + 1]->GetBottom() - lines[i - 1]->GetBottom(), minPitch, maxPitch)) {
            faults++; // only this line is too much
            continue;
        }
        const int lineHeight = lines[i]->GetRect().Height();
        // With a median of 24, heights from 21 to 27 are free. From 18 to 30 costs one fault,
        // beyond that two, but the first and last line never get more than one for their height.
        if (!isBetween(lineHeight, 7 * height / 8, 9 * height / 8))
            faults += isInner && !isBetween(lineHeight, 3 * height / 4, 5 * height / 4) ? 2 : 1;
        if (i == 0)
            continue;
        const int linePitch = lines[i]->GetBottom() - lines[i - 1]->GetBottom();
        if (isBetween(linePitch, minPitch, maxPitch))
            continue;
        faults++;
        // A wrong pitch costs one fault at the second and the last line, and up to five elsewhere:
        // one above, one here and up to three by how far it is off. With a pitch of 40 the three
        // are reached at 20 or below and at 60 or above.
        if (i > 1 && isInner) {
            const CQuality pitchQuality =
                RisingQuality(linePitch, {pitch / 2, minPitch}) * FallingQuality(linePitch, {maxPitch, 3 * pitch / 2});
            faults += 1 + static_cast<int>(GetOppositeQuality(pitchQuality).Scale(3));
        }
    }
    // The divisor is larger than the faults can get, as the first, second and last lines collect
    // fewer than seven. Three lines have at most 1 + 3 + 2 = 6 of 17.
    return GetOppositeQuality(CQuality(faults, 7 * lines.Size() - 4));
}

CQuality CLineNumbersColumnQualityCalculator::calculateSeparatorsQuality(const CSRect& rect, int lineHeight) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    const int count = countSeparators(objects.GetHorzBlackSeparators(), rect, lineHeight / 2) +
        countSeparators(objects.GetHorzDottedSeparators(), rect, lineHeight / 2);
    // Two separators leave 3/5, five or more leave 0. The minimum is then combined with this, so
    // that rules alone do not rule out the column.
    return CQuality(std::max(MaxSeparatorsCount - count, 0), MaxSeparatorsCount) | MinSeparatorsQuality;
}

CRecognizedColumnQuality CLineNumbersColumnQualityCalculator::CalculateRecognizedQuality(const CSRect& rect) const {
    // Without a recognizer the text must not speak against the column, so the rate is the best
    // one.
    if (rect.IsEmpty() || recognizer == nullptr || !recognizer->IsAvailable())
        return {CQuality::BestQuality};
    const Kst::CPtr<CRecognizedText> text =
        recognizer->Recognize(GetRecognitionRect(rect, *pageObjects, *recognizer), false, 0, 0);
    const int linesCount = text == nullptr ? 0 : text->Lines.Size();
    if (linesCount < MinLinesCount)
        return {CQuality::WorstQuality};

    CRecognizedColumnQuality result = {CQuality::BestQuality, 0, 0, 0};
    int previousNumber = -1;
    int notAscendingCount = 0;
    int stepsCount = 0;
    for (int i = 0; i < linesCount; i++) {
        int value = -1;
        const TLineKind kind = classifyLine(text->Lines[i], i == 0, value);
        if (kind == LK_PlainNumber || kind == LK_StepNumber) {
            result.NumberLines++;
            stepsCount += kind == LK_StepNumber;
            // Each number is compared with the one before it, not with the highest so far. In 1,
            // 2, 30, 4, 5 only the 4 is counted.
            notAscendingCount += value <= previousNumber;
            previousNumber = value;
        } else if (kind == LK_DecoratedNumber) {
            result.DecoratedNumberLines++;
            // Decorated numbers do not become the previous number. One counts as repeated when it
            // equals the last clean number or comes before any clean one.
            if (previousNumber == -1 || value == previousNumber)
                result.RepeatedNumbers++;
        }
    }
    // Numbers in steps stand at every fifth line only.
    const CQualityRange<long long> counts =
        stepsCount == linesCount ? CQualityRange<long long>{2, 4} : CQualityRange<long long>{5, 11};
    // A decorated number is worth half a clean one, and two that do not ascend take one away. With
    // 10 clean, 4 decorated and 2 not ascending, it is 2 - 1 + 10 = 11.
    const int numbersCount = std::max(result.DecoratedNumberLines / 2 - notAscendingCount / 2 + result.NumberLines, 0);
    const CQuality numbersShare(numbersCount, linesCount);
    // Three lines are halfway good if all are steps, while other columns need more than five to
    // get above the worst. Of 16 lines, two repeated numbers are free.
    result.Quality = RisingQuality(linesCount, counts) *
        (isDigitalPage() ? numbersShare * numbersShare : numbersShare | numbersShare) *
        FallingQuality(result.RepeatedNumbers, {linesCount / 8, linesCount});
    return result;
}

// Tells what kind of line it is. The value is the number that it begins with, if any.
CLineNumbersColumnQualityCalculator::TLineKind CLineNumbersColumnQualityCalculator::classifyLine(
    const CRecognizedLine& line, bool isFirst, int& value) const {
    Kst::CUnicodeString number;
    int length = 0;
    bool hasDigit = false;
    bool hasOther = false;
    for (const CRecognizedWord& word : line.Words) {
        const Kst::CUnicodeString& text = word.Variants.First().Text;
        // The limit holds for all words of the line together, ignored marks included, without the
        // spaces between words.
        length += text.Length();
        if (length < 1 || length > MaxNumberLength)
            return LK_Other;
        for (const char16_t character : text) {
            if (Charvo::Unicode::GetLetters().Has(character))
                return LK_Other;
            if (Charvo::Unicode::GetDigits().Has(character)) {
                hasDigit = true;
                // Digits after another sign are left out: "1-2" gives 1. The ignored mark does not
                // end the number, so "12*" is still a clean 12.
                if (!hasOther)
                    number += character;
            } else if (character != IgnoredMark) {
                hasOther = true;
            }
        }
    }
    if (!hasDigit)
        return LK_Other;
    // The value is read first, so that the caller also gets it for a number with other signs, such
    // as the 12 in "12.".
    if (!number.Value(value) || hasOther)
        return LK_DecoratedNumber;
    // A leading 1 counts as a step because numbering in steps may run 1, 5, 10. Further down, 1 is
    // a plain number.
    return value % NumbersStep == 0 || (value == 1 && isFirst) ? LK_StepNumber : LK_PlainNumber;
}

}
