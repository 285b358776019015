/*
 * Judges whether lines are set in a typeface of fixed pitch. The calculator collects the letter
 * rectangles of each word, from the text layer or from raster components, and counts their widths,
 * the distances between neighbouring middles and the columns where middles fall. Even pitch shows
 * as a narrow peak of distances and as regular empty places in the projection, and the feature
 * functions turn these into numbers. The widths must be complete before the sure distances can be
 * counted, because their median sets the limits. The classifier rates the features, or returns an
 * undefined quality where there is nothing to judge.
 */
#include "Finders/Paragraphs/MonospaceClassifier.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <climits>
#include <FeaturesTable.h>
#include <Histogram.h>
#include <HostChecks.h>
#include <PageInfo.h>
#include <PageObjectsSource.h>
#include <PunctuationChar.h>
#include <RectTools.h>
#include <UnicodeStr.h>
#include <WordFragment.h>
#include <XTools.h>

namespace Folian {

namespace {

using CCalculator = CMonospaceFeaturesCalculator;
using CHistogram = CMonospaceFeaturesCalculator::CHistogram;

constexpr int ProjectionStep = 8; // pixels

// The mean kernel height, weighted by the text in the lines; -1 without lines.
int calculateMeanKernelHeight(const CLineObjects& lines) {
    long long heightsSum = 0;
    long long lengthsSum = 0;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : lines) {
        // The lower bound of 1 gives weight even to a line whose gaps fill its width, and so keeps
        // the divisor positive whenever there are lines. Kernels of 20 over 300 pixels and 30 over
        // 100 pixels average 22.5, which becomes 23.
        const int length = std::max(line->GetRect().Width() - line->GetTypicalGapsSum(), 1);
        heightsSum += static_cast<long long>(line->GetKernelHeight()) * length;
        lengthsSum += length;
    }
    return lengthsSum == 0 ? -1 : Kst::rational(heightsSum, lengthsSum).RoundAwayFromZero();
}

int getMiddle(const CSRect& rect) {
    return (rect.Left + rect.Right) / 2;
}

// How much the most frequent value stands out from those two pixels away.
double calculatePeak(const CHistogram& histogram) {
    // The median stands for the most frequent value. An empty histogram has a median of -1, which
    // must not be used as an index.
    if (histogram.Total == 0)
        return 0;
    const Kst::CArray<int>& counts = histogram.Counts;
    const int median = histogram.Median;
    // These two tests keep median - 2 and median + 2 inside the array.
    const bool hasLower = median > 1;
    const bool hasUpper = median < counts.Size() - 2;
    if (!hasLower && !hasUpper)
        return 0;
    const int lower = hasLower ? counts[median - 2] : 0;
    const int upper = hasUpper ? counts[median + 2] : 0;
    // With 100 distances, 60 of them at the median and 10 and 4 two pixels away, the peak is 0.5.
    // It is negative if a value two pixels away is more frequent than the median.
    return static_cast<double>(counts[median] - std::max(lower, upper)) / histogram.Total;
}

double calculateDistancesPeak(const CCalculator& calculator) {
    return calculatePeak(calculator.GetDistances());
}

double calculateSureDistancesPeak(const CCalculator& calculator) {
    return calculatePeak(calculator.GetSureDistances());
}

// Relates the spread to the mean, so the size of the type does not matter: a deviation of 3 at a
// mean of 20 gives 0.15. The bound of 1 prevents a division by a mean near 0.
double calculateRelativeDeviation(const CHistogram& histogram) {
    double mean = 0;
    double deviation = 0;
    CalculateHistogramMeanAndDeviation(histogram.Counts, mean, deviation);
    return deviation / std::max(mean, 1.0);
}

double calculateDistancesDeviation(const CCalculator& calculator) {
    return calculateRelativeDeviation(calculator.GetDistances());
}

double calculateSureDistancesDeviation(const CCalculator& calculator) {
    const CHistogram& distances = calculator.GetSureDistances();
    // Without sure distances the result is 1, since 0 would read as perfectly even spacing.
    return distances.Total == 0 ? 1 : calculateRelativeDeviation(distances);
}

double calculateWidthsDeviation(const CCalculator& calculator) {
    return calculateRelativeDeviation(calculator.GetWidths());
}

// Looks only at the lower side of the distances: a median of 20 and a lower quartile of 15 give
// 0.25.
double calculateLowerSpread(const CCalculator& calculator) {
    const CHistogram& distances = calculator.GetDistances();
    const int lowerQuartile = FindHistogramQuantileIndex(distances.Counts, Kst::rational(1, 4));
    return (distances.Median - lowerQuartile) / std::max<double>(distances.Median, 1);
}

// The window includes both ends: a median of 20 and a radius of 2 cover 18 to 22, as `to` is
// exclusive. At the ends of the histogram the window is cut short.
template <int Radius> double calculateShareAroundMedian(const CCalculator& calculator) {
    const CHistogram& distances = calculator.GetSureDistances();
    if (distances.Total == 0)
        return 0;
    const int from = std::max(distances.Median - Radius, 0);
    const int to = std::min(distances.Median + Radius + 1, distances.Counts.Size());
    return static_cast<double>(CalculateSum(distances.Counts.GetPtr(), from, to)) / distances.Total;
}

// The longest part of the projection whose high places are close together.
CShortInterval findDensePart(const Kst::CArray<int>& projection, int minHigh, int maxDistance) {
    CShortInterval best;
    CShortInterval current;
    for (int i = 0; i < projection.Size(); i++) {
        if (projection[i] < minHigh)
            continue;
        // Measures from the last high place, since End is exclusive. With a limit of 5, high
        // places at 2, 4, 6 and 12 close the part from 2 to 6 on reaching 12.
        if (!current.IsEmpty() && i - (current.End - 1) >= maxDistance) {
            // Of parts of equal length the first one stays.
            if (current.Length() > best.Length())
                best = current;
            current = CShortInterval();
        }
        // Moving the end to the new high place takes in the low places before it, which
        // calculateLowShare counts afterwards.
        current = CShortInterval(current.IsEmpty() ? i : current.Begin, i + 1);
    }
    return best.IsEmpty() ? current : best; // the last part does not compete
}

// The share of low places between the peaks.
template <int TenthsOfMaximum> double calculateLowShare(const CCalculator& calculator) {
    const Kst::CArray<int>& projection = calculator.GetProjection();
    const int maximum = projection[FindMaxIndex(projection.GetPtr(), 0, projection.Size())];
    // The threshold follows the highest place: at a maximum of 40, five tenths give 20 and one
    // tenth gives 4. At a maximum of 3, one tenth rounds to 0, so no place is low.
    const int minHigh = Kst::rational(maximum * TenthsOfMaximum, 10).Round();
    const int distance = calculator.GetDistances().Median;
    const CShortInterval part = findDensePart(projection, minHigh, distance);
    // A part no longer than the median distance is too short to judge. As the median is not
    // negative here, this also stops an empty part before the division below.
    if (part.Length() <= distance)
        return 0;
    const auto lowCount = std::count_if(projection.begin() + part.Begin, projection.begin() + part.End,
        [minHigh](int count) { return count < minHigh; });
    return static_cast<double>(lowCount) / part.Length();
}

// The functions say more than the names: DiffMeanDistanceAnd1Percentile, for one, is worked out
// from the median and the lower quartile. The number in angle brackets is the threshold in tenths
// or the radius in pixels.
const CFeaturesTable<double, CCalculator> features(u"Monospace",
    {{u"DiffGoodWidthLetterDistanceAndMedianPlus2", calculateSureDistancesPeak},
        {u"DiffMeanDistanceAnd1Percentile", calculateLowerSpread},
        {u"DiffMedianDistanceAndMedianPlus2", calculateDistancesPeak},
        {u"DistanceDeviation", calculateDistancesDeviation},
        {u"GoodWidthLetterDistanceDeviation", calculateSureDistancesDeviation},
        {u"LowerPartLengthOfXProjectionsHisto01", calculateLowShare<1>},
        {u"LowerPartLengthOfXProjectionsHisto05", calculateLowShare<5>},
        {u"PercentageGoodLettersDistanceAroundMedian2", calculateShareAroundMedian<2>},
        {u"PercentageGoodLettersDistanceAroundMedian", calculateShareAroundMedian<1>},
        {u"WidthsDeviation", calculateWidthsDeviation}});

}

// Finds the letters of words: in the text layer or else among the components.
class CMonospaceFeaturesCalculator::CLettersCollector {
public:
    // MaxWidth is declared first and therefore set first, from the parameter and not from the
    // member of the same name. A kernel height of 20 gives 51. The page objects are kept by
    // reference and must outlive the collector.
    CLettersCollector(const Scrivo::IPageObjects& pageObjects, const CSRect& linesRect, int kernelHeight)
        : MaxWidth(5 * kernelHeight / 2 + 1),
          pageObjects(pageObjects),
          linesRect(linesRect),
          kernelHeight(kernelHeight) {}

    // Also bounds the width histogram, which has one place more than this, so the width of a
    // collected letter is a valid index.
    const int MaxWidth; // no letter is as wide

    // From left to right.
    Kst::CArray<CSRect> Collect(const CWordFragment& word) const {
        // The text layer takes precedence over the raster. A word with neither gives an empty
        // list, which adds nothing to the counts.
        Kst::CArray<CSRect> letters;
        if (word.GetXObjectInfo() != nullptr)
            addSourceLetters(*word.GetXObjectInfo(), letters);
        else if (word.GetRasterInfo() != nullptr)
            addComponents(*word.GetRasterInfo(), letters);
        letters.QuickSort([](const CSRect& a, const CSRect& b) { return a.Left < b.Left; });
        return letters;
    }

private:
    const Scrivo::IPageObjects& pageObjects;
    const CSRect linesRect;
    const int kernelHeight;

    void addSourceLetters(const CXObjectInfo& info, Kst::CArray<CSRect>& letters) const {
        ForEachTextRun(&info, [&](const CXTextRunObjectInfo& run) { addTextRun(run, letters); });
    }

    void addTextRun(const CXTextRunObjectInfo& info, Kst::CArray<CSRect>& letters) const {
        ForEachCharacter(info, [&](const CXCharacter& character) {
            // Marks and spaces leave no rectangle, so the letters on both sides of a mark become
            // neighbours and their distance spans it.
            if (Kst::IsSpace(character.Char) || IsPunctuationChar(character.Char))
                return;
            Kst::CRect rect = GetLetterRect(character);
            pageObjects.ConvertRectFromImage(rect);
            pageObjects.ConvertRectFromImageFinish(rect);
            // Clipping must follow the conversion, as linesRect is in the converted coordinates.
            // It also keeps the middle of the letter within the projection.
            rect.IntersectRect(linesRect);
            if (!rect.IsEmpty() && rect.Width() < MaxWidth)
                letters.Add(CSRect(rect));
        });
    }

    void addComponents(const CRasterObjectInfo& info, Kst::CArray<CSRect>& letters) const {
        for (const Kst::CPtr<CRasterComponent>& component : info.GetComponents()) {
            const CSRect& rect = component->GetRect();
            // At a kernel height of 20 this admits widths below 51 and heights from 11 to 79,
            // which drops dots and specks. Components that reach outside the lines are dropped,
            // not clipped, so their middles stay true.
            if (!rect.IsEmpty() && rect.Width() < std::min(MaxWidth, 3 * kernelHeight) &&
                rect.Height() > kernelHeight / 2 && rect.Height() < 4 * kernelHeight && linesRect.IncludesRect(rect))
                letters.Add(rect);
        }
    }
};

// Must run after the last count is added, as Total and Median do not follow later changes. A
// histogram without counts gets a median of -1.
void CMonospaceFeaturesCalculator::CHistogram::CalculateStatistics() {
    Total = Counts.IsEmpty() ? 0 : static_cast<int>(CalculateSum(Counts.GetPtr(), 0, Counts.Size()));
    Median = Total == 0 ? -1 : FindHistogramQuantileIndex(Counts, Kst::rational(1, 2));
}

CMonospaceFeaturesCalculator::CMonospaceFeaturesCalculator(
    const Scrivo::IPageObjects& pageObjects, const CLineObjects& lines) {
    const int kernelHeight = calculateMeanKernelHeight(lines);
    // Leaves the histograms unfilled, both without lines and with kernels that have no height.
    if (kernelHeight < 1)
        return;
    const CSRect linesRect = UniteRects(lines);

    const CLettersCollector collector(pageObjects, linesRect, kernelHeight);
    distances.Counts.SetSize(collector.MaxWidth + 1);
    widths.Counts.SetSize(collector.MaxWidth + 1);
    projection.SetSize(linesRect.Width() / ProjectionStep + 1);
    // The letters are kept because the sure distances need a second pass, once the median width of
    // all words is known.
    Kst::CArray<Kst::CArray<CSRect>> words;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : lines) {
        for (const Kst::CPtr<CWordFragment>& word : line->GetFragments()) {
            words.Add(collector.Collect(*word));
            addLetters(words.Last(), linesRect.Left);
        }
    }
    distances.CalculateStatistics();
    widths.CalculateStatistics();
    calculateSureDistances(words);
}

// Takes the letters of one word at a time, so gaps between words never enter the distances.
void CMonospaceFeaturesCalculator::addLetters(const Kst::CArray<CSRect>& letters, int left) {
    Kst::CFastArray<int, 32> middles;
    for (const CSRect& letter : letters) {
        widths.Counts[letter.Width()]++;
        middles.Add(getMiddle(letter));
    }
    // The letters are ordered by their left edges, which need not be the order of their middles.
    // Sorting keeps the distances from being negative.
    middles.QuickSort();
    for (int i = 0; i < middles.Size(); i++) {
        projection[(middles[i] - left) / ProjectionStep]++;
        // The first letter has no neighbour on its left; this value fails the test below and is
        // not counted.
        const int distance = i == 0 ? INT_MAX : middles[i] - middles[i - 1];
        if (distance < distances.Counts.Size() - 1)
            distances.Counts[distance]++;
    }
}

// Counts again with limits taken from the median width, leaving out pairs with an unusually wide
// letter. A median of 0 or -1 gives no limits, so nothing is counted.
void CMonospaceFeaturesCalculator::calculateSureDistances(const Kst::CArray<Kst::CArray<CSRect>>& words) {
    if (widths.Median <= 0)
        return;
    // At a median width of 20 there are 42 places, and the largest distance admitted below is 40.
    sureDistances.Counts.SetSize(2 * widths.Median + 2);
    const int maxWidth = 3 * widths.Median / 2;
    for (const Kst::CArray<CSRect>& letters : words) {
        for (int i = 1; i < letters.Size(); i++) {
            // At a median width of 20, a letter 30 or more wide drops out together with the
            // distances on both its sides.
            if (letters[i - 1].Width() >= maxWidth || letters[i].Width() >= maxWidth)
                continue;
            // Order by left edge lets a middle step back: a letter from 0 to 40 followed by one
            // from 5 to 11 would give -12, which counts as 0.
            const int distance = std::max(getMiddle(letters[i]) - getMiddle(letters[i - 1]), 0);
            if (distance <= 2 * widths.Median)
                sureDistances.Counts[distance]++;
        }
    }
    sureDistances.CalculateStatistics();
}

CObjectFeatures CMonospaceFeaturesCalculator::CalculateFeatures(const CFeaturesSet& set) const {
    // The feature functions index the projection and use the median distance, neither of which is
    // usable without distances. Callers must ask HasDistances first.
    Kst::Check(HasDistances());
    return Folian::CalculateFeatures<double>(set, *this);
}

// An undefined quality means that no judgement was possible, as opposed to a low quality, which
// speaks against fixed pitch. It is returned when the language check fails or no distances were
// found.
CQuality CMonospaceClassifier::CalculateQuality() const {
    if (!CheckLanguagesWithLanguageServices(pageObjects->GetPageInfo()->GetLanguageKind(), 0))
        return CQuality::UndefinedQuality;
    const CMonospaceFeaturesCalculator calculator(*pageObjects, lines);
    if (!calculator.HasDistances())
        return CQuality::UndefinedQuality;
    const Kst::CPtr<IClassifier> classifier =
        CClassifiersManager::GetObject().GetClassifier(u"Monospace", u"Monospace");
    // Only the features that the classifier's own description asks for are calculated. The quality
    // returned is that of the target "true", looked up by its text and not by a fixed index.
    return classifier->GetTargetQuality(calculator.CalculateFeatures(classifier->GetDescription().FeaturesSet),
        classifier->GetTargetIndexAssociatedWith(Kst::UnicodeStr(true)));
}

}
