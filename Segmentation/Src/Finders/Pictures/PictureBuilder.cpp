/*
 * Builds pictures in an area of a page by seeding hypotheses from large fragments that are no text
 * and growing them over neighbouring material. The constructor settles the good text lines and
 * then the boxes, a step that needs those lines and removes some. Build turns lines and separators
 * into obstacles, seeds, merges and grows until nothing changes, drops what text covers, fits the
 * edges to boxes or separators and creates the picture objects. Parts, the rectangles of a
 * hypothesis, carry its shape from step to step, while usedObjects is shared by the hypotheses, so
 * that an object once settled is not examined again.
 */
#include "Finders/Pictures/PictureBuilder.h"

#include "Finders/Lines/LineFragmentsSplitter.h"
#include "Finders/Pictures/Building/PictureBuilderHypotheses.h"
#include "Finders/Pictures/Building/PictureBuilderLinesQualitiesCalculator.h"
#include "Finders/Pictures/PictureTextFetcher.h"
#include "Finders/Separators/SeparatorsBoxesBuilder.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include "Objects/RegionFormer.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <IntervalTools.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <Separators.h>
#include <SeparatorsBoxesBuildingParams.h>
#include <TextExtents.h>

namespace Folian {

namespace {

const Kst::rational BoxSeparatorsDistance(3, 2); // points
constexpr int LongSeparator = 36; // points
// Compared with the product of a separator's own quality and its freedom from words, so a good
// separator crossed by much text can fail just as a poor one does.
const CQuality MinSeparatorQuality = 512;
const CQuality MinWhiteSeparatorQuality = 768;
// The share of a white separator's rectangle that the rectangles of raster components may take.
const Kst::rational MaxWhiteSeparatorCover(1, 10);
const Kst::rational TextCoverRatio(1, 10);
constexpr int MinPictureToText = 2; // areas in a box that is a picture's
// With fewer marks a word is never called text-like, however even its edges are.
constexpr int MinLettersCount = 3;
constexpr int MaxEdgesVariance = 100; // the square of a word's height, by this
constexpr int MinPiecesToLines = 2; // of lines that are no real ones

// Whether the marks in the word begin, or end, as evenly as letters.
bool areEdgesEven(const CWordFragment& word, bool isFirstEdge) {
    // The extent across the line of writing: from top to bottom for a horizontal word. The word
    // must have raster info, which isTextLike checks before calling.
    const CShortInterval extent = GetExtentAlong(word.GetRect(), !word.IsVertical());
    const int height = std::max(extent.Length(), 0);
    Kst::CArray<int> counts;
    counts.SetSize(height + 1);
    for (const Kst::CPtr<CRasterComponent>& component : word.GetRasterInfo()->GetComponents()) {
        const CShortInterval place = GetExtentAlong(component->GetRect(), !word.IsVertical());
        // Offsets run from 0 to height, both included, hence the extra counter. Marks that stick
        // out of the word are counted at its edge and not outside the array.
        counts[std::clamp((isFirstEdge ? place.Begin : place.End) - extent.Begin, 0, height)]++;
    }
    // The bound is the square of a tenth of the height: at 30 pixels it is 900 / 100 = 9, a
    // deviation of 3 pixels. The division is in integers, so below 10 pixels the bound is 0.
    return CalculateIndexVariance(counts.GetPtr(), 0, counts.Size()) <= height * height / MaxEdgesVariance;
}

}

CPictureBuilder::CPictureBuilder(const Image::IRegion* area, Scrivo::IPageObjects* pageObjects,
    const Kst::CArray<Kst::CPtr<CLineFragment>>& lines, const Kst::CArray<const CRectangularArea*>& obstacles)
    : area(area),
      areaRect(area->GetBoundingRect()),
      pageObjects(pageObjects),
      extractedObjects(*this->pageObjects->GetExtractedObjects()),
      resolution(extractedObjects.GetResolution()),
      lines(lines),
      extraObstacles(obstacles) {
    // The order matters: findBoxes judges boxes by the good lines and deletes some of them. The
    // lines are rated with Params as they stand at construction.
    findGoodLines();
    findBoxes();
}

CPictureBuilder::~CPictureBuilder() = default;

void CPictureBuilder::Build(Kst::CArray<Kst::CPtr<CPictureDocumentModelObject>>& pictures) {
    pictures.DeleteAll();
    CObstacles obstacles;
    collectObstacles(obstacles);
    const CContext context(boxes, obstacles, lineHeight);

    addWordSeeds(context);
    addComponentSeeds(context, extractedObjects.GetExtraRasterComponents());
    if (Params.SeedFromRasterComponents)
        addComponentSeeds(context, extractedObjects.GetRasterComponents());

    // Growth can bring hypotheses into contact, so they are merged again after each round in which
    // one grew. The loop ends because every growth puts an object into usedObjects, where it
    // cannot cause another.
    do
        mergeHypotheses(context);
    while (growHypotheses(context));
    // Done before the edges are moved, so that text is not stretched to a box, and once more at
    // the end, since the steps between can enlarge the parts and take in words.
    deleteTextHypotheses();
    for (CHypothesis* hypothesis : hypotheses) {
        // A hypothesis that snaps to a box is not extended to separators as well.
        if (Params.Reexamine && !snapToBox(*hypothesis))
            extendToSeparators(*hypothesis);
    }
    for (CHypothesis* hypothesis : hypotheses)
        finishHypothesis(context, *hypothesis);
    deleteTextHypotheses();

    for (const CHypothesis* hypothesis : hypotheses) {
        const Kst::CPtr<CPictureDocumentModelObject> picture = createPicture(*hypothesis);
        if (picture != nullptr)
            pictures.Add(picture);
    }
}

int CPictureBuilder::toPixels(int points) const {
    return ConvertPointsToPixels(points, resolution);
}

// Only lines strictly above the threshold are good, and these stand for text in the later steps.
// Their median thickness becomes lineHeight; it is taken before findBoxes deletes lines and is not
// renewed afterwards.
void CPictureBuilder::findGoodLines() {
    const CPictureBuilderLinesQualitiesCalculator calculator(
        extractedObjects, Params.TextPieceQuality, Params.GoodLineQuality);
    const Kst::CArray<CQuality> qualities = calculator.CalculateQualities(lines);
    Kst::CArray<const CLineFragment*> found;
    for (int i = 0; i < lines.Size(); i++) {
        if (qualities[i] > Params.GoodLineQuality) {
            goodLines.AddObject(lines[i].Ptr());
            found.Add(lines[i].Ptr());
        }
    }
    lineHeight = CalculateMedianThickness(found);
}

// Finds the boxes that may hold pictures: those without text. What looks like text in the box of a picture is
// forgotten.
void CPictureBuilder::findBoxes() {
    CSeparatorsBoxesBuilder builder(area.Ptr(), resolution, {}, {});
    ISeparatorsBoxesBuildingParams& params = builder.GetParams();
    params.SetBuiltFromCorners(true);
    params.SetMinBoxSize(0, 0);
    params.SetSeparatorsDistance(BoxSeparatorsDistance);
    params.SetCornersDistance(BoxSeparatorsDistance);
    // Doubling the length below lets in separators from half of LongSeparator, 18 points, as sides
    // of a box, whereas addSeparators asks for the full 36 points from an obstacle.
    const int minLength = toPixels(LongSeparator);
    for (const CBlackSeparator* separator : extractedObjects.GetHorzBlackSeparators()) {
        if (2 * separator->GetRect().Width() >= minLength)
            builder.AddBlackSeparator(separator);
    }
    for (const CBlackSeparator* separator : extractedObjects.GetVertBlackSeparators()) {
        if (2 * separator->GetRect().Height() >= minLength)
            builder.AddBlackSeparator(separator);
    }
    Kst::CArray<CSeparatorsBox> found;
    builder.BuildBoxes(found, nullptr);

    // Takes only lines that are wholly inside, so a line crossing a side of the box is neither
    // deleted with it nor held against it. The result is a list of its own, which lets the loop
    // below delete from goodLines while going through it.
    const auto collectLinesInside = [this](const CSRect& box) {
        CAreasList inside;
        goodLines.FindAreasInRect(box, inside);
        RemoveIf(inside, [&box](const CRectangularArea* line) { return !box.IncludesRect(line->GetRect()); });
        return inside;
    };
    // Picture boxes lose their lines before any box is rejected. A large box whose only text lay
    // in a smaller picture box inside it therefore stays, because that text is gone when the large
    // box is checked.
    for (const CSeparatorsBox& box : found) {
        if (isPictureBox(box.Rect)) {
            for (const CRectangularArea* line : collectLinesInside(box.Rect))
                goodLines.DeleteObject(line);
        }
    }
    RemoveIf(found, [&](const CSeparatorsBox& box) { return !collectLinesInside(box.Rect).IsEmpty(); });
    // With the largest first, a box that lies in one already taken is dropped, and only the
    // outermost remain. Boxes that merely overlap are both kept.
    found.QuickSort([](const CSeparatorsBox& a, const CSeparatorsBox& b) { return a.Rect.Area() > b.Rect.Area(); });
    for (const CSeparatorsBox& box : found) {
        if (!isInBox(box.Rect))
            boxes.Add(box.Rect);
    }
}

// Weighs fragments of the worst quality lying wholly in the box against the parts of good lines
// that fall into it. Against 300 pixels of line area the fragments need 600. A box without good
// lines passes even if it has no such fragments, since 0 >= 0.
bool CPictureBuilder::isPictureBox(const CSRect& box) const {
    CAreasList linesInBox;
    goodLines.FindAreasInRect(box, linesInBox);
    long long textArea = 0;
    for (const CRectangularArea* line : linesInBox)
        textArea += IntersectRects(line->GetRect(), box).Area();
    auto words = extractedObjects.GetWordFragments().FindInRect(box);
    long long pictureArea = 0;
    for (const CWordFragment* word : words) {
        if (word->GetQuality() <= CQuality::WorstQuality && box.IncludesRect(word->GetRect()))
            pictureArea += word->GetRect().Area();
    }
    return pictureArea >= MinPictureToText * textArea;
}

// The box must hold the rectangle wholly; overlapping is not enough. findBoxes relies on this
// while boxes is still being filled.
bool CPictureBuilder::isInBox(const CSRect& rect) const {
    return std::ranges::any_of(boxes, [&rect](const CSRect& box) { return box.IncludesRect(rect); });
}

// Letters of a line begin and end at nearly the same heights, so both edges must be even. The
// answer is cached by the address of the word, as growth and the cover tests ask about the same
// words repeatedly; it depends on the word alone, not on Params or goodLines.
bool CPictureBuilder::isTextLike(const CWordFragment& word) const {
    if (word.GetRasterInfo() == nullptr || word.GetRasterInfo()->GetComponents().Size() < MinLettersCount)
        return false;
    if (const bool* const known = textLikeWords.Find(&word))
        return *known;
    return textLikeWords.Add(&word, areEdgesEven(word, true) && areEdgesEven(word, false));
}

// A word must pass three tests: low quality, no good line that contains it, and no text-like
// edges. One that fails any of them counts as text in isCoveredByText.
bool CPictureBuilder::isPictureMaterial(const CWordFragment& word) const {
    return word.GetQuality() <= Params.PictureMaterialQuality && !HasObjectContainingRect(goodLines, word.GetRect()) &&
        !isTextLike(word);
}

// Needs goodLines and boxes as findBoxes leaves them: lines it has deleted are no obstacles, and
// separators inside a box are passed over. The caller's own obstacles are added without any test.
void CPictureBuilder::collectObstacles(CObstacles& obstacles) const {
    goodLines.FindAreasInRect(areaRect, obstacles);
    if (Params.AreBlackSeparatorsObstacles) {
        addSeparators(extractedObjects.GetVertBlackSeparators(), obstacles);
        addSeparators(extractedObjects.GetHorzBlackSeparators(), obstacles);
    }
    if (Params.AreDottedSeparatorsObstacles) {
        addSeparators(extractedObjects.GetVertDottedSeparators(), obstacles);
        addSeparators(extractedObjects.GetHorzDottedSeparators(), obstacles);
    }
    if (Params.AreWhiteSeparatorsObstacles)
        addWhiteSeparators(obstacles);
    obstacles.Append(extraObstacles);
}

template <class T> void CPictureBuilder::addSeparators(const T& separators, CObstacles& obstacles) const {
    auto found = separators.FindInRect(areaRect);
    for (const CPageSeparator* separator : found) {
        const CSRect& rect = separator->GetRect();
        // The longer side is measured, so one test serves both directions. A separator in a box is
        // left out, as it would be an obstacle within what may be a single picture.
        if (std::max(rect.Width(), rect.Height()) >= toPixels(LongSeparator) &&
            rateFreedomFromWords(rect) * separator->GetQuality() >= MinSeparatorQuality && !isInBox(rect))
            obstacles.Add(separator);
    }
}

void CPictureBuilder::addWhiteSeparators(CObstacles& obstacles) const {
    auto found = extractedObjects.GetVertWhiteSeparators().FindInRect(areaRect);
    for (const CWhiteSeparator* separator : found) {
        const CSRect& rect = separator->GetRect();
        if (rateFreedomFromWords(rect) * separator->GetQuality() < MinWhiteSeparatorQuality || isInBox(rect))
            continue;
        auto components = extractedObjects.GetRasterComponents().FindInRect(rect);
        // The rectangles of components are added up without regard to overlaps between them. In a
        // separator of 10 by 200 pixels they may take 200 of the 2000. No least length is asked
        // for here, unlike in addSeparators.
        long long covered = 0;
        for (const CRasterComponent* component : components)
            covered += IntersectRects(component->GetRect(), rect).Area();
        if (covered <= MaxWhiteSeparatorCover * rect.Area())
            obstacles.Add(separator);
    }
}

// Each word reduces what the others have left, so the shares multiply: words over 50 and 20 of 100
// pixels leave 0.5 * 0.8 = 0.4 of the best quality. A rectangle without area causes no division,
// as common is then 0.
CQuality CPictureBuilder::rateFreedomFromWords(const CSRect& rect) const {
    auto words = extractedObjects.GetWordFragments().FindInRect(rect);
    CQuality quality = CQuality::BestQuality;
    for (const CWordFragment* word : words) {
        const long long common = IntersectRects(word->GetRect(), rect).Area();
        if (common > 0)
            quality = quality * CQuality(rect.Area() - common, rect.Area());
    }
    return quality;
}

void CPictureBuilder::addWordSeeds(const CContext& context) {
    // Both sides of a fragment must reach the larger of the two sizes. With lines of 20 pixels and
    // a seed size of 30, it must be at least 40 by 40.
    const int minSize = std::max(2 * lineHeight, toPixels(Params.SeedSize));
    auto words = extractedObjects.GetWordFragments().FindInRect(areaRect);
    for (const CWordFragment* word : words) {
        const CSRect& rect = word->GetRect();
        if (!areaRect.IncludesRect(rect) || std::min(rect.Width(), rect.Height()) < minSize ||
            !isPictureMaterial(*word) || !IsObjectInsideRegion(*word, *area))
            continue;
        // The shape may differ from the rectangle of the word, so it is this region that is tested
        // against the obstacles.
        const Kst::CPtr<Image::IRegion> region = createSeedRegion(*word);
        if (!context.IsFree(*region))
            continue;
        Kst::CArray<CSRect> rects;
        GetRegionRects(*region, rects);
        hypotheses.Add(new CHypothesis(rects));
        const Sidelo::IDocumentImage* const image = GetSingleXPictureImage(*word);
        if (image != nullptr)
            hypotheses.Last()->XPictures.Add(image);
    }
}

// Components are judged by size and place alone. A good line that merely crosses one is enough to
// refuse it, whereas in isPictureMaterial only a line containing the whole word counts.
void CPictureBuilder::addComponentSeeds(const CContext& context, const CRasterComponents& components) {
    const int minSize = std::max(2 * lineHeight, toPixels(Params.SeedSize));
    auto found = components.FindInRect(areaRect);
    for (const CRasterComponent* component : found) {
        const CSRect& rect = component->GetRect();
        if (areaRect.IncludesRect(rect) && std::min(rect.Width(), rect.Height()) >= minSize &&
            area->ContainsRect(rect) && !HasObjectIntersectingRect(goodLines, rect) && context.IsFree(rect))
            hypotheses.Add(new CHypothesis({rect}));
    }
}

// A fragment of free shape is formed with the good lines given as text, so that its seed can
// follow its outline instead of filling its rectangle. Only the subtraction under KeepTextOut
// guarantees that no line remains in the result.
Kst::CPtr<Image::IRegion> CPictureBuilder::createSeedRegion(const CWordFragment& word) const {
    if (Params.AreFragmentSeedsRects || !word.HasFreeShape())
        return CreateRegion(word.GetRect());
    Kst::CArray<CSRect> lineRects;
    for (const CRectangularArea* line : goodLines.GetObjects()) {
        if (line != nullptr)
            lineRects.Add(line->GetRect());
    }
    const Kst::CPtr<Image::IRegion> text = CreateRegionFromRects(lineRects);
    const CRegionFormer::CRegions parts = {word.GetRegion()};
    const CRegionFormer::CRegions textRegions = {text};
    const Kst::CPtr<Image::IRegion> region =
        CRegionFormer(area.Ptr(), resolution, lineHeight, parts, textRegions).FormRegion(0, true);
    if (Params.KeepTextOut)
        region->SubtractRegion(*text);
    return region;
}

void CPictureBuilder::mergeHypotheses(const CContext& context) {
    Kst::CArray<CSRect> rects; // one beside the other: there may be thousands to look through
    for (const CHypothesis* hypothesis : hypotheses)
        rects.Add(hypothesis->Rect);
    // Each hypothesis joins the nearest one before it that overlaps it and may be merged. In a
    // chain of three, 2 joins 1, and then 1, with its larger rectangle in rects, is tried against
    // 0. Deleting at i shifts only entries already dealt with, so rects needs no deletion.
    for (int i = hypotheses.Size() - 1; i > 0; i--) {
        const CSRect rect = rects[i];
        int target = i - 1;
        while (target >= 0 &&
            !(DoRectsOverlap(rects[target], rect) &&
                context.CanMerge(*hypotheses[i], *hypotheses[target], extractedObjects.GetTextLayerWords())))
            target--;
        if (target >= 0) {
            context.Merge(*hypotheses[target], *hypotheses[i]);
            rects[target] = hypotheses[target]->Rect;
            hypotheses.DeleteAt(i);
        }
    }
}

bool CPictureBuilder::growHypotheses(const CContext& context) {
    bool hasGrown = false;
    for (CHypothesis* hypothesis : hypotheses) {
        // A side stays pending as long as a search there brings growth, and is then searched again
        // from the part as it has become. The first search without growth closes it, and -1 means
        // that none is pending.
        for (int side = hypothesis->PendingSides.FindLast(); side != -1; side = hypothesis->PendingSides.FindLast()) {
            if (growSide(context, *hypothesis, side))
                hasGrown = true;
            else
                hypothesis->PendingSides.Exclude(side);
        }
    }
    return hasGrown;
}

bool CPictureBuilder::growSide(const CContext& context, CHypothesis& hypothesis, int sideIndex) {
    // The index packs a part and a side: its quotient by PS_Count gives the part, the remainder
    // the side. The strip is fixed before any growth of this call.
    const CSRect strip = getSearchStrip(hypothesis.Parts[sideIndex / PS_Count], sideIndex % PS_Count);
    Kst::CArray<CPictureMaterial> materials;
    // An object that is no material is marked as used at once, and no hypothesis looks at it
    // again. That is right only because goodLines does not change while hypotheses grow.
    const auto add = [&](const CRectangularArea* object, const CWordFragment* word, bool isMaterial) {
        if (isMaterial)
            materials.Add({object, word});
        else
            usedObjects.Add(object);
    };
    auto words = extractedObjects.GetWordFragments().FindInRect(strip);
    for (const CWordFragment* word : words) {
        if (!usedObjects.Has(word))
            add(word, word, isPictureMaterial(*word));
    }
    auto components = extractedObjects.GetExtraRasterComponents().FindInRect(strip);
    for (const CRasterComponent* component : components) {
        if (!usedObjects.Has(component))
            add(component, nullptr, !HasObjectIntersectingRect(goodLines, component->GetRect()));
    }

    bool hasGrown = false;
    for (const CPictureMaterial& material : materials) {
        // What already lies inside needs no growth and is just marked as used.
        if (!hypothesis.HasInside(material.Area->GetRect())) {
            const TPictureGrowth growth = context.CheckGrowth(hypothesis, material, sideIndex);
            // Left unmarked, so that a later search can still take it. Any other refusal, or a
            // growth that fails, settles the object for all hypotheses.
            if (growth == PG_NotNow)
                continue;
            if (growth == PG_Possible && context.Grow(hypothesis, material, sideIndex))
                hasGrown = true;
        }
        usedObjects.Add(material.Area);
    }
    return hasGrown;
}

CSRect CPictureBuilder::getSearchStrip(const CSRect& part, int side) const {
    const bool isHorizontal = side == PS_Left || side == PS_Right;
    // The depth follows the size of the part in the direction of the search, but is at least
    // SearchDepth. With a ratio of 1/4, a part 200 pixels wide is searched 50 pixels to the left
    // or right, unless SearchDepth is more.
    const int depth = std::max((Params.SearchDepthRatio * (isHorizontal ? part.Width() : part.Height())).Round(),
        toPixels(Params.SearchDepth));
    Kst::CRect strip = part;
    if (side == PS_Left)
        strip = {part.Left - depth, part.Top, part.Left, part.Bottom};
    else if (side == PS_Top)
        strip = {part.Left, part.Top - depth, part.Right, part.Top};
    else if (side == PS_Right)
        strip = {part.Right, part.Top, part.Right + depth, part.Bottom};
    else
        strip = {part.Left, part.Bottom, part.Right, part.Bottom + depth};
    // The cut comes before the conversion to CSRect, so the result has no coordinates outside the
    // area. For a part at the very edge the strip is empty.
    strip.IntersectRect(areaRect);
    return CSRect(strip);
}

void CPictureBuilder::deleteTextHypotheses() {
    if (!Params.CoverByWords && !Params.CoverByVertWords)
        return;
    for (int i = hypotheses.Size() - 1; i >= 0; i--) {
        // Two measures are taken: the parts as they are, where overlaps between them count
        // repeatedly, and the rectangles of their union, with a ratio of its own. Exceeding either
        // is enough for deletion.
        Kst::CArray<CSRect> rects;
        GetRegionRects(*CreateRegionFromRects(hypotheses[i]->Parts), rects);
        if (isCoveredByText(hypotheses[i]->Parts, TextCoverRatio) ||
            isCoveredByText(rects, Params.RegionTextCoverRatio))
            hypotheses.DeleteAt(i);
    }
}

bool CPictureBuilder::isCoveredByText(const Kst::CArray<CSRect>& rects, const Kst::rational& share) const {
    long long total = 0;
    long long covered = 0;
    for (const CSRect& rect : rects) {
        total += rect.Area();
        Kst::CArray<const CWordFragment*> words;
        if (Params.CoverByWords)
            extractedObjects.GetWordFragments().GetObjectsIntersectingRect(rect, words);
        if (Params.CoverByVertWords)
            extractedObjects.GetVertWordFragments().GetObjectsIntersectingRect(rect, words);
        for (const CWordFragment* word : words) {
            // Words that are picture material do not count against a picture. Others count with
            // what they have in common with the rectangle: of 1000 pixels in all, a share of 1/10
            // still allows 100 to be covered but not 101. An empty list is not covered, since 0 >
            // 0 is false.
            if (!isPictureMaterial(*word))
                covered += IntersectRects(word->GetRect(), rect).Area();
        }
    }
    return covered > share * total;
}

// Stretches a picture that fills most of a box to the sides of the box that it does not reach.
bool CPictureBuilder::snapToBox(CHypothesis& hypothesis) const {
    const CSRect& rect = hypothesis.Rect;
    for (const CSRect& box : boxes) {
        // The picture must fill the given share of the box without reaching far out of it. At a
        // ratio of 4/5, a box of 1000 pixels needs 800 in common with the picture, and the
        // rectangle around both may have at most 1250.
        if (IntersectRects(rect, box).Area() < Params.BoxFillRatio * box.Area() ||
            Params.BoxFillRatio * UniteRects(rect, box).Area() > box.Area())
            continue;
        const Kst::rational maxHorzGap = Params.BoxSnapRatio * box.Width();
        const Kst::rational maxVertGap = Params.BoxSnapRatio * box.Height();
        const CSRect snapped(rect.Left - box.Left > maxHorzGap ? box.Left : rect.Left,
            rect.Top - box.Top > maxVertGap ? box.Top : rect.Top,
            box.Right - rect.Right > maxHorzGap ? box.Right : rect.Right,
            box.Bottom - rect.Bottom > maxVertGap ? box.Bottom : rect.Bottom);
        // One rectangle replaces all the parts, so gaps between them are filled too. The first box
        // that fits decides.
        hypothesis.Parts = {snapped};
        hypothesis.Rect = snapped;
        return true;
    }
    return false;
}

void CPictureBuilder::extendToSeparators(CHypothesis& hypothesis) const {
    extendToSeparators(hypothesis, true);
    extendToSeparators(hypothesis, false);
}

void CPictureBuilder::extendToSeparators(CHypothesis& hypothesis, bool areVertical) const {
    const int margin = toPixels(Params.SeparatorMargin);
    Kst::CRect zone = hypothesis.Rect;
    // The zone widens only across the separators: vertical ones are sought further to the left and
    // right, horizontal ones above and below.
    zone.InflateRect(areVertical ? margin : 0, areVertical ? 0 : margin);
    zone.IntersectRect(areaRect);
    const CSRect zoneRect(zone);
    Kst::CArray<const CPageSeparator*> separators;
    if (areVertical) {
        extractedObjects.GetVertBlackSeparators().GetObjectsIntersectingRect(zoneRect, separators);
        extractedObjects.GetVertGradientSeparators().GetObjectsIntersectingRect(zoneRect, separators);
    } else {
        extractedObjects.GetHorzBlackSeparators().GetObjectsIntersectingRect(zoneRect, separators);
        extractedObjects.GetHorzGradientSeparators().GetObjectsIntersectingRect(zoneRect, separators);
    }
    const CShortInterval zoneExtent = GetExtentAlong(zoneRect, areVertical);
    for (const CPageSeparator* separator : separators) {
        const CSRect& rect = separator->GetRect();
        const CShortInterval extent = GetExtentAlong(rect, areVertical);
        // The separator must run beside the picture and not far past it. With a zone from 0 to 100
        // and a margin of 10, one from 30 to 110 has common = 100 - 20 = 80, equal to its length,
        // and passes; one from 30 to 111 is too long by a pixel.
        const int common =
            std::min<int>(extent.End + margin, zoneExtent.End) - std::max<int>(extent.Begin - margin, zoneExtent.Begin);
        if (extent.Length() < toPixels(Params.SeparatorLength) || extent.Length() > std::max(common, 0))
            continue;
        // Each part is tried on its own and only ever widened. One whose new rectangle would meet
        // a good line stays as it is, while others may still reach the separator.
        for (CSRect& part : hypothesis.Parts) {
            CSRect extended = part;
            if (areVertical) {
                extended.Left = std::min(rect.Left, part.Left);
                extended.Right = std::max(rect.Right, part.Right);
            } else {
                extended.Top = std::min(rect.Top, part.Top);
                extended.Bottom = std::max(rect.Bottom, part.Bottom);
            }
            if (!HasObjectIntersectingRect(goodLines, extended))
                part = extended;
        }
    }
}

void CPictureBuilder::finishHypothesis(const CContext& context, CHypothesis& hypothesis) const {
    Kst::CArray<CSRect>& parts = hypothesis.Parts;
    for (int i = parts.Size() - 1; i > 0; i--) {
        for (int j = i - 1; j >= 0; j--) {
            const CSRect whole = UniteRects(parts[i], parts[j]);
            if (parts[i].Intersects(parts[j]) && canUniteParts(whole)) {
                // The union replaces the earlier part and is tried again, at its new size, when
                // the outer loop comes down to it.
                parts[j] = whole;
                parts.DeleteAt(i);
                break;
            }
        }
    }
    const Kst::CPtr<Image::IRegion> region = CreateRegionFromRects(parts);
    if (Params.KeepTextOut) {
        Kst::CArray<Kst::CPtr<Image::IRegion>> holes;
        region->GetHoles(holes, false);
        // A hole may surround text, so with KeepTextOut only holes free for the context are
        // filled; without it all are.
        for (const Kst::CPtr<Image::IRegion>& hole : holes) {
            if (context.IsFree(*hole))
                region->Unite(*hole);
        }
    } else {
        FillRegionHoles(*region);
    }
    // The parts now include the filled holes. Rect is left as it was: the steps that follow read
    // only Parts.
    GetRegionRects(*region, parts);
}

// Whether parts may unite to this rectangle. They do not over text, unless its lines fall to pieces that are none.
bool CPictureBuilder::canUniteParts(const CSRect& rect) const {
    CLineFragmentsSplitter::CFragments found;
    CollectObjectRefsIntersectingRect(goodLines, rect, found);
    if (found.IsEmpty())
        return true;
    CLineFragmentsSplitter::CFragments pieces;
    for (const Kst::CPtr<CLineFragment>& line : found)
        pieces.Append(getPieces(line));
    // The lines are counted together, not one by one: three lines need six pieces, whichever of
    // them the pieces come from. With fewer, the lines are taken for real text and the union is
    // refused.
    if (pieces.Size() < MinPiecesToLines * found.Size())
        return false;
    const CPictureBuilderLinesQualitiesCalculator calculator(
        extractedObjects, Params.TextPieceQuality, Params.GoodLineQuality);
    // Pieces outside the rectangle do not matter. A single piece inside it that rates as text is
    // enough to refuse.
    return std::ranges::none_of(pieces, [&](const Kst::CPtr<CLineFragment>& piece) {
        return DoRectsOverlap(piece->GetRect(), rect) &&
            calculator.CalculateLineQuality(*piece) > Params.TextPieceQuality;
    });
}

// Splitting is cached because the same line is met for many pairs of parts. The result refers into
// the cache, and canUniteParts copies from it before asking for the next line.
const Kst::CArray<Kst::CPtr<CLineFragment>>& CPictureBuilder::getPieces(const Kst::CPtr<CLineFragment>& line) const {
    if (const auto* const known = linePieces.Find(line.Ptr()))
        return *known;
    CLineFragmentsSplitter::CFragments pieces;
    CLineFragmentsSplitter({line}, resolution).Split(pieces);
    return linePieces.Add(line.Ptr(), std::move(pieces));
}

Kst::CPtr<CPictureDocumentModelObject> CPictureBuilder::createPicture(const CHypothesis& hypothesis) const {
    const Kst::CPtr<Image::IRegion> region = CreateRegionFromRects(hypothesis.Parts);
    // Parts are rectangles and may reach over the edge of an area of another shape. If nothing is
    // left, Build skips the null picture.
    region->Intersect(*area);
    if (region->IsEmpty())
        return nullptr;
    const Kst::CPtr<CPictureDocumentModelObject> picture =
        CPictureDocumentModelObject::Create(region.Ptr(), pageObjects.Ptr(), false);
    picture->SetBaseQuality(CQuality::BestQuality);
    picture->SetXPictures(hypothesis.XPictures);
    if (Params.FetchText) {
        CPictureTextFetcher fetcher(region.Ptr(), pageObjects.Ptr());
        Kst::CArray<CLineFragment*> pageLines;
        // All lines given to the builder are passed on, not only the good ones, so text that
        // findBoxes has forgotten can still be fetched into the picture.
        for (const Kst::CPtr<CLineFragment>& line : lines)
            pageLines.Add(line.Ptr());
        fetcher.SetLines(pageLines);
        Kst::CArray<Kst::CPtr<CUnconstrainedText>> texts;
        fetcher.FetchText(true, texts);
        for (const Kst::CPtr<CUnconstrainedText>& text : texts)
            picture->AddInnerObject(text.Ptr());
    }
    // Comes after the inner texts are added, so that they are in place when the rectangle is
    // updated.
    picture->UpdateRect();
    return picture;
}

}
