#pragma once

#include <Array.h>
#include <Object.h>
#include <optional>

namespace Image {
class IRegion;
}

namespace Folian {

class CDocumentModelObject;
class CFoundBlock;
class CFoundLayout;
class CParagraphDocumentModelObject;
class IExtractedObjects;

// How the blocks of one container come into another.
enum TAttachMode {
    AM_AsOne = 0, // in their container, but a single block without it, and nothing when there is none
    AM_EachBlock = 1, // one by one
    AM_WithContainer = 2 // in their container, whatever it holds
};

// Turns what a document model found into the blocks of a layout:
//
//     CFoundLayoutCreator creator(pageObjects->GetExtractedObjects());
//     for (const Kst::CPtr<CDocumentModelObject>& object : objects)
//         creator.AddDocumentModelObject(object.Ptr(), GetAnalysedArea());
//     return creator.GetLayout();
//
// The blocks are cut to the clip region. What belongs to one object stands together in a container, as `AM_AsOne` tells;
// only its captions stand before it. No object, layout or region may be null.
class CFoundLayoutCreator {
public:
    using CParagraphs = Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>;
    using CRegions = Kst::CArray<Kst::CPtr<Image::IRegion>>;

    explicit CFoundLayoutCreator(IExtractedObjects* extractedObjects);
    ~CFoundLayoutCreator();

    void AddBlock(CFoundBlock* block);
    void AddLayout(const CFoundLayout* addedLayout, TAttachMode mode);

    // Lines, drop capitals and numbering columns have no blocks of their own: internal error.
    void AddDocumentModelObject(CDocumentModelObject* object, const Image::IRegion* clipRegion);
    // Adds one text, of at least one paragraph. Its blocks keep out of the obstacles. The kind is a TFoundTextKind.
    void AddParagraphs(
        const CParagraphs& paragraphs, const Image::IRegion* clipRegion, const CRegions& obstacles, int kind);
    // Adds the text of a region, which must meet the clip region. The flags are those of the text block.
    void AddTextRegion(const Image::IRegion* region, const Image::IRegion* clipRegion, int inverted, int kind,
        bool modeFlag = false, bool isFromTextExtraction = false,
        const std::optional<unsigned char>& optionalFlag = std::nullopt);

    const Kst::CPtr<CFoundLayout>& GetLayout() const { return layout; }

private:
    const Kst::CPtr<IExtractedObjects> extractedObjects;
    const Kst::CPtr<CFoundLayout> layout;

    template <class TAddBlocks> void addTogether(const TAddBlocks& addBlocks);
};

}
