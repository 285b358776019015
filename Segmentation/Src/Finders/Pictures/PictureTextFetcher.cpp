/*
 * Turns the text lines on a picture into separate texts. Lines come in through SetLines or
 * CollectLines, each of which replaces the earlier ones and sorts them into vertical lines and the
 * others. FetchText then gives the others to a block builder, with separators as obstacles, so
 * that several lines can form one text. A vertical line has to pass a test of its own and becomes
 * a text by itself. Lines must be supplied before fetching, otherwise there is nothing to build
 * from.
 */
#include "Finders/Pictures/PictureTextFetcher.h"

#include "Finders/Paragraphs/TextBlockBuilder.h"
#include "Objects/Text/AdditionalTextBlock.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <FuzzyInterval.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <Region.h>
#include <Separators.h>

namespace Folian {

namespace {

constexpr int MinBigWordPoints = 12;
const CQuality MaxUnreadQuality = 519;
const CQuality MinSeparatorQuality = 409;

// Of text that runs from top to bottom.
const CQuality MinVertTextQuality = 317;
const CQuality MinVertPositionQuality = 64;
const CQuality MinVertWordsQuality = 454;
const CQuality MinVertFitQuality = 842;
constexpr int MaxMarkQuality = 512;

}

// Neither pointer may be null, as both are followed here. The bounding rectangle is kept because
// it serves as a quick first test everywhere, while the region itself may have any shape.
CPictureTextFetcher::CPictureTextFetcher(const Image::IRegion* region, Scrivo::IPageObjects* pageObjects)
    : region(region),
      regionRect(region->GetBoundingRect()),
      pageObjects(pageObjects),
      extractedObjects(*pageObjects->GetExtractedObjects()) {
}

CPictureTextFetcher::~CPictureTextFetcher() = default;

void CPictureTextFetcher::SetLines(const Kst::CArray<CLineFragment*>& newLines) {
    lines = newLines;
    sortOutLines();
}

void CPictureTextFetcher::CollectLines(const CLineFragments& newLines) {
    // Starts from an empty array, so lines of an earlier call cannot stay.
    lines.DeleteAll();
    newLines.GetObjectsIntersectingRect(regionRect, lines);
    sortOutLines();
}

// Works on the lines in place and fills the vertical ones anew. A vertical line has only to
// overlap the bounding rectangle, while any other must lie wholly in the region.
void CPictureTextFetcher::sortOutLines() {
    vertLines.DeleteAll();
    // The condition also stores the vertical lines, so it has to run exactly once for each line; a
    // second run would store them twice.
    RemoveIf(lines, [this](CLineFragment* line) {
        const CSRect& rect = line->GetRect();
        if (!DoRectsOverlap(rect, regionRect))
            return true;
        if (line->IsVertical())
            vertLines.Add(line);
        return line->IsVertical() || !region->ContainsRect(rect);
    });
}

// Collects large things that were taken for words.
void CPictureTextFetcher::collectBigUnreadWords(Kst::CArray<const CWordFragment*>& words) const {
    // At 300 dots per inch, 12 points are 50 pixels.
    const int minSize = ConvertPointsToPixels(MinBigWordPoints, extractedObjects.GetResolution());
    for (const CLineFragment* line : lines) {
        for (const Kst::CPtr<CWordFragment>& word : line->GetWordFragments()) {
            // The second quality must be the worst, so anything that might be a mark is left out.
            // The shorter side is compared, so that a long thin stroke does not count as big.
            if (word->GetQuality() <= MaxUnreadQuality && word->GetSecondQuality() <= CQuality::WorstQuality &&
                std::min(word->GetRect().Width(), word->GetRect().Height()) >= minSize)
                words.Add(word.Ptr());
        }
    }
}

bool CPictureTextFetcher::isVertLineText(
    const CLineFragment& line, const Kst::CArray<const CWordFragment*>& bigUnreadWords) const {
    const auto& words = line.GetWordFragments();
    // A single word of this kind settles the matter, before any of the quality tests.
    if (std::ranges::any_of(
            words, [](const Kst::CPtr<CWordFragment>& word) { return word->GetXObjectInfo() != nullptr; }))
        return true;
    // These tests of the whole line come first, as they spare the look at its words.
    if (line.GetTextQuality() < MinVertTextQuality || line.GetWordFragmentsPositionQuality() < MinVertPositionQuality)
        return false;

    const int top = line.GetRect().Top;
    const int bottom = line.GetRect().Bottom;
    const int height = line.GetRect().Height();
    // For a line from 0 to 120, word tops are rated best from 0 to 60 and not at all beyond -40
    // and 80. Bottoms are best from 60 to 120, with the limits 40 and 160. A word has to reach
    // across the middle of the line to do well in both.
    const CFuzzyIntervalBase<int> tops(top - height / 3, top, top + height / 2, top + height / 2 + height / 6);
    const CFuzzyIntervalBase<int> bottoms(
        bottom - height / 2 - height / 6, bottom - height / 2, bottom, bottom + height / 3);
    Kst::CArray<CQualityPerPiece> wordPieces;
    Kst::CArray<CQualityPerPiece> fitPieces;
    for (const Kst::CPtr<CWordFragment>& word : words) {
        // Marks are small and seldom reach from one half to the other, so they would spoil the fit
        // of a good line.
        if (word->GetSecondQuality() > MaxMarkQuality)
            continue;
        // The weight is the area of the region of the word, not of its rectangle, which may hold
        // much empty space.
        const long long area = word->GetRegion()->GetArea();
        wordPieces.Add({word->GetQuality(), area});
        fitPieces.Add(
            {bottoms.CalculateQuality(word->GetRect().Bottom) * tops.CalculateQuality(word->GetRect().Top), area});
    }
    // A big unread word that covers part of the line suggests that the line is a piece of a
    // drawing. One that holds the whole line may be its background and does no harm.
    return CQuality::CombineQualities(wordPieces) >= MinVertWordsQuality &&
        CQuality::CombineQualities(fitPieces) >= MinVertFitQuality &&
        std::ranges::none_of(bigUnreadWords, [&line](const CWordFragment* word) {
            const Kst::CPtr<Image::IRegion> wordRegion = word->GetRegion();
            return wordRegion->IntersectsRect(line.GetRect()) && !wordRegion->ContainsRect(line.GetRect());
        });
}

// Whether the separator runs from above to below a line, between its ends.
template <class T> bool CPictureTextFetcher::crossesLine(const T& separator) const {
    const CSRect& rect = separator.GetRect();
    // Edges that coincide still count. A separator at 300 to 302 across and 40 to 90 down crosses
    // a line of 100 to 500 by 50 to 80, but not if it ends at 79.
    return std::ranges::any_of(lines, [&rect](const CLineFragment* line) {
        const CSRect& lineRect = line->GetRect();
        return lineRect.Left <= rect.Left && rect.Right <= lineRect.Right && rect.Top <= lineRect.Top &&
            lineRect.Bottom <= rect.Bottom;
    });
}

// Black separators are taken whatever their quality. Other kinds depend on their strength, and
// partly on the lines, which must be sorted out before this is called.
void CPictureTextFetcher::collectObstacles(CObstacles& obstacles) const {
    CollectAreasIntersectingRect(extractedObjects.GetVertBlackSeparators().GetMap(), regionRect, obstacles);
    CollectAreasIntersectingRect(extractedObjects.GetHorzBlackSeparators().GetMap(), regionRect, obstacles);

    // Vertical edges count when most of the strong ones run beside the text.
    auto gradients = extractedObjects.GetVertGradientSeparators().FindInRect(regionRect);
    const auto isStrong = [](const CPageSeparator* separator) { return separator->GetQuality() > MinSeparatorQuality; };
    const auto strongCount = std::ranges::count_if(gradients, isStrong);
    RemoveIf(
        gradients, [&](const CGradientSeparator* separator) { return isStrong(separator) && crossesLine(*separator); });
    if (gradients.Size() >= strongCount / 2) {
        for (const CGradientSeparator* separator : gradients)
            obstacles.Add(separator);
    }
    // The array is used again, so the vertical edges have to go first or the loop below would add
    // them too.
    gradients.DeleteAll();
    extractedObjects.GetHorzGradientSeparators().GetObjectsIntersectingRect(regionRect, gradients);
    for (const CGradientSeparator* separator : gradients) {
        if (isStrong(separator))
            obstacles.Add(separator);
    }
    auto gaps = extractedObjects.GetVertWhiteSeparators().FindInRect(regionRect);
    for (const CWhiteSeparator* gap : gaps) {
        // A gap that runs through a line is a space between its words, and as an obstacle it would
        // tear the line apart.
        if (isStrong(gap) && !crossesLine(*gap))
            obstacles.Add(gap);
    }
}

void CPictureTextFetcher::FetchText(bool modeFlag, Kst::CArray<Kst::CPtr<CUnconstrainedText>>& texts) {
    Kst::CArray<const CWordFragment*> bigUnreadWords;
    collectBigUnreadWords(bigUnreadWords);
    // Must follow the collection of unread words, which the test needs. The rejected lines are
    // dropped from the member itself, so a further call starts from the lines that passed.
    RemoveIf(vertLines, [&](const CLineFragment* line) { return !isVertLineText(*line, bigUnreadWords); });
    texts.DeleteAll();

    CObstacles obstacles;
    collectObstacles(obstacles);
    const CTextBlockBuilder::CRegions noRegions;
    CTextBlockBuilder builder(pageObjects.Ptr(), lines, obstacles, noRegions);
    // Has to be set before the blocks are built.
    builder.IsQualityStrict = true;
    Kst::CPointerArray<CAdditionalTextBlock> blocks;
    builder.Build(blocks);
    for (const CAdditionalTextBlock* block : blocks)
        texts.Add(CUnconstrainedText::CreateFromAdditionalTextBlock(*block, modeFlag, pageObjects.Ptr()));
    for (CLineFragment* line : vertLines) {
        // The rectangle of the line serves as that of the block, since the line is its sole
        // content.
        CAdditionalTextBlock block(line->GetRect(), line->IsInverted(), line->IsVertical(), false);
        block.AddLine(line);
        texts.Add(CUnconstrainedText::CreateFromAdditionalTextBlock(block, modeFlag, pageObjects.Ptr()));
    }
}

}
