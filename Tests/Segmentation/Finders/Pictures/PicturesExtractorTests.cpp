#include "Finders/Lines/ExtractedLines.h"
#include "Finders/Pictures/PicturesExtractor.h"
#include "Finders/TextColumns/TextColumnExtractor.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include "Support/PageMaker.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <PageRecognizer.h>
#include <RectTools.h>
#include <Region.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

struct CContent {
    std::vector<CSRect> Pictures;
    Kst::CArray<Kst::CPtr<CDocumentModelObject>> Texts; // in the pictures
    int TextLinesCount = 0;
};

CContent readColumn(const Support::CPageMaker& maker) {
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    CTextColumnExtractor extractor(CreateRegion(CSRect(0, 0, 1600, 1200)).Ptr(), page.Ptr(), nullptr, false, false);
    extractor.SetPicturesAllowed(true);
    extractor.SetHiddenTextAllowed(true);
    Kst::CArray<CTextColumnIncut> incuts;
    const Kst::CPtr<CTextColumnDocumentModelObject> column = extractor.ExtractColumn(nullptr, {}, {}, incuts);
    CContent content;
    for (int i = 0; column != nullptr && i < column->GetObjects().Size(); i++) {
        const Kst::CPtr<CDocumentModelObject>& object = column->GetObjects()[i];
        if (object->GetType() == MOT_Picture) {
            const auto& picture = Kst::ClassCast<const CPictureDocumentModelObject>(object);
            content.Pictures.push_back(picture.GetRect());
            content.Texts.Append(picture.GetInnerObjects());
        } else if (object->GetType() == MOT_Paragraph) {
            content.TextLinesCount += Kst::ClassCast<const CParagraphDocumentModelObject>(object).GetLines().Size();
        }
    }
    return content;
}

bool isClose(const CSRect& a, const Kst::CRect& b) {
    constexpr int Tolerance = 25;
    return std::abs(a.Left - b.Left) <= Tolerance && std::abs(a.Top - b.Top) <= Tolerance &&
        std::abs(a.Right - b.Right) <= Tolerance && std::abs(a.Bottom - b.Bottom) <= Tolerance;
}

}

TEST(PicturesExtractor, FindsPicturesBetweenText) {
    Support::CPageMaker maker;
    maker.AddColumn(100, 80, 1500, 5);
    EXPECT_TRUE(readColumn(maker).Pictures.empty());
    const Kst::CRect photograph = maker.AddPicture({400, 400, 1200, 800});
    maker.AddColumn(100, 900, 1500, 5);
    const CContent content = readColumn(maker);
    ASSERT_EQ(content.Pictures.size(), 1u);
    EXPECT_TRUE(isClose(content.Pictures[0], photograph));
    EXPECT_EQ(content.TextLinesCount, 10);
    EXPECT_TRUE(content.Texts.IsEmpty());
}

TEST(PicturesExtractor, TakesThePictureThatFillsAnArea) {
    Support::CPageMaker maker;
    const Kst::CRect photograph = maker.AddPicture({400, 300, 1200, 800});
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const auto extract = [&page](const CSRect& area) {
        CPicturesExtractor extractor(CreateRegion(area).Ptr(), page.Ptr(), {}, {}, {}, 25);
        extractor.SetUseAreaRegion(true);
        return extractor.ExtractOnePicture(false);
    };
    const Kst::CPtr<CPictureDocumentModelObject> picture = extract({0, 0, 1600, 1200});
    ASSERT_NE(picture, nullptr);
    EXPECT_TRUE(isClose(picture->GetRect(), photograph));
    EXPECT_EQ(extract({0, 900, 1600, 1200}), nullptr);
}

// A sign beside its text, below a large picture, against a drawing that is larger than its label.
TEST(PicturesExtractor, LeavesOutTextThatOutweighsItsSign) {
    for (const int size : {60, 200}) {
        Support::CPageMaker maker;
        maker.AddPicture({300, 100, 1300, 600});
        const Kst::CRect sign = maker.AddBlackRect({200, 950 - size, 200 + size, 950});
        const Kst::CRect text = maker.AddLine(sign.Right + 20, 930, u"Zoom in and out");
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        CPicturesExtractor extractor(CreateRegion(CSRect(0, 0, 1600, 1200)).Ptr(), page.Ptr(), {}, {}, {}, 25);
        const Kst::CPtr<CPictureDocumentModelObject> picture = extractor.ExtractOnePicture(false);
        ASSERT_NE(picture, nullptr);
        const Image::IRegion& region = *picture->GetPictureRect().Region;
        EXPECT_TRUE(region.IntersectsRect(sign));
        EXPECT_EQ(region.IntersectsRect(text), size == 200);
    }
}

TEST(PicturesExtractor, PartsDrawingsThatStandApart) {
    struct {
        const char* Name;
        std::vector<Kst::CRect> Photos;
        std::vector<Kst::CRect> Drawings;
        std::size_t PartsCount;
        Kst::CRect Window = {};
    } const cases[] = {
        {"photos", {{100, 300, 700, 800}, {712, 300, 1300, 800}}, {}, 2},
        {"a photo with a window in it", {{100, 300, 700, 800}, {712, 300, 1300, 800}}, {}, 2, {250, 400, 450, 550}},
        {"a logo at each end", {}, {{100, 300, 300, 400}, {1300, 300, 1500, 400}}, 2},
        {"letters of a logo", {}, {{100, 300, 300, 400}, {400, 300, 600, 400}}, 1},
        {"large drawings", {}, {{100, 300, 500, 700}, {560, 300, 960, 700}}, 2},
        {"parts of one", {}, {{100, 300, 500, 700}, {530, 300, 930, 700}}, 1},
        {"one below the other", {}, {{400, 200, 800, 550}, {400, 650, 800, 1000}}, 2},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        for (const Kst::CRect& photo : test.Photos) {
            for (int y = photo.Top; y < photo.Bottom; y += 6) {
                for (int x = photo.Left; x < photo.Right; x += 6) {
                    if (!DoRectsOverlap(CSRect(test.Window), {x - 6, y - 6, x + 9, y + 9}))
                        maker.AddBlackRect({x, y, x + 3, y + 3});
                }
            }
        }
        if (!test.Window.IsEmpty())
            maker.AddGrid({test.Window.Left, test.Window.Right}, {test.Window.Top, test.Window.Bottom});
        for (const Kst::CRect& drawing : test.Drawings) { // like a U
            maker.AddBlackRect({drawing.Left, drawing.Top, drawing.Left + 40, drawing.Bottom});
            maker.AddBlackRect({drawing.Left, drawing.Bottom - 40, drawing.Right, drawing.Bottom});
            maker.AddBlackRect({drawing.Right - 40, drawing.Top, drawing.Right, drawing.Bottom});
        }
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        CPicturesExtractor extractor(CreateRegion(CSRect(0, 0, 1600, 1200)).Ptr(), page.Ptr(), {}, {}, {}, 25);
        const Kst::CPtr<CPictureDocumentModelObject> picture = extractor.ExtractOnePicture(false);
        ASSERT_NE(picture, nullptr) << test.Name;
        Kst::CArray<Kst::CPtr<Image::IRegion>> parts;
        picture->GetPictureRect().Region->GetComponents(parts, false);
        EXPECT_EQ(parts.Size(), test.PartsCount) << test.Name;
    }
}
