#pragma once

#include <Array.h>
#include <Object.h>
#include <Rect.h>

namespace Image {
class IRegion;
}

namespace Kst {
class rational;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CDropCapDocumentModelObject;
class CLineDocumentModelObject;
class CLinesExtractionContext;
class CWordFragment;
struct CExtractedLines;

// Finds the horizontal text lines of a region of the page. It is made for one extraction:
//
//     CLinesExtractor extractor(region, pageObjects, nullptr, false, isImageRotated, isImageMirrored);
//     extractor.SetSkipLinesMerging(true);
//     CExtractedLines lines;
//     extractor.Extract(lines);
//
// Every word of the region ends in a line, a drop capital or the free fragments, unless the join options leave it out.
// Extractions mark the words of the page and so must run one after the other.
class CLinesExtractor {
public:
    using CBands = Kst::CArray<CShortInterval>;
    using CFragments = Kst::CArray<Kst::CPtr<CWordFragment>>;

    // No line enters the rows of the barrier bands, which are sorted by begin, may be null and must outlive the
    // extractor. The last two arguments are the analysis flags `RotatedImage` and `VerticallyMirroredImage`.
    CLinesExtractor(const Image::IRegion* region, Scrivo::IPageObjects* pageObjects,
        const CBands* barrierBands = nullptr, bool isInverted = false, bool isImageRotated = false,
        bool isImageMirrored = false);
    // Takes exactly these fragments in place of the words of the page.
    CLinesExtractor(const Image::IRegion* region, Scrivo::IPageObjects* pageObjects, const CBands* barrierBands,
        bool isInverted, bool isImageRotated, bool isImageMirrored, const CFragments& fragments);
    ~CLinesExtractor();

    // Between these two calls, equal extractions of a thread are made once. They share their lines and drop capitals.
    static void CreateCache();
    static void DestroyCache();

    void SetSkipLinesMerging(bool value); // switches off drop capitals, not the joining of lines
    void SetSkipUnderlinesJoining(bool value);
    // Leaves out fragments that lie on seals; `useAccurateProbabilities` asks a better image for them and also leaves
    // out those on textures.
    void SetJoinOptions(bool useProbabilities, bool useAccurateProbabilities);
    void SetGapFactor(const Kst::rational& kernelHeights); // 3: the widest gap between a fragment and its line
    void SetCaptureDarkFragments(bool value); // false: so may filled boxes

    // The result must be empty.
    void Extract(CExtractedLines& result);

    // The only line of the region, or null when it holds none or several. Empties the arrays first.
    Kst::CPtr<CLineDocumentModelObject> ExtractSingleLine(
        Kst::CArray<Kst::CPtr<CDropCapDocumentModelObject>>& dropCaps, CFragments& fragments);

private:
    const Kst::CPtrOwner<CLinesExtractionContext> context;

    void extract(CExtractedLines& result) const;
};

}
