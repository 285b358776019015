#include "Session/DocumentSegmentator.h"
#include <Classification.h>
#include <CoordinatesConverters.h>
#include <ImageWrapper.h>
#include <iterator>
#include <MemoryManagers.h>
#include <ObjectFactory.h>
#include <ProbabilityImage.h>

namespace Folian {

namespace {

// The network that draws each kind of heat map.
constexpr struct {
    const char16_t* Group;
    const char16_t* Name;
} Networks[] = {{u"LineItemsNet", u"FLNet"}};

}

CDocumentSegmentator::CDocumentSegmentator(Image::IImage* image, Kst::IMemoryManager* resultMemoryManager)
    : image(image), resultMemoryManager(resultMemoryManager) {
    Kst::Check(image != nullptr);
}

CDocumentSegmentator::~CDocumentSegmentator() = default;

Kst::CPtr<CProbabilityImage> CDocumentSegmentator::ExtractHeatmap(int kind) const {
    Kst::Check(kind >= 0 && kind < std::ssize(Networks));
    const Kst::CPtr<CImageToImageClassifier> network =
        CClassifiersManager::GetObject().GetImageToImageClassifier(Networks[kind].Group, Networks[kind].Name);
    Kst::Check(network != nullptr);

    const auto converter =
        Kst::CreateObject<Image::ICompoundCoordinatesConverter>(u"Image.CompoundCoordinatesConverter");
    Kst::CArray<Kst::CPtr<Image::IImage>> outputs;
    network->Classify(*image, {}, outputs, *converter, false);
    const CClassificationTargets& targets = network->GetTargets();
    Kst::Check(!outputs.IsEmpty());
    Kst::Check(outputs.Size() == targets.Size() || (outputs.Size() == 1 && targets.IsBinaryTargetCase()));

    const Kst::CMemoryManagerSwitcher switcher(resultMemoryManager);
    const auto resultConverter =
        Kst::InterfaceCast<Image::ICompoundCoordinatesConverter>(Kst::DuplicateObject(converter.Ptr()));
    Image::IImage& output = *outputs.First();
    // A gray image would be given back itself, but it belongs to this call.
    const Kst::CPtr<Image::IImage> resultImage =
        output.GetFormat() == Image::IF_Gray ? CopyImage(output) : ConvertImageToGray(output);
    return new CProbabilityImage(resultImage.Ptr(), resultConverter.Ptr());
}

}
