/*
 * Looks for the title strip at the top of a window frame in three ways: an inverted zone inside
 * the box, an inverted zone just above it, and a black rule or sharp gradient edge that closes the
 * strip off. The zone above is a yes-or-no test; the other two multiply fuzzy qualities, so one
 * failed condition sinks a candidate. A strip can then go to RateControls and RateTextCoverage,
 * which judge what it holds, and the IsFilled flag of FindBySeparators is what RateControls needs
 * to choose between light marks in the raster and words. Calls share just the area and the height
 * ranges and change neither, so their order is free.
 */
#include "Finders/Pictures/Screenshots/ScreenshotHeaderFinder.h"

#include "Finders/Pictures/Screenshots/ScreenshotsArea.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <ImageWrapper.h>
#include <IntervalTools.h>
#include <PageAreas.h>
#include <QualityRamps.h>
#include <RasterInfo.h>
#include <RectTools.h>
#include <RleRows.h>
#include <WordFragment.h>

namespace Folian {

namespace {

const CQuality MinZoneQuality = 512;
// Words rated below this count as ink of a dark band instead of as text.
const CQuality MaxBadWordQuality = 385;
const CQuality EdgeQuality = 768; // of every edge that is taken at all
// findBottom samples rows this far apart, so the row it answers can lie up to two rows below the
// real change.
constexpr int RowsStep = 3;

// The four numbers bound a trapezoid: quality rises between the first two and falls between the
// last two. With a text height of 20 and a gap of 5 they are 2, 5, 50 and 101, so a strip of 5 to
// 50 rows gets full marks.
CFuzzyIntervalBase<int> makeHeights(const CScreenshotsArea& area) {
    const int gap = area.ToPixels(4) + 1;
    const int height = area.TextHeight + gap;
    return {gap / 2, gap, 2 * height, 4 * height + 1};
}

int getCommonLength(const CSRect& a, const CSRect& b) {
    return GetCommonLength({a.Left, a.Right}, {b.Left, b.Right});
}

}

// The area is held by reference and must outlive the finder. The height ranges are computed once
// here, so a later change of TextHeight would reach the other limits but not RateHeight.
CScreenshotHeaderFinder::CScreenshotHeaderFinder(const CScreenshotsArea& area)
    : area(area), heights(makeHeights(area)) {
}

CScreenshotHeaderFinder::CZoneHeader CScreenshotHeaderFinder::FindZoneInBox(const CSRect& box) const {
    // The strip stops TallLimit above the bottom of the box, to leave room for a body under the
    // header.
    const CSRect strip(
        box.Left, box.Top, box.Right, std::min(box.Bottom - area.TallLimit, box.Top + 3 * area.TextHeight));
    auto zones = area.ExtractedObjects.GetInvertedZones().FindInRect(strip);
    // Zone stays null when no candidate rates above MinZoneQuality, so test it before using the
    // result.
    CZoneHeader header;
    for (const CInvertedZone* zone : zones) {
        const CQuality quality = rateZone(box, zone->GetRect());
        if (quality > MinZoneQuality)
            header = {zone, quality};
    }
    return header;
}

// The zone must start near the top of the box and leave more than TallLimit rows below it.
// Synthetic source images get the tighter tolerance.
CQuality CScreenshotHeaderFinder::rateZone(const CSRect& box, const CSRect& zone) const {
    const int tolerance = area.PageObjects->IsSourceImageSynthetic() ? area.ToPixels(2) + 3 : area.ToPixels(5) + 4;
    if (std::abs(zone.Top - box.Top) >= tolerance || zone.Bottom + area.TallLimit >= box.Bottom)
        return CQuality::WorstQuality;
    // The differences are signed: a zone that ends inside the box gives a negative number and
    // loses nothing, while one that sticks out loses quality over about one text height.
    const CQualityRange<long long> overhang{0, area.TextHeight + 1};
    return FallingQuality(zone.Right - box.Right, overhang) * FallingQuality(box.Left - zone.Left, overhang) *
        RateHeight(zone.Height());
}

// Serves frames whose box begins under the title strip. With a text height of 20 and ToPixels(3)
// equal to 3 the tolerance is 14, so the bottom and both sides of the zone may be off by at most
// 13 pixels. The first zone that fits is taken.
const CInvertedZone* CScreenshotHeaderFinder::FindZoneAboveBox(const CSRect& box) const {
    const int tolerance = area.TextHeight / 2 + 1 + area.ToPixels(3);
    Kst::CArray<const CInvertedZone*> zones;
    area.ExtractedObjects.GetInvertedZones().GetObjectsIntersectingRect(
        {box.Left, box.Top - tolerance, box.Right, box.Top}, zones);
    const auto isHeader = [&](const CInvertedZone* zone) {
        const CSRect& rect = zone->GetRect();
        return !zone->HasFreeShape() && rect.Height() < 6 * area.TextHeight &&
            std::abs(rect.Bottom - box.Top) < tolerance && std::abs(rect.Right - box.Right) < tolerance &&
            std::abs(rect.Left - box.Left) < tolerance;
    };
    const auto found = std::ranges::find_if(zones, isHeader);
    return found != zones.end() ? *found : nullptr;
}

std::optional<CScreenshotHeaderFinder::CSeparatorHeader> CScreenshotHeaderFinder::FindBySeparators(
    const CSRect& box) const {
    const CSRect strip(box.Left, box.Top, box.Right,
        std::min(box.Bottom - area.TallLimit, box.Top + 1 + area.ToPixels(12) + 2 * area.TextHeight));
    // Separators that cross the top or bottom of the box belong to something larger than this
    // frame, so they must go before the rating.
    const auto isOutsideRows = [&box](const CPageSeparator* separator) {
        return separator->GetTop() < box.Top || separator->GetBottom() > box.Bottom;
    };
    auto rules = area.ExtractedObjects.GetHorzBlackSeparators().FindInRect(strip);
    RemoveIf(rules, isOutsideRows);
    auto edges = area.ExtractedObjects.GetHorzGradientSeparators().FindInRect(strip);
    RemoveIf(edges, isOutsideRows);

    CSeparatorHeader header{0, CQuality::WorstQuality, false};
    const CBlackSeparator* bestRule = nullptr;
    for (const CBlackSeparator* rule : rules) {
        bool isFilled = false;
        const CQuality quality = rateBlackSeparator(box, *rule, isFilled);
        if (quality > header.Quality) {
            bestRule = rule;
            header = {0, quality, isFilled};
        }
    }
    // Edges compete with the quality the best rule has reached and must beat it strictly, so a tie
    // goes to the rule. A winning edge also clears the IsFilled flag that the rule had set.
    const CGradientSeparator* bestEdge = nullptr;
    for (const CGradientSeparator* edge : edges) {
        const CQuality quality = area.IsSharpEdge(*edge) ? rateEdge(box, *edge) : CQuality::WorstQuality;
        if (quality > header.Quality) {
            bestEdge = edge;
            header = {0, quality, false};
        }
    }
    // A non-null bestEdge means that it beat every rule, so it has to be tested first. Bottom was
    // a placeholder 0 until here.
    if (bestEdge != nullptr)
        header.Bottom = (bestEdge->GetTop() + bestEdge->GetBottom()) / 2;
    else if (bestRule != nullptr)
        header.Bottom = findBottom(box, *bestRule);
    else
        return std::nullopt;

    // A band may have been taken for thick rules and badly read words.
    const int height = header.Bottom - box.Top;
    if (!header.IsFilled && height > 3 * area.TextHeight / 4) {
        const CSRect headerRect(box.Left, box.Top, box.Right, header.Bottom);
        long long ink = countBadlyReadInk(headerRect);
        // Thick rules are added only once badly read words cover over 1% of the strip, so rules
        // alone can't turn it into a band here. For a strip of 400 by 30 the words need more than
        // 120 pixels, and words and rules together more than 6000.
        if (100 * ink > headerRect.Area()) {
            for (const CBlackSeparator* rule : rules) {
                if (rule->GetRect().Height() > height / 2)
                    ink += IntersectRects(rule->GetRect(), headerRect).Area();
            }
            header.IsFilled = ink > headerRect.Area() / 2;
        }
    }
    return header;
}

CQuality CScreenshotHeaderFinder::rateBlackSeparator(
    const CSRect& box, const CBlackSeparator& separator, bool& isFilled) const {
    const CSRect& rect = separator.GetRect();
    const int textHeight = area.TextHeight;
    const int width = box.Width();
    const CQualityRange<long long> overhang{textHeight / 2, 2 * textHeight + 1};
    const CQuality endsQuality =
        FallingQuality(rect.Right - box.Right, overhang) * FallingQuality(box.Left - rect.Left, overhang);
    // A rule at the very top is rated by its own thickness, as it may be the whole header. A thin
    // frame line thus fails in RateHeight, while a thick band passes.
    if (rect.Top < box.Top + area.ToPixels(1) + 1) { // the top edge of the frame
        isFilled = rect.Width() > width / 2 && rect.Height() > textHeight;
        return endsQuality * RateHeight(rect.Height());
    }
    // Lower down, the rule closes the strip, so the height runs from the top of the box to the
    // bottom of the rule. At a height of 30, a rule of 21 rows passes the limit of 20 and makes
    // the strip filled.
    const int height = rect.Bottom - box.Top;
    isFilled = rect.Height() > 2 * height / 3;
    const CQuality lengthQuality =
        RisingQuality(getCommonLength(rect, box), {width / 4 - textHeight, width - textHeight});
    const CQuality quality = separator.GetQuality();
    return (quality | quality) * ((lengthQuality | lengthQuality) * endsQuality) * RateHeight(height);
}

CQuality CScreenshotHeaderFinder::rateEdge(const CSRect& box, const CGradientSeparator& edge) const {
    const int width = box.Width();
    const int textHeight = area.TextHeight;
    // The maximum matters in narrow boxes. With a width of 60, a text height of 20 and ToPixels(1)
    // equal to 1, the range would end at 19, and an edge over a third of the box would get full
    // marks; it ends at 31 instead.
    const CQuality lengthQuality = RisingQuality(getCommonLength(edge.GetRect(), box),
        {width / 2 - 2 * textHeight - 1, std::max(width / 2 + 1, width - 2 * textHeight - area.ToPixels(1))});
    const CQuality quality = edge.GetQuality();
    return ((quality | quality) | EdgeQuality) * lengthQuality * RateHeight(edge.GetBottom() - box.Top);
}

// Answers where the header ends: in the middle of the rule, or where the band that the rule belongs to ends.
int CScreenshotHeaderFinder::findBottom(const CSRect& box, const CBlackSeparator& separator) const {
    const CSRect& rect = separator.GetRect();
    // A rule thinner than this can't be a band, so its middle will do and the raster needn't be
    // read.
    const int minThickness = (heights.SupportBegin + heights.CoreBegin + 1) / 4;
    int bottom = (rect.Top + rect.Bottom) / 2;
    if (rect.Height() < minThickness || box.IsEmpty())
        return bottom;
    const Kst::CPtr<Image::IRLEImageReader> reader = GetRleImageReader(*area.ExtractedObjects.GetRunLengthImage());
    // The scan starts below the top frame line, as the first row read is the reference for all
    // later ones.
    const int from = std::max({box.Top + minThickness, rect.Top - 7, 0});
    const int to = std::min({box.Bottom - 1, rect.Bottom + 7, box.Top + heights.SupportEnd});
    int firstLength = -1;
    int maxDifference = 0;
    for (int y = from; y < to; y += RowsStep) {
        const int length = SumBlackInRange(reader->GetRow(y), 1, box.Left, box.Right);
        if (firstLength == -1)
            firstLength = length;
        // The bottom is the row whose black length differs most from the first row. If a band has
        // 380 black pixels in row 102 and row 129 has 10, the difference of 370 exceeds half of a
        // 400 wide box and ends the scan at 129. If nothing differs, the middle of the rule stays.
        const int difference = std::abs(length - firstLength);
        if (difference > maxDifference) {
            maxDifference = difference;
            bottom = y;
        }
        if (difference > box.Width() / 2)
            break;
    }
    return bottom;
}

long long CScreenshotHeaderFinder::countBadlyReadInk(const CSRect& header) const {
    auto words = area.ExtractedObjects.GetWordFragments().FindInRect(header);
    long long ink = 0;
    for (const CWordFragment* word : words) {
        const CSRect& rect = word->GetRect();
        const int tolerance = rect.Height() / 4 + 1;
        if (word->GetRasterInfo() != nullptr && word->GetQuality() < MaxBadWordQuality &&
            header.Left <= rect.Left + 1 && rect.Right - 1 <= header.Right && header.Top <= rect.Top + tolerance &&
            rect.Bottom - tolerance <= header.Bottom) {
            // BlackPixels counts the whole word, which may reach past the header by the tolerance,
            // so the overlap area caps it.
            const long long pixels = word->GetRasterInfo()->BlackPixels;
            ink += std::min(IntersectRects(rect, header).Area(), pixels);
        }
    }
    return ink;
}

// Looks from the right for a mark near the end of the strip with much white at its left.
CQuality CScreenshotHeaderFinder::RateControls(const CSRect& header, bool isFilled) const {
    const int textHeight = area.TextHeight;
    const int markSize = std::min(header.Height(), textHeight);
    const int searchWidth = 2 * textHeight + 1 + markSize;
    // Without this check the search below would start at a negative column.
    if (header.Width() < searchWidth)
        return CQuality::WorstQuality;
    const int farDistance = 3 * (3 * textHeight + header.Height()) + 1;
    const int maxDistance = 6 * (3 * textHeight + header.Height()) + 1;
    const int speck = area.ToPixels(1) + 1;

    const Kst::CArray<int> profile = getMarksProfile(header, isFilled);
    const int size = profile.Size();
    // At first this is the highest column near the right end, not yet the end of a gap; the loop
    // moves it to real gaps.
    int gapEnd = FindMaxIndex(profile.GetPtr(), size - searchWidth, size);
    if (profile[gapEnd] <= speck)
        return CQuality::WorstQuality;
    CQuality best = CQuality::WorstQuality;
    int mark = FindLastNotLess(profile.GetPtr(), 0, gapEnd, speck + 1);
    // Each turn rates the white between mark and gapEnd, then steps to the next gap on the left.
    // White with no mark at its left isn't rated. With a text height of 20 and a 401 column
    // profile, marks starting at column 370 and a title ending at 150 give a distance of 32 and a
    // gap of 219, both enough for full marks.
    while (gapEnd > size - maxDistance && mark >= 0) {
        const int distance = size - gapEnd;
        const CQuality quality = RisingQuality(distance, {markSize / 4 - 1, markSize - 1}) *
            FallingQuality(distance, {farDistance, maxDistance}) *
            RisingQuality(gapEnd - mark, {(2 * textHeight + 1) / 2 + 1, 2 * textHeight + 2});
        best = std::max(best, quality);
        if (mark == 0)
            break;
        gapEnd = FindLastNotGreater(profile.GetPtr(), 0, mark, speck);
        if (gapEnd <= (2 * textHeight + 1) / 2)
            break;
        mark = FindLastNotLess(profile.GetPtr(), 0, gapEnd, speck + 1);
    }
    return best;
}

// Answers the height of the marks in each column, and a last column without any.
Kst::CArray<int> CScreenshotHeaderFinder::getMarksProfile(const CSRect& header, bool isFilled) const {
    Kst::CArray<int> profile;
    profile.SetSize(header.Width() + 1);
    // Records just the changes at both ends; the running sum at the end turns them into heights. A
    // height of 12 from column 5 to 9 yields 12 in columns 5 to 8. Clamping makes a run wholly
    // outside the header cancel itself, and as the changes balance, the last column ends at 0.
    const auto add = [&](int from, int to, int height) {
        profile[std::clamp(from - header.Left, 0, header.Width())] += height;
        profile[std::clamp(to - header.Left, 0, header.Width())] -= height;
    };
    if (isFilled) {
        const Kst::CPtr<Image::IRLEImageReader> reader = GetRleImageReader(*area.ExtractedObjects.GetRunLengthImage());
        // Reads the middle half of the rows, 110 to 129 for a header from 100 to 140, to keep
        // clear of the band's borders. Each row adds 1 everywhere and takes it back under black
        // runs, which leaves the count of white pixels.
        for (int y = (3 * header.Top + header.Bottom) / 4; y < (header.Top + 3 * header.Bottom) / 4; y++) {
            add(header.Left, header.Right, 1);
            for (const Image::CRleRun* run = reader->GetRow(y); !IsRleRowEnd(*run); run++)
                add(run->Start, run->End, -1);
        }
    } else {
        CSRect innerRect = header;
        innerRect.DeflateRect(area.ToPixels(1));
        auto words = area.ExtractedObjects.GetWordFragments().FindInRect(header);
        for (const CWordFragment* word : words) {
            // A word that covers nearly the whole header is likely its frame, and would fill every
            // gap in the profile.
            if (!word->GetRect().IncludesRect(innerRect))
                add(word->GetLeft(), word->GetRight(), word->GetRect().Height());
        }
    }
    AccumulateInPlace(profile.GetPtr(), 0, profile.Size());
    return profile;
}

// Lines are cut to the header and merged, so overlapping ones count once: 0 to 100 and 50 to 200
// cover 200 columns. The added 1 keeps the divisor above zero for a header without width.
CQuality CScreenshotHeaderFinder::RateTextCoverage(const CSRect& header) const {
    auto lines = area.ExtractedObjects.GetLineFragments().FindInRect(header);
    Kst::CArray<CShortInterval> extents;
    for (const CLineFragment* line : lines)
        extents.Add({std::max<int>(line->GetLeft(), header.Left), std::min<int>(line->GetRight(), header.Right)});
    MergeIntervals(extents, 0);
    return CQuality(CalculateIntervalsLength(extents), header.Width() + 1) * 512;
}

}
