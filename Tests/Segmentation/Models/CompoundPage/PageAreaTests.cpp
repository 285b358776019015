#include "Models/CompoundPage/PageArea.h"

#include "Objects/Text/Caption.h"
#include "Support/ColumnMaker.h"
#include "Support/Exceptions.h"

#include <gtest/gtest.h>
#include <RegionTools.h>
#include <vector>

namespace Folian::CompoundPageDocumentModelGenerator {

namespace {

constexpr CSRect AreaRect(0, 0, 1000, 1000);

Kst::CPtrOwner<CPageAreaObject> makeObject(const CPageArea& area, const CSRect& rect) {
    return Kst::CPtrOwner<CPageAreaObject>(
        new CPageAreaRectangularObject(CPageAreaClip(area.GetRegion()), new CRectangularObject(rect)));
}

// The lefts of what a request finds.
std::vector<int> findLefts(const CPageArea& area, unsigned kinds, const CSRect& rect) {
    Kst::CArray<const CPageAreaObject*> found;
    area.GetObjectsContainer().GetObjects(CPageAreaObjectRequest(kinds, rect), found);
    std::vector<int> lefts;
    for (const CPageAreaObject* object : found)
        lefts.push_back(object->GetLeft());
    return lefts;
}

}

TEST(PageArea, CutsObjectsToItsRegion) {
    // Without its lower right quarter.
    const Kst::CPtr<Image::IRegion> region = CreateRegion(AreaRect);
    region->SubtractRect({500, 500, 1000, 1000});
    const CPageArea area(region.Ptr(), 300);
    const struct {
        CSRect Rect;
        CSRect Cut;
        bool IsRectangular;
    } cases[] = {
        {{10, 10, 50, 50}, {10, 10, 50, 50}, true},
        {{950, 10, 1100, 50}, {950, 10, 1000, 50}, true},
        {{400, 600, 700, 700}, {400, 600, 500, 700}, true},
        {{400, 400, 700, 700}, {400, 400, 700, 700}, false},
    };
    for (const auto& test : cases) {
        const Kst::CPtrOwner<CPageAreaObject> object = makeObject(area, test.Rect);
        const Kst::CPtrOwner<CPageAreaObject> clone(object->Clone());
        EXPECT_EQ(object->GetRect(), test.Cut);
        EXPECT_EQ(object->IsRectangular(), test.IsRectangular);
        EXPECT_TRUE(clone->GetRegion()->Equals(*IntersectRegions(*CreateRegion(test.Rect), *region)));
    }
    EXPECT_TRUE(Support::IsInternalError([&] { makeObject(area, {600, 600, 700, 700}); }));
}

TEST(PageArea, KnowsPicturesWithoutTheirCaptions) {
    const Support::CColumnMaker maker;
    const Kst::CPtr<CPictureDocumentModelObject> picture = maker.MakePicture({10, 10, 100, 80});
    picture->SetCaption(
        new CCaption(
            CParagraphDocumentModelObject::CreateFromLine(maker.MakeLine({30, 90, 90, 99}).Ptr(), PA_Left).Ptr()),
        1);
    picture->UpdateRect();
    const Kst::CPtr<Image::IRegion> region = CreateRegion(AreaRect);
    EXPECT_EQ(CPageAreaPicture(CPageAreaClip(*region), picture.Ptr()).GetRect(), CSRect(10, 10, 100, 80));
}

TEST(PageArea, FindsFewAndManyObjectsInTheOrderOfAdding) {
    CPageArea area(CreateRegion(AreaRect).Ptr(), 300);
    const unsigned kinds = 1u << PAOT_RectangularObject;
    for (int i = 0; i < 25; i++) {
        const int left = 960 - 40 * i;
        area.AddObject(makeObject(area, CSRect(left, 0, left + 40, 10)));
        if (i >= 2) {
            EXPECT_EQ(findLefts(area, kinds, CSRect(left + 39, 0, left + 81, 10)),
                (std::vector<int>{left + 80, left + 40, left}));
        }
    }
    EXPECT_EQ(findLefts(area, kinds, CSRect(40, 0, 80, 10)), std::vector<int>{40});
    EXPECT_EQ(findLefts(area, kinds, AreaRect).size(), 25u);
    EXPECT_TRUE(findLefts(area, ~kinds & 0xFFF, AreaRect).empty());
}

TEST(PageArea, IsALeafAgainWithoutItsParts) {
    CPageArea area(CreateRegion(AreaRect).Ptr(), 300);
    area.SetAnalysisState(PAAS_Analysed);
    EXPECT_TRUE(Support::IsInternalError([&] { area.SetSplitQuality(700); }));

    area.AppendChild(new CPageArea(CreateRegion(CSRect(0, 0, 1000, 400)).Ptr(), 300));
    area.SetSplitQuality(700);
    EXPECT_EQ(area.GetSplitQuality(), CQuality(700));
    EXPECT_EQ(area.GetFirstChild()->GetRoot(), &area);
    EXPECT_TRUE(Support::IsInternalError([&] { area.GetAnalysisState(); }));

    area.DeleteChildren();
    EXPECT_EQ(area.GetAnalysisState(), PAAS_Analysed);
    area.LowerUpperQuality(900);
    area.LowerUpperQuality(900);
    EXPECT_TRUE(Support::IsInternalError([&] { area.LowerUpperQuality(901); }));
}

}
