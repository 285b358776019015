/*
 * Rates a group of word fragments as one drop capital. The other overloads of `CalculateQuality`
 * only collect pointers for the one that takes an array of them. That one accepts a few characters
 * of a text layer at once, turns down languages without drop capitals, measures the shape of the
 * large raster pieces, and last asks the recognizer, whose answer outweighs the shape. The order
 * matters: the later helpers use the page objects without a null test, because `areDropCapsUsual`
 * has already turned down null.
 */
#include "Finders/Lines/DropCapExpert.h"
#include <algorithm>
#include <LanguageKind.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr int MaxLayerCharacters = 3;
constexpr int BigPartsRatio = 16; // a piece is big when it has this part of the letter's area
constexpr CQualityRange<long long> BigFragmentsCount = {1, 10};

// Measures of a letter, each as a part of its height or width.
const CQualityRange<Kst::rational> LowestShape = {Kst::rational(1, 2), Kst::rational(7, 10)};
const CQualityRange<Kst::rational> HighestShape = {Kst::rational(7, 2), 9};
const CQualityRange<Kst::rational> StrokesPerSide = {1, 8};
const CQualityRange<Kst::rational> StrokesImbalance = {2, 6};

// Confidences of the recognizer, for letters of the page's languages and for others.
constexpr CQualityRange<long long> LetterConfidence = {32, 52};
constexpr CQualityRange<long long> ForeignLetterConfidence = {50, 55};

bool hasXInfo(const CWordFragment& fragment) {
    return fragment.GetXObjectInfo() != nullptr && fragment.GetXObjectInfo()->Size() > 0;
}

// Characters of the text layer, -1 when something else is among the fragments' sources.
int countLayerCharacters(const Kst::CArray<const CWordFragment*>& fragments) {
    int count = 0;
    for (const CWordFragment* fragment : fragments) {
        // Fragments without source objects are passed over, so 0 means that no characters were
        // found, while a single object of another kind spoils the whole group.
        for (int i = 0; hasXInfo(*fragment) && i < fragment->GetXObjectInfo()->Size(); i++) {
            const auto* const run = Kst::TryCast<const CXTextRunObjectInfo>((*fragment->GetXObjectInfo())[i]);
            if (run == nullptr)
                return -1;
            count += run->GetEnd() - run->GetBegin();
        }
    }
    return count;
}

// The large pieces of a letter taken together.
struct CBigFragments {
    int Count = 0;
    int InvertedCount = 0;
    int RowRuns = 0;
    int ColumnRuns = 0;
    bool HasRasterInfo = false;
    bool HasXInfo = false;

    CBigFragments(const Kst::CArray<const CWordFragment*>& fragments, const CSRect& letterRect) {
        // Keeps specks from counting as pieces: a letter of 40 by 60 has an area of 2400, so a
        // piece needs at least 150.
        const long long minArea = letterRect.Area() / BigPartsRatio;
        for (const CWordFragment* fragment : fragments) {
            if (fragment->GetRect().Area() < minArea)
                continue;
            Count++;
            InvertedCount += fragment->IsInverted();
            HasXInfo = HasXInfo || hasXInfo(*fragment);
            if (const CRasterObjectInfo* const info = fragment->GetRasterInfo(); info != nullptr) {
                HasRasterInfo = true;
                RowRuns += info->RowRuns;
                ColumnRuns += info->ColumnRuns;
            }
        }
    }

    bool IsMixed() const { return InvertedCount > 0 && InvertedCount < Count; }
};

// Rates whether the fragments look like a letter, which has few pieces and strokes, and is neither flat nor a bar.
CQuality calculateShapeQuality(const CBigFragments& fragments, const CSRect& rect) {
    // These tests also keep the divisions below from a zero width or a zero number of runs.
    if (rect.IsEmpty() || fragments.RowRuns == 0 || fragments.ColumnRuns == 0)
        return CQuality::WorstQuality;
    const Kst::rational shape(rect.Height(), rect.Width());
    // The runs per row and per column tell how many strokes are crossed: 120 runs in 60 rows give
    // 2, 120 runs in 40 columns give 3, and the imbalance is 3/2.
    const Kst::rational rows(fragments.RowRuns, rect.Height());
    const Kst::rational columns(fragments.ColumnRuns, rect.Width());
    CQuality quality = FallingQuality(fragments.Count, BigFragmentsCount);
    quality = quality * (RisingQuality(shape, LowestShape) * FallingQuality(shape, HighestShape));
    quality = quality * FallingQuality(rows, StrokesPerSide);
    quality = quality * FallingQuality(columns, StrokesPerSide);
    return quality * FallingQuality(std::max(rows, columns) / std::min(rows, columns), StrokesImbalance);
}

// The characters may come from the alphabets of different languages, as long as each is in one of
// them. Empty text passes.
bool isInAlphabets(const Kst::CUnicodeString& text, const CRecognitionLanguages& languages) {
    for (int i = 0; i < text.Length(); i++) {
        const bool isKnown = std::ranges::any_of(
            languages.Languages, [&](const CRecognitionLanguage& language) { return language.Alphabet.Has(text[i]); });
        if (!isKnown)
            return false;
    }
    return true;
}

// Whether the best readings, which are equally sure, include one in the page's languages.
bool isKnownLetter(const Kst::CArray<CRecognitionVariant>& variants, const CRecognitionLanguages& languages) {
    for (const CRecognitionVariant& variant : variants) {
        // Counts on the surest variants coming first: with confidences of 52, 52 and 40 the third
        // is not looked at.
        if (variant.Confidence < variants.First().Confidence)
            return false;
        for (const Kst::CUnicodeString& text : variant.Interpretations) {
            if (isInAlphabets(text, languages))
                return true;
        }
    }
    return false;
}

}

CDropCapExpert::CDropCapExpert(Scrivo::IPageObjects* pageObjects, IPageRecognizer* recognizer, bool recognitionOption)
    : pageObjects(pageObjects), recognizer(recognizer), recognitionOption(recognitionOption) {
}

CDropCapExpert::~CDropCapExpert() = default;

CQuality CDropCapExpert::CalculateQuality(const Kst::CArray<Kst::CPtr<CWordFragment>>& fragments) const {
    Kst::CFastArray<const CWordFragment*, 16> pointers;
    for (const Kst::CPtr<CWordFragment>& fragment : fragments)
        pointers.Add(fragment.Ptr());
    return CalculateQuality(pointers);
}

CQuality CDropCapExpert::CalculateQuality(const CWordFragment& fragment) const {
    return CalculateQuality(Kst::CFastArray<const CWordFragment*, 1>{&fragment});
}

CQuality CDropCapExpert::CalculateQuality(const Kst::CArray<const CWordFragment*>& fragments) const {
    const int layerCharacters = countLayerCharacters(fragments);
    // Comes before the language test, so 1 to 3 layer characters pass whatever the language. With
    // 0, -1 or more than 3 the raster pieces have to decide.
    if (layerCharacters >= 1 && layerCharacters <= MaxLayerCharacters)
        return CQuality::BestQuality;
    if (!areDropCapsUsual())
        return CQuality::WorstQuality;

    const CSRect rect = UniteRects(fragments);
    const CBigFragments bigFragments(fragments, rect);
    // One large piece with source objects is enough to refuse; small pieces with such sources do
    // not matter here.
    if (bigFragments.HasXInfo || !bigFragments.HasRasterInfo)
        return CQuality::WorstQuality;

    const CQuality shapeQuality = calculateShapeQuality(bigFragments, rect);
    // The worst shape ends here without a call of the recognizer, and when there is none the shape
    // alone decides.
    if (shapeQuality == CQuality::WorstQuality || recognizer == nullptr)
        return shapeQuality;
    CQuality letterQuality = CQuality::WorstQuality;
    // The recognizer takes one inversion flag for the whole letter, so mixed pieces are not read
    // at all. Their letter quality stays the worst and still weighs in.
    if (!bigFragments.IsMixed()) {
        if (!isLetterTestUseful())
            return shapeQuality;
        letterQuality = calculateLetterQuality(rect, bigFragments.InvertedCount > 0);
    }
    // The reading has eight of nine parts, so a good shape cannot make up for a bad reading.
    return CQuality::CombineQualities(shapeQuality, 1, letterQuality, 8);
}

// Whether texts of the language have drop capitals; Arabic, Hebrew and the like have none.
bool CDropCapExpert::areDropCapsUsual() const {
    return pageObjects != nullptr && MayHaveDropCaps(pageObjects->GetPageInfo()->GetLanguageKind());
}

bool CDropCapExpert::isLetterTestUseful() const {
    return !IsCjkLanguageKind(pageObjects->GetPageInfo()->GetLanguageKind()) && recognizer->IsAvailable();
}

CQuality CDropCapExpert::calculateLetterQuality(const CSRect& rect, bool isInverted) const {
    Kst::CArray<CRecognitionVariant> variants;
    recognizer->RecognizeVariants(
        GetRecognitionRect(rect, *pageObjects, *recognizer), isInverted, recognitionOption, variants);
    if (variants.IsEmpty())
        return CQuality::WorstQuality;
    const int confidence = variants.First().Confidence;
    const CQuality quality = RisingQuality(confidence, LetterConfidence);
    // A letter foreign to the page's languages must be read more surely: a confidence of 51 is
    // near the end of the range from 32 to 52, but only a fifth into the one from 50 to 55.
    return isKnownLetter(variants, recognizer->GetLanguages())
        ? quality
        : quality * RisingQuality(confidence, ForeignLetterConfidence);
}

}
