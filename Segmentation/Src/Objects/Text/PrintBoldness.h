#pragma once

#include <ExtractedObjects.h>
#include <RasterInfo.h>

namespace Folian {

class CTableCell;

// Dark print, and light print on dark ground.
struct CPrint {
    Kst::CArray<CRasterComponent*> Dark;
    Kst::CArray<CRasterComponent*> Light;
};

// The thickness of the strokes in pixels, as far as they lie in the rectangle; 0 when nothing is printed there. This
// traces the letters, which tells bold print from regular even where strokes are thin: for rules that compare
// neighbouring texts, as a name with what stands behind it. `CalculateLinesBoldness` in `LineTools.h` needs only counts
// that are known already, but answers whole numbers: for the votes that weigh a header against the body of its table.
// The hypotheses about a table have mostly the same strips of text: what was measured is remembered while an analysis
// is running.
double MeasureBoldness(const IExtractedObjects& extractedObjects, const CSRect& rect, const CPrint& print);
double MeasureBoldness(const IExtractedObjects& extractedObjects, const Kst::CArray<const CTableCell*>& cells);
double MeasureBoldness(const IExtractedObjects& extractedObjects, const Kst::CArray<const CWordFragment*>& words);

// For the length of an analysis, in its thread.
void CreateBoldnessCache();
void DestroyBoldnessCache();

}
