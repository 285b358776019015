#pragma once

#include "Finders/Paragraphs/TextBlockPart.h"
#include <BestFoundBuilder.h>
#include <Classification.h>
#include <PageObjectsSource.h>

namespace Folian::TextBlockBuilder {

// What is to be read, and with it the classifier that knows such text.
enum TTextBlockBuilderMode { TBM_Ordinary = 0, TBM_SaveAllText = 3, TBM_TextExtraction = 5 };

// Tells how good it is to merge two parts. A few rules forbid it. Otherwise a classifier judges every pair of
// neighbouring lines, one of each part.
class CTextBlockMergeQualityCalculator : public IMergeQualityCalculator<CTextBlockPart> {
public:
    struct CParams {
        TTextBlockBuilderMode Mode = TBM_Ordinary;
        bool IsAccurate = false;
        bool IsSimpleBarrierTest = false; // both parts beside a barrier are enough
        bool IsKernelHeightTest = false;
    };

    // All arguments must outlive the calculator.
    CTextBlockMergeQualityCalculator(const CParams& params, const CTextBlockPartsContainer& container,
        const Scrivo::IPageObjects& pageObjects, const CRectangularAreasMapBody& barriers,
        const CTextStatistics& statistics);

    CQuality CalculateMergeQuality(CTextBlockPart& a, CTextBlockPart& b, CQuality minimumQuality) override;

private:
    using CLinesPair = std::pair<const CLineFragment*, const CLineFragment*>;
    struct CLinesPairHash { // many of the pairs have a line in common
        static unsigned GetHash(const CLinesPair& pair);
        static bool IsEqual(const CLinesPair& a, const CLinesPair& b) { return a == b; }
    };

    const CParams params;
    const CTextBlockPartsContainer& container;
    const IExtractedObjects& extractedObjects;
    const CRectangularAreasMapBody& barriers;
    const CTextStatistics& statistics;
    const int resolution;
    const bool isCjkPage;
    const bool isDigitalPage;
    Kst::CPtr<IClassifier> classifier;
    int target;
    Kst::CMap<CLinesPair, CQuality, CLinesPairHash> cache;

    bool isMergeAllowed(const CTextBlockPart& a, const CTextBlockPart& b) const;
    bool isBarrierBetween(const CTextBlockPart& a, const CTextBlockPart& b) const;
    bool isThirdPartBetween(const CTextBlockPart& a, const CTextBlockPart& b) const;
    bool isTallLineBesideLines(const CTextBlockPart& tall, const CTextBlockPart& other) const;
    bool doKernelsOverlap(const CTextBlockPart& a, const CTextBlockPart& b) const;
    CSRect getKernelRect(CLineFragment& line) const;
    bool isPairOfNeighbours(const CLineFragment& first, const CLineFragment& second, const CTextBlockPart& a,
        const CTextBlockPart& b) const;
    CQuality calculatePairQuality(
        CLineFragment& first, CLineFragment& second, const CTextBlockPart& a, const CTextBlockPart& b);
};

}
