// The images of strong brightness changes show the edge of the paper as a long line. Text and pictures are wiped out of
// them, short strokes filtered off, and the rows with the most ink left become candidates. Vertical borders are found in
// the same way on the transposed image.

#include "Finders/Shadows/ShadowDocumentBorderHypothesesGenerator.h"

#include "Finders/Shadows/ShadowTools.h"
#include <algorithm>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <ImageWrapper.h>
#include <IntervalTools.h>
#include <LanguageKind.h>
#include <ObjectFactory.h>
#include <PageGrayImage.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RasterInfo.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <RleImages.h>

namespace Folian {

namespace {

constexpr int MaxStrokeLength = 4; // points
// A line with less than this share of the strongest line's ink is dropped, however well it passes
// the absolute minimum.
constexpr Kst::rational MinInkToStrongestLine(1, 5);
constexpr int MaxSafeEdgeDistance = 3; // text heights; nearer to the edge of the page it may be that of the scan

struct CLinePeak {
    int Position;
    int Value;
};

// Each run adds 1 where it starts and takes 1 away where it ends, and the running sum then gives
// the pixels of each column. A run from 2 to 5 thus counts in columns 2, 3 and 4. This costs two
// steps per run, whatever its length.
Kst::CArray<int> measureInkOfColumns(const Image::IImage& image) {
    const int width = image.GetImageInfo()->GetWidth();
    const int height = image.GetImageInfo()->GetHeight();
    Kst::CArray<int> ink; // differences from column to column first
    // A run that reaches the right edge ends at width, so one entry more is needed than there are
    // columns. It is cut off again after the summing.
    ink.SetSize(width + 1);
    const Kst::CPtr<Image::IRLEImageReader> reader = GetRleImageReader(image);
    for (int y = 0; y < height; y++) {
        for (const Image::CRleRun* run = reader->GetRow(y); run->Start != Image::RleRowEnd.Start; run++) {
            ink[run->Start]++;
            ink[run->End]--;
        }
        reader->ReleaseRow(y);
    }
    AccumulateInPlace(ink.GetPtr(), 0, width);
    ink.SetSize(width);
    return ink;
}

// Has any row, or else any column, so many black pixels?
bool hasLineOfInk(const Image::IImage& image, bool isVertical, int minInk) {
    const Kst::CArray<int> ink =
        isVertical ? measureInkOfColumns(image) : MeasureInkOfRows(image, 0, image.GetImageInfo()->GetHeight());
    return std::ranges::any_of(ink, [minInk](int pixels) { return pixels >= minInk; });
}

// The middle of each run of rows that have at least so many black pixels.
void findPeaks(const Image::IImage& image, int minInk, Kst::CArray<CLinePeak>& peaks) {
    const int height = image.GetImageInfo()->GetHeight();
    Kst::CArray<int> ink = MeasureInkOfRows(image, 0, height);
    // The extra empty row closes a run of strong rows that touches the bottom of the image, which
    // is why the searches below go to height + 1.
    ink.Add(0);
    for (int begin = 0, end = 0; begin <= height; begin = end) {
        begin = FindFirstNotLess(ink.GetPtr(), begin, height + 1, minInk);
        if (begin > height)
            return;
        end = FindFirstNotGreater(ink.GetPtr(), begin, height + 1, minInk - 1);
        const int strongest = end - begin == 1 ? begin : FindMaxIndex(ink.GetPtr(), begin, end - 1);
        // Strong rows 10 to 12 give begin 10 and end 13, so the position is 11. The value comes
        // from the row picked by its ink, which need not be the middle one.
        peaks.Add({(begin + end - 1) / 2, ink[strongest]});
    }
}

// Gives the extent across a border of this direction: left to right for a vertical one, top to
// bottom for a horizontal one. An empty rectangle gives an empty interval.
CShortInterval getExtent(const CSRect& rect, bool isVertical) {
    if (rect.IsEmpty())
        return {};
    return isVertical ? CShortInterval(rect.Left, rect.Right) : CShortInterval(rect.Top, rect.Bottom);
}

}

// The page rectangle is read through the member extractedObjects, so that member has to be
// declared before pageRect.
CShadowDocumentBorderHypothesesGenerator::CShadowDocumentBorderHypothesesGenerator(
    const Scrivo::IPageObjects& pageObjects, int textHeight, const CSRect& textKernelRect)
    : pageObjects(pageObjects),
      extractedObjects(*pageObjects.GetExtractedObjects()),
      pageRect(extractedObjects.GetPageRect()),
      textHeight(textHeight),
      textKernelRect(textKernelRect) {
}

void CShadowDocumentBorderHypothesesGenerator::FindVerticalBorders(CBorder& left, CBorder& right) const {
    findBorders(true, left, right);
}

void CShadowDocumentBorderHypothesesGenerator::FindHorizontalBorders(CBorder& top, CBorder& bottom) const {
    findBorders(false, top, bottom);
}

void CShadowDocumentBorderHypothesesGenerator::findBorders(bool isVertical, CBorder& near, CBorder& far) const {
    // Both results are cleared first, so each early return below leaves them empty and not with
    // the borders of an earlier call.
    near.Reset();
    far.Reset();
    if (!mayHaveBorders(isVertical))
        return;
    const Kst::CPtr<Image::IImage> image = createLinesImage(isVertical);
    if (image == nullptr)
        return;
    // Both orientations are needed. findLines wants rows that run along the lines, createBorder
    // wants rows that run across them. For vertical borders the transposed image serves the first
    // and the plain image the second; for horizontal borders it is the other way round.
    const Kst::CPtr<Image::IImage> transposedImage = TransposeBWImage(*image);
    CBorderLines lines;
    findLines(isVertical ? *transposedImage : *image, isVertical, lines);

    const CShortInterval text = getExtent(textKernelRect, isVertical);
    const int middle = (text.Begin + text.End) / 2;
    // These point into lines, which must not change until both borders are created.
    const CBorderLine* best[2] = {}; // near, far
    for (const CBorderLine& line : lines) {
        if (isVertical &&
            (std::min(line.Start, line.End) < pageRect.Left || std::max(line.Start, line.End) >= pageRect.Right))
            continue;
        // The comparison serves as the index, 0 for near and 1 for far. With text from 200 to 1000
        // the middle is 600, so a line from 90 to 110, with its centre at 100, competes for the
        // near side.
        const CBorderLine*& bestOfSide = best[(line.Start + line.End) / 2 >= middle];
        if (bestOfSide == nullptr || isBetter(line, *bestOfSide, isVertical))
            bestOfSide = &line;
    }
    const Image::IImage& imageAlongLines = isVertical ? *image : *transposedImage;
    // isBetter prefers lines clear of the text, so a crossing line is left here only when its side
    // has no other. The border then stays empty.
    if (best[0] != nullptr && !isCrossingText(*best[0], isVertical))
        near = createBorder(*best[0], imageAlongLines, isVertical);
    if (best[1] != nullptr && !isCrossingText(*best[1], isVertical))
        far = createBorder(*best[1], imageAlongLines, isVertical);
}

// Counts the black pixels of each column, or else row, that lies outside of the text.
Kst::CArray<int> CShadowDocumentBorderHypothesesGenerator::measureInkBesideText(bool isVertical) const {
    const Image::IImage& image = *extractedObjects.GetRunLengthImage();
    const CShortInterval text = getExtent(textKernelRect, isVertical);
    if (isVertical) {
        Kst::CArray<int> ink = measureInkOfColumns(image);
        std::fill(ink.begin() + text.Begin, ink.begin() + text.End, 0);
        return ink;
    }
    // The text rows are never measured. Growing the array to text.End leaves room for them, so
    // that an index is still a row number after the append: with text from 300 to 900 on 1200
    // rows, 300 entries are measured, the array grows to 900, and the last 300 are appended.
    Kst::CArray<int> ink = MeasureInkOfRows(image, 0, text.Begin);
    ink.SetSize(text.End);
    ink.Append(MeasureInkOfRows(image, text.End, image.GetImageInfo()->GetHeight()));
    return ink;
}

// The edge of the paper shows on a black-and-white page by ink that runs along it. This spares clean pages the search.
bool CShadowDocumentBorderHypothesesGenerator::mayHaveBorders(bool isVertical) const {
    // A grey or colour source, or a gradient separator of this direction, is reason enough to
    // search. The ink is measured only without them.
    if (pageObjects.GetGrayImageSource() != nullptr || pageObjects.GetColorImageSource() != nullptr ||
        !(isVertical ? extractedObjects.GetVertGradientSeparators() : extractedObjects.GetHorzGradientSeparators())
             .IsEmpty())
        return true;
    const int minInk = getMinLineInk() / 2; // some may lie at each side of the edge
    return std::ranges::any_of(measureInkBesideText(isVertical), [minInk](int pixels) { return pixels >= minInk; });
}

Kst::CPtr<Image::IImage> CShadowDocumentBorderHypothesesGenerator::createLinesImage(bool isVertical) const {
    const IPageGrayImage* const documentImage = pageObjects.GetDocumentImage();
    if (documentImage == nullptr || pageObjects.GetPageInfo()->IsCleanPage())
        return nullptr;
    Kst::CPtr<CGradientRleImage> verticalBorders;
    Kst::CPtr<CGradientRleImage> horizontalBorders;
    documentImage->GetGradientImages(verticalBorders, horizontalBorders);
    const Kst::CPtr<CGradientRleImage>& gradients = isVertical ? verticalBorders : horizontalBorders;
    if (gradients == nullptr)
        return nullptr;

    Kst::CArray<CSRect> borderRects;
    for (const CGradientSeparator* const separator :
        isVertical ? extractedObjects.GetVertGradientSeparators() : extractedObjects.GetHorzGradientSeparators())
        borderRects.Add(separator->GetRect());
    // With gradient separators at hand the test is skipped, because they are painted in black
    // below and can form a line that the gradients alone lack.
    if (borderRects.IsEmpty() && !hasLineOfInk(*gradients->GetImage(), isVertical, getMinLineInk()))
        return nullptr; // the rest only takes ink away
    const Kst::CPtr<Image::IRegion> borders = CreateRegionFromRects(borderRects);
    // The separators are in page coordinates and the gradients in those of the image, so the
    // region is converted before it is painted.
    pageObjects.ConvertRegionToImagePrepare(*borders);
    // The order matters: text is painted white first and the separators black after it. The other
    // way round, a word beside the edge would wipe out part of a known separator.
    const Kst::CPtr<Image::IImage> image =
        PaintRegion(*PaintRegion(*gradients->GetImage(), *createTextRegion(isVertical), Image::CImageColor::White()),
            *borders, Image::CImageColor::Black());

    const int strokeLength = ConvertPointsToPixels(MaxStrokeLength, GetImageResolution(*image));
    const Kst::CPtr<Image::IMorphologicalFilteringParams> filter =
        Kst::CreateObject<Image::IMorphologicalFilteringParams>(u"Image.MorphologicalFilteringParams");
    filter->SetOperation(0);
    filter->SetDirection(isVertical ? 2 : 1);
    // The size is made even and at least 2. At 300 dpi, 4 points are about 16.7 pixels, which
    // gives 16 whether they were rounded up or down.
    filter->SetSize(std::max(2, strokeLength - strokeLength % 2));
    return TransformImage(*image, u"Image.MorphologicalFilter", filter.Ptr());
}

// The rows, or else columns, of the text but for its edges: a line in them is no border. Empty when it would still count
// because weak lines beside strong ones do not.
CSRect CShadowDocumentBorderHypothesesGenerator::getInnerTextBand(bool isVertical) const {
    const CShortInterval text = getExtent(textKernelRect, isVertical);
    const int begin = text.Begin + textHeight;
    const int end = text.End - textHeight;
    const int lineLength = isVertical ? pageRect.Height() : pageRect.Width();
    // A line as long as the page can raise the cut in findLines to a fifth of that length. While
    // the minimum ink is at least as high, such a line in the text hides no other line, and wiping
    // it out changes nothing. With a length of 2400 the cut is at most 480: a minimum of 600
    // allows the band, one of 400 does not.
    if (begin >= end || getMinLineInk() < MinInkToStrongestLine * lineLength)
        return {};
    return isVertical ? CSRect(begin, pageRect.Top, end, pageRect.Bottom)
                      : CSRect(pageRect.Left, begin, pageRect.Right, end);
}

// Creates the region in image coordinates that holds good words with some space around them, and specks.
Kst::CPtr<Image::IRegion> CShadowDocumentBorderHypothesesGenerator::createTextRegion(bool isVertical) const {
    const CQuality minQuality = HasIntricateLetters(pageObjects.GetPageInfo()->GetLanguageKind()) ? 512 : 244;
    const CSRect innerBand = getInnerTextBand(isVertical);
    Kst::CArray<CSRect> rects;
    rects.Add(innerBand);
    for (const CWordFragment* const word : extractedObjects.GetWordFragments()) {
        CSRect rect = word->GetRect();
        // Fragments at least three times as tall as wide stay in the image, for instance 10 by 30.
        // They look more like a piece of a vertical line than like a word, and wiping them out
        // would cost a border its ink.
        if (!rect.Intersects(pageRect) || word->GetQuality() < minQuality || rect.Height() >= 3 * rect.Width())
            continue;
        // The shorter side sets the margin, so a word of 100 by 20 wipes out 140 by 60, less what
        // falls off the page.
        const int margin = std::min(rect.Width(), rect.Height());
        rect.InflateRect(margin, margin);
        rects.Add(IntersectRects(rect, pageRect));
    }
    for (const CRasterComponent* const component : extractedObjects.GetRasterComponents()) {
        // Components inside the band are covered by it already.
        if (component->BlackPixels > 0 && !innerBand.IncludesRect(component->GetRect()))
            rects.Add(component->GetRect());
    }
    const Kst::CPtr<Image::IRegion> region = CreateRegionFromRects(rects);
    pageObjects.ConvertRegionToImagePrepare(*region);
    return region;
}

// The least ink of a line is three quarters of the width of the text, measured in pixels of the
// image and used for both directions. A text 800 pixels wide asks for 600.
int CShadowDocumentBorderHypothesesGenerator::getMinLineInk() const {
    if (textKernelRect.IsEmpty())
        return 0;
    // The conversion works in place, so it gets a copy.
    Kst::CRect kernelRect = textKernelRect;
    pageObjects.ConvertRectToImagePrepare(kernelRect);
    return 3 * kernelRect.Width() / 4;
}

// Finds the lines in the image, the strongest first. The rows of the image run along the lines.
void CShadowDocumentBorderHypothesesGenerator::findLines(
    const Image::IImage& image, bool isVertical, CBorderLines& lines) const {
    Kst::CArray<CLinePeak> peaks;
    findPeaks(image, getMinLineInk(), peaks);
    peaks.QuickSort([](const CLinePeak& a, const CLinePeak& b) { return a.Value > b.Value; });
    const int length = image.GetImageInfo()->GetWidth();
    for (const CLinePeak& peak : peaks) {
        // The peaks are sorted, so the first one below the cut ends the search for all the rest.
        // If the strongest has 1004 pixels, the cut is 200.8, truncated to 200.
        if (peak.Value < (peaks.First().Value * MinInkToStrongestLine).Truncate())
            return;
        // Both ends of the row are converted, because a straight row of the image may be slanted
        // on the page. Start and End then differ, and their difference is the slant that isBetter
        // and CalculateBorderQuality look at.
        Kst::CPoint first = isVertical ? Kst::CPoint{peak.Position, 0} : Kst::CPoint{0, peak.Position};
        Kst::CPoint last = isVertical ? Kst::CPoint{peak.Position, length} : Kst::CPoint{length, peak.Position};
        pageObjects.ConvertPointFromImageFinish(first);
        pageObjects.ConvertPointFromImageFinish(last);
        lines.Add(isVertical ? CBorderLine{first.X, last.X} : CBorderLine{first.Y, last.Y});
    }
}

bool CShadowDocumentBorderHypothesesGenerator::isBetter(
    const CBorderLine& line, const CBorderLine& other, bool isVertical) const {
    // Crossing the text weighs most, then lying at the edge of the page, and the slant comes last.
    // A slanted line clear of both thus beats a straight one at the edge. With an equal slant the
    // earlier line stays, which is the stronger one as findLines sorts them.
    const bool isCrossing = isCrossingText(line, isVertical);
    if (isCrossing != isCrossingText(other, isVertical))
        return !isCrossing;
    if (isAtPageEdge(other, isVertical))
        return true;
    return !isAtPageEdge(line, isVertical) && std::abs(line.Start - line.End) < std::abs(other.Start - other.End);
}

bool CShadowDocumentBorderHypothesesGenerator::isCrossingText(const CBorderLine& line, bool isVertical) const {
    const CShortInterval text = getExtent(textKernelRect, isVertical);
    const auto [low, high] = std::minmax(line.Start, line.End);
    // A straight line has no width, so it is taken as one unit wide. With text from 200 to 900, a
    // line at 200 crosses it, while lines at 199 and 900 do not. Empty text is crossed by nothing.
    return !text.IsEmpty() && low < text.End && text.Begin < std::max(high, low + 1);
}

bool CShadowDocumentBorderHypothesesGenerator::isAtPageEdge(const CBorderLine& line, bool isVertical) const {
    const int distance = MaxSafeEdgeDistance * textHeight;
    const int pageEnd = isVertical ? pageRect.Right : pageRect.Bottom;
    // The end of the line farther inside the page is measured, so a slanted line counts as being
    // at the edge only when all of it is that close. With a text height of 20 the limit is 60: on
    // a page that ends at 2400, a line at 2350 is at the edge and one at 2340 is not.
    return std::abs(std::min(line.Start, line.End) - pageEnd) < distance ||
        std::abs(std::max(line.Start, line.End)) < distance;
}

// Creates the border of a line, with the stretches where the image shows it. The rows of the image run across it.
CShadowDocumentBorderHypothesesGenerator::CBorder CShadowDocumentBorderHypothesesGenerator::createBorder(
    const CBorderLine& line, const Image::IImage& image, bool isVertical) const {
    Kst::CPoint first = isVertical ? Kst::CPoint{line.Start, 0} : Kst::CPoint{0, line.Start};
    Kst::CPoint last = isVertical ? Kst::CPoint{line.End, pageRect.Bottom} : Kst::CPoint{pageRect.Right, line.End};
    // Converted only to learn the text height in pixels of the image. It is kept at 1 or more
    // below, so that the window around the line is never empty.
    Kst::CRect tolerance(0, 0, textHeight, textHeight);
    pageObjects.ConvertPointToImagePrepare(first);
    pageObjects.ConvertPointToImagePrepare(last);
    pageObjects.ConvertRectToImagePrepare(tolerance);
    // Wide integers keep the products with the row number and the height from overflowing.
    const long long start = isVertical ? first.X : first.Y;
    const long long end = isVertical ? last.X : last.Y;
    const int maxDistance = std::max(tolerance.Width(), 1);

    const int height = image.GetImageInfo()->GetHeight();
    const Kst::CPtr<Image::IRLEImageReader> reader = GetRleImageReader(image);
    Kst::CArray<int> hits;
    hits.SetSize(height);
    for (int y = 0; y < height; y++) {
        // Follows the slant from row to row. A line from 100 to 120 over 1000 rows has its centre
        // at 110 in row 500.
        const int centre = static_cast<int>(((end - start) * y + start * height) / height);
        const Image::CRleRun* run = reader->GetRow(y);
        // Runs come from left to right, so the first one that does not end before the window
        // decides. With a centre of 110 and a distance of 10, a run ending at 100 is skipped and
        // one ending at 101 hits; a run starting at 120 is too far right.
        while (run->Start != Image::RleRowEnd.Start && run->End <= centre - maxDistance)
            run++;
        hits[y] = run->Start != Image::RleRowEnd.Start && run->Start < centre + maxDistance;
        reader->ReleaseRow(y);
    }
    Kst::CArray<CShortInterval> intervals;
    FindNonZeroRuns(hits.GetPtr(), 0, height, intervals);
    for (CShortInterval& interval : intervals) {
        // These intervals run along the border, unlike those of getExtent. Each becomes a strip
        // one pixel wide to be converted, and is then overwritten with its page coordinates.
        Kst::CRect rect = isVertical ? Kst::CRect(0, interval.Begin, 1, interval.End)
                                     : Kst::CRect(interval.Begin, 0, interval.End, 1);
        pageObjects.ConvertRectFromImageFinish(rect);
        interval = isVertical ? CShortInterval(rect.Top, rect.Bottom) : CShortInterval(rect.Left, rect.Right);
    }
    return CBorder(
        new CShadowDocumentBorderHypothesis(line.Start, line.End, pageRect, std::move(intervals), isVertical));
}

CQuality CShadowDocumentBorderHypothesesGenerator::CalculateBorderQuality(
    const CShadowContextObjects& contextObjects, const CShadowDocumentBorderHypothesis& border, bool isNear) const {
    const int length = CalculateIntervalsLength(border.Intervals);
    const CQuality lengthQuality = RisingQuality(length, {10 * textHeight, 20 * textHeight});
    // The length divides the share of object edges below, so a border without stretches has to
    // leave here. A border slanted by more than a text height is judged by its length alone, as
    // the other tests compare upright rectangles with its own.
    if (lengthQuality == CQuality::WorstQuality || std::abs(border.Start - border.End) > textHeight)
        return lengthQuality;
    // With 300 of edges along a border of 400 the share is 3/4, within the falling ramp from 1/2
    // to 9/10. The share can exceed 1, since each object adds its whole length and overlapping
    // ones add up.
    const Kst::rational objectsShare(calculateObjectEdgesLength(contextObjects, border, isNear), length);
    const CQuality textQuality = border.IsVertical
        ? CalculateUncutColumnQuality(border.Rect, textHeight, *contextObjects.HorizontalLines, border.Rect)
        : CQuality::BestQuality;
    return lengthQuality * calculateSeparatorsQuality(border, isNear) * textQuality *
        FallingQuality(objectsShare, {Kst::rational(1, 2), Kst::rational(9, 10)});
}

// Measures the edges of pictures, boxes, rules and inverted zones that run along the border: it may be nothing else.
int CShadowDocumentBorderHypothesesGenerator::calculateObjectEdgesLength(
    const CShadowContextObjects& contextObjects, const CShadowDocumentBorderHypothesis& border, bool isNear) const {
    const CShortInterval extent = getExtent(border.Rect, border.IsVertical);
    const int maxDistance = textHeight / 2;
    const auto getLength = [&](const CSRect& rect) { return border.IsVertical ? rect.Height() : rect.Width(); };
    const auto isEdgeNear = [&](const CSRect& rect) {
        const CShortInterval sides = getExtent(rect, border.IsVertical);
        // Objects lie inside the page from the border, so a near border is compared with their
        // left or top side and a far one with their right or bottom side.
        const int edge = isNear ? sides.Begin : sides.End;
        // The distance is 0 for an edge within the extent. For an extent from 100 to 110 and a
        // text height of 20, an edge at 95 is 5 away and counts, while one at 120 is 10 away and
        // does not.
        return std::max({extent.Begin - edge, edge - extent.End, 0}) < maxDistance;
    };
    int sum = 0;
    for (const CPictureLikeObject& picture : contextObjects.PictureLikeObjects) {
        // An uncertain picture adds only part of its length, in proportion to its quality.
        if (isEdgeNear(picture.Rect))
            sum += static_cast<int>(picture.Quality.Scale(getLength(picture.Rect)));
    }
    for (const CSeparatorsBox& box : contextObjects.SeparatorsBoxes) {
        if (isEdgeNear(box.Rect))
            sum += getLength(box.Rect);
    }
    for (const CSeparatorsConglomeratesSet* const set : contextObjects.SeparatorsConglomerates) {
        const CShortInterval sides = getExtent(set->GetRect(), border.IsVertical);
        // For a set of separators either side may be the one at the border, so the gap between the
        // two extents is taken.
        if (CalculateGap(sides.Begin, sides.End, extent.Begin, extent.End) < maxDistance)
            sum += getLength(set->GetRect());
    }
    for (const CInvertedZone* const zone : extractedObjects.GetInvertedZones()) {
        if (isEdgeNear(zone->GetRect()))
            sum += getLength(zone->GetRect());
    }
    return sum;
}

// Lowers the quality for many rules that run into a vertical border from inside, which make it the side of a table.
CQuality CShadowDocumentBorderHypothesesGenerator::calculateSeparatorsQuality(
    const CShadowDocumentBorderHypothesis& border, bool isNear) const {
    if (!border.IsVertical)
        return CQuality::BestQuality;
    // The strip is one text height wide and lies on the inner side. At a text height of 20, a near
    // border that ends at 110 is searched from 110 to 130, a far one that begins at 2000 from 1980
    // to 2000.
    const int edge = isNear ? border.Rect.Right : border.Rect.Left - textHeight;
    auto separators = extractedObjects.GetHorzBlackSeparators().FindInRect(
        CSRect(edge, pageRect.Top, edge + textHeight, pageRect.Bottom));
    // A few rules may touch a border by chance, so the ramp starts to fall only at 5 and ends at
    // 15.
    return FallingQuality(separators.Size(), {5, 15});
}

}
