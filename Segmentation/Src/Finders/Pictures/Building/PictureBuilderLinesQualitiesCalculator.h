#pragma once

#include <LineFragment.h>

namespace Folian {

class IExtractedObjects;

// The thickness that the lines have by half of their length; -1 without lines.
int CalculateMedianThickness(const Kst::CArray<const CLineFragment*>& lines);

// Tells how much each line looks like real text: by its words and shape, and by lines around it that are like it.
class CPictureBuilderLinesQualitiesCalculator {
public:
    // Lines from the high quality on show how high text is; those below the low one get no help from others.
    CPictureBuilderLinesQualitiesCalculator(
        const IExtractedObjects& extractedObjects, CQuality lowQuality, CQuality highQuality);

    // In the order of the lines.
    Kst::CArray<CQuality> CalculateQualities(const Kst::CArray<Kst::CPtr<CLineFragment>>& lines) const;
    CQuality CalculateLineQuality(const CLineFragment& line) const; // by itself

private:
    const IExtractedObjects& extractedObjects;
    const CQuality lowQuality;
    const CQuality highQuality;

    CQuality rateSize(const CSRect& rect) const;
    CQuality rateIsolation(const CSRect& rect) const;
    CQuality rateNeighbours(const CLineFragment& line, const CRectangularAreasMapBody& lines) const;
    CQuality rateAlignment(const CLineFragment& line, const CRectangularAreasMapBody& lines, int height) const;
    const CLineFragment* findFarthestNeighbour(
        const CLineFragment& line, const CRectangularAreasMapBody& lines, bool isBefore) const;
    CSRect makeRect(bool isVertical, const CShortInterval& along, int from, int to) const;
};

}
