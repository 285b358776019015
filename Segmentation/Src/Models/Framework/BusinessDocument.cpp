/*
 * Rates a page as a business document with an image classifier, and separately searches a
 * probability image for a dense window. The rating is kept per thread: the first call with an
 * image computes it, and later calls return it whatever image they get, until
 * ResetBusinessDocumentProbability is called. The window search shares no state with this and uses
 * running sums, so its cost per position does not grow with the window.
 */
#include "Models/Framework/BusinessDocument.h"
#include <algorithm>
#include <Classification.h>
#include <ImageWrapper.h>
#include <PageGrayImage.h>
#include <PageObjectsSource.h>
#include <ProbabilityImage.h>
#include <Region.h>

namespace Folian {

namespace {

constexpr CQuality MaxOtherDocumentProbability = 101;

// Undefined means not computed yet. It must be reset before another document is rated on the same
// thread, or that one gets the old answer.
constinit thread_local CQuality businessDocumentProbability = CQuality::UndefinedQuality;

// The top left part of the image, in the size that the classifier takes.
Kst::CPtr<Image::IImage> cutClassifierInput(const IPageGrayImage& image, const Kst::CSize& size) {
    const Kst::CPtr<Image::IImage> part = image.CutPart({0, 0, size.Width, size.Height});
    Kst::Check(part != nullptr && part->GetFormat() == Image::IF_Gray);
    const Kst::CPtr<Image::IImageInfo> info = part->GetImageInfo();
    // A part smaller than the classifier's input is filled up with white at the right and the
    // bottom: 500 columns for an input 600 wide get 100 more.
    return AddImageMargins(
        *part, 0, 0, size.Width - info->GetWidth(), size.Height - info->GetHeight(), Image::CImageColor::White());
}

}

CQuality GetBusinessDocumentProbability(IPageGrayImage* documentImage) {
    if (businessDocumentProbability.IsDefined())
        return businessDocumentProbability;
    // This answer is not remembered, so a later call with an image still runs the classifier.
    if (documentImage == nullptr)
        return CQuality::WorstQuality;

    const Kst::CPtr<CImageClassifier> classifier =
        CClassifiersManager::GetObject().GetRleImageClassifier(u"BlackLines", u"BusinessDocumentClassifier");
    const int target = classifier->GetTargetAssociatedWith(u"BusinessDocument");
    const Kst::CPtr<Image::IImage> input = cutClassifierInput(*documentImage, classifier->GetInputImageSize());
    businessDocumentProbability = classifier->EstimateProbability(*input, target);
    return businessDocumentProbability;
}

void ResetBusinessDocumentProbability() {
    businessDocumentProbability = CQuality::UndefinedQuality;
}

bool IsBusinessDocument(const Scrivo::IPageObjects* pageObjects) {
    Kst::Check(pageObjects != nullptr);
    return GetBusinessDocumentProbability(pageObjects->GetDocumentImage()) > MaxOtherDocumentProbability;
}

bool HasDenseProbabilityWindow(const CProbabilityImage& probabilityImage, const Kst::CSize& windowSize,
    const Image::IRegion& region, double fraction) {
    Kst::Check(fraction > 0 && fraction < 1);
    const Kst::CPtr<Image::IRegion> imageRegion = region.Copy();
    probabilityImage.ConvertFromExtractedObjectsToProbImage(*imageRegion, true);
    if (imageRegion->IsEmpty())
        return false;

    const Kst::CRect pageRect = region.GetBoundingRect();
    // The window is placed at the region's corner in page coordinates just to have its size
    // converted to the scale of the probability image.
    Kst::CRect window(pageRect.Left, pageRect.Top, pageRect.Left + windowSize.Width, pageRect.Top + windowSize.Height);
    probabilityImage.ConvertFromExtractedObjectsToProbImage(window, false);
    const int windowWidth = window.Width();
    const int windowHeight = window.Height();
    const double limit = static_cast<double>(static_cast<long long>(windowWidth) * windowHeight) * fraction;

    // Sums over the window that ends at each pixel. One pixel more than its size is counted in each direction.
    const Kst::CRect box = imageRegion->GetBoundingRect();
    const int width = box.Width();
    const int height = box.Height();
    Kst::CArray<double> sums;
    sums.SetSize(width * height);
    const auto sumAt = [&sums, width](int x, int y) -> double& { return sums[y * width + x]; };
    for (int y = 0; y < height; y++) {
        double sum = 0;
        for (int x = 0; x < width; x++) {
            sum += probabilityImage.GetPixelValue(box.Left + x, box.Top + y);
            sumAt(x, y) = sum;
        }
        // Going from right to left keeps the entries to the left as full row sums until they have
        // been subtracted. With a window width of 3, x = 5 loses the sum up to x = 1, which leaves
        // the pixels 2 to 5.
        for (int x = width - 1; x > windowWidth; x--)
            sumAt(x, y) -= sumAt(x - windowWidth - 1, y);
    }
    for (int y = 1; y < height; y++) {
        for (int x = 0; x < width; x++)
            sumAt(x, y) += sumAt(x, y - 1);
    }
    // A box smaller than the window is still tested once, at its last row or column, against the
    // limit of a full window.
    for (int y = std::min(windowHeight, height - 1); y < height; y++) {
        for (int x = std::min(windowWidth, width - 1); x < width; x++) {
            const double above = y > windowHeight ? sumAt(x, y - windowHeight - 1) : 0;
            if (sumAt(x, y) - above > limit)
                return true;
        }
    }
    return false;
}

}
