#pragma once

#include "Models/Framework/DocumentModelContext.h"
#include "PageArea.h"

namespace Folian {
class CRxycCoverage;
}

namespace Folian::CompoundPageDocumentModelGenerator {

class CPageSplit;

// Decides whether a page area is split or read as a whole, and by which models. Clear splits come first; what no model
// reads well is split by less clear ones.
class CPageAreaReader {
public:
    // Both must outlive the reader.
    CPageAreaReader(const CDocumentModelContext& context, const CRxycCoverage& coverage)
        : context(context), coverage(coverage) {}

    // Gives a new leaf parts, which have no objects yet, or reads it.
    void Read(CPageArea& area) const;

    // Lets the emergency model try when there is no good reading.
    void ReadInEmergency(CPageArea& area) const;

    // Reads the area with blocks of its own. The models see whole blocks only, and those of the page may reach out of the
    // area. Without a good reading the area keeps the one that it has.
    void ReadAnew(CPageArea& area) const;

private:
    const CDocumentModelContext& context;
    const CRxycCoverage& coverage;

    bool isReadWell(const CPageArea& area) const;
    unsigned getModels(const CPageArea& area, bool isOnePicture) const;

    bool trySplit(CPageArea& area, bool isStrong) const;
    unsigned getUncutKinds(bool isStrong) const;
    CQuality getMinSplitQuality(bool isStrong) const;
    bool applySplit(CPageArea& area, const CPageSplit& split, bool isStrong) const;
    bool trySplitByComplexPictures(CPageArea& area) const;

    void readInvertedContent(CPageArea& area) const;
    bool isOnePicture(const CPageArea& area) const;
    bool hasTallSeal(const CPageArea& area) const;
};

}
