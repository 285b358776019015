#pragma once

#include <Array.h>
#include <Map.h>
#include <Object.h>
#include <Rect.h>

namespace Image {
class IRegion;
}

namespace Folian {

class CComplexPicturesSeedsCreator;
class CRxycCoverage;
class IExtractedObjects;

// A piece of an area: parts of it, joined over the strips that were cut between them.
struct CComplexPictureSection {
    bool IsActive = false; // has a picture
    Kst::CPtr<Image::IRegion> Region;
    Kst::CArray<CSRect> InnerRects; // of the parts, between the strips around them
    Kst::CArray<CSRect> OuterRects; // the same with these strips
    bool IsCutVertically = false; // so it came about
    bool IsUncuttable = false;
    bool IsGrown = false; // takes in no more neighbours
};

// Cuts an area into sections, so that its pictures stand apart from the text around them:
//
//     CComplexPictureSectionCreator creator(area, extractedObjects, coverage, pictures, obstacles);
//     creator.CreateSections();
//     for (int i = 0; i < creator.GetSectionCount(); i++)
//         if (creator.GetSection(i).IsActive && !isPicture(*creator.GetSection(i).Region))
//             creator.DeactivateSection(i);
//     creator.MergeInactiveSections();
class CComplexPictureSectionCreator {
public:
    // No cut crosses an obstacle. The coverage must outlive the creator.
    CComplexPictureSectionCreator(const Image::IRegion& area, const IExtractedObjects* extractedObjects,
        const CRxycCoverage& coverage, const Kst::CArray<CSRect>& pictures, const Kst::CArray<CSRect>& obstacles);
    ~CComplexPictureSectionCreator();

    // Once. Without a cut there is one section, the area.
    void CreateSections();

    int GetSectionCount() const { return sections.Size(); }
    const CComplexPictureSection& GetSection(int index) const { return sections[index]; }
    void DeactivateSection(int index); // an active one

    // Merges inactive sections that face each other over a strip.
    void MergeInactiveSections();

private:
    using CSections = Kst::CArray<CComplexPictureSection>;
    using CTriedDirections = Kst::CMap<CSRect, unsigned>; // by part, a bit for each direction
    enum TDirection { D_Left, D_Up, D_Right, D_Down };

    const Kst::CPtr<Image::IRegion> area;
    const Kst::CPtr<const IExtractedObjects> extractedObjects;
    const CRxycCoverage& coverage;
    Kst::CArray<CSRect> pictures;
    const Kst::CArray<CSRect> obstacles;
    CSections sections;

    bool cutSection(const CComplexPictureSection& section, bool isVertical, bool isFirstCut, CSections& pieces) const;
    bool makePieces(const CComplexPictureSection& section, bool isVertical, const Kst::CArray<CShortInterval>& cuts,
        CSections& pieces, int& badPiece) const;
    void cutCompletely(const CComplexPictureSection& section, bool isFirstCut, CSections& pieces) const;
    bool hasBlock(const Image::IRegion& region) const;

    void growSections();
    bool growFirstSection(CTriedDirections& tried);
    bool growSection(int index, int part, TDirection direction, CTriedDirections& tried);
    void takeNeighbour(int index, int neighbour, const CSRect& part, const CSRect& bridge, TDirection direction,
        CTriedDirections& tried);

    void mergeSections(CComplexPictureSection& section, const CComplexPictureSection& other) const;
    Kst::CPtr<Image::IRegion> buildMergedRegion(
        const CComplexPictureSection& section, const CComplexPictureSection& other) const;
};

}
