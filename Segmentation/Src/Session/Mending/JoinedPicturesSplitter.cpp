#include "Session/Mending/JoinedPicturesSplitter.h"

#include "FoundLayout/FoundPictureBlock.h"
#include "Session/Mending/TextMeasures.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <PageObjectsSource.h>
#include <RasterInfo.h>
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
constexpr int MinPhotoSide = 36;
constexpr int MinLargeSide = 72;
constexpr int MinGapBetweenColumns = 14;
constexpr int MaxCaptionDistance = 25;
constexpr int MinGapBetweenTexts = 14;
constexpr int MaxUnderlineDistance = 3;

// Whether both stand in the same rows.
bool areInRow(const CSRect& left, const CSRect& right) {
    const int height = std::max(left.Height(), right.Height());
    return 20 * std::abs(left.Top - right.Top) <= height && 20 * std::abs(left.Bottom - right.Bottom) <= height;
}

// Joins what lies closer than the gap, from left to right in a row, else from top to bottom.
Kst::CArray<CSRect> joinAcrossGaps(Kst::CArray<CSRect> ink, bool isRow, int minGap) {
    const auto getExtent = [isRow](const CSRect& rect) { return GetExtentAlong(rect, !isRow); };
    ink.QuickSort([&](const CSRect& a, const CSRect& b) { return getExtent(a).Begin < getExtent(b).Begin; });
    Kst::CArray<CSRect> parts;
    for (const CSRect& rect : ink) {
        if (parts.IsEmpty() || getExtent(rect).Begin - getExtent(parts.Last()).End >= minGap)
            parts.Add(rect);
        else
            parts.Last().UnionRect(rect);
    }
    return parts;
}

// Whether words that were read stand on half of the line.
bool isUnderline(const CSRect& line, const IExtractedObjects& objects) {
    const int distance = ConvertPointsToPixels(MaxUnderlineDistance, objects.GetResolution());
    const CSRect foot(line.Left, line.Top - distance, line.Right, line.Top);
    auto words = objects.GetWordFragments().FindInRect(foot);
    int length = 0;
    for (const CWordFragment* word : words) {
        const CSRect& rect = word->GetRect();
        if (IsReadText(*word) && 2 * foot.Top >= rect.Top + rect.Bottom)
            length += IntersectRects(rect, foot).Width();
    }
    return 2 * length >= line.Width();
}

}

CJoinedPicturesSplitter::CJoinedPicturesSplitter(Scrivo::IPageObjects* pageObjects) : pageObjects(pageObjects) {
}

CJoinedPicturesSplitter::~CJoinedPicturesSplitter() = default;

int CJoinedPicturesSplitter::toPixels(int points) const {
    return ConvertPointsToPixels(points, pageObjects->GetExtractedObjects()->GetResolution());
}

void CJoinedPicturesSplitter::Split(CFoundBlocks& blocks) const {
    CFoundBlocks newPictures;
    for (const Kst::CPtr<CFoundBlock>& block : blocks) {
        if (block->GetType() != FBT_Picture)
            continue;
        const auto& picture = Kst::ClassCast<const CFoundPictureBlock>(block);
        if (picture.GetKind() != CFoundPictureBlock::PictureKind || !picture.GetDocumentImages().IsEmpty())
            continue;
        Kst::CArray<CSRect> parts;
        for (const CSRect& part : cut(picture.GetRect(), false))
            parts.Append(cut(part, true));
        if (parts.Size() == 1)
            continue;
        block->SetRect(parts.First());
        for (int i = 1; i < parts.Size(); i++)
            newPictures.Add(new CFoundPictureBlock(CreateRegion(parts[i]).Ptr(), CFoundPictureBlock::PictureKind));
    }
    blocks.Append(newPictures);
}

// Finds the drawings that stand side by side in a row, else below each other; the picture itself when it stays whole.
Kst::CArray<CSRect> CJoinedPicturesSplitter::cut(const CSRect& picture, bool isRow) const {
    const int minGap = isRow ? toPixels(MinGapBetweenColumns) : 1;
    Kst::CArray<CSRect> parts;
    for (const CSRect& ink : joinAcrossGaps(collectInk(picture), isRow, minGap)) {
        const bool isNext = parts.IsEmpty() ||
            (isRow ? areApart(parts.Last(), ink, picture)
                   : measureText({picture.Left, parts.Last().Bottom, picture.Right, ink.Top}) >=
                        toPixels(MinTextWidth));
        if (isNext)
            parts.Add(ink);
        else
            parts.Last().UnionRect(ink);
    }
    const bool areDrawings = std::ranges::all_of(parts,
        [this](const CSRect& part) { return std::min(part.Width(), part.Height()) >= toPixels(MinDrawingSide); });
    return parts.Size() > 1 && areDrawings ? parts : Kst::CArray<CSRect>{picture};
}

// Whether there is text between them, or each has one of its own above or below. Large ones of one height may just stand
// far from each other.
bool CJoinedPicturesSplitter::areApart(const CSRect& left, const CSRect& right, const CSRect& picture) const {
    const int side = std::min({left.Width(), left.Height(), right.Width(), right.Height()});
    const int captionHeight = toPixels(MaxCaptionDistance);
    return measureText({left.Right, picture.Top, right.Left, picture.Bottom}) >= toPixels(MinTextWidth) ||
        (side >= toPixels(MinLargeSide) && 2 * (right.Left - left.Right) >= side && areInRow(left, right)) ||
        (side >= toPixels(MinPhotoSide) &&
            (haveOwnTexts(left, right, picture.Bottom, picture.Bottom + captionHeight) ||
                haveOwnTexts(left, right, picture.Top - captionHeight, picture.Top)));
}

// Whether each has a text in these rows that does not reach to the other one.
bool CJoinedPicturesSplitter::haveOwnTexts(const CSRect& left, const CSRect& right, int top, int bottom) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    const int margin = toPixels(MinGapBetweenTexts);
    Kst::CArray<CShortInterval> texts;
    for (const CWordFragment* word :
        objects.GetWordFragments().FindInRect({objects.GetPageRect().Left, top, objects.GetPageRect().Right, bottom})) {
        if (IsReadText(*word))
            texts.Add({word->GetRect().Left, word->GetRect().Right});
    }
    MergeIntervals(texts, margin);
    const auto hasText = [&](const CSRect& picture, const CSRect& other) {
        return std::ranges::any_of(texts, [&](const CShortInterval& text) {
            return GetCommonLength(text, {picture.Left - margin, picture.Right}) > 0 &&
                GetCommonLength(text, {other.Left, other.Right}) <= 0;
        });
    };
    return hasText(left, right) && hasText(right, left);
}

// Collects everything but the ground, words and the lines under them.
Kst::CArray<CSRect> CJoinedPicturesSplitter::collectInk(const CSRect& picture) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    Kst::CArray<CSRect> ink;
    const auto add = [&](const auto& found) {
        for (const CRectangularArea* area : found) {
            if (!area->GetRect().IncludesRect(picture))
                ink.Add(IntersectRects(area->GetRect(), picture));
        }
    };
    add(objects.GetRasterComponents().FindInRect(picture));
    add(objects.GetExtraRasterComponents().FindInRect(picture));
    add(objects.GetVertBlackSeparators().FindInRect(picture));
    auto rules = objects.GetHorzBlackSeparators().FindInRect(picture);
    RemoveIf(rules, [&](const CBlackSeparator* rule) { return isUnderline(rule->GetRect(), objects); });
    add(rules);
    return ink;
}

// Adds up the width of the words that stand in these rows alone.
int CJoinedPicturesSplitter::measureText(const CSRect& rect) const {
    int width = 0;
    for (const CWordFragment* word : pageObjects->GetExtractedObjects()->GetWordFragments().FindInRect(rect)) {
        const CSRect& place = word->GetRect();
        if (IsReadText(*word) && place.Top >= rect.Top && place.Bottom <= rect.Bottom)
            width += place.Width();
    }
    return width;
}

}
