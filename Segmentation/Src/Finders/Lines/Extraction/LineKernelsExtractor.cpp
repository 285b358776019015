/*
 * Finds the kernels of text lines from two row profiles of the seeds. One counts pixels: its lines
 * are merged and filtered. The other counts the kernels that the text layer gives, and is cut into
 * humps. Where there are pixels they decide, and the text layer only helps to bring back pixel
 * kernels that the filters dropped, or vetoes a single kernel. The profiles start at the top of
 * the seeds' rectangle, so that top is added to each row before a kernel is handed out.
 */
#include "Finders/Lines/Extraction/LineKernelsExtractor.h"
#include "Finders/Lines/Extraction/KernelLines.h"
#include <algorithm>
#include <ArrayTools.h>
#include <Histogram.h>
#include <LanguageKind.h>
#include <Region.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// Whether the kernels have a row in common or touch.
bool doKernelsMeet(const CLineKernel& a, const CLineKernel& b) {
    // Base is the first row after a kernel, so [10, 20) and [20, 30) touch and meet, while [10,
    // 20) and [21, 30) do not.
    return a.Upper <= b.Base && b.Upper <= a.Base;
}

bool meetsAny(const CLineKernel& kernel, const CLineKernels& kernels) {
    return std::ranges::any_of(kernels, [&](const CLineKernel& other) { return doKernelsMeet(kernel, other); });
}

// The rows around the peak in which at least a fifth of it is covered.
CShortInterval trimToPeak(const Kst::CArray<int>& profile, const CShortInterval& run) {
    const int* const values = profile.GetPtr();
    const int peak = FindMaxIndex(values, run.Begin, run.End);
    // One less than a fifth, because the searches look for rows not greater than the limit. With a
    // peak of 52 the limit is 9, and rows with 10 or more stay.
    const int limit = values[peak] / 5 - 1;
    const int begin = peak == run.Begin ? peak : FindLastNotGreater(values, run.Begin, peak, limit) + 1;
    return {begin, FindFirstNotGreater(values, peak, run.End, limit)};
}

// Brings back the kernels that a lost kernel of the first list alone can stand for.
void restoreKernels(const CLineKernels& initial, const CLineKernels& roughKernels, CLineKernels& output) {
    Kst::CArray<int> indices;
    for (const CLineKernel& rough : roughKernels) {
        // A rough kernel that meets two or more initial kernels does not tell which of them was
        // lost, so it restores none.
        int index = -1;
        int count = 0;
        for (int i = 0; i < initial.Size(); i++) {
            if (doKernelsMeet(rough, initial[i])) {
                index = i;
                count++;
            }
        }
        if (count == 1)
            indices.Add(index);
    }
    // The match must be unique from this side too: an initial kernel that two rough ones point to
    // is not restored. The output is no longer in order after this, and the caller sorts it.
    for (int i = initial.Size() - 1; i >= 0; i--) {
        if (std::ranges::count(indices, i) == 1)
            output.Add(initial[i]);
    }
}

}

CLineKernelsExtractor::CLineKernelsExtractor(const CExtendedRleImage& image, bool areSmallHeightsUsual,
    const Image::IRegion& region, const Kst::CArray<CWordFragment*>& seeds, const Scrivo::IPageInfo& pageInfo)
    : seeds(new CKernelSeeds(image, CSRect(region.GetBoundingRect()), seeds, pageInfo)),
      areSmallHeightsUsual(areSmallHeightsUsual) {
}

// Defined here because the header only declares CKernelSeeds, and its owner needs the complete
// type to delete it.
CLineKernelsExtractor::~CLineKernelsExtractor() = default;

void CLineKernelsExtractor::ExtractKernels(CLineKernels& kernels) const {
    kernels.DeleteAll();
    CLineKernels initialKernels;
    if (seeds->HasRasterInfo)
        extractRasterKernels(initialKernels, kernels);
    if (seeds->HasXObjectInfo) {
        CLineKernels roughKernels;
        findRoughKernels(roughKernels);
        if (seeds->HasRasterInfo) {
            // This must come before the restoring. A rough kernel that meets a kernel of the
            // output would otherwise bring in the same initial kernel a second time.
            removeContradictedKernels(kernels, roughKernels);
            restoreKernels(initialKernels, roughKernels, kernels);
        } else {
            kernels = std::move(roughKernels);
        }
    }
    kernels.QuickSort([](const CLineKernel& a, const CLineKernel& b) { return a.Base < b.Base; });
}

bool CLineKernelsExtractor::ExtractSingleKernel(CLineKernel& kernel) const {
    CLineKernels roughKernels;
    if (seeds->HasXObjectInfo)
        findRoughKernels(roughKernels);
    const bool hasRoughKernel = roughKernels.Size() == 1;
    if (!seeds->HasRasterInfo) {
        if (hasRoughKernel)
            kernel = roughKernels.First();
        return hasRoughKernel;
    }

    const Kst::CArray<int>& runs = seeds->RunsProfile;
    const int peakRow = FindMaxIndex(runs.GetPtr(), 0, runs.Size());
    // Without pixels in the profile there is no kernel, even if the text layer has one. The
    // argument stays unchanged whenever the result is false.
    if (runs[peakRow] == 0)
        return false;
    const CKernelLine line = CreateKernelLine(*seeds, 0, runs.Size(), runs[peakRow], peakRow);
    const CLineKernel found{seeds->Rect.Top + line.Upper, seeds->Rect.Top + line.Base};
    // The text layer has a say only if it gives exactly one kernel. With none or several the
    // pixels decide alone.
    if (hasRoughKernel && !doKernelsMeet(found, roughKernels.First()))
        return false;
    kernel = found;
    return true;
}

void CLineKernelsExtractor::extractRasterKernels(CLineKernels& initial, CLineKernels& refined) const {
    const auto getKernels = [this](const CKernelLines& lines, CLineKernels& kernels) {
        for (const CKernelLine* line : lines.GetLines())
            kernels.Add({seeds->Rect.Top + line->Upper, seeds->Rect.Top + line->Base});
    };
    CKernelLines lines(*seeds);
    // Taken before the lines are merged and filtered, so that restoreKernels can still find what
    // those steps lose.
    getKernels(lines, initial);
    lines.SortInterlinesByGap();
    if (seeds->LanguageKind == LGK_StackedLetters)
        RemoveSpuriousKernelLines(lines);
    MergeKernelLines(lines);
    RemoveSpuriousKernelLines(lines);
    RemoveThinKernelLines(lines, areSmallHeightsUsual);
    RemoveNoiseKernelLines(lines);
    getKernels(lines, refined);
}

// The humps of the kernels' common width, cut apart where it falls to a tenth.
void CLineKernelsExtractor::findRoughKernels(CLineKernels& kernels) const {
    const Kst::CArray<int>& profile = seeds->CoverageProfile;
    const int* const values = profile.GetPtr();
    Kst::CArray<CShortInterval> runs;
    FindRunsAbove(values, 0, profile.Size(), 0, runs);
    for (const CShortInterval& run : runs) {
        const int peak = values[FindMaxIndex(values, run.Begin, run.End)];
        Kst::CArray<CShortInterval> humps;
        // The cut depends on the peak of the whole run, the trimming on that of each hump. In a
        // run with humps of 100 and 20, rows with 10 or less separate them. The first is then
        // trimmed to rows with at least 20, the second to rows with at least 4.
        FindRunsAbove(values, run.Begin, run.End, peak / 10, humps);
        for (const CShortInterval& hump : humps) {
            const CShortInterval kernel = trimToPeak(profile, hump);
            kernels.Add({seeds->Rect.Top + kernel.Begin, seeds->Rect.Top + kernel.End});
        }
    }
}

// Removes rough kernels that meet a kernel of the output, or have words in common with it.
void CLineKernelsExtractor::removeContradictedKernels(const CLineKernels& output, CLineKernels& roughKernels) const {
    Kst::CArray<CWordFragment*> fragments;
    const auto isContradicted = [&](const CLineKernel& kernel) {
        if (meetsAny(kernel, output))
            return true;
        // A word can link rows that do not meet. With an output kernel [100, 120) and a word in
        // the rows 105 to 160, a rough kernel [130, 150) is removed, as it probably belongs to the
        // same tall word.
        fragments.DeleteAll();
        seeds->GetFragmentsInRows(kernel.Upper - seeds->Rect.Top, kernel.Base - seeds->Rect.Top, fragments);
        return std::ranges::any_of(fragments, [&](const CWordFragment* fragment) {
            return std::ranges::any_of(output, [&](const CLineKernel& other) {
                return other.Upper < fragment->GetBottom() && fragment->GetTop() < other.Base;
            });
        });
    };
    RemoveIf(roughKernels, [&](const auto& kernel) { return isContradicted(kernel); });
}

}
