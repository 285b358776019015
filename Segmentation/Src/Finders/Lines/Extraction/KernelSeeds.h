#pragma once

#include <Array.h>
#include <PageInfo.h>
#include <Rect.h>
#include <RectangularAreasMap.h>
#include <RleImages.h>

namespace Folian {

class CWordFragment;

// The fragments of a region that show where its text lines are, and what lies in each pixel row of them. Rows count
// from the top of the region.
class CKernelSeeds {
public:
    using CFragmentsList = Kst::CArray<CWordFragment*>;

    // The fragments must outlive the seeds.
    CKernelSeeds(const CExtendedRleImage& image, const CSRect& rect, const CFragmentsList& fragments,
        const Scrivo::IPageInfo& pageInfo);
    CKernelSeeds(const CKernelSeeds&) = delete;

    const CSRect Rect; // of the region
    const CFragmentsList& Fragments;
    const TLanguageKind LanguageKind;
    const bool IsTallScript; // its letters are much taller than their kernels
    const int Resolution;

    // Whether any fragment has pixels, or objects of the source document.
    bool HasRasterInfo = false;
    bool HasXObjectInfo = false;

    // Of the sure fragments: the columns that they take up together, and their median height, -1 without any.
    int TextWidth = 0;
    int TypicalHeight = -1;

    // For each row: the length and the smoothed number of the black runs; empty without raster information.
    Kst::CArray<int> BlackProfile;
    Kst::CArray<int> RunsProfile;
    // For each row: the width of the kernels; empty without objects of the source document.
    Kst::CArray<int> CoverageProfile;

    // Appends those with pixels in the rows.
    void GetFragmentsInRows(int from, int to, CFragmentsList& fragments) const;

private:
    CRectangularAreasMapBody map;

    void measureText();
    void countRuns(const CExtendedRleImage& image);
    void addRows(const CRectangularArea& component, const CExtendedRleImage::CRowCounts* counts);
    void sumKernels();
};

}
