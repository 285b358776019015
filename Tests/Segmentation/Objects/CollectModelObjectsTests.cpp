#include "Objects/CollectModelObjects.h"
#include "Objects/Text/Caption.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include "Segmentation/Objects/Text/LineMaker.h"
#include "Support/Exceptions.h"
#include <gtest/gtest.h>
#include <vector>

using namespace Folian;

namespace {

class CTestObject : public CDocumentModelObject, public ICaptionedDocumentModelObject {
public:
    CTestObject(TDocumentModelObjectType type, Scrivo::IPageObjects* page, const std::vector<CTestObject*>& parts = {})
        : CDocumentModelObject(type, page), parts(parts.begin(), parts.end()) {}

    void CollectParts(Kst::CArray<const CDocumentModelObject*>& result) const override {
        for (const Kst::CPtr<CTestObject>& part : parts)
            result.Add(part.Ptr());
    }

    bool HasCaption(int position) const override { return position == 1 && caption != nullptr; }
    const CCaption& GetCaption(int) const override { return *caption; }
    void SetCaption(CCaption* newCaption, int) override { caption.Reset(newCaption); }

private:
    Kst::CPtrOwner<CCaption> caption;
    const std::vector<Kst::CPtr<CTestObject>> parts;
};

class COtherObject : public CTestObject {
public:
    using CTestObject::CTestObject;
};

}

TEST(CollectModelObjects, GoesThroughPartsAndCaptions) {
    const Support::CLineMaker maker;
    const auto make = [&maker](TDocumentModelObjectType type, const std::vector<CTestObject*>& parts = {}) {
        return new CTestObject(type, maker.Page.Ptr(), parts);
    };
    CTestObject* const hiddenPicture = make(MOT_Picture);
    CTestObject* const picture = make(MOT_Picture, {hiddenPicture});
    CTestObject* const innerPicture = make(MOT_Picture);
    const Kst::CArray<Kst::CPtr<CTestObject>> objects = {
        make(MOT_TextColumn, {make(MOT_Line), make(MOT_TextColumn, {innerPicture}), make(MOT_Table)}), picture};

    Kst::CArray<const CTestObject*> pictures = {nullptr};
    CollectModelObjects(objects, MOT_Picture, pictures);
    EXPECT_EQ(std::vector<const CTestObject*>(pictures.begin(), pictures.end()),
        std::vector<const CTestObject*>({nullptr, innerPicture, picture}));
    Kst::CArray<const COtherObject*> others;
    EXPECT_TRUE(Support::IsInternalError([&] { CollectModelObjects(objects, MOT_Picture, others); }));

    const Kst::CPtr<CLineDocumentModelObject> line = maker.MakeLine({0, 100, 100, 120});
    picture->SetCaption(new CCaption(CParagraphDocumentModelObject::CreateFromLine(line.Ptr(), PA_Left).Ptr()), 1);
    Kst::CArray<const CDocumentModelObject*> paragraphs;
    CollectModelObjects(objects, MOT_Paragraph, paragraphs);
    EXPECT_EQ(paragraphs.Size(), 1);
}
