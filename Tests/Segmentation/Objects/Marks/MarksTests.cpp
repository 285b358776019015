#include "Host/Image/ImageSupport.h"
#include "Objects/Marks/CheckmarkDocumentModelObject.h"
#include "Objects/Marks/HandwrittenMarkDocumentModelObject.h"
#include "Objects/Marks/SealSignatureDocumentModelObject.h"
#include "Support/Exceptions.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <PageAreas.h>
#include <ProbabilityImage.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

// On a page of 40 by 20 pixels: all probability lies in the left half.
class SealSignatureDocumentModelObject : public testing::Test {
protected:
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker(40, 20).Build();
    const Kst::CPtr<CProbabilityImage> image = makeImage();

    static Kst::CPtr<CProbabilityImage> makeImage() {
        const auto converter =
            Kst::CreateObject<Image::ICompoundCoordinatesConverter>(u"Image.CompoundCoordinatesConverter");
        const auto creator =
            Kst::CreateObject<Image::ICoordinatesConvertersCreator>(u"Image.CoordinatesConvertersCreator");
        converter->AddConverter(creator->CreateScaleConverter({40, 20}, {4, 2}).Ptr());
        return new CProbabilityImage(ImageTest::CreateGrayImage({"ff00", "ff00"}).Ptr(), converter.Ptr());
    }

    Kst::CPtr<CSealSignatureDocumentModelObject> create(const Kst::CRect& imageRect, bool isSeal) const {
        return CSealSignatureDocumentModelObject::Create(
            CreateRegion(imageRect).Ptr(), image.Ptr(), isSeal, page.Ptr());
    }
};

}

TEST_F(SealSignatureDocumentModelObject, IsWhatItsImageShows) {
    const auto seal = create({0, 0, 1, 1}, true);
    EXPECT_EQ(seal->GetRect(), CSRect(0, 0, 10, 10));
    EXPECT_EQ(seal->GetSealQuality(), CQuality::FromRatio(240 / 255.0));
    EXPECT_FALSE(seal->GetSignatureQuality().IsDefined());

    const auto signature = CSealSignatureDocumentModelObject::CreateSignature(
        CreateRegion({10, 0, 30, 10}).Ptr(), image.Ptr(), page.Ptr());
    EXPECT_FALSE(signature->IsSeal());
    EXPECT_TRUE(signature->GetSignatureRegion()->Equals(*CreateRegion({1, 0, 3, 1})));
    EXPECT_EQ(signature->GetSignatureQuality(), CQuality::FromRatio(120 / 255.0));
}

TEST_F(SealSignatureDocumentModelObject, IsClippedOnPageAndImage) {
    const auto seal = create({0, 0, 2, 2}, true);
    seal->RestrictToRegion(*CreateRegion({0, 0, 20, 20}));
    EXPECT_EQ(seal->GetRect(), CSRect(0, 0, 20, 20));
    seal->RestrictToRegion(*CreateRegion({10, 0, 40, 10}));
    EXPECT_EQ(seal->GetRect(), CSRect(10, 0, 20, 10));
    EXPECT_TRUE(seal->GetSealRegion()->Equals(*CreateRegion({1, 0, 2, 1})));
    seal->RestrictToRegion(*CreateRegion({30, 0, 40, 10}));
    EXPECT_TRUE(seal->GetRect().IsEmpty());
    EXPECT_TRUE(seal->GetSealRegion()->IsEmpty());
}

TEST_F(SealSignatureDocumentModelObject, MergesSealsAndSignatures) {
    const auto seal = create({0, 0, 1, 1}, true);
    const auto signature = create({1, 0, 2, 1}, false);
    const auto both = CSealSignatureDocumentModelObject::Merge(*seal, *signature);
    EXPECT_TRUE(both->IsSeal() && both->IsSignature());
    EXPECT_EQ(both->GetRect(), CSRect(0, 0, 20, 10));
    EXPECT_NE(both->GetSealRegion(), seal->GetSealRegion());

    const auto twoSeals = CSealSignatureDocumentModelObject::Merge(*both, *create({1, 1, 2, 2}, true));
    EXPECT_EQ(twoSeals->GetSealRegion()->GetArea(), 2);
    EXPECT_EQ(twoSeals->GetSignatureRegion()->GetArea(), 1);

    const auto onOtherImage = CSealSignatureDocumentModelObject::Create(
        CreateRegion({0, 0, 1, 1}).Ptr(), makeImage().Ptr(), true, page.Ptr());
    EXPECT_TRUE(Support::IsInternalError([&] { CSealSignatureDocumentModelObject::Merge(*seal, *onOtherImage); }));
}

TEST(CheckmarkDocumentModelObject, TakesTheShapeOfItsCheckmark) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker(40, 20).Build();
    const Kst::CPtr<CCheckmark> checkmark = new CCheckmark({0, 0, 20, 20});
    checkmark->SetOwnRegion(CreateRegion({5, 5, 10, 15}).Ptr());
    const CCheckmarkDocumentModelObject object(checkmark.Ptr(), page.Ptr(), true);
    EXPECT_EQ(object.GetType(), MOT_Checkmark);
    EXPECT_EQ(object.GetRect(), CSRect(5, 5, 10, 15));
    EXPECT_TRUE(Support::IsInternalError([&] { new CCheckmarkDocumentModelObject(nullptr, page.Ptr(), true); }));
}

TEST(HandwrittenMarkDocumentModelObject, SharesItsRegion) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker(40, 20).Build();
    const Kst::CPtr<Image::IRegion> region = CreateRegion({5, 5, 10, 15});
    region->UniteRect({10, 5, 12, 7});
    const CHandwrittenMarkDocumentModelObject mark(region.Ptr(), 700, 800, page.Ptr());
    EXPECT_EQ(mark.GetRegion(), region);
    EXPECT_EQ(mark.GetRect(), CSRect(5, 5, 12, 15));
    EXPECT_FALSE(mark.IsRectangular());
    EXPECT_TRUE(Support::IsInternalError(
        [&] { new CHandwrittenMarkDocumentModelObject(CreateRegion().Ptr(), 0, 0, page.Ptr()); }));
}
