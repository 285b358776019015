/*
 * Rates three signs that a rectangle on a page is a program window: how fully separators cover its
 * sides, how text lines lie in it, and how dark its background is. Text is rated by adding up
 * weighted masses line by line and turning the sums into qualities at the end. The background is
 * sampled in bands cut clear of inverted zones. The grey levels go through a cache of the current
 * thread, which must be created before the calls that are to profit from it; without one the
 * samples are measured afresh.
 */
#include "Finders/Pictures/Screenshots/ScreenshotMeasures.h"

#include "Finders/Pictures/Screenshots/ScreenshotsArea.h"
#include <algorithm>
#include <climits>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <ImageWrapper.h>
#include <IntervalTools.h>
#include <LanguageKind.h>
#include <Map.h>
#include <MemoryManagers.h>
#include <PageAreas.h>
#include <PageInfo.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <Rounding.h>
#include <TextExtents.h>
#include <utility>
#include <WordFragment.h>

namespace Folian {

namespace {

const CQuality SoftSideQuality = 768; // of a side without separators
const CQuality MinImageTextQuality = 682;

// Masses are 64-bit products while the ramp takes an int, so the mass is cut to the range of int
// instead of wrapping round.
CQuality rateMass(long long mass, const CQualityRange<long long>& range) {
    return FallingQuality(static_cast<int>(std::clamp<long long>(mass, INT_MIN, INT_MAX)), range);
}

// Shares of an area that text may fill: fully good up to the first, impossible from the second on.
struct CShares {
    Kst::rational Good;
    Kst::rational Bad;

    // The limits grow with the area: for shares of 1/8 and 2/5 and an area of 80000 pixels, a mass
    // up to 10000 is fully good and one from 32000 on is impossible.
    CQuality Rate(long long textMass, long long areaSize) const {
        return rateMass(textMass, {(Good * areaSize).Round(), (Bad * areaSize).Round()});
    }
};
struct CTextShares {
    CShares Box;
    CShares DocumentImage;
    CShares Header;
};
const CTextShares PlainLanguageShares{
    {Kst::rational::FromDouble(0.01887512461599575), Kst::rational::FromDouble(0.4051241012627351)},
    {Kst::rational::FromDouble(0.2162063755546336), Kst::rational::FromDouble(0.892629885618535)},
    {Kst::rational::FromDouble(0.6279896535916655), Kst::rational::FromDouble(0.9007692316643396)}};
const CTextShares IntricateLanguageShares{
    {Kst::rational(1, 8), Kst::rational(2, 5)}, {Kst::rational(1, 4), Kst::rational(3, 4)}, {Kst::rational(1, 2), 1}};

// Rates the gaps between the separators of a side, projected on the extent of that side. With an
// extent of 0 to 100 and separators over 0 to 40 and 60 to 100, the runs leave gaps of 0 and 20,
// and the 20 is rated on a ramp from 1 to 51.
CQuality calculateSideQuality(const CSeparatorsBoxSide& side, const CShortInterval& extent, bool isVertical) {
    if (side.Separators.IsEmpty())
        return SoftSideQuality;
    const int length = extent.Length();
    Kst::CArray<int> coverage;
    // The extra element takes the decrement of separators that reach the very end of the extent.
    coverage.SetSize(length + 1);
    for (const CSeparatorVariant& separator : side.Separators) {
        const CShortInterval part = GetExtentAlong(separator.GetRect(), isVertical);
        // Separators may stick out beyond the corners. One that lies wholly outside gets the same
        // index for both ends, so that its two entries cancel out.
        const int begin = std::clamp(part.Begin - extent.Begin, 0, length);
        coverage[begin]++;
        coverage[std::max(begin, std::clamp(part.End - extent.Begin, 0, length))]--;
    }
    // Turns the steps up and down into the number of separators over each pixel.
    AccumulateInPlace(coverage.GetPtr(), 0, coverage.Size());

    Kst::CArray<CShortInterval> runs;
    FindNonZeroRuns(coverage.GetPtr(), 0, length, runs);
    CQuality quality = CQuality::BestQuality;
    int end = 0;
    for (const CShortInterval& run : runs) { // what is missing after the last one is not rated
        quality = quality * FallingQuality(run.Begin - end, {1, length / 2 + 1});
        end = run.End;
    }
    return quality | SoftSideQuality;
}

// Sums over the text lines of a window. Masses are areas, weighted with how sure the text is.
class CTextMeasurer {
public:
    CTextMeasurer(const CScreenshotsArea& area, const CSRect& screenshot, int headerBottom, const CSeparatorsBox& box,
        bool isDocumentImage)
        : area(area),
          screenshot(screenshot),
          headerBottom(headerBottom),
          box(box),
          isDocumentImage(isDocumentImage),
          gapShare(IsRichDiacriticsLanguageKind(area.PageObjects->GetPageInfo()->GetLanguageKind()) ? 4 : 2) {}

    CScreenshotText Measure();

private:
    const CScreenshotsArea& area;
    const CSRect& screenshot;
    const int headerBottom;
    const CSeparatorsBox& box;
    const bool isDocumentImage;
    const int gapShare;

    CQuality quality = CQuality::BestQuality;
    long long textMass = 0;
    long long noiseMass = 0; // not above 0
    long long heightsWeight = 0;
    long long imageTextMass = 0;
    long long headerMass = 0;
    long long marginMass = 0;

    void addLine(const CLineFragment& line);
    void rateLineAcrossFrame(const CLineFragment& line, const CSRect& common, CQuality lineQuality);
    bool isAtOpenSide(const CSRect& line) const;
    bool isTextOfImage(const CLineFragment& line) const;
};

// Limits depend on the sizes of header and body, so the sums are completed before they are rated.
// The sums are kept in the object and not reset, so one measurer serves for one call.
CScreenshotText CTextMeasurer::Measure() {
    auto lines = area.GetLines().FindInRect(screenshot);
    for (const CLineFragment* line : lines)
        addLine(*line);

    const CTextShares& shares = area.IsPlainLanguage() ? PlainLanguageShares : IntricateLanguageShares;
    // The cast comes before the product, and a header bottom above the frame counts as no header.
    const long long headerSize =
        static_cast<long long>(std::max(headerBottom - screenshot.Top, 0)) * screenshot.Width();
    const long long bodySize = std::max(screenshot.Area() - headerSize, 0LL);
    // The noise is not above 0, so unlikely text makes up for some of the sure text, and the sum
    // may even be negative.
    quality = quality * (isDocumentImage ? shares.DocumentImage : shares.Box).Rate(textMass + noiseMass, bodySize);
    quality = quality * rateMass(imageTextMass, {0, static_cast<int>(bodySize / 64)});
    quality = quality * shares.Header.Rate(headerMass, headerSize);
    // For a body of 300000 pixels, text that spans the window is accepted up to a mass of 30000
    // and rules the window out from 100000 on.
    quality = quality * rateMass(marginMass, {static_cast<int>(bodySize / 10), static_cast<int>(bodySize / 3)});
    // The height is a mean in which lines count by their mass over their height: two lines of mass
    // 12000 and heights 20 and 30 give 24000 / (600 + 400) = 24. Without a line that counts, the
    // text height of the area stands in.
    return {heightsWeight > 0 ? std::max(DivideRounded(textMass, heightsWeight), 1) : area.TextHeight, quality};
}

void CTextMeasurer::addLine(const CLineFragment& line) {
    const CSRect& rect = line.GetRect();
    const int textHeight = area.TextHeight;
    const CSRect common = IntersectRects(rect, screenshot);
    const CQuality lineQuality = line.GetWordFragmentsPositionQuality() * line.GetTextQuality();
    if (!screenshot.IncludesRect(rect))
        rateLineAcrossFrame(line, common, lineQuality);

    // The lower edge of the header cuts no line.
    const int rowsInHeader = GetCommonLength({rect.Top, rect.Bottom}, {screenshot.Top, headerBottom});
    // A line wholly above or wholly below the edge gives 0 here and is not rated. With a text
    // height of 20, up to 10 rows on the smaller side do no harm.
    const int smallerPart = std::min(rowsInHeader, common.Height() - rowsInHeader);
    if (smallerPart > 0) {
        // The alternative starts at 512 for a sure line and grows with the doubt, for instance to
        // 712 for a doubt of 400.
        const int doubt = GetOppositeQuality(lineQuality).ToInt();
        quality = quality *
            (FallingQuality(smallerPart, {textHeight / 2, textHeight + 1}) | CQuality(doubt + 512 - doubt / 2));
    }

    const int width = common.Width();
    const int gaps = width / gapShare;
    // A line of best quality 300 pixels wide, with a divisor of 2, gives 750 - 150 = 600, twice
    // its width; one of quality 0 gives -150. The mass passes 0 where the squared quality exceeds
    // about a fifth.
    long long mass = (lineQuality * lineQuality).Scale(2 * width + gaps) - gaps;
    if (isDocumentImage && isTextOfImage(line)) {
        mass += width;
        imageTextMass += mass;
    }
    const int rowsInBody = common.Height() - rowsInHeader;
    // Unlikely text is held against the body with double weight, but it adds nothing to the header
    // or to the typical height.
    if (mass < 1) {
        noiseMass += 2 * rowsInBody * mass;
    } else {
        textMass += rowsInBody * mass;
        heightsWeight += rowsInBody * mass / rect.Height();
        headerMass += mass * rowsInHeader;
    }

    // Text of a page beside a window hugs its sides.
    if (rowsInHeader < textHeight / 2 && mass >= 1) {
        const int third = screenshot.Width() / 3;
        // The wider of the two margins decides, so a line has to come near both sides. A line that
        // sticks out has no margin there.
        const int margin = std::max({rect.Left - screenshot.Left, screenshot.Right - rect.Right, 0});
        // For a window 600 wide and a text height of 20 the third is 200: margins up to 40 count
        // fully, one of 140 counts half, and from 240 on the line is left out.
        const int closeness = std::min(third, third + 2 * textHeight - margin);
        // Closeness is at most the third, so this test also keeps the division from a divisor of
        // 0.
        if (closeness > 0)
            marginMass += closeness * mass * common.Height() / third;
    }
}

// Lowers the quality for a line across the frame, unless only little of it lies on one side or it looks little like
// text.
void CTextMeasurer::rateLineAcrossFrame(const CLineFragment& line, const CSRect& common, CQuality lineQuality) {
    const CSRect& rect = line.GetRect();
    const int textHeight = area.TextHeight;
    // Something narrow for its height may be a stroke or an icon, so its shape adds to the doubt
    // until it is twice as wide as high.
    const CQuality shapeQuality = RisingQuality(rect.Width(), {rect.Height() / 2, 2 * rect.Height()});
    const CQuality doubt = GetOppositeQuality(shapeQuality) | GetOppositeQuality(lineQuality);
    // The smaller part counts, so a line that barely enters the frame does as little harm as one
    // that barely leaves it.
    const int width = std::min(common.Width(), rect.Width() - common.Width());
    const int rows = common.Height();
    const int rowsBeyond = rect.Height() - rows;
    // At an open side there is no separator to explain a cut, so the larger part counts. Of a line
    // with 17 rows inside and 3 beyond, 17 are rated there and 3 elsewhere; with a text height of
    // 20, where the ramp starts at 10, just the 17 lower the quality.
    const int height = isAtOpenSide(rect) ? std::max(rows, rowsBeyond) : std::min(rows, rowsBeyond);
    quality = quality * (FallingQuality(width, {textHeight / 4, 4 * textHeight + 1}) | doubt);
    quality = quality * (FallingQuality(height, {textHeight / 2, textHeight + 1}) | doubt);
}

// Relies on the rectangles of the sides, which CScreenshotOutlines::MakeBox recalculates after
// filling them. Left and right sides are not considered, and with a document image no side counts
// as open.
bool CTextMeasurer::isAtOpenSide(const CSRect& line) const {
    const auto isOpen = [&line](const CSeparatorsBoxSide& side) {
        return side.Separators.IsEmpty() && side.Rect.Intersects(line);
    };
    return !isDocumentImage && (isOpen(box.GetTopSide()) || isOpen(box.GetBottomSide()));
}

// One fully sure word that comes from an image object is enough, provided the line as a whole
// reads well.
bool CTextMeasurer::isTextOfImage(const CLineFragment& line) const {
    const auto& words = line.GetWordFragments();
    return line.GetTextQuality() >= MinImageTextQuality &&
        std::ranges::any_of(words, [](const Kst::CPtr<CWordFragment>& word) {
            return word->GetXObjectInfo() != nullptr && word->GetQuality() == CQuality::BestQuality;
        });
}

// Entries are found by comparing image pointers, so the entry holds its image to keep that address
// from passing to another one.
struct CImageLevels {
    Kst::CPtr<Image::IImage> Image;
    Kst::CMap<Kst::CRect, int> Levels; // by the place of the sample
};

// Null means that there is no cache. As each thread has its own pointer, access needs no lock.
constinit thread_local Kst::CArray<CImageLevels>* knownLevels = nullptr;

int measureLevel(Image::IImage* image, const Kst::CRect& rect) {
    const auto measure = [&] { return CalculateRegionColor(*image, *CreateRegion(rect)).Gray; };
    if (knownLevels == nullptr)
        return measure();
    auto known =
        std::ranges::find_if(*knownLevels, [image](const CImageLevels& levels) { return levels.Image == image; });
    if (known != knownLevels->end()) {
        if (const int* const level = known->Levels.Find(rect))
            return *level;
    }
    const int level = measure();
    // The cache outlives this call, so its entries come from the default memory manager and not
    // from whichever is current. The switch follows the measuring, whose temporary objects stay
    // with the current manager.
    const Kst::CMemoryManagerSwitcher switcher(Kst::GetDefaultMemoryManager());
    if (known == knownLevels->end()) {
        knownLevels->Add(CImageLevels());
        known = &knownLevels->Last();
        known->Image = image;
    }
    known->Levels.Add(rect, level);
    return level;
}

// Samples the background in places without inverted zones.
class CLevelMeasurer {
public:
    // The zones are collected once for the whole screenshot, so samples should lie within it;
    // zones outside would go unnoticed.
    CLevelMeasurer(const CScreenshotsArea& area, const CSRect& screenshot) : area(area) {
        area.ExtractedObjects.GetInvertedZones().GetObjectsIntersectingRect(screenshot, zones);
    }

    void AddSample(const CSRect& rect);
    const Kst::CArray<int>& GetLevels() const { return levels; }

private:
    const CScreenshotsArea& area;
    Kst::CArray<const CInvertedZone*> zones;
    Kst::CArray<int> levels;

    bool isLargeEnough(const CSRect& rect) const {
        // With a text height of 20 both sides of a sample need at least 5 + 17 = 22 pixels.
        return std::min(rect.Width(), rect.Height()) >= area.TextHeight / 4 + 17;
    }
    static CSRect cutZoneOff(const CSRect& zone, const CSRect& rect);
};

// Cuts the zones off one after another, each from what the previous cut left. A remainder that is
// too small is dropped silently, so there may be fewer levels than calls.
void CLevelMeasurer::AddSample(const CSRect& rect) {
    CSRect sample = rect;
    for (const CInvertedZone* zone : zones)
        sample = cutZoneOff(zone->GetRect(), sample);
    if (!isLargeEnough(sample))
        return;
    // The level is read from the page image, so the sample is converted to image coordinates,
    // which also serve as its key in the cache.
    Kst::CRect imageRect = sample;
    area.PageObjects->ConvertRectToImagePrepare(imageRect);
    area.PageObjects->ConvertRectToImage(imageRect);
    levels.Add(measureLevel(GetPageImageSource(*area.PageObjects), imageRect));
}

// Answers the largest part of the rectangle that lies all on one side of the zone; it may be empty.
CSRect CLevelMeasurer::cutZoneOff(const CSRect& zone, const CSRect& rect) {
    if (!zone.Intersects(rect))
        return rect;
    const auto getLarger = [](const CSRect& a, const CSRect& b) { return a.Area() < b.Area() ? b : a; };
    const CSRect beside =
        getLarger({rect.Left, rect.Top, zone.Left, rect.Bottom}, {zone.Right, rect.Top, rect.Right, rect.Bottom});
    const CSRect aboveOrBelow =
        getLarger({rect.Left, rect.Top, rect.Right, zone.Top}, {rect.Left, zone.Bottom, rect.Right, rect.Bottom});
    return getLarger(aboveOrBelow, beside);
}

}

// Has to be paired with DestroyScreenshotLevelsCache in the same thread; a second call in between
// fails the check.
void CreateScreenshotLevelsCache() {
    Kst::Check(knownLevels == nullptr);
    knownLevels = new Kst::CArray<CImageLevels>;
}

void DestroyScreenshotLevelsCache() {
    Kst::Check(knownLevels != nullptr);
    // The pointer is null again afterwards, so measuring goes on without a cache and a new one may
    // be created.
    delete std::exchange(knownLevels, nullptr);
}

// The four sides are multiplied, so one side with wide gaps lowers the whole box. Left and right
// are measured along the rows, top and bottom along the columns.
CQuality CalculateBoxSidesQuality(const CSeparatorsBox& box) {
    const CShortInterval rows(box.Rect.Top, box.Rect.Bottom);
    const CShortInterval columns(box.Rect.Left, box.Rect.Right);
    return calculateSideQuality(box.GetLeftSide(), rows, true) * calculateSideQuality(box.GetRightSide(), rows, true) *
        calculateSideQuality(box.GetTopSide(), columns, false) *
        calculateSideQuality(box.GetBottomSide(), columns, false);
}

CScreenshotText MeasureScreenshotText(const CScreenshotsArea& area, const CSRect& screenshot, int headerBottom,
    const CSeparatorsBox& box, bool isDocumentImage) {
    return CTextMeasurer(area, screenshot, headerBottom, box, isDocumentImage).Measure();
}

unsigned char MeasureScreenshotLevel(const CScreenshotsArea& area, const CSRect& screenshot, int headerBottom) {
    const int headerHeight = std::max(headerBottom - screenshot.Top, 0);
    // For a text height of 20, a header of 30 and a frame of 400 rows this is min(86, 370) = 86.
    // The second limit keeps the band within what lies below the header.
    const int bandHeight = std::min(2 * area.TextHeight + 16 + headerHeight, screenshot.Height() - headerHeight);
    const int bandWidth = std::min(screenshot.Width(), 2 * area.TextHeight + 16);
    const CSRect upperBand(
        screenshot.Left, headerBottom, screenshot.Right, std::min<int>(headerBottom + bandHeight, screenshot.Bottom));
    const CSRect lowerBand(screenshot.Left, std::max(headerBottom, screenshot.Bottom - 1 - bandHeight),
        screenshot.Right, screenshot.Bottom - 1);
    // In the example above 400 is at least 173, so both bands are sampled; a frame of 150 rows
    // would be judged by one.
    const bool areBandsApart = screenshot.Height() >= 2 * bandHeight + 1;

    CLevelMeasurer measurer(area, screenshot);
    // A wide window is sampled in halves, so that a zone in one half leaves the other half of the
    // band whole.
    if (areBandsApart && screenshot.Width() > 2 * bandWidth + 1) {
        const int middle = (screenshot.Left + screenshot.Right) / 2;
        for (const CSRect& band : {upperBand, lowerBand}) {
            measurer.AddSample({band.Left, band.Top, middle, band.Bottom});
            measurer.AddSample({middle, band.Top, band.Right, band.Bottom});
        }
    } else {
        measurer.AddSample(upperBand);
        // In a low window the lower band is just a substitute for an upper band that gave no
        // sample.
        if (areBandsApart || measurer.GetLevels().IsEmpty())
            measurer.AddSample(lowerBand);
    }
    const Kst::CArray<int>& levels = measurer.GetLevels();
    // No usable sample gives the same answer as a white background.
    if (levels.IsEmpty())
        return 0;
    // White is 0, so the maximum is the darkest sample. With bands that are not apart there is
    // exactly one level.
    return static_cast<unsigned char>(areBandsApart ? *std::ranges::max_element(levels) : levels.First());
}

}
