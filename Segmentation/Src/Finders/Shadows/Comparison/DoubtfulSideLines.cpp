/*
 * Answers single questions about a doubtful text line: how good its ink is, whether it lies in a
 * picture, whether separators run through it and what a second reading gives. The answers are
 * mostly qualities that callers can multiply, with limits passed in where comparisons differ. For
 * a second reading, CanReadLinesAgain must be asked first, then ReadLineAgain gives the line and
 * RateReadLine turns its words into a quality and a number of characters.
 */
#include "Finders/Shadows/Comparison/DoubtfulSideLines.h"

#include "Finders/Shadows/ShadowTools.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <RecognizerTools.h>
#include <TextExtents.h>
#include <WordKind.h>

namespace Folian {

namespace {

const CQuality MinSurePictureQuality = 819;
constexpr unsigned TextFlag = 0x10; // of a word that counts as text

}

CQuality CalculateLineInkQuality(
    const CLineFragment& line, const IExtractedObjects& extractedObjects, const CQualityRange<Kst::rational>& range) {
    return HasHeavyWords(line) ? CQuality::BestQuality : CalculateInkQuality(line, extractedObjects, range);
}

bool IsLineInPicture(const CSRect& line, const Kst::CArray<Kst::CPtr<Image::IRegion>>& regions,
    const Kst::CArray<CPictureLikeObject>& pictures) {
    // The line must lie wholly inside, an overlap is not enough. The regions count as they are,
    // whereas a picture-like object must also reach the minimum quality.
    return std::ranges::any_of(
               regions, [&](const Kst::CPtr<Image::IRegion>& region) { return region->ContainsRect(line); }) ||
        std::ranges::any_of(pictures, [&](const CPictureLikeObject& picture) {
            return picture.Quality >= MinSurePictureQuality && picture.Rect.IncludesRect(line);
        });
}

CQuality CalculateSeparatorOutsideLineQuality(const CSRect& line, const CSRect& separator, bool isVertical) {
    const int thickness = GetSizeAcross(separator, isVertical);
    const int inside = GetCommonLength(GetExtentAcross(line, isVertical), GetExtentAcross(separator, isVertical));
    // A separator 10 thick with 4 inside the line gives 6/10. One wholly inside gives the worst
    // quality, one that only touches the line gives the best.
    return CQuality(thickness - inside, thickness);
}

CQuality CalculateBlackSeparatorsQuality(const CLineFragment& line, const IExtractedObjects& extractedObjects) {
    CQuality quality = CQuality::BestQuality;
    // Inverted lines are not tested and keep the best quality.
    if (line.IsInverted())
        return quality;
    auto separators = extractedObjects.GetHorzBlackSeparators().FindInRect(line.GetRect());
    extractedObjects.GetVertBlackSeparators().GetObjectsIntersectingRect(line.GetRect(), separators);
    for (const CBlackSeparator* const separator : separators)
        quality = quality *
            CalculateSeparatorOutsideLineQuality(line.GetRect(), separator->GetRect(), separator->IsVertical());
    return quality;
}

bool CanReadLinesAgain(const CComparatorsCommonData& data) {
    // The null test must come first, as comparisons may run without a recognizer.
    return data.Recognizer != nullptr && data.Recognizer->IsAvailable() && !data.PageObjects->IsSourceImageSynthetic();
}

std::optional<CRecognizedLine> ReadLineAgain(
    const CLineFragment& line, int rotation, const CComparatorsCommonData& data) {
    // Dereferences the recognizer, which is why CanReadLinesAgain has to be true before the call.
    const CSRect rect = GetRecognitionRect(line.GetRect(), *data.PageObjects, *data.Recognizer);
    const Kst::CPtr<CRecognizedText> text = data.Recognizer->Recognize(rect, line.IsInverted(), rotation, 0);
    Kst::Check(text != nullptr);
    // No line or several lines mean that the rectangle did not hold the one line in question, so
    // the reading says nothing about it.
    if (text->Lines.Size() != 1)
        return std::nullopt;
    return text->Lines.First();
}

CQuality RateReadWord(const CRecognizedWordVariant& word, const CReadWordRates& rates) {
    if (word.Kind == WK_Marks)
        return CQuality::WorstQuality;
    // Variants with other numbers get no reduction here and are rated by their confidence alone.
    const CQuality variantQuality = word.Number == 1 ? rates.FirstVariant
        : word.Number == 2                           ? rates.SecondVariant
                                                     : CQuality::BestQuality;
    return variantQuality * RisingQuality(word.Confidence, rates.Confidences);
}

CReadLine RateReadLine(const CRecognizedLine& line, const CReadWordRates& rates) {
    CReadLine result;
    Kst::CFastArray<CQualityPerPiece, 16> pieces;
    for (const CRecognizedWord& word : line.Words) {
        const CRecognizedWordVariant& variant = word.Variants.First();
        // A word without the flag is skipped altogether: it neither lowers the quality nor adds
        // characters.
        if ((variant.Flags & TextFlag) == 0)
            continue;
        const int count = variant.Characters.Size();
        const auto strokesCount = std::ranges::count_if(
            variant.Characters, [](const CRecognizedCharacter& character) { return character.Char == u'I'; });
        pieces.Add({RateReadWord(variant, rates) * CQuality(count - strokesCount, count), count});
        result.CharactersCount += count;
    }
    result.Quality = CQuality::CombineQualities(pieces);
    return result;
}

}
