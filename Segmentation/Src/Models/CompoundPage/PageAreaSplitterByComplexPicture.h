#pragma once

#include "Models/Framework/DocumentModelContext.h"
#include "PageArea.h"

namespace Folian {
class CRxycCoverage;
}

namespace Folian::CompoundPageDocumentModelGenerator {

// Parts the pictures of an area, of any outline and made of many pieces, from the rest. The pictures are read at once.
class CPageAreaSplitterByComplexPicture {
public:
    // The context and the coverage, whose blocks are those of the page, must outlive the splitter.
    CPageAreaSplitterByComplexPicture(const CDocumentModelContext& context, const CRxycCoverage& coverage)
        : context(context), coverage(coverage) {}

    // Gives the area parts or, when it is one such picture, reads it as that. Was there anything to do?
    bool Split(CPageArea& area) const;

private:
    using CRegions = Kst::CArray<Kst::CPtr<Image::IRegion>>;

    const CDocumentModelContext& context;
    const CRxycCoverage& coverage;

    bool readAsPicture(CPageArea& area) const;
    bool splitBySections(CPageArea& area) const;
    Kst::CPtr<CDocumentModelInstance> readSection(const Image::IRegion& region) const;

    bool splitByPictureWords(CPageArea& area) const;
    bool isInsidePictureWords(const CPageArea& area) const;
    CQuality calculateSidesQuality(const CPageArea& area, const CSRect& rect) const;
    bool hasBlockOfSureWords() const;
};

}
