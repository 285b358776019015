/*
 * Collects the traces that black lines leave in the text of a page and judges whether a given
 * analysis of the page accounts for them. Find fills two lists, one of barely readable words
 * beside well-read ones and one of vertical separators with sure text on both sides. IsExplainedBy
 * then only reads these lists and compares them with the blocks and tables of an instance, so Find
 * has to run first. With both lists empty, everything counts as explained.
 */
#include "Models/Wrappers/BlackLinesDamage.h"
#include "FoundLayout/FoundLayout.h"
#include "Models/Framework/BusinessDocument.h"
#include "Models/Framework/DocumentModelContext.h"
#include "Models/Framework/DocumentModelInstance.h"
#include "Objects/CollectModelObjects.h"
#include "Objects/Tables/IndependentCellsAgglomerate.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include <algorithm>
#include <climits>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <MixinOptionGuard.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Region.h>
#include <RleRows.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// A word is a candidate only if both of its qualities are below this.
constexpr CQuality MinReadableQuality = 103;
// A word has to be above this, not just at it, to count as sure text.
constexpr CQuality MaxUnsureQuality = 716;

// Lengths in points.
constexpr int LineThickness = 8;
constexpr int WordsDistance = 2;
constexpr int SeparatorDistance = 1;
constexpr int MinObjectWidth = 50;

// Grows to the left and right only, so that a search in the result finds what shares rows with the
// rect. The sides are held within 0 and SHRT_MAX: a left side of 3 widened by 8 gives 0, not -5.
CSRect widen(const CSRect& rect, int distance) {
    return {std::max(rect.Left - distance, 0), rect.Top, std::min(rect.Right + distance, SHRT_MAX), rect.Bottom};
}

int toPixels(const CDocumentModelContext& context, int points) {
    return ConvertPointsToPixels(points, context.GetPageObjects()->GetExtractedObjects()->GetResolution());
}

// Whether the rows that have much ink are a line thickness apart somewhere, as they are where a line runs through a
// word.
bool hasRowsOfLines(const Image::IRegion& word, int thickness) {
    // A row is heavy when its black length reaches the thickness, and the light rows before each
    // heavy one are counted. With a thickness of 32, more than 32 / 4 = 8 light rows in succession
    // are needed. The rows above the first heavy one count as well, those below the last do not,
    // and without a heavy row the answer is false.
    const Kst::CRect rect = word.GetBoundingRect();
    int gap = 0;
    int maxGap = -1;
    for (int y = rect.Top; y < rect.Bottom; y++) {
        if (CalculateRunRowLength(word.GetRowRuns(y)) < thickness) {
            gap++;
            continue;
        }
        maxGap = std::max(maxGap, gap);
        gap = 0;
    }
    return maxGap > thickness / 4;
}

// Whether the word looks damaged by itself, without regard to the words around.
bool looksDamaged(const CWordFragment& word, const CSRect& areaRect, int thickness) {
    const CSRect& rect = word.GetRect();
    // The distance to the nearer side of the area; 0 for a word that reaches out of it.
    const int edgeDistance = std::max(0, std::min(rect.Left - areaRect.Left, areaRect.Right - rect.Right));
    // A word nearer to a side than the thickness may take up at most half of the height of the
    // area, and no word more than half of its width. At last, more than a tenth of the rect must
    // be black: 1000 pixels of area need at least 101 black ones. The test for null has to stay
    // before the use of the raster info.
    return word.GetQuality() < MinReadableQuality && word.HasFreeShape() &&
        word.GetSecondQuality() < MinReadableQuality && 2 * rect.Width() <= areaRect.Width() &&
        (edgeDistance >= thickness || 2 * rect.Height() <= areaRect.Height()) &&
        hasRowsOfLines(*word.GetOwnRegion(), thickness) && word.GetRasterInfo() != nullptr &&
        rect.Area() < 10LL * word.GetRasterInfo()->BlackPixels;
}

using CBlocks = Kst::CArray<Kst::CPtr<const CFoundBlock>>;

// Whether there is text, and no two blocks of it stand side by side.
bool isTextFromTopToBottom(const CBlocks& blocks) {
    // Only rows are compared, so two text blocks that share enough of them count as side by side
    // wherever their columns are. For heights of 100 and 40 the limit is 3 * 40 / 10 = 12: 12
    // common rows are let pass, 13 are not. A layout without text gives false.
    bool isAnyText = false;
    for (int i = 0; i < blocks.Size(); i++) {
        if (blocks[i]->GetType() != FBT_Text)
            continue;
        isAnyText = true;
        const CSRect& rect = blocks[i]->GetRect();
        for (int j = i + 1; j < blocks.Size(); j++) {
            const CSRect& other = blocks[j]->GetRect();
            const int minHeight = std::min(rect.Height(), other.Height());
            if (blocks[j]->GetType() == FBT_Text &&
                GetCommonLength({rect.Top, rect.Bottom}, {other.Top, other.Bottom}) > 3 * minHeight / 10)
                return false;
        }
    }
    return isAnyText;
}

// The way leads through image coordinates, since the instance may come from other page objects
// than those of the context, with coordinates of their own.
CSRect convertRect(const CSRect& rect, const Scrivo::IPageObjects& from, const Scrivo::IPageObjects& to) {
    Kst::CRect result = rect;
    from.ConvertRectToImagePrepare(result);
    from.ConvertRectToImage(result);
    to.ConvertRectFromImage(result);
    to.ConvertRectFromImageFinish(result);
    return CSRect(result);
}

// Collects pictures, charts and ruled tables, where black lines are no surprise.
Kst::CArray<CSRect> collectRectsWithLines(
    const CDocumentModelInstance& instance, const CBlocks& blocks, const CDocumentModelContext& context) {
    const Image::IRegion& area = *context.GetAnalysedArea();
    const int minWidth = toPixels(context, MinObjectWidth);
    Kst::CArray<CSRect> rects;
    for (const Kst::CPtr<const CFoundBlock>& block : blocks) {
        const CSRect& rect = block->GetRect();
        // A picture over 80 percent of the analysed area or more is left out, because it would
        // explain nearly any line. Charts have no such limit, but both must be wider than the
        // minimum.
        const bool isPicture =
            block->GetType() == FBT_Picture && rect.Area() < 8 * context.GetAnalysedAreaRect().Area() / 10;
        if ((isPicture || block->GetType() == FBT_Chart) && rect.Width() > minWidth)
            rects.Add(rect);
    }

    Kst::CArray<Kst::CPtr<CDocumentModelObject>> objects;
    instance.GetObjects(objects);
    Kst::CArray<const CTableDocumentModelObject*> tables;
    CollectModelObjects(objects, MOT_Table, tables);
    for (const CTableDocumentModelObject* table : tables) {
        const CTableStructure& structure = *table->GetTableInfo().Structure;
        // A table counts as ruled if its outer bound or its inner separators are explicit.
        if (!structure.IsBoundExplicit() && !structure.IsExplicitSeparatorsTable())
            continue;
        const CSRect rect = convertRect(structure.GetRect(), *instance.GetPageObjects(), *context.GetPageObjects());
        // A table that holds more than 90 percent of the pixels of the area is left out, as it
        // would explain nearly everything.
        if (10 * area.GetPixelCountInRect(rect) <= 9 * area.GetArea())
            rects.Add(rect);
    }
    Kst::CArray<const CIndependentCellsAgglomerate*> agglomerates;
    CollectModelObjects(objects, MOT_IndependentCellsAgglomerate, agglomerates);
    for (const CIndependentCellsAgglomerate* agglomerate : agglomerates) {
        const CTableStructure& structure = agglomerate->GetTableStructure();
        if (structure.IsBoundExplicit())
            rects.Add(convertRect(structure.GetRect(), *instance.GetPageObjects(), *context.GetPageObjects()));
    }
    return rects;
}

}

// Defined here because the header only declares the classes that the two lists point to.
CBlackLinesDamage::CBlackLinesDamage() = default;
CBlackLinesDamage::~CBlackLinesDamage() = default;

// Both steps empty their own list first, so a second call replaces the earlier result.
void CBlackLinesDamage::Find(const CDocumentModelContext& context) {
    findWords(context);
    findSeparators(context);
}

// Finds the damaged words, which have a well-read one right beside them.
void CBlackLinesDamage::findWords(const CDocumentModelContext& context) {
    IExtractedObjects* const extractedObjects = context.GetPageObjects()->GetExtractedObjects();
    const bool isAccurate = context.IsAccurateModeForLanguage() && IsBusinessDocument(context.GetPageObjects());
    const CMixinOptionGuard guard(extractedObjects, 0);
    // The candidates are searched under option 0, but their neighbours below under the option for
    // the accurate mode. Joining the two loops would change what one of the searches sees.
    auto candidates = extractedObjects->GetWordFragments().FindInRect(context.GetAnalysedAreaRect());
    words.DeleteAll();
    for (const CWordFragment* word : candidates) {
        if (looksDamaged(*word, context.GetAnalysedAreaRect(), toPixels(context, LineThickness)))
            words.Add(word);
    }
    const CMixinOptionGuard neighboursGuard(extractedObjects, isAccurate);
    // Goes backwards, so that DeleteAt does not move words that are still to be tested.
    for (int i = words.Size() - 1; i >= 0; i--) {
        auto neighbours = extractedObjects->GetWordFragments().FindInRect(
            widen(words[i]->GetRect(), toPixels(context, WordsDistance)));
        // The word itself may be among the neighbours, but it was chosen for a quality below 103
        // and cannot pass as a well-read one.
        if (std::ranges::none_of(
                neighbours, [](const CWordFragment* neighbour) { return neighbour->GetQuality() > MaxUnsureQuality; }))
            words.DeleteAt(i);
    }
}

void CBlackLinesDamage::findSeparators(const CDocumentModelContext& context) {
    const IExtractedObjects& extractedObjects = *context.GetPageObjects()->GetExtractedObjects();
    auto candidates = extractedObjects.GetVertBlackSeparators().FindInRect(context.GetAnalysedAreaRect());
    separators.DeleteAll();
    for (const CBlackSeparator* separator : candidates) {
        auto neighbours = extractedObjects.GetWordFragments().FindInRect(
            widen(separator->GetRect(), toPixels(context, SeparatorDistance)));
        // One sure word that reaches beyond the separator on both sides sets both flags. With a
        // separator from 100 to 104, a word from 60 to 150 is enough, and so are two words from 60
        // to 99 and from 105 to 150.
        bool hasWordAtLeft = false;
        bool hasWordAtRight = false;
        for (const CWordFragment* word : neighbours) {
            const bool isSure = word->GetQuality() > MaxUnsureQuality;
            hasWordAtLeft |= isSure && word->GetLeft() < separator->GetLeft();
            hasWordAtRight |= isSure && word->GetRight() > separator->GetRight();
        }
        if (hasWordAtLeft && hasWordAtRight)
            separators.Add(separator);
    }
}

bool CBlackLinesDamage::IsExplainedBy(
    const CDocumentModelInstance& instance, const CDocumentModelContext& context) const {
    CBlocks blocks;
    instance.GetFoundLayout().GetLeafBlocks(blocks);
    // Enough by itself: where the words and separators lie is not looked at any more.
    if (isTextFromTopToBottom(blocks))
        return true;
    const Kst::CArray<CSRect> rectsWithLines = collectRectsWithLines(instance, blocks, context);
    // Only rectangular blocks count, since the rect of any other shape also covers places outside
    // the block.
    const auto isInTextBlock = [&blocks](const CSRect& rect) {
        return std::ranges::any_of(blocks, [&rect](const Kst::CPtr<const CFoundBlock>& block) {
            return block->GetType() == FBT_Text && block->GetRegion()->IsRectangular() &&
                block->GetRect().IncludesRect(rect);
        });
    };
    const auto isAnyWith = [&rectsWithLines](const auto& test) { return std::ranges::any_of(rectsWithLines, test); };
    // A word needs only to touch one of the rects, whereas a separator must lie wholly inside one.
    // A rule that sticks out of a table or picture therefore stays unexplained, unless a text
    // block includes it.
    return std::ranges::all_of(words,
               [&](const Kst::CPtr<const CWordFragment>& word) {
                   const CSRect& rect = word->GetRect();
                   return isAnyWith([&rect](const CSRect& other) { return DoRectsOverlap(other, rect); }) ||
                       isInTextBlock(rect);
               }) &&
        std::ranges::all_of(separators, [&](const Kst::CPtr<const CBlackSeparator>& separator) {
            const CSRect& rect = separator->GetRect();
            return isAnyWith([&rect](const CSRect& other) { return other.IncludesRect(rect); }) || isInTextBlock(rect);
        });
}

}
