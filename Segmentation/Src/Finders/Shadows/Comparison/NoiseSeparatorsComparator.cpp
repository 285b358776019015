#include "Finders/Shadows/Comparison/ShadowComparators.h"

#include "Finders/Shadows/Comparison/ShadowMeasures.h"
#include <ExtractedObjects.h>
#include <QualityRamps.h>
#include <Region.h>

namespace Folian {

namespace {

// From the border of the frame to a noise separator, and to one of the document; text heights.
const Kst::rational NoiseDistance(4, 365);
const Kst::rational DocumentDistance(2141, 1178);

CQuality calculateBorderQuality(const CBlackSeparator& separator, const CSRect& frame, int textHeight) {
    const int distance = CalculateBorderDistance(separator.GetRect(), frame, separator.IsVertical());
    return CalculateQualityByRange(
        distance, {(NoiseDistance * textHeight).Round(), (DocumentDistance * textHeight).Round()});
}

}

CQuality CalculateNoiseSeparatorBorderQuality(const CBlackSeparator& separator, Scrivo::IPageObjects& pageObjects,
    const Image::IRegion& area, bool isDoublePagePart, int textHeight) {
    const CSRect frame =
        isDoublePagePart ? CSRect(area.GetBoundingRect()) : pageObjects.GetExtractedObjects()->GetPageRect();
    return calculateBorderQuality(separator, frame, textHeight);
}

}
