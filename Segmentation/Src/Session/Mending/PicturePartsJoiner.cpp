#include "Session/Mending/PicturePartsJoiner.h"

#include "FoundLayout/FoundPictureBlock.h"
#include "Session/Mending/MendingMeasures.h"
#include <algorithm>
#include <cstdlib>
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
constexpr int MaxPartsGap = 11;
constexpr int MinPhotoSide = 36;
constexpr int MaxWritingGap = 42;
constexpr int MaxWritingGapInRow = 216;
constexpr int MinLetterSize = 3;
constexpr int MaxLetterHeight = 14;
constexpr int MaxAxesGap = 2;
constexpr int MaxOverlap = 2;
constexpr int MaxToolSize = 48;
constexpr int MaxToolMargin = 10;

constexpr int MinLettersCount = 4;
constexpr int MinViewerWidth = 4; // tools
constexpr int MinRuleLength = 20; // heights
constexpr int MaxOutlineToPicture = 4; // areas
const Kst::rational MinPhotoFill(4, 5);

// Whether the rule is no longer than the side of the picture; rules of the page are.
bool isAlongSide(const CBlackSeparator& rule, const CSRect& picture) {
    const CShortInterval length = GetExtentAlong(rule.GetRect(), rule.IsVertical());
    const CShortInterval side = GetExtentAlong(picture, rule.IsVertical());
    return side.Begin <= length.Begin && length.End <= side.End;
}

// Whether two things lie side by side: their extents have half of the smaller one's length in common, and the gap
// between them is small.
bool areNear(const CShortInterval& a, const CShortInterval& b, int gapAcross, int maxGap) {
    return gapAcross <= maxGap && 2 * GetCommonLength(a, b) >= std::min(a.Length(), b.Length());
}

}

CPicturePartsJoiner::CPicturePartsJoiner(Scrivo::IPageObjects* pageObjects) : pageObjects(pageObjects) {
}

CPicturePartsJoiner::~CPicturePartsJoiner() = default;

int CPicturePartsJoiner::toPixels(int points) const {
    return ConvertPointsToPixels(points, pageObjects->GetExtractedObjects()->GetResolution());
}

void CPicturePartsJoiner::Join(
    CFoundPictures& pictures, const Kst::CArray<Kst::CPtr<const CFoundBlock>>& others) const {
    if (pictures.IsEmpty())
        return;
    const CBlocksMap othersMap(others);
    const auto isFree = [&othersMap, tolerance = toPixels(MaxOverlap)](CSRect rect) {
        rect.InflateRect(-tolerance, -tolerance);
        return !othersMap.HasBlock(
            rect, [&rect](const CFoundBlock& block) { return block.GetRegion()->IntersectsRect(rect); });
    };
    const auto absorb = [&](CFoundPictureBlock& picture, int other) {
        for (const Sidelo::IDocumentImage* image : pictures[other]->GetDocumentImages())
            picture.AddDocumentImage(image);
        pictures.DeleteAt(other);
    };
    const Kst::CArray<CSRect> looseMarks = findLooseMarks(othersMap);
    const auto widenPicture = [&](int i) { pictures[i]->SetRect(widen(pictures[i]->GetRect(), looseMarks, isFree)); };
    for (int i = 0; i < pictures.Size(); i++) {
        widenPicture(i);
        for (int j = 0; j < pictures.Size(); j++) {
            const CSRect& first = pictures[i]->GetRect();
            const CSRect& second = pictures[j]->GetRect();
            const CSRect whole = UniteRects(first, second);
            if (j == i || (!areParts(first, second) && !areParts(second, first)) || !isFree(whole))
                continue;
            const int other = std::max(i, j);
            i = std::min(i, j);
            pictures[i]->SetRect(whole);
            absorb(*pictures[i], other);
            widenPicture(i);
            j = -1; // others may have come near
        }
    }
    Kst::CArray<CSRect> outlines;
    for (const Kst::CPtr<CFoundPictureBlock>& picture : pictures)
        outlines.Add(findViewer(picture->GetRect(), pictures));
    outlines.Append(findAxes());
    for (const CSRect& outline : outlines) {
        CSRect drawing;
        Kst::CArray<int> inside;
        for (int i = 0; i < pictures.Size(); i++) {
            if (!DoRectsOverlap(outline, pictures[i]->GetRect()))
                continue;
            inside.Add(i);
            drawing.UnionRect(pictures[i]->GetRect());
        }
        if (inside.IsEmpty() || !outline.IncludesRect(drawing) ||
            outline.Area() > MaxOutlineToPicture * drawing.Area() || !isFree(outline))
            continue;
        CFoundPictureBlock& picture = *pictures[inside.First()];
        picture.SetRect(outline);
        for (int i = inside.Size() - 1; i > 0; i--)
            absorb(picture, inside[i]);
    }
}

// Collects the marks and letters that nobody has read and no block holds. Specks are left out, and so are rows of dots
// or signs, which may be rules.
Kst::CArray<CSRect> CPicturePartsJoiner::findLooseMarks(const CBlocksMap& others) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    const auto isHeld = [&others](const CSRect& rect) {
        return others.HasBlock(
            rect, [&rect](const CFoundBlock& block) { return block.GetRegion()->IntersectsRect(rect); });
    };
    Kst::CArray<CSRect> result;
    for (const CWordFragment* word : objects.GetWordFragments()) {
        const CSRect& rect = word->GetRect();
        const bool isRule = rect.Width() > MinRuleLength * rect.Height();
        if (word->GetQuality() <= CQuality::WorstQuality && !isRule && !isHeld(rect))
            result.Add(rect);
    }
    for (const CRasterComponent* component : objects.GetRasterComponents()) {
        const CSRect& rect = component->GetRect();
        if (std::max(rect.Width(), rect.Height()) >= toPixels(MinLetterSize) && !isHeld(rect))
            result.Add(rect);
    }
    return result;
}

// Finds pairs of lines that meet in their lower left corner, as the axes of a diagram do.
Kst::CArray<CSRect> CPicturePartsJoiner::findAxes() const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    const int maxGap = toPixels(MaxAxesGap);
    Kst::CArray<CSRect> result;
    for (const CBlackSeparator* separator : objects.GetVertBlackSeparators()) {
        const CSRect& axis = separator->GetRect();
        Kst::CArray<const CBlackSeparator*> found;
        objects.GetHorzBlackSeparators().GetObjectsIntersectingRect(
            {axis.Left - maxGap, axis.Bottom - maxGap, axis.Right + maxGap, axis.Bottom + maxGap}, found);
        for (const CBlackSeparator* other : found) {
            if (std::abs(other->GetRect().Left - axis.Left) <= maxGap)
                result.Add(UniteRects(axis, other->GetRect()));
        }
    }
    return result;
}

// Answers a wide drawing together with the signs in both corners above it, which move or enlarge it; empty without such
// signs.
CSRect CPicturePartsJoiner::findViewer(const CSRect& drawing, const CFoundPictures& pictures) const {
    const int maxSize = toPixels(MaxToolSize);
    const int margin = toPixels(MaxToolMargin);
    if (drawing.Width() < MinViewerWidth * maxSize)
        return {};
    const auto isTool = [&](const CSRect& sign) {
        return std::max(sign.Width(), sign.Height()) <= maxSize && sign.Bottom <= drawing.Top;
    };
    for (const Kst::CPtr<CFoundPictureBlock>& left : pictures) {
        const CSRect& first = left->GetRect();
        if (!isTool(first) || std::abs(first.Left - drawing.Left) > margin)
            continue;
        for (const Kst::CPtr<CFoundPictureBlock>& right : pictures) {
            const CSRect& second = right->GetRect();
            if (isTool(second) && std::abs(second.Right - drawing.Right) <= margin &&
                std::abs(first.Top - second.Top) <= margin)
                return UniteRects(UniteRects(first, second), drawing);
        }
    }
    return {};
}

template <class TIsFree>
CSRect CPicturePartsJoiner::widen(CSRect picture, const Kst::CArray<CSRect>& looseMarks, const TIsFree& isFree) const {
    if (isPhoto(picture))
        return picture;
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    CSRect last;
    const auto take = [&](const CSRect& part) {
        const CSRect whole = UniteRects(picture, part);
        if (whole != picture && isFree(whole))
            picture = whole;
    };
    while (last != picture) {
        last = picture;
        for (const CSRect& mark : looseMarks) {
            if (!picture.IncludesRect(mark) && areParts(picture, mark))
                take(mark);
        }
        for (const CBlackSeparators* rules : {&objects.GetHorzBlackSeparators(), &objects.GetVertBlackSeparators()}) {
            Kst::CArray<const CBlackSeparator*> found;
            rules->GetObjectsIntersectingRect(InflatedRect(picture, toPixels(MaxPartsGap)), found);
            for (const CBlackSeparator* rule : found) {
                if (isAlongSide(*rule, picture) || DoRectsOverlap(rule->GetRect(), picture))
                    take(rule->GetRect());
            }
        }
    }
    return picture;
}

// Whether both belong to one drawing. The second one may be writing that goes with the first.
bool CPicturePartsJoiner::areParts(const CSRect& first, const CSRect& second) const {
    if (2 * IntersectRects(first, second).Area() > std::min(first.Area(), second.Area()))
        return true;
    if (isWritingBeside(first, second) && isWriting(second))
        return true;
    const int longSide = std::min(std::max(first.Width(), first.Height()), std::max(second.Width(), second.Height()));
    const int maxGap = std::min(toPixels(MaxPartsGap), longSide / 2);
    const bool isNear =
        areNear({first.Left, first.Right}, {second.Left, second.Right}, CalculateVertGap(first, second), maxGap) ||
        areNear({first.Top, first.Bottom}, {second.Top, second.Bottom}, CalculateHorzGap(first, second), maxGap);
    return isNear && (!isPhoto(first) || !isPhoto(second));
}

bool CPicturePartsJoiner::isPhoto(const CSRect& rect) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    if (std::min(rect.Width(), rect.Height()) < toPixels(MinPhotoSide))
        return false;
    Kst::CArray<const CWordFragment*> words;
    objects.GetWordFragments().GetObjectsIntersectingRect(rect, words);
    long long filled = 0;
    for (const CWordFragment* word : words) {
        const bool isGround = 2 * IntersectRects(word->GetRect(), rect).Area() < word->GetRect().Area();
        if (word->GetQuality() <= CQuality::WorstQuality && !isGround)
            filled += GetObjectAreaInRect(*word, rect);
    }
    return filled >= MinPhotoFill * rect.Area();
}

// Whether the part is a picture of writing: several marks, none higher than a letter.
bool CPicturePartsJoiner::isWriting(const CSRect& part) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    const Kst::CArray<const CRasterComponent*> components = CollectComponents(part, objects);
    const int maxHeight = toPixels(MaxLetterHeight);
    return components.Size() >= MinLettersCount && std::ranges::all_of(components, [maxHeight](const auto* component) {
        return component->GetRect().Height() <= maxHeight;
    });
}

// Whether the line stands in the rows of the picture, or not far above or below it.
bool CPicturePartsJoiner::isWritingBeside(const CSRect& picture, const CSRect& line) const {
    return areNear({picture.Top, picture.Bottom}, {line.Top, line.Bottom}, CalculateHorzGap(picture, line),
               toPixels(MaxWritingGapInRow)) ||
        areNear({picture.Left, picture.Right}, {line.Left, line.Right}, CalculateVertGap(picture, line),
            toPixels(MaxWritingGap));
}

}
