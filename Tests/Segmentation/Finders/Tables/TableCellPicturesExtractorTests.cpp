/*
 * Checks how the pictures detected on a page become the picture rectangles of one table cell. The
 * page proxy wraps an empty page and answers only for the detected objects, which are outlines
 * made by hand from plain rectangles. The extractor is given that page once and is then asked
 * about cells of different size.
 */
#include "Finders/Tables/TableCellPicturesExtractor.h"
#include "Support/PageMaker.h"
#include "Support/PageProxy.h"
#include <DetectedObjects.h>
#include <gtest/gtest.h>
#include <ObjectFactory.h>
#include <Polygon.h>
#include <Region.h>
#include <vector>
#include <WordFragment.h>

using namespace Folian;

namespace {

class CPictureObject : public Image::IDetectedObject {
public:
    // The corners of the outline are the last pixels inside the rectangle, hence one less at the
    // right and at the bottom.
    explicit CPictureObject(const CSRect& rect) : outline({{rect.Left, rect.Top}, {rect.Right - 1, rect.Bottom - 1}}) {}

    const Gavrel::Geometry::CPolygon& GetOutline() const override { return outline; }
    double GetConfidence() const override { return 1; }
    Kst::CPtr<IDetectedObject> GetListElement() override { return this; }

private:
    const Gavrel::Geometry::CPolygon outline;
};

class CPageOfPictures : public Support::CPageProxy {
public:
    explicit CPageOfPictures(std::initializer_list<CSRect> pictures) : CPageProxy(Support::CPageMaker().Build()) {
        for (const CSRect& picture : pictures)
            objects->AddObject(new CPictureObject(picture));
    }

    Image::IDetectedObjects* GetDetectedObjects() const override { return objects.Ptr(); }

private:
    const Kst::CPtr<Image::IDetectedObjects> objects =
        Kst::CreateObject<Image::IDetectedObjects>(u"Image.Analysis.DetectedObjects");
};

}

TEST(TableCellPicturesExtractor, JoinsPicturesThatAreCloserThanTwoPoints) {
    const Kst::CPtr<CPageOfPictures> page = new CPageOfPictures(
        {{110, 200, 150, 250}, {110, 110, 150, 150}, {157, 110, 190, 150}, {198, 112, 220, 150}, {380, 110, 401, 150}});
    CTableCellPicturesExtractor extractor(page.Ptr());
    const Kst::CArray<CSRect>& pictures = extractor.GetCellPictures({100, 100, 400, 300});
    // Each side grows by 4 pixels. 150 and 157 become 154 and 153, which overlap, so those two
    // pictures are one; 190 and 198 both become 194 and stay apart.
    EXPECT_EQ(std::vector<CSRect>(pictures.begin(), pictures.end()),
        (std::vector<CSRect>{{106, 106, 194, 154}, {194, 108, 224, 154}, {106, 196, 154, 254}}));
    EXPECT_EQ(extractor.GetCellPictures({100, 100, 401, 300}).Size(), 4); // the last one sticks out no more
}
