/*
 * Scores two hypotheses by the characters of believable text that their documents lose. A counter
 * goes through the additional text blocks and the sure vertical lines that are not wholly inside a
 * document, and rates each line by shape, ink, noise and isolation. Lines that pass are counted by
 * their proportions or, for readable languages, by what the recognizer reads in their place if
 * they are not sure enough. The counting stops early once enough is lost. The difference of the
 * two counts gives the score, with a limit that depends on the kind of language.
 */
#include "Finders/Shadows/Comparison/ShadowComparators.h"

#include "Finders/Shadows/Comparison/DoubtfulSideLines.h"
#include "Finders/Shadows/Comparison/ShadowMeasures.h"
#include "Finders/Shadows/ShadowTools.h"
#include <algorithm>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <LanguageKind.h>
#include <RectTools.h>
#include <TextExtents.h>
#include <WhiteMargins.h>

namespace Folian {

namespace {

const CQuality MinIntricateLineQuality = 716;
// The minimum for languages without intricate letters. It applies to each check of a line and
// again to the product of them.
const CQuality MinLineQuality = 576;
const CQuality SureLineWeight = 716; // such a line is not read again
const CQuality MinVertLineQuality = 512;

// What is left of a line that lies wholly in texture, beside the facing page or beyond the edge of the paper.
const CQuality TexturedLineQuality = 968;
// Below both minimum line qualities, so a line wholly inside a sure kernel of the facing page is
// rejected. The values for texture and for the paper edge lie above both and reject a line only
// together with other doubts.
const CQuality AnotherPageLineQuality = 468;
const CQuality OuterLineQuality = 936;

// Counts are kept in twentieths of a character, so that fractions from several lines add up before
// the final rounding.
constexpr int CountUnit = 20; // a lost character
// One character more than MaxReadableCount, where the score has reached its end anyway.
constexpr int MaxReadCount = 14 * CountUnit;
constexpr int MaxReadableCount = 13; // characters
constexpr int MaxCjkCount = 68;
constexpr int MaxOtherCount = 96;

const CQualityRange<Kst::rational> WordSizes{{329, 1385}, {564, 1127}}; // text heights
// About 0.67 to 2.45, length to thickness.
const CQualityRange<Kst::rational> Elongations{{521, 778}, {1569, 641}};
const Kst::rational MinVertElongation(3138, 641);
const CQualityRange<Kst::rational> InkShares{{175, 2461}, {1051, 1070}};
const Kst::rational IsolationSize(229, 1037); // text heights
const Kst::rational MaxSpecksToOutline(7479, 848);
const Kst::rational MinIsolation(857, 1314); // of the isolation size
// The confidences start below zero, so a word with confidence 0 is not yet rated worst.
const CReadWordRates WordRates{195, 502, {{-383, 521}, {493, 623}}};

struct CLostLine {
    // Not owned; the line belongs to the context objects.
    const CLineFragment* Line;
    CQuality Quality; // is it text at all?
    CQuality Weight; // and readable?
};

using CLines = Kst::CArray<const CLineFragment*>;

// Estimates how many characters of believable text a document loses.
class CLostTextCounter {
public:
    // Keeps references to the data and what it points to, so these must outlive the counter.
    explicit CLostTextCounter(const CComparatorsCommonData& data)
        : data(data),
          context(*data.ContextObjects),
          extractedObjects(*data.PageObjects->GetExtractedObjects()),
          languageKind(data.PageObjects->GetPageInfo()->GetLanguageKind()),
          isReadable(IsShadowTextLanguageKind(languageKind)),
          minLineQuality(HasIntricateLetters(languageKind) ? MinIntricateLineQuality : MinLineQuality) {}

    int Count(const CSRect& document) const;

private:
    const CComparatorsCommonData& data;
    const CShadowContextObjects& context;
    const IExtractedObjects& extractedObjects;
    // Must stay declared before the next two members, which are initialized from it in the order
    // of declaration.
    const TLanguageKind languageKind;
    const bool isReadable;
    const CQuality minLineQuality;

    int countInLines(const CLines& lines, const CSRect& document) const;
    CReadLine readLine(const CLineFragment& line) const;

    CQuality calculateLineQuality(const CLineFragment& line) const;
    CQuality calculateShapeQuality(const CLineFragment& line) const;
    bool isInVertLine(const CLineFragment& line) const;
    CQuality calculateNoiseQuality(const CSRect& line) const;
    CQuality calculateAnotherPageQuality(const CSRect& line) const;
    CQuality calculateBorderQuality(const CSRect& line) const;
    bool isBeyond(const CShadowDocumentBorderHypothesis* border, int outerSide, const CSRect& line) const;
    bool isNoise(const CSRect& line) const;
    CQuality calculateIsolationQuality(const CLineFragment& line) const;
};

int CLostTextCounter::Count(const CSRect& document) const {
    int count = 0;
    for (const CAdditionalTextBlock* const block : context.TextBlocks) {
        if (document.IncludesRect(block->GetRect()))
            continue;
        CLines lines;
        for (const Kst::CPtr<CLineFragment>& line : block->GetLines())
            lines.Add(line.Ptr());
        count += countInLines(lines, document);
        // More blocks would cost more readings, and the loss is already beyond the limit of the
        // score.
        if (isReadable && count > MaxReadableCount)
            break;
    }
    CLines vertLines;
    // Vertical lines are still counted after an early end of the loop above, as they are never
    // passed to the recognizer.
    for (const CLineFragment* const line : context.SureVerticalLines) {
        if (!document.IncludesRect(line->GetRect()))
            vertLines.Add(line);
    }
    return count + countInLines(vertLines, document);
}

// Counts the text of the lines that is lost. The surest lines come first: reading a line takes long, and enough is
// enough.
int CLostTextCounter::countInLines(const CLines& lines, const CSRect& document) const {
    Kst::CArray<CLostLine> lostLines;
    for (const CLineFragment* const line : lines) {
        const CQuality quality = calculateLineQuality(*line);
        // The second condition drops lines whose text quality is the worst, so that no reading is
        // spent on them.
        if (quality >= minLineQuality && line->GetTextQuality() * quality != CQuality::WorstQuality)
            lostLines.Add({line, quality, line->GetTextQuality() * quality});
    }
    lostLines.QuickSort([](const CLostLine& a, const CLostLine& b) { return a.Weight > b.Weight; });

    int count = 0;
    for (const CLostLine& lostLine : lostLines) {
        const CSRect& rect = lostLine.Line->GetRect();
        // The part of the area outside the document: 1 for a line wholly lost, 1/4 if three
        // quarters are kept.
        const CQuality lostShare(rect.Area() - IntersectRects(rect, document).Area(), rect.Area());
        // Three cases do without the recognizer: a language that it is not used for, a line that
        // is sure enough, and a line inside the text of the facing page.
        if (!isReadable || lostLine.Weight >= SureLineWeight ||
            context.AnotherPageTextKernel->Rect.IncludesRect(rect)) {
            const auto [thickness, length] = std::minmax({rect.Width(), rect.Height()});
            // Every square of the line's thickness counts as one character. A line of 600 x 30
            // gives 20 * 600 / 30 = 400 units; with half of it lost and a weight of 0.8, 160 units
            // or 8 characters remain. Multiplying before dividing keeps the fraction.
            count += static_cast<int>((lostShare * lostLine.Weight).Scale(CountUnit * length / thickness));
            continue;
        }
        const CReadLine text = readLine(*lostLine.Line);
        // Uses Quality and not Weight: the quality of the new reading takes the place of the
        // line's own text quality.
        count +=
            static_cast<int>((lostLine.Quality * text.Quality * lostShare).Scale(CountUnit * text.CharactersCount));
        if (count >= MaxReadCount)
            break;
    }
    // Rounded down once for all lines: three lines with 10 units each make 1 character, not 0.
    return count / CountUnit;
}

CReadLine CLostTextCounter::readLine(const CLineFragment& line) const {
    // An empty result has no characters, so a line that cannot be read again adds nothing to the
    // count.
    if (line.IsVertical() || !CanReadLinesAgain(data))
        return {};
    const std::optional<CRecognizedLine> text = ReadLineAgain(line, 0, data);
    return text ? RateReadLine(*text, WordRates) : CReadLine();
}

// Rates how surely the line is text of the document. The quality is the worst after the first check that fails.
CQuality CLostTextCounter::calculateLineQuality(const CLineFragment& line) const {
    const CQuality shape = calculateShapeQuality(line);
    // Each check must reach the minimum by itself, and a failure spares the later ones.
    if (shape < minLineQuality || isInVertLine(line))
        return CQuality::WorstQuality;
    const CQuality ink = CalculateLineInkQuality(line, extractedObjects, InkShares);
    if (ink < minLineQuality)
        return CQuality::WorstQuality;
    const CQuality noise = calculateNoiseQuality(line.GetRect());
    if (noise < minLineQuality)
        return CQuality::WorstQuality;
    const CQuality isolation = calculateIsolationQuality(line);
    // The product may fall below the minimum although each factor reaches it; countInLines tests
    // it once more.
    return isolation < minLineQuality ? CQuality::WorstQuality : isolation * noise * shape * ink;
}

CQuality CLostTextCounter::calculateShapeQuality(const CLineFragment& line) const {
    // Shape is tested only for intricate letters other than CJK. All other languages pass.
    if (!HasIntricateLetters(languageKind) || IsCjkLanguageKind(languageKind))
        return CQuality::BestQuality;
    CQuality quality = CQuality::BestQuality;
    const CWordFragment& word = *line.GetWordFragments().First();
    // A single word that is rated better by its second quality must be large enough. At a text
    // height of 40 the ramp runs from about 10 to 20 pixels.
    if (line.GetWordFragments().Size() == 1 && word.GetQuality() < word.GetSecondQuality())
        quality = RisingQuality(std::max(word.GetRect().Width(), word.GetRect().Height()),
            {(context.TextHeight * WordSizes.First).Round(), (context.TextHeight * WordSizes.Second).Round()});
    const Kst::rational elongation(
        GetSizeAlong(line.GetRect(), line.IsVertical()), GetSizeAcross(line.GetRect(), line.IsVertical()));
    return RisingQuality(elongation, Elongations) * quality;
}

bool CLostTextCounter::isInVertLine(const CLineFragment& line) const {
    if (line.IsVertical())
        return false;
    auto vertLines = data.DisputedLines->FindInRect(line.GetRect());
    return std::ranges::any_of(vertLines, [&](const CLineFragment* vertLine) {
        const CSRect& rect = vertLine->GetRect();
        // The vertical line must be about 4.9 times as high as wide: 40 x 200 passes, 40 x 190
        // does not. A horizontal line inside it is then taken for a piece of it.
        return rect.IncludesRect(line.GetRect()) && rect.Height() >= MinVertElongation * rect.Width() &&
            vertLine->GetTextQuality() >= MinVertLineQuality;
    });
}

CQuality CLostTextCounter::calculateNoiseQuality(const CSRect& line) const {
    const CQuality texturedShare(CalculateTexturedArea(line, extractedObjects), line.Area());
    // For a line wholly in texture the right operand is the worst quality, and TexturedLineQuality
    // is what remains.
    const CQuality quality = (TexturedLineQuality | GetOppositeQuality(texturedShare)) *
        calculateAnotherPageQuality(line) * calculateBorderQuality(line);
    return quality < minLineQuality || isNoise(line) ? CQuality::WorstQuality : quality;
}

CQuality CLostTextCounter::calculateAnotherPageQuality(const CSRect& line) const {
    const CAnotherPageTextKernel& kernel = *context.AnotherPageTextKernel;
    // Without a kernel there is no facing page to fear. For CJK the kernel must also hold
    // confident text.
    if (kernel.Rect.IsEmpty() || (IsCjkLanguageKind(languageKind) && !kernel.HasConfidentText))
        return CQuality::BestQuality;
    const CQuality commonShare(IntersectRects(line, kernel.Rect).Area(), line.Area());
    // The quality falls only as far as the kernel is sure and the line lies inside it; a line
    // outside keeps the best quality.
    return GetOppositeQuality(kernel.Quality) | (GetOppositeQuality(commonShare) | AnotherPageLineQuality);
}

// Lowers the quality for a line beyond the edge of the paper: the more, the longer this edge is seen beside the text.
CQuality CLostTextCounter::calculateBorderQuality(const CSRect& line) const {
    const CShadowDocumentBorderHypothesis* border = context.RightBorder.Ptr();
    // The right border is tried first, then the left one. Their outer sides have opposite signs.
    if (!isBeyond(border, -1, line)) {
        border = context.LeftBorder.Ptr();
        if (!isBeyond(border, 1, line))
            return CQuality::BestQuality;
    }
    const CSRect& kernel = context.TextKernel->Rect;
    if (kernel.IsEmpty())
        return CQuality::BestQuality;
    int seenLength = 0;
    // Only the part of the edge beside the text counts. With a kernel 2000 high and 1500 of the
    // edge seen, the opposite quality is 1/4.
    for (const CShortInterval& interval : border->Intervals)
        seenLength += GetCommonLength(interval, {kernel.Top, kernel.Bottom});
    return OuterLineQuality | GetOppositeQuality(CQuality(seenLength, kernel.Height()));
}

bool CLostTextCounter::isBeyond(
    const CShadowDocumentBorderHypothesis* border, int outerSide, const CSRect& line) const {
    const auto isOutside = [&](int x, int y) {
        return border->GetSide(x, y, extractedObjects.GetPageRect()) == outerSide;
    };
    // The null test must precede the calls, which use the border. All four corners must lie
    // outside, so a line that crosses the edge is not beyond it.
    return border != nullptr && isOutside(line.Left, line.Top) && isOutside(line.Right, line.Top) &&
        isOutside(line.Left, line.Bottom) && isOutside(line.Right, line.Bottom);
}

bool CLostTextCounter::isNoise(const CSRect& line) const {
    if (IsLineInPicture(line, context.PictureRegions, context.PictureLikeObjects))
        return true;
    for (const CInvertedZone* const zone : context.NoiseInvertedZones) {
        // The rectangle is only a first test; the region of a zone may leave the line free.
        if (zone->GetRect().Intersects(line) && zone->GetRegion()->IntersectsRect(line))
            return true;
    }
    return false;
}

// Rates how much the line stands alone, far from separators and from everything around. The frame of the document is as
// good as white space.
CQuality CLostTextCounter::calculateIsolationQuality(const CLineFragment& line) const {
    const CSRect& rect = line.GetRect();
    const CSRect frame = data.GetFrame();
    const int searchSize = (context.TextHeight * IsolationSize).Round();
    // The distance to the nearest side of the frame, also for a line that sticks out of it.
    const int distance = std::min({std::abs(rect.Left - frame.Left), std::abs(rect.Top - frame.Top),
        std::abs(rect.Right - frame.Right), std::abs(rect.Bottom - frame.Bottom)});
    // Grows with the outline: a line of 300 x 40 is allowed 5997.
    const int maxSpecks = (2 * (rect.Width() + rect.Height()) * MaxSpecksToOutline).Round();
    const int isolation = std::max(searchSize - distance, 0) +
        MeasureRectIsolation(
            rect, maxSpecks, *context.NonTextImage, *context.TransposedNonTextImage, searchSize, false);
    return CalculateBlackSeparatorsQuality(line, extractedObjects) *
        RisingQuality(isolation, {(searchSize * MinIsolation).Round(), searchSize});
}

TLostTextKind getTextKind(TLanguageKind languageKind) {
    // Tested first, so a language of this kind is never treated as CJK or other.
    if (IsShadowTextLanguageKind(languageKind))
        return LTK_Recognized;
    return IsCjkLanguageKind(languageKind) ? LTK_CJK : LTK_Other;
}

}

int CompareByLostText(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data, TLostTextKind kind) {
    // Each language belongs to exactly one kind, so for a given page the comparison gives 0 for
    // the others.
    if (kind != getTextKind(data.PageObjects->GetPageInfo()->GetLanguageKind()))
        return 0;
    const CLostTextCounter counter(data);
    const CSRect& first = pair.First.FinderResult->Rect;
    const CSRect& second = pair.Second.FinderResult->Rect;
    // Positive if the second hypothesis loses more, which speaks for the first.
    const int difference = counter.Count(second) - counter.Count(first);
    const int maxCount = kind == LTK_Recognized ? MaxReadableCount : kind == LTK_CJK ? MaxCjkCount : MaxOtherCount;
    // For recognized text, a difference of 13 characters reaches the end of the ramp; the other
    // kinds, counted by proportions, need 68 or 96.
    const int score = GetScore(RisingQuality(std::abs(difference), {0, maxCount}));
    return difference > 0 ? score : -score;
}

}
