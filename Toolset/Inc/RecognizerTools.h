#pragma once

#include <Rational.h>
#include <Rect.h>

namespace Image {
class IImage;
}

namespace Kst {
class CUnicodeString;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class IPageRecognizer;

// Tuned lengths are written in points and become pixels where they are used; resolutions are dots per inch. All
// results are truncated. A whole number of points above 0 gives at least 1 pixel, one of 0 or less gives 0; fractions
// have no lower bound.
constexpr int ConvertPointsToPixels(int points, int resolution) {
    const long long pixels = static_cast<long long>(points) * resolution / 72;
    const int smallest = points > 0 ? 1 : 0;
    return pixels > smallest ? static_cast<int>(pixels) : smallest;
}
constexpr int ConvertPointsToPixels(const Kst::rational& points, int resolution) {
    return (points * resolution / 72).Truncate();
}
constexpr Kst::rational ConvertPixelsToPoints(int pixels, int resolution) {
    return Kst::rational(pixels, resolution) * 72;
}
constexpr int ConvertInchesToPixels(const Kst::rational& inches, int resolution) {
    return (inches * resolution).Truncate();
}

// The best image that the page has: the colour one, else the gray one, else the black-and-white one.
Image::IImage* GetPageImageSource(const Scrivo::IPageObjects& page);
// Its longer side, to the nearest inch. Without a resolution it counts as one of 300 dots per inch.
int GetPageSideInInches(const Scrivo::IPageObjects& page);

// The part of the page image that shows a rectangle of the page, with the margin that the recognizer wants.
CSRect GetRecognitionRect(const CSRect& rect, const Scrivo::IPageObjects& page, const IPageRecognizer& recognizer);

// Is there a currency symbol, or a dash, alone in a rectangle of the page? The answer comes from the recognizer of the
// page image, with its confidence and the character. What it saw is appended to `debugText`, unless that is null.
// Without such a symbol the other results stay as they are.
bool RecognizeCurrencySymbol(const CSRect& rect, bool isInverted, const Scrivo::IPageObjects* page,
    IPageRecognizer* recognizer, int& confidence, char16_t& character, Kst::CUnicodeString* debugText);
bool RecognizeDashSymbol(const CSRect& rect, bool isInverted, const Scrivo::IPageObjects* page,
    IPageRecognizer* recognizer, int& confidence, Kst::CUnicodeString* debugText);

}
