/*
 * Scores two document hypotheses by the vertical text that one keeps at the left and right side
 * and the other cuts off. The strips between their sides go to CVerticalLinesCounter, which clips
 * them to the page, looks up the disputed lines there and turns each into units. A line must first
 * pass the checks of calculateQuality; a doubtful one is then read again for some language kinds,
 * and otherwise its length against its width gives the amount. The count passes through a ramp
 * that depends on the language kind.
 */
#include "Finders/Shadows/Comparison/ShadowComparators.h"

#include "Finders/Shadows/Comparison/DoubtfulSideLines.h"
#include "Finders/Shadows/Comparison/ShadowMeasures.h"
#include "Finders/Shadows/ShadowTools.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <LanguageKind.h>
#include <TextExtents.h>
#include <WhiteMargins.h>

namespace Folian {

namespace {

const CQuality MinCheckQuality = 716; // of every check of a vertical line, and of its reading
const CQuality MinLineTextQuality = 267;
const CQuality SureTextQuality = 819;
const CQuality MinCoveringWordQuality = 512;
constexpr int CharactersPerSquare = 5; // of a line that is not read
constexpr int CountUnit = 20; // a fourth of a character

const CQualityRange<Kst::rational> Elongations{{-37, 400}, {727, 398}}; // characters, too
const CQualityRange<Kst::rational> SureElongations{{5074, 1213}, {2974, 219}};
const CQualityRange<Kst::rational> InkShares{{75, 688}, {4539, 4147}};
const Kst::rational IsolationSize(227, 792); // text heights
const Kst::rational MinIsolation(239, 869); // of the isolation size
constexpr int MaxSpecksToWidth = 9;
const CReadWordRates WordRates{245, 857, {{-733, 881}, {461, 687}}};

// Tells text that runs up or down the side of a page from noise, and how much of it there is.
class CVerticalLinesCounter {
public:
    explicit CVerticalLinesCounter(const CComparatorsCommonData& data)
        : data(data),
          context(*data.ContextObjects),
          extractedObjects(*data.PageObjects->GetExtractedObjects()),
          languageKind(data.PageObjects->GetPageInfo()->GetLanguageKind()) {}

    int Count(const Kst::CRect& strip) const;

private:
    const CComparatorsCommonData& data;
    const CShadowContextObjects& context;
    const IExtractedObjects& extractedObjects;
    const TLanguageKind languageKind;

    int countUnits(const CLineFragment& line) const;
    CReadLine readLine(const CLineFragment& line) const;
    CQuality calculateQuality(const CLineFragment& line) const;
    bool isPartOfOtherText(const CLineFragment& line) const;
    CQuality calculateIsolationQuality(const CLineFragment& line) const;
};

int CVerticalLinesCounter::Count(const Kst::CRect& strip) const {
    Kst::CRect visibleStrip = strip;
    visibleStrip.IntersectRect(data.PageRect);
    if (visibleStrip.IsEmpty())
        return 0;
    auto lines = data.DisputedLines->FindInRect(CSRect(visibleStrip));
    int units = 0;
    // A line found in the strip counts whole, not just with its part inside.
    for (const CLineFragment* const line : lines)
        units += countUnits(*line);
    // One division after the sum keeps small remainders: two lines of 30 units give 3, while
    // dividing each would give 2.
    return units / CountUnit;
}

int CVerticalLinesCounter::countUnits(const CLineFragment& line) const {
    const CQuality quality = calculateQuality(line);
    if (quality < MinCheckQuality)
        return 0;
    const CQuality textQuality = line.GetTextQuality();
    if (IsShadowTextLanguageKind(languageKind) && textQuality * quality < SureTextQuality) {
        const CReadLine text = readLine(line);
        return static_cast<int>((text.Quality * quality).Scale(text.CharactersCount * CharactersPerSquare * 4));
    }
    const auto [width, length] = std::minmax({line.GetRect().Width(), line.GetRect().Height()});
    const CQuality shapeQuality = RisingQuality(Kst::rational(length, width), SureElongations);
    return static_cast<int>(((textQuality | shapeQuality) * quality).Scale(length / width * CharactersPerSquare * 4));
}

// Reads the line upward and, when that makes no sense, downward.
CReadLine CVerticalLinesCounter::readLine(const CLineFragment& line) const {
    CReadLine best;
    if (!CanReadLinesAgain(data))
        return best;
    // The second rotation is tried only if the first reading stays below MinCheckQuality, and it
    // has to be strictly better to replace the first.
    for (const int rotation : {1, 2}) {
        const std::optional<CRecognizedLine> text = ReadLineAgain(line, rotation, data);
        const CReadLine reading = text ? RateReadLine(*text, WordRates) : CReadLine();
        if (rotation == 1 || reading.Quality > best.Quality)
            best = reading;
        if (best.Quality >= MinCheckQuality)
            break;
    }
    // The ramp ends at 727/398, about 1.8, so two characters already reach its top, while a single
    // one lowers the quality.
    best.Quality = best.Quality * RisingQuality(best.CharactersCount, Elongations);
    return best;
}

// Rates how surely the line is vertical text. The quality is the worst after the first check that fails.
CQuality CVerticalLinesCounter::calculateQuality(const CLineFragment& line) const {
    const CSRect& rect = line.GetRect();
    if (line.GetTextQuality() < MinLineTextQuality || rect.Width() > rect.Height())
        return CQuality::WorstQuality;
    const CWordFragment& word = *line.GetWordFragments().First();
    if (line.GetWordFragments().Size() == 1 && word.GetQuality() <= word.GetSecondQuality())
        return CQuality::WorstQuality;
    const CQuality elongation = RisingQuality(Kst::rational(rect.Height(), rect.Width()), Elongations);
    if (elongation < MinCheckQuality || isPartOfOtherText(line))
        return CQuality::WorstQuality;
    const CQuality ink = CalculateLineInkQuality(line, extractedObjects, InkShares);
    // Lying in a picture only rules out lines whose text quality is not above SureTextQuality; a
    // better line passes.
    if (ink < MinCheckQuality ||
        (line.GetTextQuality() <= SureTextQuality &&
            IsLineInPicture(rect, context.TextFreePictureRegions, context.PictureLikeObjects)))
        return CQuality::WorstQuality;
    const CQuality isolation = calculateIsolationQuality(line);
    // Each factor has passed its own limit, yet their product can fall below it, and countUnits
    // tests that product once more.
    return isolation < MinCheckQuality ? CQuality::WorstQuality : elongation * ink * isolation;
}

bool CVerticalLinesCounter::isPartOfOtherText(const CLineFragment& line) const {
    const CSRect& rect = line.GetRect();
    const CAnotherPageTextKernel& kernel = *context.AnotherPageTextKernel;
    if (kernel.HasConfidentText && kernel.Rect.Intersects(rect))
        return true;
    // Being covered by a good word only counts against a line of a single word, and the word must
    // include the whole rectangle.
    if (line.GetWordFragments().Size() != 1)
        return false;
    auto words = extractedObjects.GetWordFragments().FindInRect(rect);
    return std::ranges::any_of(words, [&](const CWordFragment* word) {
        return word->GetQuality() >= MinCoveringWordQuality && word->GetRect().IncludesRect(rect);
    });
}

// Rates how much the line stands alone, far from separators, and from what stands above and below.
CQuality CVerticalLinesCounter::calculateIsolationQuality(const CLineFragment& line) const {
    const CSRect& rect = line.GetRect();
    CQuality quality = CalculateBlackSeparatorsQuality(line, extractedObjects);
    // Gradient edges are not held against inverted lines, Arabic pages or lines with heavy words;
    // for others each edge found multiplies in its own quality.
    if (!line.IsInverted() && languageKind != LGK_Arabic && !HasHeavyWords(line)) {
        auto edges = extractedObjects.GetVertGradientSeparators().FindInRect(rect);
        for (const CGradientSeparator* const edge : edges)
            quality = quality * CalculateSeparatorOutsideLineQuality(rect, edge->GetRect(), edge->IsVertical());
    }
    const int searchSize = (context.TextHeight * IsolationSize).Round();
    const int maxSpecks = MaxSpecksToWidth * rect.Width();
    const int margin =
        std::min(MeasureVerticalWhiteMargin(rect, maxSpecks, *context.NonTextImage, searchSize, false, true),
            MeasureVerticalWhiteMargin(rect, maxSpecks, *context.NonTextImage, searchSize, false, false));
    // The smaller margin decides, so one crowded end is enough to lower the quality. At a text
    // height of 40 the search size is 11 and the ramp runs from 3 to 11.
    return quality * RisingQuality(margin, {(searchSize * MinIsolation).Round(), searchSize});
}

}

int CompareByVertLines(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data) {
    const TLanguageKind languageKind = data.PageObjects->GetPageInfo()->GetLanguageKind();
    // CJK pages commonly set their running text in vertical lines, so such lines favour neither
    // hypothesis.
    if (IsCjkLanguageKind(languageKind))
        return 0;
    const CVerticalLinesCounter counter(data);
    const CQualityRange<long long> range =
        IsShadowTextLanguageKind(languageKind) ? CQualityRange<long long>{2, 26} : CQualityRange<long long>{0, 12};
    return CompareMerits(pair, [&](const CShadowHypothesis& keeper, const CShadowHypothesis& cutter) {
        const CSRect& kept = keeper.FinderResult->Rect;
        const CSRect& cut = cutter.FinderResult->Rect;
        const int textHeight = data.ContextObjects->TextHeight;
        int count = 0;
        // The strip reaches one text height beyond the kept side: with sides at 1900 and 1960 and
        // a text height of 30 it spans 1900 to 1990. Count trims what passes the page edge.
        if (kept.Right > cut.Right)
            count += counter.Count({cut.Right, kept.Top, kept.Right + textHeight, kept.Bottom});
        if (kept.Left < cut.Left)
            count += counter.Count({kept.Left - textHeight, kept.Top, cut.Left, kept.Bottom});
        return GetScore(RisingQuality(count, range));
    });
}

}
