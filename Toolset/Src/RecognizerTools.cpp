#include "RecognizerTools.h"

#include <algorithm>
#include <Images.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <Unicode.h>
#include <UnicodeStr.h>

namespace Folian {

namespace {

constexpr int DefaultResolution = 300;

Kst::CUnicodeString describeRecognitionVariants(const Kst::CArray<CRecognitionVariant>& variants) {
    Kst::CUnicodeString text;
    for (const CRecognitionVariant& variant : variants) {
        Kst::CUnicodeString interpretations;
        for (const Kst::CUnicodeString& interpretation : variant.Interpretations)
            interpretations += Kst::CUnicodeString(u"'") + interpretation + u"' ";
        text += Kst::CUnicodeString(u"Confidence: %0 Interpretations: %1\r\n")
                    .SubstParam(Kst::UnicodeStr(variant.Confidence), interpretations);
    }
    return text;
}

bool recognizeSymbolInSet(const CSRect& rect, bool isInverted, const Kst::CUnicodeSet& set,
    const Scrivo::IPageObjects* page, IPageRecognizer* recognizer, int& confidence, char16_t& character,
    Kst::CUnicodeString* debugText) {
    Kst::Check(page != nullptr && recognizer != nullptr);
    Kst::CArray<CRecognitionVariant> variants;
    recognizer->RecognizeVariants(GetRecognitionRect(rect, *page, *recognizer), isInverted, 0, variants);
    if (debugText != nullptr)
        *debugText += describeRecognitionVariants(variants);
    for (const CRecognitionVariant& variant : variants) {
        for (const Kst::CUnicodeString& interpretation : variant.Interpretations) {
            if (interpretation.Length() == 1 && set.Has(interpretation[0])) {
                confidence = variant.Confidence;
                character = interpretation[0];
                return true;
            }
        }
    }
    return false;
}

}

Image::IImage* GetPageImageSource(const Scrivo::IPageObjects& page) {
    for (Image::IImage* image :
        {page.GetColorImageSource(), page.GetGrayImageSource(), page.GetBlackWhiteImageSource()}) {
        if (image != nullptr)
            return image;
    }
    Kst::GenerateInternalError(std::source_location::current());
}

int GetPageSideInInches(const Scrivo::IPageObjects& page) {
    const Kst::CPtr<Image::IImageInfo> info = GetPageImageSource(page)->GetImageInfo();
    Kst::Check(info->GetXResolution() == info->GetYResolution());
    const int resolution = info->GetXResolution() < 1 ? DefaultResolution : info->GetXResolution();
    return Kst::rational(std::max(info->GetWidth(), info->GetHeight()), resolution).RoundAwayFromZero();
}

CSRect GetRecognitionRect(const CSRect& rect, const Scrivo::IPageObjects& page, const IPageRecognizer& recognizer) {
    Kst::CRect imageRect = rect;
    page.ConvertRectToImagePrepare(imageRect);
    page.ConvertRectToImage(imageRect);
    imageRect.InflateRect(recognizer.GetMargin(), recognizer.GetMargin());
    const Kst::CPtr<Image::IImageInfo> info = GetPageImageSource(page)->GetImageInfo();
    imageRect.IntersectRect({0, 0, info->GetWidth(), info->GetHeight()});
    Kst::Check(!imageRect.IsEmpty());
    return CSRect(imageRect);
}

bool RecognizeCurrencySymbol(const CSRect& rect, bool isInverted, const Scrivo::IPageObjects* page,
    IPageRecognizer* recognizer, int& confidence, char16_t& character, Kst::CUnicodeString* debugText) {
    return recognizeSymbolInSet(
        rect, isInverted, Charvo::LettersSets::CurrencySymbols, page, recognizer, confidence, character, debugText);
}

bool RecognizeDashSymbol(const CSRect& rect, bool isInverted, const Scrivo::IPageObjects* page,
    IPageRecognizer* recognizer, int& confidence, Kst::CUnicodeString* debugText) {
    char16_t dash = 0;
    return recognizeSymbolInSet(
        rect, isInverted, Charvo::LettersSets::DashPunctuationMarks, page, recognizer, confidence, dash, debugText);
}

}
