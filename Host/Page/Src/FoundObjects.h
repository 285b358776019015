#pragma once

#include "PageContent.h"
#include <LineFragment.h>
#include <PageAreas.h>
#include <RleImages.h>
#include <VectorObject.h>
#include <WordFragment.h>

#include <functional>

namespace Folian {

class CPageExtractedObjects;
class CPageMapping;

// Everything found on a page. See IExtractedObjects for the containers.
struct CFoundObjects {
    int Resolution = 0;
    Kst::CSize Size;

    Kst::CPtr<CWordFragments> Words = new CWordFragments;
    Kst::CPtr<CWordFragments> VertWords = new CWordFragments;
    Kst::CPtr<CWordFragments> HandwritingWords = new CWordFragments;
    Kst::CPtr<CWordFragments> TextLayerWords = new CWordFragments;
    Kst::CPtr<CWordFragments> XWords = new CWordFragments;
    Kst::CPtr<CWordFragments> VertXWords = new CWordFragments;
    Kst::CPtr<CLineFragments> Lines = new CLineFragments;
    CSeparatorSets Separators;
    Kst::CPtr<CInvertedZones> InvertedZones = new CInvertedZones;
    Kst::CPtr<CTextureAreas> TextureAreas = new CTextureAreas;
    Kst::CPtr<CCheckmarks> Checkmarks = new CCheckmarks;
    Kst::CPtr<CFaces> Faces = new CFaces;
    Kst::CArray<CSRect> Seals;
    Kst::CArray<CSRect> PrinterLines;
    Kst::CPtr<CVectorObjects> Drawings = new CVectorObjects;
    Kst::CPtr<CRasterComponents> SmallComponents = new CRasterComponents;
    int SpecksCount = 0; // among the small components
    Kst::CPtr<CRasterComponents> LargeComponents = new CRasterComponents;
    Kst::CPtr<CRectangularObjects> ImageAreas = new CRectangularObjects;

    Kst::CPtr<Image::IImage> BlackWhite;
    Kst::CPtr<Image::IImage> Transposed; // null while nobody needed it
    Kst::CPtr<CExtendedRleImage> Image;
    Kst::CPtr<CExtendedRleImage> InvertedImage;
    // Makes the one or the other when somebody asks for it; empty when both are there.
    std::function<Kst::CPtr<CExtendedRleImage>(bool isInverted)> MakeImage;

    // The fragments of the described words, in their order; null for words that are separators.
    std::vector<CWordFragment*> DescribedWords;

    // All components of the images, which only refer to them.
    std::vector<Kst::CPtr<CRasterComponent>> Components;
};

// Finds the objects of a page on its image, with the help of its description.
CFoundObjects FindObjects(const CPageContent& content);

// Takes the objects of a page that shows all of another one through the mapping: its objects are known.
CFoundObjects TakeObjects(
    const CPageContent& content, const Kst::CPtr<const CPageExtractedObjects>& page, const CPageMapping& mapping);

}
