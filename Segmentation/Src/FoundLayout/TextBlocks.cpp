#include "FoundLayout/TextBlocks.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Objects/Marks/HandwrittenMarkDocumentModelObject.h"
#include "Objects/Text/UnconstrainedText.h"
#include <ObjectFactory.h>
#include <RegionTools.h>
#include <TextOrientation.h>

namespace Folian {

namespace {

using CLineRegions = Kst::CArray<Kst::CPtr<const Image::IRegion>>;

Kst::CPtr<Scrivo::ITextOrientation> createTextOrientation(bool isOpen) {
    const auto orientation = Kst::CreateObject<Scrivo::ITextOrientation>(u"Scrivo.TextOrientation");
    orientation->GetOrientation()->SetRotation(isOpen ? Scrivo::RT_Undefined : Scrivo::RT_None);
    orientation->GetOrientation()->SetMirroring(0);
    orientation->SetTextDirection(Scrivo::WM_Horizontal);
    return orientation;
}

void addTextBlock(const CContainerFiller& filler, const Image::IRegion& region, const CTextAttributes& attributes,
    const CLineRegions& lineRegions) {
    Kst::Check(attributes.Inverted != -1 && attributes.Kind != 0);
    const Kst::CPtr<CFoundTextBlock> block = new CFoundTextBlock(&region);
    block->SetInverted(attributes.Inverted);
    block->SetTextOrientation(createTextOrientation(attributes.IsOrientationOpen).Ptr());
    block->SetKind(attributes.Kind);
    block->SetQuality(attributes.Quality);
    block->SetModeFlag(attributes.ModeFlag);
    block->SetVertical(attributes.IsVertical);
    block->SetFromTextExtraction(attributes.IsFromTextExtraction);
    block->SetOptionalFlag(attributes.OptionalFlag);
    for (const Kst::CPtr<const Image::IRegion>& line : lineRegions) {
        // Handwriting may reach over the edge of the analysed area, or have strokes in several blocks.
        const Kst::CPtr<Image::IRegion> lineInBlock = IntersectRegions(*line, region);
        if (!lineInBlock->IsEmpty())
            block->AddLineRegion(lineInBlock.Ptr());
    }
    filler.AddBlock(block.Ptr());
}

// Takes the lines of which more than half lies in the piece. It grows over them.
CLineRegions takeLines(Image::IRegion& piece, const CLineRegions& lineRegions) {
    CLineRegions result;
    for (const Kst::CPtr<const Image::IRegion>& line : lineRegions) {
        if (piece.GetCommonArea(*line) <= line->GetArea() / 2)
            continue;
        result.Add(line);
        const Kst::CPtr<Image::IRegion> grownPiece = UniteRegions(piece, *line);
        if (grownPiece->IsConnected()) // not with strokes that stand apart
            piece.Assign(*grownPiece);
    }
    return result;
}

}

void AddTextBlocks(const CContainerFiller& filler, const Image::IRegion& region, const CTextAttributes& attributes,
    const CLineRegions& lineRegions) {
    if (region.IsConnected()) {
        addTextBlock(filler, region, attributes, lineRegions);
        return;
    }
    CTextAttributes pieceAttributes = attributes;
    pieceAttributes.IsFromTextExtraction = false; // such a text is one line
    Kst::CArray<Kst::CPtr<Image::IRegion>> pieces;
    region.GetComponents(pieces, false);
    for (const Kst::CPtr<Image::IRegion>& piece : pieces) {
        const CLineRegions pieceLines = takeLines(*piece, lineRegions);
        addTextBlock(filler, *piece, pieceAttributes, pieceLines);
    }
}

void AddRegionTextBlocks(const CContainerFiller& filler, const Image::IRegion& region, const Image::IRegion& clipRegion,
    const CTextAttributes& attributes) {
    const Kst::CPtr<Image::IRegion> clippedRegion = IntersectRegions(region, clipRegion);
    Kst::Check(!clippedRegion->IsEmpty());
    AddTextBlocks(filler, *clippedRegion, attributes);
}

void AddUnconstrainedTextBlocks(
    const CContainerFiller& filler, const CUnconstrainedText& text, const Image::IRegion& clipRegion) {
    const Kst::CPtr<Image::IRegion> region = GetObjectRegion(text)->Copy();
    region->Inflate(text.GetMargin(), text.GetMargin());
    region->Intersect(clipRegion);

    CLineRegions lineRegions;
    for (const Kst::CPtr<CHandwrittenMarkDocumentModelObject>& mark : text.GetAddedObjects())
        lineRegions.Add(mark->GetRegion());
    CTextAttributes attributes;
    attributes.Kind = FTK_Text;
    attributes.Inverted = text.IsInverted();
    attributes.IsOrientationOpen = text.IsVertical();
    attributes.ModeFlag = text.HasModeFlag();
    attributes.IsVertical = text.IsVertical();
    attributes.IsFromTextExtraction = text.IsFromTextExtraction();
    attributes.OptionalFlag = text.GetOptionalAttribute();
    AddTextBlocks(filler, *region, attributes, lineRegions);
}

}
