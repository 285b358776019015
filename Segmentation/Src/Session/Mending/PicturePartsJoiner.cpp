#include "Session/Mending/PicturePartsJoiner.h"

#include "Finders/Separators/SeparatorsBoxesBuilder.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "Session/Mending/LostPicturesAdder.h"
#include "Session/Mending/NewBlocks.h"
#include "Session/Mending/PictureSurroundings.h"
#include "Session/Mending/TextMeasures.h"
#include "Session/Mending/UnreadLines.h"
#include <algorithm>
#include <ArrayTools.h>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <PageAreas.h>
#include <PageObjectsSource.h>
#include <RasterInfo.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <RleImageTools.h>
#include <Separators.h>
#include <TextExtents.h>
#include <vector>
#include <WordFragment.h>

namespace Folian {

namespace {

// Points.
constexpr int MaxPartsGap = 15;
constexpr int MaxLargePartsGap = 13;
constexpr int MaxLightPartsGap = 24;
constexpr int MinLargePart = 84; // both sides
constexpr int MinPhotoSide = 36;
constexpr int MinWindowWidth = 144;
constexpr int MinWindowHeight = 36;
constexpr int MaxRowGap = 22;
constexpr int FrameMargin = 4;
constexpr int MaxWritingGap = 42;
constexpr int MaxWritingGapInRow = 216;
constexpr int MaxLetterHeight = 14;
constexpr int MaxAxesGap = 2;
constexpr int MinWindowButton = 3;
constexpr int MaxOverlap = 2;
constexpr int MaxLabelHeight = 20;
constexpr int MaxLabelGap = 25;
constexpr int MaxToolSize = 48;
constexpr int MaxToolMargin = 10;

constexpr int MaxContactGap = 2; // pixels
constexpr int MinLettersCount = 4;
constexpr int MinViewerWidth = 4; // tools
constexpr int MinRuleLength = 20; // heights
constexpr int MaxNameGap = 2; // one part in so many of its height
constexpr int MaxNameShift = 10; // one part in so many of its width
constexpr int MaxButtonsDifference = 4; // one part in so many of a width or distance
constexpr int MaxButtonsDistance = 6; // widths
constexpr int MaxFrameToPicture = 4; // areas
const Kst::rational MinPhotoFill(4, 5);
const Kst::rational MinShade(1, 3);

// Those of the page are longer.
bool isAlongSide(const CBlackSeparator& rule, const CSRect& picture) {
    const CShortInterval length = GetExtentAlong(rule.GetRect(), rule.IsVertical());
    const CShortInterval side = GetExtentAlong(picture, rule.IsVertical());
    return side.Begin <= length.Begin && length.End <= side.End;
}

// Side by side with half of the smaller one's length in common.
bool areNear(const CShortInterval& a, const CShortInterval& b, int gapAcross, int maxGap) {
    return gapAcross <= maxGap && 2 * GetCommonLength(a, b) >= std::min(a.Length(), b.Length());
}

// Those of one figure are made to fit each other.
bool areAligned(const CSRect& left, const CSRect& right) {
    const int maxDifference = std::max(left.Height(), right.Height()) / 20;
    return std::abs(left.Top - right.Top) <= maxDifference && std::abs(left.Bottom - right.Bottom) <= maxDifference;
}

// What they have in common, or the gap.
CShortInterval getSpanBetween(const CShortInterval& a, const CShortInterval& b) {
    const auto [begin, end] = std::minmax(std::max(a.Begin, b.Begin), std::min(a.End, b.End));
    return {begin, end};
}

}

CPicturePartsJoiner::CPicturePartsJoiner(Scrivo::IPageObjects* pageObjects) : pageObjects(pageObjects) {
}

CPicturePartsJoiner::~CPicturePartsJoiner() = default;

void CPicturePartsJoiner::Join(
    CFoundPictures& pictures, const Kst::CArray<Kst::CPtr<const CFoundBlock>>& others) const {
    if (pictures.IsEmpty())
        return;
    for (const Kst::CPtr<CFoundPictureBlock>& picture : pictures) {
        const CSRect drawing = CutTextOff(picture->GetRect(), *pageObjects->GetExtractedObjects());
        if (drawing != picture->GetRect() && picture->GetDocumentImages().IsEmpty())
            picture->SetRect(drawing);
    }
    Kst::CArray<Kst::CPtr<const CFoundBlock>> obstacles = others;
    RemoveIf(obstacles, [](const Kst::CPtr<const CFoundBlock>& block) { // a tool of a window may look like a check box
        return block->GetType() == FBT_Checkmark;
    });
    const CBlocksMap othersMap(obstacles);
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    const int tolerance = ConvertPointsToPixels(MaxOverlap, objects.GetResolution());
    const auto isFree = [&othersMap, tolerance](CSRect rect) {
        rect.InflateRect(-tolerance, -tolerance);
        return !othersMap.HasBlock(
            rect, [&rect](const CFoundBlock& block) { return block.GetRegion()->IntersectsRect(rect); });
    };
    CPageParts parts{findLooseMarks(othersMap), FindLooseLetters(objects, othersMap), {}};
    parts.LooseWriting = FindWriting(parts.LooseLetters, objects.GetResolution());
    const auto widenPicture = [&](int i) { pictures[i]->SetRect(widen(pictures[i]->GetRect(), parts, isFree)); };
    const auto absorb = [&](CFoundPictureBlock& picture, int other) {
        for (const Sidelo::IDocumentImage* image : pictures[other]->GetDocumentImages())
            picture.AddDocumentImage(image);
        pictures.DeleteAt(other);
    };
    for (const bool areLabelsFar : {false, true}) { // a label belongs to the nearest drawing
        parts.AreLabelsFar = areLabelsFar;
        // Those of a large or framed picture go with it.
        RemoveIf(parts.LooseMarks, [this, &pictures](const CSRect& mark) {
            return std::ranges::any_of(pictures, [this, &mark](const auto& picture) {
                const CSRect& rect = picture->GetRect();
                return rect.IncludesRect(mark) && (isLarge(rect) || isFramed(rect));
            });
        });
        RemoveIf(parts.LooseWriting, [&pictures](const CSRect& line) {
            return std::ranges::any_of(
                pictures, [&line](const auto& picture) { return picture->GetRect().IncludesRect(line); });
        });
        for (int i = 0; i < pictures.Size(); i++) {
            widenPicture(i);
            for (int j = 0; j < pictures.Size(); j++) {
                const CSRect whole = UniteRects(pictures[i]->GetRect(), pictures[j]->GetRect());
                if (j == i ||
                    (!areParts(pictures[i]->GetRect(), pictures[j]->GetRect(), parts) &&
                        !areParts(pictures[j]->GetRect(), pictures[i]->GetRect(), parts)) ||
                    !isFree(whole))
                    continue;
                const int other = std::max(i, j);
                i = std::min(i, j);
                pictures[i]->SetRect(whole);
                absorb(*pictures[i], other);
                widenPicture(i);
                j = -1; // others may have come near
            }
        }
    }
    const auto fillOutline = [&](const CSRect& outline, int maxPictures) {
        CSRect drawing;
        Kst::CArray<int> inside;
        for (int i = 0; i < pictures.Size(); i++) {
            if (!DoRectsOverlap(outline, pictures[i]->GetRect()))
                continue;
            inside.Add(i);
            drawing.UnionRect(pictures[i]->GetRect());
        }
        if (inside.IsEmpty() || inside.Size() > maxPictures || !outline.IncludesRect(drawing) ||
            outline.Area() > MaxFrameToPicture * drawing.Area() || !isFree(outline))
            return;
        CFoundPictureBlock& picture = *pictures[inside.First()];
        picture.SetRect(outline);
        for (int i = inside.Size() - 1; i > 0; i--)
            absorb(picture, inside[i]);
    };
    for (int i = 0; i < pictures.Size(); i++) {
        for (int j = i + 1; j < pictures.Size(); j++) {
            const CSRect whole = UniteRects(pictures[i]->GetRect(), pictures[j]->GetRect());
            if (!areInRow(pictures[i]->GetRect(), pictures[j]->GetRect()) || !isFree(whole))
                continue;
            pictures[i]->SetRect(whole);
            absorb(*pictures[i], j);
            j = i;
        }
    }
    Kst::CArray<CSRect> viewers;
    for (const Kst::CPtr<CFoundPictureBlock>& picture : pictures) {
        const CSRect viewer = findViewer(picture->GetRect(), pictures);
        if (!viewer.IsEmpty())
            viewers.Add(viewer);
    }
    for (const CSRect& viewer : viewers)
        fillOutline(viewer, pictures.Size());
    for (const CSRect& buttons : findWindowButtons()) {
        for (const Kst::CPtr<CFoundPictureBlock>& picture : pictures) {
            const CSRect& rect = picture->GetRect();
            const CSRect whole = UniteRects(rect, buttons);
            if (rect.Left < buttons.Left && OverlapVertically(rect, buttons) && isFree(whole))
                picture->SetRect(whole);
        }
    }
    for (const CSRect& axes : findAxes())
        fillOutline(axes, pictures.Size());
    for (const CSRect& frame : findFrames())
        fillOutline(frame, 1);
}

// What nobody has read and no block holds. A row of dots or signs may be a rule.
Kst::CArray<CSRect> CPicturePartsJoiner::findLooseMarks(const CBlocksMap& others) const {
    Kst::CArray<CSRect> result;
    for (const CWordFragment* word : pageObjects->GetExtractedObjects()->GetWordFragments()) {
        const CSRect& rect = word->GetRect();
        const auto holds = [&rect](const CFoundBlock& block) { return block.GetRegion()->IntersectsRect(rect); };
        const bool isRule = rect.Width() > MinRuleLength * rect.Height();
        if (word->GetQuality() <= CQuality::WorstQuality && !isRule && !others.HasBlock(rect, holds))
            result.Add(rect);
    }
    return result;
}

// In the rows of the picture, or not far above or below it.
bool CPicturePartsJoiner::isWritingBeside(const CSRect& picture, const CSRect& line) const {
    const int resolution = pageObjects->GetExtractedObjects()->GetResolution();
    return (areNear({picture.Top, picture.Bottom}, {line.Top, line.Bottom}, CalculateHorzGap(picture, line),
                ConvertPointsToPixels(MaxWritingGapInRow, resolution)) ||
               areNear({picture.Left, picture.Right}, {line.Left, line.Right}, CalculateVertGap(picture, line),
                   ConvertPointsToPixels(MaxWritingGap, resolution))) &&
        !isRuleBetween(picture, line);
}

Kst::CArray<CSRect> CPicturePartsJoiner::findFrames() const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    CSeparatorsBoxesBuilder builder(pageObjects->GetRegion().Ptr(), objects.GetResolution(), {}, {});
    builder.AddBlackSeparators(false, objects);
    Kst::CArray<CSeparatorsBox> boxes;
    builder.BuildBoxes(boxes, nullptr);
    Kst::CArray<CSRect> result;
    for (const CSeparatorsBox& box : boxes)
        result.Add(box.Rect);
    return result;
}

// A dash, a square and a cross of one width at one distance, which end the title of a window.
Kst::CArray<CSRect> CPicturePartsJoiner::findWindowButtons() const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    const int minWidth = ConvertPointsToPixels(MinWindowButton, objects.GetResolution());
    const auto areAlike = [](int a, int b) { return MaxButtonsDifference * std::abs(a - b) <= a; };
    const auto isSquare = [&](const CSRect& rect) { return areAlike(rect.Width(), rect.Height()); };
    Kst::CArray<CSRect> result;
    for (const CRasterComponent* component : objects.GetRasterComponents()) {
        const CSRect& square = component->GetRect();
        if (square.Width() < minWidth || !isSquare(square))
            continue;
        const CSRect surroundings = InflatedRect(square, MaxButtonsDistance * square.Width(), 0);
        Kst::CArray<const CRasterComponent*> row;
        objects.GetRasterComponents().GetObjectsIntersectingRect(surroundings, row);
        if (row.Size() != 3)
            continue;
        row.QuickSort([](const auto* a, const auto* b) { return a->GetRect().Left < b->GetRect().Left; });
        if (row[1] != component)
            continue;
        const CSRect& dash = row[0]->GetRect();
        const CSRect& cross = row[2]->GetRect();
        if (dash.Width() >= MaxButtonsDifference * dash.Height() && areAlike(square.Width(), dash.Width()) &&
            isSquare(cross) && areAlike(square.Width(), cross.Width()) &&
            areAlike(square.Left - dash.Left, cross.Left - square.Left))
            result.Add(UniteRects(dash, cross));
    }
    return result;
}

// Lines that meet in their lower left corner.
Kst::CArray<CSRect> CPicturePartsJoiner::findAxes() const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    const int maxGap = ConvertPointsToPixels(MaxAxesGap, objects.GetResolution());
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

// A wide drawing with signs in both corners above it, which move or enlarge it. Empty without them.
CSRect CPicturePartsJoiner::findViewer(const CSRect& drawing, const CFoundPictures& pictures) const {
    const int resolution = pageObjects->GetExtractedObjects()->GetResolution();
    const int maxSize = ConvertPointsToPixels(MaxToolSize, resolution);
    const int margin = ConvertPointsToPixels(MaxToolMargin, resolution);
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
CSRect CPicturePartsJoiner::widen(CSRect picture, const CPageParts& parts, const TIsFree& isFree) const {
    if (isPhoto(picture))
        return picture;
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    const int maxGap = ConvertPointsToPixels(MaxPartsGap, objects.GetResolution());
    CSRect last;
    const auto take = [&](const CSRect& part) {
        const CSRect whole = UniteRects(picture, part);
        if (whole != picture && isFree(whole))
            picture = whole;
    };
    while (last != picture) {
        last = picture;
        for (const CSRect& mark : parts.LooseMarks) {
            if (!picture.IncludesRect(mark) && areParts(picture, mark, parts))
                take(mark);
        }
        for (const CSRect& letter : parts.LooseLetters) { // which are many
            if (CalculateHorzGap(picture, letter) <= maxGap && CalculateVertGap(picture, letter) <= maxGap &&
                !picture.IncludesRect(letter) && areParts(picture, letter, parts))
                take(letter);
        }
        if (parts.AreLabelsFar) {
            for (const CSRect& line : parts.LooseWriting) {
                if (!picture.IncludesRect(line) && isWritingBeside(picture, line))
                    take(line);
            }
        }
        for (const CBlackSeparators* rules : {&objects.GetHorzBlackSeparators(), &objects.GetVertBlackSeparators()}) {
            const CSRect surroundings = InflatedRect(picture, maxGap);
            Kst::CArray<const CBlackSeparator*> found;
            rules->GetObjectsIntersectingRect(surroundings, found);
            for (const CBlackSeparator* rule : found) {
                if ((isAlongSide(*rule, picture) || DoRectsOverlap(rule->GetRect(), picture)) && !isEdgeOfGround(*rule))
                    take(rule->GetRect());
            }
        }
    }
    return picture;
}

// The second one may be writing that goes with the first.
bool CPicturePartsJoiner::areParts(const CSRect& first, const CSRect& second, const CPageParts& parts) const {
    if (2 * IntersectRects(first, second).Area() > std::min(first.Area(), second.Area()))
        return true;
    const int resolution = pageObjects->GetExtractedObjects()->GetResolution();
    const bool areLarge = isLarge(first) && isLarge(second);
    const int longSide = std::min(std::max(first.Width(), first.Height()), std::max(second.Width(), second.Height()));
    // The dark parts of a photo cannot be told from dark paper.
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    const bool areOnDarkGround = isOnDarkGround(UniteRects(first, second)) ||
        (HasLightDrawing(first, objects) && HasLightDrawing(second, objects));
    int maxPartsGap = MaxPartsGap;
    if (areLarge)
        maxPartsGap = MaxLargePartsGap;
    else if (areOnDarkGround)
        maxPartsGap = MaxLightPartsGap;
    else if (parts.AreLabelsFar && (isLabel(first, second) || isLabel(second, first)))
        maxPartsGap = MaxLabelGap;
    if (parts.AreLabelsFar && isWriting(second) && !isClosedBelow(first.Top < second.Top ? first : second) &&
        isWritingBeside(first, second))
        return true;
    if (isSignAboveName(first, second) || isSignBesideName(first, second))
        return true;
    const int maxGap = std::min(ConvertPointsToPixels(maxPartsGap, resolution), longSide / 2);
    const bool isNear =
        areNear({first.Left, first.Right}, {second.Left, second.Right}, CalculateVertGap(first, second), maxGap) ||
        areNear({first.Top, first.Bottom}, {second.Top, second.Bottom}, CalculateHorzGap(first, second), maxGap) ||
        (!areLarge && (isInWindow(first, second) || isInWindow(second, first)));
    return isNear && !isRuleBetween(first, second) && (areOnDarkGround || !isPhoto(first) || !isPhoto(second));
}

// A sign stands in the middle above its name, which is written in letters too large for the text of the page. It is part
// of a logo then.
bool CPicturePartsJoiner::isSignAboveName(const CSRect& sign, const CSRect& name) const {
    if (sign.Bottom > name.Top || MaxNameGap * (name.Top - sign.Bottom) > name.Height() || sign.Left < name.Left ||
        sign.Right > name.Right ||
        MaxNameShift * std::abs(sign.Left + sign.Right - name.Left - name.Right) > 2 * name.Width())
        return false;
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    const int maxTextHeight = ConvertPointsToPixels(MaxLetterHeight, objects.GetResolution());
    const Kst::CArray<const CRasterComponent*> letters = CollectComponents(name, objects);
    return letters.Size() >= MinLettersCount && std::ranges::all_of(letters, [&](const CRasterComponent* letter) {
        const CSRect& rect = letter->GetRect();
        return rect.Height() > maxTextHeight && 2 * rect.Height() >= name.Height() && 2 * rect.Width() < name.Width();
    });
}

// A square sign stands before its name, in the middle of its height. Something smaller may be written below the name.
bool CPicturePartsJoiner::isSignBesideName(const CSRect& sign, const CSRect& name) const {
    if (sign.Right > name.Left || 4 * (name.Left - sign.Right) > 3 * name.Height() || isLarge(sign) ||
        4 * sign.Width() > 5 * sign.Height() || 4 * sign.Height() > 5 * name.Height() ||
        name.Width() < 2 * name.Height() ||
        5 * std::abs(sign.Top + sign.Bottom - name.Top - name.Bottom) > 2 * name.Height())
        return false;
    const Kst::CArray<const CRasterComponent*> letters = CollectComponents(name, *pageObjects->GetExtractedObjects());
    return letters.Size() >= MinLettersCount && std::ranges::all_of(letters, [&name](const CRasterComponent* letter) {
        return 2 * letter->GetRect().Width() < name.Width();
    });
}

// Drawings of one height close to each other are one figure, unless each has its own caption.
bool CPicturePartsJoiner::areInRow(const CSRect& first, const CSRect& second) const {
    const CSRect& left = first.Left < second.Left ? first : second;
    const CSRect& right = first.Left < second.Left ? second : first;
    const int resolution = pageObjects->GetExtractedObjects()->GetResolution();
    const int commonHeight = std::min(first.Bottom, second.Bottom) - std::max(first.Top, second.Top);
    if (left.Right > right.Left || 4 * commonHeight < 3 * std::max(first.Height(), second.Height()) ||
        std::min({first.Width(), second.Width(), first.Height(), second.Height()}) <
            ConvertPointsToPixels(MinPhotoSide, resolution) ||
        measureWhiteBetween(left, right) > ConvertPointsToPixels(MaxRowGap, resolution) || isPhoto(first) ||
        isPhoto(second) || (isShaded(first) && isShaded(second) && !areAligned(first, second)) ||
        isRuleBetween(first, second))
        return false;
    const int bottom = std::max(first.Bottom, second.Bottom);
    const int captionBottom = bottom + ConvertPointsToPixels(MaxLabelGap, resolution);
    return !HaveOwnTexts(left, right, {bottom, captionBottom}, *pageObjects->GetExtractedObjects());
}

// The widest white column between two pictures side by side. A legend may stand there.
int CPicturePartsJoiner::measureWhiteBetween(const CSRect& left, const CSRect& right) const {
    const CSRect between(left.Right, std::max(left.Top, right.Top), right.Left, std::min(left.Bottom, right.Bottom));
    Kst::CArray<CShortInterval> ink = {{left.Left, left.Right}, {right.Left, right.Right}};
    for (const CRasterComponent* component : CollectComponents(between, *pageObjects->GetExtractedObjects()))
        ink.Add({component->GetRect().Left, component->GetRect().Right});
    MergeIntervals(ink, 0);
    int width = 0;
    for (int i = 1; i < ink.Size(); i++)
        width = std::max(width, ink[i].Begin - ink[i - 1].End);
    return width;
}

// By a line all along its lower edge, and one that ends there at its side. The title of a window is lower.
bool CPicturePartsJoiner::isClosedBelow(const CSRect& window) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    const int margin = ConvertPointsToPixels(FrameMargin, objects.GetResolution());
    const CSRect edge(window.Left - margin, window.Bottom - margin, window.Right + margin, window.Bottom + margin);
    Kst::CArray<const CBlackSeparator*> lines;
    objects.GetHorzBlackSeparators().GetObjectsIntersectingRect(edge, lines);
    Kst::CArray<const CBlackSeparator*> sides;
    objects.GetVertBlackSeparators().GetObjectsIntersectingRect(edge, sides);
    return window.Height() >= ConvertPointsToPixels(MinWindowHeight, objects.GetResolution()) &&
        std::ranges::any_of(lines,
            [&](const CBlackSeparator* line) {
                return line->GetRect().Left <= edge.Left + 2 * margin &&
                    line->GetRect().Right >= edge.Right - 2 * margin;
            }) &&
        std::ranges::any_of(sides, [&](const CBlackSeparator* side) {
            return side->GetRect().Bottom <= edge.Bottom && 2 * side->GetRect().Height() >= window.Height();
        });
}

// Text that nobody has read stands in a picture of it. In a frame it may be a chart.
bool CPicturePartsJoiner::isWriting(const CSRect& part) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    const Kst::CArray<const CRasterComponent*> components = CollectComponents(part, objects);
    const int maxHeight = ConvertPointsToPixels(MaxLetterHeight, objects.GetResolution());
    return components.Size() >= MinLettersCount &&
        std::ranges::all_of(
            components, [maxHeight](const auto* component) { return component->GetRect().Height() <= maxHeight; }) &&
        !isFramed(part);
}

// By lines on both sides, or above and below. The others may be broken by what is drawn.
bool CPicturePartsJoiner::isFramed(const CSRect& part) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    const auto hasBothSides = [&part](const CBlackSeparators& separators, bool isVertical) {
        Kst::CArray<const CBlackSeparator*> lines;
        separators.GetObjectsIntersectingRect(part, lines);
        const int length = GetExtentAlong(part, isVertical).Length();
        return std::ranges::count_if(lines, [&](const CBlackSeparator* line) {
            return 4 * GetExtentAlong(IntersectRects(line->GetRect(), part), isVertical).Length() >= 3 * length;
        }) >= 2;
    };
    return hasBothSides(objects.GetHorzBlackSeparators(), false) ||
        hasBothSides(objects.GetVertBlackSeparators(), true);
}

bool CPicturePartsJoiner::isLarge(const CSRect& part) const {
    return std::min(part.Width(), part.Height()) >=
        ConvertPointsToPixels(MinLargePart, pageObjects->GetExtractedObjects()->GetResolution());
}

// One or two lines below or above a drawing.
bool CPicturePartsJoiner::isLabel(const CSRect& part, const CSRect& drawing) const {
    return part.Height() <=
        ConvertPointsToPixels(MaxLabelHeight, pageObjects->GetExtractedObjects()->GetResolution()) &&
        part.Left >= drawing.Left && part.Right <= drawing.Right;
}

// The dark ground around a light field may be so thin there that it was taken for a rule.
bool CPicturePartsJoiner::isEdgeOfGround(const CBlackSeparator& rule) const {
    const CSRect surroundings = InflatedRect(rule.GetRect(), MaxContactGap);
    Kst::CArray<const CInvertedZone*> zones;
    pageObjects->GetExtractedObjects()->GetInvertedZones().GetObjectsIntersectingRect(surroundings, zones);
    const CShortInterval length = GetExtentAlong(rule.GetRect(), rule.IsVertical());
    return std::ranges::any_of(zones, [&rule, &length](const CInvertedZone* zone) {
        const CShortInterval side = GetExtentAlong(zone->GetRect(), rule.IsVertical());
        return side.Begin <= length.Begin && side.End >= length.End;
    });
}

bool CPicturePartsJoiner::isOnDarkGround(const CSRect& rect) const {
    Kst::CArray<const CInvertedZone*> zones;
    pageObjects->GetExtractedObjects()->GetInvertedZones().GetObjectsIntersectingRect(rect, zones);
    return std::ranges::any_of(
        zones, [&rect](const CInvertedZone* zone) { return zone->GetRect().IncludesRect(rect); });
}

// A window has an empty place between its title and its buttons, seldom higher than half its width. Two pictures that
// stand so far apart have a caption between them.
bool CPicturePartsJoiner::isInWindow(const CSRect& window, const CSRect& part) const {
    const int minWidth = ConvertPointsToPixels(MinWindowWidth, pageObjects->GetExtractedObjects()->GetResolution());
    const int commonWidth = GetCommonLength({window.Left, window.Right}, {part.Left, part.Right});
    return window.Width() >= minWidth && 10 * commonWidth >= 9 * part.Width() && part.Top >= window.Bottom &&
        2 * CalculateVertGap(window, part) <= window.Width() && hasLongStroke(window) && !isClosedBelow(window);
}

// The letters of a sign stand apart.
bool CPicturePartsJoiner::hasLongStroke(const CSRect& rect) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    Kst::CArray<const CRectangularArea*> strokes;
    objects.GetHorzBlackSeparators().GetObjectsIntersectingRect(rect, strokes);
    Kst::CArray<const CRectangularArea*> components;
    objects.GetExtraRasterComponents().GetObjectsIntersectingRect(rect, components);
    strokes.Append(components);
    return std::ranges::any_of(strokes, [&rect](const CRectangularArea* stroke) {
        return 2 * IntersectRects(stroke->GetRect(), rect).Width() >= rect.Width();
    });
}

bool CPicturePartsJoiner::isRuleBetween(const CSRect& first, const CSRect& second) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    const CShortInterval columns = getSpanBetween({first.Left, first.Right}, {second.Left, second.Right});
    const CShortInterval rows = getSpanBetween({first.Top, first.Bottom}, {second.Top, second.Bottom});
    const CSRect between(columns.Begin, rows.Begin, columns.End, rows.End);
    const int margin = ConvertPointsToPixels(MaxOverlap, objects.GetResolution());
    const CSRect whole = InflatedRect(UniteRects(first, second), margin);
    for (const CBlackSeparators* rules : {&objects.GetHorzBlackSeparators(), &objects.GetVertBlackSeparators()}) {
        Kst::CArray<const CBlackSeparator*> found;
        rules->GetObjectsIntersectingRect(between, found);
        for (const CBlackSeparator* rule : found) {
            if (!whole.IncludesRect(rule->GetRect()) && !DoRectsOverlap(rule->GetRect(), first) &&
                !DoRectsOverlap(rule->GetRect(), second))
                return true;
        }
    }
    return false;
}

// Much of it is black, as in a photo that is light in part. Lines and letters leave more white.
bool CPicturePartsJoiner::isShaded(const CSRect& rect) const {
    return CountBlackPixelsInRect(*pageObjects->GetExtractedObjects()->GetRunLengthImage(), rect) >=
        MinShade * rect.Area();
}

bool CPicturePartsJoiner::isPhoto(const CSRect& rect) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    if (std::min(rect.Width(), rect.Height()) < ConvertPointsToPixels(MinPhotoSide, objects.GetResolution()))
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

}
