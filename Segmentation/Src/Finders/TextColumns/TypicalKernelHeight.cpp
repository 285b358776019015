/*
 * Estimates the usual letter height of some text as a median weighted by line quality, with a
 * fixed height to fall back on.
 */
#include "Finders/TextColumns/TypicalKernelHeight.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include <Histogram.h>
#include <RecognizerTools.h>

namespace Folian {

namespace {

constexpr int DefaultKernelHeight = 6; // points
constexpr int LineWeightRange = 4;

}

int CalculateTypicalKernelHeight(const CLineObjects& lines, int resolution) {
    Kst::CArray<CWeightedValue> heights;
    // The + 1 keeps a line of zero quality in the count.
    for (const Kst::CPtr<CLineDocumentModelObject>& line : lines)
        heights.Add({line->GetKernelHeight(), static_cast<int>(line->GetQuality().Scale(LineWeightRange)) + 1});
    // At 300 dpi the 6 points are 25 pixels.
    return heights.IsEmpty() ? ConvertPointsToPixels(DefaultKernelHeight, resolution)
                             : CalculateWeightedMedian(heights);
}

int CalculateTypicalKernelHeight(
    const Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>& paragraphs, int resolution) {
    CLineObjects lines;
    for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : paragraphs) {
        // A height of -1 leaves out all lines of the paragraph. If no paragraph remains, the
        // default height is the answer.
        if (paragraph->GetKernelHeight() != -1)
            lines.Append(paragraph->GetLines());
    }
    return CalculateTypicalKernelHeight(lines, resolution);
}

}
