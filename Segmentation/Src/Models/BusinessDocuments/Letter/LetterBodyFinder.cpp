/*
 * Finds the running text of a letter and fills in its text height, blackness and body rectangles.
 * Lines are extracted and parted into good and weak ones, and paragraphs are built from the good
 * ones. Paragraphs and remaining lines then become blocks, which CLetterBodyBuilder joins, and the
 * blocks that fit the common left edge and width are kept as the body. Lines blurred by stamps get
 * a special rating, for which the seal probability image is consulted.
 */
#include "Models/BusinessDocuments/Letter/LetterBodyFinder.h"

#include "Finders/Lines/ExtractedLines.h"
#include "Finders/Lines/LinesExtractor.h"
#include "Finders/Paragraphs/ParagraphsBuilder.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RectObjects.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

const CQuality MinLineQuality = 819;
const CQuality MinParagraphQuality = 819;
const CQuality SureHeightQuality = 896;
const CQuality MinSealProbability = 102;
constexpr int MaxTextItems = 25;
constexpr int MinMainBlockLines = 3;
constexpr int EdgeTolerance = 16; // kernel heights

// A paragraph, or a line where the paragraphs are not clear.
struct CTextItem {
    CSRect Rect;
    int KernelHeight;
};

// A paragraph below the minimum quality is replaced by its lines, so it can add several items
// towards MaxTextItems.
Kst::CArray<CTextItem> getTextItems(const Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>& paragraphs) {
    Kst::CArray<CTextItem> items;
    for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : paragraphs) {
        if (paragraph->GetQuality() >= MinParagraphQuality) {
            items.Add({paragraph->GetRect(), paragraph->GetKernelHeight()});
            continue;
        }
        for (const Kst::CPtr<CLineDocumentModelObject>& line : paragraph->GetLines())
            items.Add({line->GetRect(), line->GetKernelHeight()});
    }
    return items;
}

// Weighs each edge by the item's height, so long paragraphs outvote short lines: edges 200, 600
// and 620 with heights 300, 40 and 40 give 200.
int calculateLeftEdge(const Kst::CArray<CTextItem>& items) {
    Kst::CArray<CWeightedValue> edges;
    for (const CTextItem& item : items)
        edges.Add({item.Rect.Left, item.Rect.Height()});
    return CalculateWeightedMedian(edges);
}

CQuality calculateBlackDensity(const CLineObjects& lines) {
    Kst::CArray<int> densities;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : lines) {
        for (const Kst::CPtr<CWordFragment>& word : line->GetFragments()) {
            if (word->GetRasterInfo() != nullptr && !word->GetRect().IsEmpty())
                densities.Add(static_cast<int>(
                    static_cast<long long>(word->GetRasterInfo()->BlackPixels) * 1024 / word->GetRect().Area()));
        }
    }
    // Without a measurable word the density is taken as half.
    return densities.IsEmpty() ? 512 : CalculateMedian(densities);
}

// Order matters: paragraphs come first, then good lines, then weak ones, and each group is tested
// against what is already covered. This keeps the lines of a good paragraph from being added
// again.
CLetterBodyBuilder::CBlocks createBlocks(const Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>& paragraphs,
    const CLineObjects& goodLines, const CLineObjects& weakLines) {
    CLetterBodyBuilder::CBlocks blocks;
    const Kst::CPtr<Image::IRegion> covered = CreateRegion();
    const auto add = [&](const CSRect& rect, int kernelHeight, int linesCount, bool isReliable) {
        blocks.Add({rect, kernelHeight, linesCount, isReliable});
        covered->UniteRect(rect);
    };
    for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : paragraphs) {
        if (paragraph->GetQuality() >= MinParagraphQuality)
            add(paragraph->GetRect(), paragraph->GetKernelHeight(), paragraph->GetLines().Size(), true);
    }
    for (const Kst::CPtr<CLineDocumentModelObject>& line : goodLines) {
        if (!covered->ContainsRect(line->GetRect()))
            add(line->GetRect(), line->GetKernelHeight(), 1, true);
    }
    for (const Kst::CPtr<CLineDocumentModelObject>& line : weakLines) {
        // Stricter than for good lines: a weak line is dropped as soon as it touches something
        // covered, a good one only when it is covered entirely.
        if (!covered->IntersectsRect(line->GetRect()))
            add(line->GetRect(), line->GetKernelHeight(), 1, false);
    }
    // The builder compares only neighbours in the array and expects them from top to bottom.
    blocks.QuickSort([](const CLetterBlock& a, const CLetterBlock& b) {
        return a.Rect.Top != b.Rect.Top ? a.Rect.Top < b.Rect.Top : a.Rect.Left < b.Rect.Left;
    });
    return blocks;
}

// Leaves the blocks near the left edge, when they are as wide as the longest one or as the others together.
void selectBodyRects(
    const CLetterBodyBuilder::CBlocks& blocks, int leftEdge, int textHeight, Kst::CArray<CSRect>& rects) {
    const int tolerance = EdgeTolerance * textHeight;
    Kst::CArray<const CLetterBlock*> mainBlocks;
    Kst::CArray<const CLetterBlock*> otherBlocks;
    const CLetterBlock* leading = nullptr;
    for (const CLetterBlock& block : blocks) {
        if (!block.IsReliable || std::abs(block.Rect.Left - leftEdge) > tolerance)
            continue;
        // On a tie the upper block stays leading. If some block has three lines or more, the
        // leading one has too, so it is then among the main blocks.
        if (leading == nullptr || block.LinesCount > leading->LinesCount)
            leading = &block;
        (block.LinesCount >= MinMainBlockLines ? mainBlocks : otherBlocks).Add(&block);
    }
    const auto getMinWidth = [](int width, int widthTolerance) {
        // The smaller allowance wins. With a tolerance of 320, a width of 1600 asks for 1280,
        // while a width of 1000 asks for 750, since 680 would be below three quarters.
        return std::max(width - widthTolerance, 3 * width / 4);
    };
    // Runs backwards so that deleting a block doesn't shift those still to be visited.
    for (int i = mainBlocks.Size() - 1; i >= 0; i--) {
        if (mainBlocks[i] != leading && mainBlocks[i]->Rect.Width() < getMinWidth(leading->Rect.Width(), tolerance)) {
            otherBlocks.Add(mainBlocks[i]);
            mainBlocks.DeleteAt(i);
        }
    }
    // Happens when no reliable block near the edge has three lines; the rectangles stay empty and
    // Find fails.
    if (mainBlocks.IsEmpty())
        return;
    Kst::CArray<CWeightedValue> widths;
    for (const CLetterBlock* block : mainBlocks) {
        rects.Add(block->Rect);
        widths.Add({block->Rect.Width(), block->LinesCount});
    }
    // The other blocks are measured against the median width of the main ones, weighted by lines,
    // with half the tolerance. For a width of 1600 and a tolerance of 320 they need 1440.
    const int minWidth = getMinWidth(CalculateWeightedMedian(widths), tolerance / 2);
    for (const CLetterBlock* block : otherBlocks) {
        if (block->Rect.Width() >= minWidth)
            rects.Add(block->Rect);
    }
    // The other blocks were appended after the main ones, so the order by top has to be restored.
    SortRectsByTop(rects);
}

}

// On failure the letter may be partly filled: height and density are set before the blocks are
// judged. Rectangles are appended, so BodyRects should be empty at the start.
bool CLetterBodyFinder::Find(CBusinessLetter& letter) const {
    CText text;
    if (!extractText(text))
        return false;
    const Kst::CArray<CTextItem> items = getTextItems(text.Paragraphs);
    // Too many separate pieces mean that the page is not taken for running text.
    if (items.IsEmpty() || items.Size() > MaxTextItems)
        return false;
    letter.TextHeight = CalculateMedianKernelHeight(text.GoodLines);
    letter.BlackDensity = calculateBlackDensity(text.GoodLines);
    if (letter.TextHeight < 1)
        return false;
    CLetterBodyBuilder::CBlocks blocks = createBlocks(text.Paragraphs, text.GoodLines, text.WeakLines);
    CLetterBodyBuilder(*context.GetAnalysedArea(), text.FreeWords).Build(blocks);
    selectBodyRects(blocks, calculateLeftEdge(items), letter.TextHeight, letter.BodyRects);
    return !letter.BodyRects.IsEmpty();
}

// Decides both how lines are joined during extraction and which seal image is read, so the two
// stay in step.
bool CLetterBodyFinder::isHandwritingSearched() const {
    return context.HasAnalysisFlag(AF_ThoroughMode) && context.HasAnalysisFlag(AF_NeedHandwrittenTexts);
}

// Answers false when there are no good lines.
bool CLetterBodyFinder::extractText(CText& text) const {
    if (context.GetAnalysedArea()->IsEmpty())
        return false;
    CLinesExtractor extractor(context.GetAnalysedArea(), context.GetPageObjects(), nullptr, false,
        context.HasAnalysisFlag(AF_RotatedImage), context.HasAnalysisFlag(AF_VerticallyMirroredImage));
    extractor.SetSkipLinesMerging(true);
    extractor.SetCaptureDarkFragments(true);
    extractor.SetJoinOptions(areSealsExpected, isHandwritingSearched());
    CExtractedLines extracted;
    extractor.Extract(extracted);

    CExtractedLines goodText;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : extracted.Lines) {
        const int kernelHeight = line->GetKernelHeight();
        // A wide hole lowers the line's quality: with kernels of 20 pixels, a gap of 100 does no
        // harm and one of 200 makes the line weak.
        const CQuality quality = (areSealsExpected ? calculateLineQuality(*line) : line->GetQuality()) *
            FallingQuality(line->GetMaxGap(), {5 * kernelHeight, 10 * kernelHeight});
        (quality >= MinLineQuality ? goodText.Lines : text.WeakLines).Add(line);
    }
    if (goodText.Lines.IsEmpty())
        return false;
    CDropCaps releasedDropCaps;
    // Sees good lines only; weak ones reach the body just as single blocks. The lines are moved
    // out of goodText after this call because the builder still needs them.
    CParagraphsBuilder(context.GetPageObjects(), goodText).Build(text.Paragraphs, releasedDropCaps);
    text.GoodLines = std::move(goodText.Lines);
    // These fragments are what the block builder later treats as free words that can keep two
    // blocks apart.
    text.FreeWords = extracted.Fragments;
    return true;
}

// Rates the line. Words are judged more kindly where a stamp makes them higher than they are.
CQuality CLetterBodyFinder::calculateLineQuality(const CLineDocumentModelObject& line) const {
    // Only doubtful lines whose height quality is low are worth the closer look at their words.
    if (line.IsSure() || line.GetFragments().IsEmpty() || line.GetHeightQuality() > SureHeightQuality)
        return line.GetQuality();
    CQuality heightQuality = CQuality::BestQuality;
    bool isStamped = false;
    for (const Kst::CPtr<CWordFragment>& word : line.GetFragments()) {
        const CSRect& rect = word->GetRect();
        // Words no higher than the kernel height can't have spoilt the line's height.
        if (rect.Height() <= line.GetKernelHeight())
            continue;
        // A word under a stamp is left out of the height rating; the others that are too high
        // still lower it, each measured with the line stretched to its top and bottom.
        if (getSealProbability(rect) >= MinSealProbability)
            isStamped = true;
        else
            heightQuality = heightQuality *
                line.CalculateHeightQuality(std::min<int>(line.GetUpperLine(), rect.Top),
                    std::max<int>(line.GetBaseLine(), rect.Bottom), context.GetPageObjects()->GetPageInfo());
    }
    // Without a stamped word the new height rating is discarded and the line keeps its own
    // quality.
    return isStamped ? line.CalculateQualityWithHeight(heightQuality) : line.GetQuality();
}

CQuality CLetterBodyFinder::getSealProbability(const CSRect& rect) const {
    const CProbabilityImage& image = *context.GetPageObjects()->GetExtractedObjects()->GetProbabilityImage(
        isHandwritingSearched() ? PIT_AccurateSeal : PIT_Seal);
    // The conversion changes the rectangle in place, from page to image coordinates, so it needs a
    // copy.
    Kst::CRect imageRect = rect;
    image.ConvertFromExtractedObjectsToProbImage(imageRect);
    return CQuality::FromRatio(image.CalculateMeanPixelValue(imageRect));
}

}
