#pragma once

#include "ComponentsFinder.h"
#include <RleImages.h>
#include <Separators.h>
#include <WordFragment.h>

#include <unordered_map>
#include <vector>

namespace Folian {

// The black runs of a page, each with the component that owns it. Separators own their pixels and cut what they touch:
// the pixels right beside them belong to nobody. Only the strokes of words that a rule runs through stay whole.
class CPageRuns {
public:
    // Gives the separators their raster information.
    CPageRuns(Image::IImage& image, const std::vector<CBlackSeparator*>& separators, const CWordFragments& words);

    // All but those of the separators, from top to bottom.
    const std::vector<Kst::CPtr<CRasterComponent>>& GetComponents() const { return components; }

    // Gives the runs of some components to others, which were made of them.
    using CJoinedComponents = std::unordered_map<const CRasterComponent*, CRasterComponent*>;
    void JoinComponents(const CJoinedComponents& joined);

    Kst::CPtr<CExtendedRleImage> CreateExtendedImage() const;

private:
    struct CSeparatorRun {
        int Run;
        int Separator;
    };
    // A part of the region of a separator.
    struct CSeparatorPart {
        Kst::CRect Rect;
        int Separator;
    };

    const Kst::CPtr<Image::IImage> image;
    const std::vector<CBlackSeparator*>& separators;
    const int runCount; // of the image
    Kst::CPtr<Image::IRegion> separatorsRegion;
    std::vector<CSeparatorPart> separatorParts; // from top to bottom
    std::size_t nextPart = 0; // first one below the row
    std::vector<CSeparatorPart> rowParts; // those in the row, from left to right
    std::vector<Image::CRleRun> runs;
    std::vector<CSeparatorRun> separatorRuns; // the few that belong to separators, in their order
    std::vector<int> rowEnds;
    CComponentsFinder finder;
    std::vector<Kst::CPtr<CRasterComponent>> components;

    void measureSeparators(Image::IRLEImageReader& reader, int height);
    Kst::CArray<Kst::CRect> findCrossingStrokes(Image::IRLEImageReader& reader, const CWordFragments& words) const;
    void addRow(int y, const Image::CRleRun* freeRuns, const Image::CRleRun* ownedRuns);
    void findRowParts(int y);
    int findOwner(const Image::CRleRun& run, std::size_t& firstPart) const;
};

// The same for runs that were found piecemeal, for example of white letters: `image` gets them as black pixels.
struct COwnedRun {
    int Y;
    Image::CRleRun Run;
    CRasterComponent* Owner;
};
Kst::CPtr<CExtendedRleImage> CreateExtendedImage(const Kst::CSize& size, int resolution, std::vector<COwnedRun>& runs);

}
