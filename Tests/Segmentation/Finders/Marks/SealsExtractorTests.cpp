#include "Finders/Marks/SealsExtractor.h"
#include "Objects/Marks/SealSignatureDocumentModelObject.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>
#include <vector>

using namespace Folian;

namespace {

std::vector<CSRect> extract(std::initializer_list<CSRect> places, const Image::IRegion* area) {
    Support::CPageMaker maker;
    for (const CSRect& place : places)
        maker.Options.Seals.Add(place);
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    Kst::CArray<Kst::CPtr<CSealSignatureDocumentModelObject>> seals{
        new CSealSignatureDocumentModelObject(CreateRegion(Kst::CRect(0, 0, 9, 9)).Ptr(), page.Ptr())};
    CSealsExtractor(page.Ptr()).Extract(area, seals);
    std::vector<CSRect> rects;
    for (const Kst::CPtr<CSealSignatureDocumentModelObject>& seal : seals) {
        EXPECT_TRUE(seal->IsSeal());
        rects.push_back(seal->GetRect());
    }
    return rects;
}

}

TEST(SealsExtractor, FindsWholeSeals) {
    using CRects = std::vector<CSRect>;
    EXPECT_EQ(extract({}, nullptr), CRects());
    EXPECT_EQ(extract({{200, 200, 400, 400}, {800, 200, 1000, 400}}, nullptr),
        (CRects{{200, 200, 400, 400}, {800, 200, 1000, 400}}));
    EXPECT_EQ(extract({{200, 200, 400, 400}, {320, 320, 480, 480}}, nullptr), (CRects{{200, 200, 480, 480}}));
    EXPECT_EQ(extract({{200, 200, 232, 400}, {800, 200, 840, 240}}, nullptr), (CRects{{800, 200, 840, 240}}));

    const Kst::CPtr<Image::IRegion> area = CreateRegion(Kst::CRect(0, 0, 304, 1200));
    EXPECT_EQ(extract({{200, 200, 400, 400}, {800, 200, 1000, 400}}, area.Ptr()), (CRects{{200, 200, 304, 400}}));
}
