#include "Finders/Lines/Extraction/KernelLines.h"
#include <algorithm>
#include <LanguageKind.h>
#include <QualityRamps.h>
#include <Rational.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr CQuality MaxMergedSeparation = 317;
constexpr CQuality MaxMergedSeparationOfTallScript = 38;
constexpr int MaxTextHeight = 10; // points; taller lines need no wider gap

// When the rows between two lines are white enough, many enough and far enough from one line to the other. A range goes
// from a bad to a good share, or back; the black length is compared with that of the weaker line, the others with the
// heights of the lower and of the taller line.
struct CSeparationRules {
    Kst::rational GoodBlack;
    Kst::rational BadBlack;
    Kst::rational BadLightRows;
    Kst::rational GoodLightRows;
    Kst::rational BadGap;
    Kst::rational GoodGap;
};

const CSeparationRules OrdinaryRules = {{1, 7}, {1, 2}, {1, 30}, {1, 16}, {1, 10}, {1, 2}};
const CSeparationRules TallScriptRules = {{3, 200}, Kst::rational::FromDouble(0.31841044866146356),
    Kst::rational::FromDouble(0.0141378284354), Kst::rational::FromDouble(0.1323918947786), {1, 3},
    Kst::rational::FromDouble(0.9626679687102648)};

bool isBetween(int value, int from, int to) {
    return from < value && value < to;
}

// Whether the fragments at the top of the small line are marks of letters that begin in the big line.
bool areMarksAttached(const CKernelSeeds& seeds, const CKernelLine& smallLine, const CKernelLine& bigLine) {
    constexpr CQuality MaxMarkQuality = 408;
    constexpr CQuality MinMarkSecondQuality = 683;
    if (seeds.Fragments.IsEmpty())
        return false;
    Kst::CFastArray<CWordFragment*, 64> fragments;
    seeds.GetFragmentsInRows(smallLine.Upper, smallLine.Upper, fragments);
    return std::ranges::all_of(fragments, [&](const CWordFragment* fragment) {
        const bool isMark =
            fragment->GetQuality() <= MaxMarkQuality && fragment->GetSecondQuality() >= MinMarkSecondQuality;
        return isMark || isBetween(seeds.Rect.Top + bigLine.Upper, fragment->GetTop(), fragment->GetBottom());
    });
}

// Whether the upper line only holds accents: small fragments, and parts of tall ones that reach into the lower line.
bool isUpperLineOfMarks(const CKernelSeeds& seeds, const CKernelInterline& interline) {
    constexpr CQuality MinSmallQuality = 768;
    constexpr CQuality MaxSmallQuality = 896;
    constexpr CQuality MinTallQuality = 947;
    Kst::CFastArray<CWordFragment*, 64> fragments;
    seeds.GetFragmentsInRows(interline.Upper->Upper, interline.Upper->Base, fragments);
    int maxHeight = 0;
    for (const CWordFragment* fragment : fragments)
        maxHeight = std::max(maxHeight, fragment->GetRect().Height());

    const int lowerTop = seeds.Rect.Top + interline.Lower->Upper;
    const int lowerBottom = seeds.Rect.Top + interline.Lower->Base;
    int smallCount = 0;
    int tallCount = 0;
    for (const CWordFragment* fragment : fragments) {
        const CQuality quality = fragment->GetQuality();
        const int height = fragment->GetRect().Height();
        if (fragment->GetBottom() <= lowerTop || fragment->GetTop() >= lowerBottom) {
            if (quality < MinSmallQuality || quality > MaxSmallQuality || 2 * height > maxHeight)
                return false;
            smallCount++;
        } else {
            if (quality < MinTallQuality || 2 * height < maxHeight)
                return false;
            tallCount++;
        }
    }
    return 3 * tallCount <= 2 * smallCount;
}

// Whether the lines are one because, in a column as narrow as a few characters, more of them reach over both lines than
// stand in one.
bool doCharactersSpanLines(const CKernelSeeds& seeds, const CKernelInterline& interline) {
    const CKernelLine& upper = *interline.Upper;
    const CKernelLine& lower = *interline.Lower;
    int spanningCount = 0;
    int upperCount = 0;
    int lowerCount = 0;
    for (const CWordFragment* fragment : seeds.Fragments) {
        const int top = fragment->GetTop() - seeds.Rect.Top;
        const int bottom = fragment->GetBottom() - seeds.Rect.Top;
        if (top <= upper.Base && bottom >= lower.Upper)
            spanningCount++;
        else if (top <= upper.Upper && bottom >= upper.Base)
            upperCount++;
        else if (top <= lower.Upper && bottom >= lower.Base)
            lowerCount++;
    }
    return spanningCount > std::min(upperCount, lowerCount);
}

// Whether words stand one above the other, each in its own line, and none in both: these are two lines of text, however
// narrow the gap is.
bool haveOwnWords(const CKernelSeeds& seeds, const CKernelInterline& interline) {
    constexpr CQuality MinWordQuality = 512;
    const int upperMiddle = (interline.Upper->Upper + interline.Upper->Base) / 2;
    const int lowerMiddle = (interline.Lower->Upper + interline.Lower->Base) / 2;
    Kst::CFastArray<CWordFragment*, 64> fragments;
    seeds.GetFragmentsInRows(upperMiddle, lowerMiddle + 1, fragments);
    Kst::CFastArray<const CWordFragment*, 64> upperWords;
    Kst::CFastArray<const CWordFragment*, 64> lowerWords;
    for (const CWordFragment* fragment : fragments) {
        const bool isInUpper = fragment->GetTop() <= seeds.Rect.Top + upperMiddle;
        const bool isInLower = fragment->GetBottom() > seeds.Rect.Top + lowerMiddle;
        if (isInUpper && isInLower)
            return false;
        if (isInUpper != isInLower && fragment->GetQuality() >= MinWordQuality)
            (isInUpper ? upperWords : lowerWords).Add(fragment);
    }
    return std::ranges::any_of(upperWords, [&lowerWords](const CWordFragment* upper) {
        return std::ranges::any_of(lowerWords,
            [upper](const CWordFragment* lower) { return OverlapHorizontally(upper->GetRect(), lower->GetRect()); });
    });
}

// Whether a and b differ by less than the factor m / n.
bool areSimilar(int a, int b, int m, int n) {
    return n * a < m * b && n * b < m * a;
}

bool areOfSimilarStrength(const CKernelLine& a, const CKernelLine& b, bool isCjk) {
    if (isCjk)
        return areSimilar(a.Peak, b.Peak, 2, 1) || areSimilar(a.MaxBlack, b.MaxBlack, 2, 1);
    return areSimilar(a.Peak, b.Peak, 3, 2) || areSimilar(a.MaxBlack, b.MaxBlack, 5, 3);
}

bool shouldMerge(const CKernelSeeds& seeds, const CKernelInterline& interline, bool isCjk) {
    const CKernelLine& upper = *interline.Upper;
    const CKernelLine& lower = *interline.Lower;
    if (interline.GetGap() * 3 / 2 >= std::max(upper.GetHeight(), lower.GetHeight()))
        return false;
    if (!areOfSimilarStrength(upper, lower, isCjk) && !isUpperLineOfMarks(seeds, interline))
        return false;
    const bool isNarrow = seeds.TypicalHeight != -1 && seeds.TextWidth < 3 * seeds.TypicalHeight;
    if (isCjk && isNarrow && doCharactersSpanLines(seeds, interline))
        return true;
    return CalculateSeparationQuality(seeds, interline) <
        (seeds.IsTallScript ? MaxMergedSeparationOfTallScript : MaxMergedSeparation) &&
        (isCjk || !haveOwnWords(seeds, interline));
}

}

CQuality CalculateSeparationQuality(const CKernelSeeds& seeds, const CKernelInterline& interline) {
    const CKernelLine& upper = *interline.Upper;
    const CKernelLine& lower = *interline.Lower;
    const CSeparationRules& rules = seeds.IsTallScript ? TallScriptRules : OrdinaryRules;
    const int* const begin = seeds.BlackProfile.GetPtr() + upper.Base;
    const int* const end = seeds.BlackProfile.GetPtr() + lower.Upper;
    const int minBlack = begin < end ? *std::min_element(begin, end) : *begin;
    const int maxBlack = std::min(upper.MaxBlack, lower.MaxBlack);
    const CQuality whiteness =
        FallingQuality(minBlack, {(rules.GoodBlack * maxBlack).Round() - 1, (rules.BadBlack * maxBlack).Ceil()});

    const int heightLimit = ConvertPointsToPixels(MaxTextHeight, seeds.Resolution);
    const int minHeight = std::min({upper.GetHeight(), lower.GetHeight(), heightLimit});
    const int maxHeight = std::min(std::max(upper.GetHeight(), lower.GetHeight()), heightLimit);
    const auto rate = [minHeight, maxHeight](int rows, const Kst::rational& bad, const Kst::rational& good) {
        return RisingQuality(rows, {(bad * minHeight).Floor(), (good * maxHeight).Ceil()});
    };
    const int lightLimit = minBlack + (maxBlack - minBlack) / 4;
    const int lightRows =
        static_cast<int>(std::count_if(begin, end, [lightLimit](int black) { return black <= lightLimit; }));
    const CQuality quality = rate(interline.GetGap(), rules.BadGap, rules.GoodGap) *
        (rate(lightRows, rules.BadLightRows, rules.GoodLightRows) * whiteness);
    if (!seeds.IsTallScript || quality < MaxMergedSeparationOfTallScript)
        return quality;

    int result = quality.GetValue();
    if (4 * upper.Peak <= lower.Peak && areMarksAttached(seeds, upper, lower))
        result /= 2;
    if (4 * lower.Peak <= upper.Peak && areMarksAttached(seeds, lower, upper))
        result /= 2;
    return result;
}

void MergeKernelLines(CKernelLines& lines) {
    const bool isCjk = IsCjkLanguageKind(lines.Seeds.LanguageKind);
    const Kst::CPointerArray<CKernelInterline>& interlines = lines.GetInterlines();
    for (int i = 0; i < interlines.Size(); i++) {
        if (shouldMerge(lines.Seeds, *interlines[i], isCjk)) {
            lines.Merge(*interlines[i]);
            i = -1;
        }
    }
}

}
