#include "Finders/Lines/MixedInversionLinesExtractor.h"
#include "Finders/Lines/ExtendedLinesExtractor.h"
#include "Finders/Lines/ExtractedLines.h"
#include "Finders/Lines/LinesExtractor.h"
#include "Finders/PageCuts/RxycBlock.h"
#include "Finders/PageCuts/RxycCoverage.h"
#include "Finders/PageCuts/RxycPage.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/LineMeasures.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <HashTable.h>
#include <IntervalTools.h>
#include <PageObjectsSource.h>
#include <RectObjects.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

using CBands = Kst::CArray<CShortInterval>;
using CFragments = Kst::CArray<Kst::CPtr<CWordFragment>>;

bool hasLineInRows(const CExtractedLines& lines, const CShortInterval& rows) {
    return std::ranges::any_of(lines.Lines, [&rows](const Kst::CPtr<CLineDocumentModelObject>& line) {
        return rows.Begin < line->GetBaseLine() && line->GetUpperLine() < rows.End;
    });
}

void addKernelsOfBands(const CExtractedLines& normal, const CExtractedLines& inverted, CBands& emptyKernels) {
    const Kst::CArray<CShortInterval>& kernels = inverted.EmptyKernels;
    for (const CShortInterval& kernel : kernels) {
        if (kernel.IsEmpty() || !hasLineInRows(inverted, kernel))
            emptyKernels.Add(kernel);
    }
    for (int i = 1; i < kernels.Size(); i++) {
        const CShortInterval gap(kernels[i - 1].End, kernels[i].Begin);
        if (!gap.IsEmpty() && !hasLineInRows(normal, gap))
            emptyKernels.Add(gap);
    }
}

bool meets(const CWordFragment& word, const Image::IRegion& region) {
    return word.HasFreeShape() ? region.Intersects(*word.GetOwnRegion()) : region.IntersectsRect(word.GetRect());
}

// The free fragments of both parts, each once.
class CFreeFragments {
public:
    explicit CFreeFragments(CFragments& fragments) : fragments(fragments) {}

    void Add(const CFragments& newFragments) {
        for (const Kst::CPtr<CWordFragment>& fragment : newFragments)
            add(fragment.Ptr());
    }

    // What the lines and drop capitals hold is not added any more.
    void Exclude(const CExtractedLines& lines) {
        const auto exclude = [this](const auto& holders) {
            for (const auto& holder : holders) {
                for (const Kst::CPtr<CWordFragment>& fragment : holder->GetFragments())
                    known.Add(fragment.Ptr());
            }
        };
        exclude(lines.Lines);
        exclude(lines.DropCaps);
    }

    // Words of which neither extraction takes notice: they lie in both parts, or are text of the other kind.
    void AddWordsOfNeitherPart(
        const CWordFragments& words, const Image::IRegion& normal, const Image::IRegion& inverted) {
        CSRect rect(normal.GetBoundingRect());
        rect.UnionRect(CSRect(inverted.GetBoundingRect()));
        auto candidates = words.FindInRect<CWordFragment>(rect);
        for (CWordFragment* word : candidates) {
            const Image::IRegion& foreignPart = word->IsInverted() ? normal : inverted;
            const bool isForeign =
                word->GetQuality() > CQuality::WorstQuality && foreignPart.ContainsRect(word->GetRect());
            if (isForeign || (meets(*word, normal) && meets(*word, inverted)))
                add(word);
        }
    }

private:
    CFragments& fragments;
    Kst::CHashTable<const CWordFragment*> known;

    void add(CWordFragment* fragment) {
        if (known.Add(fragment))
            fragments.Add(fragment);
    }
};

}

CMixedInversionLinesExtractor::CMixedInversionLinesExtractor(const Image::IRegion* region,
    Scrivo::IPageObjects* pageObjects, CRxycPage* rxycPage, bool isImageRotated, bool isImageMirrored)
    : region(region),
      pageObjects(pageObjects),
      rxycPage(rxycPage),
      isImageRotated(isImageRotated),
      isImageMirrored(isImageMirrored) {
}

CMixedInversionLinesExtractor::~CMixedInversionLinesExtractor() = default;

void CMixedInversionLinesExtractor::Extract(CExtractedLines& result) {
    Kst::Check(result.Lines.IsEmpty() && result.DropCaps.IsEmpty() && result.EmptyKernels.IsEmpty() &&
        result.Fragments.IsEmpty());
    CBands invertedBands;
    findInvertedBands(invertedBands);
    CBands normalGaps;
    GetIntervalGaps(invertedBands, normalGaps);

    const Kst::CRect rect = region->GetBoundingRect();
    Kst::CArray<Kst::CRect> bandRects;
    for (const CShortInterval& band : invertedBands)
        bandRects.Add({rect.Left, band.Begin, rect.Right, band.End});
    const Kst::CPtr<Image::IRegion> invertedPart = CreateRegionFromRects(bandRects);
    invertedPart->Intersect(*region);
    const Kst::CPtr<Image::IRegion> normalPart = region->Copy();
    normalPart->SubtractRegion(*invertedPart);

    CExtractedLines normal;
    CExtractedLines inverted;
    extractPart(*normalPart, invertedBands, false, normal);
    extractPart(*invertedPart, normalGaps, true, inverted);

    result.Lines = normal.Lines;
    result.Lines.Append(inverted.Lines);
    SortLinesByBaseLine(result.Lines);
    CFragments freedFragments;
    if (!normal.Lines.IsEmpty() && !inverted.Lines.IsEmpty())
        RemoveNestedLines(result.Lines, freedFragments);

    result.DropCaps = normal.DropCaps;
    result.DropCaps.Append(inverted.DropCaps);
    SortRectObjectsByPosition(result.DropCaps, true);

    CFreeFragments freeFragments(result.Fragments);
    freeFragments.Add(normal.Fragments);
    freeFragments.Add(inverted.Fragments);
    freeFragments.Add(freedFragments);
    freeFragments.Exclude(result);
    freeFragments.AddWordsOfNeitherPart(
        pageObjects->GetExtractedObjects()->GetWordFragments(), *normalPart, *invertedPart);
    SortRectObjectsByPosition(result.Fragments, true);

    result.EmptyKernels = normal.EmptyKernels;
    result.EmptyKernels.Append(inverted.EmptyKernels);
    if (addBandKernels)
        addKernelsOfBands(normal, inverted, result.EmptyKernels);
    result.EmptyKernels.QuickSort([](const CShortInterval& a, const CShortInterval& b) { return a.Begin < b.Begin; });
}

// Finds the rows of the inverted blocks, as far as these have words.
void CMixedInversionLinesExtractor::findInvertedBands(CBands& bands) const {
    if (rxycPage == nullptr)
        return;
    const Kst::CPtrOwner<CRxycCoverage> coverage = rxycPage->CreateCoverage(*region, CQuality::WorstQuality, nullptr);
    for (const CRxycBlock* block : coverage->GetBlocks()) {
        if (!block->HasFlag(RBF_Inverted))
            continue;
        const CSRect wordsRect = block->CalculateObjectsRect(true);
        if (!wordsRect.IsEmpty())
            bands.Add({wordsRect.Top, wordsRect.Bottom});
    }
    MergeIntervals(bands, 0);
}

void CMixedInversionLinesExtractor::extractPart(
    const Image::IRegion& part, const CBands& barrierBands, bool isInverted, CExtractedLines& result) const {
    if (part.IsEmpty())
        return;
    const auto extract = [&](auto&& extractor) {
        extractor.SetSkipLinesMerging(skipDropCaps);
        extractor.SetSkipUnderlinesJoining(skipUnderlines);
        if constexpr (requires { extractor.SetJoinOptions(true, true); })
            extractor.SetJoinOptions(useProbabilities, useProbabilities);
        extractor.Extract(result);
    };
    if (isExtended) {
        extract(CExtendedLinesExtractor(
            &part, pageObjects.Ptr(), &barrierBands, isInverted, isImageRotated, isImageMirrored));
    } else {
        extract(CLinesExtractor(&part, pageObjects.Ptr(), &barrierBands, isInverted, isImageRotated, isImageMirrored));
    }
}

}
