/*
 * Turns two neighbouring words into the numbers from which a classifier judges whether they belong
 * together. Each function takes the same bundle of references and keeps no state, so they may run
 * in any order. Distances and misalignments go through a rising ramp measured in text heights,
 * body heights or line gaps, which keeps them independent of the resolution. Others compare the
 * reading qualities of the two words, answer a yes or no question as 1 or 0, or look up separators
 * and areas around the pair. The table at the end ties the functions to the names of the features.
 */
#include "DivisionGraphEdgeFeatures.h"

#include "DivisionWord.h"
#include <algorithm>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <FeaturesTable.h>
#include <PageAreas.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <Separators.h>
#include <WordFragment.h>

#include "Finders/Separators/SeparatorCoverage.h"

namespace Folian {

namespace {

using CPair = CDivisionGraphEdgeFeatures;

constexpr CQuality MinQualityBesideArea = 102; // words below are no text

const CSRect& getFirstRect(const CPair& pair) {
    return pair.First.GetRect();
}
const CSRect& getSecondRect(const CPair& pair) {
    return pair.Second.GetRect();
}
bool areBothText(const CPair& pair) {
    return pair.First.GetKind() == DWK_Text && pair.Second.GetKind() == DWK_Text;
}
bool isAnyOfKind(const CPair& pair, TDivisionWordKind kind) {
    return pair.First.GetKind() == kind || pair.Second.GetKind() == kind;
}
bool haveOwnRegion(const CPair& pair) {
    return pair.First.GetOwnRegion() != nullptr || pair.Second.GetOwnRegion() != nullptr;
}

// Puts a length on a ramp that starts at `low` and ends at `high`. With low 20 and high 60, a
// value of 40 lies halfway up.
double rate(int value, int low, int high) {
    return RisingQuality(value, {low, high}).ToDouble();
}

// Measured by the text height of the whole area, so equal gaps rate equally for all pairs; with
// text 20 high the ramp ends at 80 pixels.
double rateAbsoluteHorzDistance(const CPair& pair) {
    return rate(CalculateHorzGap(getFirstRect(pair), getSecondRect(pair)), 0, 4 * pair.TextHeight);
}
double rateHorzDistance(const CPair& pair) {
    // The smaller body sets the scale, so a gap beside small print counts as wide even when the
    // other word is a heading: bodies of 10 and 30 give a ramp that ends at 40, not at 120.
    const int bodyHeight = std::min(pair.First.GetBodyHeight(), pair.Second.GetBodyHeight());
    return rate(CalculateHorzGap(getFirstRect(pair), getSecondRect(pair)), 0, 4 * bodyHeight);
}
double rateAlignment(const CPair& pair) {
    // The worse of the two sides counts. Words that share a left edge but end at 300 and 340
    // differ by 40, which at text height 20 is the middle of the ramp from 20 to 60.
    const int difference = std::max(std::abs(getFirstRect(pair).Left - getSecondRect(pair).Left),
        std::abs(getFirstRect(pair).Right - getSecondRect(pair).Right));
    return rate(difference, pair.TextHeight, 3 * pair.TextHeight);
}
double rateBodyHeightDifference(const CPair& pair) {
    // The braces matter: the list form of std::minmax returns values, while the form with two
    // arguments would return references to temporaries that are gone after this line.
    const auto [low, high] = std::minmax({pair.First.GetBodyHeight(), pair.Second.GetBodyHeight()});
    // Equal heights stand at the foot of the ramp and double height at its top; 10 against 15 lies
    // halfway.
    return rate(high, low, 2 * low);
}
double rateBodyVertDistance(const CPair& pair) {
    // A line gap that is unknown (-1) or zero would leave the ramp below without a width.
    if (pair.LineGap < 1)
        return 0;
    // Taken between the bodies, not the rectangles, so that long strokes above or below the
    // letters do not make lines look closer than they are.
    const int distance = CalculateGap(
        pair.First.GetBodyTop(), pair.First.GetBodyBottom(), pair.Second.GetBodyTop(), pair.Second.GetBodyBottom());
    return rate(distance, pair.LineGap, 2 * pair.LineGap);
}

// Only text may be given a quality. Any other word keeps the worst one, so a pair with a separator
// or an object in it gets the lowest value here.
double getMinQuality(const CPair& pair) {
    return std::min(pair.First.GetTextQuality(), pair.Second.GetTextQuality()).ToDouble();
}
double getQualityDifference(const CPair& pair) {
    return std::abs(pair.First.GetTextQuality().ToDouble() - pair.Second.GetTextQuality().ToDouble());
}
// Here too a word for which no mark quality was set takes part with the worst one.
double getMarkQualityDifference(const CPair& pair) {
    return std::abs(pair.First.GetMarkQuality().ToDouble() - pair.Second.GetMarkQuality().ToDouble());
}

bool isObject(const CPair& pair) {
    return isAnyOfKind(pair, DWK_Object);
}
double getQualityOfTextAtSeparator(const CPair& pair) {
    if (!isAnyOfKind(pair, DWK_Text) || !isAnyOfKind(pair, DWK_Separator))
        return 0;
    // Both kinds are present at this point and a word has just one kind, so if the first is not
    // the text, the second is.
    return (pair.First.GetKind() == DWK_Text ? pair.First : pair.Second).GetTextQuality().ToDouble();
}

// Whether the word lies in an image area: a much higher component stands inside the area around it.
bool isInsideImageArea(const CPair& pair, const CDivisionWord& word) {
    const CSRect& rect = word.GetRect();
    // The area must lie wholly within the text area, so a background that reaches beyond it does
    // not count. It must also be more than twice as high as the word: a word 20 high needs an area
    // of at least 41.
    auto areas = pair.ExtractedObjects.GetImageAreas().FindInRect(rect);
    return std::ranges::any_of(areas, [&](const CRectangularObject* area) {
        return pair.AreaRect.IncludesRect(area->GetRect()) && area->GetRect().IncludesRect(rect) &&
            area->GetRect().Height() > 2 * rect.Height();
    });
}
bool isOneInsideImageArea(const CPair& pair) {
    // Words that are both inside or both outside do not differ, so only the mixed case answers
    // yes.
    return areBothText(pair) && isInsideImageArea(pair, pair.First) != isInsideImageArea(pair, pair.Second);
}

// Whether the words stand one above the other and only one of them lies over a gap between columns.
bool isOneOverExpectedGap(const CPair& pair) {
    // Words that share rows are not one above the other; for them see isExpectedGapBetween.
    if (OverlapVertically(getFirstRect(pair), getSecondRect(pair)))
        return false;
    const auto hasOwnGap = [&pair](const CSRect& rect, const CSRect& other) {
        const auto isOver = [](const CSRect& span, int x) {
            return !span.IsEmpty() && span.Left <= x && x < span.Right;
        };
        return std::ranges::any_of(pair.ExpectedGaps, [&](int x) { return isOver(rect, x) && !isOver(other, x); });
    };
    // A gap of its own is one that runs over a word but misses the other. With a gap at 300, words
    // at 100 to 500 and 100 to 280 give yes. When each word has such a gap the answer is no, as
    // neither stands out.
    return hasOwnGap(getFirstRect(pair), getSecondRect(pair)) != hasOwnGap(getSecondRect(pair), getFirstRect(pair));
}
bool isExpectedGapBetween(const CPair& pair) {
    const CSRect& first = getFirstRect(pair);
    const CSRect& second = getSecondRect(pair);
    // The range runs between the outer edges of the pair, so a gap that falls on the edge of a
    // word still counts: for words at 100 to 200 and 240 to 300, x = 190 is accepted. The two
    // tests cover either order of the words; the one for the wrong order cannot hold.
    return !OverlapHorizontally(first, second) && std::ranges::any_of(pair.ExpectedGaps, [&](int x) {
        return (first.Left < x && x < second.Right) || (second.Left < x && x < first.Right);
    });
}

// How differently two words of text are covered by other things.
template <class TObject, class TIsCounted>
double getCoverageDifference(
    const CPair& pair, const CRectangularObjectsContainer<TObject>& objects, const TIsCounted& isCounted) {
    // Without two readable words the comparison would say nothing about text, so it stays neutral
    // at 0.
    if (!areBothText(pair) ||
        std::min(pair.First.GetTextQuality(), pair.Second.GetTextQuality()) < MinQualityBesideArea)
        return 0;
    const auto getShare = [&](const CSRect& rect) {
        Kst::CFastArray<const TObject*, 16> found;
        objects.GetObjectsIntersectingRect(rect, found);
        long long covered = 0;
        for (const TObject* const object : found) {
            if (isCounted(*object))
                covered += IntersectRects(object->GetRect(), rect).Area();
        }
        // Objects may overlap one another and then count more than once. The cap keeps the share
        // at 1 or less: two zones that cover 600 pixels each of a word of 1000 add up to 1200 and
        // are cut to 1000.
        return static_cast<double>(std::min(covered, rect.Area())) / static_cast<double>(rect.Area());
    };
    return std::abs(getShare(getFirstRect(pair)) - getShare(getSecondRect(pair)));
}
double getInvertedZonesDifference(const CPair& pair) {
    return getCoverageDifference(
        pair, pair.ExtractedObjects.GetInvertedZones(), [](const CInvertedZone&) { return true; });
}
double getPicturesDifference(const CPair& pair) {
    // The shares are taken of whole rectangles, and a word with its own region fills only a part
    // of its rectangle.
    if (haveOwnRegion(pair))
        return 0;
    // What was read too badly to be text is taken for a picture, by the same limit that both words
    // must reach.
    return getCoverageDifference(pair, pair.ExtractedObjects.GetWordFragments(),
        [](const CWordFragment& word) { return word.GetQuality() < MinQualityBesideArea; });
}

template <class TSeparator>
double getHorzCoverage(const CPair& pair, const CRectangularObjectsContainer<TSeparator>& separators) {
    return GetHorzSeparatorCoverage(getFirstRect(pair), getSecondRect(pair), separators);
}
template <class TSeparator>
double getVertCoverage(const CPair& pair, const CRectangularObjectsContainer<TSeparator>& separators) {
    // The vertical coverage has more than one part; only the share serves as a feature.
    return GetVertSeparatorCoverage(getFirstRect(pair), getSecondRect(pair), separators).Share;
}

// Rates separators that are as wide as only one of the words: they part columns above or below the other one.
template <class TSeparator>
double rateIntercolumnSeparators(const CPair& pair, const CRectangularObjectsContainer<TSeparator>& separators) {
    // The test compares the horizontal spans of rectangles, so words with a shape of their own are
    // left out.
    if (!areBothText(pair) || haveOwnRegion(pair))
        return 0;
    const CSRect& first = getFirstRect(pair);
    const CSRect& second = getSecondRect(pair);
    const CSRect rect = InflatedRect(UniteRects(first, second), 2 * pair.TextHeight, 0);
    Kst::CFastArray<const TSeparator*, 16> found;
    separators.GetObjectsIntersectingRect(rect, found);
    // The best quality among separators that lie within the span of `word` but not within that of
    // `other`. If there is none, the worst quality stands.
    const auto getBest = [&found](const CSRect& word, const CSRect& other) {
        const auto isOver = [](const CSRect& span, const TSeparator& separator) {
            return span.Left <= separator.GetLeft() && separator.GetRight() <= span.Right;
        };
        CQuality best = CQuality::WorstQuality;
        for (const TSeparator* const separator : found) {
            if (isOver(word, *separator) && !isOver(other, *separator))
                best = std::max(best, separator->GetQuality());
        }
        return best.ToDouble();
    };
    // Separators over both words cancel out: best qualities of 0.8 and 0.7 leave 0.1, while 0.8
    // against nothing leaves 0.8.
    return std::abs(getBest(first, second) - getBest(second, first));
}

// The test is a template argument, so each one yields a plain function of the type that the table
// holds.
template <bool (*Test)(const CPair&)> double getAnswer(const CPair& pair) {
    return Test(pair) ? 1 : 0;
}

// Binds a rating to the getter of one kind of separators, both fixed at compile time. One rating
// thus serves several rows of the table without a wrapper for each.
template <auto Rate, auto Container> double rateSeparators(const CPair& pair) {
    return Rate(pair, (pair.ExtractedObjects.*Container)());
}

using IObjects = IExtractedObjects;

// The penalty calculator asks for features through the set in the classifier's description and
// calls none of these functions by name. The strings are therefore the link to the classifier, and
// a changed name or meaning would no longer fit it.
const CFeaturesTable<double, CPair> features(u"MCDivisionGraphEdge",
    {
        {u"ScoreByAbsHorzDistance", rateAbsoluteHorzDistance},
        {u"ScoreByAlignment", rateAlignment},
        {u"ScoreByBeingInsideGradientComponent", getAnswer<isOneInsideImageArea>},
        {u"ScoreByDividedIncutByIntercolumn", getAnswer<isOneOverExpectedGap>},
        {u"ScoreByDivisionFromOtherSource", getAnswer<isObject>},
        {u"ScoreByDivisionTextFromHorzSeparator", getQualityOfTextAtSeparator},
        {u"ScoreByHorzBlackSeparatorBetween",
            rateSeparators<getHorzCoverage<CBlackSeparator>, &IObjects::GetHorzBlackSeparators>},
        {u"ScoreByHorzDistance", rateHorzDistance},
        {u"ScoreByHorzDottedSeparatorBetween",
            rateSeparators<getHorzCoverage<CDottedSeparator>, &IObjects::GetHorzDottedSeparators>},
        {u"ScoreByHorzGradientSeparatorBetween",
            rateSeparators<getHorzCoverage<CGradientSeparator>, &IObjects::GetHorzGradientSeparators>},
        {u"ScoreByIntercolumnBlackSeparator",
            rateSeparators<rateIntercolumnSeparators<CBlackSeparator>, &IObjects::GetVertBlackSeparators>},
        {u"ScoreByIntercolumnWhiteSeparator",
            rateSeparators<rateIntercolumnSeparators<CWhiteSeparator>, &IObjects::GetVertWhiteSeparators>},
        {u"ScoreByKernelHeightDifference", rateBodyHeightDifference},
        {u"ScoreByKernelVertDistance", rateBodyVertDistance},
        {u"ScoreByMinQuality", getMinQuality},
        {u"ScoreByNearbyInvertedZone", getInvertedZonesDifference},
        {u"ScoreByNearbyPicture", getPicturesDifference},
        {u"ScoreByPossibleIntercolumns", getAnswer<isExpectedGapBetween>},
        {u"ScoreByPunctuationQualityDifference", getMarkQualityDifference},
        {u"ScoreByQualityDifference", getQualityDifference},
        {u"ScoreByVertBlackSeparatorBetween",
            rateSeparators<getVertCoverage<CBlackSeparator>, &IObjects::GetVertBlackSeparators>},
        {u"ScoreByVertDottedSeparatorBetween",
            rateSeparators<getVertCoverage<CDottedSeparator>, &IObjects::GetVertDottedSeparators>},
        {u"ScoreByVertGradientSeparatorBetween",
            rateSeparators<getVertCoverage<CGradientSeparator>, &IObjects::GetVertGradientSeparators>},
        {u"ScoreByVertWhiteSeparatorBetween",
            rateSeparators<getVertCoverage<CWhiteSeparator>, &IObjects::GetVertWhiteSeparators>},
    });

}

}
