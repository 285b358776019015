#include "Session/JoinedPicturesSplitter.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "Session/NewBlocks.h"
#include <algorithm>
#include <ExtractedObjects.h>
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
constexpr int MinDrawingSide = 18;
constexpr int MinTextWidth = 24;
constexpr int MaxSignSize = 60;

// Heights of a row of signs, widths of a column. Signs with words stand in rows, and their words apart.
const Kst::rational MinGapInRow(9, 20);
const Kst::rational MinGapInColumn(1, 5);

const CQuality MinWordQuality = 512;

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
        for (const CSRect& part : cutAtText(picture.GetRect()))
            parts.Append(cutBetweenSigns(part));
        if (parts.First() != picture.GetRect())
            picture.SetRect(parts.First());
        for (int i = 1; i < parts.Size(); i++)
            newPictures.Add(new CFoundPictureBlock(CreateRegion(parts[i]).Ptr(), CFoundPictureBlock::PictureKind));
    }
    PlaceNewBlocks(newPictures, foundLayout);
}

Kst::CArray<CSRect> CJoinedPicturesSplitter::cutAtText(const CSRect& picture) const {
    Kst::CArray<CSRect> ink = collectDrawnRects(picture);
    ink.QuickSort([](const CSRect& a, const CSRect& b) { return a.Top < b.Top; });
    Kst::CArray<CSRect> parts;
    CSRect part;
    bool isCut = false;
    const auto finishPart = [&] {
        if (std::min(part.Width(), part.Height()) >= toPixels(MinDrawingSide))
            parts.Add(part);
        part = CSRect();
    };
    for (const CSRect& rect : ink) {
        if (!part.IsEmpty() && hasTextInRows(picture, {part.Bottom, rect.Top})) {
            finishPart();
            isCut = true;
        }
        part.UnionRect(rect);
    }
    finishPart();
    return isCut && !parts.IsEmpty() ? parts : Kst::CArray<CSRect>{picture};
}

// Small pictures in a row or column that stand for themselves.
Kst::CArray<CSRect> CJoinedPicturesSplitter::cutBetweenSigns(const CSRect& picture) const {
    for (const bool isRow : {true, false}) {
        const int thickness = isRow ? picture.Height() : picture.Width();
        if (thickness > toPixels(MaxSignSize))
            continue;
        const auto getExtent = [isRow](const CSRect& rect) { return GetExtentAlong(rect, !isRow); };
        Kst::CArray<CSRect> ink = collectDrawnRects(picture);
        addSmallMarks(picture, ink);
        ink.QuickSort([&](const CSRect& a, const CSRect& b) { return getExtent(a).Begin < getExtent(b).Begin; });
        const Kst::rational minGap = (isRow ? MinGapInRow : MinGapInColumn) * thickness;
        Kst::CArray<CSRect> parts;
        for (const CSRect& rect : ink) {
            if (parts.IsEmpty() || getExtent(rect).Begin - getExtent(parts.Last()).End >= minGap)
                parts.Add(rect);
            else
                parts.Last().UnionRect(rect);
        }
        if (parts.Size() > 1)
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
        if (word->GetQuality() <= CQuality::WorstQuality)
            result.Add(IntersectRects(word->GetRect(), picture));
    }
    addRects(objects.GetVertBlackSeparators(), picture, result);
    addRects(objects.GetInvertedZones(), picture, result);
    return result;
}

// Everything else that hangs together.
void CJoinedPicturesSplitter::addSmallMarks(const CSRect& picture, Kst::CArray<CSRect>& rects) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    addRects(objects.GetHorzBlackSeparators(), picture, rects);
    addRects(objects.GetRasterComponents(), picture, rects);
    Kst::CArray<const CWordFragment*> words;
    objects.GetWordFragments().GetObjectsIntersectingRect(picture, words);
    for (const CWordFragment* word : words)
        rects.Add(IntersectRects(word->GetRect(), picture));
}

bool CJoinedPicturesSplitter::hasTextInRows(const CSRect& picture, const CShortInterval& rows) const {
    if (rows.IsEmpty())
        return false;
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    Kst::CArray<const CWordFragment*> words;
    objects.GetWordFragments().GetObjectsIntersectingRect({picture.Left, rows.Begin, picture.Right, rows.End}, words);
    int width = 0;
    for (const CWordFragment* word : words) {
        const CSRect& rect = word->GetRect();
        if (word->GetQuality() >= MinWordQuality && rect.Top >= rows.Begin && rect.Bottom <= rows.End)
            width += rect.Width();
    }
    return width >= toPixels(MinTextWidth);
}

}
