/*
 * Pairs lone currency symbols in a table with the amount or dash to their right and rates each
 * pair. Find takes the lines inside the table that hold one word, tests that word as a symbol,
 * then searches a strip beside it for a number. Words that carry text objects are judged by their
 * characters, the others by the recognizer, and both ways give a confidence on one scale where -1
 * means no match. The quality of a pair is the product of both confidences and a rating of the
 * vertical rules across it, so one weak factor pulls down the whole.
 */
#include "Finders/Tables/AccountingNumbersHypothesesFinder.h"

#include <algorithm>
#include <ExtractedObjects.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <SeparatorVariant.h>
#include <Unicode.h>
#include <XTools.h>

namespace Folian {

namespace {

// Confidence given to a symbol or dash read from text objects, and to a word whose letters are all
// digits. It is also the upper end of the ramp in convertConfidence, so both sources share one
// scale.
constexpr int BestConfidence = 55;
constexpr int MaxDistance = 10; // heights of the currency symbol

CQuality convertConfidence(int confidence) {
    return RisingQuality(confidence, {0, BestConfidence});
}

// Whether a text run of the word is just one letter of the set.
bool hasLetterRun(const CWordFragment& word, const Kst::CUnicodeSet& set) {
    // One matching run is enough, whatever the other runs of the word hold.
    bool isFound = false;
    ForEachTextRun(word.GetXObjectInfo(), [&](const CXTextRunObjectInfo& run) {
        char16_t letter = 0;
        isFound |= run.GetEnd() - run.GetBegin() == 1 && FindFirstLetterInSet(run, set, letter);
    });
    return isFound;
}

// Characters with flag 2 are not counted here, but findDigitsConfidence takes the full length of
// the run as its letters, so they lower the share of digits.
int countDigits(const CXTextRunObjectInfo& run) {
    int count = 0;
    ForEachCharacter(run, [&count](const CXCharacter& character) {
        count += (character.Flags & 2) == 0 && Charvo::LettersSets::DecimalNumerals.Has(character.Char);
    });
    return count;
}

// Finds the object that begins leftmost behind the left side of the rectangle, the first one of equals.
template <class T> const T* findNextObject(const CRectangularObjectsContainer<T>& objects, const CSRect& rect) {
    Kst::CFastArray<T*, 64> found;
    objects.GetObjectsIntersectingRect(rect, found);
    const T* next = nullptr;
    for (const T* object : found) {
        // An object that merely reaches into the rectangle from the left is skipped, which keeps
        // out the symbol itself and whatever begins before its right side. Nothing is asked of the
        // right side, so the object may reach beyond the rectangle.
        if (object->GetLeft() >= rect.Left && (next == nullptr || object->GetLeft() < next->GetLeft()))
            next = object;
    }
    return next;
}

}

CAccountingNumbersHypothesesFinder::CAccountingNumbersHypothesesFinder(
    const CSRect& tableRect, CLineFragments* lines, Scrivo::IPageObjects* pageObjects, IPageRecognizer* recognizer)
    : tableRect(tableRect), lines(lines), pageObjects(pageObjects), recognizer(recognizer) {
    Kst::Check(lines != nullptr && pageObjects != nullptr && recognizer != nullptr);
}

void CAccountingNumbersHypothesesFinder::Find(Kst::CArray<CAccountingNumberHypothesis>& hypotheses) const {
    Kst::Check(hypotheses.IsEmpty());
    if (!recognizer->IsAvailable())
        return;
    for (const CLineFragment* line : *lines) {
        const CSRect& rect = line->GetRect();
        if (!tableRect.IncludesRect(rect) || line->GetWordFragments().Size() != 1)
            continue;
        // The test of the line above makes sure that there is exactly one word here.
        const int currencyConfidence = findCurrencyConfidence(*line->GetWordFragments().First());
        CNumber number;
        if (currencyConfidence == -1 || !findNumber(rect, number))
            continue;
        // Both rectangles must be set before the quality is computed, because rateSeparators works
        // on their union.
        CAccountingNumberHypothesis hypothesis = {rect, number.Rect, CQuality()};
        hypothesis.Quality = convertConfidence(currencyConfidence) * convertConfidence(number.Confidence) *
            rateSeparators(hypothesis.GetUnitedRect());
        hypotheses.Add(hypothesis);
    }
}

// Tells how surely the word is a currency symbol; -1 when it is none.
int CAccountingNumbersHypothesesFinder::findCurrencyConfidence(const CWordFragment& word) const {
    // With text objects the answer is plain yes or no, and the recognizer is not asked.
    if (word.GetXObjectInfo() != nullptr)
        return hasLetterRun(word, Charvo::LettersSets::CurrencySymbols) ? BestConfidence : -1;
    int confidence = -1;
    char16_t symbol = 0;
    return RecognizeCurrencySymbol(
               word.GetRect(), word.IsInverted(), pageObjects.Ptr(), recognizer.Ptr(), confidence, symbol, nullptr)
        ? confidence
        : -1;
}

// The place of the number: at the right, before a rule.
CSRect CAccountingNumbersHypothesesFinder::getSearchRect(const CSRect& currencyRect) const {
    // A symbol 20 high that ends at 100 is searched up to 300, or up to the side of the table if
    // that comes sooner.
    const int right = std::min<int>(tableRect.Right, currencyRect.Right + MaxDistance * currencyRect.Height());
    const CSRect fullRect(currencyRect.Right, currencyRect.Top, right, currencyRect.Bottom);
    CSRect rect = fullRect;
    auto separators =
        pageObjects->GetExtractedObjects()->GetVertBlackSeparators().FindInRect<CBlackSeparator>(fullRect);
    for (const CBlackSeparator* separator : separators) {
        const CSRect& rule = separator->GetRect();
        // A rule ends the strip when it covers more than half of its height: with a height of 20,
        // an overlap of 11 counts and one of 10 doesn't.
        if (2 * (std::min(rule.Bottom, rect.Bottom) - std::max(rule.Top, rect.Top)) > rect.Height())
            rect.Right = rule.Left;
    }
    return rect;
}

// Tries the next line of the table first and falls back to the next word among the extracted
// objects when that line is missing or is neither number nor dash. On failure the contents of
// number mean nothing, so callers must look at the result first.
bool CAccountingNumbersHypothesesFinder::findNumber(const CSRect& currencyRect, CNumber& number) const {
    const CSRect searchRect = getSearchRect(currencyRect);
    // Nothing is left to search when the symbol touches the side of the table or a rule.
    if (searchRect.IsEmpty())
        return false;
    if (const CLineFragment* const line = findNextObject(*lines, searchRect)) {
        const bool isSingleWord = line->GetWordFragments().Size() == 1;
        int confidence = -1;
        // A line of several words is recognized as one image, even if its words carry text
        // objects. A vertical line keeps -1 and goes on to the search by words.
        if (!line->IsVertical())
            confidence = isSingleWord ? findDigitsConfidence(*line->GetWordFragments().First())
                                      : recognizeDigits(line->GetRect(), line->IsInverted());
        // A dash stands for an amount without digits, so it is tried after the digits have failed.
        if (confidence == -1 && isSingleWord && isDash(*line->GetWordFragments().First()))
            confidence = BestConfidence;
        number = {line->GetRect(), confidence};
        if (confidence != -1)
            return true;
    }
    const CWordFragment* const word =
        findNextObject(pageObjects->GetExtractedObjects()->GetWordFragments(), searchRect);
    if (word == nullptr)
        return false;
    number = {word->GetRect(), findDigitsConfidence(*word)};
    if (number.Confidence == -1 && isDash(*word))
        number.Confidence = BestConfidence;
    return number.Confidence != -1;
}

bool CAccountingNumbersHypothesesFinder::IsNumber(const CWordFragment& word) const {
    // The confidence must be 28 or more. A text word like 12:30 has 4 digits in 5 letters, which
    // gives 55 * 4 / 5 = 44 and passes; with half digits it gives 27 and fails, as does -1.
    return recognizer->IsAvailable() && 2 * findDigitsConfidence(word) > BestConfidence;
}

// Tells the share of digits among the letters; -1 without any.
int CAccountingNumbersHypothesesFinder::findDigitsConfidence(const CWordFragment& word) const {
    if (word.IsVertical())
        return -1;
    if (word.GetXObjectInfo() == nullptr)
        return recognizeDigits(word.GetRect(), word.IsInverted());
    int lettersCount = 0;
    int digitsCount = 0;
    ForEachTextRun(word.GetXObjectInfo(), [&](const CXTextRunObjectInfo& run) {
        lettersCount += run.GetEnd() - run.GetBegin();
        digitsCount += countDigits(run);
    });
    // The test for no digits also covers a word without letters, which would otherwise divide by
    // zero.
    return digitsCount == 0 ? -1 : BestConfidence * digitsCount / lettersCount;
}

// Averages the confidence of the digits over all characters, so that other characters count as
// zero. Three characters with two digits of 60 and 50 give 110 / 3 = 36.
int CAccountingNumbersHypothesesFinder::recognizeDigits(const CSRect& rect, bool isInverted) const {
    const Kst::CPtr<CRecognizedText> text =
        recognizer->Recognize(GetRecognitionRect(rect, *pageObjects, *recognizer), isInverted, 0, 0);
    // Several lines, or none, are not a single amount.
    if (text->Lines.Size() != 1)
        return -1;
    int lettersCount = 0;
    int confidencesSum = 0;
    for (const CRecognizedWord& word : text->Lines.First().Words) {
        for (const CRecognizedCharacter& character : word.Variants.First().Characters) {
            lettersCount++;
            if (Charvo::LettersSets::DecimalNumerals.Has(character.Char))
                confidencesSum += character.Confidence;
        }
    }
    // A sum of zero also covers a result without characters, so the division is never by zero.
    return confidencesSum == 0 ? -1 : confidencesSum / lettersCount;
}

bool CAccountingNumbersHypothesesFinder::isDash(const CWordFragment& word) const {
    if (word.IsVertical())
        return false;
    if (word.GetXObjectInfo() != nullptr)
        return hasLetterRun(word, Charvo::LettersSets::DashPunctuationMarks);
    // The confidence is dropped, as findNumber gives BestConfidence to a dash however it was
    // found.
    int confidence = 0;
    return RecognizeDashSymbol(
        word.GetRect(), word.IsInverted(), pageObjects.Ptr(), recognizer.Ptr(), confidence, nullptr);
}

// Lowers the quality for vertical rules that part the symbol and its number.
CQuality CAccountingNumbersHypothesesFinder::rateSeparators(const CSRect& rect) const {
    Kst::CArray<CSeparatorVariant> separators;
    // The search strip was cut at black rules alone, and the number found may reach past its end,
    // so the whole united rectangle is checked here, for dotted and gradient rules too.
    CollectSeparatorVariantsOfSecondSet(
        *pageObjects->GetExtractedObjects(), rect, {SK_Black, SK_Dotted, SK_Gradient}, separators);
    CQuality quality = CQuality::BestQuality;
    for (const CSeparatorVariant& separator : separators) {
        const int overlap = std::min(separator.GetBottom(), static_cast<int>(rect.Bottom)) -
            std::max(separator.GetTop(), static_cast<int>(rect.Top));
        // With a height of 20, a rule that overlaps by up to 10 costs nothing, and the loss grows
        // until 20. The factors multiply, so several rules lower the quality together.
        quality = quality * FallingQuality(overlap, {rect.Height() / 2, rect.Height()});
    }
    return quality;
}

}
