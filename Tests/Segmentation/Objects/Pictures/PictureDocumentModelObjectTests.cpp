#include "Objects/Pictures/PictureDocumentModelObject.h"
#include "Objects/Text/Caption.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include "Segmentation/Objects/Text/LineMaker.h"
#include "Support/Exceptions.h"
#include <functional>
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

const Support::CLineMaker maker;

Kst::CPtr<CPictureDocumentModelObject> make(bool isQualityFixed = false) {
    return CPictureDocumentModelObject::Create(CreateRegion({20, 20, 100, 80}).Ptr(), maker.Page.Ptr(), isQualityFixed);
}

}

TEST(PictureDocumentModelObject, IsRatedByWhatIsKnown) {
    const auto* image = reinterpret_cast<const Sidelo::IDocumentImage*>(1);
    struct CCase {
        const char* Name;
        std::function<void(CPictureDocumentModelObject&)> Fill;
        int Quality;
    };
    using CPicture = CPictureDocumentModelObject;
    const CCase cases[] = {
        {"from outside", [](CPicture& picture) { picture.SetBaseQuality(700); }, 700},
        {"classifiers agree",
            [](CPicture& picture) {
                picture.SetBaseQuality(700);
                picture.SetClassifierQualities(1024, 1024);
            },
            700},
        {"classifiers alone", [](CPicture& picture) { picture.SetClassifierQualities(512, 512); }, 256},
        {"classifiers and an image",
            [image](CPicture& picture) {
                picture.SetClassifierQualities(512, 512);
                picture.AddXPicture(image);
            },
            480},
        {"small components",
            [](CPicture& picture) {
                picture.SetComponentStatistics({100, 100, -1, 50});
            },
            0},
        {"large components",
            [](CPicture& picture) {
                picture.SetComponentStatistics({100, 200, -1, 50});
            },
            1024},
        {"between them",
            [](CPicture& picture) {
                picture.SetComponentStatistics({-1, 0, 100, 250});
            },
            256},
        {"large components help",
            [](CPicture& picture) {
                picture.SetBaseQuality(600);
                picture.SetComponentStatistics({100, 200, -1, -1});
            },
            812},
    };
    for (const CCase& data : cases) {
        const auto picture = make();
        data.Fill(*picture);
        picture->UpdateRect();
        EXPECT_EQ(picture->GetQuality(), CQuality(data.Quality)) << data.Name;
    }

    EXPECT_TRUE(Support::IsInternalError([] { make()->UpdateRect(); })); // nothing is known
    const auto picture = make(true);
    EXPECT_TRUE(Support::IsInternalError([&] { picture->GetQuality(); }));
    picture->SetBaseQuality(1);
    picture->UpdateRect();
    EXPECT_EQ(picture->GetQuality(), CQuality::BestQuality);
}

TEST(PictureDocumentModelObject, GrowsOverFrameTextsAndCaptions) {
    const auto picture = make(true);
    EXPECT_EQ(picture->GetRect(), CSRect(20, 20, 100, 80));
    EXPECT_FALSE(picture->HasSeparatorsBox());
    CSeparatorsBox box;
    box.Rect = {15, 15, 105, 85};
    picture->SetSeparatorsBox(box);
    picture->AddInnerObject(maker.MakeLine({0, 40, 50, 50}).Ptr());
    picture->SetCaption(
        new CCaption(
            CParagraphDocumentModelObject::CreateFromLine(maker.MakeLine({30, 90, 90, 99}).Ptr(), PA_Left).Ptr()),
        1);
    picture->UpdateRect();
    EXPECT_TRUE(picture->HasSeparatorsBox());
    EXPECT_EQ(picture->GetPictureRect().Rect, CSRect(15, 15, 105, 85));
    EXPECT_EQ(picture->GetRect(), CSRect(15, 15, 105, 99)); // texts inside do not count in the end
}
