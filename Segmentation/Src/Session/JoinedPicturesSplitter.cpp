/*
 * Cuts a picture block that holds several separate pictures into a block each. Split first cuts
 * from top to bottom where read text lies between drawings, then looks in each part for a grid of
 * equal photos, and failing that for wide gaps between small signs. The cuts rest on the
 * rectangles of objects already extracted from the page, and limits in points are converted with
 * its resolution. When its conditions fail, a step gives back its input whole, or findGrid an
 * empty list, so in doubt nothing is cut.
 */
#include "Session/JoinedPicturesSplitter.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "Session/NewBlocks.h"
#include "Session/TextMeasures.h"
#include <algorithm>
#include <ArrayTools.h>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <PageAreas.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <Separators.h>
#include <TextExtents.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// Points.
constexpr int MinDrawingSide = 12;
constexpr int MinTextWidth = 24;
constexpr int MaxSignSize = 60;
constexpr int FrameMargin = 4;
constexpr int MinPhotoSide = 36;

constexpr int MinPhotosCount = 3;

// Heights of a row of signs, widths of a column. Signs with words stand in rows, and their words apart.
const Kst::rational MinGapInRow(9, 20);
const Kst::rational MinGapInColumn(1, 5);

// The difference may be a twentieth of the larger length: 100 and 95 are alike (20 * 5 <= 100),
// 100 and 94 are not (120 > 100).
bool areAlike(int length, int other) {
    return 20 * std::abs(length - other) <= std::max(length, other);
}

template <class TObjects> void addRects(const TObjects& objects, const CSRect& picture, Kst::CArray<CSRect>& rects) {
    Kst::CArray<const CRectangularArea*> found;
    objects.GetObjectsIntersectingRect(picture, found);
    for (const CRectangularArea* object : found)
        rects.Add(IntersectRects(object->GetRect(), picture));
}

}

CJoinedPicturesSplitter::CJoinedPicturesSplitter(Scrivo::IPageObjects* pageObjects) : pageObjects(pageObjects) {
}

CJoinedPicturesSplitter::~CJoinedPicturesSplitter() = default;

int CJoinedPicturesSplitter::toPixels(int points) const {
    return ConvertPointsToPixels(points, pageObjects->GetExtractedObjects()->GetResolution());
}

void CJoinedPicturesSplitter::Split(CFoundLayout& foundLayout) const {
    CFoundBlocks blocks;
    foundLayout.GetLeafBlocksForChange(blocks);
    CFoundBlocks newPictures;
    for (const Kst::CPtr<CFoundBlock>& block : blocks) {
        if (block->GetType() != FBT_Picture)
            continue;
        auto& picture = Kst::ClassCast<CFoundPictureBlock>(block);
        if (picture.GetKind() != CFoundPictureBlock::PictureKind || !picture.GetDocumentImages().IsEmpty())
            continue;
        Kst::CArray<CSRect> parts;
        for (const CSRect& part : cutAtText(picture.GetRect())) {
            const Kst::CArray<CSRect> photos = findGrid(part);
            parts.Append(photos.IsEmpty() ? cutBetweenSigns(part) : photos);
        }
        // There is at least one part, since neither cutAtText nor cutBetweenSigns returns an empty
        // list. The block itself takes the first part, and new blocks are made just for the
        // others.
        if (parts.First() != picture.GetRect())
            picture.SetRect(parts.First());
        for (int i = 1; i < parts.Size(); i++)
            newPictures.Add(new CFoundPictureBlock(CreateRegion(parts[i]).Ptr(), CFoundPictureBlock::PictureKind));
    }
    PlaceNewBlocks(newPictures, foundLayout);
}

Kst::CArray<CSRect> CJoinedPicturesSplitter::cutAtText(const CSRect& picture) const {
    Kst::CArray<CSRect> ink = collectDrawnRects(picture);
    // Each rectangle is compared only with the last part, which works because they come in the
    // order of their top edges.
    ink.QuickSort([](const CSRect& a, const CSRect& b) { return a.Top < b.Top; });
    Kst::CArray<CSRect> parts;
    for (const CSRect& rect : ink) {
        if (parts.IsEmpty() || isTextBetween(parts.Last(), rect, picture))
            parts.Add(rect);
        else
            parts.Last().UnionRect(rect);
    }
    if (parts.Size() < 2 ||
        std::none_of(parts.begin(), parts.end(), [this](const auto& part) { return isDrawing(part); }))
        return {picture};
    // A field goes with its text. What nobody has read is nowhere else.
    RemoveIf(
        parts, [this](const CSRect& part) { return !isDrawing(part) && (measureText(part) > 0 || isFramed(part)); });
    // One leftover that is neither a drawing nor explained by text or a frame undoes the whole
    // cut. If a single drawing remains, the picture shrinks to it and gives up the text around it.
    return std::all_of(parts.begin(), parts.end(), [this](const auto& part) { return isDrawing(part); })
        ? parts
        : Kst::CArray<CSRect>{picture};
}

// The shorter side decides, so a long thin line is no drawing. At 300 dpi the limit is 12 * 300 /
// 72 = 50 pixels.
bool CJoinedPicturesSplitter::isDrawing(const CSRect& part) const {
    return std::min(part.Width(), part.Height()) >= toPixels(MinDrawingSide);
}

// Photos of one size in rows and columns. None when the picture is no such sheet.
Kst::CArray<CSRect> CJoinedPicturesSplitter::findGrid(const CSRect& picture) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    Kst::CArray<CSRect> ink; // a mark may hold photos that stand close to each other
    addRects(objects.GetExtraRasterComponents(), picture, ink);
    addRects(objects.GetRasterComponents(), picture, ink);
    Kst::CArray<CShortInterval> columns;
    Kst::CArray<CShortInterval> rows;
    for (const CSRect& rect : ink) {
        columns.Add({rect.Left, rect.Right});
        rows.Add({rect.Top, rect.Bottom});
    }
    // Changes its argument: the loops below walk the merged intervals. Each is compared with the
    // first: beside 200 pixels, 195 passes and 188 does not (20 * 12 > 200). Without intervals it
    // returns true and never reads intervals[0]; the count below then rejects the picture.
    const auto areEven = [this](Kst::CArray<CShortInterval>& intervals) {
        RemoveEmptyIntervals(intervals);
        MergeIntervals(intervals, toPixels(1));
        return std::all_of(intervals.begin(), intervals.end(), [&](const CShortInterval& interval) {
            return interval.Length() >= toPixels(MinPhotoSide) && areAlike(interval.Length(), intervals[0].Length());
        });
    };
    if (!areEven(columns) || !areEven(rows) || columns.Size() * rows.Size() < MinPhotosCount)
        return {};
    Kst::CArray<CSRect> photos;
    for (const CShortInterval& row : rows) {
        for (const CShortInterval& column : columns) {
            const CSRect place(column.Begin, row.Begin, column.End, row.End);
            CSRect photo;
            for (const CSRect& rect : ink)
                photo.UnionRect(IntersectRects(rect, place));
            // Even rows and columns do not prove that each cell is filled. One cell without ink,
            // or with ink that falls short by more than a twentieth either way, gives up the whole
            // grid.
            if (!areAlike(photo.Width(), place.Width()) || !areAlike(photo.Height(), place.Height()))
                return {};
            photos.Add(photo);
        }
    }
    return photos;
}

// Small pictures in a row or column that stand for themselves.
Kst::CArray<CSRect> CJoinedPicturesSplitter::cutBetweenSigns(const CSRect& picture) const {
    for (const bool isRow : {true, false}) {
        const int thickness = isRow ? picture.Height() : picture.Width();
        if (thickness > toPixels(MaxSignSize))
            continue;
        const auto getExtent = [isRow](const CSRect& rect) { return GetExtentAlong(rect, !isRow); };
        Kst::CArray<CSRect> ink = collectDrawnRects(picture);
        // Read words count as ink here, while cutAtText leaves them out, so a sign keeps the word
        // that stands close to it.
        addSmallMarks(picture, ink);
        ink.QuickSort([&](const CSRect& a, const CSRect& b) { return getExtent(a).Begin < getExtent(b).Begin; });
        // The gap grows with the thickness: a row 40 pixels high is cut at gaps of 18 pixels or
        // more, a column 40 pixels wide at 8 or more.
        const Kst::rational minGap = (isRow ? MinGapInRow : MinGapInColumn) * thickness;
        Kst::CArray<CSRect> parts;
        for (const CSRect& rect : ink) {
            // The extent of the last part is that of its union, so a small mark lying within the
            // span of a wide one opens no gap.
            if (parts.IsEmpty() || getExtent(rect).Begin - getExtent(parts.Last()).End >= minGap)
                parts.Add(rect);
            else
                parts.Last().UnionRect(rect);
        }
        if (parts.Size() > 1 &&
            std::all_of(parts.begin(), parts.end(), [this](const auto& part) { return isDrawing(part); }))
            return parts;
    }
    return {picture};
}

// Lines under words are no part of a drawing.
Kst::CArray<CSRect> CJoinedPicturesSplitter::collectDrawnRects(const CSRect& picture) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    Kst::CArray<CSRect> result;
    Kst::CArray<const CWordFragment*> words;
    objects.GetWordFragments().GetObjectsIntersectingRect(picture, words);
    for (const CWordFragment* word : words) {
        // A word read this badly is taken for a piece of drawing. Better ones are left out, which
        // leaves the gaps that cutAtText looks into.
        if (word->GetQuality() <= CQuality::WorstQuality)
            result.Add(IntersectRects(word->GetRect(), picture));
    }
    addRects(objects.GetVertBlackSeparators(), picture, result);
    Kst::CArray<const CInvertedZone*> zones;
    objects.GetInvertedZones().GetObjectsIntersectingRect(picture, zones);
    for (const CInvertedZone* zone : zones) {
        if (!zone->GetRect().IncludesRect(picture)) // else it is the ground
            result.Add(IntersectRects(zone->GetRect(), picture));
    }
    return result;
}

// Everything else that hangs together.
void CJoinedPicturesSplitter::addSmallMarks(const CSRect& picture, Kst::CArray<CSRect>& rects) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    addRects(objects.GetHorzBlackSeparators(), picture, rects);
    addRects(objects.GetRasterComponents(), picture, rects);
    addRects(objects.GetWordFragments(), picture, rects);
}

// The name beside a logo stands at its foot.
bool CJoinedPicturesSplitter::isTextBetween(const CSRect& above, const CSRect& below, const CSRect& picture) const {
    if (above.Bottom >= below.Top)
        return false;
    const bool isLogo = isDrawing(above); // and no legend of a chart
    // A word must end above the lower drawing and begin below the upper one, save beside a logo:
    // if the logo ends at 100, a word from 80 to 110 still counts when the two do not overlap
    // horizontally.
    const auto isBetween = [&above, &below, isLogo](const CSRect& word) {
        return word.Bottom <= below.Top && (word.Top >= above.Bottom || (isLogo && !OverlapHorizontally(word, above)));
    };
    return measureText({picture.Left, above.Bottom, picture.Right, below.Top}, isBetween) >= toPixels(MinTextWidth);
}

// By a line above and one below it.
bool CJoinedPicturesSplitter::isFramed(const CSRect& part) const {
    const int margin = toPixels(FrameMargin);
    const CBlackSeparators& rules = pageObjects->GetExtractedObjects()->GetHorzBlackSeparators();
    // A single line has to reach both sides, give or take the margin; two halves end to end do not
    // make a frame.
    const auto hasLineAt = [&](int y) {
        Kst::CArray<const CBlackSeparator*> lines;
        rules.GetObjectsIntersectingRect({part.Left, y - margin, part.Right, y + margin}, lines);
        return std::any_of(lines.begin(), lines.end(), [&part, margin](const CBlackSeparator* line) {
            return line->GetRect().Left <= part.Left + margin && line->GetRect().Right >= part.Right - margin;
        });
    };
    return hasLineAt(part.Top) && hasLineAt(part.Bottom);
}

// The width of the words that stand inside.
int CJoinedPicturesSplitter::measureText(const CSRect& rect) const {
    return measureText(
        rect, [&rect](const CSRect& word) { return word.Top >= rect.Top && word.Bottom <= rect.Bottom; });
}

template <class TTest> int CJoinedPicturesSplitter::measureText(const CSRect& rect, const TTest& test) const {
    Kst::CArray<const CWordFragment*> words;
    pageObjects->GetExtractedObjects()->GetWordFragments().GetObjectsIntersectingRect(rect, words);
    int width = 0;
    for (const CWordFragment* word : words) {
        // Full widths are added, not clipped to the rectangle, and words on different lines add up
        // too: two of 60 pixels give 120.
        if (IsReadText(*word) && test(word->GetRect()))
            width += word->GetRect().Width();
    }
    return width;
}

}
