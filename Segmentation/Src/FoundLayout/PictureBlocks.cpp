/*
 * Turns pictures, screenshots, charts, handwritten marks, seals and checkmarks into blocks. The
 * object's region is clipped and split into connected pieces, and each piece becomes a block with
 * the same attributes. Objects with captions add these to the outer filler first, then fill an
 * inner one with the pieces and the texts inside, and attach it at the end. Handwriting that is to
 * be read as text takes another path and becomes text blocks.
 */
#include "FoundLayout/PictureBlocks.h"
#include "FoundLayout/FoundChartBlock.h"
#include "FoundLayout/FoundMarkBlocks.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "FoundLayout/ParagraphBlocks.h"
#include "FoundLayout/TextBlocks.h"
#include "Objects/Charts/Chart.h"
#include "Objects/Charts/ChartDocumentModelObject.h"
#include "Objects/Marks/CheckmarkDocumentModelObject.h"
#include "Objects/Marks/HandwrittenMarkDocumentModelObject.h"
#include "Objects/Marks/SealSignatureDocumentModelObject.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include "Objects/Pictures/ScreenshotDocumentModelObject.h"
#include "Objects/Text/UnconstrainedText.h"
#include <PageAreas.h>
#include <ReadingOrder.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

using CDocumentImages = CFoundPictureBlock::CDocumentImages;

// Adds the block that `createBlock` makes of each connected piece of the region.
template <class TCreateBlock>
void addPieces(const CContainerFiller& filler, const Image::IRegion& region, const Image::IRegion& clipRegion,
    TCreateBlock createBlock) {
    // The region is clipped before it is split, because clipping can itself cut one piece into
    // several, and a block made here is meant to be connected. A region wholly outside the clip
    // region has no pieces and adds no block.
    Kst::CArray<Kst::CPtr<Image::IRegion>> pieces;
    IntersectRegions(region, clipRegion)->GetComponents(pieces, false);
    for (const Kst::CPtr<Image::IRegion>& piece : pieces)
        filler.AddBlock(Kst::CPtr<CFoundBlock>(createBlock(piece.Ptr())).Ptr());
}

// Flags and document images are not divided among the pieces: a picture cut in two yields two
// blocks that both carry the full list of images.
void addPicturePieces(const CContainerFiller& filler, const Image::IRegion& region, const Image::IRegion& clipRegion,
    Scrivo::TPictureKind kind, bool firstFlag, bool secondFlag, const CDocumentImages& documentImages) {
    addPieces(filler, region, clipRegion, [&](const Image::IRegion* piece) {
        const Kst::CPtr<CFoundPictureBlock> block = new CFoundPictureBlock(piece, kind);
        block->SetFirstFlag(firstFlag);
        block->SetSecondFlag(secondFlag);
        block->SetDocumentImages(documentImages);
        return block;
    });
}

template <class TTexts>
void addTexts(const CContainerFiller& filler, const TTexts& texts, const Image::IRegion& clipRegion) {
    // The rectangles stand in the order of the texts, so an index from the reading order selects
    // the matching text. Skipping a text in the first loop would break this. Each text must be a
    // CUnconstrainedText, or the cast fails.
    Kst::CArray<CSRect> rects;
    for (const auto& text : texts)
        rects.Add(text->GetRect());
    for (const int index : FindReadingOrder(rects))
        AddUnconstrainedTextBlocks(filler, Kst::ClassCast<CUnconstrainedText>(texts[index]), clipRegion);
}

}

void AddPictureBlocks(
    const CContainerFiller& filler, const CPictureDocumentModelObject& picture, const Image::IRegion& clipRegion) {
    AddCaptionBlocks(filler, picture, clipRegion);
    const CContainerFiller body = filler.CreateInner();
    addPicturePieces(body, *picture.GetPictureRect().Region, clipRegion,
        picture.IsQualityFixed() ? Scrivo::PIK_SurePicture : Scrivo::PIK_Picture, picture.IsBackground(),
        picture.HasSeparatorsBox(), picture.GetXPictures());
    addTexts(body, picture.GetInnerObjects(), clipRegion);
    filler.Attach(body);
}

void AddScreenshotBlocks(const CContainerFiller& filler, const CScreenshotDocumentModelObject& screenshot,
    const Image::IRegion& clipRegion) {
    // The images of the word come first, then the screenshot's own image. Either source may be
    // absent, and with neither the list stays empty.
    CDocumentImages documentImages;
    if (const CWordFragment* const word = screenshot.GetPictureWord())
        word->AddXPicturesTo(documentImages);
    if (const Sidelo::IDocumentImage* const image = screenshot.GetDocumentImage())
        documentImages.Add(image);
    AddCaptionBlocks(filler, screenshot, clipRegion);
    const CContainerFiller body = filler.CreateInner();
    addPicturePieces(body, *CreateRegion(screenshot.GetExtendedRect()), clipRegion, Scrivo::PIK_Screenshot, false, true,
        documentImages);
    // The two groups are put in reading order separately, so all the inner objects precede the
    // text objects, wherever they lie on the page.
    addTexts(body, screenshot.GetInnerObjects(), clipRegion);
    addTexts(body, screenshot.GetTextObjects(), clipRegion);
    filler.Attach(body);
}

void AddChartBlocks(
    const CContainerFiller& filler, const CChartDocumentModelObject& chart, const Image::IRegion& clipRegion) {
    AddCaptionBlocks(filler, chart, clipRegion);
    const CContainerFiller body = filler.CreateInner();
    // Pieces of a chart cut by the clip region all refer to the one chart of the model object.
    addPieces(body, *CreateRegion(chart.GetChartRect()), clipRegion,
        [&](const Image::IRegion* piece) { return new CFoundChartBlock(&chart.GetChart(), piece); });
    addTexts(body, chart.GetTexts(), clipRegion);
    filler.Attach(body);
}

void AddHandwrittenMarkBlocks(
    const CContainerFiller& filler, const CHandwrittenMarkDocumentModelObject& mark, const Image::IRegion& clipRegion) {
    const Image::IRegion& region = *mark.GetRegion();
    // The kind decides what the mark becomes: handwriting to be read is a text block, a signature
    // is a picture, and any other kind is a handwritten mark block.
    switch (mark.GetKind()) {
    case HMK_HandwrittenText:
    case HMK_BackwardCompatibleSignature: {
        // The piecewise paths add nothing by themselves when the mark lies outside the clip
        // region; the text path is kept from starting.
        if (!region.Intersects(clipRegion))
            return;
        CTextAttributes attributes;
        attributes.Kind = FTK_Handwriting;
        attributes.Inverted = 0;
        AddRegionTextBlocks(filler, region, clipRegion, attributes);
        return;
    }
    case HMK_Signature:
        addPicturePieces(filler, region, clipRegion, Scrivo::PIK_Handwriting, true, false, CDocumentImages());
        return;
    default:
        addPieces(filler, region, clipRegion,
            [](const Image::IRegion* piece) { return new CFoundHandwrittenMarkBlock(piece); });
    }
}

void AddSealSignatureBlocks(
    const CContainerFiller& filler, const CSealSignatureDocumentModelObject& seal, const Image::IRegion& clipRegion) {
    addPicturePieces(
        filler, *seal.GetRegion(), clipRegion, Scrivo::PIK_SealOrSignature, true, false, CDocumentImages());
}

void AddCheckmarkBlocks(
    const CContainerFiller& filler, const CCheckmarkDocumentModelObject& checkmark, const Image::IRegion& clipRegion) {
    // The pieces go through an inner filler although a checkmark has no captions or texts here, so
    // they are attached together. Each piece repeats the checked state of the whole mark.
    const CContainerFiller body = filler.CreateInner();
    addPieces(body, *checkmark.GetRegion(), clipRegion, [&](const Image::IRegion* piece) {
        return new CFoundCheckmarkBlock(checkmark.GetCheckmark(), piece, checkmark.IsChecked());
    });
    filler.Attach(body);
}

}
