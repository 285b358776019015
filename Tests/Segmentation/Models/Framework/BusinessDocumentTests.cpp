/*
 * Checks how a page is judged to be a business document and how a dense window is found in a
 * probability image. A fake classifier is registered under the name that the judging code asks
 * for. It takes its answer from static fields and leaves there what it was shown, which the tests
 * then read. The judgement is remembered between calls, so it has to be reset before another page
 * is judged.
 */
#include "Models/Framework/BusinessDocument.h"
#include "Support/Exceptions.h"
#include "Support/PageMaker.h"
#include <Classification.h>
#include <CoordinatesConverters.h>
#include <gtest/gtest.h>
#include <ImageWrapper.h>
#include <ObjectFactory.h>
#include <ProbabilityImage.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

// Answers what the test wants and remembers what it was shown.
class CTestClassifier : public CImageClassifier {
public:
    // Static, because the classifier is made by its registered name and the tests never hold an
    // instance.
    static inline int CallsCount;
    static inline int Probability;
    static inline Kst::CSize ImageSize;
    static inline int CornerInk; // of the last pixel

    // Only target 3 gets the wanted probability below, so a caller that passed on another number
    // would receive -1.
    int GetTargetAssociatedWith(const Kst::CUnicodeString& name) const override {
        return name == u"BusinessDocument" ? 3 : -1;
    }
    Kst::CSize GetInputImageSize() const override { return {500, 300}; }
    CQuality EstimateProbability(const Image::IImage& image, int target) const override {
        CallsCount++;
        const Kst::CPtr<Image::IImageInfo> info = image.GetImageInfo();
        ImageSize = {info->GetWidth(), info->GetHeight()};
        // The bottom right pixel tells page from padding: 255 where the black page reaches it, 0
        // where it does not.
        CornerInk = GetGrayImageReader(image)->GetRow(ImageSize.Height - 1)[ImageSize.Width - 1];
        return target == 3 ? Probability : -1;
    }
    // Leaves the output array as it was; only single images get an answer here.
    void EstimateProbabilityForBatch(
        const Kst::CArray<Kst::CArray<Kst::CPtr<Image::IImage>>>&, int, Kst::CArray<CQuality>&) const override {}
};

class BusinessDocument : public testing::Test {
protected:
    BusinessDocument() {
        // Forgets what an earlier test left behind. The destructor does the same for the next one.
        ResetBusinessDocumentProbability();
        CTestClassifier::CallsCount = 0;
    }
    ~BusinessDocument() override { ResetBusinessDocumentProbability(); }

private:
    // As a member it is set up before the constructor body and torn down after the destructor
    // body, so both resets run while the name is registered.
    const Kst::CClassRegistrar<CTestClassifier> registrar{u"Folian.Model.BlackLines.BusinessDocumentClassifier"};
};

Kst::CPtr<Scrivo::IPageObjects> makeBlackPage(int width, int height) {
    Support::CPageMaker maker(width, height);
    maker.AddBlackRect({0, 0, width, height});
    return maker.Build();
}

// One pixel of the image stands for 10 x 10 of the page.
Kst::CPtr<CProbabilityImage> makeProbabilityImage(const Kst::CRect& fullRect) {
    const Kst::CPtr<Image::IImage> image = CreateImage(Image::IF_Gray, 20, 20, 30);
    const Kst::CPtr<Image::IGrayImageWriter> writer = GetGrayImageWriter(*image);
    // The bounds are image pixels, with right and bottom excluded: {10, 10, 14, 14} fills 4 x 4
    // pixels, which are 100 to 140 on the page.
    for (int y = fullRect.Top; y < fullRect.Bottom; y++) {
        unsigned char* const row = writer->GetRow(y);
        for (int x = fullRect.Left; x < fullRect.Right; x++)
            row[x] = 255;
        writer->ReleaseRow(y);
    }
    const auto converter =
        Kst::CreateObject<Image::ICompoundCoordinatesConverter>(u"Image.CompoundCoordinatesConverter");
    // Maps 200 x 200 of the page to the 20 x 20 pixels, so that windows and regions can be given
    // in page units.
    converter->AddConverter(CreateCoordinatesConverter({200, 200}, {20, 20}).Ptr());
    return new CProbabilityImage(image.Ptr(), converter.Ptr());
}

}

TEST_F(BusinessDocument, IsJudgedByTopLeftPartOfPage) {
    // The two halves pin the threshold: 102 is enough, 101 is not.
    CTestClassifier::Probability = 102;
    EXPECT_TRUE(IsBusinessDocument(makeBlackPage(1000, 1000).Ptr()));
    EXPECT_EQ(CTestClassifier::ImageSize, (Kst::CSize{500, 300}));
    EXPECT_EQ(CTestClassifier::CornerInk, 255);

    // Without this the judgement of the first page could be returned again and the classifier not
    // be asked.
    ResetBusinessDocumentProbability();
    CTestClassifier::Probability = 101;
    // This page is only 400 wide, while the image keeps its width of 500, so the last column lies
    // beyond the page.
    EXPECT_FALSE(IsBusinessDocument(makeBlackPage(400, 1000).Ptr()));
    EXPECT_EQ(CTestClassifier::ImageSize, (Kst::CSize{500, 300}));
    EXPECT_EQ(CTestClassifier::CornerInk, 0); // white margin
}

TEST_F(BusinessDocument, IsJudgedOnce) {
    // A missing image gives the worst quality without a call to the classifier, and that answer
    // does not stick: the page below still gets its 500 from the one call counted.
    EXPECT_EQ(GetBusinessDocumentProbability(nullptr), CQuality::WorstQuality);
    const Kst::CPtr<Scrivo::IPageObjects> page = makeBlackPage(100, 100);
    CTestClassifier::Probability = 500;
    EXPECT_EQ(GetBusinessDocumentProbability(page->GetDocumentImage()), 500);
    EXPECT_EQ(GetBusinessDocumentProbability(page->GetDocumentImage()), 500);
    EXPECT_EQ(CTestClassifier::CallsCount, 1);
}

TEST_F(BusinessDocument, DenseWindowIsFoundAnywhereInRegion) {
    const Kst::CPtr<CProbabilityImage> image = makeProbabilityImage({10, 10, 14, 14}); // 16 pixels
    const Kst::CPtr<Image::IRegion> page = CreateRegion(Kst::CRect(0, 0, 200, 200));
    const Kst::CPtr<Image::IRegion> otherPart = CreateRegion(Kst::CRect(0, 0, 90, 200));
    // A window of 50 x 50 is 5 x 5 pixels. The 16 full ones make 16 / 25 = 0.64, between the two
    // thresholds.
    EXPECT_TRUE(HasDenseProbabilityWindow(*image, {50, 50}, *page, 0.6)); // 25 pixels
    EXPECT_FALSE(HasDenseProbabilityWindow(*image, {50, 50}, *page, 0.65));
    // This part ends at 90, short of the full pixels that begin at 100, so even 0.1 is not
    // reached.
    EXPECT_FALSE(HasDenseProbabilityWindow(*image, {50, 50}, *otherPart, 0.1));
    EXPECT_FALSE(HasDenseProbabilityWindow(*image, {50, 50}, *CreateRegion(), 0.1));
    // A window that is larger than the region is compared with all of it.
    EXPECT_TRUE(HasDenseProbabilityWindow(*image, {100, 50}, *CreateRegion(Kst::CRect(100, 100, 140, 140)), 0.3));
    // The window of 100 x 50 has 50 pixels, and 16 / 50 = 0.32. The divisor is the size of the
    // window, not the 16 pixels of the region, which would give 1.
    EXPECT_FALSE(HasDenseProbabilityWindow(*image, {100, 50}, *CreateRegion(Kst::CRect(100, 100, 140, 140)), 0.35));
    // A threshold of 1 is refused as an error and does not simply give false.
    EXPECT_TRUE(Support::IsInternalError([&] { HasDenseProbabilityWindow(*image, {50, 50}, *page, 1); }));
}
