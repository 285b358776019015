#pragma once

#include <LineFragment.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <RectTools.h>

namespace Folian {

// A currency symbol that stands alone, and the number, or the dash, at its right.
struct CAccountingNumberHypothesis {
    CSRect CurrencyRect;
    CSRect NumberRect;
    CQuality Quality;

    CSRect GetUnitedRect() const { return UniteRects(CurrencyRect, NumberRect); }
};

// Finds the amounts in a table whose currency symbols are set apart from them.
class CAccountingNumbersHypothesesFinder {
public:
    CAccountingNumbersHypothesesFinder(
        const CSRect& tableRect, CLineFragments* lines, Scrivo::IPageObjects* pageObjects, IPageRecognizer* recognizer);

    // Appends the numbers in the order of the lines. A recognizer that can't work finds nothing, not even in the text
    // of the document.
    void Find(Kst::CArray<CAccountingNumberHypothesis>& hypotheses) const;

    // Whether the word is surely made of digits for the most part, as an amount, a time or a date is.
    bool IsNumber(const CWordFragment& word) const;

private:
    struct CNumber {
        CSRect Rect;
        int Confidence;
    };

    const CSRect tableRect;
    const Kst::CPtr<CLineFragments> lines;
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<IPageRecognizer> recognizer;

    int findCurrencyConfidence(const CWordFragment& word) const;
    CSRect getSearchRect(const CSRect& currencyRect) const;
    bool findNumber(const CSRect& currencyRect, CNumber& number) const;
    int findDigitsConfidence(const CWordFragment& word) const;
    int recognizeDigits(const CSRect& rect, bool isInverted) const;
    bool isDash(const CWordFragment& word) const;
    CQuality rateSeparators(const CSRect& rect) const;
};

}
