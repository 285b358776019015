/*
 * Rates a column by how its objects follow each other and by wide gaps in its lines, and rates
 * boxes by how much of them the columns cover. The ratings of successive objects share one walk
 * over neighbouring pairs, which multiplies what a function for the single pair answers; limits
 * then keep most criteria from deciding alone. Lines and objects are taken in the order given, so
 * they have to be sorted from top to bottom. The region made from lines and columns is what the
 * rating of boxes takes as covered. The calculator keeps just the page's objects, fetched once, so
 * its operations can be called in any order.
 */
#include "Finders/ColumnGaps/TextColumnQualityCalculator.h"
#include "Objects/Charts/ChartDocumentModelObject.h"
#include "Objects/ObjectParts.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include "Objects/Pictures/ScreenshotDocumentModelObject.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include "Objects/Text/UnconstrainedText.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <LanguageKind.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <SeparatorsBox.h>

namespace Folian {

namespace {

constexpr int DefaultKernelHeight = 8; // points
constexpr int ColumnMargin = 1; // points around the lines
// Narrower gaps in a line are not wide, however narrow the column is.
constexpr int MinWideGap = 32; // points

// Each criterion lowers the quality by a part at most.
const CQuality MinInterlineGapsQuality = 768;
// For a wide gap whose line follows another line with one. It is also the least that all unpaired
// gaps of a column can leave together.
const CQuality MinPairedGapQuality = 768;
// For a wide gap after a line without one: a single such line takes off about a twentieth at most.
const CQuality MinSingleGapQuality = 972;
const CQuality MinTallLettersGapsQuality = 896;
const CQuality MinPicturesAdjacencyQuality = 960;
// The limit holds for one box; several poorly covered boxes multiply and can go below it.
const CQuality MinBoxQuality = 409;

// The product of what `calculate` answers for each object and the one before it.
template <class TCalculate>
CQuality multiplyOverNeighbours(const CTextColumnDocumentModelObject& column, TCalculate calculate) {
    const auto& objects = column.GetObjects();
    CQuality quality = CQuality::BestQuality;
    // Starts with the second object, so a column of one object or none has no pairs and keeps the
    // best quality.
    for (int i = 1; i < objects.Size(); i++)
        quality = quality * calculate(*objects[i - 1], *objects[i]);
    return quality;
}

CQuality calculateOverlapQuality(const CDocumentModelObject& upper, const CDocumentModelObject& lower) {
    const CSRect& a = upper.GetRect();
    const CSRect& b = lower.GetRect();
    const int overlap = std::max(0, std::min(a.Bottom, b.Bottom) - std::max(a.Top, b.Top));
    const int height = std::min(a.Height(), b.Height());
    // Measured against the lower of the two objects. For heights of 20 and 40 the range is 9 to
    // 21: an overlap of 9 is free, and one of 15 takes half. The added and subtracted 1 keep the
    // range from being empty even at a height of 0.
    return FallingQuality(overlap, {height / 2 - 1, height + 1});
}

// Whether the object is a picture or a whole block, which stand further from the text around them.
bool mayStandApart(const CDocumentModelObject& object) {
    return object.GetType() == MOT_Picture ||
        (object.GetType() == MOT_Paragraph &&
            Kst::ClassCast<const CParagraphDocumentModelObject>(&object).GetKind() == PK_WholeBlock);
}

bool isText(const CDocumentModelObject& object) {
    const TDocumentModelObjectType type = object.GetType();
    return type == MOT_Line || type == MOT_DropCap || type == MOT_Paragraph || type == MOT_TableOfContents;
}

// The width between the edges that the lines keep to.
int calculateTextWidth(const CTextColumnDocumentModelObject& column) {
    // An edge that the lines keep to is taken at its average, so one stray line does not shift it.
    // A ragged edge has no typical place, and the edge of the column is used: left alignment gives
    // the column's right less the average left.
    const TParagraphAlignment alignment = column.GetPredominantAlignment();
    const bool isLeftKept = alignment == PA_Left || alignment == PA_Justified;
    const bool isRightKept = alignment == PA_Right || alignment == PA_Justified;
    return (isRightKept ? column.GetAverageRight() : column.GetRight()) -
        (isLeftKept ? column.GetAverageLeft() : column.GetLeft());
}

Kst::CRect growLine(const CSRect& line, int margin) {
    const int left = line.Left - margin;
    const int top = line.Top - margin;
    // A rectangle turned inside out gives an empty one here, not one of negative width.
    return {left, top, std::max(left, line.Right + margin), std::max(top, line.Bottom + margin)};
}

// Adds what the object really covers, which for many types differs from its bounding rectangle.
// What is not added here can later count as lost text.
void addObjectToRegion(const CDocumentModelObject& object, Image::IRegion& region) {
    switch (object.GetType()) {
    case MOT_Paragraph: {
        // The lines of the paragraph are not added: they have to come with the `lines` given to
        // `CreateColumnsRegion`. Only the drop cap and the attached marks, which are not among
        // those lines, are added.
        const auto& paragraph = Kst::ClassCast<const CParagraphDocumentModelObject>(&object);
        if (paragraph.GetDropCap() != nullptr)
            region.UniteRect(paragraph.GetDropCap()->GetRect());
        for (const Kst::CPtr<CDocumentModelObject>& mark : paragraph.GetAttachedObjects())
            region.Unite(GetMarkRegion(*mark));
        break;
    }
    case MOT_Table:
        region.UniteRect(Kst::ClassCast<const CTableDocumentModelObject>(&object).GetTableInfo().Rect);
        break;
    case MOT_TableOfContents:
        region.UniteRect(Kst::ClassCast<const CTableOfContentsDocumentModelObject>(&object).GetContentRect());
        break;
    case MOT_Chart:
        region.UniteRect(Kst::ClassCast<const CChartDocumentModelObject>(&object).GetChartRect());
        break;
    // Takes the region of the picture and not its rectangle, so text that runs around an irregular
    // picture is not covered by it.
    case MOT_Picture:
        region.Unite(*Kst::ClassCast<const CPictureDocumentModelObject>(&object).GetPictureRect().Region);
        break;
    // Callouts and their connectors may lie outside the screenshot itself, so they are added one
    // by one.
    case MOT_Screenshot: {
        const auto& screenshot = Kst::ClassCast<const CScreenshotDocumentModelObject>(&object);
        region.UniteRect(screenshot.GetScreenshotRect());
        for (const Kst::CPtr<CDocumentModelObject>& callout : screenshot.GetInnerObjects())
            region.Unite(*GetObjectRegion(Kst::ClassCast<const CUnconstrainedText>(callout)));
        for (const CRectangularArea* const connector : screenshot.GetCalloutConnectors())
            region.UniteRect(connector->GetRect());
        break;
    }
    default:
        region.UniteRect(object.GetRect());
    }
}

// Rates whether the columns cover enough of the box. It may hold what is no text as long as there is little free area
// in it.
CQuality calculateBoxQuality(
    const CSRect& box, const Image::IRegion& area, const Image::IRegion& columnsRegion, int kernelHeight) {
    const long long columnsPart = columnsRegion.GetPixelCountInRect(box);
    // An eighth of the box is enough: 10000 pixels for a box of 400 by 200. In a box of less than
    // 8 pixels this is 0, and the return below answers for it, so the range for the coverage is
    // never empty.
    const long long enoughPart = box.Area() / 8;
    if (columnsPart >= enoughPart)
        return CQuality::BestQuality;
    // The part of the box that belongs to the area but to no column.
    const long long freePart = area.GetPixelCountInRect(box) - columnsPart;
    const long long letter = static_cast<long long>(kernelHeight) * kernelHeight;
    const CQuality coverage = RisingQuality(columnsPart, {0, enoughPart});
    // Free space of one letter square is ignored and counts in full from 16 of them: 400 to 6400
    // pixels for a kernel height of 20.
    const CQuality freedom = RisingQuality(freePart, {letter, 16 * letter});
    // Fair coverage or a lack of free space can each lift the quality by itself; the box counts
    // fully against the columns only when both fail.
    return coverage | GetOppositeQuality(freedom) | MinBoxQuality;
}

}

// The page objects must not be null, as they are used at once. Inside the initialisers the name
// means the parameter, which hides the member.
CTextColumnQualityCalculator::CTextColumnQualityCalculator(Scrivo::IPageObjects* pageObjects, bool isRotatedImage)
    : pageObjects(pageObjects),
      extractedObjects(pageObjects->GetExtractedObjects()),
      pageInfo(pageObjects->GetPageInfo()),
      isRotatedImage(isRotatedImage) {
}

// Defined here, where the classes that the members point to are complete; the header only declares
// them.
CTextColumnQualityCalculator::~CTextColumnQualityCalculator() = default;

int CTextColumnQualityCalculator::GetDefaultKernelHeight(int resolution) {
    return ConvertPointsToPixels(DefaultKernelHeight, resolution);
}

CQuality CTextColumnQualityCalculator::CalculateObjectsOverlapQuality(
    const CTextColumnDocumentModelObject& column) const {
    // No floor is applied, unlike for the gaps below, so several overlaps together can bring the
    // quality close to the worst.
    return multiplyOverNeighbours(column, calculateOverlapQuality);
}

CQuality CTextColumnQualityCalculator::CalculateInterlineGapsQuality(
    const CTextColumnDocumentModelObject& column) const {
    const int interline = column.GetInterlineDistance();
    // Without an interline distance there is no measure for a gap, so none is held against the
    // column.
    if (interline == -1)
        return CQuality::BestQuality;
    const int columnHeight = column.GetRect().Height();
    const auto calculateGapQuality = [&](const CDocumentModelObject& upper, const CDocumentModelObject& lower) {
        // An interline of 30 in a column 900 high gives 120 and max(180, 300) = 300, so a gap of
        // 210 is halfway. Beside a picture or a whole block the range moves to 225 and 450, and
        // the same gap costs nothing.
        int good = 4 * interline;
        int bad = std::max(6 * interline, columnHeight / 3);
        if (mayStandApart(upper) || mayStandApart(lower)) {
            good = std::max(good, columnHeight / 4);
            bad = std::max(bad, columnHeight / 2);
        }
        // Negative when the objects overlap, which costs nothing here; overlaps have a rating of
        // their own.
        return FallingQuality(lower.GetTop() - upper.GetBottom(), {good, bad});
    };
    // The floor is applied to the product, so many large gaps together cost no more than a
    // quarter.
    return multiplyOverNeighbours(column, calculateGapQuality) | MinInterlineGapsQuality;
}

CQuality CTextColumnQualityCalculator::CalculatePicturesAdjacencyQuality(
    const CTextColumnDocumentModelObject& column) const {
    const int interline = column.GetInterlineDistance();
    // One and a half interlines, or the kernel height when no interline is known. If that is -1
    // too, there is nothing to measure with.
    const int distance = interline != -1 ? interline * 3 / 2 : column.GetKernelHeight();
    if (distance == -1)
        return CQuality::BestQuality;
    const auto calculatePairQuality = [distance](const CDocumentModelObject& upper, const CDocumentModelObject& lower) {
        const bool isPictureWithText =
            (upper.GetType() == MOT_Picture && isText(lower)) || (lower.GetType() == MOT_Picture && isText(upper));
        return isPictureWithText ? RisingQuality(upper.GetBottom() - lower.GetTop(), {0, distance + 1})
                                 : CQuality::BestQuality;
    };
    return multiplyOverNeighbours(column, calculatePairQuality) | MinPicturesAdjacencyQuality;
}

// Rates wide gaps within lines. One line may have one for many reasons; only gaps in successive lines speak of two
// columns.
CQuality CTextColumnQualityCalculator::CalculateLinesGapsQuality(
    const CLineObjects& lines, const CTextColumnDocumentModelObject& column) const {
    const int width = calculateTextWidth(column);
    // The column must have a positive width between its kept edges, which an empty one has not.
    Kst::Check(width >= 1);
    const int minGap = ConvertPointsToPixels(MinWideGap, extractedObjects->GetResolution());
    // With 1200 pixels of text at 144 dpi the range is max(100, 64) = 100 to 1200. The added 1
    // keeps the range from being empty in a column narrower than the least gap.
    const CQualityRange<long long> range = {std::max(width / 12, minGap), std::max(width, minGap + 1)};
    CQuality quality = CQuality::BestQuality;
    bool isPreviousWide = false;
    bool isAnyPair = false;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : lines) {
        // A line without a typical gap is not wide and also breaks a run of wide ones.
        const bool isWide = line->GetTypicalGap() != -1 && line->GetMaxGap() > range.First;
        if (isWide) {
            const CQuality gapQuality = FallingQuality(line->GetMaxGap(), range);
            // The floor is set for each line, by the line before it. The first line of a run gets
            // the mild one and the following lines the strict one, so a long run can lower the
            // product far below either.
            quality = quality * (gapQuality | (isPreviousWide ? MinPairedGapQuality : MinSingleGapQuality));
            isAnyPair |= isPreviousWide;
        }
        isPreviousWide = isWide;
    }
    // Scattered wide gaps would otherwise add up in a long column to as much as a real run of
    // them.
    if (!isAnyPair)
        quality = std::max(quality, MinPairedGapQuality);
    return HasTallLetters(pageInfo->GetLanguageKind()) ? quality | MinTallLettersGapsQuality : quality;
}

Kst::CPtr<Image::IRegion> CTextColumnQualityCalculator::CreateColumnsRegion(
    const CLineObjects& lines, const Kst::CArray<Kst::CPtr<CTextColumnDocumentModelObject>>& columns) const {
    const int margin = ConvertPointsToPixels(ColumnMargin, extractedObjects->GetResolution());
    Kst::CArray<Kst::CRect> lineRects;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : lines)
        lineRects.Add(growLine(line->GetRect(), margin));
    // Rectangles of the lines come first, grown by the margin, so ink at their edges counts as
    // covered. Objects and marks are then united with this region as they are.
    const Kst::CPtr<Image::IRegion> region = CreateRegionFromRects(lineRects);
    for (const Kst::CPtr<CTextColumnDocumentModelObject>& column : columns) {
        for (const Kst::CPtr<CDocumentModelObject>& object : column->GetObjects())
            addObjectToRegion(*object, *region);
        for (const Kst::CPtr<CDocumentModelObject>& mark : column->GetMarks())
            region->Unite(GetMarkRegion(*mark));
    }
    return region;
}

CQuality CTextColumnQualityCalculator::CalculateSeparatorsBoxesQuality(const Image::IRegion& area,
    const Image::IRegion& columnsRegion, int kernelHeight, const Kst::CArray<CSeparatorsBox>& boxes) const {
    // The value -1 for an unknown height is refused, since it would be squared into a letter of
    // one pixel and pass for a real size.
    Kst::Check(kernelHeight >= 1);
    CQuality quality = CQuality::BestQuality;
    for (const CSeparatorsBox& box : boxes)
        quality = quality * calculateBoxQuality(box.Rect, area, columnsRegion, kernelHeight);
    return quality;
}

}
