#include "Finders/Pictures/Building/PictureBuilderLinesQualitiesCalculator.h"

#include <ExtractedObjects.h>
#include <FuzzyInterval.h>
#include <Histogram.h>
#include <IntervalTools.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <Region.h>
#include <TextExtents.h>

namespace Folian {

namespace {

// A factor never falls below its floor.
const CQuality SizeFloor = 512;
const CQuality ProportionFloor = 682;
const CQuality IsolationFloor = 512;
const CQuality LargeLineFloor = 256;

const CQuality ThicknessWeight = 170;
const CQuality NeighboursWeight = 512;
const CQuality AlignedLineWeight = 256;
const CQuality AlignmentWeight = 512;
const CQuality LargeLineWeight = 512;

constexpr int SizeUnit = 5; // points
constexpr int FullSize = 5; // squares of it
const CQualityRange<Kst::rational> LengthToThickness = {2, 6};

constexpr int NeighboursDistance = 3; // times the thickness of the line
const Kst::rational MinNeighbourOverlap(4, 10); // of the line's length

// Times the thickness of text
constexpr int AlignmentDistance = 10;
const Kst::rational LargeThickness(5, 2);
constexpr int HugeThickness = 8;

CShortInterval getAlong(const CLineFragment& line) {
    return GetExtentAlong(line.GetRect(), line.IsVertical());
}
CShortInterval getAcross(const CLineFragment& line) {
    return GetExtentAlong(line.GetRect(), !line.IsVertical());
}

CQuality getBaseQuality(const CLineFragment& line) {
    return line.GetWordFragmentsPositionQuality() * line.GetTextQuality();
}

CQuality rateProportion(const CLineFragment& line) {
    const int thickness = getAcross(line).Length();
    return thickness < 1 ? CQuality::WorstQuality
                         : RisingQuality(Kst::rational(getAlong(line).Length(), thickness), LengthToThickness);
}

CQuality rateThickness(const CLineFragment& line, int height) {
    const int thickness = std::min(line.GetRect().Width(), line.GetRect().Height());
    return RisingQuality(thickness, {3 * height / 4, height}) * FallingQuality(thickness, {4 * height / 3, 2 * height});
}

CQuality rateLargeLine(const CLineFragment& line, int height) {
    const Kst::rational minThickness = LargeThickness * height;
    const int thickness = getAcross(line).Length();
    if (thickness < minThickness)
        return CQuality::WorstQuality;
    return (RisingQuality(thickness, {minThickness, HugeThickness * height}) | LargeLineFloor) * LargeLineWeight;
}

bool areAlike(const CLineFragment& a, const CLineFragment& b) {
    return a.IsVertical() == b.IsVertical() && a.IsInverted() == b.IsInverted();
}

CQuality rateSimilarity(const CLineFragment& reference, const CLineFragment& line) {
    const int thickness = getAcross(reference).Length();
    const CFuzzyIntervalBase<int> similar(thickness / 2, 9 * thickness / 10, 3 * thickness / 2, 3 * thickness);
    return similar.CalculateQuality(getAcross(line).Length());
}

CQuality rateDistance(int a, int b, int height) {
    const int distance = std::abs(a - b);
    return distance < 1     ? CQuality::BestQuality
        : distance < height ? CQuality(height - distance, height)
                            : CQuality::WorstQuality;
}

}

int CalculateMedianThickness(const Kst::CArray<const CLineFragment*>& lines) {
    if (lines.IsEmpty())
        return -1;
    Kst::CArray<CWeightedValue> thicknesses;
    for (const CLineFragment* line : lines)
        thicknesses.Add({getAcross(*line).Length(), getAlong(*line).Length()});
    return CalculateWeightedMedian(thicknesses);
}

CPictureBuilderLinesQualitiesCalculator::CPictureBuilderLinesQualitiesCalculator(
    const IExtractedObjects& extractedObjects, CQuality lowQuality, CQuality highQuality)
    : extractedObjects(extractedObjects), lowQuality(lowQuality), highQuality(highQuality) {
}

Kst::CArray<CQuality> CPictureBuilderLinesQualitiesCalculator::CalculateQualities(
    const Kst::CArray<Kst::CPtr<CLineFragment>>& lines) const {
    Kst::CArray<CQuality> qualities;
    Kst::CArray<const CLineFragment*> sureLines;
    CRectangularAreasMapBody possibleLines(lines.Size());
    for (const Kst::CPtr<CLineFragment>& line : lines) {
        qualities.Add(CalculateLineQuality(*line));
        if (getBaseQuality(*line) >= highQuality)
            sureLines.Add(line.Ptr());
        if (qualities.Last() >= lowQuality)
            possibleLines.AddObject(line.Ptr());
    }
    const int height = CalculateMedianThickness(sureLines);
    if (height == -1)
        return qualities;
    for (int i = 0; i < lines.Size(); i++) {
        const CLineFragment& line = *lines[i];
        if (qualities[i] >= lowQuality) {
            qualities[i] = qualities[i] | (rateThickness(line, height) * ThicknessWeight);
            qualities[i] = qualities[i] | (rateNeighbours(line, possibleLines) * NeighboursWeight);
            qualities[i] = qualities[i] | (rateAlignment(line, possibleLines, height) * AlignmentWeight);
            qualities[i] = qualities[i] | rateLargeLine(line, height);
        }
    }
    return qualities;
}

CQuality CPictureBuilderLinesQualitiesCalculator::CalculateLineQuality(const CLineFragment& line) const {
    return getBaseQuality(line) * (rateSize(line.GetRect()) | SizeFloor) * (rateProportion(line) | ProportionFloor) *
        rateIsolation(line.GetRect());
}

CQuality CPictureBuilderLinesQualitiesCalculator::rateSize(const CSRect& rect) const {
    const long long unit = ConvertPointsToPixels(SizeUnit, extractedObjects.GetResolution());
    const long long fullArea = FullSize * unit * unit;
    return CQuality(std::min(rect.Area(), fullArea), fullArea);
}

// Lowers the quality for words that reach into the line from outside.
CQuality CPictureBuilderLinesQualitiesCalculator::rateIsolation(const CSRect& rect) const {
    auto words = extractedObjects.GetWordFragments().FindInRect(rect);
    CQuality quality = CQuality::BestQuality;
    for (const CWordFragment* word : words) {
        if (rect.IncludesRect(word->GetRect()) || (word->HasFreeShape() && !word->GetOwnRegion()->IntersectsRect(rect)))
            continue;
        const long long common = IntersectRects(rect, word->GetRect()).Area();
        if (common > 0)
            quality = quality * (CQuality(rect.Area() - common, rect.Area()) | IsolationFloor);
    }
    return quality;
}

CQuality CPictureBuilderLinesQualitiesCalculator::rateNeighbours(
    const CLineFragment& line, const CRectangularAreasMapBody& lines) const {
    const CLineFragment* const before = findFarthestNeighbour(line, lines, true);
    const CLineFragment* const after = findFarthestNeighbour(line, lines, false);
    return CQuality::CombineQualities(before == nullptr ? CQuality::WorstQuality : rateSimilarity(line, *before), 1,
        after == nullptr ? CQuality::WorstQuality : rateSimilarity(*after, line), 1);
}

const CLineFragment* CPictureBuilderLinesQualitiesCalculator::findFarthestNeighbour(
    const CLineFragment& line, const CRectangularAreasMapBody& lines, bool isBefore) const {
    const CShortInterval along = getAlong(line);
    const CShortInterval across = getAcross(line);
    const int distance = NeighboursDistance * across.Length();
    const CSRect strip = isBefore ? makeRect(line.IsVertical(), along, across.Begin - distance, across.Begin)
                                  : makeRect(line.IsVertical(), along, across.End, across.End + distance);
    Kst::CArray<const CLineFragment*> candidates;
    CollectObjectsIntersectingRect(lines, strip, candidates);
    const CLineFragment* farthest = nullptr;
    for (const CLineFragment* candidate : candidates) {
        if (!areAlike(*candidate, line) ||
            GetCommonLength(getAlong(*candidate), along) < MinNeighbourOverlap * along.Length())
            continue;
        const CShortInterval place = getAcross(*candidate);
        if (isBefore ? place.End > across.Begin : place.Begin < across.End)
            continue;
        if (farthest == nullptr ||
            (isBefore ? place.End < getAcross(*farthest).End : place.Begin > getAcross(*farthest).Begin))
            farthest = candidate;
    }
    return farthest;
}

CQuality CPictureBuilderLinesQualitiesCalculator::rateAlignment(
    const CLineFragment& line, const CRectangularAreasMapBody& lines, int height) const {
    const CShortInterval along = getAlong(line);
    const CShortInterval across = getAcross(line);
    const int distance = AlignmentDistance * height;
    Kst::CArray<const CLineFragment*> others;
    CollectObjectsIntersectingRect(
        lines, makeRect(line.IsVertical(), along, across.Begin - distance, across.End + distance), others);
    CQuality quality = CQuality::WorstQuality;
    for (const CLineFragment* other : others) {
        if (other == &line || !areAlike(*other, line))
            continue;
        const CShortInterval otherAlong = getAlong(*other);
        quality = quality |
            ((rateDistance(along.Begin, otherAlong.Begin, height) | rateDistance(along.End, otherAlong.End, height)) *
                AlignedLineWeight);
    }
    return quality;
}

// Answers a rectangle of the page; `from` and `to` lie across the line.
CSRect CPictureBuilderLinesQualitiesCalculator::makeRect(
    bool isVertical, const CShortInterval& along, int from, int to) const {
    Kst::CRect rect =
        isVertical ? Kst::CRect(from, along.Begin, to, along.End) : Kst::CRect(along.Begin, from, along.End, to);
    rect.IntersectRect(extractedObjects.GetPageRect());
    return CSRect(rect);
}

}
