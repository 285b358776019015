#include "Finders/PageCuts/GarbageRxycBlocksRemover.h"
#include "Finders/PageCuts/CjkNumerals.h"
#include "Finders/PageCuts/RxycBlock.h"
#include "Finders/PageCuts/RxycCoverage.h"
#include <algorithm>
#include <ArrayTools.h>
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

bool isStandingAlone(const CCjkNumeralLine& line) {
    const auto isOneWord = [](const CCjkNumeral* numeral) { return numeral->Fragments.Size() == 1; };
    return std::ranges::all_of(line.Numerals, isOneWord) && (line.Numerals.Size() == 1 || line.HasCloseNumerals());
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
    do {
        oldCount = blocks.Size();
        for (int i = blocks.Size() - 1; i >= 0 && blocks.Size() > 1; i--) {
            if (!area->ContainsRect(InflatedRect<Kst::CRect>(blocks[i]->GetRect(), 1)))
                continue;
            const CQuality blockQuality = CalculateBlockQuality(*blocks[i]);
            if (blockQuality >= threshold)
                continue;
            removedBlocks.Add(blocks[i]);
            coverage.RemoveBlock(i);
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
    const int tallWordHeight = std::max(4 * point + 1, std::min(8 * point, blockRect.Height() - 1));
    const CSRect innerRect(blockRect.Left + 2 * point, blockRect.Top + 2 * point, blockRect.Right - 2 * point,
        blockRect.Bottom - 2 * point);
    long long wordsArea = 0;
    int wordsCount = 0;
    CQuality heightQuality = CQuality::WorstQuality;
    for (const CWordFragment* word : block.GetWordFragments()) {
        const CSRect& rect = word->GetRect();
        if (!area->ContainsRect(rect) || (!blockRect.IncludesRect(rect) && !DoRectsOverlap(rect, innerRect)))
            continue;
        if (word->GetXObjectInfo() != nullptr)
            return CQuality::BestQuality;

        const long long wordArea = static_cast<long long>(rect.Width()) * rect.Height();
        const CQuality wordHeightQuality = RisingQuality(rect.Height(), {4 * point, tallWordHeight});
        if (word->GetQuality() >= MinStrongWordQuality || cjkLineWords.Has(word)) {
            wordsArea += wordArea;
            heightQuality = heightQuality | wordHeightQuality;
        } else if (word->GetQuality() >= MinWeakWordQuality && wordArea > 12LL * point * point) {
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
    for (const CCjkNumeral* numeral : numerals) {
        if (lonelyNumerals.Has(numeral))
            continue;
        for (const CWordFragment* word : numeral->Fragments)
            words.Set(word);
    }
}

}
