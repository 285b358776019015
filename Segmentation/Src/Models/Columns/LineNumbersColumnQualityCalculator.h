#pragma once

#include "Objects/Text/LineMeasures.h"
#include "Objects/Text/RecognizedColumnQuality.h"
#include <Quality.h>
#include <Rect.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class IPageRecognizer;
struct CRecognizedLine;

// Tells how well a narrow strip of the page reads as the numbers of the lines beside it, as legal documents have them:
// by the places of its lines, and by what is written there.
class CLineNumbersColumnQualityCalculator {
public:
    // The recognizer may be null.
    CLineNumbersColumnQualityCalculator(Scrivo::IPageObjects* pageObjects, IPageRecognizer* recognizer)
        : pageObjects(pageObjects), recognizer(recognizer) {}

    int MaxNumberLength = 5; // characters
    bool CheckRhythm = true;
    bool CheckSeparators = true;

    // How much the lines of the rectangle look like line numbers: they are of one height, at even distances, without
    // rules between them and with a common edge. Two lines are too few; an empty rectangle has nothing that could be
    // wrong.
    CQuality CalculateQuality(const CSRect& rect) const;
    CQuality CalculateQuality(const CSRect& rect, const CLineObjects& lines) const;
    CQuality CalculateRhythmQuality(const CLineObjects& lines) const; // the first part of it; there must be two lines

    // How much the text that is read looks like line numbers: short numbers that ascend, best in steps of five.
    // `BestQuality` when nothing can be read.
    CRecognizedColumnQuality CalculateRecognizedQuality(const CSRect& rect) const;

private:
    struct CLinesMeasures;
    enum TLineKind { LK_PlainNumber, LK_StepNumber, LK_DecoratedNumber, LK_Other };

    Scrivo::IPageObjects* const pageObjects;
    IPageRecognizer* const recognizer;

    bool isDigitalPage() const;
    CLineObjects extractLines(const CSRect& rect) const;
    CQuality calculateRhythmQuality(const CLineObjects& lines, const CLinesMeasures& measures) const;
    CQuality calculateSeparatorsQuality(const CSRect& rect, int lineHeight) const;
    TLineKind classifyLine(const CRecognizedLine& line, bool isFirst, int& value) const;
};

}
