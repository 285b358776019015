#include "Finders/Shadows/Comparison/ShadowComparators.h"

#include "Finders/Shadows/Comparison/DoubtfulSideLines.h"
#include "Finders/Shadows/Comparison/ShadowMeasures.h"
#include "Finders/Shadows/ShadowTools.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <LanguageKind.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <TextExtents.h>
#include <Unicode.h>
#include <WhiteMargins.h>

namespace Folian {

namespace {

const CQuality MinCheckQuality = 716; // of every check of a page number
const CQuality MinWordQuality = 686; // of a single word
const CQuality MinVertLineQuality = 614;
constexpr int LineMargin = 2; // points
constexpr int MaxElongation = 4;
constexpr int EnoughNumerals = 2;
constexpr int CountUnit = 20; // a numeral that was read for sure
constexpr int LanguageWithoutNumbers = 7; // code; page numbers are not read when it is the only language

// Text heights
const CQualityRange<Kst::rational> WordSizes{{449, 7034}, {368, 613}};
const Kst::rational IsolationSize(103, 959);

const CQualityRange<Kst::rational> InkShares{{23, 1179}, {2157, 2068}};
const Kst::rational MaxSpecksToOutline(893, 453);
const Kst::rational MinIsolation(322, 689); // of the isolation size
const CReadWordRates WordRates{240, 462, {{-47, 665}, {561, 853}}};

const Kst::CUnicodeSet Lookalikes(u"IOglo\u0417\u041E\u0431\u0437\u043E"); // of digits

enum TTitleFeature {
    TF_Geometry,
    TF_ConflictsWithVertLines,
    TF_Gradient,
    TF_Noise,
    TF_Isolation,
    TF_IsolationFromSeparators,
    TF_TextureOverlap,
    TF_AnotherPage,
    TF_SingleOne,
    TF_SureNumbers,
    TF_PossibleNumbers,
    TF_RecognitionQuality,
    TF_FailedToRecognize,
    TF_Count
};
using CTitleFeatures = std::array<double, TF_Count>;

struct CReadNumber {
    CQuality Quality = CQuality::WorstQuality;
    bool IsSingleOne = false; // or a letter that looks like a 1
    int NumeralsCount = 0;
    int LookalikesCount = 0;
};

template <class TPredicate> int countCharacters(const CRecognizedWordVariant& word, TPredicate predicate) {
    return static_cast<int>(std::ranges::count_if(
        word.Characters, [&](const CRecognizedCharacter& character) { return predicate(character.Char); }));
}

bool isSingleOne(const CRecognizedLine& line) {
    if (line.Words.Size() != 1 || line.Words.First().Variants.First().Characters.Size() != 1)
        return false;
    const char16_t character = line.Words.First().Variants.First().Characters.First().Char;
    return character == u'1' || character == u'I' || character == u'l';
}

// Rates how surely the line is a number; nothing when no word of it could be read.
std::optional<CReadNumber> rateNumber(const CRecognizedLine& line) {
    CReadNumber result;
    Kst::CFastArray<CQualityPerPiece, 8> pieces;
    for (const CRecognizedWord& word : line.Words) {
        const CRecognizedWordVariant& variant = word.Variants.First();
        const int numeralsCount = countCharacters(variant, Charvo::LettersSets::IsNumeral);
        const int lookalikesCount =
            countCharacters(variant, [](char16_t character) { return Lookalikes.Has(character); });
        if (numeralsCount + lookalikesCount == 0)
            continue;
        result.NumeralsCount += numeralsCount;
        result.LookalikesCount += lookalikesCount;
        pieces.Add({RateReadWord(variant, WordRates), variant.Characters.Size()});
    }
    const bool isUnread = pieces.Size() == line.Words.Size() &&
        std::ranges::all_of(
            pieces, [](const CQualityPerPiece& piece) { return piece.Quality == CQuality::WorstQuality; });
    if (isUnread)
        return std::nullopt;
    result.IsSingleOne = isSingleOne(line);
    result.Quality = CQuality::CombineQualities(pieces);
    return result;
}

// Rates a short line as a page number: by its shape and place at first, by its reading when these speak for it.
class CPageNumberJudge {
public:
    explicit CPageNumberJudge(const CComparatorsCommonData& data)
        : data(data),
          context(*data.ContextObjects),
          extractedObjects(*data.PageObjects->GetExtractedObjects()),
          isReadable(canReadNumbers()) {}

    // Adds to the features and answers the numerals read, in units.
    int Rate(const CLineFragment& line, CTitleFeatures& features) const;

private:
    const CComparatorsCommonData& data;
    const CShadowContextObjects& context;
    const IExtractedObjects& extractedObjects;
    const bool isReadable;

    bool canReadNumbers() const;
    CQuality calculateShapeQuality(const CLineFragment& line, CTitleFeatures& features) const;
    CQuality calculateGeometryQuality(const CLineFragment& line) const;
    bool isInVertLine(const CSRect& rect) const;
    CQuality calculateIsolationQuality(const CSRect& rect) const;
    CQuality calculateAnotherPageQuality(const CSRect& rect) const;
};

bool CPageNumberJudge::canReadNumbers() const {
    if (!IsShadowTextLanguageKind(data.PageObjects->GetPageInfo()->GetLanguageKind()) || !CanReadLinesAgain(data))
        return false;
    const Kst::CArray<CRecognitionLanguage>& languages = data.Recognizer->GetLanguages().Languages;
    return languages.Size() != 1 || languages.First().Code != LanguageWithoutNumbers;
}

int CPageNumberJudge::Rate(const CLineFragment& line, CTitleFeatures& features) const {
    const CQuality shapeQuality = calculateShapeQuality(line, features);
    if (shapeQuality < MinCheckQuality || !isReadable)
        return 0;
    const std::optional<CRecognizedLine> readLine = ReadLineAgain(line, 0, data);
    const std::optional<CReadNumber> number = readLine ? rateNumber(*readLine) : std::nullopt;
    if (!number) {
        features[TF_FailedToRecognize]--;
        return 0;
    }
    features[TF_SingleOne] += number->IsSingleOne;
    features[TF_SureNumbers] += number->NumeralsCount;
    features[TF_PossibleNumbers] += number->LookalikesCount;
    features[TF_RecognitionQuality] += number->Quality.ToDouble();
    return static_cast<int>(
        (number->Quality * shapeQuality).Scale((number->NumeralsCount + number->LookalikesCount) * CountUnit));
}

// Rates the line by its shape as a page number. The quality is the worst after the first check that fails.
CQuality CPageNumberJudge::calculateShapeQuality(const CLineFragment& line, CTitleFeatures& features) const {
    const CSRect& rect = line.GetRect();
    const double elongation = static_cast<double>(rect.Width()) / rect.Height();
    const auto add = [&](TTitleFeature feature, CQuality quality) {
        features[feature] += quality.ToDouble() * elongation;
        return quality >= MinCheckQuality;
    };
    const CQuality geometry = calculateGeometryQuality(line);
    if (!add(TF_Geometry, geometry) ||
        !add(TF_ConflictsWithVertLines, isInVertLine(rect) ? CQuality::WorstQuality : CQuality::BestQuality))
        return CQuality::WorstQuality;
    const CQuality ink = CalculateLineInkQuality(line, extractedObjects, InkShares);
    if (!add(TF_Gradient, ink))
        return CQuality::WorstQuality;
    const bool isNoise = IsLineInPicture(rect, context.PictureRegions, context.PictureLikeObjects);
    if (!add(TF_Noise, isNoise ? CQuality::WorstQuality : CQuality::BestQuality))
        return CQuality::WorstQuality;
    const CQuality separators = CalculateBlackSeparatorsQuality(line, extractedObjects);
    if (!add(TF_IsolationFromSeparators, separators))
        return CQuality::WorstQuality;
    const CQuality isolation = calculateIsolationQuality(rect);
    if (!add(TF_Isolation, isolation))
        return CQuality::WorstQuality;
    add(TF_TextureOverlap, CQuality(rect.Area() - CalculateTexturedArea(rect, extractedObjects), rect.Area()));
    add(TF_AnotherPage, calculateAnotherPageQuality(rect));
    return ink * geometry * isolation * separators;
}

CQuality CPageNumberJudge::calculateGeometryQuality(const CLineFragment& line) const {
    const CSRect& rect = line.GetRect();
    if (rect.Width() > MaxElongation * rect.Height())
        return CQuality::WorstQuality;
    const CWordFragment& word = *line.GetWordFragments().First();
    if (line.GetWordFragments().Size() != 1 || word.GetQuality() >= word.GetSecondQuality())
        return CQuality::BestQuality;
    return RisingQuality(std::max(word.GetRect().Width(), word.GetRect().Height()),
        {(context.TextHeight * WordSizes.First).Round(), (context.TextHeight * WordSizes.Second).Round()});
}

bool CPageNumberJudge::isInVertLine(const CSRect& rect) const {
    auto lines = data.DisputedLines->FindInRect(rect);
    return std::ranges::any_of(lines, [&](const CLineFragment* line) {
        return line->GetRect().IncludesRect(rect) && line->GetTextQuality() >= MinVertLineQuality;
    });
}

CQuality CPageNumberJudge::calculateIsolationQuality(const CSRect& rect) const {
    const int searchSize = (context.TextHeight * IsolationSize).Round();
    const int maxSpecks = (2 * (rect.Width() + rect.Height()) * MaxSpecksToOutline).Round();
    const int isolation =
        MeasureRectIsolation(rect, maxSpecks, *context.NonTextImage, *context.TransposedNonTextImage, searchSize, true);
    return RisingQuality(isolation, {(searchSize * MinIsolation).Round(), searchSize});
}

CQuality CPageNumberJudge::calculateAnotherPageQuality(const CSRect& rect) const {
    const CSRect& kernel = context.AnotherPageTextKernel->Rect;
    if (kernel.IsEmpty() || !OverlapHorizontally(kernel, rect))
        return CQuality::BestQuality;
    const int length = std::min(kernel.Right, rect.Right) - std::max(kernel.Left, rect.Left);
    return GetOppositeQuality(CQuality(length, rect.Width()));
}

// Collects the short lines and single words in the strips, the widest first. The lines of single words are made for
// this.
void collectCandidates(const Kst::CArray<CSRect>& strips, const CComparatorsCommonData& data,
    Kst::CArray<Kst::CPtr<const CLineFragment>>& candidates) {
    const CShadowContextObjects& context = *data.ContextObjects;
    const int margin = ConvertPointsToPixels(LineMargin, data.Resolution);
    Kst::CHashTable<const CLineFragment*> usedLines;
    Kst::CHashTable<const CWordFragment*> lineWords;
    Kst::CHashTable<const CWordFragment*> usedWords;
    for (const CSRect& strip : strips) {
        auto lines = context.HorizontalLines->FindInRect(strip);
        for (const CLineFragment* const line : lines) {
            CSRect inner = line->GetRect();
            inner.DeflateRect(margin);
            if (!inner.Intersects(strip) || inner.Intersects(context.AnotherPageTextKernel->Rect))
                continue;
            if (usedLines.Add(line))
                candidates.Add(line);
            for (const Kst::CPtr<CWordFragment>& word : line->GetWordFragments())
                lineWords.Add(word.Ptr());
        }
        auto words = data.PageObjects->GetExtractedObjects()->GetWordFragments().FindInRect<CWordFragment>(strip);
        for (CWordFragment* const word : words) {
            if (!word->IsVertical() && word->GetQuality() >= MinWordQuality && !lineWords.Has(word) &&
                usedWords.Add(word))
                candidates.Add(new CLineFragment(word));
        }
    }
    candidates.QuickSort([](const Kst::CPtr<const CLineFragment>& a, const Kst::CPtr<const CLineFragment>& b) {
        return a->GetRect() < b->GetRect();
    });
    candidates.QuickSort([](const Kst::CPtr<const CLineFragment>& a, const Kst::CPtr<const CLineFragment>& b) {
        return a->GetRect().Width() > b->GetRect().Width();
    });
}

}

std::array<double, 13> CompareByNumericalRT(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data) {
    const CPageNumberJudge judge(data);
    return CompareMerits(pair, [&](const CShadowHypothesis& keeper, const CShadowHypothesis& cutter) {
        Kst::CArray<CSRect> strips;
        GetUncoveredRectParts(cutter, keeper, strips);
        Kst::CArray<Kst::CPtr<const CLineFragment>> candidates;
        collectCandidates(strips, data, candidates);
        CTitleFeatures features{};
        int count = 0;
        for (const Kst::CPtr<const CLineFragment>& candidate : candidates) {
            count += judge.Rate(*candidate, features);
            if (count / CountUnit > EnoughNumerals)
                break;
        }
        return features;
    });
}

}
