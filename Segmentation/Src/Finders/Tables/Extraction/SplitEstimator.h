#pragma once

#include "Objects/Tables/TableStructure.h"
#include <ExtractedObjects.h>
#include <WordFragment.h>

namespace Folian::TablesExtractor {

// A place beside a table to which its side may move.
struct CEdgeCandidate {
    CSRect Band; // between this place and the one before it, or the table
    int Position = -1;
    unsigned SplitKinds = 0; // of the row split at this place
    int SplitThickness = -1;
    int Score = 0; // how well the text of the band keeps to the rows or columns of the table
    bool IsPoor = false; // some cut of the table has little room there
};

// Tells how much room the text of a band beside a table leaves where the cuts of the table run on into it.
class CSplitEstimator {
public:
    enum TSplitKind { SEK_Plain, SEK_Poor, SEK_TextOnBothSides, SEK_TextOnOneSide };
    struct CEstimation {
        TSplitKind Kind;
        int Score; // from -12 to 8
    };

    // All must outlive the estimator. Horizontal splits are those between rows.
    CSplitEstimator(const CSRect& band, const IExtractedObjects& extractedObjects,
        const Kst::CArray<const CWordFragment*>& words, const CTableStructure& structure, bool areSplitsHorizontal);

    // The neighbours may be null.
    CEstimation EstimateSplit(
        const CSplitPoint& split, const CSplitPoint* previous, const CSplitPoint* next, bool isStrict) const;

private:
    struct CGap {
        CQuality Quality;
        bool IsPoor = false;
    };

    const CSRect band;
    const bool areSplitsHorizontal;
    const int textHeight;
    const int resolution;
    const int origin;
    Kst::CArray<int> profile; // the lengths of the kernels across the splits, added up

    void collectSeparatorBands(const IExtractedObjects& extractedObjects, const CSRect& wholeRect, bool areVertical,
        Kst::CArray<CSRect>& bands) const;
    bool isCounted(const CWordFragment& word) const;
    CShortInterval getRange(const CSRect& rect, int margin = 0) const;
    bool hasTextBetween(const CSplitPoint& first, const CSplitPoint& second) const;
    CGap estimateRoom(const CSplitPoint& split) const;
    CGap estimateGap(const CShortInterval& range, int minWidth, int maxWidth) const;
};

// Fills in the score and whether it is poor. Vertical splits are those between columns.
void EstimateBand(const IExtractedObjects& extractedObjects, const CTableStructure& structure, const CSRect& band,
    const Kst::CArray<const CWordFragment*>& words, bool areSplitsVertical, bool stopAtPoor, CEdgeCandidate& result);

}
