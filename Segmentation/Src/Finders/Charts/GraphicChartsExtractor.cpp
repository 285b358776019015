/*
 * Seeds chart hypotheses from large, thinly drawn words and from raster components that look like
 * line art, then grows them, attaches axes and merges those that belong together. CreateHypotheses
 * fills the shared list of charts, and GrowAndMergeCharts works on that list after the base class
 * has grown it. The limits differ by kind of page: on a digital page words are judged by size and
 * type, on others by their runs of black pixels. Word qualities computed here say how well a word
 * fits a drawing, not how well it reads as text.
 */
#include "Finders/Charts/GraphicChartsExtractor.h"

#include "Finders/Charts/AxisLocator.h"
#include "Objects/Charts/GraphicChart.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <PageAreas.h>
#include <PageKind.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RasterInfo.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <Rounding.h>
#include <Separators.h>
#include <TextExtents.h>

namespace Folian {

namespace {

constexpr CQuality MaxSeedQuality = 384; // of a word in letters that are read less surely
constexpr CQuality MinThinStrokeQuality = 512;
constexpr int MinTrustedSeparators = 8;

}

CGraphicChartsExtractor::CGraphicChartsExtractor(
    const Image::IRegion* area, Scrivo::IPageObjects* pageObjects, CLineFragments* lines, int textHeight)
    : CSpecialChartsExtractor(area, pageObjects, lines, textHeight),
      isDigitalPage(IsDigitalPage(*pageObjects->GetPageInfo())) {
}

void CGraphicChartsExtractor::CreateHypotheses() {
    Kst::CArray<const CWordFragment*> words;
    CollectObjectsIntersectingRect(extractedObjects->GetWordFragments(), areaRect, words);
    for (const CWordFragment* word : words) {
        // The bounding test comes first and is not enough by itself, since the area is a region
        // and may not fill its rectangle.
        if (!areaRect.IncludesRect(word->GetRect()) || !isSeedWord(*word) || !isInArea(word->GetRect()))
            continue;
        charts.Add(new CGraphicChart);
        charts.Last()->AddWordFragment(word);
    }

    // Of components that overlap the smallest counts.
    Kst::CArray<const CRasterComponent*> components = largeComponents;
    components.QuickSort(
        [](const CRasterComponent* a, const CRasterComponent* b) { return a->GetRect().Area() < b->GetRect().Area(); });
    // Kept apart from the word charts because the tests differ: a word chart bars a component only
    // by containing it whole, a component chart by mere overlap. As the components come in order
    // of area, a 100 by 100 one is taken first and a 300 by 300 one around it is then dropped.
    CCharts componentCharts;
    for (const CRasterComponent* component : components) {
        const CSRect& rect = component->GetRect();
        const auto isCoveredBy = [&rect](
                                     const Kst::CPtr<CChart>& chart) { return chart->GetRect().IncludesRect(rect); };
        const auto isMetBy = [&rect](const Kst::CPtr<CChart>& chart) { return DoRectsOverlap(chart->GetRect(), rect); };
        if (!isSeedComponent(*component) || std::ranges::any_of(charts, isCoveredBy) ||
            std::ranges::any_of(componentCharts, isMetBy))
            continue;
        componentCharts.Add(new CGraphicChart);
        componentCharts.Last()->SetRect(rect);
    }
    charts.Append(componentCharts);
    MergeOverlappingCharts();
}

bool CGraphicChartsExtractor::isSeedWord(const CWordFragment& word) const {
    const CSRect& rect = word.GetRect();
    const int size = rect.Width() + rect.Height();
    // With a text height of 20, width and height must add up to at least 100 and neither may be
    // below 40. A word that reads well enough as text is no seed, and a standard page sets that
    // limit far lower.
    if (size < 5 * textHeight || std::min(rect.Width(), rect.Height()) < 2 * textHeight ||
        word.GetQuality() >= (isStandardPage ? 14 : 640))
        return false;
    const CRasterObjectInfo* const info = word.GetRasterInfo();
    // Fewer than 1.25 runs per pixel column suggests a single curve or line: at a width of 400,
    // fewer than 500 runs. Such a word is accepted before the stricter quality limit below, so on
    // a page that is not standard this is the one way in for qualities from 384 up to 639.
    if (!isDigitalPage && size > 16 * textHeight && info != nullptr && info->ColumnRuns < 5 * rect.Width() / 4)
        return true;
    if (!isStandardPage && word.GetQuality() >= MaxSeedQuality)
        return false;
    if (!isDigitalPage) {
        return calculateThinStrokeQuality(word, ConvertPointsToPixels(8, resolution) + 1) >= MinThinStrokeQuality ||
            isCrossedByLongSeparator(word);
    }
    if (word.IsXPicture())
        return false;
    // The word itself may be among those collected, but it cannot rule itself out, as X pictures
    // have already been turned away. Any X picture that contains the word, give or take a point,
    // does rule it out.
    Kst::CArray<const CWordFragment*> words;
    CollectObjectsIntersectingRect(extractedObjects->GetWordFragments(), rect, words);
    const int tolerance = ConvertPointsToPixels(1, resolution);
    return std::ranges::none_of(words, [&](const CWordFragment* other) {
        return other->IsXPicture() && InflatedRect(other->GetRect(), tolerance).IncludesRect(rect);
    });
}

// Measures how much of a separator lies outside the word, both ends taken together. With a text
// height of 20, a separator 300 long with 250 inside the word sticks out by 50 and counts; a rule
// that ends with the word does not.
bool CGraphicChartsExtractor::isCrossedByLongSeparator(const CWordFragment& word) const {
    if (word.GetRasterInfo() == nullptr)
        return false;
    Kst::CArray<const CBlackSeparator*> separators;
    CollectObjectsIntersectingRect(extractedObjects->GetVertBlackSeparators(), word.GetRect(), separators);
    CollectObjectsIntersectingRect(extractedObjects->GetHorzBlackSeparators(), word.GetRect(), separators);
    return std::ranges::any_of(separators, [&](const CBlackSeparator* separator) {
        const bool isVertical = separator->IsVertical();
        const int length = GetSizeAlong(separator->GetRect(), isVertical);
        return length - GetSizeAlong(IntersectRects(separator->GetRect(), word.GetRect()), isVertical) > textHeight;
    });
}

// Rates whether the word is drawn with thin strokes. Half the mean run is the thickness of a stroke.
CQuality CGraphicChartsExtractor::calculateThinStrokeQuality(const CWordFragment& word, int maxThickness) const {
    const CRasterObjectInfo* const info = word.GetRasterInfo();
    // Besides rejecting words that cannot be measured, this keeps the divisions below from
    // dividing by zero.
    if (word.IsInverted() || info == nullptr || info->RowRuns < 1 || info->ColumnRuns < 1)
        return CQuality::WorstQuality;
    // The smaller mean is the one taken across the stroke. A horizontal stroke 300 long and 4
    // thick has 1200 black pixels in 4 row runs and 300 column runs, so the means are 300 and 4,
    // and the thickness becomes 2.
    const int thickness = std::min(info->BlackPixels / info->RowRuns, info->BlackPixels / info->ColumnRuns) / 2;
    // For a maxThickness of 10 the quality falls between 8 and 15. The second factor marks down
    // dense textures, which have many runs in each column.
    const CQuality quality = FallingQuality(thickness, {maxThickness / 2 + 3, maxThickness + 5});
    return FallingQuality(Kst::rational(info->ColumnRuns, word.GetRect().Width()), {2, 8}) * quality;
}

// A component that meets an inverted zone is refused outright. Line art is then accepted without a
// look at the words, while anything else needs both a fitting amount of ink and the consent of
// isFreeOfText.
bool CGraphicChartsExtractor::isSeedComponent(const CRasterComponent& component) const {
    const CSRect& rect = component.GetRect();
    if (HasObjectIntersectingRect(extractedObjects->GetInvertedZones().GetMap(), rect))
        return false;
    if (isLineArt(component))
        return true;
    const long long ink = component.BlackPixels;
    // For a component of 400 by 300 the ink must be between 3150 and 24000 pixels, with at most
    // 2400 column runs.
    return 2 * ink >= 9LL * (rect.Width() + rect.Height()) && 5 * ink <= rect.Area() &&
        6 * rect.Width() >= component.ColumnRuns && isFreeOfText(rect);
}

// Whether the component is a line drawing: what is left of it without the rules has thin strokes and few holes.
bool CGraphicChartsExtractor::isLineArt(const CRasterComponent& component) const {
    const CSRect& rect = component.GetRect();
    Kst::CArray<const CBlackSeparator*> separators;
    CollectObjectsIntersectingRect(extractedObjects->GetHorzBlackSeparators(), rect, separators);
    CollectObjectsIntersectingRect(extractedObjects->GetVertBlackSeparators(), rect, separators);
    long long ink = component.BlackPixels;
    int rowRuns = component.RowRuns;
    int columnRuns = component.ColumnRuns;
    int separatorsCount = 0;
    for (const CBlackSeparator* separator : separators) {
        const CRasterObjectInfo* const info = separator->GetRasterInfo();
        const bool isVertical = separator->IsVertical();
        const CShortInterval across = GetExtentAcross(separator->GetRect(), isVertical);
        const CShortInterval rectAcross = GetExtentAcross(rect, isVertical);
        // A separator that sticks out sideways is not wholly part of this component, so its pixels
        // must not be subtracted.
        if (info == nullptr || across.Begin < rectAcross.Begin || across.End > rectAcross.End)
            continue;
        const int length = GetSizeAlong(separator->GetRect(), isVertical);
        const int overlap = GetSizeAlong(IntersectRects(rect, separator->GetRect()), isVertical);
        // Only the share of the separator that lies within the component along its length is taken
        // off.
        const auto getPart = [&](long long count) { return DivideRounded(count * overlap, length); };
        ink -= getPart(info->BlackPixels);
        // Runs that follow one another along the rule shrink with the overlap, while those lying
        // lengthwise count in full. A vertical rule 200 long with 150 inside, 200 row runs and 3
        // column runs takes off 150 and 3.
        rowRuns -= isVertical ? getPart(info->RowRuns) : info->RowRuns;
        columnRuns -= isVertical ? info->ColumnRuns : getPart(info->ColumnRuns);
        separatorsCount++;
    }
    // For 400 by 300 the remaining ink must be between 2450 and 24000, the column runs between 200
    // and 2400, and the row runs at least 300. Holes are counted with the rules still in place,
    // and crossing rules enclose cells, so the limit of 75 holes is waived once eight separators
    // have been subtracted.
    return 2 * ink >= 7LL * (rect.Width() + rect.Height()) && 5 * ink <= rect.Area() &&
        columnRuns >= rect.Width() / 2 && 6 * rect.Width() >= columnRuns && rowRuns >= rect.Height() &&
        (component.Holes <= std::min(rect.Width(), rect.Height()) / 4 || separatorsCount >= MinTrustedSeparators);
}

// Weighs the area of words that read well against that of marks that hardly read at all. Words
// reaching more than a text height beyond the rectangle are ignored, as are small doubtful ones.
// Without a large doubtful word the answer is false, even if there are no words at all.
bool CGraphicChartsExtractor::isFreeOfText(const CSRect& rect) const {
    const CQuality textQuality = isStandardPage ? 963 : 682;
    const CQuality markQuality = isStandardPage ? 443 : 341;
    const CSRect reach = InflatedRect(rect, textHeight);
    Kst::CArray<const CWordFragment*> words;
    CollectObjectsIntersectingRect(extractedObjects->GetWordFragments(), rect, words);
    long long textArea = 0;
    long long doubtfulArea = 0;
    long long marksArea = 0;
    for (const CWordFragment* word : words) {
        const CSRect& wordRect = word->GetRect();
        if (!reach.IncludesRect(wordRect))
            continue;
        if (word->GetQuality() >= textQuality) {
            textArea += wordRect.Area();
        } else if (std::max(wordRect.Width(), wordRect.Height()) >= textHeight) {
            doubtfulArea += wordRect.Area();
            if (word->GetQuality() <= markQuality)
                marksArea += wordRect.Area();
        }
    }
    // With marks of 400 pixels and text of 1500, a standard page passes, since 1500 is at most
    // 2000, and another page fails.
    return doubtfulArea != 0 && textArea <= (isStandardPage ? 5 : 1) * marksArea;
}

// The second merge is needed because locateAxes enlarges the charts, which may then overlap, and
// gives them the axes that ShouldMergeCharts compares.
void CGraphicChartsExtractor::GrowAndMergeCharts() {
    CSpecialChartsExtractor::GrowAndMergeCharts();
    for (const Kst::CPtr<CChart>& chart : charts)
        locateAxes(Kst::ClassCast<CGraphicChart>(chart));
    MergeOverlappingCharts();
}

void CGraphicChartsExtractor::locateAxes(CGraphicChart& chart) {
    const CAxisLocator locator(area.Ptr(), extractedObjects.Ptr(), lines.Ptr(), textHeight);
    // Separators are searched for only if the chart has no axis yet, so axes set earlier are kept.
    // The pointers start as null, and setAxis skips a side for which nothing was found.
    if (!chart.GetAxes().HasAnyAxis()) {
        const CBlackSeparator* left = nullptr;
        const CBlackSeparator* top = nullptr;
        const CBlackSeparator* bottom = nullptr;
        locator.FindAxisSeparators(chart.GetRect(), left, top, bottom);
        const auto setAxis = [&chart](int side, const CBlackSeparator* separator) {
            if (separator == nullptr)
                return;
            CChartAxis axis;
            axis.Rect = separator->GetRect();
            axis.IsVertical = IsVerticalSide(side);
            axis.FinderFlag = true;
            chart.SetAxis(side, axis);
        };
        setAxis(CS_Left, left);
        setAxis(CS_Bottom, bottom);
        setAxis(CS_Top, top);
    }
    locator.LocateAxesTexts(chart);
    // The chart takes in the axis texts before the labels are sought, so that the search starts
    // from the enlarged chart.
    GrowChart(chart);
    bool isAnyFound = locator.LocateVerticalAxisLabels(chart, true);
    // The compound assignment always evaluates its right side, so all four searches run even after
    // one has succeeded.
    isAnyFound |= locator.LocateVerticalAxisLabels(chart, false);
    isAnyFound |= locator.LocateHorizontalAxisLabels(chart, false);
    isAnyFound |= locator.LocateHorizontalAxisLabels(chart, true);
    if (isAnyFound)
        GrowChart(chart);
    GrowChart(chart);
}

// Charts merge when one lies nearly inside the other, or when they stand side by side with the same axes.
bool CGraphicChartsExtractor::ShouldMergeCharts(const CChart& a, const CChart& b) const {
    const CSRect& rectA = a.GetRect();
    const CSRect& rectB = b.GetRect();
    if (!DoRectsOverlap(InflatedRect(rectA, textHeight / 8), rectB))
        return false;
    // For charts of 100 by 100 and 300 by 300 an overlap above 7500 pixels is enough, whatever
    // their axes.
    if (IntersectRects(rectA, rectB).Area() > 3 * std::min(rectA.Area(), rectB.Area()) / 4)
        return true;
    const CChartAxes& axesA = Kst::ClassCast<const CGraphicChart>(&a).GetAxes();
    const CChartAxes& axesB = Kst::ClassCast<const CGraphicChart>(&b).GetAxes();
    // Only a side on which both charts have an axis can object. Neighbours that have no such side
    // in common therefore merge.
    for (int side = 0; side < CS_Count; side++) {
        const CChartAxis& axis = axesA.Axes[side];
        if (axis.IsPresent() && axesB.Axes[side].IsPresent() && axis.IsDifferent(axesB.Axes[side]))
            return false;
    }
    return true;
}

// Takes the better of the general rating and the one for drawings, and skips the second when the
// first is already the best possible.
CQuality CGraphicChartsExtractor::CalculateWordQuality(const CWordFragment& word, const CChart& chart) const {
    const CQuality quality = CSpecialChartsExtractor::CalculateWordQuality(word, chart);
    return quality == CQuality::BestQuality ? quality : std::max(quality, calculateGraphicWordQuality(word, chart));
}

// Rates whether the word is a piece of the drawing: larger than text and with thin strokes.
CQuality CGraphicChartsExtractor::calculateGraphicWordQuality(const CWordFragment& word, const CChart& chart) const {
    const CSRect& rect = word.GetRect();
    const int height = getTextHeight(chart);
    const CQuality sizeQuality = RisingQuality(std::max(rect.Width(), rect.Height()), {height, 2 * height});
    if (sizeQuality <= CQuality::WorstQuality)
        return CQuality::WorstQuality;
    if (isDigitalPage)
        return (word.IsXPicture() ? CQuality(819) : CQuality::BestQuality) * sizeQuality;
    const int unit = ConvertPointsToPixels(8, resolution);
    // The stroke thickness allowed grows with the shorter side of the word, within limits. With a
    // unit of 18 and a text height of 20, a side of 80 allows 36, while a side of 10 gives 4 and
    // is raised to the minimum of 12; the maximum is 54.
    const int thickness = std::min(rect.Width(), rect.Height()) * unit / (2 * height);
    return calculateThinStrokeQuality(word, std::max(2 * unit / 3, std::min(3 * unit, thickness))) * sizeQuality;
}

}
