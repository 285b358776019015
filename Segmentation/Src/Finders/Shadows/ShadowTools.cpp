/*
 * Gathers the page objects that lie in a region or rectangle and measures ink, text and white
 * space there, as a shared toolbox for the shadow search. The functions keep no state: they read
 * the extracted objects, and collectors append to the caller's array rather than clearing it. Most
 * measurements end as a quality, which rises or falls between two limits, so that callers can
 * multiply several of them. Objects are first found by their rectangles, and the finer tests of
 * shape or tolerance follow.
 */
#include "Finders/Shadows/ShadowTools.h"

#include "Finders/Shadows/ShadowContextObjects.h"
#include <algorithm>
#include <array>
#include <ArrayTools.h>
#include <cmath>
#include <ExtractedObjects.h>
#include <ImageWrapper.h>
#include <LanguageKind.h>
#include <LineFragment.h>
#include <numbers>
#include <ObjectFactory.h>
#include <PageAreas.h>
#include <RasterInfo.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <RleImageTools.h>
#include <Rounding.h>
#include <Separators.h>
#include <TextExtents.h>
#include <WhiteMargins.h>

namespace Folian {

namespace {

constexpr int MinHeavyStroke = 20; // mean length of a black run, pixels
const CQuality MinCuttingLineQuality = 819;

// These tell whether an object meets the region. Dots and white space have no shape but their rectangle.
bool meetsRegion(const CRegionObject& object, const Image::IRegion& region) {
    return DoesObjectIntersectRegion(object, region);
}
bool meetsRegion(const CDottedSeparator& object, const Image::IRegion& region) {
    return region.IntersectsRect(object.GetRect());
}
bool meetsRegion(const CWhiteSeparator& object, const Image::IRegion& region) {
    return region.IntersectsRect(object.GetRect());
}

// The bounding rectangles rule out distant objects before the costlier test of the region. Which
// meetsRegion runs depends on the type of the object, so a new type without a shape needs its own
// overload.
template <class TObjects, class T>
void collectInRegion(const TObjects& objects, const Image::IRegion& region, Kst::CArray<T*>& found) {
    const CSRect bounds(region.GetBoundingRect());
    for (T* const object : objects) {
        if (DoRectsOverlap(object->GetRect(), bounds) && meetsRegion(*object, region))
            found.Add(object);
    }
}

bool isNearlyInside(const CSRect& object, int maxTolerance, const CSRect& rect) {
    // The tolerance is a tenth of the longer side, up to the given maximum. With a maximum of 10,
    // an object 300 wide may stick out by 10 pixels, but one 50 wide by no more than 5, so small
    // objects cannot lie largely outside.
    const int tolerance = std::min(maxTolerance, std::max(object.Width(), object.Height()) / 10);
    return object.Left + tolerance >= rect.Left && object.Right - tolerance <= rect.Right &&
        object.Top + tolerance >= rect.Top && object.Bottom - tolerance <= rect.Bottom;
}

template <class TObjects, class T>
void collectInsideRect(const TObjects& objects, int maxTolerance, const CSRect& rect, Kst::CArray<const T*>& found) {
    Kst::CFastArray<const T*, 64> candidates;
    // The index answers with objects that merely touch the rectangle, hence the second test below.
    objects.GetObjectsIntersectingRect(rect, candidates);
    for (const T* const object : candidates) {
        if (isNearlyInside(object->GetRect(), maxTolerance, rect))
            found.Add(object);
    }
}

}

void CollectBlackSeparatorsInRegion(const IExtractedObjects& extractedObjects, const Image::IRegion& region,
    Kst::CArray<CBlackSeparator*>& separators) {
    collectInRegion(extractedObjects.GetHorzBlackSeparators(), region, separators);
    collectInRegion(extractedObjects.GetVertBlackSeparators(), region, separators);
}

void CollectDottedSeparatorsInRegion(const IExtractedObjects& extractedObjects, const Image::IRegion& region,
    Kst::CArray<CDottedSeparator*>& separators) {
    collectInRegion(extractedObjects.GetHorzDottedSeparators(), region, separators);
    collectInRegion(extractedObjects.GetVertDottedSeparators(), region, separators);
}

void CollectWhiteSeparatorsInRegion(const IExtractedObjects& extractedObjects, const Image::IRegion& region,
    Kst::CArray<CWhiteSeparator*>& separators) {
    // Horizontal white separators are not gathered, unlike the black and dotted ones.
    collectInRegion(extractedObjects.GetVertWhiteSeparators(), region, separators);
}

void CollectInvertedZonesInRegion(
    const IExtractedObjects& extractedObjects, const Image::IRegion& region, Kst::CArray<CInvertedZone*>& zones) {
    collectInRegion(extractedObjects.GetInvertedZones(), region, zones);
}

void CollectWordFragmentsInRegion(const IExtractedObjects& extractedObjects, const Image::IRegion& region,
    bool withVertical, Kst::CArray<CWordFragment*>& words) {
    // The horizontal words come first, and the vertical ones follow them in the same array.
    collectInRegion(extractedObjects.GetWordFragments(), region, words);
    if (withVertical)
        collectInRegion(extractedObjects.GetVertWordFragments(), region, words);
}

// The language decides which switches matter: `B` and `C` work for languages other than CJK,
// `OptionB` and `OptionC` for CJK. Setting one of the other group has no effect.
Kst::CPtr<CLineFragments> BuildShadowLines(const CWords& words, const CAreas& obstacles,
    IExtractedObjects& extractedObjects, Scrivo::IPageInfo& pageInfo, const CShadowLinesSwitches& switches) {
    const TLanguageKind languageKind = pageInfo.GetLanguageKind();
    const bool isCjk = IsCjkLanguageKind(languageKind);
    const Kst::CPtr<IObjectsExtraction> extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    const Kst::CPtr<ILinesExtractionParams> params = extraction->CreateParameters(languageKind);
    params->SetRatioA(isCjk ? Kst::rational(7, 8) : Kst::rational(2));
    params->SetRatioB(isCjk || languageKind == LGK_StackedLetters ? Kst::rational(1) : Kst::rational(2, 5));
    params->SetFlagA(isCjk);
    params->SetFlagB(!isCjk && switches.B);
    if (!isCjk && switches.C)
        params->SetFlagC(true);
    // This stays null for languages other than CJK, and the session is then given no options.
    Kst::CPtr<IObjectsExtractionOptions> options;
    if (isCjk) {
        options = extraction->CreateOptions();
        options->SetFlagA(true);
        if (switches.OptionB)
            options->SetFlagB(true);
        if (switches.OptionC)
            options->SetFlagC(true);
    }
    return extraction->CreateSession(&pageInfo)->BuildLines(
        words, obstacles, &extractedObjects, params.Ptr(), options.Ptr());
}

void CollectRasterComponentsInRect(
    const IExtractedObjects& extractedObjects, const CSRect& rect, Kst::CArray<const CRasterComponent*>& components) {
    extractedObjects.GetRasterComponents().GetObjectsIntersectingRect(rect, components);
    extractedObjects.GetExtraRasterComponents().GetObjectsIntersectingRect(rect, components);
    auto words = extractedObjects.GetWordFragments().FindInRect(rect);
    for (const CWordFragment* const word : words) {
        if (word->GetRasterInfo() == nullptr)
            continue;
        // A word can meet the rectangle while some of its components lie outside, so they are
        // tested one by one.
        for (const Kst::CPtr<CRasterComponent>& component : word->GetRasterInfo()->GetComponents()) {
            if (component->GetRect().Intersects(rect))
                components.Add(component.Ptr());
        }
    }
    // A component listed twice would have its pixels added twice in SumBlackPixelsOfComponents.
    RemoveDuplicateObjects(components); // marks that could not be read are words, too
}

void CollectRasterComponentsInsideRect(const IExtractedObjects& extractedObjects, int maxTolerance, const CSRect& rect,
    Kst::CArray<const CRasterComponent*>& components) {
    CollectRasterComponentsInRect(extractedObjects, rect, components);
    // The filter runs over the whole array, so components that the caller had put there before are
    // tested as well.
    RemoveIf(components,
        [&](const CRasterComponent* component) { return !isNearlyInside(component->GetRect(), maxTolerance, rect); });
}

void CollectWordsAndInvertedZonesInsideRect(const IExtractedObjects& extractedObjects, int maxTolerance,
    const CSRect& rect, Kst::CArray<const CWordFragment*>& words, Kst::CArray<const CInvertedZone*>& zones) {
    collectInsideRect(extractedObjects.GetWordFragments(), maxTolerance, rect, words);
    collectInsideRect(extractedObjects.GetInvertedZones(), maxTolerance, rect, zones);
}

int SumBlackPixelsOfComponents(const Kst::CArray<const CRasterComponent*>& components) {
    int sum = 0;
    for (const CRasterComponent* const component : components)
        sum += component->BlackPixels;
    return sum;
}

int CountBlackPixelsInInvertedZones(
    const IExtractedObjects& extractedObjects, const Kst::CArray<const CInvertedZone*>& zones) {
    int sum = 0;
    // Zones are added up independently, so ink shared by two overlapping zones counts twice.
    for (const CInvertedZone* const zone : zones)
        sum += CountBlackPixelsInRegion(*extractedObjects.GetRunLengthImage(), *zone->GetRegion());
    return sum;
}

// The answer has one number per row, with row `from` at index 0 and `to` left out: rows 100 to 103
// give three entries.
Kst::CArray<int> MeasureInkOfRows(const Image::IImage& image, int from, int to) {
    const Kst::CPtr<Image::IRLEImageReader> reader = GetRleImageReader(image);
    Kst::CArray<int> ink;
    for (int y = from; y < to; y++) {
        int rowInk = 0;
        // A row ends with a marker run, not with a count. Runs from 5 to 9 and from 20 to 30 add
        // up to 14 pixels of ink.
        for (const Image::CRleRun* run = reader->GetRow(y); run->Start != Image::RleRowEnd.Start; run++)
            rowInk += run->End - run->Start;
        // The row is given back before the next one is asked for, so its runs must not be used
        // after this.
        reader->ReleaseRow(y);
        ink.Add(rowInk);
    }
    return ink;
}

int CountPageBlackPixelsInRect(const CSRect& rect, const IExtractedObjects& extractedObjects) {
    const Image::IImage* const image = extractedObjects.GetRunLengthImage();
    // No image is told apart from no ink: -1 against 0. Callers that compare or subtract the count
    // must bear this in mind.
    if (image == nullptr)
        return -1;
    // Callers may pass rectangles that stick out of the page; the part outside counts as white.
    const CSRect visibleRect = IntersectRects(rect, extractedObjects.GetPageRect());
    return visibleRect.IsEmpty() ? 0 : CountBlackPixelsInRect(*image, visibleRect);
}

bool IsOnDarkGround(const CWordFragment& word, const IExtractedObjects& extractedObjects) {
    if (word.IsInverted())
        return true;
    const CSRect& rect = word.GetRect();
    const int wordInk = CountPageBlackPixelsInRect(rect, extractedObjects);
    // The light spot of a bullet is as high as a line of text, and the ground begins beyond it.
    return std::ranges::any_of(std::array{1, 2}, [&](int distance) {
        // For a word of 100 by 20 the first round looks at 140 by 60. The ring around the word
        // then has 6400 pixels, and more than 3200 of them must be black.
        CSRect surroundings = InflatedRect(rect, distance * rect.Height());
        surroundings.IntersectRect(extractedObjects.GetPageRect());
        // The word's own ink is taken out, so that bold letters do not pass for a dark ground.
        // Without an image both counts are -1 and cancel out.
        const int ink = CountPageBlackPixelsInRect(surroundings, extractedObjects) - wordInk;
        return 2 * ink > surroundings.Area() - rect.Area();
    });
}

int CalculateTextWeightInRect(const CSRect& rect, const Kst::CArray<const CLineFragment*>& lines) {
    int weight = 0;
    for (const CLineFragment* const line : lines) {
        const CSRect& lineRect = line->GetRect();
        const int length = line->IsVertical() ? lineRect.Height() : lineRect.Width();
        const int thickness = line->IsVertical() ? lineRect.Width() : lineRect.Height();
        // A line shorter than it is thick would have a ratio of zero and add nothing.
        if (length < thickness)
            continue;
        const CQuality share(IntersectRects(rect, lineRect).Area(), lineRect.Area());
        // The weight is measured in squares of the line's thickness. A line of 400 by 20 has 20 of
        // them; if half of it lies in the rectangle and its text is perfect, it adds 10. Long
        // lines of small print thus weigh more than a short heading.
        weight += static_cast<int>((share * line->GetTextQuality()).Scale(length / thickness));
    }
    return weight;
}

void CollectContextLines(
    const CShadowContextObjects& contextObjects, const CSRect& rect, Kst::CArray<const CLineFragment*>& lines) {
    contextObjects.HorizontalLines->GetObjectsIntersectingRect(rect, lines);
    contextObjects.VerticalLines->GetObjectsIntersectingRect(rect, lines);
}

CQuality CalculateTextAmount(
    const CShadowContextObjects& contextObjects, const CSRect& rect, const CQualityRange<long long>& range) {
    Kst::CFastArray<const CLineFragment*, 64> lines;
    CollectContextLines(contextObjects, rect, lines);
    return RisingQuality(CalculateTextWeightInRect(rect, lines), range);
}

CQuality CalculateInkQuality(
    const CLineFragment& line, const IExtractedObjects& extractedObjects, const CQualityRange<Kst::rational>& range) {
    const int pagePixels = CountPageBlackPixelsInRect(line.GetRect(), extractedObjects);
    // Without an image nothing speaks against the line, so the count must not reach the comparison
    // below.
    if (pagePixels == -1)
        return CQuality::BestQuality;
    long long wordPixels = 0;
    for (const Kst::CPtr<CWordFragment>& word : line.GetWordFragments()) {
        const CRasterObjectInfo* const info = word->GetRasterInfo();
        wordPixels += info == nullptr ? 0 : info->BlackPixels;
    }
    // The limits are multiples of the ink that the words account for. With 1000 word pixels and a
    // range from 1.2 to 2, the quality starts to rise at 1200 page pixels and is full at 2000.
    // Words without raster data add nothing and so lower both limits.
    return RisingQuality(pagePixels, {(wordPixels * range.First).Round(), (wordPixels * range.Second).Round()});
}

long long CalculateTexturedArea(const CSRect& rect, const IExtractedObjects& extractedObjects) {
    auto textures = extractedObjects.GetTextureAreas().FindInRect(rect);
    long long area = 0;
    for (const CTextureArea* const texture : textures)
        area += IntersectRects(texture->GetRect(), rect).Area();
    // Overlapping textures are counted more than once, and the cap keeps the sum within the
    // rectangle.
    return std::min(area, rect.Area());
}

CQuality CalculateUnreadWordsQuality(const CSRect& rect, const IExtractedObjects& extractedObjects) {
    // This also keeps the division by the area below from meeting zero.
    if (rect.IsEmpty())
        return CQuality::WorstQuality;
    auto words = extractedObjects.GetWordFragments().FindInRect(rect);
    long long unreadArea = 0;
    for (const CWordFragment* const word : words) {
        if (word->GetQuality() == CQuality::WorstQuality)
            unreadArea += IntersectRects(word->GetRect(), rect).Area();
    }
    // In a rectangle of 10000 pixels, up to 500 under unread words do no harm, and from 2000 on
    // the quality is worst. The cap is needed because words may overlap.
    return FallingQuality(
        Kst::rational(std::min(unreadArea, rect.Area()), rect.Area()), {Kst::rational(1, 20), Kst::rational(1, 5)});
}

CQuality CalculateOuterRulesQuality(const CSRect& rect, const IExtractedObjects& extractedObjects, int textHeight) {
    auto rules = extractedObjects.GetHorzBlackSeparators().FindInRect(rect);
    extractedObjects.GetVertBlackSeparators().GetObjectsIntersectingRect(rect, rules);
    int outerLength = 0;
    for (const CBlackSeparator* const rule : rules) {
        // What counts is the part of the rule beyond the rectangle, along its own direction: 900
        // long with 600 inside gives 300. With a text height of 30 the quality falls from 150 on,
        // so this rule alone brings it to its worst.
        outerLength += GetSizeAlong(rule->GetRect(), rule->IsVertical()) -
            GetSizeAlong(IntersectRects(rule->GetRect(), rect), rule->IsVertical());
    }
    const int maxLength = 5 * textHeight;
    return FallingQuality(outerLength, {maxLength, 2 * maxLength});
}

void GetUncoveredRectParts(
    const CShadowHypothesis& first, const CShadowHypothesis& second, Kst::CArray<CSRect>& parts) {
    GetUncoveredRectParts(first.FinderResult->Rect, second.FinderResult->Rect, parts);
}

// Finds the strips of `b` beyond the sides of `a`. If `a` runs from 0 to 100 and `b` from 50 to
// 150 both ways, there is a strip below and one to the right, and both hold the corner from 100 to
// 150. Their areas must therefore not simply be added.
void GetUncoveredRectParts(const CSRect& a, const CSRect& b, Kst::CArray<CSRect>& parts) {
    if (b.Bottom > a.Bottom)
        parts.Add(CSRect(b.Left, a.Bottom, b.Right, b.Bottom));
    if (b.Top < a.Top)
        parts.Add(CSRect(b.Left, b.Top, b.Right, a.Top));
    if (b.Left < a.Left)
        parts.Add(CSRect(b.Left, b.Top, a.Left, b.Bottom));
    if (b.Right > a.Right)
        parts.Add(CSRect(a.Right, b.Top, b.Right, b.Bottom));
}

int CalculateLean(const Kst::rational& skewAngle, int length) {
    const double slope = std::abs(std::tan(skewAngle.ToDouble() * std::numbers::pi / 180));
    // The sign of the angle is dropped, and a slope beyond 45 degrees counts as 45, so the lean
    // does not exceed the length. Two degrees over 1000 pixels give 35.
    return Round(std::min(slope, 1.0) * length);
}

CQuality CalculateRectIsolationQuality(const CSRect& rect, const Image::IImage& image,
    const Image::IImage& transposedImage, int inkLimit, int searchSize, const CQualityRange<long long>& range) {
    // A search no wider than the lower limit could not find a margin that lifts the quality above
    // its worst.
    Kst::Check(inkLimit >= 0 && searchSize >= 1 && searchSize > range.First);
    // The narrowest of the four margins decides, so one crowded side is enough to spoil the
    // isolation. Margins to the left and right are measured on the transposed image, so the two
    // images must not be swapped.
    const int margin = std::min({MeasureHorizontalWhiteMargin(rect, inkLimit, transposedImage, searchSize, false, true),
        MeasureHorizontalWhiteMargin(rect, inkLimit, transposedImage, searchSize, false, false),
        MeasureVerticalWhiteMargin(rect, inkLimit, image, searchSize, false, true),
        MeasureVerticalWhiteMargin(rect, inkLimit, image, searchSize, false, false)});
    return RisingQuality(margin, range);
}

bool IsCuttingColumn(const CSRect& object, const CSRect& column, int margin) {
    const auto isInColumnsOf = [margin](const CSRect& inner, const CSRect& outer) {
        return outer.Left - margin <= inner.Left && inner.Right <= outer.Right + margin;
    };
    // An object that surrounds the column on all sides, such as a frame, holds it and does not cut
    // it. A headline as wide as that frame but lower than the column fails the height test and
    // does cut.
    const bool isHoldingColumn =
        isInColumnsOf(column, object) && object.Top <= column.Top && column.Bottom <= object.Bottom;
    // With a column from 100 to 300 and a margin of 5, an object from 250 to 400 cuts it. One from
    // 98 to 303 lies within it, and one from 297 to 400 barely touches it, so neither does.
    return column.Left + margin < object.Right && object.Left < column.Right - margin && !isHoldingColumn &&
        !isInColumnsOf(object, column);
}

CQuality CalculateUncutColumnQuality(
    const CSRect& column, int margin, const CLineFragments& lines, const CSRect& place) {
    auto found = lines.FindInRect(place);
    CQuality quality = CQuality::BestQuality;
    for (const CLineFragment* const line : found) {
        // Poorly read lines have no say. Each remaining one lowers the product by the opposite of
        // its text quality, so several fairly good lines together can condemn a column.
        if (IsCuttingColumn(line->GetRect(), column, margin) && line->GetTextQuality() >= MinCuttingLineQuality)
            quality = quality * GetOppositeQuality(line->GetTextQuality());
    }
    return quality;
}

bool IntersectsAnyRect(const CSRect& rect, const Kst::CArray<CSRect>& rects) {
    return std::ranges::any_of(rects, [&](const CSRect& other) { return rect.Intersects(other); });
}

bool HasHeavyWords(const CLineFragment& line) {
    long long weightedSum = 0;
    long long areaSum = 0;
    for (const Kst::CPtr<CWordFragment>& word : line.GetWordFragments()) {
        const CRasterObjectInfo* const info = word->GetRasterInfo();
        if (info == nullptr)
            continue;
        // The number of runs is a divisor below.
        Kst::Check(info->RowRuns >= 1);
        const long long area = word->GetRect().Area();
        // Ink divided by runs gives the mean stroke of a word, and its area is the weight. Strokes
        // of 30 on an area of 2000 and of 10 on 6000 average 15, so this line is not heavy.
        weightedSum += info->BlackPixels / info->RowRuns * area;
        areaSum += area;
    }
    // A line without raster data is not heavy. Whole division drops the fraction, so the mean must
    // reach 21 to pass.
    return areaSum != 0 && weightedSum / areaSum > MinHeavyStroke;
}

}
