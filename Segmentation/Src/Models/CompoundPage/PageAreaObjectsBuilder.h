#pragma once

#include "Models/Framework/DocumentModelContext.h"
#include "PageArea.h"

namespace Folian::CompoundPageDocumentModelGenerator {

// Looks for everything that stands in an area of a page.
class CPageAreaObjectsBuilder {
public:
    // The context must outlive the builder.
    explicit CPageAreaObjectsBuilder(const CDocumentModelContext& context);

    // Adds the objects of the kinds to the area; bit k stands for the kind k of `TPageAreaObjectType`. Text blocks are made
    // of the lines that are found with them.
    void Build(unsigned kinds, CPageArea& area) const;

    // Appends the boxes of separators that lie in the region.
    using CObjects = Kst::CPointerArray<CPageAreaObject>;
    void CollectBoxes(const Image::IRegion& region, CObjects& objects) const;

private:
    using CWords = Kst::CArray<CWordFragment*>;

    const CDocumentModelContext& context;
    Scrivo::IPageObjects& page;
    IExtractedObjects& extractedObjects;
    const int resolution; // dots per inch
    const bool isDigitalPage;

    void collectTables(const CPageAreaClip& clip, CObjects& objects) const;
    void collectCharts(const CPageAreaClip& clip, CObjects& objects) const;
    void collectPictures(const CPageAreaClip& clip, CWords& pictureLikeWords, CObjects& objects) const;
    bool isLineOutsideAnalysedArea(const CWordFragment& word) const;
    void collectSeeds(const CPageAreaClip& clip, CObjects& objects) const;
    bool isCrossedBySeparator(const CSRect& rect) const;
    void collectPictureWords(const CPageAreaClip& clip, const CWords& pictureLikeWords, CObjects& objects) const;
    void collectRasterComponents(const CPageAreaClip& clip, CObjects& objects) const;
    void collectSeparators(const CPageAreaClip& clip, CObjects& objects) const;
};

}
