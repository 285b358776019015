/*
 * Condenses the word fragments of a region into one number per pixel row, from which text lines
 * can be told apart. The constructor does all the work: it fills the map and the two flags,
 * measures the text, and then lets the flags decide which profiles are built. Fragments with
 * pixels feed the black and run profiles, while those with source objects feed the coverage
 * profile, and a fragment with both feeds both. Page coordinates become rows by subtracting the
 * top of the region, and whatever lies outside the region is cut off.
 */
#include "Finders/Lines/Extraction/KernelSeeds.h"
#include "Finders/Lines/Extraction/ComponentRuns.h"
#include <algorithm>
#include <Histogram.h>
#include <ImageWrapper.h>
#include <LanguageKind.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// Guards just the width and the typical height; the row profiles also take in less certain
// fragments.
constexpr CQuality MinSureQuality = 205;
constexpr int MaxHeightWeight = 16;

// The radius over which the numbers of runs are smoothed is the resolution divided by this.
constexpr int SmoothingDivisor = 100;
constexpr int StackedLettersSmoothingDivisor = 150;

}

// Members are initialised in the order of their declaration, so LanguageKind must stay declared
// before IsTallScript, which reads it.
CKernelSeeds::CKernelSeeds(const CExtendedRleImage& image, const CSRect& rect, const CFragmentsList& fragments,
    const Scrivo::IPageInfo& pageInfo)
    : Rect(rect),
      Fragments(fragments),
      LanguageKind(pageInfo.GetLanguageKind()),
      IsTallScript(HasTallLetters(LanguageKind)),
      Resolution(GetImageResolution(*image.GetImage())),
      map(fragments.Size()) {
    for (const CWordFragment* fragment : fragments) {
        HasRasterInfo |= fragment->GetRasterInfo() != nullptr;
        HasXObjectInfo |= fragment->GetXObjectInfo() != nullptr;
        map.AddObject(fragment);
    }
    measureText();
    if (HasRasterInfo)
        countRuns(image);
    if (HasXObjectInfo)
        sumKernels();
}

void CKernelSeeds::GetFragmentsInRows(int from, int to, CFragmentsList& fragments) const {
    GetObjectsInHorzStrip(map, Rect.Top + from, Rect.Top + to, fragments);
}

void CKernelSeeds::measureText() {
    // These start values make the difference zero or less when no fragment is sure, and the width
    // then becomes 0.
    int left = Rect.Right;
    int right = 0;
    Kst::CArray<CWeightedValue> heights;
    for (const CWordFragment* fragment : Fragments) {
        Kst::Check(fragment->GetQuality().IsDefined());
        if (fragment->GetQuality() < MinSureQuality)
            continue;
        const CSRect visible = IntersectRects(fragment->GetRect(), Rect);
        left = std::min<int>(left, visible.Left);
        right = std::max<int>(right, visible.Right);
        // The columns above are clipped to the region, but the height is that of the whole
        // fragment.
        heights.Add({fragment->GetRect().Height(), static_cast<int>(fragment->GetQuality().Scale(MaxHeightWeight))});
    }
    TextWidth = std::max(0, right - left);
    if (!heights.IsEmpty())
        TypicalHeight = CalculateWeightedMedian(heights);
}

void CKernelSeeds::countRuns(const CExtendedRleImage& image) {
    BlackProfile.SetSize(Rect.Height());
    RunsProfile.SetSize(Rect.Height());
    Kst::CHashTable<const CRasterComponent*> countedComponents;
    CComponentRuns cutRuns(image, Rect);
    for (const CWordFragment* fragment : Fragments) {
        if (fragment->GetRasterInfo() == nullptr)
            continue;
        for (const Kst::CPtr<CRasterComponent>& component : fragment->GetRasterInfo()->GetComponents()) {
            // Fragments may share a component, whose rows would otherwise be counted twice.
            if (!countedComponents.Add(component.Ptr()))
                continue;
            // Ready counts cover whole rows of a component, so they cannot be used when its left
            // or right side is cut off. A cut at the top or bottom does no harm, since addRows
            // skips those rows.
            const CExtendedRleImage::CRowCounts* const counts = image.GetRowCounts(*component);
            if (counts != nullptr && Rect.Left <= component->GetLeft() && component->GetRight() <= Rect.Right)
                addRows(*component, counts);
            else
                cutRuns.AddComponent(*component);
        }
    }
    cutRuns.ForEach([this](int row, const Image::CRleRun& run) {
        BlackProfile[row] += run.End - run.Start;
        RunsProfile[row]++;
    });

    // At 300 dpi the radius is 3, or 2 for stacked letters; a low resolution gives 0 and leaves
    // the counts as they are. The black lengths are not smoothed.
    const int radius =
        Resolution / (LanguageKind == LGK_StackedLetters ? StackedLettersSmoothingDivisor : SmoothingDivisor);
    if (radius > 0)
        SmoothByMovingAverage(RunsProfile.GetPtr(), RunsProfile.Size(), radius);
}

void CKernelSeeds::addRows(const CRectangularArea& component, const CExtendedRleImage::CRowCounts* counts) {
    const int end = std::min<int>(component.GetBottom(), Rect.Bottom);
    // With a component from row 95 and a region from row 100, the first step adds counts[5] to
    // profile row 0.
    for (int y = std::max<int>(component.GetTop(), Rect.Top); y < end; y++) {
        const CExtendedRleImage::CRowCounts& row = counts[y - component.GetTop()];
        BlackProfile[y - Rect.Top] += row.BlackPixels;
        RunsProfile[y - Rect.Top] += row.Runs;
    }
}

void CKernelSeeds::sumKernels() {
    // Differences from row to row first.
    CoverageProfile.SetSize(Rect.Height() + 1);
    for (const CWordFragment* fragment : Fragments) {
        if (fragment->GetXObjectInfo() == nullptr)
            continue;
        const CSRect kernel = IntersectRects(fragment->CalculateRoughKernelRect(), Rect);
        if (kernel.IsEmpty())
            continue;
        // A kernel 30 wide in rows 2 to 4 adds 30 at row 2 and takes it off at row 5. The extra
        // entry receives the subtraction for kernels that end at the bottom of the region.
        CoverageProfile[kernel.Top - Rect.Top] += kernel.Width();
        CoverageProfile[kernel.Bottom - Rect.Top] -= kernel.Width();
    }
    AccumulateInPlace(CoverageProfile.GetPtr(), 0, CoverageProfile.Size());
    // The additions and subtractions cancel out by here, so the entry past the last row holds no
    // coverage.
    CoverageProfile.DeleteLast();
}

}
