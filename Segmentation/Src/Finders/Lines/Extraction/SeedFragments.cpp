/*
 * Chooses the fragments from which the line kernels are found, and later marks those that span two
 * kernels. Free fragments become seeds by their quality, which counts less where they seem to lie
 * on a seal; on digital pages large single characters are then taken out. CollectSeedFragments
 * only reads the fragments, while MarkCrossingFragments sets a flag in them and needs the kernels
 * sorted from top to bottom.
 */
#include "Finders/Lines/Extraction/SeedFragments.h"
#include "Finders/Lines/Extraction/LinesExtractionContext.h"
#include <algorithm>
#include <Histogram.h>
#include <RecognizerTools.h>

namespace Folian {

namespace {

constexpr CQuality MinSureQuality = 896;
constexpr CQuality MinGoodQuality = 491;
constexpr CQuality MinDoubtfulQuality = 307;
constexpr CQuality MaxMarkQuality = 512;

const Kst::rational MinCrossing(3, 2); // points

// Whether the fragment is sure enough to tell where lines are. Text counts less on seals, and doubtful text must at
// least be no mark.
bool isSeed(const CLinesExtractionContext& context, const CWordFragment& fragment) {
    CQuality quality = fragment.GetQuality();
    // Sure fragments pass before the probability is asked for, so they are seeds even on a seal
    // and cost no calculation.
    if (quality >= MinSureQuality)
        return true;
    const CQuality probability = context.GetProbabilityQuality(fragment);
    if (probability.IsDefined())
        quality = quality * (CQuality::BestQuality.GetValue() - probability.GetValue());
    // A quality of 400 is below 491 but not below 307, so it passes only with a second quality of
    // 512 or less.
    return quality >= MinGoodQuality ||
        (quality >= MinDoubtfulQuality && fragment.GetSecondQuality() <= MaxMarkQuality);
}

// Whether the fragment is one or two characters of the text layer.
bool isShortTextRun(const CXObjectInfo& info) {
    constexpr int MaxLength = 2;
    // The lengths of all runs add up: 5 to 6 and 9 to 10 make 2 and pass, one more character
    // fails. A single object that is no text run rules the fragment out, while an empty info has
    // length 0 and passes.
    int length = 0;
    for (int i = 0; i < info.Size(); i++) {
        const auto* const run = dynamic_cast<const CXTextRunObjectInfo*>(info[i]);
        if (run == nullptr)
            return false;
        length += run->GetEnd() - run->GetBegin();
    }
    return length <= MaxLength;
}

// Whether a word of ordinary size stands above, below or at the place of the seed.
bool hasOrdinaryWordBeside(const CLinesExtractionContext& context, const CWordFragment& seed, int medianHeight) {
    Kst::CFastArray<CWordFragment*, 64> words;
    context.Fragments->GetObjectsInHorzStrip(seed.GetTop(), seed.GetBottom(), words);
    // The seed lies in its own strip but cannot count itself: with a median of 20 it is at least
    // 50 high, and ordinary words are below 30. A word must also overlap the seed sideways by more
    // than half its own height.
    return std::ranges::any_of(words, [&](const CWordFragment* word) {
        const int overlap = std::min(word->GetRight(), seed.GetRight()) - std::max(word->GetLeft(), seed.GetLeft());
        return std::max(0, overlap) > word->GetRect().Height() / 2 && word->GetKernelHeight() < 3 * medianHeight / 2;
    });
}

// Removes single large characters, such as drop capitals, which would hide the lines beside them.
void removeLargeCharacters(const CLinesExtractionContext& context, CFragmentsList& seeds) {
    Kst::CArray<int> heights;
    for (const CWordFragment* seed : seeds) {
        // A height of -1 means that the kernel is not known, and would pull the median down.
        if (seed->GetKernelHeight() != -1)
            heights.Add(seed->GetKernelHeight());
    }
    if (heights.IsEmpty())
        return;
    const int medianHeight = CalculateMedian(heights);
    CFragmentsList kept;
    for (CWordFragment* seed : seeds) {
        const bool isLargeCharacter = seed->GetKernelHeight() >= 5 * medianHeight / 2 &&
            seed->GetXObjectInfo() != nullptr && isShortTextRun(*seed->GetXObjectInfo());
        if (!isLargeCharacter || hasOrdinaryWordBeside(context, *seed, medianHeight))
            kept.Add(seed);
    }
    seeds = std::move(kept);
}

CShortInterval getRows(const CLinesExtractionContext& context, const CWordFragment& fragment) {
    // Where the kernel of a word is not known, digital pages fall back to its box, which other
    // pages use for every fragment.
    if (context.IsDigitalPage && fragment.GetKernelHeight() != -1)
        return {fragment.GetUpperLine(), fragment.GetBaseLine()};
    return {fragment.GetTop(), fragment.GetBottom()};
}

}

void CollectSeedFragments(const CLinesExtractionContext& context, CFragmentsList& seeds) {
    for (CWordFragment* fragment : *context.Fragments) {
        if (!IsFragmentUsed(*fragment) && isSeed(context, *fragment))
            seeds.Add(fragment);
    }
    if (context.IsDigitalPage)
        removeLargeCharacters(context, seeds);
}

void MarkCrossingFragments(const CLinesExtractionContext& context, const CLineKernels& kernels) {
    const int reach = ConvertPointsToPixels(MinCrossing, context.Resolution);
    CFragmentsList fragments;
    for (int i = kernels.Size() - 1; i > 0; i--) {
        const int upperBase = kernels[i - 1].Base;
        const int lowerTop = kernels[i].Upper;
        fragments.DeleteAll();
        context.Fragments->GetObjectsInHorzStrip(upperBase, lowerTop, fragments);
        for (const CWordFragment* fragment : fragments) {
            const CShortInterval rows = getRows(context, *fragment);
            // At 300 dpi the reach is about 6 pixels. If one kernel ends at 100 and the next
            // starts at 120, rows from 90 to 130 cross the gap, but rows from 95 to 130 do not, as
            // they go only 5 pixels into the upper kernel.
            if (rows.Begin < upperBase - reach && rows.End > lowerTop + reach)
                fragment->Marks |= FM_Crossing;
        }
    }
}

}
