/*
 * Turns a pair of hypotheses into one row of numbers of fixed length, and registers a name for
 * each place in it. The Aspects table ties every comparator to its names and to the number of
 * values it writes. CalculateShadowPairFeatures walks the table and lets each aspect write its
 * values behind those of the one before. collectFeatures walks the same table at compile time, so
 * a name and its value share an index. The order of the table is therefore the layout of the row,
 * and moving an entry moves the values of all between its old and new place.
 */
#include "Finders/Shadows/Comparison/ShadowPairFeatures.h"
#include "Finders/Shadows/Comparison/ShadowComparators.h"
#include <algorithm>
#include <FeaturesTable.h>

namespace Folian {

namespace {

// Room for the names of the longest aspect, CompareByNumericalRT with its 13 values. A longer one
// does not compile until this is raised.
constexpr int MaxPartsCount = 13;

// A comparison with the names of the values that it gives, in their order.
struct CAspect {
    // Places after the first FeaturesCount are null and must not be read as names.
    std::array<const char16_t*, MaxPartsCount> Features;
    int FeaturesCount;
    // Must write exactly FeaturesCount values from `values` on, since the caller moves on by that
    // number without looking at what was written.
    void (*Compare)(const CShadowHypothesesPair&, const CComparatorsCommonData&, double* values);
};

// Mode holds further fixed arguments of the comparator. This way CompareByLostText, which takes a
// kind, gives three functions that all fit the plain pointer in CAspect. The score is limited to
// MaxVote on both sides before it is stored.
template <auto Compare, auto... Mode>
void storeScore(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data, double* values) {
    *values = std::clamp(Compare(pair, data, Mode...), -MaxVote, MaxVote);
}
template <auto Compare, auto... Mode> constexpr CAspect score(const char16_t* feature) {
    return {{feature}, 1, storeScore<Compare, Mode...>};
}

// Copies the array in its own order, so the names in the table must follow the order in which the
// comparator fills it. Unlike single scores, these values are not clamped.
template <auto Compare>
void storeParts(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data, double* values) {
    std::ranges::copy(Compare(pair, data), values);
}
template <std::size_t Count>
using CPartsComparator = std::array<double, Count> (*)(const CShadowHypothesesPair&, const CComparatorsCommonData&);
template <auto Compare, class... TFeatures> constexpr CAspect parts(TFeatures... features) {
    // The number of names has to equal the size of the returned array. With 7 names for 8 values,
    // the next aspect would overwrite the last value and all later names would be off by one.
    static_assert(std::is_convertible_v<decltype(Compare), CPartsComparator<sizeof...(features)>>);
    return {{features...}, sizeof...(features), storeParts<Compare>};
}

// The 17 single scores take places 0 to 16, the separators 17 to 24, and the charts start at 25.
// The score for text boxes is stored with the sign its comparator gives, where above 0 speaks for
// the second hypothesis. Names are part of what models rely on, so they stay as they are spelled,
// even where a comparator is called otherwise.
constexpr CAspect Aspects[] = {
    score<CompareByAnotherPage>(u"ScoreByAnotherPage"),
    score<CompareByPictureOnSide>(u"ScoreByPicturesOnSide"),
    score<CompareByExplicitPageBorder>(u"ScoreByExplicitPageBorder"),
    score<CompareByVertLines>(u"ScoreByVertLines"),
    score<CompareByTextBoxes>(u"ScoreByTextBoxes"),
    score<CompareByPictureObjects>(u"ScoreByPictureObjects"),
    score<CompareByRemovedSmallElongatedNoise>(u"ScoreByRemovedSmallElongatedNoise"),
    score<CompareByRemovedPunchNoise>(u"ScoreByRemovedPunchNoise"),
    score<CompareByRemovedBinarizationNoise>(u"ScoreByRemovedBinarizationArtefacts"),
    score<CompareByRemovedMarginNoise>(u"ScoreByRemovedMaringNoise"), // models know it so
    score<CompareByIsolatedObjects>(u"ScoreByIsolatedObjects"),
    score<CompareByTables>(u"ScoreByTables"),
    score<CompareByDividedText>(u"ScoreByDividedText"),
    score<CompareByLostText, LTK_Recognized>(u"ScoreByLostRecognizedText"),
    score<CompareByLostText, LTK_CJK>(u"ScoreByLostCJKText"),
    score<CompareByLostText, LTK_Other>(u"ScoreByLostOtherText"),
    score<CompareByWhiteFrame>(u"ScoreByWhiteFrameWidth"),
    parts<CompareByRemovedSeparatorsNoise>(u"ScoreByNoiseSeparatorsByDistanceFromBorder",
        u"ScoreByNoiseSeparatorsByPicturePart", u"ScoreByNoiseSeparatorsByThickness",
        u"ScoreByNoiseSeparatorsByTablePart", u"ScoreByNoiseSeparatorsBySeparatorsBoxesPart",
        u"ScoreByNoiseSeparatorsByConglomeratePart", u"ScoreByNoiseSeparatorsByInvertedZonePart",
        u"ScoreByNoiseSeparatorsCombined"),
    parts<CompareByCharts>(u"ScoreByChartsByChartQuality", u"ScoreByChartsByHugeSize",
        u"ScoreByChartsByDividedInvertedZone", u"ScoreByChartsByPictureOverlap", u"ScoreByChartsBySeparatorsAbsence",
        u"ScoreByChartsByElongation", u"ScoreByChartsByTextCut", u"ScoreByChartsCombined"),
    parts<CompareByRemovedHWTextNoise>(u"ScoreByNoiseHWTextByVsPictureQuality", u"ScoreByNoiseHWTextByVsTextQuality",
        u"ScoreByNoiseHWTextByHWObjectInsideChart", u"ScoreByNoiseHWTextByIntersectionWithTexture",
        u"ScoreByNoiseHWTextByTextContaining", u"ScoreByNoiseHWTextByBeingTextPart", u"ScoreByNoiseHWTextBySize",
        u"ScoreByNoiseHWTextCombined"),
    parts<CompareByDividedInvertedZones>(u"ScoreByDividedInvZonesByCatchArea", u"ScoreByDividedInvZonesByRemainingArea",
        u"ScoreByDividedInvZonesByObjectQuality", u"ScoreByDividedInvZonesByMaxSizeQuality",
        u"ScoreByDividedInvZonesByCount"),
    parts<CompareByDividedBlackSeparators>(
        u"ScoreByDividedBlackSeparatorsByHorizontalCount", u"ScoreByDividedBlackSeparatorsByVerticalCount"),
    parts<CompareByNumericalRT>(u"ScoreByNumericalRTByGeometry", u"ScoreByNumericalRTByConflictsWithVertLines",
        u"ScoreByNumericalRTByGradient", u"ScoreByNumericalRTByNoise", u"ScoreByNumericalRTByIsolation",
        u"ScoreByNumericalRTByIsolationFromSeparators", u"ScoreByNumericalRTByTextureOverlap",
        u"ScoreByNumericalRTByAnotherPage", u"ScoreByNumericalRTBySingleOne", u"ScoreByNumericalRTBySureNumbers",
        u"ScoreByNumericalRTByPossibleNumbers", u"ScoreByNumericalRTByRecognitionQuality",
        u"ScoreByNumericalRTByFailedToRecognize"),
    parts<CompareByWhiteIsolation>(u"ScoreByWhiteIsolationByLeftIsolation", u"ScoreByWhiteIsolationByTopIsolation",
        u"ScoreByWhiteIsolationByRightIsolation", u"ScoreByWhiteIsolationByBottomIsolation"),
    parts<CompareByDividedNonTextWords>(u"ScoreByDividedNonTextWordsByCount",
        u"ScoreByDividedNonTextWordsBySurroundingRectDividingCount", u"ScoreByDividedNonTextWordsByPageSize",
        u"ScoreByDividedNonTextWordsByQuality", u"ScoreByDividedNonTextWordsDistanceFromVertBorder",
        u"ScoreByDividedNonTextWordsDistanceFromHorzBorder"),
    parts<CompareByRemovedWordNoise>(u"ScoreByRemovedWordNoiseTextQuality",
        u"ScoreByRemovedWordNoiseDistanceFromVertBorder", u"ScoreByRemovedWordNoiseDistanceFromHorzBorder",
        u"ScoreByRemovedWordNoiseElongation", u"ScoreByRemovedWordNoiseTextKernelIntersection",
        u"ScoreByRemovedWordNoiseBoxesIntersection", u"ScoreByRemovedWordNoiseConglomerateIntersection",
        u"ScoreByRemovedWordNoiseCombined"),
};

// Comes from the type of the row and not from the table, so both have to change together when an
// aspect is added or dropped.
constexpr int FeaturesCount = std::tuple_size_v<CShadowPairFeatures>;

// Runs at compile time to fill Features. A table with more names than the row has places would
// write past the end, which a constant expression does not allow, so the build stops.
constexpr std::array<const char16_t*, FeaturesCount> collectFeatures() {
    std::array<const char16_t*, FeaturesCount> features = {};
    int count = 0;
    for (const CAspect& aspect : Aspects) {
        for (int i = 0; i < aspect.FeaturesCount; i++)
            features[count++] = aspect.Features[i];
    }
    return features;
}
constexpr std::array<const char16_t*, FeaturesCount> Features = collectFeatures();
// Catches the opposite case: with too few names the last place stays null. Together the two checks
// make the table fill the row exactly.
static_assert(Features.back() != nullptr);

// Makes a separate function for each place, so that the index need not be passed along when a
// value is read.
template <std::size_t Index> double getValue(const CShadowPairFeatures& values) {
    return values[Index];
}
template <std::size_t... Indices>
CFeaturesTable<double, CShadowPairFeatures> registerFeatures(std::index_sequence<Indices...>) {
    // Expands to one pair of name and getter per index: Features[0] with getValue<0>, Features[1]
    // with getValue<1>, and so on.
    return {u"ShadowHypothesesSorter", {{Features[Indices], getValue<Indices>}...}};
}
// Built from Features, which is a compile-time constant and so is ready whatever the order in
// which globals are set up.
const CFeaturesTable<double, CShadowPairFeatures> features =
    registerFeatures(std::make_index_sequence<FeaturesCount>());

}

CShadowPairFeatures CalculateShadowPairFeatures(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data) {
    // Not filled beforehand: the aspects together write every place, as their counts add up to the
    // length of the row.
    CShadowPairFeatures values;
    double* next = values.data();
    for (const CAspect& aspect : Aspects) {
        aspect.Compare(pair, data, next);
        // Moves on by the declared count: after the scores `next` stands at 17, and after the
        // eight separator values at 25.
        next += aspect.FeaturesCount;
    }
    return values;
}

}
