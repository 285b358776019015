#pragma once

#include "Finders/Paragraphs/TextBlockMergeQualityCalculator.h"
#include "Finders/Paragraphs/TextBlockRegionCalculator.h"

namespace Folian {

class CAdditionalTextBlock;

// Joins text lines that were found without a layout to blocks of text:
//
//     CTextBlockBuilder builder(pageObjects, lines, barriers, pictureRegions);
//     builder.Params.Mode = TextBlockBuilder::TBM_SaveAllText;
//     builder.Build(blocks);
class CTextBlockBuilder {
public:
    using CLines = Kst::CArray<CLineFragment*>;
    using CBarriers = Kst::CArray<const CRectangularArea*>;
    using CRegions = Kst::CArray<Kst::CPtr<Image::IRegion>>;

    // Blocks do not reach over barriers and leave out the foreign regions. The arrays must outlive the builder.
    CTextBlockBuilder(Scrivo::IPageObjects* pageObjects, const CLines& lines, const CBarriers& barriers,
        const CRegions& foreignRegions);
    ~CTextBlockBuilder();

    // Set before `Build`.
    TextBlockBuilder::CTextBlockMergeQualityCalculator::CParams Params;
    bool IsQualityStrict = false; // blocks of few rows must be very good
    Kst::rational VertNeighbourhood = 1; // line heights

    void Build(Kst::CPointerArray<CAdditionalTextBlock>& blocks); // appends

private:
    using CPart = TextBlockBuilder::CTextBlockPart;
    using CParts = TextBlockBuilder::CTextBlockParts;
    using CPartsContainer = TextBlockBuilder::CTextBlockPartsContainer;

    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const IExtractedObjects& extractedObjects;
    const int resolution;
    const CLines& lines;
    const CBarriers& barriers;
    const CRegions& foreignRegions;

    bool isTextExtraction() const { return Params.Mode != TextBlockBuilder::TBM_Ordinary; }
    bool isSurePdfText(const CLineFragment& line) const;
    bool isPlainLanguage() const;
    bool isSmallCjkPage() const;
    CQuality getMinMergeQuality() const;
    CQuality getMinPartQuality() const;

    int calculateLineHeight() const;
    void addParts(CPartsContainer& container) const;
    TextBlockBuilder::CTextStatistics calculateStatistics(int lineHeight, const CPartsContainer& container) const;
    void mergeParts(CPartsContainer& container, const TextBlockBuilder::CTextStatistics& statistics) const;
    void addUncoveredWordRegions(const CParts& parts, int lineHeight, CRegions& regions) const;
    bool isTooSmall(const CPart& part) const;
    bool isTooWeak(const CPart& part) const;
    CQuality calculatePartQuality(const CPart& part) const;
    bool holdsCheckmark(const CLineFragment& line) const;
};

}
