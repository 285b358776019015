/*
 * Rates blocks by the words they hold and drops those rated too low, and narrows a rectangle to
 * the part where words stand densely. The rating combines the area, the number and the height of
 * the words that were read well enough; for CJK languages the words of numerals count in full,
 * whatever their own quality. The dense part comes from sums of the words over columns and rows,
 * and then grows by words at its edges until nothing changes. Both jobs use the same area and
 * extracted objects, but neither calls the other.
 */
#include "Finders/PageCuts/GarbageRxycBlocksRemover.h"
#include "Finders/PageCuts/CjkNumerals.h"
#include "Finders/PageCuts/RxycBlock.h"
#include "Finders/PageCuts/RxycCoverage.h"
#include <algorithm>
#include <ArrayTools.h>
#include <climits>
#include <ExtractedObjects.h>
#include <LanguageKind.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

const CQuality MinStrongWordQuality = 512;
const CQuality MinWeakWordQuality = 256;
const CQuality MinMarkQuality = 512; // second quality of a word

// One numeral made of several words is enough for the answer false; so are several numerals that
// are not close to each other.
bool isStandingAlone(const CCjkNumeralLine& line) {
    const auto isOneWord = [](const CCjkNumeral* numeral) { return numeral->Fragments.Size() == 1; };
    return std::ranges::all_of(line.Numerals, isOneWord) && (line.Numerals.Size() == 1 || line.HasCloseNumerals());
}

// How much of each column, or row, of a rectangle words cover.
class CWordsProfile {
public:
    // One place more than the size, so that a word ending at the far edge has a place to take its
    // amount back.
    explicit CWordsProfile(int size) { changes.SetSize(size + 1); }

    // Notes just the two changes, and `FindDensePart` sums them up. With a size of 5, Add(1, 3,
    // 10) leaves 10 at 1 and -10 at 3, hence the sums 0, 10, 10, 0, 0 and, for a minimum of 5, the
    // part from 1 to 3. `end` is exclusive and must not exceed the size.
    void Add(int begin, int end, long long amount) {
        changes[begin] += amount;
        changes[end] -= amount;
    }

    // The part goes from the first to the last place with so much. Without one it ends before it begins.
    CShortInterval FindDensePart(long long minAmount) const {
        const int size = changes.Size() - 1;
        int first = size;
        int last = -1;
        long long amount = 0;
        for (int i = 0; i < size; i++) {
            amount += changes[i];
            // Thin places between two dense ones stay in the part, since just the first and the
            // last dense place matter.
            if (amount >= minAmount) {
                first = std::min(first, i);
                last = i;
            }
        }
        return {first, last + 1};
    }

private:
    Kst::CArray<long long> changes;
};

// Whether the word belongs to the text that ends inside it or next to it.
bool belongsToText(const CWordFragment& word, const CSRect& text, int distance) {
    const CSRect& rect = word.GetRect();
    // A free shape is compared by its own area, not by its rectangle: with 900 pixels of its own,
    // more than 810 must be common to both rectangles.
    if (word.HasFreeShape()) {
        const long long commonArea = IntersectRects(rect, text).Area();
        return 9 * word.GetOwnRegion()->GetArea() < 10 * commonArea;
    }
    const auto isNear = [&rect, &text](
                            int gap) { return rect.Left - gap < text.Right && text.Left < rect.Right + gap; };
    const int width = rect.Width();
    const int height = rect.Height();
    // A mark must lie strictly between the top and the bottom of the text, and its gap at the side
    // must be less than both its width and the distance.
    if (word.GetSecondQuality() >= MinMarkQuality && isNear(std::min(width, distance)) && rect.Bottom < text.Bottom &&
        text.Top < rect.Top)
        return true;
    // Other words may stick out above or below, but must reach into the text by more than `depth`.
    // A word of 30 by 12 with a distance of 10 gets a gap of min(30, 24, 20) = 20 and a depth of
    // 10 / 3 = 3.
    const int gap = std::min({std::max(width, height), 2 * std::min(width, height), 2 * distance});
    const int depth = std::min(height, distance) / 3;
    return word.GetQuality() > MinWeakWordQuality && isNear(gap) && rect.Top + depth < text.Bottom &&
        text.Top < rect.Bottom - depth;
}

}

CGarbageRxycBlocksRemover::CGarbageRxycBlocksRemover(const Image::IRegion* area,
    const IExtractedObjects* extractedObjects, const Scrivo::IPageInfo* pageInfo, bool isRotatedImage)
    : area(area), extractedObjects(extractedObjects), pageInfo(pageInfo), isRotatedImage(isRotatedImage) {
    Kst::Check(area != nullptr && extractedObjects != nullptr && pageInfo != nullptr);
}

CGarbageRxycBlocksRemover::~CGarbageRxycBlocksRemover() = default;

CQuality CGarbageRxycBlocksRemover::RemoveGarbageBlocks(
    CQuality threshold, CRxycCoverage& coverage, Kst::CArray<CRxycBlock*>& removedBlocks) const {
    CQuality quality = CQuality::BestQuality;
    const Kst::CArray<CRxycBlock*>& blocks = coverage.GetBlocks();
    int oldCount;
    // `blocks` refers to the coverage's own array, so its size shows the removals at once. Passes
    // go on until one removes nothing or a single block is left.
    do {
        oldCount = blocks.Size();
        for (int i = blocks.Size() - 1; i >= 0 && blocks.Size() > 1; i--) {
            // The margin of one pixel keeps a block that touches the border of the area, however
            // badly it is rated.
            if (!area->ContainsRect(InflatedRect<Kst::CRect>(blocks[i]->GetRect(), 1)))
                continue;
            const CQuality blockQuality = CalculateBlockQuality(*blocks[i]);
            if (blockQuality >= threshold)
                continue;
            // The pointer has to be saved first: after the removal index `i` no longer stands for
            // this block.
            removedBlocks.Add(blocks[i]);
            coverage.RemoveBlock(i);
            // A better rated block lowers the answer more: a rating of 400 gives the factor 1024 -
            // 100 = 924, a rating of 0 gives 1024.
            quality = CQuality(1024 - blockQuality.GetValue() / 4) * quality;
        }
    } while (blocks.Size() < oldCount);
    return quality;
}

CQuality CGarbageRxycBlocksRemover::CalculateBlockQuality(const CRxycBlock& block) const {
    CWordsSet cjkLineWords;
    if (IsCjkLanguageKind(pageInfo->GetLanguageKind()))
        findCjkLineWords(block, cjkLineWords);

    const int point = ConvertPointsToPixels(1, extractedObjects->GetResolution());
    const CSRect& blockRect = block.GetRect();
    // The upper end of the height ramp follows low blocks down but stays above its lower end. With
    // 4 pixels to the point, a block 25 high gives the ramp 16 to 24, and one 15 high gives 16 to
    // 17.
    const int tallWordHeight = std::max(4 * point + 1, std::min(8 * point, blockRect.Height() - 1));
    const CSRect innerRect(blockRect.Left + 2 * point, blockRect.Top + 2 * point, blockRect.Right - 2 * point,
        blockRect.Bottom - 2 * point);
    long long wordsArea = 0;
    int wordsCount = 0;
    CQuality heightQuality = CQuality::WorstQuality;
    for (const CWordFragment* word : block.GetWordFragments()) {
        const CSRect& rect = word->GetRect();
        // A word that sticks out of the block counts only if it reaches deeper than two points
        // into it, so that a neighbour's word grazing the edge does not make the block text.
        if (!area->ContainsRect(rect) || (!blockRect.IncludesRect(rect) && !DoRectsOverlap(rect, innerRect)))
            continue;
        if (word->GetXObjectInfo() != nullptr)
            return CQuality::BestQuality;

        const long long wordArea = static_cast<long long>(rect.Width()) * rect.Height();
        const CQuality wordHeightQuality = RisingQuality(rect.Height(), {4 * point, tallWordHeight});
        if (word->GetQuality() >= MinStrongWordQuality || cjkLineWords.Has(word)) {
            wordsArea += wordArea;
            // This starts at the worst quality, so without counted words the height adds nothing
            // to the rating.
            heightQuality = heightQuality | wordHeightQuality;
        } else if (word->GetQuality() >= MinWeakWordQuality && wordArea > 12LL * point * point) {
            // A weak word counts with a quarter of its area and half its height quality, but as a
            // whole word in the number.
            wordsArea += wordArea / 4;
            heightQuality = heightQuality | CQuality(wordHeightQuality.GetValue() / 2);
        } else {
            continue;
        }
        wordsCount++;
    }
    if (blockRect.Height() <= 4 * point)
        heightQuality = CQuality::WorstQuality;

    const long long blockArea = static_cast<long long>(blockRect.Width()) * blockRect.Height();
    // Both ends shrink with small blocks. With 4 pixels to the point, a block of 6000 pixels gets
    // the ramp 96 to 1600, one of 1200 pixels gets 50 to 600. The sum is capped because the ramp
    // takes an int.
    const CQuality areaQuality = RisingQuality(static_cast<int>(std::min<long long>(wordsArea, INT_MAX)),
        {static_cast<int>(std::min(blockArea / 24, 6LL * point * point)),
            static_cast<int>(std::min(100LL * point * point, blockArea / 2))});
    return areaQuality | RisingQuality(wordsCount, {1, 16}) | heightQuality;
}

// Finds the words of numbers set across the line, without numbers that stand alone.
void CGarbageRxycBlocksRemover::findCjkLineWords(const CRxycBlock& block, CWordsSet& words) const {
    if (block.GetTextHeight() == -1)
        return;
    const Kst::CPtr<const Image::IRegion> region = block.GetRegion();
    auto blockWords = block.GetWordFragments().FindInRect<CWordFragment>(block.GetRect());
    RemoveIf(blockWords, [&](const auto& word) {
        return !block.GetRect().IncludesRect(word->GetRect()) || !IsObjectInsideRegion(*word, *region);
    });

    Kst::CPointerArray<CCjkNumeral> numerals;
    CCjkNumeralsFinder(blockWords, false, extractedObjects->GetHorzBlackSeparators(),
        extractedObjects->GetVertBlackSeparators(), block.GetTextHeight(), isRotatedImage)
        .FindNumerals(numerals);
    Kst::CPointerArray<CCjkNumeralLine> lines;
    CCjkNumeralLinesBuilder(numerals).Build(lines);

    Kst::CHashTable<const CCjkNumeral*> lonelyNumerals;
    for (const CCjkNumeralLine* line : lines) {
        if (!isStandingAlone(*line))
            continue;
        for (const CCjkNumeral* numeral : line->Numerals)
            lonelyNumerals.Set(numeral);
    }
    // Goes over the numerals and not the lines, so a numeral that got into no line counts too.
    // Numerals are matched by address, so both arrays must come from the same search.
    for (const CCjkNumeral* numeral : numerals) {
        if (lonelyNumerals.Has(numeral))
            continue;
        for (const CWordFragment* word : numeral->Fragments)
            words.Set(word);
    }
}

CSRect CGarbageRxycBlocksRemover::FindTextRect(const CSRect& rect, int distance, int horzWeight, int vertWeight) const {
    Kst::Check(horzWeight >= 0 && vertWeight >= 0 && (horzWeight > 0 || vertWeight > 0));
    if (rect.IsEmpty())
        return {};
    CSRect textRect = trimToDenseWords(rect, distance, horzWeight, vertWeight);
    // A word taken in can bring the next one into reach, hence the repetition. The rectangle only
    // grows, so it ends once no further word belongs to it.
    for (CSRect oldRect; oldRect != textRect;) {
        oldRect = textRect;
        textRect = addWordsAtEdges(oldRect, distance);
    }
    return textRect;
}

CSRect CGarbageRxycBlocksRemover::trimToDenseWords(
    const CSRect& rect, int distance, int horzWeight, int vertWeight) const {
    auto words = extractedObjects->GetWordFragments().FindInRect(rect);
    CWordsProfile columns(rect.Width());
    CWordsProfile rows(rect.Height());
    for (const CWordFragment* word : words) {
        // Also fails for a vertical word that merely sticks into the rectangle, so callers may ask
        // only where the words found are horizontal.
        Kst::Check(!word->IsVertical());
        const CSRect& wordRect = word->GetRect();
        // The offsets of a word sticking out would fall outside the profiles; `addWordsAtEdges`
        // deals with such words later.
        if (!rect.IncludesRect(wordRect))
            continue;
        columns.Add(wordRect.Left - rect.Left, wordRect.Right - rect.Left, word->GetQuality().Scale(wordRect.Height()));
        rows.Add(wordRect.Top - rect.Top, wordRect.Bottom - rect.Top, word->GetQuality().Scale(wordRect.Width()));
    }

    // Half the distance, rounded up: a distance of 9 and a weight of 3 ask for 5 * 3 = 15 pixels
    // of words, scaled by quality, in a column.
    const long long minAmount = (distance + 1) / 2;
    CSRect result = rect;
    if (horzWeight > 0) {
        const CShortInterval part = columns.FindDensePart(minAmount * horzWeight);
        result = CSRect(rect.Left + part.Begin, result.Top, rect.Left + part.End, result.Bottom);
    }
    if (vertWeight > 0) {
        const CShortInterval part = rows.FindDensePart(minAmount * vertWeight);
        result = CSRect(result.Left, rect.Top + part.Begin, result.Right, rect.Top + part.End);
    }
    return result;
}

CSRect CGarbageRxycBlocksRemover::addWordsAtEdges(const CSRect& rect, int distance) const {
    auto words = extractedObjects->GetWordFragments().FindInRect(rect);
    CSRect result = rect;
    for (const CWordFragment* word : words) {
        const CSRect& wordRect = word->GetRect();
        // Compares with `rect` and not with the growing result, so the order of the words does not
        // matter within a pass.
        if (!rect.IncludesRect(wordRect) && area->ContainsRect(wordRect) && belongsToText(*word, rect, distance))
            result.UnionRect(wordRect);
    }
    return result;
}

}
