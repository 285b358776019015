/*
 * Scores a blot that the first hypothesis leaves out and the second keeps, on a page whose
 * binarized image is replaced by its run-length image. CBlot sets up the pair and the blot, and
 * the tests then change its place, shape, quality or neighbours and compare the score with the 50
 * of the plain blot.
 */
#include "Segmentation/Finders/Shadows/Comparison/ShadowPair.h"
#include "Support/PageProxy.h"

using namespace Folian;

namespace {

// Three images show it in black and white.
class CBinarizedPage : public Support::CPageProxy {
public:
    CBinarizedPage() : CBinarizedPage(Support::CPageMaker(1000, 1400, 72).Build()) {}

    IExtractedObjects* GetExtractedObjects() const override { return objects.Ptr(); }

private:
    class CObjects : public Support::CExtractedObjectsProxy {
    public:
        using CExtractedObjectsProxy::CExtractedObjectsProxy;
        Image::IImage* GetBinarizedImage(int) const override { return GetRunLengthImage(); }
    };
    const Kst::CPtr<IExtractedObjects> objects;

    // Takes the page as an argument so that the base proxy and the proxy of its objects wrap the
    // same one.
    explicit CBinarizedPage(const Kst::CPtr<IPageObjects>& page)
        : CPageProxy(page), objects(new CObjects(page->GetExtractedObjects())) {}
};

// The first hypothesis cuts a blot off.
class CBlot : public Support::CShadowPair {
public:
    // The first document begins at 200, so a blot has to end before that to be cut off whole.
    explicit CBlot(
        const CSRect& rect, int quality = 0, const Kst::CPtr<Scrivo::IPageObjects>& page = new CBinarizedPage)
        : CShadowPair({200, 0, 1000, 1400}, {0, 0, 1000, 1400}, page) {
        AddWord(rect, quality)->SetRasterInfo(new CRasterObjectInfo);
    }
    int GetScore() const { return Compare(CompareByRemovedBinarizationNoise); }
};

const CSRect BlotRect(0, 100, 100, 200);

}

TEST(BinarizationNoiseComparator, RewardsBlotsThatAreRemoved) {
    EXPECT_EQ(CBlot(BlotRect).GetScore(), 50);
    EXPECT_EQ(CBlot({50, 100, 150, 200}).GetScore(), 25);
    EXPECT_EQ(CBlot({0, 100, 15, 900}).GetScore(), 30); // a thin one
    EXPECT_EQ(CBlot(BlotRect, 767).GetScore(), 25);
    EXPECT_EQ(CBlot(BlotRect, 921).GetScore(), 0);
    // The same blot on a page without the proxy earns nothing, so the replaced image is what lets
    // the others score.
    EXPECT_EQ(CBlot(BlotRect, 0, Support::CPageMaker(1000, 1400, 72).Build()).GetScore(), 0);
}

TEST(BinarizationNoiseComparator, LeavesPicturesAndLargeComponentsAlone) {
    // It begins 10 pixels to the right of the blot. A picture or a picture region there lowers 50
    // to 17.
    const CSRect neighbour(110, 100, 300, 200);
    CBlot nearPicture(BlotRect);
    nearPicture.ContextObjects.PictureLikeObjects.Add({neighbour, 0, 0});
    EXPECT_EQ(nearPicture.GetScore(), 17);
    CBlot nearRegion(BlotRect);
    nearRegion.ContextObjects.TextFreePictureRegions.Add(CreateRegion(neighbour));
    EXPECT_EQ(nearRegion.GetScore(), 17);

    CBlot component(BlotRect);
    // The getter gives const access only, hence the cast. The component covers 67 of the blot's
    // 100 rows, and the score is halved.
    const_cast<CRasterComponents&>(component.Objects.GetExtraRasterComponents())
        .AddObject(Kst::CPtr(new CRasterComponent({0, 100, 100, 167})).Ptr());
    EXPECT_EQ(component.GetScore(), 25);
}
