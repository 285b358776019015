/*
 * Finds large initial letters beside text lines that have already been built. Each free fragment
 * that is tall enough and far enough to the left serves as a seed, around which a letter is
 * gathered and rated by the lines next to it. A letter that passes becomes a drop capital at once
 * and its fragments are marked as used, which keeps later seeds from building on them again. A
 * last pass settles conflicts between drop capitals that share rows.
 */
#include "Finders/Lines/Extraction/LineDropCaps.h"
#include "Finders/Lines/DropCapExpert.h"
#include "Finders/Lines/ExtractedLines.h"
#include "Finders/Lines/Extraction/LinesExtractionContext.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include <algorithm>
#include <ArrayTools.h>
#include <climits>
#include <cstdlib>
#include <FuzzyInterval.h>
#include <QualityRamps.h>
#include <RectObjects.h>
#include <RectTools.h>

namespace Folian {

namespace {

using CDropCaps = Kst::CArray<Kst::CPtr<CDropCapDocumentModelObject>>;
using CFragments = Kst::CArray<Kst::CPtr<CWordFragment>>;

constexpr CQuality MinDropCapQuality = 410;
constexpr CQuality MinHeightQuality = 341;

// The numbers of lines beside a drop capital.
constexpr CQualityRange<long long> FewLines = {0, 2};
// Two to five lines cost nothing; none at all, or nine and more, rule the letter out.
constexpr CQualityRange<long long> ManyLines = {5, 9};

// The lines beside a letter.
struct CLinesBesideLetter {
    int Count = 0;
    int KernelHeight = 0; // mean
    // Stays at INT_MAX without lines, so Count has to be checked before this is used.
    int BaseOffset = INT_MAX; // from the bottom of the letter to the nearest base line
    CSRect Rect;

    CLinesBesideLetter(const CLinesExtractionContext& context, const CLineRecords& records, const CSRect& letter) {
        // The place searched reaches half the height of the letter to the right and stops a tenth
        // above its bottom, so that a line just touching the bottom is not counted. For a letter
        // 100 high in rows 200 to 300, it ends at row 290 and 50 columns past the right edge.
        const int height = letter.Height();
        const CSRect place =
            context.ClipToPage({letter.Left, letter.Top, letter.Right + height / 2, letter.Bottom - height / 10});
        int kernelHeights = 0;
        for (const CLineRecord* record : records) {
            if (!DoRectsOverlap(record->GetRect(), place))
                continue;
            Count++;
            kernelHeights += record->Line->GetKernelHeight();
            Rect.UnionRect(record->GetRect());
            const int offset = record->Line->GetBaseLine() - letter.Bottom;
            // On equal distances the line met first stays.
            if (std::abs(offset) < std::abs(BaseOffset))
                BaseOffset = offset;
        }
        if (Count > 0)
            KernelHeight = Kst::rational(kernelHeights, Count).RoundAwayFromZero();
    }
};

CQuality calculateBaseOffsetQuality(int offset, int kernelHeight) {
    // A positive offset means that the base line is below the letter. For a kernel height of 20,
    // offsets from -2 to 4 are perfect, and the quality runs out at -4 and at 15. Rational numbers
    // keep the fractions of small heights.
    const Kst::rational height = kernelHeight;
    return CFuzzyIntervalBase<Kst::rational>(-height / 5, -height / 10, height / 5, 3 * height / 4)
        .CalculateQuality(offset);
}

CQuality calculateDropCapQuality(
    const CLinesExtractionContext& context, const CFragments& letter, const CLineRecords& records) {
    const CSRect rect = UniteRects(letter);
    const CLinesBesideLetter lines(context, records, rect);
    CQuality quality = RisingQuality(lines.Count, FewLines) * FallingQuality(lines.Count, ManyLines);
    // Leaving here also covers the case of no lines, where the kernel height and the base offset
    // below would be meaningless.
    if (quality == CQuality::WorstQuality)
        return quality;
    const CDropCapExpert expert(context.PageObjects.Ptr(), nullptr, context.Options.IsImageMirrored);
    quality = quality * expert.CalculateQuality(letter);
    if (quality == CQuality::WorstQuality)
        return quality;

    const int kernelHeight = lines.KernelHeight;
    // With kernels 20 high, a letter starts to count above 40 and is fully tall at 60.
    const CQuality heightQuality = RisingQuality(rect.Height(), {2 * kernelHeight, 3 * kernelHeight});
    if (heightQuality < MinHeightQuality)
        return CQuality::WorstQuality;
    const CQuality gapQuality =
        FallingQuality(CalculateHorzGap(rect, lines.Rect), {2 * kernelHeight, 6 * kernelHeight});
    // A wide gap lowers the result whatever the rest says, while a fitting base line and the other
    // evidence can stand in for one another.
    return gapQuality * (calculateBaseOffsetQuality(lines.BaseOffset, kernelHeight) | (quality * heightQuality));
}

// The free fragments over the seed that reach no further to the right.
void collectLetter(const CLinesExtractionContext& context, const CWordFragment& seed, CFragments& letter) {
    // The seed meets its own rectangle, so it is gathered too, provided that it is free. Its right
    // edge is the limit that keeps neighbouring text out of the letter.
    CollectObjectRefsIntersectingRect(context.Fragments->GetMap(), seed.GetRect(), letter);
    RemoveIf(letter, [&seed](const Kst::CPtr<CWordFragment>& fragment) {
        return IsFragmentUsed(*fragment) || fragment->GetRight() > seed.GetRight();
    });
}

void findDropCaps(const CLinesExtractionContext& context, const CLineRecords& records, const CFragments& fragments,
    CDropCaps& dropCaps) {
    // The lowest kernel and the rightmost line start are the loosest limits that the lines allow;
    // the closer tests follow in the rating.
    int minHeight = INT_MAX;
    int maxLeft = INT_MIN;
    for (const CLineRecord* record : records) {
        minHeight = std::min(minHeight, record->Line->GetKernelHeight());
        maxLeft = std::max<int>(maxLeft, record->GetRect().Left);
    }
    CFragments letter;
    for (const Kst::CPtr<CWordFragment>& seed : fragments) {
        const CSRect& rect = seed->GetRect();
        // A seed may reach past the rightmost line start by two sevenths of its width, for
        // instance by 20 when it is 70 wide. Whether it is used must be asked at each turn, since
        // the loop itself uses fragments up.
        if (IsFragmentUsed(*seed) || rect.Height() < minHeight || rect.Right > maxLeft + 2 * rect.Width() / 7)
            continue;
        letter.DeleteAll();
        collectLetter(context, *seed, letter);
        const CQuality quality = calculateDropCapQuality(context, letter, records);
        if (quality < MinDropCapQuality)
            continue;
        const Kst::CPtr<CDropCapDocumentModelObject> dropCap =
            CDropCapDocumentModelObject::Create(context.PageObjects.Ptr());
        dropCap->SetInverted(context.IsInverted);
        dropCap->SetQuality(quality);
        for (const Kst::CPtr<CWordFragment>& fragment : letter) {
            dropCap->AddFragment(fragment.Ptr());
            SetFragmentUsed(*fragment, true);
        }
        dropCap->Finalize();
        dropCaps.Add(dropCap);
    }
}

// Removes the worse one of two drop capitals that have rows in common.
void removeOverlappingDropCaps(CDropCaps& dropCaps) {
    SortRectObjectsByPosition(dropCaps, true);
    int i = 0;
    while (i < dropCaps.Size() - 1) {
        // Comparing neighbours relies on the sorting above. With rows 0 to 50, 40 to 90 and 80 to
        // 130 and qualities 600, 500 and 700, the middle one is removed and the outer two stay. Of
        // two equals the earlier one stays.
        if (dropCaps[i + 1]->GetTop() >= dropCaps[i]->GetBottom()) {
            i++;
        } else if (dropCaps[i]->GetQuality() < dropCaps[i + 1]->GetQuality()) {
            RemoveDropCap(dropCaps, i);
            // Goes back a step so that the one before is compared with its new neighbour.
            i = std::max(i - 1, 0);
        } else {
            RemoveDropCap(dropCaps, i + 1);
        }
    }
}

}

void ExtractDropCaps(const CLinesExtractionContext& context, const CLineRecords& records, const CFragments& fragments,
    CDropCaps& dropCaps) {
    // Without lines the limits in findDropCaps would keep their extreme start values.
    if (records.IsEmpty())
        return;
    findDropCaps(context, records, fragments, dropCaps);
    // Drop capitals that the caller already had in the list take part in this as well.
    removeOverlappingDropCaps(dropCaps);
}

}
