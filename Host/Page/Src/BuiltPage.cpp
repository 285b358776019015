#include "BuiltPage.h"
#include "DescribedPageRecognizer.h"
#include "PagePart.h"
#include "RunRows.h"
#include "TextLayerBuilder.h"
#include <LanguageKind.h>
#include <ObjectFactory.h>
#include <Transformers.h>

#include <atomic>

namespace Folian {

namespace {

constexpr int SkewRemoved = 1; // skew mode

// The same objects with a switch that tests of its users set and read back.
class CExtractedObjectsWithOption final : public CPageExtractedObjects, public IExtractedObjectsMixinOption {
public:
    using CPageExtractedObjects::CPageExtractedObjects;

    int GetMixinOption() const override { return option; }
    void SetMixinOption(int value) override { option = value; }

private:
    std::atomic<int> option = 0;
};

Kst::CPtr<CPageExtractedObjects> createExtractedObjects(
    CFoundObjects objects, const CSourcePage* source, const CPageMapping& mapping, const Image::IRegion* region) {
    if (source->Options.HasMixinOption)
        return new CExtractedObjectsWithOption(std::move(objects), source, mapping, region);
    return new CPageExtractedObjects(std::move(objects), source, mapping, region);
}

CFoundObjects findObjects(const CPageContent& content) {
    CFoundObjects objects = FindObjects(content);
    AttachTextLayer(content, objects);
    return objects;
}

}

CBuiltPage::CBuiltPage(const CSourcePage* source, CPageContent content, CFoundObjects foundObjects,
    const CPageMapping& mapping, const Image::IRegion* region, bool isInverted, bool isPart)
    : source(source),
      content(std::move(content)),
      mapping(mapping),
      region(region),
      isInverted(isInverted),
      isPart(isPart),
      objects(createExtractedObjects(std::move(foundObjects), source, mapping, region)) {
}

Kst::CPtr<CBuiltPage> CBuiltPage::Create(const Kst::CPtr<CSourcePage>& source) {
    CPageContent content;
    content.Description = source->Description;
    content.Options = source->Options;
    content.BlackWhite = source->BlackWhite;
    ClipContent(content);
    source->Description = content.Description;
    JoinDots(content);

    CFoundObjects objects = FindObjects(content);
    if (source->Options.HasTextLayer) {
        source->TextLayer = CreateTextLayer(objects, content);
        AttachTextLayer(content, objects);
    }
    const Kst::CRect rect = source->GetImageRect();
    return new CBuiltPage(source.Ptr(), std::move(content), std::move(objects),
        CPageMapping(Kst::CSize{rect.Right, rect.Bottom}), CreateRegion(rect).Ptr(), false, false);
}

Kst::CPtr<Image::IRegion> CBuiltPage::GetRegion() const {
    return region->Copy();
}

Kst::CPtr<Scrivo::IPageObjects> CBuiltPage::CreateTurnedCopy(
    const Image::IRegion& imageRegion, int rotation, int skewMode, bool mustInvert, bool isMirrored, bool) const {
    const Kst::CPtr<Image::IRegion> partRegion = GetRegion();
    partRegion->Intersect(imageRegion);
    Kst::Check(!partRegion->IsEmpty());
    const Kst::CPtr<Image::IRegion> regionHere = partRegion->Copy();
    mapping.Map(*regionHere);
    const CPageMapping partMapping(regionHere->GetBoundingRect(), rotation, isMirrored);

    CPageContent part = CreatePartContent(content, objects->GetFoundObjects(), *regionHere, partMapping, mustInvert);
    if (skewMode == SkewRemoved)
        part.Options.SkewAngle = 0;
    CFoundObjects partObjects = findObjects(part);
    return new CBuiltPage(source.Ptr(), std::move(part), std::move(partObjects), mapping.Then(partMapping),
        partRegion.Ptr(), isInverted != mustInvert, true);
}

Kst::CPtr<Scrivo::IPageObjects> CBuiltPage::CreateRepaintedCopy(Image::IAlgorithm& algorithm) const {
    Kst::CPtr<Image::IImage> image;
    Kst::CreateObject<Image::IImageTransformer>(algorithm.GetTransformerName())
        ->Transform(image, *source->BlackWhite, algorithm.GetParams(), nullptr);
    const Kst::CPtr<CSourcePage> newSource = source->CreateRepainted(image);

    CPageContent newContent = content;
    newContent.Separators.reset();
    newContent.BlackWhite = isPart ? mapping.MapImage(*image, *region, isInverted) : image;
    CFoundObjects newObjects = findObjects(newContent);
    return new CBuiltPage(
        newSource.Ptr(), std::move(newContent), std::move(newObjects), mapping, region.Ptr(), isInverted, isPart);
}

Kst::CPtr<IPageRecognizer> CBuiltPage::CreateRecognizer(
    Kst::IObject*, Scrivo::IHandwritingSource* handwritingSource, Kst::IObject* imageContext) const {
    return new CDescribedPageRecognizer(source.Ptr(), handwritingSource, imageContext);
}

int CBuiltPage::GetPageCode() const {
    return IsCjkLanguageKind(source->PageInfo->GetLanguageKind()) ? 1 : 0;
}

}
