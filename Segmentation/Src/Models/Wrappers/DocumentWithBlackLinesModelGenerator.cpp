/*
 * Offers a second analysis of a page, made on a copy whose black lines are painted over.
 * Preparation only looks for damage in the text and stops the generator if there is none. The
 * costly part, finding the lines and making the copy, waits until the first instance is asked for.
 * From then on the base class runs an inner generator on the copy, and each instance gets its
 * layout converted back to the original page.
 */
#include "Models/Wrappers/DocumentWithBlackLinesModelGenerator.h"
#include "FoundLayout/FoundLayout.h"
#include "Models/Framework/BusinessDocument.h"
#include "Models/Framework/ModelGeneratorMaker.h"
#include "Models/Wrappers/BlackLinesRegionFinder.h"
#include <ExtractedObjects.h>
#include <ImageWrapper.h>
#include <MixinOptionGuard.h>
#include <ObjectFactory.h>
#include <PageInfo.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <RecognizerTools.h>
#include <RegionTools.h>
#include <TextOrientation.h>
#include <XTools.h>

namespace Folian {

namespace {

const CModelGeneratorMaker maker(DM_DocumentWithBlackLines,
    [](const CModelGeneratorParams&) -> CDocumentModelGenerator* { return new CDocumentWithBlackLinesModelGenerator; });

constexpr CQuality MinBusinessDocumentProbability = 204;

}

int CDocumentWithBlackLinesModelGenerator::GetPriority() const {
    return static_cast<int>(GetNextQualityBound().Scale(1));
}

bool CDocumentWithBlackLinesModelGenerator::IsInstanceAcceptable(const CDocumentModelInstance& instance) const {
    return !damage.IsExplainedBy(instance, GetContext());
}

void CDocumentWithBlackLinesModelGenerator::DoPrepare() {
    // If the page is ruled out, the damage stays as empty as it was constructed, so the one test
    // below covers both cases.
    if (mayHaveBlackLines())
        damage.Find(GetContext());
    if (damage.IsEmpty())
        SetStopped();
}

// Looks at upright scans of single pages only.
bool CDocumentWithBlackLinesModelGenerator::mayHaveBlackLines() const {
    const CDocumentModelContext& context = GetContext();
    const Scrivo::IPageObjects& pageObjects = *context.GetPageObjects();
    // The document image must exist because prepareCopy later takes the business document
    // probability from it. A synthetic source image is let through only if a picture on top covers
    // the page.
    if (context.IsDigitalPage() || pageObjects.GetPageInfo()->IsCleanPage() ||
        context.HasAnalysisFlag(AF_DoublePagePart) || pageObjects.GetDocumentImage() == nullptr ||
        (pageObjects.IsSourceImageSynthetic() && !IsCoveredByTopXPicture(*pageObjects.GetExtractedObjects())))
        return false;
    const Kst::CPtr<Image::IImageInfo> info = GetPageImageSource(pageObjects)->GetImageInfo();
    // A square image still passes as upright.
    return info->GetWidth() <= info->GetHeight();
}

Kst::CPtr<CDocumentModelInstance> CDocumentWithBlackLinesModelGenerator::DoGenerateNextInstance() {
    // A failed attempt stops the generator, so it is not repeated.
    if (!isCopyPrepared && !prepareCopy()) {
        SetStopped();
        return nullptr;
    }
    const CMixinOptionGuard guard(GetContext().GetPageObjects()->GetExtractedObjects(), 0);
    return CTransformedPageGenerator::DoGenerateNextInstance();
}

CQuality CDocumentWithBlackLinesModelGenerator::DoGetNextInstanceUpperQuality() const {
    // Before the copy exists there is no inner generator to ask, so the bound must be one that no
    // instance can exceed.
    return isCopyPrepared ? CTransformedPageGenerator::DoGetNextInstanceUpperQuality() : CQuality::BestQuality;
}

Kst::CPtr<CDocumentModelInstance> CDocumentWithBlackLinesModelGenerator::WrapInstance(
    const Kst::CPtr<CDocumentModelInstance>& instance) const {
    // Without a layout that fits the original page there is no instance, and the caller gets null.
    const Kst::CPtr<CFoundLayout> layout = ConvertLayoutToPage(*instance, GetContext().GetPageObjects(), false);
    return layout == nullptr ? nullptr : new CDocumentWithBlackLinesModelInstance(GetContext(), instance, layout);
}

bool CDocumentWithBlackLinesModelGenerator::prepareCopy() {
    const CDocumentModelContext& context = GetContext();
    Scrivo::IPageObjects* const pageObjects = context.GetPageObjects();
    // Tested first, since it spares the search for lines and the copying.
    if (GetBusinessDocumentProbability(pageObjects->GetDocumentImage()) < MinBusinessDocumentProbability)
        return false;
    const Kst::CPtr<Scrivo::IPageObjects> copy = createCopyWithoutLines();
    if (copy == nullptr)
        return false;
    // The inner generator gets a context of its own, in which whatever is tied to the original
    // page is replaced: page objects, analysed area and recogniser. The area goes through image
    // coordinates to reach those of the copy.
    CDocumentModelContext copyContext = context;
    copyContext.SetRxycPage(nullptr);
    copyContext.SetPageObjects(copy.Ptr());
    copyContext.SetAnalysedArea(
        ConvertRegionFromImage(*ConvertRegionToImage(*context.GetAnalysedArea(), *pageObjects), *copy).Ptr());
    copyContext.SetRecognizer(CreateCopyRecognizer(*copy, context.GetRecognizer()).Ptr());
    // Otherwise the analysis of the copy could start this model again, and make a copy of the
    // copy.
    copyContext.RemoveRequestedModels(GetModelsMask(DM_DocumentWithBlackLines));
    const CMixinOptionGuard guard(pageObjects->GetExtractedObjects(), 0);
    PrepareInnerGenerator(copyContext);
    // Set last, as the quality bound and IsInstanceSure rely on the inner generator from here on.
    isCopyPrepared = true;
    return true;
}

// Copies the page with its black lines in the colour of the paper; null when it has none.
Kst::CPtr<Scrivo::IPageObjects> CDocumentWithBlackLinesModelGenerator::createCopyWithoutLines() const {
    const CDocumentModelContext& context = GetContext();
    Scrivo::IPageObjects* const pageObjects = context.GetPageObjects();
    const Kst::CPtr<Image::IRegion> lines =
        CPrinterBlackLinesRegionFinder(pageObjects, context.IsAccurateModeForLanguage()).Find();
    if (lines->IsEmpty())
        return nullptr;
    pageObjects->ConvertRegionToImagePrepare(*lines);
    const Kst::CPtr<Image::IImage> grayImage = pageObjects->GetGrayImageSource();
    // The colour is taken over the whole image, and is white where there is no gray image to
    // measure.
    const Image::CImageColor color = grayImage == nullptr
        ? Image::CImageColor::White()
        : CalculateRegionColor(*grayImage, *CreateRegion(pageObjects->GetImageRect()));
    const auto paintRegions = Kst::CreateObject<Image::IPaintRegions>(u"Image.PaintRegions");
    paintRegions->AddRegion(lines.Ptr(), color);
    const auto params = Kst::CreateObject<Image::IPaintingParams>(u"Image.PaintingParams");
    params->SetPaintRegions(paintRegions.Ptr());
    const Kst::CPtr<Image::IAlgorithm> algorithm = CreateImageAlgorithm(u"Image.PaintingTransformer", params.Ptr());
    return pageObjects->CreateRepaintedCopy(*algorithm);
}

}
