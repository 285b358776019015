#pragma once

#include "Finders/Shadows/ShadowContextObjects.h"
#include <PageInfo.h>

namespace Folian {

class IExtractedObjects;

// Tells how surely each object of a page belongs to its document: less when it lies behind an edge of the paper, beside
// the text of another page or under handwriting, and when it has little good text.
class CShadowObjectsScorer {
public:
    CShadowObjectsScorer(const IExtractedObjects& extractedObjects, TLanguageKind languageKind,
        const CShadowContextObjects& contextObjects);

    void ScoreObjects(const Kst::CArray<CInvertedZone*>& invertedZones, CShadowObjectScores& scores) const;

private:
    const IExtractedObjects& extractedObjects;
    const bool isCjk;
    const CShadowContextObjects& contextObjects;
    const CSRect pageRect;

    void scoreKernelObjects(CShadowObjectScores& scores) const;
    CQuality dampByPlace(CQuality quality, const CSRect& rect) const;
    bool isBehindBorder(const CSRect& rect) const;
    CQuality dampByHandwriting(CQuality quality, const CSRect& rect) const;
    bool isCoveringKernel(const CSRect& rect) const;
    CQuality calculateTextAmount(const CSRect& rect) const;
    CQuality calculateLineQuality(const CLineFragment& line) const;
    CQuality calculateBlockQuality(const CAdditionalTextBlock& block) const;
};

}
