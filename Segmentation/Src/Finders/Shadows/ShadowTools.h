#pragma once

#include <Array.h>
#include <HashTable.h>
#include <Object.h>
#include <ObjectsExtraction.h>
#include <Quality.h>
#include <QualityRamps.h>
#include <Rect.h>

namespace Image {
class IImage;
class IRegion;
}

namespace Folian {

class CBlackSeparator;
class CDottedSeparator;
class CInvertedZone;
class CLineFragment;
class CLineFragments;
class CLineFragments;
class CRasterComponent;
class CWhiteSeparator;
class CWordFragment;
class IExtractedObjects;
struct CShadowContextObjects;
struct CShadowHypothesis;

// Objects of the page that meet a region, by their shapes. These append, in the order of the page: horizontal objects
// first, then vertical ones.
void CollectBlackSeparatorsInRegion(
    const IExtractedObjects& extractedObjects, const Image::IRegion& region, Kst::CArray<CBlackSeparator*>& separators);
void CollectDottedSeparatorsInRegion(const IExtractedObjects& extractedObjects, const Image::IRegion& region,
    Kst::CArray<CDottedSeparator*>& separators);
void CollectWhiteSeparatorsInRegion(
    const IExtractedObjects& extractedObjects, const Image::IRegion& region, Kst::CArray<CWhiteSeparator*>& separators);
void CollectInvertedZonesInRegion(
    const IExtractedObjects& extractedObjects, const Image::IRegion& region, Kst::CArray<CInvertedZone*>& zones);
void CollectWordFragmentsInRegion(const IExtractedObjects& extractedObjects, const Image::IRegion& region,
    bool withVertical, Kst::CArray<CWordFragment*>& words);

// Further switches of the extraction of lines, as the host names them. Ours ignores them. All but B are switched on or
// left as the host makes them.
struct CShadowLinesSwitches {
    bool B = false;
    bool C = false;
    bool OptionB = true; // the options are for CJK pages
    bool OptionC = true;
};

// Joins words to text lines, over gaps of two text heights. No line runs across an obstacle.
Kst::CPtr<CLineFragments> BuildShadowLines(const CWords& words, const CAreas& obstacles,
    IExtractedObjects& extractedObjects, Scrivo::IPageInfo& pageInfo, const CShadowLinesSwitches& switches);

// Everything black that meets a rectangle, the letters of words as well as pictures and specks. Appends each component
// once.
void CollectRasterComponentsInRect(
    const IExtractedObjects& extractedObjects, const CSRect& rect, Kst::CArray<const CRasterComponent*>& components);

// Objects that lie inside a rectangle. They may stick out by a tenth of their longer side, at most by `maxTolerance`.
void CollectRasterComponentsInsideRect(const IExtractedObjects& extractedObjects, int maxTolerance, const CSRect& rect,
    Kst::CArray<const CRasterComponent*>& components);
void CollectWordsAndInvertedZonesInsideRect(const IExtractedObjects& extractedObjects, int maxTolerance,
    const CSRect& rect, Kst::CArray<const CWordFragment*>& words, Kst::CArray<const CInvertedZone*>& zones);

int SumBlackPixelsOfComponents(const Kst::CArray<const CRasterComponent*>& components);
int CountBlackPixelsInInvertedZones(
    const IExtractedObjects& extractedObjects, const Kst::CArray<const CInvertedZone*>& zones);
Kst::CArray<int> MeasureInkOfRows(const Image::IImage& image, int from, int to); // black pixels of each
int CountPageBlackPixelsInRect(const CSRect& rect, const IExtractedObjects& extractedObjects); // -1 without an image

// Is it light text, or does it stand in a light spot with dark ground around it?
bool IsOnDarkGround(const CWordFragment& word, const IExtractedObjects& extractedObjects);

// The length of the text lines in a rectangle, in line heights. Bad text counts less.
int CalculateTextWeightInRect(const CSRect& rect, const Kst::CArray<const CLineFragment*>& lines);

// Both look at the text lines of the context that meet the rectangle, horizontal ones first. The amount is the weight on
// a range of line heights.
void CollectContextLines(
    const CShadowContextObjects& contextObjects, const CSRect& rect, Kst::CArray<const CLineFragment*>& lines);
CQuality CalculateTextAmount(
    const CShadowContextObjects& contextObjects, const CSRect& rect, const CQualityRange<long long>& range);

// Rates a line by how much of the ink of its words the black-and-white page shows. The range is in shares of that ink.
CQuality CalculateInkQuality(
    const CLineFragment& line, const IExtractedObjects& extractedObjects, const CQualityRange<Kst::rational>& range);

// Where texture areas overlap they count twice, but never more than the rectangle.
long long CalculateTexturedArea(const CSRect& rect, const IExtractedObjects& extractedObjects);

// What speaks for a table in a rectangle: few marks that could not be read, and rules that do not stick far out of it.
CQuality CalculateUnreadWordsQuality(const CSRect& rect, const IExtractedObjects& extractedObjects);
CQuality CalculateOuterRulesQuality(const CSRect& rect, const IExtractedObjects& extractedObjects, int textHeight);

// Appends the strips by which the second document reaches beyond the first one: below, above, left and right of it.
void GetUncoveredRectParts(const CShadowHypothesis& first, const CShadowHypothesis& second, Kst::CArray<CSRect>& parts);
void GetUncoveredRectParts(const CSRect& first, const CSRect& second, Kst::CArray<CSRect>& parts);

// How far the edge of a scan that leans by so many degrees moves sideways over a length, and no further than that length.
int CalculateLean(const Kst::rational& skewAngle, int length);

// Rates the smallest white margin around the rectangle. `range` holds the margins that are the worst and the best.
CQuality CalculateRectIsolationQuality(const CSRect& rect, const Image::IImage& image,
    const Image::IImage& transposedImage, int inkLimit, int searchSize, const CQualityRange<long long>& range);

// Does the object run over the left or right side of a column, by more than the margin? One that holds the whole column
// does not cut it.
bool IsCuttingColumn(const CSRect& object, const CSRect& column, int margin);
// Every sure text line of a place that does so speaks against the column.
CQuality CalculateUncutColumnQuality(
    const CSRect& column, int margin, const CLineFragments& lines, const CSRect& place);

bool IntersectsAnyRect(const CSRect& rect, const Kst::CArray<CSRect>& rects);

// Are the strokes of the line as thick as those of blots?
bool HasHeavyWords(const CLineFragment& line);

// Leaves the first occurrence of each object.
template <class T> void RemoveDuplicateObjects(Kst::CArray<T*>& objects) {
    Kst::CHashTable<T*, Kst::CObjectRectHash<T*>> seen;
    int count = 0;
    for (int i = 0; i < objects.Size(); i++) {
        T* const object = objects[i];
        if (seen.Add(object))
            objects[count++] = object;
    }
    objects.SetSize(count);
}

}
