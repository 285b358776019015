#pragma once

#include <Array.h>
#include <Object.h>
#include <Rational.h>
#include <Rect.h>
#include <UnicodeSet.h>
#include <UnicodeString.h>

namespace Scrivo {
class IHandwritingSource;
}

namespace Folian {

// One reading of a small image; confidences run from 0 to 55.
struct CRecognitionVariant {
    Kst::CArray<Kst::CUnicodeString> Interpretations; // best first
    int Confidence = 0;
};

struct CRecognizedCharacter {
    char16_t Char = 0;
    int Confidence = 0;
};

struct CRecognizedWordVariant {
    Kst::CUnicodeString Text;
    Kst::CArray<CRecognizedCharacter> Characters;
    Kst::rational Confidence;
    int Scores[3] = {};
    unsigned Flags = 0;
    int Kind = 0; // `TWordKind`
    int Number = 0;
    int Mark = 0;
    Kst::rational Ratio;
    int Value = 0;
    int Weight = 0;
};

struct CRecognizedWord {
    CSRect Rect;
    Kst::CArray<CRecognizedWordVariant> Variants; // at least one
};

struct CRecognizedLine {
    Kst::CArray<CRecognizedWord> Words; // left to right
};

class CRecognizedText : public Kst::CFastObject {
public:
    Kst::CArray<CRecognizedLine> Lines; // top to bottom
};

struct CRecognitionLanguage {
    int Code = 0;
    Kst::CUnicodeSet Alphabet;
};

struct CRecognitionLanguages {
    unsigned Mask = 0;
    Kst::CArray<CRecognitionLanguage> Languages;
};

// Reads text on the image of a page. Rectangles are in image coordinates. Rotations, those of a text orientation, and
// the inversion tell how the text stands on the page, which may be a turned or inverted copy.
class IPageRecognizer : public virtual Kst::IObject {
public:
    virtual bool IsAvailable() const = 0;
    virtual int GetMargin() const = 0; // pixels that a rectangle should have around its text
    virtual Kst::CPtr<CRecognizedText> Recognize(
        const CSRect& imageRect, bool isInverted, int rotation, int reserved) = 0; // never null
    virtual void RecognizeVariants(
        const CSRect& imageRect, bool isInverted, int reserved, Kst::CArray<CRecognitionVariant>& variants) = 0;
    virtual const CRecognitionLanguages& GetLanguages() const = 0;
    virtual Scrivo::IHandwritingSource* GetHandwritingSource() const = 0; // or null
    virtual Kst::IObject* GetImageContext() const = 0; // or null
};

}
