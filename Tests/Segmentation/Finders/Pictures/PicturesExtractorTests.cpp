#include "Finders/Lines/ExtractedLines.h"
#include "Finders/Pictures/PicturesExtractor.h"
#include "Finders/TextColumns/TextColumnExtractor.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <PageRecognizer.h>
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
