/*
 * Compares what is lost when a CShadowDocumentModelInstance keeps only part of the page. The leaf
 * blocks of the other instance show what stands outside the kept area: blocks that look like
 * debris bring votes for leaving them out, real text, charts and tables mostly bring votes against
 * it. A block that the kept area cuts through goes to RateCutBlock, and one that is lost as a
 * whole is rated by its type. CShadowLosses carries the regions and measures that these ratings
 * share. Both instances are rated in this way with one text height, and the answer is the
 * difference.
 */
#include "Models/Comparison/ShadowComparator.h"

#include "Finders/Separators/SeparatorTools.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Models/Comparison/ShadowLosses.h"
#include "Models/Wrappers/ShadowDocumentModelInstance.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <LanguageKind.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <Separators.h>
#include <TextExtents.h>
#include <WhiteMargins.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// Positive votes speak for the instance that leaves the block out, negative ones against it. The
// limits for running titles and isolated charts are negated where they are used.
constexpr int VotesOfDebris = 31;
constexpr int VotesOfLostTable = -2;
constexpr int MaxVotesOfRunningTitle = 8;
constexpr int VotesOfVerticalRunningTitle = -25;
constexpr int VotesOfTextLeftAsItIs = -33;
constexpr int MaxVotesOfCoveringRule = 31;
constexpr int VotesOfCoveredText = 62;
constexpr int MaxVotesOfIsolatedChart = 69;

constexpr int UsualTextHeight = 10; // points

// A height of -1 is not known. Both known heights are averaged, a single one is taken as it is,
// and without any the usual height is converted, about 42 pixels at 300 dots per inch. A measured
// height is raised to at least 1.
int getPairTextHeight(const CDocumentModelInstancesPair& pair, int resolution) {
    const int first = pair.GetFirst().GetKernelHeight();
    const int second = pair.GetSecond().GetKernelHeight();
    if (first == -1 && second == -1)
        return ConvertPointsToPixels(UsualTextHeight, resolution);
    const int height = first == -1 ? second : second == -1 ? first : (first + second) / 2;
    return std::max(height, 1);
}

// Unites the full rectangles of the objects that meet the area, so the result may reach beyond it.
template <class T> void addRects(const CRectangularObjectsContainer<T>& objects, const CSRect& area, CSRect& rect) {
    Kst::CArray<const T*> found;
    objects.GetObjectsIntersectingRect(area, found);
    for (const T* const object : found)
        rect.UnionRect(object->GetRect());
}

// Starts from the kept area and grows over words and separators. The last step cuts the result
// back to the analysed area, as objects on its edge can stick out.
CSRect getContentRect(const CDocumentModelContext& context, const CSRect& keptRect) {
    const CSRect& area = context.GetAnalysedAreaRect();
    const IExtractedObjects& objects = *context.GetPageObjects()->GetExtractedObjects();
    CSRect rect = keptRect;
    addRects(objects.GetWordFragments(), area, rect);
    if (context.IsCjkLanguagePage()) {
        addRects(objects.GetVertWordFragments(), area, rect);
        addRects(objects.GetHorzWhiteSeparators(), area, rect);
    }
    addRects(objects.GetHorzBlackSeparators(), area, rect);
    addRects(objects.GetVertBlackSeparators(), area, rect);
    addRects(objects.GetHorzDottedSeparators(), area, rect);
    addRects(objects.GetVertDottedSeparators(), area, rect);
    addRects(objects.GetVertWhiteSeparators(), area, rect);
    return IntersectRects(rect, area);
}

// Tables and charts count as text here, pictures do not. The region is used to tell which words a
// block has already taken.
Kst::CPtr<const Image::IRegion> uniteTextBlocks(const CLeafBlocks& blocks) {
    const Kst::CPtr<Image::IRegion> region = CreateRegion();
    for (const Kst::CPtr<const CFoundBlock>& block : blocks) {
        if (block->GetType() == FBT_Text || block->GetType() == FBT_Table || block->GetType() == FBT_Chart)
            region->Unite(*block->GetRegion());
    }
    return region;
}

// Answers the rectangle from the block to the kept area, in the rows of both; it may be empty.
CSRect getGapBesideBlock(const CSRect& block, const CSRect& keptRect) {
    // A block at 10 to 50 beside an area that begins at 80 gives a gap from 50 to 80. When the two
    // overlap sideways or share no rows, the sides come out reversed and the rectangle is empty.
    const int top = std::max(block.Top, keptRect.Top);
    const int bottom = std::min(block.Bottom, keptRect.Bottom);
    return block.Right < keptRect.Left ? CSRect(block.Right, top, keptRect.Left, bottom)
                                       : CSRect(keptRect.Right, top, block.Left, bottom);
}

int getHeightInRegion(const CRegionObject& object, const Image::IRegion& region) {
    return IntersectRegions(*object.GetRegion(), region)->GetBoundingRect().Height();
}

bool touchesWord(const CBlackSeparator& rule, const CWordFragments& words) {
    // One pixel more above and below lets the search find a word that just meets an end of the
    // rule.
    const CSRect rect = InflatedRect(rule.GetRect(), 0, 1);
    return words.GetMap().HasAreaInRect(rect, [&rule](const CRectangularArea& area) {
        return IsSeparatorEndTouchingWord(rule, static_cast<const CWordFragment&>(area));
    });
}

// Whether words, or strokes of words, that no block took stand between this one and the kept area. Then it is no text
// that stands by itself.
bool hasFreeWordsBeside(const CShadowLosses& losses, const CSRect& block, const Image::IRegion& textBlocks) {
    const CSRect gapRect = getGapBesideBlock(block, losses.GetKeptRect());
    if (gapRect.IsEmpty())
        return false;
    const Kst::CPtr<Image::IRegion> gap = CreateRegion(gapRect);
    // Takes out all blocks of text, so that only words which no block claimed are left to count.
    gap->SubtractRegion(textBlocks);
    const CSRect rect(gap->GetBoundingRect());

    const IExtractedObjects& objects = *losses.Context.GetPageObjects()->GetExtractedObjects();
    auto words = objects.GetWordFragments().FindInRect(rect);
    if (losses.Context.IsCjkLanguagePage())
        objects.GetVertWordFragments().GetObjectsIntersectingRect(rect, words);
    int height = 0;
    for (const CWordFragment* const word : words) {
        // The search goes by rectangle, but the gap may have holes after the subtraction, so each
        // word is tested against the region itself.
        if (DoesObjectIntersectRegion(*word, *gap))
            height += getHeightInRegion(*word, *gap);
    }
    auto rules = objects.GetVertBlackSeparators().FindInRect(rect);
    for (const CBlackSeparator* const rule : rules) {
        // An upright rule that touches a word may be a stroke of it and counts like a word; one
        // that stands alone does not.
        if (touchesWord(*rule, objects.GetWordFragments()))
            height += getHeightInRegion(*rule, *gap);
    }
    // Heights are summed word by word, also for words in one row. Beside a block 400 pixels high
    // they must come to more than 100.
    return height > block.Height() / 4;
}

int rateCoveringRules(const CDocumentModelContext& context, const Image::IRegion& region) {
    const IExtractedObjects& objects = *context.GetPageObjects()->GetExtractedObjects();
    const CSRect rect(region.GetBoundingRect());
    auto rules = objects.GetHorzBlackSeparators().FindInRect(rect);
    objects.GetVertBlackSeparators().GetObjectsIntersectingRect(rect, rules);
    long long votes = 0;
    for (const CBlackSeparator* const rule : rules) {
        // A rule that covers a quarter of the region gives 62 / 4 = 15 votes, and from half on it
        // reaches its limit of 31. The limit holds for each rule, so several can add up to more.
        // The region must not be empty, as its area divides.
        const long long covered = GetObjectAreaInRegion(*rule, region);
        votes += std::min<long long>(MaxVotesOfCoveringRule, VotesOfCoveredText * covered / region.GetArea());
    }
    return static_cast<int>(votes);
}

// Whether the block is a strip across the direction of its text.
bool isThinStrip(const CSRect& rect, bool isVertical, int textHeight) {
    // With text of 20 pixels, a block 50 along the text and 160 across it is a strip; at 150
    // across it is not yet one.
    const int thickness = GetSizeAlong(rect, isVertical);
    return thickness < 3 * textHeight && GetSizeAcross(rect, isVertical) > 3 * thickness;
}

// The order of the checks sets their rank. A defined quality decides before the page border is
// looked at, so a good title near the edge is not taken for debris, and the same holds for text
// that was not analysed. Only what passes all checks is rated by its lines.
int rateLostText(const CShadowLosses& losses, const CFoundTextBlock& block, const Image::IRegion& textBlocks) {
    if (block.GetQuality().IsDefined())
        return -ToVotes(block.GetQuality(), MaxVotesOfRunningTitle);
    if (block.GetKind() == FTK_NotAnalysed)
        return VotesOfTextLeftAsItIs;
    const bool isVertical = IsVerticalText(block);
    if (losses.TouchesPageBorder(block.GetRect()) || isThinStrip(block.GetRect(), isVertical, losses.TextHeight) ||
        hasFreeWordsBeside(losses, block.GetRect(), textBlocks))
        return VotesOfDebris;
    if (block.GetKind() == FTK_RunningTitle && block.IsVertical())
        return VotesOfVerticalRunningTitle;
    return RateLostLines(losses, *block.GetRegion(), block.GetInverted() == 1, isVertical) +
        rateCoveringRules(losses.Context, *block.GetRegion());
}

// Rates a chart that is lost. Rules inside it and white around it speak for a chart.
int rateLostChart(const CShadowLosses& losses, const CSRect& rect) {
    if (losses.TouchesPageBorder(rect))
        return VotesOfDebris;
    const IExtractedObjects& objects = *losses.Context.GetPageObjects()->GetExtractedObjects();
    auto rules = objects.GetHorzBlackSeparators().FindInRect(rect);
    objects.GetVertBlackSeparators().GetObjectsIntersectingRect(rect, rules);
    // Only rules that lie wholly inside the chart count, each with one vote.
    const auto rulesCount = std::ranges::count_if(
        rules, [&rect](const CBlackSeparator* rule) { return rect.IncludesRect(rule->GetRect()); });
    // At least two points wide even for tiny text; the added pixel also keeps the division below
    // from zero.
    const int margin = std::max(losses.TextHeight, losses.ConvertPoints(2)) + 1;
    const int isolation = MeasureRectIsolation(rect, losses.TextHeight * losses.TextHeight,
        *objects.GetRunLengthImage(), *objects.GetTransposedImage(), margin, true);
    // Four rules and an isolation of 7 with a margin of 21 give -(1 + 4 + 69 * 7 / 21) = -28. The
    // 1 makes the loss count even without rules or white around.
    return -(1 + static_cast<int>(rulesCount) + MaxVotesOfIsolatedChart * isolation / margin);
}

// Tables get the tests for the border and for free words but not the one for strips. Other types
// than those listed bring no votes.
int rateLostBlock(const CShadowLosses& losses, const CFoundBlock& block, const Image::IRegion& textBlocks) {
    switch (block.GetType()) {
    case FBT_Text:
        return rateLostText(losses, Kst::ClassCast<const CFoundTextBlock>(&block), textBlocks);
    case FBT_Table:
        return losses.TouchesPageBorder(block.GetRect()) || hasFreeWordsBeside(losses, block.GetRect(), textBlocks)
            ? VotesOfDebris
            : VotesOfLostTable;
    case FBT_Picture:
        return RateLostPicture(losses, Kst::ClassCast<const CFoundPictureBlock>(&block), *block.GetRegion());
    case FBT_Chart:
        return rateLostChart(losses, block.GetRect());
    default:
        return 0;
    }
}

// Whether nearly all of the block lies outside the kept area, on all sides.
bool isLostWhole(const CFoundBlock& block, const Image::IRegion& lostPart, int textHeight) {
    // Both tests are needed: more than seven eighths of the area must be lost, and the lost part
    // must still reach to within half a text height of every side. A block that loses a whole edge
    // strip fails the second test.
    const int tolerance = textHeight / 2;
    const CSRect rect(lostPart.GetBoundingRect());
    const CSRect& blockRect = block.GetRect();
    return 8 * lostPart.GetArea() > 7 * block.GetRegion()->GetArea() &&
        std::abs(rect.Left - blockRect.Left) < tolerance && std::abs(rect.Top - blockRect.Top) < tolerance &&
        std::abs(rect.Right - blockRect.Right) < tolerance && std::abs(rect.Bottom - blockRect.Bottom) < tolerance;
}

int rateInstance(
    const CDocumentModelContext& context, const CInstance& instance, const CInstance& other, int textHeight) {
    const auto* const shadowed = Kst::TryCast<const CShadowDocumentModelInstance>(&instance);
    // An instance that leaves nothing out this way has no losses to rate.
    if (shadowed == nullptr)
        return 0;
    const CInstance& inner = *shadowed->GetInnerInstance();
    const Image::IRegion& keptArea = *inner.GetAnalysedArea();
    const Kst::CPtr<const Image::IRegion> pageRegion = shadowed->GetShadowModelRegion();
    // The region is dereferenced just below, so null must stop here.
    Kst::Check(pageRegion != nullptr);
    const CShadowLosses losses = {context, other, keptArea, *pageRegion,
        CSRect(shadowed->GetSheet()->GetBoundingRect()), getContentRect(context, CSRect(keptArea.GetBoundingRect())),
        textHeight};

    const CLeafBlocks blocks = GetLeafBlocks(other);
    const Kst::CPtr<const Image::IRegion> textBlocks = uniteTextBlocks(blocks);
    int votes = 0;
    for (const Kst::CPtr<const CFoundBlock>& block : blocks) {
        // Blocks that lie fully in the kept area lose nothing.
        if (keptArea.ContainsRegion(*block->GetRegion()))
            continue;
        // Subtracting changes a region in place, so it is done on a copy and the block stays as it
        // is.
        const Kst::CPtr<Image::IRegion> lostPart = block->GetRegion()->Copy();
        lostPart->SubtractRegion(keptArea);
        // A block is cut only when it meets the region of the inner instance and a real part of it
        // survives. One that merely grazes that region is rated as lost.
        const bool isCut =
            inner.GetRegion().Intersects(*block->GetRegion()) && !isLostWhole(*block, *lostPart, textHeight);
        votes += isCut ? RateCutBlock(losses, *block, *lostPart) : rateLostBlock(losses, *block, *textBlocks);
    }
    return votes;
}

}

CSRect CShadowLosses::GetKeptRect() const {
    return CSRect(KeptArea.GetBoundingRect());
}

int CShadowLosses::ConvertPoints(int points) const {
    return ConvertPointsToPixels(points, Context.GetPageObjects()->GetExtractedObjects()->GetResolution());
}

// Widens the rectangle a little and asks whether it still lies in the page. At 300 dots per inch a
// point is about 4 pixels, so content 2560 wide adds min(4, 10) + 1 = 5 at each side, and content
// 512 wide only min(4, 2) + 1 = 3.
bool CShadowLosses::TouchesPageBorder(const CSRect& rect) const {
    const int margin = ConvertPoints(1);
    Kst::CRect widened = rect;
    widened.InflateRect(
        std::min(margin, ContentRect.Width() / 256) + 1, std::min(margin, ContentRect.Height() / 256) + 1);
    return !PageRegion.ContainsRect(widened);
}

// Both calls get the same text height, so swapping the instances only turns the sign. When neither
// is a CShadowDocumentModelInstance the answer is zero.
int CompareByShadow(const CInstancesComparison& comparison) {
    const CDocumentModelContext& context = comparison.Context.Context;
    const CInstance& first = comparison.Pair.GetFirst();
    const CInstance& second = comparison.Pair.GetSecond();
    const int textHeight =
        getPairTextHeight(comparison.Pair, context.GetPageObjects()->GetExtractedObjects()->GetResolution());
    return rateInstance(context, first, second, textHeight) - rateInstance(context, second, first, textHeight);
}

}
