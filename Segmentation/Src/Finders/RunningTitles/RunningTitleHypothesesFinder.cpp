/*
 * Finds the running titles at the top and bottom of a page area and rates them step by step. The
 * constructor gathers what the rating needs into one shared data object: white separators, tables
 * and boxes. Find collects candidates for both sides, joins neighbours and then alternates between
 * lowering qualities and dropping weak titles, so the later and more comparative steps see fewer
 * false ones. The region without titles is made from the same data and takes the lists of titles
 * that the caller passes in.
 */
#include "Finders/RunningTitles/RunningTitleHypothesesFinder.h"
#include "Finders/RunningTitles/AreaWithoutTitles.h"
#include "Finders/RunningTitles/TitleCandidates.h"
#include "Finders/RunningTitles/TitleSideGaps.h"
#include "Finders/RunningTitles/TitlesJoining.h"
#include "Finders/RunningTitles/TitlesRemoval.h"
#include "Finders/RunningTitles/TitleSurroundings.h"
#include "Finders/Tables/TableHypothesesFinder.h"
#include <algorithm>
#include <Histogram.h>
#include <LanguageKind.h>
#include <PageKind.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <TableHypothesesFinderParams.h>

namespace Folian {

namespace {

const Kst::rational MinSeparatorShareInArea(3, 4);
constexpr int MaxCjkWhiteSeparatorsCount = 10; // more of them stand between the signs of the text
constexpr CQuality WorstSizeQuality = 768;

// Calculates the median of the titles' line heights. Each title counts by its rows.
int calculateMedianLineHeight(const CHorzRunningTitleHypotheses& titles) {
    Kst::CArray<CWeightedValue> heights;
    // A title of several rows weighs more than a single line. Heights of 20 with one row and 30
    // with three rows give 30.
    for (const Kst::CPtr<CHorzRunningTitleHypothesis>& title : titles)
        heights.Add({title->GetAverageLineHeight(), title->GetRowsCount()});
    return CalculateWeightedMedian(heights);
}

}

CRunningTitleHypothesesFinder::CRunningTitleHypothesesFinder(const Image::IRegion* area, const CLineFragments* lines,
    const Kst::CArray<CSeparatorsBox>& separatorsBoxes, Scrivo::IPageObjects* pageObjects) {
    data.Area = area;
    data.AreaRect = CSRect(area->GetBoundingRect());
    data.ExtractedObjects = pageObjects->GetExtractedObjects();
    data.PageInfo = pageObjects->GetPageInfo();
    data.Lines = lines;
    data.IsCjk = IsCjkLanguageKind(data.PageInfo->GetLanguageKind());
    data.IsDigitalPage = IsDigitalPage(*data.PageInfo);
    data.HasTextLayer = pageObjects->GetTextLayer() != nullptr;
    // Both calls read the data set above: the area, the lines and the kind of language. They must
    // stay at the end.
    collectWhiteSeparators();
    findFrames(separatorsBoxes, pageObjects);
}

CRunningTitleHypothesesFinder::~CRunningTitleHypothesesFinder() = default;

void CRunningTitleHypothesesFinder::collectWhiteSeparators() {
    auto separators = data.ExtractedObjects->GetVertWhiteSeparators().FindInRect<CWhiteSeparator>(data.AreaRect);
    Kst::CFastArray<CWhiteSeparator*, 64> ownSeparators;
    for (CWhiteSeparator* separator : separators) {
        const CSRect& rect = separator->GetRect();
        // A separator of 10 by 400 needs at least 3000 of its 4000 pixels inside the area, because
        // the region may have holes or steps that its bounding rectangle does not show.
        if (data.Area->GetPixelCountInRect(rect) >= MinSeparatorShareInArea * rect.Area())
            ownSeparators.Add(separator);
    }
    // The separators are then left out altogether, not just those above the limit. Only separators
    // that lie in the area count towards it.
    if (data.IsCjk && ownSeparators.Size() > MaxCjkWhiteSeparatorsCount)
        return;
    for (CWhiteSeparator* separator : ownSeparators)
        data.WhiteSeparators.AddObject(separator);
}

void CRunningTitleHypothesesFinder::findFrames(
    const Kst::CArray<CSeparatorsBox>& separatorsBoxes, Scrivo::IPageObjects* pageObjects) {
    CTableHypothesesFinder tablesFinder(data.Area.Ptr(), pageObjects);
    tablesFinder.GetParams().SetSeparatorTablesOnly(data.IsCjk);
    Kst::CArray<CTableSplitLine> tables;
    tablesFinder.FindHypotheses(tables);
    for (const CTableSplitLine& table : tables) {
        // A frame round a single line may belong to a title, so it must not be kept as a table
        // that counts against that title. The same holds for the boxes below.
        if (!framesSingleLine(table.Rect))
            data.TableHypotheses.Add(table);
    }
    for (const CSeparatorsBox& box : separatorsBoxes) {
        if (!framesSingleLine(box.Rect))
            data.SeparatorsBoxes.Add(box.Rect);
    }
}

// Whether the rectangle holds no more than one line, as the frame of a title does.
bool CRunningTitleHypothesesFinder::framesSingleLine(const CSRect& rect) const {
    auto lines = data.Lines->FindInRect(rect);
    const CLineFragment* innerLine = nullptr;
    for (const CLineFragment* line : lines) {
        // Lines that only reach into the rectangle are not counted.
        if (!rect.IncludesRect(line->GetRect()))
            continue;
        if (innerLine != nullptr)
            return false;
        innerLine = line;
    }
    // An empty frame is no title's frame and therefore stays among the tables or boxes.
    if (innerLine == nullptr)
        return false;
    CSRect frameInside = rect;
    // The line must fill the frame up to a margin of its own height. In a frame of 500 by 50 a
    // line of height 20 has to cover columns 20 to 480 and rows 20 to 30. In a frame 100 high it
    // would have to cover rows 20 to 80, which it cannot.
    frameInside.DeflateRect(innerLine->GetRect().Height());
    return innerLine->GetRect().IncludesRect(frameInside);
}

void CRunningTitleHypothesesFinder::Find(
    CHorzRunningTitleHypotheses& topTitles, CHorzRunningTitleHypotheses& bottomTitles) {
    topTitles.DeleteAll();
    bottomTitles.DeleteAll();
    const auto forBoth = [&](const auto& action) {
        action(topTitles);
        action(bottomTitles);
    };
    const auto forEachTitle = [&](const auto& action) {
        forBoth([&](const CHorzRunningTitleHypotheses& titles) {
            for (const Kst::CPtr<CHorzRunningTitleHypothesis>& title : titles)
                action(data, *title);
        });
    };
    const auto dropWeakTitles = [this](CHorzRunningTitleHypotheses& titles) { DropWeakTitles(data, titles); };

    CollectTopTitles(data, topTitles);
    CollectBottomTitles(data, bottomTitles);
    // Neighbours are joined before anything is rated, so that the ratings apply to whole titles
    // and not to their pieces.
    forBoth([this](CHorzRunningTitleHypotheses& titles) { JoinNeighbouringTitles(data, titles); });
    RateSideGaps(data, topTitles, bottomTitles);
    forEachTitle(PenalizeNoiseWords);
    forBoth([this](const CHorzRunningTitleHypotheses& titles) { PenalizeTablesAndBoxes(data, titles); });
    forBoth(dropWeakTitles);
    // Weak titles must be gone by now, since the median line height is taken over all titles of
    // the side and false ones would shift it.
    forBoth([this](const CHorzRunningTitleHypotheses& titles) { penalizeNeighbourLines(titles); });
    forBoth([this](CHorzRunningTitleHypotheses& titles) { DropFieldLines(data, titles); });
    forBoth(dropWeakTitles);
    forEachTitle(PenalizeMarginLines);
    forBoth(dropWeakTitles);
    // Titles that stand one behind the other are compared last, when the qualities have had all
    // their penalties.
    DropStackedTitles(data, true, topTitles);
    DropStackedTitles(data, false, bottomTitles);
}

void CRunningTitleHypothesesFinder::penalizeNeighbourLines(const CHorzRunningTitleHypotheses& titles) const {
    if (titles.IsEmpty())
        return;
    // Calculated once for the side, so that each title is judged by the same height. Without
    // titles there would be no median, hence the return above.
    const int lineHeight = calculateMedianLineHeight(titles);
    for (int i = titles.Size() - 1; i >= 0; i--)
        PenalizeNeighbourLines(data, lineHeight, *titles[i]);
}

Kst::CPtr<Image::IRegion> CRunningTitleHypothesesFinder::CreateRegionWithoutTitles(
    const CHorzRunningTitleHypotheses& topTitles, const CHorzRunningTitleHypotheses& bottomTitles) {
    // The call fills the set of used lines in the shared data, which is why this method is not
    // const.
    return CreateAreaWithoutTitles(data, topTitles, bottomTitles);
}

CQuality CalculateTitleSizeQuality(const CSRect& rect, int good, int bad) {
    // The longer side decides, so rectangles of 300 by 40 and 40 by 300 get the same quality.
    return FallingQuality(std::max(rect.Width(), rect.Height()), {good, bad}) | WorstSizeQuality;
}

}
